// Filters with weights of their own, and filters by rank.
#include "tests/support/pictures.h"
#include "tests/support/versions.h"
#include "vision/reference/filters/box.h"
#include "vision/reference/filters/gaussian.h"
#include "vision/reference/filters/median.h"
#include "vision/reference/filters/morphology.h"
#include "vision/reference/filters/rank.h"
#include "vision/reference/filters/window_sums.h"
#ifdef __aarch64__
#include "vision/simdu/window_products.h"
#endif
#include <array>
#include <cmath>
#include <numeric>
#include <set>
#include <span>

using namespace zel;
using FilterPixels = Versions;

TEST_F(FilterPixels, KeepGuardBytesAndAgreeInAllVersions)
{
    const auto border = [this] { return pick(0, 1, 2, 3); };
    SAME(zelFilterGaussian3x3u8, a, w, h, stride(a), d, stride(d), pick(0, 1, 2));
    SAME(zelFilterGaussian3x3u8_v3, a, w, h, stride(a), d, stride(d), border(), 200);
    SAME(zelFilterGaussian5x5u8, a, w, h, stride(a), d, stride(d), pick(0, 1));
    SAME(zelFilterGaussian5x5s16, a, w, h, stride(a), d, stride(d), pick(0, 1));
    SAME(zelFilterGaussian5x5s32, a, w, h, stride(a), d, stride(d), pick(0, 1));
    SAME(zelFilterGaussian11x11u8, a, w, h, stride(a), d, stride(d), pick(0, 1));
    SAME(zelBoxFilter3x3u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBoxFilter3x3u8_v2, a, w, h, stride(a), d, stride(d), border(), 200);
    SAME(zelBoxFilter5x5u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBoxFilter11x11u8, a, w, h, stride(a), d, stride(d));
    SAME(zelBoxFilterNxNf32, a, w, h, stride(a), pick(0, 1, 2, 7, 300), d, stride(d));
    SAME(zelFilterMedian3x3u8, a, w, h, stride(a), d, stride(d));
    SAME(zelFilterMedian3x3u8_v3, a, w, h, stride(a), d, stride(d), border(), 200);
    SAME_HELPERS(zelFilterMedianMxNs16C, a, w, h, stride(a), pick(0, 1, 2, 3, 300), pick(1, 2, 3), d, stride(d));
    SAME(zelFilterErode3x3u8, a, w, h, stride(a), d, stride(d));
    SAME(zelFilterErode3x3u8_v3, a, w, h, stride(a), d, stride(d), border(), 100);
    SAME(zelFilterErodeNxNu8, a, w, h, stride(a), pick(0, 1, 4, 9, 300), d, stride(d));
    SAME(zelFilterDilate3x3u8, a, w, h, stride(a), d, stride(d));
    SAME(zelFilterDilate3x3u8_v3, a, w, h, stride(a), d, stride(d), border(), 200);
    SAME(zelFilterDilateNxNu8, a, w, h, stride(a), pick(0, 1, 4, 9, 300), d, stride(d));
}

/// Boxes of all sizes, which reach every sorting network with and without spare places, and the same with holes.
TEST_F(FilterPixels, RanksAreThoseOfSortedPixels)
{
    std::minstd_rand random;
    const auto check = [&](const RankMask& mask, u32 width) {
        constexpr u32 height = 2, gap = 3;
        const u32 stride = u32(width + mask.columns - 1);
        std::vector<u8> src(stride * (height + mask.rows - 1));
        for (u8& pixel : src) pixel = u8(random() >> 8);
        std::vector<u8> expected[3]; // by Rank
        for (auto& pixels : expected) pixels.assign((width + gap) * height, 77);
        for (u32 i = 0; i < width * height; ++i) {
            const u32 x = i % width, y = i / width, place = y * (width + gap) + x;
            std::vector<u8> pixels;
            for (std::size_t k = 0; k < mask.columns * mask.rows; ++k)
                if (mask.entries[k]) pixels.push_back(src[(y + k / mask.columns) * stride + x + k % mask.columns]);
            std::ranges::sort(pixels);
            expected[int(Rank::smallest)][place] = pixels.front();
            expected[int(Rank::largest)][place] = pixels.back();
            expected[int(Rank::middle)][place] = pixels[pixels.size() / 2];
        }
        for (const Rank rank : {Rank::smallest, Rank::largest, Rank::middle})
            for (RankFilter* const filter : {filterByRankC, filterByRankV}) {
                std::vector<u8> dst((width + gap) * height, 77);
                filter(rank, mask, {src.data(), stride}, {width, height}, {dst.data(), width + gap});
                ASSERT_EQ(dst, expected[int(rank)]) << mask.columns << " x " << mask.rows << ", width " << width;
            }
    };
    const std::vector<u8> box(RankMask::mostEntries, 255);
    std::vector<u8> holes(RankMask::mostEntries, 1);
    for (std::size_t i = 1; i < holes.size(); ++i) holes[i] = u8(random() % 3);
    for (std::size_t rows = 1; rows <= 9; ++rows)
        for (std::size_t columns = 1; columns <= 9; ++columns) {
            check({box.data(), columns, rows}, 151);
            check({holes.data(), columns, rows}, 16 + random() % 20);
        }
    for (const u32 width : {1, 15, 16, 2049, 2100}) check({box.data(), 3, 2}, width);
}

template <WindowSums* addUp>
static void addUp11x2(Term term, const u8* temp, const u8* src, u32 stride, u32 width, u32 height, u32* sums)
{
    addUp(term, temp, {11, 2}, {src, stride}, {width, height}, sums);
}

TEST_F(FilterPixels, SumsOfWindowsEqualPortable)
{
    SAME_RESULTS(addUp11x2<addUpWindowsC>, addUp11x2<addUpWindowsV>, pick(0, 1, 2, 3, 4), b(11 * 2, 1), a(w + 10, h + 1),
                 stride(a), w, h, d(w * h, 1));
}

template <MediansOfWords* find, u32 M, u32 N>
static zelStatus medians(const s16* src, u32 stride, u32 width, u32 height, s16* dst, u32 dstStride)
{
    return find({src, stride}, {width, height}, M, N, {dst, dstStride});
}

/// The second fills a sorting network, the third has spare places, and the last is too large for any.
TEST_F(FilterPixels, MediansOfWordsEqualPortable)
{
    SAME_RESULTS((medians<findMediansOfWordsC, 1, 1>), (medians<findMediansOfWordsV, 1, 1>), a, stride(a), w, h, d, stride(d));
    SAME_RESULTS((medians<findMediansOfWordsC, 3, 3>), (medians<findMediansOfWordsV, 3, 3>), a(w + 2, h + 2), stride(a), w, h,
                 d, stride(d));
    SAME_RESULTS((medians<findMediansOfWordsC, 7, 4>), (medians<findMediansOfWordsV, 7, 4>), a(w + 6, h + 3), stride(a), w, h,
                 d, stride(d));
    SAME_RESULTS((medians<findMediansOfWordsC, 2, 41>), (medians<findMediansOfWordsV, 2, 41>), a(w + 1, h + 40), stride(a), w,
                 h, d, stride(d));
}

#ifdef __aarch64__
/// With noise, and with the largest sums that there are. Each way has to be right for all sizes, not only where it is the
/// cheapest.
TEST_F(FilterPixels, SumsOfLargeWindowsAreExact)
{
    const struct {
        Size temp, windows, tile;
    } cases[] = {{{1, 1}, {17, 3}, {16, 1}},         {{43, 37}, {121, 101}, {64, 128}}, {{64, 64}, {65, 131}, {128, 128}},
                 {{600, 20}, {426, 14}, {1024, 32}}, {{255, 1}, {771, 5}, {512, 1}},    {{1, 255}, {33, 259}, {16, 512}},
                 {{255, 255}, {16, 1}, {256, 256}},  {{255, 255}, {775, 1}, {512, 512}}};
    std::minstd_rand random;
    for (const u32 darkest : {0, 255})
        for (const auto& [temp, windows, tile] : cases) {
            const auto pixels = [&](std::size_t count) {
                std::vector<u8> all(count);
                for (u8& pixel : all) pixel = u8(std::max(u32(random()) >> 8 & 255, darkest));
                return all;
            };
            const std::size_t width = windows.width + temp.width - 1;
            const u32 stride = u32(width + 5);
            const std::vector<u8> pattern = pixels(temp.width * temp.height);
            const std::vector<u8> image = pixels(stride * (windows.height + temp.height - 2) + width);
            const auto check = [&](Term term, const std::vector<u32>& sums) {
                std::vector<u32> row(windows.width);
                for (const std::size_t y : std::set{std::size_t{0}, windows.height - 1}) {
                    addUpWindowsC(term, pattern.data(), temp, {&image[y * stride], stride}, {windows.width, 1}, row.data());
                    EXPECT_TRUE(std::equal(row.begin(), row.end(), &sums[y * windows.width]))
                        << "term " << int(term) << ", template " << temp.width << " x " << temp.height << ", row " << y;
                }
            };
            std::vector<u32> sums(windows.width * windows.height), again = sums;
            ASSERT_TRUE(simd::multiplyInTiles(tile, pattern.data(), temp, {image.data(), stride}, windows, sums.data()));
            check(Term::product, sums);
            if (simd::stepsOfDots(temp, windows) < simd::impossible) {
                ASSERT_TRUE(simd::multiplyByDots(pattern.data(), temp, {image.data(), stride}, windows, again.data()));
                EXPECT_EQ(again, sums) << temp.width << " x " << temp.height;
            }
            for (const Term term : {Term::squaredDistance, Term::square}) {
                addUpWindowsV(term, pattern.data(), temp, {image.data(), stride}, windows, sums.data());
                check(term, sums);
            }
        }
}
#endif

// ---- Windows ---------------------------------------------------------------------------------

using Window = std::array<s32, 9>;

static s32 medianOf(Window window)
{
    std::ranges::sort(window);
    return window[4];
}

/// Filters of 8-bit pixels, in both versions, and what they make of the nine pixels around one.
static const struct {
    const char* name;
    decltype(&zelFilterMedian3x3u8_v3C) portable, simd;
    s32 (*pixel)(Window window);
    bool leavesEdges; // with an undefined border
} filters[] = {
    {"Gaussian", zelFilterGaussian3x3u8_v3C, zelFilterGaussian3x3u8_v3V,
     [](Window w) { return (w[0] + w[2] + w[6] + w[8] + 2 * (w[1] + w[3] + w[5] + w[7]) + 4 * w[4]) / 16; }, false},
    {"mean", zelBoxFilter3x3u8_v2C, zelBoxFilter3x3u8_v2V,
     [](Window w) { return (std::accumulate(w.begin(), w.end(), 0) + 4) / 9; }, false},
    {"median", zelFilterMedian3x3u8_v3C, zelFilterMedian3x3u8_v3V, medianOf, true},
    {"darkest", zelFilterErode3x3u8_v3C, zelFilterErode3x3u8_v3V, [](Window w) { return std::ranges::min(w); }, false},
    {"brightest", zelFilterDilate3x3u8_v3C, zelFilterDilate3x3u8_v3V, [](Window w) { return std::ranges::max(w); }, false},
};

TEST_F(FilterPixels, DependOnTheirWindows)
{
    for (const auto [width, height] : pictureSizes)
        for (const zelBorderType border : {ZELVI_BORDER_UNDEFINED, ZELVI_BORDER_CONSTANT, ZELVI_BORDER_REPLICATE})
            for (const auto& filter : filters) {
                Picture<u8> image = noise<u8>(width, height), result(width, height, 7), simd = result;
                filter.portable(image.data(), width, height, width, result.data(), width, border, 200);
                filter.simd(image.data(), width, height, width, simd.data(), width, border, 200);
                EXPECT_EQ(result, simd) << filter.name;
                for (u32 y = 0; y < height; ++y)
                    for (u32 x = 0; x < width; ++x) {
                        Window window;
                        for (u32 i = 0; i < 9; ++i) window[i] = image.at(s64{x} + i % 3 - 1, s64{y} + i / 3 - 1, border, 200);
                        const bool isEdge = border == ZELVI_BORDER_UNDEFINED && !image.surrounds(x, y, 1);
                        if (isEdge && !filter.leavesEdges) continue;
                        ASSERT_EQ(result.at(x, y), isEdge ? 7 : filter.pixel(window))
                            << filter.name << ", " << width << " x " << height << ", border " << border << ": " << x << ' '
                            << y;
                    }
            }
}

/// Black lies beyond the image. The reciprocals are a little off.
TEST_F(FilterPixels, MeansOfLargerSquares)
{
    const struct {
        decltype(&zelBoxFilter5x5u8C) filter;
        s32 size;
        f64 tolerance;
    } boxes[] = {{zelBoxFilter5x5u8V, 5, 0.55}, {zelBoxFilter11x11u8V, 11, 0.69}, {zelBoxFilter11x11u8V2, 11, 0.5}};
    for (const auto [width, height] : pictureSizes)
        for (const auto& [filter, size, tolerance] : boxes) {
            Picture<u8> image = noise<u8>(width, height), result(width, height);
            filter(image.data(), width, height, width, result.data(), width);
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x) {
                    s32 sum = 0;
                    for (s32 i = 0; i < size * size; ++i)
                        sum += image.at(s64{x} + i % size - size / 2, s64{y} + i / size - size / 2, ZELVI_BORDER_CONSTANT, 0);
                    ASSERT_NEAR(result.at(x, y), f64(sum) / (size * size), tolerance)
                        << size << ", " << width << " x " << height << ": " << x << ", " << y;
                }
        }
}

// ---- Edges -----------------------------------------------------------------------------------

/// What a filter makes of 8-bit pixels.
template <class... Options>
static std::vector<u8> filtered(auto filter, u32 width, u32 height, const std::vector<u8>& image, Options... options)
{
    std::vector<u8> result(width * height, 7);
    filter(image.data(), width, height, width, result.data(), width, options...);
    return result;
}

TEST_F(FilterPixels, SeeWhatTheBorderSays)
{
    using Bytes = std::vector<u8>;
    const Bytes black(9), white(9, 255), four{10, 20, 30, 40};
    const auto undefined = ZELVI_BORDER_UNDEFINED, constant = ZELVI_BORDER_CONSTANT, replicate = ZELVI_BORDER_REPLICATE;
    const auto unknown = zelBorderType(7);
    EXPECT_EQ(filtered(zelFilterGaussian3x3u8_v3V, 3, 3, black, constant, 255), (Bytes{111, 63, 111, 63, 0, 63, 111, 63, 111}));
    EXPECT_EQ(filtered(zelFilterGaussian3x3u8_v3V, 2, 2, four, undefined, 0), (Bytes{20, 23, 26, 30}));
    EXPECT_EQ(filtered(zelFilterGaussian3x3u8_v3V, 2, 2, four, unknown, 0), (Bytes{20, 23, 26, 30}));
    EXPECT_EQ(filtered(zelFilterGaussian3x3u8_v3V, 2, 2, four, replicate, 0), (Bytes{17, 22, 27, 32}));
    EXPECT_EQ(filtered(zelFilterGaussian3x3u8V, 2, 2, four, 2), Bytes(4, 7));

    EXPECT_EQ(filtered(zelBoxFilter3x3u8_v2V, 3, 3, white, unknown, 9), (Bytes{113, 170, 113, 170, 255, 170, 113, 170, 113}));
    EXPECT_EQ(filtered(zelBoxFilter3x3u8_v2V, 3, 3, white, constant, 255), white);
    EXPECT_EQ(filtered(zelBoxFilter3x3u8_v2V, 3, 3, white, replicate, 9), white);
    EXPECT_EQ(filtered(zelBoxFilter3x3u8V, 2, 2, four), Bytes(4, 11));
    EXPECT_EQ(filtered(zelBoxFilter5x5u8V, 3, 3, white), Bytes(9, 92));

    EXPECT_EQ(filtered(zelFilterMedian3x3u8_v3V, 3, 3, black, constant, 255), (Bytes{255, 0, 255, 0, 0, 0, 255, 0, 255}));
    EXPECT_EQ(filtered(zelFilterMedian3x3u8_v3V, 3, 3, black, unknown, 255), (Bytes{7, 7, 7, 7, 0, 7, 7, 7, 7}));
    EXPECT_EQ(filtered(zelFilterMedian3x3u8_v3V, 2, 2, four, replicate, 0), (Bytes{20, 20, 30, 30}));

    EXPECT_EQ(filtered(zelFilterErode3x3u8_v3V, 3, 3, white, constant, 0), (Bytes{0, 0, 0, 0, 255, 0, 0, 0, 0}));
    EXPECT_EQ(filtered(zelFilterErode3x3u8_v3V, 2, 2, four, unknown, 0), Bytes(4, 10));
    EXPECT_EQ(filtered(zelFilterDilate3x3u8V, 2, 2, four), Bytes(4, 40));
}

/// The weighted mean of what lies in the image.
template <class T> static s64 meanInside(const std::vector<T>& image, s32 width, s32 x, s32 y, std::span<const u32> weights)
{
    const s32 size = s32(std::sqrt(weights.size())), height = s32(image.size()) / width;
    s64 sum = 0, total = 0;
    for (s32 i = 0; i < s32(weights.size()); ++i) {
        const s32 u = x + i % size - size / 2, v = y + i / size - size / 2;
        if (u >= 0 && v >= 0 && u < width && v < height) {
            sum += s64{weights[i]} * image[v * width + u];
            total += weights[i];
        }
    }
    return sum / total;
}

TEST_F(FilterPixels, GaussiansTakeNumbersOfAllSizes)
{
    constexpr s32 least = std::numeric_limits<s32>::min(), most = std::numeric_limits<s32>::max();
    std::minstd_rand random;
    std::vector<std::array<s32, 25>> windows;
    for (const s32 even : {-1, 8388608, 200 << 16, -(200 << 16), least, most}) windows.emplace_back().fill(even);
    for (int i = 0; i < 1000; ++i)
        for (s32& pixel : windows.emplace_back()) pixel = i % 2 ? s32(random() * 2) : random() % 2 ? least : most;
    for (const auto& window : windows) {
        s64 sum = 0;
        for (std::size_t i = 0; i < 25; ++i) sum += s64{knl5x5[i]} * window[i];
        s32 result[25] = {};
        zelFilterGaussian5x5s32V(window.data(), 5, 5, 20, result, 20, 0);
        EXPECT_EQ(result[12], sum >> 8);
    }
}

TEST_F(FilterPixels, GaussiansWeighWhatLiesInside)
{
    EXPECT_EQ(knl5x5[12], 36);
    EXPECT_EQ(knl11x11[60], 63504);
    for (const auto [width, height] : pictureSizes) {
        const auto bytes = noise<u8>(width, height).pixels;
        const auto words = noise<s16>(width, height).pixels;
        std::vector<s16> result(width * height);
        zelFilterGaussian5x5s16V(words.data(), width, height, 2 * width, result.data(), 2 * width, 1);
        const auto small = filtered(zelFilterGaussian5x5u8V, width, height, bytes, 1);
        const auto large = filtered(zelFilterGaussian11x11u8V, width, height, bytes, 1);
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                const u32 i = y * width + x;
                ASSERT_EQ(small[i], meanInside(bytes, width, x, y, knl5x5))
                    << width << " x " << height << ": " << x << ", " << y;
                ASSERT_EQ(large[i], meanInside(bytes, width, x, y, knl11x11))
                    << width << " x " << height << ": " << x << ", " << y;
                const bool inside = std::min(x, width - 1 - x) > 1 && std::min(y, height - 1 - y) > 1;
                const s64 mean = meanInside(words, width, x, y, knl5x5);
                ASSERT_TRUE(result[i] == mean || (inside && result[i] == mean - 1)) << mean; // inside, it rounds down
            }
    }
}

// ---- Windows of any size ---------------------------------------------------------------------

TEST_F(FilterPixels, SquaresOfAnySize)
{
    for (const auto& [width, height] : {std::pair(1, 1), {5, 3}, {11, 11}, {150, 6}})
        for (const s32 N : {0, 1, 2, 3, 4, 6, 9, 31}) {
            const auto bytes = noise<u8>(width, height).pixels;
            const auto words = noise<s16>(width, height).pixels;
            const std::vector<f32> floats(bytes.begin(), bytes.end());
            std::vector<u8> least(width * height), most(width * height);
            std::vector<s16> medians(width * height);
            std::vector<f32> means(width * height);
            EXPECT_EQ(zelFilterErodeNxNu8V(bytes.data(), width, height, width, N, least.data(), width), ZELVI_SUCCESS);
            EXPECT_EQ(zelFilterDilateNxNu8V(bytes.data(), width, height, width, N, most.data(), width), ZELVI_SUCCESS);
            std::vector<u8> inPlace = bytes;
            zelFilterDilateNxNu8V(inPlace.data(), width, height, width, N, inPlace.data(), width);
            EXPECT_EQ(inPlace, most) << N;
            EXPECT_EQ(zelFilterMedianMxNs16C(words.data(), width, height, 2 * width, N, 3, medians.data(), 2 * width),
                      N ? ZELVI_SUCCESS : ZELVI_ERROR_BAD_PARAMETER);
            zelBoxFilterNxNf32V(floats.data(), width, height, 4 * width, N, means.data(), 4 * width);
            std::vector<f32> canvas = floats;
            zelBoxFilterNxNf32V(canvas.data(), width, height, 4 * width, N, canvas.data(), 4 * width);
            EXPECT_EQ(canvas, means) << N;
            canvas = floats;
            canvas.resize(width * (height + 1)); // the result goes one row lower
            zelBoxFilterNxNf32V(canvas.data(), width, height, 4 * width, N, &canvas[width], 4 * width);
            EXPECT_TRUE(std::equal(means.begin(), means.end(), &canvas[width])) << N;

            for (s32 y = 0; y < height; ++y)
                for (s32 x = 0; x < width; ++x) {
                    std::vector<u8> square;
                    std::vector<s16> rectangle;
                    f32 sum = 0;
                    for (s32 v = std::max(y - N / 2, 0); v <= std::min(y + N / 2, height - 1); ++v)
                        for (s32 u = std::max(x - N / 2, 0); u <= std::min(x + N / 2, width - 1); ++u) {
                            const s32 i = v * width + u;
                            square.push_back(bytes[i]);
                            if (N % 2 || (v < y + N / 2 && u < x + N / 2) || !N) sum += bytes[i];
                            if (std::abs(v - y) <= 1 && (N % 2 || u < x + N / 2)) rectangle.push_back(words[i]);
                        }
                    const s32 i = y * width + x;
                    ASSERT_EQ(least[i], std::ranges::min(square)) << N << ": " << x << ", " << y;
                    ASSERT_EQ(most[i], std::ranges::max(square)) << N << ": " << x << ", " << y;
                    ASSERT_FLOAT_EQ(means[i], sum / f32(std::max(N * N, 1))) << N << ": " << x << ", " << y;
                    if (N < 2) continue;
                    const bool inside = std::min(x, width - 1 - x) >= N / 2 && std::min(y, height - 1 - y) >= 1;
                    std::ranges::sort(rectangle);
                    ASSERT_EQ(medians[i], inside ? rectangle[(rectangle.size() - 1) / 2] : words[i])
                        << N << ": " << x << ", " << y;
                }
        }
}

/// A slope, whose means are its own pixels, with two holes.
TEST_F(FilterPixels, HolesOnlySpoilTheMeansOfTheirWindows)
{
    constexpr s32 size = 50, holes[][2] = {{8, 9}, {30, 21}}; // x, y
    for (const f32 hole : {1e9f, std::numeric_limits<f32>::max(), std::numeric_limits<f32>::infinity(), NAN})
        for (const s32 N : {3, 7, 15}) {
            std::vector<f32> depths(size * size), means(size * size);
            for (s32 i = 0; i < size * size; ++i) depths[i] = 1 + f32(i % size) / 64 + f32(i / size) / 32;
            for (const auto& [x, y] : holes) depths[y * size + x] = hole;
            zelBoxFilterNxNf32V(depths.data(), size, size, 4 * size, N, means.data(), 4 * size);
            for (s32 y = N / 2; y < size - N / 2; ++y)
                for (s32 x = N / 2; x < size - N / 2; ++x) {
                    const bool spoilt = std::ranges::any_of(holes, [&](const s32(&place)[2]) {
                        return std::abs(place[0] - x) <= N / 2 && std::abs(place[1] - y) <= N / 2;
                    });
                    if (spoilt) continue;
                    ASSERT_FLOAT_EQ(means[y * size + x], depths[y * size + x]) << hole << ", " << N << ": " << x << ", " << y;
                }
        }
}

TEST_F(FilterPixels, MedianInSteps)
{
    u8 window[] = {9, 1, 5, 4, 8, 2, 7, 3, 6};
    sortColumeWiseInWindow3x3V(window, 0, 2);
    EXPECT_EQ(std::vector(window, window + 9), (std::vector<u8>{9, 8, 6, 7, 3, 5, 4, 1, 2}));
    EXPECT_EQ(findMedianInSortedWindow3x3V(window), 5);
}
