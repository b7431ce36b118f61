// The frame of the GPU drivers. A driver runs a vision function on the GPU, in place on memory that both processors share.
// Its result is 0, or a code that says why the CPU has to do the work.
#pragma once
#include "vision/gpgpu/gpu.h"
#include <span>

namespace zel::gpu {

/// What a driver reports when a step fails. Null: nothing.
struct Texts {
    const char* unmap = "Failed to unmap mem objects .";
    const char* create = "Failed to create kernels .";
    const char* arguments = "Failed to setup the kernel argments."; // may show the argument's number
    const char* run = nullptr;
};
inline constexpr Texts noTexts = {nullptr, nullptr, nullptr, nullptr};

/// A kernel and its work items: all, and in a group. OpenCL chooses the groups if there is no size.
struct Launch {
    u32 kernel; // see kernelNamed
    std::array<std::size_t, 2> global, group = {};
    Texts texts = {};
    s32 (*notReturned)(cl_int) = failed; // the result when the CPU does not get its memory back
    const char* file = __builtin_FILE(); // of the driver
    int line = __builtin_LINE();

    cl_int report(cl_int code, const char* text, u32 argument = 0) const
    {
        if (code && text) tvkGpuError(code, text, file, line, argument);
        return code;
    }
};

/// Blocks that the GPU has. In the end the CPU gets them back. A block is in one loan at a time: whoever wants it meanwhile has
/// to work on the CPU.
class Loan {
public:
    Loan(std::span<GpuPtrEntry* const> blocks, const Launch& launch) : blocks_(blocks)
    {
        for (GpuPtrEntry* block : blocks_) {
            if (!claim(*block)) {
                failure = failed(CL_INVALID_VALUE); // as OpenCL answers when a block is unmapped twice
                return;
            }
            const cl_int code =
                opencl().clEnqueueUnmapMemObject(queue_, block->clBuffer.get(), block->hostPtr, 0, nullptr, nullptr);
            if (code) {
                release(*block);
                failure = failed(launch.report(code, launch.texts.unmap));
                return;
            }
            apr_pmem_cache_ops_end(&block->ion);
            ++lent_;
        }
    }
    ~Loan() { giveBack(); }
    Loan(const Loan&) = delete;
    Loan& operator=(const Loan&) = delete;

    cl_int giveBack()
    {
        cl_int firstFailure = 0;
        while (lent_) {
            GpuPtrEntry& block = *blocks_[--lent_];
            cl_int now;
            opencl().clEnqueueMapBuffer(queue_, block.clBuffer.get(), CL_TRUE, CL_MAP_READ | CL_MAP_WRITE, 0, block.size, 0,
                                        nullptr, nullptr, &now);
            apr_pmem_cache_ops_start(&block.ion);
            release(block);
            if (!firstFailure) firstFailure = now;
        }
        return firstFailure;
    }
    /// What a kernel gets for an address: the buffer. Other values stay what they are.
    template <class T> auto operator()(const T& argument) const
    {
        if constexpr (std::is_pointer_v<T>)
            return (*std::ranges::find(blocks_, argument, &GpuPtrEntry::hostPtr))->clBuffer.get();
        else return argument;
    }
    s32 failure = 0; // not 0: the GPU did not get all blocks

private:
    static bool claim(GpuPtrEntry& block) { return !__atomic_exchange_n(&block.isLent, true, __ATOMIC_ACQUIRE); }
    static void release(GpuPtrEntry& block) { __atomic_store_n(&block.isLent, false, __ATOMIC_RELEASE); }

    cl_command_queue queue_ = _gpuGetClBundle()->queue.get();
    std::span<GpuPtrEntry* const> blocks_;
    std::size_t lent_ = 0;
};

/// Queues a kernel.
template <class... A> cl_int enqueue(const Launch& launch, Event& done, const A&... arguments)
{
    cl_int code = 0;
    const Kernel kernel(_gpuCreateKernel(launch.kernel, &code));
    if (code) return launch.report(code, launch.texts.create);
    u32 next = 0;
    const auto set = [&](const auto& argument) {
        if (!code) code = opencl().clSetKernelArg(kernel.get(), next++, sizeof argument, &argument);
    };
    (set(arguments), ...);
    if (code) return launch.report(code, launch.texts.arguments, next - 1);

    cl_event event = nullptr;
    code = opencl().clEnqueueNDRangeKernel(_gpuGetClBundle()->queue.get(), kernel.get(), 2, nullptr, launch.global.data(),
                                           launch.group[0] ? launch.group.data() : nullptr, 0, nullptr, &event);
    done.reset(event);
    return launch.report(code, launch.texts.run);
}
inline cl_int wait(const Event& done)
{
    const cl_event event = done.get();
    return opencl().clWaitForEvents(1, &event);
}

/// Runs a kernel. Arguments that are addresses are those of blocks that both processors share.
template <class... A> s32 run(const Launch& launch, const A&... arguments)
{
    if (!_gpuGetClBundle()->initialised || !launch.global[0] || !launch.global[1]) return refused;
    std::array<GpuPtrEntry*, (std::is_pointer_v<A> + ...)> blocks;
    std::size_t count = 0;
    const auto look = [&](const auto& argument) {
        if constexpr (std::is_pointer_v<std::remove_cvref_t<decltype(argument)>>) blocks[count++] = _gpuGetCLBuf(argument);
    };
    (look(arguments), ...);
    if (std::ranges::count(blocks, nullptr)) return notShared;

    Loan loan(blocks, launch);
    if (loan.failure) return loan.failure;
    Event done;
    cl_int code = enqueue(launch, done, loan(arguments)...);
    if (!code) code = launch.report(wait(done), launch.texts.run);
    const cl_int back = loan.giveBack();
    if (code) return failed(code);
    return back ? launch.notReturned(back) : 0;
}

/// Whether rows of so many bytes fit their stride, and a number into the 16 bits that kernels get.
constexpr bool fits(u64 row, u32 stride) { return row <= stride && stride < 65536; }
constexpr bool fits(u32 number) { return number < 65536; }

} // namespace zel::gpu
