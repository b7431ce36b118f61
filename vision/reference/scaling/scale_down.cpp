// Smaller images: by fixed ratios, and to given sizes in whole numbers only.
#include "vision/core/log.h"
#include "vision/reference/scaling/block_means.h"
#include "vision/reference/scaling/resize.h"
#include <bit>
#include <cmath>
#include <cstdio>

using namespace zel;

// ---- Fixed ratios ----------------------------------------------------------------------------
// The SIMD versions by 2 and by 4 refuse sizes that leave a rest.

extern "C" s32 zelScaleDownBy2u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Rounding 0 truncates the mean: 1, 2, 2 and 2 sum to 7 and give 1. An odd last column or row
    // is left out, as the size is halved in whole numbers.
    meansOfFour<0>(Plane{src, srcStride}, Plane{dst, dstStride}, {width / 2, height / 2});
    return ZELVI_SUCCESS;
}
#ifndef __aarch64__
extern "C" s32 zelScaleDownBy2u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // Checked before anything is written, so a refused call leaves dst as it was. The C version
    // takes such sizes and drops the rest.
    if (width % 2 || height % 2) return ZELVI_ERROR_FAILURE;
    return zelScaleDownBy2u8C(src, width, height, srcStride, dst, dstStride);
}
#endif

extern "C" s32 zelScaleDownBy4u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const Plane from{src, srcStride};
    for (std::size_t y = 0; y < height / 4; ++y)
        forEach(width / 4, [=, out = Plane{dst, dstStride}.row(y)](std::size_t x) {
            // 16 bits suffice: sixteen pixels of 255 make 4080.
            u16 sum = 0;
            for (std::size_t i = 0; i < 4; ++i)
                for (std::size_t j = 0; j < 4; ++j) sum += from.row(4 * y + i)[4 * x + j];
            out[x] = u8(sum >> 4);
        });
    return ZELVI_SUCCESS;
}
extern "C" s32 zelScaleDownBy4u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    if (width % 4 || height % 4) return ZELVI_ERROR_FAILURE;
    return zelScaleDownBy4u8C(src, width, height, srcStride, dst, dstStride);
}

/// Each corner of a block of 3 x 3 pixels gives one pixel, with a share of its neighbours.
extern "C" s32 zelScaleDown3To2u8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // At least one whole block is needed. Columns and rows past the last multiple of 3 are
    // ignored.
    if (width < 3 || height < 3) return ZELVI_ERROR_FAILURE;
    const Plane from{src, srcStride ? srcStride : width};
    // A stride of 0 stands for rows without gaps. For the result that is two pixels per whole
    // block: width 10 gives 6.
    const Plane to{dst, dstStride ? dstStride : width / 3 * 2};
    for (std::size_t y = 0; y < height / 3 * 2; ++y) {
        // Two result rows share a block of three source rows. For y = 3 the block starts at row 3,
        // the corners come from row 5 and the middles from row 4.
        const std::size_t row = y / 2 * 3;
        forEach(width / 3, [corners = from.row(row + y % 2 * 2), middles = from.row(row + 1), out = to.row(y)](std::size_t x) {
            const u8 *const corner = corners + 3 * x, *const middle = middles + 3 * x;
            // The weights 9, 3, 3 and 1 sum to 16, so the shift by 4 divides by their sum, without
            // rounding. The largest sum, 4080, gives 255.
            out[2 * x] = u8((9 * corner[0] + 3 * corner[1] + 3 * middle[0] + middle[1]) >> 4);
            out[2 * x + 1] = u8((9 * corner[2] + 3 * corner[1] + 3 * middle[2] + middle[1]) >> 4);
        });
    }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelScaleDown3To2u8C, zelScaleDown3To2u8V)

// ---- Means -----------------------------------------------------------------------------------

/// Blocks have the largest size that fits into the image. None fits when the result is larger: then it is black.
extern "C" void zelScaleDownu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                                u32 dstStride)
{
    // Returns before the divisions below, which a zero size would break.
    if (!dstWidth || !dstHeight) return;
    const Plane to{dst, dstStride};
    const u32 across = srcWidth / dstWidth, down = srcHeight / dstHeight;
    if (!across || !down) {
        for (std::size_t y = 0; y < dstHeight; ++y) std::fill_n(to.row(y), dstWidth, 0);
        return;
    }
    // Whole multiples of the result: a width of 100 made into 30 has blocks 3 across and uses 90
    // columns. The last 10 count for nothing.
    const Size blocks{across * dstWidth, down * dstHeight};
    // There is no status to return, so a failure shows up in the log only.
    if (blockMeans(Plane{src, srcStride}, blocks, to, {dstWidth, dstHeight})) logNoMemory(__func__);
}
ZEL_SAME(zelScaleDownu8C, zelScaleDownu8V)

// ---- Nearest pixels --------------------------------------------------------------------------

/// A length in pixels, and what its fixed-point reciprocals depend on. These know 16 bits.
struct Length {
    // 640 is 5 * 128, so it has 10 bits and 7 zeros. The added bit 0x8000 limits zeros to 15, also
    // for a length whose low 16 bits are all 0.
    explicit Length(u32 pixels) : pixels(pixels), bits(std::bit_width(u16(pixels))), zeros(std::countr_zero(pixels | 0x8000)) {}
    u32 pixels;
    s32 bits, zeros; // zeros at the end
};

/// Picks about pixel i * from / to for each i, by a reciprocal in fixed point. With `split`, products are made in two parts.
/// False for lengths that leave the reciprocal too few bits.
static bool pickEvenly(Length from, Length to, bool split, u32* picks)
{
    // Chosen so that i * step stays below 2^32 for lengths of up to 16 bits. From 640 to 320 it is
    // 7 - 9 - 10 = -12. A split multiplies the lower and upper bits of i separately, which leaves
    // room for to.bits / 2 more bits of precision.
    const s32 exponent = from.zeros - to.bits - from.bits + (split ? to.bits >> 1 : 0), low = split ? (to.bits + 1) >> 1 : 0;
    // The upper limit also keeps the next shift below 32: a source length of 65536 has 0 bits and
    // 15 zeros, which would give 6 for a result of 320.
    if (exponent < -20 || exponent > -1) return false;
    const u32 one = u32(1) << (exponent + 32), odd = to.pixels >> to.zeros;
    // Powers of two are left out of both lengths here and return through `shift`. From 640 to 320,
    // step is 5 * 209715 = 1048575 and shift is 19, so pixel 1 picks 1 and pixel 2 picks 3.
    const u32 step = (from.pixels >> from.zeros) * ((one + (odd >> 1)) / odd);
    const s32 shift = to.zeros - from.zeros - low + exponent + 32;
    const auto place = [=](u32 i) {
        const u32 position = split ? ((i & ((1u << low) - 1)) * step >> low) + (i >> low & 255) * step : i * step;
        return u32(u64{position} >> shift) & 0xFFFF;
    };
    const auto exact = [=](u32 i) { return u32(u64{i} * from.pixels / to.pixels); };
    const u32 last = to.pixels - 1;
    // The rounding error of step grows with i, so the last pixel stands for the others. In the
    // example it picks 637 instead of 638, which is close enough. If it is further off, all picks
    // come from the exact division.
    const bool precise = std::abs(s64(place(last)) - s64(exact(last))) <= 1;
    // A step that was rounded up could reach past the source, hence the limit. exact(i) needs
    // none, since i is below to.pixels.
    for (u32 i = 0; i < to.pixels; ++i) picks[i] = precise ? std::min(place(i), from.pixels - 1) : exact(i);
    return true;
}

static s32 resizeByPicks(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                         u32 dstStride, CopyPicked* copy)
{
    if (!srcWidth || !srcHeight || !dstWidth || !dstHeight) return ZELVI_SUCCESS;
    const Plane from{src, srcStride ? srcStride : srcWidth};
    const Plane to{dst, dstStride ? dstStride : dstWidth};
    // Equal sizes need no reciprocal, so they also work for lengths that pickEvenly would refuse.
    if (srcWidth == dstWidth && srcHeight == dstHeight) {
        for (std::size_t y = 0; y < srcHeight; ++y) std::memcpy(to.row(y), from.row(y), srcWidth);
        return ZELVI_SUCCESS;
    }
    Scratch<u32> picks(std::size_t{dstWidth} + dstHeight);
    if (!picks) {
        std::puts("Error - no enough memory");
        return ZELVI_ERROR_FAILURE;
    }
    u32 *const columns = picks.data(), *const rows = columns + dstWidth;
    const Length width(srcWidth), height(srcHeight), newWidth(dstWidth), newHeight(dstHeight);
    // One decision for both directions: if either needs the split, both use it. Without it the
    // exponent is the negated sum, so it is at least -16. From 640 to 320 the sum is 12, from 641
    // it is 19.
    const bool split = newWidth.bits + width.bits - width.zeros > 16 || newHeight.bits + height.bits - height.zeros > 16;
    // Both directions must succeed before the copy starts, so a refusal leaves dst unwritten.
    if (!pickEvenly(width, newWidth, split, columns) || !pickEvenly(height, newHeight, split, rows)) return ZELVI_ERROR_FAILURE;
    copy(from, {columns, dstWidth}, {rows, dstHeight}, to);
    return ZELVI_SUCCESS;
}

extern "C" s32 zelScaleDownNNu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride)
{
    return resizeByPicks(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, copyPickedC);
}
extern "C" s32 zelScaleDownNNu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                 u32 dstHeight, u32 dstStride)
{
    return resizeByPicks(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, copyPickedV);
}

// ---- Blends ----------------------------------------------------------------------------------

/// Two neighbours, with weights that sum to 2048.
static Tap<s32> tapAt(f32 position, s32 last)
{
    // Positions outside the image move to its edge: -0.25 becomes 0, with weights 2048 and 0.
    // Position 2.3 gives pixels 2 and 3 with 1434 and 614.
    const f32 place = std::clamp(position, 0.0f, f32(last)), right = place - std::floor(place);
    const auto weight = [](f32 share) { return s32(f64(2048 * share) + 0.5); };
    // f32(last) may round up for very long images, so the index is limited once more as an
    // integer.
    const s32 first = std::min(s32(place), last);
    // At the end both taps name the last pixel, so nothing behind it is read.
    return {first, std::min(first + 1, last), weight(1 - right), weight(right)};
}

namespace zel {
zelStatus blendTapsC(Plane<const u8> src, std::span<const Tap<s32>> columns, std::span<const Tap<s32>> rows, Plane<u8> dst)
{
    // Row and column weights multiply to 2^22 in all. Half of that is added to round. The largest
    // sum, 255 * 2^22, still fits into s32. Rows need no frame, because tapAt keeps them inside
    // the image.
    return blend<s32>([=](s32 y) { return src.row(y); }, columns, rows, dst,
                      [](s32 sum) { return u8((sum + (1 << 21)) >> 22); });
}
ZEL_NEON(blendTapsC, blendTapsV)
} // namespace zel

static zelStatus resizeEvenly(Plane<const u8> src, Size from, Plane<u8> dst, Size to, BlendTaps* blendTaps)
{
    // Must come first: an empty source would make the lengths minus 1 below wrap around.
    if (!from.width || !from.height || !to.width || !to.height) return ZELVI_SUCCESS;
    Scratch<Tap<s32>> taps(to.width + to.height);
    if (!taps) return ZELVI_ERROR_NO_MEMORY;
    const std::span columns(taps.data(), to.width), rows(taps.data() + to.width, to.height);
    // Dividing twice rounds differently from `from / to`, and a change here could shift weights.
    const f32 across = 1 / (f32(to.width) / f32(from.width)), down = 1 / (f32(to.height) / f32(from.height));
    // Maps pixel centres: from 640 to 320, column 0 lies at 2 * 0.5 - 0.5 = 0.5 and blends pixels
    // 0 and 1 equally.
    for (std::size_t x = 0; x < to.width; ++x) columns[x] = tapAt(across * (f32(x) + 0.5f) - 0.5f, s32(from.width - 1));
    // Rows are computed in f64 and rounded to f32 once, columns in f32 throughout, so equal
    // lengths may still give slightly different weights.
    for (std::size_t y = 0; y < to.height; ++y) rows[y] = tapAt(f32((f64(y) + 0.5) * down - 0.5), s32(from.height - 1));
    return blendTaps(src, columns, rows, dst);
}

static void resizeOrLog(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                        u32 dstStride, BlendTaps* blendTaps)
{
    // Strides are used as given; 0 does not stand for the width as it does in resizeByPicks.
    if (resizeEvenly(Plane{src, srcStride}, {srcWidth, srcHeight}, Plane{dst, dstStride}, {dstWidth, dstHeight}, blendTaps))
        // Programs on devices look for this line in the log. The name belongs to the text; there is no such source.
        ZEL_LOG(ERROR, "%s@%d: %s Assertion failed\n", "zelviScaleV", __LINE__, "buffer");
}
extern "C" void zelScaleDownBLu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    resizeOrLog(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, blendTapsC);
}
extern "C" void zelScaleDownBLu8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    resizeOrLog(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, blendTapsV);
}
