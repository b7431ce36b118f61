// Compares all pixels of a tensor with one, or replaces them by it. A tensor is an image: channels, width and height.
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Calls one of the functions with as many values as there are channels.
template <class T, class One, class Three, class Four>
static s32 perChannel(const void* values, u32 channels, One one, Three three, Four four)
{
    const T* const v = static_cast<const T*>(values);
    switch (channels) {
    case 1: return s32(one(v[0]));
    case 3: return s32(three(v[0], v[1], v[2]));
    case 4: return s32(four(v[0], v[1], v[2], v[3]));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The versions of a function for each number of channels.
#define FOR_CHANNELS(function, T)                                                                         \
    perChannel<T>(values, channels, with(ZEL_VERSIONS(function##T)), with(ZEL_VERSIONS(function##c3##T)), \
                  with(ZEL_VERSIONS(function##c4##T)))

ZEL_API s32 zelAbsDiffValue(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum type,
                            const void* values, u32 channels, void* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto with = [=](auto*... versions) {
        return [=](auto... v) {
            return callVersion(mode, versions..., Untyped{src}, v..., width, height, srcStride, Untyped{dst}, dstStride);
        };
    };
    switch (type) {
    case VX_TYPE_UINT8: return FOR_CHANNELS(zelAbsDiffV, u8);
    case VX_TYPE_INT32: return FOR_CHANNELS(zelAbsDiffV, s32);
    case VX_TYPE_FLOAT32: return FOR_CHANNELS(zelAbsDiffV, f32);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// Only where the mask is not 0; without a mask everywhere. The source is not read.
ZEL_API s32 zelSetElements(contextMode mode, const void* src, u32 width, u32 height, u32 /*srcStride*/, vx_enum type,
                           const void* values, u32 channels, void* dst, u32 dstStride, const u8* mask, u32 maskStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto with = [=](auto*... versions) {
        return [=](auto... v) {
            return callVersion(mode, versions..., Untyped{dst}, width, height, dstStride, v..., mask, maskStride);
        };
    };
    switch (type) {
    case VX_TYPE_UINT8: return FOR_CHANNELS(zelSetElements, u8);
    case VX_TYPE_INT32: return FOR_CHANNELS(zelSetElements, s32);
    case VX_TYPE_FLOAT32: return FOR_CHANNELS(zelSetElements, f32);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// ---- Both kernels ----------------------------------------------------------------------------

/// A graph accepts every tensor as an output. So the kernels compare their tensors themselves, also in every run.
static void checkTensors(const Tensor& in, const Array& values, const Tensor& out)
{
    const bool isImage = in.dimensionCount == 3 && isOneOf(in.dataType, {VX_TYPE_UINT8, VX_TYPE_INT32, VX_TYPE_FLOAT32});
    require(isImage && values.itemType == in.dataType, VX_ERROR_INVALID_FORMAT);
    require(out.dataType == in.dataType && out.dimensions == in.dimensions, VX_ERROR_INVALID_FORMAT);
    require(in.strides[2] <= UINT32_MAX && std::max(in.dimensions[1], in.dimensions[2]) <= UINT32_MAX);
}
/// One byte for each pixel.
static void checkMask(const Tensor& in, const Tensor* mask)
{
    const Tensor::Sizes wanted = {1, in.dimensions[1], in.dimensions[2]};
    require(!mask || (mask->dataType == VX_TYPE_UINT8 && mask->dimensions == wanted), VX_ERROR_INVALID_FORMAT);
}
static void checkChannels(const Tensor& in) { require(isOneOf(u32(in.dimensions[0]), {1, 3, 4})); }

static vx_status runAbsDiffValue(contextMode mode, const Tensor& in, const Array& values, Tensor& out)
{
    checkTensors(in, values, out);
    require(values.itemCount == in.dimensions[0]);
    return withFallback(dspIfMultiplesOf8(mode, {in.itemSize}), [&](contextMode m) {
        return zelAbsDiffValue(m, allBytes(in).data(), u32(in.dimensions[1]), u32(in.dimensions[2]), u32(in.strides[2]),
                               vx_enum(in.dataType), allBytes(values).data(), u32(values.itemCount), allBytes(out).data(),
                               u32(out.strides[2]));
    });
}

static vx_status runSetElements(contextMode mode, const Tensor& in, const Array& values, const Tensor* mask, Tensor& out)
{
    checkTensors(in, values, out);
    checkMask(in, mask);
    require(values.itemCount == in.dimensions[0]);
    const void* const pixel = allBytes(values).data();
    const u8* const marks = mask ? allBytes(*mask).data() : nullptr;
    if (&in != &out) std::ranges::copy(allBytes(in), allBytes(out).begin());
    return withFallback(dspIfMultiplesOf8(mode, {in.itemSize}), [&](contextMode m) {
        return zelSetElements(m, allBytes(in).data(), u32(in.dimensions[1]), u32(in.dimensions[2]), u32(in.strides[2]),
                              vx_enum(in.dataType), pixel, u32(values.itemCount), allBytes(out).data(), u32(out.strides[2]),
                              marks, mask ? u32(mask->strides[2]) : 0);
    });
}

static vx_status extZelAbsDiffValueAll(contextMode mode, const Arguments& args)
{
    return runAbsDiffValue(mode, args.get<Tensor>(0), args.get<Array>(1), args.get<Tensor>(2));
}

static void extZelAbsDiffValueInputValidator(const Arguments& args)
{
    checkTensors(args.get<Tensor>(0), args.get<Array>(1), args.get<Tensor>(2));
    checkChannels(args.get<Tensor>(0));
}

extern constinit const StockKernelNative g_kernelExtZelAbsDiffValue{
    .name = "org.khronos.openvx.ext.orv.zel.abs.diff.value",
    .enumeration = VX_KERNEL_EXT_ORV_ABS_DIFF_VALUE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_ARRAY}, // a value for each channel
            {2, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = extZelAbsDiffValueAll,
    .checkInputs = extZelAbsDiffValueInputValidator,
    .label = "extZelAbsDiffValue",
};

static vx_status extZelSetElementsAll(contextMode mode, const Arguments& args)
{
    return runSetElements(mode, args.get<Tensor>(0), args.get<Array>(1), args.find<Tensor>(2), args.get<Tensor>(3));
}

static void extZelSetElementsInputValidator(const Arguments& args)
{
    checkTensors(args.get<Tensor>(0), args.get<Array>(1), args.get<Tensor>(3));
    checkMask(args.get<Tensor>(0), args.find<Tensor>(2));
    checkChannels(args.get<Tensor>(0));
}

extern constinit const StockKernelNative g_kernelExtZelSetElements{
    .name = "org.khronos.openvx.ext.orv.zel.set.elements",
    .enumeration = VX_KERNEL_EXT_ORV_SET_ELEMENTS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_ARRAY},                                  // a value for each channel
            {2, VX_INPUT, VX_TYPE_TENSOR, 0, VX_PARAMETER_STATE_OPTIONAL}, // mask
            {3, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = extZelSetElementsAll,
    .checkInputs = extZelSetElementsInputValidator,
    .label = "extZelSetElements",
};

VX_EXPORT vx_status vxuTvkExtZelAbsDiffValue(contextMode mode, vx_context, vx_tensor input, vx_array values, vx_tensor output)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        Tensor& out = checked(output);
        return runAbsDiffValue(mode, in, checked(values), out);
    });
}

VX_EXPORT vx_status vxuTvkExtZelSetElements(contextMode mode, vx_context, vx_tensor input, vx_array values, vx_tensor mask,
                                            vx_tensor output)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        const Array& pixel = checked(values);
        const Tensor* const chosen = mask ? &checked(mask) : nullptr;
        return runSetElements(mode, in, pixel, chosen, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelAbsDiffValue(vx_context context, vx_tensor src, vx_array value, vx_tensor dst)
{
    return runImmediate(vxuTvkExtZelAbsDiffValue, context, src, value, dst);
}
VX_API vx_status vxuZelSetElements(vx_context context, vx_tensor src, vx_array value, vx_tensor mask, vx_tensor dst)
{
    return runImmediate(vxuTvkExtZelSetElements, context, src, value, mask, dst);
}

VX_API vx_node vxZelAbsDiffValueNode(vx_graph graph, vx_tensor src, vx_array value, vx_tensor dst)
{
    return makeNode(graph, g_kernelExtZelAbsDiffValue, {src, value, dst});
}
VX_API vx_node vxZelSetElementsNode(vx_graph graph, vx_tensor src, vx_array value, vx_tensor mask, vx_tensor dst)
{
    return makeNode(graph, g_kernelExtZelSetElements, {src, value, mask, dst});
}
