/*
 * Writes the absolute difference of two images, pixel by pixel, into a sixteen-bit image. Both
 * entry points wrap pointers and strides in planes and hand a generic lambda to `each`, which
 * gives it vectors of eight lanes on AArch64 and single pixels elsewhere. The `difference` chosen
 * by the build does the arithmetic.
 */
#include "kernels/neon/arithmetic.h"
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
// Both steps must saturate: -32768 - 32767 stops at -32768, whose absolute value then stops at
// 32767.
static int16x8_t difference(auto a, auto b) { return vqabsq_s16(vqsubq_s16(words(a), words(b))); }
#else
static constexpr auto each = []<class... Arguments>(Arguments... arguments) { eachPixel(arguments...); };
static s16 difference(s32 a, s32 b) { return s16(std::min(std::abs(a - b), 32767)); }
#endif

void zelAbsDiffs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, u32, s16* dst, u32 dstStride)
{
    each(width, height, Plane<s16>{dst, dstStride}, [](auto a, auto b) { return difference(a, b); },
         Plane<const s16>{src1, srcStride}, Plane<const s16>{src2, srcStride});
}

void zelAbsDiffu8s16V(const u8* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                      u32 dstStride)
{
    each(width, height, Plane<s16>{dst, dstStride}, [](auto a, auto b) { return difference(a, b); },
         Plane<const u8>{src1, src1Stride}, Plane<const s16>{src2, src2Stride});
}
