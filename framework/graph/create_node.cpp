#include "framework/graph/create_node.h"
#include "framework/base/report.h"
#include "framework/context/context.h"

namespace tvk::openvx {

Node* createNode(Graph& graph, vx_enum enumeration, std::span<Reference* const> objects)
{
    const Held<Kernel> kernel = graph.context->kernels.find(enumeration);
    if (!kernel) {
        report(ANDROID_LOG_ERROR, "No node: kernel %#x was removed, or its record isn't in the list of stock_kernels.cpp",
               unsigned(enumeration));
        return nullptr;
    }
    return graph.createNode(*kernel, objects);
}

} // namespace tvk::openvx
