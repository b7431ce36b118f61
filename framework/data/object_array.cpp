#include "framework/data/object_array.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&ObjectArray::itemType, &MetaFormat::objectArrayItemType>(VX_OBJECT_ARRAY_ITEMTYPE),
    attribute<&ObjectArray::itemCount, &MetaFormat::objectArrayItemCount>(VX_OBJECT_ARRAY_NUMITEMS),
};
constinit const std::span<const Attribute> ObjectArray::attributes = table;

} // namespace tvk::openvx
