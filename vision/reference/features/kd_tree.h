// A tree over descriptors of 36 signed bytes that finds those nearest to another one. All count as if their length was 1.
#pragma once
#include "vision/core/rows.h"
#include <memory>

namespace zel {

struct Descriptor {
    static constexpr std::size_t size = 36;
    f32 operator[](std::size_t i) const { return inverseLength * f32(values[i]); }
    const s8* values;
    f32 inverseLength;
};
struct DescriptorSet {
    s32 count;
    std::unique_ptr<Descriptor[]> items;
};

/// Separates its descriptors by one of their numbers. A leaf holds the index of one descriptor instead, and has no children.
struct TreeNode {
    s32 number;
    f32 split;
    s32 lower, upper;
};
struct TreeNodes {
    s32 count;
    std::unique_ptr<TreeNode[]> items;
};

struct Neighbour {
    u32 index;
    f32 distance;
};

} // namespace zel

/// The smallest distance is at entry 1; entry 0 is never used. The neighbours found use the same record, but in order and from
/// entry 0 on, and their count is the index of the last.
struct heaplocal {
    std::unique_ptr<zel::Neighbour[]> entries;
    s32 capacity, count;
};

struct KDTrees36s8f32 {
    std::unique_ptr<u32[]> order; // of the descriptors while the tree is built, later the query that saw each of them last
    s32 query, count;
    std::unique_ptr<f32[]> means, spreads, samples;
    s32 root;
    std::unique_ptr<heaplocal> branches;
    std::unique_ptr<zel::TreeNodes> nodes;
    const zel::DescriptorSet* descriptors;
    s32 wanted;
    u64 visits;
    f32 farthest;
};

ZEL_API void heaplocal_insert(heaplocal* heap, zel::Neighbour entry);
ZEL_API void heaplocal_heapify(heaplocal* heap, s32 at);
ZEL_API s32 heaplocal_popMin(heaplocal* heap, zel::Neighbour* least);

ZEL_API s32 KDTrees36s8f32_Init(KDTrees36s8f32* tree, s32 count);
ZEL_API void KDTrees36s8f32_clear(KDTrees36s8f32* tree);
ZEL_API s32 KDTrees36s8f32_buildIndex(KDTrees36s8f32* tree, const zel::DescriptorSet* descriptors);
ZEL_API void KDTrees36s8f32_divideTree(KDTrees36s8f32* tree, s32* root, s32 first, s32 last);
ZEL_API void KDTrees36s8f32_compMeanVar(KDTrees36s8f32* tree, s32 first, s32 last, f32* means, f32* spreads, f32* samples);
ZEL_API s32 KDTrees36s8f32_selectDivision(const f32* spreads);
ZEL_API void KDTrees36s8f32_getNeighbors(KDTrees36s8f32* tree, heaplocal* found, s32 wanted, const zel::Descriptor* query,
                                         s32 mostChecks);
ZEL_API void KDTrees36s8f32_searchLevel(KDTrees36s8f32* tree, heaplocal* found, const zel::Descriptor* query, s32 start,
                                        s32* checks, s32 mostChecks, f32 leastDistance);
