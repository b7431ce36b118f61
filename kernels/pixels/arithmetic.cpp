#include "kernels/pixels/arithmetic.h"
#ifdef __aarch64__
#include "vision/simdu/vectors.h"
#endif
#include <cstdlib>

using namespace zel;

// Sixteen-bit results saturate in one instruction. Everything else the compiler does as well from plain loops.
#ifdef __aarch64__
static constexpr auto each = []<class... Arguments>(Arguments... arguments) { eachVector(arguments...); };
static int16x8_t words(int16x8_t a) { return a; }
static int16x8_t words(uint8x8_t a) { return vreinterpretq_s16_u16(vmovl_u8(a)); }
static int16x8_t sum(auto a, auto b) { return vqaddq_s16(words(a), words(b)); }
static int16x8_t difference(auto a, auto b) { return vqsubq_s16(words(a), words(b)); }
static int16x8_t distance(auto a, auto b) { return vqabsq_s16(difference(a, b)); }
#else
static constexpr auto each = []<class... Arguments>(Arguments... arguments) { eachPixel(arguments...); };
static s16 sum(s32 a, s32 b) { return clampTo<s16>(a + b); }
static s16 difference(s32 a, s32 b) { return clampTo<s16>(a - b); }
static s16 distance(s32 a, s32 b) { return s16(std::min(std::abs(a - b), 32767)); }
#endif

void zelAbsDiffs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, u32, s16* dst, u32 dstStride)
{
    each(
        width, height, Plane<s16>{dst, dstStride}, [](auto a, auto b) { return distance(a, b); },
        Plane<const s16>{src1, srcStride}, Plane<const s16>{src2, srcStride});
}

void zelAbsDiffu8s16V(const u8* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                      u32 dstStride)
{
    each(
        width, height, Plane<s16>{dst, dstStride}, [](auto a, auto b) { return distance(a, b); },
        Plane<const u8>{src1, src1Stride}, Plane<const s16>{src2, src2Stride});
}

void zelAccumulateV(const u8* src, u32 width, u32 height, u32 srcStride, s16* accum, u32 accumStride)
{
    each(
        width, height, Plane<s16>{accum, accumStride}, [](auto a, auto b) { return sum(a, b); },
        Plane<const u8>{src, srcStride}, Plane<const s16>{accum, accumStride});
}

void zelAccumulateSquareV(const u8* src, u32 width, u32 height, u32 srcStride, s8 shift, s16* accum, u32 accumStride)
{
    eachPixel(
        width, height, Plane<s16>{accum, accumStride},
        [shift](u8 p, s16 old) { return s16(std::min(old + (p * p >> shift), 32767)); }, Plane<const u8>{src, srcStride},
        Plane<const s16>{accum, accumStride});
}

#define MIXED_SUM(name, A, B, wrapped, saturated)                                                                           \
    void name(const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride, zelConvertPolicy policy, \
              s16* dst, u32 dstStride)                                                                                      \
    {                                                                                                                       \
        const Plane<s16> d{dst, dstStride};                                                                                 \
        const Plane<const A> first{src1, src1Stride};                                                                       \
        const Plane<const B> second{src2, src2Stride};                                                                      \
        if (policy == ZELVI_CONVERT_POLICY_WRAP)                                                                            \
            eachPixel(width, height, d, [](A a, B b) { return s16(wrapped); }, first, second);                              \
        else each(width, height, d, [](auto a, auto b) { return saturated; }, first, second);                               \
    }
MIXED_SUM(zelAddu8u8s16V, u8, u8, a + b, sum(a, b))
MIXED_SUM(zelAddu8s16V, u8, s16, a + b, sum(a, b))
MIXED_SUM(zelAdds16u8V, s16, u8, a + b, sum(a, b))
MIXED_SUM(zelSubtractu8s16s16V, u8, s16, a - b, difference(a, b))
MIXED_SUM(zelSubtracts16u8s16V, s16, u8, a - b, difference(a, b))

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
        const uint8x16_t holds = vuzp1q_u8(vreinterpretq_u8_u16(test(p.val[0])), vreinterpretq_u8_u16(test(p.val[1])));
        return vbslq_u8(holds, vdupq_n_u8(yes), vdupq_n_u8(no));
    };
    eachVector<Pace{.lanes = 16}>(width, height, dst, marks, src);
}
static uint16x8_t isAbove(int16x8_t p, s16 level) { return vcgtq_s16(p, vdupq_n_s16(level)); }
static uint16x8_t isWithin(int16x8_t p, s16 lower, s16 upper)
{
    return vcgeq_s16(p, vdupq_n_s16(lower)) & vcleq_s16(p, vdupq_n_s16(upper));
}
#else
template <class Test> static void mark(u32 width, u32 height, Plane<const s16> src, Plane<u8> dst, u8 yes, u8 no, Test test)
{
    eachPixel(width, height, dst, [=](s16 p) { return test(p) ? yes : no; }, src);
}
static bool isAbove(s16 p, s16 level) { return p > level; }
static bool isWithin(s16 p, s16 lower, s16 upper) { return (p >= lower) & (p <= upper); }
#endif

void zelThresholds16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16 threshold, u8 trueValue,
                      u8 falseValue)
{
    mark(width, height, {src, srcStride}, {dst, dstStride}, trueValue, falseValue,
         [=](auto p) { return isAbove(p, threshold); });
}

void zelThresholdRanges16V(const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, s16 lower, s16 upper,
                           u8 trueValue, u8 falseValue)
{
    mark(width, height, {src, srcStride}, {dst, dstStride}, trueValue, falseValue,
         [=](auto p) { return isWithin(p, lower, upper); });
}
