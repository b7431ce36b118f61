// The exported functions of remaps.
#include "framework/data/remap.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Creates remaps and moves their points singly or as rectangular patches. A remap keeps x and y in
// two separate arrays, while the program sees rows of coordinate pairs, and copyPoints converts
// between the two. Mapping gives the program a private copy of the patch, kept in the remap's maps
// until it is unmapped. Written points therefore reach the remap only at the unmapping.
VX_API vx_remap vxCreateRemap(vx_context context, vx_uint32 src_width, vx_uint32 src_height, vx_uint32 dst_width,
                              vx_uint32 dst_height)
{
    return create<vx_remap>(context, src_width, src_height, dst_width, dst_height);
}

VX_API vx_remap vxCreateVirtualRemap(vx_graph graph, vx_uint32 src_width, vx_uint32 src_height, vx_uint32 dst_width,
                                     vx_uint32 dst_height)
{
    return create<vx_remap>(graph, src_width, src_height, dst_width, dst_height);
}

VX_API vx_status vxReleaseRemap(vx_remap* table) { return release(table); }

VX_API vx_status vxQueryRemap(vx_remap table, vx_enum attribute, void* ptr, vx_size size)
{
    return query(table, attribute, ptr, size);
}

VX_API vx_status vxSetRemapPoint(vx_remap table, vx_uint32 dst_x, vx_uint32 dst_y, vx_float32 src_x, vx_float32 src_y)
{
    return with(table, [&](Remap& remap) { return remap.setPoint(dst_x, dst_y, src_x, src_y); });
}

VX_API vx_status vxGetRemapPoint(vx_remap table, vx_uint32 dst_x, vx_uint32 dst_y, vx_float32* src_x, vx_float32* src_y)
{
    return with(table, [&](const Remap& remap) { return remap.getPoint(dst_x, dst_y, src_x, src_y); });
}

// ---- Patches ---------------------------------------------------------------------------------

using Point = vx_coordinates2df_t;

static bool hasPatch(const Remap& remap, const vx_rectangle_t* rect)
{
    // The ends are exclusive and empty patches are refused. For a destination 8 wide, 2 to 8 is
    // valid, 2 to 9 isn't, and 3 to 3 isn't either. The later subtractions of start from end rely
    // on this order.
    return rect && rect->start_x < rect->end_x && rect->end_x <= remap.destinationWidth && rect->start_y < rect->end_y &&
           rect->end_y <= remap.destinationHeight;
}

/// Copies points between a remap and rows in other memory, in the direction of the usage.
static void copyPoints(Remap& remap, const vx_rectangle_t& rect, void* user, vx_size userStride, vx_enum usage)
{
    for (vx_uint32 y = rect.start_y; y < rect.end_y; ++y) {
        // The stride counts bytes and may exceed the width of a row; the bytes between rows are
        // left alone.
        u8* at = static_cast<u8*>(user) + (y - rect.start_y) * userStride;
        // Widened before multiplying, so that large remaps don't overflow 32 bits. With a width of
        // 8, row 1 and start 2 give index 10.
        vx_size index = vx_size(y) * remap.destinationWidth + rect.start_x;
        for (vx_uint32 x = rect.start_x; x < rect.end_x; ++x, ++index, at += sizeof(Point)) {
            Point point = {remap.xs[index], remap.ys[index]};
            // Any usage other than reading writes the remap, so callers must have ruled out other
            // values.
            if (usage == VX_READ_ONLY) {
                // Copied bytewise because the program's pointer and stride needn't be aligned for
                // a point.
                std::memcpy(at, &point, sizeof point);
            } else {
                std::memcpy(&point, at, sizeof point);
                remap.xs[index] = point.x;
                remap.ys[index] = point.y;
            }
        }
    }
}

VX_API vx_status vxCopyRemapPatch(vx_remap handle, const vx_rectangle_t* rect, vx_size user_stride_y, void* user_ptr,
                                  vx_enum user_coordinate_type, vx_enum usage, vx_enum)
{
    return with(handle, [&](Remap& remap) {
        if (!hasPatch(remap, rect) || user_coordinate_type != VX_TYPE_COORDINATES2DF || !user_ptr)
            return VX_ERROR_INVALID_PARAMETERS;
        // A row must hold all its points, or rows would overlap: 6 points of two 4-byte floats
        // need at least 48 bytes.
        if (user_stride_y < (rect->end_x - rect->start_x) * sizeof(Point)) return VX_ERROR_INVALID_PARAMETERS;
        if (usage != VX_READ_ONLY && usage != VX_WRITE_ONLY) return VX_ERROR_INVALID_PARAMETERS;
        // A remap without memory for its points has nothing to copy.
        if (!remap.xs) return VX_ERROR_OPTIMIZED_AWAY;
        copyPoints(remap, *rect, user_ptr, user_stride_y, usage);
        return VX_SUCCESS;
    });
}

VX_API vx_status vxMapRemapPatch(vx_remap handle, const vx_rectangle_t* rect, vx_map_id* map_id, vx_size* stride_y, void** ptr,
                                 vx_enum coordinate_type, vx_enum usage)
{
    if (map_id) *map_id = 0; // names no map; unmapping it changes nothing
    const vx_status status = with(handle, [&](Remap& remap) {
        if (!hasPatch(remap, rect) || coordinate_type != VX_TYPE_COORDINATES2DF || !map_id || !stride_y || !ptr)
            return VX_ERROR_INVALID_PARAMETERS;
        if (usage == VX_READ_AND_WRITE) return VX_ERROR_NOT_SUPPORTED;
        if (usage != VX_READ_ONLY && usage != VX_WRITE_ONLY) return VX_ERROR_INVALID_PARAMETERS;
        if (!remap.xs) return VX_ERROR_OPTIMIZED_AWAY;

        const vx_size width = rect->end_x - rect->start_x, height = rect->end_y - rect->start_y;
        // Left uninitialized, as the copy below fills every point.
        auto points = std::make_unique_for_overwrite<Point[]>(width * height);
        Point* const first = points.get();
        copyPoints(remap, *rect, first, width * sizeof(Point), VX_READ_ONLY); // those that aren't written keep their values
        // The buffer's address serves as the map's id: it isn't 0 and stays the same when the
        // unique_ptr is moved. The map is opened before the results are written, so if that
        // throws, the id remains 0 and the other two are untouched.
        remap.maps.open(reinterpret_cast<vx_map_id>(first), {*rect, std::move(points), usage == VX_WRITE_ONLY});
        *map_id = reinterpret_cast<vx_map_id>(first);
        *stride_y = width * sizeof(Point);
        *ptr = first;
        return VX_SUCCESS;
    });
    // A lack of memory is reported to the program as an invalid reference; other statuses pass
    // unchanged.
    return status == VX_ERROR_NO_MEMORY ? VX_ERROR_INVALID_REFERENCE : status;
}

VX_API vx_status vxUnmapRemapPatch(vx_remap handle, vx_map_id map_id)
{
    return with(handle, [&](Remap& remap) {
        if (!map_id) return VX_SUCCESS;
        // Closing takes the patch out of the maps, so unmapping the same id again finds nothing
        // and fails.
        const auto patch = remap.maps.close(map_id);
        if (!patch) return VX_ERROR_INVALID_PARAMETERS;
        const vx_rectangle_t& rect = patch->rectangle;
        // Changes to a patch mapped for reading are dropped. The rectangle is checked again, since
        // the remap's size may differ from that at the mapping.
        if (patch->isWritten && remap.xs && hasPatch(remap, &rect)) // a virtual one may have become another
            copyPoints(remap, rect, patch->points.get(), (rect.end_x - rect.start_x) * sizeof(Point), VX_WRITE_ONLY);
        return VX_SUCCESS;
    });
}
