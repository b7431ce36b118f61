// The exported functions of distributions.
#include "framework/data/distribution.h"
#include "api/blocks.h"

using namespace tvk::openvx;

// Creates distributions and gives the program their bins, which lie in one block of storage.
// Copying works in both directions, mapping lends a pointer to the storage, and access does
// either, depending on the memory that the program brings. Unmap and commit end a loan.
VX_API vx_distribution vxCreateDistribution(vx_context context, vx_size numBins, vx_int32 offset, vx_uint32 range)
{
    return create<vx_distribution>(context, numBins, offset, range);
}

VX_API vx_distribution vxCreateVirtualDistribution(vx_graph graph, vx_size numBins, vx_int32 offset, vx_uint32 range)
{
    return create<vx_distribution>(graph, numBins, offset, range);
}

VX_API vx_status vxReleaseDistribution(vx_distribution* distribution) { return release(distribution); }

VX_API vx_status vxQueryDistribution(vx_distribution distribution, vx_enum attribute, void* ptr, vx_size size)
{
    return query(distribution, attribute, ptr, size);
}

VX_API vx_status vxCopyDistribution(vx_distribution handle, void* user_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](Distribution& distribution) { return copyBlock(distribution.storage, user_ptr, usage); });
}

VX_API vx_status vxMapDistribution(vx_distribution handle, vx_map_id*, void** ptr, vx_enum, vx_enum, vx_bitfield)
{
    return with(handle, [&](Distribution& distribution) { return mapBlock(distribution.storage, ptr); });
}

VX_API vx_status vxUnmapDistribution(vx_distribution distribution, vx_map_id) { return endAccess(distribution); }

VX_API vx_status vxAccessDistribution(vx_distribution handle, void** ptr, vx_enum)
{
    // The element size sets the alignment asked of the program's own memory: address 4098 leaves 2
    // when divided by 4 and is refused, while 4100 receives the copy.
    return with(handle, [&](Distribution& distribution) { return accessBlock(distribution.storage, sizeof(u32), ptr); });
}

// The pointer tells whether there is a loan to end: if it is the program's own memory, the access
// was a copy and lent nothing.
VX_EXPORT vx_status vxCommitDistribution(vx_distribution distribution, const void* ptr) { return endAccess(distribution, ptr); }
