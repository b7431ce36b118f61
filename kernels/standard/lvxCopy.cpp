// Copies the contents of a data object into another one of the same kind and size.
#include "framework/data/copy.h"
#include "framework/data/object_array.h"
#include "framework/data/threshold.h"
#include "kernels/standard/contents.h"

namespace tvk::openvx {

// ---- Contents --------------------------------------------------------------------------------

void requireValid(bool condition, vx_status status)
{
    if (!condition) throw Exception(status, "Invalid parameters.");
}

void checkIsData(const Reference& object)
{
    const bool isData = dynamic_cast<const DataObject*>(&object) && !attributesOf(object.type).empty();
    if (!isData) throw Exception(VX_ERROR_INVALID_TYPE, "Invalid type.");
}

MetaFormat commonAttributes(const Reference& object)
{
    MetaFormat common;
    if (const auto* threshold = as<Threshold>(&object)) {
        common.type = object.type;
        common.thresholdType = threshold->dataType; // the type itself is copied
    } else if (const auto* array = as<ObjectArray>(&object)) {
        common.type = object.type;
        common.objectArrayItemType = array->itemType();
        common.objectArrayItemCount = array->itemCount();
    } else {
        static_cast<const DataObject&>(object).describe(common);
    }
    return common;
}

/// Most objects compare themselves with the description. These accept too much.
static bool isCompared(const Reference& output)
{
    const bool isLenient = isOneOf(output.type, {VX_TYPE_THRESHOLD, VX_TYPE_CONVOLUTION, VX_TYPE_TENSOR, VX_TYPE_OBJECT_ARRAY});
    return isLenient && !static_cast<const DataObject&>(output).isVirtual;
}

void describeCopy(const Reference& input, const Reference& output, MetaFormat& description)
{
    checkIsData(input);
    const MetaFormat wanted = commonAttributes(input);
    if (output.type != input.type) require(output.type == VX_TYPE_OBJECT_ARRAY); // they take every description
    else if (isCompared(output)) require(commonAttributes(output) == wanted);
    if (output.type != VX_TYPE_THRESHOLD) description = wanted;
}

vx_status copyContents(const Reference& from, Reference& to)
{
    const auto* source = as<ObjectArray>(&from);
    if (!source) return copyRef(handleOf(&from), handleOf(&to));
    const auto* target = as<ObjectArray>(&to);
    requireValid(target);
    vx_status all = VX_SUCCESS;
    for (vx_size i = 0; i < source->itemCount(); ++i) {
        Reference* const item = i < target->itemCount() ? target->items[i] : nullptr;
        all |= copyRef(handleOf(source->items[i]), handleOf(item));
    }
    return all;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status copyAll(contextMode, const Arguments& args)
{
    const Reference& input = args.get<Reference>(0);
    checkIsData(input);
    const vx_status status = copyContents(input, args.get<Reference>(1));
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
        require(to && to->type == from->type && commonAttributes(*from) == commonAttributes(*to));
        const vx_status status = copyContents(*from, *to);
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
