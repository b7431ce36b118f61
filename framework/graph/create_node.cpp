#include "framework/graph/create_node.h"
#include "framework/context/context.h"

namespace tvk::openvx {

Node* createNode(Graph& graph, vx_enum enumeration, std::span<Reference* const> objects)
{
    const Held<Kernel> kernel = graph.context->kernels.find(enumeration);
    return kernel ? graph.createNode(*kernel, objects) : nullptr;
}

} // namespace tvk::openvx
