/* Functions that run one of the library's own kernels at once, as those of vxu.h do with the standard kernels: what it says
   about borders and positive results holds here, too. vx_ext_orv_nodes.h describes their arguments. vxuZelFloodfill writes its
   record, which may be null.

   Arrays that a method neither reads nor writes may be of any type here.

   The points of vxuZelGetPerspectiveTransform, the direction of vxuZelFindMultipleMaxima and the camera of
   vxuZelGeomProjectPoint may be VX_TYPE_FLOAT32, VX_TYPE_COORDINATES2DF or structures of floats that hold nothing else.
   vxuZelCornerRefineSubPix also writes VX_TYPE_FLOAT32, two for each corner. Centres of vxuZelNCCPatch may be any items that
   begin with x and y as whole numbers. */
#ifndef VXU_EXT_ORV_H
#define VXU_EXT_ORV_H

#include <VX/vx_ext_orv.h>

/* ---- Filters ------------------------------------------------------------------------------ */

VX_API vx_status vxuZelFilterBox(vx_context context, vx_image src, vx_int32 filterSize, vx_image dst);
/* The size is a vx_enum here, while vxuZelFilterBox takes a vx_int32. Both are plain integers in
   C, so a bare width such as 5 compiles even where a named constant is expected. */
VX_API vx_status vxuZelFilterGaussian(vx_context context, vx_image src, vx_enum kernelSize, vx_image dst);
/* The intensity sigma comes before the spatial one, the reverse of vxuBilateralFilter, which takes
   sigmaSpace first. Both are vx_float32, so a call moved from one function to the other compiles
   with the two values exchanged. */
VX_API vx_status vxuZelFilterBilateral(vx_context context, vx_image src, vx_float32 sigmaIntensity, vx_float32 sigmaSpatial,
                                       vx_enum filterType, vx_image dst);
/* Width comes before height, and a window of 5 by 3 differs from one of 3 by 5. Both are unsigned,
   so a computed size of -1 arrives as 4294967295. */
VX_API vx_status vxuZelFilterMedian(vx_context context, vx_image src, vx_uint32 windowWidth, vx_uint32 windowHeight,
                                    vx_image dst);
VX_API vx_status vxuZelFilterDilate(vx_context context, vx_image src, vx_uint32 windowSize, vx_image dst);
VX_API vx_status vxuZelFilterErode(vx_context context, vx_image src, vx_uint32 windowSize, vx_image dst);
/* A vx_matrix has no scale of its own, whereas the vx_convolution of vxuConvolve carries one as an
   attribute. The scaling therefore has to come with each call as shift, a vx_int8 that holds -128
   to 127. */
VX_API vx_status vxuZelFilterConvolve(vx_context context, vx_image src, vx_matrix kernel, vx_int8 shift, vx_image dst);
/* There is one shift for two kernels, so they cannot be scaled separately: coefficients of both
   must be prepared for the same shift. */
VX_API vx_status vxuZelFilterCorrelation(vx_context context, vx_image src, vx_matrix kernel, vx_matrix kernel2, vx_int8 shift,
                                         vx_enum method, vx_image dst);
VX_API vx_status vxuZelConvValid(vx_context context, vx_image src, vx_image kernelImage, vx_image dst);
/* Three values of the same type stand in a row, and the flag is the last. Given first, as in 1, 5,
   7, it would be taken as a width of 1, with 5 as the height and 7 as the flag. */
VX_API vx_status vxuZelNormalizeLocalBox(vx_context context, vx_image src, vx_uint32 boxWidth, vx_uint32 boxHeight,
                                         vx_uint32 deviationFlag, vx_image dst);
VX_API vx_status vxuZelFilterSobel(vx_context context, vx_image src, vx_enum kernelSize, vx_image dst, vx_image dst2);
VX_API vx_status vxuZelImageGradient(vx_context context, vx_image src, vx_enum gradientType, vx_image dx, vx_image dy);
/* Works on whole pyramids, so one call covers the levels that separate calls for single images
   would need. The derivative pyramids have the object type that vxuZelTrackLKOpticalFlow takes as
   dxPyramid and dyPyramid. */
VX_API vx_status vxuZelPyramidSobelGradientCreate(vx_context context, vx_pyramid srcPyramid, vx_pyramid dxPyramid,
                                                  vx_pyramid dyPyramid);
/* The thresholds are two plain numbers, the low one first, where vxuCannyEdgeDetector takes both
   in one vx_threshold object. The compiler cannot notice if they are exchanged. */
VX_API vx_status vxuZelFilterCanny3x3(vx_context context, vx_image src, vx_int32 lowThreshold, vx_int32 highThreshold,
                                      vx_image edges, vx_image gradient1, vx_image gradient2);
/* maxValue is a vx_uint8 and keeps only the low eight bits of what is passed: 300 arrives as 44.
   The offset is signed and may carry a negative number. */
VX_API vx_status vxuZelFilterThreshold(vx_context context, vx_image src, vx_enum method, vx_enum thresholdType,
                                       vx_uint8 maxValue, vx_int32 offset, vx_image dst);
/* The edge map is the only image, so the result can go nowhere but back into it. Copy it first,
   for instance with vxuCopy, if the unweighted map is still needed. */
VX_API vx_status vxuZelEdgeWeighting(vx_context context, vx_image edgeMap, vx_uint32 weightBase, vx_uint32 diffLimit,
                                     vx_uint32 threshold1, vx_uint32 threshold2, vx_uint32 weightScale);

/* ---- Colour, sizes and warps -------------------------------------------------------------- */

VX_API vx_status vxuZelColorConvert(vx_context context, vx_image src, vx_image dst);
VX_API vx_status vxuZelSwapChroma(vx_context context, vx_image src, vx_image dst);
/* As in vxuZelRotateImage, the enum comes before the images, not between them as in
   vxuZelScaleDown. */
VX_API vx_status vxuZelFlip(vx_context context, vx_enum direction, vx_image src, vx_image dst);
VX_API vx_status vxuZelRotateImage(vx_context context, vx_enum angle, vx_image src, vx_image dst);
/* A transpose moves pixel (x, y) to (y, x), so the transpose of an image 640 wide and 480 high is
   480 wide and 640 high. */
VX_API vx_status vxuZelTranspose(vx_context context, vx_image src, vx_image dst);
VX_API vx_status vxuZelScaleDown(vx_context context, vx_image src, vx_enum method, vx_image dst);
VX_API vx_status vxuZelScaleUp(vx_context context, vx_image src, vx_enum method, vx_image dst);
/* The coordinates come in two matrices here, not in one vx_remap as for vxuRemap. They have the
   same type, so exchanging map1 and map2 still compiles. */
VX_API vx_status vxuZelRemap(vx_context context, vx_image src, vx_enum interpolation, vx_matrix map1, vx_matrix map2,
                             vx_image dst);
/* The coordinates are passed by value and their x and y are unsigned: -1 would become 4294967295.
   The image and the array at the end are separate arguments, each with its own place in the call. */
VX_API vx_status vxuZelWarpAffine(vx_context context, vx_image src, vx_enum method, vx_enum interpolation,
                                  vx_coordinates2d_t coordinates, vx_matrix transform, vx_image dst, vx_array dstArray);
/* Beside RGB images the second ones are not used, and may be of any format. */
VX_API vx_status vxuZelWarpPerspective(vx_context context, vx_image src, vx_image src2, vx_matrix transform, vx_image dst,
                                       vx_image dst2);
/* The inverse undoes the linear part and then the shift: x' = 2x + 6 becomes x = 0.5x' - 3. If the
   linear part has determinant 0, no inverse exists. vxuWarpAffine expects a matrix that leads from
   output to input pixels, so one made for the other direction has to be inverted before it is used
   there. */
VX_API vx_status vxuZelInvertAffineTransform(vx_context context, vx_matrix srcMatrix, vx_matrix dstMatrix);
/* A perspective transform has eight free values, and each pair of points gives two equations, so
   four pairs determine it. As VX_TYPE_FLOAT32, four points are eight items. Exchanging the two
   arrays asks for the opposite mapping. */
VX_API vx_status vxuZelGetPerspectiveTransform(vx_context context, vx_array points1, vx_array points2, vx_matrix transform);

/* ---- Regions and statistics --------------------------------------------------------------- */

VX_API vx_status vxuZelIntegrateImage(vx_context context, vx_image src, vx_rectangle_t rect, vx_enum method, vx_image dst,
                                      vx_image dst2);
/* A mean alone is that of the whole image, unless the corners mark a part of it. Every estimator but VX_EXT_ORV_VARIANCE_BIASED
   counts as VX_EXT_ORV_VARIANCE_UNBIASED. */
VX_API vx_status vxuZelImageMeanVariance(vx_context context, vx_image src, vx_ext_ORV_variance_t* settings, vx_scalar mean,
                                         vx_scalar variance);
VX_API vx_status vxuZelImageSpatialHistogram(vx_context context, vx_image src, vx_uint32 numPatterns, vx_uint32 gridX,
                                             vx_uint32 gridY, vx_float32 normFactor, vx_array histogram);
/* Unlike vxuMinMaxLoc, this has no scalars for the number of places found, so that number can only
   come from the arrays themselves. */
VX_API vx_status vxuZelMinMaxLoc(vx_context context, vx_image src, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                                 vx_array maxLoc);
/* The flag is a vx_uint8, so a test such as flags & 0x100 must not be passed directly: its value
   256 arrives as 0. Compare with 0 first. */
VX_API vx_status vxuZelImageMoments(vx_context context, vx_image src, vx_uint8 binary, vx_array moments);
/* The fill value and the connectivity are both vx_uint8 and adjacent: 255, 8 exchanged would fill
   with 8 and ask for a connectivity of 255. As the kernel runs before the call returns, the record
   may be a local variable of the caller. */
VX_API vx_status vxuZelFloodfill(vx_context context, vx_image src, vx_coordinates2d_t seed, vx_uint8 fillValue,
                                 vx_uint8 connectivity, vx_enum method, vx_image dst,
                                 vx_ext_ORV_connected_component_t* component);
/* Seeds may also be VX_TYPE_INT32. */
VX_API vx_status vxuZelImageSegmentationRegionGrow(vx_context context, vx_image src, vx_enum method,
                                                   vx_ext_ORV_region_grow_t settings, vx_image dst);

/* ---- Arithmetic --------------------------------------------------------------------------- */

VX_API vx_status vxuZelAbsDiff(vx_context context, vx_image src1, vx_image src2, vx_image dst);
/* A plain difference depends on the order of its images: 10 - 30 is -20, but 30 - 10 is 20. An
   absolute difference is 20 both ways. */
VX_API vx_status vxuZelImageDiff(vx_context context, vx_image src1, vx_image src2, vx_image dst);
/* There is no policy argument as in vxuAdd, so the caller cannot choose what happens on overflow.
   The choice matters: in eight bits, 200 + 100 gives 44 if it wraps and 255 if it saturates. */
VX_API vx_status vxuZelAddImage(vx_context context, vx_image src1, vx_image src2, vx_image dst);
VX_API vx_status vxuZelElementMultiply(vx_context context, vx_image src1, vx_image src2, vx_image dst);
/* The destination is an image apart from both sources, whereas vxuAccumulateSquareImage updates
   its accumulator in place. The shift is a plain number here and a vx_scalar there. */
VX_API vx_status vxuZelAddSquared(vx_context context, vx_image src1, vx_image src2, vx_int8 shift, vx_image dst);
VX_API vx_status vxuZelAddScalar(vx_context context, vx_image src, vx_scalar value, vx_image dst);
/* Factor and shift are both vx_scalar, so neither an exchange nor a wrong data type inside them
   shows when the caller is compiled. */
VX_API vx_status vxuZelMultiplyScalar(vx_context context, vx_image src, vx_scalar factor, vx_scalar shift, vx_image dst);
VX_API vx_status vxuZelOr(vx_context context, vx_image src1, vx_image src2, vx_matrix mask, vx_image dst);
VX_API vx_status vxuZelSetElements(vx_context context, vx_tensor src, vx_array value, vx_tensor mask, vx_tensor dst);
VX_API vx_status vxuZelAbsDiffValue(vx_context context, vx_tensor src, vx_array value, vx_tensor dst);

/* ---- Vectors, matrices and transforms ----------------------------------------------------- */

VX_API vx_status vxuZelDotProduct(vx_context context, vx_array a, vx_array b, vx_scalar result);
VX_API vx_status vxuZelBlockDotProduct(vx_context context, vx_image a, vx_image b, vx_scalar result);
VX_API vx_status vxuZelBitCount(vx_context context, vx_array src, vx_scalar count);
/* A Hamming distance is the number of bits that differ, which is the bit count of a XOR b: 1100
   and 1010 give 0110, hence 2. */
VX_API vx_status vxuZelHamming(vx_context context, vx_array a, vx_array b, vx_scalar distance);
/* The patch comes before the image that is searched. Both are vx_image, so the wrong order
   compiles. */
VX_API vx_status vxuZelSumOfAbsoluteDiffs(vx_context context, vx_image patch, vx_image src, vx_image dst);
/* The inverse lengths are the caller's to compute: for a = (3, 4) the length is 5 and the value
   0.2. A vector of zeros has no inverse length and needs a decision before the division. */
VX_API vx_status vxuZelSumOfSquaredDiffs(vx_context context, vx_array a, vx_float32 inverseLengthA, vx_matrix b,
                                         vx_array inverseLengthsB, vx_array distances);
/* With rows of pixels as matrix rows, the width of a must equal the height of b. If a is 3 wide
   and 2 high and b is 4 wide and 3 high, the product is 4 wide and 2 high. Exchanging a and b
   changes the result. */
VX_API vx_status vxuZelMatrixMultiply(vx_context context, vx_image a, vx_image b, vx_image product);
/* The type of factors does not matter if there is room for as many bytes. */
VX_API vx_status vxuZelSolver(vx_context context, vx_enum method, vx_matrix a, vx_array b, vx_array factors, vx_array x);
/* u may have any shape with enough elements. They come row by row, in rows as long as those of a. */
VX_API vx_status vxuZelSVD(vx_context context, vx_matrix a, vx_array w, vx_matrix u, vx_matrix vt);
VX_API vx_status vxuZelFFT(vx_context context, vx_image src, vx_enum direction, vx_image dst);
VX_API vx_status vxuZelDCT(vx_context context, vx_image src, vx_enum direction, vx_image dst);

/* ---- Corners, lines and regions ----------------------------------------------------------- */

VX_API vx_status vxuZelCornerFast(vx_context context, vx_image src, vx_matrix mask, vx_enum detector, vx_int32 barrier,
                                  vx_uint32 border, vx_uint32 nmsEnabled, vx_array corners, vx_array scores);
/* The settings are passed by value, so the caller's structure cannot change, unlike the one that
   vxuZelImageMeanVariance takes by pointer. */
VX_API vx_status vxuZelCornerHarris(vx_context context, vx_image src, vx_matrix mask, vx_enum detector,
                                    vx_ext_ORV_harris_corner_t settings, vx_array corners, vx_image response);
/* The unsigned border stands between two floats, and C converts silently: a threshold of 0.01
   passed in its place becomes a border of 0. */
VX_API vx_status vxuZelGoodFeatureToTrack(vx_context context, vx_image src, vx_float32 threshold, vx_uint32 border,
                                          vx_float32 minDistance, vx_array corners);
/* Refined corners stored as VX_TYPE_FLOAT32 need twice as many items as there are corners: 10
   corners take 20. The window is given by its halves, so do not pass its full width and height. */
VX_API vx_status vxuZelCornerRefineSubPix(vx_context context, vx_image src, vx_array corners, vx_uint32 halfWidth,
                                          vx_uint32 halfHeight, vx_uint32 maxIterations, vx_float32 epsilon, vx_array refined);
VX_API vx_status vxuZelBoundingRectangle(vx_context context, vx_array points, vx_array rectangle);
VX_API vx_status vxuZelHoughCircle(vx_context context, vx_image src, vx_uint32 minDistance, vx_uint32 cannyThreshold,
                                   vx_uint32 votes, vx_uint32 minRadius, vx_uint32 maxRadius, vx_array circles);
VX_API vx_status vxuZelHoughLine(vx_context context, vx_image src, vx_float32 threshold, vx_array lines);
/* The gradients come in one image, while vxuZelImageGradient writes dx and dy into two. The end of
   a vx_rectangle_t lies just outside it: start_x 10 and end_x 20 cover ten columns, 10 to 19. */
VX_API vx_status vxuZelImageDetectEdgePixels(vx_context context, vx_image gradients, vx_image magnitudes, vx_rectangle_t rect,
                                             vx_uint32 spacing, vx_float32 threshold, vx_array pixels);
/* The angle limit is a cosine, which falls as the angle grows: about 0.985 for 10 degrees and
   0.940 for 20. Allowing larger angles therefore means a smaller number. */
VX_API vx_status vxuZelImageDetectLineSegments(vx_context context, vx_pyramid src, vx_uint32 doBlur, vx_float32 maxAngleCos,
                                               vx_uint32 minLength, vx_uint32 minMagnitude, vx_array indices,
                                               vx_array segments);
/* The centre is a plain structure, but the direction is an OpenVX array, which has to be created
   and filled before the call. */
VX_API vx_status vxuZelFindMultipleMaxima(vx_context context, vx_image src, vx_coordinates2df_t centre, vx_array direction,
                                          vx_uint32 maxDistance, vx_int32 minGradient, vx_float32 minCos2, vx_array maxima);
/* Eight arrays follow the image, all of one handle type, so the compiler cannot detect two that
   are exchanged. An array that the chosen method leaves alone still has its place in the call. */
VX_API vx_status vxuZelMser(vx_context context, vx_enum method, vx_ext_ORV_mser_config_t settings, vx_image src, vx_array boxes,
                            vx_array counts, vx_array points, vx_array starts, vx_array variations, vx_array polarities,
                            vx_array nodeIds, vx_array nodeCounters);

/* ---- Descriptors and classes -------------------------------------------------------------- */

VX_API vx_status vxuZelGLBP(vx_context context, vx_image src, vx_uint32 radius, vx_uint32 samples, vx_image codes);
VX_API vx_status vxuZelExtractHOG(vx_context context, vx_ext_ORV_hog_config_t settings, vx_image magnitudes, vx_image angles,
                                  vx_tensor features);
/* Old and new centres are separate matrices. A caller that repeats the step until the centres
   settle must pass the new ones as centres the next time, or each call starts from the same place. */
VX_API vx_status vxuZelClusterEuclidean(vx_context context, vx_enum normed, vx_matrix points, vx_array indices,
                                        vx_matrix centres, vx_matrix newCentres, vx_array counts, vx_array clusters,
                                        vx_array distanceSums);
/* The usual polynomial kernel is (gamma * u.v + coef0) ^ degree: with gamma 0.5, u.v = 4, coef0 1
   and degree 2 it gives 9. Other kernels use fewer of these values, but the arguments still have
   to be filled. */
VX_API vx_status vxuZelSVMPredict2Class(vx_context context, vx_enum method, vx_uint32 degree, vx_float32 gamma,
                                        vx_float32 coef0, vx_matrix supportVectors, vx_array coefficients, vx_float32 rho,
                                        vx_matrix samples, vx_array confidences);

/* ---- Tracking ----------------------------------------------------------------------------- */

VX_API vx_status vxuZelTrackLKOpticalFlow(vx_context context, vx_image from, vx_image to, vx_pyramid fromPyramid,
                                          vx_pyramid toPyramid, vx_pyramid dxPyramid, vx_pyramid dyPyramid, vx_array points,
                                          vx_uint32 windowWidth, vx_uint32 windowHeight, vx_uint32 maxIterations,
                                          vx_array tracked, vx_array statuses);
VX_API vx_status vxuZelTrackBMOpticalFlow(vx_context context, vx_image from, vx_image to, vx_rectangle_t rect,
                                          vx_uint32 blockStep, vx_uint32 searchWidth, vx_uint32 searchHeight,
                                          vx_uint32 searchStep, vx_array blocks, vx_array matches);
VX_API vx_status vxuZelNCCPatch(vx_context context, vx_image src, vx_object_array patches, vx_enum method,
                                vx_ext_ORV_ncc_search_range_t range, vx_int32 minVariance, vx_int32 findSubPixels,
                                vx_array centres, vx_array places, vx_array scores, vx_array subPixels);
/* The window has no separate output: the array that gives the starting window also takes the final
   one. Keep a copy if the start is needed again. */
VX_API vx_status vxuZelMeanShift(vx_context context, vx_image weights, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                 vx_scalar iterations);
VX_API vx_status vxuZelConAdaTrack(vx_context context, vx_image weights, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                   vx_array box, vx_scalar iterations);
/* The history is both input and output and carries the state from frame to frame, so pass the same
   image each time. Timestamp and duration must share a unit. By the usual rule, at time 1000 with
   a duration of 300, entries older than 700 expire. */
VX_API vx_status vxuZelUpdateMotionHistory(vx_context context, vx_image mask, vx_int32 timestamp, vx_int32 duration,
                                           vx_image history);

/* ---- Transforms and poses ----------------------------------------------------------------- */

VX_API vx_status vxuZelGeomGetTransformMatrix(vx_context context, vx_enum method, vx_ext_ORV_correspondences_t* points,
                                              vx_float32 threshold, vx_uint32 fit, vx_matrix transform);
VX_API vx_status vxuZelGeomEvaluate(vx_context context, vx_enum method, vx_ext_ORV_correspondences_t* points, vx_matrix model,
                                    vx_float32 threshold, vx_array inliers, vx_array errors);
/* Three points do not fix a pose uniquely: up to four can fit them, which is why the result is an
   array. Further points are needed to choose among them. */
VX_API vx_status vxuZelGeom3PointPoseEstimate(vx_context context, vx_ext_ORV_correspondences_t* points, vx_array poses);
/* Both iteration limits are vx_int16, the lower one first, and cannot exceed 32767. The refined
   pose has its own matrix beside the starting pose. */
VX_API vx_status vxuZelGeomPoseRefine(vx_context context, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                      vx_int16 minIterations, vx_int16 maxIterations, vx_float32 stopCriteria,
                                      vx_matrix refinedPose, vx_scalar error);
#ifdef __cplusplus
/* The library exports this function only with C++ linkage. */
VX_EXPORT vx_status vxuZelGeomPoseEvaluateError(vx_context context, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                                vx_array projected, vx_array errors, vx_array inverseDepths,
                                                vx_array squaredErrors, vx_scalar error);
#endif
/* Projected points, errors, inverse depths and squared errors are the arrays that
   vxuZelGeomPoseEvaluateError takes before its error scalar. Evaluate first, then update; after
   the pose has changed, they belong to the old one. The pose is changed in place. */
VX_API vx_status vxuZelGeomPoseUpdate(vx_context context, vx_enum method, vx_array projected, vx_array errors,
                                      vx_array inverseDepths, vx_array squaredErrors, vx_matrix pose);
/* Normalized points are divided by depth before the camera is applied: (1, 2, 4) gives (0.25,
   0.5), and with a focal length of 100 and a centre of 50 the projected x is 75. The division also
   yields a number for points behind the camera, so consult inFront before using a result. */
VX_API vx_status vxuZelGeomProjectPoint(vx_context context, vx_matrix pose, vx_array camera, vx_matrix points,
                                        vx_matrix normalized, vx_matrix projected, vx_array inFront);
/* This and vxuZelGeomUndistortPoint work in opposite directions but have the same argument types,
   so calling the wrong one compiles. */
VX_API vx_status vxuZelGeomDistortPoint(vx_context context, vx_array camera, vx_matrix points, vx_matrix distorted);
VX_API vx_status vxuZelGeomUndistortPoint(vx_context context, vx_array camera, vx_matrix points, vx_matrix undistorted);
VX_API vx_status vxuZelICPJacobianErrorSE3(vx_context context, vx_image depth, vx_matrix points, vx_matrix pose,
                                           vx_array camera, vx_float32 threshold, vx_array squaredDistances, vx_array residuals,
                                           vx_matrix jacobian);
/* To get a mean, divide error by numPixels, but test the count first: it may be zero if no pixel
   overlaps. */
VX_API vx_status vxuZelJacobianSE2(vx_context context, vx_image reference, vx_array limits, vx_image src, vx_image dx,
                                   vx_image dy, vx_matrix products, vx_array errorProducts, vx_scalar error,
                                   vx_scalar numPixels);

/* ---- Depth images ------------------------------------------------------------------------- */

VX_API vx_status vxuZelConvertDepthImageToPointCloud(vx_context context, vx_image depth, vx_array inverseCamera,
                                                     vx_image points);
/* The inverse camera turns a depth pixel into a point, rotation and translation move it, and the
   second camera projects it again. The inverse comes first in the call as well; all four are
   vx_array, so their order is not checked. */
VX_API vx_status vxuZelRegisterDepthImage(vx_context context, vx_image depth, vx_array inverseCamera, vx_array camera,
                                          vx_array rotation, vx_array translation, vx_image registered);
/* Depth is inversely proportional to disparity: twice the disparity means half the depth, and a
   disparity of 0 has no finite depth. */
VX_API vx_status vxuZelUndistortDisparityConvertDepth(vx_context context, vx_image disparity, vx_image mask,
                                                      vx_image distortion, vx_uint32 toDepth, vx_array alpha, vx_array c,
                                                      vx_image dst);
/* A block has 8 * 8 * 8 = 512 voxels, so 10 blocks have 5120. The voxels are the running state
   into which each depth image is merged, so keep the same matrix between calls. maxWeight is a
   vx_int16 and ends at 32767. */
VX_API vx_status vxuZelDepthFusion8x8x8xN(vx_context context, vx_array blocks, vx_image depth, vx_array camera,
                                          vx_int16 maxWeight, vx_matrix voxels);

#endif
