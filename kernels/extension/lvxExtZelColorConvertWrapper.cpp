// Converts images between the layouts of luma and chroma, RGB, BGR, grey, HSV and Lab. Luma and chroma are made from RGB pixels
// with blue first, and turned into some with red first.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- The pairs of formats --------------------------------------------------------------------

static constexpr u32 BGR = VX_DF_IMAGE_ORV_BGR;
static constexpr u32 BGRA = VX_DF_IMAGE_ORV_BGRA;
static constexpr u32 BGR565 = VX_DF_IMAGE_ORV_BGR565;
static constexpr u32 RGB565 = VX_DF_IMAGE_ORV_RGB565;
static constexpr u32 LAB = VX_DF_IMAGE_ORV_LAB;
static constexpr u32 HSV = VX_DF_IMAGE_ORV_HSV;
static constexpr u32 YVU = VX_DF_IMAGE_ORV_YVU;
// In the names of these formats, P goes with three planes and SP with two, as planeCount below has
// it.
static constexpr u32 YUV422P = VX_DF_IMAGE_ORV_YUV422P;
static constexpr u32 YUV444SP = VX_DF_IMAGE_ORV_YUV444SP;
static constexpr u32 YUV422SP = VX_DF_IMAGE_ORV_YUV422SP;

namespace {

/// The planes of an image; null where its format has fewer.
struct Planes {
    // Not const, so that one type serves sources and destinations. zelColorConvert casts the const
    // of its sources away to fill it.
    u8* data[3];
    u32 stride[3];
};

using Converter = u32(contextMode mode, const Planes& src, u32 width, u32 height, const Planes& dst);

// The result decides how many pointers and strides callWithPlanes hands to the vision library, so
// it has to match the parameters of the functions in the table. A format that isn't named counts
// as one plane, which suits RGB, grey and the other packed ones.
constexpr std::size_t planeCount(u32 format)
{
    if (format == IYUV || format == YUV4 || format == YUV422P) return 3;
    if (format == NV12 || format == NV21 || format == YUV444SP || format == YUV422SP) return 2;
    return 1;
}
// The formats in which one sample of chroma serves two pixels of a row. Those with full chroma,
// YUV4 and YUV444SP, are absent.
constexpr bool halvesWidth(u32 format)
{
    return format == IYUV || format == NV12 || format == NV21 || format == YUV422P || format == YUV422SP;
}
/// Whether the width has to be even. RGB can be made of half a pair.
constexpr bool needsPairs(u32 from, u32 to) { return halvesWidth(to) || (halvesWidth(from) && planeCount(to) > 1); }

/// Calls a function of the vision library with the planes of these numbers.
template <class Version, std::size_t... srcPlanes, std::size_t... dstPlanes>
u32 callWithPlanes(contextMode mode, Version* simd, Version* dsp, Version* portable, const Planes& src,
                   std::index_sequence<srcPlanes...>, u32 width, u32 height, const Planes& dst,
                   std::index_sequence<dstPlanes...>)
{
    // Only the planes that the format has are looked at, so a null behind them is no error.
    if (!(src.data[srcPlanes] && ...) || !(dst.data[dstPlanes] && ...)) return ZELVI_ERROR_BAD_PARAMETER;
    // Each pack unfolds in place. From IYUV to NV12 the call gets three source pointers, width,
    // height, three source strides, two destination pointers and two destination strides.
    return callVersion(mode, simd, dsp, portable, src.data[srcPlanes]..., width, height, src.stride[srcPlanes]...,
                       dst.data[dstPlanes]..., dst.stride[dstPlanes]...);
}

/// For a function that takes as many planes as the two formats have.
template <u32 from, u32 to, auto simd, auto dsp, auto portable>
u32 convert(contextMode mode, const Planes& src, u32 width, u32 height, const Planes& dst)
{
    // A width of 5 is refused from IYUV to NV12 or YUV4, but allowed from IYUV to RGB, where the
    // last sample of chroma serves a single pixel.
    if (needsPairs(from, to) && width % 2) return ZELVI_ERROR_BAD_PARAMETER;
    return callWithPlanes(mode, simd, dsp, portable, src, std::make_index_sequence<planeCount(from)>(), width, height, dst,
                          std::make_index_sequence<planeCount(to)>());
}

/// The function wants the chroma right behind the luma.
u32 convertNv21(contextMode mode, const Planes& src, u32 width, u32 height, const Planes& dst)
{
    // The bitwise or is odd as soon as one of the two is: 6 | 5 is 7. needsPairs doesn't ask for
    // an even width from NV21 to RGBX, so this is the place where both sizes are checked.
    if (!src.data[0] || !src.data[1] || !dst.data[0] || (width | height) % 2) return ZELVI_ERROR_BAD_PARAMETER;
    // Widened first, so that the product of large sizes doesn't wrap in 32 bits.
    const std::size_t lumaBytes = std::size_t(width) * height;
    // The chroma takes half as many bytes as the luma: 4 by 2 pixels have 8 bytes of luma and 4 of
    // chroma, and 8 / 2 * 3 is 12. As both sizes are even, the division leaves no rest.
    const Scratch<u8> packed(lumaBytes / 2 * 3);
    if (!packed) return ZELVI_ERROR_NO_MEMORY;
    // Copies row by row, which drops whatever padding the source's stride has. A row of chroma is
    // width bytes long as well, since it has width / 2 pairs of two bytes.
    const auto pack = [&](u32 plane, u32 rows, u8* to) {
        for (u32 y = 0; y < rows; ++y)
            std::memcpy(to + std::size_t(y) * width, Plane<u8>{src.data[plane], src.stride[plane]}.row(y), width);
    };
    pack(0, height, packed.data());
    // There is one row of chroma for two of luma, and it starts at the first byte after the luma.
    pack(1, height / 2, packed.data() + lumaBytes);
    // Both source strides are the width, as the copy has no padding. The function writes whole
    // pixels of 32 bits, hence the cast; the destination keeps its own stride.
    return callVersion(mode, ZEL_VERSIONS(zelColorYCrCb420PseudoPlanarToRGB8888u8), packed.data(), width, height, width, width,
                       reinterpret_cast<u32*>(dst.data[0]), dst.stride[0]);
}

// One way to convert, found by its pair of formats. All converters have the same signature,
// however many planes they use.
struct Conversion {
    u32 from, to;
    Converter* converter;
};

// Makes an entry and its converter from the same pair of formats, so the two can't disagree. A
// function with another number of planes wouldn't compile, but one that has the right number and
// another order of colours would.
template <u32 from, u32 to, auto simd, auto dsp, auto portable>
constexpr Conversion conversion{from, to, convert<from, to, simd, dsp, portable>};

// Grouped by source format. Both macros have to fill the last three arguments of the template.
// Each pair occurs once, so the order doesn't affect which converter is found. A format that is
// new on either side also has to go into the lists in vxuTvkExtZelColorConvert, or the immediate
// function refuses it.
constexpr Conversion conversions[] = {
    conversion<IYUV, NV12, ZEL_PORTABLE(zelColorYCbCr420PlanarToYCbCr420PseudoPlanaru8)>,
    conversion<IYUV, YUV4, ZEL_PORTABLE(zelColorYCbCr420PlanarToYCbCr444Planaru8)>,
    conversion<IYUV, YUV422P, ZEL_PORTABLE(zelColorYCbCr420PlanarToYCbCr422Planaru8)>,
    conversion<IYUV, YUV444SP, ZEL_PORTABLE(zelColorYCbCr420PlanarToYCbCr444PseudoPlanaru8)>,
    conversion<IYUV, YUV422SP, ZEL_PORTABLE(zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8)>,
    conversion<IYUV, RGB, ZEL_VERSIONS(zelColorYCbCr420PlanarToRGB888u8)>,
    conversion<IYUV, RGBX, ZEL_VERSIONS(zelColorYCbCr420PlanarToRGBA8888u8)>,
    conversion<IYUV, RGB565, ZEL_VERSIONS(zelColorYCbCr420PlanarToRGB565u8)>,

    conversion<NV12, IYUV, ZEL_PORTABLE(zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8)>,
    conversion<NV12, YUV4, ZEL_PORTABLE(zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8)>,
    conversion<NV12, YUV422P, ZEL_PORTABLE(zelColorYCbCr420PseudoPlanarToYCbCr422Planaru8)>,
    conversion<NV12, YUV444SP, ZEL_PORTABLE(zelColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8)>,
    conversion<NV12, YUV422SP, ZEL_PORTABLE(zelColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8)>,
    conversion<NV12, RGB, ZEL_VERSIONS(zelColorYCbCr420PseudoPlanarToRGB888u8)>,
    conversion<NV12, RGBX, ZEL_VERSIONS(zelColorYCbCr420PseudoPlanarToRGBA8888u8)>,
    conversion<NV12, RGB565, ZEL_VERSIONS(zelColorYCbCr420PseudoPlanarToRGB565u8)>,

    conversion<YUV4, IYUV, ZEL_PORTABLE(zelColorYCbCr444PlanarToYCbCr420Planaru8)>,
    conversion<YUV4, NV12, ZEL_PORTABLE(zelColorYCbCr444PlanarToYCbCr420PseudoPlanaru8)>,
    conversion<YUV4, YUV422P, ZEL_PORTABLE(zelColorYCbCr444PlanarToYCbCr422Planaru8)>,
    conversion<YUV4, YUV444SP, ZEL_PORTABLE(zelColorYCbCr444PlanarToYCbCr444PseudoPlanaru8)>,
    conversion<YUV4, YUV422SP, ZEL_PORTABLE(zelColorYCbCr444PlanarToYCbCr422PseudoPlanaru8)>,
    conversion<YUV4, RGB, ZEL_VERSIONS(zelColorYCbCr444PlanarToRGB888u8)>,
    conversion<YUV4, RGBX, ZEL_VERSIONS(zelColorYCbCr444PlanarToRGBA8888u8)>,
    conversion<YUV4, RGB565, ZEL_VERSIONS(zelColorYCbCr444PlanarToRGB565u8)>,

    conversion<YUV422P, IYUV, ZEL_PORTABLE(zelColorYCbCr422PlanarToYCbCr420Planaru8)>,
    conversion<YUV422P, NV12, ZEL_PORTABLE(zelColorYCbCr422PlanarToYCbCr420PseudoPlanaru8)>,
    conversion<YUV422P, YUV4, ZEL_PORTABLE(zelColorYCbCr422PlanarToYCbCr444Planaru8)>,
    conversion<YUV422P, YUV444SP, ZEL_PORTABLE(zelColorYCbCr422PlanarToYCbCr444PseudoPlanaru8)>,
    conversion<YUV422P, YUV422SP, ZEL_PORTABLE(zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8)>,
    conversion<YUV422P, RGB, ZEL_VERSIONS(zelColorYCbCr422PlanarToRGB888u8)>,
    conversion<YUV422P, RGBX, ZEL_VERSIONS(zelColorYCbCr422PlanarToRGBA8888u8)>,
    conversion<YUV422P, RGB565, ZEL_VERSIONS(zelColorYCbCr422PlanarToRGB565u8)>,

    conversion<YUV444SP, IYUV, ZEL_PORTABLE(zelColorYCbCr444PseudoPlanarToYCbCr420Planaru8)>,
    conversion<YUV444SP, NV12, ZEL_PORTABLE(zelColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8)>,
    conversion<YUV444SP, YUV4, ZEL_PORTABLE(zelColorYCbCr444PseudoPlanarToYCbCr444Planaru8)>,
    conversion<YUV444SP, YUV422P, ZEL_PORTABLE(zelColorYCbCr444PseudoPlanarToYCbCr422Planaru8)>,
    conversion<YUV444SP, YUV422SP, ZEL_PORTABLE(zelColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8)>,
    conversion<YUV444SP, RGB, ZEL_VERSIONS(zelColorYCbCr444PseudoPlanarToRGB888u8)>,
    conversion<YUV444SP, RGBX, ZEL_VERSIONS(zelColorYCbCr444PseudoPlanarToRGBA8888u8)>,
    conversion<YUV444SP, RGB565, ZEL_VERSIONS(zelColorYCbCr444PseudoPlanarToRGB565u8)>,

    conversion<YUV422SP, IYUV, ZEL_PORTABLE(zelColorYCbCr422PseudoPlanarToYCbCr420Planaru8)>,
    conversion<YUV422SP, NV12, ZEL_PORTABLE(zelColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8)>,
    conversion<YUV422SP, YUV4, ZEL_PORTABLE(zelColorYCbCr422PseudoPlanarToYCbCr444Planaru8)>,
    conversion<YUV422SP, YUV422P, ZEL_PORTABLE(zelColorYCbCr422PseudoPlanarToYCbCr422Planaru8)>,
    conversion<YUV422SP, YUV444SP, ZEL_PORTABLE(zelColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8)>,
    conversion<YUV422SP, RGB, ZEL_VERSIONS(zelColorYCbCr422PseudoPlanarToRGB888u8)>,
    conversion<YUV422SP, RGBX, ZEL_VERSIONS(zelColorYCbCr422PseudoPlanarToRGBA8888u8)>,
    conversion<YUV422SP, RGB565, ZEL_VERSIONS(zelColorYCbCr422PseudoPlanarToRGB565u8)>,

    conversion<RGB, IYUV, ZEL_PORTABLE(zelColorRGB888ToYCbCr420Planaru8)>,
    conversion<RGB, NV12, ZEL_PORTABLE(zelColorRGB888ToYCbCr420PseudoPlanaru8)>,
    conversion<RGB, YUV4, ZEL_PORTABLE(zelColorRGB888ToYCbCr444Planaru8)>,
    conversion<RGB, YUV422P, ZEL_PORTABLE(zelColorRGB888ToYCbCr422Planaru8)>,
    conversion<RGB, YUV444SP, ZEL_PORTABLE(zelColorRGB888ToYCbCr444PseudoPlanaru8)>,
    conversion<RGB, YUV422SP, ZEL_PORTABLE(zelColorRGB888ToYCbCr422PseudoPlanaru8)>,
    conversion<RGB, RGBX, ZEL_PORTABLE(zelColorRGB888ToRGBA8888u8)>,
    conversion<RGB, RGB565, ZEL_PORTABLE(zelColorRGB888ToRGB565u8)>,
    conversion<RGB, BGR, ZEL_PORTABLE(zelColorRGB888ToBGR888u8)>,
    conversion<RGB, BGRA, ZEL_PORTABLE(zelColorRGB888ToBGRA8888u8)>,
    conversion<RGB, BGR565, ZEL_PORTABLE(zelColorRGB888ToBGR565u8)>,
    conversion<RGB, U008, ZEL_VERSIONS(zelColorRGB888ToGrayu8)>,
    conversion<RGB, HSV, ZEL_VERSIONS(zelColorRGB888ToHSV888u8)>,
    conversion<RGB, YVU, ZEL_VERSIONS(zelColorRGB888toYCrCbu8)>,

    conversion<RGBX, IYUV, ZEL_PORTABLE(zelColorRGBA8888ToYCbCr420Planaru8)>,
    conversion<RGBX, NV12, ZEL_PORTABLE(zelColorRGBA8888ToYCbCr420PseudoPlanaru8)>,
    conversion<RGBX, YUV4, ZEL_PORTABLE(zelColorRGBA8888ToYCbCr444Planaru8)>,
    conversion<RGBX, YUV422P, ZEL_PORTABLE(zelColorRGBA8888ToYCbCr422Planaru8)>,
    conversion<RGBX, YUV444SP, ZEL_PORTABLE(zelColorRGBA8888ToYCbCr444PseudoPlanaru8)>,
    conversion<RGBX, YUV422SP, ZEL_PORTABLE(zelColorRGBA8888ToYCbCr422PseudoPlanaru8)>,
    conversion<RGBX, RGB, ZEL_PORTABLE(zelColorRGBA8888ToRGB888u8)>,
    conversion<RGBX, RGB565, ZEL_PORTABLE(zelColorRGBA8888ToRGB565u8)>,
    conversion<RGBX, BGR, ZEL_PORTABLE(zelColorRGBA8888ToBGR888u8)>,
    conversion<RGBX, BGRA, ZEL_PORTABLE(zelColorRGBA8888ToBGRA8888u8)>,
    conversion<RGBX, BGR565, ZEL_PORTABLE(zelColorRGBA8888ToBGR565u8)>,
    conversion<RGBX, LAB, ZEL_PORTABLE(zelColorRGBA8888ToLABu8)>,

    conversion<RGB565, IYUV, ZEL_PORTABLE(zelColorRGB565ToYCbCr420Planaru8)>,
    conversion<RGB565, NV12, ZEL_PORTABLE(zelColorRGB565ToYCbCr420PseudoPlanaru8)>,
    conversion<RGB565, YUV4, ZEL_PORTABLE(zelColorRGB565ToYCbCr444Planaru8)>,
    conversion<RGB565, YUV422P, ZEL_PORTABLE(zelColorRGB565ToYCbCr422Planaru8)>,
    conversion<RGB565, YUV444SP, ZEL_PORTABLE(zelColorRGB565ToYCbCr444PseudoPlanaru8)>,
    conversion<RGB565, YUV422SP, ZEL_PORTABLE(zelColorRGB565ToYCbCr422PseudoPlanaru8)>,
    conversion<RGB565, RGB, ZEL_PORTABLE(zelColorRGB565ToRGB888u8)>,
    conversion<RGB565, RGBX, ZEL_PORTABLE(zelColorRGB565ToRGBA8888u8)>,
    conversion<RGB565, BGR, ZEL_PORTABLE(zelColorRGB565ToBGR888u8)>,
    conversion<RGB565, BGRA, ZEL_PORTABLE(zelColorRGB565ToBGRA8888u8)>,
    conversion<RGB565, BGR565, ZEL_PORTABLE(zelColorRGB565ToBGR565u8)>,

    {NV21, RGBX, convertNv21},
};

/// Null when there is no way from one format to the other.
Converter* converterOf(u32 from, u32 to)
{
    // The whole pair has to match; nothing is converted by way of a third format.
    for (const Conversion& known : conversions)
        if (known.from == from && known.to == to) return known.converter;
    return nullptr;
}

} // namespace

/// The size is that of the source.
ZEL_API s32 zelColorConvert(contextMode mode, u32 srcFormat, const u8* src0, const u8* src1, const u8* src2, u32 width,
                            u32 height, u32 srcStride0, u32 srcStride1, u32 srcStride2, u32 dstFormat, u8* dst0, u8* dst1,
                            u8* dst2, u32 dstStride0, u32 dstStride1, u32 dstStride2)
{
    // Only the first planes are needed by all formats. Whether the others may be null depends on
    // the pair, so the converter checks them.
    if (!src0 || !dst0) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    Converter* const converter = converterOf(srcFormat, dstFormat);
    // A pair that isn't in the table ends here. This matters for the immediate function, which
    // checks each format by itself but not the pair.
    if (!converter) return ZELVI_ERROR_BAD_PARAMETER;
    const Planes src{{const_cast<u8*>(src0), const_cast<u8*>(src1), const_cast<u8*>(src2)},
                     {srcStride0, srcStride1, srcStride2}};
    // There is no size for the destination, so the caller has to make sure that its planes have
    // room for the converted pixels.
    return converter(mode, src, width, height, {{dst0, dst1, dst2}, {dstStride0, dstStride1, dstStride2}});
}

// ---- The kernel ------------------------------------------------------------------------------

/// The planes, which have to have the samples for so many pixels.
static Planes planesOf(const Image& image, u32 width, u32 height)
{
    // Starts with nulls, which remain for the planes that the format lacks.
    Planes planes{};
    for (u32 i = 0; const PlaneRule& rule : imageFormat(image.format).planes) {
        // Rounds up where the plane has half the columns, so that an odd last pixel still has its
        // chroma: a width of 5 gives (5 + 1) >> 1 = 3 columns. With halfX at 0 it stays 5. The
        // rows are treated alike.
        const std::size_t columns = (width + rule.halfX) >> rule.halfX;
        // The length of a row is given in bytes, not in samples, hence the factor.
        const auto rows = planeOf(image, i, columns * rule.bytes, (height + rule.halfY) >> rule.halfY, 1);
        planes.data[i] = rows.data;
        planes.stride[i] = rows.stride;
        ++i;
    }
    return planes;
}

static vx_status runColorConvert(contextMode mode, const Image& in, Image& out)
{
    // Both images are taken with the size of the input. The output may thus be larger, and the
    // rest of it isn't converted.
    const Planes s = planesOf(in, in.width, in.height), d = planesOf(out, in.width, in.height);
    // The output's own width counts for the choice of the mode too, even though only the input's
    // width is converted.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelColorConvert(m, in.format, s.data[0], s.data[1], s.data[2], in.width, in.height, s.stride[0], s.stride[1],
                               s.stride[2], out.format, d.data[0], d.data[1], d.data[2], d.stride[0], d.stride[1], d.stride[2]);
    });
}

static void extColorConvertInputValidator(const Arguments& args)
{
    // Looks at the output as well, since only both formats together tell whether there is a
    // converter and whether the width has to be even.
    const Image &in = args.get<Image>(0), &out = args.get<Image>(1);
    require(converterOf(in.format, out.format));
    // Has its own error code, so that a caller can tell an odd width from a pair of formats that
    // can't be converted.
    require(in.width % 2 == 0 || !needsPairs(in.format, out.format), VX_ERROR_INVALID_DIMENSION);
}

static void extColorConvertOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // The output keeps the format that it was given, because the input doesn't determine it: RGB
    // alone can become any of fourteen formats.
    describeImageAtLeast(output, in.width, in.height, output.imageFormat);
}

extern constinit const StockKernelNative g_kernelExtZelColorConvert{
    .name = "org.khronos.openvx.ext.orv.zel.color.convert",
    .enumeration = VX_KERNEL_EXT_ORV_COLOR_CONVERT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runColorConvert>,
    .checkInputs = extColorConvertInputValidator,
    .describeOutput = extColorConvertOutputValidator,
    .label = "extZelColorConvert",
};

VX_EXPORT vx_status vxuTvkExtZelColorConvert(contextMode mode, vx_context, vx_image src, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        // The formats that occur as a source in the table of conversions. Passing this list and
        // the one below doesn't mean that the pair exists: YUV4 and LAB pass, but zelColorConvert
        // finds no converter for them.
        require(isOneOf(in.format, {NV12, NV21, IYUV, YUV4, RGB, RGBX, RGB565, YUV422P, YUV444SP, YUV422SP}),
                VX_ERROR_INVALID_FORMAT);
        Image& out = checked(dst);
        // The formats that occur as a destination in the table. NV21 is missing, as it can only be
        // read.
        require(isOneOf(out.format, {U008, NV12, IYUV, YUV4, RGB, RGBX, LAB, HSV, YUV422P, YUV444SP, YUV422SP, RGB565, YVU,
                                     BGR565, BGR, BGRA}));
        return runColorConvert(mode, in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelColorConvert(vx_context context, vx_image src, vx_image dst)
{
    // The mode isn't among these arguments, though the function called takes it first;
    // runImmediate has to supply it.
    return runImmediate(vxuTvkExtZelColorConvert, context, src, dst);
}

VX_API vx_node vxZelColorConvertNode(vx_graph graph, vx_image src, vx_image dst)
{
    // The output's format has to be settled in dst itself, as the kernel has no parameter that
    // would name it.
    return makeNode(graph, g_kernelExtZelColorConvert, {src, dst});
}
