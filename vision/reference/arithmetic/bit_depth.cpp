// Images of 8 bits from such of 16, and back.
#include "vision/core/pixels.h"

using namespace zel;

extern "C" zelStatus zelConvertDepthu8s16C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 shift, s16* dst,
                                           u32 dstStride)
{
    eachPixel(
        srcWidth, srcHeight, Plane<s16>{dst, dstStride},
        [left = std::min<u32>(shift, 15)](u8 p) { return std::min(p << left, 32767); }, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelConvertDepthu8s16C, zelConvertDepthu8s16V)

extern "C" zelStatus zelConvertDepths16u8C(const s16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8 shift,
                                           zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const auto run = [&](auto formula) {
        eachPixel(srcWidth, srcHeight, Plane<u8>{dst, dstStride}, formula, Plane<const s16>{src, srcStride});
    };
    const u32 right = std::min<u32>(shift, 15);
    return withPolicy(policy, run, [=](s16 p) { return p >> right; }, [=](s16 p) { return clampTo<u8>(p >> right); });
}
ZEL_NEON(zelConvertDepths16u8C, zelConvertDepths16u8V)
