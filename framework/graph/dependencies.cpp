#include "framework/graph/dependencies.h"
#include "framework/data/image.h"
#include "framework/graph/delay.h"
#include <algorithm>
#include <array>
#include <functional>
#include <queue>
#include <unordered_map>

namespace tvk::openvx {

namespace {

/// From the inside out; null after the last one. A level of a pyramid in a delay has two.
using Containers = std::array<const Reference*, 2>;

/// What a parameter gives its node access to.
struct Use {
    u32 node, parameter, direction;
    const Reference* object;          // an image without a parent, or any other object
    Containers containers = {};       // of the object
    const Reference* delay = nullptr; // the one among these. Only to be compared: another thread may be ending it
    u32 planes = ~0u;                 // of an image
    rectangle<u32> region = {0, 0, UINT32_MAX, UINT32_MAX};
};

/// The uses of an object: as a whole or of parts of its pixels, and those of the things in it, if it is a container.
struct Users {
    std::vector<const Use*> own, inside;
    bool isWritten = false, isWrittenInside = false; // by one of them
};
using UsersByObject = std::unordered_map<const Reference*, Users>;

/// The part of its outermost parent that an image is.
void findPart(const Image& image, Use& use)
{
    use.object = &image;
    if (!image.parent) return;
    use.region = {0, 0, image.width, image.height};
    for (const Image* part = &image; part->parent; part = part->parent) {
        use.object = part->parent;
        rectangle<u32>& region = use.region;
        if (part->region.isEmpty()) { // a channel
            const ImagePlane& plane = part->parent->planes[part->parentPlane];
            use.planes = 1u << part->parentPlane;
            region = {region.x * plane.stepX, region.y * plane.stepY, region.width * plane.stepX, region.height * plane.stepY};
        } else {
            region.x += part->region.x;
            region.y += part->region.y;
        }
    }
}

bool meet(u64 start, u64 size, u64 otherStart, u64 otherSize)
{
    return start < otherStart + otherSize && otherStart < start + size;
}
bool shareRows(const rectangle<u32>& a, const rectangle<u32>& b) { return meet(a.y, a.height, b.y, b.height); }
bool overlap(const rectangle<u32>& a, const rectangle<u32>& b) { return shareRows(a, b) && meet(a.x, a.width, b.x, b.width); }

Containers containersOf(const Reference& object)
{
    Containers containers = {};
    const Reference* inner = &object;
    for (const Reference*& container : containers) {
        container = containerOf(*inner);
        if (!container) break;
        inner = container;
    }
    return containers;
}

std::vector<Use> findUses(const std::vector<Node*>& nodes)
{
    std::vector<Use> uses;
    const auto lock = lockBindings(); // another thread may be ending a container
    for (u32 i = 0; i < nodes.size(); ++i)
        for (const KernelParameterSpec& spec : nodes[i]->kernel->specs) {
            const Reference* const object = nodes[i]->objects[spec.index];
            if (!object) continue;
            Use use{i, spec.index, spec.direction, object};
            if (const Image* image = as<Image>(object)) findPart(*image, use);
            const Reference* const container = containerOf(*use.object);
            if (container && nodes[i]->isReplicated(spec.index)) use = {i, spec.index, use.direction, container};
            use.containers = containersOf(*use.object);
            for (const Reference* around : {use.object, use.containers[0], use.containers[1]})
                if (as<Delay>(around)) use.delay = around;
            uses.push_back(use);
        }
    return uses;
}

UsersByObject findUsers(const std::vector<Use>& uses)
{
    UsersByObject users;
    for (const Use& use : uses) {
        const bool writes = use.direction != VX_INPUT;
        Users& own = users[use.object];
        own.own.push_back(&use);
        own.isWritten |= writes;
        for (const Reference* container : use.containers) {
            if (!container) continue;
            Users& around = users[container];
            around.inside.push_back(&use);
            around.isWrittenInside |= writes;
        }
    }
    return users;
}

/// Calls a function for each use in this direction, with each other one that shares memory with it.
void forEachMeeting(const std::vector<Use>& uses, const UsersByObject& users, u32 direction,
                    const std::function<void(const Use&, const Use&)>& function)
{
    for (const Use& use : uses) {
        if (use.direction != direction) continue;
        const Users& sharing = users.at(use.object);
        for (const Use* other : sharing.own)
            if (other != &use && use.planes & other->planes && overlap(use.region, other->region)) function(use, *other);
        for (const Use* other : sharing.inside) function(use, *other);
        for (const Reference* container : use.containers)
            if (container)
                for (const Use* other : users.at(container).own) function(use, *other);
    }
}

/// Whether the graph itself writes an object: directly, as a part of what holds it, or in another slot of its delay.
bool isComputed(const Use& use, const UsersByObject& users)
{
    if (users.at(use.object).isWritten) return true;
    return std::ranges::any_of(use.containers, [&](const Reference* container) {
        if (!container) return false;
        const Users& around = users.at(container);
        return around.isWritten || (container == use.delay && around.isWrittenInside);
    });
}

void noteComputedScalars(const std::vector<Node*>& nodes, const std::vector<Use>& uses, const UsersByObject& users)
{
    for (Node* node : nodes) node->computedScalars.clear();
    for (const Use& use : uses)
        if (use.direction == VX_INPUT && as<Scalar>(nodes[use.node]->objects[use.parameter]) && isComputed(use, users))
            nodes[use.node]->computedScalars.push_back(use.parameter);
}

void noteWrittenDelays(const std::vector<Node*>& nodes, const std::vector<Use>& uses)
{
    for (Node* node : nodes) node->writtenDelays.clear();
    for (const Use& use : uses)
        if (use.direction != VX_INPUT && use.delay) nodes[use.node]->writtenDelays.push_back(use.delay);
}

void noteSharedRows(const std::vector<Node*>& nodes, const std::vector<Use>& uses, const UsersByObject& users)
{
    for (Node* node : nodes) node->sharesRows = false;
    for (const Use& use : uses) {
        if (use.direction == VX_INPUT) continue;
        for (const Use* other : users.at(use.object).own) {
            const bool isOtherWriter = other->node != use.node && other->direction != VX_INPUT && use.planes & other->planes;
            if (isOtherWriter && shareRows(use.region, other->region) && !overlap(use.region, other->region))
                nodes[use.node]->sharesRows = true;
        }
    }
}

/// The numbers of all nodes, each before those in its list in `next`. Where there is a choice, the smallest comes first. Nodes
/// that wait for each other are missing, and so are those after them.
std::vector<u32> sorted(const std::vector<std::vector<u32>>& next)
{
    std::vector<u32> missing(next.size()), order;
    for (const auto& list : next)
        for (const u32 node : list) ++missing[node];
    std::priority_queue<u32, std::vector<u32>, std::greater<>> ready;
    for (u32 i = 0; i < next.size(); ++i)
        if (!missing[i]) ready.push(i);
    while (!ready.empty()) {
        order.push_back(ready.top());
        ready.pop();
        for (const u32 node : next[order.back()])
            if (!--missing[node]) ready.push(node);
    }
    return order;
}

/// Whether a node waits for itself, maybe through others.
bool isInLoop(u32 node, const std::vector<std::vector<u32>>& next)
{
    std::vector<bool> isReached(next.size());
    std::vector<u32> reached{node};
    while (!reached.empty()) {
        const u32 last = reached.back();
        reached.pop_back();
        for (const u32 after : next[last]) {
            if (isReached[after]) continue;
            isReached[after] = true;
            reached.push_back(after);
        }
    }
    return isReached[node];
}

} // namespace

std::vector<Node*> findDependencies(const std::vector<Node*>& nodes)
{
    const std::vector<Use> uses = findUses(nodes);
    const UsersByObject users = findUsers(uses);
    noteComputedScalars(nodes, uses, users);
    noteWrittenDelays(nodes, uses);
    noteSharedRows(nodes, uses, users);
    std::vector<std::vector<u32>> next(nodes.size()); // for each node those that wait for it
    forEachMeeting(uses, users, VX_OUTPUT, [&](const Use& writer, const Use& other) {
        if (other.direction == VX_OUTPUT) {
            for (const u32 node : {writer.node, other.node}) nodes[node]->blame(VX_ERROR_MULTIPLE_WRITERS);
            throw Exception(VX_ERROR_INVALID_GRAPH, "connection cannot have multiple source pins.");
        }
        next[writer.node].push_back(other.node);
    });
    const std::vector<u32> order = sorted(next);
    if (order.size() != nodes.size()) {
        for (u32 i = 0; i < nodes.size(); ++i)
            if (isInLoop(i, next)) nodes[i]->blame(VX_ERROR_INVALID_GRAPH);
        throw Exception(VX_ERROR_INVALID_GRAPH, "Graph::sortTopological(): loop(s) found");
    }

    // A node that updates an object never runs beside another one that reads or updates it: they keep this order.
    std::vector<u32> place(nodes.size());
    for (u32 i = 0; i < order.size(); ++i) place[order[i]] = i;
    forEachMeeting(uses, users, VX_BIDIRECTIONAL, [&](const Use& updater, const Use& other) {
        if (other.direction == VX_OUTPUT || other.node == updater.node) return;
        const bool isFirst = place[updater.node] < place[other.node];
        next[isFirst ? updater.node : other.node].push_back(isFirst ? other.node : updater.node);
    });

    std::vector<Node*> result;
    for (const u32 number : order) {
        std::vector<u32>& list = next[number];
        std::sort(list.begin(), list.end());
        list.erase(std::unique(list.begin(), list.end()), list.end());
        nodes[number]->next.clear();
        for (const u32 node : list) nodes[number]->next.push_back(nodes[node]);
        result.push_back(nodes[number]);
    }
    return result;
}

} // namespace tvk::openvx
