/* Images in other sizes, pyramids, warps, and the search for motion. */
#ifndef ZEL_SCALE_H
#define ZEL_SCALE_H

#include "zel/zel_types.h"

/* ---- Smaller ------------------------------------------------------------------------------ */

/* Half the size, after smoothing. Odd sizes are rounded up; the first function refuses them. The second one leaves the result
   alone when the image has a single row, or less than three columns and more than two rows. */
ZEL_API void zelScaleDownBy2Gaussian5x5u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelScaleDownBy2Gaussian5x5u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelScaleDownBy2Gaussian3x3u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               uint8_t* dst, uint32_t dstStride);

/* Means of blocks of 2 x 2 and 4 x 4 pixels, without their fractions. Sizes are multiples of 2 and 4. They return 0, or 1 for
   other sizes; as long as no operating mode is chosen, these lose their last pixels instead. */
ZEL_API int32_t zelScaleDownBy2u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API int32_t zelScaleDownBy2u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API int32_t zelScaleDownBy4u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API int32_t zelScaleDownBy4u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
/* 2 x 2 pixels for each 3 x 3. Returns 0, or 1 for an image with less. */
ZEL_API int32_t zelScaleDown3To2u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstStride);

/* The following functions bring an image to any smaller size, each in its own way. */

/* Means of blocks. Width and height of the source are multiples of the new ones; with others nothing is written. */
ZEL_API void zelScaleDownu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, uint32_t dstWidth,
                            uint32_t dstHeight);
ZEL_API void zelScaleDownu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                               uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
/* Means of blocks whose sizes differ by up to one pixel, so any ratio will do. The first function drops fractions, the second
   one rounds up. Interleaved images have two channels; their widths count pairs. */
ZEL_API void zelScaleDownMNu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                              uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleDownMNInterleaveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
/* A single pixel for each: the upper left one of those that it stands for, or in some sizes one up to two pixels away. Returns
   0, or 1 when there is no working memory and for some sizes above 8192. */
ZEL_API int32_t zelScaleDownNNu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                 uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
/* The four pixels around, weighted. */
ZEL_API void zelScaleDownBLu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                              uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);

/* ---- Any size ----------------------------------------------------------------------------- */

/* Returns ZELVI_ERROR_BAD_PARAMETER for an unknown interpolation. A border has an effect only where bilinear interpolation
   makes an image larger. An undefined one, which zelScaleu8 always has, counts as 0 and darkens the edges. To make an image
   much smaller take ZELVI_INTERP_AREA: the others leave out pixels. */
ZEL_API zelStatus zelScaleu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                             uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, zelInterpolationType interpolation);
ZEL_API zelStatus zelScaleu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, zelInterpolationType interpolation,
                                zelBorderType borderType, uint8_t borderValue);

/* ---- Larger ------------------------------------------------------------------------------- */

/* Twice the size, smoothed. */
ZEL_API void zelScaleUpBy2Gaussian5x5u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelScaleUpBy2Gaussian5x5u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           uint8_t* dst, uint32_t dstStride);
/* Any larger size, by cubic interpolation. Interleaved images have two channels; their widths count pairs. */
ZEL_API void zelScaleUpPolyu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                              uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelScaleUpPolyInterleaveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
/* Twice the width, the height or both, by linear interpolation. */
ZEL_API void zelUpsampleHorizontalu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsampleVerticalu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstStride);
ZEL_API void zelUpsample2Du8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                             uint32_t dstStride);
ZEL_API void zelUpsampleHorizontalInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsampleVerticalInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              uint8_t* dst, uint32_t dstStride);
ZEL_API void zelUpsample2DInterleavedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstStride);

/* ---- Pyramids ----------------------------------------------------------------------------- */

/* A pyramid is an array of levels that belongs to the caller. Level 0 is the image itself. Pixel x of a halved level lies at 2x
   of the one before. */

/* Allocates memory for the levels; free it with zelPyramidDelete or zelPyramidDelete_v2. Level 0 gets some if allocateBase is
   not 0. The third revision rounds odd sizes up, and rows to multiples of the alignment, which is in pixels and at least 1.
   They return 0, or another value when there is no memory. */
ZEL_API int32_t zelPyramidAllocate(zelPyramidLevel* pyramid, uint32_t baseWidth, uint32_t baseHeight, uint32_t bytesPerPixel,
                                   uint32_t numLevels, int32_t allocateBase);
ZEL_API int32_t zelPyramidAllocate_v2(zelPyramidLevel_v2* pyramid, uint32_t baseWidth, uint32_t baseHeight, uint32_t baseStride,
                                      uint32_t bytesPerPixel, uint32_t numLevels, int32_t allocateBase);
ZEL_API zelStatus zelPyramidAllocate_v3(zelPyramidLevel_v2* pyramid, uint32_t baseWidth, uint32_t baseHeight,
                                        uint32_t baseStride, uint32_t bytesPerPixel, uint32_t alignment, uint32_t numLevels,
                                        zelPyramidScale scale, int32_t allocateBase);
/* Frees the levels from startLevel on. Pass 1 when level 0 is memory of the caller. */
ZEL_API void zelPyramidDelete(zelPyramidLevel* pyramid, uint32_t numLevels, uint32_t startLevel);
ZEL_API void zelPyramidDelete_v2(zelPyramidLevel_v2* pyramid, uint32_t numLevels, uint32_t startLevel);

/* Computes the levels from an image. Level 0 then leads to this image, without a copy; memory that it had before would be lost.
   Width and height are multiples of 2 to the power of numLevels - 1. They return 0, or -1 for other sizes or without memory for
   a level. */
ZEL_API int32_t zelPyramidCreateu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t numLevels,
                                   zelPyramidLevel* pyramid);
ZEL_API int32_t zelPyramidCreateu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                      uint32_t numLevels, zelPyramidLevel_v2* pyramid);
ZEL_API int32_t zelPyramidCreatef32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t numLevels,
                                    zelPyramidLevel* pyramid);
ZEL_API int32_t zelPyramidCreatef32_v2(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint32_t numLevels, zelPyramidLevel_v2* pyramid);
/* Takes any size. When level 0 has memory, the image is copied there; it has to have the same size and stride. Otherwise
   level 0 leads to the image itself. Then set its pointer to null before the next image, which would be copied over this. */
ZEL_API zelStatus zelPyramidCreateu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint32_t numLevels, zelPyramidScale scale, zelPyramidLevel_v2* pyramid);

/* Sobel derivatives of each level, divided by 8. Images are u8 and halve at each level, also for f32 derivatives. The pyramids
   for dx and dy have memory for all levels. Their outermost pixels are not written. They return 0, or -1 when memory is
   missing. */
ZEL_API int32_t zelPyramidSobelGradientCreatei8(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                uint32_t numLevels);
ZEL_API int32_t zelPyramidSobelGradientCreatei16(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 uint32_t numLevels);
ZEL_API int32_t zelPyramidSobelGradientCreatef32(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 uint32_t numLevels);

/* ---- Warps -------------------------------------------------------------------------------- */

/* Matrices say where in the source a pixel of the destination comes from. They are stored row by row. Whole numbers are the
   centers of pixels. Pixels from outside the source become 0, or borderValue if the border is constant; ZELVI_BORDER_REPLICATE
   does not repeat the edge here. Interpolation is bilinear unless there is an argument for it; ZELVI_INTERP_AREA is bilinear as
   well. An unknown one is taken for bilinear or gives ZELVI_ERROR_BAD_PARAMETER.

   The GPU rounds in its own way: a pixel may differ from the CPU's by 1, and one at the edge of the source may count as inside
   for one of them and as outside for the other. */

/* A matrix of 3 x 3. Bilinear results lose their fractions. Unless the border is constant, the last column and row of the
   source only serve to interpolate the ones before, so they are missing even in an image that stays as it is. With a constant
   border and bilinear interpolation the destination may be the source. */
ZEL_API void zelWarpPerspectiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, uint32_t dstWidth,
                                  uint32_t dstHeight, const float* projectionMatrix);
ZEL_API void zelWarpPerspectiveu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                     const float* projectionMatrix);
ZEL_API zelStatus zelWarpPerspectiveu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                          const float* projectionMatrix, zelInterpolationType interpolation);
ZEL_API zelStatus zelWarpPerspectiveu8_v4(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                          const float* projectionMatrix, zelInterpolationType interpolation,
                                          zelBorderType borderType, uint8_t borderValue);
ZEL_API void zel3ChannelWarpPerspectiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst,
                                          uint32_t dstWidth, uint32_t dstHeight, const float* projectionMatrix);
ZEL_API void zel3ChannelWarpPerspectiveu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                             const float* projectionMatrix);
ZEL_API zelStatus zel2PlaneWarpPerspectiveu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                             uint32_t src1Stride, uint32_t src2Stride, uint8_t* dst1, uint8_t* dst2,
                                             uint32_t dstWidth, uint32_t dstHeight, uint32_t dst1Stride, uint32_t dst2Stride,
                                             const float* projectionMatrix);

/* A matrix of 2 rows and 3 columns. dstBorder receives for each row the first pixel that comes from the source, and the one
   after the last; it may be null. A row may count as empty when only its last pixel comes from there. */
ZEL_API void zelTransformAffineClippedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         const float* affineMatrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                         uint32_t dstStride, uint32_t* dstBorder);
ZEL_API zelStatus zelTransformAffineClippedu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 const float* affineMatrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                                 uint32_t dstStride, uint32_t* dstBorder, zelInterpolationType interpolation);
ZEL_API zelStatus zelTransformAffineClippedu8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 const float* affineMatrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                                 uint32_t dstStride, uint32_t* dstBorder, zelInterpolationType interpolation,
                                                 zelBorderType borderType, uint8_t borderValue);
/* Three channels, by cubic interpolation. The last column and row of the source are missing here, too. */
ZEL_API void zel3ChannelTransformAffineClippedBCu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                   uint32_t srcStride, const float* affineMatrix, uint8_t* dst,
                                                   uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                                   uint32_t* dstBorder);

/* A patch around a position, by a matrix of 2 x 2, which leads from the patch to the source. The position is that of the
   patch's pixel (patchWidth / 2, patchHeight / 2); for odd sizes that lies between two pixels. Returns 0, or 1 when the patch
   leaves the image; it is not written then. */
ZEL_API zelStatus zelTransformAffineu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, const float* position,
                                       const float* affine, uint8_t* patch, int32_t patchWidth, int32_t patchHeight);
ZEL_API zelStatus zelTransformAffineu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          const float* position, const float* affine, uint8_t* patch, int32_t patchWidth,
                                          int32_t patchHeight, uint32_t patchStride);
/* The same for 8 x 8 pixels. Positions and matrices are in 65536ths. */
ZEL_API zelStatus zelTransformAffine8x8u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, const int32_t* nPos,
                                          const int32_t* nAffine, uint8_t* patch);
ZEL_API zelStatus zelTransformAffine8x8u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             const int32_t* nPos, const int32_t* nAffine, uint8_t* patch, uint32_t patchStride);
/* Turns the middle of a patch of 25 x 25 pixels counterclockwise, in 1024ths of a full turn. Rows have no gaps. */
ZEL_API void zelCopyRotated17x17u8(const uint8_t* src, uint8_t* dst, int32_t orientation);

/* Maps have the source's x and y for each pixel of the destination, with one stride for both. Area interpolation gives
   ZELVI_ERROR_UNSUPPORTED_MODE. The bilinear zelRemapu8 and zelRemapu8_v2 may write over their source. */
ZEL_API zelStatus zelRemapu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                             uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX, const float* mapY,
                             uint32_t mapStride, zelInterpolationType interpolation);
ZEL_API zelStatus zelRemapu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX, const float* mapY,
                                uint32_t mapStride, zelInterpolationType interpolation, zelBorderType borderType,
                                uint8_t borderValue);
/* The first takes the nearest pixel, the second is bilinear. */
ZEL_API void zelRemapRGBA8888NNu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX,
                                  const float* mapY, uint32_t mapStride);
ZEL_API void zelRemapRGBA8888BLu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX,
                                  const float* mapY, uint32_t mapStride);

/* ---- Motion ------------------------------------------------------------------------------- */

/* Finds points of the first image in the second. Points are pairs of x and y. Both pyramids have half the size at each level;
   src1 and src2 stand for their level 0. A level of the second one without a width or a height is as large as that of the
   first. Windows have at least 4 x 4 pixels, and an even size stands for one pixel more; with smaller ones points stay where
   they begin, and featureStatus is not written. It becomes 1 for a point that was found, -4 for one that left the image, -2 for
   one without contrast. Follow corners: points on plain ground may jump, also in a still scene. */
ZEL_API void zelTrackLKOpticalFlowu8_v2(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                        uint32_t srcStride, const zelPyramidLevel_v2* src1Pyr,
                                        const zelPyramidLevel_v2* src2Pyr, const float* featureXY, float* featureXY_out,
                                        int32_t* featureStatus, int32_t featureLen, int32_t windowWidth, int32_t windowHeight,
                                        int32_t maxIterations, int32_t nPyramidLevels);
/* Can begin at an estimate. maxEpsilon is the square of the movement, in pixels, below which a point has been found. With
   ZELVI_TERM_ITERATIONS it is 0.0009, and with ZELVI_TERM_EPSILON there are up to 30 iterations, whatever the arguments say.
   Returns ZELVI_ERROR_NO_MEMORY when there is none, else 0. */
ZEL_API zelStatus zelTrackLKOpticalFlowu8_v3(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                             uint32_t srcStride, const zelPyramidLevel_v2* src1Pyr,
                                             const zelPyramidLevel_v2* src2Pyr, const float* featureXY,
                                             const float* featureXY_estimate, float* featureXY_out, int32_t* featureStatus,
                                             int32_t featureLen, int32_t windowWidth, int32_t windowHeight,
                                             int32_t nPyramidLevels, zelTerminationCriteria termCriteria, int32_t maxIterations,
                                             float maxEpsilon, int32_t use_initial_estimate);
/* Older forms, for pyramids without strides. dxPyr, dyPyr and the last four arguments have no effect. Both take u8 images. */
ZEL_API void zelTrackLKOpticalFlowu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                     const zelPyramidLevel* src1Pyr, const zelPyramidLevel* src2Pyr,
                                     const zelPyramidLevel* dxPyr, const zelPyramidLevel* dyPyr, const float* featureXY,
                                     float* featureXY_out, int32_t* featureStatus, int32_t featureLen, int32_t windowWidth,
                                     int32_t windowHeight, int32_t maxIterations, int32_t nPyramidLevels, float reserved1,
                                     float reserved2, float reserved3, int32_t reserved4);
ZEL_API void zelTrackLKOpticalFlowf32(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                      const zelPyramidLevel* src1Pyr, const zelPyramidLevel* src2Pyr,
                                      const zelPyramidLevel* dxPyr, const zelPyramidLevel* dyPyr, const float* featureXY,
                                      float* featureXY_out, int32_t* featureStatus, int32_t featureLen, int32_t windowWidth,
                                      int32_t windowHeight, int32_t maxIterations, int32_t nPyramidLevels, float reserved1,
                                      float reserved2, float reserved3, int32_t reserved4);

/* Finds blocks of 16 x 16 pixels that have moved. Looks at one every shiftSize pixels of the region, up to searchWidth and
   searchHeight pixels away, first every searchStep pixels. With a searchStep of 1 hardly any movement is wrong, with 2 one in
   five in photographs, and with more a third. Writes numMv places in the first image (loc) and in the second (mv); there has to
   be room for all blocks. Dark blocks, those that hardly change and those without a clear match are left out. In fog or dim
   light equalize both images first, or no block is found; noise may then move some that stand still. usePrevious has no effect.
   Returns 0, or 2 for a region that is not in the image or too small, and for steps of 0. srcStride has to be given: 0 does not
   stand for rows without gaps. */
ZEL_API int32_t zelTrackBMOpticalFlow16x16u8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                                             uint32_t srcStride, uint32_t roiLeft, uint32_t roiTop, uint32_t roiRight,
                                             uint32_t roiBottom, uint32_t shiftSize, uint32_t searchWidth,
                                             uint32_t searchHeight, uint32_t searchStep, uint32_t usePrevious, uint32_t* numMv,
                                             uint32_t* locX, uint32_t* locY, uint32_t* mvX, uint32_t* mvY);

#endif
