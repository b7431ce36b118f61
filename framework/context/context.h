// A context holds the parts that its objects share. Lower layers reach their own part of it from their source files; their
// headers don't know it.
#pragma once
#include "framework/context/kernel_registry.h"
#include "framework/context/log.h"
#include "framework/data/item_types.h"
#include "framework/object/error.h"
#include "framework/object/object_store.h"
#include "framework/runtime/jumbo_runner.h"
#include <deque>
#include <memory>

namespace tvk::openvx {

struct Context : Reference {
    static constexpr u32 vxType = VX_TYPE_CONTEXT;

    /// SIZE_MAX: as many as the process may use.
    explicit Context(std::size_t cpuThreads = SIZE_MAX, bool useGpu = true, bool useDsp = true);
    ~Context() override;
    bool mayEnd() const override;

    /// Lists a new object, which then lives until its last user goes, or the context.
    Reference& enrol(std::unique_ptr<Reference> object) noexcept
    {
        store.enrol(*object);
        return *object.release();
    }
    /// What creators return for a failure; null when the status isn't one.
    Error* getErrorObject(vx_status status);

    std::deque<Error> errors;
    UserStructs userStructs;
    ObjectStore store;
    graph::JumboRunner runners;
    std::atomic<u64> immediateTarget{0x207};
    vx_border_t immediateBorder{VX_BORDER_UNDEFINED, {}};
};

} // namespace tvk::openvx
