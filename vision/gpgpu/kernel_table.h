// The GPU's kernels: their names, their numbers and the options with which they are compiled.
#pragma once
#include "platform/types.h"
#include <array>
#include <string_view>

namespace zel::gpu {

/// The compiler options, one for each bit of an entry's `options`.
inline constexpr const char* optionTexts[] = {" -cl-fast-relaxed-math",
                                              " -cl-fast-relaxed-math -D USETEXTURE",
                                              " -cl-single-precision-constant",
                                              " -cl-denorms-are-zero",
                                              " -cl-opt-disable",
                                              " -cl-strict-aliasing",
                                              " -cl-mad-enable",
                                              " -cl-no-signed-zeros",
                                              " -cl-unsafe-math-optimizations",
                                              " -cl-finite-math-only"};
inline constexpr u32 noOptions = 0, fastMath = 1 << 0, fastMathAndTextures = 1 << 1;

/// A kernel's name, the options of its program, and the text or the binary of the program.
struct Entry {
    const char* name;
    u32 options = fastMathAndTextures;
    std::string_view data = {};
};

inline constexpr u32 kernelCount = 110;

/// Their order gives the kernels their numbers, and a set of binaries has a program for each number. The drivers use 27 of
/// them, and only those are in programs.cl. The others keep their places for the sake of the binaries.
inline constexpr std::array<Entry, kernelCount> kernelTable{{
    {"FilterErode3x3u8C"},
    {"FilterErode3x3u8C_small"},
    {"tvkGpuScaleDownMNu8"},
    {"ImageDiffs16"},
    {"harrisC_ixy"},
    {"harrisC_gs1"},
    {"harrisC_gs2"},
    {"harrisCResp", noOptions},
    {"HistPartialStep1"},
    {"HistPartialStep2"},
    {"tvkNCC"},
    {"tvkSobelTransform"},
    {"bmopt_kernel_pre"},
    {"bmopt_kernel_coarse"},
    {"bmopt_kernel_coarse_post"},
    {"bmopt_kernel_refine"},
    {"bmopt_kernel_refine_post"},
    {"bmopt_local_pre"},
    {"bmopt_local"},
    {"bmopt_local_reduce"},
    {"bmopt_local_refine"},
    {"bmopt_local_output"},
    {"LK_boundary"},
    {"LK_calcIxIy"},
    {"LK_boundaryJ"},
    {"LK_patch"},
    {"LK_update"},
    {"affineClipBL_i"},
    {"affineClipNN_i"},
    {"affineClipBL_i_border"},
    {"affineClipNN_i_border"},
    {"convertRgb2Gray"},
    {"convertRgb2Gray2"},
    {"CannyGradientFCRest"},
    {"CannyFindMax"},
    {"CannyLowHigh"},
    {"CannyFindEdge"},
    {"CannyFindEdge2"},
    {"CannyFindEdge3"},
    {"CannyGradientFCRestV2"},
    {"CannyFindMaxV2"},
    {"CannyLowHighV2"},
    {"CannyFindEdgeV2"},
    {"DilateFilter"},
    {"WarpPerspectiveu8"},
    {"WarpPerspective3Channel"},
    {"ScaleDownBy2Gaussianu8"},
    {"ScaleUpBy2Gaussianu8"},
    {"convertYCrCbH1V1toRGB888"},
    {"YCrCbH2V1toRGB888u8", fastMath},
    {"convertYCrCbH2V2toRGB888"},
    {"YCrCbH1V2toRGB888u8", fastMath},
    {"tvkAccuWeightF32"},
    {"tvkAccuWeightF32M"},
    {"RGB888toYCrCbu8", fastMath},
    {"SumOfAbsoluteDiff8x8u8"},
    {"integrateScanRows"},
    {"integrateScanCols"},
    {"Gaussian3x3u8"},
    {"Gaussian5x5u8"},
    {"CopyRotated"},
    {"tvkSharpenu8"},
    {"tvkSharpenu8_small"},
    {"updateMotionHistory"},
    {"convertYUV420toRGB8888"},
    {"colorYUV420toRGB565"},
    {"gradientInterleavedf32"},
    {"Median3x3Filter"},
    {"Median3x3FilterImg"},
    {"Corr3x3Filter"},
    {"CorrSep9x9ColFilter"},
    {"CorrSep9x9RowFilter"},
    {"CorrSep11x11ColFilter"},
    {"CorrSep11x11RowFilter"},
    {"intensityStatsCols"},
    {"intensityStatsRows"},
    {"HammingDistu8"},
    {"DotProductu8"},
    {"DotProducts8"},
    {"SSD36x4s8"},
    {"SSD36xNs8"},
    {"boundingRect"},
    {"HoughCombAccumSearchWG16"},
    {"HoughCombAccumSearchWG32"},
    {"BilateralFilter"},
    {"TransformAffine8x8"},
    {"TransformAffineu8"},
    {"AdaptiveThresholdGaussian3x3u8"},
    {"AdaptiveThresholdGaussian5x5u8"},
    {"tvkGpuHomographyEvaluatef32"},
    {"tvkCornerFast9"},
    {"ThresholdFilter"},
    {"Box3x3u8_32_2"},
    {"Box3x3u8_64_6"},
    {"Box3x3u8_128_12"},
    {"Box3x3u8_128_14"},
    {"Box5x5u8"},
    {"Box5x5u8_64_4"},
    {"Box11x11u8_128_6"},
    {"ScaleDownBy4V2"},
    {"ScaleDownBy4Non16V2"},
    {"Threshold_2"},
    {"Threshold_16"},
    {"HoughCircleAccumulate"},
    {"HoughCirclePack"},
    {"HoughCirclePackBottomLines"},
    {"HoughCircleLocalMaxSearch"},
    {"zelScaleDownBy4u8_16"},
    {"zelScaleDownBy4u8_non16"},
    {"remapRGBA8888NNu8"},
}};

/// The number of a kernel. A name that is not in the table does not compile.
consteval u32 kernelNamed(std::string_view name)
{
    u32 number = 0;
    while (kernelTable.at(number).name != name) ++number;
    return number;
}

} // namespace zel::gpu
