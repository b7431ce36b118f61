#include "framework/data/item_types.h"
#include "framework/base/exception.h"

namespace tvk::openvx {

vx_enum UserStructs::add(vx_size size)
{
    std::lock_guard lock(mutex_);
    if (sizes_.size() == VX_TYPE_REFERENCE - VX_TYPE_USER_STRUCT_START) throw Exception(VX_ERROR_NO_RESOURCES, "no type left");
    sizes_.push_back(size);
    return vx_enum(VX_TYPE_USER_STRUCT_START + sizes_.size() - 1);
}

vx_size UserStructs::sizeOf(u32 type) const
{
    std::lock_guard lock(mutex_);
    const u32 index = type - VX_TYPE_USER_STRUCT_START;   // wraps for smaller ones
    return index < sizes_.size() ? sizes_[index] : 0;
}

} // namespace tvk::openvx
