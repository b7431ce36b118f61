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
    const u32 rest = (w - box.margin) % box.run, overhang = rest ? box.run - rest : 0; // of the last run
    const u32 forMargin = box.margin != 0;
    const u32 columns = (w - box.margin) / box.run + (rest != 0) + forMargin, rows = (h - box.margin) / 2 + forMargin;
    const Texts texts{"Failed to unmap filter Box mem obj.", "Failed to create kernels .", box.argumentText,
                      "Failed to run Box kernel!"};
    const auto unchanged = [](cl_int code) { return code; };
    return run({box.kernel, {columns, rows}, {}, texts, unchanged}, src, dst, u16(w), u16(h), u16(srcStride), u16(dstStride),
               u16(overhang));
}

ZEL_API s32 zelGpuBoxFilter3x3u8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    const char* const text = "Failed to setup box 3x3 kernel argments %d.";
    const Box shortRuns{.kernel = kernelNamed("Box3x3u8_32_2"), .run = 2, .margin = 0, .argumentText = text};
    const Box longRuns{.kernel = kernelNamed("Box3x3u8_128_14"), .run = 14, .margin = 0, .argumentText = text};
    return box(w % longRuns.run ? shortRuns : longRuns, src, w, h, srcStride, dst, dstStride);
}

ZEL_API s32 zelGpuBoxFilter5x5u8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    const char* const text = "Failed to setup box 5x5 kernel argments %d.";
    const Box runs{.kernel = kernelNamed("Box5x5u8_64_4"), .run = 4, .margin = 0, .argumentText = text};
    return box(runs, src, w, h, srcStride, dst, dstStride);
}

ZEL_API s32 zelGpuBoxFilter11x11u8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    const char* const text = "Failed to setup box 11x11 kernel argments %d.";
    const Box runs{.kernel = kernelNamed("Box11x11u8_128_6"), .run = 6, .margin = 10, .argumentText = text};
    return box(runs, src, w, h, srcStride, dst, dstStride);
}

// ---- Bilateral filter ------------------------------------------------------------------------

/// Works on any memory, through images with four pixels a texel.
ZEL_API s32 zelGpuBilateralFilter5x5u8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    const ClBundle& gpu = *_gpuGetClBundle();
    if (srcStride % 4 || !fits(w, srcStride) || !fits(w, dstStride) || w < 8 || h < 8 || !gpu.initialised) return refused;
    const std::size_t texels = (w + 3) / 4, stride = 4 * texels, start[3] = {}, region[] = {texels, h, 1};
    const Launch launch{kernelNamed("BilateralFilter"), {texels, h}, {}, noTexts};

    cl_int code;
    const auto image = [&](const char* text) {
        const cl_image_format format{CL_RGBA, CL_UNSIGNED_INT8};
        const cl_image_desc size{CL_MEM_OBJECT_IMAGE2D, texels, h, 0, 0, 0, 0, 0, 0, {}};
        Memory made =
            create<Memory>(code, opencl().clCreateImage, gpu.context.get(), CL_MEM_ALLOC_HOST_PTR, &format, &size, nullptr);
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
    code = opencl().clEnqueueWriteImage(gpu.queue.get(), from.get(), CL_TRUE, start, region, stride, 0, rows.get(), 0, nullptr,
                                        nullptr);
    if (code) {
        GPU_MESSAGE("failed to write image\n");
        return code;
    }
    Event done;
    code = enqueue(launch, done, from.get(), to.get());
    if (!code) code = wait(done);
    if (code) return failed(code);
    code = opencl().clEnqueueReadImage(gpu.queue.get(), to.get(), CL_TRUE, start, region, stride, 0, rows.get(), 0, nullptr,
                                       nullptr);
    if (code) {
        GPU_MESSAGE("failed to read image\n");
        return code;
    }
    for (std::size_t y = 0; y < h; ++y) std::copy_n(&rows[y * stride], w, dst + y * dstStride);
    return 0;
}
