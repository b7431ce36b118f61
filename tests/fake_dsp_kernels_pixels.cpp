// Maxima, minima, differences and products on the fake DSP.
#include "tests/fake_dsp_kernels.h"

/// Pixel by pixel, with the larger or smaller of two.
template <class T> static auto chosen(const T& (*choose)(const T&, const T&))
{
    return [choose](const u8* src1, s32, u32 src1Stride, const u8* src2, s32, u32 src2Stride, u32 width, u32 height, u8* dst,
                    s32, u32 dstStride, u32*) {
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                reinterpret_cast<T*>(dst + y * dstStride)[x] = choose(reinterpret_cast<const T*>(src1 + y * src1Stride)[x],
                                                                      reinterpret_cast<const T*>(src2 + y * src2Stride)[x]);
    };
}

void servePixelKernels(FakeDsp& device)
{
    SERVE(device, maxu8Q, chosen<u8>(std::max));
    SERVE(device, minu8Q, chosen<u8>(std::min));
}
