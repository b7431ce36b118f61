// The mean of the 3 x 3 pixels around each one.
#include "vision/reference/filters/filters.h"
#include "vision/simdu/window3x3.h"

using namespace zel;

namespace {

// Gives filter3x3 the steps for a rounded mean of nine bytes: sums down three rows, the same sums
// moved sideways, and the total of three columns divided by 9. Sums stay in words, as they reach
// 2295.
struct Means {
    using Portable = Box3;
    struct Sums {
        uint16x8_t low, high; // of 16 columns
    };

    static Sums columns(uint8x16_t a, uint8x16_t b, uint8x16_t c)
    {
        return {vaddw_u8(vaddl_u8(vget_low_u8(a), vget_low_u8(b)), vget_low_u8(c)), vaddw_high_u8(vaddl_high_u8(a, b), c)};
    }
    template <int n> static Sums from(const Sums& a, const Sums& b)
    {
        // Takes 16 columns from n on, the last n of them from b. Here n must be below 8.
        return {vextq_u16(a.low, a.high, n), vextq_u16(a.high, b.low, n)};
    }
    static uint8x16_t pixels(const Sums& a, const Sums& b, const Sums& c)
    {
        const auto ninths = [](uint16x8_t sums) {
            // The product is doubled, rounded and halved 16 times: a sum of 4 gives 0, 5 gives 1,
            // and 2295 gives 255.
            constexpr s16 ninth = 3641; // of 2^15
            return vreinterpretq_u8_s16(vqrdmulhq_n_s16(vreinterpretq_s16_u16(sums), ninth));
        };
        return vuzp1q_u8(ninths(a.low + b.low + c.low), ninths(a.high + b.high + c.high));
    }
};

} // namespace

extern "C" zelStatus zelBoxFilter3x3u8_v2V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                           zelBorderType borderType, u8 borderValue)
{
    const bool replicate = borderType == ZELVI_BORDER_REPLICATE;
    // A border that is neither replicated nor constant is treated as constant 0, and borderValue
    // is then ignored.
    filter3x3<Means>({src, srcStride}, width, height, {dst, dstStride}, replicate ? borderType : ZELVI_BORDER_CONSTANT,
                     borderType == ZELVI_BORDER_CONSTANT ? borderValue : u8(0));
    return ZELVI_SUCCESS;
}

extern "C" void zelBoxFilter3x3u8V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelBoxFilter3x3u8_v2V(src, width, height, srcStride, dst, dstStride, ZELVI_BORDER_CONSTANT, 0);
}
