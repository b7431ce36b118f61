// Conversions from RGB. Between layouts, the DSP and the GPU take aligned planes with whole groups of 8 pixels.
#include "vision/core/dispatch.h"

using namespace zel::core;

// Width counts pixels and the strides count bytes, so one condition serves pixels of 2, 3 and 4
// bytes. Both have to be tested: 642 pixels of 4 bytes make a packed row of 2568 bytes, which is
// 321 * 8, yet the width of 642 does not divide by 8 and the image does not qualify. Strides are
// handed on as given, with no replacement of zero.
#define DEFINE_PACKED_TO_PACKED_ENTRY(row, name)                                                                \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)              \
    {                                                                                                           \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstStride) && aligned<16>(src, dst)))( \
            src, width, height, srcStride, dst, dstStride);                                                     \
    }
// Each use expands to a complete function definition, hence no semicolon after it. Row and name
// are separate arguments and nothing ties them together, so a new line needs both to name the same
// conversion. The planar and pseudo-planar lists further down work alike, but their conditions
// also cover each output plane and its stride: a chroma row of 324 bytes, half of 648, is enough
// to fail, since 324 / 8 is 40.5.
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB565ToBGR565u8, zelColorRGB565ToBGR565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB565ToBGR888u8, zelColorRGB565ToBGR888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB565ToBGRA8888u8, zelColorRGB565ToBGRA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB565ToRGB888u8, zelColorRGB565ToRGB888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB565ToRGBA8888u8, zelColorRGB565ToRGBA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB888ToBGR565u8, zelColorRGB888ToBGR565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB888ToBGR888u8, zelColorRGB888ToBGR888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB888ToBGRA8888u8, zelColorRGB888ToBGRA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB888ToRGB565u8, zelColorRGB888ToRGB565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGB888ToRGBA8888u8, zelColorRGB888ToRGBA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGBA8888ToBGR565u8, zelColorRGBA8888ToBGR565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGBA8888ToBGR888u8, zelColorRGBA8888ToBGR888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGBA8888ToBGRA8888u8, zelColorRGBA8888ToBGRA8888u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGBA8888ToLABu8, zelColorRGBA8888ToLABu8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGBA8888ToRGB565u8, zelColorRGBA8888ToRGB565u8)
DEFINE_PACKED_TO_PACKED_ENTRY(ZEL_API_ColorRGBA8888ToRGB888u8, zelColorRGBA8888ToRGB888u8)

#define DEFINE_PACKED_TO_PLANAR_ENTRY(row, name)                                                                           \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY, u8* dstCb, u8* dstCr, u32 dstYStride, \
                      u32 dstCbStride, u32 dstCrStride)                                                                    \
    {                                                                                                                      \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstYStride, dstCbStride, dstCrStride) &&          \
                                           aligned<16>(src, dstY, dstCb, dstCr)))(                                         \
            src, width, height, srcStride, dstY, dstCb, dstCr, dstYStride, dstCbStride, dstCrStride);                      \
    }
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGB565ToYCbCr420Planaru8, zelColorRGB565ToYCbCr420Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGB565ToYCbCr422Planaru8, zelColorRGB565ToYCbCr422Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGB565ToYCbCr444Planaru8, zelColorRGB565ToYCbCr444Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGB888ToYCbCr420Planaru8, zelColorRGB888ToYCbCr420Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGB888ToYCbCr422Planaru8, zelColorRGB888ToYCbCr422Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGB888ToYCbCr444Planaru8, zelColorRGB888ToYCbCr444Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGBA8888ToYCbCr420Planaru8, zelColorRGBA8888ToYCbCr420Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGBA8888ToYCbCr422Planaru8, zelColorRGBA8888ToYCbCr422Planaru8)
DEFINE_PACKED_TO_PLANAR_ENTRY(ZEL_API_ColorRGBA8888ToYCbCr444Planaru8, zelColorRGBA8888ToYCbCr444Planaru8)

#define DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(row, name)                                                                        \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY, u8* dstC, u32 dstYStride, u32 dstCStride) \
    {                                                                                                                          \
        return CALL_ROW(row,                                                                                                   \
                        DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstYStride, dstCStride) && aligned<16>(src, dstY, dstC)))( \
            src, width, height, srcStride, dstY, dstC, dstYStride, dstCStride);                                                \
    }
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGB565ToYCbCr420PseudoPlanaru8, zelColorRGB565ToYCbCr420PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGB565ToYCbCr422PseudoPlanaru8, zelColorRGB565ToYCbCr422PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGB565ToYCbCr444PseudoPlanaru8, zelColorRGB565ToYCbCr444PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGB888ToYCbCr420PseudoPlanaru8, zelColorRGB888ToYCbCr420PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGB888ToYCbCr422PseudoPlanaru8, zelColorRGB888ToYCbCr422PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGB888ToYCbCr444PseudoPlanaru8, zelColorRGB888ToYCbCr444PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGBA8888ToYCbCr420PseudoPlanaru8, zelColorRGBA8888ToYCbCr420PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGBA8888ToYCbCr422PseudoPlanaru8, zelColorRGBA8888ToYCbCr422PseudoPlanaru8)
DEFINE_PACKED_TO_PSEUDO_PLANAR_ENTRY(ZEL_API_ColorRGBA8888ToYCbCr444PseudoPlanaru8, zelColorRGBA8888ToYCbCr444PseudoPlanaru8)

// ---- To three bytes a pixel, and to one ------------------------------------------------------

ZEL_API void zelColorRGB888toYCrCbu8(const u8* src, u32 width, u32 height, u8* dst)
{
    // Both images are packed with three bytes a pixel, so the strides are computed here: 640
    // pixels give 1920 bytes. They need no test of their own, because 3 * width is a multiple of 8
    // whenever width is. The DSP accepts addresses aligned to 8 but asks for an area above qcif;
    // the GPU asks for 16 and sets no minimum area.
    return CALL_ROW(ZEL_API_ColorRGB888toYCrCbu8,
                    DSP_IF(area(width, height) > qcif && multiple<8>(width) && aligned<8>(src, dst)),
                    GPU_IF(multiple<8>(width) && aligned<16>(src, dst)))(src, width, height, 3 * width, dst, 3 * width);
}

// Calls through the same row as the first revision. With both strides zero, the called function
// receives the same arguments as it would from there.
ZEL_API void zelColorRGB888toYCrCbu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // The element type u8[3] makes a packed row three bytes a pixel, so zero becomes 1920 for a
    // width of 640. One call settles both strides, since source and destination have pixels of
    // equal size.
    packedIfZero<u8[3]>(width, srcStride, dstStride);
    // The factor 3ull widens the product to 64 bits. In 32 bits a width of 1431655766 would give
    // 4294967298 - 4294967296 = 2, and nearly any stride would seem long enough. The area for the
    // DSP is taken from srcStride and so counts bytes, padding included.
    return CALL_ROW(ZEL_API_ColorRGB888toYCrCbu8,
                    DSP_IF(area(srcStride, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(srcStride >= 3ull * width && dstStride >= 3ull * width && multiple<8>(width) &&
                           aligned<16>(src, dst)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API zelStatus zelColorRGB888ToHSV888u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // HSV888 keeps three bytes a pixel, so the same element type serves both strides.
    packedIfZero<u8[3]>(width, srcStride, dstStride);
    // No conditions accompany the row. Unlike the conversions to YCrCb above, the call yields a
    // status, which the caller receives unchanged.
    return CALL_ROW(ZEL_API_ColorRGB888ToHSV888u8)(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelColorRGB888ToGrayu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Groups of 4 are enough here: a width of 644 fits, being 161 * 4, though it would fail the
    // tests for 8 above. Source and destination differ in bytes a pixel, so their packed strides
    // differ too, 1920 and 640 for a width of 640. Both reach the called function as the caller
    // gave them, and for the GPU the width alone decides.
    return CALL_ROW(ZEL_API_ColorRGB888ToGrayu8,
                    DSP_IF(area(srcStride, height) > qcif && multiple<4>(width, srcStride, dstStride) && aligned<4>(src, dst)),
                    GPU_IF(multiple<4>(width)))(src, width, height, srcStride, dst, dstStride);
}
