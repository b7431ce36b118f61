// Models of the background, the foreground, and the history of motion.
#include "vision/core/dispatch.h"

using namespace zel::core;

ZEL_API void* zelCreateBGCodeBookModel(u32 width, u32 height, zelBGCodeBookModel** model)
{
    return CALL_ROW(ZEL_API_CreateBGCodeBookModel, DSP_OR_GPU_IF(multiple<8>(width)))(width, height, model);
}

ZEL_API void zelReleaseBGCodeBookModel(zelBGCodeBookModel** model) { return CALL_ROW(ZEL_API_ReleaseBGCodeBookModel)(model); }

ZEL_API void zelConfigBGCodeBookModel(zelBGCodeBookModel* model, const u8* cbBounds, const u8* modMin, const u8* modMax)
{
    return CALL_ROW(ZEL_API_ConfigBGCodeBookModel)(model, cbBounds, modMin, modMax);
}

#define DEFINE_CODE_BOOK_ENTRY(row, name, Mask)                                                                                \
    ZEL_API void name(zelBGCodeBookModel* model, const u8* image, u32 width, u32 height, u32 stride, Mask* mask,               \
                      u32 maskStride, void* cbMap, u32* count)                                                                 \
    {                                                                                                                          \
        packedIfZero<u8>(3 * width, stride);                                                                                   \
        packedIfZero<u8>(width, maskStride);                                                                                   \
        return CALL_ROW(row, DSP_OR_GPU_IF(stride >= area(3, width) && maskStride >= width && aligned<16>(image, mask) &&      \
                                           multiple<8>(width, stride, maskStride)))(model, image, width, height, stride, mask, \
                                                                                    maskStride, cbMap, count);                 \
    }
DEFINE_CODE_BOOK_ENTRY(ZEL_API_BGCodeBookDiffu8, zelBGCodeBookDiffu8, u8)
DEFINE_CODE_BOOK_ENTRY(ZEL_API_BGCodeBookUpdateu8, zelBGCodeBookUpdateu8, const u8)

ZEL_API void zelBGCodeBookClearStaleu8(zelBGCodeBookModel* model, s32 staleThresh, const u8* mask, s32 width, s32 height,
                                       u32 maskStride, void* cbMap)
{
    packedIfZero<u8>(width, maskStride);
    return CALL_ROW(ZEL_API_BGCodeBookClearStaleu8,
                    DSP_OR_GPU_IF(maskStride >= u32(width) && multiple<8>(u32(width), maskStride) && aligned<16>(mask)))(
        model, staleThresh, mask, width, height, maskStride, cbMap);
}

ZEL_API void zelSegmentFGMasku8(u8* mask, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 reserved, u32 minPoints)
{
    return CALL_ROW(ZEL_API_SegmentFGMasku8)(mask, srcWidth, srcHeight, srcStride, reserved, minPoints);
}

ZEL_API void zelFindForegroundIntegrateImageYCbCr420u32(const u32* bgIntegralY, const u32* bgIntegralCb,
                                                        const u32* bgIntegralCr, const u32* fgIntegralY,
                                                        const u32* fgIntegralCb, const u32* fgIntegralCr, u32 srcWidth,
                                                        u32 srcHeight, u32 integralYStride, u32 integralCbStride,
                                                        u32 integralCrStride, u8* outputMask, u32 outputWidth, u32 outputHeight,
                                                        u32 outputMaskStride, f32 threshold)
{
    packedIfZero<u32>(srcWidth + 8, integralYStride);
    packedIfZero<u32>((2 * srcWidth + 32) / 4, integralCbStride, integralCrStride);
    packedIfZero<u8>(outputWidth, outputMaskStride);
    return CALL_ROW(
        ZEL_API_FindForegroundIntegrateImageYCbCr420u32,
        DSP_IF((u64{srcWidth} + 1) * (u64{srcHeight} + 1) > qcif || area(outputWidth, outputHeight) > qcif),
        GPU_IF(multiple<16>(srcWidth) && integralYStride >= area(4, srcWidth) && integralCbStride >= srcWidth / 16 &&
               integralCrStride >= srcWidth / 16 && outputMaskStride >= outputWidth &&
               multiple<8>(integralYStride, integralCbStride, integralCrStride, outputMaskStride) &&
               aligned<16>(bgIntegralY, bgIntegralCb, bgIntegralCr, fgIntegralY, fgIntegralCb, fgIntegralCr, outputMask)))(
        bgIntegralY, bgIntegralCb, bgIntegralCr, fgIntegralY, fgIntegralCb, fgIntegralCr, srcWidth, srcHeight, integralYStride,
        integralCbStride, integralCrStride, outputMask, outputWidth, outputHeight, outputMaskStride, threshold);
}

ZEL_API void zelUpdateMotionHistoryu8s32(const u8* mask, u32 width, u32 height, u32 maskStride, s32* history, u32 historyStride,
                                         s32 timestamp, s32 duration)
{
    packedIfZero<u8>(width, maskStride);
    packedIfZero<s32>(width, historyStride);
    return CALL_ROW(ZEL_API_UpdateMotionHistoryu8s32,
                    DSP_IF(area(maskStride, height) > qcif / 4 && multiple<8>(width, maskStride) && aligned<8>(mask, history)),
                    GPU_IF(maskStride >= width && historyStride >= area(4, width) &&
                           multiple<8>(width, maskStride, historyStride) && aligned<16>(mask, history)))(
        mask, width, height, maskStride, history, historyStride, timestamp, duration);
}
