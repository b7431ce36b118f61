// Which calls the DSP may be asked for, where only some arguments give right results. functions.def refuses the others, and
// entry points don't take the companion library's functions for them.
#pragma once
#include "vision/reference/geometry/depth_fusion.h"

namespace zel::dsp {

/// The DSP adds up in single precision, and loses small summands in longer sums.
constexpr bool isShortSum(u64 summands) { return summands <= 65536; }

/// The DSP takes the first pixel for an extreme, also when it is not a number. An empty image has none.
template <class T> bool startsWithNumber(const T* src, u32 width, u32 height)
{
    return std::is_integral_v<T> || !src || !width || !height || *src == *src;
}

/// With more than one level, the DSP leaves lost points in pixels of a smaller one.
constexpr bool hasOneLevel(s32 pyramidLevels) { return pyramidLevels <= 1; }

/// The DSP knows the exponential function only roughly.
constexpr bool isWithoutExponential(u32 svmKernelType)
{
    return svmKernelType != ZELVI_SVM_RBF && svmKernelType != ZELVI_SVM_SIGMOID;
}

/// The DSP also changes voxels behind the camera.
inline bool areBeforeCamera(const zelDepthFusionBlockConfig* blocks, u32 count)
{
    return std::all_of(blocks, blocks + count, fusion::isBeforeCamera);
}

} // namespace zel::dsp
