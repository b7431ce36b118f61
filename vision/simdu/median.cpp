// The middle value of the pixels around each one.
#include "vision/reference/filters/median.h"
#include "vision/reference/filters/filters.h"
#include "vision/simdu/sorting_network.h"
#include "vision/simdu/window3x3.h"

using namespace zel;

namespace {

struct Medians {
    using Portable = Median3;
    struct Sorted {
        uint8x16_t low, middle, high; // the pixels of 16 columns, sorted within each
    };

    static Sorted columns(uint8x16_t a, uint8x16_t b, uint8x16_t c)
    {
        const uint8x16_t low = vminq_u8(a, b), high = vmaxq_u8(a, b), other = vminq_u8(high, c);
        return {vminq_u8(low, other), vmaxq_u8(low, other), vmaxq_u8(high, c)};
    }
    template <int n> static Sorted from(const Sorted& a, const Sorted& b)
    {
        return {vextq_u8(a.low, b.low, n), vextq_u8(a.middle, b.middle, n), vextq_u8(a.high, b.high, n)};
    }
    static uint8x16_t middle(uint8x16_t a, uint8x16_t b, uint8x16_t c)
    {
        return vmaxq_u8(vminq_u8(a, b), vminq_u8(vmaxq_u8(a, b), c));
    }
    static uint8x16_t pixels(const Sorted& a, const Sorted& b, const Sorted& c)
    {
        return middle(vmaxq_u8(vmaxq_u8(a.low, b.low), c.low), middle(a.middle, b.middle, c.middle),
                      vminq_u8(vminq_u8(a.high, b.high), c.high));
    }
};

} // namespace

extern "C" zelStatus zelFilterMedian3x3u8_v3V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              zelBorderType borderType, u8 borderValue)
{
    filter3x3<Medians>({src, srcStride}, width, height, {dst, dstStride},
                       borderType > ZELVI_BORDER_REPLICATE ? ZELVI_BORDER_UNDEFINED : borderType, borderValue);
    return ZELVI_SUCCESS;
}

extern "C" void zelFilterMedian3x3u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelFilterMedian3x3u8_v3V(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_UNDEFINED, 0);
}

extern "C" zelStatus findMediansOfWordsV(Plane<const s16> src, Size size, u32 M, u32 N, Plane<s16> dst)
{
    using Medians = RankedPixels<s16>;
    const u64 count = u64{M} * N;
    if (count > Medians::mostPixels || size.width < Medians::lanes) return findMediansOfWordsC(src, size, M, N, dst);
    Medians medians(count, (count - 1) / 2);
    inStrips<Medians::lanes, Medians::strip>(src, size, dst, [&](const s16* from, std::size_t windows, s16* to) {
        for (u32 i = 0; i < count; ++i) medians.pixels[i] = Plane{from, src.stride}.row(i / M) + i % M;
        medians.find(windows, to);
    });
    return ZELVI_SUCCESS;
}
