// The exported functions for references of any kind.
#include "api/frame.h"

using namespace tvk::openvx;

// Handles references without knowing their kind: status, queries, counting and names. A failure
// can be told from the handle alone, because it is either null or names an Error object that
// carries its status.
VX_API vx_status vxGetStatus(vx_reference handle)
{
    // Null is what creating functions return when not even an error object could be given, hence
    // the lack of resources.
    if (!handle) return VX_ERROR_NO_RESOURCES;
    const Reference* const reference = object(handle);
    if (!reference) return VX_FAILURE;
    const Error* const error = as<Error>(reference);
    return error ? error->status : VX_SUCCESS;
}

VX_API vx_status vxQueryReference(vx_reference reference, vx_enum attribute, void* ptr, vx_size size)
{
    return query(reference, attribute, ptr, size);
}

VX_API vx_status vxRetainReference(vx_reference handle)
{
    return with(handle, [](Reference& reference) {
        retain(reference);
        return VX_SUCCESS;
    });
}

VX_API vx_status vxReleaseReference(vx_reference* handle)
{
    if (!handle) return VX_ERROR_INVALID_PARAMETERS;
    // The type must be read before the release, which may end the object.
    const Reference* const reference = object(*handle);
    // Only nodes and parameters tell why a release has failed.
    const bool hasOwnStatus = reference && (reference->type == VX_TYPE_NODE || reference->type == VX_TYPE_PARAMETER);
    const vx_status status = release(handle);
    return status == VX_SUCCESS || hasOwnStatus ? status : VX_ERROR_INVALID_REFERENCE;
}

VX_API vx_status vxSetReferenceName(vx_reference handle, const vx_char* name)
{
    return with(handle, [&](Reference& reference) {
        // Null clears the name, as a string can't be assigned from a null pointer.
        reference.name = name ? name : "";
        return VX_SUCCESS;
    });
}
