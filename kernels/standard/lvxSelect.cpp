// Copies one of two data objects, as a condition says.
#include "kernels/standard/contents.h"

namespace tvk::openvx {

/// A virtual array between two nodes takes the items, too.
static vx_status copyItems(const Array& from, Array& to)
{
    // Equal sizes matter as much as equal types, because the items are copied as plain bytes with
    // the target's item size.
    requireValid(to.itemType == from.itemType && to.itemSize == from.itemSize);
    const u8* const source = allBytes(from).data();
    u8* const target = allBytes(to).data();
    // The new count is set before the copy, which uses it as its length. For 10 items and a
    // capacity of 8, the first 8 are copied, the count becomes 8, and the status reports the
    // shortage.
    to.itemCount = std::min(from.itemCount, to.capacity);
    std::copy_n(source, to.itemCount * to.itemSize, target);
    return to.itemCount == from.itemCount ? VX_SUCCESS : VX_ERROR_NO_RESOURCES;
}

static vx_status selectAll(contextMode, const Arguments& args)
{
    const vx_bool condition = args.value<vx_bool>(0);
    // Without this check, any odd value would silently choose the second object.
    requireValid(condition == vx_true_e || condition == vx_false_e);
    const Reference& chosen = args.get<Reference>(condition == vx_true_e ? 1 : 2);
    Reference& output = args.get<Reference>(3);
    checkIsData(chosen);
    // Equal types are also what makes the cast to Array below valid, since only the output is
    // tested for being one.
    requireValid(output.type == chosen.type);
    Array* const array = as<Array>(&output);
    const vx_status status = array ? copyItems(static_cast<const Array&>(chosen), *array) : copyContents(chosen, output);
    // An object array that reports the same status is not called truncated and fails through
    // requireValid instead.
    const bool isTruncated = status == VX_ERROR_NO_RESOURCES && chosen.type != VX_TYPE_OBJECT_ARRAY;
    if (isTruncated) throw Exception(status, "Truncation occurred.");
    requireValid(status == VX_SUCCESS, status);
    return VX_SUCCESS;
}

static void selectInputValidator(const Arguments& args)
{
    const Reference &whenTrue = args.get<Reference>(1), &whenFalse = args.get<Reference>(2);
    checkIsData(whenTrue);
    // The condition is known only when the graph runs, so both objects must agree in type and
    // attributes for one output to suit either.
    require(whenFalse.type == whenTrue.type && commonAttributes(whenFalse) == commonAttributes(whenTrue));
}

static void selectOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // The first object can stand for both, because the input validator has made sure that they
    // match.
    describeCopy(args.get<Reference>(1), args.get<Reference>(index), output);
}

extern constinit const StockKernelNative g_kernelSelect{
    .name = "org.khronos.openvx.select",
    .enumeration = VX_KERNEL_SELECT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_BOOL},
            {1, VX_INPUT, VX_TYPE_REFERENCE},
            {2, VX_INPUT, VX_TYPE_REFERENCE},
            {3, VX_OUTPUT, VX_TYPE_REFERENCE},
        },
    .run = selectAll,
    .checkInputs = selectInputValidator,
    .describeOutput = selectOutputValidator,
};

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_node vxSelectNode(vx_graph graph, vx_scalar condition, vx_reference true_value, vx_reference false_value,
                            vx_reference output)
{
    return makeNode(graph, g_kernelSelect, {condition, true_value, false_value, output});
}
