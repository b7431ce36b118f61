// Bit operations on images.
#include "vision/core/dispatch.h"

using namespace zel::core;

#define DEFINE_MASKED_OR_ENTRY(row, name, T)                                                                                  \
    ZEL_API void name(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, u8* mask,    \
                      u32 maskStride)                                                                                         \
    {                                                                                                                         \
        return CALL_ROW(row, DSP_IF(area(width, height) > qcif && multiple<8>(srcStride, dstStride) &&                        \
                                    aligned<8>(src1, src2, dst)))(src1, src2, width, height, srcStride, dst, dstStride, mask, \
                                                                  maskStride);                                                \
    }
DEFINE_MASKED_OR_ENTRY(ZEL_API_BitwiseOrs32, zelBitwiseOrs32, s32)
DEFINE_MASKED_OR_ENTRY(ZEL_API_BitwiseOru8, zelBitwiseOru8, u8)

#define DEFINE_BITWISE_ENTRY(row, name)                                                                                    \
    ZEL_API zelStatus name(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride, u8* dst, \
                           u32 dstStride)                                                                                  \
    {                                                                                                                      \
        packedIfZero<u8>(width, src1Stride, src2Stride, dstStride);                                                        \
        return CALL_ROW(row)(src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);                           \
    }
DEFINE_BITWISE_ENTRY(ZEL_API_BitwiseAndu8, zelBitwiseAndu8)
DEFINE_BITWISE_ENTRY(ZEL_API_BitwiseXoru8, zelBitwiseXoru8)

ZEL_API zelStatus zelBitwiseNotu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_BitwiseNotu8)(src, width, height, srcStride, dst, dstStride);
}
