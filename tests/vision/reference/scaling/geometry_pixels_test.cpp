// Functions that give images another size or shape, from and to many sizes: each pixel against a plain formula, and nothing
// written beside them.
#include "tests/support/versions.h"
#include "vision/reference/scaling/halving.h"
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
          stride(u32(size.width * channels * elementSize + gap)), bytes(2 * guard + stride * size.height - gap, 0xEE)
    {
    }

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

/// What a pixel of a result of size `to` has to be, up to a tolerance.
struct Formula {
    template <class F> Formula(F pixel, f64 tolerance = 0) : pixel(pixel), tolerance(tolerance) {}

    std::function<f64(const Image& src, Size to, std::size_t x, std::size_t y, std::size_t channel)> pixel;
    f64 tolerance;
};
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
                    const f64 expected = formula.pixel(src, to, x, y, channel), result = dst.at(x, y, channel);
                    if (!(std::abs(result - expected) <= formula.tolerance) && ++wrong == 1)
                        ADD_FAILURE() << name << ", " << from.width << " x " << from.height << " to " << to.width << " x "
                                      << to.height << ": pixel " << x << ", " << y << " is " << result << ", not " << expected;
                    std::fill_n(dst.element(x, y, channel), elementSize, 0xEE);
                });
                EXPECT_EQ(dst.bytes, std::vector<u8>(dst.bytes.size(), 0xEE))
                    << name << " writes beside " << to.width << " x " << to.height;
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
template <class R, class... Options>
Call callOf(R (*function)(const u8*, u32, u32, u32, const f32*, u8*, u32, u32, u32, u32*, Options...), const f32* matrix,
            std::type_identity_t<Options>... options)
{
    return [=](const Image& src, const Image& dst) {
        function(src.as<u8>(), u32(src.size.width), u32(src.size.height), src.stride, matrix, dst.as<u8>(), u32(dst.size.width),
                 u32(dst.size.height), dst.stride, nullptr, options...);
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
    hereAndOnDsp([&](auto* version) { expectPixels(name, channels, sizeof(T), results, callOf(version, options...), formula); },
                 function);
}

/// Expects both versions of a function to follow a formula: EXPECT_PIXELS(name, channels, results, formula, options...), with
/// the last arguments of the function.
#define EXPECT_PIXELS(function, ...)                                                             \
    do {                                                                                         \
        expectPixelsOf(#function "C", function##C, __VA_ARGS__);                                 \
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
            sum += weights[i] * weights[j] * src.at(u, v);
            total += weights[i] * weights[j];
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
    const auto halfOfEnough = [](Size from) { // the others are left alone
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

// ---- Other sizes -----------------------------------------------------------------------------

/// The part of pixel `place` that lies in pixel `i` of a result whose pixels are `scale` wide.
static f64 covered(std::size_t place, std::size_t i, f64 scale)
{
    return std::max(0.0, std::min(f64(place + 1), f64(i + 1) * scale) - std::max(f64(place), f64(i) * scale));
}

static f64 meanOfArea(const Image& src, Size to, std::size_t x, std::size_t y, std::size_t)
{
    const f64 scaleX = f64(src.size.width) / f64(to.width), scaleY = f64(src.size.height) / f64(to.height);
    f64 sum = 0;
    for (std::size_t j = std::size_t(f64(y) * scaleY); j < src.size.height && f64(j) < f64(y + 1) * scaleY; ++j)
        for (std::size_t i = std::size_t(f64(x) * scaleX); i < src.size.width && f64(i) < f64(x + 1) * scaleX; ++i)
            sum += covered(i, x, scaleX) * covered(j, y, scaleY) * src.at(i, j);
    return sum / scaleX / scaleY;
}

/// Positions grow by addition.
static f64 nearest(const Image& src, Size to, std::size_t x, std::size_t y, std::size_t)
{
    const auto pick = [](std::size_t i, std::size_t size, std::size_t newSize) {
        const f32 step = f32(size) / f32(newSize);
        f32 position = step / 2;
        while (i--) position += step;
        return std::size_t(position);
    };
    return src.at(pick(x, src.size.width, to.width), pick(y, src.size.height, to.height));
}

/// The nearest pixel of the image.
static f64 inside(const Image& src, f64 x, f64 y, std::size_t channel)
{
    const f64 column = std::clamp(x, 0.0, f64(src.size.width - 1)), row = std::clamp(y, 0.0, f64(src.size.height - 1));
    return src.at(std::size_t(column), std::size_t(row), channel);
}

/// Where the middle of a pixel of the result lies.
static f64 middle(std::size_t i, std::size_t size, std::size_t newSize)
{
    return (f64(i) + 0.5) * f64(size) / f64(newSize) - 0.5;
}

/// Beyond the image lies `beyond`, or the nearest pixel when that is negative.
static f64 blendAt(const Image& src, f64 u, f64 v, f64 beyond)
{
    f64 sum = 0;
    for (const f64 j : {std::floor(v), std::floor(v) + 1})
        for (const f64 i : {std::floor(u), std::floor(u) + 1}) {
            const bool outside = i < 0 || j < 0 || i >= f64(src.size.width) || j >= f64(src.size.height);
            sum += (1 - std::abs(i - u)) * (1 - std::abs(j - v)) * (outside && beyond >= 0 ? beyond : inside(src, i, j, 0));
        }
    return sum;
}

static f64 blend(const Image& src, Size to, std::size_t x, std::size_t y, f64 beyond)
{
    return blendAt(src, middle(x, src.size.width, to.width), middle(y, src.size.height, to.height), beyond);
}

/// A cubic filter, down and then across. Positions count 32nds of pixels, steps are a little too short.
static Formula smoothed()
{
    const auto filter = [](f64 position, auto at) {
        position = std::floor(position * 32 + 0.5) / 32;
        f64 sum = 0;
        for (f64 i = std::floor(position) - 1; i < position + 2; ++i) {
            const f64 t = std::abs(i - position);
            sum += (t < 1 ? (1.5 * t - 2.5) * t * t + 1 : ((-0.5 * t + 2.5) * t - 4) * t + 2) * at(i);
        }
        return std::clamp(sum, 0.0, 255.0);
    };
    const auto step = [](std::size_t size, std::size_t newSize) { return f64((size << 17) / newSize) / (1 << 17); };
    return {[=](const Image& src, Size to, std::size_t x, std::size_t y, std::size_t channel) {
                const f64 u = (f64(x) + 0.5) * step(src.size.width, to.width) - 0.5;
                const f64 v = (f64(y) + 0.5) * step(src.size.height, to.height) - 0.5;
                return filter(
                    u, [&](f64 column) { return filter(v, [&](f64 row) { return inside(src, column, row, channel); }); });
            },
            3};
}

/// Halves are means; everything else loses its fraction.
static Formula bilinear(f64 beyond)
{
    return {[=](const Image& src, Size to, std::size_t x, std::size_t y, std::size_t) {
                if (src.size.width == 2 * to.width && src.size.height == 2 * to.height) return meanOfArea(src, to, x, y, 0);
                return blend(src, to, x, y, beyond) - 0.5;
            },
            0.55};
}

/// The mean of the pixels that fall upon one, without its fraction.
static f64 meanOfBlock(const Image& src, Size to, std::size_t x, std::size_t y, std::size_t channel)
{
    std::size_t sum = 0, count = 0;
    for (std::size_t j = 0; j < src.size.height; ++j)
        for (std::size_t i = 0; j * to.height / src.size.height == y && i < src.size.width; ++i)
            if (i * to.width / src.size.width == x) {
                sum += std::size_t(src.at(i, j, channel));
                ++count;
            }
    return f64(sum / count);
}

static std::vector<Size> smaller(Size from)
{
    std::vector<Size> sizes = anySize(from);
    std::erase_if(sizes, [=](Size to) { return to.width > from.width || to.height > from.height; });
    return sizes;
}

/// One pixel for each whole block of `size` x `size`, in any number of pixels for each.
template <std::size_t size, std::size_t pixels = 1> std::vector<Size> blocks(Size from)
{
    const Size to{from.width / size * pixels, from.height / size * pixels};
    return to.width && to.height ? std::vector<Size>{to} : std::vector<Size>();
}

TEST(GeometryPixels, HaveAnySize)
{
    EXPECT_PIXELS(zelScaleu8, 1, anySize, nearest, ZELVI_INTERP_NEAREST);
    EXPECT_PIXELS(zelScaleu8, 1, anySize, bilinear(0), ZELVI_INTERP_BILINEAR);
    EXPECT_PIXELS(zelScaleu8, 1, anySize, (Formula{meanOfArea, 1}), ZELVI_INTERP_AREA);
    EXPECT_PIXELS(zelScaleu8_v2, 1, anySize, bilinear(99), ZELVI_INTERP_BILINEAR, ZELVI_BORDER_CONSTANT, 99);
    EXPECT_PIXELS(zelScaleu8_v2, 1, anySize, bilinear(-1), ZELVI_INTERP_BILINEAR, ZELVI_BORDER_REPLICATE, 99);
    const auto nearlyBilinear = [](const Image& src, Size to, auto x, auto y, auto) { return blend(src, to, x, y, -1); };
    EXPECT_PIXELS(zelScaleDownBLu8, 1, anySize, (Formula{nearlyBilinear, 0.7}));
    EXPECT_PIXELS(zelScaleUpPolyu8, 1, anySize, smoothed());
    EXPECT_PIXELS(zelScaleUpPolyInterleaveu8, 2, anySize, smoothed());
    expectPixelsOf("zelScaleDownMNu8", zelScaleDownMNu8C, 1, smaller, meanOfBlock);
    expectPixelsOf("zelScaleDownMNInterleaveu8", zelScaleDownMNInterleaveu8C, 2, smaller,
                   {[](const Image& src, Size to, auto... place) { return meanOfBlock(src, to, place...) + 1; }, 1});
}

/// Blocks of the given size, or of the largest that fit. Fractions get lost.
template <std::size_t size = 0> f64 meanOfWholeBlock(const Image& src, Size to, std::size_t x, std::size_t y, std::size_t)
{
    const std::size_t width = size ? size : src.size.width / to.width, height = size ? size : src.size.height / to.height;
    f64 sum = 0;
    for (std::size_t j = 0; j < height; ++j)
        for (std::size_t i = 0; i < width; ++i) sum += src.at(x * width + i, y * height + j);
    return width && height ? std::floor(sum / f64(width * height)) : 0;
}

static f64 cornerOfBlock(const Image& src, Size, std::size_t x, std::size_t y, std::size_t)
{
    const std::size_t column = x / 2 * 3 + 1, row = y / 2 * 3 + 1, side = column - 1 + x % 2 * 2, end = row - 1 + y % 2 * 2;
    return std::floor((9 * src.at(side, end) + 3 * src.at(column, end) + 3 * src.at(side, row) + src.at(column, row)) / 16);
}

TEST(GeometryPixels, AreMeansOfBlocks)
{
    expectPixelsOf("zelScaleDownBy2u8", zelScaleDownBy2u8C, 1, blocks<2>, meanOfWholeBlock<2>);
    expectPixelsOf("zelScaleDownBy4u8", zelScaleDownBy4u8C, 1, blocks<4>, meanOfWholeBlock<4>);
    EXPECT_PIXELS(zelScaleDown3To2u8, 1, (blocks<3, 2>), cornerOfBlock);
    EXPECT_PIXELS(zelScaleDownu8, 1, anySize, meanOfWholeBlock<>);

    u8 image[25] = {0, 1, 1, 1}, small[4] = {7};
    EXPECT_EQ(zelScaleDownBy2u8V(image, 2, 2, 2, small, 1), 0);
    EXPECT_EQ(small[0], 0);
    EXPECT_EQ(zelScaleDownBy2u8V(image, 5, 4, 5, small, 2), 1);
    EXPECT_EQ(zelScaleDownBy4u8V(image, 4, 5, 4, small, 1), 1);
    EXPECT_EQ(zelScaleDown3To2u8C(image, 2, 5, 2, small, 2), 1);

    const std::vector<u8> white(900 * 900, 255);
    u8 nine[9];
    for (const auto function : {zelScaleDownu8C, zelScaleDownMNu8C}) {
        function(white.data(), 900, 900, 900, nine, 3, 3, 3);
        EXPECT_EQ(std::count(nine, nine + 9, 255), 9);
    }
    for (const u8 value : {128, 255}) { // pairs
        const std::vector<u8> plain(300 * 300 * 2, value);
        for (const u32 size : {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 300}) {
            zelScaleDownMNInterleaveu8C(plain.data(), size, size, 0, small, 1, 1, 0);
            EXPECT_TRUE(small[0] == value && small[1] == value) << size << ": " << int(small[0]) << " for " << int(value);
        }
    }
}

TEST_HERE_AND_ON_DSP(GeometryPixels, StepEvenlyToTheNearest)
{
    const struct {
        u32 from, to;
        s32 status;
    } cases[] = {{640, 480, 0},   {4, 2, 0},      {9, 5, 0},         {1999, 1777, 0},
                 {5001, 3001, 0}, {300, 1000, 0}, {70000, 35000, 0}, {65535, 65534, 1}};
    for (const auto& [from, to, status] : cases) {
        std::vector<u8> row(from), result(to);
        for (u32 i = 0; i < from; ++i) row[i] = u8(i);
        EXPECT_EQ(tested(zelScaleDownNNu8C)(row.data(), from, 1, 0, result.data(), to, 1, 0), status) << from << " to " << to;
        for (u32 i = 0; i < to && !status; ++i) {
            const s32 less = s8(u64{i} * from / to - result[i]);
            ASSERT_TRUE(less == 0 || less == 1) << from << " to " << to << ": " << i;
        }
        EXPECT_TRUE(from != 640 || result[479] == 638 % 256);
    }
}

TEST(GeometryPixels, KeepTheirValuesInPlace)
{
    const u8 two[] = {100, 200}, wanted[] = {93, 120, 180, 207};
    u8 four[4];
    zelScaleUpPolyu8C(two, 2, 1, 0, four, 4, 1, 0);
    EXPECT_TRUE(std::equal(four, four + 4, wanted));

    const std::vector<u8> grey(511 * 2, 200); // sums of the steps pass the last column
    for (u32 interpolation = 0; interpolation < 3; ++interpolation) {
        std::vector<u8> wide(5809 * 3);
        zelScaleu8_v2C(grey.data(), 511, 2, 511, wide.data(), 5809, 3, 5809, zelInterpolationType(interpolation),
                       ZELVI_BORDER_REPLICATE, 0);
        EXPECT_GE(std::count(wide.begin(), wide.end(), 200) + std::count(wide.begin(), wide.end(), 199), 5809 * 3);
    }
}

/// Positions that grow by addition go astray in long rows and columns.
TEST(GeometryPixels, KeepPlainImagesPlain)
{
    const struct {
        u32 from, to;
    } lengths[] = {{4032, 3264}, {3024, 2448}, {3456, 3073},   {7525, 10552},
                   {1000, 999},  {9001, 701},  {40001, 30011}, {20011, 60013}};
    for (const auto scale : {zelScaleu8_v2C, zelScaleu8_v2V})
        for (const auto [from, to] : lengths)
            for (const bool isRow : {true, false}) {
                const Size size = isRow ? Size{from, 3} : Size{3, from}, newSize = isRow ? Size{to, 2} : Size{2, to};
                const auto extremes = [&](u8 value, zelInterpolationType interpolation, zelBorderType border) {
                    const std::vector<u8> plain(size.width * size.height, value);
                    std::vector<u8> result(newSize.width * newSize.height);
                    scale(plain.data(), u32(size.width), u32(size.height), u32(size.width), result.data(), u32(newSize.width),
                          u32(newSize.height), u32(newSize.width), interpolation, border, 0);
                    return std::ranges::minmax(result);
                };
                SCOPED_TRACE(testing::Message() << from << " to " << to << (isRow ? " columns" : " rows"));
                for (const u8 value : {40, 200, 255}) {
                    for (const auto interpolation : {ZELVI_INTERP_BILINEAR, ZELVI_INTERP_AREA}) {
                        const auto [least, most] = extremes(value, interpolation, ZELVI_BORDER_REPLICATE);
                        EXPECT_EQ(least, value) << interpolation;
                        EXPECT_EQ(most, value) << interpolation;
                    }
                    const auto inBlackFrame = extremes(value, ZELVI_INTERP_BILINEAR, ZELVI_BORDER_UNDEFINED);
                    EXPECT_LE(inBlackFrame.max, value);
                    if (to < from) {
                        EXPECT_EQ(inBlackFrame.min, value);
                    }
                }
            }
}

/// Where the white part begins of a thin image, which is white from some column or row on.
static f64 edgeOf(const std::vector<u8>& pixels, std::size_t length, bool isRow)
{
    const std::size_t thickness = pixels.size() / length, middle = thickness / 2;
    for (std::size_t i = 0; i < length; ++i) {
        const u8 value = pixels[isRow ? middle * length + i : i * thickness + middle];
        if (value) return f64(i + 1) - value / 255.0;
    }
    return -1;
}
static std::vector<u8> whiteFrom(std::size_t edge, std::size_t length, bool isRow)
{
    constexpr std::size_t thickness = 6;
    std::vector<u8> pixels(thickness * length);
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = (isRow ? i % length : i / thickness) >= edge ? 255 : 0;
    return pixels;
}

TEST(GeometryPixels, StayInPlaceInLongImages)
{
    const struct {
        u32 from, to;
    } lengths[] = {{30000, 22501}, {20000, 26001}, {20000, 13200}, {60013, 4001}};
    for (const auto scale : {zelScaleu8C, zelScaleu8V})
        for (const auto [from, to] : lengths)
            for (const auto interpolation : {ZELVI_INTERP_NEAREST, ZELVI_INTERP_BILINEAR, ZELVI_INTERP_AREA})
                for (const bool isRow : {true, false}) {
                    const u32 edge = from / 100 * 97;
                    const std::vector<u8> src = whiteFrom(edge, from, isRow);
                    std::vector<u8> dst(std::size_t{6} * to);
                    if (isRow) scale(src.data(), from, 6, from, dst.data(), to, 6, to, interpolation);
                    else scale(src.data(), 6, from, 6, dst.data(), 6, to, 6, interpolation);
                    EXPECT_NEAR(edgeOf(dst, to, isRow), f64(edge) * to / from, 1)
                        << from << " to " << to << (isRow ? " columns, " : " rows, ") << interpolation;
                }
    // As when two photographs are aligned.
    constexpr f32 bend = 5e-8f, across[9] = {1, 0, 0, 0, 1, 0, bend, 0, 1}, down[9] = {1, 0, 0, 0, 1, 0, 0, bend, 1};
    constexpr u32 length = 20000, edge = 19000;
    for (const auto warp : {zelWarpPerspectiveu8C, zelWarpPerspectiveu8V})
        for (const bool isRow : {true, false}) {
            const std::vector<u8> src = whiteFrom(edge, length, isRow);
            std::vector<u8> dst(src.size());
            if (isRow) warp(src.data(), length, 6, dst.data(), length, 6, across);
            else warp(src.data(), 6, length, dst.data(), 6, length, down);
            EXPECT_NEAR(edgeOf(dst, length, isRow), edge / (1 - f64(bend) * edge), 0.1);

            constexpr f32 zoom = 0.9997f, matrix[4] = {zoom, 0, 0, zoom}, middle[2] = {length / 2, 3};
            const f32 centre[2] = {isRow ? middle[0] : middle[1], isRow ? middle[1] : middle[0]};
            const u32 width = isRow ? length : 6, height = isRow ? 6 : length;
            ASSERT_EQ(zelTransformAffineu8_v2C(src.data(), width, height, width, centre, matrix, dst.data(), s32(width),
                                               s32(height), width),
                      ZELVI_SUCCESS);
            EXPECT_NEAR(edgeOf(dst, length, isRow), (f64(edge) - length / 2) / f64(zoom) + length / 2, 0.1);
        }
}

TEST(GeometryPixels, AreMeansOfBlocksOfEverySize)
{
    std::minstd_rand random;
    for (const std::size_t across : {1, 2, 3, 4, 5, 8})
        for (const std::size_t down : {1, 2, 3, 7, 32, 33, 85, 256}) {
            const Size to{37, 2};
            Image src({across * to.width, down * to.height}, 1, 1, 3, 0), dst(to, 1, 1, 0, 0);
            src.forEach([&](std::size_t x, std::size_t y, auto) { // the first row has means just under 255
                src.set(x, y, 0, y < down ? u8(255 - (y == 0 && x % 8 == 0)) : u8(random() >> 8));
            });
            callOf(zelScaleDownu8V)(src, dst);
            dst.forEach([&](std::size_t x, std::size_t y, auto) {
                ASSERT_EQ(dst.at(x, y), meanOfWholeBlock(src, to, x, y, 0)) << across << " x " << down;
            });
        }
}

using GeometryPixelsBySimd = Versions;
TEST_F(GeometryPixelsBySimd, HalveAsBefore)
{
    SAME(zelScaleDownBy2u8, a(2 * w, 2 * h), 2 * w, 2 * h, stride(a), d, stride(d));
    SAME(zelScaleu8, a(2 * w, 2 * h), 2 * w, 2 * h, stride(a), d, w, h, stride(d), pick(0, 1, 2));
    SAME(zelScaleDownBy2Gaussian5x5u8_v2, a(w, 2 * h), w, 2 * h, stride(a), d((w + 1) / 2, h), stride(d));
}

TEST_F(GeometryPixelsBySimd, HaveAnySizeAsBefore)
{
    for (const u32 from : {13, 16, 100, 333, 1000}) {
        SAME(zelScaleu8_v2, a(from, 3), from, 3, stride(a), d, w, h, stride(d), ZELVI_INTERP_BILINEAR, pick(0, 1, 2), 99);
        SAME(zelScaleu8, a(from, 7), from, 7, stride(a), d, w, h, stride(d), pick(ZELVI_INTERP_AREA, ZELVI_INTERP_NEAREST));
        SAME(zelScaleDownNNu8, a(from, 3), from, 3, stride(a), d, w, h, stride(d));
        SAME(zelScaleDownBLu8, a(from, 3), from, 3, stride(a), d, w, h, stride(d));
        SAME(zelScaleUpPolyu8, a(from, 3), from, 3, stride(a), d, w, h, stride(d));
        SAME(zelScaleUpPolyInterleaveu8, a(2 * from, 3), from, 3, stride(a), d(2 * w, h), w, h, stride(d));
    }
}

TEST_F(GeometryPixelsBySimd, WarpAsBefore)
{
    static constexpr f32 matrices[][6] = {{0.93f, -0.31f, -3.3f, 0.29f, 0.95f, -1.7f},
                                          {1, 0, 0, 0, 1, 0},
                                          {0.613f, 0, 0.1f, 0, 1, 35},
                                          {-0.77f, 0.1f, 95.2f, -0.33f, 2.1f, 36.6f},
                                          {0.021f, 9, 50, 0.0173f, 0, 0}};
    for (const f32* const matrix : matrices)
        SAME(zelTransformAffineClippedu8_v3, a(90, 40), 90, 40, stride(a), matrix, d, w, h, stride(d), nullptr, pick(0, 1),
             ZELVI_BORDER_CONSTANT, 99);
    SAME(zel3ChannelTransformAffineClippedBCu8, a(3 * 90, 40), 90, 40, stride(a),
         pick(matrices[0], matrices[1], matrices[2], matrices[3], matrices[4]), d(3 * w, h), w, h, stride(d), nullptr);

    static constexpr s32 turn[] = {60001, -23456, 21987, 70003};
    s32 centre[2];
    const auto moving = [&] { // through the image, and out of it
        centre[0] = s32(w) * 9973;
        centre[1] = s32(h + 4) * 70001;
        return centre;
    };
    SAME(zelTransformAffine8x8u8, a(20, 14), 20, 14, stride(a), moving(), turn, d(8, 8), stride(d));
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
    const zelStatus status = tested(warp)(black.data(), src, srcWidth, srcHeight, srcWidth, srcStride, result.data(), dst,
                                          dstWidth, dstHeight, dstWidth, dstStride, matrix);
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

/// The source position by the first two rows of the matrix.
struct Position {
    Position(std::size_t x, std::size_t y)
        : x(matrix[0] * f32(x) + matrix[1] * f32(y) + matrix[2]), y(matrix[3] * f32(x) + matrix[4] * f32(y) + matrix[5])
    {
    }
    bool isOn(const Image& src, f64 end = 0) const
    {
        return x >= 0 && y >= 0 && x <= f64(src.size.width - 1) - end && y <= f64(src.size.height - 1) - end;
    }
    f64 x, y;
};

static f64 turned(const Image& src, Size, std::size_t x, std::size_t y, std::size_t)
{
    const Position p(x, y);
    return p.isOn(src) ? blendAt(src, p.x, p.y, -1) : 0;
}
static f64 turnedNearest(const Image& src, Size, std::size_t x, std::size_t y, std::size_t)
{
    const Position p(x, y);
    const f64 column = std::floor(p.x + 0.5), row = std::floor(p.y + 0.5);
    const bool isOn = column >= 0 && row >= 0 && column < f64(src.size.width) && row < f64(src.size.height);
    return isOn ? inside(src, column, row, 0) : 99;
}

/// The first pixel of a row's run comes from 4 x 4 pixels and may lie on the last column and row, the others from 3 x 3.
static f64 turnedCubic(const Image& src, Size, std::size_t x, std::size_t y, std::size_t channel)
{
    const Position p(x, y);
    bool first = true;
    for (std::size_t i = 0; i < x; ++i) first &= !Position(i, y).isOn(src);
    if (!p.isOn(src, first ? 0 : 0.001)) return 0;
    const auto weight = [](f64 t) {
        return t < 1 ? t * t * (1.25 * t - 2.25) + 1 : t < 2 ? t * (t * (-0.75 * t + 3.75) - 6) + 3 : 0;
    };
    f64 sum = 0, total = 0;
    for (f64 j = std::floor(p.y) - 1; j <= std::floor(p.y) + 1 + first; ++j)
        for (f64 i = std::floor(p.x) - 1; i <= std::floor(p.x) + 1 + first; ++i) {
            if (i < 0 || j < 0 || i >= f64(src.size.width) || j >= f64(src.size.height)) continue;
            const f64 share = weight(std::abs(i - p.x)) * weight(std::abs(j - p.y));
            sum += share * inside(src, i, j, channel);
            total += share;
        }
    return std::clamp(sum / total, 0.0, 255.0);
}

TEST(GeometryPixels, FollowAffineMatrices)
{
    const Formula bilinear{turned, 0.51};
    EXPECT_PIXELS(zelTransformAffineClippedu8, 1, anySize, bilinear, matrix);
    EXPECT_PIXELS(zelTransformAffineClippedu8_v2, 1, anySize, bilinear, matrix, ZELVI_INTERP_AREA);
    EXPECT_PIXELS(zelTransformAffineClippedu8_v3, 1, anySize, turnedNearest, matrix, ZELVI_INTERP_NEAREST,
                  ZELVI_BORDER_CONSTANT, 99);
    EXPECT_PIXELS(zel3ChannelTransformAffineClippedBCu8, 3, anySize, (Formula{turnedCubic, 0.51}), matrix);
}

TEST(GeometryPixels, ReportTheirRuns)
{
    using Runs = std::vector<u32>;
    const u8 image[27] = {7};
    u8 result[27];
    Runs runs(6);
    const f32 identity[] = {1, 0, 0, 0, 1, 0}, lastOnly[] = {1, 0, -2, 0, 1, 0}, outside[] = {1, 0, 9, 0, 1, 0};
    zelTransformAffineClippedu8C(image, 3, 3, 3, identity, result, 3, 3, 3, runs.data());
    EXPECT_EQ(runs, (Runs{0, 3, 0, 3, 0, 3}));
    zelTransformAffineClippedu8C(image, 3, 3, 3, outside, result, 3, 3, 3, runs.data());
    EXPECT_EQ(runs, (Runs{3, 3, 3, 3, 3, 3}));
    zelTransformAffineClippedu8_v2V(image, 3, 3, 3, lastOnly, result, 3, 3, 3, runs.data(), ZELVI_INTERP_BILINEAR);
    EXPECT_EQ(runs, (Runs{3, 3, 3, 3, 3, 3}));
    EXPECT_EQ(result[2], 7);
    zelTransformAffineClippedu8_v2V(image, 3, 3, 3, lastOnly, result, 3, 3, 3, runs.data(), ZELVI_INTERP_NEAREST);
    EXPECT_EQ(runs, (Runs{2, 3, 2, 3, 2, 3}));
    zel3ChannelTransformAffineClippedBCu8C(image, 3, 3, 9, identity, result, 3, 3, 9, runs.data());
    EXPECT_EQ(runs, (Runs{0, 2, 0, 2, 0, 1}));
}

/// Narrow rows are made together, wide ones in parts.
TEST(GeometryPixels, FillPatchesOfAnyShape)
{
    std::minstd_rand random;
    Image src({300, 120}, 1, 1, 0, 0);
    src.forEach([&](auto... place) { src.set(place..., u8(random() >> 8)); });
    const f32 centre[] = {150.25f, 60.5f}, turn[] = {0.75f, 0.25f, -0.125f, 0.5f}; // all sums are exact
    for (const Size size : {Size{1, 140}, Size{8, 8}, Size{23, 12}, Size{128, 2}, Size{270, 3}}) {
        Image patch(size, 1, 1, 5, 0);
        ASSERT_EQ(zelTransformAffineu8_v2V(src.as<u8>(), 300, 120, 300, centre, turn, patch.as<u8>(), s32(size.width),
                                           s32(size.height), patch.stride),
                  ZELVI_SUCCESS);
        patch.forEach([&](std::size_t column, std::size_t row, auto) {
            const f32 x = f32(column) - f32(size.width) / 2, y = f32(row) - f32(size.height) / 2;
            ASSERT_EQ(patch.at(column, row),
                      sampled(src, centre[0] + x * turn[0] + y * turn[1], centre[1] + x * turn[2] + y * turn[3], 0, {}));
        });
    }
}

TEST_HERE_AND_ON_DSP(GeometryPixels, FillPatches)
{
    u8 image[20 * 20], patch[64] = {};
    for (int i = 0; i < 400; ++i) image[i] = u8(i % 20 * 5 + i / 20 * 7);
    const f32 half[] = {0.5f, 0, 0, 0.5f}, none[] = {std::nanf(""), 10};
    const f32 middle[] = {10.5f, 10}, edge[] = {17, 10}, beyond[] = {17.75f, 10};
    EXPECT_EQ(tested(zelTransformAffineu8_v2C)(image, 20, 20, 20, middle, half, patch, 6, 4, 8), ZELVI_SUCCESS);
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 8; ++x)
            EXPECT_EQ(patch[8 * y + x], x < 6 ? int((10.5f + 0.5f * f32(x - 3)) * 5 + (10 + 0.5f * f32(y - 2)) * 7) : 0);
    EXPECT_EQ(tested(zelTransformAffineu8_v2C)(image, 20, 20, 20, edge, half, patch, 10, 4, 10),
              ZELVI_SUCCESS); // up to column 19
    EXPECT_EQ(tested(zelTransformAffineu8_v2C)(image, 20, 20, 20, beyond, half, patch, 10, 4, 10), ZELVI_ERROR_FAILURE);
    EXPECT_EQ(tested(zelTransformAffineu8_v2C)(image, 20, 20, 20, none, half, patch, 6, 4, 8), ZELVI_ERROR_FAILURE);

    const s32 identity[] = {65536, 0, 0, 65536}, last[] = {16 << 16, 16 << 16}, outside[] = {(16 << 16) + 1, 16 << 16};
    EXPECT_EQ(tested(zelTransformAffine8x8u8C)(image, 20, 20, 20, last, identity, patch, 8), ZELVI_SUCCESS);
    for (int i = 0; i < 64; ++i) EXPECT_EQ(patch[i], image[(12 + i / 8) * 20 + 12 + i % 8]);
    EXPECT_EQ(tested(zelTransformAffine8x8u8C)(image, 20, 20, 20, outside, identity, patch, 8), ZELVI_ERROR_FAILURE);
    const s32 wrapping[] = {613566757, -613566757, 0, 0}; // 7 times this is little more than 2^32
    EXPECT_EQ(tested(zelTransformAffine8x8u8C)(image, 20, 20, 20, last, wrapping, patch, 8), ZELVI_ERROR_FAILURE);
}

/// Maps for results of any size. They begin with positions at the edges of pixels.
struct Maps {
    static constexpr u32 width = 301, height = 9;
    Maps()
    {
        std::minstd_rand random;
        for (std::size_t i = 0; i < width * height; ++i) {
            x[i] = f32(random() % (i % 2 ? 128 : 4992)) / 16 - 3; // of little or all
            y[i] = f32(random() % 240) / 16 - 3;
        }
        const f32 edges[] = {-0.4f, -0.5f, 0.5f, 2.5f, 2, -1, 39.5f, 39.4f};
        std::copy(std::begin(edges), std::end(edges), x);
        std::fill_n(y, std::size(edges), 0.25f);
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

/// The result may lie on its source, or on a part of it.
TEST(GeometryPixels, AreSampledFromACopyInPlace)
{
    constexpr u32 width = 60, height = 40, stride = 64;
    std::vector<f32> x(width * height), y = x;
    for (u32 i = 0; i < width * height; ++i) {
        x[i] = f32(i % width) * 0.9f + 2.3f;
        y[i] = f32(i / width) * 0.9f + 1.6f;
    }
    const f32 bend[] = {0.9f, 0.05f, 2.3f, -0.04f, 0.9f, 1.6f, 1e-4f, 0, 1};
    const auto remap = [&](const u8* src, u8* dst) {
        return zelRemapu8_v2V(src, width, height, stride, dst, width, height, stride, x.data(), y.data(), 4 * width,
                              ZELVI_INTERP_BILINEAR, ZELVI_BORDER_CONSTANT, 50);
    };
    const auto warp = [&](auto function) {
        return [&, function](const u8* src, u8* dst) {
            return function(src, width, height, stride, dst, width, height, stride, bend, ZELVI_INTERP_BILINEAR,
                            ZELVI_BORDER_CONSTANT, 50);
        };
    };
    const auto check = [&](auto make) {
        std::minstd_rand random;
        std::vector<u8> picture(stride * (height + 9));
        for (u8& pixel : picture) pixel = u8(random());
        for (const u32 from : {0u, 5 * stride, 9 * stride})
            for (const u32 to : {0u, 5 * stride, 9 * stride}) {
                std::vector<u8> apart = picture, inPlace = picture;
                EXPECT_EQ(make(&picture[from], &apart[to]), ZELVI_SUCCESS);
                EXPECT_EQ(make(&inPlace[from], &inPlace[to]), ZELVI_SUCCESS);
                EXPECT_EQ(inPlace, apart) << from << " to " << to;
            }
    };
    check(remap);
    check(warp(zelWarpPerspectiveu8_v4C));
    check(warp(zelWarpPerspectiveu8_v4V));
}

TEST(GeometryPixels, RemapFourChannelsAlikeInBothVersions)
{
    constexpr u32 srcWidth = 20, srcHeight = 10, height = 3;
    std::minstd_rand random;
    std::vector<u8> src(4 * srcWidth * srcHeight);
    for (u8& byte : src) byte = u8(random());
    for (const u32 width : {3, 4, 7, 130, 301}) {
        std::vector<f32> x(width * height), y = x;
        for (f32& place : x) place = f32(random() % 2400) / 100 - 2;
        for (f32& place : y) place = f32(random() % 1400) / 100 - 2;
        const auto resultOf = [&](auto remap) {
            std::vector<u8> dst(4 * width * height, 77);
            remap(src.data(), srcWidth, srcHeight, 4 * srcWidth, dst.data(), width, height, 4 * width, x.data(), y.data(),
                  4 * width);
            return dst;
        };
        EXPECT_EQ(resultOf(zelRemapRGBA8888BLu8V), resultOf(zelRemapRGBA8888BLu8C)) << width;
    }
}

TEST(GeometryPixels, ChooseTheNearest)
{
    const struct {
        f32 position;
        u8 mapped, warped, warpedBySimd;
    } cases[] = {{-0.6f, 9, 9, 9}, {-0.5f, 9, 1, 9},      {-0.4f, 1, 1, 1},        {0.49999997f, 1, 1, 1},
                 {0.5f, 2, 2, 2},  {2.4999998f, 3, 3, 3}, {2.5f, 4, 4, 4},         {3.4f, 4, 4, 4},
                 {3.5f, 9, 9, 9},  {1e30f, 9, 9, 9},      {std::nanf(""), 9, 9, 9}};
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
