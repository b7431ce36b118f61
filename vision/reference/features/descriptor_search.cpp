// Searches for descriptors of 36 signed bytes: down a tree of means, and one after the other.
#include "vision/core/rows.h"
#include <algorithm>
#include <array>
#include <numeric>
#include <vector>

static constexpr std::size_t descriptorSize = 36;

/// Follows the child that is most like the key down to a leaf, and returns the leaf's number.
extern "C" u32 zelKMeansTreeSearch36x10s8C(const s8* nodeChildrenCenter, const u32* nodeChildrenInvLenQ32,
                                           const u32* nodeChildrenIndex, const u8* nodeNumChildren, u32 numNodes, const s8* key)
{
    constexpr std::size_t mostChildren = 10;
    constexpr u32 leafBit = 1u << 31;
    u32 node = 0;
    for (u32 depth = 0; depth < numNodes && node < numNodes; ++depth) { // a damaged tree may be endless
        const std::size_t first = mostChildren * node, end = first + std::min<std::size_t>(nodeNumChildren[node], mostChildren);
        std::size_t best = first;
        s64 most = std::numeric_limits<s64>::min();
        for (std::size_t child = first; child < end; ++child) {
            const s64 likeness =
                s64(nodeChildrenInvLenQ32[child]) * zelDotProduct36x1s8V(key, nodeChildrenCenter + descriptorSize * child);
            if (likeness > most) {
                most = likeness;
                best = child;
            }
        }
        node = nodeChildrenIndex[best];
        if (node & leafBit) return node & ~leafBit;
    }
    return 0;
}

/// Part of a database of descriptors.
struct Range {
    std::size_t first, count;
};
static Range rangeAt(const u32* table, std::size_t entry) { return {table[2 * entry], table[2 * entry + 1]}; }

struct Candidate {
    u32 index, distance;
    bool operator<(const Candidate& other) const { return distance < other.distance; }
};

/// For each source descriptor, the eight nearest ones in its range of the database.
extern "C" void zelLinearSearch8x36s8C(const u32* dbLUT, u32 numDBLUT, const s8* descDB, const u32* descDBInvLenQ38,
                                       const u16* descDBTargetId, u32 numDescDB, const s8* srcDesc, const u32* srcDescInvLenQ38,
                                       const u32* srcDescIdx, u32 numSrcDesc, const u16* targetsToIgnore,
                                       u32 numTargetsToIgnore, u32 maxDistanceQ31, u32* correspondenceDBIdx,
                                       u32* correspondencSrcDescIdx, u32* correspondenceDistanceQ31, u32 maxNumCorrespondences,
                                       u32* numCorrespondences)
{
    const u16* const ignoredEnd = targetsToIgnore + numTargetsToIgnore;
    constexpr std::size_t wanted = 8;
    constexpr s64 fullLikeness = s64(1) << 44; // two factors of 2^38, less 32 bits
    u32 count = 0;
    for (std::size_t i = 0; i < numSrcDesc && count < maxNumCorrespondences; ++i) {
        if (srcDescIdx[i] >= numDBLUT) continue;
        std::array<Candidate, wanted + 1> nearest; // with room for the one that drops out
        auto end = nearest.begin();
        const Range range = rangeAt(dbLUT, srcDescIdx[i]);
        for (std::size_t j = range.first; j < std::min<std::size_t>(range.first + range.count, numDescDB); ++j) {
            if (std::find(targetsToIgnore, ignoredEnd, descDBTargetId[j]) != ignoredEnd) continue;
            const s64 scale = s64(u64(descDBInvLenQ38[j]) * srcDescInvLenQ38[i] >> 32);
            const s64 likeness = scale * zelDotProduct36x1s8V(srcDesc + descriptorSize * i, descDB + descriptorSize * j);
            if (likeness < 1) continue;
            const Candidate candidate{u32(j), u32(std::max<s64>(fullLikeness - likeness, 0) >> 12)};
            if (candidate.distance > maxDistanceQ31) continue;
            const auto place = std::upper_bound(nearest.begin(), end, candidate);
            std::copy_backward(place, end, end + 1);
            *place = candidate;
            if (end != nearest.end() - 1) ++end;
        }
        for (auto found = nearest.begin(); found != end && count < maxNumCorrespondences; ++found, ++count) {
            correspondenceDBIdx[count] = found->index;
            correspondencSrcDescIdx[count] = u32(i);
            correspondenceDistanceQ31[count] = found->distance;
        }
    }
    *numCorrespondences = count;
}

/// Sorts each range by its targets.
extern "C" s32 zelLinearSearchPrepare8x36s8C(const u32* dbLUT, u32 numDBLUT, s8* descDB, u32* descDBInvLenQ38,
                                             u16* descDBTargetId, u32* descDBOldIdx, u32 numDescDB)
try {
    std::vector<u32> order;
    for (std::size_t i = 0; i < numDBLUT; ++i) {
        const auto [first, count] = rangeAt(dbLUT, i);
        if (first + count > numDescDB) return -1;
        order.resize(count);
        std::iota(order.begin(), order.end(), 0);
        std::stable_sort(order.begin(), order.end(),
                         [targets = descDBTargetId + first](u32 a, u32 b) { return targets[a] < targets[b]; });
        const auto reorder = [&]<class T>(T* items) {
            const std::vector<T> before(items, items + count);
            for (std::size_t k = 0; k < count; ++k) items[k] = before[order[k]];
        };
        reorder(reinterpret_cast<std::array<s8, descriptorSize>*>(descDB) + first);
        reorder(descDBInvLenQ38 + first);
        reorder(descDBOldIdx + first);
        reorder(descDBTargetId + first);
    }
    return 0;
} catch (const std::bad_alloc&) {
    return -1;
}
