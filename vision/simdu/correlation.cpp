// Correlations and convolutions with whole numbers.
#include "vision/reference/filters/correlation.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>

using namespace zel;

namespace {

/// As PortableSums. Weights have at most 16 bits.
struct VectorSums {
    template <class Weight, class T, class D>
    static void write(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width,
                      std::size_t height, Plane<D> dst, Scaling scaling)
    {
        if (width < 16) return PortableSums::write(weight, across, down, src, width, height, dst, scaling);
        for (std::size_t y = 0; y < height; ++y)
            inGroupsOf16<4>(width, [&](std::size_t x, auto groups) {
                int32x4_t sums[groups][4] = {};
                for (std::size_t i = 0; i < down; ++i)
                    for (std::size_t j = 0; j < across; ++j) {
                        const int16x8_t factor = vdupq_n_s16(weight(i, j));
                        const T* const pixels = src.row(y + i) + x + j;
                        for (std::size_t k = 0; k < groups; ++k) addProducts(sums[k], loadWords(pixels + 16 * k), factor);
                    }
                for (std::size_t k = 0; k < groups; ++k) store(dst.row(y) + x + 16 * k, scaled(sums[k], scaling));
            });
    }

private:
    static int16x8x2_t loadWords(const s16* pixels) { return {vld1q_s16(pixels), vld1q_s16(pixels + 8)}; }
    static int16x8x2_t loadWords(const u8* pixels)
    {
        const uint8x16_t bytes = vld1q_u8(pixels);
        return {vreinterpretq_s16_u16(vmovl_u8(vget_low_u8(bytes))), vreinterpretq_s16_u16(vmovl_high_u8(bytes))};
    }

    static void addProducts(int32x4_t (&sums)[4], int16x8x2_t pixels, int16x8_t factor)
    {
        for (int half = 0; half < 2; ++half) {
            sums[2 * half] = vmlal_s16(sums[2 * half], vget_low_s16(pixels.val[half]), vget_low_s16(factor));
            sums[2 * half + 1] = vmlal_high_s16(sums[2 * half + 1], pixels.val[half], factor);
        }
    }

    static int16x8x2_t scaled(const int32x4_t (&sums)[4], Scaling scaling)
    {
        const int32x4_t left = vdupq_n_s32(-scaling.shift);
        const auto words = [&](int32x4_t first, int32x4_t second) {
            if (scaling.kind == Scaling::roundedDown)
                return vqmovn_high_s32(vqmovn_s32(vshlq_s32(first, left)), vshlq_s32(second, left));
            const int32x4_t low = vqrshlq_s32(first, left), high = vqrshlq_s32(second, left);
            if (scaling.kind == Scaling::wrapped) return vmovn_high_s32(vmovn_s32(low), high);
            return vqmovn_high_s32(vqmovn_s32(low), high);
        };
        return {words(sums[0], sums[1]), words(sums[2], sums[3])};
    }

    static void store(u8* to, int16x8x2_t words) { vst1q_u8(to, vqmovun_high_s16(vqmovun_s16(words.val[0]), words.val[1])); }
    static void store(s16* to, int16x8x2_t words)
    {
        vst1q_s16(to, words.val[0]);
        vst1q_s16(to + 8, words.val[1]);
    }
};

} // namespace

extern "C" void zelFilterCorr3x3s8_v2V(const s8* kernel, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst,
                                       u32 dstStride)
{
    correlateInside<VectorSums>(kernel, 3, {src, srcStride}, width, height, Plane{dst, dstStride},
                                Scaling(Scaling::roundedDown, 4));
}

extern "C" zelStatus zelFilterCorrNxNu8V(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height, u32 srcStride,
                                         u8* dst, u32 dstStride)
{
    correlateInside<VectorSums>(kernel, N, {src, srcStride}, width, height, Plane{dst, dstStride},
                                Scaling(Scaling::rounded, shift));
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelFilterCorrNxNu8s16V(const s8* kernel, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                            u32 srcStride, s16* dst, u32 dstStride)
{
    correlateInside<VectorSums>(kernel, N, {src, srcStride}, width, height, Plane{dst, dstStride},
                                Scaling(Scaling::rounded, shift));
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelFilterConvolveMxNu8V(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                             u32 srcStride, u8* dst, u32 dstStride, zelBorderType border, u8 value)
{
    return convolve<VectorSums>(kernel, M, N, {Scaling::rounded, shift}, {src, srcStride}, width, height, Plane{dst, dstStride},
                                border, value);
}

extern "C" zelStatus zelFilterConvolveMxNu8s16V(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                                u32 srcStride, s16* dst, u32 dstStride, zelBorderType border, u8 value)
{
    return convolve<VectorSums>(kernel, M, N, {Scaling::rounded, shift}, {src, srcStride}, width, height, Plane{dst, dstStride},
                                border, value);
}

extern "C" zelStatus convolveRoundingDownV(const s16* kernel, u32 M, u32 N, s8 shift, Plane<const u8> src, u32 width,
                                           u32 height, Plane<u8> dst)
{
    return convolve<VectorSums>(kernel, M, N, {Scaling::roundedDown, shift}, src, width, height, dst, ZELVI_BORDER_REPLICATE,
                                0);
}

extern "C" void zelFilterCorrSepNxNs16V(const s16* kernel, u32 N, const s16* src, u32 width, u32 height, u32 srcStride,
                                        s16* tmp, s16* dst, u32 dstStride)
{
    correlateWords<VectorSums>(kernel, N, {src, srcStride}, width, height, tmp, {dst, dstStride});
}

extern "C" zelStatus zelFilterCorrSepMxNu8V(const s8* kernelX, u32 M, const s8* kernelY, u32 N, s8 shift, const u8* src,
                                            u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    return correlateBytes<VectorSums>(kernelX, M, kernelY, N, shift, {src, srcStride}, width, height, {dst, dstStride});
}
