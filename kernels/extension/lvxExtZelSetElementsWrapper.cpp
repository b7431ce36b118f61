// Replaces pixels of a tensor by one given pixel.
#include "kernels/extension/tensor_images.h"

namespace tvk::openvx {

/// Only where the mask is not 0; without a mask everywhere. `values` has one number of the type for each channel. The source is
/// not read.
ZEL_API s32 zelSetElements(contextMode mode, const void* src, u32 width, u32 height, u32 /*srcStride*/, vx_enum type,
                           const void* values, u32 channels, void* dst, u32 dstStride, const u8* mask, u32 maskStride)
{
    // A null source is an error like a null output, even though its pixels aren't used.
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The three lambdas differ only in how many numbers they take out of the pixel, because the
    // functions want each channel as an argument of its own. The pixel is typed, so the numbers
    // arrive in the type of the tensor, while Untyped lets the same dst be passed to functions of
    // different types.
    const auto oneChannel = [&](const auto* pixel, auto*... versions) {
        return callVersion(mode, versions..., Untyped{dst}, width, height, dstStride, pixel[0], mask, maskStride);
    };
    const auto threeChannels = [&](const auto* pixel, auto*... versions) {
        return callVersion(mode, versions..., Untyped{dst}, width, height, dstStride, pixel[0], pixel[1], pixel[2], mask,
                           maskStride);
    };
    const auto fourChannels = [&](const auto* pixel, auto*... versions) {
        return callVersion(mode, versions..., Untyped{dst}, width, height, dstStride, pixel[0], pixel[1], pixel[2], pixel[3],
                           mask, maskStride);
    };
    // Type and channel count together choose one of nine functions. Whatever has none leaves the
    // switch and is refused: VX_TYPE_UINT8 with 2 channels, for instance, breaks out and gives
    // ZELVI_ERROR_BAD_PARAMETER.
    switch (type) {
    case VX_TYPE_UINT8: {
        const auto* const pixel = static_cast<const u8*>(values);
        if (channels == 1) return oneChannel(pixel, ZEL_VERSIONS(zelSetElementsu8));
        if (channels == 3) return threeChannels(pixel, ZEL_VERSIONS(zelSetElementsc3u8));
        if (channels == 4) return fourChannels(pixel, ZEL_VERSIONS(zelSetElementsc4u8));
        break;
    }
    case VX_TYPE_INT32: {
        // The numbers are read in place, without conversion: 4 items of a byte array make one s32,
        // in the byte order of the machine.
        const auto* const pixel = static_cast<const s32*>(values);
        if (channels == 1) return oneChannel(pixel, ZEL_VERSIONS(zelSetElementss32));
        if (channels == 3) return threeChannels(pixel, ZEL_VERSIONS(zelSetElementsc3s32));
        if (channels == 4) return fourChannels(pixel, ZEL_VERSIONS(zelSetElementsc4s32));
        break;
    }
    case VX_TYPE_FLOAT32: {
        const auto* const pixel = static_cast<const f32*>(values);
        if (channels == 1) return oneChannel(pixel, ZEL_VERSIONS(zelSetElementsf32));
        if (channels == 3) return threeChannels(pixel, ZEL_VERSIONS(zelSetElementsc3f32));
        if (channels == 4) return fourChannels(pixel, ZEL_VERSIONS(zelSetElementsc4f32));
        break;
    }
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The mask has one byte for each pixel. An array of bytes may also hold larger numbers, as they lie in memory.
static void checkObjects(const Tensor& in, const Array& values, const Tensor* mask, const Tensor& out)
{
    checkTensorImages(in, out);
    require(values.itemType == in.dataType || values.itemType == VX_TYPE_UINT8, VX_ERROR_INVALID_FORMAT);
    // The dimensions are channels, width and height, in this order. A tensor of 3 x 640 x 480
    // needs a mask of 1 x 640 x 480.
    const Tensor::Sizes wanted = {1, in.dimensions[1], in.dimensions[2]};
    require(!mask || (mask->dataType == VX_TYPE_UINT8 && mask->dimensions == wanted), VX_ERROR_INVALID_FORMAT);
}

static vx_status runSetElements(contextMode mode, const Tensor& in, const Array& values, const Tensor* mask, Tensor& out)
{
    checkObjects(in, values, mask, out);
    // This compares bytes, not items: 3 channels of s32 need 12 bytes, which 3 items of s32 or 12
    // of u8 provide. It isn't part of checkObjects because the graph's validator calls that too,
    // and the item count of an array can still change between verification and a run.
    require(values.itemCount * values.itemSize >= in.dimensions[0] * in.itemSize);
    const void* const pixel = allBytes(values).data();
    const u8* const marks = mask ? allBytes(*mask).data() : nullptr;
    // Pixels outside the mask must end up with the values of the source, but zelSetElements
    // doesn't read it. So the output gets the whole input first, and the chosen pixels are then
    // overwritten. In place, the other pixels are already right.
    if (&in != &out) std::ranges::copy(allBytes(in), allBytes(out).begin());
    // No element has 8 bytes. So this kernel never asks the DSP, although there are functions for it.
    return withFallback(dspIfMultiplesOf8(mode, {in.itemSize}), [&](contextMode m) {
        // Dimension 0 goes in as the channel count, and stride 2 is the distance between rows.
        // Without a mask, both its pointer and its stride are 0.
        return zelSetElements(m, allBytes(in).data(), u32(in.dimensions[1]), u32(in.dimensions[2]), u32(in.strides[2]),
                              vx_enum(in.dataType), pixel, u32(in.dimensions[0]), allBytes(out).data(), u32(out.strides[2]),
                              marks, mask ? u32(mask->strides[2]) : 0);
    });
}

static void extZelSetElementsInputValidator(const Arguments& args)
{
    // The output is tested here together with the input, as the kernel has no describeOutput. The
    // mask comes from find, because it is optional and checkObjects accepts a null pointer for it.
    checkObjects(args.get<Tensor>(0), args.get<Array>(1), args.find<Tensor>(2), args.get<Tensor>(3));
    checkChannels(args.get<Tensor>(0));
}

extern constinit const StockKernelNative g_kernelExtZelSetElements{
    .name = "org.khronos.openvx.ext.orv.zel.set.elements",
    .enumeration = VX_KERNEL_EXT_ORV_SET_ELEMENTS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_ARRAY},                                  // a value for each channel, or more
            {2, VX_INPUT, VX_TYPE_TENSOR, 0, VX_PARAMETER_STATE_OPTIONAL}, // mask
            {3, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = passAll<runSetElements>,
    .checkInputs = extZelSetElementsInputValidator,
    .label = "extZelSetElements",
};

VX_EXPORT vx_status vxuTvkExtZelSetElements(contextMode mode, vx_context, vx_tensor input, vx_array values, vx_tensor mask,
                                            vx_tensor output)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        const Array& pixel = checked(values);
        // A missing mask is legal and stays a null pointer down to the functions, so it must not
        // go through checked.
        const Tensor* const chosen = mask ? &checked(mask) : nullptr;
        return runSetElements(mode, in, pixel, chosen, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSetElements(vx_context context, vx_tensor src, vx_array value, vx_tensor mask, vx_tensor dst)
{
    return runImmediate(vxuTvkExtZelSetElements, context, src, value, mask, dst);
}

VX_API vx_node vxZelSetElementsNode(vx_graph graph, vx_tensor src, vx_array value, vx_tensor mask, vx_tensor dst)
{
    // The order is that of the parameter numbers in the table, with the mask in place 2. A new
    // parameter has to be added in both.
    return makeNode(graph, g_kernelExtZelSetElements, {src, value, mask, dst});
}
