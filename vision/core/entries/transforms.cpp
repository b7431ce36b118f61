// Cosine, wavelet and Fourier transforms of images.
#include "vision/core/dispatch.h"

using namespace zel::core;

// Holds the GPU's demands for all the transforms below except the two Fourier ones, so a change
// here reaches the cosine and wavelet functions together. The DSP's demands differ from function
// to function and stay with each call.
static bool suitsGpuTransform(const void* src, u32 width, u32 srcStride, const void* dst, u32 dstStride)
{
    // A width of 0 drops the test of the source stride but not that of the target. With a width of
    // 0, a srcStride of 100 is accepted, while a dstStride of 100 still fails, as 100 is not a
    // multiple of 8.
    return aligned<16>(src, dst) && (!width || multiple<8>(srcStride)) && multiple<8>(dstStride);
}

ZEL_API void zelDCTu8(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // The area test is >= here and > in the other DSP conditions of this file, so an image of
    // exactly qcif passes in this function alone. The height must be a multiple of 8 as well as
    // the width. Strides are passed on as given, without packedIfZero.
    return CALL_ROW(
        ZEL_API_DCTu8, DSP_IF(area(width, height) >= qcif && multiple<8>(width, height, srcStride) && aligned<8>(src)),
        GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelDWT53Tabs16(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // For the DSP the source stride matters, but the addresses do not; the GPU condition tests
    // those.
    return CALL_ROW(ZEL_API_DWT53Tabs16, DSP_IF(area(width, height) > qcif && multiple<8>(srcStride)),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelDWT53TabTransposes16(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // The transposing versions ask nothing of the DSP but the area.
    return CALL_ROW(ZEL_API_DWT53TabTransposes16, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelDWTHaarTransposeu8(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // The row has the other spelling, so this function and the next one share it. Each writes out
    // its own conditions, and a change to one must be repeated in the other to keep the two alike.
    return CALL_ROW(ZEL_API_DWTHarrTransposeu8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

/// Another spelling of the function above.
ZEL_API void zelDWTHarrTransposeu8(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_DWTHarrTransposeu8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelDWTHaaru8(const u8* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // The height counts here, not the width: 480 rows pass and 478 do not, since 478 is not a
    // multiple of 4.
    return CALL_ROW(ZEL_API_DWTHaaru8, DSP_IF(area(width, height) > qcif && multiple<4>(height) && aligned<4>(src)),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelIDCTs16(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Works from s16 back to u8, and its multiples for the DSP are 4 where zelDCTu8 asks for 8,
    // with no demand on width or height.
    return CALL_ROW(ZEL_API_IDCTs16, DSP_IF(area(width, height) > qcif && multiple<4>(srcStride) && aligned<4>(src)),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelIDWT53Tabs16(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // The multiples differ by direction: 4 for the height, 8 for the width and the source stride.
    // A 640 x 476 image fits, a 644 x 480 one does not.
    return CALL_ROW(
        ZEL_API_IDWT53Tabs16,
        DSP_IF(area(width, height) > qcif && multiple<4>(height) && multiple<8>(width, srcStride) && aligned<8>(src)),
        GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelIDWT53TabTransposes16(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_IDWT53TabTransposes16, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelIDWTHaars16(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Unlike zelDWTHaaru8, this tests the width and the source stride, and leaves the height out.
    return CALL_ROW(ZEL_API_IDWTHaars16, DSP_IF(area(width, height) > qcif && multiple<8>(width, srcStride) && aligned<8>(src)),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API void zelIDWTHaarTransposes16(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // This row also has the other spelling and serves the next function too, so keep both sets of
    // conditions the same.
    return CALL_ROW(ZEL_API_IDWTHarrTransposes16, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

/// Another spelling of the function above.
ZEL_API void zelIDWTHarrTransposes16(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_ROW(ZEL_API_IDWTHarrTransposes16, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuTransform(src, width, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,
                                                                                      dstStride);
}

ZEL_API s32 zelFFTu8(const u8* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    // The output has two f32 numbers for each pixel, hence 2 * width. A width of 320 gives 640
    // numbers, and a zero stride becomes 2560 bytes.
    packedIfZero<f32>(2 * width, dstStride);
    return CALL_ROW(ZEL_API_FFTu8)(src, width, height, srcStride, dst, dstStride);
}

// The source has two numbers for each pixel.
ZEL_API s32 zelIFFTf32(const f32* src, u32 srcWidth, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // srcWidth counts f32 numbers, not pixels, so it is not doubled: 640 gives 2560 bytes, which
    // matches the output of zelFFTu8 for 320 pixels.
    packedIfZero<f32>(srcWidth, srcStride);
    // Halving turns numbers into pixels of one byte, so 640 gives a packed stride of 320. The
    // division drops a remainder: 641 gives 320 too.
    packedIfZero<u8>(srcWidth / 2, dstStride);
    // The row gets srcWidth in numbers, not the halved width; the pixel count serves just to fill
    // in dstStride.
    return CALL_ROW(ZEL_API_IFFTf32)(src, srcWidth, height, srcStride, dst, dstStride);
}
