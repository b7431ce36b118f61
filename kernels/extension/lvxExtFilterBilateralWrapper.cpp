// Filters that smooth an image and keep its edges.
#include "kernels/extension/repeated_frame.h"
#include "kernels/pixels/repeated_edge.h"

namespace tvk::openvx {

// Smooths bytes with weights for both the distance of pixels and the difference of their values,
// so that edges stay. This function picks a window of 5, 7 or 9 pixels or the recursive filter.
// Graph nodes and immediate calls meet in runFilterBilateral, where filterAndFrame joins the
// filter with smoothFrame, which computes the frame along the edges from the same two sigmas. The
// recursive filter goes without that second step.
ZEL_API s32 zelFilterBilateral(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 /*unused*/,
                               u32 window, u8* dst, u32 dstStride, f32 sigmaColor, f32 sigmaSpace)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The four filters take the same arguments, as the size of the window is part of the
    // function's name. Only the versions differ from case to case.
    const auto filter = [&](auto*... versions) {
        return callVersion(mode, versions..., src, width, height, srcStride, dst, dstStride, sigmaColor, sigmaSpace);
    };
    switch (window) {
    case VX_EXT_ORV_BILATERAL_5x5: return filter(ZEL_VERSIONS(zelBilateralFilter5x5u8_v2));
    case VX_EXT_ORV_BILATERAL_7x7: return filter(ZEL_VERSIONS(zelBilateralFilter7x7u8_v2));
    case VX_EXT_ORV_BILATERAL_9x9: return filter(ZEL_VERSIONS(zelBilateralFilter9x9u8_v2));
    case VX_EXT_ORV_BILATERAL_RECURSIVE: return filter(ZEL_VERSIONS(zelBilateralFilterRecursiveu8));
    }
    // Reached with a window that is none of the four constants; nothing has been written then.
    return ZELVI_ERROR_BAD_PARAMETER;
}

// The sigmas come before the window here, as in the kernel's parameters, while zelFilterBilateral
// takes the window early and the sigmas last.
static vx_status runFilterBilateral(contextMode mode, const Image& in, f32 sigmaColor, f32 sigmaSpace, vx_enum window,
                                    Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto d = view<u8>(out, width, height);
    return filterAndFrame(
        dspIfMultiplesOf8(mode, {in.width, out.width}), view<u8>(in, width, height), width, height, d,
        [&](contextMode m, Plane<const u8> from) {
            // The 0 fills the parameter that zelFilterBilateral ignores. Data and stride come from
            // the plane handed in, not from the input image.
            return u32(zelFilterBilateral(m, from.data, width, height, from.stride, 0, u32(window), d.data, d.stride,
                                          sigmaColor, sigmaSpace));
        },
        [&](Plane<const u8> from) {
            // The recursive filter has no window of a fixed size, so no width of a frame follows
            // from it. This has to stand before the size is computed.
            if (window == VX_EXT_ORV_BILATERAL_RECURSIVE) return ZELVI_SUCCESS;
            // Counts on consecutive constants for the three windows: 9x9 lies two after 5x5, and 5
            // + 2 * 2 = 9.
            const u32 size = 5 + 2 * u32(window - VX_EXT_ORV_BILATERAL_5x5);
            return zel::smoothFrame(from, width, height, size, d, sigmaColor, sigmaSpace);
        });
}

static void extFilterBilateralInputValidator(const Arguments& args)
{
    const vx_enum window = args.value<vx_enum>(3);
    // The range takes the recursive filter for the last constant. A new window outside it would be
    // refused here, even with a case of its own in zelFilterBilateral.
    require(window >= VX_EXT_ORV_BILATERAL_5x5 && window <= VX_EXT_ORV_BILATERAL_RECURSIVE);
}

static void extFilterBilateralOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // The output may be larger than the input. The filter then writes the part that has the
    // input's size, as runFilterBilateral views no more.
    describeImageAtLeast(output, args.get<Image>(0).width, args.get<Image>(0).height, U008);
}

// The order of the parameters is that of runFilterBilateral after the mode. Both sigmas are
// floats, so swapping them would go unnoticed.
extern constinit const StockKernelNative g_kernelExtFilterBilateral{
    .name = "org.khronos.openvx.ext.orv.zel.filter.bilateral",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_BILATERAL,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // how far values may differ
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // how far pixels may lie apart
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},    // window
            {4, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runFilterBilateral>,
    .checkInputs = extFilterBilateralInputValidator,
    .describeOutput = extFilterBilateralOutputValidator,
    .label = "extFilterBilateral",
};

VX_EXPORT vx_status vxuTvkExtFilterBilateral(contextMode mode, vx_context, vx_image input, vx_float32 sigmaColor,
                                             vx_float32 sigmaSpace, vx_enum window, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        // The window isn't checked here: an unknown one gets its answer,
        // ZELVI_ERROR_BAD_PARAMETER, from zelFilterBilateral.
        return runFilterBilateral(mode, in, sigmaColor, sigmaSpace, window, checked(output, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// Here filterType is the window, and sigmaIntensity and sigmaSpatial are the sigmas for values and
// for distance.
VX_API vx_status vxuZelFilterBilateral(vx_context context, vx_image src, vx_float32 sigmaIntensity, vx_float32 sigmaSpatial,
                                       vx_enum filterType, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterBilateral, context, src, sigmaIntensity, sigmaSpatial, filterType, dst);
}

VX_API vx_node vxZelFilterBilateralNode(vx_graph graph, vx_image src, vx_float32 sigmaIntensity, vx_float32 sigmaSpatial,
                                        vx_enum filterType, vx_image dst)
{
    // An unsuitable filterType is found by the kernel's input validator, not here.
    return makeNode(graph, g_kernelExtFilterBilateral, {src, sigmaIntensity, sigmaSpatial, filterType, dst});
}
