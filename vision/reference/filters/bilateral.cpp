#include "vision/reference/filters/bilateral.h"
#include "vision/core/log.h"

using namespace zel;

static constexpr f32 usualSigmaColor = 50; // grey levels

template <class Weight> static constexpr DifferenceWeights differenceWeights(Weight weight)
{
    DifferenceWeights weights;
    for (s32 i = 0; i < 256; ++i) weights[i] = weight(i * i);
    return weights;
}

/// e to the power of -x for x >= 0. The standard's functions aren't for constants.
static constexpr f64 decay(f64 x)
{
    f64 term = 1, sum = 1; // of the series of e to the power of x, where nothing cancels
    for (s32 n = 1; n < 100; ++n) {
        term *= x / n;
        sum += term;
    }
    return 1 / sum;
}

/// A Gaussian with six decimal places.
static constexpr auto roundedGaussian(f64 deviation)
{
    return [=](s32 square) { return f32(s32(decay(square / (2 * deviation * deviation)) * 1e6 + 0.5) / 1e6); };
}

// Constants, because a program that reads them may have copies from before the library starts.
constinit const DistanceWeights<2> spaceWeight55 = distanceWeights<2>(roundedGaussian(1));
constinit const DistanceWeights<3> spaceWeight77 = distanceWeights<3>(roundedGaussian(1.5));
constinit const DistanceWeights<4> spaceWeight99 = distanceWeights<4>(roundedGaussian(2));
constinit const DifferenceWeights colorWeight = differenceWeights(roundedGaussian(usualSigmaColor));

// ---- Disks -----------------------------------------------------------------------------------

/// For grey bytes. Beyond the image lie zeros.
template <s32 radius>
using Smoothing = zelStatus(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, const DistanceWeights<radius>& distances,
                            const DifferenceWeights& differences);

template <s32 radius>
static zelStatus smooth(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, const DistanceWeights<radius>& distances,
                        const DifferenceWeights& differences)
{
    return bilateral<radius, 1, u8>(src, width, height, dst, distances, TabledWeight{differences.data()}, AddHalf(),
                                    ZELVI_BORDER_CONSTANT, 0);
}

template <s32 radius>
static zelStatus smoothByVectors(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst,
                                 const DistanceWeights<radius>& distances, const DifferenceWeights& differences)
{
    return bilateralByVectors<radius, 1, u8, TabledWeight, AddHalf>(src, width, height, dst, distances, {differences.data()},
                                                                    {}, ZELVI_BORDER_CONSTANT, 0);
}

template <s32 radius>
static zelStatus smoothWithSigmas(Smoothing<radius>* smoothing, Plane<const u8> src, u32 width, u32 height, Plane<u8> dst,
                                  const DistanceWeights<radius>& distances, f32 sigmaColor, f32 sigmaSpace)
{
    if (sigmaColor == usualSigmaColor && sigmaSpace == radius / 2.0f)
        return smoothing(src, width, height, dst, distances, colorWeight);
    return smoothing(src, width, height, dst, distanceWeights<radius>(gaussian(sigmaSpace, fastExp)),
                     differenceWeights(gaussian(sigmaColor, fastExp)));
}

#define DEFINE_BILATERAL_FILTERS(radius, distances, smoothing, name, nameWithSigmas)                                     \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)                    \
    {                                                                                                                    \
        if (smoothing<radius>({src, srcStride}, width, height, {dst, dstStride}, distances, colorWeight))                \
            ZEL_LOG(ERROR, "%s: no memory", #name);                                                                      \
    }                                                                                                                    \
    extern "C" zelStatus nameWithSigmas(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,     \
                                        f32 sigmaColor, f32 sigmaSpace)                                                  \
    {                                                                                                                    \
        return smoothWithSigmas<radius>(smoothing<radius>, {src, srcStride}, width, height, {dst, dstStride}, distances, \
                                        sigmaColor, sigmaSpace);                                                         \
    }
DEFINE_BILATERAL_FILTERS(2, spaceWeight55, smooth, zelBilateralFilter5x5u8C, zelBilateralFilter5x5u8_v2C)
DEFINE_BILATERAL_FILTERS(2, spaceWeight55, smoothByVectors, zelBilateralFilter5x5u8V, zelBilateralFilter5x5u8_v2V)
DEFINE_BILATERAL_FILTERS(3, spaceWeight77, smooth, zelBilateralFilter7x7u8C, zelBilateralFilter7x7u8_v2C)
DEFINE_BILATERAL_FILTERS(3, spaceWeight77, smoothByVectors, zelBilateralFilter7x7u8V, zelBilateralFilter7x7u8_v2V)
DEFINE_BILATERAL_FILTERS(4, spaceWeight99, smooth, zelBilateralFilter9x9u8C, zelBilateralFilter9x9u8_v2C)
DEFINE_BILATERAL_FILTERS(4, spaceWeight99, smoothByVectors, zelBilateralFilter9x9u8V, zelBilateralFilter9x9u8_v2V)

// ---- Rows and columns ------------------------------------------------------------------------

/// How much of its neighbour a pixel takes over, for each difference, on a line of so many pixels.
static DifferenceWeights sharesOfNeighbours(u32 length, f32 sigmaColor, f32 sigmaSpace)
{
    const f32 fading = fastExp(-1.4142f / (f32(length) * sigmaSpace));
    DifferenceWeights shares;
    for (s32 i = 0; i < 256; ++i) shares[i] = fastExp(1 / (sigmaColor * 255) * f32(-i)) * fading;
    return shares;
}

/// A table is read pixel by pixel. In loops of their own, this leaves the others to vector code.
static void lookUpShares(const DifferenceWeights& table, const u8* pixels, const u8* neighbours, std::size_t count,
                         f32* __restrict shares)
{
    constexpr std::size_t strip = 1024;
    u8 differences[strip];
    for (std::size_t start = 0; start < count; start += strip) {
        const std::size_t length = std::min(strip, count - start);
        const u8 *const a = pixels + start, *const b = neighbours + start;
        for (std::size_t x = 0; x < length; ++x) differences[x] = u8(std::max(a[x], b[x]) - std::min(a[x], b[x]));
#pragma GCC unroll 8
        for (std::size_t x = 0; x < length; ++x) shares[start + x] = table[differences[x]];
    }
}

static f32 mixed(f32 own, f32 neighbour, f32 share) { return neighbour * share + (1 - share) * own; }

/// The mean of a run to the right and one to the left. shares[x] is that between x and x + 1.
static void runAlongRow(const u8* pixels, const f32* shares, std::size_t width, f32* __restrict values)
{
    f32 value = values[0] = pixels[0];
    for (std::size_t x = 1; x < width; ++x) values[x] = value = mixed(pixels[x], value, shares[x - 1]);
    value = pixels[width - 1];
    values[width - 1] = (values[width - 1] + value) * 0.5f;
    for (std::size_t x = width - 1; x-- > 0;) {
        value = mixed(pixels[x], value, shares[x]);
        values[x] = (values[x] + value) * 0.5f;
    }
}

/// A step of all columns to the next row. `neighbours` may be `values`.
static void stepAlongColumns(const f32* own, const f32* neighbours, const f32* shares, std::size_t width, f32* values)
{
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = 0; x < width; ++x) values[x] = mixed(own[x], neighbours[x], shares[x]);
}

static void writeMeans(const f32* a, const f32* b, std::size_t width, u8* __restrict means)
{
    for (std::size_t x = 0; x < width; ++x) {
        const f32 mean = (a[x] + b[x]) * 0.5f + 0.5f;
        means[x] = u8(s32(std::min(mean > 0 ? mean : 0, 255.0f))); // as toInt<u8>, without branches
    }
}

/// Runs along the rows and then along the columns, there and back. Each pixel takes over a part of the one before, a large one
/// if they are alike.
extern "C" zelStatus zelBilateralFilterRecursiveu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                    f32 sigmaColor, f32 sigmaSpace)
{
    if (!width || !height) return ZELVI_SUCCESS;
    const std::size_t size = std::size_t(width) * height;
    const Scratch<f32> acrossRows(size), downRows(size), lines(2 * std::size_t(width));
    if (!acrossRows || !downRows || !lines) return ZELVI_ERROR_NO_MEMORY;
    const auto across = [&](std::size_t y) { return &acrossRows[y * width]; };
    const auto down = [&](std::size_t y) { return &downRows[y * width]; };
    f32 *const up = lines.data(), *const shares = up + width;
    const Plane<const u8> in{src, srcStride};
    const DifferenceWeights inRows = sharesOfNeighbours(width, sigmaColor, sigmaSpace);
    const DifferenceWeights inColumns = sharesOfNeighbours(height, sigmaColor, sigmaSpace);

    for (std::size_t y = 0; y < height; ++y) {
        lookUpShares(inRows, in.row(y), in.row(y) + 1, width - 1, shares);
        runAlongRow(in.row(y), shares, width, across(y));
    }
    std::copy_n(across(0), width, down(0));
    for (std::size_t y = 1; y < height; ++y) {
        lookUpShares(inColumns, in.row(y), in.row(y - 1), width, shares);
        stepAlongColumns(across(y), down(y - 1), shares, width, down(y));
    }
    std::copy_n(across(height - 1), width, up);
    for (std::size_t y = height; y-- > 0;) {
        if (y + 1 < height) stepAlongColumns(across(y), up, shares, width, up);
        if (y > 0) lookUpShares(inColumns, in.row(y - 1), in.row(y), width, shares); // first: dst may be src
        writeMeans(down(y), up, width, dst + y * dstStride);
    }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelBilateralFilterRecursiveu8C, zelBilateralFilterRecursiveu8V)
