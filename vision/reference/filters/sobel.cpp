// Slopes of brightness, to the right and downwards: for the pixels that have neighbours on all sides, or with a border.
#include "vision/reference/filters/filters.h"
#include <cstdlib>

using namespace zel;

// ---- Without a border ------------------------------------------------------------------------

/// The slopes of a row, where x is 0 for the second pixel. Of the three rows or columns, the outer ones weigh less.
template <s32 outer, s32 inner, class T> struct Slopes {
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
template <s32 outer, s32 inner, class T, class Write> static void eachRow(Plane<const T> src, u32 height, Write write)
{
    for (std::size_t y = 1; y + 1 < height; ++y) write(y, Slopes<outer, inner, T>{src.row(y - 1), src.row(y), src.row(y + 1)});
}

enum Scale { whole, eighth };
template <class D, Scale scale> static D scaled(auto slope)
{
    if constexpr (scale == whole) return D(slope);
    else if constexpr (std::is_floating_point_v<D>) return slope * 0.125f;
    else return D(s16(slope) >> 3); // 16 bits hold it, and vectors take twice as many of them
}

/// Pairs of slopes, without room for the pixels at the edges. A source stride of 0 stands for packed rows, also below.
template <s32 outer, s32 inner, Scale scale, class T, class D>
static void writePairs(Plane<const T> src, u32 width, u32 height, Plane<D> pairs)
{
    if (width < 3) return;
    if (!src.stride) src.stride = sizeof(T) * width;
    eachRow<outer, inner>(src, height, [=](std::size_t y, auto slopes) {
        forEach(width - 2, [=, out = pairs.row(y - 1)](std::size_t x) {
            out[2 * x] = scaled<D, scale>(slopes.dx(x)), out[2 * x + 1] = scaled<D, scale>(slopes.dy(x));
        });
    });
}

/// An image for each direction that is wanted. Pixels at the edges stay as they are.
template <s32 outer, s32 inner, Scale scale, class T, class D>
static void writePlanes(Plane<const T> src, u32 width, u32 height, Plane<D> dx, Plane<D> dy)
{
    if (width < 3) return;
    if (!src.stride) src.stride = sizeof(T) * width;
    eachRow<outer, inner>(src, height, [=](std::size_t y, auto slopes) {
        const auto write = [=](Plane<D> plane, auto slope) {
            if (!plane.data) return;
            forEach(width - 2, [=, out = plane.row(y) + 1](std::size_t x) { out[x] = scaled<D, scale>(slope(x)); });
        };
        write(dx, [=](std::size_t x) { return slopes.dx(x); });
        write(dy, [=](std::size_t x) { return slopes.dy(x); });
    });
}

#define PAIRS(name, D, ...)                                                                                          \
    extern "C" void name##C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, D* gradients, u32 gradStride) \
    {                                                                                                                \
        writePairs<__VA_ARGS__>(Plane{src, srcStride}, srcWidth, srcHeight, Plane{gradients, gradStride});           \
    }                                                                                                                \
    ZEL_SAME(name##C, name##V)

PAIRS(zelImageGradientInterleaveds16, s16, 0, 1, whole)
PAIRS(zelImageGradientInterleavedf32, f32, 0, 1, whole)
PAIRS(zelImageGradientScharrInterleaveds16, s16, 3, 10, whole)
PAIRS(zelImageGradientSobelInterleaveds16, s16, 1, 2, eighth)
PAIRS(zelImageGradientSobelInterleaveds16_v3, s16, 1, 2, whole)
PAIRS(zelImageGradientSobelInterleavedf32, f32, 1, 2, eighth)

#define PLANES(name, T, D, ...)                                                                                           \
    extern "C" void name##C(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, D* dx, D* dy, u32 dxyStride)        \
    {                                                                                                                     \
        writePlanes<__VA_ARGS__>(Plane{src, srcStride}, srcWidth, srcHeight, Plane{dx, dxyStride}, Plane{dy, dxyStride}); \
    }                                                                                                                     \
    ZEL_SAME(name##C, name##V)

PLANES(zelImageGradientPlanars16, u8, s16, 0, 1, whole)
PLANES(zelImageGradientPlanarf32, u8, f32, 0, 1, whole)
PLANES(zelImageGradientSobelPlanars8, u8, s8, 1, 2, eighth)
PLANES(zelImageGradientSobelPlanars16, u8, s16, 1, 2, eighth)
PLANES(zelImageGradientSobelPlanars16_v3, u8, s16, 1, 2, whole)
PLANES(zelImageGradientSobelPlanarf32, u8, f32, 1, 2, eighth)
PLANES(zelImageGradientSobelPlanarf32f32, f32, f32, 1, 2, eighth)

/// How much brightness changes at all.
extern "C" void zelFilterSobel3x3u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    if (srcWidth < 3) return;
    eachRow<1, 2>(Plane{src, srcStride}, srcHeight, [=](std::size_t y, auto slopes) {
        forEach(srcWidth - 2, [=, out = Plane{dst, dstStride}.row(y) + 1](std::size_t x) {
            out[x] = u8(std::min(std::abs(slopes.dx(x)) + std::abs(slopes.dy(x)), 255));
        });
    });
}
ZEL_SAME(zelFilterSobel3x3u8C, zelFilterSobel3x3u8V)

// ---- With a border ---------------------------------------------------------------------------

#define SOBEL(size, withoutPlanes)                                                                                        \
    extern "C" zelStatus zelFilterSobel##size##x##size##u8s16C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, \
                                                               s16* dx, s16* dy, u32 dxyStride, zelBorderType borderType, \
                                                               u8 borderValue)                                            \
    {                                                                                                                     \
        if (!dx && !dy) return withoutPlanes;                                                                             \
        if (borderType > ZELVI_BORDER_REPLICATE) return ZELVI_ERROR_BAD_PARAMETER;                                        \
        const Plane from{src, srcStride};                                                                                 \
        if (dx) filter<SobelX##size>(from, srcWidth, srcHeight, Plane{dx, dxyStride}, borderType, borderValue);           \
        if (dy) filter<SobelY##size>(from, srcWidth, srcHeight, Plane{dy, dxyStride}, borderType, borderValue);           \
        return ZELVI_SUCCESS;                                                                                             \
    }                                                                                                                     \
    ZEL_SAME(zelFilterSobel##size##x##size##u8s16C, zelFilterSobel##size##x##size##u8s16V)

SOBEL(3, ZELVI_ERROR_BAD_PARAMETER)
SOBEL(5, ZELVI_ERROR_FAILURE)
SOBEL(7, ZELVI_ERROR_FAILURE)
