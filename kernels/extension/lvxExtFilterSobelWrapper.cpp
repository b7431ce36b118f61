// Sobel filters: edges with 3x3 pixels, gradients with 5x5 and 7x7.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The 3x3 operator writes 8-bit edges to dx. The others write 16-bit derivatives; dy may be null.
ZEL_API s32 zelFilterSobel(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 size, void* dx, s16* dy,
                           u32 dstStride, zelBorderType border, u8 borderValue)
{
    // dy is left out of this test because a caller may want only one derivative.
    if (!src || !dx) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Shared by 5x5 and 7x7, which take dy and the border.
    const auto derive = [&](auto*... versions) {
        return callVersion(mode, versions..., src, width, height, srcStride, Untyped{dx}, dy, dstStride, border, borderValue);
    };
    switch (size) {
    // The 3x3 versions have neither dy nor a border among their arguments, so whatever the caller
    // gave for these has no effect.
    case VX_EXT_ORV_SOBEL_3x3:
        return callVersion(mode, ZEL_VERSIONS(zelFilterSobel3x3u8), src, width, height, srcStride, Untyped{dx}, dstStride);
    case VX_EXT_ORV_SOBEL_5x5: return derive(ZEL_VERSIONS(zelFilterSobel5x5u8s16));
    case VX_EXT_ORV_SOBEL_7x7: return derive(ZEL_VERSIONS(zelFilterSobel7x7u8s16));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The 5x5 and the 7x7 operator write words.
static bool writesBytes(vx_enum size) { return size != VX_EXT_ORV_SOBEL_5x5 && size != VX_EXT_ORV_SOBEL_7x7; }

static vx_status runFilterSobel(contextMode mode, Border border, const Image& in, vx_enum size, Image& dx, Image* dy)
{
    const u32 width = in.width, height = in.height;
    // Any size other than 5x5 and 7x7 counts as bytes, an unknown one included. Such a size gets
    // as far as zelFilterSobel, which refuses it.
    const bool bytes = writesBytes(size);
    // A missing dy counts as width 0, a multiple of 8, so it leaves the decision to the other two
    // widths.
    mode = dspIfMultiplesOf8(mode, {in.width, dx.width, dy ? dy->width : 0});
    const auto s = view<u8>(in, width, height);
    // For 3x3 dx must hold bytes, and the format of dy does not matter as it is not written. For
    // the others dx must hold words, and so must dy if there is one.
    require(dx.format == (bytes ? U008 : S016) && (bytes || !dy || dy->format == S016));
    const auto x = bytes ? view<u8>(dx, width, height) : pixels(dx, width, height);
    // For 3x3 dy is replaced by null even if the caller gave one. Otherwise it takes the stride of
    // x, because zelFilterSobel has one dstStride for both.
    const AtStride y(view<s16>(bytes ? nullptr : dy, width, height), width, height, x.stride); // both have one row stride
    return withFallback(mode, [&](contextMode m) {
        return zelFilterSobel(m, s.data, width, height, s.stride, u32(size), x.data, y.data(), x.stride, border.type,
                              border.value);
    });
}

static void extFilterSobelInputValidator(const Arguments& args)
{
    const vx_enum size = args.value<vx_enum>(1);
    // Relies on the 3x3 constant being the lowest of the sizes and the 7x7 constant the highest.
    require(size >= VX_EXT_ORV_SOBEL_3x3 && size <= VX_EXT_ORV_SOBEL_7x7);
}

static void extFilterSobelOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const bool bytes = writesBytes(args.value<vx_enum>(1));
    // With 3x3, index 3 gets no description. With 5x5, indices 2 and 3 are both described as S016.
    if (bytes && index == 3) return; // not written
    describeImageAtLeast(output, in.width, in.height, bytes ? U008 : S016);
}

// The border in runFilterSobel has no entry, since it is not a parameter of the node. Parameter 2
// leaves its format open because it depends on the size in parameter 1.
extern constinit const StockKernelNative g_kernelExtFilterSobel{
    .name = "org.khronos.openvx.ext.orv.zel.filter.sobel",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_SOBEL,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // size
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
            {3, VX_OUTPUT, VX_TYPE_IMAGE, 0, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = passAll<runFilterSobel>,
    .checkInputs = extFilterSobelInputValidator,
    .describeOutput = extFilterSobelOutputValidator,
    .label = "extFilterSobel",
};

VX_EXPORT vx_status vxuTvkExtFilterSobel(contextMode mode, vx_context context, vx_image input, vx_enum size, vx_image outputX,
                                         vx_image outputY)
{
    return statusOf([&] {
        // A context that object does not resolve yields a default Border, so the call goes on
        // without one from the context.
        const Border border = object(context) ? immediateBorder(context) : Border{};
        const Image& in = checked(input, U008);
        const auto derivative = [&](vx_image handle) -> Image& {
            Image& image = checked(handle);
            // Words pass for every size here, bytes only for one that writes bytes. An S016 image
            // as dx of a 3x3 filter therefore passes, but is stopped by the stricter test in
            // runFilterSobel.
            require(image.format == S016 || (image.format == U008 && writesBytes(size)), VX_ERROR_INVALID_FORMAT);
            return image;
        };
        Image& dx = derivative(outputX);
        Image* dy = outputY ? &derivative(outputY) : nullptr;
        // Both outputs are addressed with the width and height of the input, so each one given
        // must cover it.
        require(covers(dx, in) && (!dy || covers(*dy, in)));
        return runFilterSobel(mode, border, in, size, dx, dy);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterSobel(vx_context context, vx_image src, vx_enum kernelSize, vx_image dst, vx_image dst2)
{
    return runImmediate(vxuTvkExtFilterSobel, context, src, kernelSize, dst, dst2);
}

VX_API vx_node vxZelFilterSobelNode(vx_graph graph, vx_image src, vx_enum kernelSize, vx_image dst, vx_image dst2)
{
    return makeNode(graph, g_kernelExtFilterSobel, {src, kernelSize, dst, dst2});
}
