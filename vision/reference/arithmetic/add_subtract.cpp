// Sums and differences of images, or of an image and a value.
#include "vision/core/pixels.h"
#include "vision/reference/arithmetic/policy.h"

using namespace zel;

extern "C" void zelImageDiffu8C(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto difference = [](u8 a, u8 b) { return std::max(a - b, 0); };
    eachPixel(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelImageDiffu8C, zelImageDiffu8V)

extern "C" void zelImageDiffs16C(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, s16* dst,
                                 u32 dstStride)
{
    const auto difference = [](s16 a, s16 b) { return clampTo<s16>(a - b); };
    eachPixel(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelImageDiffs16C, zelImageDiffs16V)

extern "C" void zelImageDifff32C(const f32* src1, const f32* src2, u32 width, u32 height, u32 srcStride, f32* dst,
                                 u32 dstStride)
{
    const auto difference = [](f32 a, f32 b) { return a - b; };
    eachPixel(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelImageDifff32C, zelImageDifff32V)

extern "C" void zelImageDiffu8s8C(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, s8* dst, u32 dstStride)
{
    const auto difference = [](u8 a, u8 b) { return (a >> 1) - (b >> 1); };
    eachPixel(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}
ZEL_NEON(zelImageDiffu8s8C, zelImageDiffu8s8V)

extern "C" zelStatus zelAddu8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                               zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const auto wrapped = [](u8 a, u8 b) { return a + b; };
    const auto saturated = [](u8 a, u8 b) { return clampTo<u8>(a + b); };
    return eachPixelByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                             Plane{src2, src2Stride});
}
ZEL_NEON(zelAddu8C, zelAddu8V)

extern "C" zelStatus zelAdds16_v2C(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                   zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    const auto wrapped = [](s16 a, s16 b) { return a + b; };
    const auto saturated = [](s16 a, s16 b) { return clampTo<s16>(a + b); };
    return eachPixelByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                             Plane{src2, src2Stride});
}
ZEL_NEON(zelAdds16_v2C, zelAdds16_v2V)

extern "C" zelStatus zelAddu16u8u16C(const u16* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                     zelConvertPolicy policy, u16* dst, u32 dstStride)
{
    const auto wrapped = [](u16 a, u8 b) { return a + b; };
    const auto saturated = [](u16 a, u8 b) { return clampTo<u16>(a + b); };
    return eachPixelByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                             Plane{src2, src2Stride});
}
ZEL_NEON(zelAddu16u8u16C, zelAddu16u8u16V)

extern "C" zelStatus zelSubtractu8C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                    zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const auto wrapped = [](u8 a, u8 b) { return a - b; };
    const auto saturated = [](u8 a, u8 b) { return clampTo<u8>(a - b); };
    return eachPixelByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                             Plane{src2, src2Stride});
}
ZEL_NEON(zelSubtractu8C, zelSubtractu8V)

extern "C" zelStatus zelSubtracts16C(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                     zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    const auto wrapped = [](s16 a, s16 b) { return a - b; };
    const auto saturated = [](s16 a, s16 b) { return clampTo<s16>(a - b); };
    return eachPixelByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                             Plane{src2, src2Stride});
}
ZEL_NEON(zelSubtracts16C, zelSubtracts16V)

extern "C" zelStatus zelSubtractu8s16C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                       s16* dst, u32 dstStride)
{
    const auto difference = [](u8 a, u8 b) { return a - b; };
    eachPixel(width, height, Plane{dst, dstStride}, difference, Plane{src1, src1Stride}, Plane{src2, src2Stride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelSubtractu8s16C, zelSubtractu8s16V)

extern "C" void zelAddf32C(const f32* src1, u32 width, u32 height, u32 src1Stride, const f32* src2, u32 src2Stride, f32* dst,
                           u32 dstStride)
{
    const auto sum = [](f32 a, f32 b) { return a + b; };
    eachPixel(width, height, Plane{dst, dstStride}, sum, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}
ZEL_NEON(zelAddf32C, zelAddf32V)

extern "C" void zelAdds16C(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride, s16* dst,
                           u32 dstStride)
{
    const auto sum = [](s16 a, s16 b) { return clampTo<s16>(a + b); };
    eachPixel(width, height, Plane{dst, dstStride}, sum, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}
ZEL_NEON(zelAdds16C, zelAdds16V)

extern "C" void zelAddu8u16C(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride, u16* dst,
                             u32 dstStride)
{
    const auto sum = [](u8 a, u8 b) { return a + b; };
    eachPixel(width, height, Plane{dst, dstStride}, sum, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}
ZEL_NEON(zelAddu8u16C, zelAddu8u16V)

extern "C" zelStatus zelAddScalarf32C(const f32* src, u32 width, u32 height, u32 srcStride, f32 scalar, f32* dst, u32 dstStride)
{
    const auto sum = [=](f32 a) { return a + scalar; };
    eachPixel(width, height, Plane{dst, dstStride}, sum, Plane{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelAddScalarf32C, zelAddScalarf32V)

extern "C" zelStatus zelAddScalars16C(const s16* src, u32 width, u32 height, u32 srcStride, s16 scalar, s16* dst, u32 dstStride)
{
    const auto sum = [=](s16 a) { return clampTo<s16>(a + scalar); };
    eachPixel(width, height, Plane{dst, dstStride}, sum, Plane{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelAddScalars16C, zelAddScalars16V)

extern "C" void zelImageDiffu8f32C(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* dst,
                                   u32 dstStride)
{
    eachPixel(
        srcWidth, srcHeight, Plane<f32>{dst, dstStride}, [](u8 a, u8 b) { return f32(a - b); },
        Plane<const u8>{src1, srcStride}, Plane<const u8>{src2, srcStride});
}
ZEL_SAME(zelImageDiffu8f32C, zelImageDiffu8f32V)
