// In which order the nodes of a graph have to run.
#pragma once
#include "framework/graph/node.h"

namespace tvk::openvx {

/// Lets each node wait for those whose results it needs, by the objects that they have taken, and returns all in an order in
/// which none comes before one that it waits for. Throws when two nodes write to the same memory, or when nodes wait
/// for each other; those are blamed. Notes in each node into which delays it writes, which of its scalars the graph itself
/// writes, and whether it shares rows with another writer.
std::vector<Node*> findDependencies(const std::vector<Node*>& nodes);

} // namespace tvk::openvx
