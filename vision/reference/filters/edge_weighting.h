// What zelEdgeWeightings16 does, for strides in elements.
#pragma once
#include "vision/core/rows.h"

ZEL_API void ipp_edge_weighting(s16* data, u32 width, u32 height, u32 stride, u32 offset, u32 maxGradient, u32 threshold,
                                u32 thresholdHH, u32 scale);
ZEL_API decltype(ipp_edge_weighting) edgeWeightings16CoreV;
