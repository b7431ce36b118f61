// Enlarges images with a cubic filter.
#include "vision/reference/scaling/polyphase.h"
#include "vision/core/log.h"

using namespace zel;

// Exports the enlargement for single bytes and for interleaved pairs, both from one template with
// PlainAcross; as nothing is returned, lack of memory shows only in the log, and dst is then left
// unwritten.
extern "C" void zelScaleUpPolyu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    if (!enlargeSmoothly<1, PlainAcross>({src, srcStride}, {srcWidth, srcHeight}, {dst, dstStride}, {dstWidth, dstHeight}))
        logNoMemory(__func__);
}
ZEL_NEON(zelScaleUpPolyu8C, zelScaleUpPolyu8V)

extern "C" void zelScaleUpPolyInterleaveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                            u32 dstHeight, u32 dstStride)
{
    // Widths count pairs but strides count bytes, so a srcStride of 0 becomes 2 * srcWidth.
    if (!enlargeSmoothly<2, PlainAcross>({src, srcStride}, {srcWidth, srcHeight}, {dst, dstStride}, {dstWidth, dstHeight}))
        logNoMemory(__func__);
}
ZEL_NEON(zelScaleUpPolyInterleaveu8C, zelScaleUpPolyInterleaveu8V)
