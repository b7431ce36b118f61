// The bits of two images of 32-bit words together. Where a mask is 0, the result is 0.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Runs a bitwise OR over two images for two callers: vxuTvkExtZelOr, which works at once, and the
// graph kernel. Both use runOr, which brings the inputs to one common stride, because zelOr takes
// a single srcStride for the two of them. The immediate way checks its objects itself, while a
// graph relies on the two validators below. runOr looks at the mask's size once more for both.
ZEL_API s32 zelOr(contextMode mode, const u32* src1, const u32* src2, u32 width, u32 height, u32 srcStride, u32* dst,
                  u32 dstStride, const u8* mask, u32 maskStride)
{
    // The mask is not part of this check, because null stands for no mask.
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelBitwiseOrs32), Untyped{src1}, Untyped{src2}, width, height, srcStride,
                       Untyped{dst}, dstStride, Untyped{mask}, maskStride);
}

static vx_status runOr(contextMode mode, const Image& in1, const Image& in2, const Matrix* mask, Image& out)
{
    const u32 width = in1.width, height = in1.height;
    const auto first = view<u32>(in1, width, height), second = view<u32>(in2, width, height);
    const auto d = view<u32>(out, width, height);
    // With strides of 2560 and 2816 bytes, 2560 is taken and both inputs are then presented at it.
    // The smaller stride still holds a full row, as both views have the same width.
    const u32 stride = std::min(first.stride, second.stride);
    const AtStride a(first, width, height, stride), b(second, width, height, stride);
    // The rows of the mask follow each other without gaps, so its stride below is simply width.
    // That is right only if it has exactly width columns.
    require(!mask || (mask->columns == width && mask->rows == height));
    const u8* const marks = items<u8>(mask);
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, in2.width}), [&](contextMode target) {
        return zelOr(target, a.data(), b.data(), width, height, stride, d.data, d.stride, marks, marks ? width : 0);
    });
}

static bool fits(const Matrix* mask, const Image& in)
{
    // The type matters as much as the size, since runOr reads the mask as bytes.
    return !mask || (mask->dataType == VX_TYPE_UINT8 && mask->columns == in.width && mask->rows == in.height);
}

static void extZelOrInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(sameSize(in, args.get<Image>(1)) && fits(args.find<Matrix>(2), in));
}

static void extZelOrOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // An output that is U032 stays so, and one with any other format is described as S032. The
    // bits of an OR are the same for both.
    describeImage(output, in.width, in.height, output.imageFormat == U032 ? U032 : S032);
}

extern constinit const StockKernelNative g_kernelExtZelOr{
    .name = "org.khronos.openvx.ext.orv.zel.or",
    .enumeration = VX_KERNEL_EXT_ORV_OR,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, S032},
            {1, VX_INPUT, VX_TYPE_IMAGE, S032},
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_UINT8, VX_PARAMETER_STATE_OPTIONAL}, // mask
            {3, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runOr>,
    .checkInputs = extZelOrInputValidator,
    .describeOutput = extZelOrOutputValidator,
    .label = "extZelOr",
};

VX_EXPORT vx_status vxuTvkExtZelOr(contextMode mode, vx_context, vx_image first, vx_image second, vx_matrix mask,
                                   vx_image output)
{
    return statusOf([&] {
        const Image &in1 = checked(first, S032), &in2 = checked(second, S032);
        // Here the output is checked against S032, whereas a graph may also have U032.
        Image& out = checked(output, S032);
        const Matrix* const chosen = mask ? &checked(mask) : nullptr;
        // These checks come before runOr so that a mismatch gives VX_ERROR_INVALID_FORMAT. The
        // check in runOr names no status.
        require(sameSize(in1, in2) && covers(out, in1) && fits(chosen, in1), VX_ERROR_INVALID_FORMAT);
        return runOr(mode, in1, in2, chosen, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelOr(vx_context context, vx_image src1, vx_image src2, vx_matrix mask, vx_image dst)
{
    return runImmediate(vxuTvkExtZelOr, context, src1, src2, mask, dst);
}

VX_API vx_node vxZelOrNode(vx_graph graph, vx_image src1, vx_image src2, vx_matrix mask, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelOr, {src1, src2, mask, dst});
}
