// Distances between descriptors, their clusters, and the search for the nearest ones.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Distances -------------------------------------------------------------------------------

ZEL_API void zelSumOfSquaredDiffs36x4s8(const s8* a, f32 invLenA, const s8* b0, const s8* b1, const s8* b2, const s8* b3,
                                        const f32* invLenB, f32* distances)
{
    // This call names a row and no conditions, unlike the CALL_ROW entries below, so neither sizes
    // nor addresses are examined here. The s8 dot product of 36 elements in dot_products.cpp goes
    // the same way.
    return CALL_SIMD_OF_ROW(ZEL_API_SumOfSquaredDiffs36x4s8)(a, invLenA, b0, b1, b2, b3, invLenB, distances);
}

// Takes the vectors through a table of numB pointers, where the x4 entry above has four separate
// pointers. Entry i of invLenB belongs to the vector b[i].
ZEL_API void zelSumOfSquaredDiffs36xNs8(const s8* a, f32 invLenA, const s8* const* b, const f32* invLenB, u32 numB,
                                        f32* distances)
{
    // The threshold counts vectors, not bytes or elements. The test on b concerns the address of
    // the pointer table; the vectors that the table points to are not examined, so a DSP kernel
    // cannot count on their alignment from this condition.
    return CALL_ROW(ZEL_API_SumOfSquaredDiffs36xNs8, DSP_IF(numB > qcif && aligned<4>(a) && aligned<8>(b, invLenB, distances)))(
        a, invLenA, b, invLenB, numB, distances);
}

// The three generated entries differ in element type and in the alignment that the DSP condition
// asks of a. Neither dim nor numB takes part in the choice, so a short job and a long one with the
// same a meet the same condition.
#define DEFINE_SQUARED_DISTANCES_ENTRY(row, name, T, dspAlignment)                                                       \
    ZEL_API void name(const T* a, f32 invLenA, u32 dim, const T* const* b, const f32* invLenB, u32 numB, f32* distances) \
    {                                                                                                                    \
        return CALL_ROW(row, DSP_IF(aligned<dspAlignment>(a)))(a, invLenA, dim, b, invLenB, numB, distances);            \
    }
// The last argument is a number of bytes: f32 and u8 vectors must start at a multiple of 8, while
// 4 is enough for s8. An s8 vector at an address ending in hexadecimal 4 therefore meets the
// condition, and a u8 vector there does not.
DEFINE_SQUARED_DISTANCES_ENTRY(ZEL_API_SumOfSquaredDiffsf32, zelSumOfSquaredDiffsf32, f32, 8)
DEFINE_SQUARED_DISTANCES_ENTRY(ZEL_API_SumOfSquaredDiffss8, zelSumOfSquaredDiffss8, s8, 4)
DEFINE_SQUARED_DISTANCES_ENTRY(ZEL_API_SumOfSquaredDiffsu8, zelSumOfSquaredDiffsu8, u8, 8)

ZEL_API s32 zelVecNormalize36s8f32(const s8* src, u32 srcStride, const f32* invLen, u32 numVecs, f32 reqNorm, f32* dst,
                                   s32* stopBuild)
{
    // Either side of the copy can make the job big enough. The source counts bytes, padding
    // included; the result counts f32 elements, hence the division by 4. One vector yields 36
    // elements or 144 bytes, so the result reaches the limit at about a quarter of the vectors
    // that tightly packed input would need.
    return CALL_ROW(ZEL_API_VecNormalize36s8f32, DSP_IF(area(srcStride, numVecs) > qcif || area(36, numVecs) > qcif / 4),
                    GPU_IF(aligned<16>(src, dst)))(src, srcStride, invLen, numVecs, reqNorm, dst, stopBuild);
}

ZEL_API void zelSort8Scoresf32(f32* inScores, f32* outScores)
{
    // The condition is the constant false, so no argument can make this entry suit the DSP.
    return CALL_ROW(ZEL_API_Sort8Scoresf32, DSP_IF(false))(inScores, outScores);
}

// ---- Clusters --------------------------------------------------------------------------------

/// Whether the DSP should take so much data. A negative size counts as large.
static bool large(s32 count, s32 stride) { return u64(s64{count} * stride) > qcif; }

// Points or centers alone can make the job large. numPoints is u32 but large() takes s32, so a
// count above 2147483647 arrives negative and, with a positive stride, counts as large. The cast
// of numIndices has a similar effect: -1 becomes 2^64 - 1, which isShortSum sees as a huge count.
// It is numIndices, not numPoints, that bounds the strict condition, since the indices pick the
// points.
#define DEFINE_CLUSTERING_ENTRY(row, name)                                                                              \
    ZEL_API s32 name(const f32* points, u32 numPoints, s32 dim, s32 pointStride, const s32* indices, s32 numIndices,    \
                     s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride, f32* newClusterCenters,       \
                     u32* clusterMemberCounts, u32* clusterBindings, f32* sumOfClusterDistances)                        \
    {                                                                                                                   \
        return CALL_ROW(row, DSP_IF(large(numPoints, pointStride) || large(numClusters, clusterCenterStride)),          \
                        DSP_STRICTLY_IF(isShortSum(u64(numIndices))))(                                                  \
            points, numPoints, dim, pointStride, indices, numIndices, numClusters, clusterCenters, clusterCenterStride, \
            newClusterCenters, clusterMemberCounts, clusterBindings, sumOfClusterDistances);                            \
    }
DEFINE_CLUSTERING_ENTRY(ZEL_API_ClusterEuclideanf32, zelClusterEuclideanf32)
DEFINE_CLUSTERING_ENTRY(ZEL_API_ClusterEuclideanNormedf32, zelClusterEuclideanNormedf32)

ZEL_API s32 zelClusterEuclideanNormed36f32(const f32* points, u32 numPoints, s32 pointStride, const s32* indices,
                                           s32 numIndices, s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride,
                                           f32* newClusterCenters, u32* clusterMemberCounts, u32* clusterBindings,
                                           f32* sumOfClusterDistances)
{
    // Same conditions as in the macro above, written out because this signature has no dim. A
    // change to one should be weighed for the other.
    return CALL_ROW(
        ZEL_API_ClusterEuclideanNormed36f32, DSP_IF(large(numPoints, pointStride) || large(numClusters, clusterCenterStride)),
        DSP_STRICTLY_IF(isShortSum(u64(numIndices))))(points, numPoints, pointStride, indices, numIndices, numClusters,
                                                      clusterCenters, clusterCenterStride, newClusterCenters,
                                                      clusterMemberCounts, clusterBindings, sumOfClusterDistances);
}

ZEL_API s32 zelClusterEuclideanu8(const u8* points, u32 numPoints, s32 dim, s32 pointStride, s32 numPointsClustered,
                                  s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride, f32* newClusterCenters,
                                  u32* clusterMemberCounts, u32* clusterBindings, f32* sumOfClusterDistances)
{
    // There is no index list here, so numPointsClustered stands in for numIndices in the strict
    // condition and also replaces numPoints in the size test. With 1000000 points of which 500 are
    // clustered, the 500 decide. numPoints itself is just passed on.
    return CALL_ROW(ZEL_API_ClusterEuclideanu8,
                    DSP_IF(large(numPointsClustered, pointStride) || large(numClusters, clusterCenterStride)),
                    DSP_STRICTLY_IF(isShortSum(u64(numPointsClustered))))(
        points, numPoints, dim, pointStride, numPointsClustered, numClusters, clusterCenters, clusterCenterStride,
        newClusterCenters, clusterMemberCounts, clusterBindings, sumOfClusterDistances);
}

// ---- Search ----------------------------------------------------------------------------------

ZEL_API u32 zelKMeansTreeSearch36x10s8(const s8* nodeChildrenCenter, const u32* nodeChildrenInvLenQ32,
                                       const u32* nodeChildrenIndex, const u8* nodeNumChildren, u32 numNodes, const s8* key)
{
    // A node holds up to 10 children of 36 s8 values, 360 bytes, whatever nodeNumChildren says. So
    // 100 nodes count as 36000 bytes.
    return CALL_ROW(ZEL_API_KMeansTreeSearch36x10s8, DSP_IF(area(10 * 36, numNodes) > qcif))(
        nodeChildrenCenter, nodeChildrenInvLenQ32, nodeChildrenIndex, nodeNumChildren, numNodes, key);
}

// Comes before zelLinearSearch8x36s8: the descriptors, inverse lengths and target ids are writable
// here and const there. A caller that keeps data of its own for each descriptor needs
// descDBOldIdx, which the search does not take.
ZEL_API s32 zelLinearSearchPrepare8x36s8(const u32* dbLUT, u32 numDBLUT, s8* descDB, u32* descDBInvLenQ38, u16* descDBTargetId,
                                         u32* descDBOldIdx, u32 numDescDB)
{
    // The table counts as two u32 for each of numDBLUT, so 1000 of them are 2000 elements or 8000
    // bytes, and qcif / 4 expresses the limit in elements of four bytes. Descriptors are single
    // bytes and use qcif undivided.
    return CALL_ROW(ZEL_API_LinearSearchPrepare8x36s8, DSP_IF(area(2, numDBLUT) > qcif / 4 || area(36, numDescDB) > qcif))(
        dbLUT, numDBLUT, descDB, descDBInvLenQ38, descDBTargetId, descDBOldIdx, numDescDB);
}

ZEL_API void zelLinearSearch8x36s8(const u32* dbLUT, u32 numDBLUT, const s8* descDB, const u32* descDBInvLenQ38,
                                   const u16* descDBTargetId, u32 numDescDB, const s8* srcDesc, const u32* srcDescInvLenQ38,
                                   const u32* srcDescIdx, u32 numSrcDesc, const u16* targetsToIgnore, u32 numTargetsToIgnore,
                                   u32 maxDistanceQ31, u32* correspondenceDBIdx, u32* correspondencSrcDescIdx,
                                   u32* correspondenceDistanceQ31, u32 maxNumCorrespondences, u32* numCorrespondences)
{
    // The limits follow the element sizes: qcif for s8 descriptors, qcif / 2 for u16 targets, qcif
    // / 4 for u32 tables and results. One large array is enough, and the room for results counts
    // by its capacity, since the number found is not known yet.
    return CALL_ROW(ZEL_API_LinearSearch8x36s8,
                    DSP_IF(area(2, numDBLUT) > qcif / 4 || area(36, numDescDB) > qcif || area(36, numSrcDesc) > qcif ||
                           numTargetsToIgnore > qcif / 2 || maxNumCorrespondences > qcif / 4 || aligned<4>(descDB) ||
                           aligned<4>(srcDesc)))(dbLUT, numDBLUT, descDB, descDBInvLenQ38, descDBTargetId, numDescDB, srcDesc,
                                                 srcDescInvLenQ38, srcDescIdx, numSrcDesc, targetsToIgnore, numTargetsToIgnore,
                                                 maxDistanceQ31, correspondenceDBIdx, correspondencSrcDescIdx,
                                                 correspondenceDistanceQ31, maxNumCorrespondences, numCorrespondences);
}

// Starts the life of a tree: the handle comes back through the pointer, goes to the queries and
// ends with zelKDTreeDestroy36s8f32.
ZEL_API s32 zelKDTreeCreate36s8f32(const s8* vectors, const f32* invLengths, s32 numVectors, void** handle)
{
    return CALL_ROW(ZEL_API_KDTreeCreate36s8f32)(vectors, invLengths, numVectors, handle);
}

// The handle is passed by value, so the caller's variable keeps its old value afterwards and must
// not be used for another query.
ZEL_API s32 zelKDTreeDestroy36s8f32(void* handle) { return CALL_ROW(ZEL_API_KDTreeDestroy36s8f32)(handle); }

ZEL_API s32 zelKDTreeQuery36s8f32(void* handle, const s8* query, f32 queryInvLen, s32 maxNNs, f32 maxDistance, s32 maxChecks,
                                  const u8* mask, u32* numNNsFound, u32* NNInds, f32* NNDists)
{
    return CALL_ROW(ZEL_API_KDTreeQuery36s8f32)(handle, query, queryInvLen, maxNNs, maxDistance, maxChecks, mask, numNNsFound,
                                                NNInds, NNDists);
}
