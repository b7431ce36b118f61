/* Corners, searches for patches, and the comparison of vectors and descriptors. */
#ifndef ZEL_FEATURE_H
#define ZEL_FEATURE_H

#include "zel/zel_types.h"

/* ---- Corners ------------------------------------------------------------------------------ */

/* Corners are pairs of x and y, in the order of the image's rows. The caller provides room for nCornersMax of them; the search
   ends when it is full, so these are the first corners and not the strongest. nCorners receives their number.

   A mask has 8 pixels in each byte, the leftmost in the highest bit, and rows of whole bytes. A bit that is set excludes its
   pixels. The mask has the size of the image, or is 2, 4 or 8 times smaller or larger. It may also have a byte for each pixel:
   maskWidth is 8 times the width of the image then, and maskHeight its height. Only the highest bit of such a byte counts, so
   255 excludes the pixel and 1 doesn't. With any other mask there are no corners. */

/* FAST: at least 9 or 10 neighboring pixels, of the 16 on a circle around the corner, differ from it by more than the barrier
   in the same direction. No corner is closer to the image's edge than the border, which is at least 3. */
ZEL_API void zelCornerFast9u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int32_t barrier,
                              uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners);
ZEL_API void zelCornerFast9InMasku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    int32_t barrier, uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners,
                                    const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
ZEL_API void zelCornerFast10u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int32_t barrier,
                               uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners);
ZEL_API void zelCornerFast10InMasku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     int32_t barrier, uint32_t border, uint32_t* xy, uint32_t nCornersMax, uint32_t* nCorners,
                                     const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
/* With scores: the largest barrier at which a corner is still one. */
ZEL_API void zelCornerFast9Scoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                   uint32_t* nCorners);
ZEL_API void zelCornerFast9InMaskScoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                         uint32_t* nCorners, const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
/* If nmsEnabled is not 0, only corners with a higher score than their neighbors remain. tempBuf may be null, or has room for
   srcHeight + 1 + 3 * nCornersMax values. */
ZEL_API void zelCornerFast9Scoreu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                      int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                      uint32_t* nCorners, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast9InMaskScoreu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores,
                                            uint32_t nCornersMax, uint32_t* nCorners, const uint8_t* mask, uint32_t maskWidth,
                                            uint32_t maskHeight, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast10Scoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores, uint32_t nCornersMax,
                                    uint32_t* nCorners, uint32_t nmsEnabled, uint32_t* tempBuf);
ZEL_API void zelCornerFast10InMaskScoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          int32_t barrier, uint32_t border, uint32_t* xy, uint32_t* scores,
                                          uint32_t nCornersMax, uint32_t* nCorners, const uint8_t* mask, uint32_t maskWidth,
                                          uint32_t maskHeight, uint32_t nmsEnabled, uint32_t* tempBuf);

/* Harris's corners whose response exceeds the threshold and is the largest of the 5 x 5 pixels around, the first one of equals.
   The border is at least 5. Responses grow with the fourth power of the contrast: the sharp corner of a square that is 20 gray
   levels brighter than its ground has some 1000, with 100 levels some 700000. */
ZEL_API void zelCornerHarrisu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t border,
                               uint32_t* corners, uint32_t nCornersMax, uint32_t* nCorners, int32_t threshold);
ZEL_API void zelCornerHarrisInMasku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint32_t border, uint32_t* corners, uint32_t nCornersMax, uint32_t* nCorners,
                                     int32_t threshold, const uint8_t* mask, uint32_t maskWidth, uint32_t maskHeight);
/* Positions between pixels, in the order of the image's columns. Responses are relative to the contrast around from some 100
   levels on; below that they grow with its fourth power. The border has no effect. */
ZEL_API void zelCornerHarrisAdaptiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint32_t border, float* corners, uint32_t nCornersMax, uint32_t* nCorners,
                                       int32_t threshold);
/* Also writes the response of each pixel, to an image of the source's size. aperture is the size of the derivative's kernel: 3,
   5 or 7. Returns ZELVI_ERROR_BAD_PARAMETER for another one. A larger one gives far larger responses. If normalizeResponse is
   not 0, they are brought to 0 to 255 before they are compared with the threshold. sensitivity is Harris's k, usually 0.04 to
   0.06. Responses are averaged over blockSize x blockSize pixels. If nmsEnabled is not 0, only the largest response in a square
   of nmsWindow pixels remains, and those that equal it; else each pixel above the threshold is a corner. */
ZEL_API zelStatus zelCornerHarrisScoreu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         float* harrisResp, uint32_t respStride, uint32_t* corners, uint32_t nCornersMax,
                                         uint32_t* nCorners, float threshold, float sensitivity, uint32_t aperture,
                                         uint32_t blockSize, uint32_t nmsEnabled, float nmsWindow, uint32_t normalizeResponse);
/* The highest response among the 5 x 5 pixels around a position. Returns 1, or 0 when there is none or the position is closer
   than 5 pixels to the image's edge. */
ZEL_API uint32_t zelLocalHarrisMaxu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint32_t posX, uint32_t posY, uint32_t* maxX, uint32_t* maxY, int32_t* maxScore);

/* Corners that are good to track, at least minDistance pixels apart: of two that are closer the first one stays, not the
   stronger. The border is at least 5. The threshold applies to the mean squared slope in the direction where it is least, in
   gray levels a pixel: the sharp corner of a square that is 100 levels brighter than its ground has some 700. */
ZEL_API zelStatus zelGoodFeatureToTracku8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          float minDistance, uint32_t border, float threshold, uint32_t* corners,
                                          uint32_t nCornersMax, uint32_t* nCorners);

/* Moves corners to where they are between the pixels. The window reaches windowWidth and windowHeight pixels to each side. It
   ends after maxIterations, or when the corner is within stopCriteria pixels of where it began. A corner that leaves the window
   stays where it was. Returns 0, or ZELVI_ERROR_NO_MEMORY with all corners where they were. */
ZEL_API int32_t zelCornerRefineSubPixu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint32_t windowWidth, uint32_t windowHeight, uint32_t maxIterations, float stopCriteria,
                                        const uint32_t* xyInitial, uint32_t nCorners, float* xyOut);

/* ---- Patches ------------------------------------------------------------------------------ */

/* Finds the place where a patch of 8 x 8 pixels fits best, by normalized cross-correlation. The rows of the image have no gaps.
   The place is that of the patch's pixel (4, 4). The circle's radius is at most 5, the square's width at most 11. bestNCC is at
   most 128, for a patch that fits exactly. If findSubPixel is not 0, subPixelX and subPixelY receive what to add to the place,
   between -1 and 1.

   Returns 0, 1 or -1 for a search area that is too large, 2 when the patch could leave the image there, 3 when nothing fits,
   and also -1 without working memory. */
ZEL_API int32_t zelNCCPatchOnCircle8x8u8(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth, uint16_t imageHeight,
                                         uint16_t searchCenterX, uint16_t searchCenterY, uint16_t searchRadius, uint16_t* bestX,
                                         uint16_t* bestY, int32_t* bestNCC, int32_t findSubPixel, float* subPixelX,
                                         float* subPixelY);
ZEL_API int32_t zelNCCPatchOnSquare8x8u8(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth, uint16_t imageHeight,
                                         uint16_t searchCenterX, uint16_t searchCenterY, int16_t searchWidth, uint16_t* bestX,
                                         uint16_t* bestY, int32_t* bestNCC, int32_t findSubPixel, float* subPixelX,
                                         float* subPixelY);
/* These refuse patches with little contrast: they return 4 if 64 times the patch's variance is below filterLowVariance, and 5
   if that of the best place is. bestNCC is -127 then. With 0 they don't. */
ZEL_API int32_t zelNCCPatchOnCircle8x8u8_v2(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth,
                                            uint16_t imageHeight, uint16_t searchCenterX, uint16_t searchCenterY,
                                            uint16_t searchRadius, int32_t filterLowVariance, uint16_t* bestX, uint16_t* bestY,
                                            int32_t* bestNCC, int32_t findSubPixel, float* subPixelX, float* subPixelY);
ZEL_API int32_t zelNCCPatchOnSquare8x8u8_v2(const uint8_t* patch, const uint8_t* image, uint16_t imageWidth,
                                            uint16_t imageHeight, uint16_t searchCenterX, uint16_t searchCenterY,
                                            int16_t searchWidth, int32_t filterLowVariance, uint16_t* bestX, uint16_t* bestY,
                                            int32_t* bestNCC, int32_t findSubPixel, float* subPixelX, float* subPixelY);
/* Many patches, stored one after the other, each searched for around its own place in a rectangle. searchWidth and searchHeight
   are whole sides: 9 reaches 4 pixels to each. Places are those of the patch's pixel (patchWidth / 2, patchHeight / 2).
   filterLowVariance is for the variance times the number of the patch's pixels, of which there are at most 66051. Returns 0, 1
   when one fits nowhere, 3 for a place too near to the edge or a patch with little contrast, 5 without working memory. Of
   several failures it is the first; such patches have a bestNCC of 0 or -127, and the others are found all the same. */
ZEL_API int32_t zelNCCPatchesOnRectu8(const uint8_t* patches, uint32_t patchWidth, uint32_t patchHeight, const uint8_t* image,
                                      uint32_t imageWidth, uint32_t imageHeight, uint32_t imageStride, const uint32_t* xs,
                                      const uint32_t* ys, uint32_t searchWidth, uint32_t searchHeight,
                                      int32_t filterLowVariance, uint32_t* bestX, uint32_t* bestY, int32_t* bestNCC,
                                      int32_t findSubPixel, float* subPixelX, float* subPixelY, uint32_t numPatches);

/* The sum of products of a patch of 8 x 8 pixels and the image, at nNum places in a row, or in 11 rows of 12 places. (nX, nY)
   is where the patch's pixel (4, 4) lies first. Rows of the image have no gaps. */
ZEL_API void zelDotProduct8x8u8(const uint8_t* patch_pixels, const uint8_t* image_pixels, uint16_t imgW, uint16_t imgH,
                                int32_t nX, int32_t nY, uint32_t nNum, uint32_t* dotProducts);
ZEL_API void zelDotProduct11x12u8(const uint8_t* patch_pixels, const uint8_t* image_pixels, uint16_t imgW, uint16_t imgH,
                                  int32_t nX, int32_t nY, uint32_t* dotProducts);
/* The same for two blocks of any size. The sum for bytes wraps at 32 bits, which takes more than 66051 pixels. */
ZEL_API uint32_t zelBlockDotProductu8(const uint8_t* src1, uint32_t blockWidth, uint32_t blockHeight, uint32_t src1Stride,
                                      const uint8_t* src2, uint32_t src2Stride);
ZEL_API float zelBlockDotProductf32(const float* src1, uint32_t blockWidth, uint32_t blockHeight, uint32_t src1Stride,
                                    const float* src2, uint32_t src2Stride);

/* Local binary patterns: a bit for each of 1 to 8 neighbors on a circle, set when it is at least as bright as the pixel. The
   lowest bit is for the neighbor below, and the others follow clockwise. The result is smaller than the image by the radius on
   each side. Returns 0, or ZELVI_ERROR_BAD_PARAMETER for another number of neighbors. */
ZEL_API int32_t zelGLBPu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t radius,
                          uint32_t neighbors, uint8_t* dst, uint32_t dstStride);

/* ---- Vectors ------------------------------------------------------------------------------ */

/* Products of two vectors with n elements, or with as many as the name says. x4 stands for one vector against four others.
   Whole numbers wrap at 32 bits, which takes more than 66051 elements. */
ZEL_API uint32_t zelDotProductu8(const uint8_t* a, const uint8_t* b, uint32_t n);
ZEL_API int32_t zelDotProducts8(const int8_t* a, const int8_t* b, uint32_t n);
ZEL_API float zelDotProductf32(const float* a, const float* b, uint32_t n);
ZEL_API int32_t zelDotProduct36x1s8(const int8_t* a, const int8_t* b);
ZEL_API uint32_t zelDotProduct36x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API int32_t zelDotProduct64x1s8(const int8_t* a, const int8_t* b);
ZEL_API uint32_t zelDotProduct64x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API int32_t zelDotProduct128x1s8(const int8_t* a, const int8_t* b);
ZEL_API uint32_t zelDotProduct128x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API void zelDotProduct36x4s8(const int8_t* a, const int8_t* b0, const int8_t* b1, const int8_t* b2, const int8_t* b3,
                                 int32_t* dotProducts);
ZEL_API void zelDotProduct36x4u8(const uint8_t* a, const uint8_t* b0, const uint8_t* b1, const uint8_t* b2, const uint8_t* b3,
                                 uint32_t* dotProducts);
ZEL_API void zelDotProduct64x4s8(const int8_t* a, const int8_t* b0, const int8_t* b1, const int8_t* b2, const int8_t* b3,
                                 int32_t* dotProducts);
ZEL_API void zelDotProduct64x4u8(const uint8_t* a, const uint8_t* b0, const uint8_t* b1, const uint8_t* b2, const uint8_t* b3,
                                 uint32_t* dotProducts);
ZEL_API void zelDotProduct128x4s8(const int8_t* a, const int8_t* b0, const int8_t* b1, const int8_t* b2, const int8_t* b3,
                                  int32_t* dotProducts);
ZEL_API void zelDotProduct128x4u8(const uint8_t* a, const uint8_t* b0, const uint8_t* b1, const uint8_t* b2, const uint8_t* b3,
                                  uint32_t* dotProducts);
/* Times the inverse lengths of both vectors. */
ZEL_API void zelDotProductNorm36x4s8(const int8_t* a, float invLengthA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                     const int8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm36x4u8(const uint8_t* a, float invLengthA, const uint8_t* b0, const uint8_t* b1,
                                     const uint8_t* b2, const uint8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm64x4s8(const int8_t* a, float invLengthA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                     const int8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm64x4u8(const uint8_t* a, float invLengthA, const uint8_t* b0, const uint8_t* b1,
                                     const uint8_t* b2, const uint8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm128x4s8(const int8_t* a, float invLengthA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                      const int8_t* b3, const float* invLengthsB, float* dotProducts);
ZEL_API void zelDotProductNorm128x4u8(const uint8_t* a, float invLengthA, const uint8_t* b0, const uint8_t* b1,
                                      const uint8_t* b2, const uint8_t* b3, const float* invLengthsB, float* dotProducts);

/* The squared distance of a vector from each of numB others, all scaled to length 1: from 0 for the same direction to 4 for the
   opposite one. The caller gives 1 / length of each vector. Where these numbers are too large, distances of similar vectors
   fall below 0. On Arm those of 36 elements keep that sign, so their order remains about right. All others lose it, and are
   useless then. b is an array of pointers. */
ZEL_API void zelSumOfSquaredDiffsu8(const uint8_t* a, float invLenA, uint32_t dim, const uint8_t* const* b,
                                    const float* invLenB, uint32_t numB, float* distances);
ZEL_API void zelSumOfSquaredDiffss8(const int8_t* a, float invLenA, uint32_t dim, const int8_t* const* b, const float* invLenB,
                                    uint32_t numB, float* distances);
ZEL_API void zelSumOfSquaredDiffsf32(const float* a, float invLenA, uint32_t dim, const float* const* b, const float* invLenB,
                                     uint32_t numB, float* distances);
ZEL_API void zelSumOfSquaredDiffs36x4s8(const int8_t* a, float invLenA, const int8_t* b0, const int8_t* b1, const int8_t* b2,
                                        const int8_t* b3, const float* invLenB, float* distances);
ZEL_API void zelSumOfSquaredDiffs36xNs8(const int8_t* a, float invLenA, const int8_t* const* b, const float* invLenB,
                                        uint32_t numB, float* distances);

/* The number of bits that are set, and of those that differ. Numbers in names are bytes. a4 stands for addresses that are
   multiples of 4; the results are the same. */
ZEL_API uint32_t zelBitCountu8(const uint8_t* src, uint32_t length);
ZEL_API uint32_t zelBitCountu32(const uint32_t* src, uint32_t count);
ZEL_API uint32_t zelBitCount32x1u8(const uint8_t* src);
ZEL_API uint32_t zelBitCount64x1u8(const uint8_t* src);
ZEL_API void zelBitCount32x4u8(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint32_t* counts);
ZEL_API void zelBitCount64x4u8(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, uint32_t* counts);
ZEL_API uint32_t zelHammingDistanceu8(const uint8_t* a, const uint8_t* b, uint32_t length);
ZEL_API uint32_t zelHammingDistance32x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API uint32_t zelHammingDistance32x1u8a4(const uint8_t* a, const uint8_t* b);
ZEL_API uint32_t zelHammingDistance64x1u8(const uint8_t* a, const uint8_t* b);
ZEL_API uint32_t zelHammingDistance64x1u8a4(const uint8_t* a, const uint8_t* b);
ZEL_API void zelHammingDistance32x4u8a4(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d,
                                        const uint8_t* e, uint32_t* distances);
ZEL_API void zelHammingDistance64x4u8(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d, const uint8_t* e,
                                      uint32_t* distances);
ZEL_API void zelHammingDistance64x4u8a4(const uint8_t* a, const uint8_t* b, const uint8_t* c, const uint8_t* d,
                                        const uint8_t* e, uint32_t* distances);

/* Sorts 8 values, the smallest first. The input changes as well. */
ZEL_API void zelSort8Scoresf32(float* inScores, float* outScores);

/* ---- Descriptors -------------------------------------------------------------------------- */

/* Descriptors have 36 elements, one after the other. All searches compare them at length 1, so they need the true inverse
   length of each one, 1 / sqrt(descriptorNormSq). With 1 for all they find hardly any right neighbor, except for the tree on
   Arm. */

/* Describes a patch of 17 x 17 pixels, with the squared length of the result. Returns 0, or -1 for a patch without contrast:
   then nothing is written. Leave such a patch out: with an infinite inverse length it spoils trees and clusters. */
ZEL_API int32_t zelDescriptor17x17u8To36s8(const uint8_t* patch, int8_t* descriptorChar, uint32_t* descriptorNormSq);
/* The mean of each element, and the sum of squared deviations from it. Takes at most 101 descriptors: those that vind[first] to
   vind[last] name. temp may be null. Returns 0. */
ZEL_API int32_t zelDescriptorSampledMeanAndVar36f32(const float* descriptors, int32_t first, int32_t last, const int32_t* vind,
                                                    float* means, float* vars, float* temp);
/* Scales each vector by its factor in invLen, times reqNorm. Another thread can end the work by setting stopBuild. Returns
   0. srcStride has to be given: 0 does not stand for vectors without gaps. */
ZEL_API int32_t zelVecNormalize36s8f32(const int8_t* src, uint32_t srcStride, const float* invLen, uint32_t numVecs,
                                       float reqNorm, float* dst, int32_t* stopBuild);

/* A tree for the search for similar descriptors. It keeps using the vectors, so these must outlive it. Free it with
   zelKDTreeDestroy36s8f32. Creation returns 0, or another value when there is no memory. */
ZEL_API int32_t zelKDTreeCreate36s8f32(const int8_t* vectors, const float* invLengths, int32_t numVectors, void** handle);
ZEL_API int32_t zelKDTreeDestroy36s8f32(void* handle);
/* The nearest descriptors, at most maxNNs and the nearest first, whose squared distance at length 1 is below maxDistance.
   maxChecks limits how many are compared: the fewer, the more often a nearer one is missed. 100 of 1000 find a similar one. The
   mask has no effect. One query at a time. Returns 0. */
ZEL_API int32_t zelKDTreeQuery36s8f32(void* handle, const int8_t* query, float queryInvLen, int32_t maxNNs, float maxDistance,
                                      int32_t maxChecks, const uint8_t* mask, uint32_t* numNNsFound, uint32_t* NNInds,
                                      float* NNDists);

/* Goes down a tree in which each node has up to 10 children, to the most similar one, and returns the value of the leaf. Node n
   has the places from 10 * n on in the arrays of children. An index with its highest bit set is a leaf. Q32 is a number times 2
   to the power of 32. */
ZEL_API uint32_t zelKMeansTreeSearch36x10s8(const int8_t* nodeChildrenCenter, const uint32_t* nodeChildrenInvLenQ32,
                                            const uint32_t* nodeChildrenIndex, const uint8_t* nodeNumChildren,
                                            uint32_t numNodes, const int8_t* key);

/* Finds up to 8 similar descriptors for each source descriptor in its part of a database. dbLUT has numDBLUT pairs: the first
   descriptor of a part, and their number; srcDescIdx chooses the part. Distances are squared. Q38 and Q31 are numbers times 2
   to the power of 38 and 31. */
ZEL_API void zelLinearSearch8x36s8(const uint32_t* dbLUT, uint32_t numDBLUT, const int8_t* descDB,
                                   const uint32_t* descDBInvLenQ38, const uint16_t* descDBTargetId, uint32_t numDescDB,
                                   const int8_t* srcDesc, const uint32_t* srcDescInvLenQ38, const uint32_t* srcDescIdx,
                                   uint32_t numSrcDesc, const uint16_t* targetsToIgnore, uint32_t numTargetsToIgnore,
                                   uint32_t maxDistanceQ31, uint32_t* correspondenceDBIdx, uint32_t* correspondencSrcDescIdx,
                                   uint32_t* correspondenceDistanceQ31, uint32_t maxNumCorrespondences,
                                   uint32_t* numCorrespondences);
/* Sorts each part by target. The other arrays are sorted along. Returns 0, or -1 for a part that exceeds the database. */
ZEL_API int32_t zelLinearSearchPrepare8x36s8(const uint32_t* dbLUT, uint32_t numDBLUT, int8_t* descDB,
                                             uint32_t* descDBInvLenQ38, uint16_t* descDBTargetId, uint32_t* descDBOldIdx,
                                             uint32_t numDescDB);

/* One step of k-means: binds points to their nearest center and computes new centers, the numbers of their points and the sums
   of distances. A center without points becomes 0. The strides of points and centers are in bytes and never 0. f32 points are
   those that the indices name. Normed: points and centers have length 1. numPoints has no effect. Returns 0. */
ZEL_API int32_t zelClusterEuclideanu8(const uint8_t* points, uint32_t numPoints, int32_t dim, int32_t pointStride,
                                      int32_t numPointsClustered, int32_t numClusters, const float* clusterCenters,
                                      int32_t clusterCenterStride, float* newClusterCenters, uint32_t* clusterMemberCounts,
                                      uint32_t* clusterBindings, float* sumOfClusterDistances);
ZEL_API int32_t zelClusterEuclideanf32(const float* points, uint32_t numPoints, int32_t dim, int32_t pointStride,
                                       const int32_t* indices, int32_t numIndices, int32_t numClusters,
                                       const float* clusterCenters, int32_t clusterCenterStride, float* newClusterCenters,
                                       uint32_t* clusterMemberCounts, uint32_t* clusterBindings, float* sumOfClusterDistances);
ZEL_API int32_t zelClusterEuclideanNormedf32(const float* points, uint32_t numPoints, int32_t dim, int32_t pointStride,
                                             const int32_t* indices, int32_t numIndices, int32_t numClusters,
                                             const float* clusterCenters, int32_t clusterCenterStride, float* newClusterCenters,
                                             uint32_t* clusterMemberCounts, uint32_t* clusterBindings,
                                             float* sumOfClusterDistances);
ZEL_API int32_t zelClusterEuclideanNormed36f32(const float* points, uint32_t numPoints, int32_t pointStride,
                                               const int32_t* indices, int32_t numIndices, int32_t numClusters,
                                               const float* clusterCenters, int32_t clusterCenterStride,
                                               float* newClusterCenters, uint32_t* clusterMemberCounts,
                                               uint32_t* clusterBindings, float* sumOfClusterDistances);

#endif
