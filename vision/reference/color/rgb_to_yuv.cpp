// From RGB to Y, Cb and Cr with full range. Here blue comes first in memory, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/rgb.h"

using namespace zel;
using core::word;

using RGB565 = Packed565<false>;
using RGB888 = Packed<3, false>;
using RGBA8888 = Packed<4, false>;

// ---- Kernels for one row ---------------------------------------------------------------------

static u8 luma(Pixel p) { return u16(77 * p.red + 150 * p.green + 29 * p.blue + 128) >> 8; }

/// The sum reaches 255 * 128 only where the result has to be 255.
static u8 chroma(s16 sum) { return u16(std::min<s16>(sum, 255 * 128 - 1) + 128 * 257) >> 8; }
static u8 cb(Pixel p) { return chroma(128 * p.blue - 85 * p.green - 43 * p.red); }
static u8 cr(Pixel p) { return chroma(128 * p.red - 107 * p.green - 21 * p.blue); }

template <class S> static void toLuma(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) dst[x] = luma(S::get(src + S::size * x));
}

/// With paired, Cb and Cr both go to cb.
template <bool paired> static void putChroma(Pixel p, std::size_t x, u8* __restrict toCb, u8* __restrict toCr)
{
    if constexpr (paired) toCb[2 * x] = cb(p), toCb[2 * x + 1] = cr(p);
    else toCb[x] = cb(p), toCr[x] = cr(p);
}

template <class S, bool paired>
static void toYuv(const u8* __restrict src, u8* __restrict toY, u8* __restrict toCb, u8* __restrict toCr, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) {
        const Pixel p = S::get(src + S::size * x);
        toY[x] = luma(p), putChroma<paired>(p, x, toCb, toCr);
    }
}

/// The chroma of each two pixels is that of the first. An odd width writes nothing.
template <class S, bool paired>
static void toHalvedYuv(const u8* __restrict src, u8* __restrict toY, u8* __restrict toCb, u8* __restrict toCr, u32 width)
{
    if (width % 2) return;
    forStrips(width, [=](std::size_t x, auto count) __attribute__((always_inline)) {
        u8 red[strip], green[strip], blue[strip];
        for (std::size_t i = 0; i < count; ++i) {
            const Pixel p = S::get(src + S::size * (x + i));
            red[i] = p.red, green[i] = p.green, blue[i] = p.blue;
        }
        for (std::size_t i = 0; i < count; ++i) toY[x + i] = luma({red[i], green[i], blue[i]});
        for (std::size_t i = 0; i < count / 2; ++i)
            putChroma<paired>({red[2 * i], green[2 * i], blue[2 * i]}, x / 2 + i, toCb, toCr);
    });
}

#define KERNELS(rgb, S)                                                                           \
    extern "C" void rgb##2yC(const u8* src, u8* dstY, u32 width) { toLuma<S>(src, dstY, width); } \
    extern "C" void rgb##2yuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)         \
    {                                                                                             \
        toYuv<S, false>(src, dstY, dstCb, dstCr, width);                                          \
    }                                                                                             \
    extern "C" void rgb##2yyuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)        \
    {                                                                                             \
        toHalvedYuv<S, false>(src, dstY, dstCb, dstCr, width);                                    \
    }                                                                                             \
    extern "C" void rgb##2yuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)                   \
    {                                                                                             \
        toYuv<S, true>(src, dstY, dstCbCr, nullptr, width);                                       \
    }                                                                                             \
    extern "C" void rgb##2yyuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)                  \
    {                                                                                             \
        toHalvedYuv<S, true>(src, dstY, dstCbCr, nullptr, width);                                 \
    }                                                                                             \
    ZEL_NEON(rgb##2yC, rgb##2yV)                                                                  \
    ZEL_NEON(rgb##2yuvpC, rgb##2yuvpV)                                                            \
    ZEL_NEON(rgb##2yyuvpC, rgb##2yyuvpV)                                                          \
    ZEL_NEON(rgb##2yuvC, rgb##2yuvV)                                                              \
    ZEL_NEON(rgb##2yyuvC, rgb##2yyuvV)
KERNELS(rgb565, RGB565)
KERNELS(rgb888, RGB888)
KERNELS(rgba8888, RGBA8888)

void yuva_to_yC(const u8* __restrict src, u8* __restrict dstY, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) dstY[x] = src[4 * x];
}
void yuva_to_yyuvC(const u8* __restrict src, u8* __restrict dstY, u8* __restrict dstCbCr, u32 width)
{
    yuva_to_yC(src, dstY, width & ~1u);
    for (std::size_t x = 0; x + 1 < width; x += 2) dstCbCr[x] = src[4 * x + 1], dstCbCr[x + 1] = src[4 * x + 2];
}

// ---- Images ----------------------------------------------------------------------------------

/// With halfHeight, the chroma of each two rows is that of the first.
template <class Kernel, class... ChromaPlanes>
static void convert(u32 width, u32 height, bool halfHeight, Plane<const u8> src, Plane<u8> dstY, decltype(rgb8882y_) lumaKernel,
                    Kernel kernel, ChromaPlanes... chroma)
{
    for (u32 y = 0; y < height; ++y)
        if (halfHeight && y % 2) lumaKernel(src.row(y), dstY.row(y), width);
        else kernel(src.row(y), dstY.row(y), chroma.row(y >> halfHeight)..., width);
}

/// A stride of 0 stands for packed rows.
#define CONVERTERS(S, rgb, layout, yuv)                                                                                     \
    extern "C" void zelColor##S##ToYCbCr##layout##Planaru8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY,  \
                                                            u8* dstCb, u8* dstCr, u32 dstYStride, u32 dstCbStride,          \
                                                            u32 dstCrStride)                                                \
    {                                                                                                                       \
        const u32 chromaWidth = layout == 444 ? width : width / 2;                                                          \
        convert(width, height, layout == 420, {src, srcStride ? srcStride : S::size * width},                               \
                {dstY, dstYStride ? dstYStride : width}, word(rgb##2y_), word(rgb##2##yuv##p_),                             \
                Plane<u8>{dstCb, dstCbStride ? dstCbStride : chromaWidth},                                                  \
                Plane<u8>{dstCr, dstCrStride ? dstCrStride : chromaWidth});                                                 \
    }                                                                                                                       \
    extern "C" void zelColor##S##ToYCbCr##layout##PseudoPlanaru8C(const u8* src, u32 width, u32 height, u32 srcStride,      \
                                                                  u8* dstY, u8* dstCbCr, u32 dstYStride, u32 dstCbCrStride) \
    {                                                                                                                       \
        convert(width, height, layout == 420, {src, srcStride ? srcStride : S::size * width},                               \
                {dstY, dstYStride ? dstYStride : width}, word(rgb##2y_), word(rgb##2##yuv##_),                              \
                Plane<u8>{dstCbCr, dstCbCrStride   ? dstCbCrStride                                                          \
                                   : layout == 444 ? 2 * width                                                              \
                                                   : width});                                                               \
    }
#define FROM(S, rgb)              \
    CONVERTERS(S, rgb, 444, yuv)  \
    CONVERTERS(S, rgb, 422, yyuv) \
    CONVERTERS(S, rgb, 420, yyuv)
FROM(RGB565, rgb565)
FROM(RGB888, rgb888)
FROM(RGBA8888, rgba8888)
