// The exported functions of graphs, their parameters and the descriptions of outputs.
#include "framework/graph/graph.h"
#include "api/frame.h"
#include "framework/graph/node.h"

using namespace tvk::openvx;

// Passes calls to the Graph behind a handle, which does the verifying, the running and the
// waiting, and manages the graph's parameters, to which values are bound by index. The last two
// functions work on a MetaFormat instead, which describes an output. It isn't resolved like the
// other handles.
VX_API vx_graph vxCreateGraph(vx_context context) { return create<vx_graph>(context); }

VX_API vx_status vxReleaseGraph(vx_graph* graph) { return release(graph); }

VX_API vx_status vxQueryGraph(vx_graph graph, vx_enum attribute, void* ptr, vx_size size)
{
    return query(graph, attribute, ptr, size);
}

VX_API vx_status vxSetGraphAttribute(vx_graph graph, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(graph, attribute, ptr, size);
}

VX_API vx_bool vxIsGraphVerified(vx_graph handle)
{
    const Graph* const graph = object(handle);
    // A vx_bool has no room for an error, so a bad handle counts as not verified.
    return graph && graph->isVerified() ? vx_true_e : vx_false_e;
}

VX_API vx_status vxVerifyGraph(vx_graph handle)
{
    return with(handle, [](Graph& graph) { return graph.verify(); });
}

VX_API vx_status vxProcessGraph(vx_graph handle)
{
    return with(handle, [](Graph& graph) { return graph.process(); });
}

VX_API vx_status vxScheduleGraph(vx_graph handle)
{
    return with(handle, [](Graph& graph) { return graph.schedule(); });
}

VX_API vx_status vxWaitGraph(vx_graph handle)
{
    return with(handle, [](Graph& graph) { return graph.wait(); });
}

// ---- Parameters of the graph -----------------------------------------------------------------

VX_API vx_status vxAddParameterToGraph(vx_graph handle, vx_parameter parameterHandle)
{
    return with(handle, [&](Graph& graph) -> vx_status {
        Parameter* const parameter = object(parameterHandle);
        // A null handle is passed on to the graph as a null parameter. Only a handle that isn't
        // null, yet has no live parameter behind it, is refused here; testing the parameter alone
        // would mix up the two cases.
        return parameterHandle && !parameter ? VX_ERROR_INVALID_REFERENCE : graph.addParameter(parameter);
    });
}

VX_API vx_status vxSetGraphParameterByIndex(vx_graph handle, vx_uint32 index, vx_reference value)
{
    return with(handle, [&](Graph& graph) -> vx_status {
        // The holder stays in scope until bind has returned. It is empty if the index has no
        // parameter.
        const Held<Parameter> parameter = graph.getParameter(index);
        return parameter ? bind(*parameter, value) : VX_ERROR_INVALID_PARAMETERS;
    });
}

VX_API vx_parameter vxGetGraphParameterByIndex(vx_graph handle, vx_uint32 index)
{
    const Graph* const graph = object(handle);
    // handOut passes the count of the lookup on to the caller, who has to release the parameter.
    return graph ? handOut<vx_parameter>(graph->getParameter(index)) : nullptr;
}

// ---- Descriptions of outputs -----------------------------------------------------------------

VX_API vx_status vxSetMetaFormatAttribute(vx_meta_format meta, vx_enum attribute, const void* ptr, vx_size size)
{
    if (!meta) return VX_ERROR_INVALID_REFERENCE;
    // The handle is a plain pointer to a MetaFormat, so object with its magic number can't be used
    // on it. statusOf still turns a failure of the setter into a status.
    return statusOf([&] { return reinterpret_cast<MetaFormat*>(meta)->setAttribute(attribute, ptr, size); });
}

VX_API vx_status vxSetMetaFormatFromReference(vx_meta_format meta, vx_reference handle)
{
    if (!meta) return VX_ERROR_INVALID_REFERENCE;
    // Tested apart, since with would answer VX_ERROR_INVALID_REFERENCE for null. A damaged handle
    // still gets that status.
    if (!handle) return VX_ERROR_INVALID_PARAMETERS;
    return with(handle, [&](const Reference& exemplar) { return reinterpret_cast<MetaFormat*>(meta)->setFormat(exemplar); });
}
