#include "framework/graph/create_node.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/graph/node.h"

namespace tvk::openvx {

static vx_status bind(Node& node, std::span<Reference* const> objects)
{
    if (objects.size() > node.parameters.size()) return VX_ERROR_INVALID_PARAMETERS;
    for (std::size_t i = 0; i < objects.size(); ++i)
        if (const vx_status status = node.parameters[i]->bind(objects[i])) return status;
    return VX_SUCCESS;
}

Node* createNode(Graph& graph, vx_enum enumeration, std::span<Reference* const> objects)
{
    Kernel* const kernel = graph.context->kernels.find(enumeration);
    Node* const node = kernel ? graph.createNode(*kernel) : nullptr;
    if (!node || statusOf([&] { return bind(*node, objects); }) == VX_SUCCESS) return node;
    graph.removeNode(*node);
    return nullptr;
}

} // namespace tvk::openvx
