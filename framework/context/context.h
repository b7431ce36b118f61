// A context holds the parts that its objects share. Lower layers reach their own part of it from their source files; their
// headers don't know it.
#pragma once
#include "framework/context/calls.h"
#include "framework/context/kernel_registry.h"
#include "framework/context/log.h"
#include "framework/context/vision_runtime.h"
#include "framework/data/item_types.h"
#include "framework/data/meta_format.h"
#include "framework/graph/target_mask.h"
#include "framework/object/error.h"
#include "framework/object/object_store.h"
#include "framework/runtime/jumbo_runner.h"
#include <deque>
#include <memory>

struct vx_kernel_description_t;

namespace tvk::openvx {

struct Context : Reference {
    static constexpr u32 vxType = VX_TYPE_CONTEXT;

    /// Without kernels. SIZE_MAX threads: as many as the process may use.
    explicit Context(std::size_t cpuThreads = SIZE_MAX, bool useGpu = true, bool useDsp = true);
    /// With all built-in kernels.
    static std::unique_ptr<Context> createContext(std::size_t cpuThreads = SIZE_MAX, bool useGpu = true, bool useDsp = true);
    ~Context() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    vx_status setAttribute(vx_enum attribute, const void* from, vx_size size) override;
    bool mayEnd() const override;
    /// Returns when no graph runs and no call is in progress. Not for a thread that is in either.
    void waitUntilIdle() const;

    /// Lists a new object, which then lives until its last user goes, or the context.
    Reference& enrol(std::unique_ptr<Reference> object) noexcept
    {
        store.enrol(*object);
        return *object.release();
    }
    /// What creators return for a failure; null when the status isn't one.
    Error* getErrorObject(vx_status status);
    /// Lets code outside of this library add a kernel that counts as a built-in one.
    VX_EXPORT void addStockKernel(const vx_kernel_description_t& description);

    /// Tells it from all other contexts of the process, also from those that have ended.
    u64 number() const { return number_; }
    /// Whether the context with this number still has its objects, for who holds one of them.
    static bool isAlive(u64 number) noexcept;

    u32 kernelCount() const { return kernels.size(); }
    u32 objectCount() const { return u32(store.getCount()); }
    bool setImmediateBorder(const vx_border_t& border);

    std::deque<Error> errors;
    UserStructs userStructs;
    KernelRegistry kernels;
    Calls calls;
    ObjectStore store;
    Log log;
    graph::JumboRunner runners;
    VisionRuntime visionRuntime;
    std::atomic<u64> immediateTarget{TargetMask::all};
    vx_border_t immediateBorder{VX_BORDER_UNDEFINED, {}};

    // What it tells a program about itself.
    const u16 vendor = VX_ID_ORV, version = VX_VERSION;
    const vx_size maxConvolution = 9, maxOpticalFlowWindow = 9, maxTensorDimensions = mostTensorDimensions;
    const vx_size extensionsSize = 0;
    const vx_enum borderPolicy = VX_BORDER_POLICY_DEFAULT_TO_UNDEFINED;

private:
    void beginLife() noexcept;
    void endLife() noexcept;

    u64 number_ = 0;
    Context* nextLiving_ = nullptr;
};

} // namespace tvk::openvx
