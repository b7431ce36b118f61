// Correlations and convolutions with whole numbers.
#include "vision/reference/filters/correlation.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>

using namespace zel;

// ---- Sums of products ------------------------------------------------------------------------

static int16x8x2_t loadWords(const s16* pixels) { return {vld1q_s16(pixels), vld1q_s16(pixels + 8)}; }
// Bytes are widened with zeros, so 255 stays 255 when the word is read as signed. From here on
// both types of pixels take the same path.
static int16x8x2_t loadWords(const u8* pixels)
{
    const uint8x16_t bytes = vld1q_u8(pixels);
    return {vreinterpretq_s16_u16(vmovl_u8(vget_low_u8(bytes))), vreinterpretq_s16_u16(vmovl_high_u8(bytes))};
}

// Each of the four sums belongs to four neighbouring pixels, in order: sums[0] to pixels 0 to 3,
// sums[3] to pixels 12 to 15. All lanes of the factor are equal, so its low half serves for any of
// them. The sums wrap at 32 bits.
static void addProducts(int32x4_t (&sums)[4], int16x8x2_t pixels, int16x8_t factor)
{
    for (int half = 0; half < 2; ++half) {
        sums[2 * half] = vmlal_s16(sums[2 * half], vget_low_s16(pixels.val[half]), vget_low_s16(factor));
        sums[2 * half + 1] = vmlal_high_s16(sums[2 * half + 1], pixels.val[half], factor);
    }
}

/// Calls store(to, sums) for 16 pixels of dst at a time. Their windows begin at their places in src. Weights have at most 16
/// bits, and an image has at least 16 columns.
template <class Weight, class T, class D, class Store>
static void sumProducts(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width,
                        std::size_t height, Plane<D> dst, Store store)
{
    for (std::size_t y = 0; y < height; ++y)
        inGroupsOf16<4>(width, [&](std::size_t x, auto groups) {
            // The whole window is summed up before anything is stored, so each weight is spread
            // over a vector once for all groups.
            int32x4_t sums[groups][4] = {};
            for (std::size_t i = 0; i < down; ++i)
                for (std::size_t j = 0; j < across; ++j) {
                    // Keeps only the low 16 bits of a weight, hence the limit above.
                    const int16x8_t factor = vdupq_n_s16(weight(i, j));
                    // The windows reach beyond width and height: src must have width + across - 1
                    // columns and height + down - 1 rows.
                    const T* const pixels = src.row(y + i) + x + j;
                    for (std::size_t k = 0; k < groups; ++k) addProducts(sums[k], loadWords(pixels + 16 * k), factor);
                }
            for (std::size_t k = 0; k < groups; ++k) store(dst.row(y) + x + 16 * k, sums[k]);
        });
}

namespace {

/// As PortableSums. Weights have at most 16 bits.
struct VectorSums {
    template <class Weight, class T, class D>
    static void write(Weight weight, std::size_t across, std::size_t down, Plane<const T> src, std::size_t width,
                      std::size_t height, Plane<D> dst, Scaling scaling)
    {
        // Narrower images have no full vector of 16 pixels, so the portable version does them.
        if (width < 16) return PortableSums::write(weight, across, down, src, width, height, dst, scaling);
        sumProducts(weight, across, down, src, width, height, dst,
                    [=](D* to, const int32x4_t(&sums)[4]) { store(to, scaled(sums, scaling)); });
    }

private:
    // Shifts 16 sums and narrows them to words. With a shift of 4, a sum of 40 gives 2 if rounded
    // down and 3 if rounded; -40 gives -3 and -2.
    static int16x8x2_t scaled(const int32x4_t (&sums)[4], Scaling scaling)
    {
        // Negative counts shift to the right.
        const int32x4_t left = vdupq_n_s32(-scaling.shift);
        const auto words = [&](int32x4_t first, int32x4_t second) {
            if (scaling.kind == Scaling::roundedDown)
                return vqmovn_high_s32(vqmovn_s32(vshlq_s32(first, left)), vshlq_s32(second, left));
            const int32x4_t low = vqrshlq_s32(first, left), high = vqrshlq_s32(second, left);
            // Wrapping keeps the low 16 bits, so 70000 becomes 4464, where the other kinds stop at
            // 32767.
            if (scaling.kind == Scaling::wrapped) return vmovn_high_s32(vmovn_s32(low), high);
            return vqmovn_high_s32(vqmovn_s32(low), high);
        };
        return {words(sums[0], sums[1]), words(sums[2], sums[3])};
    }

    // Words are limited once more, to 0 to 255. Where they were already saturated, this gives the
    // same as limiting the sum at once: 70000 becomes 32767 and then 255.
    static void store(u8* to, int16x8x2_t words) { vst1q_u8(to, vqmovun_high_s16(vqmovun_s16(words.val[0]), words.val[1])); }
    static void store(s16* to, int16x8x2_t words)
    {
        vst1q_s16(to, words.val[0]);
        vst1q_s16(to + 8, words.val[1]);
    }
};

/// As CautiousSums. Mostly the weights and the pixels are small enough for any sum.
struct SumsThatFit {
    // No sum, finished or not, can be further from 0 than the sum of the absolute weights times
    // the largest absolute pixel. While that product is below the largest s32, the wrapping vector
    // sums are exact; otherwise CautiousSums takes the band.
    template <class Weight>
    static void write(Weight weight, std::size_t across, std::size_t down, Plane<const s16> src, std::size_t width,
                      std::size_t height, Plane<s32> dst)
    {
        // With 64 bits the bound itself does not overflow: nine weights of 8000 and a pixel of
        // -32768 give 2359296000, which is too much for s32. With pixels up to 1000 the same
        // weights give 72000000, which fits.
        u64 weights = 0;
        for (std::size_t i = 0; i < down; ++i)
            for (std::size_t j = 0; j < across; ++j) weights += u64(std::abs(weight(i, j)));

        // Judging by bands confines the effect of a single large pixel to the bands whose windows
        // reach it.
        constexpr std::size_t band = 64; // rows that are judged together
        for (std::size_t y = 0; y < height; y += band) {
            const std::size_t rows = std::min(band, height - y);
            const Plane<const s16> from{src.row(y), src.stride};
            const Plane<s32> to{dst.row(y), dst.stride};
            // The pixels examined include those that windows at the right and lower edge reach:
            // 104 x 68 for 100 columns, 64 rows and a 5x5 kernel. The width is tested first, so
            // that largest is never called with fewer than 16 columns.
            if (width < 16 || weights * largest(from, width + across - 1, rows + down - 1) >= std::numeric_limits<s32>::max())
                CautiousSums::write(weight, across, down, from, width, rows, to);
            else
                sumProducts(weight, across, down, from, width, rows, to, [](s32* sums, const int32x4_t(&found)[4]) {
                    // Sums are stored as they are, without shift or narrowing.
                    for (int k = 0; k < 4; ++k) vst1q_s32(sums + 4 * k, found[k]);
                });
        }
    }

private:
    /// The largest distance of a pixel from 0.
    static u64 largest(Plane<const s16> src, std::size_t width, std::size_t height)
    {
        uint16x8_t most = vdupq_n_u16(0);
        for (std::size_t y = 0; y < height; ++y)
            inGroupsOf16<4>(width, [&, row = src.row(y)](std::size_t x, auto groups) {
                // Two vectors of eight words make up a group of 16. The absolute value of -32768
                // does not fit s16 and keeps its bits, which read as unsigned are the right 32768.
                for (std::size_t k = 0; k < 2 * groups; ++k)
                    most = vmaxq_u16(most, vreinterpretq_u16_s16(vabsq_s16(vld1q_s16(row + x + 8 * k))));
            });
        return vmaxvq_u16(most);
    }
};

} // namespace

// ---- Square and rectangular kernels ----------------------------------------------------------

extern "C" void zelFilterCorr3x3s8_v2V(const s8* kernel, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst,
                                       u32 dstStride)
{
    // The shift is fixed at 4, a division by 16 that rounds down: a sum of 47 gives 2.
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
    // Here the status comes from convolve, while the correlations above return success in any
    // case.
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
    // Differs from the exported convolutions in rounding down and in a fixed border. Replicated
    // edges need no value, so 0 only fills the place.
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

extern "C" void zelConvValids16V(const s16* src1, u32 src1Width, u32 src1Height, u32 src1Stride, const s16* src2, u32 src2Width,
                                 u32 src2Height, u32 src2Stride, s32* dst, u32 dstStride)
{
    // Two products of -32768 with itself already make 2147483648, one more than s32 holds. So this
    // goes through SumsThatFit, which checks the range first, and not through VectorSums.
    convolveInside<SumsThatFit>({src1, src1Stride}, src1Width, src1Height, {src2, src2Stride}, src2Width, src2Height,
                                {dst, dstStride});
}
