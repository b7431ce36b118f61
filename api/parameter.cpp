// The exported functions of parameters, and how objects are bound to them.
#include "framework/graph/parameter.h"
#include "api/frame.h"
#include "framework/graph/node.h"

using namespace tvk::openvx;

// Gives access to the parameters of kernels and nodes, and binds objects to them. Both setters go
// through bind, which turns the handle into an object and leaves the rest to the parameter itself.
vx_status tvk::openvx::bind(Parameter& parameter, vx_reference value)
{
    Reference* const found = object(value);
    // Null is a legal value here and reaches the parameter as no object; only a handle that isn't
    // null and can't be resolved is refused.
    return value && !found ? VX_ERROR_INVALID_REFERENCE : parameter.bind(found);
}

/// A parameter of a kernel or node, with a reference for the caller.
template <class Handle> static vx_parameter getParameter(Handle handle, vx_uint32 index)
{
    const auto* const owner = object(handle);
    // Kernels and nodes both keep their parameters in an indexable list, so one template serves
    // the two. An index equal to the size is already too large.
    return owner && index < owner->parameters.size() ? retained<vx_parameter>(owner->parameters[index]) : nullptr;
}

VX_API vx_parameter vxGetKernelParameterByIndex(vx_kernel kernel, vx_uint32 index) { return getParameter(kernel, index); }

VX_API vx_parameter vxGetParameterByIndex(vx_node node, vx_uint32 index) { return getParameter(node, index); }

VX_API vx_status vxReleaseParameter(vx_parameter* param) { return release(param); }

VX_API vx_status vxQueryParameter(vx_parameter param, vx_enum attribute, void* ptr, vx_size size)
{
    return query(param, attribute, ptr, size);
}

VX_API vx_status vxSetParameterByIndex(vx_node handle, vx_uint32 index, vx_reference value)
{
    return with(handle, [&](Node& node) -> vx_status {
        if (index >= node.parameters.size()) return VX_ERROR_INVALID_PARAMETERS;
        Parameter& parameter = *node.parameters[index];
        // Only optional parameters can be emptied through their index; a required one refuses null
        // before anything changes.
        if (!value && parameter.spec.state == VX_PARAMETER_STATE_REQUIRED) return VX_ERROR_INVALID_PARAMETERS;
        return bind(parameter, value);
    });
}

VX_API vx_status vxSetParameterByReference(vx_parameter handle, vx_reference value)
{
    return with(handle, [&](Parameter& parameter) { return bind(parameter, value); });
}
