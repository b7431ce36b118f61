/*
 * Decides whether one data object can take the contents of another, and copies them.
 * `describeCopy` refuses inputs that aren't data, compares the two objects and describes the
 * output from the input. `copyContents` repeats none of these comparisons, except that an object
 * array needs another one as its target. `requireValid` and `checkIsData` refuse by exception,
 * while the result of a copy comes back as a status.
 */
#include "kernels/standard/contents.h"
#include "framework/data/copy.h"
#include "framework/data/object_array.h"
#include "framework/data/tensor.h"
#include "framework/data/threshold.h"

namespace tvk::openvx {

void requireValid(bool condition, vx_status status)
{
    if (!condition) throw Exception(status, "Invalid parameters.");
}

void checkIsData(const Reference& object)
{
    // Being a `DataObject` isn't enough: a type without attributes is refused too.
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
        // The cast is unchecked, so callers must pass data, as `describeCopy` ensures with
        // `checkIsData`.
        static_cast<const DataObject&>(object).describe(common);
    }
    return common;
}

/// A tensor takes elements of its type in any shape, one after the other.
static bool hasRoomFor(const Tensor& output, const Tensor& input)
{
    return output.dataType == input.dataType && output.storage.size() >= input.storage.size();
}

/// For objects of one kind. Most compare themselves with the description that they get; these would accept too much.
static bool takesContents(const Reference& output, const Reference& input)
{
    // Comes before the comparisons, so a virtual output is accepted whatever its attributes are.
    if (static_cast<const DataObject&>(output).isVirtual) return true;
    switch (output.type) {
    case VX_TYPE_THRESHOLD:
    case VX_TYPE_CONVOLUTION:
    case VX_TYPE_OBJECT_ARRAY: return commonAttributes(output) == commonAttributes(input);
    case VX_TYPE_TENSOR: return hasRoomFor(static_cast<const Tensor&>(output), static_cast<const Tensor&>(input));
    }
    return true;
}

void describeCopy(const Reference& input, const Reference& output, MetaFormat& description)
{
    checkIsData(input);
    if (output.type != input.type) require(output.type == VX_TYPE_OBJECT_ARRAY); // they take every description
    else require(takesContents(output, input));
    // For a threshold the description stays as the caller passed it.
    if (output.type != VX_TYPE_THRESHOLD) description = commonAttributes(input);
}

vx_status copyContents(const Reference& from, Reference& to)
{
    const auto* source = as<ObjectArray>(&from);
    if (!source) return copyRef(handleOf(&from), handleOf(&to));
    const auto* target = as<ObjectArray>(&to);
    requireValid(target);
    vx_status all = VX_SUCCESS;
    for (vx_size i = 0; i < source->itemCount(); ++i) {
        // If the source has 3 items and the target 2, the third copy gets a null target; the first
        // two are made all the same.
        Reference* const item = i < target->itemCount() ? target->items[i] : nullptr;
        all |= copyRef(handleOf(source->items[i]), handleOf(item));
    }
    return all;
}

} // namespace tvk::openvx
