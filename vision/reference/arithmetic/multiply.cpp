// Products of images, or of an image and a value, scaled by powers of two.
#include "vision/core/pixels.h"
#include "vision/reference/arithmetic/policy.h"

using namespace zel;

// Multiplies two images element by element, or one image by a value. Products that need no scaling
// go straight to eachPixel(). The scaled products of two images share scaledProducts(), which
// turns the scale into a shift once and offers a wrapping and a saturating formula, between which
// the policy decides. The scaled product with a scalar has no policy and always saturates.
extern "C" void zelElementMultiplyu8u16C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                         u16* dst, u32 dstStride)
{
    // The largest product, 255 * 255 = 65025, fits in u16, so there is nothing to scale or clamp.
    const auto product = [](u8 a, u8 b) { return a * b; };
    eachPixel(width, height, Plane{dst, dstStride}, product, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}
ZEL_NEON(zelElementMultiplyu8u16C, zelElementMultiplyu8u16V)

extern "C" void zelElementMultiplyf32C(const f32* src1, u32 width, u32 height, u32 src1Stride, const f32* src2, u32 src2Stride,
                                       f32* dst, u32 dstStride)
{
    const auto product = [](f32 a, f32 b) { return a * b; };
    eachPixel(width, height, Plane{dst, dstStride}, product, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}
ZEL_NEON(zelElementMultiplyf32C, zelElementMultiplyf32V)

extern "C" zelStatus zelMultiplyScalarf32C(const f32* src, u32 width, u32 height, u32 srcStride, f32 scalar, f32* dst,
                                           u32 dstStride)
{
    const auto product = [=](f32 a) { return a * scalar; };
    eachPixel(width, height, Plane{dst, dstStride}, product, Plane{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelMultiplyScalarf32C, zelMultiplyScalarf32V)

/// The products divided by 2^scaleFactor.
template <class T, class D>
static zelStatus scaledProducts(Plane<const T> src1, Plane<const T> src2, u32 width, u32 height, s8 scaleFactor,
                                zelConvertPolicy policy, Plane<D> dst)
{
    const int shift = shiftFor16Bits(scaleFactor);
    // Both factors are promoted to int, which holds even the largest product of two s16, 2^30.
    const auto wrapped = [=](T a, T b) { return shiftRight(a * b, shift); };
    // With a shift of 1 and D = u8, 20 * 30 = 600 becomes 300, which is clamped to 255. Wrapped to
    // a byte, it would be 44.
    const auto saturated = [=](T a, T b) { return shiftRightClamped<D>(a * b, shift); };
    return eachPixelByPolicy(policy, width, height, dst, wrapped, saturated, src1, src2);
}

extern "C" zelStatus zelElementMultiplyu8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                           u32 src2Stride, s8 scaleFactor, zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return scaledProducts<u8, u8>({src1, src1Stride}, {src2, src2Stride}, width, height, scaleFactor, policy, {dst, dstStride});
}
ZEL_NEON(zelElementMultiplyu8C, zelElementMultiplyu8V)

extern "C" zelStatus zelElementMultiplyu8s16C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                              u32 src2Stride, s8 scaleFactor, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    // Unscaled products can exceed the 32767 of s16, but halved they are 32512 at most. So the
    // policy makes no difference at a scaleFactor of 1, and it is chosen with the scale in view.
    return scaledProducts<u8, s16>({src1, src1Stride}, {src2, src2Stride}, width, height, scaleFactor,
                                   policyForWidenedProducts(policy, scaleFactor), {dst, dstStride});
}
ZEL_NEON(zelElementMultiplyu8s16C, zelElementMultiplyu8s16V)

extern "C" zelStatus zelElementMultiplys16C(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2,
                                            u32 src2Stride, s8 scaleFactor, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    // Even a scaleFactor of 15 leaves one case for the policy: -32768 times itself becomes 32768,
    // one more than s16 can hold.
    return scaledProducts<s16, s16>({src1, src1Stride}, {src2, src2Stride}, width, height, scaleFactor, policy,
                                    {dst, dstStride});
}
ZEL_NEON(zelElementMultiplys16C, zelElementMultiplys16V)

extern "C" zelStatus zelMultiplyScalars16C(const s16* src, u32 width, u32 height, u32 srcStride, s8 scalar, s8 shift, s16* dst,
                                           u32 dstStride)
{
    // The shift is worked out once, in the capture. The product stays within 2^22, so int holds it
    // before the clamp: 1000 * 100 with a shift of 1 is 50000 and ends as 32767.
    eachPixel(
        width, height, Plane<s16>{dst, dstStride},
        [scalar, by = shiftFor16Bits(shift)](s16 a) { return shiftRightClamped<s16>(a * scalar, by); },
        Plane<const s16>{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelMultiplyScalars16C, zelMultiplyScalars16V)
