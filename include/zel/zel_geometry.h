#ifndef ZEL_GEOMETRY_H
#define ZEL_GEOMETRY_H

#include "zel/zel_types.h"

ZEL_API void zelBoundingRectangle(const uint32_t* xy, uint32_t numPoints, uint32_t* rectTopLeftX, uint32_t* rectTopLeftY,
                                  uint32_t* rectWidth, uint32_t* rectHeight);
ZEL_API void zelFillConvexPolyu8(uint32_t nPts, const uint32_t* polygon, uint32_t nChannel, const uint8_t* color, uint8_t* dst,
                                 uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride);
ZEL_API void zelFindConvexHull(const uint32_t* polygonContour, uint32_t nPtsContour, uint32_t* convexHull, uint32_t* nPtsHull,
                               uint32_t* tmpBuff);
ZEL_API void zelGeom3PointPoseEstimatef32(const zelPointCorrespondenceSet* corrs, float* pose, uint32_t* numPoses);
ZEL_API int32_t zelGeomAffineEvaluatef32(const zelPointCorrespondenceSet* corrs, const float* affine, float maxsqerr,
                                         uint16_t* inliers, uint32_t* numinliers);
ZEL_API void zelGeomAffineFitf32(const zelPointCorrespondenceSet* corrs, float* affine);
ZEL_API void zelGeomDistortPoint2x1f32(const zelCameraCalibration* cameraCalibration, const float* xyCamera, float* xyDevice);
ZEL_API void zelGeomDistortPoint2xNf32(const zelCameraCalibration* cameraCalibration, const float* xyCamera, uint32_t srcStride,
                                       uint32_t xySize, float* xyDevice, uint32_t dstStride);
ZEL_API int32_t zelGeomHomographyEvaluatef32(const zelPointCorrespondenceSet* corrs, const float* homography, float maxsqerr,
                                             uint16_t* inliers, uint32_t* numinliers);
ZEL_API int32_t zelGeomHomographyEvaluatef32_v2(const zelPointCorrespondenceSet* corrs, const float* homography, float maxsqerr,
                                                uint16_t* inliers, float* errinliers, uint32_t* numinliers);
ZEL_API void zelGeomHomographyFitf32(const zelPointCorrespondenceSet* corrs, float* homography);
ZEL_API float zelGeomPoseEvaluateErrorf32(const zelPointCorrespondenceSet* corrs, const float* pose, float* projected,
                                          float* reprojErr, float* invz, float* reprojVariance);
ZEL_API int32_t zelGeomPoseEvaluatef32(const zelPointCorrespondenceSet* corrs, const float* pose, float maxSquErr,
                                       uint16_t* inliers, uint32_t* numInliers);
ZEL_API int32_t zelGeomPoseOptimizeGNf32(const float* projected, const float* reprojErr, const float* invz,
                                         const float* reprojVariance, int32_t numpts, float* pose);
ZEL_API float zelGeomPoseRefineGNf32(const zelPointCorrespondenceSet* corrs, int16_t minIterations, int16_t maxIterations,
                                     float stopCriteria, const float* initpose, float* refinedpose);
ZEL_API int32_t zelGeomPoseUpdatef32(const float* projected, const float* reprojErr, const float* invz,
                                     const float* reprojVariance, int32_t numpts, float* pose);
ZEL_API int32_t zelGeomProjectPoint3x1f32(const float* pose, const zelCameraCalibration* cameraCalibration, const float* xyz,
                                          float* xyCamera, float* xyDevice);
ZEL_API void zelGeomProjectPoint3xNf32(const float* pose, const zelCameraCalibration* cameraCalibration, const float* xyz,
                                       uint32_t srcStride, uint32_t xyzSize, float* xyCamera, float* xyDevice,
                                       uint32_t dstStride, uint32_t* inFront);
ZEL_API void zelGeomUndistortPoint2x1f32(const zelCameraCalibration* cameraCalibration, const float* xyDevice, float* xyCamera);
ZEL_API void zelGeomUndistortPoint2xNf32(const zelCameraCalibration* cameraCalibration, const float* xyDevice,
                                         uint32_t srcStride, uint32_t xySize, float* xyCamera, uint32_t dstStride);
ZEL_API void zelGetPerspectiveTransformf32(const float* src1, const float* src2, float* transformCoefficient);
ZEL_API void zelJacobianSE2f32(const uint8_t* warpedImage, const uint16_t* warpedBorder, const uint8_t* targetImage,
                               const int16_t* targetDX, const int16_t* targetDY, uint32_t imageWidth, uint32_t imageHeight,
                               uint32_t targetStride, float* sumJTJ, float* sumJTE, float* sumError, uint32_t* numPixels);
ZEL_API void zelPointPolygonTest(uint32_t nPts, const uint32_t* polygonContour, uint32_t px, uint32_t py, float* distance,
                                 uint16_t* resultFlag);
ZEL_API int32_t zelInvertAffineTransformf32(const float* M, float* invAffineMat);
ZEL_API zelStatus zelGeomHomographyRobustFitf32(const zelPointCorrespondenceSet* corrs, float* homography,
                                                float reprojThreshold);
ZEL_API zelStatus zelGeomHomographyFitf32_v2(const zelPointCorrespondenceSet* corrs, float* homography, int32_t mode);
ZEL_API zelStatus zelGeomHomographyRobustFitf32_v2(const zelPointCorrespondenceSet* corrs, float* homography,
                                                   float reprojThreshold, int32_t mode);
ZEL_API zelStatus zelICPJacobianErrorSE3f32(const uint16_t* depthData, uint32_t depthWidth, uint32_t depthHeight,
                                            uint32_t depthStride, const float* refPointsNormals, uint32_t numPoints,
                                            const float* refPose, const float* camera, float sqDistThreshold, float* sqDists,
                                            float* errors, float* jacobian);
ZEL_API zelStatus zelConvertDepthImageToPointCloudf32(const float* src, uint32_t srcWidth, uint32_t srcHeight,
                                                      uint32_t srcStride, const float* Kdinv, float* dst, uint32_t dstStride);
ZEL_API zelStatus zelDepthFusion8x8x8xNs16(const zelDepthFusionBlockConfig* blocks, int16_t* voxels, uint32_t numBlocks,
                                           uint32_t blockStride, const float* depthData, uint32_t depthWidth,
                                           uint32_t depthHeight, uint32_t depthStride, const float* intrinsics,
                                           int16_t maxWeight);
ZEL_API zelStatus zelRegisterDepthImagef32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           const float* Kdinv, const float* Kc, const float* Rd2c, const float* Td2c,
                                           float* dst, uint32_t dstStride);
ZEL_API zelStatus zelUndistortDisparityConvertDepthf32(const float* src, uint32_t srcWidth, uint32_t srcHeight,
                                                       uint32_t srcStride, const uint8_t* mask, uint32_t maskStride,
                                                       const float* pixelDistortion, uint32_t pixelDistortionStride,
                                                       int32_t convertDepth, const float* imageDistortion,
                                                       const float* depthParam, float* dst, uint32_t dstStride);

#endif
