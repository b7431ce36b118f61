// The product of two tensors, element by element, times a scale.
#include "kernels/standard/tensor_arithmetic.h"

namespace tvk::openvx {

// Written so that NaN is refused as well: each comparison with it is false. A scale of 0 passes.
static void checkScale(f32 scale) { require(scale >= 0, VX_ERROR_INVALID_VALUE); }

static vx_status tensorMultiplyAll(contextMode mode, const Arguments& args)
{
    // The scale is read and checked at each run, not just when the graph is validated.
    const f32 scale = args.value<f32>(2);
    checkScale(scale);
    return runTensorOp(mode, tensorProduct, args.get<Tensor>(0), args.get<Tensor>(1), scale, args.value<vx_enum>(3),
                       args.value<vx_enum>(4), args.get<Tensor>(5));
}

// Compares the tensors first, so with several faults their error is the one reported. The
// positions are those of the `.parameters` list below.
static void tensorMultiplyInputValidator(const Arguments& args)
{
    checkTensorOperands(args.get<Tensor>(0), args.get<Tensor>(1), args.get<Tensor>(5));
    checkOverflowPolicy(args.value<vx_enum>(3));
    const vx_enum rounding = args.value<vx_enum>(4);
    // Only these two roundings exist for a product; runTensorOp gets the chosen one as parameter
    // 4.
    require(rounding == VX_ROUND_POLICY_TO_ZERO || rounding == VX_ROUND_POLICY_TO_NEAREST_EVEN, VX_ERROR_INVALID_VALUE);
    checkScale(args.value<f32>(2));
}

// The positions 0 to 5 are repeated as numbers in the two functions above and as the order of the
// list in vxTensorMultiplyNode.
extern constinit const StockKernelNative g_kernelTensorMultiply{
    .name = "org.khronos.openvx.tensor_multiply",
    .enumeration = VX_KERNEL_TENSOR_MULTIPLY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {5, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorMultiplyAll,
    .checkInputs = tensorMultiplyInputValidator,
};

VX_EXPORT vx_status vxuTvkTensorMultiply(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                         int overflowPolicy, int roundingPolicy, vx_tensor output)
{
    return statusOf([&] {
        const Tensor &in1 = checked(input1), &in2 = checked(input2);
        Tensor& out = checked(output);
        // Everything is checked before runTensorOp starts, so a refused call leaves the output
        // untouched.
        checkTensorOperands(in1, in2, out);
        checkOverflowPolicy(overflowPolicy);
        const f32 factor = checked(scale).getValue<f32>();
        checkScale(factor);
        // Takes the product on the CPU if the DSP is asked for.
        return runTensorOp(modeForTensorsAtOnce(mode), tensorProduct, in1, in2, factor, overflowPolicy, roundingPolicy, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// runImmediate puts the mode in front of these arguments.
VX_API vx_status vxuTensorMultiply(vx_context context, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                   vx_enum overflow_policy, vx_enum rounding_policy, vx_tensor output)
{
    return runImmediate(vxuTvkTensorMultiply, context, input1, input2, scale, overflow_policy, rounding_policy, output);
}

// The order of the list gives the parameter numbers of the kernel.
VX_API vx_node vxTensorMultiplyNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                    vx_enum overflow_policy, vx_enum rounding_policy, vx_tensor output)
{
    return makeNode(graph, g_kernelTensorMultiply, {input1, input2, scale, overflow_policy, rounding_policy, output});
}
