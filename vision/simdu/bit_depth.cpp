// Images of 8 bits from such of 16, and back.
#include "vision/simdu/vectors.h"

using namespace zel;

// Widens bytes to signed words with a saturating shift to the left, and narrows words to bytes
// after an arithmetic shift to the right. One vector of shift counts is made per call and captured
// by the lambda that eachVector or eachVectorByPolicy applies.
extern "C" zelStatus zelConvertDepthu8s16V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 shift, s16* dst,
                                           u32 dstStride)
{
    // NEON reads the count as a signed byte, so 200 would shift right. At 15 every pixel but 0
    // already saturates, so the cap changes no result.
    const int16x8_t left = vdupq_n_s16(std::min<int>(shift, 15));
    const auto widened = [=](uint8x8_t p) { return vqshlq_s16(vreinterpretq_s16_u16(vmovl_u8(p)), left); };
    eachVector(srcWidth, srcHeight, Plane<s16>{dst, dstStride}, widened, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelConvertDepths16u8V(const s16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 shift,
                                           zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    // Negative counts shift right; by 15 only the sign is left, as with larger shifts.
    const int16x8_t left = vdupq_n_s16(-std::min<int>(shift, 15));
    // Without a shift, 300 becomes 44 here and 255 in the saturated version.
    const auto wrapped = [=](int16x8_t p) { return vmovn_u16(vreinterpretq_u16_s16(vshlq_s16(p, left))); };
    const auto saturated = [=](int16x8_t p) { return vqmovun_s16(vshlq_s16(p, left)); };
    return eachVectorByPolicy(policy, srcWidth, srcHeight, Plane{dst, dstStride}, wrapped, saturated, Plane{src, srcStride});
}
