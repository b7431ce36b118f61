#include "kernels/pixels/repeated_edge.h"
#include "vision/core/rows.h"

zelStatus zel::smoothFrame(Plane<const u8> src, u32 width, u32 height, u32 size, Plane<u8> dst, f32 sigmaColor, f32 sigmaSpace)
{
    auto* const smooth = size == 5   ? zelBilateralFilter5x5u8_v2V
                         : size == 7 ? zelBilateralFilter7x7u8_v2V
                                     : zelBilateralFilter9x9u8_v2V;
    zelStatus status = ZELVI_SUCCESS;
    const auto filter = [&](Plane<u8> image, u32 columns, u32 rows) {
        const zelStatus now = smooth(image.data, columns, rows, image.stride, image.data, image.stride, sigmaColor, sigmaSpace);
        if (status == ZELVI_SUCCESS) status = now;
    };
    const zelStatus frame = filterFrame(src, width, height, size, dst, filter);
    return frame == ZELVI_SUCCESS ? status : frame;
}
