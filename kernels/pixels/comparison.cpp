#include "kernels/pixels/comparison.h"
#include "vision/core/scratch.h"
#include <algorithm>
#include <cmath>

using namespace zel;

static s16 divided(u32 sum, u32 norm) { return s16(norm ? sum / norm : 0); }

static Term termOf(Comparison comparison)
{
    switch (comparison) {
    case Comparison::hamming: return Term::differingBits;
    case Comparison::l1: return Term::distance;
    case Comparison::correlationNorm: return Term::product;
    default: return Term::squaredDistance;
    }
}

static bool isNormalised(Comparison comparison) { return comparison >= Comparison::l2Norm; }

/// `squares` holds the sums of the windows' own squares, for normalised scores.
static void writeScores(Comparison comparison, u32 norm, const u32* sums, const u32* squares, std::size_t count, s16* scores)
{
    const f64 factor = comparison == Comparison::l2Norm ? 1024 : 32768;
    for (std::size_t i = 0; i < count; ++i) {
        u32 sum = sums[i];
        if (isNormalised(comparison)) {
            const u32 length = u32(std::sqrt(f64(squares[i])));
            if (length == 0) continue;
            sum = toInt<u32>(f64(sum) * factor / length);
        }
        scores[i] = divided(sum, norm);
    }
}

void zel::compare(WindowSums* addUp, Comparison comparison, const Template& t, Plane<const u8> image, Size windows,
                  Plane<s16> scores)
{
    // Larger images are compared in bands of equal height, which bounds the working memory.
    constexpr std::size_t mostWindows = 1920 * 1080;
    const std::size_t bands = windows.width * windows.height / mostWindows + 1;
    const std::size_t height = (windows.height + bands - 1) / bands, count = windows.width * height;
    const Scratch<u32> sums(count), squares(isNormalised(comparison) ? count : 0);
    if (!sums || !squares) return;

    for (std::size_t top = 0; top < windows.height; top += height) {
        const Size size = {t.width, t.height}, band = {windows.width, std::min(height, windows.height - top)};
        const Plane<const u8> pixels = {image.row(top), image.stride};
        const MemoryWatch memory;
        addUp(termOf(comparison), t.pixels, size, pixels, band, sums.data());
        if (isNormalised(comparison)) addUp(Term::square, t.pixels, size, pixels, band, squares.data());
        if (memory.sawRefusal()) return;
        for (std::size_t y = 0; y < band.height; ++y) {
            const std::size_t first = y * band.width;
            const u32* const ownSquares = isNormalised(comparison) ? &squares[first] : nullptr;
            writeScores(comparison, t.norm, &sums[first], ownSquares, band.width, scores.row(top + y));
        }
    }
}

void zelCompareHammingV(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm,
                        const u8* weights, s16* score, u8*)
{
    u32 sum = 0;
    for (std::size_t y = 0; y < tempHeight; ++y)
        for (std::size_t x = 0; x < tempWidth; ++x) sum += u8(window[y * srcStride + x] ^ *temp++) * *weights++;
    *score = divided(sum, norm);
}

static void compareOne(Comparison comparison, const Template& t, const u8* window, u32 srcStride, s16* score)
{
    if (!score) return;
    u32 sum, square = 0;
    const Size size = {t.width, t.height};
    addUpWindowsV(termOf(comparison), t.pixels, size, {window, srcStride}, {1, 1}, &sum);
    if (isNormalised(comparison)) addUpWindowsV(Term::square, t.pixels, size, {window, srcStride}, {1, 1}, &square);
    writeScores(comparison, t.norm, &sum, &square, 1, score);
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
