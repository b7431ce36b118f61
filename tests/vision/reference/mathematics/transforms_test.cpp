// Fourier, cosine and wavelet transforms of images.
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/reference/filters/fft_convolution.h"
#include "vision/reference/mathematics/dct.h"
#include "vision/reference/mathematics/fft_steps.h"
#include "vision/reference/mathematics/wavelet_rows.h"
#include <cmath>
#include <complex>
#include <cstring>
#include <gtest/gtest.h>
#include <numeric>
#include <random>
#include <string_view>
#include <zel/zel.h>

static std::minstd_rand source;

/// Rows with a gap, and a guard at both ends.
template <class T> struct Plane2d {
    Plane2d(u32 width, u32 height, u32 gap = 0)
        : width(width), height(height), gap(gap), elements(2 * guard + std::size_t(width + gap) * height, untouched)
    {
    }
    T* data() { return elements.data() + guard; }
    const T* data() const { return elements.data() + guard; }
    u32 stride() const { return u32((width + gap) * sizeof(T)); }
    T& at(u32 x, u32 y) { return data()[std::size_t(y) * (width + gap) + x]; }
    const T& at(u32 x, u32 y) const { return const_cast<Plane2d*>(this)->at(x, y); }
    void fill(s32 from, s32 to)
    {
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) at(x, y) = T(from + s32(source() % u32(to - from + 1)));
    }
    /// That nothing beside the pixels has changed.
    bool isClean() const
    {
        Plane2d plain = *this;
        for (u32 y = 0; y < height; ++y) std::fill_n(&plain.at(0, y), width, T(untouched));
        return plain.elements == std::vector<T>(elements.size(), untouched);
    }
    bool operator==(const Plane2d&) const = default;

    static constexpr std::size_t guard = 32;
    static constexpr T untouched = 77;
    u32 width, height, gap;
    std::vector<T> elements;
};

constexpr struct {
    u32 width, height;
} oddSizes[] = {{0, 3}, {3, 0}, {1, 1}, {2, 3}, {9, 7}, {33, 17}, {2120, 5}, {1, 9}};

// ---- Fourier ---------------------------------------------------------------------------------

TEST_HERE_AND_ON_DSP(Transforms, FindFrequencies)
{
    const u8 row[] = {1, 2, 3, 4, 5, 6, 7, 8};
    const std::vector<f32> expected{36, 0, -4, 10, -4, 4, -4, 2, -4, 0, -4, -2, -4, -4, -4, -10};
    for (const auto& [forward, inverse] :
         {std::pair(tested(zelFFTu8C), tested(zelIFFTf32C)), {tested(zelFFTu8V), tested(zelIFFTf32V)}}) {
        std::vector<f32> spectrum(16);
        EXPECT_EQ(forward(row, 8, 1, 8, spectrum.data(), 64), ZELVI_SUCCESS);
        EXPECT_EQ(spectrum, expected);
        u8 back[8];
        EXPECT_EQ(inverse(spectrum.data(), 16, 1, 64, back, 8), ZELVI_SUCCESS);
        EXPECT_TRUE(std::equal(row, row + 8, back));
        if (isOnDsp) continue; // the sizes below are not those of the memory
        for (const u32 width : {0u, 1u, 2u, 6u, 8192u, ~0u})
            EXPECT_EQ(forward(row, width, 1, 8, spectrum.data(), 64), ZELVI_ERROR_BAD_PARAMETER);
        EXPECT_EQ(forward(row, 4, 3, 8, spectrum.data(), 64), ZELVI_ERROR_BAD_PARAMETER);
        for (const u32 height : {0, 2, 3})
            EXPECT_EQ(inverse(spectrum.data(), 8, height, 64, back, 4), ZELVI_ERROR_BAD_PARAMETER);
        EXPECT_EQ(spectrum, expected);
    }
}

/// To frequencies and back, in both versions.
template <class T> static void expectTheSameImage(auto portableForward, auto forward, auto portableInverse, auto inverse)
{
    constexpr struct {
        u32 width, height;
    } sizes[] = {{4, 1}, {64, 1}, {4, 4}, {32, 8}, {8, 64}, {2, 16}, {512, 256}};
    for (const auto& [width, height] : sizes) {
        SCOPED_TRACE(testing::Message() << width << " x " << height);
        Plane2d<T> image(width, height, 3), again = image, portableAgain = image;
        Plane2d<f32> spectrum(2 * width, height, 6), portable = spectrum;
        image.fill(sizeof(T) == 1 ? 0 : -32768, sizeof(T) == 1 ? 255 : 32767);
        if (width < 4) { // transposed it would do
            EXPECT_EQ(forward(image.data(), width, height, image.stride(), spectrum.data(), spectrum.stride()), 3);
            continue;
        }
        EXPECT_EQ(forward(image.data(), width, height, image.stride(), spectrum.data(), spectrum.stride()), 0);
        EXPECT_EQ(portableForward(image.data(), width, height, image.stride(), portable.data(), portable.stride()), 0);
        EXPECT_EQ(spectrum, portable);
        EXPECT_TRUE(spectrum.isClean());
        EXPECT_EQ(inverse(spectrum.data(), 2 * width, height, spectrum.stride(), again.data(), again.stride()), 0);
        EXPECT_EQ(portableInverse(spectrum.data(), 2 * width, height, spectrum.stride(), portableAgain.data(), again.stride()),
                  0);
        EXPECT_EQ(again, portableAgain);
        EXPECT_TRUE(again.isClean());
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) ASSERT_NEAR(again.at(x, y), image.at(x, y), sizeof(T) == 1 ? 0 : 16);
    }
}
TEST(Transforms, ReturnFromFrequencies)
{
    expectTheSameImage<u8>(zelFFTu8C, zelFFTu8V, zelIFFTf32C, zelIFFTf32V);
    expectTheSameImage<s16>(zelFFTs16C, zelFFTs16V, zelIFFTf32s16C, zelIFFTf32s16V);
}

/// Pictures that are too bright, and too dark, for bytes.
TEST(Transforms, ReturnToWhiteAndBlack)
{
    constexpr u32 width = 64, height = 32;
    Plane2d<u8> image(width, height, 0), back = image;
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) image.at(x, y) = u8(100 + x * 2 + (y / 8 % 2 ? 20 : 0));
    Plane2d<f32> spectrum(2 * width, height, 0);
    zelFFTu8C(image.data(), width, height, image.stride(), spectrum.data(), spectrum.stride());
    for (const auto inverse : {zelIFFTf32C, zelIFFTf32V})
        for (const f32 factor : {1.5f, 2.0f, 8.0f, 5000.0f, -3.0f}) {
            Plane2d<f32> changed = spectrum;
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < 2 * width; ++x) changed.at(x, y) *= factor;
            EXPECT_EQ(inverse(changed.data(), 2 * width, height, changed.stride(), back.data(), back.stride()), ZELVI_SUCCESS);
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x)
                    ASSERT_NEAR(back.at(x, y), std::clamp(factor * f32(image.at(x, y)), 0.f, 255.f), 1) << factor;
        }
}

/// As sharpening leaves them.
TEST(Transforms, ReturnWithSinglePixelsOutOfRange)
{
    constexpr u32 width = 128, height = 64, spots[][2] = {{5, 0}, {77, 13}, {78, 13}, {127, 63}};
    Plane2d<u8> image(width, height), light(width, height), back(width, height), portable(width, height);
    image.fill(30, 220);
    light.fill(0, 0);
    for (const auto& [x, y] : spots) light.at(x, y) = 200;
    Plane2d<f32> spectrum(2 * width, height), more(2 * width, height), sum(2 * width, height);
    zelFFTu8C(image.data(), width, height, image.stride(), spectrum.data(), spectrum.stride());
    zelFFTu8C(light.data(), width, height, light.stride(), more.data(), more.stride());
    for (const f32 factor : {0.5f, 1.25f, 3.5f, 30.0f, -1.25f, -10.0f}) {
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < 2 * width; ++x) sum.at(x, y) = spectrum.at(x, y) + factor * more.at(x, y);
        EXPECT_EQ(zelIFFTf32C(sum.data(), 2 * width, height, sum.stride(), portable.data(), portable.stride()), ZELVI_SUCCESS);
        EXPECT_EQ(zelIFFTf32V(sum.data(), 2 * width, height, sum.stride(), back.data(), back.stride()), ZELVI_SUCCESS);
        EXPECT_EQ(back, portable) << factor;
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                ASSERT_NEAR(back.at(x, y), std::clamp(f32(image.at(x, y)) + factor * f32(light.at(x, y)), 0.f, 255.f), 1)
                    << factor << ": " << x << ' ' << y;
    }
}

/// Blocks of a picture, twice as bright. In one of some hundreds, numbers reach the end of 32 bits only while they are turned.
TEST(Transforms, ReturnWithBrightBlocks)
{
    constexpr u32 width = 4, height = 8;
    Plane2d<u8> image(width, height), back(width, height);
    Plane2d<f32> spectrum(2 * width, height);
    for (int block = 0; block < 3000; ++block) {
        image.fill(0, 255);
        zelFFTu8C(image.data(), width, height, image.stride(), spectrum.data(), spectrum.stride());
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < 2 * width; ++x) spectrum.at(x, y) *= 2;
        zelIFFTf32C(spectrum.data(), 2 * width, height, spectrum.stride(), back.data(), back.stride());
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) ASSERT_NEAR(back.at(x, y), std::min(2 * image.at(x, y), 255), 2) << block;
    }
}

/// Patterns of two levels far apart. On the way to them numbers reach the end of 32 bits, but in most of these no result does.
TEST(Transforms, ReturnWithDistantLevels)
{
    const struct {
        f32 low, high;
        u32 width; // of the pattern, which is repeated
        std::string_view pattern;
    } cases[] = {
        {137, 560, 4, "..#."}, {-487, 143, 4, "...#.#####.##.#."}, {-500, 259, 1, "####.#.#....#.#."}, {-600, 900, 2, ".##."}};
    for (const auto& [low, high, patternWidth, pattern] : cases)
        for (const auto& [width, height] : {std::pair(4u, 16u), {256u, 128u}}) {
            SCOPED_TRACE(testing::Message() << low << " to " << high << ", " << width << " x " << height);
            const auto isHigh = [&](u32 x, u32 y) {
                return pattern[(y * patternWidth + x % patternWidth) % pattern.size()] == '#';
            };
            Plane2d<u8> image(width, height), back(width, height), portable(width, height);
            Plane2d<f32> spectrum(2 * width, height);
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x) image.at(x, y) = isHigh(x, y) ? 255 : 0;
            zelFFTu8C(image.data(), width, height, image.stride(), spectrum.data(), spectrum.stride());
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < 2 * width; ++x) spectrum.at(x, y) *= (high - low) / 255;
            spectrum.at(0, 0) += low * f32(width * height);
            zelIFFTf32C(spectrum.data(), 2 * width, height, spectrum.stride(), portable.data(), portable.stride());
            zelIFFTf32V(spectrum.data(), 2 * width, height, spectrum.stride(), back.data(), back.stride());
            EXPECT_EQ(back, portable);
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x)
                    ASSERT_NEAR(back.at(x, y), std::clamp(isHigh(x, y) ? high : low, 0.f, 255.f), 1) << x << ", " << y;
        }
}

TEST(Transforms, FindFrequenciesStepByStep)
{
    using Number = std::complex<f64>;
    for (const s32 n : {2, 4, 8, 32, 128, 4096}) {
        std::vector<zelCplx32> in(8 * n), out = in, column(n), transformed(n);
        for (zelCplx32& x : in) x = {{s32(source()) >> 12}, {s32(source()) >> 12}};
        for (s32 i = 0; i < n; ++i) column[i] = in[8 * i + 3];
        fft32x16(column.data(), n, transformed.data());
        fft32x16Col4V(in.data(), 8, n, out.data(), 16);
        for (s32 k = 0; k < n; k += n / 2 - (n > 2)) {
            Number expected = 0;
            for (s32 i = 0; i < n; ++i)
                expected += Number(column[i].re.value, column[i].im.value) * std::polar(1., -2 * M_PI * (s64{i} * k % n) / n);
            EXPECT_LT(std::abs(expected - Number(transformed[k].re.value, transformed[k].im.value)), 200 * std::sqrt(n)) << k;
            EXPECT_EQ(out[8 * k + 3].re.value, transformed[k].re.value);
        }
    }
    zelCplx32 impulse[8] = {{{1 << 20}, {0}}}, spectrum[8];
    fft32x16V(impulse, 8, spectrum);
    for (u32 k = 0; k < 8; ++k) EXPECT_EQ(spectrum[k].re.value, k % 4 == 2 ? 1048544 : 1048576);
    for (const s32 refused : {7, -8, 8192}) fft32x16(impulse, refused, spectrum);

    zelCplx32 pair[2] = {{{5}, {3}}};
    lastButterfly(pair, 2);
    EXPECT_EQ(std::tuple(pair[0].re.value, pair[0].im.value, pair[1].re.value), std::tuple(8, 0, 2));
    EXPECT_EQ(bitrev(0b0011, 4), 0b1100);
    EXPECT_EQ(fix2float(-12, 3), -1.5f);
    EXPECT_EQ(satu8(300) + sats16(-40000), 255 - 32768);
}

TEST(Transforms, TreatColumnsLikeSingleSequences)
{
    constexpr u32 pitch = 9; // the last column stays
    using Numbers = std::vector<zelCplx32>;
    for (const s32 n : {4, 8, 64, 512})
        for (const int shift : {0, 12}) { // with and without saturation
            Numbers in(pitch * n);
            for (zelCplx32& x : in) x = {{s32(source()) >> shift}, {s32(source()) >> shift}};
            Numbers transformed = in, merged = in, expectedTransformed = in, expectedMerged = in;
            fft32x16Col8V(in.data(), pitch, n, transformed.data(), 2 * pitch);
            ifftFirstButterflyCol8V(merged.data(), pitch, n);
            for (u32 x = 0; x < 8; ++x) {
                Numbers column(n), spectrum(n);
                for (s32 i = 0; i < n; ++i) column[i] = in[i * pitch + x];
                fft32x16(column.data(), n, spectrum.data());
                ifftFirstButterfly(column.data(), n);
                for (s32 i = 0; i < n; ++i) expectedTransformed[i * pitch + x] = spectrum[i];
                for (s32 i = 0; i < n; ++i) expectedMerged[i * pitch + x] = column[i];
            }
            const std::size_t bytes = in.size() * sizeof(zelCplx32);
            EXPECT_EQ(std::memcmp(transformed.data(), expectedTransformed.data(), bytes), 0) << n;
            EXPECT_EQ(std::memcmp(merged.data(), expectedMerged.data(), bytes), 0) << n;
        }
}

enum class Values { small, saturating, extreme };
static zel::One randomPart(Values values)
{
    constexpr s32 extremes[] = {INT32_MIN, INT32_MIN + 1, -1, 0, 1, INT32_MAX};
    if (values == Values::extreme) return {extremes[source() % std::size(extremes)]};
    const s32 any = s32(source() * 3); // the source has only 31 bits
    return {values == Values::small ? any >> 13 : any};
}

TEST(Transforms, TreatSingleSequencesAlikeInBothVersions)
{
    using Numbers = std::vector<zelCplx32>;
    using Step = void(zelCplx32*, s32);
    constexpr s32 guard = 8;
    const struct {
        const char* name;
        Step *portable, *simd;
    } steps[] = {{"split", lastButterfly, lastButterflyV},
                 {"merge", ifftFirstButterfly, ifftFirstButterflyV},
                 {"in place", [](zelCplx32* x, s32 n) { fft32x16(x, n, x); }, [](zelCplx32* x, s32 n) { fft32x16V(x, n, x); }},
                 {"apart", [](zelCplx32* x, s32 n) { fft32x16(x, n, x + std::abs(n)); },
                  [](zelCplx32* x, s32 n) { fft32x16V(x, n, x + std::abs(n)); }}};
    for (const s32 n : {2, 4, 8, 16, 32, 64, 128, 256, 512, 1024, 2048, 4096, /* refused: */ -16, 0, 1, 48, 8192})
        for (const Values values : {Values::small, Values::saturating, Values::extreme}) {
            Numbers in(2 * (std::abs(n) + guard));
            for (zelCplx32& x : in) x = {randomPart(values), randomPart(values)};
            for (const auto& [name, portable, simd] : steps) {
                Numbers expected = in, result = in;
                portable(expected.data() + guard, n);
                simd(result.data() + guard, n);
                EXPECT_EQ(std::memcmp(result.data(), expected.data(), in.size() * sizeof(zelCplx32)), 0) << name << ' ' << n;
            }
        }
}

// ---- Cosines ---------------------------------------------------------------------------------

TEST_HERE_AND_ON_DSP(Transforms, FindCosinesOfBlocks)
{
    for (const bool simd : {false, true}) {
        const auto forward = tested(simd ? zelDCTu8V : zelDCTu8C);
        const auto inverse = tested(simd ? zelIDCTs16V : zelIDCTs16C);
        Plane2d<u8> image(24, 16, 5), again = image;
        Plane2d<s16> frequencies(24, 16, 3);
        for (u32 y = 0; y < 16; ++y)
            for (u32 x = 0; x < 24; ++x) image.at(x, y) = u8(128 + 100 * std::sin(x * 0.4) * std::cos(y * 0.3 + x * 0.1));
        forward(image.data(), 20, 12, image.stride(), frequencies.data(), frequencies.stride()); // rounded up
        EXPECT_TRUE(frequencies.isClean());
        for (u32 v = 0; v < 8; ++v)
            for (u32 u = 0; u < 8; ++u) {
                f64 sum = 0;
                for (u32 y = 0; y < 8; ++y)
                    for (u32 x = 0; x < 8; ++x)
                        sum += (image.at(x + 16, y + 8) - 128) * std::cos((2 * x + 1) * u * M_PI / 16) *
                               std::cos((2 * y + 1) * v * M_PI / 16);
                EXPECT_NEAR(frequencies.at(u + 16, v + 8), sum / 4 * (u ? 1 : M_SQRT1_2) * (v ? 1 : M_SQRT1_2), 1.6);
            }
        inverse(frequencies.data(), 24, 16, frequencies.stride(), again.data(), again.stride());
        EXPECT_TRUE(again.isClean());
        for (u32 y = 0; y < 16; ++y)
            for (u32 x = 0; x < 24; ++x) EXPECT_NEAR(again.at(x, y), image.at(x, y), simd ? 5 : 1);

        const Plane2d<s16> before = frequencies;
        forward(image.data(), 20, 12, 0, frequencies.data(), 40);
        inverse(before.data(), 20, 16, 0, again.data(), 0);
        inverse(before.data(), 24, 12, 0, again.data(), 0);
        EXPECT_EQ(frequencies, before);
    }
}

TEST(Transforms, FindCosinesOfPlainBlocks)
{
    const struct {
        u8 level;
        s16 portable, simd;
    } cases[] = {{0, -1024, -1024}, {128, 0, -1}, {255, 1016, 1015}};
    for (const auto& [level, portable, simd] : cases) {
        u8 pixels[64], again[64];
        s16 frequencies[64];
        std::fill_n(pixels, 64, level);
        jpege_engine_sw_fdct_u8(pixels, frequencies, 8, 16);
        EXPECT_EQ(frequencies[0], portable);
        EXPECT_TRUE(std::all_of(frequencies + 1, frequencies + 64, [](s16 x) { return x == 0; }));
        jpegd_engine_sw_idct_8x8_s16(frequencies, again, 16, 8);
        EXPECT_TRUE(std::equal(pixels, pixels + 64, again));
#ifdef __aarch64__
        jpege_engine_sw_fdct_u8V(pixels, frequencies, 8, 16);
        EXPECT_EQ(frequencies[0], simd);
        jpegd_engine_sw_idct_8x8_s16V(frequencies, again, 16, 8);
        EXPECT_TRUE(std::equal(pixels, pixels + 64, again));
#endif
    }
}

// ---- Wavelets --------------------------------------------------------------------------------

/// Transforms noise and brings it back; the transposed functions do the same.
template <class T> static void expectWavelets(auto forward, auto forwardTransposed, auto inverse, auto inverseTransposed)
{
    for (const auto& [width, height] : oddSizes) {
        SCOPED_TRACE(testing::Message() << width << " x " << height);
        Plane2d<T> image(width, height, 3), again = image, turnedImage(height, width, 5);
        Plane2d<s16> frequencies(width, height, 1), turned(height, width);
        image.fill(0, 255);
        forward(image.data(), width, height, image.stride(), frequencies.data(), frequencies.stride());
        forwardTransposed(image.data(), width, height, image.stride(), turned.data(), 0);
        inverse(frequencies.data(), width, height, frequencies.stride(), again.data(), again.stride());
        inverseTransposed(frequencies.data(), width, height, frequencies.stride(), turnedImage.data(), turnedImage.stride());
        EXPECT_TRUE(frequencies.isClean() && turned.isClean() && again.isClean() && turnedImage.isClean());
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                ASSERT_EQ(turned.at(y, x), frequencies.at(x, y));
                ASSERT_EQ(turnedImage.at(y, x), again.at(x, y));
                ASSERT_NEAR(again.at(x, y), image.at(x, y), 2) << x << ' ' << y;
            }
    }
    Plane2d<T> flat(8, 8);
    Plane2d<s16> frequencies(8, 8);
    flat.fill(100, 100);
    forward(flat.data(), 8, 8, 0, frequencies.data(), 0);
    for (u32 y = 0; y < 8; ++y)
        for (u32 x = 0; x < 8; ++x) EXPECT_EQ(frequencies.at(x, y), x < 4 && y < 4 ? 199 : 0);
}
TEST(Transforms, SplitIntoWavelets)
{
    hereAndOnDsp([](auto*... functions) { expectWavelets<u8>(functions...); }, zelDWTHaaru8C, zelDWTHaarTransposeu8C,
                 zelIDWTHaars16C, zelIDWTHaarTransposes16C);
    hereAndOnDsp([](auto*... functions) { expectWavelets<s16>(functions...); }, zelDWT53Tabs16C, zelDWT53TabTransposes16C,
                 zelIDWT53Tabs16C, zelIDWT53TabTransposes16C);
}

TEST(Transforms, SplitIntoWaveletsRowByRow)
{
    // The first step of each image function, and the last one of its inverse, for rows side by side.
    Plane2d<u8> image(9, 4);
    Plane2d<s16> frequencies(9, 4), columns(4, 9);
    image.fill(0, 255);
    izel_dwt_haar_uint8_randomwrite_4lines(columns.data(), image.data(), 9, 4, 9);
    for (u32 y = 0; y < 4; ++y) {
        izel_dwt_haar_uint8_randomwrite(&frequencies.at(0, y), &image.at(0, y), 9, 1);
        s16 pairs[9];
        for (u32 i = 0; i < 9; ++i) {
            const u32 place = i % 2 ? 5 + i / 2 : i / 2;
            EXPECT_EQ(columns.at(y, place), frequencies.at(place, y));
            pairs[i] = frequencies.at(place, y);
        }
        u8 row[9], column[4 * 9];
        izel_wavelet_transform_inverse_1d_uint8_haar(row, pairs, 9);
        idwt_haar_uint8_randomwrite(column, pairs, 9, 8);
        for (u32 i = 0; i < 9; ++i) {
            EXPECT_NEAR(row[i], image.at(i, y), 1);
            EXPECT_EQ(row[i], column[4 * i]);
        }
    }
    EXPECT_TRUE(columns.isClean());

    s16 rows[2 * 13], split[18], pairs[2 * 13], again[18];
    std::iota(std::begin(rows), std::end(rows), s16(100));
    izel_dwt_53tab_int16_randomwrite_2lines(split, rows, 9, 2);
    for (u32 i = 0; i < 18; ++i) pairs[i % 2 * 13 + 2 + i / 2] = split[(i / 2 % 2 ? 5 + i / 4 : i / 4) * 2 + i % 2];
    izel_wavelet_transform_inverse_1d_int16_2lines(again, pairs, 9, 4);
    for (u32 i = 0; i < 18; ++i) EXPECT_NEAR(again[i], rows[i % 2 * 13 + 2 + i / 2], 1);
}

// ---- Convolution -----------------------------------------------------------------------------

/// Compares with the direct sums.
template <class D> static void expectConvolution(u32 M, u32 N, s32 weights, s8 shift, auto direct, auto byTransforms)
{
    std::vector<s16> kernel(M * N);
    for (s16& weight : kernel) weight = s16(s32(source() % u32(weights + 1)) - weights / 4);
    for (const zelBorderType border : {ZELVI_BORDER_UNDEFINED, ZELVI_BORDER_CONSTANT, ZELVI_BORDER_REPLICATE})
        for (const auto& [width, height] : {std::pair(1u, 1u), {9u, 70u}, {100u, 33u}}) {
            SCOPED_TRACE(testing::Message() << M << " x " << N << ", border " << border << ", " << width << " x " << height);
            Plane2d<u8> image(width, height, 3);
            Plane2d<D> expected(width, height, 1), result = expected;
            image.fill(0, 255);
            const auto convolve = [&](auto function, Plane2d<D>& dst) {
                return function(kernel.data(), M, N, shift, image.data(), width, height, image.stride(), dst.data(),
                                dst.stride(), border, 200);
            };
            EXPECT_EQ(convolve(direct, expected), ZELVI_SUCCESS);
            EXPECT_EQ(convolve(byTransforms, result), ZELVI_SUCCESS);
            EXPECT_TRUE(result.isClean());
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x) ASSERT_NEAR(result.at(x, y), expected.at(x, y), sizeof(D) == 1 ? 1 : 8);
        }
}
TEST(Transforms, ConvolveWithLargeKernels)
{
    for (const auto& [M, N, weights, shift] :
         {std::tuple(31u, 31u, 100, 15), {31u, 31u, 100, 13}, {3u, 1u, 1, 0}, {1u, 1u, 4, 2}, {63u, 5u, 30000, 21}}) {
        expectConvolution<u8>(M, N, weights, s8(shift), zelFilterConvolveMxNu8C, zelFilterConvolveMxNu8BigKernelC);
        expectConvolution<s16>(M, N, weights, s8(shift), zelFilterConvolveMxNu8s16C, zelFilterConvolveMxNu8s16BigKernelC);
    }
}

TEST(Transforms, ConvolveWithEvenKernelsOnePixelFurther)
{
    const s16 kernel[] = {1, 2};
    const u8 row[] = {10, 20, 30, 40};
    u8 result[4] = {};
    EXPECT_EQ(zelFilterConvolveMxNu8BigKernelC(kernel, 2, 1, 0, row, 4, 1, 4, result, 4, ZELVI_BORDER_REPLICATE, 0), 0);
    const u8 expected[] = {40, 70, 100, 120};
    for (u32 i = 0; i < 4; ++i) EXPECT_NEAR(result[i], expected[i], 1);
    for (const auto& [M, width] : {std::pair(0u, 4u), {1u, 0u}, {1u, 5000u}, {~0u, ~0u}})
        EXPECT_EQ(zelFilterConvolveMxNu8BigKernelC(kernel, M, 1, 0, row, width, 1, 4, result, 4, ZELVI_BORDER_REPLICATE, 0), 3);
}

TEST(Transforms, FindSizesForTransforms)
{
    const struct {
        s32 n;
        u32 logarithm, size;
        bool isPower;
    } cases[] = {{-5, 0, 1, false}, {1, 0, 1, false}, {2, 2, 8, false}, {4, 2, 4, true}, {5, 2, 8, false}, {8, 3, 8, true}};
    for (const auto& [n, expectedLogarithm, expectedSize, isPower] : cases) {
        u32 logarithm, size;
        EXPECT_EQ(powerof2(n, &logarithm, &size), isPower) << n;
        EXPECT_EQ(std::pair(logarithm, size), std::pair(expectedLogarithm, expectedSize)) << n;
    }
    EXPECT_EQ(std::tuple(CLb(u32(-3)), CLb(100), CLb(0), CL0(u32(-3)), CL0(1)), std::tuple(14, 9, 16, 0, 15));
}
