// The numbers of the DSP's methods that tests speak of. They stand here on their own, so that a wrong number in the library's
// tables fails a test.
#pragma once
#include "platform/types.h"

namespace visionMethod {
inline constexpr u32 initDsx = 2;
inline constexpr u32 deinitDsx = 3;
inline constexpr u32 getClock = 4;
inline constexpr u32 dotProducts8 = 6;
inline constexpr u32 bitwiseNotu8 = 47;
inline constexpr u32 findContoursExternal = 215;
inline constexpr u32 findContoursList = 216;
inline constexpr u32 findContoursCcomp = 217;
inline constexpr u32 findContoursTree = 218;
inline constexpr u32 filterGaussian3x3u8_v3 = 277;
inline constexpr u32 filterErodeNxNu8 = 292;
inline constexpr u32 mserInit = 293;
inline constexpr u32 mseru8 = 294;
inline constexpr u32 mserRelease = 295;
inline constexpr u32 mserNN8Init = 297;
inline constexpr u32 pyramidCreateu8 = 304;
inline constexpr u32 pyramidCreatef32 = 305;
inline constexpr u32 pyramidCreateu8_v2 = 314;
inline constexpr u32 pyramidCreatef32_v2 = 315;
inline constexpr u32 pyramidCreateu8_v3 = 316;
inline constexpr u32 geomPoseRefineGNf32 = 379;
inline constexpr u32 imageSegmentationRegionGrow = 432;
inline constexpr u32 minMaxLocs16 = 462;
inline constexpr u32 adds16_v2 = 467;
inline constexpr u32 invalidateOutputBuffer = 485;
inline constexpr u32 kdTreeCreate = 491;
inline constexpr u32 kdTreeQuery = 492;
inline constexpr u32 kdTreeDestroy = 493;
inline constexpr u32 hogInit = 504;
inline constexpr u32 hogDeInit = 505;
inline constexpr u32 getVersion = 513;
} // namespace visionMethod

namespace kernelMethod {
inline constexpr u32 first = 2, last = 84;
inline constexpr u32 tensorAdds8 = 8;
inline constexpr u32 tensorMuls16Over255 = 14;
inline constexpr u32 tensorMuls16 = 15;
inline constexpr u32 colorConvertRGB2NV12 = 32;
inline constexpr u32 hogCell = 48;
inline constexpr u32 laplacianPyramidu8 = 71;
inline constexpr u32 matchCorrelationSums = 74;
inline constexpr u32 matchL2Sums = 76;
inline constexpr u32 upSampleImageu8 = 77;
inline constexpr u32 laplacianReconstructs16 = 78;
inline constexpr u32 reconstructUpSamples16 = 79;
} // namespace kernelMethod
