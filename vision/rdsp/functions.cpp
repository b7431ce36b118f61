#include "vision/rdsp/offload.h"
#include "vision/rdsp/shapes.h"

namespace zel::dsp {

// The client function of a method: one remote call.
#define METHOD(number, function, ...)                                    \
    ZEL_API s32 zelvidsp_##function(u64 handle ARGS(STUB_, __VA_ARGS__)) \
    {                                                                    \
        return call(handle, number, {LIST(SEND_, __VA_ARGS__)});         \
    }
#include "vision/rdsp/methods.def"

// The function on the DSP behind a handle, with recovery, and with the CPU as a fallback.
#define WRAPPER(row, function, ...)                                                         \
    ZEL_API Returned<row> function##Q_abstractionLayer(u64 handle ARGS(TAKE_, __VA_ARGS__)) \
    {                                                                                       \
        return offload<row>(handle, [&]([[maybe_unused]] auto* returned) {                  \
            return zelvidsp_##function##Q(handle ARGS(PASS_, __VA_ARGS__));                 \
        } ARGS(NAME_, __VA_ARGS__));                                                        \
    }

// The function on the default domain and on each fixed one.
#define ENTRIES(row, function, ...)                                                                                        \
    ZEL_API Returned<row> function##Q(LIST(TAKE_, __VA_ARGS__))                                                            \
    {                                                                                                                      \
        return onDefaultDomain(visionModule, __func__,                                                                     \
                               [&](u64 handle) { return function##Q_abstractionLayer(handle ARGS(NAME_, __VA_ARGS__)); }); \
    }                                                                                                                      \
    ON_DOMAIN(0, row, function, Qa, __VA_ARGS__)                                                                           \
    ON_DOMAIN(1, row, function, Qc, __VA_ARGS__)                                                                           \
    ON_DOMAIN(2, row, function, Qm, __VA_ARGS__)
#define ON_DOMAIN(domain, row, function, suffix, ...)                                              \
    ZEL_API Returned<row> function##suffix(LIST(TAKE_, __VA_ARGS__))                               \
    {                                                                                              \
        return function##Q_abstractionLayer(visionModule[domain].handle ARGS(NAME_, __VA_ARGS__)); \
    }

// The function on the CPU, after a line in the log.
#define NOT_REMOTED(row, name, handle, ...)                     \
    ZEL_API Returned<row> name(LIST(TAKE_, handle __VA_ARGS__)) \
    {                                                           \
        ZEL_LOG(ERROR, "%s is not yet remoted.", __func__);     \
        return onCpu<row>()(LIST(NAME_, __VA_ARGS__));          \
    }
#define WITH_HANDLE value(u64, ),

#define OFFLOAD(number, row, function, ...) \
    METHOD(number, function##Q, __VA_ARGS__) WRAPPER(row, function, __VA_ARGS__) ENTRIES(row, function, __VA_ARGS__)
#define SPECIAL ENTRIES
#define LOCAL(row, function, ...)                                            \
    NOT_REMOTED(row, function##Q_abstractionLayer, WITH_HANDLE, __VA_ARGS__) \
    NOT_REMOTED(row, function##Q, , __VA_ARGS__)                             \
    NOT_REMOTED(row, function##Qa, , __VA_ARGS__)                            \
    NOT_REMOTED(row, function##Qc, , __VA_ARGS__) NOT_REMOTED(row, function##Qm, , __VA_ARGS__)
#include "vision/rdsp/functions.def"

// The one method that is named after an older revision of its function.
ZEL_API decltype(zelvidsp_zelScaleDownu8_v2Q) zelvidsp_zelScaleDownu8Q __attribute__((alias("zelvidsp_zelScaleDownu8_v2Q")));

} // namespace zel::dsp
