/*
 * Converts images between integer types of different widths. The exported functions only fix the
 * two types, through their pointers, and pass everything on to widen or narrow. Those build a
 * formula for one pixel and let eachPixel apply it to the image.
 */
#include "kernels/pixels/depth.h"
#include "vision/core/pixels.h"

using namespace zel;

template <class S, class D>
static void widen(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, D* dst, u32 dstStride)
{
    // Shifting 32 bits by 32 or more is undefined, hence the limit of 31. The value is
    // sign-extended first and shifted as unsigned, which is defined for negative values too. The
    // cast to D drops the high bits: 200 << 9 is 102400, which a u16 keeps as 36864.
    const auto widened = [left = std::min<u32>(shift, 31)](S value) { return D(u32(s32(value)) << left); };
    eachPixel(width, height, Plane<D>{dst, dstStride}, widened, Plane<const S>{src, srcStride});
}

void zelConvertDepthu8u16V(const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, u16* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

void zelConvertDepthu8u32V(const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, u32* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

void zelConvertDepthu8s32V(const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s32* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

void zelConvertDepthu16u32V(const u16* src, u32 width, u32 height, u32 srcStride, u8 shift, u32* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

void zelConvertDepthu16s32V(const u16* src, u32 width, u32 height, u32 srcStride, u8 shift, s32* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

// Negative pixels wrap: -1 with a shift of 4 becomes 4294967280. The s32 variant gives -16 from
// the same bits.
void zelConvertDepths16u32V(const s16* src, u32 width, u32 height, u32 srcStride, u8 shift, u32* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

void zelConvertDepths16s32V(const s16* src, u32 width, u32 height, u32 srcStride, u8 shift, s32* dst, u32 dstStride)
{
    widen(src, width, height, srcStride, shift, dst, dstStride);
}

template <class S, class D>
static void narrow(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, D* dst, u32 dstStride)
{
    const u32 right = std::min<u32>(shift, 31);
    // Takes the formula as a parameter, so the policy is settled once for the image and not for
    // each pixel.
    const auto run = [&](auto formula) {
        eachPixel(width, height, Plane<D>{dst, dstStride}, formula, Plane<const S>{src, srcStride});
    };
    const auto wrapped = [=](S value) { return D(value >> right); };
    // Clamping comes after the shift: 1000 >> 2 is 250 and fits u8, whereas clamping first would
    // leave 255 >> 2 = 63. Without a shift, 300 saturates to 255 but wraps to 44.
    const auto saturated = [=](S value) { return clampTo<D>(value >> right); };
    withPolicy(policy, run, wrapped, saturated);
}

void zelConvertDepthu16u8V(const u16* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, u8* dst,
                           u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}

void zelConvertDepthu32u8V(const u32* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, u8* dst,
                           u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}

void zelConvertDepthu32u16V(const u32* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, u16* dst,
                            u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}

// The source is unsigned, so saturation only cuts at the top: 40000 becomes 32767. Wrapped, it
// turns into -25536.
void zelConvertDepthu32s16V(const u32* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, s16* dst,
                            u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}

// Signed sources shift arithmetically, so -5 >> 1 is -3. That saturates to 0 and wraps to 253.
void zelConvertDepths32u8V(const s32* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, u8* dst,
                           u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}

void zelConvertDepths32u16V(const s32* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, u16* dst,
                            u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}

void zelConvertDepths32s16V(const s32* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, s16* dst,
                            u32 dstStride)
{
    narrow(src, width, height, srcStride, shift, policy, dst, dstStride);
}
