// The GPU versions of vision functions, with the arguments of the function. They need memory that both processors share. The
// CPU serves all other calls, and those that the GPU refuses.
#include "vision/core/word.h"
#include "vision/gpgpu/drivers.h"
#include "vision/gpgpu/frame.h"
#include <cmath>

using namespace zel::gpu;

/// On the GPU if it has all these blocks and the driver succeeds, or else on the CPU.
template <class R, class... A>
static R onGpu(std::initializer_list<const void*> blocks, R (&cpu)(A...), const auto& driver,
               std::type_identity_t<A>... arguments)
{
    const bool shared = std::ranges::all_of(blocks, _gpuGetCLBuf);
    if (!shared && zel::core::word(libLogPrint))
        zelGpuLibLog("Warning: input/output buffers not allocated by zelMemAlloc(). Will try CPU.");
    return shared && driver(arguments...) == 0 ? R() : cpu(arguments...);
}

// ---- Colours ---------------------------------------------------------------------------------

ZEL_API void zelColorYCrCbH1V1toRGB888u8G(const u8* src, u32 width, u32 height, u8* dst)
{
    onGpu({src, dst}, zelColorYCrCbH1V1toRGB888u8V, zelGpuColorYCrCbH1V1toRGB888u8, src, width, height, dst);
}

ZEL_API void zelColorYCrCbH1V2toRGB888u8G(const u8* src, u32 width, u32 height, u8* dst)
{
    onGpu({src, dst}, zelColorYCrCbH1V2toRGB888u8V, zelGpuColorYCrCbH1V2toRGB888u8, src, width, height, dst);
}

ZEL_API void zelColorYCrCbH2V1toRGB888u8G(const u8* src, u32 width, u32 height, u8* dst)
{
    onGpu({src, dst}, zelColorYCrCbH2V1toRGB888u8V, zelGpuColorYCrCbH2V1toRGB888u8, src, width, height, dst);
}

ZEL_API void zelColorYCrCbH2V2toRGB888u8G(const u8* src, u32 width, u32 height, u8* dst)
{
    onGpu({src, dst}, zelColorYCrCbH2V2toRGB888u8V, zelGpuColorYCrCbH2V2toRGB888u8, src, width, height, dst);
}

ZEL_API void zelColorRGB888toYCrCbu8G(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    onGpu({src, dst}, zelColorRGB888toYCrCbu8V, zelGpuColorRGB888toYCrCbu8, src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelColorRGB888ToGrayu8G(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    onGpu({src, dst}, zelColorRGB888ToGrayu8V, zelGpuColorRGB888ToGrayu8, src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelColorYUV420toRGB565u8G(const u8* src, u32 width, u32 height, u32* dst)
{
    const auto driver = [](const u8* src, u32 w, u32 h, u32* dst) {
        return zelGpuColorYUV420toRGB565u8(src, w, h, reinterpret_cast<u8*>(dst));
    };
    onGpu({src, dst}, zelColorYUV420toRGB565u8V, driver, src, width, height, dst);
}

/// The GPU knows only packed images here.
ZEL_API void zelColorYCrCb420PseudoPlanarToRGB8888u8G(const u8* src, u32 width, u32 height, u32 srcYStride, u32 srcCStride,
                                                      u32* dst, u32 dstStride)
{
    const bool packed = srcYStride == width && srcCStride == width && dstStride == 4 * width;
    if (packed && zelGpuColorYUV420toRGB8888u8(src, width, height, reinterpret_cast<u8*>(dst)) == 0) return;
    zelColorYCrCb420PseudoPlanarToRGB8888u8V(src, width, height, srcYStride, srcCStride, dst, dstStride);
}

// ---- Filters ---------------------------------------------------------------------------------

/// Works on any memory.
ZEL_API void zelBilateralFilter5x5u8G(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    onGpu({}, zelBilateralFilter5x5u8V, zelGpuBilateralFilter5x5u8, src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter3x3u8G(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    onGpu({src, dst}, zelBoxFilter3x3u8V, zelGpuBoxFilter3x3u8, src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter5x5u8G(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    onGpu({src, dst}, zelBoxFilter5x5u8V, zelGpuBoxFilter5x5u8, src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelBoxFilter11x11u8G(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    onGpu({src, dst}, zelBoxFilter11x11u8V, zelGpuBoxFilter11x11u8, src, width, height, srcStride, dst, dstStride);
}

// ---- Warps and patches -----------------------------------------------------------------------

ZEL_API void zelWarpPerspectiveu8_v2G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                      u32 dstHeight, u32 dstStride, const f32* matrix)
{
    onGpu({src, dst}, zelWarpPerspectiveu8_v2V, zelGpuWarpPerspectiveu8, src, srcWidth, srcHeight, srcStride, dst, dstWidth,
          dstHeight, dstStride, matrix);
}

ZEL_API void zelWarpPerspectiveu8G(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,
                                   const f32* matrix)
{
    zelWarpPerspectiveu8_v2G(src, srcWidth, srcHeight, srcWidth, dst, dstWidth, dstHeight, dstWidth, matrix);
}

ZEL_API void zel3ChannelWarpPerspectiveu8_v2G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                              u32 dstHeight, u32 dstStride, const f32* matrix)
{
    onGpu({src, dst}, zel3ChannelWarpPerspectiveu8_v2V, zelGpu3ChannelWarpPerspectiveu8, src, srcWidth, srcHeight, srcStride,
          dst, dstWidth, dstHeight, dstStride, matrix);
}

ZEL_API void zel3ChannelWarpPerspectiveu8G(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,
                                           const f32* matrix)
{
    zel3ChannelWarpPerspectiveu8_v2G(src, srcWidth, srcHeight, 3 * srcWidth, dst, dstWidth, dstHeight, 3 * dstWidth, matrix);
}

ZEL_API zelStatus zelTransformAffineClippedu8_v2G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix,
                                                  u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* border,
                                                  zelInterpolationType interpolation)
{
    const auto driver = [=](auto... arguments) {
        constexpr f32 largest = 32767; // that the driver's 16 whole bits hold
        if (std::any_of(matrix, matrix + 6, [](f32 entry) { return std::abs(entry) > largest; })) return s32{refused};
        const s32 failure = zelGpuTransformAffineClippedu8_v2(arguments...);
        // A row outside the source still ends before it begins. The CPU gives it an empty span.
        for (u32 y = 0; !failure && border && y < dstHeight; ++y)
            border[2 * y + 1] = std::max(border[2 * y], border[2 * y + 1]);
        return failure;
    };
    const void* const borderIfAny = border ? static_cast<const void*>(border) : dst;
    return onGpu({src, dst, borderIfAny}, zelTransformAffineClippedu8_v2V, driver, src, srcWidth, srcHeight, srcStride, matrix,
                 dst, dstWidth, dstHeight, dstStride, border, interpolation);
}

ZEL_API void zelTransformAffineClippedu8G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix, u8* dst,
                                          u32 dstWidth, u32 dstHeight, u32 dstStride, u32* border)
{
    zelTransformAffineClippedu8_v2G(src, srcWidth, srcHeight, srcStride, matrix, dst, dstWidth, dstHeight, dstStride, border,
                                    ZELVI_INTERP_BILINEAR);
}

ZEL_API zelStatus zelTransformAffine8x8u8G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s32* middle,
                                           const s32* matrix, u8* patch, u32 patchStride)
{
    return onGpu({src, patch}, zelTransformAffine8x8u8V, zelGpuTransformAffine8x8u8, src, srcWidth, srcHeight, srcStride,
                 middle, matrix, patch, patchStride);
}

ZEL_API zelStatus zelTransformAffineu8_v2G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* middle,
                                           const f32* matrix, u8* patch, s32 patchWidth, s32 patchHeight, u32 patchStride)
{
    return onGpu({src}, zelTransformAffineu8_v2V, zelGpuTransformAffineu8, src, srcWidth, srcHeight, srcStride, middle, matrix,
                 patch, patchWidth, patchHeight, patchStride);
}

ZEL_API void zelRemapRGBA8888NNu8G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                   u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    onGpu({src, dst, mapX, mapY}, zelRemapRGBA8888NNu8V, zelGpuRemapRGBA8888NNu8, src, srcWidth, srcHeight, srcStride, dst,
          dstWidth, dstHeight, dstStride, mapX, mapY, mapStride);
}

// ---- Corners ---------------------------------------------------------------------------------

ZEL_API void zelCornerHarrisu8G(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 border, u32* corners,
                                u32 maxCorners, u32* nCorners, s32 threshold)
{
    onGpu({src}, zelCornerHarrisu8V, zelGpuCornerHarrisu8, src, srcWidth, srcHeight, srcStride, border, corners, maxCorners,
          nCorners, threshold);
}
