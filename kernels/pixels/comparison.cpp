#include "kernels/pixels/comparison.h"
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

static constexpr std::size_t block = 1024; // windows that are compared together

static void compareBlock(WindowSums* addUp, Comparison comparison, const Template& t, const u8* windows, std::size_t stride,
                         std::size_t count, s16* scores)
{
    u32 sums[block], squares[block];
    const Size size = {t.width, t.height};
    addUp(termOf(comparison), t.pixels, size, windows, stride, count, sums);
    const bool isNormalised = comparison >= Comparison::l2Norm;
    const f64 factor = comparison == Comparison::l2Norm ? 1024 : 32768;
    if (isNormalised) addUp(Term::square, t.pixels, size, windows, stride, count, squares);
    for (std::size_t i = 0; i < count; ++i) {
        if (isNormalised) {
            const u32 length = u32(std::sqrt(f64(squares[i])));
            if (length == 0) continue;
            sums[i] = toInt<u32>(f64(sums[i]) * factor / length);
        }
        scores[i] = divided(sums[i], t.norm);
    }
}

void zel::compare(WindowSums* addUp, Comparison comparison, const Template& t, const u8* windows, std::size_t stride,
                  std::size_t count, s16* scores)
{
    for (std::size_t i = 0; i < count; i += block)
        compareBlock(addUp, comparison, t, windows + i, stride, std::min(block, count - i), scores + i);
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
    if (score) compare(addUpWindowsV, comparison, t, window, srcStride, 1, score);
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
