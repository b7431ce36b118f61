// The exported functions of nodes.
#include "framework/graph/node.h"
#include "api/frame.h"
#include "api/targets.h"
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"

using namespace tvk::openvx;

// Creates nodes from kernels, removes them, and sets what they run with: callback, target,
// replication and child graph. A node can only be made from a kernel of the graph's own context.
// Replication is checked here against the objects bound to the parameters and then merely recorded
// in the node as wanted. Replication and the reading of the child graph take the bindings lock,
// because they follow pointers that binding can change.
VX_API vx_node vxCreateGenericNode(vx_graph graphHandle, vx_kernel kernelHandle)
{
    Kernel* const kernel = object(kernelHandle);
    // Stays null for an invalid kernel or one of another context; the lambda reports success even
    // then, so this pointer is the only sign.
    Node* made = nullptr;
    with(graphHandle, [&](Graph& graph) {
        if (kernel && kernel->context == graph.context) made = graph.createNode(*kernel);
        return VX_SUCCESS;
    });
    return retained<vx_node>(made);
}

VX_API vx_status vxReleaseNode(vx_node* node) { return release(node); }

VX_API vx_status vxRemoveNode(vx_node* handle)
{
    // The conditional lets a null pointer to a handle take the same path as a null handle.
    const vx_status status = with(handle ? *handle : nullptr, [](Node& node) -> vx_status {
        const ContextCall call(*node.context); // the deinitializer may release anything
        // The node is still read after removeNode and after its release, so use and unuse must
        // enclose all of these steps.
        use(node);
        const vx_status status = Graph::removeNode(node);
        // The count is tested because a deinitializer may already have released the program's
        // reference during the removal.
        if (status == VX_SUCCESS && node.count > 0) tryRelease(node); // the program's reference goes with its handle
        unuse(node);
        return status;
    });
    // Only success clears the program's handle; after a failure it still names the node. This
    // relies on an error status for a null handle, which would otherwise be written through here.
    if (status == VX_SUCCESS) *handle = nullptr;
    return status;
}

VX_API vx_status vxQueryNode(vx_node node, vx_enum attribute, void* ptr, vx_size size)
{
    return query(node, attribute, ptr, size);
}

VX_API vx_status vxSetNodeAttribute(vx_node node, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(node, attribute, ptr, size);
}

VX_API vx_status vxAssignNodeCallback(vx_node handle, vx_nodecomplete_f callback)
{
    return with(handle, [&](Node& node) {
        // The field is read with load, so setting it while another thread asks for it gives that
        // thread the old or the new callback. Null takes the callback away.
        node.completed = callback;
        return VX_SUCCESS;
    });
}

VX_API vx_nodecomplete_f vxRetrieveNodeCallback(vx_node handle)
{
    const Node* const node = object(handle);
    return node ? node->completed.load() : nullptr;
}

VX_API vx_status vxSetNodeTarget(vx_node handle, vx_enum target_enum, const char* target_string)
{
    // "ref" isn't the portable code here, as it is for immediate functions: no runner runs that.
    static constexpr TargetName names[] = {{"any", TargetMask::cpu},
                                           {"ref", TargetMask::gpu},
                                           {"cpu", TargetMask::cpu},
                                           {"dsp", TargetMask::dsp},
                                           {"gpu", TargetMask::gpu}};
    return with(handle, [&](Node& node) {
        // Replaces any earlier target, and the call succeeds whatever mask comes back.
        node.target = targetMaskFor(target_enum, target_string, names, TargetMask::all);
        return VX_SUCCESS;
    });
}

// ---- Replication -----------------------------------------------------------------------------

/// How many objects lie beside a parameter's object in the same pyramid or array; 0 without one. Of a virtual array only the
/// items that parameters have get memory, so it doesn't count.
static vx_size replicasOf(const Parameter& parameter)
{
    // The owner is the pyramid or array that the bound object is a part of; an object made on its
    // own gives 0 below.
    const Reference* const container = parameter.value ? parameter.value->owner : nullptr;
    if (const auto* pyramid = as<Pyramid>(container)) return pyramid->levels;
    if (const auto* array = as<ObjectArray>(container)) return array->isVirtual ? 0 : array->itemCount();
    return 0;
}

static vx_status replicate(Graph& graph, Node& node, const vx_bool* flags, vx_uint32 count)
{
    // Held to the end, so that the values and their owners examined below still fit together when
    // the result is stored.
    const auto lock = lockBindings();
    if (node.graph != &graph) return VX_FAILURE;
    Node::Replication replication;
    // The count must equal the node's number of parameters, so that flags[i] and parameters[i] can
    // share an index, and must stay below the size of the set.
    if (!flags || count >= replication.size() || count != node.parameters.size()) return VX_ERROR_INVALID_PARAMETERS;
    vx_size replicas = 0;
    for (u32 i = 0; i < count; ++i) {
        const Parameter& parameter = *node.parameters[i];
        // An optional parameter without an object has no container to check, so its flag is
        // recorded as it is and has no say in the number of replicas.
        if (!parameter.value && parameter.spec.state == VX_PARAMETER_STATE_OPTIONAL) {
            replication.set(i, flags[i] == vx_true_e); // for an object that comes later
            continue;
        }
        // Whatever a node writes has to be replicated, or all the replicas would write to the same
        // object. An input may be shared.
        if (flags[i] == vx_false_e && parameter.spec.direction != VX_INPUT) return VX_FAILURE;
        if (flags[i] != vx_true_e) continue;
        const vx_size own = replicasOf(parameter);
        // The first flagged parameter sets the number and the others must agree. After a level of
        // a 4-level pyramid, an item of a 4-item array passes, while one of a 3-item array fails.
        if (own == 0 || (replicas && own != replicas)) return VX_FAILURE;
        replicas = own;
        replication.set(i);
    }
    // Stored only after every parameter has passed, so a refused call leaves the earlier
    // replication in place.
    node.wantedReplication = replication;
    return VX_SUCCESS;
}

VX_API vx_status vxReplicateNode(vx_graph graphHandle, vx_node first_node, vx_bool flags[], vx_uint32 number_of_parameters)
{
    Node* const node = object(first_node);
    if (!node) return VX_ERROR_INVALID_REFERENCE;
    return with(graphHandle, [&](Graph& graph) { return replicate(graph, *node, flags, number_of_parameters); });
}

// ---- Child graphs ----------------------------------------------------------------------------

VX_API vx_graph vxGetChildGraphOfNode(vx_node handle)
{
    const Node* const node = object(handle);
    if (!node) return nullptr;
    const auto lock = lockBindings();
    // No reference is added for the caller, unlike the node that vxCreateGenericNode returns.
    return handleOf<vx_graph>(node->child);
}

VX_API vx_status vxSetChildGraphOfNode(vx_node handle, vx_graph graphHandle)
{
    return with(handle, [&](Node& node) -> vx_status {
        Graph* const graph = object(graphHandle);
        // A null handle is passed on as a null graph, while a handle that isn't null but names no
        // graph is an error.
        return graphHandle && !graph ? VX_ERROR_INVALID_REFERENCE : node.setChildGraph(graph);
    });
}
