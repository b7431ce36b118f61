// Functions that work element by element: filling, table lookup, changes of depth, size and direction of gradients, and the
// separation of two channels.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Filling ---------------------------------------------------------------------------------

// With a type these are parameters, without one arguments.
#define VALUES1(T) T value
#define VALUES3(T) T value0, T value1, T value2
#define VALUES4(T) VALUES3(T), T value3

// The DSP wants more than so many pixels.
#define FILL(number, name, T, channels, pixels)                                                                                \
    ZEL_API void name(T* dst, u32 width, u32 height, u32 dstStride, VALUES##channels(T), const u8* mask, u32 maskStride)       \
    {                                                                                                                          \
        return CALL_ROW(number, DSP_IF(area(width, height) > pixels))(dst, width, height, dstStride, VALUES##channels(), mask, \
                                                                      maskStride);                                             \
    }
FILL(353, zelSetElementsc3f32, f32, 3, qcif / 4)
FILL(354, zelSetElementsc3s32, s32, 3, qcif / 4)
FILL(355, zelSetElementsc3u8, u8, 3, qcif)
FILL(356, zelSetElementsc4f32, f32, 4, qcif / 4)
FILL(357, zelSetElementsc4s32, s32, 4, qcif / 4)
FILL(358, zelSetElementsc4u8, u8, 4, qcif)
FILL(359, zelSetElementsf32, f32, 1, qcif / 4)
FILL(360, zelSetElementss32, s32, 1, qcif / 4)
FILL(361, zelSetElementsu8, u8, 1, qcif)

// ---- Other values for each element -----------------------------------------------------------

ZEL_API zelStatus zelTableLookupu8(const u8* src, u32 width, u32 height, u32 srcStride, const u8* lut, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(454)(src, width, height, srcStride, lut, dst, dstStride);
}

ZEL_API zelStatus zelConvertDepthu8s16(const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s16* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16>(width, dstStride);
    return CALL_ROW(455)(src, width, height, srcStride, shift, dst, dstStride);
}

ZEL_API zelStatus zelConvertDepths16u8(const s16* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy,
                                       u8* dst, u32 dstStride)
{
    packedIfZero<s16>(width, srcStride);
    packedIfZero<u8>(width, dstStride);
    return CALL_ROW(456)(src, width, height, srcStride, shift, policy, dst, dstStride);
}

#define OF_GRADIENTS(number, name, D)                                                                                       \
    ZEL_API zelStatus name(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride, D* dst, \
                           u32 dstStride)                                                                                   \
    {                                                                                                                       \
        packedIfZero<s16>(width, src1Stride, src2Stride);                                                                   \
        packedIfZero<D>(width, dstStride);                                                                                  \
        return CALL_ROW(number)(src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);                         \
    }
OF_GRADIENTS(459, zelMagnitudes16, s16)
OF_GRADIENTS(460, zelPhases16, u8)

ZEL_API void zelDeinterleaveu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst1, u32 dst1Stride, u8* dst2,
                               u32 dst2Stride)
{
    return CALL_ROW(163, DSP_OR_GPU_IF(aligned<16>(src, dst1, dst2) && multiple<8>(srcStride, dst1Stride, dst2Stride)))(
        src, width, height, srcStride, dst1, dst1Stride, dst2, dst2Stride);
}
