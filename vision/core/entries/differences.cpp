#include "vision/core/dispatch.h"

using namespace zel::core;

ZEL_API void zelAbsDiffu8(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero(srcStride, width);
    packedIfZero(dstStride, width);
    return ROW(5, DSP(area(width, height) > qcif && width >= 32
                      && multiple<8>(srcStride, dstStride) && aligned<8>(src1, src2, dst)))(
        src1, src2, width, height, srcStride, dst, dstStride);
}
