/*
 * Adds, subtracts, compares and thresholds images pixel by pixel, with s16 data on at least one
 * side of each operation. The entry points wrap pointers and strides in planes and pass a formula
 * to `each`, `eachPixel` or, for thresholds, `mark`. The formulas are generic lambdas over helpers
 * that exist twice, for NEON vectors and for single pixels, under the same names, so the entry
 * points are written once. Both sets of helpers must give the same results, and a change to one
 * needs the same change in the other.
 */
#include "kernels/pixels/arithmetic.h"
#ifdef __aarch64__
#include "vision/simdu/vectors.h"
#endif
#include <cstdlib>
#include <functional>

using namespace zel;

// With NEON, sixteen-bit results saturate in one instruction, so there `each` hands vectors to a formula, elsewhere single
// pixels. Everything else the compiler does as well from plain loops.
#ifdef __aarch64__
static constexpr auto each = []<class... Arguments>(Arguments... arguments) { eachVector(arguments...); };
static int16x8_t words(int16x8_t a) { return a; }
// Bytes are widened without sign, so 200 stays 200 and fits a signed lane.
static int16x8_t words(uint8x8_t a) { return vreinterpretq_s16_u16(vmovl_u8(a)); }
static int16x8_t sum(auto a, auto b) { return vqaddq_s16(words(a), words(b)); }
static int16x8_t difference(auto a, auto b) { return vqsubq_s16(words(a), words(b)); }
// The absolute value has to saturate as well: -32768 - 32767 stops at -32768, which vqabsq_s16
// turns into 32767, while a plain vabsq_s16 would leave it negative.
static int16x8_t distance(auto a, auto b) { return vqabsq_s16(difference(a, b)); }
#else
static constexpr auto each = []<class... Arguments>(Arguments... arguments) { eachPixel(arguments...); };
// The arguments arrive as s32, so the exact result is known before it is clamped: 32760 + 10 =
// 32770 becomes 32767.
static s16 sum(s32 a, s32 b) { return clampTo<s16>(a + b); }
static s16 difference(s32 a, s32 b) { return clampTo<s16>(a - b); }
// Distances run from 0 to 65535, so only the upper limit needs a check.
static s16 distance(s32 a, s32 b) { return s16(std::min(std::abs(a - b), 32767)); }
#endif

// With NEON the helpers are templates, which cannot be passed as arguments by name alone. These
// lambdas can, and they settle the types when called.
static constexpr auto saturatedSum = [](auto a, auto b) { return sum(a, b); };
static constexpr auto saturatedDifference = [](auto a, auto b) { return difference(a, b); };
static constexpr auto saturatedDistance = [](auto a, auto b) { return distance(a, b); };

// srcStride applies to both sources, and the unnamed parameter is ignored.
void zelAbsDiffs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, u32, s16* dst, u32 dstStride)
{
    each(width, height, Plane<s16>{dst, dstStride}, saturatedDistance, Plane<const s16>{src1, srcStride},
         Plane<const s16>{src2, srcStride});
}

void zelAbsDiffu8s16V(const u8* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                      u32 dstStride)
{
    each(width, height, Plane<s16>{dst, dstStride}, saturatedDistance, Plane<const u8>{src1, src1Stride},
         Plane<const s16>{src2, src2Stride});
}

void zelAccumulateV(const u8* src, u32 width, u32 height, u32 srcStride, s16* accum, u32 accumStride)
{
    const auto added = [](auto pixel, auto old) { return sum(pixel, old); };
    // accum is both the second source and the destination, so the total from earlier calls carries
    // on.
    each(width, height, Plane<s16>{accum, accumStride}, added, Plane<const u8>{src, srcStride},
         Plane<const s16>{accum, accumStride});
}

void zelAccumulateSquareV(const u8* src, u32 width, u32 height, u32 srcStride, s8 shift, s16* accum, u32 accumStride)
{
    // A square can reach 65025, which does not fit s16, so the work is done in int. With shift 4 a
    // pixel of 200 adds 40000 >> 4 = 2500, and an old value of 31000 then stops at 32767. The
    // addend is never negative, so there is no lower limit to check.
    eachPixel(
        width, height, Plane<s16>{accum, accumStride},
        [shift](u8 p, s16 old) { return s16(std::min(old + (p * p >> shift), 32767)); }, Plane<const u8>{src, srcStride},
        Plane<const s16>{accum, accumStride});
}

/// `exact` takes single pixels, and the result keeps its low bits. `saturated` takes what `each` hands over.
template <class A, class B, class Exact, class Saturated>
static void combine(const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride,
                    zelConvertPolicy policy, s16* dst, u32 dstStride, Exact exact, Saturated saturated)
{
    const Plane<s16> result{dst, dstStride};
    const Plane<const A> first{src1, src1Stride};
    const Plane<const B> second{src2, src2Stride};
    // The operands are promoted to int, so `exact` cannot overflow, and the cast then drops the
    // upper bits: 32760 + 10 = 32770 becomes -32766.
    const auto wrapped = [=](A a, B b) { return s16(exact(a, b)); };
    if (policy == ZELVI_CONVERT_POLICY_WRAP) eachPixel(width, height, result, wrapped, first, second);
    else each(width, height, result, saturated, first, second);
}

// Two bytes add up to at most 510, so both policies give the same result here.
void zelAddu8u8s16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                    zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    combine(src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, std::plus(), saturatedSum);
}

void zelAddu8s16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                  zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    combine(src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, std::plus(), saturatedSum);
}

void zelAdds16u8V(const s16* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                  zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    combine(src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, std::plus(), saturatedSum);
}

// The order of the sources matters: 5 - -32768 = 32773 becomes 32767 when clamped and -32763 when
// wrapped.
void zelSubtractu8s16s16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                          zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    combine(src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, std::minus(), saturatedDifference);
}

void zelSubtracts16u8s16V(const s16* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                          zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    combine(src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, std::minus(), saturatedDifference);
}

// The smaller of two s16 values is itself an s16, so nothing needs clamping and `eachPixel` serves
// every platform.
void zelMins16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                u32 dstStride)
{
    eachPixel(
        width, height, Plane<s16>{dst, dstStride}, [](s16 a, s16 b) { return std::min(a, b); },
        Plane<const s16>{src1, src1Stride}, Plane<const s16>{src2, src2Stride});
}

void zelMaxs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                u32 dstStride)
{
    eachPixel(
        width, height, Plane<s16>{dst, dstStride}, [](s16 a, s16 b) { return std::max(a, b); },
        Plane<const s16>{src1, src1Stride}, Plane<const s16>{src2, src2Stride});
}

#ifdef __aarch64__
/// Marks the pixels for which a test on vectors holds.
template <class Test> static void mark(u32 width, u32 height, Plane<const s16> src, Plane<u8> dst, u8 yes, u8 no, Test test)
{
    const auto marks = [=](int16x8x2_t p) {
        // Each test yields eight lanes of all ones or all zeros. Taking every second byte
        // therefore loses nothing and packs both halves into sixteen byte masks in pixel order.
        const uint8x16_t holds = vuzp1q_u8(vreinterpretq_u8_u16(test(p.val[0])), vreinterpretq_u8_u16(test(p.val[1])));
        // Takes the bits of `yes` where the mask is set and those of `no` elsewhere, without a
        // branch.
        return vbslq_u8(holds, vdupq_n_u8(yes), vdupq_n_u8(no));
    };
    // Sixteen output bytes fill one vector but need two vectors of s16 input, hence the pair that
    // `marks` receives.
    eachVector<Pace{.lanes = 16}>(width, height, dst, marks, src);
}
// The comparison is strict, so a pixel equal to the level gets the false value.
static uint16x8_t isAbove(int16x8_t p, s16 level) { return vcgtq_s16(p, vdupq_n_s16(level)); }
static uint16x8_t isWithin(int16x8_t p, s16 lower, s16 upper)
{
    // Both bounds are inclusive. If lower is greater than upper, no pixel passes.
    return vcgeq_s16(p, vdupq_n_s16(lower)) & vcleq_s16(p, vdupq_n_s16(upper));
}
#else
template <class Test> static void mark(u32 width, u32 height, Plane<const s16> src, Plane<u8> dst, u8 yes, u8 no, Test test)
{
    eachPixel(width, height, dst, [=](s16 p) { return test(p) ? yes : no; }, src);
}
static bool isAbove(s16 p, s16 level) { return p > level; }
// The single & evaluates both comparisons, which leaves the loop free of a branch between them.
static bool isWithin(s16 p, s16 lower, s16 upper) { return (p >= lower) & (p <= upper); }
#endif

void zelThresholds16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16 threshold, u8 trueValue,
                      u8 falseValue)
{
    // `auto` lets the same lambda take a vector or a single pixel, whichever `mark` passes, and
    // overloads of `isAbove` are not needed.
    mark(width, height, {src, srcStride}, {dst, dstStride}, trueValue, falseValue,
         [=](auto p) { return isAbove(p, threshold); });
}

void zelThresholdRanges16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16 lower, s16 upper,
                           u8 trueValue, u8 falseValue)
{
    mark(width, height, {src, srcStride}, {dst, dstStride}, trueValue, falseValue,
         [=](auto p) { return isWithin(p, lower, upper); });
}
