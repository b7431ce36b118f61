#include "framework/graph/graph.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/graph/delay.h"
#include "framework/graph/node.h"
#include "framework/runtime/graph.h"
#include <algorithm>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Graph::nodeCount>(VX_GRAPH_NUMNODES),
    attribute<&Graph::status>(VX_GRAPH_STATUS),
    unaligned(attribute<&Graph::performance>(VX_GRAPH_PERFORMANCE)),
    attribute<&Graph::parameterCount>(VX_GRAPH_NUMPARAMETERS),
    attribute<&Graph::currentState>(VX_GRAPH_STATE),
};

// ---- The graph as an object ------------------------------------------------------------------

Graph::Graph(Context* context) : Reference(context, vxType) {}

Graph::~Graph()
{
    wait();
    for (Node* node : nodes) {
        node->leaveGraph();
        letGo(*node);
    }
    for (Reference* object : virtuals) {
        static_cast<DataObject*>(object)->park();   // without the graph it has no memory
        letGo(*object);
    }
    for (Delay* delay : delays) unuse(*delay);
}

void Graph::finish()
{
    wait();
    for (Node* node : nodes) node->finish();
}

void Graph::unlink()
{
    for (Node* node : nodes) orphan(*node);
    for (Reference* object : virtuals) orphan(*object);
    nodes.clear(), virtuals.clear(), parameters.clear(), delays.clear();
}

bool Graph::mayEnd() const
{
    std::lock_guard lock(mutex_);
    if (run_ && run_->runsCaller()) throw Exception(VX_FAILURE, "Graph: released by a node of its own run");
    return Reference::mayEnd();
}

vx_status Graph::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    return readAttribute(table, *this, attribute, to, size);
}

// ---- Nodes and parameters --------------------------------------------------------------------

Node* Graph::createNode(Kernel& kernel)
{
    if (!kernel.isFinalized) return nullptr;
    auto node = std::make_unique<Node>(*this, kernel);
    nodes.push_back(node.get());
    unverify();
    return node.release();
}

vx_status Graph::addParameter(Parameter* parameter)
{
    const bool isOurs = parameter && parameter->node && parameter->node->graph == this;
    if (!isOurs || std::count(parameters.begin(), parameters.end(), parameter)) return VX_ERROR_INVALID_PARAMETERS;
    parameters.push_back(parameter);
    return VX_SUCCESS;
}

vx_status Graph::setParameter(u32 index, Parameter* parameter)
{
    if (!parameter || index >= parameters.size()) return VX_ERROR_INVALID_PARAMETERS;
    const auto known = std::find(parameters.begin(), parameters.end(), parameter);
    if (known != parameters.end() && known != parameters.begin() + index) return VX_ERROR_INVALID_PARAMETERS;
    parameters[index] = parameter;
    return VX_SUCCESS;
}

Parameter* Graph::getParameter(u32 index) const { return index < parameters.size() ? parameters[index] : nullptr; }

vx_status Graph::ageAutomatically(Delay& delay)
{
    if (std::count(delays.begin(), delays.end(), &delay)) return VX_SUCCESS;
    delays.push_back(&delay);
    use(delay);
    return VX_SUCCESS;
}

/// Whether a node that was validated with one object also works with the other.
static bool areAlike(const Reference* a, const Reference* b)
{
    if (!a || !b || a->type != b->type) return false;
    const auto *first = dynamic_cast<const DataObject*>(a), *second = dynamic_cast<const DataObject*>(b);
    if (!first || !second) return !first && !second;
    MetaFormat firstMeta, secondMeta;
    first->describe(firstMeta), second->describe(secondMeta);
    return !first->isVirtual && !second->isVirtual && firstMeta == secondMeta;
}

void Graph::rebound(Reference* old, Reference* oldContainer, Reference* now)
{
    isRebound_ = true;
    if (isVerified_ && !areAlike(old, now)) unverify();
    {
        std::lock_guard lock(mutex_);
        if (!isSettled_) return replaced_.push_back({old, oldContainer});
    }
    if (old) giveBack(*old);
    if (oldContainer) unuse(*oldContainer);
}

} // namespace tvk::openvx
