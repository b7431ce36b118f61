// The entry points of the internal rows.
#include "vision/core/internal.h"
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Color and copies ------------------------------------------------------------------------

ZEL_API void zelColorRGB888ToRGB565Rotate180u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_ColorRGB888ToRGB565Rotate180u8,
                             DSP_OR_GPU_IF(multiple<8>(width, srcStride, dstStride) && aligned<16>(src, dst)))(
        src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelColorYUV420toRGB565u8Rotate180(const u8* src, u32 width, u32 height, u8* dst)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_ColorYUV420toRGB565u8Rotate180,
                             DSP_OR_GPU_IF(multiple<4>(width) && aligned<16>(src, dst)))(src, width, height, dst);
}

ZEL_API s32 zelCopy(void* dst, const void* src, size_t nBytes)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_Copy)(dst, src, nBytes);
}

// ---- Filters and scaling ---------------------------------------------------------------------

ZEL_API void zelImageGradientScharrInterleaveds16(const u8* src, u32 width, u32 height, u32 srcStride, s16* gradients,
                                                  u32 gradStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16[2]>(width - 2, gradStride);
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_ImageGradientScharrInterleaveds16,
                             DSP_OR_GPU_IF(srcStride >= width && gradStride >= sizeof(s16[2]) * (width - 2) &&
                                           multiple<8>(srcStride) && multiple<16>(gradStride) &&
                                           aligned<16>(src, gradients)))(src, width, height, srcStride, gradients, gradStride);
}

/// The DSP slots all stand for the remote one.
ZEL_API zelStatus zelFilterConvSepMxNs16(const u8* src, u32 width, u32 height, u32 srcStride, const s16* xKnl, u32 xKnlSize,
                                         zelKernelSymmetry xKnlSymm, const s16* yKnl, u32 yKnlSize, zelKernelSymmetry yKnlSymm,
                                         s16* dst, u32 dstStride, zelBorderType borderType, u8 borderValue,
                                         zelFilterRegion filterRegion)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16>(width, dstStride);
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_FilterConvSepMxNs16, SLOTS_IF(dspSlots, ZEL_IMPL_RDSP, false),
                             GPU_IF(aligned<16>(src)))(src, width, height, srcStride, xKnl, xKnlSize, xKnlSymm, yKnl, yKnlSize,
                                                       yKnlSymm, dst, dstStride, borderType, borderValue, filterRegion);
}

ZEL_API void zelScaleDownBy2Gaussian5x5f32(const f32* src, u32 width, u32 height, f32* dst)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32,
                             DSP_OR_GPU_IF(src && multiple<8>(width) && multiple<2>(height) && aligned<16>(src)))(src, width,
                                                                                                                  height, dst);
}

ZEL_API void zelScaleDownBy2Gaussian5x5f32_v2(const f32* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    packedIfZero<f32>(width, srcStride);
    packedIfZero<f32>(width / 2, dstStride);
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32_v2,
                             DSP_OR_GPU_IF(src && multiple<8>(srcStride, dstStride) && multiple<2>(height) &&
                                           aligned<16>(src)))(src, width, height, srcStride, dst, dstStride);
}

// ---- Sums of absolute differences ------------------------------------------------------------

ZEL_API u16 zelSumOfAbsoluteDiff16x16u8(const u8* a, u32 aStride, const u8* b, u32 bStride)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_SumOfAbsoluteDiff16x16u8, DSP_STRICTLY_IF(false),
                             GPU_IF(a && b && aStride >= 16))(a, aStride, b, bStride);
}

ZEL_API u16 zelSumOfAbsoluteDiff8x8u8(const u8* a, u32 aStride, const u8* b, u32 bStride)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_SumOfAbsoluteDiff8x8u8,
                             DSP_OR_GPU_IF(a && b && aStride >= 8 && aligned<16>(a, b)))(a, aStride, b, bStride);
}

ZEL_API void zelSumOfAbsoluteDiffs16x16u8(const u8* patch, u32 patchStride, const u8* src, u32 width, u32 height, u32 srcStride,
                                          u16* dst, u32 dstStride)
{
    packedIfZero<u8>(16, patchStride);
    packedIfZero<u8>(width, srcStride);
    packedIfZero<u16>(width, dstStride);
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_SumOfAbsoluteDiffs16x16u8,
                             DSP_OR_GPU_IF(patch && src && dst && patchStride >= 16 && srcStride >= width &&
                                           dstStride >= sizeof(u16) * width && aligned<16>(src, dst)))(
        patch, patchStride, src, width, height, srcStride, dst, dstStride);
}

// ---- Features --------------------------------------------------------------------------------

ZEL_API s32 zelMserSplitExtu8(void* mserHandle, const u8* src, u32 width, u32 height, u32 srcStride, u32 pointsArraySize,
                              u16* pointsArrayMinus, u16* pointsArrayPlus, u32 maxContours, u32* numContoursMinus,
                              u32* numPointsInContourMinus, u16* recArrayMinus, u32* contourVariationMinus,
                              u32* contourNodeIdMinus, u32* contourNodeCounterMinus, u32* numContoursPlus,
                              u32* numPointsInContourPlus, u16* recArrayPlus, u32* contourVariationPlus, u32* contourNodeIdPlus,
                              u32* contourNodeCounterPlus)
{
    packedIfZero<u8>(width, srcStride);
    return CALL_INTERNAL_ROW(
        ZEL_INTERNAL_MserSplitExtu8,
        DSP_IF(multiple<8>(srcStride) &&
               aligned<8>(src, pointsArrayMinus, pointsArrayPlus, numContoursMinus, numPointsInContourMinus, recArrayMinus,
                          contourVariationMinus, contourNodeIdMinus, contourNodeCounterMinus, numContoursPlus,
                          numPointsInContourPlus, recArrayPlus, contourVariationPlus, contourNodeIdPlus,
                          contourNodeCounterPlus)))(
        mserHandle, src, width, height, srcStride, pointsArraySize, pointsArrayMinus, pointsArrayPlus, maxContours,
        numContoursMinus, numPointsInContourMinus, recArrayMinus, contourVariationMinus, contourNodeIdMinus,
        contourNodeCounterMinus, numContoursPlus, numPointsInContourPlus, recArrayPlus, contourVariationPlus, contourNodeIdPlus,
        contourNodeCounterPlus);
}

ZEL_API zelStatus zelHOGInit(u32 width, u32 height, u32 cellSize, u32 blockSize, u32 blockStride, u32 nbins,
                             zelHOGNormMethod method, u32* featureLen, void** handle)
{
    if (!blockSize) blockSize = cellSize;
    if (!blockStride) blockStride = cellSize;
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_HOGInit)(width, height, cellSize, blockSize, blockStride, nbins, method, featureLen,
                                                   handle);
}

ZEL_API zelStatus zelExtractHOGu16(const u16* magnitude, u32 width, u32 height, u32 magnitudeStride, const u16* angle,
                                   u32 angleStride, u32 cellSize, u32 blockSize, u32 blockStride, u32 nbins,
                                   zelHOGNormMethod method, u16* features, u32 featureLen, void* handle)
{
    packedIfZero<u16>(width, magnitudeStride, angleStride);
    if (!blockSize) blockSize = cellSize;
    if (!blockStride) blockStride = cellSize;
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_ExtractHOGu16)(magnitude, width, height, magnitudeStride, angle, angleStride,
                                                         cellSize, blockSize, blockStride, nbins, method, features, featureLen,
                                                         handle);
}

ZEL_API void zelHOGDeInit(void* handle) { return CALL_INTERNAL_ROW(ZEL_INTERNAL_HOGDeInit)(handle); }

// ---- DSP -------------------------------------------------------------------------------------

ZEL_API u64 probeDsxTime(dsxProfileCommand command, u32 value)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_probeDsxTime)(command, value);
}
ZEL_API s32 zelRegisterBuf(void* buffer, s32 size, s32 fd)
{
    return CALL_INTERNAL_ROW(ZEL_INTERNAL_RegisterBuf)(buffer, size, fd);
}
