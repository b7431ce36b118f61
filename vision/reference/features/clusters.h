// The step of clustering that others finish by themselves: binds vectors to their nearest centres, and adds them up there.
#pragma once
#include "vision/core/rows.h"

ZEL_API s32 izelClusterEuclideanf32HelperC(const f32* points, u32 numPoints, s32 dim, s32 pointStride, const s32* indices,
                                           s32 numIndices, s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride,
                                           f32* newClusterCenters, u32* clusterMemberCounts, u32* clusterBindings,
                                           f32* sumOfClusterDistances, u32 normed);
ZEL_API decltype(izelClusterEuclideanf32HelperC) izelClusterEuclideanf32HelperV;
