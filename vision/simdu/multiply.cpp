// Products of images, or of an image and a value, scaled by powers of two.
#include "vision/reference/arithmetic/policy.h"
#include "vision/simdu/vectors.h"

using namespace zel;

extern "C" void zelElementMultiplyu8u16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                         u16* dst, u32 dstStride)
{
    const auto product = [](auto a, auto b) { return vmull_u8(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, product, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}

extern "C" void zelElementMultiplyf32V(const f32* src1, u32 width, u32 height, u32 src1Stride, const f32* src2, u32 src2Stride,
                                       f32* dst, u32 dstStride)
{
    const auto product = [](auto a, auto b) { return a * b; };
    eachVector(width, height, Plane{dst, dstStride}, product, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}

extern "C" zelStatus zelMultiplyScalarf32V(const f32* src, u32 width, u32 height, u32 srcStride, f32 scalar, f32* dst,
                                           u32 dstStride)
{
    const auto product = [=](auto a) { return a * scalar; };
    eachVector(width, height, Plane{dst, dstStride}, product, Plane{src, srcStride});
    return ZELVI_SUCCESS;
}

/// An operation that multiplies two vectors, and brings each half of the wide products back to their type.
template <class Narrow> static auto byteProducts(Narrow narrow)
{
    return [=](uint8x16_t a, uint8x16_t b) {
        return vcombine_u8(narrow(vmull_u8(vget_low_u8(a), vget_low_u8(b))), narrow(vmull_high_u8(a, b)));
    };
}
template <class Narrow> static auto wordProducts(Narrow narrow)
{
    return [=](int16x8_t a, int16x8_t b) {
        return vcombine_s16(narrow(vmull_s16(vget_low_s16(a), vget_low_s16(b))), narrow(vmull_high_s16(a, b)));
    };
}

extern "C" zelStatus zelElementMultiplyu8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                           u32 src2Stride, s8 scaleFactor, zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const int16x8_t left = vdupq_n_s16(-shiftFor16Bits(scaleFactor));
    const auto wrapped = byteProducts([=](uint16x8_t p) { return vmovn_u16(vrshlq_u16(p, left)); });
    const auto saturated = byteProducts([=](uint16x8_t p) { return vqmovn_u16(vqrshlq_u16(p, left)); });
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelElementMultiplyu8s16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                              u32 src2Stride, s8 scaleFactor, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    const int16x8_t left = vdupq_n_s16(-shiftFor16Bits(scaleFactor));
    const auto wrapped = [=](uint8x8_t a, uint8x8_t b) { return vreinterpretq_s16_u16(vrshlq_u16(vmull_u8(a, b), left)); };
    const auto saturated = [=](uint8x8_t a, uint8x8_t b) {
        return vreinterpretq_s16_u16(vminq_u16(vqrshlq_u16(vmull_u8(a, b), left), vdupq_n_u16(INT16_MAX)));
    };
    return eachVectorByPolicy(policyForWidenedProducts(policy, scaleFactor), width, height, Plane{dst, dstStride}, wrapped,
                              saturated, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}

extern "C" zelStatus zelElementMultiplys16V(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2,
                                            u32 src2Stride, s8 scaleFactor, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    const int32x4_t left = vdupq_n_s32(-shiftFor16Bits(scaleFactor));
    const auto wrapped = wordProducts([=](int32x4_t p) { return vmovn_s32(vrshlq_s32(p, left)); });
    const auto saturated = wordProducts([=](int32x4_t p) { return vqmovn_s32(vqrshlq_s32(p, left)); });
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelMultiplyScalars16V(const s16* src, u32 width, u32 height, u32 srcStride, s8 scalar, s8 shift, s16* dst,
                                           u32 dstStride)
{
    const int32x4_t left = vdupq_n_s32(-shiftFor16Bits(shift));
    const auto products = wordProducts([=](int32x4_t p) { return vqmovn_s32(vqrshlq_s32(p, left)); });
    const auto scaled = [=](int16x8_t a) { return products(a, vdupq_n_s16(scalar)); };
    eachVector(width, height, Plane<s16>{dst, dstStride}, scaled, Plane<const s16>{src, srcStride});
    return ZELVI_SUCCESS;
}
