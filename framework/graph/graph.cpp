// What a graph consists of. How it is verified, run and ended stands in execution.cpp.
#include "framework/graph/graph.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/graph/delay.h"
#include "framework/graph/node.h"
#include <algorithm>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Graph::nodeCount>(VX_GRAPH_NUMNODES),
    attribute<&Graph::lastStatus>(VX_GRAPH_STATUS),
    unaligned(attribute<&Graph::performance>(VX_GRAPH_PERFORMANCE)),
    attribute<&Graph::parameterCount>(VX_GRAPH_NUMPARAMETERS),
    attribute<&Graph::state>(VX_GRAPH_STATE),
};

// ---- The graph as an object ------------------------------------------------------------------

Graph::Graph(Context* context) : Reference(context, vxType) {}

Graph::~Graph()
{
    // This has to come first, because a run that is still at work uses the nodes and objects that
    // are let go below.
    end();
    for (Node* node : nodes) {
        node->leaveGraph();
        letGo(*node);
    }
    for (Reference* object : virtuals) {
        static_cast<DataObject*>(object)->freeUnused();
        letGo(*object);
    }
    // The context of a delay may have ended before this graph, so its stored number is checked
    // before the pointer to the delay is used.
    for (const Aged& aged : delays)
        if (Context::isAlive(aged.home)) unuse(*aged.delay);
}

void Graph::unlink()
{
    for (Node* node : nodes) orphan(*node);
    for (Reference* object : virtuals) orphan(*object);
    // With the lists empty, the destructor finds nothing here to let go of a second time.
    nodes.clear();
    virtuals.clear();
    parameters.clear();
    std::erase_if(delays, [&](const Aged& aged) { return aged.home == context->number(); }); // the destructor needs the others
}

vx_status Graph::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    const_cast<Graph*>(this)->settleIfOver(); // a program may ask instead of waiting
    // mutex_ must not be held here: getters such as nodeCount() lock it themselves, and a
    // std::mutex can't be locked twice by one thread.
    return readAttribute(table, *this, attribute, to, size);
}

u32 Graph::nodeCount() const
{
    std::lock_guard lock(mutex_);
    return u32(nodes.size());
}

u32 Graph::parameterCount() const
{
    std::lock_guard lock(mutex_);
    return u32(parameters.size());
}

vx_status Graph::lastStatus() const
{
    std::lock_guard lock(mutex_);
    return status_;
}

vx_perf_t Graph::performance() const
{
    std::lock_guard lock(mutex_);
    return performance_;
}

// ---- Nodes and parameters --------------------------------------------------------------------

Node* Graph::createNode(Kernel& kernel, std::span<Reference* const> objects)
{
    // Fewer objects than parameters are accepted: with 4 specs and 2 objects, parameters 2 and 3
    // stay unbound.
    if (!kernel.isFinalized || objects.size() > kernel.specs.size()) return nullptr;
    // The node belongs to this pointer until release(), so a refused object or a failing push_back
    // destroys it. It joins the list only once its objects are bound, so no other thread finds it
    // there half done.
    auto node = std::make_unique<Node>(*this, kernel);
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (node->parameters[i]->bind(objects[i]) != VX_SUCCESS) return nullptr;
    std::lock_guard lock(mutex_);
    nodes.push_back(node.get());
    noteUnderMutex(Change::structure); // at once: a run that begins now has to verify the node
    return node.release();
}

void Graph::addVirtual(Reference& object)
{
    std::lock_guard lock(mutex_);
    virtuals.push_back(&object);
    retain(object);
}

vx_status Graph::addParameter(Parameter* parameter)
{
    const auto bindings = lockBindings();
    std::lock_guard lock(mutex_);
    // A null parameter is sorted out before its node is read. One whose node has left the list is
    // refused as well.
    const bool isOurs = parameter && std::count(nodes.begin(), nodes.end(), parameter->node); // and not about to be removed
    if (!isOurs || std::count(parameters.begin(), parameters.end(), parameter)) return VX_ERROR_INVALID_PARAMETERS;
    parameters.push_back(parameter);
    return VX_SUCCESS;
}

Held<Parameter> Graph::getParameter(u32 index) const
{
    std::lock_guard lock(mutex_);
    // The result is made while the lock is still held, so the list can't change between the lookup
    // and the hold.
    return held(index < parameters.size() ? parameters[index] : nullptr);
}

vx_status Graph::ageAutomatically(Delay& delay)
{
    std::lock_guard lock(mutex_);
    // A second request succeeds without a second entry, so the single use() below is matched by
    // the single unuse() in the destructor.
    for (const Aged& aged : delays)
        if (aged.delay == &delay) return VX_SUCCESS;
    delays.push_back({&delay, delay.context->number()});
    use(delay);
    return VX_SUCCESS;
}

} // namespace tvk::openvx
