/*
 * Finds the nearest of a set of 36-byte descriptors with a k-d tree. Building divides ranges of
 * `order` at the mean of the number that spreads most, until a range is down to one descriptor and
 * becomes a leaf. A query goes down to the leaf on its own side, keeps the branches it passed by
 * in a min-heap, and goes on with the closest of them until its checks are used up and its list is
 * full, or no branch remains. Init must come before buildIndex, and buildIndex before
 * getNeighbors. Queries write to the tree (query number, marks, heap), so two must not run on one
 * index at the same time.
 */
#include "vision/reference/features/kd_tree.h"
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/rdsp/objects.h"
#include "vision/reference/mathematics/math.h"
#include <algorithm>
#include <numeric>

using namespace zel;

// Queries count down from here. As unsigned numbers they differ from the index of every descriptor.
static constexpr s32 queryBeforeFirst = -1000;
// Serves as the farthest distance while a list of neighbours still has room.
static constexpr f32 beyondAllDistances = 123663;
// searchLevel knows a leaf by its negative lower child.
static constexpr s32 noChild = -1;

// ---- Heap ------------------------------------------------------------------------------------

void heaplocal_insert(heaplocal* heap, Neighbour entry)
{
    // Entry 0 stays empty, so the last usable index is capacity - 1; once that is taken, new
    // entries are silently dropped. buildIndex leaves room for one branch per descriptor, which is
    // enough because waiting subtrees share no leaf.
    if (heap->count + 1 >= heap->capacity) return;
    s32 at = ++heap->count;
    for (; at > 1 && heap->entries[at / 2].distance > entry.distance; at /= 2) heap->entries[at] = heap->entries[at / 2];
    heap->entries[at] = entry;
}

// Sinks the entry at `at` by swapping it with its smaller child until neither child is smaller.
// Both subtrees below it must already be heaps.
void heaplocal_heapify(heaplocal* heap, s32 at)
{
    for (s32 child; (child = 2 * at) <= heap->count; at = child) {
        if (child < heap->count && heap->entries[child + 1].distance < heap->entries[child].distance) ++child;
        if (!(heap->entries[child].distance < heap->entries[at].distance)) return;
        std::swap(heap->entries[child], heap->entries[at]);
    }
}

s32 heaplocal_popMin(heaplocal* heap, Neighbour* least)
{
    if (!heap->entries || heap->count < 1) return 0;
    *least = heap->entries[1];
    // The last entry fills the gap at the top and then sinks. A single entry is copied onto
    // itself, and the heap is empty.
    heap->entries[1] = heap->entries[heap->count--];
    heaplocal_heapify(heap, 1);
    return 1;
}

// ---- Building --------------------------------------------------------------------------------

/// Looks at the first 101 descriptors only. `samples` gets their scaled numbers, unless it is null.
void KDTrees36s8f32_compMeanVar(KDTrees36s8f32* tree, s32 first, s32 last, f32* means, f32* spreads, f32* samples)
{
    // Both ends are inclusive: of 0 to 499 it reads 0 to 100. `samples` therefore needs room for
    // up to 101 * 36 = 3636 numbers.
    last = std::min(first + 100, last);
    const auto forNumbers = [&](auto use) {
        for (s32 at = first; at <= last; ++at) {
            const Descriptor& d = tree->descriptors->items[tree->order[at]];
            for (std::size_t i = 0; i < Descriptor::size; ++i) use(i, d[i]);
        }
    };
    if (samples) forNumbers([&](std::size_t, f32 value) { *samples++ = value; });
    std::fill_n(means, Descriptor::size, 0.0f);
    std::fill_n(spreads, Descriptor::size, 0.0f);
    forNumbers([&](std::size_t i, f32 value) { means[i] += value; });
    for (std::size_t i = 0; i < Descriptor::size; ++i) means[i] *= 1 / f32(last - first + 1);
    // These stay sums, not divided by the number of descriptors, because selectDivision only
    // compares them with each other.
    forNumbers([&](std::size_t i, f32 value) { spreads[i] += (value - means[i]) * (value - means[i]); });
}

s32 KDTrees36s8f32_selectDivision(const f32* spreads)
{
    return s32(std::max_element(spreads, spreads + Descriptor::size) - spreads);
}

void KDTrees36s8f32_divideTree(KDTrees36s8f32* tree, s32* root, s32 first, s32 last)
{
    // Building draws no random numbers, but it has always left the shared generator in this state. randValue is exported, so an
    // application may expect the numbers that follow.
    randValue(100);
    // Starts as 1, 2, ..., count - 1, 0. This order decides which descriptors the means are taken
    // from, so another one could give another tree.
    std::iota(tree->order.get(), tree->order.get() + tree->count, 1);
    tree->order[tree->count - 1] = 0;
    struct Range {
        s32 first, last, *node;
    };
    const Scratch<Range> pending(std::size_t(tree->count)); // they don't overlap
    if (!pending) return;
    std::size_t count = 0;
    pending[count++] = {first, last, root};
    while (count > 0) {
        const Range range = pending[--count];
        *range.node = tree->nodes->count++;
        // Init sized this array and it never grows here, so the reference and the child pointers
        // in `pending` stay valid. Five descriptors make 5 leaves and 4 inner nodes, 9 of the 10
        // slots.
        TreeNode& node = tree->nodes->items[*range.node];
        if (range.first == range.last) {
            node = {s32(tree->order[range.first]), 0, noChild, noChild};
            continue;
        }
        KDTrees36s8f32_compMeanVar(tree, range.first, range.last, tree->means.get(), tree->spreads.get(), nullptr);
        node.number = KDTrees36s8f32_selectDivision(tree->spreads.get());
        node.split = tree->means[node.number];
        // Values below the split gather at the front, all others, equal ones included, at the
        // back. `upper` ends at the first of the back part.
        s32 upper = range.first;
        for (s32 end = range.last; upper <= end;)
            if (tree->descriptors->items[tree->order[upper]][node.number] < node.split) ++upper;
            else std::swap(tree->order[upper], tree->order[end--]);
        // If one side is empty, as with equal descriptors, the range is halved instead, or the
        // division would never end. Range 4 to 7 gives (4 + 7 + 1) / 2 = 6, so 4 to 5 and 6 to 7.
        if (upper == range.first || upper > range.last) upper = s32((s64(range.first) + range.last + 1) / 2);
        pending[count++] = {upper, range.last, &node.upper};
        pending[count++] = {range.first, upper - 1, &node.lower};
    }
}

// Keeps `nodes`, which buildIndex needs after calling this. The null `descriptors` tells
// getNeighbors that there is nothing to search.
void KDTrees36s8f32_clear(KDTrees36s8f32* tree)
{
    tree->order.reset();
    tree->branches.reset();
    tree->means.reset();
    tree->spreads.reset();
    tree->samples.reset();
    tree->descriptors = nullptr;
    tree->wanted = 0;
}

s32 KDTrees36s8f32_Init(KDTrees36s8f32* tree, s32 count)
try {
    std::construct_at(tree); // whatever the memory holds
    tree->query = queryBeforeFirst;
    tree->farthest = beyondAllDistances;
    tree->nodes = std::make_unique<TreeNodes>();
    tree->nodes->items = std::make_unique<TreeNode[]>(2 * std::size_t(count));
    return 0;
} catch (const std::bad_alloc&) {
    tree->nodes.reset();
    ZEL_LOG(ERROR, "NULL storage pointer\n");
    return -1;
}

// Returns -1 if memory runs out and -2 for an empty set. The tree keeps a pointer to
// `descriptors`, which must outlive its use, and the set must not be larger than the count given
// to Init.
s32 KDTrees36s8f32_buildIndex(KDTrees36s8f32* tree, const DescriptorSet* descriptors)
try {
    KDTrees36s8f32_clear(tree);
    const s32 count = descriptors->count;
    tree->query = queryBeforeFirst;
    tree->count = count;
    if (!count) return -2;
    tree->descriptors = descriptors;
    tree->branches = std::make_unique<heaplocal>();
    tree->branches->capacity = count + 1;
    tree->branches->entries = std::make_unique<Neighbour[]>(std::size_t(count) + 1);
    tree->order = std::make_unique<u32[]>(std::size_t(count));
    tree->means = std::make_unique<f32[]>(Descriptor::size);
    tree->spreads = std::make_unique<f32[]>(Descriptor::size);
    const MemoryWatch memory;
    KDTrees36s8f32_divideTree(tree, &tree->root, 0, count - 1);
    // divideTree returns nothing, so a refused allocation in it shows only here.
    if (memory.sawRefusal()) throw std::bad_alloc();
    tree->means.reset();
    tree->spreads.reset();
    return 0;
} catch (const std::bad_alloc&) {
    KDTrees36s8f32_clear(tree);
    return -1;
}

// ---- Searching -------------------------------------------------------------------------------

static bool isFull(const heaplocal* found) { return found->count + 1 == found->capacity; }

/// Puts a candidate at its place among those found, the nearest first. From a full list the farthest drops out.
static void insertInOrder(heaplocal* found, Neighbour candidate)
{
    const auto before = [](const Neighbour& a, const Neighbour& b) {
        return a.distance < b.distance || (a.distance == b.distance && a.index < b.index);
    };
    // With 0.1, 0.3 and 0.5 in a full list, 0.2 moves 0.3 to the last place, over 0.5, and takes
    // the middle.
    if (isFull(found) && !before(candidate, found->entries[found->count])) return;
    if (!isFull(found)) ++found->count;
    s32 at = found->count;
    for (; at > 0 && before(candidate, found->entries[at - 1]); --at) found->entries[at] = found->entries[at - 1];
    found->entries[at] = candidate;
}

/// Goes down from a node to the leaf on the query's side, and checks that. The other branches are kept for later.
void KDTrees36s8f32_searchLevel(KDTrees36s8f32* tree, heaplocal* found, const Descriptor* query, s32 start, s32* checks,
                                s32 mostChecks, f32 leastDistance)
{
    const f32 farthest = isFull(found) ? found->entries[found->count].distance : tree->farthest;
    if (farthest < leastDistance) return;
    const TreeNode* node = &tree->nodes->items[start];
    for (; node->lower >= 0; ++tree->visits) {
        // With 0.3 in the query and a split at 0.5, `beyond` is -0.2: the lower child is near, and
        // the upper one is kept with 0.04 added to its distance. A query equal to the split goes
        // to the upper side, as in divideTree.
        const f32 beyond = (*query)[node->number] - node->split, distance = beyond * beyond + leastDistance;
        const auto [near, far] = beyond < 0 ? std::pair(node->lower, node->upper) : std::pair(node->upper, node->lower);
        if (!isFull(found) || distance < farthest) heaplocal_insert(tree->branches.get(), {u32(far), distance});
        node = &tree->nodes->items[near];
    }
    const u32 index = u32(node->number);
    // The limit on checks counts only once the list is full, so even a limit of 0 yields as many
    // neighbours as wanted.
    if (tree->order[index] == u32(tree->query) || (isFull(found) && *checks >= mostChecks)) return;
    ++*checks;
    tree->order[index] = u32(tree->query);

    const Descriptor& descriptor = tree->descriptors->items[index];
    Neighbour candidate{index, 0};
    zelSumOfSquaredDiffs36xNs8V(descriptor.values, descriptor.inverseLength, &query->values, &query->inverseLength, 1,
                                &candidate.distance);
    insertInOrder(found, candidate);
}

void KDTrees36s8f32_getNeighbors(KDTrees36s8f32* tree, heaplocal* found, s32 wanted, const Descriptor* query, s32 mostChecks)
{
    tree->visits = 0;
    if (!tree->descriptors) return; // empty, cleared or never built
    tree->wanted = wanted;
    tree->branches->count = 0;
    // A new number makes all earlier marks stale without resetting `order`.
    --tree->query;
    s32 checks = 0;
    Neighbour branch{u32(tree->root), 0};
    do KDTrees36s8f32_searchLevel(tree, found, query, s32(branch.index), &checks, mostChecks, branch.distance);
    while (!(checks >= mostChecks && isFull(found)) && heaplocal_popMin(tree->branches.get(), &branch));
}

// ---- What callers see ------------------------------------------------------------------------

struct Index {
    // Points to the descriptors beside it, so an Index must stay at its address once built.
    KDTrees36s8f32 tree;
    DescriptorSet descriptors;
};

// The inverse lengths are copied, but the vectors are not: they must live as long as the handle is
// queried. On failure the handle is null.
extern "C" s32 zelKDTreeCreate36s8f32C(const s8* vectors, const f32* invLengths, s32 numVectors, void** handle)
try {
    *handle = nullptr;
    const s32 count = std::max(numVectors, 0);
    auto index = std::make_unique<Index>();
    index->descriptors = {count, std::make_unique<Descriptor[]>(std::size_t(count))};
    for (std::size_t i = 0; i < std::size_t(count); ++i)
        index->descriptors.items[i] = {vectors + Descriptor::size * i, invLengths[i]};
    if (KDTrees36s8f32_Init(&index->tree, count) == -1) return -1;
    // An empty set returns -2 and still gets a handle, whose queries find nothing.
    if (KDTrees36s8f32_buildIndex(&index->tree, &index->descriptors) == -1) return -1;
    *handle = index.release();
    return 0;
} catch (const std::bad_alloc&) {
    return 1;
}

extern "C" s32 zelKDTreeDestroy36s8f32C(void* handle)
{
    dsp::releaseTwin(handle);
    delete static_cast<Index*>(handle);
    return 0;
}

// The output arrays need room for the smaller of maxNNs and the descriptor count. Entries past
// *numNNsFound are left untouched.
extern "C" s32 zelKDTreeQuery36s8f32C(void* handle, const s8* query, f32 queryInvLen, s32 maxNNs, f32 maxDistance,
                                      s32 maxChecks, const u8*, u32* numNNsFound, u32* NNInds, f32* NNDists)
try {
    *numNNsFound = 0;
    Index* const index = static_cast<Index*>(handle);
    const s32 wanted = index ? std::min(maxNNs, index->tree.count) : 0;
    if (wanted < 1) return 0;
    const Descriptor descriptor{query, queryInvLen};
    // As the count is the index of the last neighbour, -1 means an empty list.
    heaplocal found{std::make_unique<Neighbour[]>(std::size_t(wanted)), wanted, -1};
    KDTrees36s8f32_getNeighbors(&index->tree, &found, wanted, &descriptor, maxChecks);
    // The list is sorted, so the first distance not below maxDistance ends the loop. The limit is
    // applied only here and doesn't shorten the search.
    for (s32 i = 0; i <= found.count && found.entries[i].distance < maxDistance; ++i) {
        NNInds[i] = found.entries[i].index;
        NNDists[i] = found.entries[i].distance;
        ++*numNNsFound;
    }
    return 0;
} catch (const std::bad_alloc&) {
    return -1;
}
