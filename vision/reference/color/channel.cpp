// Merges planes into an image of several channels, and copies one channel out of an image of any format.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/reference/color/color_kernels.h"
#include "vision/reference/color/subsampling.h"
#include "zel/zel_color.h"
#include <array>

using namespace zel;
using core::word;

// ---- Merging ---------------------------------------------------------------------------------

template <class... Byte> static void combineRow(u32 width, u8* dst, const Byte*... channels)
{
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = 0; x < width; ++x) {
        // The fold over the comma runs from left to right, so bytes land in the order of the
        // arguments. With three channels, pixel 2 starts at byte 6 and takes bytes 6, 7 and 8.
        u8* pixel = dst + x * sizeof...(channels);
        ((*pixel++ = channels[x]), ...);
    }
}

// Merges row by row, for as many planes as are passed. The strides are used as given: unlike in
// extract, a stride of 0 is not replaced by the packed one here.
template <class... Planes> static zelStatus combine(u32 width, u32 height, Plane<u8> dst, Planes... src)
{
    for (u32 y = 0; y < height; ++y) combineRow(width, dst.row(y), src.row(y)...);
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelChannelCombine2Planesu8C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                                 u32 src2Stride, u8* dst, u32 dstStride)
{
    zelInterleaveu8(src1, src2, srcWidth, srcHeight, src1Stride, src2Stride, dst, dstStride);
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelChannelCombine3Planesu8C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                                 u32 src2Stride, const u8* src3, u32 src3Stride, u8* dst, u32 dstStride)
{
    return combine(srcWidth, srcHeight, Plane<u8>{dst, dstStride}, Plane<const u8>{src1, src1Stride},
                   Plane<const u8>{src2, src2Stride}, Plane<const u8>{src3, src3Stride});
}
ZEL_SAME(zelChannelCombine3Planesu8C, zelChannelCombine3Planesu8V)

extern "C" zelStatus zelChannelCombine4Planesu8C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                                 u32 src2Stride, const u8* src3, u32 src3Stride, const u8* src4, u32 src4Stride,
                                                 u8* dst, u32 dstStride)
{
    return combine(srcWidth, srcHeight, Plane<u8>{dst, dstStride}, Plane<const u8>{src1, src1Stride},
                   Plane<const u8>{src2, src2Stride}, Plane<const u8>{src3, src3Stride}, Plane<const u8>{src4, src4Stride});
}
ZEL_SAME(zelChannelCombine4Planesu8C, zelChannelCombine4Planesu8V)

// ---- Extracting ------------------------------------------------------------------------------

namespace {

/// Where a format keeps the samples of a channel: in which plane, from which byte on, and how many bytes apart.
struct Samples {
    // An entry left out of the table below keeps these zeros, and the step of 0 is what marks the
    // channel as missing.
    u8 plane = 0, first = 0, step = 0;
    Subsampling subsampling = chroma444;
};
// Indexed by the value of zelImageFormat and then by the channel, so the rows must stay in the
// order of the enumeration. For UYVY, Y of pixel x is at byte 2x + 1, and the second channel of
// pixels 2 and 3 is at byte 4, because one sample serves two pixels.
constexpr Samples formats[][4] = {
    {{0, 0, 3}, {0, 1, 3}, {0, 2, 3}},                       // RGB
    {{0, 0, 4}, {0, 1, 4}, {0, 2, 4}, {0, 3, 4}},            // RGBA
    {{0, 0, 1}, {1, 0, 2, chroma420}, {1, 1, 2, chroma420}}, // NV12
    {{0, 0, 1}, {1, 1, 2, chroma420}, {1, 0, 2, chroma420}}, // NV21
    {{0, 1, 2}, {0, 0, 4, chroma422}, {0, 2, 4, chroma422}}, // UYVY
    {{0, 0, 2}, {0, 1, 4, chroma422}, {0, 3, 4, chroma422}}, // YUYV
    {{0, 0, 1}, {1, 0, 1, chroma420}, {2, 0, 1, chroma420}}, // IYUV
    {{0, 0, 1}, {1, 0, 1}, {2, 0, 1}},                       // YUV4
};

/// The step is 0 for a channel that the format lacks.
Samples samplesOf(zelImageFormat format, zelChannelType channel)
{
    // A channel can be given by position or by name. A position is already the index; a name is
    // counted from the first name of its family, R for the two RGB formats and Y for the others.
    const u32 first = format <= ZELVI_FORMAT_RGBA ? ZELVI_CHANNEL_R : ZELVI_CHANNEL_Y;
    // A name that lies before first wraps around to a huge unsigned number, which the test index <
    // 4 then turns down.
    const u32 index = channel <= ZELVI_CHANNEL_3 ? channel : channel - first;
    // Both bounds are tested before the table is read, so a format past YUV4 also yields the empty
    // Samples.
    return format <= ZELVI_FORMAT_YUV4 && index < 4 ? formats[format][index] : Samples{};
}

// The step is a template argument so that each loop is compiled with a constant distance. src must
// already point at the first sample of the channel.
template <u32 step> void copySamples(u32 width, u32 height, Plane<const u8> src, Plane<u8> dst)
{
    for (u32 y = 0; y < height; ++y)
        [width](const u8* __restrict s, u8* __restrict d) {
            for (std::size_t x = 0; x < width; ++x) d[x] = s[step * x];
        }(src.row(y), dst.row(y));
}

struct Image {
    u32 width, height;
    Plane<const u8> planes[3];
};

// Looks up where the channel lies, completes the strides and hands the rows to the copier for that
// step. The workers below drop the status, so for them a bad channel means that dst stays
// untouched.
zelStatus extract(zelImageFormat format, const Image& image, zelChannelType channel, Plane<u8> dst)
{
    const Samples samples = samplesOf(format, channel);
    // For a missing channel the plane is 0, so this index is valid even before the step is tested.
    Plane<const u8> src = image.planes[samples.plane];
    if (!samples.step || !src.data) return ZELVI_ERROR_BAD_PARAMETER;
    const auto [halfWidth, halfHeight] = samples.subsampling;
    // Packed rows hold width * step bytes, halved where the chroma has half the columns. At a
    // width of 640, NV12 chroma gives 640 * 2 >> 1 = 640 and UYVY chroma 640 * 4 >> 1 = 1280.
    if (!src.stride) src.stride = image.width * samples.step >> halfWidth;
    // This is the full width for halved chroma too: at a width of 640, 320 samples are then
    // written to rows that start 640 bytes apart.
    if (!dst.stride) dst.stride = image.width;
    src.data += samples.first;
    constexpr decltype(&copySamples<1>) copy[] = {copySamples<1>, copySamples<2>, copySamples<3>, copySamples<4>};
    // The table has steps from 1 to 4, so step - 1 stays within the list; a format with a larger
    // step would need a longer one. The shifts round down: a width of 5 gives 2 columns of halved
    // chroma.
    copy[samples.step - 1](image.width >> halfWidth, image.height >> halfHeight, src, dst);
    return ZELVI_SUCCESS;
}

} // namespace

extern "C" void izelChannelExtractFromRGB_C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                            zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src, srcStride}}};
    extract(ZELVI_FORMAT_RGB, image, srcChannel, {dst, dstStride});
}

extern "C" void izelChannelExtractFromRGBA_C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                             zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src, srcStride}}};
    extract(ZELVI_FORMAT_RGBA, image, srcChannel, {dst, dstStride});
}

extern "C" void izelChannelExtractFromUYVY_C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                             zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src, srcStride}}};
    extract(ZELVI_FORMAT_UYVY, image, srcChannel, {dst, dstStride});
}
ZEL_NEON(izelChannelExtractFromUYVY_C, izelChannelExtractFromUYVYV)

extern "C" void izelChannelExtractFromYUYV_C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                             zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src, srcStride}}};
    extract(ZELVI_FORMAT_YUYV, image, srcChannel, {dst, dstStride});
}
ZEL_NEON(izelChannelExtractFromYUYV_C, izelChannelExtractFromYUYVV)

extern "C" void izelChannelExtractFromNV12_C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                             u32 src2Stride, zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src1, src1Stride}, {src2, src2Stride}}};
    extract(ZELVI_FORMAT_NV12, image, srcChannel, {dst, dstStride});
}
ZEL_NEON(izelChannelExtractFromNV12_C, izelChannelExtractFromNV12V)

extern "C" void izelChannelExtractFromNV21_C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                             u32 src2Stride, zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    // The arguments are those for NV12; the swapped first bytes in the table are what tells the
    // two formats apart.
    const Image image{srcWidth, srcHeight, {{src1, src1Stride}, {src2, src2Stride}}};
    extract(ZELVI_FORMAT_NV21, image, srcChannel, {dst, dstStride});
}
ZEL_NEON(izelChannelExtractFromNV21_C, izelChannelExtractFromNV21V)

extern "C" void izelChannelExtractFromIYUV(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                           u32 src2Stride, const u8* src3, u32 src3Stride, zelChannelType srcChannel, u8* dst,
                                           u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src1, src1Stride}, {src2, src2Stride}, {src3, src3Stride}}};
    extract(ZELVI_FORMAT_IYUV, image, srcChannel, {dst, dstStride});
}

extern "C" void izelChannelExtractFromYUV4(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                           u32 src2Stride, const u8* src3, u32 src3Stride, zelChannelType srcChannel, u8* dst,
                                           u32 dstStride)
{
    const Image image{srcWidth, srcHeight, {{src1, src1Stride}, {src2, src2Stride}, {src3, src3Stride}}};
    extract(ZELVI_FORMAT_YUV4, image, srcChannel, {dst, dstStride});
}

extern "C" zelStatus zelChannelExtractu8C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                          u32 src2Stride, const u8* src3, u32 src3Stride, zelChannelType srcChannel,
                                          zelImageFormat srcFormat, u8* dst, u32 dstStride)
{
    const Samples samples = samplesOf(srcFormat, srcChannel);
    // The workers return nothing, so the request is checked here to report an error. The one plane
    // that holds the channel must be there: Y can be taken from NV12 with a null src2.
    if (!samples.step || !std::array{src1, src2, src3}[samples.plane]) return ZELVI_ERROR_BAD_PARAMETER;
    const auto packed = [=](auto worker) { worker(src1, srcWidth, srcHeight, src1Stride, srcChannel, dst, dstStride); };
    const auto semiPlanar = [=](auto worker) {
        worker(src1, srcWidth, srcHeight, src1Stride, src2, src2Stride, srcChannel, dst, dstStride);
    };
    const auto planar = [=](auto worker) {
        worker(src1, srcWidth, srcHeight, src1Stride, src2, src2Stride, src3, src3Stride, srcChannel, dst, dstStride);
    };
    // No default is needed, because a format outside this list has already failed the test of the
    // step.
    switch (srcFormat) {
    case ZELVI_FORMAT_RGB: packed(word(izelChannelExtractFromRGB_)); break;
    case ZELVI_FORMAT_RGBA: packed(word(izelChannelExtractFromRGBA_)); break;
    case ZELVI_FORMAT_NV12: semiPlanar(word(izelChannelExtractFromNV12_)); break;
    case ZELVI_FORMAT_NV21: semiPlanar(word(izelChannelExtractFromNV21_)); break;
    case ZELVI_FORMAT_UYVY: packed(word(izelChannelExtractFromUYVY_)); break;
    case ZELVI_FORMAT_YUYV: packed(word(izelChannelExtractFromYUYV_)); break;
    case ZELVI_FORMAT_IYUV: planar(izelChannelExtractFromIYUV); break;
    case ZELVI_FORMAT_YUV4: planar(izelChannelExtractFromYUV4); break;
    }
    return ZELVI_SUCCESS;
}
