/*
 * Finds how many bytes an item takes, from a fixed switch for the API's types and from the
 * context's UserStructs for registered ones. UserStructs stores nothing but sizes: a type's number
 * is its position in the list plus VX_TYPE_USER_STRUCT_START. Entries are only appended, so a type
 * keeps its size once it is given out. A mutex guards the list.
 */
#include "framework/data/item_types.h"
#include "VX/vx_ext_orv.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "zel/zel_types.h"
#include <algorithm>

namespace tvk::openvx {

vx_size sizeOfType(u32 type)
{
    switch (type) {
    case VX_TYPE_CHAR:
    case VX_TYPE_INT8:
    case VX_TYPE_UINT8: return 1;
    case VX_TYPE_INT16:
    case VX_TYPE_UINT16: return 2;
    case VX_TYPE_INT32:
    case VX_TYPE_UINT32:
    case VX_TYPE_FLOAT32:
    case VX_TYPE_ENUM:
    case VX_TYPE_DF_IMAGE:
    case VX_TYPE_BOOL: return 4;
    case VX_TYPE_INT64:
    case VX_TYPE_UINT64:
    case VX_TYPE_FLOAT64:
    case VX_TYPE_SIZE: return 8;
    case VX_TYPE_RECTANGLE: return sizeof(vx_rectangle_t);
    case VX_TYPE_KEYPOINT: return sizeof(vx_keypoint_t);
    case VX_TYPE_COORDINATES2D: return sizeof(vx_coordinates2d_t);
    case VX_TYPE_COORDINATES3D: return sizeof(vx_coordinates3d_t);
    case VX_TYPE_COORDINATES2DF: return sizeof(vx_coordinates2df_t);
    case VX_TYPE_LINE_2D: return sizeof(vx_line2d_t);
    case VX_TYPE_ORV_HOUGH_CIRCLE: return sizeof(zelCircle);
    case VX_TYPE_ORV_LINE_SEGMENT: return sizeof(zelLineSegment);
    case VX_TYPE_ORV_IMAGE_MOMENTS: return sizeof(zelMoments);
    case VX_TYPE_ORV_DEPTH_FUSION_INPUT: return sizeof(zelDepthFusionBlockConfig);
    case VX_TYPE_ORV_CON_ADA_TRACK_RESULT: return sizeof(zelTrackBox);
    }
    return 0;
}

vx_size itemSizeOf(const Context& context, u32 type)
{
    const vx_size size = sizeOfType(type);
    // The lock in UserStructs is taken only for types that the switch doesn't know.
    return size ? size : context.userStructs.sizeOf(type);
}

vx_enum UserStructs::add(vx_size size)
{
    std::lock_guard lock(mutex_);
    // User types have the numbers from VX_TYPE_USER_STRUCT_START up to, but without,
    // VX_TYPE_REFERENCE.
    if (sizes_.size() < VX_TYPE_REFERENCE - VX_TYPE_USER_STRUCT_START) {
        sizes_.push_back(size);
        return vx_enum(VX_TYPE_USER_STRUCT_START + sizes_.size() - 1);
    }
    // None is left when a program registers its structure for each new graph.
    const auto same = std::ranges::find(sizes_, size);
    // Sharing a type works here because the size is all that is recorded about it.
    if (same == sizes_.end()) throw Exception(VX_ERROR_NO_RESOURCES, "no type left");
    return vx_enum(VX_TYPE_USER_STRUCT_START + (same - sizes_.begin()));
}

vx_size UserStructs::sizeOf(u32 type) const
{
    // Another thread's add may move the vector's memory while this one reads.
    std::lock_guard lock(mutex_);
    // The type just below the start gives 0xffffffff, so the one comparison with the size rejects
    // types on both sides of the range.
    const u32 index = type - VX_TYPE_USER_STRUCT_START; // wraps for smaller ones
    return index < sizes_.size() ? sizes_[index] : 0;
}

} // namespace tvk::openvx
