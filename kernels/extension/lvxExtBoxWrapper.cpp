// The mean of a square around each pixel.
#include "kernels/extension/repeated_frame.h"
#include "kernels/pixels/repeated_edge.h"

namespace tvk::openvx {

// Replaces each pixel by the mean of a square around it, for bytes with a side of 5 or 11 and for
// floats with a side chosen freely. This function picks the implementation by format and size.
// Graph nodes and immediate calls meet in runBox, which chooses the pixel type; filterPixels then
// pairs this function with averageFrame, which sees to the frame along the edges. The size has to
// pass canFilter before runBox, which compares formats only.
ZEL_API s32 zelFilterBox(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, u32 N, void* dst,
                         u32 /*unused1*/, u32 /*unused2*/, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The functions for bytes have the size in their names and so take no N. The one for floats
    // needs it and is called separately below.
    const auto filter = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    if (format == U008 && N == 5) return filter(ZEL_VERSIONS(zelBoxFilter5x5u8));
    if (format == U008 && N == 11) return filter(ZEL_VERSIONS(zelBoxFilter11x11u8));
    // Bytes of another size end here too: U008 with an N of 7 matches neither line above and is
    // refused.
    if (format != F032) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelBoxFilterNxNf32), Untyped{src}, width, height, srcStride, N, Untyped{dst},
                       dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

template <class T> static vx_status filterPixels(contextMode mode, const Image& in, u32 size, Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto d = view<T>(out, width, height);
    return filterAndFrame(
        dspIfMultiplesOf8(mode, {in.width, out.width}), view<T>(in, width, height), width, height, d,
        [&](contextMode m, Plane<const T> from) {
            // The pixels come from the plane that filterAndFrame hands in, so data and stride have
            // to be taken from it and not from the image.
            return u32(zelFilterBox(m, from.data, width, height, from.stride, in.format, size, d.data, 0, 0, d.stride));
        },
        [&](Plane<const T> from) { return zel::averageFrame(from, width, height, size, d); });
}

static vx_status runBox(contextMode mode, const Image& in, s32 size, Image& out)
{
    require(in.format == out.format);
    // The casts need a size that isn't negative: -1 would become 4294967295. canFilter has seen to
    // that on both ways here.
    return in.format == F032 ? filterPixels<f32>(mode, in, u32(size), out) : filterPixels<u8>(mode, in, u32(size), out);
}

/// Floats take a square of any size. One of 0 copies.
static bool canFilter(const Image& in, s32 size)
{
    // A size of 7 is good for F032 but not for U008, and -3 is good for neither.
    return size == 5 || size == 11 ? isPacked(in, {U008, F032}) : size >= 0 && isPacked(in, {F032});
}

static void extBoxInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, F032}));
    require(canFilter(in, args.value<s32>(1)));
}

// passAll hands the parameters to runBox in the order of this list, so the list and the signature
// have to change together. The output is described like the input, which fits the equal formats
// that runBox demands.
extern constinit const StockKernelNative g_kernelExtBox{
    .name = "org.khronos.openvx.ext.orv.zel.filter.box",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_BOX,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // size
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runBox>,
    .checkInputs = extBoxInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "extBoxAll",
};

VX_EXPORT vx_status vxuTvkExtBox(contextMode mode, vx_context, vx_image input, vx_int32 size, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(canFilter(in, size), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        // filterPixels views the output at the size of the input, and no validator has described
        // the output here.
        require(sameSize(in, out));
        return runBox(mode, in, size, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterBox(vx_context context, vx_image src, vx_int32 filterSize, vx_image dst)
{
    return runImmediate(vxuTvkExtBox, context, src, filterSize, dst);
}

// Only builds the node. The values follow the order of the kernel's parameters, and the checks are
// those of the validators.
VX_API vx_node vxZelFilterBoxNode(vx_graph graph, vx_image src, vx_int32 filterSize, vx_image dst)
{
    return makeNode(graph, g_kernelExtBox, {src, filterSize, dst});
}
