// The absolute difference between each pixel of a tensor and one given pixel.
#include "kernels/extension/tensor_images.h"

namespace tvk::openvx {

/// `values` has one number of the type for each channel.
ZEL_API s32 zelAbsDiffValue(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum type,
                            const void* values, u32 channels, void* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The functions take the value of each channel as an argument of its own, so every number of
    // channels needs its own lambda. The type of pixel follows from the case that calls it.
    const auto oneChannel = [&](const auto* pixel, auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, pixel[0], width, height, srcStride, Untyped{dst}, dstStride);
    };
    const auto threeChannels = [&](const auto* pixel, auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, pixel[0], pixel[1], pixel[2], width, height, srcStride,
                           Untyped{dst}, dstStride);
    };
    const auto fourChannels = [&](const auto* pixel, auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, pixel[0], pixel[1], pixel[2], pixel[3], width, height, srcStride,
                           Untyped{dst}, dstStride);
    };
    // The type must be known before values can be read, since it sets how far apart the numbers
    // lie. Channels other than 1, 3 and 4 break out to the error at the end, as do unknown types.
    switch (type) {
    case VX_TYPE_UINT8: {
        const auto* const pixel = static_cast<const u8*>(values);
        if (channels == 1) return oneChannel(pixel, ZEL_VERSIONS(zelAbsDiffVu8));
        if (channels == 3) return threeChannels(pixel, ZEL_VERSIONS(zelAbsDiffVc3u8));
        if (channels == 4) return fourChannels(pixel, ZEL_VERSIONS(zelAbsDiffVc4u8));
        break;
    }
    case VX_TYPE_INT32: {
        const auto* const pixel = static_cast<const s32*>(values);
        if (channels == 1) return oneChannel(pixel, ZEL_VERSIONS(zelAbsDiffVs32));
        if (channels == 3) return threeChannels(pixel, ZEL_VERSIONS(zelAbsDiffVc3s32));
        if (channels == 4) return fourChannels(pixel, ZEL_VERSIONS(zelAbsDiffVc4s32));
        break;
    }
    case VX_TYPE_FLOAT32: {
        const auto* const pixel = static_cast<const f32*>(values);
        if (channels == 1) return oneChannel(pixel, ZEL_VERSIONS(zelAbsDiffVf32));
        if (channels == 3) return threeChannels(pixel, ZEL_VERSIONS(zelAbsDiffVc3f32));
        if (channels == 4) return fourChannels(pixel, ZEL_VERSIONS(zelAbsDiffVc4f32));
        break;
    }
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// Shared by the validator and the run, so that immediate calls, which have no validator, are held
// to the same rules.
static void checkObjects(const Tensor& in, const Array& values, const Tensor& out)
{
    checkTensorImages(in, out);
    // The values are later read through a pointer of the tensor's type, so s32 values for an f32
    // tensor would be misread.
    require(values.itemType == in.dataType, VX_ERROR_INVALID_FORMAT);
}

static vx_status runAbsDiffValue(contextMode mode, const Tensor& in, const Array& values, Tensor& out)
{
    checkObjects(in, values, out);
    // Dimension 0 holds the channels: a tensor of 3 by 640 by 480 needs exactly 3 values. Tested
    // on each run, since the items of an array can change after a graph is verified.
    require(values.itemCount == in.dimensions[0]);
    // No element has 8 bytes. So this kernel never asks the DSP, although there are functions for it.
    return withFallback(dspIfMultiplesOf8(mode, {in.itemSize}), [&](contextMode m) {
        // Dimensions 1 and 2 are width and height, so strides[2] is the distance between rows in
        // bytes. The number of values serves as the number of channels, which the check above has
        // made equal.
        return zelAbsDiffValue(m, allBytes(in).data(), u32(in.dimensions[1]), u32(in.dimensions[2]), u32(in.strides[2]),
                               vx_enum(in.dataType), allBytes(values).data(), u32(values.itemCount), allBytes(out).data(),
                               u32(out.strides[2]));
    });
}

// Looks at the output as well, because this kernel has no function that describes it.
static void extZelAbsDiffValueInputValidator(const Arguments& args)
{
    checkObjects(args.get<Tensor>(0), args.get<Array>(1), args.get<Tensor>(2));
    // Finds a wrong number of channels while the graph is verified. Immediate calls learn of it
    // from the status of the core.
    checkChannels(args.get<Tensor>(0));
}

// The array has no item type here, as it must match whatever type the tensor has; checkObjects
// compares the two.
extern constinit const StockKernelNative g_kernelExtZelAbsDiffValue{
    .name = "org.khronos.openvx.ext.orv.zel.abs.diff.value",
    .enumeration = VX_KERNEL_EXT_ORV_ABS_DIFF_VALUE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_ARRAY}, // a value for each channel
            {2, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = passAll<runAbsDiffValue>,
    .checkInputs = extZelAbsDiffValueInputValidator,
    .label = "extZelAbsDiffValue",
};

VX_EXPORT vx_status vxuTvkExtZelAbsDiffValue(contextMode mode, vx_context, vx_tensor input, vx_array values, vx_tensor output)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        Tensor& out = checked(output);
        // Formats and sizes aren't tested before this, because runAbsDiffValue starts with
        // checkObjects.
        return runAbsDiffValue(mode, in, checked(values), out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAbsDiffValue(vx_context context, vx_tensor src, vx_array value, vx_tensor dst)
{
    return runImmediate(vxuTvkExtZelAbsDiffValue, context, src, value, dst);
}

VX_API vx_node vxZelAbsDiffValueNode(vx_graph graph, vx_tensor src, vx_array value, vx_tensor dst)
{
    // The array goes between the tensors, as parameter 1. Its number of items isn't looked at
    // until the node runs.
    return makeNode(graph, g_kernelExtZelAbsDiffValue, {src, value, dst});
}
