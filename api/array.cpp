// The exported functions of arrays.
#include "framework/data/array.h"
#include "api/blocks.h"

using namespace tvk::openvx;

// Turns calls on array handles into work on the Array behind them; a handle with no live object
// behind it ends the call before that work starts. The range functions take a half-open range of
// items, start up to but not including end. They either copy item by item between the array's
// storage and memory of the program, or lend the program a pointer into the storage. A loan lasts
// until the program commits or unmaps it.
VX_API vx_array vxCreateArray(vx_context context, vx_enum item_type, vx_size capacity)
{
    return create<vx_array>(context, item_type, capacity);
}

VX_API vx_array vxCreateVirtualArray(vx_graph graph, vx_enum item_type, vx_size capacity)
{
    return create<vx_array>(graph, item_type, capacity);
}

VX_API vx_status vxReleaseArray(vx_array* arr) { return release(arr); }

VX_API vx_status vxQueryArray(vx_array arr, vx_enum attribute, void* ptr, vx_size size)
{
    return query(arr, attribute, ptr, size);
}

VX_API vx_status vxAddArrayItems(vx_array handle, vx_size count, const void* ptr, vx_size stride)
{
    return with(handle, [&](Array& array) { return array.pushBack(count, ptr, stride); });
}

VX_API vx_status vxTruncateArray(vx_array handle, vx_size new_num_items)
{
    return with(handle, [&](Array& array) { return array.shrink(new_num_items); });
}

// ---- Ranges ----------------------------------------------------------------------------------

/// Programs take the refusal of an empty range for "nothing found".
static bool hasRange(const Array& array, vx_size start, vx_size end) { return start < end && end <= array.itemCount; }

/// Copies items in the direction of the usage.
static void copyItems(Array& array, vx_size start, vx_size end, void* user, vx_size userStride, vx_enum usage)
{
    // Ranges count items, not bytes: with items of 8 bytes, start 3 begins at byte 24.
    u8* own = array.storage.data() + start * array.itemSize;
    u8* at = static_cast<u8*>(user);
    // The array's side moves on by the item size, the program's side by its own stride in bytes.
    // With items of 4 bytes and a stride of 16, the 12 bytes after each item are left alone. Any
    // usage but VX_READ_ONLY writes into the array, so the caller must have settled the usage
    // before.
    for (; start < end; ++start, own += array.itemSize, at += userStride)
        if (usage == VX_READ_ONLY) std::memcpy(at, own, array.itemSize);
        else std::memcpy(own, at, array.itemSize);
}

VX_API vx_status vxCopyArrayRange(vx_array handle, vx_size range_start, vx_size range_end, vx_size user_stride, void* user_ptr,
                                  vx_enum usage, vx_enum)
{
    return with(handle, [&](Array& array) {
        if (!array.storage.data()) return VX_ERROR_OPTIMIZED_AWAY;
        if (!hasRange(array, range_start, range_end)) return VX_ERROR_INVALID_PARAMETERS;
        if (usage != VX_READ_ONLY && usage != VX_WRITE_ONLY) return VX_ERROR_INVALID_PARAMETERS;
        // With a stride below the item size, neighbouring items would overlap in the program's
        // memory.
        if (!user_ptr || user_stride < array.itemSize) return VX_ERROR_INVALID_PARAMETERS;
        copyItems(array, range_start, range_end, user_ptr, user_stride, usage);
        return VX_SUCCESS;
    });
}

/// Gives the caller the items themselves.
static vx_status mapItems(Array& array, vx_size start, vx_size end, vx_size* stride, void** pointer)
{
    if (!pointer || !stride || !hasRange(array, start, end)) return VX_ERROR_INVALID_PARAMETERS;
    if (!array.storage.data()) return VX_ERROR_OPTIMIZED_AWAY;
    // The loan covers the whole storage, however small the range is.
    lend(array.storage, array.storage.begin(), array.storage.end());
    *pointer = array.storage.data() + start * array.itemSize;
    *stride = array.itemSize;
    return VX_SUCCESS;
}

VX_API vx_status vxAccessArrayRange(vx_array handle, vx_size start, vx_size end, vx_size* stride, void** ptr, vx_enum)
{
    return with(handle, [&](Array& array) -> vx_status {
        // What *ptr holds on entry picks the way: memory of the program's own receives a copy,
        // anything else is replaced by a pointer into the storage. The stride is read for a copy,
        // but written for a loan.
        if (!ptr || !isOfProgram(*ptr, array.storage)) return mapItems(array, start, end, stride, ptr);
        if (!stride || *stride == 0 || !hasRange(array, start, end)) return VX_ERROR_INVALID_PARAMETERS;
        if (!array.storage.data()) return VX_ERROR_OPTIMIZED_AWAY;
        copyItems(array, start, end, *ptr, *stride, VX_READ_ONLY);
        return VX_SUCCESS;
    });
}

VX_EXPORT vx_status vxCommitArrayRange(vx_array array, vx_size, vx_size, const void* ptr) { return endAccess(array, ptr); }

VX_API vx_status vxMapArrayRange(vx_array handle, vx_size range_start, vx_size range_end, vx_map_id* map_id, vx_size* stride,
                                 void** ptr, vx_enum, vx_enum, vx_uint32)
{
    return with(handle, [&](Array& array) -> vx_status {
        if (!map_id) return VX_ERROR_INVALID_PARAMETERS;
        const vx_status status = mapItems(array, range_start, range_end, stride, ptr);
        // The id is the lent pointer as a number. It is written only on success, when mapItems has
        // made sure that ptr isn't null.
        if (status == VX_SUCCESS) *map_id = reinterpret_cast<vx_map_id>(*ptr);
        return status;
    });
}

VX_API vx_status vxUnmapArrayRange(vx_array array, vx_map_id) { return endAccess(array); }
