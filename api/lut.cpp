// The exported functions of lookup tables.
#include "framework/data/lut.h"
#include "api/blocks.h"

using namespace tvk::openvx;

// Forwards the calls for lookup tables to the shared templates for creating, querying and block
// access. Copying, mapping and accessing all work on the table's one storage block, and both
// unmapping and committing finish through endAccess.
VX_API vx_lut vxCreateLUT(vx_context context, vx_enum data_type, vx_size count)
{
    return create<vx_lut>(context, data_type, count);
}

VX_API vx_lut vxCreateVirtualLUT(vx_graph graph, vx_enum data_type, vx_size count)
{
    return create<vx_lut>(graph, data_type, count);
}

VX_API vx_status vxReleaseLUT(vx_lut* lut) { return release(lut); }

VX_API vx_status vxQueryLUT(vx_lut lut, vx_enum attribute, void* ptr, vx_size size) { return query(lut, attribute, ptr, size); }

VX_API vx_status vxCopyLUT(vx_lut handle, void* user_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](Lut& lut) { return copyBlock(lut.storage, user_ptr, usage); });
}

// Map id, usage and flags are ignored: only the storage and the pointer to fill matter here, and
// vxUnmapLUT ignores the id in turn.
VX_API vx_status vxMapLUT(vx_lut handle, vx_map_id*, void** ptr, vx_enum, vx_enum, vx_bitfield)
{
    return with(handle, [&](Lut& lut) { return mapBlock(lut.storage, ptr); });
}

VX_API vx_status vxUnmapLUT(vx_lut lut, vx_map_id) { return endAccess(lut); }

VX_API vx_status vxAccessLUT(vx_lut handle, void** ptr, vx_enum)
{
    // Unlike mapping, this older way of access also passes on the size of an item.
    return with(handle, [&](Lut& lut) { return accessBlock(lut.storage, lut.itemSize, ptr); });
}

VX_EXPORT vx_status vxCommitLUT(vx_lut lut, const void* ptr) { return endAccess(lut, ptr); }
