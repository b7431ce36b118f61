// GPU driver of the Harris corners.
#include "vision/gpgpu/frame.h"

using namespace zel::gpu;

/// Working memory of the GPU for the time of a call.
struct WorkBuffer {
    explicit WorkBuffer(u64 size) : object(_gpuGetBufferObjectFromCache(size)) {}
    ~WorkBuffer() { _gpuReleaseSingleBufferObjectFromCache(&object); }
    WorkBuffer(const WorkBuffer&) = delete;
    WorkBuffer& operator=(const WorkBuffer&) = delete;
    cl_mem mem() const { return object.mem; }

private:
    BufferObject object;
};

/// Sets all arguments, also behind one that fails.
template <class... A> static cl_int setArguments(cl_kernel kernel, const A&... arguments)
{
    cl_int codes = 0;
    u32 next = 0;
    ((codes |= opencl().clSetKernelArg(kernel, next++, sizeof arguments, &arguments)), ...);
    return codes;
}
ZEL_API cl_int _gpuHarrisSetupKernelArgs2(cl_kernel kernel, cl_mem xx, cl_mem xy, cl_mem yy, cl_mem sumXx, cl_mem sumXy,
                                          cl_mem sumYy, u16 stride, u16 height)
{
    return setArguments(kernel, xx, xy, yy, sumXx, sumXy, sumYy, stride, height);
}
ZEL_API cl_int _gpuHarrisSetupKernelArgs3(cl_kernel kernel, cl_mem sumXx, cl_mem sumXy, cl_mem sumYy, cl_mem responses,
                                          u16 stride, u16 height)
{
    return setArguments(kernel, sumXx, sumXy, sumYy, responses, stride, height);
}
ZEL_API cl_int _gpuHarrisSetupKernelArgs4(cl_kernel kernel, cl_mem responses, cl_mem mask, u16 stride, u16 height,
                                          f32 threshold)
{
    return setArguments(kernel, responses, mask, stride, height, threshold);
}

/// Lists the marked pixels in the order of the rows. Returns their number.
ZEL_API s32 _gpuHarrisPostProcessing(const u8* mask, u32* corners, s16 width, s16 height, s16 stride, s32 maxCorners,
                                     s32 border)
{
    s32 count = 0;
    for (s32 y = border; y < height - border; ++y) {
        for (s32 x = border; x < width - border && count < maxCorners; ++x) {
            if (mask[y * stride + x] != 1) continue;
            corners[2 * count] = u32(x);
            corners[2 * count + 1] = u32(y);
            ++count;
        }
    }
    return count;
}

ZEL_API s32 zelGpuCornerHarrisu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 border, u32* corners,
                                 u32 maxCorners, u32* nCorners, s32 threshold)
{
    const ClBundle& gpu = *_gpuGetClBundle();
    if (srcWidth > srcStride || srcStride < 8 || srcStride > INT16_MAX || !srcHeight || srcHeight > INT16_MAX) return refused;
    if (!gpu.initialised) return refused;
    const u64 count = u64(srcStride) * srcHeight; // the kernels work on whole rows
    const auto launch = [](u32 kernel, std::size_t width, std::size_t height, const char* argumentText) {
        const Texts texts{"Failed to unmap buff .", "Failed to create kernels .", argumentText, "Failed to ndrange kernels2!"};
        return Launch{kernel, {width, height}, {}, texts};
    };
    const Launch products =
        launch(kernelNamed("harrisC_ixy"), srcStride / 8, srcHeight, "Failed to setup the kernel1 argments.");
    const Launch sums = launch(kernelNamed("harrisC_gs1"), srcStride / 4, srcHeight, "Failed to setup the kernel2 argments.");
    const Launch responses = launch(kernelNamed("harrisC_gs2"), srcStride / 4, 1, "Failed to setup the kernel3 argments.");
    const Launch maxima = launch(kernelNamed("harrisCResp"), srcStride, srcHeight, "Failed to setup the kernel4 argments.");

    GpuPtrEntry* const source[] = {_gpuGetCLBuf(src)};
    if (!source[0]) {
        GPU_ERROR(0, "Failed to find ION mapped buff .");
        return notShared;
    }
    if (source[0]->size < count) return refused;
    const WorkBuffer xx(sizeof(s16) * count), yy(sizeof(s16) * count), xy(sizeof(s16) * count); // products of the gradients
    const WorkBuffer sumXx(sizeof(s32) * count), sumYy(sizeof(s32) * count), sumXy(sizeof(s32) * count);
    const WorkBuffer response(sizeof(s32) * count), isCorner(count);
    for (const WorkBuffer* buffer : {&xx, &yy, &xy, &sumXx, &sumYy, &sumXy, &response, &isCorner}) {
        if (buffer->mem()) continue;
        GPU_ERROR(0, "failed to create memory objs.");
        return noMemory;
    }

    Loan loan(source, products);
    if (loan.failure) return loan.failure;
    const u16 stride = u16(srcStride), height = u16(srcHeight);
    Event done;
    cl_int code = enqueue(products, done, loan(src), xx.mem(), yy.mem(), xy.mem(), stride, height);
    if (!code) code = enqueue(sums, done, xx.mem(), yy.mem(), xy.mem(), sumXx.mem(), sumYy.mem(), sumXy.mem(), stride, height);
    if (!code) code = enqueue(responses, done, sumXx.mem(), sumYy.mem(), sumXy.mem(), response.mem(), stride, height);
    if (!code) code = enqueue(maxima, done, response.mem(), isCorner.mem(), stride, height, f32(threshold));
    if (!code) code = wait(done);
    if (code) return failed(code);

    const auto* const mask = static_cast<const u8*>(opencl().clEnqueueMapBuffer(
        gpu.queue.get(), isCorner.mem(), CL_TRUE, CL_MAP_READ, 0, count, 0, nullptr, nullptr, &code));
    if (code) return failed(maxima.report(code, maxima.texts.run));
    constexpr u32 leastBorder = 5; // the kernels find no corner nearer to the edge
    const s32 frame = s32(std::clamp<u32>(border, leastBorder, INT16_MAX)), room = s32(std::min<u32>(maxCorners, INT32_MAX));
    *nCorners = u32(_gpuHarrisPostProcessing(mask, corners, s16(srcWidth), s16(srcHeight), s16(srcStride), room, frame));
    code = opencl().clEnqueueUnmapMemObject(gpu.queue.get(), isCorner.mem(), const_cast<u8*>(mask), 0, nullptr, nullptr);
    const cl_int back = loan.giveBack();
    return failed(code ? maxima.report(code, "clEnqueueImage failed \n") : back);
}
