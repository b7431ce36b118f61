// The conversions between the image formats of graphs, in NEON. kernels/pixels/color.cpp defines their results.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// What U and V, less 128, add to red and blue, and take from green. The factors have four decimal places.
struct ChromaMatrix {
    f32 red, greenU, greenV, blue;
};

/// What red, green and blue add to Y, and to U and V less 128. Besides, blue adds a half to U, and red to V. The weights keep
/// the results within a byte.
struct YuvWeights {
    f32 yRed, yGreen, yBlue, uRed, uGreen, vGreen, vBlue;
};

/// How the colours of an image become YUV, and back.
struct ColorSpace {
    YuvWeights toYuv;
    ChromaMatrix toRgb;
};

/// An image without gaps between the samples of a row.
struct FormattedImage {
    zelImageFormat format;
    Plane<u8> planes[3];
};

/// Converts the columns that make whole vectors, with the results of single precision, and returns their number. That is 0 for
/// what only the portable code does. Exists only for 64-bit Arm.
u32 convertBlocks(const ColorSpace& space, u32 width, u32 height, const FormattedImage& from, const FormattedImage& to);

} // namespace zel
