// Images seen from elsewhere: a 3x3 matrix says where in the source each pixel lies.
#include "vision/reference/scaling/sampling.h"

using namespace zel;

namespace zel {
void sampleThreeChannelsC(const Source& src, const Places<f32>& places, std::size_t count, u8* dst)
{
    // `places` must have been filled by `findCorners` for the same source, as `threeChannels` does
    // below.
    sampleCorners<3, truncated>(src, places, count, dst);
}
ZEL_NEON(sampleThreeChannelsC, sampleThreeChannelsV)
} // namespace zel

/// The portable versions add up one position after the other, the SIMD versions four side by side.
template <std::size_t lanes> struct Warp {
    // Picks the constants and functions that differ between the two kinds, so both can share the
    // code below.
    static constexpr bool portable = lanes == 1;

    // Callers without a choice of interpolation get the bilinear one.
    static zelStatus grey(const Source& src, const f32* matrix, Plane<u8> dst, Size size,
                          zelInterpolationType interpolation = ZELVI_INTERP_BILINEAR)
    {
        // Relies on the order of the enumeration. The portable version refuses what comes after
        // the area type before it writes a pixel. The SIMD version has no such test and treats
        // these values like bilinear.
        if (portable && interpolation > ZELVI_INTERP_AREA) return ZELVI_ERROR_BAD_PARAMETER;
        // Only the nearest pixel uses this. The two kinds pass different constants, so don't merge
        // them if their results are to stay as they are.
        const f32 first = portable ? -0.5f : -nearlyHalf;
        // All types but the nearest, the area type among them, end in the same bilinear code. Its
        // status goes back to the caller, while the nearest path reports success whatever happens.
        if (interpolation != ZELVI_INTERP_NEAREST)
            return resampleGrey<truncated>(src, Perspective<lanes>(matrix, size), dst, size);
        resampleNearest<1>(src, first, Perspective<lanes>(matrix, size), dst, size);
        return ZELVI_SUCCESS;
    }
    static void threeChannels(const Source& src, const f32* matrix, Plane<u8> dst, Size size)
    {
        // Kept outside the function below, which holds it by reference and fills it anew for each
        // strip.
        Places<f32> places;
        const auto make = [&](const f32* u, const f32* v, std::size_t count, u8* out) {
            // This has to come first: the sampling functions see only `places`, not the positions
            // themselves.
            findCorners(u, v, count, src, places);
            (portable ? sampleThreeChannelsC : sampleThreeChannelsV)(src, places, count, out);
        };
        // `size` counts pixels. The 3 stands for the bytes that each of them takes in a row of
        // `dst`.
        eachStrip<3>(src, Perspective<lanes>(matrix, size), size, make, dst);
    }
    static zelStatus twoPlanes(const Source& src1, const Source& src2, const f32* matrix, Plane<u8> dst1, Plane<u8> dst2,
                               Size size)
    {
        // One `Perspective` serves both planes, so a pixel comes from the same position in each.
        // That is why there is a single matrix and a single size for the results.
        resampleTwo<truncated>(src1, src2, Perspective<lanes>(matrix, size), dst1, dst2, size);
        return ZELVI_SUCCESS;
    }
};

/// Only a constant border is more than black: it gives its value, also to pixels at the edge.
static Source bordered(const u8* src, u32 width, u32 height, u32 stride, zelBorderType border, u8 value)
{
    // `value` is ignored for the other types, and the remaining members of the source keep their
    // defaults.
    if (border != ZELVI_BORDER_CONSTANT) return {src, width, height, stride};
    // Both members take the same value. A constant border of 0 still sets the margin, so it
    // doesn't make the same source as no border.
    return {.data = src, .width = width, .height = height, .stride = stride, .margin = 1, .beyond = value, .fill = value};
}

using Portable = Warp<1>;
using Simd = Warp<4>;

// Both images are packed: the widths serve as strides. The status is dropped, as the function has
// no way to return it.
extern "C" void zelWarpPerspectiveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,
                                      const f32* matrix)
{
    Portable::grey({src, srcWidth, srcHeight, srcWidth}, matrix, {dst, dstWidth}, {dstWidth, dstHeight});
}
// The same layout as in the portable version, but with positions worked out four at a time.
extern "C" void zelWarpPerspectiveu8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,
                                      const f32* matrix)
{
    Simd::grey({src, srcWidth, srcHeight, srcWidth}, matrix, {dst, dstWidth}, {dstWidth, dstHeight});
}

extern "C" void zelWarpPerspectiveu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                         u32 dstHeight, u32 dstStride, const f32* matrix)
{
    // Strides are handed on as they are: a 0 doesn't stand for the width here.
    Portable::grey({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight});
}
extern "C" void zelWarpPerspectiveu8_v2V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                         u32 dstHeight, u32 dstStride, const f32* matrix)
{
    Simd::grey({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight});
}

extern "C" zelStatus zelWarpPerspectiveu8_v3C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                              u32 dstHeight, u32 dstStride, const f32* matrix,
                                              zelInterpolationType interpolation)
{
    // The first of these functions that lets the caller choose the interpolation, and so the first
    // that can report a type it refuses. The result is then left untouched.
    return Portable::grey({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight},
                          interpolation);
}
extern "C" zelStatus zelWarpPerspectiveu8_v3V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                              u32 dstHeight, u32 dstStride, const f32* matrix,
                                              zelInterpolationType interpolation)
{
    // Types beyond the area one aren't refused here, so the status can differ from that of the
    // portable version for the same arguments.
    return Simd::grey({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight}, interpolation);
}

extern "C" zelStatus zelWarpPerspectiveu8_v4C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                              u32 dstHeight, u32 dstStride, const f32* matrix,
                                              zelInterpolationType interpolation, zelBorderType border, u8 value)
{
    // The border only changes the description of the source. Matrix, size and interpolation take
    // the same path as without it, and so does the refusal of unknown types.
    return Portable::grey(bordered(src, srcWidth, srcHeight, srcStride, border, value), matrix, {dst, dstStride},
                          {dstWidth, dstHeight}, interpolation);
}
extern "C" zelStatus zelWarpPerspectiveu8_v4V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                              u32 dstHeight, u32 dstStride, const f32* matrix,
                                              zelInterpolationType interpolation, zelBorderType border, u8 value)
{
    // Uses the same `bordered` source as the portable version, so both agree on which types of
    // border use `value`.
    return Simd::grey(bordered(src, srcWidth, srcHeight, srcStride, border, value), matrix, {dst, dstStride},
                      {dstWidth, dstHeight}, interpolation);
}

extern "C" void zel3ChannelWarpPerspectiveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,
                                              const f32* matrix)
{
    // Strides count bytes and sizes count pixels: a packed row of 640 pixels has a stride of 1920.
    Portable::threeChannels({src, srcWidth, srcHeight, 3 * srcWidth}, matrix, {dst, 3 * dstWidth}, {dstWidth, dstHeight});
}
extern "C" void zel3ChannelWarpPerspectiveu8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,
                                              const f32* matrix)
{
    Simd::threeChannels({src, srcWidth, srcHeight, 3 * srcWidth}, matrix, {dst, 3 * dstWidth}, {dstWidth, dstHeight});
}

extern "C" void zel3ChannelWarpPerspectiveu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                 u32 dstWidth, u32 dstHeight, u32 dstStride, const f32* matrix)
{
    // The strides must already include all three channels, since nothing multiplies them here.
    Portable::threeChannels({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight});
}
extern "C" void zel3ChannelWarpPerspectiveu8_v2V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                 u32 dstWidth, u32 dstHeight, u32 dstStride, const f32* matrix)
{
    // Differs from the packed version only in the strides. Three channels have neither a choice of
    // interpolation nor a border.
    Simd::threeChannels({src, srcWidth, srcHeight, srcStride}, matrix, {dst, dstStride}, {dstWidth, dstHeight});
}

extern "C" zelStatus zel2PlaneWarpPerspectiveu8C(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 src1Stride,
                                                 u32 src2Stride, u8* dst1, u8* dst2, u32 dstWidth, u32 dstHeight,
                                                 u32 dst1Stride, u32 dst2Stride, const f32* matrix)
{
    // The planes share the size of the source and that of the result, but each of the four images
    // has its own stride.
    return Portable::twoPlanes({src1, srcWidth, srcHeight, src1Stride}, {src2, srcWidth, srcHeight, src2Stride}, matrix,
                               {dst1, dst1Stride}, {dst2, dst2Stride}, {dstWidth, dstHeight});
}
extern "C" zelStatus zel2PlaneWarpPerspectiveu8V(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 src1Stride,
                                                 u32 src2Stride, u8* dst1, u8* dst2, u32 dstWidth, u32 dstHeight,
                                                 u32 dst1Stride, u32 dst2Stride, const f32* matrix)
{
    // As in the portable version, `twoPlanes` has no path that fails, so the status is success
    // each time.
    return Simd::twoPlanes({src1, srcWidth, srcHeight, src1Stride}, {src2, srcWidth, srcHeight, src2Stride}, matrix,
                           {dst1, dst1Stride}, {dst2, dst2Stride}, {dstWidth, dstHeight});
}
