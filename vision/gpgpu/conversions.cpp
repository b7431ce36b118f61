// GPU drivers of the colour conversions.
#include "vision/gpgpu/frame.h"

using namespace zel::gpu;

#define CONVERSION(function, ...)                                           \
    ZEL_API s32 zelGpuColor##function(const u8* src, u32 w, u32 h, u8* dst) \
    {                                                                       \
        return run({__VA_ARGS__}, src, dst, std::array{w, h});              \
    }
CONVERSION(YUV420toRGB8888u8, 64, {w < 2 ? 0 : (w + 3) / 4, (h + 1) / 2}, {},
           {.arguments = "Failed to set argments to the kernel for YUV 420 to RGB 8888 converstion."})
CONVERSION(YCrCbH1V1toRGB888u8, 48, {(w + 7) & ~7u, (h + 7) & ~7u}, {8, 8},
           {.arguments = "Failed to set argments to the kernel for YCrCb H1V1 to RGB converstion."})
CONVERSION(YCrCbH2V2toRGB888u8, 50, {((w + 15) / 2) & ~7u, ((h + 15) / 2) & ~7u}, {8, 8},
           {.arguments = "Failed to set argments to the kernel for YCrCb H2V2 to RGB converstion."})
CONVERSION(YCrCbH1V2toRGB888u8, 51, {w < 8 || h < 8 ? 0 : std::size_t(w / 8) * ((h + 15) / 16) * 64, 1})
CONVERSION(YCrCbH2V1toRGB888u8, 49, {w < 8 || h < 8 ? 0 : std::size_t((w + 8) / 16) * ((h + 4) / 8) * 64, 1}, {},
           {.create = "Failed to create ycrcbh2v1torgb888 kernels ."})
CONVERSION(YUV420toRGB565u8, 65, {w < 2 ? 0 : 64u, 64}, {}, {.create = "Failed to create yuv420torgb565 kernel ."})

ZEL_API s32 zelGpuColorRGB888toYCrCbu8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    if (h < 8) return refused;
    return run({54, {w / 8, h}}, src, dst, std::array{w, h}, std::array{srcStride, dstStride});
}

/// An item makes 4 pixels, or 8 of a large image.
ZEL_API s32 zelGpuColorRGB888ToGrayu8(const u8* src, u32 w, u32 h, u32 srcStride, u8* dst, u32 dstStride)
{
    if (w % 4 || !fits(3ull * w, srcStride) || !fits(w, dstStride)) return refused;
    const bool large = u64(w) * h > 1000000 && w % 8 == 0;
    return run({large ? 32u : 31u, {w / (large ? 8 : 4), h}, {}, {nullptr, nullptr, nullptr}}, src, dst, u16(srcStride),
               u16(dstStride));
}
