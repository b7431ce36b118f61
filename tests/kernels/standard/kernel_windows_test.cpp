// Kernels that look at a window around, or from, each pixel: suppression and the search for a template.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "kernels/kernel_frame.h"
#include "kernels/pixels/comparison.h"
#include "kernels/pixels/suppression.h"
#include "tests/support/pixel_kernels.h"
#include <random>

using namespace tvk::openvx;

ZEL_API u32 matchtemplate(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* temp,
                          u32 tempWidth, u32 tempHeight, u32 method, s16* dst, u32 dstWidth, u32 dstHeight, u32 dstStride);

namespace {

struct KernelWindows : PixelKernelTest {
    vx_image image(u32 width, u32 height, u32 format) { return create<vx_image>(c, width, height, format); }

    const vx_context c = handleOf<vx_context>(&context);
    static inline s32 setting; // for the functions of the tables
};

template <class T> T& at(const Image& image, u32 x, u32 y) { return *reinterpret_cast<T*>(image.planes[0].at(x, y)); }

} // namespace

// ---- Suppression -----------------------------------------------------------------------------

/// The largest pixel of its window stays, the last one of equals. The mask is the second of three images, if there is one.
template <class T> static void suppress(const std::vector<Image*>& images, u32 window, T suppressed)
{
    const Image &in = *images[0], *const mask = images.size() == 3 ? images[1] : nullptr;
    const auto masked = [&](u32 x, u32 y) { return mask && at<u8>(*mask, x, y); };
    const u32 r = window / 2;
    for (u32 y = r; y + r < in.height; ++y)
        for (u32 x = r; x + r < in.width; ++x) {
            const T pixel = at<T>(in, x, y);
            bool stays = true;
            for (u32 v = y - r; v <= y + r; ++v)
                for (u32 u = x - r; u <= x + r; ++u) {
                    const T other = at<T>(in, u, v);
                    stays &= masked(u, v) || other < pixel || (other == pixel && std::pair(v, u) <= std::pair(y, x));
                }
            at<T>(*images.back(), x, y) = stays || masked(x, y) ? pixel : suppressed;
        }
}

TEST_F(KernelWindows, OnlyTheLargestPixelsStay)
{
    for (const Shape size : {Shape{0, 1, 1}, {0, 3, 9}, {0, 40, 5}, {0, 1152, 6}})
        for (setting = 1; setting <= s32(std::min(size.width, size.height)); setting += 2)
            for (const u32 format : {U008, S016}) {
                const Shape pixels = {format, size.width, size.height}, mask = {U008, size.width, size.height};
                const auto work = [&](const Images& images, bool) {
                    if (format == U008) return suppress<u8>(images, u32(setting), 0);
                    // The frame of words is suppressed, too.
                    for (u32 y = 0; y < size.height; ++y) std::fill_n(&at<s16>(*images.back(), 0, y), size.width, -32768);
                    suppress<s16>(images, u32(setting), -32768);
                };
                checkShapes({pixels, pixels}, PIXEL_CALLS(NonMaxSuppression, in[0], nullptr, setting), work);
                checkShapes({pixels, mask, pixels}, PIXEL_CALLS(NonMaxSuppression, in[0], in[1], setting), work);
            }
}

/// Windows of all sizes, on pictures with few values, whose equal pixels lie far apart, and with masks from sparse to dense.
template <class T> static void suppressManyPictures(u32 format, auto* function, auto makeImage)
{
    std::minstd_rand random;
    const struct {
        u32 width, height, window;
    } cases[] = {{70, 20, 3},  {70, 20, 5},  {70, 20, 7},  {70, 20, 9},   {61, 33, 11},
                 {75, 50, 21}, {30, 30, 21}, {2100, 5, 3}, {2100, 13, 11}};
    for (const auto& [width, height, window] : cases) {
        Image &in = makeImage(width, height, format), &mask = makeImage(width, height, U008);
        Image &out = makeImage(width, height, format), &expected = makeImage(width, height, format);
        for (const u32 maskedOf16 : {0, 3, 15}) {
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x) {
                    const bool isPeak = random() % (window * window) < 3;
                    at<T>(in, x, y) = T(std::numeric_limits<T>::min() + random() % 2 + (isPeak ? 200 : 0));
                    at<u8>(mask, x, y) = random() % 16 < maskedOf16 ? u8(1 + x % 255) : 0;
                    at<T>(out, x, y) = at<T>(expected, x, y) = 99;
                }
            suppress<T>({&in, &mask, &expected}, window, std::numeric_limits<T>::min());
            const auto stride = [](const Image& image) { return u32(image.planes[0].at(0, 1) - image.planes[0].at(0, 0)); };
            function(&at<T>(in, 0, 0), width, height, stride(in) / sizeof(T), maskedOf16 ? &at<u8>(mask, 0, 0) : nullptr,
                     stride(mask), &at<T>(out, 0, 0), stride(out) / sizeof(T), s32(window));
            for (u32 y = 0; y < height; ++y)
                ASSERT_EQ(std::memcmp(&at<T>(out, 0, y), &at<T>(expected, 0, y), width * sizeof(T)), 0)
                    << "row " << y << " of " << width << " x " << height << ", window " << window << ", mask " << maskedOf16;
        }
    }
}

TEST_F(KernelWindows, TheLastOfEqualPixelsStaysInAnyWindow)
{
    const auto makeImage = [&](u32 width, u32 height, u32 format) -> Image& { return *object(image(width, height, format)); };
    suppressManyPictures<u8>(U008, zelNonMaxSuppressionu8V, makeImage);
    suppressManyPictures<s16>(S016, zelNonMaxSuppressions16V, makeImage);
}

TEST_F(KernelWindows, SuppressionRefusesWhatDoesNotFit)
{
    const vx_image in = image(9, 5, U008), out = image(9, 5, U008);
    for (const s32 window : {-3, 0, 2, 7})
        EXPECT_EQ(vxuNonMaxSuppression(c, in, nullptr, window, out), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuNonMaxSuppression(c, in, image(9, 4, U008), 3, out), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuNonMaxSuppression(c, in, nullptr, 3, image(9, 5, S016)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuNonMaxSuppression(c, in, nullptr, 3, image(8, 5, U008)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuNonMaxSuppression(c, in, nullptr, 3, nullptr), VX_ERROR_INVALID_REFERENCE);
}

// ---- Templates -------------------------------------------------------------------------------

/// The score of the window at (x, y).
static s16 scoreOf(vx_enum metric, const Image& in, const Image& temp, u32 x, u32 y)
{
    u32 bits = 0, distances = 0, squares = 0, products = 0, window = 0, pattern = 0;
    for (u32 v = 0; v < temp.height; ++v)
        for (u32 u = 0; u < temp.width; ++u) {
            const s32 w = at<u8>(in, x + u, y + v), t = at<u8>(temp, u, v);
            bits += u32(w ^ t);
            distances += u32(std::abs(w - t));
            squares += u32((w - t) * (w - t));
            products += u32(w * t);
            window += u32(w * w);
            pattern += u32(t * t);
        }
    const u32 area = temp.width * temp.height;
    const f64 length = std::sqrt(window), norm = std::sqrt(pattern);
    const auto limited = [](f64 score) { return s16(std::min(score, 32767.0)); };
    switch (metric) {
    case VX_COMPARE_HAMMING: return s16(bits / area);
    case VX_COMPARE_L1: return s16(distances / area);
    case VX_COMPARE_L2: return limited(squares / area);
    case VX_COMPARE_L2_NORM:
        if (squares == 0) return 0;
        return window && pattern ? limited(squares * 1024.0 / u32(length) / u32(norm)) : 32767; // far from black
    default: return window && pattern ? limited(products * (32768 / norm) / length) : 0;
    }
}

/// Also in an image that is larger than the number of positions.
TEST_F(KernelWindows, TemplatesGetAScoreForEachPosition)
{
    const struct {
        u32 width;
        Shape temp, out;
    } cases[] = {{16, {U008, 1, 1}, {S016, 16, 9}},  {16, {U008, 5, 3}, {S016, 12, 7}}, {16, {U008, 5, 3}, {S016, 16, 9}},
                 {16, {U008, 16, 9}, {S016, 3, 2}},  {16, {U008, 8, 3}, {S016, 24, 9}}, {16, {U008, 8, 3}, {S016, 8, 7}},
                 {128, {U008, 8, 2}, {S016, 120, 8}}};
    for (const auto& [width, temp, out] : cases) // the DSP takes the last two
        for (setting = VX_COMPARE_HAMMING; setting <= VX_COMPARE_CCORR_NORM; ++setting) {
            if (setting == VX_COMPARE_CCORR) continue;
            const auto work = [&](const Images& images, bool) {
                const Image &in = *images[0], &t = *images[1], &scores = *images[2];
                const s16 worst = setting == VX_COMPARE_CCORR_NORM ? 0 : 32767;
                for (u32 y = 0; y < scores.height; ++y)
                    for (u32 x = 0; x < scores.width; ++x) {
                        const bool fits = x + t.width <= in.width && y + t.height <= in.height;
                        at<s16>(scores, x, y) = fits ? scoreOf(setting, in, t, x, y) : worst;
                    }
            };
            checkShapes({{U008, width, 9}, temp, out}, PIXEL_CALLS(MatchTemplate, in[0], in[1], setting), work);
        }
}

/// Those need working memory, in several steps.
TEST_F(KernelWindows, LargeTemplatesSucceedOrSayThatTheyLackMemory)
{
    const vx_image in = image(256, 256, U008), temp = image(64, 64, U008), out = image(193, 193, S016);
    std::minstd_rand random;
    for (vx_image noise : {in, temp})
        for (u8& pixel : object(noise)->storage) pixel = u8(random() >> 8);
    constexpr vx_enum metric = VX_COMPARE_L2_NORM;
    const auto node = [&](vx_graph graph) { return vxMatchTemplateNode(graph, in, temp, metric, out); };
    LackOfMemory::check(c, node, [&] { return vxuMatchTemplate(c, in, temp, metric, out); });
    ASSERT_EQ(vxuMatchTemplate(c, in, temp, metric, out), VX_SUCCESS);
    EXPECT_EQ(at<s16>(*object(out), 192, 100), scoreOf(metric, *object(in), *object(temp), 192, 100));
}

/// The best score is that of the place from which the template was taken, also beside windows as different as can be.
TEST_F(KernelWindows, ExtremeWindowsGetTheScoresAtTheLimits)
{
    enum { black, dim, bright, mixed, windows }; // of 2 x 2 pixels
    const u8 pixels[2][2 * windows] = {{0, 0, 1, 1, 255, 255, 3, 9}, {0, 0, 1, 1, 255, 255, 0, 2}};
    const struct {
        vx_enum metric;
        u32 temp;
        std::array<s16, windows> scores;
    } cases[] = {
        {VX_COMPARE_L2, black, {0, 1, 32767, 23}},          {VX_COMPARE_L2, bright, {32767, 32767, 0, 32767}},
        {VX_COMPARE_L2_NORM, dim, {32767, 0, 32767, 3982}}, {VX_COMPARE_L2_NORM, black, {0, 32767, 32767, 32767}},
        {VX_COMPARE_CCORR_NORM, black, {0, 0, 0, 0}},       {VX_COMPARE_CCORR_NORM, mixed, {0, 23658, 23658, 32767}},
    };
    const vx_image in = image(2 * windows, 2, U008), temp = image(2, 2, U008), out = image(2 * windows - 1, 1, S016);
    for (u32 y = 0; y < 2; ++y) std::copy_n(pixels[y], 2 * windows, &at<u8>(*object(in), 0, y));
    for (const auto& [metric, place, scores] : cases) {
        for (u32 y = 0; y < 2; ++y) std::copy_n(&pixels[y][2 * place], 2, &at<u8>(*object(temp), 0, y));
        ASSERT_EQ(vxuMatchTemplate(c, in, temp, metric, out), VX_SUCCESS);
        for (u32 i = 0; i < windows; ++i)
            EXPECT_EQ(at<s16>(*object(out), 2 * i, 0), scores[i])
                << "metric " << metric << ", template " << place << ", at " << i;
    }
}

/// Large frames are compared in bands, and long rows of a template in parts.
TEST_F(KernelWindows, LargeFramesAndTemplatesGetTheSameScores)
{
    const struct {
        u32 width, height, tempWidth, tempHeight;
    } cases[] = {{2000, 1100, 2, 3}, {330, 210, 320, 204}, {290, 280, 255, 257}};
    std::minstd_rand random;
    for (const auto& [width, height, tempWidth, tempHeight] : cases) {
        const u32 columns = width - tempWidth + 1, rows = height - tempHeight + 1;
        const vx_image in = image(width, height, U008), temp = image(tempWidth, tempHeight, U008),
                       out = image(columns, rows, S016);
        for (vx_image noise : {in, temp})
            for (u8& pixel : object(noise)->storage) pixel = u8(random() >> 8);
        for (const vx_enum metric :
             {VX_COMPARE_HAMMING, VX_COMPARE_L1, VX_COMPARE_L2, VX_COMPARE_L2_NORM, VX_COMPARE_CCORR_NORM}) {
            ASSERT_EQ(vxuMatchTemplate(c, in, temp, metric, out), VX_SUCCESS);
            for (u32 y = 0; y < rows; ++y) {
                const u32 x = y * 37 % columns;
                ASSERT_EQ(at<s16>(*object(out), x, y), scoreOf(metric, *object(in), *object(temp), x, y))
                    << "metric " << metric << ", " << width << " x " << height << ", at (" << x << ", " << y << ")";
            }
        }
    }
}

TEST_F(KernelWindows, WindowsAreComparedOneByOne)
{
    const u8 window[] = {1, 2, 9, 3, 4, 9}, temp[] = {0, 0, 3, 6}, weights[] = {1, 10, 0, 100}; // of 2 x 2 pixels
    const auto score = [&](zel::WindowComparison* compare, u32 norm) {
        s16 score = -1;
        compare(window, 3, temp, 2, 2, norm, weights, &score, nullptr);
        return score;
    };
    EXPECT_EQ(score(zelCompareHammingV, 2), (1 + 2 * 10 + 2 * 100) / 2);
    EXPECT_EQ(score(zelCompareL1V, 1), 5);
    EXPECT_EQ(score(zelCompareL2V, 2), 9 / 2);
    EXPECT_EQ(score(zelCompareL2NORMV, 1), 9 * 1024 / 5);
    EXPECT_EQ(score(zelCompareCCORRNormV, 10), s16(33 * 32768 / std::sqrt(30) / 10));
    EXPECT_EQ(score(zelCompareCCORRNormV, 6), s16(33 * 32768 / std::sqrt(30 * 45))); // 6 is the cut length of the template
    EXPECT_EQ(score(zelCompareHammingV, 0), 0);
    EXPECT_EQ(score(zelCompareL1V, 0), 0);
}

TEST_F(KernelWindows, TemplatesRefuseWhatDoesNotFit)
{
    const vx_image in = image(300, 300, U008), temp = image(5, 3, U008), out = image(9, 9, S016);
    const auto match = [&](vx_image temp, vx_enum metric, vx_image out) { return vxuMatchTemplate(c, in, temp, metric, out); };
    EXPECT_EQ(match(image(255, 257, U008), VX_COMPARE_L1, out), VX_SUCCESS);
    EXPECT_EQ(match(image(256, 256, U008), VX_COMPARE_L1, out), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(match(temp, VX_COMPARE_CCORR, out), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(match(temp, VX_COMPARE_CCORR_NORM + 1, out), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(match(temp, VX_COMPARE_L1, image(9, 9, U008)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(match(image(301, 1, U008), VX_COMPARE_L1, out), ZELVI_ERROR_BAD_PARAMETER);
    const vx_rectangle_t corner{0, 0, 5, 3};
    for (const vx_image withoutRows : {image(5, 3, U008), vxCreateImageFromROI(in, &corner)}) {
        object(withoutRows)->height = 0;
        EXPECT_EQ(match(withoutRows, VX_COMPARE_L1, out), ZELVI_ERROR_BAD_PARAMETER);
    }

    const u8 pixel = 0;
    s16 score = 0;
    EXPECT_EQ(matchtemplate(modeCpu, &pixel, 1, 1, 1, &pixel, 1, 1, 5, &score, 1, 1, 2), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(matchtemplate(modeGpu, &pixel, 1, 1, 1, &pixel, 1, 1, 0, &score, 1, 1, 2), ZELVI_ERROR_UNSUPPORTED_MODE);
}

TEST_F(KernelWindows, OpenOutputsFollowTheInputs)
{
    const vx_graph graph = vxCreateGraph(c);
    const auto open = [&] { return create<vx_image>(graph, 0u, 0u, VIRT); };
    const vx_image in = image(20, 10, U008), scores = open(), peaks = open();
    EXPECT_NE(vxMatchTemplateNode(graph, in, image(5, 3, U008), VX_COMPARE_L1, scores), nullptr);
    EXPECT_NE(vxNonMaxSuppressionNode(graph, scores, nullptr, 3, peaks), nullptr);
    ASSERT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    const Image& found = *object(peaks);
    EXPECT_EQ(std::tuple(found.width, found.height, found.format), std::tuple(16u, 8u, u32(S016)));
}
