/*
 * Scores image windows against a template, one score for each window position. `compare` splits a
 * run of horizontally adjacent windows into blocks of up to 64, `compareBlock` picks the term for
 * the measure, and `addUp` sums it over the template. The sums are then scaled if the measure asks
 * for it, divided by the norm and stored. The entry points for a single window go through
 * `compare` with a count of 1, except the weighted one, which has its own loop.
 */
#include "kernels/neon/comparison.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>

using namespace zel;

static constexpr std::size_t block = 64;   // sums that fit in registers

/// For each window the sum of term(pixel, template pixel), modulo 2^32.
template <class Term>
static void addUp(const Template& t, const u8* windows, std::size_t stride, std::size_t count, u32 (&sums)[block], Term term)
{
    const auto add = [&](std::size_t n) {
        // The totals stay in a local array until the end, because the byte pointers could
        // otherwise alias `sums`.
        u32 own[block] = {};
        for (std::size_t y = 0; y < t.height; ++y)
            for (std::size_t x = 0; x < t.width; ++x) {
                const u8 *const pixels = windows + y * stride + x, pixel = t.pixels[y * t.width + x];
                // Window i starts i pixels to the right of the first, so one template pixel meets
                // n neighbouring image pixels here.
                for (std::size_t i = 0; i < n; ++i) own[i] += term(pixels[i], pixel);
            }
        std::copy_n(own, n, sums);
    };
    // Passing the constant lets the compiler build a loop of fixed length for full blocks.
    if (count == block) add(block);
    else add(count);
}

static s16 divided(u32 sum, u32 norm) { return s16(norm ? sum / norm : 0); }

static void compareBlock(Comparison comparison, const Template& t, const u8* windows, std::size_t stride, std::size_t count,
                         s16* scores)
{
    u32 sums[block], squares[block];
    const auto sum = [&](auto term) { addUp(t, windows, stride, count, sums, term); };
    switch (comparison) {
    case Comparison::hamming: sum([](u8 w, u8 p) { return u8(w ^ p); }); break;
    case Comparison::l1: sum([](u8 w, u8 p) { return u16(std::abs(w - p)); }); break;
    case Comparison::correlationNorm: sum([](u8 w, u8 p) { return u16(w * p); }); break;
    default: sum([](u8 w, u8 p) { return u16(std::abs(w - p) * std::abs(w - p)); });
    }
    // Relies on the order of the enumerators: `l2Norm` and those after it are divided by the
    // length of the window.
    const bool isNormalised = comparison >= Comparison::l2Norm;
    const f64 factor = comparison == Comparison::l2Norm ? 1024 : 32768;
    if (isNormalised) addUp(t, windows, stride, count, squares, [](u8 w, u8) { return u16(w * w); });
    for (std::size_t i = 0; i < count; ++i) {
        if (isNormalised) {
            // For `l2Norm`, a sum of 50 and squares of 25 give length 5 and 50 * 1024 / 5 = 10240,
            // which a norm of 10 turns into 1024.
            const u32 length = u32(std::sqrt(f64(squares[i])));
            // Squares that add up to 0 give no divisor, and the score keeps the value the caller
            // had in it.
            if (length == 0) continue;
            sums[i] = toInt<u32>(f64(sums[i]) * factor / length);
        }
        scores[i] = divided(sums[i], t.norm);
    }
}

void zel::compare(Comparison comparison, const Template& t, const u8* windows, std::size_t stride, std::size_t count,
                  s16* scores)
{
    for (std::size_t i = 0; i < count; i += block)
        compareBlock(comparison, t, windows + i, stride, std::min(block, count - i), scores + i);
}

void zelCompareHammingV(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm,
                        const u8* weights, s16* score, u8*)
{
    u32 sum = 0;
    // Adds the XOR value itself times its weight: 5 ^ 3 = 6 with weight 2 adds 12. Template and
    // weights have no gaps between rows, so their pointers simply advance.
    for (std::size_t y = 0; y < tempHeight; ++y)
        for (std::size_t x = 0; x < tempWidth; ++x) sum += u8(window[y * srcStride + x] ^ *temp++) * *weights++;
    *score = divided(sum, norm);
}

// A null score makes the call do nothing. The weights and the last argument are ignored.
#define COMPARE(function, comparison)                                                                                         \
    void function(const u8* window, u32 srcStride, const u8* temp, u32 tempWidth, u32 tempHeight, u32 norm, const u8*,        \
                  s16* score, u8*)                                                                                            \
    {                                                                                                                         \
        if (score) compare(Comparison::comparison, {temp, tempWidth, tempHeight, norm}, window, srcStride, 1, score);         \
    }
COMPARE(zelCompareL1V, l1)
COMPARE(zelCompareL2V, l2)
COMPARE(zelCompareL2NORMV, l2Norm)
COMPARE(zelCompareCCORRNormV, correlationNorm)
