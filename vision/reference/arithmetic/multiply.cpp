// Products of images, or of an image and a value, scaled by powers of two.
#include "vision/core/elementwise.h"

using namespace zel;

IMAGES(void, zelElementMultiplyu8u16, u8, u8, u16, a* b)
IMAGES(void, zelElementMultiplyf32, f32, f32, f32, a* b)
IMAGE_AND_SCALAR(zelMultiplyScalarf32, f32, a* b)

SCALED_PRODUCTS(zelElementMultiplyu8, u8, u8, shiftRight(a* b, shift), shiftRightClamped<u8>(a* b, shift))
SCALED_PRODUCTS(zelElementMultiplyu8s16, u8, s16, shiftRight(a* b, shift), shiftRightClamped<s16>(a* b, shift))
SCALED_PRODUCTS(zelElementMultiplys16, s16, s16, shiftRight(a* b, shift), shiftRightClamped<s16>(a* b, shift))

extern "C" zelStatus zelMultiplyScalars16C(const s16* src, u32 width, u32 height, u32 srcStride, s8 scalar, s8 shift, s16* dst,
                                           u32 dstStride)
{
    eachPixel(
        width, height, Plane<s16>{dst, dstStride},
        [scalar, by = shiftFor16Bits(shift)](s16 a) { return shiftRightClamped<s16>(a * scalar, by); },
        Plane<const s16>{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelMultiplyScalars16C, zelMultiplyScalars16V)
