// How many bits are set in an array.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelBitCount(contextMode mode, const void* data, vx_enum type, u32 count, u32* result)
{
    const CoreLine line(__func__);
    // The functions return the number of bits instead of taking a pointer for it, so callForValue
    // gets the place to store it.
    const auto add = [&](auto*... versions) { return callForValue(*result, mode, versions..., Untyped{data}, count); };
    switch (type) {
    case VX_TYPE_UINT8: return add(ZEL_VERSIONS(zelBitCountu8));
    case VX_TYPE_UINT32: return add(ZEL_VERSIONS(zelBitCountu32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static vx_status runBitCount(contextMode mode, const Array& in, Scalar& count)
{
    // Starts at 0 because the scalar is set below whatever the status is. If no version has stored
    // a number, it becomes 0 and not some random value.
    u32 bits = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.itemCount}), [&](contextMode m) {
        // The count is one of items, not of bytes: three items of VX_TYPE_UINT32 take 12 bytes,
        // but 3 is passed, and the type tells how wide each is.
        return zelBitCount(m, allBytes(in).data(), vx_enum(in.itemType), u32(in.itemCount), &bits);
    });
    count.set(bits);
    return status;
}

static void extZelBitCountInputValidator(const Arguments& args)
{
    require(isOneOf(args.get<Array>(0).itemType, {VX_TYPE_UINT8, VX_TYPE_UINT32}));
}

// No describeOutput is needed, since the table already fixes the type of the only output.
extern constinit const StockKernelNative g_kernelExtZelBitCount{
    .name = "org.khronos.openvx.ext.orv.zel.bit.count",
    .enumeration = VX_KERNEL_EXT_ORV_BIT_COUNT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY},
            {1, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
        },
    .run = passAll<runBitCount>,
    .checkInputs = extZelBitCountInputValidator,
    .label = "extZelBitCount",
};

VX_EXPORT vx_status vxuTvkExtZelBitCount(contextMode mode, vx_context, vx_array input, vx_scalar count)
{
    return statusOf([&] {
        const Array& in = checked(input);
        // The same two types as in extZelBitCountInputValidator, which belongs to the kernel and
        // isn't called on this way. A new type has to be added to both, and to the switch in
        // zelBitCount.
        require(isOneOf(in.itemType, {VX_TYPE_UINT8, VX_TYPE_UINT32}), VX_ERROR_INVALID_FORMAT);
        return runBitCount(mode, in, checked(count, VX_TYPE_UINT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelBitCount(vx_context context, vx_array src, vx_scalar count)
{
    return runImmediate(vxuTvkExtZelBitCount, context, src, count);
}

VX_API vx_node vxZelBitCountNode(vx_graph graph, vx_array src, vx_scalar count)
{
    return makeNode(graph, g_kernelExtZelBitCount, {src, count});
}
