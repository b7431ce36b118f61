#include "framework/data/array.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Array::itemType, &MetaFormat::arrayItemType>(VX_ARRAY_ITEMTYPE),
    attribute<&Array::itemCount>(VX_ARRAY_NUMITEMS),
    attribute<&Array::capacity, &MetaFormat::arrayCapacity>(VX_ARRAY_CAPACITY),
    attribute<&Array::itemSize>(VX_ARRAY_ITEMSIZE),
};
constinit const std::span<const Attribute> Array::attributes = table;

} // namespace tvk::openvx
