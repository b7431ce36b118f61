// Poses, cameras, depth images and polygons.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Transforms from corresponding points ----------------------------------------------------

ZEL_API void zelGeomAffineFitf32(const zelPointCorrespondenceSet* corrs, f32* affine)
{
    // The correspondences travel as one pointer to a set that is not read here, so no condition on
    // size or alignment goes with the row. The other fits and evaluations in this section are
    // forwarded in the same way.
    return CALL_ROW(ZEL_API_GeomAffineFitf32)(corrs, affine);
}

ZEL_API s32 zelGeomAffineEvaluatef32(const zelPointCorrespondenceSet* corrs, const f32* affine, f32 maxsqerr, u16* inliers,
                                     u32* numinliers)
{
    return CALL_ROW(ZEL_API_GeomAffineEvaluatef32)(corrs, affine, maxsqerr, inliers, numinliers);
}

ZEL_API s32 zelInvertAffineTransformf32(const f32* M, f32* invAffineMat)
{
    return CALL_ROW(ZEL_API_InvertAffineTransformf32)(M, invAffineMat);
}

ZEL_API void zelGeomHomographyFitf32(const zelPointCorrespondenceSet* corrs, f32* homography)
{
    return CALL_ROW(ZEL_API_GeomHomographyFitf32)(corrs, homography);
}

ZEL_API zelStatus zelGeomHomographyFitf32_v2(const zelPointCorrespondenceSet* corrs, f32* homography, s32 mode)
{
    // mode exists only in this revision, and so does its row. The first revision calls through
    // another row and supplies no mode in its place; it also returns nothing, while this one hands
    // back a status.
    return CALL_ROW(ZEL_API_GeomHomographyFitf32_v2)(corrs, homography, mode);
}

ZEL_API zelStatus zelGeomHomographyRobustFitf32(const zelPointCorrespondenceSet* corrs, f32* homography, f32 reprojThreshold)
{
    return CALL_ROW(ZEL_API_GeomHomographyRobustFitf32)(corrs, homography, reprojThreshold);
}

ZEL_API zelStatus zelGeomHomographyRobustFitf32_v2(const zelPointCorrespondenceSet* corrs, f32* homography, f32 reprojThreshold,
                                                   s32 mode)
{
    // As with the plain fit, the extra mode argument comes with a separate row. The two robust
    // entries differ in nothing else, and both return a status.
    return CALL_ROW(ZEL_API_GeomHomographyRobustFitf32_v2)(corrs, homography, reprojThreshold, mode);
}

ZEL_API s32 zelGeomHomographyEvaluatef32(const zelPointCorrespondenceSet* corrs, const f32* homography, f32 maxsqerr,
                                         u16* inliers, u32* numinliers)
{
    return CALL_ROW(ZEL_API_GeomHomographyEvaluatef32)(corrs, homography, maxsqerr, inliers, numinliers);
}

ZEL_API s32 zelGeomHomographyEvaluatef32_v2(const zelPointCorrespondenceSet* corrs, const f32* homography, f32 maxsqerr,
                                            u16* inliers, f32* errinliers, u32* numinliers)
{
    // errinliers stands between inliers and numinliers, not at the end. Code that moves here from
    // the first revision has to insert the argument in the middle of its list.
    return CALL_ROW(ZEL_API_GeomHomographyEvaluatef32_v2)(corrs, homography, maxsqerr, inliers, errinliers, numinliers);
}

ZEL_API void zelGetPerspectiveTransformf32(const f32* src1, const f32* src2, f32* transformCoefficient)
{
    return CALL_ROW(ZEL_API_GetPerspectiveTransformf32)(src1, src2, transformCoefficient);
}

// ---- Poses -----------------------------------------------------------------------------------

ZEL_API void zelGeom3PointPoseEstimatef32(const zelPointCorrespondenceSet* corrs, f32* pose, u32* numPoses)
{
    return CALL_ROW(ZEL_API_Geom3PointPoseEstimatef32)(corrs, pose, numPoses);
}

ZEL_API s32 zelGeomPoseEvaluatef32(const zelPointCorrespondenceSet* corrs, const f32* pose, f32 maxSquErr, u16* inliers,
                                   u32* numInliers)
{
    return CALL_ROW(ZEL_API_GeomPoseEvaluatef32)(corrs, pose, maxSquErr, inliers, numInliers);
}

// Fills projected, reprojErr, invz and reprojVariance, the same four arrays that the pose steps
// below take as const input. An evaluation therefore comes before a step, and the arrays have to
// stay intact between the two.
ZEL_API f32 zelGeomPoseEvaluateErrorf32(const zelPointCorrespondenceSet* corrs, const f32* pose, f32* projected, f32* reprojErr,
                                        f32* invz, f32* reprojVariance)
{
    return CALL_ROW(ZEL_API_GeomPoseEvaluateErrorf32)(corrs, pose, projected, reprojErr, invz, reprojVariance);
}

// One signature for both steps. The pose is the only argument that is not const, so it is where a
// step leaves its result, while numpts tells how many points the four input arrays describe.
#define DEFINE_POSE_STEP_ENTRY(row, name)                                                                                \
    ZEL_API s32 name(const f32* projected, const f32* reprojErr, const f32* invz, const f32* reprojVariance, s32 numpts, \
                     f32* pose)                                                                                          \
    {                                                                                                                    \
        return CALL_ROW(row)(projected, reprojErr, invz, reprojVariance, numpts, pose);                                  \
    }
DEFINE_POSE_STEP_ENTRY(ZEL_API_GeomPoseOptimizeGNf32, zelGeomPoseOptimizeGNf32)
DEFINE_POSE_STEP_ENTRY(ZEL_API_GeomPoseUpdatef32, zelGeomPoseUpdatef32)

ZEL_API f32 zelGeomPoseRefineGNf32(const zelPointCorrespondenceSet* corrs, s16 minIterations, s16 maxIterations,
                                   f32 stopCriteria, const f32* initpose, f32* refinedpose)
{
    // The initial pose is const and the refined one has its own memory. The caller passes the
    // correspondences directly, without the intermediate arrays that the single steps need.
    return CALL_ROW(ZEL_API_GeomPoseRefineGNf32)(corrs, minIterations, maxIterations, stopCriteria, initpose, refinedpose);
}

ZEL_API void zelJacobianSE2f32(const u8* warpedImage, const u16* warpedBorder, const u8* targetImage, const s16* targetDX,
                               const s16* targetDY, u32 width, u32 height, u32 targetStride, f32* sumJTJ, f32* sumJTE,
                               f32* sumError, u32* numPixels)
{
    // Only the target image has a stride. The warped image, its border and the two gradients come
    // without one, so the width has to describe their rows.
    packedIfZero<u8>(width, targetStride);
    // The two conditions ask for different shapes. A packed target of 322 x 242 has even sides, as
    // the DSP wants, but its stride of 322 is not a multiple of 8, so it does not fit the GPU. Of
    // the outputs only sumJTJ has to be aligned, and only for the GPU; sumJTE, sumError and
    // numPixels take no part.
    return CALL_ROW(ZEL_API_JacobianSE2f32,
                    DSP_IF(area(width, height) > qcif && multiple<2>(width, height) && aligned<4>(warpedImage, targetImage) &&
                           aligned<8>(targetDX, targetDY)),
                    GPU_IF(aligned<16>(warpedImage, warpedBorder, targetImage, targetDX, targetDY, sumJTJ) &&
                           targetStride >= width && multiple<8>(targetStride)))(warpedImage, warpedBorder, targetImage,
                                                                                targetDX, targetDY, width, height, targetStride,
                                                                                sumJTJ, sumJTE, sumError, numPixels);
}

ZEL_API zelStatus zelICPJacobianErrorSE3f32(const u16* depthData, u32 depthWidth, u32 depthHeight, u32 depthStride,
                                            const f32* refPointsNormals, u32 numPoints, const f32* refPose, const f32* camera,
                                            f32 sqDistThreshold, f32* sqDists, f32* errors, f32* jacobian)
{
    // Depth has two bytes a pixel, so a zero stride becomes 1280 for a width of 640.
    packedIfZero<u16>(depthWidth, depthStride);
    return CALL_ROW(ZEL_API_ICPJacobianErrorSE3f32)(depthData, depthWidth, depthHeight, depthStride, refPointsNormals,
                                                    numPoints, refPose, camera, sqDistThreshold, sqDists, errors, jacobian);
}

// ---- Points before a camera ------------------------------------------------------------------

ZEL_API void zelGeomDistortPoint2x1f32(const zelCameraCalibration* cameraCalibration, const f32* xyCamera, f32* xyDevice)
{
    // For the DSP the calibration's alignment to 8 is enough. The GPU needs all three pointers,
    // but only the calibration aligned to 16; the points may lie anywhere.
    return CALL_ROW(ZEL_API_GeomDistortPoint2x1f32, DSP_IF(aligned<8>(cameraCalibration)),
                    GPU_IF(cameraCalibration && xyCamera && xyDevice && aligned<16>(cameraCalibration)))(cameraCalibration,
                                                                                                         xyCamera, xyDevice);
}

ZEL_API void zelGeomUndistortPoint2x1f32(const zelCameraCalibration* cameraCalibration, const f32* xyDevice, f32* xyCamera)
{
    // Stricter than its counterpart above: here the GPU needs both points aligned to 16 as well as
    // the calibration.
    return CALL_ROW(ZEL_API_GeomUndistortPoint2x1f32,
                    GPU_IF(cameraCalibration && xyDevice && xyCamera && aligned<16>(cameraCalibration, xyDevice, xyCamera)))(
        cameraCalibration, xyDevice, xyCamera);
}

// The DSP is considered from 1000 points on, so 999 do not qualify however well they are aligned.
// A packed x and y of f32 take 2 * 4 = 8 bytes, which meets the test on the strides; points spaced
// 12 bytes apart fail it.
#define DEFINE_LENS_POINTS_ENTRY(row, name)                                                                                    \
    ZEL_API void name(const zelCameraCalibration* cameraCalibration, const f32* src, u32 srcStride, u32 count, f32* dst,       \
                      u32 dstStride)                                                                                           \
    {                                                                                                                          \
        return CALL_ROW(row,                                                                                                   \
                        DSP_IF(aligned<8>(cameraCalibration, src, dst) && multiple<8>(srcStride, dstStride) && count >= 1000), \
                        GPU_IF(cameraCalibration && src && dst && aligned<16>(cameraCalibration, src, dst) &&                  \
                               multiple<8>(srcStride, dstStride)))(cameraCalibration, src, srcStride, count, dst, dstStride);  \
    }
// Unlike the entries for a single point, the two directions have identical conditions for many
// points, and one macro can define both.
DEFINE_LENS_POINTS_ENTRY(ZEL_API_GeomDistortPoint2xNf32, zelGeomDistortPoint2xNf32)
DEFINE_LENS_POINTS_ENTRY(ZEL_API_GeomUndistortPoint2xNf32, zelGeomUndistortPoint2xNf32)

ZEL_API s32 zelGeomProjectPoint3x1f32(const f32* pose, const zelCameraCalibration* cameraCalibration, const f32* xyz,
                                      f32* xyCamera, f32* xyDevice)
{
    // The GPU needs all five pointers, yet pose and xyz may have any alignment. The s32 of the
    // call goes back to the caller; the entry for many points returns nothing and has the output
    // inFront instead.
    return CALL_ROW(ZEL_API_GeomProjectPoint3x1f32, DSP_IF(aligned<8>(cameraCalibration)),
                    GPU_IF(pose && cameraCalibration && xyz && xyCamera && xyDevice &&
                           aligned<16>(cameraCalibration, xyCamera, xyDevice)))(pose, cameraCalibration, xyz, xyCamera,
                                                                                xyDevice);
}

ZEL_API void zelGeomProjectPoint3xNf32(const f32* pose, const zelCameraCalibration* cameraCalibration, const f32* xyz,
                                       u32 srcStride, u32 xyzSize, f32* xyCamera, f32* xyDevice, u32 dstStride, u32* inFront)
{
    // Here 100 points are enough for the DSP, against 1000 for the lens functions. Only dstStride
    // is tested: packed points of three f32 lie 12 bytes apart, which is not a multiple of 8, so
    // the same test on srcStride would shut out the most compact input. inFront has to be present
    // for the GPU but needs no alignment.
    return CALL_ROW(ZEL_API_GeomProjectPoint3xNf32,
                    DSP_IF(aligned<8>(pose, cameraCalibration, xyCamera, xyDevice) && xyzSize >= 100 && multiple<8>(dstStride)),
                    GPU_IF(pose && cameraCalibration && xyz && xyCamera && xyDevice && inFront &&
                           aligned<16>(pose, cameraCalibration, xyz, xyCamera, xyDevice) && multiple<8>(dstStride)))(
        pose, cameraCalibration, xyz, srcStride, xyzSize, xyCamera, xyDevice, dstStride, inFront);
}

// ---- Depth images ----------------------------------------------------------------------------

// A block has memory for 9 x 9 x 9 voxels, a distance and a weight each.
ZEL_API zelStatus zelDepthFusion8x8x8xNs16(const zelDepthFusionBlockConfig* blocks, s16* voxels, u32 numBlocks, u32 blockStride,
                                           const f32* depthData, u32 depthWidth, u32 depthHeight, u32 depthStride,
                                           const f32* intrinsics, s16 maxWeight)
{
    // A packed block has 9 * 9 * 9 = 729 voxels with two s16 each, thus 1458 values or 2916 bytes.
    // The stride is the distance between whole blocks, not between rows. Eight cells along an edge
    // have nine corners, hence the 9 beside the 8 in the name.
    packedIfZero<s16>(9 * 9 * 9 * 2, blockStride);
    packedIfZero<f32>(depthWidth, depthStride);
    // The condition depends on the blocks themselves and their number, not on strides or addresses
    // as in most entries here.
    return CALL_ROW(ZEL_API_DepthFusion8x8x8xNs16, DSP_STRICTLY_IF(areBeforeCamera(blocks, numBlocks)))(
        blocks, voxels, numBlocks, blockStride, depthData, depthWidth, depthHeight, depthStride, intrinsics, maxWeight);
}

ZEL_API zelStatus zelUndistortDisparityConvertDepthf32(const f32* src, u32 width, u32 height, u32 srcStride, const u8* mask,
                                                       u32 maskStride, const f32* pixelDistortion, u32 pixelDistortionStride,
                                                       s32 convertDepth, const f32* imageDistortion, const f32* depthParam,
                                                       f32* dst, u32 dstStride)
{
    // Three images share the width and the f32 element, so one call settles their strides; for 640
    // pixels each zero becomes 2560 bytes. A stride that is not zero keeps its value, so padded
    // and packed images can be mixed.
    packedIfZero<f32>(width, srcStride, pixelDistortionStride, dstStride);
    // The mask has one byte a pixel and cannot share the call above, which would make its rows
    // four times too long.
    packedIfZero<u8>(width, maskStride);
    return CALL_ROW(ZEL_API_UndistortDisparityConvertDepthf32)(src, width, height, srcStride, mask, maskStride, pixelDistortion,
                                                               pixelDistortionStride, convertDepth, imageDistortion, depthParam,
                                                               dst, dstStride);
}

ZEL_API zelStatus zelRegisterDepthImagef32(const f32* src, u32 width, u32 height, u32 srcStride, const f32* Kdinv,
                                           const f32* Kc, const f32* Rd2c, const f32* Td2c, f32* dst, u32 dstStride)
{
    // There is one width and height for both images, so the registered depth has the size of the
    // input and its packed stride as well.
    packedIfZero<f32>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_RegisterDepthImagef32)(src, width, height, srcStride, Kdinv, Kc, Rd2c, Td2c, dst, dstStride);
}

ZEL_API zelStatus zelConvertDepthImageToPointCloudf32(const f32* src, u32 width, u32 height, u32 srcStride, const f32* Kdinv,
                                                      f32* dst, u32 dstStride)
{
    packedIfZero<f32>(width, srcStride);
    // Each pixel becomes a point of three f32, so a packed row of 640 pixels takes 640 * 3 * 4 =
    // 7680 bytes, three times that of the depth image.
    packedIfZero<f32>(3 * width, dstStride);
    return CALL_ROW(ZEL_API_ConvertDepthImageToPointCloudf32)(src, width, height, srcStride, Kdinv, dst, dstStride);
}

// ---- Polygons --------------------------------------------------------------------------------

ZEL_API void zelFillConvexPolyu8(u32 nPts, const u32* polygon, u32 nChannel, const u8* color, u8* dst, u32 width, u32 height,
                                 u32 dstStride)
{
    // width counts pixels, and each has nChannel bytes: 640 pixels with 3 channels give a packed
    // row of 1920 bytes.
    packedIfZero<u8>(width * nChannel, dstStride);
    // Width and stride are both tested, because one can pass without the other: 100 pixels with 4
    // channels make a row of 400 bytes, which divides by 8, but 100 does not. color only has to be
    // present, while polygon and dst need alignment to 16.
    return CALL_ROW(ZEL_API_FillConvexPolyu8,
                    DSP_OR_GPU_IF(color && polygon && dst && aligned<16>(polygon, dst) && multiple<8>(width, dstStride)))(
        nPts, polygon, nChannel, color, dst, width, height, dstStride);
}

ZEL_API void zelPointPolygonTest(u32 nPts, const u32* polygonContour, u32 px, u32 py, f32* distance, u16* resultFlag)
{
    // DSP and GPU share a condition that asks for at least two points, so an empty contour or a
    // single point fits neither. px and py are unsigned, so the tested point cannot have negative
    // coordinates.
    return CALL_ROW(ZEL_API_PointPolygonTest, DSP_OR_GPU_IF(nPts >= 2 && polygonContour && aligned<16>(polygonContour)))(
        nPts, polygonContour, px, py, distance, resultFlag);
}

ZEL_API void zelFindConvexHull(const u32* polygonContour, u32 nPtsContour, u32* convexHull, u32* nPtsHull, u32* tmpBuff)
{
    // An empty contour does not qualify for the GPU. tmpBuff is working memory that the caller
    // owns, and it has to meet the same alignment as the contour and the hull.
    return CALL_ROW(ZEL_API_FindConvexHull, GPU_IF(nPtsContour && polygonContour && convexHull && tmpBuff &&
                                                   aligned<16>(polygonContour, convexHull, tmpBuff)))(
        polygonContour, nPtsContour, convexHull, nPtsHull, tmpBuff);
}

ZEL_API void zelBoundingRectangle(const u32* xy, u32 numPoints, u32* rectTopLeftX, u32* rectTopLeftY, u32* rectWidth,
                                  u32* rectHeight)
{
    // The number of points takes the place of an area here: from 1000 on, with xy aligned to 8,
    // the DSP's condition holds. The four results are written through separate pointers, which the
    // condition leaves aside.
    return CALL_ROW(ZEL_API_BoundingRectangle, DSP_IF(numPoints >= 1000 && aligned<8>(xy)))(
        xy, numPoints, rectTopLeftX, rectTopLeftY, rectWidth, rectHeight);
}
