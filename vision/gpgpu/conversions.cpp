// GPU drivers of the colour conversions.
#include "vision/gpgpu/frame.h"

using namespace zel::gpu;

/// For images without gaps. Their kernels share the pixels among the work items, however many these are.
static s32 convert(const Launch& launch, const u8* src, u32 w, u32 h, u8* dst)
{
    return run(launch, src, dst, std::array{w, h});
}

ZEL_API s32 zelGpuColorYUV420toRGB8888u8(const u8* src, u32 w, u32 h, u8* dst)
{
    if (w < 2) return refused;
    const Texts texts{.arguments = "Failed to set argments to the kernel for YUV 420 to RGB 8888 converstion."};
    return convert({kernelNamed("convertYUV420toRGB8888"), {(w + 3) / 4, (h + 1) / 2}, {}, texts}, src, w, h, dst);
}

ZEL_API s32 zelGpuColorYUV420toRGB565u8(const u8* src, u32 w, u32 h, u8* dst)
{
    if (w < 2) return refused;
    const Texts texts{.create = "Failed to create yuv420torgb565 kernel ."};
    return convert({kernelNamed("colorYUV420toRGB565"), {64, 64}, {}, texts}, src, w, h, dst);
}

ZEL_API s32 zelGpuColorYCrCbH1V1toRGB888u8(const u8* src, u32 w, u32 h, u8* dst)
{
    const Texts texts{.arguments = "Failed to set argments to the kernel for YCrCb H1V1 to RGB converstion."};
    const u32 columns = (w + 7) / 8 * 8, rows = (h + 7) / 8 * 8; // whole groups
    return convert({kernelNamed("convertYCrCbH1V1toRGB888"), {columns, rows}, {8, 8}, texts}, src, w, h, dst);
}

ZEL_API s32 zelGpuColorYCrCbH2V2toRGB888u8(const u8* src, u32 w, u32 h, u8* dst)
{
    const Texts texts{.arguments = "Failed to set argments to the kernel for YCrCb H2V2 to RGB converstion."};
    const u32 columns = (w + 15) / 16 * 8, rows = (h + 15) / 16 * 8; // a group for 16 x 16 pixels
    return convert({kernelNamed("convertYCrCbH2V2toRGB888"), {columns, rows}, {8, 8}, texts}, src, w, h, dst);
}

ZEL_API s32 zelGpuColorYCrCbH1V2toRGB888u8(const u8* src, u32 w, u32 h, u8* dst)
{
    if (w < 8 || h < 8) return refused;
    const std::size_t units = std::size_t(w / 8) * ((h + 15) / 16); // of 8 x 16 pixels
    return convert({kernelNamed("YCrCbH1V2toRGB888u8"), {units * 64, 1}}, src, w, h, dst);
}

ZEL_API s32 zelGpuColorYCrCbH2V1toRGB888u8(const u8* src, u32 w, u32 h, u8* dst)
{
    if (w < 8 || h < 8) return refused;
    const Texts texts{.create = "Failed to create ycrcbh2v1torgb888 kernels ."};
    const std::size_t units = std::size_t((w + 8) / 16) * ((h + 4) / 8); // of 16 x 8 pixels
    return convert({kernelNamed("YCrCbH2V1toRGB888u8"), {units * 64, 1}, {}, texts}, src, w, h, dst);
}

ZEL_API s32 zelGpuColorRGB888toYCrCbu8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    if (h < 8) return refused;
    return run({kernelNamed("RGB888toYCrCbu8"), {w / 8, h}}, src, dst, std::array{w, h}, std::array{srcStride, dstStride});
}

/// An item makes 4 pixels, or 8 of a large image.
ZEL_API s32 zelGpuColorRGB888ToGrayu8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    if (w % 4 || !fits(3ull * w, srcStride) || !fits(w, dstStride)) return refused;
    const bool large = u64(w) * h > 1000000 && w % 8 == 0;
    const u32 kernel = large ? kernelNamed("convertRgb2Gray2") : kernelNamed("convertRgb2Gray");
    return run({kernel, {w / (large ? 8 : 4), h}, {}, noTexts}, src, dst, u16(srcStride), u16(dstStride));
}
