// Gradients, Sobel and Canny filters, weights of edges.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Sobel and Canny filters -----------------------------------------------------------------

ZEL_API void zelFilterSobel3x3u8(const u8* src, u32 width, u32 height, u8* dst)
{
    // Rows are packed here: one byte per pixel, so width serves as the stride of both images. The
    // conditions and the call must get the same strides, or a row could be chosen for a layout it
    // is not given. The 3x3 kernel needs three rows, hence height >= 3.
    return CALL_ROW(ZEL_API_FilterSobel3x3u8, DSP_IF(height >= 3 && suitsDsp<4>(src, width, height, width, dst, width)),
                    GPU_IF(multiple<8>(width)))(src, width, height, width, dst, width);
}

ZEL_API void zelFilterSobel3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Strides are in bytes, and a zero stands for packed rows: with u8 and a width of 640 it
    // becomes 640. This has to come before CALL_ROW, whose conditions and arguments both read the
    // strides.
    packedIfZero<u8>(width, srcStride, dstStride);
    // Uses the same row of the table as zelFilterSobel3x3u8, which equals this call with both
    // strides set to width. A change to the arguments of that row must be made in both entries.
    return CALL_ROW(ZEL_API_FilterSobel3x3u8, DSP_IF(height >= 3 && suitsDsp<4>(src, width, height, srcStride, dst, dstStride)),
                    GPU_IF(multiple<8>(width)))(src, width, height, srcStride, dst, dstStride);
}

// Each use defines one exported function that fills in zero strides, then passes everything on and
// returns the status of the row. The planes dx and dy share one stride in bytes: a width of 640
// packs to 1280, as s16 takes two bytes. There are no conditions for the DSP or the GPU, so
// neither size nor alignment is examined here. Every line of the body but the last must end in a
// backslash.
#define DEFINE_SOBEL_ENTRY(row, name)                                                                            \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, s16* dx, s16* dy, u32 dxyStride, \
                           zelBorderType borderType, u8 borderValue)                                             \
    {                                                                                                            \
        packedIfZero<u8>(width, srcStride);                                                                      \
        packedIfZero<s16>(width, dxyStride);                                                                     \
        return CALL_ROW(row)(src, width, height, srcStride, dx, dy, dxyStride, borderType, borderValue);         \
    }
// The three entries differ only in the row they call. They share one signature, so a parameter
// added to the macro changes all three exported functions at once.
DEFINE_SOBEL_ENTRY(ZEL_API_FilterSobel3x3u8s16, zelFilterSobel3x3u8s16)
DEFINE_SOBEL_ENTRY(ZEL_API_FilterSobel5x5u8s16, zelFilterSobel5x5u8s16)
DEFINE_SOBEL_ENTRY(ZEL_API_FilterSobel7x7u8s16, zelFilterSobel7x7u8s16)

static bool areThresholds(s32 low, s32 high) { return 0 <= low && low <= high && high <= 255; }
// The images are a parameter pack of any pointer types, so the same test takes u8 images and s16
// gradients together.
static bool suitsDspCanny(u32 height, u32 srcStride, u32 dstStride, const auto*... images)
{
    // The area counts the padding of the rows, since it is taken from the stride and not from the
    // width. The bound is strict: an area equal to qcif does not qualify. Both strides must be
    // multiples of 8, so 640 passes and 644 fails.
    return area(srcStride, height) > qcif && height >= 5 && multiple<8>(srcStride, dstStride) && aligned<8>(images...);
}
static bool suitsGpuCanny(const u8* src, u32 width, u32 srcStride, const u8* dst)
{
    // The first test keeps rows of the source from overlapping. It holds trivially for
    // zelFilterCanny3x3u8, which passes width as the stride.
    return srcStride >= width && multiple<8>(srcStride) && aligned<16>(src, dst);
}

ZEL_API void zelFilterCanny3x3u8(const u8* src, u32 width, u32 height, u8* dst, s32 lowThresh, s32 highThresh)
{
    // Checked before any row is called. Thresholds of 50 and 100 pass, as do two equal ones; 100
    // and 50 fail because low exceeds high, and so does any value above 255 or below 0.
    REFUSE_UNLESS(areThresholds(lowThresh, highThresh));
    // As width doubles as the stride, the tests for multiples of 8 fall on the width itself:
    // packed images 636 pixels wide satisfy neither condition, while zelFilterCanny3x3u8_v2 can
    // take that width with a stride of 640.
    return CALL_ROW(ZEL_API_FilterCanny3x3u8, DSP_IF(suitsDspCanny(height, width, width, src, dst)),
                    GPU_IF(suitsGpuCanny(src, width, width, dst)))(src, width, height, width, dst, width, lowThresh,
                                                                   highThresh);
}

ZEL_API void zelFilterCanny3x3u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s32 lowThresh,
                                    s32 highThresh)
{
    REFUSE_UNLESS(areThresholds(lowThresh, highThresh));
    // Must stay ahead of the conditions: a stride still at zero would give suitsDspCanny an area
    // of zero and fail srcStride >= width in suitsGpuCanny.
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FilterCanny3x3u8, DSP_IF(suitsDspCanny(height, srcStride, dstStride, src, dst)),
                    GPU_IF(suitsGpuCanny(src, width, srcStride, dst)))(src, width, height, srcStride, dst, dstStride, lowThresh,
                                                                       highThresh);
}

ZEL_API void zelFilterCanny3x3u8_v3(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16* dx,
                                    s16* dy, u32 gradStride, s32 lowThresh, s32 highThresh)
{
    REFUSE_UNLESS(areThresholds(lowThresh, highThresh));
    packedIfZero<u8>(width, srcStride, dstStride);
    // The gradients need a call of their own because the element type sets the size of a packed
    // row: 640 pixels take 640 bytes as u8 but 1280 as s16.
    packedIfZero<s16>(width, gradStride);
    return CALL_ROW(ZEL_API_FilterCanny3x3u8_v3, DSP_IF(suitsDspCanny(height, srcStride, dstStride, src, dx, dy)),
                    GPU_IF(suitsGpuCanny(src, width, srcStride, dst)))(src, width, height, srcStride, dst, dstStride, dx, dy,
                                                                       gradStride, lowThresh, highThresh);
}

// The general form: kernel size and norm are arguments, and the outcome is returned as a status,
// which the void 3x3 entries cannot do.
ZEL_API zelStatus zelFilterCannyu8(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, s32 lowThresh,
                                   s32 highThresh, zelNormType normType, u8* dst, u32 dstStride, s16* dx, s16* dy,
                                   u32 gradStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    packedIfZero<s16>(width, gradStride);
    // Thresholds, kernel size and norm go to the row as given, and its status is the result. The
    // order of arguments differs from the 3x3 rows: the thresholds come before dst.
    return CALL_ROW(ZEL_API_FilterCannyu8)(src, width, height, srcStride, kernelSize, lowThresh, highThresh, normType, dst,
                                           dstStride, dx, dy, gradStride);
}

// ---- Gradients as pairs, for the columns between the first and the last ----------------------

static bool suitsDspGradients(const auto* src, u32 height, u32 srcStride, const auto*... gradients)
{
    // Height must be even and at least 4, so 4 and 6 pass while 3 and 5 fail. The gradients need
    // stricter alignment than the source, 8 bytes against 4. Area and the stride of the gradients
    // are not tested here; callers add those tests where they need them.
    return height >= 4 && multiple<2>(height) && multiple<4>(srcStride) && aligned<4>(src) && aligned<8>(gradients...);
}

// A pair holds both gradients of one pixel, and the first and last columns get none, so a row has
// width - 2 pairs. For a width of 640 the stride passed on is 638 pairs: 5104 bytes for f32 and
// 2552 for s16. The subtraction is unsigned, so the formula holds only for widths of 2 or more.
#define DEFINE_GRADIENT_PAIRS_ENTRY(row, name, T)                                                                            \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, T* gradients)                                     \
    {                                                                                                                        \
        packedIfZero<u8>(width, srcStride);                                                                                  \
        return CALL_ROW(row, DSP_IF(area(width, height) > qcif && suitsDspGradients(src, height, srcStride, gradients)),     \
                        GPU_IF(multiple<8>(width) && aligned<16>(src, gradients)))(src, width, height, srcStride, gradients, \
                                                                                   sizeof(T[2]) * (width - 2));              \
    }
// T sets both the type of the output and the stride computed for it, so it must match what the row
// writes: 8 bytes a pair for f32, 4 for s16.
DEFINE_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientInterleavedf32, zelImageGradientInterleavedf32, f32)
DEFINE_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientInterleaveds16, zelImageGradientInterleaveds16, s16)
DEFINE_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientSobelInterleavedf32, zelImageGradientSobelInterleavedf32, f32)
DEFINE_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientSobelInterleaveds16, zelImageGradientSobelInterleaveds16, s16)

// The GPU takes widths that are multiples of `gpuWidth`.
#define DEFINE_STRIDED_GRADIENT_PAIRS_ENTRY(row, name, T, gpuWidth)                                                           \
    ZEL_API void name(const u8* src, u32 width, u32 height, u32 srcStride, T* gradients, u32 gradStride)                      \
    {                                                                                                                         \
        packedIfZero<u8>(width, srcStride);                                                                                   \
        packedIfZero<T[2]>(width - 2, gradStride);                                                                            \
        return CALL_ROW(row,                                                                                                  \
                        DSP_IF(area(width, height) > qcif && multiple<8>(gradStride) &&                                       \
                               suitsDspGradients(src, height, srcStride, gradients)),                                         \
                        GPU_IF(srcStride >= width && gradStride >= sizeof(T[2]) * (width - 2) && multiple<gpuWidth>(width) && \
                               multiple<8>(srcStride, gradStride) &&                                                          \
                               aligned<16>(src, gradients)))(src, width, height, srcStride, gradients, gradStride);           \
    }
DEFINE_STRIDED_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientInterleavedf32, zelImageGradientInterleavedf32_v2, f32, 1)
DEFINE_STRIDED_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientInterleaveds16, zelImageGradientInterleaveds16_v2, s16, 1)
DEFINE_STRIDED_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientSobelInterleavedf32, zelImageGradientSobelInterleavedf32_v2, f32, 8)
DEFINE_STRIDED_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientSobelInterleaveds16, zelImageGradientSobelInterleaveds16_v2, s16, 1)
DEFINE_STRIDED_GRADIENT_PAIRS_ENTRY(ZEL_API_ImageGradientSobelInterleaveds16_v3, zelImageGradientSobelInterleaveds16_v3, s16, 1)

// ---- Gradients as planes ---------------------------------------------------------------------

ZEL_API void zelImageGradientPlanarf32(const u8* src, u32 width, u32 height, u32 srcStride, f32* dx, f32* dy)
{
    // Only the source can have a stride of zero to fill in; the planes have no stride parameter
    // and are packed.
    packedIfZero<u8>(width, srcStride);
    // Unlike the pairs, planes keep room for all columns: 640 pixels give a stride of 2560 bytes,
    // shared by dx and dy.
    return CALL_ROW(
        ZEL_API_ImageGradientPlanarf32, DSP_IF(area(width, height) > qcif && suitsDspGradients(src, height, srcStride, dx, dy)),
        GPU_IF(multiple<8>(width) && aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx, dy, sizeof(f32) * width);
}

ZEL_API void zelImageGradientPlanars16(const u8* src, u32 width, u32 height, u32 srcStride, s16* dx, s16* dy)
{
    packedIfZero<u8>(width, srcStride);
    // Same conditions as for f32, but elements of two bytes: a width of 640 gives planes with a
    // stride of 1280.
    return CALL_ROW(
        ZEL_API_ImageGradientPlanars16, DSP_IF(area(width, height) > qcif && suitsDspGradients(src, height, srcStride, dx, dy)),
        GPU_IF(multiple<8>(width) && aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx, dy, sizeof(s16) * width);
}

ZEL_API void zelImageGradientSobelPlanarf32(const u8* src, u32 width, u32 height, u32 srcStride, f32* dx, f32* dy)
{
    packedIfZero<u8>(width, srcStride);
    // Does not use suitsDspGradients: odd heights from 3 upwards qualify for the DSP, so 5 rows
    // pass here and fail there. In return the width must be a multiple of 4, which makes the
    // stride of the planes, 4 bytes times width, a multiple of 16 without a test of its own.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanarf32,
                    DSP_IF(area(srcStride, height) > qcif && height >= 3 && multiple<4>(width) && multiple<8>(srcStride) &&
                           aligned<4>(src) && aligned<8>(dx, dy)),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx, dy,
                                                                                sizeof(f32) * width);
}

ZEL_API void zelImageGradientSobelPlanars16(const u8* src, u32 width, u32 height, u32 srcStride, s16* dx, s16* dy)
{
    packedIfZero<u8>(width, srcStride);
    // The GPU condition looks at the stride of the source, not at the width, so 636 pixels in rows
    // of 640 bytes can satisfy it.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanars16,
                    DSP_IF(area(width, height) > qcif && suitsDspGradients(src, height, srcStride, dx, dy)),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx, dy,
                                                                                sizeof(s16) * width);
}

ZEL_API void zelImageGradientSobelPlanars8(const u8* src, u32 width, u32 height, u32 srcStride, s8* dx, s8* dy)
{
    packedIfZero<u8>(width, srcStride);
    // An s8 plane takes one byte per pixel, so its stride equals the width.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanars8,
                    DSP_IF(area(width, height) > qcif && suitsDspGradients(src, height, srcStride, dx, dy)),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx, dy,
                                                                                sizeof(s8) * width);
}

/// Rows that do not overlap, in whole groups of 8 pixels.
template <class T> static bool suitsGpuPlanes(const u8* src, u32 width, u32 srcStride, const T* dx, const T* dy, u32 dxyStride)
{
    // The stride of the planes is tested in bytes against eight elements: 32 for f32, 16 for s16
    // and 8 for s8. With f32 and a width of 636, a row needs 2544 bytes; that is no multiple of
    // 32, so the packed stride fails and 2560 passes. The width itself need not be a multiple of
    // 8.
    return srcStride >= width && dxyStride >= sizeof(T) * width && multiple<8>(srcStride) &&
           multiple<sizeof(T[8])>(dxyStride) && aligned<16>(src, dx, dy);
}

ZEL_API void zelImageGradientPlanarf32_v2(const u8* src, u32 width, u32 height, u32 srcStride, f32* dx, f32* dy, u32 dxyStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<f32>(width, dxyStride);
    // Here the caller chooses the stride of the planes, so the DSP condition also asks for a
    // multiple of 8, a test that suitsDspGradients leaves to its callers.
    return CALL_ROW(
        ZEL_API_ImageGradientPlanarf32,
        DSP_IF(area(width, height) > qcif && multiple<8>(dxyStride) && suitsDspGradients(src, height, srcStride, dx, dy)),
        GPU_IF(suitsGpuPlanes(src, width, srcStride, dx, dy, dxyStride)))(src, width, height, srcStride, dx, dy, dxyStride);
}

ZEL_API void zelImageGradientPlanars16_v2(const u8* src, u32 width, u32 height, u32 srcStride, s16* dx, s16* dy, u32 dxyStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16>(width, dxyStride);
    // The bound on the area is inclusive here: an image of exactly qcif pixels qualifies, whereas
    // the neighbouring entries need more. The condition is also given through DSP_STRICTLY_IF, so
    // keep both differences in mind when copying from another entry.
    return CALL_ROW(ZEL_API_ImageGradientPlanars16,
                    DSP_STRICTLY_IF(area(width, height) >= qcif && multiple<8>(dxyStride) &&
                                    suitsDspGradients(src, height, srcStride, dx, dy)),
                    GPU_IF(suitsGpuPlanes(src, width, srcStride, dx, dy, dxyStride)))(src, width, height, srcStride, dx, dy,
                                                                                      dxyStride);
}

ZEL_API void zelImageGradientSobelPlanarf32_v2(const u8* src, u32 width, u32 height, u32 srcStride, f32* dx, f32* dy,
                                               u32 dxyStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<f32>(width, dxyStride);
    // The two conditions ask for different strides of the source: 644 bytes pass for the DSP,
    // which needs a multiple of 4, but not for the GPU, which needs one of 8.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanarf32,
                    DSP_IF(area(srcStride, height) > qcif && height >= 3 && multiple<4>(width, srcStride) &&
                           multiple<8>(dxyStride) && aligned<4>(src) && aligned<8>(dx, dy)),
                    GPU_IF(suitsGpuPlanes(src, width, srcStride, dx, dy, dxyStride)))(src, width, height, srcStride, dx, dy,
                                                                                      dxyStride);
}

ZEL_API void zelImageGradientSobelPlanars16_v2(const u8* src, u32 width, u32 height, u32 srcStride, s16* dx, s16* dy,
                                               u32 dxyStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16>(width, dxyStride);
    // The GPU needs a width that is a multiple of 8 on top of suitsGpuPlanes: 636 pixels in rows
    // of 640 bytes fail here, though they can pass in zelImageGradientSobelPlanars8_v2.
    return CALL_ROW(
        ZEL_API_ImageGradientSobelPlanars16,
        DSP_IF(area(width, height) > qcif && multiple<8>(dxyStride) && suitsDspGradients(src, height, srcStride, dx, dy)),
        GPU_IF(multiple<8>(width) && suitsGpuPlanes(src, width, srcStride, dx, dy, dxyStride)))(src, width, height, srcStride,
                                                                                                dx, dy, dxyStride);
}

ZEL_API void zelImageGradientSobelPlanars16_v3(const u8* src, u32 width, u32 height, u32 srcStride, s16* dx, s16* dy,
                                               u32 dxyStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16>(width, dxyStride);
    // Calls a row of its own, with its own conditions. The DSP needs the source aligned to 8 bytes
    // instead of 4 and sets no separate minimum height. The GPU accepts any s16 stride that is
    // long enough and a multiple of 8: for 640 pixels 1288 passes here, while suitsGpuPlanes would
    // demand a multiple of 16.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanars16_v3,
                    DSP_IF(area(srcStride, height) > qcif && multiple<4>(width) && multiple<8>(srcStride, dxyStride) &&
                           aligned<8>(src, dx, dy)),
                    GPU_IF(srcStride >= width && dxyStride >= sizeof(s16) * width && multiple<8>(width, srcStride, dxyStride) &&
                           aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx, dy, dxyStride);
}

ZEL_API void zelImageGradientSobelPlanars8_v2(const u8* src, u32 width, u32 height, u32 srcStride, s8* dx, s8* dy,
                                              u32 dxyStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s8>(width, dxyStride);
    return CALL_ROW(
        ZEL_API_ImageGradientSobelPlanars8,
        DSP_IF(area(width, height) > qcif && multiple<8>(dxyStride) && suitsDspGradients(src, height, srcStride, dx, dy)),
        GPU_IF(suitsGpuPlanes(src, width, srcStride, dx, dy, dxyStride)))(src, width, height, srcStride, dx, dy, dxyStride);
}

/// Takes the stride of the source in elements, unlike all others.
ZEL_API void zelImageGradientSobelPlanarf32f32(const f32* src, u32 width, u32 height, u32 srcStride, f32* dx, f32* dy)
{
    // The stride counts elements at this point, so u8 is deliberate in effect: a zero becomes 640
    // for a width of 640. The call below multiplies by sizeof(f32) and gets 2560 bytes. With f32
    // here the size would be applied twice, giving 10240.
    packedIfZero<u8>(width, srcStride);
    // The conditions see the stride in elements, before it is converted: a multiple of 4 means 16
    // bytes, and the area counts pixels with their padding.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanarf32f32,
                    DSP_IF(area(srcStride, height) > qcif && height >= 3 && multiple<4>(width, srcStride) && aligned<4>(src) &&
                           aligned<8>(dx, dy)),
                    GPU_IF(multiple<8>(width) && aligned<16>(src, dx, dy)))(src, width, height, sizeof(f32) * srcStride, dx, dy,
                                                                            sizeof(f32) * width);
}

ZEL_API void zelImageGradientSobelPlanarf32f32_v2(const f32* src, u32 width, u32 height, u32 srcStride, f32* dx, f32* dy,
                                                  u32 dxyStride)
{
    // Source and planes are both f32 and all strides are in bytes, so one call fills in any that
    // are zero. A caller moving here from zelImageGradientSobelPlanarf32f32 must multiply its
    // source stride by 4.
    packedIfZero<f32>(width, srcStride, dxyStride);
    // Because the stride is in bytes, the area is four times the number of pixels when rows are
    // packed, so the bound is reached by smaller images than in the entry above. The GPU's
    // multiple of 32 bytes is eight f32 elements.
    return CALL_ROW(ZEL_API_ImageGradientSobelPlanarf32f32,
                    DSP_IF(area(srcStride, height) > qcif && height >= 3 && multiple<4>(width, srcStride) &&
                           multiple<8>(dxyStride) && aligned<4>(src) && aligned<8>(dx, dy)),
                    GPU_IF(srcStride >= sizeof(f32) * width && dxyStride >= sizeof(f32) * width &&
                           multiple<32>(srcStride, dxyStride) && aligned<16>(src, dx, dy)))(src, width, height, srcStride, dx,
                                                                                            dy, dxyStride);
}

// ---- Weights of edges ------------------------------------------------------------------------

ZEL_API void zelEdgeWeightings16(s16* data, u32 width, u32 height, u32 stride, u32 offset, u32 maxGradient, u32 threshold,
                                 u32 thresholdHH, u32 scale)
{
    // One condition serves both the DSP and the GPU. The only image is data, which is not const,
    // and nothing is returned, so the result can only land in place. A stride of zero is not
    // replaced here: it goes to the row as given.
    return CALL_ROW(ZEL_API_EdgeWeightings16, DSP_OR_GPU_IF(multiple<8>(stride) && aligned<16>(data)))(
        data, width, height, stride, offset, maxGradient, threshold, thresholdHH, scale);
}
