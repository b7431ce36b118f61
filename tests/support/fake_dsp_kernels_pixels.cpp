// Maxima, minima, differences and products on the fake DSP. It works on whole rows of the padded memory.
#include "kernels/pixels/arithmetic.h"
#include "kernels/standard/arithmetic_frame.h"
#include "tests/support/fake_dsp_kernels.h"

namespace tvk::openvx {
ZEL_API Arithmetic<u8, u8, u8> multiply255u8;
ZEL_API Arithmetic<u8, u8, s16> multiply255u8u8s16;
ZEL_API Arithmetic<u8, s16, s16> multiply255u8s16, subu8s16;
ZEL_API Arithmetic<s16, s16, s16> multiply255s16;
} // namespace tvk::openvx

using namespace tvk::openvx;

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

static zelConvertPolicy policyOf(u32 wraps) { return wraps ? ZELVI_CONVERT_POLICY_WRAP : ZELVI_CONVERT_POLICY_SATURATE; }

/// What the kernel's own function makes of two images.
template <class A, class B, class D> static auto byKernel(Arithmetic<A, B, D>* function)
{
    return [function](const u8* src1, s32, u32 width, u32 height, u32 src1Stride, const u8* src2, s32, u32 src2Stride,
                      u32 wraps, u8* dst, s32, u32 dstStride, u32* status) {
        *status = function(modeReference, Untyped{src1}, width, height, src1Stride, Untyped{src2}, src2Stride, policyOf(wraps),
                           Untyped{dst}, dstStride);
    };
}

/// A product that is shifted to the right.
template <class T>
static auto shifted(zelStatus (*multiply)(const T*, u32, u32, u32, const T*, u32, s8, zelConvertPolicy, T*, u32),
                    zelConvertPolicy policy)
{
    return [=](const u8* src1, s32, u32 width, u32 height, u32 src1Stride, const u8* src2, s32, u32 src2Stride, u32 shift,
               u8* dst, s32, u32 dstStride, u32* status) {
        *status = multiply(Untyped{src1}, width, height, src1Stride, Untyped{src2}, src2Stride, s8(shift), policy, Untyped{dst},
                           dstStride);
    };
}

void servePixelKernels(FakeDsp& device)
{
    SERVE_DSP_METHOD(device, maxu8Q, chosen<u8>(std::max));
    SERVE_DSP_METHOD(device, minu8Q, chosen<u8>(std::min));
    SERVE_DSP_METHOD(device, maxs16Q, chosen<s16>(std::max));
    SERVE_DSP_METHOD(device, mins16Q, chosen<s16>(std::min));

    SERVE_DSP_METHOD(
        device, absDiffs16Q,
        [](const u8* src1, s32, const u8* src2, s32, u32 width, u32 height, u32 srcStride, u8* dst, s32, u32 dstStride, u32*) {
            zelAbsDiffs16V(Untyped{src1}, Untyped{src2}, width, height, srcStride, srcStride, Untyped{dst}, dstStride);
        });
    SERVE_DSP_METHOD(device, absDiffu8s16Q,
                     [](const u8* src1, s32, const u8* src2, s32, u32 width, u32 height, u32 src1Stride, u32 src2Stride,
                        u8* dst, s32, u32 dstStride, u32*) {
                         zelAbsDiffu8s16V(src1, Untyped{src2}, width, height, src1Stride, src2Stride, Untyped{dst}, dstStride);
                     });

    SERVE_DSP_METHOD(device, ElementMultiplyu8Q_wrap, shifted(zelElementMultiplyu8C, ZELVI_CONVERT_POLICY_WRAP));
    SERVE_DSP_METHOD(device, ElementMultiplyu8Q_sat, shifted(zelElementMultiplyu8C, ZELVI_CONVERT_POLICY_SATURATE));
    SERVE_DSP_METHOD(device, ElementMultiplys16Q_wrap, shifted(zelElementMultiplys16C, ZELVI_CONVERT_POLICY_WRAP));
    SERVE_DSP_METHOD(device, ElementMultiplys16Q_sat, shifted(zelElementMultiplys16C, ZELVI_CONVERT_POLICY_SATURATE));
    SERVE_DSP_METHOD(device, multiplyu8u8s16Q,
                     [](const u8* src1, s32, u32 width, u32 height, u32 src1Stride, const u8* src2, s32, u32 src2Stride,
                        u32 shift, u32 wraps, u8* dst, s32, u32 dstStride, u32* status) {
                         *status = zelElementMultiplyu8s16C(src1, width, height, src1Stride, src2, src2Stride, s8(shift),
                                                            policyOf(wraps), Untyped{dst}, dstStride);
                     });

    SERVE_DSP_METHOD(device, multiply255u8Q, byKernel(multiply255u8));
    SERVE_DSP_METHOD(device, multiply255u8u8s16Q, byKernel(multiply255u8u8s16));
    SERVE_DSP_METHOD(device, multiply255u8s16Q, byKernel(multiply255u8s16));
    SERVE_DSP_METHOD(device, multiply255s16Q, byKernel(multiply255s16));
    SERVE_DSP_METHOD(device, subtractu8s16s16Q, byKernel(subu8s16));
}
