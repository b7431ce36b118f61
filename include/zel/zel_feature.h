#ifndef ZEL_FEATURE_H
#define ZEL_FEATURE_H

#include "zel/zel_types.h"

ZEL_API void zelCornerFast10InMaskScoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores,
                                          uint32_t nCornersMax, uint32_t* nCorners, const uint8_t* mask, uint32_t maskWidth,
                                          uint32_t maskHeight, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast10InMasku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     int32_t barrier, uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners,
                                     const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
ZEL_API void zelCornerFast10Scoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                    uint32_t* nCorners, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast10u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int32_t barrier,
                               uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners);
ZEL_API void zelCornerFast9InMaskScoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                         uint32_t* nCorners, const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
ZEL_API void zelCornerFast9InMaskScoreu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores,
                                            uint32_t nCornersMax, uint32_t* nCorners, const uint8_t* mask, uint32_t maskWidth,
                                            uint32_t maskHeight, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast9InMasku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    int32_t barrier, uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners,
                                    const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
ZEL_API void zelCornerFast9Scoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                   uint32_t* nCorners);
ZEL_API void zelCornerFast9Scoreu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                      int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                      uint32_t* nCorners, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast9u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int32_t barrier,
                              uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners);
ZEL_API void zelCornerHarrisAdaptiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint32_t border, float* corners, uint32_t nCornersMax, uint32_t* nCorners,
                                       int32_t threshold);
ZEL_API void zelCornerHarrisInMasku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint32_t border, uint32_t* corners, uint32_t nCornersMax, uint32_t* nCorners,
                                     int32_t threshold, const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
ZEL_API void zelCornerHarrisu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t border,
                               uint32_t* corners, uint32_t nCornersMax, uint32_t* nCorners, int32_t threshold);
ZEL_API int32_t zelDescriptor17x17u8To36s8(const uint8_t* patch, int8_t* descriptorChar, uint32_t* descriptorNormSq);
ZEL_API int32_t zelDescriptorSampledMeanAndVar36f32(const float* descriptors, int32_t first, int32_t last, const int32_t* vind,
                                                    float* means, float* vars, float* temp);
ZEL_API uint32_t zelLocalHarrisMaxu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint32_t posX, uint32_t posY, uint32_t* maxX, uint32_t* maxY, int32_t* maxScore);
ZEL_API int32_t zelNCCPatchOnCircle8x8u8(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth, uint16_t imageHeight,
                                         uint16_t searchCenterX, uint16_t searchCenterY, uint16_t searchRadius, uint16_t* bestX,
                                         uint16_t* bestY, int32_t* bestNCC, int32_t findSubPixel, float* subPixelX,
                                         float* subPixelY);
ZEL_API int32_t zelNCCPatchOnCircle8x8u8_v2(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth,
                                            uint16_t imageHeight, uint16_t searchCenterX, uint16_t searchCenterY,
                                            uint16_t searchRadius, int32_t filterLowVariance, uint16_t* bestX, uint16_t* bestY,
                                            int32_t* bestNCC, int32_t findSubPixel, float* subPixelX, float* subPixelY);
ZEL_API int32_t zelNCCPatchOnSquare8x8u8(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth, uint16_t imageHeight,
                                         uint16_t searchCenterX, uint16_t searchCenterY, int16_t searchWidth, uint16_t* bestX,
                                         uint16_t* bestY, int32_t* bestNCC, int32_t findSubPixel, float* subPixelX,
                                         float* subPixelY);
ZEL_API int32_t zelNCCPatchOnSquare8x8u8_v2(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth,
                                            uint16_t imageHeight, uint16_t searchCenterX, uint16_t searchCenterY,
                                            int16_t searchWidth, int32_t filterLowVariance, uint16_t* bestX, uint16_t* bestY,
                                            int32_t* bestNCC, int32_t findSubPixel, float* subPixelX, float* subPixelY);
ZEL_API int32_t zelCornerRefineSubPixu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint32_t windowWidth, uint32_t windowHeight, uint32_t maxIterations, float stopCriteria,
                                        const uint32_t* xyInitial, uint32_t nCorners, float* xyOut);
ZEL_API zelStatus zelGoodFeatureToTracku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          float minDistance, uint32_t border, float threshold, uint32_t* corners,
                                          uint32_t nCornersMax, uint32_t* nCorners);
ZEL_API int32_t zelNCCPatchesOnRectu8(const uint8_t* patches, uint32_t patchWidth, uint32_t patchHeight, const uint8_t* image,
                                      uint32_t imageWidth, uint32_t imageHeight, uint32_t imageStride, const uint32_t* xs,
                                      const uint32_t* ys, uint32_t searchWidth, uint32_t searchHeight,
                                      int32_t filterLowVariance, uint32_t* bestX, uint32_t* bestY, int32_t* bestNCC,
                                      int32_t findSubPixel, float* subPixelX, float* subPixelY, uint32_t numPatches);
ZEL_API int32_t zelGLBPu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t radius,
                          uint32_t neighbors, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelCornerHarrisScoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         float* harrisResp, uint32_t respStride, uint32_t* corners, uint32_t nCornersMax,
                                         uint32_t* nCorners, float threshold, float sensitivity, uint32_t aperture,
                                         uint32_t blockSize, uint32_t nmsEnabled, float nmsWindow, uint32_t normalizeResponse);
ZEL_API uint32_t zelBitCount32x1u8(const uint8_t* src);
ZEL_API void zelBitCount32x4u8(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint32_t* counts);
ZEL_API uint32_t zelBitCount64x1u8(const uint8_t* src);
ZEL_API void zelBitCount64x4u8(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint32_t* counts);
ZEL_API uint32_t zelBitCountu32(const uint32_t* src, uint32_t count);
ZEL_API uint32_t zelBitCountu8(const uint8_t* src, uint32_t length);
ZEL_API float zelBlockDotProductf32(const float* src1, uint32_t blockWidth, uint32_t blockHeight, uint32_t src1Stride,
                                    const float* src2, uint32_t src2Stride);
ZEL_API uint32_t zelBlockDotProductu8(const uint8_t* src1, uint32_t blockWidth, uint32_t blockHeight, uint32_t src1Stride,
                                      const uint8_t* src2, uint32_t src2Stride);
ZEL_API void zelDotProduct11x12u8(const uint8_t* patch_pixels, const uint8_t* image_pixels, uint16_t imgW, uint16_t imgH,
                                  int32_t nX, int32_t nY, uint32_t* dotProducts);
ZEL_API int32_t zelDotProduct128x1s8(const int8_t* a, const int8_t* b);
ZEL_API uint32_t zelDotProduct128x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API void zelDotProduct128x4s8(const int8_t* a, const int8_t* b0, const int8_t* b1, const int8_t* b2, const int8_t* b3,
                                  int32_t* dotProducts);
ZEL_API void zelDotProduct128x4u8(const uint8_t* a, const uint8_t* b0, const uint8_t* b1, const uint8_t* b2, const uint8_t* b3,
                                  uint32_t* dotProducts);
ZEL_API int32_t zelDotProduct36x1s8(const int8_t* a, const int8_t* b);
ZEL_API uint32_t zelDotProduct36x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API void zelDotProduct36x4s8(const int8_t* a, const int8_t* b0, const int8_t* b1, const int8_t* b2, const int8_t* b3,
                                 int32_t* dotProducts);
ZEL_API void zelDotProduct36x4u8(const uint8_t* a, const uint8_t* b0, const uint8_t* b1, const uint8_t* b2, const uint8_t* b3,
                                 uint32_t* dotProducts);
ZEL_API int32_t zelDotProduct64x1s8(const int8_t* a, const int8_t* b);
ZEL_API uint32_t zelDotProduct64x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API void zelDotProduct64x4s8(const int8_t* a, const int8_t* b0, const int8_t* b1, const int8_t* b2, const int8_t* b3,
                                 int32_t* dotProducts);
ZEL_API void zelDotProduct64x4u8(const uint8_t* a, const uint8_t* b0, const uint8_t* b1, const uint8_t* b2, const uint8_t* b3,
                                 uint32_t* dotProducts);
ZEL_API void zelDotProduct8x8u8(const uint8_t* patch_pixels, const uint8_t* image_pixels, uint16_t imgW, uint16_t imgH,
                                int32_t nX, int32_t nY, uint32_t nNum, uint32_t* dotProducts);
ZEL_API float zelDotProductf32(const float* a, const float* b, uint32_t n);
ZEL_API void zelDotProductNorm128x4s8(const int8_t* a, float invLengthA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                      const int8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm128x4u8(const uint8_t* a, float invLengthA, const uint8_t* b0, const uint8_t* b1,
                                      const uint8_t* b2, const uint8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm36x4s8(const int8_t* a, float invLengthA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                     const int8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm36x4u8(const uint8_t* a, float invLengthA, const uint8_t* b0, const uint8_t* b1,
                                     const uint8_t* b2, const uint8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm64x4s8(const int8_t* a, float invLengthA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                     const int8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm64x4u8(const uint8_t* a, float invLengthA, const uint8_t* b0, const uint8_t* b1,
                                     const uint8_t* b2, const uint8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API int32_t zelDotProducts8(const int8_t* a, const int8_t* b, uint32_t n);
ZEL_API uint32_t zelDotProductu8(const uint8_t* a, const uint8_t* b, uint32_t n);
ZEL_API uint32_t zelHammingDistance32x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API uint32_t zelHammingDistance32x1u8a4(const uint8_t* a, const uint8_t* b);
ZEL_API void zelHammingDistance32x4u8a4(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d,
                                        const uint8_t* e, uint32_t* distances);
ZEL_API uint32_t zelHammingDistance64x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API uint32_t zelHammingDistance64x1u8a4(const uint8_t* a, const uint8_t* b);
ZEL_API void zelHammingDistance64x4u8(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, const uint8_t* e,
                                      uint32_t* distances);
ZEL_API void zelHammingDistance64x4u8a4(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d,
                                        const uint8_t* e, uint32_t* distances);
ZEL_API uint32_t zelHammingDistanceu8(const uint8_t* a, const uint8_t* b, uint32_t length);
ZEL_API int32_t zelClusterEuclideanf32(const float* points, uint32_t numPoints, int32_t dim, int32_t pointStride,
                                       const int32_t* indices, int32_t numIndices, int32_t numClusters,
                                       const float* clusterCenters, int32_t clusterCenterStride, float* newClusterCenters,
                                       uint32_t* clusterMemberCounts, uint32_t* clusterBindings, float* sumOfClusterDistances);
ZEL_API int32_t zelClusterEuclideanNormed36f32(const float* points, uint32_t numPoints, int32_t pointStride,
                                               const int32_t* indices, int32_t numIndices, int32_t numClusters,
                                               const float* clusterCenters, int32_t clusterCenterStride,
                                               float* newClusterCenters, uint32_t* clusterMemberCounts,
                                               uint32_t* clusterBindings, float* sumOfClusterDistances);
ZEL_API int32_t zelClusterEuclideanNormedf32(const float* points, uint32_t numPoints, int32_t dim, int32_t pointStride,
                                             const int32_t* indices, int32_t numIndices, int32_t numClusters,
                                             const float* clusterCenters, int32_t clusterCenterStride, float* newClusterCenters,
                                             uint32_t* clusterMemberCounts, uint32_t* clusterBindings,
                                             float* sumOfClusterDistances);
ZEL_API int32_t zelClusterEuclideanu8(const uint8_t* points, uint32_t numPoints, int32_t dim, int32_t pointStride,
                                      int32_t numPointsClustered, int32_t numClusters, const float* clusterCenters,
                                      int32_t clusterCenterStride, float* newClusterCenters, uint32_t* clusterMemberCounts,
                                      uint32_t* clusterBindings, float* sumOfClusterDistances);
ZEL_API int32_t zelKDTreeCreate36s8f32(const int8_t* vectors, const float* invLengths, int32_t numVectors, void** handle);
ZEL_API int32_t zelKDTreeDestroy36s8f32(void* handle);
ZEL_API int32_t zelKDTreeQuery36s8f32(void* handle, const int8_t* query, float queryInvLen, int32_t maxNNs, float maxDistance,
                                      int32_t maxChecks, const uint8_t* mask, uint32_t* numNNsFound, uint32_t* NNInds,
                                      float* NNDists);
ZEL_API uint32_t zelKMeansTreeSearch36x10s8(const int8_t* nodeChildrenCenter, const uint32_t* nodeChildrenInvLenQ32,
                                            const uint32_t* nodeChildrenIndex, const uint8_t* nodeNumChildren,
                                            uint32_t numNodes, const int8_t* key);
ZEL_API void zelLinearSearch8x36s8(const uint32_t* dbLUT, uint32_t numDBLUT, const int8_t* descDB,
                                   const uint32_t* descDBInvLenQ38, const uint16_t* descDBTargetId, uint32_t numDescDB,
                                   const int8_t* srcDesc, const uint32_t* srcDescInvLenQ38, const uint32_t* srcDescIdx,
                                   uint32_t numSrcDesc, const uint16_t* targetsToIgnore, uint32_t numTargetsToIgnore,
                                   uint32_t maxDistanceQ31, uint32_t* correspondenceDBIdx, uint32_t* correspondencSrcDescIdx,
                                   uint32_t* correspondenceDistanceQ31, uint32_t maxNumCorrespondences,
                                   uint32_t* numCorrespondences);
ZEL_API int32_t zelLinearSearchPrepare8x36s8(const uint32_t* dbLUT, uint32_t numDBLUT, int8_t* descDB,
                                             uint32_t* descDBInvLenQ38, uint16_t* descDBTargetId, uint32_t* descDBOldIdx,
                                             uint32_t numDescDB);
ZEL_API void zelSort8Scoresf32(float* inScores, float* outScores);
ZEL_API void zelSumOfSquaredDiffs36x4s8(const int8_t* a, float invLenA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                        const int8_t* b3, const float* invLenB, float* distances);
ZEL_API void zelSumOfSquaredDiffs36xNs8(const int8_t* a, float invLenA, const int8_t* const* b, const float* invLenB,
                                        uint32_t numB, float* distances);
ZEL_API void zelSumOfSquaredDiffsf32(const float* a, float invLenA, uint32_t dim, const float* const* b, const float* invLenB,
                                     uint32_t numB, float* distances);
ZEL_API void zelSumOfSquaredDiffss8(const int8_t* a, float invLenA, uint32_t dim, const int8_t* const* b, const float* invLenB,
                                    uint32_t numB, float* distances);
ZEL_API void zelSumOfSquaredDiffsu8(const uint8_t* a, float invLenA, uint32_t dim, const uint8_t* const* b,
                                    const float* invLenB, uint32_t numB, float* distances);
ZEL_API int32_t zelVecNormalize36s8f32(const int8_t* src, uint32_t srcStride, const float* invLen, uint32_t numVecs,
                                       float reqNorm, float* dst, int32_t* stopBuild);

#endif
