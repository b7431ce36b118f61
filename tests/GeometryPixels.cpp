// Functions that give images another size or shape, from and to many sizes: each pixel against a plain formula, and nothing
// written beside them.
#include "vision/reference/halving.h"
#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <random>

using namespace zel;

// ---- Images ----------------------------------------------------------------------------------

/// An image of bytes or floats, with a gap behind each row. Nothing lies beyond it, except for a guard around results.
struct Image {
    Image(Size size, std::size_t channels, std::size_t elementSize, std::size_t gap, std::size_t guard)
        : size(size), channels(channels), elementSize(elementSize), gap(gap), guard(guard),
          stride(u32(size.width * channels * elementSize + gap)), bytes(2 * guard + stride * size.height - gap, 0xEE) {}

    template <class T> T* as() const { return reinterpret_cast<T*>(const_cast<u8*>(&bytes[guard])); }
    u8* element(std::size_t x, std::size_t y, std::size_t channel) const
    {
        return as<u8>() + y * stride + (x * channels + channel) * elementSize;
    }
    f64 at(std::size_t x, std::size_t y, std::size_t channel = 0) const
    {
        const u8* const p = element(x, y, channel);
        return elementSize == 1 ? *p : *reinterpret_cast<const f32*>(p);
    }
    void set(std::size_t x, std::size_t y, std::size_t channel, u8 value)
    {
        u8* const p = element(x, y, channel);
        if (elementSize == 1) *p = value;
        else *reinterpret_cast<f32*>(p) = value;
    }
    void forEach(auto f) const
    {
        for (std::size_t y = 0; y < size.height; ++y)
            for (std::size_t x = 0; x < size.width; ++x)
                for (std::size_t channel = 0; channel < channels; ++channel) f(x, y, channel);
    }

    Size size;
    std::size_t channels, elementSize, gap, guard;
    u32 stride;
    std::vector<u8> bytes;
};

/// What a pixel of a result of size `to` has to be.
using Formula = std::function<f64(const Image& src, Size to, std::size_t x, std::size_t y, std::size_t channel)>;
/// The sizes of results that a function makes of an image.
using Results = std::vector<Size>(Size from);

static std::vector<Size> anySize(Size) { return {{1, 1}, {1, 9}, {2, 2}, {5, 3}, {47, 3}, {300, 9}}; }

/// False for a function that does not take these images.
using Call = std::function<bool(const Image& src, const Image& dst)>;

static void expectPixels(const char* name, std::size_t channels, std::size_t elementSize, Results results, const Call& call,
                         const Formula& formula)
{
    std::minstd_rand random;
    for (const Size from : anySize({}))
        for (const Size to : results(from))
            for (const std::size_t gap : {0, 12}) {
                Image src(from, channels, elementSize, gap, 0), dst(to, channels, elementSize, 2 * gap, 64);
                src.forEach([&](auto... place) { src.set(place..., random() % 4 ? u8(random() >> 8) : 255); });
                if (!call(src, dst)) continue;
                int wrong = 0;
                dst.forEach([&](std::size_t x, std::size_t y, std::size_t channel) {
                    const f64 expected = formula(src, to, x, y, channel), result = dst.at(x, y, channel);
                    if (result != expected && ++wrong == 1)
                        ADD_FAILURE() << name << ", " << from.width << " x " << from.height << " to " << to.width << " x "
                                      << to.height << ": pixel " << x << ", " << y << " is " << result << ", not " << expected;
                    std::fill_n(dst.element(x, y, channel), elementSize, 0xEE);
                });
                EXPECT_EQ(dst.bytes, std::vector<u8>(dst.bytes.size(), 0xEE)) << name << " writes beside " << to.width << " x "
                                                                              << to.height;
                if (wrong) return;
            }
}

// ---- Calls -----------------------------------------------------------------------------------

// The orders in which functions take their arguments.
template <class R, class T, class... Options>
Call callOf(R (*function)(const T*, u32, u32, u32, T*, u32, u32, u32, Options...), std::type_identity_t<Options>... options)
{
    return [=](const Image& src, const Image& dst) {
        function(src.as<T>(), u32(src.size.width), u32(src.size.height), src.stride, dst.as<T>(), u32(dst.size.width),
                 u32(dst.size.height), dst.stride, options...);
        return true;
    };
}
template <class R, class T> Call callOf(R (*function)(const T*, u32, u32, u32, T*, u32))
{
    return [=](const Image& src, const Image& dst) {
        function(src.as<T>(), u32(src.size.width), u32(src.size.height), src.stride, dst.as<T>(), dst.stride);
        return true;
    };
}
template <class R, class T, class... Options>
Call callOf(R (*function)(const T*, u32, u32, T*, u32, u32, Options...), std::type_identity_t<Options>... options)
{
    return [=](const Image& src, const Image& dst) {
        if (src.gap) return false;
        function(src.as<T>(), u32(src.size.width), u32(src.size.height), dst.as<T>(), u32(dst.size.width), u32(dst.size.height),
                 options...);
        return true;
    };
}
template <class R, class T> Call callOf(R (*function)(const T*, u32, u32, T*))
{
    return [=](const Image& src, const Image& dst) {
        if (src.gap) return false;
        function(src.as<T>(), u32(src.size.width), u32(src.size.height), dst.as<T>());
        return true;
    };
}

template <class R, class T, class... Others>
void expectPixelsOf(const char* name, R (*function)(const T*, Others...), std::size_t channels, Results results,
                    const Formula& formula, auto... options)
{
    expectPixels(name, channels, sizeof(T), results, callOf(function, options...), formula);
}

/// Expects both versions of a function to follow a formula: EXPECT_PIXELS(name, channels, results, formula, options...), with
/// the last arguments of the function.
#define EXPECT_PIXELS(function, ...)                                                  \
    do {                                                                              \
        expectPixelsOf(#function "C", function##C, __VA_ARGS__);                      \
        if (function##V != function##C) expectPixelsOf(#function "V", function##V, __VA_ARGS__); \
    } while (false)

// ---- Half and double -------------------------------------------------------------------------

/// Weights that lie outside the image fall away.
template <auto weights> f64 smoothed(const Image& src, Size, std::size_t x, std::size_t y, std::size_t)
{
    f64 sum = 0, total = 0;
    for (std::size_t j = 0; j < weights.size(); ++j)
        for (std::size_t i = 0; i < weights.size(); ++i) {
            const std::size_t u = 2 * x + i - weights.size() / 2, v = 2 * y + j - weights.size() / 2;
            if (u >= src.size.width || v >= src.size.height) continue;
            sum += weights[i] * weights[j] * src.at(u, v), total += weights[i] * weights[j];
        }
    const f64 half = total == 110 || total == 12 ? 0.4999 : 0.5;
    return src.elementSize == 1 ? std::floor(sum / total + half) : f32(sum / total);
}

/// Between the pixels of the image lie zeros. Before the first pixel comes the second one, behind the last one itself.
static f64 spread(const Image& src, Size, std::size_t x, std::size_t y, std::size_t)
{
    const auto pixelAt = [](std::size_t position, std::size_t size) {
        return position == ~std::size_t{0} ? std::min<std::size_t>(1, size - 1) : std::min(position, size - 1);
    };
    f64 sum = 0;
    for (std::size_t j = 0; j < 5; ++j)
        for (std::size_t i = 0; i < 5; ++i) {
            const std::size_t u = x + i - 2, v = y + j - 2;
            if (u % 2 || v % 2) continue;
            const std::size_t column = u == -2ul ? ~0ul : u / 2, row = v == -2ul ? ~0ul : v / 2;
            sum += smooth5[i] * smooth5[j] * src.at(pixelAt(column, src.size.width), pixelAt(row, src.size.height));
        }
    return std::floor(sum / 64 + 0.5);
}

TEST(GeometryPixels, HalveAndDouble)
{
    const auto half = [](Size from) { return std::vector<Size>{{(from.width + 1) / 2, (from.height + 1) / 2}}; };
    const auto smallHalf = [](Size from) {
        return from.width > 1 && from.height > 1 ? std::vector<Size>{{from.width / 2, from.height / 2}} : std::vector<Size>();
    };
    const auto halfOfEnough = [](Size from) {   // the others are left alone
        if (from.height < 2 || (from.width < 3 && from.height > 2)) return std::vector<Size>();
        return std::vector<Size>{{(from.width + 1) / 2, (from.height + 1) / 2}};
    };
    EXPECT_PIXELS(zelScaleDownBy2Gaussian3x3u8, 1, half, smoothed<smooth3>);
    EXPECT_PIXELS(zelScaleDownBy2Gaussian5x5u8, 1, smallHalf, smoothed<smooth5>);
    EXPECT_PIXELS(zelScaleDownBy2Gaussian5x5u8_v2, 1, halfOfEnough, smoothed<smooth5>);
    EXPECT_PIXELS(zelScaleDownBy2Gaussian5x5f32, 1, smallHalf, smoothed<smooth5>);
    EXPECT_PIXELS(zelScaleDownBy2Gaussian5x5f32_v2, 1, smallHalf, smoothed<smooth5>);
    const auto twice = [](Size from) { return std::vector<Size>{{2 * from.width, 2 * from.height}}; };
    EXPECT_PIXELS(zelScaleUpBy2Gaussian5x5u8, 1, twice, spread);
}

TEST(GeometryPixels, RoundHalvesAtTheEdges)
{
    EXPECT_EQ(overWeight(88u, 176, u8()), 1);
    EXPECT_EQ(overWeight(55u, 110, u8()), 0);
    EXPECT_EQ(overWeight(6u, 12, u8()), 0);
}

// ---- Warps -----------------------------------------------------------------------------------

/// What lies around an image, and how pixels are made.
struct Rules {
    bool nearest = false, rounds = false;
    f64 margin = 0, beyond = 0, fill = 0;
};

static f64 sampled(const Image& src, f32 u, f32 v, std::size_t channel, const Rules& rules)
{
    const auto at = [&](f32 x, f32 y) -> f32 {
        if (x < 0 || y < 0 || x >= f32(src.size.width) || y >= f32(src.size.height)) return f32(rules.beyond);
        return f32(src.at(std::size_t(x), std::size_t(y), channel));
    };
    if (rules.nearest) {
        const f64 x = std::floor(u + 0.5), y = std::floor(v + 0.5);
        const bool inside = u > -0.5f && v > -0.5f && x < f64(src.size.width) && y < f64(src.size.height);
        return inside ? src.at(std::size_t(x), std::size_t(y), channel) : rules.fill;
    }
    const f32 x = std::floor(u), y = std::floor(v), right = u - x, down = v - y;
    const f64 endX = f64(src.size.width) - 1 + rules.margin, endY = f64(src.size.height) - 1 + rules.margin;
    if (!(x >= -rules.margin && x < endX && y >= -rules.margin && y < endY)) return rules.fill;
    const auto across = [&](f32 row) { return right * (at(x + 1, row) - at(x, row)) + at(x, row); };
    const f32 value = across(y) + down * (across(y + 1) - across(y));
    return std::floor(rules.rounds ? value + 0.5 : value);
}

/// All sums are exact, so their order does not matter.
static constexpr f32 matrix[9] = {0.75f, 0.25f, -2.5f, -0.125f, 1.5f, -0.5f, 0x1p-9f, 0x1p-8f, 1};

static Formula warped(Rules rules)
{
    return [=](const Image& src, Size, std::size_t x, std::size_t y, std::size_t channel) {
        const auto sum = [=](const f32* row) { return row[0] * f32(x) + row[1] * f32(y) + row[2]; };
        const f32 reciprocal = 1 / sum(matrix + 6);
        return sampled(src, sum(matrix) * reciprocal, sum(matrix + 3) * reciprocal, channel, rules);
    };
}

template <auto warp>
zelStatus secondPlane(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                      u32 dstStride)
{
    const std::vector<u8> black(srcWidth * srcHeight);
    std::vector<u8> result(dstWidth * dstHeight, 1);
    const zelStatus status = warp(black.data(), src, srcWidth, srcHeight, srcWidth, srcStride, result.data(), dst, dstWidth,
                                  dstHeight, dstWidth, dstStride, matrix);
    EXPECT_EQ(result, std::vector<u8>(dstWidth * dstHeight));
    return status;
}
static constexpr auto zel2PlaneC = secondPlane<zel2PlaneWarpPerspectiveu8C>;
static constexpr auto zel2PlaneV = secondPlane<zel2PlaneWarpPerspectiveu8V>;

TEST(GeometryPixels, FollowMatrices)
{
    EXPECT_PIXELS(zelWarpPerspectiveu8, 1, anySize, warped({}), matrix);
    EXPECT_PIXELS(zelWarpPerspectiveu8_v2, 1, anySize, warped({}), matrix);
    EXPECT_PIXELS(zelWarpPerspectiveu8_v3, 1, anySize, warped({}), matrix, ZELVI_INTERP_AREA);
    EXPECT_PIXELS(zelWarpPerspectiveu8_v3, 1, anySize, warped({.nearest = true}), matrix, ZELVI_INTERP_NEAREST);
    const auto warp = [](zelInterpolationType interpolation, zelBorderType border, Rules rules) {
        EXPECT_PIXELS(zelWarpPerspectiveu8_v4, 1, anySize, warped(rules), matrix, interpolation, border, 99);
    };
    warp(ZELVI_INTERP_BILINEAR, ZELVI_BORDER_CONSTANT, {.margin = 1, .beyond = 99, .fill = 99});
    warp(ZELVI_INTERP_BILINEAR, ZELVI_BORDER_REPLICATE, {});
    warp(ZELVI_INTERP_NEAREST, ZELVI_BORDER_CONSTANT, {.nearest = true, .fill = 99});
    EXPECT_PIXELS(zel3ChannelWarpPerspectiveu8, 3, anySize, warped({}), matrix);
    EXPECT_PIXELS(zel3ChannelWarpPerspectiveu8_v2, 3, anySize, warped({}), matrix);
    EXPECT_PIXELS(zel2Plane, 1, anySize, warped({}));
}

/// Maps for results of any size. They begin with positions at the edges of pixels.
struct Maps {
    static constexpr u32 width = 301, height = 9;
    Maps()
    {
        std::minstd_rand random;
        for (std::size_t i = 0; i < width * height; ++i) {
            x[i] = f32(random() % (i % 2 ? 128 : 4992)) / 16 - 3, y[i] = f32(random() % 240) / 16 - 3;   // of little or all
        }
        const f32 edges[] = {-0.4f, -0.5f, 0.5f, 2.5f, 2, -1, 39.5f, 39.4f};
        std::copy(std::begin(edges), std::end(edges), x), std::fill_n(y, std::size(edges), 0.25f);
    }
    f32 x[width * height], y[width * height];
};
static const Maps maps;

static Formula remapped(Rules rules)
{
    return [=](const Image& src, Size, std::size_t x, std::size_t y, std::size_t channel) {
        const std::size_t i = y * Maps::width + x;
        return sampled(src, maps.x[i], maps.y[i], channel, rules);
    };
}

TEST(GeometryPixels, FollowMaps)
{
    const auto remap = [](zelInterpolationType interpolation, zelBorderType border, Rules rules) {
        EXPECT_PIXELS(zelRemapu8_v2, 1, anySize, remapped(rules), maps.x, maps.y, 4 * Maps::width, interpolation, border, 200);
    };
    remap(ZELVI_INTERP_NEAREST, ZELVI_BORDER_CONSTANT, {.nearest = true, .fill = 200});
    remap(ZELVI_INTERP_NEAREST, ZELVI_BORDER_REPLICATE, {.nearest = true});
    remap(ZELVI_INTERP_BILINEAR, ZELVI_BORDER_CONSTANT, {.rounds = true, .margin = 1, .beyond = 200, .fill = 200});
    remap(ZELVI_INTERP_BILINEAR, ZELVI_BORDER_REPLICATE, {.rounds = true, .margin = 1, .beyond = 200});
    const Rules black{.rounds = true, .margin = 1};
    EXPECT_PIXELS(zelRemapu8, 1, anySize, remapped(black), maps.x, maps.y, 4 * Maps::width, zelInterpolationType(7));
    EXPECT_PIXELS(zelRemapRGBA8888BLu8, 4, anySize, remapped(black), maps.x, maps.y, 4 * Maps::width);
    EXPECT_PIXELS(zelRemapRGBA8888NNu8, 4, anySize, remapped({.nearest = true}), maps.x, maps.y, 4 * Maps::width);
}

TEST(GeometryPixels, ChooseTheNearest)
{
    const struct { f32 position; u8 mapped, warped, warpedBySimd; } cases[] = {
        {-0.6f, 9, 9, 9}, {-0.5f, 9, 1, 9}, {-0.4f, 1, 1, 1}, {0.49999997f, 1, 1, 1}, {0.5f, 2, 2, 2}, {2.4999998f, 3, 3, 3},
        {2.5f, 4, 4, 4}, {3.4f, 4, 4, 4}, {3.5f, 9, 9, 9}, {1e30f, 9, 9, 9}, {std::nanf(""), 9, 9, 9}};
    const u8 row[] = {1, 2, 3, 4};
    for (const auto& [position, mapped, warped, warpedBySimd] : cases) {
        const f32 zero = 0, shift[9] = {1, 0, position, 0, 1, 0, 0, 0, 1};
        u8 pixel;
        zelRemapu8_v2C(row, 4, 1, 4, &pixel, 1, 1, 1, &position, &zero, 4, ZELVI_INTERP_NEAREST, ZELVI_BORDER_CONSTANT, 9);
        EXPECT_EQ(pixel, mapped) << position;
        for (const auto& [warp, expected] :
             {std::pair(&zelWarpPerspectiveu8_v4C, warped), std::pair(&zelWarpPerspectiveu8_v4V, warpedBySimd)}) {
            warp(row, 4, 1, 4, &pixel, 1, 1, 1, shift, ZELVI_INTERP_NEAREST, ZELVI_BORDER_CONSTANT, 9);
            EXPECT_EQ(pixel, expected) << position;
        }
    }
}

TEST(GeometryPixels, RefuseUnknownInterpolations)
{
    u8 pixel = 5, result = 7;
    EXPECT_EQ(zelWarpPerspectiveu8_v3C(&pixel, 1, 1, 1, &result, 1, 1, 1, matrix, zelInterpolationType(3)),
              ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(zelRemapu8C(&pixel, 1, 1, 1, &result, 1, 1, 1, maps.x, maps.y, 4, ZELVI_INTERP_AREA),
              ZELVI_ERROR_UNSUPPORTED_MODE);
    EXPECT_EQ(result, 7);
}
