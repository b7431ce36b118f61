// From RGB to Y, Cb and Cr with full range. Here blue comes first in memory, and red has the high bits of RGB565.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/rgb.h"
#include "vision/reference/color/subsampling.h"

using namespace zel;
using core::word;

// ---- Kernels for one row ---------------------------------------------------------------------

// Pixels are passed by reference: by value Clang packs them into a word, and then computes in lanes of 32 bits.
static u8 luma(const Pixel& p) { return u16(77 * p.red + 150 * p.green + 29 * p.blue + 128) >> 8; }

/// The sum reaches 255 * 128 only where the result has to be 255.
static u8 chroma(s16 sum) { return u16(std::min<s16>(sum, 255 * 128 - 1) + 128 * 257) >> 8; }
// The weights of green and red add up to that of blue, so gray gives a sum of 0 and a Cb of 128.
// Pure blue makes 32640, which chroma() lowers to 32639 so that adding 32896 gives 65535 and not
// an overflow. Its result is 255, and that of yellow is 1.
static u8 cbOf(const Pixel& p) { return chroma(128 * p.blue - 85 * p.green - 43 * p.red); }
// Again 107 + 21 = 128, so the sum is 0 for gray and stays within -32640 and 32640, which s16
// holds.
static u8 crOf(const Pixel& p) { return chroma(128 * p.red - 107 * p.green - 21 * p.blue); }

template <class S> static void toLuma(const u8* __restrict src, u8* __restrict dst, u32 width)
{
    // The weights in luma() add up to 256, so white gives 65280 + 128 = 65408, which fits u16 and
    // becomes 255.
    for (std::size_t x = 0; x < width; ++x) dst[x] = luma(S::get(src + S::size * x));
}

namespace {

/// Where the chroma of a row goes.
struct ToPlanes {
    // Both point to the start of a row of chroma. put() counts in samples of chroma, which are
    // pixels only if the width isn't halved.
    u8 *cb, *cr;
    void put(std::size_t sample, const Pixel& p) const
    {
        cb[sample] = cbOf(p);
        cr[sample] = crOf(p);
    }
};
// The counterpart of ToPlanes for one row of pairs, with the same put(), so the loops below serve
// both kinds of target.
struct ToPairs {
    u8* pairs;
    void put(std::size_t sample, const Pixel& p) const
    {
        // Cb comes before Cr: sample 3 goes to bytes 6 and 7.
        pairs[2 * sample] = cbOf(p);
        pairs[2 * sample + 1] = crOf(p);
    }
};

} // namespace

// One sample of chroma for each pixel, at the same index as its luma. Odd widths are fine here,
// unlike in toHalvedYuv.
template <class S, class Target> static void toYuv(const u8* __restrict src, u8* __restrict toY, Target target, u32 width)
{
    for (std::size_t x = 0; x < width; ++x) {
        const Pixel p = S::get(src + S::size * x);
        toY[x] = luma(p);
        target.put(x, p);
    }
}

/// The chroma of each two pixels is that of the first. An odd width writes nothing.
template <class S, class Target> static void toHalvedYuv(const u8* __restrict src, u8* __restrict toY, Target target, u32 width)
{
    // Not even luma is written for an odd width. A caller that needs the last column has to pass
    // an even width.
    if (width % 2) return;
    constexpr std::size_t section = 1024; // pixels whose channels are kept apart, so that every second one is easy to load
    // Left uninitialized, as only the first `count` entries are used and the loop fills these
    // before they are read.
    u8 red[section], green[section], blue[section];
    for (std::size_t x = 0; x < width; x += section) {
        // As both the section and the width are even, so is each count, and no pair is split
        // between two sections. A width of 1030 makes sections of 1024 and 6.
        const std::size_t count = std::min(section, width - x);
        for (std::size_t i = 0; i < count; ++i) {
            const Pixel p = S::get(src + S::size * (x + i));
            toY[x + i] = luma(p);
            red[i] = p.red;
            green[i] = p.green;
            blue[i] = p.blue;
        }
        // Halves the position of the section to continue the chroma where the last section ended:
        // at x = 1024 the first sample is 512. The second pixel of a pair adds nothing, and there
        // is no averaging.
        for (std::size_t i = 0; i < count / 2; ++i) target.put(x / 2 + i, {red[2 * i], green[2 * i], blue[2 * i]});
    }
}

// RGB565 is widened with zeros in the low bits, so its white is 248, 252, 248 and has a luma of
// 250.
extern "C" void rgb5652yC(const u8* src, u8* dstY, u32 width) { toLuma<RedHigh565>(src, dstY, width); }
ZEL_NEON(rgb5652yC, rgb5652yV)
extern "C" void rgb8882yC(const u8* src, u8* dstY, u32 width) { toLuma<BlueFirst888>(src, dstY, width); }
ZEL_NEON(rgb8882yC, rgb8882yV)
extern "C" void rgba88882yC(const u8* src, u8* dstY, u32 width) { toLuma<BlueFirst8888>(src, dstY, width); }
ZEL_NEON(rgba88882yC, rgba88882yV)

// In these names "yy" says that two pixels share their chroma, and "p" that Cb and Cr have a plane each.

extern "C" void rgb5652yuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)
{
    // The zeros in the low bits affect chroma too: white gives a Cb of 127 and a Cr of 126, not
    // 128.
    toYuv<RedHigh565>(src, dstY, ToPlanes{dstCb, dstCr}, width);
}
ZEL_NEON(rgb5652yuvpC, rgb5652yuvpV)

extern "C" void rgb5652yyuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)
{
    // Each chroma row receives width / 2 bytes.
    toHalvedYuv<RedHigh565>(src, dstY, ToPlanes{dstCb, dstCr}, width);
}
ZEL_NEON(rgb5652yyuvpC, rgb5652yyuvpV)

extern "C" void rgb5652yuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)
{
    // dstCbCr receives 2 * width bytes, a pair for each pixel.
    toYuv<RedHigh565>(src, dstY, ToPairs{dstCbCr}, width);
}
ZEL_NEON(rgb5652yuvC, rgb5652yuvV)

extern "C" void rgb5652yyuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)
{
    // dstCbCr receives `width` bytes, as two pixels share a pair.
    toHalvedYuv<RedHigh565>(src, dstY, ToPairs{dstCbCr}, width);
}
ZEL_NEON(rgb5652yyuvC, rgb5652yyuvV)

extern "C" void rgb8882yuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)
{
    // The bytes 255, 0, 0 are pure blue here, and give a luma of 29, a Cb of 255 and a Cr of 107.
    toYuv<BlueFirst888>(src, dstY, ToPlanes{dstCb, dstCr}, width);
}
ZEL_NEON(rgb8882yuvpC, rgb8882yuvpV)

extern "C" void rgb8882yyuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)
{
    // A red pixel followed by a blue one gives the chroma of red, 85 and 255, for both. Each keeps
    // its own luma.
    toHalvedYuv<BlueFirst888>(src, dstY, ToPlanes{dstCb, dstCr}, width);
}
ZEL_NEON(rgb8882yyuvpC, rgb8882yyuvpV)

extern "C" void rgb8882yuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)
{
    toYuv<BlueFirst888>(src, dstY, ToPairs{dstCbCr}, width);
}
ZEL_NEON(rgb8882yuvC, rgb8882yuvV)

extern "C" void rgb8882yyuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)
{
    toHalvedYuv<BlueFirst888>(src, dstY, ToPairs{dstCbCr}, width);
}
ZEL_NEON(rgb8882yyuvC, rgb8882yyuvV)

extern "C" void rgba88882yuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)
{
    // Alpha is loaded into the Pixel, but neither luma nor chroma uses it, so transparent pixels
    // are converted like opaque ones.
    toYuv<BlueFirst8888>(src, dstY, ToPlanes{dstCb, dstCr}, width);
}
ZEL_NEON(rgba88882yuvpC, rgba88882yuvpV)

extern "C" void rgba88882yyuvpC(const u8* src, u8* dstY, u8* dstCb, u8* dstCr, u32 width)
{
    toHalvedYuv<BlueFirst8888>(src, dstY, ToPlanes{dstCb, dstCr}, width);
}
ZEL_NEON(rgba88882yyuvpC, rgba88882yyuvpV)

extern "C" void rgba88882yuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)
{
    toYuv<BlueFirst8888>(src, dstY, ToPairs{dstCbCr}, width);
}
ZEL_NEON(rgba88882yuvC, rgba88882yuvV)

extern "C" void rgba88882yyuvC(const u8* src, u8* dstY, u8* dstCbCr, u32 width)
{
    // The source advances by 4 bytes for each pixel and the pairs by 2 for each two pixels.
    toHalvedYuv<BlueFirst8888>(src, dstY, ToPairs{dstCbCr}, width);
}
ZEL_NEON(rgba88882yyuvC, rgba88882yyuvV)

void yuva_to_yC(const u8* __restrict src, u8* __restrict dstY, u32 width)
{
    // The source already holds Y, so the first of each 4 bytes is copied without any arithmetic.
    for (std::size_t x = 0; x < width; ++x) dstY[x] = src[4 * x];
}
void yuva_to_yyuvC(const u8* __restrict src, u8* __restrict dstY, u8* __restrict dstCbCr, u32 width)
{
    // An odd width is rounded down, so 5 pixels give 4 of luma and the last one is left unwritten.
    // toHalvedYuv instead skips the whole row.
    yuva_to_yC(src, dstY, width & ~1u);
    // x is the index of the first pixel of a pair and also the offset of its two bytes of chroma,
    // so one counter serves both. The condition stops before a lone last pixel.
    for (std::size_t x = 0; x + 1 < width; x += 2) {
        // Chroma comes from the first pixel of the two. The fourth byte of a pixel is not read.
        dstCbCr[x] = src[4 * x + 1];
        dstCbCr[x + 1] = src[4 * x + 2];
    }
}

// ---- Images ----------------------------------------------------------------------------------

/// With halfHeight, the chroma of each two rows is that of the first.
template <class Kernel, class... ChromaPlanes>
static void convert(u32 width, u32 height, bool halfHeight, Plane<const u8> src, Plane<u8> dstY, decltype(rgb8882y_) lumaKernel,
                    Kernel kernel, ChromaPlanes... chroma)
{
    // halfHeight also serves as the shift, 0 or 1. With it, rows 0, 2 and 4 write the chroma rows
    // 0, 1 and 2, while rows 1 and 3 call lumaKernel and leave chroma alone. A height of 5
    // therefore needs 3 rows of chroma, (height + 1) / 2. The pack passes one row for pairs or two
    // for planes, to match the parameters of the kernel.
    for (u32 y = 0; y < height; ++y)
        if (halfHeight && y % 2) lumaKernel(src.row(y), dstY.row(y), width);
        else kernel(src.row(y), dstY.row(y), chroma.row(y >> halfHeight)..., width);
}

// A converter calls `kernel` for rows with chroma, and `lumaKernel` for the others. A stride of 0 stands for packed rows.
#define DEFINE_RGB_TO_PLANAR_YCBCR(name, Source, subsampling, lumaKernel, kernel)                                             \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY, u8* dstCb, u8* dstCr, u32 dstYStride, \
                         u32 dstCbStride, u32 dstCrStride)                                                                    \
    {                                                                                                                         \
        const u32 chromaBytes = subsampling.halfWidth ? width / 2 : width;                                                    \
        const Plane<const u8> rgb{src, srcStride ? srcStride : Source::size * width};                                         \
        const Plane<u8> y{dstY, dstYStride ? dstYStride : width};                                                             \
        const Plane<u8> cb{dstCb, dstCbStride ? dstCbStride : chromaBytes};                                                   \
        const Plane<u8> cr{dstCr, dstCrStride ? dstCrStride : chromaBytes};                                                   \
        convert(width, height, subsampling.halfHeight, rgb, y, word(lumaKernel), word(kernel), cb, cr);                       \
    }
// Source only sets the packed stride here. The kernels have the layout built in, so both have to
// be those of Source: a wrong one would still compile, but read the pixels at the wrong places.
// The chroma kernel likewise has to match subsampling.halfWidth, which sets the packed chroma
// stride.
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGB565ToYCbCr444Planaru8C, RedHigh565, chroma444, rgb5652y_, rgb5652yuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGB565ToYCbCr422Planaru8C, RedHigh565, chroma422, rgb5652y_, rgb5652yyuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGB565ToYCbCr420Planaru8C, RedHigh565, chroma420, rgb5652y_, rgb5652yyuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGB888ToYCbCr444Planaru8C, BlueFirst888, chroma444, rgb8882y_, rgb8882yuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGB888ToYCbCr422Planaru8C, BlueFirst888, chroma422, rgb8882y_, rgb8882yyuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGB888ToYCbCr420Planaru8C, BlueFirst888, chroma420, rgb8882y_, rgb8882yyuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGBA8888ToYCbCr444Planaru8C, BlueFirst8888, chroma444, rgba88882y_, rgba88882yuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGBA8888ToYCbCr422Planaru8C, BlueFirst8888, chroma422, rgba88882y_, rgba88882yyuvp_)
DEFINE_RGB_TO_PLANAR_YCBCR(zelColorRGBA8888ToYCbCr420Planaru8C, BlueFirst8888, chroma420, rgba88882y_, rgba88882yyuvp_)

#define DEFINE_RGB_TO_PAIRED_YCBCR(name, Source, subsampling, lumaKernel, kernel)                                    \
    extern "C" void name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dstY, u8* dstCbCr, u32 dstYStride, \
                         u32 dstCbCrStride)                                                                          \
    {                                                                                                                \
        const u32 chromaBytes = subsampling.halfWidth ? width : 2 * width;                                           \
        const Plane<const u8> rgb{src, srcStride ? srcStride : Source::size * width};                                \
        const Plane<u8> y{dstY, dstYStride ? dstYStride : width};                                                    \
        const Plane<u8> pairs{dstCbCr, dstCbCrStride ? dstCbCrStride : chromaBytes};                                 \
        convert(width, height, subsampling.halfHeight, rgb, y, word(lumaKernel), word(kernel), pairs);               \
    }
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGB565ToYCbCr444PseudoPlanaru8C, RedHigh565, chroma444, rgb5652y_, rgb5652yuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGB565ToYCbCr422PseudoPlanaru8C, RedHigh565, chroma422, rgb5652y_, rgb5652yyuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGB565ToYCbCr420PseudoPlanaru8C, RedHigh565, chroma420, rgb5652y_, rgb5652yyuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGB888ToYCbCr444PseudoPlanaru8C, BlueFirst888, chroma444, rgb8882y_, rgb8882yuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGB888ToYCbCr422PseudoPlanaru8C, BlueFirst888, chroma422, rgb8882y_, rgb8882yyuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGB888ToYCbCr420PseudoPlanaru8C, BlueFirst888, chroma420, rgb8882y_, rgb8882yyuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGBA8888ToYCbCr444PseudoPlanaru8C, BlueFirst8888, chroma444, rgba88882y_, rgba88882yuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGBA8888ToYCbCr422PseudoPlanaru8C, BlueFirst8888, chroma422, rgba88882y_, rgba88882yyuv_)
DEFINE_RGB_TO_PAIRED_YCBCR(zelColorRGBA8888ToYCbCr420PseudoPlanaru8C, BlueFirst8888, chroma420, rgba88882y_, rgba88882yyuv_)
