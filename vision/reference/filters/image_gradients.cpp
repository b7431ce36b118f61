// Slopes of brightness, to the right and downwards: for the pixels that have neighbours on all sides, or with a border.
#include "vision/reference/filters/filters.h"
#include <cstdlib>

using namespace zel;

// ---- Without a border ------------------------------------------------------------------------

/// A slope is a weighted sum of three differences. For the slope to the right:
///     -outer  0  outer
///     -inner  0  inner
///     -outer  0  outer
template <s32 outerWeight, s32 innerWeight> struct SlopeWeights {
    static constexpr s32 outer = outerWeight, inner = innerWeight;
};
using Central = SlopeWeights<0, 1>;
using Sobel = SlopeWeights<1, 2>;
using Scharr = SlopeWeights<3, 10>;

/// The slopes of a row, where x is 0 for the second pixel.
template <class Weights, class T> struct Slopes {
    static constexpr s32 outer = Weights::outer, inner = Weights::inner;

    auto dx(std::size_t x) const
    {
        const auto slope = [x](const T* row) { return row[x + 2] - row[x]; };
        return inner * slope(here) + outer * slope(above) + outer * slope(below);
    }
    auto dy(std::size_t x) const
    {
        const auto slope = [this](std::size_t x) { return below[x] - above[x]; };
        return inner * slope(x + 1) + outer * slope(x + 2) + outer * slope(x);
    }

    const T *above, *here, *below;
};

/// Calls write(y, slopes) for each row but the first and the last.
template <class Weights, class T, class Write> static void eachRow(Plane<const T> src, u32 height, Write write)
{
    for (std::size_t y = 1; y + 1 < height; ++y) write(y, Slopes<Weights, T>{src.row(y - 1), src.row(y), src.row(y + 1)});
}

enum Scale { whole, eighth };
template <class D, Scale scale> static D scaled(auto slope)
{
    if constexpr (scale == whole) return D(slope);
    else if constexpr (std::is_floating_point_v<D>) return slope * 0.125f;
    else return D(s16(slope) >> 3); // 16 bits hold it, and vectors take twice as many of them
}

/// Pairs of slopes, without room for the pixels at the edges. A source stride of 0 stands for rows without gaps.
template <class Weights, Scale scale, class T, class D>
static void writePairs(Plane<const T> src, u32 width, u32 height, Plane<D> pairs)
{
    if (width < 3) return;
    if (!src.stride) src.stride = sizeof(T) * width;
    eachRow<Weights>(src, height, [=](std::size_t y, auto slopes) {
        forEach(width - 2, [=, out = pairs.row(y - 1)](std::size_t x) {
            out[2 * x] = scaled<D, scale>(slopes.dx(x));
            out[2 * x + 1] = scaled<D, scale>(slopes.dy(x));
        });
    });
}

/// An image for each direction that is wanted. Pixels at the edges stay as they are. The source stride may be 0 here, too.
template <class Weights, Scale scale, class T, class D>
static void writePlanes(Plane<const T> src, u32 width, u32 height, Plane<D> dx, Plane<D> dy)
{
    if (width < 3) return;
    if (!src.stride) src.stride = sizeof(T) * width;
    eachRow<Weights>(src, height, [=](std::size_t y, auto slopes) {
        const auto write = [=](Plane<D> plane, auto slope) {
            if (!plane.data) return;
            forEach(width - 2, [=, out = plane.row(y) + 1](std::size_t x) { out[x] = scaled<D, scale>(slope(x)); });
        };
        write(dx, [=](std::size_t x) { return slopes.dx(x); });
        write(dy, [=](std::size_t x) { return slopes.dy(x); });
    });
}

#define DEFINE_GRADIENT_PAIRS(portable, simd, D, Weights, scale)                                                      \
    extern "C" void portable(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, D* gradients, u32 gradStride) \
    {                                                                                                                 \
        writePairs<Weights, scale>(Plane{src, srcStride}, srcWidth, srcHeight, Plane{gradients, gradStride});         \
    }                                                                                                                 \
    ZEL_SAME(portable, simd)

DEFINE_GRADIENT_PAIRS(zelImageGradientInterleaveds16C, zelImageGradientInterleaveds16V, s16, Central, whole)
DEFINE_GRADIENT_PAIRS(zelImageGradientInterleavedf32C, zelImageGradientInterleavedf32V, f32, Central, whole)
DEFINE_GRADIENT_PAIRS(zelImageGradientScharrInterleaveds16C, zelImageGradientScharrInterleaveds16V, s16, Scharr, whole)
DEFINE_GRADIENT_PAIRS(zelImageGradientSobelInterleaveds16C, zelImageGradientSobelInterleaveds16V, s16, Sobel, eighth)
DEFINE_GRADIENT_PAIRS(zelImageGradientSobelInterleaveds16_v3C, zelImageGradientSobelInterleaveds16_v3V, s16, Sobel, whole)
DEFINE_GRADIENT_PAIRS(zelImageGradientSobelInterleavedf32C, zelImageGradientSobelInterleavedf32V, f32, Sobel, eighth)

#define DEFINE_GRADIENT_PLANES(portable, T, D, Weights, scale)                                                               \
    extern "C" void portable(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, D* dx, D* dy, u32 dxyStride)          \
    {                                                                                                                        \
        writePlanes<Weights, scale>(Plane{src, srcStride}, srcWidth, srcHeight, Plane{dx, dxyStride}, Plane{dy, dxyStride}); \
    }

DEFINE_GRADIENT_PLANES(zelImageGradientPlanars16C, u8, s16, Central, whole)
DEFINE_GRADIENT_PLANES(zelImageGradientPlanarf32C, u8, f32, Central, whole)
DEFINE_GRADIENT_PLANES(zelImageGradientSobelPlanars8C, u8, s8, Sobel, eighth)
DEFINE_GRADIENT_PLANES(zelImageGradientSobelPlanars16C, u8, s16, Sobel, eighth)
DEFINE_GRADIENT_PLANES(zelImageGradientSobelPlanars16_v3C, u8, s16, Sobel, whole)
DEFINE_GRADIENT_PLANES(zelImageGradientSobelPlanarf32C, u8, f32, Sobel, eighth)
DEFINE_GRADIENT_PLANES(zelImageGradientSobelPlanarf32f32C, f32, f32, Sobel, eighth)
ZEL_SAME(zelImageGradientPlanars16C, zelImageGradientPlanars16V)
ZEL_SAME(zelImageGradientPlanarf32C, zelImageGradientPlanarf32V)
ZEL_NEON(zelImageGradientSobelPlanars8C, zelImageGradientSobelPlanars8V)
ZEL_NEON(zelImageGradientSobelPlanars16C, zelImageGradientSobelPlanars16V)
ZEL_NEON(zelImageGradientSobelPlanars16_v3C, zelImageGradientSobelPlanars16_v3V)
ZEL_SAME(zelImageGradientSobelPlanarf32C, zelImageGradientSobelPlanarf32V)
ZEL_SAME(zelImageGradientSobelPlanarf32f32C, zelImageGradientSobelPlanarf32f32V)

/// How much brightness changes at all.
extern "C" void zelFilterSobel3x3u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    if (srcWidth < 3) return;
    eachRow<Sobel>(Plane{src, srcStride}, srcHeight, [=](std::size_t y, auto slopes) {
        forEach(srcWidth - 2, [=, out = Plane{dst, dstStride}.row(y) + 1](std::size_t x) {
            out[x] = u8(std::min(std::abs(slopes.dx(x)) + std::abs(slopes.dy(x)), 255));
        });
    });
}
ZEL_SAME(zelFilterSobel3x3u8C, zelFilterSobel3x3u8V)

// ---- With a border ---------------------------------------------------------------------------

/// One of the planes may be null.
template <class FilterX, class FilterY>
static zelStatus writeWithBorder(Plane<const u8> src, u32 width, u32 height, Plane<s16> dx, Plane<s16> dy, zelBorderType border,
                                 u8 value)
{
    if (border > ZELVI_BORDER_REPLICATE) return ZELVI_ERROR_BAD_PARAMETER;
    if (dx.data) filter<FilterX>(src, width, height, dx, border, value);
    if (dy.data) filter<FilterY>(src, width, height, dy, border, value);
    return ZELVI_SUCCESS;
}

#define DEFINE_SOBEL_FILTER(portable, FilterX, FilterY, statusWithoutPlanes)                                                  \
    extern "C" zelStatus portable(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s16* dx, s16* dy, u32 dxyStride, \
                                  zelBorderType borderType, u8 borderValue)                                                   \
    {                                                                                                                         \
        if (!dx && !dy) return statusWithoutPlanes;                                                                           \
        return writeWithBorder<FilterX, FilterY>({src, srcStride}, srcWidth, srcHeight, {dx, dxyStride}, {dy, dxyStride},     \
                                                 borderType, borderValue);                                                    \
    }

DEFINE_SOBEL_FILTER(zelFilterSobel3x3u8s16C, SobelX3, SobelY3, ZELVI_ERROR_BAD_PARAMETER)
DEFINE_SOBEL_FILTER(zelFilterSobel5x5u8s16C, SobelX5, SobelY5, ZELVI_ERROR_FAILURE)
DEFINE_SOBEL_FILTER(zelFilterSobel7x7u8s16C, SobelX7, SobelY7, ZELVI_ERROR_FAILURE)
ZEL_NEON(zelFilterSobel3x3u8s16C, zelFilterSobel3x3u8s16V)
ZEL_SAME(zelFilterSobel5x5u8s16C, zelFilterSobel5x5u8s16V)
ZEL_SAME(zelFilterSobel7x7u8s16C, zelFilterSobel7x7u8s16V)
