// Merges planes into an image of several channels, and copies one channel out of an image of any format.
#include "vision/reference/color/color_kernels.h"
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "zel/zel_color.h"
#include <array>

using namespace zel;
using core::word;

// ---- Merging ---------------------------------------------------------------------------------

template <class... S> static zelStatus combine(u32 width, u32 height, Plane<u8> dst, S... src)
{
    for (u32 y = 0; y < height; ++y)
        [width](u8* d, auto*... s) {
            ZEL_INDEPENDENT_ITERATIONS
            for (std::size_t x = 0; x < width; ++x) {
                u8* pixel = d + x * sizeof...(s);
                ((*pixel++ = s[x]), ...);
            }
        }(dst.row(y), src.row(y)...);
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

/// Where a format keeps the samples of a channel: in which plane, from which byte on, how many bytes apart, and whether there
/// are only half as many in a row and in a column.
struct Samples {
    u8 plane = 0, first = 0, step = 0;
    bool halfWidth = false, halfHeight = false;
};
constexpr Samples formats[][4] = {
    {{0, 0, 3}, {0, 1, 3}, {0, 2, 3}},             // RGB
    {{0, 0, 4}, {0, 1, 4}, {0, 2, 4}, {0, 3, 4}},  // RGBA
    {{0, 0, 1}, {1, 0, 2, 1, 1}, {1, 1, 2, 1, 1}}, // NV12
    {{0, 0, 1}, {1, 1, 2, 1, 1}, {1, 0, 2, 1, 1}}, // NV21
    {{0, 1, 2}, {0, 0, 4, 1, 0}, {0, 2, 4, 1, 0}}, // UYVY
    {{0, 0, 2}, {0, 1, 4, 1, 0}, {0, 3, 4, 1, 0}}, // YUYV
    {{0, 0, 1}, {1, 0, 1, 1, 1}, {2, 0, 1, 1, 1}}, // IYUV
    {{0, 0, 1}, {1, 0, 1}, {2, 0, 1}},             // YUV4
};

/// The step is 0 for a channel that the format lacks.
Samples samplesOf(zelImageFormat format, zelChannelType channel)
{
    const u32 first = format <= ZELVI_FORMAT_RGBA ? ZELVI_CHANNEL_R : ZELVI_CHANNEL_Y;
    const u32 index = channel <= ZELVI_CHANNEL_3 ? channel : channel - first;
    return format <= ZELVI_FORMAT_YUV4 && index < 4 ? formats[format][index] : Samples{};
}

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

zelStatus extract(zelImageFormat format, const Image& image, zelChannelType channel, Plane<u8> dst)
{
    const Samples samples = samplesOf(format, channel);
    Plane<const u8> src = image.planes[samples.plane];
    if (!samples.step || !src.data) return ZELVI_ERROR_BAD_PARAMETER;
    if (!src.stride) src.stride = image.width * samples.step >> samples.halfWidth;
    if (!dst.stride) dst.stride = image.width;
    src.data += samples.first;
    constexpr decltype(&copySamples<1>) copy[] = {copySamples<1>, copySamples<2>, copySamples<3>, copySamples<4>};
    copy[samples.step - 1](image.width >> samples.halfWidth, image.height >> samples.halfHeight, src, dst);
    return ZELVI_SUCCESS;
}

} // namespace

#define PACKED(format, worker)                                                                                            \
    extern "C" void worker(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, zelChannelType srcChannel, u8* dst, \
                           u32 dstStride)                                                                                 \
    {                                                                                                                     \
        extract(format, {srcWidth, srcHeight, {{src, srcStride}}}, srcChannel, {dst, dstStride});                         \
    }
PACKED(ZELVI_FORMAT_RGB, izelChannelExtractFromRGB_C)
PACKED(ZELVI_FORMAT_RGBA, izelChannelExtractFromRGBA_C)
PACKED(ZELVI_FORMAT_UYVY, izelChannelExtractFromUYVY_C)
PACKED(ZELVI_FORMAT_YUYV, izelChannelExtractFromYUYV_C)
ZEL_NEON(izelChannelExtractFromUYVY_C, izelChannelExtractFromUYVYV)
ZEL_NEON(izelChannelExtractFromYUYV_C, izelChannelExtractFromYUYVV)

#define SEMI_PLANAR(format, worker)                                                                                     \
    extern "C" void worker(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride, \
                           zelChannelType srcChannel, u8* dst, u32 dstStride)                                           \
    {                                                                                                                   \
        extract(format, {srcWidth, srcHeight, {{src1, src1Stride}, {src2, src2Stride}}}, srcChannel, {dst, dstStride}); \
    }
SEMI_PLANAR(ZELVI_FORMAT_NV12, izelChannelExtractFromNV12_C)
SEMI_PLANAR(ZELVI_FORMAT_NV21, izelChannelExtractFromNV21_C)
ZEL_NEON(izelChannelExtractFromNV12_C, izelChannelExtractFromNV12V)
ZEL_NEON(izelChannelExtractFromNV21_C, izelChannelExtractFromNV21V)

#define PLANAR(format, worker)                                                                                          \
    extern "C" void worker(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride, \
                           const u8* src3, u32 src3Stride, zelChannelType srcChannel, u8* dst, u32 dstStride)           \
    {                                                                                                                   \
        const Image image{srcWidth, srcHeight, {{src1, src1Stride}, {src2, src2Stride}, {src3, src3Stride}}};           \
        extract(format, image, srcChannel, {dst, dstStride});                                                           \
    }
PLANAR(ZELVI_FORMAT_IYUV, izelChannelExtractFromIYUV)
PLANAR(ZELVI_FORMAT_YUV4, izelChannelExtractFromYUV4)

extern "C" zelStatus zelChannelExtractu8C(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                          u32 src2Stride, const u8* src3, u32 src3Stride, zelChannelType srcChannel,
                                          zelImageFormat srcFormat, u8* dst, u32 dstStride)
{
    const Samples samples = samplesOf(srcFormat, srcChannel);
    if (!samples.step || !std::array{src1, src2, src3}[samples.plane]) return ZELVI_ERROR_BAD_PARAMETER;
    const auto packed = [=](auto worker) { worker(src1, srcWidth, srcHeight, src1Stride, srcChannel, dst, dstStride); };
    const auto semiPlanar = [=](auto worker) {
        worker(src1, srcWidth, srcHeight, src1Stride, src2, src2Stride, srcChannel, dst, dstStride);
    };
    const auto planar = [=](auto worker) {
        worker(src1, srcWidth, srcHeight, src1Stride, src2, src2Stride, src3, src3Stride, srcChannel, dst, dstStride);
    };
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
