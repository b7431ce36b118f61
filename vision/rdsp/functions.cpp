// Makes the functions of functions.def and methods.def. elements.h follows one row through these macros.
#include "vision/rdsp/answers.h"
#include "vision/rdsp/offload.h"
#include "vision/rdsp/shapes.h"

namespace zel::dsp {

// Each function has the row of its name.
#define CHECK_DSP_ROW(row, function, ...) static_assert(core::isNameOfRow(#function, core::row::name));
#define OFFLOAD(method, row, function, ...) CHECK_DSP_ROW(row, function)
#define OFFLOAD_BY_HAND CHECK_DSP_ROW
#define KEPT_ON_CPU OFFLOAD
#define NOT_OFFLOADED CHECK_DSP_ROW
#include "vision/rdsp/functions.def"

// The client function of a method: one remote call.
#define DEFINE_DSP_CLIENT(number, function, ...)                                 \
    ZEL_API s32 zelvidsp_##function(u64 handle EACH_ELEMENT(STUB_, __VA_ARGS__)) \
    {                                                                            \
        return call(handle, number, {ELEMENT_LIST(SEND_, __VA_ARGS__)});         \
    }

// The function on the DSP behind a handle, with recovery, and with the CPU as a fallback.
#define DEFINE_DSP_WRAPPER(row, function, ...)                                                      \
    ZEL_API Returned<row> function##Q_abstractionLayer(u64 handle EACH_ELEMENT(TAKE_, __VA_ARGS__)) \
    {                                                                                               \
        const auto attempt = [&]([[maybe_unused]] auto* returned) {                                 \
            UsedObjects objects;                                                                    \
            return objects.judge(zelvidsp_##function##Q(handle EACH_ELEMENT(PASS_, __VA_ARGS__)));  \
        };                                                                                          \
        return offload<row>(handle, attempt EACH_ELEMENT(NAME_, __VA_ARGS__));                      \
    }

// The function on the default domain and on each fixed one.
#define DEFINE_DSP_ENTRIES(row, function, ...)                                                         \
    ZEL_API Returned<row> function##Q(ELEMENT_LIST(TAKE_, __VA_ARGS__))                                \
    {                                                                                                  \
        return onDefaultDomain(visionModule, __func__, [&](u64 handle) {                               \
            return function##Q_abstractionLayer(handle EACH_ELEMENT(NAME_, __VA_ARGS__));              \
        });                                                                                            \
    }                                                                                                  \
    DEFINE_DSP_ENTRY_ON(ZELVI_RDSP_ADSP, row, function##Qa, function##Q_abstractionLayer, __VA_ARGS__) \
    DEFINE_DSP_ENTRY_ON(ZELVI_RDSP_CDSP, row, function##Qc, function##Q_abstractionLayer, __VA_ARGS__) \
    DEFINE_DSP_ENTRY_ON(ZELVI_RDSP_MDSP, row, function##Qm, function##Q_abstractionLayer, __VA_ARGS__)
#define DEFINE_DSP_ENTRY_ON(domain, row, entry, wrapper, ...)                         \
    ZEL_API Returned<row> entry(ELEMENT_LIST(TAKE_, __VA_ARGS__))                     \
    {                                                                                 \
        return wrapper(visionModule[domain].handle EACH_ELEMENT(NAME_, __VA_ARGS__)); \
    }

// The function on the CPU. `report` may write to the log first.
#define DEFINE_DSP_STAND_IN(report, row, name, parameters, ...) \
    ZEL_API Returned<row> name parameters                       \
    {                                                           \
        report;                                                 \
        return onCpu<row>()(ELEMENT_LIST(NAME_, __VA_ARGS__));  \
    }
#define DEFINE_DSP_STAND_INS(report, row, function, ...)                                                                \
    DEFINE_DSP_STAND_IN(report, row, function##Q_abstractionLayer, (u64 EACH_ELEMENT(TAKE_, __VA_ARGS__)), __VA_ARGS__) \
    DEFINE_DSP_STAND_IN(report, row, function##Q, (ELEMENT_LIST(TAKE_, __VA_ARGS__)), __VA_ARGS__)                      \
    DEFINE_DSP_STAND_IN(report, row, function##Qa, (ELEMENT_LIST(TAKE_, __VA_ARGS__)), __VA_ARGS__)                     \
    DEFINE_DSP_STAND_IN(report, row, function##Qc, (ELEMENT_LIST(TAKE_, __VA_ARGS__)), __VA_ARGS__)                     \
    DEFINE_DSP_STAND_IN(report, row, function##Qm, (ELEMENT_LIST(TAKE_, __VA_ARGS__)), __VA_ARGS__)

#define DSP_VISION_METHOD DEFINE_DSP_CLIENT
#include "vision/rdsp/methods.def"

#define OFFLOAD(number, row, function, ...)             \
    DEFINE_DSP_CLIENT(number, function##Q, __VA_ARGS__) \
    DEFINE_DSP_WRAPPER(row, function, __VA_ARGS__)      \
    DEFINE_DSP_ENTRIES(row, function, __VA_ARGS__)
#define OFFLOAD_BY_HAND DEFINE_DSP_ENTRIES
#define KEPT_ON_CPU(number, row, function, ...)         \
    DEFINE_DSP_CLIENT(number, function##Q, __VA_ARGS__) \
    DEFINE_DSP_STAND_INS(, row, function, __VA_ARGS__)
#define NOT_OFFLOADED(...) DEFINE_DSP_STAND_INS(ZEL_LOG(ERROR, "%s is not yet remoted.", __func__), __VA_ARGS__)
#include "vision/rdsp/functions.def"

// The one method that is named after an older revision of its function.
ZEL_API decltype(zelvidsp_zelScaleDownu8_v2Q) zelvidsp_zelScaleDownu8Q __attribute__((alias("zelvidsp_zelScaleDownu8_v2Q")));

} // namespace zel::dsp
