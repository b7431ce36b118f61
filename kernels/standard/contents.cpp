#include "kernels/standard/contents.h"
#include "framework/data/copy.h"
#include "framework/data/object_array.h"
#include "framework/data/threshold.h"

namespace tvk::openvx {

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

} // namespace tvk::openvx
