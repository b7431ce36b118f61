// What dilation and erosion share.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

using Morphology = s32(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 N, u8* dst, u32 dstStride);

// The output is viewed at the size of the input, so a larger one is accepted and the filter is
// told nothing of the rest.
inline vx_status runMorphology(Morphology* filter, contextMode mode, const Image& in, u32 size, Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto d = view<u8>(out, in.width, in.height);
    // The width of the output counts, too, although the filter doesn't get it: 64 pixels into an
    // image 100 wide go to the CPU.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return filter(m, s.data, in.width, in.height, s.stride, size, d.data, d.stride);
    });
}

// The filter is a template argument, so each instance has the plain signature that a record's run
// function needs.
template <Morphology* filter> vx_status morphologyAll(contextMode mode, const Arguments& args)
{
    return runMorphology(filter, mode, args.get<Image>(0), args.value<u32>(1), args.get<Image>(2));
}

inline void morphologyOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    describeImageAtLeast(output, args.get<Image>(0).width, args.get<Image>(0).height, U008);
}

inline vx_status runMorphologyAtOnce(Morphology* filter, contextMode mode, vx_image input, u32 size, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        return runMorphology(filter, mode, in, size, checked(output, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx
