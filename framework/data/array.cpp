#include "framework/data/array.h"
#include "framework/base/exception.h"
#include "framework/data/item_types.h"
#include <algorithm>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Array::itemType, &MetaFormat::arrayItemType>(VX_ARRAY_ITEMTYPE),
    attribute<&Array::itemCount>(VX_ARRAY_NUMITEMS),
    attribute<&Array::capacity, &MetaFormat::arrayCapacity>(VX_ARRAY_CAPACITY),
    attribute<&Array::itemSize>(VX_ARRAY_ITEMSIZE),
};
constinit const std::span<const Attribute> Array::attributes = table;

Array::Array(Context* context, u32 itemType, vx_size capacity)
    : DataObject(context, vxType), itemType(itemType), capacity(capacity)
{
    Array::allocate();
}

Array::Array(Graph* graph, u32 itemType, vx_size capacity)
    : DataObject(graph, vxType), itemType(itemType), capacity(capacity), itemSize(itemSizeOf(*context, itemType))
{
}

void Array::allocate()
{
    itemSize = itemSizeOf(*context, itemType);
    if (!itemSize) throw Exception(VX_ERROR_INVALID_TYPE, "Array: unrecognized item type");
    storage.allocate({capacity, itemSize});
}

void Array::park()
{
    storage.park();
    itemCount = 0;
}

vx_status Array::accepts(const MetaFormat& wanted) const
{
    if (isVirtual) return VX_SUCCESS;
    if (wanted.arrayItemType != itemType) return VX_ERROR_INVALID_TYPE;
    return wanted.arrayCapacity <= capacity ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

std::unique_ptr<DataObject> Array::copy(Context* context) const
{
    // Each context numbers the structures of a program by itself.
    if (itemSizeOf(*context, itemType) != itemSize) throw Exception(VX_ERROR_INVALID_TYPE, "Array: unrecognized item type");
    auto copy = DataObject::copy(context);
    static_cast<Array&>(*copy).itemCount = itemCount;
    return copy;
}

std::unique_ptr<DataObject> Array::like(Context* context, Graph* graph) const
{
    return makeLike<Array>(context, graph, itemType, capacity);
}

vx_status Array::pushBack(vx_size count, const void* items, vx_size stride)
{
    if (!items && count) return VX_ERROR_INVALID_PARAMETERS;
    if (!storage.data()) return VX_ERROR_OPTIMIZED_AWAY;
    if (count > capacity - itemCount) return VX_FAILURE;
    const u8* from = static_cast<const u8*>(items);
    u8* to = storage.data() + itemCount * itemSize;
    if (stride == 0 || stride == itemSize) {
        std::copy_n(from, count * itemSize, to);
    } else {
        for (vx_size i = 0; i < count; ++i) std::memcpy(to + i * itemSize, from + i * stride, itemSize);
    }
    itemCount += count;
    return VX_SUCCESS;
}

vx_status Array::shrink(vx_size count)
{
    if (count > itemCount) return VX_ERROR_INVALID_PARAMETERS;
    itemCount = count;
    return VX_SUCCESS;
}

vx_status Array::copyFrom(const Array& source)
{
    if (itemType != source.itemType || itemSize != source.itemSize) return VX_ERROR_INVALID_PARAMETERS;
    if (!source.storage.data() || !storage.data()) return VX_ERROR_INVALID_PARAMETERS;
    itemCount = std::min(capacity, source.itemCount);
    std::copy_n(source.storage.data(), itemCount * itemSize, storage.data());
    return itemCount == source.itemCount ? VX_SUCCESS : VX_ERROR_NO_RESOURCES;
}

} // namespace tvk::openvx
