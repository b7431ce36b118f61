// No NEON, but only for Arm: there the SIMD kernels that halve chroma also drop the last sample of an odd number. Elsewhere
// they are the portable ones, which keep it.
#include "vision/core/helpers.h"

extern "C" void downsample_horizontalV(const u8* src, u8* dst, u32 n) { downsample_horizontalC(src, dst, n & ~1u); }
extern "C" void downsample_and_interleave_horizontalV(const u8* cb, const u8* cr, u8* dst, u32 n)
{
    downsample_and_interleave_horizontalC(cb, cr, dst, n & ~1u);
}
extern "C" void downsample_and_deinterleave_horizontalV(const u8* src, u8* cb, u8* cr, u32 n)
{
    downsample_and_deinterleave_horizontalC(src, cb, cr, n & ~1u);
}
