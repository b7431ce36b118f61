// Products of images, or of an image and a value, scaled by powers of two.
#include "vision/simdu/vectors.h"

using namespace zel;

IMAGES(void, zelElementMultiplyu8u16, u8, u8, u16, vmull_u8(a, b))
IMAGES(void, zelElementMultiplyf32, f32, f32, f32, a* b)
IMAGE_AND_SCALAR(zelMultiplyScalarf32, f32, a* b)

/// Brings all products of two vectors into another type.
template <class Narrow> static uint8x16_t products(uint8x16_t a, uint8x16_t b, Narrow narrow)
{
    return vcombine_u8(narrow(vmull_u8(vget_low_u8(a), vget_low_u8(b))), narrow(vmull_high_u8(a, b)));
}
template <class Narrow> static int16x8_t products(int16x8_t a, int16x8_t b, Narrow narrow)
{
    return vcombine_s16(narrow(vmull_s16(vget_low_s16(a), vget_low_s16(b))), narrow(vmull_high_s16(a, b)));
}

SCALED_PRODUCTS(zelElementMultiplyu8, u8, u8,
                products(a, b, [=](auto p) { return vmovn_u16(vrshlq_u16(p, vdupq_n_s16(-shift))); }),
                products(a, b, [=](auto p) { return vqmovn_u16(vqrshlq_u16(p, vdupq_n_s16(-shift))); }))
SCALED_PRODUCTS(zelElementMultiplyu8s16, u8, s16, vreinterpretq_s16_u16(vrshlq_u16(vmull_u8(a, b), vdupq_n_s16(-shift))),
                vreinterpretq_s16_u16(vminq_u16(vqrshlq_u16(vmull_u8(a, b), vdupq_n_s16(-shift)), vdupq_n_u16(32767))))
SCALED_PRODUCTS(zelElementMultiplys16, s16, s16,
                products(a, b, [=](auto p) { return vmovn_s32(vrshlq_s32(p, vdupq_n_s32(-shift))); }),
                products(a, b, [=](auto p) { return vqmovn_s32(vqrshlq_s32(p, vdupq_n_s32(-shift))); }))

extern "C" zelStatus zelMultiplyScalars16V(const s16* src, u32 width, u32 height, u32 srcStride, s8 scalar, s8 shift, s16* dst,
                                           u32 dstStride)
{
    const int32x4_t left = vdupq_n_s32(-shiftFor16Bits(shift));
    const auto scaled = [=](int16x8_t a) {
        return products(a, vdupq_n_s16(scalar), [=](int32x4_t p) { return vqmovn_s32(vqrshlq_s32(p, left)); });
    };
    eachVector(width, height, Plane<s16>{dst, dstStride}, scaled, Plane<const s16>{src, srcStride});
    return ZELVI_SUCCESS;
}
