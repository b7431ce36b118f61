// Copies the contents of a data object into another one of the same kind and size.
#include "framework/data/object_array.h"
#include "kernels/standard/contents.h"

namespace tvk::openvx {

// Takes the arguments as they are, without passAll, since the two may be any kind of data object.
static vx_status copyAll(contextMode, const Arguments& args)
{
    const Reference& input = args.get<Reference>(0);
    checkIsData(input);
    const vx_status status = copyContents(input, args.get<Reference>(1));
    // A failed copy ends the run with its own status, whereas vxuTvkCopy replaces it for kinds
    // other than object arrays.
    requireValid(status == VX_SUCCESS, status);
    return VX_SUCCESS;
}

static void copyInputValidator(const Arguments& args) { checkIsData(args.get<Reference>(0)); }

static void copyOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    describeCopy(args.get<Reference>(0), args.get<Reference>(index), output);
}

extern constinit const StockKernelNative g_kernelCopy{
    .name = "org.khronos.openvx.copy",
    .enumeration = VX_KERNEL_COPY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_REFERENCE},
            {1, VX_OUTPUT, VX_TYPE_REFERENCE},
        },
    .run = copyAll,
    .checkInputs = copyInputValidator,
    .describeOutput = copyOutputValidator,
};

VX_EXPORT vx_status vxuTvkCopy(contextMode, vx_context, vx_reference input, vx_reference output)
{
    return statusOf([&] {
        const Reference* const from = object(input);
        require(from);
        checkIsData(*from);
        Reference* const to = object(output);
        // The null test has to come first, as the others read the object. Both the type and the
        // common attributes must agree, so nothing is converted or resized.
        require(to && to->type == from->type && commonAttributes(*from) == commonAttributes(*to));
        const vx_status status = copyContents(*from, *to);
        // An object array returns the status of the copy unchanged. For other kinds a failure
        // turns into VX_ERROR_INVALID_PARAMETERS, whatever copyContents answered.
        return status == VX_SUCCESS || as<ObjectArray>(from) ? status : VX_ERROR_INVALID_PARAMETERS;
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuCopy(vx_context context, vx_reference input, vx_reference output)
{
    return runImmediate(vxuTvkCopy, context, input, output);
}

VX_API vx_node vxCopyNode(vx_graph graph, vx_reference input, vx_reference output)
{
    return makeNode(graph, g_kernelCopy, {input, output});
}
