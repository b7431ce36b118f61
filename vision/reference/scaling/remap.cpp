// Images whose pixels come from where two maps say.
#include "vision/reference/scaling/sampling.h"

using namespace zel;

// ---- Grey ------------------------------------------------------------------------------------

extern "C" zelStatus zelRemapu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride,
                                    zelInterpolationType interpolation, zelBorderType border, u8 value)
{
    // Refused before anything is written, so the destination keeps its content.
    if (interpolation == ZELVI_INTERP_AREA) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // The two border values differ by mode. With a `value` of 128, an undefined border gives 0 for
    // both and a constant one 128 for both; any other mode gives 128 for `beyond` and 0 for
    // `fill`.
    const Source source{.data = src,
                        .width = srcWidth,
                        .height = srcHeight,
                        .stride = srcStride,
                        .margin = 1,
                        .beyond = border == ZELVI_BORDER_UNDEFINED ? u8(0) : value,
                        .fill = border == ZELVI_BORDER_CONSTANT ? value : u8(0)};
    // Both maps share one stride, in bytes as for other planes: a packed map 640 wide has 2560.
    const auto positions = mapped(Plane{mapX, mapStride}, Plane{mapY, mapStride});
    const Size size{dstWidth, dstHeight};
    // Any mode besides nearest and area comes here. This way can fail, so its status goes back to
    // the caller.
    if (interpolation != ZELVI_INTERP_NEAREST) return resampleGrey<rounded>(source, positions, Plane{dst, dstStride}, size);
    resampleNearest<1>(source, -nearlyHalf, positions, Plane{dst, dstStride}, size);
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelRemapu8_v2C, zelRemapu8_v2V)

extern "C" zelStatus zelRemapu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride,
                                 zelInterpolationType interpolation)
{
    // An undefined border with value 0 makes both border values 0. Area mode is refused here too,
    // by the callee.
    return zelRemapu8_v2C(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, mapX, mapY, mapStride,
                          interpolation, ZELVI_BORDER_UNDEFINED, 0);
}
ZEL_SAME(zelRemapu8C, zelRemapu8V)

// ---- Four channels ---------------------------------------------------------------------------

extern "C" void zelRemapRGBA8888NNu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                      u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    // Strides count bytes, so a packed row of 640 pixels has 2560. The offset is the one the grey
    // version uses; change both together to keep their choice of pixels alike.
    resampleNearest<4>({src, srcWidth, srcHeight, srcStride}, -nearlyHalf,
                       mapped(Plane{mapX, mapStride}, Plane{mapY, mapStride}), Plane{dst, dstStride}, {dstWidth, dstHeight});
}
ZEL_SAME(zelRemapRGBA8888NNu8C, zelRemapRGBA8888NNu8V)

extern "C" void zelRemapRGBA8888BLu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                      u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    // The margin is 1 as for grey images, but the border values stay at their defaults, since this
    // function has no border parameters. It returns no status either.
    resample<4, weighted>({.data = src, .width = srcWidth, .height = srcHeight, .stride = srcStride, .margin = 1},
                          mapped(Plane{mapX, mapStride}, Plane{mapY, mapStride}), Plane{dst, dstStride}, {dstWidth, dstHeight});
}
ZEL_NEON(zelRemapRGBA8888BLu8C, zelRemapRGBA8888BLu8V)
