// For functions that read two images at one row stride.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The pixels of the second image at the stride of the first.
inline AtStride<const u8> pixelsAt(u32 stride, const Image& image, u32 width, u32 height)
{
    const auto rows = pixels(image, width, height);
    return {{rows.data, rows.stride}, u32(width * pixelSize(image.format)), height, stride};
}

} // namespace tvk::openvx
