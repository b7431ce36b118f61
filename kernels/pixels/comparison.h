// Compares a template with windows of an image.
#pragma once
#include "vision/reference/filters/window_sums.h"

namespace zel {

/// How well a template and a window agree, with w and t for their pixels. The sum is divided by a norm.
enum class Comparison : u32 {
    hamming,         // w ^ t
    l1,              // |w - t|
    l2,              // (w - t)^2
    l2Norm,          // the same, * 1024 / the length of the window as a vector
    correlationNorm, // w * t * 32768 / the length of the window
};

/// Pixels without gaps between the rows.
struct Template {
    const u8* pixels;
    u32 width, height, norm;
};

/// Writes the scores of the windows that begin at the first pixels of an image, as many as `windows` says. With a norm of 0
/// they are 0; normalised scores of windows that are all 0 stay as they were, and so do all without working memory.
void compare(WindowSums* addUp, Comparison comparison, const Template& t, Plane<const u8> image, Size windows,
             Plane<s16> scores);

using WindowComparison = void(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm,
                              const u8* weights, s16* score, u8* unused);

} // namespace zel

// Each compares one window. The first one multiplies what it adds by weights, one for each pixel.
ZEL_API zel::WindowComparison zelCompareHammingV, zelCompareL1V, zelCompareL2V, zelCompareL2NORMV, zelCompareCCORRNormV;
