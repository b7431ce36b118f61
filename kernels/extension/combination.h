// What the sum and the product of two images share.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

using Combination = s32(contextMode mode, const void* src1, u32 width, u32 height, u32 src1Stride, const void* src2,
                        u32 src2Stride, u32 format, void* dst, u32 dstStride);

// A byte sum reaches 255 + 255 = 510 and a byte product 255 * 255 = 65025, so the results of bytes
// need 16 bits. Floats stay floats.
inline u32 combinedFormat(const Image& in) { return in.format == F032 ? F032 : U016; }

inline bool canCombine(const Image& in) { return isPacked(in, {U008, F032}); }

inline vx_status runCombination(Combination* combine, contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    // The output may be signed or unsigned, as long as its format otherwise is the one that
    // combinationOutputValidator describes.
    require(in1.format == in2.format && differAtMostInSign(out.format, combinedFormat(in1)));
    const u32 width = in1.width, height = in1.height;
    const auto a = pixels(in1, width, height), b = pixels(in2, width, height), d = pixels(out, width, height);
    // The widths of all three images decide about the DSP, not just that of the first. The lambda
    // has to pass on m, the mode that withFallback gives it, and not the mode from outside.
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width}), [&](contextMode m) {
        return combine(m, a.data, width, height, a.stride, b.data, b.stride, in1.format, d.data, d.stride);
    });
}

template <Combination* combine> vx_status combinationAll(contextMode mode, const Arguments& args)
{
    return runCombination(combine, mode, args.get<Image>(0), args.get<Image>(1), args.get<Image>(2));
}

inline void combinationOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    describeImageOfAnySign(output, in.width, in.height, combinedFormat(in));
}

} // namespace tvk::openvx
