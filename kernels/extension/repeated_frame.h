// For filters that make a dark frame, because their vision functions take 0 for the pixels outside an image. Then the frame is
// made again, by a function of kernels/pixels/repeated_edge.h.
#pragma once
#include "kernels/kernel_frame.h"
#include <optional>

namespace tvk::openvx {

/// Calls filter(mode, from) on each target that is tried, and then makeFrame(from). Both write to `dst`. The image that they
/// read stays whole until the end: where it is filtered in place, it is a copy.
template <class T, class Filter, class MakeFrame>
vx_status filterAndFrame(contextMode mode, Plane<const T> src, u32 width, u32 height, Plane<T> dst, Filter filter,
                         MakeFrame makeFrame)
{
    std::optional<Scratch<T>> copy;
    if (src.data == dst.data) {
        copy.emplace(std::size_t(width) * height);
        if (!*copy) return VX_ERROR_NO_MEMORY;
        const Plane<T> packed{copy->data(), u32(width * sizeof(T))};
        for (u32 y = 0; y < height; ++y) std::copy_n(src.row(y), width, packed.row(y));
        src = {packed.data, packed.stride};
    }
    return withFallback(mode, [&](contextMode m) -> u32 {
        const u32 status = filter(m, src);
        return status == ZELVI_SUCCESS ? u32(makeFrame(src)) : status;
    });
}

} // namespace tvk::openvx
