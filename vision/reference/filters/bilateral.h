// Smoothing that keeps edges: pixels count less the further away they are, and the more they differ.
#pragma once
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/convolution.h"
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>

namespace zel {

/// The places of a disk, row by row.
template <s32 radius> inline constexpr std::size_t placeCount = radius == 2 ? 13 : radius == 3 ? 29 : 49;
template <s32 radius>
inline constexpr std::array<Point2<s32>, placeCount<radius>> disk = [] {
    std::array<Point2<s32>, placeCount<radius>> places{};
    std::size_t count = 0;
    for (s32 y = -radius; y <= radius; ++y)
        for (s32 x = -radius; x <= radius; ++x)
            if (x * x + y * y <= radius * radius) places[count++] = {x, y};
    return places;
}();

template <s32 radius> using DistanceWeights = std::array<f32, placeCount<radius>>;
using DifferenceWeights = std::array<f32, 256>;

/// About e to the power of x, as 2^(x * log2(e)): the bits of a float are nearly its logarithm.
inline f32 fastExp(f32 x)
{
    const f32 power = std::max(x * 1.442695f, -126.0f) + 126.942696f;
    return std::bit_cast<f32>(toInt<u32>(power * 0x1p23f));
}

template <s32 radius, class Weight> constexpr DistanceWeights<radius> distanceWeights(Weight weight)
{
    DistanceWeights<radius> weights;
    std::ranges::transform(disk<radius>, weights.begin(), [=](Point2<s32> o) { return weight(o.x * o.x + o.y * o.y); });
    return weights;
}

/// Squares of distances or differences as weights, with `power` as the exponential function.
template <class Power> auto gaussian(f32 deviation, Power power)
{
    return [=, factor = -0.5f / (deviation * deviation)](s32 square) { return power(factor * f32(square)); };
}

/// The weight of a difference of bytes, or of the sum of those of all channels.
struct TabledWeight {
    const f32* weights;
    f32 operator()(s32 difference) const { return weights[difference]; }
};

/// The same for words. Their weights are tabled at `steps` + 2 differences, 1 / scale apart, and interpolated between them.
struct InterpolatedWeight {
    f32 operator()(s32 difference) const
    {
        const f32 position = f32(difference) * scale;
        const s32 i = s32(position);
        if (i > steps) return exact(f32(difference)); // only the value of a border can be so far away
        return weights[i] + (position - f32(i)) * (weights[i + 1] - weights[i]);
    }
    f32 exact(f32 difference) const { return f32(std::exp(f64(difference) * f64(difference) * f64(factor))); }

    const f32* weights;
    s32 steps;
    f32 scale;
    f32 factor; // of the square in the exponent
};

// How the two families of filters make a number from a mean. They differ for the float before 0.5.
struct AddHalf {
    f32 operator()(f32 mean) const { return mean + 0.5f; }
};
struct RoundHalvesAway {
    f32 operator()(f32 mean) const { return std::round(mean); }
};

/// Makes each pixel from the disk around it. differenceWeight takes the differences of all channels together, and round() makes
/// a number from a quotient. Where nothing has a weight, a pixel stays. An unknown border leaves out what lies beyond.
template <s32 radius, std::size_t channels, class T, class DifferenceWeight, class Round>
zelStatus bilateral(Plane<const T> src, std::size_t width, std::size_t height, Plane<T> dst,
                    const DistanceWeights<radius>& distances, DifferenceWeight differenceWeight, Round round,
                    zelBorderType border, T value)
{
    constexpr std::size_t block = 64;
    const std::size_t pitch = (width + 2 * radius) * channels;
    const Scratch<T> framed(pitch * (height + 2 * radius));
    if (!framed) return ZELVI_ERROR_NO_MEMORY;
    copyFramed<channels>(src, width, height, framed.data(), radius, radius, border, value);

    for (std::size_t y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; x += block) {
            const std::size_t count = std::min(block, width - x);
            const T* const centres = &framed[(y + radius) * pitch + (x + radius) * channels];
            f32 sums[block * channels] = {}, totals[block] = {}, weights[block];
            for (std::size_t i = 0; i < distances.size(); ++i) {
                const Point2<s32> offset = disk<radius>[i];
                const T* const pixels = centres + offset.y * s64(pitch) + offset.x * s64(channels);
                // In a loop of its own a table of weights is read twice as fast.
                for (std::size_t k = 0; k < count; ++k) {
                    s32 difference = 0;
                    for (std::size_t c = k * channels; c < (k + 1) * channels; ++c)
                        difference += std::abs(pixels[c] - centres[c]);
                    weights[k] = differenceWeight(difference);
                }
                if (border > ZELVI_BORDER_REPLICATE)
                    for (std::size_t k = 0; k < count; ++k)
                        if (x + k + offset.x >= width || y + offset.y >= height) weights[k] = 0; // before the image they wrap
                for (std::size_t k = 0; k < count; ++k) {
                    const f32 weight = distances[i] * weights[k];
                    for (std::size_t c = k * channels; c < (k + 1) * channels; ++c) sums[c] += weight * pixels[c];
                    totals[k] += weight;
                }
            }
            for (std::size_t k = 0; k < count; ++k)
                for (std::size_t c = k * channels; c < (k + 1) * channels; ++c)
                    dst.row(y)[x * channels + c] = totals[k] > 0 ? T(s32(round(sums[c] / totals[k]))) : centres[c];
        }
    return ZELVI_SUCCESS;
}

/// The same pixels in fewer steps.
#ifdef __aarch64__
template <s32 radius, std::size_t channels, class T, class DifferenceWeight, class Round>
zelStatus bilateralByVectors(Plane<const T> src, std::size_t width, std::size_t height, Plane<T> dst,
                             const DistanceWeights<radius>& distances, DifferenceWeight differenceWeight, Round round,
                             zelBorderType border, T value);
#else
template <s32 radius, std::size_t channels, class T, class DifferenceWeight, class Round>
inline constexpr auto* bilateralByVectors = bilateral<radius, channels, T, DifferenceWeight, Round>;
#endif

} // namespace zel

// For deviations of radius / 2 pixels and of 50 grey levels.
ZEL_API const zel::DistanceWeights<2> spaceWeight55;
ZEL_API const zel::DistanceWeights<3> spaceWeight77;
ZEL_API const zel::DistanceWeights<4> spaceWeight99;
ZEL_API const zel::DifferenceWeights colorWeight;
