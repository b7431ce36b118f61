// The exported functions of arrays of objects.
#include "framework/data/object_array.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Creates arrays of objects from an exemplar, in a context or as virtual ones in a graph, and
// hands out their items, each with a reference for the caller.
VX_API vx_object_array vxCreateObjectArray(vx_context context, vx_reference exemplar, vx_size count)
{
    return create<vx_object_array>(context, object(exemplar), count);
}

VX_API vx_object_array vxCreateVirtualObjectArray(vx_graph graph, vx_reference exemplar, vx_size count)
{
    return create<vx_object_array>(graph, object(exemplar), count);
}

VX_API vx_status vxReleaseObjectArray(vx_object_array* arr) { return release(arr); }

VX_API vx_status vxQueryObjectArray(vx_object_array arr, vx_enum attribute, void* ptr, vx_size size)
{
    return query(arr, attribute, ptr, size);
}

VX_API vx_reference vxGetObjectArrayItem(vx_object_array handle, vx_uint32 index)
{
    const ObjectArray* const array = object(handle);
    // The index is compared before the item is read, so an invalid array or an index past the end
    // both lead to a null item.
    return retained<vx_reference>(array && index < array->items.size() ? array->items[index] : nullptr);
}
