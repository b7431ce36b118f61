// Images smoothed with a bell-shaped window. At the edges, pixels can be the mean of what their window has inside the image.
#include "vision/reference/filters/gaussian.h"
#include "vision/reference/filters/filters.h"

using namespace zel;

template <auto weight> static constexpr auto productsOf()
{
    std::array<u32, weight.size() * weight.size()> all{};
    for (std::size_t i = 0; i < all.size(); ++i) all[i] = weight[i / weight.size()] * weight[i % weight.size()];
    return all;
}
constexpr std::array<u32, 25> knl5x5 = productsOf<smooth5>();
constexpr std::array<u32, 121> knl11x11 = productsOf<smooth11>();

namespace {
/// Numbers of 32 bits in two parts, 256 * high + low, whose sums don't overflow.
struct Gaussian5s32 {
    static constexpr std::size_t size = smooth5.size();

    static std::array<s32, 2> column(const auto& rows, std::size_t x)
    {
        return {sumOf<size>([&](auto i) { return smooth5[i] * (rows[i][x] >> 8); }),
                sumOf<size>([&](auto i) { return smooth5[i] * (rows[i][x] & 255); })};
    }
    static s32 pixel(const auto& columns, std::size_t x)
    {
        const s32 high = sumOf<size>([&](auto i) { return smooth5[i] * columns[x + i][0]; });
        const s32 low = sumOf<size>([&](auto i) { return smooth5[i] * columns[x + i][1]; });
        return high + (low >> 8);
    }
};
} // namespace

/// Any other value of blurBorder leaves the pixels at the edges as they are.
static constexpr s32 blursEdges = 1;

template <class Filter, auto weight, class T>
static void smooth(Plane<const T> src, u32 width, u32 height, Plane<T> dst, bool edges)
{
    filter<Filter>(src, width, height, dst, edges ? ZELVI_BORDER_REPLICATE : ZELVI_BORDER_UNDEFINED); // whole rows are faster
    if (edges) blurFrame<weight>(src, width, height, dst);
}

#define DEFINE_GAUSSIAN_FILTER(portable, simd, T, Filter, weight)                                                       \
    extern "C" void portable(const T* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, s32 blurBorder) \
    {                                                                                                                   \
        smooth<Filter, weight>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, blurBorder == blursEdges);  \
    }                                                                                                                   \
    ZEL_SAME(portable, simd)

DEFINE_GAUSSIAN_FILTER(zelFilterGaussian3x3u8C, zelFilterGaussian3x3u8V, u8, Gaussian3, smooth3)
DEFINE_GAUSSIAN_FILTER(zelFilterGaussian5x5u8C, zelFilterGaussian5x5u8V, u8, Gaussian5, smooth5)
DEFINE_GAUSSIAN_FILTER(zelFilterGaussian5x5s16C, zelFilterGaussian5x5s16V, s16, Gaussian5s16, smooth5)
DEFINE_GAUSSIAN_FILTER(zelFilterGaussian5x5s32C, zelFilterGaussian5x5s32V, s32, Gaussian5s32, smooth5)
DEFINE_GAUSSIAN_FILTER(zelFilterGaussian11x11u8C, zelFilterGaussian11x11u8V, u8, Gaussian11, smooth11)

extern "C" zelStatus zelFilterGaussian3x3u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                                zelBorderType borderType, u8 borderValue)
{
    if (borderType == ZELVI_BORDER_CONSTANT || borderType == ZELVI_BORDER_REPLICATE)
        filter<Gaussian3>(Plane{src, srcStride}, width, height, Plane{dst, dstStride}, borderType, borderValue);
    else zelFilterGaussian3x3u8C(src, width, height, srcStride, dst, dstStride, blursEdges);
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelFilterGaussian3x3u8_v3C, zelFilterGaussian3x3u8_v3V)
