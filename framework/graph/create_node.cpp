#include "framework/graph/create_node.h"
#include "framework/context/context.h"
#include "framework/graph/node.h"

namespace tvk::openvx {

static bool bind(Node& node, std::span<Reference* const> objects)
{
    if (objects.size() > node.parameters.size()) return false;
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (node.parameters[i]->bind(objects[i]) != VX_SUCCESS) return false;
    return true;
}

Node* createNode(Graph& graph, vx_enum enumeration, std::span<Reference* const> objects)
{
    Kernel* const kernel = graph.context->kernels.find(enumeration);
    Node* const node = kernel ? graph.createNode(*kernel) : nullptr;
    if (!node) return nullptr;
    try {
        if (bind(*node, objects)) return node;
    } catch (...) {
        graph.removeNode(*node);
        throw;
    }
    graph.removeNode(*node);
    return nullptr;
}

} // namespace tvk::openvx
