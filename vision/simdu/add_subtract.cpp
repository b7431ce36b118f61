// Sums and differences of images, or of an image and a value.
#include "vision/simdu/vectors.h"

using namespace zel;

extern "C" void zelImageDiffu8V(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const auto difference = [](auto a, auto b) { return vqsubq_u8(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" void zelImageDiffs16V(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, s16* dst,
                                 u32 dstStride)
{
    const auto difference = [](auto a, auto b) { return vqsubq_s16(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" void zelImageDifff32V(const f32* src1, const f32* src2, u32 width, u32 height, u32 srcStride, f32* dst,
                                 u32 dstStride)
{
    const auto difference = [](auto a, auto b) { return a - b; };
    eachVector(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" void zelImageDiffu8s8V(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, s8* dst, u32 dstStride)
{
    const auto difference = [](auto a, auto b) { return vreinterpretq_s8_u8((a >> 1) - (b >> 1)); };
    eachVector(width, height, Plane{dst, dstStride}, difference, Plane{src1, srcStride}, Plane{src2, srcStride});
}

extern "C" zelStatus zelAddu8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                               zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const auto wrapped = [](auto a, auto b) { return a + b; };
    const auto saturated = [](auto a, auto b) { return vqaddq_u8(a, b); };
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelAdds16_v2V(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                   zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    const auto wrapped = [](auto a, auto b) { return a + b; };
    const auto saturated = [](auto a, auto b) { return vqaddq_s16(a, b); };
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelAddu16u8u16V(const u16* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                     zelConvertPolicy policy, u16* dst, u32 dstStride)
{
    const auto wrapped = [](auto a, auto b) { return vaddw_u8(a, b); };
    const auto saturated = [](auto a, auto b) { return vqaddq_u16(a, vmovl_u8(b)); };
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelSubtractu8V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                    zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    const auto wrapped = [](auto a, auto b) { return a - b; };
    const auto saturated = [](auto a, auto b) { return vqsubq_u8(a, b); };
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelSubtracts16V(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                                     zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    const auto wrapped = [](auto a, auto b) { return a - b; };
    const auto saturated = [](auto a, auto b) { return vqsubq_s16(a, b); };
    return eachVectorByPolicy(policy, width, height, Plane{dst, dstStride}, wrapped, saturated, Plane{src1, src1Stride},
                              Plane{src2, src2Stride});
}

extern "C" zelStatus zelSubtractu8s16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                                       s16* dst, u32 dstStride)
{
    const auto difference = [](auto a, auto b) { return vreinterpretq_s16_u16(vsubl_u8(a, b)); };
    eachVector(width, height, Plane{dst, dstStride}, difference, Plane{src1, src1Stride}, Plane{src2, src2Stride});
    return ZELVI_SUCCESS;
}

extern "C" void zelAddf32V(const f32* src1, u32 width, u32 height, u32 src1Stride, const f32* src2, u32 src2Stride, f32* dst,
                           u32 dstStride)
{
    const auto sum = [](auto a, auto b) { return a + b; };
    eachVector(width, height, Plane{dst, dstStride}, sum, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}

extern "C" void zelAdds16V(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride, s16* dst,
                           u32 dstStride)
{
    const auto sum = [](auto a, auto b) { return vqaddq_s16(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, sum, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}

extern "C" void zelAddu8u16V(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride, u16* dst,
                             u32 dstStride)
{
    const auto sum = [](auto a, auto b) { return vaddl_u8(a, b); };
    eachVector(width, height, Plane{dst, dstStride}, sum, Plane{src1, src1Stride}, Plane{src2, src2Stride});
}

extern "C" zelStatus zelAddScalarf32V(const f32* src, u32 width, u32 height, u32 srcStride, f32 scalar, f32* dst, u32 dstStride)
{
    const auto sum = [=](auto a) { return a + scalar; };
    eachVector(width, height, Plane{dst, dstStride}, sum, Plane{src, srcStride});
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelAddScalars16V(const s16* src, u32 width, u32 height, u32 srcStride, s16 scalar, s16* dst, u32 dstStride)
{
    const auto sum = [=](auto a) { return vqaddq_s16(a, vdupq_n_s16(scalar)); };
    eachVector(width, height, Plane{dst, dstStride}, sum, Plane{src, srcStride});
    return ZELVI_SUCCESS;
}
