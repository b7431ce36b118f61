// Lets kernels link while the functions of their DSP module are missing: each of these says that the DSP didn't do it, so that
// the CPU takes over. The stand-ins are weak and hidden; a function takes its place as soon as it is defined. When all are,
// delete this file; nothing else has to change.
#include "openvx-dsp/functions.h"

extern "C" [[gnu::used]] u32 openvxDspIsMissing() { return ZELVI_ERROR_FAILURE; }

#ifdef __aarch64__
#define JUMP "b "
#else
#define JUMP "jmp "
#endif
#define MISSING(function)                                        \
    asm(".text\n"                                                \
        ".weak " #function "\n"                                  \
        ".hidden " #function "\n"                                \
        ".type " #function ", %function\n"                       \
        #function ": " JUMP "openvxDspIsMissing\n");

MISSING(zelMaxu8Q)
MISSING(zelMinu8Q)
MISSING(zelMaxs16Q)
MISSING(zelMins16Q)
MISSING(absDiffs16Q)
MISSING(absDiffu8s16Q)
MISSING(zelElementMultiplyu8Q_wrap)
MISSING(zelElementMultiplyu8Q_sat)
MISSING(zelElementMultiplys16Q_wrap)
MISSING(zelElementMultiplys16Q_sat)
MISSING(zelMultiplyu8u8s16Q)
MISSING(zelMultiply255u8Q)
MISSING(zelMultiply255u8u8s16Q)
MISSING(zelMultiply255u8s16Q)
MISSING(zelSubtractu8s16s16Q)
MISSING(zelMultiply255s16Q)
MISSING(zelTensorAdds8Q)
MISSING(zelTensorSubs8Q)
MISSING(zelTensorMulu8Q)
MISSING(zelTensorMuls8Q)
MISSING(zelTensorMuls16Q)
MISSING(zelTensorConvertu8s16Q)
MISSING(zelTensorConverts16u8Q)
MISSING(zelTensorConverts16s16Q)
MISSING(zelTensorConverts16s8Q)
MISSING(zelTensorConverts8s16Q)
MISSING(zelTensorConverts8s8Q)
MISSING(zelTensorConverts8u8Q)
MISSING(zelTensorConvertu8s8Q)
MISSING(zelTensorConvertu8u8Q)
MISSING(zelTensorTableLookupu8Q)
MISSING(zelTensorTableLookups16Q)
MISSING(zelLBPUni3x3u8Q)
MISSING(zelLBPUni5x5u8Q)
MISSING(zelLBPModifyu8Q)
MISSING(zelLBPStd3x3u8Q)
MISSING(zelLBPStd5x5u8Q)
MISSING(zelImageHistogramEqualizeFixu8QWVE)
MISSING(zelNonMaxSuppressionu8Q)
MISSING(zelNonMaxSuppressions16Q)
MISSING(matchtempL1u8s16Q)
MISSING(matchtempL2u8s16Q)
MISSING(matchtempHAMMINGu8s16Q)
MISSING(zelMatchtempCCORRNORMu8s16Q)
MISSING(zelMatchtempL2NORMu8s16Q)
MISSING(zelGetMinMaxQ)
MISSING(zelGetCountQ)
MISSING(zelHarrisCornersQ)
MISSING(zelHogCellsImpQ)
MISSING(zelHogFeaturesQ)
MISSING(zelHoughlineMaskImpQ)
MISSING(zelLaplacianPyramidu8Q)
MISSING(zelLaplacianReconstructs16Q)
MISSING(zelColorConvertRGB2RGBX)
MISSING(zelColorConvertRGBX2RGB)
MISSING(zelColorConvertYUYV2IYUV)
MISSING(zelColorConvertUYVY2IYUV)
MISSING(zelColorConvertYUYV2NV12)
MISSING(zelColorConvertUYVY2NV12)
MISSING(zelColorConvertNV212YUV4)
MISSING(zelColorConvertNV122YUV4)
MISSING(zelColorConvertNV122IYUV)
MISSING(zelColorConvertNV212IYUV)
MISSING(zelColorConvertRGB2IYUV)
MISSING(zelColorConvertRGB2YUV4)
MISSING(zelColorConvertIYUV2NV12)
MISSING(zelColorConvertIYUV2YUV4)
MISSING(zelColorConvertIYUV2RGB)
MISSING(zelColorConvertNV122RGB)
MISSING(zelColorConvertYUYV2RGB)
MISSING(zelColorConvertRGB2NV12)
