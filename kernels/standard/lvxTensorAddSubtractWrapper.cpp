// The sum and the difference of two tensors.
#include "kernels/standard/tensor_arithmetic.h"

namespace tvk::openvx {

// The operation is a template argument, so that each kernel below gets a plain function for its
// run member, which has no room for an additional value. The policy is read from its scalar at
// each run.
template <ElementwiseTensorMathOp operation> static vx_status tensorAddSubAll(contextMode mode, const Arguments& args)
{
    return runTensorOp(mode, operation, args.get<Tensor>(0), args.get<Tensor>(1), 0, args.value<vx_enum>(2), 0,
                       args.get<Tensor>(3));
}

static void tensorAddSubInputValidator(const Arguments& args)
{
    // The output is checked together with the inputs, as these kernels have no describeOutput that
    // could do it.
    checkTensorOperands(args.get<Tensor>(0), args.get<Tensor>(1), args.get<Tensor>(3));
    checkOverflowPolicy(args.value<vx_enum>(2));
}

// The parameters must stay the same as those of g_kernelTensorSub, because both kernels share the
// validator and the indices in tensorAddSubAll.
extern constinit const StockKernelNative g_kernelTensorAdd{
    .name = "org.khronos.openvx.tensor_add",
    .enumeration = VX_KERNEL_TENSOR_ADD,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {3, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorAddSubAll<tensorSum>,
    .checkInputs = tensorAddSubInputValidator,
};

// Only the name, the enumeration and the operation differ from the sum. The order of the inputs
// matters here, as swapping them changes the sign of the difference.
extern constinit const StockKernelNative g_kernelTensorSub{
    .name = "org.khronos.openvx.tensor_sub",
    .enumeration = VX_KERNEL_TENSOR_SUBTRACT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {3, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorAddSubAll<tensorDifference>,
    .checkInputs = tensorAddSubInputValidator,
};

// Both immediate calls come through here. Unlike the nodes, which pass their mode on unchanged,
// they first have it adjusted by modeForTensorsAtOnce.
static vx_status addSubAtOnce(contextMode mode, ElementwiseTensorMathOp operation, vx_tensor input1, vx_tensor input2,
                              int policy, vx_tensor output)
{
    return statusOf([&] {
        // Both inputs are checked before the output, so a bad input decides the status if the
        // output is bad as well.
        const Tensor &in1 = checked(input1), &in2 = checked(input2);
        return runTensorOp(modeForTensorsAtOnce(mode), operation, in1, in2, 0, policy, 0, checked(output));
    });
}

// The context has no name because nothing is read from it: tensors need no border, unlike the
// image functions. It stays in the signature because runImmediate is given it along with the other
// arguments.
VX_EXPORT vx_status vxuTvkTensorAdd(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2, int policy,
                                    vx_tensor output)
{
    return addSubAtOnce(mode, tensorSum, input1, input2, policy, output);
}

VX_EXPORT vx_status vxuTvkTensorSubtract(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2, int policy,
                                         vx_tensor output)
{
    return addSubAtOnce(mode, tensorDifference, input1, input2, policy, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuTensorAdd(vx_context context, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    // The mode is not among these arguments. It is the first parameter of vxuTvkTensorAdd, and
    // runImmediate has to supply it.
    return runImmediate(vxuTvkTensorAdd, context, input1, input2, policy, output);
}

VX_API vx_status vxuTensorSubtract(vx_context context, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    return runImmediate(vxuTvkTensorSubtract, context, input1, input2, policy, output);
}

VX_API vx_node vxTensorAddNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    // The policy goes in as a plain value at index 2, where the kernel expects an enum scalar.
    return makeNode(graph, g_kernelTensorAdd, {input1, input2, policy, output});
}

VX_API vx_node vxTensorSubtractNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    return makeNode(graph, g_kernelTensorSub, {input1, input2, policy, output});
}
