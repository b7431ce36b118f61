/*
 * Smooths grey images but keeps their edges, either by weighted means over disks or by recursive
 * runs along rows and columns. For the disks, a macro makes two entry points per radius, and both
 * end in the same call of `bilateral` with one table for distances and one for grey differences.
 * The tables for the default deviations are shared constants, while other deviations get tables of
 * their own in each call. The recursive filter uses none of these: it makes its weights itself,
 * and its vertical runs need the finished result of the horizontal ones.
 */
#include "vision/reference/bilateral.h"
#include "vision/core/log.h"
#include <cmath>

using namespace zel;

// The index is the absolute difference of two grey levels, but `weight` receives its square, as
// for distances: entry 10 is weight(100).
template <class Weight> static DifferenceWeights differenceWeights(Weight weight)
{
    DifferenceWeights weights;
    for (s32 i = 0; i < 256; ++i) weights[i] = weight(i * i);
    return weights;
}

/// A Gaussian with six decimal places.
static auto roundedGaussian(f64 deviation)
{
    // Takes the squared distance, so no root is needed. With a deviation of 1 and a square of 4,
    // exp(-2) = 0.1353352... becomes 0.135335.
    return [=](s32 square) { return f32(std::round(std::exp(-square / (2 * deviation * deviation)) * 1e6) / 1e6); };
}
// The deviations 1, 1.5 and 2 are half of each radius. The choice of tables in `smooth` relies on
// this, and on the 50 of `colorWeight`, so they must change together.
const DistanceWeights<2> spaceWeight55 = distanceWeights<2>(roundedGaussian(1));
const DistanceWeights<3> spaceWeight77 = distanceWeights<3>(roundedGaussian(1.5));
const DistanceWeights<4> spaceWeight99 = distanceWeights<4>(roundedGaussian(2));
const DifferenceWeights colorWeight = differenceWeights(roundedGaussian(50));

// ---- Disks -----------------------------------------------------------------------------------

/// Beyond the image lie zeros.
template <s32 radius>
static zelStatus smooth(const u8* src, u32 width, u32 height, u32 srcStride, Plane<u8> dst,
                        const DistanceWeights<radius>& distances, const DifferenceWeights& differences)
{
    // The difference serves as an index and has to lie between 0 and 255.
    return bilateral<radius, 1, u8>({src, srcStride}, width, height, dst, distances,
                                    [&](s32 difference) { return differences[difference]; },
                                    [](f32 mean) { return mean + 0.5f; }, ZELVI_BORDER_CONSTANT, 0);
}

template <s32 radius>
static zelStatus smooth(const u8* src, u32 width, u32 height, u32 srcStride, Plane<u8> dst,
                        const DistanceWeights<radius>& distances, f32 sigmaColor, f32 sigmaSpace)
{
    // Comparing floats exactly is fine here, since 1, 1.5, 2 and 50 have exact representations.
    // Only these defaults use the rounded tables; even slightly different deviations go through
    // the approximate fastExp. The tables made for those live until the call returns.
    if (sigmaColor == 50 && sigmaSpace == radius / 2.0f)
        return smooth<radius>(src, width, height, srcStride, dst, distances, colorWeight);
    return smooth<radius>(src, width, height, srcStride, dst, distanceWeights<radius>(gaussian(sigmaSpace, fastExp)),
                          differenceWeights(gaussian(sigmaColor, fastExp)));
}

// The plain version has no status to return, so it logs a failure; the one with deviations hands
// the status on.
#define BILATERAL(radius, name, distances)                                                                             \
    extern "C" void name##C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)               \
    {                                                                                                                  \
        if (smooth<radius>(src, width, height, srcStride, Plane{dst, dstStride}, distances, colorWeight))              \
            ZEL_LOG(ERROR, "%s: no memory", #name);                                                                    \
    }                                                                                                                  \
    ZEL_SAME(name##C, name##V)                                                                                         \
    extern "C" zelStatus name##_v2C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,       \
                                    f32 sigmaColor, f32 sigmaSpace)                                                    \
    {                                                                                                                  \
        return smooth<radius>(src, width, height, srcStride, Plane{dst, dstStride}, distances, sigmaColor,             \
                              sigmaSpace);                                                                             \
    }                                                                                                                  \
    ZEL_SAME(name##_v2C, name##_v2V)
BILATERAL(2, zelBilateralFilter5x5u8, spaceWeight55)
BILATERAL(3, zelBilateralFilter7x7u8, spaceWeight77)
BILATERAL(4, zelBilateralFilter9x9u8, spaceWeight99)

// ---- Rows and columns ------------------------------------------------------------------------

/// Runs along the rows and then along the columns, there and back. Each pixel takes over a part of the one before, a large one
/// if they are alike.
extern "C" zelStatus zelBilateralFilterRecursiveu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                    f32 sigmaColor, f32 sigmaSpace)
{
    // The code below reads the first and last pixel of rows and columns, which must exist.
    if (!width || !height) return ZELVI_SUCCESS;
    const std::size_t size = std::size_t(width) * height;
    // `up` needs just one row, because the last run writes its results out at once.
    const Scratch<f32> across(size), down(size), up(width);
    if (!across || !down || !up) return ZELVI_ERROR_NO_MEMORY;

    f32 weights[256];
    // Here `sigmaColor` is a fraction of the grey range, not a number of levels as for the disks.
    // With 0.2, a difference of 51 gives about exp(-1), or 0.37.
    for (s32 i = 0; i < 256; ++i) weights[i] = fastExp(1 / (sigmaColor * 255) * f32(-i));
    // Similarity is judged by the source pixels, not by smoothed values. With a weight of 0.25, a
    // value of 100 and 20 before it, the result is 5 + 75 = 80. At a strong edge the weight is
    // near 0 and the run practically starts anew.
    const auto mix = [&](f32 fading, u8 pixel, u8 other, f32 value, f32 before) {
        const f32 weight = weights[std::abs(pixel - other)] * fading;
        return before * weight + (1 - weight) * value;
    };
    // What is left of a value after one step. `sigmaSpace` is a fraction of the length: 0.1 of 100
    // pixels gives about exp(-0.14), or 0.87.
    const auto fadingOver = [=](u32 length) { return fastExp(-1.4142f / (f32(length) * sigmaSpace)); };
    const Plane<const u8> in{src, srcStride};

    const f32 fadingAcross = fadingOver(width), fadingDown = fadingOver(height);
    for (u32 y = 0; y < height; ++y) {
        const u8* const pixels = in.row(y);
        f32* const values = &across[std::size_t(y) * width];
        f32 value = values[0] = pixels[0];
        for (u32 x = 1; x < width; ++x) value = values[x] = mix(fadingAcross, pixels[x], pixels[x - 1], pixels[x], value);
        value = pixels[width - 1];
        // The way back starts from the source pixel, not from the result of the way there. The
        // mean of both ways replaces the latter in `values`.
        values[width - 1] = (values[width - 1] + value) * 0.5f;
        // `value` carries the way back on its own, since `values[x]` already holds the mean.
        for (u32 x = width - 1; x-- > 0;) {
            value = mix(fadingAcross, pixels[x], pixels[x + 1], pixels[x], value);
            values[x] = (values[x] + value) * 0.5f;
        }
    }

    std::copy_n(&across[0], width, &down[0]);
    for (u32 y = 1; y < height; ++y)
        for (u32 x = 0; x < width; ++x) {
            const std::size_t i = std::size_t(y) * width + x;
            down[i] = mix(fadingDown, in.row(y)[x], in.row(y - 1)[x], across[i], down[i - width]);
        }
    // The last row has none below it, so it starts the way up unmixed, and the loop skips mixing
    // there.
    std::copy_n(&across[size - width], width, &up[0]);
    for (u32 y = height; y-- > 0;)
        for (u32 x = 0; x < width; ++x) {
            const std::size_t i = std::size_t(y) * width + x;
            if (y + 1 < height) up[x] = mix(fadingDown, in.row(y)[x], in.row(y + 1)[x], across[i], up[x]);
            // `dst` must not overlap `src`: row y + 1 of the source is still compared after that
            // row of `dst` has been written.
            dst[std::size_t(y) * dstStride + x] = toInt<u8>((down[i] + up[x]) * 0.5f + 0.5f);
        }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelBilateralFilterRecursiveu8C, zelBilateralFilterRecursiveu8V)
