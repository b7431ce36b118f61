/*
 * Converts images between RGB and YUV layouts. convertColor refuses unknown pairs, picks the
 * weights of the colour space and, in single precision, lets vector code do columns from the left
 * where the platform has it. convert then covers the columns that remain, in tiles of two rows.
 * Each tile is read into one Row per image row, already in the colour model of the destination,
 * and written from there, so formats never have to be matched pair by pair. The working rows live
 * on the stack, and no state outlasts a call.
 */
#include "kernels/pixels/color.h"
#include "vision/core/pixels.h"
#include "vision/simdu/image_formats.h"
#include <cmath>
#include <optional>

namespace tvk::openvx {

static bool isOneOf(u32 format, std::initializer_list<u32> known) { return std::ranges::find(known, format) != known.end(); }

bool convertsColor(u32 from, u32 to)
{
    // YUV4 is only a destination, so it is refused as a source even when both formats are the
    // same.
    if (!isOneOf(from, {RGB, RGBX, NV12, NV21, UYVY, YUYV, IYUV})) return false;
    // UYVY and YUYV can be written only as copies of themselves, and NV21 only from itself or
    // NV12.
    return from == to || isOneOf(to, {RGB, RGBX, NV12, IYUV, YUV4}) || (from == NV12 && to == NV21);
}

// ---- Samples ---------------------------------------------------------------------------------

constexpr std::size_t tile = 1024; // pixels of a row that are converted together

/// Part of a row, a byte for each pixel.
struct Row {
    // Red, green and blue, or Y, U and V. The chroma fills the whole width after readAll, but only
    // the first half of it in the row that toRgb takes.
    u8 channels[3][tile];
};

// Channels are in the order of colours, wherever their planes are. For RGB the first one has to
// point to the first byte of a pixel, because writeRgb finds the others from it.
struct Picture {
    bool isRgb, hasAlpha;
    ImagePlane channels[3];
};

/// Hands the usual distances between samples over as constants, so that the loops become vector code.
template <class Use> static void withStride(std::size_t stride, Use use)
{
    // Each case compiles the caller's loop once more, with a factor that is known. Any other
    // distance takes the same loop with the factor as a variable, so the results don't depend on
    // the case.
    switch (stride) {
    case 1: return use(std::integral_constant<std::size_t, 1>());
    case 2: return use(std::integral_constant<std::size_t, 2>());
    case 3: return use(std::integral_constant<std::size_t, 3>());
    case 4: return use(std::integral_constant<std::size_t, 4>());
    default: return use(stride);
    }
}

// Takes pixels and finds the sample they share: with steps of 2, pixel (6, 3) has sample (3, 1).
// Both rows of a pair therefore lead to the same row of samples.
static u8* at(const ImagePlane& channel, u32 x, u32 y) { return channel.at(x / channel.stepX, y / channel.stepY); }

// The start x0 is counted in pixels, but `count` in samples. For chroma that two columns share,
// callers pass half the width.
static void read(const ImagePlane& channel, u32 x0, u32 y, u32 count, u8* __restrict to)
{
    const u8* const from = at(channel, x0, y);
    withStride(channel.strideX, [=](auto stride) {
        for (std::size_t x = 0; x < count; ++x) to[x] = from[x * stride];
    });
}

/// A sample that belongs to two pixels is repeated.
static void readAll(const ImagePlane& channel, u32 x0, u32 y, u32 width, u8* __restrict to)
{
    // From here on a step of 2 is assumed. With an odd width the last byte would stay unset.
    if (channel.stepX == 1) return read(channel, x0, y, width, to);
    const u8* const from = at(channel, x0, y);
    withStride(channel.strideX, [=](auto stride) {
        for (std::size_t x = 0; x < width / 2; ++x) to[2 * x] = to[2 * x + 1] = from[x * stride];
    });
}

/// A sample that belongs to several pixels becomes their mean.
static void write(const ImagePlane& channel, u32 x0, u32 y, u32 width, const u8* above, const u8* below)
{
    u8* __restrict to = at(channel, x0, y);
    withStride(channel.strideX, [=](auto stride) {
        // For channels with a row of samples for each row of pixels, callers pass the same row as
        // `above` and `below`, and the sum of four is twice that of two: 10 and 11 give 42 >> 2 =
        // 10. Samples that readAll repeated come back unchanged, since 4 * a >> 2 is a.
        if (channel.stepX == 1)
            for (std::size_t x = 0; x < width; ++x) to[x * stride] = above[x];
        else
            for (std::size_t x = 0; x < width / 2; ++x)
                to[x * stride] = u8((above[2 * x] + above[2 * x + 1] + below[2 * x] + below[2 * x + 1]) >> 2);
    });
}

/// All bytes of a pixel in one loop, which becomes interleaving stores.
static void writeRgb(const Picture& picture, u32 x0, u32 y, u32 width, const Row& row)
{
    const u8 *red = row.channels[0], *green = row.channels[1], *blue = row.channels[2];
    u8* __restrict to = picture.channels[0].at(x0, y);
    withStride(picture.channels[0].strideX, [=, &picture](auto stride) {
        const auto put = [=](std::size_t x) {
            to[x * stride] = red[x];
            to[x * stride + 1] = green[x];
            to[x * stride + 2] = blue[x];
        };
        // The test is outside the loops, so that neither has a branch for each pixel.
        if (picture.hasAlpha) {
            for (std::size_t x = 0; x < width; ++x) {
                put(x);
                to[x * stride + 3] = 255;
            }
        } else {
            for (std::size_t x = 0; x < width; ++x) put(x);
        }
    });
}

// ---- Colours ---------------------------------------------------------------------------------

using zel::ColorSpace;
// Each set of chroma weights adds up to 0 together with the 0.5 that toYuv supplies, so greys get
// a chroma of 128.
constexpr ColorSpace bt601{{0.299f, 0.587f, 0.114f, -0.1687f, -0.3313f, -0.4187f, -0.0813f}, {1.403f, 0.344f, 0.714f, 1.773f}};
constexpr ColorSpace bt709{{0.2126f, 0.7152f, 0.0722f, -0.1146f, -0.3854f, -0.4542f, -0.0458f},
                           {1.5748f, 0.1873f, 0.4681f, 1.8556f}};

template <class Real> static void toYuv(const zel::YuvWeights& weights, u8 red, u8 green, u8 blue, u8& y, u8& u, u8& v)
{
    // The order of the additions is part of the result, as each of them rounds. The cast then cuts
    // towards zero.
    const auto sum = [=](f32 a, f32 b, f32 c) { return s32((Real(a) * red + Real(b) * green) + Real(c) * blue); };
    y = u8(sum(weights.yRed, weights.yGreen, weights.yBlue));
    // Cutting comes before the 128 is added. Pure blue has 127.5, which becomes 127 and then 255,
    // so that the byte doesn't overflow. The least is -127 + 128 = 1.
    u = u8(sum(weights.uRed, weights.uGreen, 0.5f) + 128);
    v = u8(sum(0.5f, weights.vGreen, weights.vBlue) + 128);
}

template <class Real> static void toYuv(zel::YuvWeights weights, u32 width, Row& row)
{
    u8 *a = row.channels[0], *b = row.channels[1], *c = row.channels[2];
    // Works in place: the three colours are passed by value, so a pixel is read completely before
    // its bytes are overwritten.
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = 0; x < width; ++x) toYuv<Real>(weights, a[x], b[x], c[x], a[x], b[x], c[x]);
}

/// The chroma has a sample for two pixels. Whole numbers are exact for red and blue, but not for green.
template <class Real> static void toRgb(const zel::ChromaMatrix& matrix, u32 width, const Row& yuv, Row& rgb)
{
    const u8 *luma = yuv.channels[0], *chromaU = yuv.channels[1], *chromaV = yuv.channels[2];
    u8* __restrict reds = rgb.channels[0];
    u8* __restrict greens = rgb.channels[1];
    u8* __restrict blues = rgb.channels[2];
    for (std::size_t pair = 0; pair < width / 2; ++pair) {
        const Real u = Real(chromaU[pair] - 128), v = Real(chromaV[pair] - 128);
        const Real greenU = Real(matrix.greenU) * u, greenV = Real(matrix.greenV) * v;
        // Luma is whole, so flooring the chroma's share first equals flooring the sum. With BT.601
        // and V = 118 the share of red is -14.03, floored to -15, and a luma of 100 gives 85.
        // Cutting towards zero would give 86.
        const s16 red = s16(std::floor(Real(matrix.red) * v)), blue = s16(std::floor(Real(matrix.blue) * u));
        const auto put = [=](std::size_t x) {
            reds[x] = zel::clampTo<u8>(s16(luma[x] + red));
            // Both products are subtracted in Real, one after the other from luma, because their
            // rounding can decide the result. The cast cuts towards zero, which for negative
            // values makes no difference after clamping.
            greens[x] = zel::clampTo<u8>(s16((luma[x] - greenU) - greenV));
            blues[x] = zel::clampTo<u8>(s16(luma[x] + blue));
        };
        put(2 * pair);
        put(2 * pair + 1);
    }
}

// ---- Images ----------------------------------------------------------------------------------

template <class Real>
static void readColors(const ColorSpace& space, const Picture& from, bool asRgb, u32 x, u32 y, u32 width, Row& row)
{
    const auto& [a, b, c] = from.channels;
    // Chroma stays at half the width here, so toRgb computes its share once for two pixels. This
    // relies on all YUV sources that convertsColor admits having one chroma sample for two
    // columns.
    if (asRgb && !from.isRgb) {
        Row yuv;
        read(a, x, y, width, yuv.channels[0]);
        read(b, x, y, width / 2, yuv.channels[1]);
        read(c, x, y, width / 2, yuv.channels[2]);
        return toRgb<Real>(space.toRgb, width, yuv, row);
    }
    readAll(a, x, y, width, row.channels[0]);
    readAll(b, x, y, width, row.channels[1]);
    readAll(c, x, y, width, row.channels[2]);
    // Has to come after all three channels are read, as it replaces the colours in the same row.
    if (from.isRgb && !asRgb) toYuv<Real>(space.toYuv, width, row);
}

/// Writes one row or two. A sample that two rows share needs both.
static void writeYuv(const Picture& picture, u32 x, u32 y, u32 width, const Row* rows, u32 rowCount)
{
    for (u32 i = 0; i < 3; ++i) {
        // Shared samples are written once, from both rows. If only one row is left, rowCount / 2
        // is 0 and no shared sample is written, so rows[1] with its older content isn't used.
        const bool isShared = picture.channels[i].stepY == 2;
        for (u32 r = 0; r < (isShared ? rowCount / 2 : rowCount); ++r)
            write(picture.channels[i], x, y + r, width, rows[r].channels[i], rows[isShared ? 1 : r].channels[i]);
    }
}

/// The columns from `left` on, in tiles that are two rows high.
template <class Real>
static void convert(const ColorSpace& space, u32 left, u32 width, u32 height, const Picture& from, const Picture& to)
{
    Row rows[2];
    for (u32 y = 0; y < height; y += 2)
        for (u32 x = left; x < width; x += tile) {
            // A width of 2500 from column 0 gives tiles of 1024, 1024 and 452. The tile size is
            // even, so no pair of columns is split as long as `left` is even.
            const u32 columns = std::min<u32>(width - x, tile), rowCount = std::min(height - y, 2u);
            for (u32 r = 0; r < rowCount; ++r) readColors<Real>(space, from, to.isRgb, x, y + r, columns, rows[r]);
            if (to.isRgb) {
                for (u32 r = 0; r < rowCount; ++r) writeRgb(to, x, y + r, columns, rows[r]);
            } else {
                writeYuv(to, x, y, columns, rows, rowCount);
            }
        }
}

static Picture pictureOf(u32 width, u32 height, const ColorImage& image)
{
    const ImageFormat& format = imageFormat(image.format);
    ImagePlane planes[4];
    layPlanes(format, width, height, nullptr, planes);
    // layPlanes supplies the layout, such as the steps. Pointers and strides are then replaced by
    // the caller's, which has to happen before channelOf derives the channels from the planes.
    for (u32 i = 0; i < 3; ++i) {
        const auto [data, strideX, strideY] = image.planes[i];
        planes[i].data = data;
        planes[i].strideX = strideX;
        planes[i].strideY = strideY;
    }
    return {format.colorModel == ImageFormat::rgb,
            format.code == RGBX,
            {channelOf(format, planes, 0), channelOf(format, planes, 1), channelOf(format, planes, 2)}};
}

#ifdef __aarch64__
/// Nothing where there are gaps between the samples.
static std::optional<zel::FormattedImage> packed(const ColorImage& image)
{
    // The position in this list becomes the value of the enum, so NV12 is 2. The order must not
    // change on its own.
    constexpr u32 codes[] = {RGB, RGBX, NV12, NV21, UYVY, YUYV, IYUV, YUV4}; // in the order of zelImageFormat
    zel::FormattedImage result{zelImageFormat(std::ranges::find(codes, image.format) - codes), {}};
    for (u32 i = 0; const std::size_t size = pixelSize(image.format, i); ++i) {
        // Only gaps between samples of a row matter. Rows may lie any distance apart, since
        // strideY is handed on.
        if (image.planes[i].strideX != size) return {};
        result.planes[i] = {image.planes[i].data, image.planes[i].strideY};
    }
    return result;
}

/// Returns how many columns are done.
static u32 convertWithVectors(const ColorSpace& space, u32 width, u32 height, const ColorImage& from, const ColorImage& to)
{
    const auto source = packed(from), destination = packed(to);
    // With 0 columns done, convert does the whole image.
    return source && destination ? zel::convertBlocks(space, width, height, *source, *destination) : 0;
}
#else
static u32 convertWithVectors(const ColorSpace&, u32, u32, const ColorImage&, const ColorImage&) { return 0; }
#endif

bool isBt601(s32 space) { return space == VX_COLOR_SPACE_BT601_525 || space == VX_COLOR_SPACE_BT601_625; }

template <class Real> void convertColor(s32 space, u32 width, u32 height, const ColorImage& from, const ColorImage& to)
{
    if (!convertsColor(from.format, to.format)) return;
    const ColorSpace& colors = isBt601(space) ? bt601 : bt709;
    // Double precision never takes the vector path, so all of its columns go through convert<f64>.
    const u32 done = std::is_same_v<Real, f32> ? convertWithVectors(colors, width, height, from, to) : 0;
    convert<Real>(colors, done, width, height, pictureOf(width, height, from), pictureOf(width, height, to));
}
// The template's body is visible only here, so other sources can link just these two.
template void convertColor<f32>(s32, u32, u32, const ColorImage&, const ColorImage&);
template void convertColor<f64>(s32, u32, u32, const ColorImage&, const ColorImage&);

} // namespace tvk::openvx

using namespace tvk::openvx;

void colorConvertV(s32 space, u32 srcFormat, u32 dstFormat, u32 width, u32 height, u8* src0, u8* src1, u8* src2,
                   u32 srcStrideX0, u32 srcStrideX1, u32 srcStrideX2, u32 srcStrideY0, u32 srcStrideY1, u32 srcStrideY2,
                   u8* dst0, u8* dst1, u8* dst2, u32 dstStrideX0, u32 dstStrideX1, u32 dstStrideX2, u32 dstStrideY0,
                   u32 dstStrideY1, u32 dstStrideY2)
{
    const ColorImage from = {
        srcFormat, {{src0, srcStrideX0, srcStrideY0}, {src1, srcStrideX1, srcStrideY1}, {src2, srcStrideX2, srcStrideY2}}};
    const ColorImage to = {
        dstFormat, {{dst0, dstStrideX0, dstStrideY0}, {dst1, dstStrideX1, dstStrideY1}, {dst2, dstStrideX2, dstStrideY2}}};
    convertColor<f32>(space, width, height, from, to);
}

void colorConvertC(s32 space, u32 srcFormat, u32 dstFormat, u32 width, u32 height, u8* src0, u8* src1, u8* src2,
                   u32 srcStrideX0, u32 srcStrideX1, u32 srcStrideX2, u32 srcStrideY0, u32 srcStrideY1, u32 srcStrideY2,
                   u8* dst0, u8* dst1, u8* dst2, u32 dstStrideX0, u32 dstStrideX1, u32 dstStrideX2, u32 dstStrideY0,
                   u32 dstStrideY1, u32 dstStrideY2)
{
    const ColorImage from = {
        srcFormat, {{src0, srcStrideX0, srcStrideY0}, {src1, srcStrideX1, srcStrideY1}, {src2, srcStrideX2, srcStrideY2}}};
    const ColorImage to = {
        dstFormat, {{dst0, dstStrideX0, dstStrideY0}, {dst1, dstStrideX1, dstStrideY1}, {dst2, dstStrideX2, dstStrideY2}}};
    convertColor<f64>(space, width, height, from, to);
}

// Takes the same path as a pixel of colorConvertC with BT.709. Pure red gives 54, 99 and 255.
void rgb2yuvTobt709(u8 red, u8 green, u8 blue, u8* y, u8* u, u8* v) { toYuv<f64>(bt709.toYuv, red, green, blue, *y, *u, *v); }
