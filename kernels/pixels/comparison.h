// Compares a template with windows of an image.
#pragma once
#include "vision/reference/filters/window_sums.h"

namespace zel {

/// How well a template and a window agree, with w and t for their pixels. The sum is divided by a norm, and scores end at
/// 32767.
enum class Comparison : u32 {
    hamming,         // w ^ t
    l1,              // |w - t|
    l2,              // (w - t)^2
    l2Norm,          // the same, * 1024 / the length of the window as a vector, cut to a whole number
    correlationNorm, // w * t * 32768 / the length of the window
};

/// Pixels without gaps between the rows.
struct Template {
    const u8* pixels;
    u32 width, height, norm;
};

/// Writes the scores of the windows that begin at the first pixels of an image, as many as `windows` says. A black window or
/// template is as far as can be from all that isn't black, and correlates with nothing. Other comparisons with a norm of 0 give
/// 0. Without working memory the scores stay as they were.
void compare(WindowSums* addUp, Comparison comparison, const Template& t, Plane<const u8> image, Size windows,
             Plane<s16> scores);

/// The norm for writeScores. Callers cut the length of a template to a whole number. A correlation needs the rest as well:
/// without it, many windows would seem equal to the template. A norm that isn't the template's length stays as it is.
f64 uncutNorm(Comparison comparison, u32 norm, Plane<const u8> temp, Size size);

/// Makes scores from the sums of windows. Normalised ones also need the sums of the windows' own squares.
void writeScores(Comparison comparison, f64 norm, const u32* sums, const u32* squares, std::size_t count, s16* scores);

using WindowComparison = void(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm,
                              const u8* weights, s16* score, u8* unused);

} // namespace zel

// Each compares one window. The first one multiplies what it adds by weights, one for each pixel.
ZEL_API zel::WindowComparison zelCompareHammingV, zelCompareL1V, zelCompareL2V, zelCompareL2NORMV, zelCompareCCORRNormV;
