/* Cameras, positions in space, transforms between points, polygons. */
#ifndef ZEL_GEOMETRY_H
#define ZEL_GEOMETRY_H

#include "zel/zel_types.h"

/* ---- What the arguments are --------------------------------------------------------------- */

/* A pose is a matrix of 3 rows and 4 columns: a rotation, and a translation in the last column. A homography and an affine
   transform are matrices of 3 x 3. All are stored row by row. Points are pairs (x, y) or triples (x, y, z). Points called
   camera are relative to the camera's axis at distance 1, points called device are in pixels.

   Functions that fit or evaluate something use only the correspondences that the set's indices name. For all of them, list 0,
   1, 2 and so on. Inliers are such indices too; there has to be room for all of them. A function that finds inliers returns 0
   when all points are, else -1. */

/* ---- Cameras ------------------------------------------------------------------------------ */

/* From camera to device points, with the lens's distortion, and back. Strides are in bytes from point to point, and never 0.
   For the way back, fx and fy of the calibration have to be the reciprocals of the focal lengths. */
ZEL_API void zelGeomDistortPoint2x1f32(const zelCameraCalibration* cameraCalibration, const float* xyCamera, float* xyDevice);
ZEL_API void zelGeomDistortPoint2xNf32(const zelCameraCalibration* cameraCalibration, const float* xyCamera, uint32_t srcStride,
                                       uint32_t xySize, float* xyDevice, uint32_t dstStride);
ZEL_API void zelGeomUndistortPoint2x1f32(const zelCameraCalibration* cameraCalibration, const float* xyDevice, float* xyCamera);
ZEL_API void zelGeomUndistortPoint2xNf32(const zelCameraCalibration* cameraCalibration, const float* xyDevice,
                                         uint32_t srcStride, uint32_t xySize, float* xyCamera, uint32_t dstStride);
/* From points in space to both. The result, or inFront, is 1 for a point in front of the camera, else 0. Both results have the
   same stride. */
ZEL_API int32_t zelGeomProjectPoint3x1f32(const float* pose, const zelCameraCalibration* cameraCalibration, const float* xyz,
                                          float* xyCamera, float* xyDevice);
ZEL_API void zelGeomProjectPoint3xNf32(const float* pose, const zelCameraCalibration* cameraCalibration, const float* xyz,
                                       uint32_t srcStride, uint32_t xyzSize, float* xyCamera, float* xyDevice,
                                       uint32_t dstStride, uint32_t* inFront);

/* ---- Poses -------------------------------------------------------------------------------- */

/* Sets lead from points in space to their places as the camera sees them, at distance 1 and not in pixels. A pose leads from
   space to the camera, so its last column is not the camera's place. Errors are distances between such places: times the focal
   length they are pixels. */

/* All poses that fit the first three points, whatever the indices say: up to 4, one after the other in pose. A fourth point
   tells which is right. */
ZEL_API void zelGeom3PointPoseEstimatef32(const zelPointCorrespondenceSet* corrs, float* pose, uint32_t* numPoses);
/* Improves a pose, which needs at least 6 points, and only right ones: of the poses that it tries, the result is the one with
   the smallest error of all points together. Returns the root of the mean squared error that remains, or -1 with fewer points
   or without working memory. A rough start needs minIterations of 5 or more, because its first steps may not reduce the error.
   stopCriteria has no effect. */
ZEL_API float zelGeomPoseRefineGNf32(const zelPointCorrespondenceSet* corrs, int16_t minIterations, int16_t maxIterations,
                                     float stopCriteria, const float* initpose, float* refinedpose);
/* Finds the points whose squared error is below maxSquErr. */
ZEL_API int32_t zelGeomPoseEvaluatef32(const zelPointCorrespondenceSet* corrs, const float* pose, float maxSquErr,
                                       uint16_t* inliers, uint32_t* numInliers);

/* The steps of zelGeomPoseRefineGNf32. The first returns the root of the mean squared error. It writes projected points and
   their errors, all x before all y, and inverse distances and squared errors. */
ZEL_API float zelGeomPoseEvaluateErrorf32(const zelPointCorrespondenceSet* corrs, const float* pose, float* projected,
                                          float* reprojErr, float* invz, float* reprojVariance);
/* From these, the first computes the change alone, as a pose, and the second applies it: the new pose is change * pose. They
   return 0, or 1 when there is nothing to improve or fewer than 3 points, and then pose stays as it was. */
ZEL_API int32_t zelGeomPoseUpdatef32(const float* projected, const float* reprojErr, const float* invz,
                                     const float* reprojVariance, int32_t numpts, float* pose);
ZEL_API int32_t zelGeomPoseOptimizeGNf32(const float* projected, const float* reprojErr, const float* invz,
                                         const float* reprojVariance, int32_t numpts, float* pose);

/* One step of the alignment of points with a depth image, which is in millimeters; 0 is no measurement. All else is in meters.
   refPointsNormals has 6 values for each point: the point and its normal. refPose leads from their coordinates to the camera's.
   camera is fx, fy, cx, cy, 1 / fx, 1 / fy.

   An error is the distance of a point from the surface, along the normal. jacobian receives 6 values for each point: by how
   much a shift along x, y and z, and a turn around x, y and z, reduce its error. So the change of the pose solves jacobian *
   change = errors, and the new pose is change * refPose. A point without a partner gets a squared distance of sqDistThreshold +
   1, and its other results are not written. With a partner that is too far away they are 0. */
ZEL_API zelStatus zelICPJacobianErrorSE3f32(const uint16_t* depthData, uint32_t depthWidth, uint32_t depthHeight,
                                            uint32_t depthStride, const float* refPointsNormals, uint32_t numPoints,
                                            const float* refPose, const float* camera, float sqDistThreshold, float* sqDists,
                                            float* errors, float* jacobian);

/* One step of the alignment of two images by a shift and a rotation. warpedBorder has, for each row, the first column that
   counts and the one after the last. All images have the same stride in pixels, also the derivatives, which are differences of
   a pixel's two neighbors. Nothing is written for odd sizes.

   sumJTJ is a symmetric matrix of 3 x 3, of which only the upper triangle is filled. sumJTE has 3 elements. Both have the shift
   in x first, then the shift in y, then the clockwise turn around the middle of the image in radians. The solution of sumJTJ *
   step = sumJTE is a quarter of the movement: what warpedImage shows at a place lies 4 * step further in targetImage. */
ZEL_API void zelJacobianSE2f32(const uint8_t* warpedImage, const uint16_t* warpedBorder, const uint8_t* targetImage,
                               const int16_t* targetDX, const int16_t* targetDY, uint32_t imageWidth, uint32_t imageHeight,
                               uint32_t targetStride, float* sumJTJ, float* sumJTE, float* sumError, uint32_t* numPixels);

/* ---- Affine transforms and homographies --------------------------------------------------- */

/* Points on a line determine no transform. Where there is none, all elements of a fit but the last are 0. */

/* The best affine transform for at least 3 points. */
ZEL_API void zelGeomAffineFitf32(const zelPointCorrespondenceSet* corrs, float* affine);
/* Finds the points whose squared error is below maxsqerr. */
ZEL_API int32_t zelGeomAffineEvaluatef32(const zelPointCorrespondenceSet* corrs, const float* affine, float maxsqerr,
                                         uint16_t* inliers, uint32_t* numinliers);
/* The source has only the first two rows, the result all three. Returns 0, also when there is no inverse and the first two rows
   become 0. */
ZEL_API int32_t zelInvertAffineTransformf32(const float* M, float* invAffineMat);

/* The best homography for at least 4 points, among them 4 of which no three lie on a line. mode 0 solves normal equations, as
   the first revision does; 1 uses singular values, which is slower. */
ZEL_API void zelGeomHomographyFitf32(const zelPointCorrespondenceSet* corrs, float* homography);
ZEL_API zelStatus zelGeomHomographyFitf32_v2(const zelPointCorrespondenceSet* corrs, float* homography, int32_t mode);
/* The same, without the points that don't fit: those farther away than reprojThreshold. The matrix stays as it was when they
   fail. */
ZEL_API zelStatus zelGeomHomographyRobustFitf32(const zelPointCorrespondenceSet* corrs, float* homography,
                                                float reprojThreshold);
ZEL_API zelStatus zelGeomHomographyRobustFitf32_v2(const zelPointCorrespondenceSet* corrs, float* homography,
                                                   float reprojThreshold, int32_t mode);
/* Finds the points whose squared error is below maxsqerr. The second revision also writes an error for each of them: the
   squared one, times the square of the third coordinate that the homography gives to the point. */
ZEL_API int32_t zelGeomHomographyEvaluatef32(const zelPointCorrespondenceSet* corrs, const float* homography, float maxsqerr,
                                             uint16_t* inliers, uint32_t* numinliers);
ZEL_API int32_t zelGeomHomographyEvaluatef32_v2(const zelPointCorrespondenceSet* corrs, const float* homography, float maxsqerr,
                                                uint16_t* inliers, float* errinliers, uint32_t* numinliers);
/* The homography that maps 4 points exactly to 4 others. Nothing is written when there is none. */
ZEL_API void zelGetPerspectiveTransformf32(const float* src1, const float* src2, float* transformCoefficient);

/* ---- Depth -------------------------------------------------------------------------------- */

/* Pixels without a value become -10000. Matrices: Kdinv is the inverse of the depth camera's, Kc that of the color camera, Rd2c
   and Td2c the rotation and translation from the first to the second. */

/* The depth of each pixel's point as the color camera sees it. It stays at its own place in the depth image. Points that this
   camera, with an image of the same size, does not see have no value, such as those 5 % or more behind another in a pixel. */
ZEL_API zelStatus zelRegisterDepthImagef32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           const float* Kdinv, const float* Kc, const float* Rd2c, const float* Td2c,
                                           float* dst, uint32_t dstStride);
/* Three values for each pixel. */
ZEL_API zelStatus zelConvertDepthImageToPointCloudf32(const float* src, uint32_t srcWidth, uint32_t srcHeight,
                                                      uint32_t srcStride, const float* Kdinv, float* dst, uint32_t dstStride);
/* Corrects the disparities that a sensor measures: adds pixelDistortion * exp(imageDistortion[0] - imageDistortion[1] *
   disparity). The exponential is up to 4 % off. If convertDepth is not 0, the result is 1 / (depthParam[1] + depthParam[0] *
   disparity). Pixels where the mask is 0 become 0. */
ZEL_API zelStatus zelUndistortDisparityConvertDepthf32(const float* src, uint32_t srcWidth, uint32_t srcHeight,
                                                       uint32_t srcStride, const uint8_t* mask, uint32_t maskStride,
                                                       const float* pixelDistortion, uint32_t pixelDistortionStride,
                                                       int32_t convertDepth, const float* imageDistortion,
                                                       const float* depthParam, float* dst, uint32_t dstStride);

/* Adds a depth image to blocks of 8 x 8 x 8 voxels. A block has memory for 9 x 9 x 9 pairs: a distance to the surface and a
   weight, both 0 at first. Voxel (i, j, k) has pair i + 9 * j + 81 * k. The ninth ones in each direction are not written: the
   caller may copy them there from the neighboring blocks. blockStride is in bytes; 0 stands for 2916.

   For each block, origin is the place of voxel (0, 0, 0) as seen from the camera, and stepI, stepJ and stepK lead from there to
   the next voxel in each direction, so all four change with the camera's pose. A distance of 32766 stands for truncation or
   more before the surface; behind it distances are negative, and voxels further behind than truncation stay as they are.
   dataIndex is the number of the block in voxels, from 0 on, not an offset. flags is 1, or 0 for a block that lies in the image
   as a whole. Lengths have the unit of the depth image, in which 0 is no measurement.

   intrinsics is fx, fy, cx, cy. Here pixels begin at whole numbers: if these are the centers of your pixels, add 0.5 to cx and
   cy. The weight counts images, up to maxWeight, which is at most 127. Over many images, distances keep their size with a
   maxWeight of 1, 3, 7, 15, 31, 63 or 127. With others they become up to a sixth smaller. The surface stays where it is. */
ZEL_API zelStatus zelDepthFusion8x8x8xNs16(const zelDepthFusionBlockConfig* blocks, int16_t* voxels, uint32_t numBlocks,
                                           uint32_t blockStride, const float* depthData, uint32_t depthWidth,
                                           uint32_t depthHeight, uint32_t depthStride, const float* intrinsics,
                                           int16_t maxWeight);

/* ---- Polygons ----------------------------------------------------------------------------- */

/* The width is the largest x less the smallest, so a single point has width and height 0. Results may be null. */
ZEL_API void zelBoundingRectangle(const uint32_t* xy, uint32_t numPoints, uint32_t* rectTopLeftX, uint32_t* rectTopLeftY,
                                  uint32_t* rectWidth, uint32_t* rectHeight);
/* Fills a polygon with nPts corners, and its whole boundary. color has nChannel values. What lies outside the image is cut
   off. */
ZEL_API void zelFillConvexPolyu8(uint32_t nPts, const uint32_t* polygon, uint32_t nChannel, const uint8_t* color, uint8_t* dst,
                                 uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
/* Here nPts is the number of values, twice the number of points. resultFlag is 1 inside, 0 on the line and 0xFFFF outside. The
   distance from the line is negative outside; it may be null. */
ZEL_API void zelPointPolygonTest(uint32_t nPts, const uint32_t* polygonContour, uint32_t px, uint32_t py, float* distance,
                                 uint16_t* resultFlag);
/* Numbers of points are again numbers of values. The result begins and ends with the same point: it needs room for nPtsContour
   + 2 values. There is none for points on a line. tmpBuff may be null, or has room for 2 * nPtsContour values. */
ZEL_API void zelFindConvexHull(const uint32_t* polygonContour, uint32_t nPtsContour, uint32_t* convexHull, uint32_t* nPtsHull,
                               uint32_t* tmpBuff);

#endif
