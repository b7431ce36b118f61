// Sums over windows of an image, of a term of each pixel and the pixel of a template at the same place.
#include "vision/reference/filters/window_sums.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>

using namespace zel;

static uint16x8x2_t words(uint8x16_t a) { return {vmovl_u8(vget_low_u8(a)), vmovl_high_u8(a)}; }
static uint16x8x2_t products(uint8x16_t a, uint8x16_t b)
{
    return {vmull_u8(vget_low_u8(a), vget_low_u8(b)), vmull_high_u8(a, b)};
}

/// All terms of two zeros are 0.
template <Term term> static uint16x8x2_t termsOf(uint8x16_t w, uint8x16_t t)
{
    switch (term) {
    case Term::differingBits: return words(veorq_u8(w, t));
    case Term::distance: return words(vabdq_u8(w, t));
    case Term::squaredDistance: return products(vabdq_u8(w, t), vabdq_u8(w, t));
    case Term::product: return products(w, t);
    default: return products(w, w);
    }
}

/// One window, with its columns in the lanes.
template <Term term> static u32 sumOfWindow(const u8* temp, Size size, const u8* window, std::size_t stride)
{
    uint32x4_t sums = vdupq_n_u32(0);
    u32 rest = 0;
    const auto load8 = [](const u8* pixels) { return vcombine_u8(vld1_u8(pixels), vdup_n_u8(0)); };
    for (std::size_t y = 0; y < size.height; ++y) {
        const u8 *const w = window + y * stride, *const t = temp + y * size.width;
        std::size_t x = 0;
        for (; x + 8 <= size.width; x += 8) sums = vpadalq_u16(sums, termsOf<term>(load8(w + x), load8(t + x)).val[0]);
        for (; x < size.width; ++x) {
            const uint16x8_t terms = termsOf<term>(vdupq_n_u8(w[x]), vdupq_n_u8(t[x])).val[0];
            rest += vgetq_lane_u16(terms, 0);
        }
    }
    return vaddvq_u32(sums) + rest;
}

template <Term term>
static void addUp(const u8* temp, Size size, const u8* windows, std::size_t stride, std::size_t count, u32* sums)
{
    if (count < 16) {
        for (std::size_t i = 0; i < count; ++i) sums[i] = sumOfWindow<term>(temp, size, windows + i, stride);
        return;
    }
    inGroupsOf16<4>(count, [&](std::size_t first, auto groups) { // a window in each lane
        uint32x4_t own[4 * groups] = {};
        for (std::size_t y = 0; y < size.height; ++y)
            for (std::size_t x = 0; x < size.width; ++x) {
                const u8* const pixels = windows + y * stride + first + x;
                const uint8x16_t pixel = vld1q_dup_u8(temp + y * size.width + x);
                for (std::size_t k = 0; k < groups; ++k) {
                    const uint16x8x2_t terms = termsOf<term>(vld1q_u8(pixels + 16 * k), pixel);
                    own[4 * k] = vaddw_u16(own[4 * k], vget_low_u16(terms.val[0]));
                    own[4 * k + 1] = vaddw_high_u16(own[4 * k + 1], terms.val[0]);
                    own[4 * k + 2] = vaddw_u16(own[4 * k + 2], vget_low_u16(terms.val[1]));
                    own[4 * k + 3] = vaddw_high_u16(own[4 * k + 3], terms.val[1]);
                }
            }
        for (std::size_t k = 0; k < 4 * groups; ++k) vst1q_u32(sums + first + 4 * k, own[k]);
    });
}

extern "C" void addUpWindowsV(Term term, const u8* temp, Size size, const u8* windows, std::size_t stride, std::size_t count,
                              u32* sums)
{
    switch (term) {
    case Term::differingBits: return addUp<Term::differingBits>(temp, size, windows, stride, count, sums);
    case Term::distance: return addUp<Term::distance>(temp, size, windows, stride, count, sums);
    case Term::squaredDistance: return addUp<Term::squaredDistance>(temp, size, windows, stride, count, sums);
    case Term::product: return addUp<Term::product>(temp, size, windows, stride, count, sums);
    case Term::square: return addUp<Term::square>(temp, size, windows, stride, count, sums);
    }
}
