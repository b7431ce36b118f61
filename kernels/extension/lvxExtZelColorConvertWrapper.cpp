// Converts images between the layouts of luma and chroma, RGB, BGR, grey, HSV and Lab. Luma and chroma are made from RGB pixels
// with blue first, and turned into some with red first.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- The pairs of formats --------------------------------------------------------------------

static constexpr u32 LRG1 = fourCc("LRG1"), LRG2 = fourCc("LRG2"), LRG6 = fourCc("LRG6"), LRG7 = fourCc("LRG7"),
                     LLA0 = fourCc("LLA0"), LHS0 = fourCc("LHS0"), LYU0 = fourCc("LYU0"), LYU2 = fourCc("LYU2"),
                     LYU3 = fourCc("LYU3"), LYU4 = fourCc("LYU4");

namespace {

struct Planes { u8* data[3]; u32 stride[3]; };   // of an image; null where its format has fewer

using Converter = u32(contextMode mode, const Planes& src, u32 width, u32 height, const Planes& dst);

constexpr std::size_t planeCount(u32 format)
{
    const auto isAny = [=](auto... codes) { return ((format == codes) || ...); };
    return isAny(IYUV, YUV4, LYU0) ? 3 : isAny(NV12, NV21, LYU2, LYU3) ? 2 : 1;
}
constexpr bool halvesWidth(u32 format)
{
    return format == IYUV || format == NV12 || format == NV21 || format == LYU0 || format == LYU3;
}
/// Whether the width has to be even. RGB can be made of half a pair.
constexpr bool needsPairs(u32 from, u32 to) { return halvesWidth(to) || (halvesWidth(from) && planeCount(to) > 1); }

/// Calls a function of the vision library with as many planes as the two formats have.
template <u32 from, u32 to, auto simd, auto dsp, auto portable>
u32 convert(contextMode mode, const Planes& src, u32 width, u32 height, const Planes& dst)
{
    if (needsPairs(from, to) && width % 2) return ZELVI_ERROR_BAD_PARAMETER;
    return [&]<std::size_t... s, std::size_t... d>(std::index_sequence<s...>, std::index_sequence<d...>) {
        if (!(src.data[s] && ...) || !(dst.data[d] && ...)) return u32(ZELVI_ERROR_BAD_PARAMETER);
        return callVersion(mode, simd, dsp, portable, src.data[s]..., width, height, src.stride[s]..., dst.data[d]...,
                           dst.stride[d]...);
    }(std::make_index_sequence<planeCount(from)>(), std::make_index_sequence<planeCount(to)>());
}

/// The function wants the chroma right behind the luma.
u32 convertNv21(contextMode mode, const Planes& src, u32 width, u32 height, const Planes& dst)
{
    if (!src.data[0] || !src.data[1] || !dst.data[0] || (width | height) % 2) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t lumaBytes = std::size_t(width) * height;
    const Scratch<u8> packed(lumaBytes / 2 * 3);
    if (!packed) return ZELVI_ERROR_NO_MEMORY;
    const auto pack = [&](u32 plane, u32 rows, u8* to) {
        for (u32 y = 0; y < rows; ++y)
            std::memcpy(to + std::size_t(y) * width, Plane<u8>{src.data[plane], src.stride[plane]}.row(y), width);
    };
    pack(0, height, packed.data()), pack(1, height / 2, packed.data() + lumaBytes);
    return callVersion(mode, ZEL_VERSIONS(zelColorYCrCb420PseudoPlanarToRGB8888u8), packed.data(), width, height, width, width,
                       reinterpret_cast<u32*>(dst.data[0]), dst.stride[0]);
}

constexpr u64 pairOf(u32 from, u32 to) { return u64(from) << 32 | to; }

// What functions call the formats.
#define NAME_IYUV YCbCr420Planar
#define NAME_NV12 YCbCr420PseudoPlanar
#define NAME_YUV4 YCbCr444Planar
#define NAME_LYU0 YCbCr422Planar
#define NAME_LYU2 YCbCr444PseudoPlanar
#define NAME_LYU3 YCbCr422PseudoPlanar
#define NAME_RGB RGB888
#define NAME_RGBX RGBA8888
#define NAME_LRG7 RGB565
#define NAME_LRG1 BGR888
#define NAME_LRG2 BGRA8888
#define NAME_LRG6 BGR565
#define NAME_U008 Gray
#define NAME_LHS0 HSV888
#define NAME_LLA0 LAB
#define VERSION_(from, to, version) zelColor##from##To##to##u8##version
#define VERSION(from, to, version) VERSION_(from, to, version)
#define PAIR(from, to, simd)                                                                            \
    case pairOf(from, to):                                                                              \
        return convert<from, to, VERSION(NAME_##from, NAME_##to, simd), VERSION(NAME_##from, NAME_##to, Q), \
                       VERSION(NAME_##from, NAME_##to, C)>;
#define N(from, to) PAIR(from, to, V)   // with a SIMD version
#define P(from, to) PAIR(from, to, C)   // without one

/// Null when there is no way from one format to the other.
Converter* converterOf(u32 from, u32 to)
{
    switch (pairOf(from, to)) {
    P(IYUV, NV12) P(IYUV, YUV4) P(IYUV, LYU0) P(IYUV, LYU2) P(IYUV, LYU3) N(IYUV, RGB) N(IYUV, RGBX) N(IYUV, LRG7)
    P(NV12, IYUV) P(NV12, YUV4) P(NV12, LYU0) P(NV12, LYU2) P(NV12, LYU3) N(NV12, RGB) N(NV12, RGBX) N(NV12, LRG7)
    P(YUV4, IYUV) P(YUV4, NV12) P(YUV4, LYU0) P(YUV4, LYU2) P(YUV4, LYU3) N(YUV4, RGB) N(YUV4, RGBX) N(YUV4, LRG7)
    P(LYU0, IYUV) P(LYU0, NV12) P(LYU0, YUV4) P(LYU0, LYU2) P(LYU0, LYU3) N(LYU0, RGB) N(LYU0, RGBX) N(LYU0, LRG7)
    P(LYU2, IYUV) P(LYU2, NV12) P(LYU2, YUV4) P(LYU2, LYU0) P(LYU2, LYU3) N(LYU2, RGB) N(LYU2, RGBX) N(LYU2, LRG7)
    P(LYU3, IYUV) P(LYU3, NV12) P(LYU3, YUV4) P(LYU3, LYU0) P(LYU3, LYU2) N(LYU3, RGB) N(LYU3, RGBX) N(LYU3, LRG7)
    P(RGB, IYUV) P(RGB, NV12) P(RGB, YUV4) P(RGB, LYU0) P(RGB, LYU2) P(RGB, LYU3)
    P(RGB, RGBX) P(RGB, LRG7) P(RGB, LRG1) P(RGB, LRG2) P(RGB, LRG6) N(RGB, U008) N(RGB, LHS0)
    P(RGBX, IYUV) P(RGBX, NV12) P(RGBX, YUV4) P(RGBX, LYU0) P(RGBX, LYU2) P(RGBX, LYU3)
    P(RGBX, RGB) P(RGBX, LRG7) P(RGBX, LRG1) P(RGBX, LRG2) P(RGBX, LRG6) P(RGBX, LLA0)
    P(LRG7, IYUV) P(LRG7, NV12) P(LRG7, YUV4) P(LRG7, LYU0) P(LRG7, LYU2) P(LRG7, LYU3)
    P(LRG7, RGB) P(LRG7, RGBX) P(LRG7, LRG1) P(LRG7, LRG2) P(LRG7, LRG6)
    case pairOf(RGB, LYU4):
        return convert<RGB, LYU4, zelColorRGB888toYCrCbu8V, zelColorRGB888toYCrCbu8Q, zelColorRGB888toYCrCbu8C>;
    case pairOf(NV21, RGBX): return convertNv21;
    }
    return nullptr;
}

} // namespace

/// The size is that of the source.
ZEL_API s32 zelColorConvert(contextMode mode, u32 srcFormat, const u8* src0, const u8* src1, const u8* src2, u32 width,
                            u32 height, u32 srcStride0, u32 srcStride1, u32 srcStride2, u32 dstFormat, u8* dst0, u8* dst1,
                            u8* dst2, u32 dstStride0, u32 dstStride1, u32 dstStride2)
{
    if (!src0 || !dst0) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    Converter* const converter = converterOf(srcFormat, dstFormat);
    if (!converter) return ZELVI_ERROR_BAD_PARAMETER;
    const Planes src{{const_cast<u8*>(src0), const_cast<u8*>(src1), const_cast<u8*>(src2)},
                     {srcStride0, srcStride1, srcStride2}};
    return converter(mode, src, width, height, {{dst0, dst1, dst2}, {dstStride0, dstStride1, dstStride2}});
}

// ---- The kernel ------------------------------------------------------------------------------

/// The planes, which have to have the samples for so many pixels.
static Planes planesOf(const Image& image, u32 width, u32 height)
{
    Planes planes{};
    for (u32 i = 0; const PlaneRule& rule : imageFormat(image.format).planes) {
        const std::size_t columns = (width + rule.halfX) >> rule.halfX;
        const auto rows = planeOf(image, i, columns * rule.bytes, (height + rule.halfY) >> rule.halfY, 1);
        planes.data[i] = rows.data, planes.stride[i] = rows.stride, ++i;
    }
    return planes;
}

static vx_status runColorConvert(contextMode mode, const Image& in, Image& out)
{
    const Planes s = planesOf(in, in.width, in.height), d = planesOf(out, in.width, in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelColorConvert(m, in.format, s.data[0], s.data[1], s.data[2], in.width, in.height, s.stride[0], s.stride[1],
                               s.stride[2], out.format, d.data[0], d.data[1], d.data[2], d.stride[0], d.stride[1], d.stride[2]);
    });
}

static vx_status extColorConvertAll(contextMode mode, const Arguments& args)
{
    return runColorConvert(mode, args.get<Image>(0), args.get<Image>(1));
}

static void extColorConvertInputValidator(const Arguments& args)
{
    const Image &in = args.get<Image>(0), &out = args.get<Image>(1);
    require(converterOf(in.format, out.format));
    require(in.width % 2 == 0 || !needsPairs(in.format, out.format), VX_ERROR_INVALID_DIMENSION);
}

static void extColorConvertOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    describeImageAtLeast(output, in.width, in.height, output.imageFormat);
}

extern constinit const StockKernelNative g_kernelExtZelColorConvert{
    .name = "org.khronos.openvx.ext.orv.zel.color.convert",
    .enumeration = VX_KERNEL_EXT_ORV_COLOR_CONVERT,
    .parameters = {
        {0, VX_INPUT, VX_TYPE_IMAGE},
        {1, VX_OUTPUT, VX_TYPE_IMAGE},
    },
    .run = extColorConvertAll,
    .checkInputs = extColorConvertInputValidator,
    .describeOutput = extColorConvertOutputValidator,
    .label = "extZelColorConvert",
};

VX_EXPORT vx_status vxuTvkExtZelColorConvert(contextMode mode, vx_context, vx_image src, vx_image dst)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isOneOf(in.format, {NV12, NV21, IYUV, YUV4, RGB, RGBX, LRG7, LYU0, LYU2, LYU3}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(dst);
        require(isOneOf(out.format,
                        {U008, NV12, IYUV, YUV4, RGB, RGBX, LLA0, LHS0, LYU0, LYU2, LYU3, LRG7, LYU4, LRG6, LRG1, LRG2}));
        return runColorConvert(mode, in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelColorConvert(vx_context context, vx_image src, vx_image dst)
{
    return runImmediate(vxuTvkExtZelColorConvert, context, src, dst);
}

VX_API vx_node vxZelColorConvertNode(vx_graph graph, vx_image src, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelColorConvert, {src, dst});
}
