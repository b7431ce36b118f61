// Conversions to RGB. Between layouts, the DSP and the GPU take aligned planes with whole groups of 8 pixels.
#include "vision/core/dispatch.h"

using namespace zel::core;

// One condition serves the DSP and the GPU, so a single value that does not fit rules out both.
// With a width of 640 and strides of 640, 320, 320 and 2560 all the multiples hold. With a width
// of 648 and chroma rows of 324 bytes the condition fails, since 324 is not a multiple of 8.
// Strides go on unchanged and a 0 is not replaced by the packed length. Keep // comments out of
// the body: the backslashes join the lines before comments are removed, so the rest of the macro
// would vanish.
#define DEFINE_PLANAR_TO_PACKED_ENTRY(row, name)                                                                  \
    ZEL_API void name(const u8* srcY, const u8* srcCb, const u8* srcCr, u32 width, u32 height, u32 srcYStride,    \
                      u32 srcCbStride, u32 srcCrStride, u8* dst, u32 dstStride)                                   \
    {                                                                                                             \
        return CALL_ROW(row, DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCbStride, srcCrStride, dstStride) && \
                                           aligned<16>(srcY, srcCb, srcCr, dst)))(                                \
            srcY, srcCb, srcCr, width, height, srcYStride, srcCbStride, srcCrStride, dst, dstStride);             \
    }
// Row and function name are separate arguments, and nothing in the macro checks that they belong
// together. All nine uses share one signature, so the layout and the output format are known just
// from the row. The macro does not compare the chroma strides with the width either, so the same
// tests apply to 420, 422 and 444.
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr420PlanarToRGB565u8, zelColorYCbCr420PlanarToRGB565u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr420PlanarToRGB888u8, zelColorYCbCr420PlanarToRGB888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr420PlanarToRGBA8888u8, zelColorYCbCr420PlanarToRGBA8888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr422PlanarToRGB565u8, zelColorYCbCr422PlanarToRGB565u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr422PlanarToRGB888u8, zelColorYCbCr422PlanarToRGB888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr422PlanarToRGBA8888u8, zelColorYCbCr422PlanarToRGBA8888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr444PlanarToRGB565u8, zelColorYCbCr444PlanarToRGB565u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr444PlanarToRGB888u8, zelColorYCbCr444PlanarToRGB888u8)
DEFINE_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr444PlanarToRGBA8888u8, zelColorYCbCr444PlanarToRGBA8888u8)

#define DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(row, name)                                                                        \
    ZEL_API void name(const u8* srcY, const u8* srcC, u32 width, u32 height, u32 srcYStride, u32 srcCStride, u8* dst,          \
                      u32 dstStride)                                                                                           \
    {                                                                                                                          \
        return CALL_ROW(row,                                                                                                   \
                        DSP_OR_GPU_IF(multiple<8>(width, srcYStride, srcCStride, dstStride) && aligned<16>(srcY, srcC, dst)))( \
            srcY, srcC, width, height, srcYStride, srcCStride, dst, dstStride);                                                \
    }
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToRGB565u8, zelColorYCbCr420PseudoPlanarToRGB565u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToRGB888u8, zelColorYCbCr420PseudoPlanarToRGB888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr420PseudoPlanarToRGBA8888u8, zelColorYCbCr420PseudoPlanarToRGBA8888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToRGB565u8, zelColorYCbCr422PseudoPlanarToRGB565u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToRGB888u8, zelColorYCbCr422PseudoPlanarToRGB888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr422PseudoPlanarToRGBA8888u8, zelColorYCbCr422PseudoPlanarToRGBA8888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToRGB565u8, zelColorYCbCr444PseudoPlanarToRGB565u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToRGB888u8, zelColorYCbCr444PseudoPlanarToRGB888u8)
DEFINE_PSEUDO_PLANAR_TO_PACKED_ENTRY(ZEL_API_ColorYCbCr444PseudoPlanarToRGBA8888u8, zelColorYCbCr444PseudoPlanarToRGBA8888u8)

// ---- From one buffer, without strides --------------------------------------------------------

// The DSP wants addresses that are multiples of `dspAlignment` and at least `dspHeight` rows, the GPU widths that are
// multiples of `gpuWidth`.
#define DEFINE_ONE_BUFFER_TO_RGB_ENTRY(row, name, D, dspAlignment, dspHeight, gpuWidth)                       \
    ZEL_API void name(const u8* src, u32 width, u32 height, D* dst)                                           \
    {                                                                                                         \
        return CALL_ROW(row,                                                                                  \
                        DSP_IF(area(width, height) > qcif && height >= dspHeight && multiple<4>(width) &&     \
                               aligned<dspAlignment>(src, dst)),                                              \
                        GPU_IF(multiple<gpuWidth>(width) && aligned<16>(src, dst)))(src, width, height, dst); \
    }
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(ZEL_API_ColorYCrCbH1V1toRGB888u8, zelColorYCrCbH1V1toRGB888u8, u8, 8, 8, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(ZEL_API_ColorYCrCbH1V2toRGB888u8, zelColorYCrCbH1V2toRGB888u8, u8, 4, 1, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(ZEL_API_ColorYCrCbH2V1toRGB888u8, zelColorYCrCbH2V1toRGB888u8, u8, 4, 1, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(ZEL_API_ColorYCrCbH2V2toRGB888u8, zelColorYCrCbH2V2toRGB888u8, u8, 4, 1, 8)
DEFINE_ONE_BUFFER_TO_RGB_ENTRY(ZEL_API_ColorYUV420toRGB565u8, zelColorYUV420toRGB565u8, u32, 4, 1, 4)

ZEL_API void zelColorYUV420toRGB8888u8(const u8* src, u32 width, u32 height, u32* dst)
{
    // The source is one buffer without strides, but this row takes them, so they are made up from
    // the width: 320 pixels give 320 for both source planes and 1280 bytes for the output. The row
    // is shared with the function below, which takes its strides from the caller. The DSP has a
    // condition of its own besides the one shared with the GPU: a width of 322 passes the test for
    // 2 but not the one for 8.
    return CALL_ROW(ZEL_API_ColorYUV420toRGB8888u8,
                    DSP_IF(area(width, height) > qcif && multiple<2>(width) && aligned<4>(src) && aligned<8>(dst)),
                    DSP_OR_GPU_IF(multiple<8>(width) && aligned<16>(src, dst)))(src, width, height, width, width, dst,
                                                                                sizeof(u32) * width);
}

/// The chroma plane follows the other one. The GPU wants rows without gaps.
ZEL_API void zelColorYCrCb420PseudoPlanarToRGB8888u8(const u8* src, u32 width, u32 height, u32 srcYStride, u32 srcCStride,
                                                     u32* dst, u32 dstStride)
{
    // Both source strides are measured in bytes and have the same packed length. The chroma row is
    // as long as the other one, because the two chroma values of a pair cover two pixels.
    packedIfZero<u8>(width, srcYStride, srcCStride);
    // The output needs its own call because its pixels are u32: for a width of 640 a zero stride
    // becomes 2560, not 640. Both calls must precede the conditions, which compare the strides
    // with these very lengths.
    packedIfZero<u32>(width, dstStride);
    // The DSP condition allows gaps but no stride shorter than its row, and the output multiple of
    // 32 is 8 pixels of 4 bytes. The GPU condition asks for the exact packed lengths, so three
    // zero strides satisfy it once they are filled in. With a width of 636 and zero strides, the
    // strides become 636, 636 and 2544: the GPU condition holds, but the DSP one fails because 636
    // is not a multiple of 8. With a width of 636 and strides of 640, 640 and 2560 it is the other
    // way round, provided the addresses are aligned.
    return CALL_ROW(ZEL_API_ColorYUV420toRGB8888u8,
                    DSP_STRICTLY_IF(srcYStride >= width && srcCStride >= width && dstStride >= sizeof(u32) * width &&
                                    multiple<8>(srcYStride, srcCStride) && multiple<32>(dstStride) && aligned<16>(src, dst)),
                    GPU_IF(srcYStride == width && srcCStride == width && dstStride == sizeof(u32) * width))(
        src, width, height, srcYStride, srcCStride, dst, dstStride);
}
