// Squared distances of descriptors, and the sorting of eight scores.
#include "vision/reference/features/distance.h"
#include "zel/zel_feature.h"

using namespace zel;

DEFINE_SQUARED_DISTANCES(zelSumOfSquaredDiffsu8C, u8, dot)
DEFINE_SQUARED_DISTANCES(zelSumOfSquaredDiffss8C, s8, dot)
DEFINE_SQUARED_DISTANCES(zelSumOfSquaredDiffsf32C, f32, zelDotProductf32)
ZEL_NEON(zelSumOfSquaredDiffsu8C, zelSumOfSquaredDiffsu8V)
ZEL_NEON(zelSumOfSquaredDiffss8C, zelSumOfSquaredDiffss8V)
ZEL_NEON(zelSumOfSquaredDiffsf32C, zelSumOfSquaredDiffsf32V)

extern "C" void zelSumOfSquaredDiffs36x4s8C(const s8* a, f32 invLenA, const s8* b0, const s8* b1, const s8* b2, const s8* b3,
                                            const f32* invLenB, f32* distances)
{
    const s8* const b[] = {b0, b1, b2, b3};
    zelSumOfSquaredDiffss8C(a, invLenA, 36, b, invLenB, 4, distances);
}
ZEL_NEON(zelSumOfSquaredDiffs36x4s8C, zelSumOfSquaredDiffs36x4s8V)

/// Groups of four go through the entry point, which always takes the SIMD version.
extern "C" void zelSumOfSquaredDiffs36xNs8C(const s8* a, f32 invLenA, const s8* const* b, const f32* invLenB, u32 numB,
                                            f32* distances)
{
    u32 i = 0;
    for (; i + 4 <= numB; i += 4)
        zelSumOfSquaredDiffs36x4s8(a, invLenA, b[i], b[i + 1], b[i + 2], b[i + 3], invLenB + i, distances + i);
    for (; i < numB; ++i) distances[i] = squaredDistance(zelDotProduct36x1s8(a, b[i]), invLenA, invLenB[i]);
}
ZEL_NEON(zelSumOfSquaredDiffs36xNs8C, zelSumOfSquaredDiffs36xNs8V)

/// Leaves the two halves of the input sorted.
extern "C" void zelSort8Scoresf32C(f32* inScores, f32* outScores)
{
    const auto order = [](f32& a, f32& b) {
        const f32 low = a < b ? a : b, high = a > b ? a : b;
        a = low;
        b = high;
    };
    for (f32* half : {inScores, inScores + 4}) {
        order(half[0], half[2]);
        order(half[1], half[3]);
        order(half[0], half[1]);
        order(half[2], half[3]);
        order(half[1], half[2]);
    }
    std::merge(inScores + 4, inScores + 8, inScores, inScores + 4, outScores);
}
ZEL_NEON(zelSort8Scoresf32C, zelSort8Scoresf32V)
