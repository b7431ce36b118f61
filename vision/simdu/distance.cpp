// Squared distances of descriptors, and the sorting of eight scores.
#include "vision/reference/features/distance.h"
#include "vision/simdu/dot.h"

using namespace zel;

DEFINE_SQUARED_DISTANCES(zelSumOfSquaredDiffsu8V, u8, simd::dot)
DEFINE_SQUARED_DISTANCES(zelSumOfSquaredDiffss8V, s8, simd::dot)
DEFINE_SQUARED_DISTANCES(zelSumOfSquaredDiffsf32V, f32, simd::dot)

/// Keeps its sign, so that the most similar descriptor stays the nearest one where all inverse lengths are too large. Only what
/// rounding makes negative loses it: for equal vectors with true inverse lengths that is less than a tenth of the limit.
static f32 distanceInOrder(s32 dot, f32 invLenA, f32 invLenB)
{
    constexpr f32 mostByRounding = 1e-5f;
    const f32 distance = signedSquaredDistance(f32(dot), invLenA, invLenB);
    return distance < -mostByRounding ? distance : std::abs(distance);
}

extern "C" void zelSumOfSquaredDiffs36xNs8V(const s8* a, f32 invLenA, const s8* const* b, const f32* invLenB, u32 numB,
                                            f32* distances)
{
    for (u32 i = 0; i < numB; ++i) distances[i] = distanceInOrder(simd::dot(a, b[i], 36), invLenA, invLenB[i]);
}

extern "C" void zelSumOfSquaredDiffs36x4s8V(const s8* a, f32 invLenA, const s8* b0, const s8* b1, const s8* b2, const s8* b3,
                                            const f32* invLenB, f32* distances)
{
    const s8* const b[] = {b0, b1, b2, b3};
    zelSumOfSquaredDiffs36xNs8V(a, invLenA, b, invLenB, 4, distances);
}

/// Leaves the input as it is.
extern "C" void zelSort8Scoresf32V(f32* inScores, f32* outScores)
{
    f32 copy[8];
    std::copy_n(inScores, 8, copy);
    zelSort8Scoresf32C(copy, outScores);
}
