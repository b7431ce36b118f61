// Smoothing that keeps edges: pixels count less the further away they are, and the more they differ.
#pragma once
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/convolution.h"
#include <array>
#include <bit>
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

template <s32 radius, class Weight> DistanceWeights<radius> distanceWeights(Weight weight)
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

/// The filter of the vision functions, for grey bytes. Beyond the image lie zeros.
template <s32 radius>
zelStatus smooth(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, const DistanceWeights<radius>& distances,
                 const DifferenceWeights& differences)
{
    return bilateral<radius, 1, u8>(
        src, width, height, dst, distances, [&](s32 difference) { return differences[difference]; },
        [](f32 mean) { return mean + 0.5f; }, ZELVI_BORDER_CONSTANT, 0);
}
template <s32 radius> using Smoothing = decltype(smooth<radius>);

/// The same pixels, for the radii 2 to 4.
#ifdef __aarch64__
template <s32 radius>
zelStatus smoothByVectors(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, const DistanceWeights<radius>& distances,
                          const DifferenceWeights& differences);
#else
template <s32 radius> inline constexpr Smoothing<radius>* smoothByVectors = smooth<radius>;
#endif

} // namespace zel

// For deviations of radius / 2 pixels and of 50 grey levels.
ZEL_API const zel::DistanceWeights<2> spaceWeight55;
ZEL_API const zel::DistanceWeights<3> spaceWeight77;
ZEL_API const zel::DistanceWeights<4> spaceWeight99;
ZEL_API const zel::DifferenceWeights colorWeight;
