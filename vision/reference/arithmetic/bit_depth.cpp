// Images of 8 bits from such of 16, and back.
#include "vision/core/pixels.h"
#include "vision/reference/arithmetic/policy.h"

using namespace zel;

extern "C" zelStatus zelConvertDepthu8s16C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 shift, s16* dst,
                                           u32 dstStride)
{
    eachPixel(
        srcWidth, srcHeight, Plane<s16>{dst, dstStride},
        [left = std::min<u32>(shift, 15)](u8 p) { return std::min(p << left, INT16_MAX); }, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelConvertDepthu8s16C, zelConvertDepthu8s16V)

extern "C" zelStatus zelConvertDepths16u8C(const s16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 shift,
                                           zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const u32 right = std::min<u32>(shift, 15);
    const auto wrapped = [=](s16 p) { return p >> right; };
    const auto saturated = [=](s16 p) { return clampTo<u8>(p >> right); };
    return eachPixelByPolicy(policy, srcWidth, srcHeight, Plane{dst, dstStride}, wrapped, saturated, Plane{src, srcStride});
}
ZEL_NEON(zelConvertDepths16u8C, zelConvertDepths16u8V)
