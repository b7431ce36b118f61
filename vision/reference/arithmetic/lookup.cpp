// Pixels replaced through a table.
#include "vision/core/pixels.h"

using namespace zel;

// Replaces each byte p of an image by lut[p], so the table needs an entry for every value that
// occurs, up to 256.
extern "C" zelStatus zelTableLookupu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* lut, u8* dst,
                                       u32 dstStride)
{
    eachPixel(srcWidth, srcHeight, Plane<u8>{dst, dstStride}, [lut](u8 p) { return lut[p]; }, Plane<const u8>{src, srcStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelTableLookupu8C, zelTableLookupu8V)
