/*
 * Scores templates against windows of an image in two stages: a term is added up over the pixels
 * of each window, then writeScores divides the sums by norms and cuts them to s16. compare does
 * this for many windows, band by band, with the summing function its caller chose. The exported
 * functions score one window each. All but the Hamming one go through compareOne, which has the
 * same two stages.
 */
#include "kernels/pixels/comparison.h"
#include "vision/core/scratch.h"
#include <algorithm>
#include <cmath>

using namespace zel;

static Term termOf(Comparison comparison)
{
    switch (comparison) {
    case Comparison::hamming: return Term::differingBits;
    case Comparison::l1: return Term::distance;
    case Comparison::correlationNorm: return Term::product;
    // Both l2 and l2Norm end here. They differ only in how writeScores divides.
    default: return Term::squaredDistance;
    }
}

// Relies on the order of the enum: whatever follows l2Norm also gets sums of squares.
static bool isNormalised(Comparison comparison) { return comparison >= Comparison::l2Norm; }

f64 zel::uncutNorm(Comparison comparison, u32 norm, Plane<const u8> temp, Size size)
{
    if (comparison != Comparison::correlationNorm) return norm;
    const u32 width = u32(size.width), height = u32(size.height), stride = u32(temp.stride);
    const f64 length = std::sqrt(f64(zelBlockDotProductu8C(temp.data, width, height, stride, temp.data, stride)));
    // A template whose squares add up to 50 has the length 7.07. A norm of 7 is taken for its cut
    // form and becomes 7.07, while a norm of 8 is kept.
    return u32(length) == norm ? length : norm;
}

// The minimum is taken before the cast, as huge quotients from nearlyNothing wouldn't fit s32.
static s16 scoreOf(f64 quotient) { return s16(s32(std::min(quotient, 32767.0))); }

/// The quotients of whole numbers, cut. The half keeps those that are whole from being rounded below.
static s16 divided(u32 sum, f64 reciprocal) { return scoreOf((sum + 0.5) * reciprocal); }

/// Stands for the length of a black window or template. Any distance from it gives the largest score, and a sum of 0 gives 0.
static constexpr f64 nearlyNothing = 1e-30;

void zel::writeScores(Comparison comparison, f64 norm, const u32* sums, const u32* squares, std::size_t count, s16* scores)
{
    // Keeps the divisions by `norm` below from dividing by zero. l2Norm has its own substitute for
    // a zero length.
    if (norm == 0 && comparison != Comparison::l2Norm) {
        std::fill_n(scores, count, 0);
        return;
    }
    const auto write = [=](auto score) {
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t i = 0; i < count; ++i) scores[i] = score(i);
    };
    switch (comparison) {
    case Comparison::l2Norm:
        return write([=](std::size_t i) {
            // The window's length is cut like the template's: squares of 50 give 7. With a sum of
            // 35 and a norm of 7 the score is 35 * 1024 / 49, cut to 731.
            const f64 length = s32(std::sqrt(f64(squares[i])));
            return scoreOf(sums[i] * 1024.0 / (std::max(length, nearlyNothing) * std::max(norm, nearlyNothing)));
        });
    case Comparison::correlationNorm:
        return write([=, factor = 32768 / norm](std::size_t i) {
            return scoreOf(sums[i] * factor / std::max(std::sqrt(f64(squares[i])), nearlyNothing));
        });
    // A norm of 3 turns a sum of 9 into 9.5 / 3, cut to 3, and a sum of 8 into 8.5 / 3, cut to 2.
    default: return write([=, reciprocal = 1 / norm](std::size_t i) { return divided(sums[i], reciprocal); });
    }
}

void zel::compare(WindowSums* addUp, Comparison comparison, const Template& t, Plane<const u8> image, Size windows,
                  Plane<s16> scores)
{
    // Larger images are compared in bands of equal height, which bounds the working memory.
    constexpr std::size_t mostWindows = 1920 * 1080;
    // 4000 x 3000 windows make 12000000 / 2073600 + 1 = 6 bands of 500 rows, and the buffers hold
    // 2000000 sums.
    const std::size_t bands = windows.width * windows.height / mostWindows + 1;
    const std::size_t height = (windows.height + bands - 1) / bands, count = windows.width * height;
    const Scratch<u32> sums(count), squares(isNormalised(comparison) ? count : 0);
    if (!sums || !squares) return;
    const f64 norm = uncutNorm(comparison, t.norm, {t.pixels, t.width}, {t.width, t.height});

    for (std::size_t top = 0; top < windows.height; top += height) {
        const Size size = {t.width, t.height}, band = {windows.width, std::min(height, windows.height - top)};
        // Bands count where windows begin, not the pixels they cover. The last windows of a band
        // read up to t.height - 1 rows beyond it.
        const Plane<const u8> pixels = {image.row(top), image.stride};
        // Has to exist before addUp runs, as it is asked afterwards whether memory was refused
        // meanwhile. In that case this band and those below keep their old scores.
        const MemoryWatch memory;
        addUp(termOf(comparison), t.pixels, size, pixels, band, sums.data());
        if (isNormalised(comparison)) addUp(Term::square, t.pixels, size, pixels, band, squares.data());
        if (memory.sawRefusal()) return;
        for (std::size_t y = 0; y < band.height; ++y) {
            const std::size_t first = y * band.width;
            const u32* const ownSquares = isNormalised(comparison) ? &squares[first] : nullptr;
            writeScores(comparison, norm, &sums[first], ownSquares, band.width, scores.row(top + y));
        }
    }
}

void zelCompareHammingV(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm,
                        const u8* weights, s16* score, u8*)
{
    // Adds the value of the XOR itself, not its number of set bits: 12 and 10 with a weight of 2
    // add 6 * 2 = 12. Template and weights are read without gaps, and only the window has a
    // stride.
    u32 sum = 0;
    for (std::size_t y = 0; y < tempHeight; ++y)
        for (std::size_t x = 0; x < tempWidth; ++x) sum += u8(window[y * srcStride + x] ^ *temp++) * *weights++;
    writeScores(Comparison::hamming, norm, &sum, nullptr, 1, score);
}

static void compareOne(Comparison comparison, const Template& t, const u8* window, u32 srcStride, s16* score)
{
    if (!score) return;
    u32 sum, square = 0;
    const Size size = {t.width, t.height};
    addUpWindowsV(termOf(comparison), t.pixels, size, {window, srcStride}, {1, 1}, &sum);
    if (isNormalised(comparison)) addUpWindowsV(Term::square, t.pixels, size, {window, srcStride}, {1, 1}, &square);
    // `square` stays 0 for comparisons that aren't normalised, and writeScores doesn't read it for
    // them.
    writeScores(comparison, uncutNorm(comparison, t.norm, {t.pixels, t.width}, size), &sum, &square, 1, score);
}

void zelCompareL1V(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm, const u8*,
                   s16* score, u8*)
{
    compareOne(Comparison::l1, {temp, tempWidth, tempHeight, norm}, window, srcStride, score);
}

void zelCompareL2V(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm, const u8*,
                   s16* score, u8*)
{
    compareOne(Comparison::l2, {temp, tempWidth, tempHeight, norm}, window, srcStride, score);
}

void zelCompareL2NORMV(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm, const u8*,
                       s16* score, u8*)
{
    compareOne(Comparison::l2Norm, {temp, tempWidth, tempHeight, norm}, window, srcStride, score);
}

void zelCompareCCORRNormV(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm, const u8*,
                          s16* score, u8*)
{
    compareOne(Comparison::correlationNorm, {temp, tempWidth, tempHeight, norm}, window, srcStride, score);
}
