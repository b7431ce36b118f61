// The moments of an image.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelImageMoments(contextMode mode, const void* src, u32 width, u32 height, u32 stride, u32 format,
                            zelMoments* moments, u8 binary)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto measure = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, stride, moments, binary);
    };
    switch (format) {
    case U008: return measure(ZEL_PORTABLE(zelImageMomentsu8));
    case S032: return measure(ZEL_PORTABLE(zelImageMomentss32));
    case F032: return measure(ZEL_PORTABLE(zelImageMomentsf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runImageMoments(contextMode mode, const Image& in, u8 binary, Array& moments)
{
    const auto s = pixels(in, in.width, in.height);
    zelMoments* const record = items<zelMoments>(moments, 1);
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        return zelImageMoments(m, s.data, in.width, in.height, s.stride, in.format, record, binary);
    });
    return publish(status, 1, {&moments});
}

static void extZelImageMomentsInputValidator(const Arguments& args)
{
    require(isPacked(args.get<Image>(0), {U008, S032, F032}));
}

static void extZelImageMomentsOutputValidator(const Arguments&, u32, MetaFormat& output)
{
    output.arrayCapacity = std::max<vx_size>(output.arrayCapacity, 1);
}

extern constinit const StockKernelNative g_kernelExtZelImageMoments{
    .name = "org.khronos.openvx.ext.orv.zel.image.moments",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_MOMENTS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT8}, // whether 255 counts as 1
            {2, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_ORV_IMAGE_MOMENTS},
        },
    .run = passAll<runImageMoments>,
    .checkInputs = extZelImageMomentsInputValidator,
    .describeOutput = extZelImageMomentsOutputValidator,
    .label = "extZelImageMoments",
};

VX_EXPORT vx_status vxuTvkExtZelImageMoments(contextMode mode, vx_context, vx_image src, vx_uint8 binary, vx_array moments)
{
    return statusOf([&] {
        const Image& in = checked(src);
        require(isPacked(in, {U008, S032, F032}), VX_ERROR_INVALID_FORMAT);
        return runImageMoments(mode, in, binary, checked(moments, VX_TYPE_ORV_IMAGE_MOMENTS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageMoments(vx_context context, vx_image src, vx_uint8 binary, vx_array moments)
{
    return runImmediate(vxuTvkExtZelImageMoments, context, src, binary, moments);
}

VX_API vx_node vxZelImageMomentsNode(vx_graph graph, vx_image src, vx_uint8 binary, vx_array moments)
{
    return makeNode(graph, g_kernelExtZelImageMoments, {src, binary, moments});
}
