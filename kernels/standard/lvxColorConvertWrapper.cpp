// Converts an image from one format of RGB or YUV to another.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/color.h"
#include "openvx-dsp/functions.h"

namespace tvk::openvx {

// ---- Implementation function -----------------------------------------------------------------

static u32 toRgbOnDsp(s32 space, u32 width, u32 height, const ColorImage& from, const ColorImage& to)
{
    const auto& [s0, s1, s2] = from.planes;
    const auto& d0 = to.planes[0];
    const bool is601 = isBt601(space);
    const bool hasAlpha = to.format == RGBX;
    const bool uFirst = from.format == NV12;
    const bool lumaFirst = from.format == YUYV;
    switch (from.format) {
    case RGB:
    case RGBX: {
        // convertOnDsp has refused equal formats, so the target alone tells the direction: RGBX
        // means the source is RGB, and RGB means it is RGBX.
        const auto convert = to.format == RGBX ? zelColorConvertRGB2RGBX : zelColorConvertRGBX2RGB;
        return convert(s0.data, width, height, s0.strideX, s0.strideY, d0.data, d0.strideX, d0.strideY);
    }
    case NV12:
    case NV21:
        // One function takes both orders of the interleaved chroma. Its flag is true for NV21, the
        // opposite of uFirst, whereas the YUYV function below takes lumaFirst as it is.
        return zelColorConvertNV122RGB(s0.data, s0.strideX, s0.strideY, s1.data, s1.strideX, s1.strideY, width, height, d0.data,
                                       d0.strideX, d0.strideY, !uFirst, hasAlpha, is601);
    case YUYV:
    case UYVY:
        return zelColorConvertYUYV2RGB(s0.data, s0.strideX, s0.strideY, width, height, d0.data, d0.strideX, d0.strideY,
                                       lumaFirst, hasAlpha, is601);
    case IYUV:
        return zelColorConvertIYUV2RGB(s0.data, s0.strideX, s0.strideY, s1.data, s1.strideX, s1.strideY, s2.data, s2.strideX,
                                       s2.strideY, width, height, d0.data, d0.strideX, d0.strideY, hasAlpha, is601);
    }
    return ZELVI_ERROR_UNSUPPORTED_MODE;
}

static u32 toNv12OnDsp(u32 width, u32 height, const ColorImage& from, const ColorImage& to)
{
    const auto& [s0, s1, s2] = from.planes;
    const auto &d0 = to.planes[0], &d1 = to.planes[1];
    // The flag describes the source here. In toRgbOnDsp it describes the target, since that is the
    // side with RGB.
    const bool hasAlpha = from.format == RGBX;
    const bool lumaFirst = from.format == YUYV;
    switch (from.format) {
    case RGB:
    case RGBX:
        return zelColorConvertRGB2NV12(s0.data, width, height, s0.strideX, s0.strideY, d0.data, d0.strideX, d0.strideY, d1.data,
                                       d1.strideX, d1.strideY, hasAlpha);
    case YUYV:
    case UYVY: {
        const auto convert = lumaFirst ? zelColorConvertYUYV2NV12 : zelColorConvertUYVY2NV12;
        // No strideX of the targets is passed, so the function can't learn of samples that lie
        // apart. runColorConvert keeps such images off the DSP with hasPackedPlanes.
        return convert(s0.data, width, height, s0.strideX, s0.strideY, d0.data, d1.data, 0, 0, d0.strideY, d1.strideY);
    }
    case IYUV:
        return zelColorConvertIYUV2NV12(s0.data, s1.data, s2.data, width, height, 0, 0, 0, s0.strideY, s1.strideY, s2.strideY,
                                        d0.data, d1.data, 0, 0, d0.strideY, d1.strideY);
    }
    return ZELVI_ERROR_UNSUPPORTED_MODE;
}

static u32 toThreePlanesOnDsp(u32 width, u32 height, const ColorImage& from, const ColorImage& to)
{
    const auto& [s0, s1, s2] = from.planes;
    const auto& [d0, d1, d2] = to.planes;
    const bool hasAlpha = from.format == RGBX;
    const bool uFirst = from.format == NV12;
    const bool lumaFirst = from.format == YUYV;
    switch (from.format) {
    case RGB:
    case RGBX: {
        const auto convert = to.format == IYUV ? zelColorConvertRGB2IYUV : zelColorConvertRGB2YUV4;
        return convert(s0.data, width, height, s0.strideX, s0.strideY, d0.data, d0.strideX, d0.strideY, d1.data, d1.strideX,
                       d1.strideY, d2.data, d2.strideX, d2.strideY, hasAlpha);
    }
    case NV12:
    case NV21: {
        // Two choices in turn: first the order of the chroma in the source, then the planes of the
        // target. NV21 to YUV4, for example, gives zelColorConvertNV212YUV4.
        const auto toIyuv = uFirst ? zelColorConvertNV122IYUV : zelColorConvertNV212IYUV;
        const auto toYuv4 = uFirst ? zelColorConvertNV122YUV4 : zelColorConvertNV212YUV4;
        const auto convert = to.format == IYUV ? toIyuv : toYuv4;
        return convert(s0.data, s1.data, width, height, s1.strideX, s0.strideY, d0.strideX, s1.strideY, d0.data, d1.data,
                       d2.data, 0, 0, 0, d0.strideY, d1.strideY, d2.strideY);
    }
    case YUYV:
    case UYVY: {
        // No function here makes YUV4 from these two formats, so the pair leaves the switch and is
        // answered as unsupported.
        if (to.format == YUV4) break;
        const auto convert = lumaFirst ? zelColorConvertYUYV2IYUV : zelColorConvertUYVY2IYUV;
        return convert(s0.data, width, height, s0.strideX, s0.strideY, d0.data, d1.data, d2.data, 0, 0, 0, d0.strideY,
                       d1.strideY, d2.strideY);
    }
    case IYUV:
        // The target needs no test: convertOnDsp has refused IYUV to IYUV, which leaves YUV4.
        return zelColorConvertIYUV2YUV4(s0.data, s1.data, s2.data, width, height, 0, 0, 0, s0.strideY, s1.strideY, s2.strideY,
                                        d0.data, d1.data, d2.data, 0, 0, 0, d0.strideY, d1.strideY, d2.strideY);
    }
    return ZELVI_ERROR_UNSUPPORTED_MODE;
}

static bool isRgb(u32 format) { return format == RGB || format == RGBX; }

/// The DSP has a function for most pairs of formats.
static u32 convertOnDsp(s32 space, u32 width, u32 height, const ColorImage& from, const ColorImage& to)
{
    // The functions above rely on this. With equal formats toRgbOnDsp would pick a converter for
    // another source format, and toThreePlanesOnDsp would write YUV4 into an IYUV image.
    if (from.format == to.format) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // Only the step from RGB to YUV is bound to one color space. NV12 to RGB in BT.601 goes on,
    // with is601 set, and NV12 to IYUV needs no space at all, which is why only toRgbOnDsp
    // receives it.
    const bool makesYuv = isRgb(from.format) && !isRgb(to.format);
    if (makesYuv && isBt601(space)) return ZELVI_ERROR_UNSUPPORTED_MODE; // the DSP makes BT.709
    switch (to.format) {
    case RGB:
    case RGBX: return toRgbOnDsp(space, width, height, from, to);
    case NV12: return toNv12OnDsp(width, height, from, to);
    case IYUV:
    case YUV4: return toThreePlanesOnDsp(width, height, from, to);
    }
    return ZELVI_ERROR_UNSUPPORTED_MODE;
}

static bool hasPlanes(const ColorImage& image)
{
    // The loop ends at the first plane without a sample size, so the format decides how many
    // pointers have to be set. A format without any sizes passes with no look at the pointers, so
    // colorConvert also tests the first planes and the pair of formats.
    for (u32 i = 0; pixelSize(image.format, i); ++i)
        if (!image.planes[i].data) return false;
    return true;
}

ZEL_API u32 colorConvert(contextMode mode, s32 space, u32 srcFormat, u32 dstFormat, u32 width, u32 height, u8* src0, u8* src1,
                         u8* src2, u32 srcStrideX0, u32 srcStrideX1, u32 srcStrideX2, u32 srcStrideY0, u32 srcStrideY1,
                         u32 srcStrideY2, u8* dst0, u8* dst1, u8* dst2, u32 dstStrideX0, u32 dstStrideX1, u32 dstStrideX2,
                         u32 dstStrideY0, u32 dstStrideY1, u32 dstStrideY2)
{
    const ColorImage from = {
        srcFormat, {{src0, srcStrideX0, srcStrideY0}, {src1, srcStrideX1, srcStrideY1}, {src2, srcStrideX2, srcStrideY2}}};
    const ColorImage to = {
        dstFormat, {{dst0, dstStrideX0, dstStrideY0}, {dst1, dstStrideX1, dstStrideY1}, {dst2, dstStrideX2, dstStrideY2}}};
    // Pointers come before modes and formats, so a missing plane gives ZELVI_ERROR_BAD_PARAMETER
    // even when the pair is unsupported. Planes that the format lacks may be null.
    if (!src0 || !dst0 || !hasPlanes(from) || !hasPlanes(to)) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference || !convertsColor(srcFormat, dstFormat)) return ZELVI_ERROR_UNSUPPORTED_MODE;
    if (mode == modeDsp) return convertOnDsp(space, width, height, from, to);
    if (mode == modeReference) convertColor<f64>(space, width, height, from, to);
    else convertColor<f32>(space, width, height, from, to);
    return ZELVI_SUCCESS;
}

// ---- The kernel ------------------------------------------------------------------------------

/// The samples may lie apart, but each row has to hold them.
static ColorImage colorImageOf(const Image& image)
{
    ColorImage result = {image.format, {}};
    for (u32 i = 0; i < image.planeCount(); ++i) {
        const ImagePlane& plane = image.planes[i];
        // With a strideX of 4 and a plane width of 640, strideY has to be at least 2560. The width
        // is the plane's own, as chroma planes can be narrower than the image.
        require(plane.strideX >= s64(pixelSize(image.format, i)) && plane.strideY >= plane.strideX * plane.width);
        require(plane.strideY <= UINT32_MAX);
        result.planes[i] = {plane.data, u32(plane.strideX), u32(plane.strideY)};
    }
    return result;
}

// Looks at the distance between samples only. Padding at the end of the rows does no harm, since
// the DSP functions do receive strideY.
static bool hasPackedPlanes(const Image& image)
{
    for (u32 i = 0; i < image.planeCount(); ++i)
        if (image.planes[i].strideX != s64(pixelSize(image.format, i))) return false;
    return true;
}

static vx_status runColorConvert(contextMode mode, const Image& in, Image& out)
{
    if (!convertsColor(in.format, out.format)) return VX_FAILURE;
    // checkInput lets YUYV and UYVY have an odd height, but a target such as NV12 shares chroma
    // between two rows, so the size is tested against the output's format too.
    require(isOnGrid(imageFormat(out.format), {0, 0, in.width, in.height}), VX_ERROR_INVALID_DIMENSION);
    // The size of the input sets how much is written, so the output has to hold at least that.
    require(covers(out, in));
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    // Has to follow the line above, which has a say in whether the DSP is used. Some of the DSP
    // calls carry no strideX, so images whose samples lie apart go to the CPU.
    if (mode == modeDsp && !(hasPackedPlanes(in) && hasPackedPlanes(out))) mode = modeCpu;
    const ColorImage from = colorImageOf(in), to = colorImageOf(out);
    // NV12 to RGB takes the input's space and RGB to NV12 the output's. Between two YUV formats it
    // is the input's.
    const s32 space = s32(isRgb(in.format) ? out.colorSpace : in.colorSpace); // that of the YUV image
    return withFallback(mode, [&](contextMode m) {
        const auto& [s0, s1, s2] = from.planes;
        const auto& [d0, d1, d2] = to.planes;
        return colorConvert(m, space, from.format, to.format, in.width, in.height, s0.data, s1.data, s2.data, s0.strideX,
                            s1.strideX, s2.strideX, s0.strideY, s1.strideY, s2.strideY, d0.data, d1.data, d2.data, d0.strideX,
                            d1.strideX, d2.strideX, d0.strideY, d1.strideY, d2.strideY);
    });
}

/// The width has to be even. So has the height, except in YUYV and UYVY.
static void checkInput(const Image& in)
{
    const bool takesAnyHeight = isOneOf(in.format, {YUYV, UYVY});
    // YUV4 is in neither list: it can be made from other formats but not read.
    require(takesAnyHeight || isOneOf(in.format, {RGB, RGBX, NV12, NV21, IYUV}), VX_ERROR_INVALID_FORMAT);
    // A YUYV image of 640 by 481 passes, an NV12 image of that size doesn't.
    require(in.width % 2 == 0 && (takesAnyHeight || in.height % 2 == 0), VX_ERROR_INVALID_DIMENSION);
}

static void colorConvertInputValidator(const Arguments& args) { checkInput(args.get<Image>(0)); }

static void colorConvertOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // The program chooses the output's format, which can't be derived from the input. Only the
    // size is taken from there.
    require(in.format != output.imageFormat && convertsColor(in.format, output.imageFormat));
    describeImage(output, in.width, in.height, output.imageFormat);
}

extern constinit const StockKernelNative g_kernelcolorconvert{
    .name = "org.khronos.openvx.color_convert",
    .enumeration = VX_KERNEL_COLOR_CONVERT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runColorConvert>,
    .checkInputs = colorConvertInputValidator,
    .describeOutput = colorConvertOutputValidator,
};

VX_EXPORT vx_status vxuTvkColorConvert(contextMode mode, vx_context, vx_image input, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        // No validator has run on this path, so the input is checked here. runColorConvert tests
        // the pair of formats and the output's size.
        checkInput(in);
        return runColorConvert(mode, in, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuColorConvert(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkColorConvert, context, input, output);
}

VX_API vx_node vxColorConvertNode(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelcolorconvert, {input, output});
}
