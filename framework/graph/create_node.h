// Nodes made in one step.
#pragma once
#include "framework/graph/graph.h"
#include <span>

namespace tvk::openvx {

/// Adds a node of the kernel and binds the objects to its parameters, in their order; null leaves one unbound. Null when there
/// is no such kernel, when an object does not suit its parameter, or without memory.
Node* createNode(Graph& graph, vx_enum kernel, std::span<Reference* const> objects);

} // namespace tvk::openvx
