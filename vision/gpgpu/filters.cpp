// GPU drivers of the smoothing filters.
#include "vision/gpgpu/frame.h"
#include <new>

using namespace zel::gpu;

// ---- Means -----------------------------------------------------------------------------------

/// An item filters a run of pixels in two rows. The items of some kernels start within a margin.
struct Box {
    u32 kernel, run, margin;
    const char* argumentText;
};

static s32 box(const Box& box, const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    const u32 least = std::max(5u, box.margin);
    if (w < least || h < least || !fits(w, srcStride) || !fits(h) || !fits(w, dstStride) || !src || !dst) return refused;
    const u32 rest = (w - box.margin) % box.run, more = box.margin != 0;
    const Texts texts{"Failed to unmap filter Box mem obj.", "Failed to create kernels .", box.argumentText,
                      "Failed to run Box kernel!"};
    const Launch launch{
        box.kernel, {(w - box.margin) / box.run + (rest != 0) + more, (h - box.margin) / 2 + more}, {}, texts, [](cl_int code) {
            return code;
        }};
    return run(launch, src, dst, u16(w), u16(h), u16(srcStride), u16(dstStride), u16(rest ? box.run - rest : 0));
}

#define BOX(function, ...)                                                                           \
    ZEL_API s32 zelGpu##function(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride) \
    {                                                                                                \
        return box(__VA_ARGS__, src, w, h, srcStride, dst, dstStride);                               \
    }
BOX(BoxFilter3x3u8, {w % 14 ? 92u : 95u, w % 14 ? 2u : 14u, 0, "Failed to setup box 3x3 kernel argments %d."})
BOX(BoxFilter5x5u8, {97, 4, 0, "Failed to setup box 5x5 kernel argments %d."})
BOX(BoxFilter11x11u8, {98, 6, 10, "Failed to setup box 11x11 kernel argments %d."})

// ---- Bilateral filter ------------------------------------------------------------------------

/// Works on any memory, through images with four pixels a texel.
ZEL_API s32 zelGpuBilateralFilter5x5u8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    const ClBundle& gpu = *_gpuGetClBundle();
    if (srcStride % 4 || !fits(w, srcStride) || !fits(w, dstStride) || w < 8 || h < 8 || !gpu.initialised) return refused;
    const std::size_t texels = (w + 3) / 4, stride = 4 * texels, start[3] = {}, region[] = {texels, h, 1};
    const Launch launch{84, {texels, h}, {}, {nullptr, nullptr, nullptr}};

    cl_int code;
    const auto image = [&](const char* text) {
        const cl_image_format format{CL_RGBA, CL_UNSIGNED_INT8};
        const cl_image_desc size{CL_MEM_OBJECT_IMAGE2D, texels, h, 0, 0, 0, 0, 0, 0, {}};
        Memory made = create<Memory>(code, clCreateImage, gpu.context.get(), CL_MEM_ALLOC_HOST_PTR, &format, &size, nullptr);
        launch.report(code, text);
        return made;
    };
    const Memory from = image("create source image objects failed.");
    if (code) return code;
    const Memory to = image("create dst image objects failed.");
    if (code) return code;

    const std::unique_ptr<u8[]> rows(new (std::nothrow) u8[stride * h]()); // zeros beyond the width
    if (!rows) return noMemory;
    for (std::size_t y = 0; y < h; ++y) std::copy_n(src + y * srcStride, w, &rows[y * stride]);
    code = clEnqueueWriteImage(gpu.queue.get(), from.get(), CL_TRUE, start, region, stride, 0, rows.get(), 0, nullptr, nullptr);
    if (code) return GPU_MESSAGE("failed to write image\n"), code;
    Event done;
    code = enqueue(launch, done, from.get(), to.get());
    if (!code) code = wait(done);
    if (code) return failed(code);
    code = clEnqueueReadImage(gpu.queue.get(), to.get(), CL_TRUE, start, region, stride, 0, rows.get(), 0, nullptr, nullptr);
    if (code) return GPU_MESSAGE("failed to read image\n"), code;
    for (std::size_t y = 0; y < h; ++y) std::copy_n(&rows[y * stride], w, dst + y * dstStride);
    return 0;
}
