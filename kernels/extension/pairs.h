// For functions that read two images at one row stride.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The pixels of two images of one format, as many as the first has, at the smaller of their strides.
struct ImagePair {
    ImagePair(const Image& in1, const Image& in2)
        : ImagePair(pixels(in1, in1.width, in1.height), pixels(in2, in1.width, in1.height),
                    u32(in1.width * pixelSize(in1.format)), in1.height)
    {
    }

    const u32 stride;
    const AtStride<const u8> first, second;

private:
    ImagePair(Plane<u8> a, Plane<u8> b, u32 rowBytes, u32 height)
        : stride(std::min(a.stride, b.stride)), first({a.data, a.stride}, rowBytes, height, stride),
          second({b.data, b.stride}, rowBytes, height, stride)
    {
    }
};

} // namespace tvk::openvx
