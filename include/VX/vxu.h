/* Functions that run a standard kernel at once, in the calling thread, on the processor that vxSetImmediateModeTarget chose.
   vx_nodes.h describes their arguments. Only the mean, the deviation, the scale of vxuMultiply and the shift of vxuConvertDepth
   are plain values here. Filters take the pixels beyond the edge from VX_CONTEXT_IMMEDIATE_BORDER, at first
   VX_BORDER_UNDEFINED as in a new node.

   A positive result comes from the vision functions (zelStatus in zel/zel_types.h) and is a failure too. */
#ifndef VXU_H
#define VXU_H

#include <VX/vx_types.h>

/* ---- Pixels ------------------------------------------------------------------------------- */

VX_API vx_status vxuAbsDiff(vx_context context, vx_image in1, vx_image in2, vx_image out);
VX_API vx_status vxuAdd(vx_context context, vx_image in1, vx_image in2, vx_enum policy, vx_image out);
VX_API vx_status vxuSubtract(vx_context context, vx_image in1, vx_image in2, vx_enum policy, vx_image out);
VX_API vx_status vxuMultiply(vx_context context, vx_image in1, vx_image in2, vx_float32 scale, vx_enum overflow_policy,
                             vx_enum rounding_policy, vx_image out);
VX_API vx_status vxuMax(vx_context context, vx_image in1, vx_image in2, vx_image out);
VX_API vx_status vxuMin(vx_context context, vx_image in1, vx_image in2, vx_image out);
VX_API vx_status vxuAnd(vx_context context, vx_image in1, vx_image in2, vx_image out);
VX_API vx_status vxuOr(vx_context context, vx_image in1, vx_image in2, vx_image out);
VX_API vx_status vxuXor(vx_context context, vx_image in1, vx_image in2, vx_image out);
VX_API vx_status vxuNot(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuAccumulateImage(vx_context context, vx_image input, vx_image accum);
VX_API vx_status vxuAccumulateSquareImage(vx_context context, vx_image input, vx_scalar shift, vx_image accum);
VX_API vx_status vxuAccumulateWeightedImage(vx_context context, vx_image input, vx_scalar alpha, vx_image accum);
VX_API vx_status vxuMagnitude(vx_context context, vx_image grad_x, vx_image grad_y, vx_image mag);
VX_API vx_status vxuPhase(vx_context context, vx_image grad_x, vx_image grad_y, vx_image orientation);
VX_API vx_status vxuTableLookup(vx_context context, vx_image input, vx_lut lut, vx_image output);
VX_API vx_status vxuThreshold(vx_context context, vx_image input, vx_threshold thresh, vx_image output);
VX_API vx_status vxuConvertDepth(vx_context context, vx_image input, vx_image output, vx_enum policy, vx_int32 shift);

/* ---- Colour ------------------------------------------------------------------------------- */

VX_API vx_status vxuColorConvert(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuChannelExtract(vx_context context, vx_image input, vx_enum channel, vx_image output);
/* The output may be larger than the first plane: the rest of it stays as it was. */
VX_API vx_status vxuChannelCombine(vx_context context, vx_image plane0, vx_image plane1, vx_image plane2, vx_image plane3,
                                   vx_image output);

/* ---- Filters ------------------------------------------------------------------------------ */

VX_API vx_status vxuBox3x3(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuGaussian3x3(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuMedian3x3(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuDilate3x3(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuErode3x3(vx_context context, vx_image input, vx_image output);
/* Neither output may be null here. */
VX_API vx_status vxuSobel3x3(vx_context context, vx_image input, vx_image output_x, vx_image output_y);
/* The output may also be U16, for results from 0 to 32767: it gets the same bits as S16. */
VX_API vx_status vxuConvolve(vx_context context, vx_image input, vx_convolution conv, vx_image output);
VX_API vx_status vxuNonLinearFilter(vx_context context, vx_enum function, vx_image input, vx_matrix mask, vx_image output);
VX_API vx_status vxuBilateralFilter(vx_context context, vx_tensor src, vx_int32 diameter, vx_float32 sigmaSpace,
                                    vx_float32 sigmaValues, vx_tensor dst);
VX_API vx_status vxuCannyEdgeDetector(vx_context context, vx_image input, vx_threshold hyst, vx_int32 gradient_size,
                                      vx_enum norm_type, vx_image output);

/* ---- Statistics --------------------------------------------------------------------------- */

VX_API vx_status vxuHistogram(vx_context context, vx_image input, vx_distribution distribution);
VX_API vx_status vxuEqualizeHist(vx_context context, vx_image input, vx_image output);
VX_API vx_status vxuIntegralImage(vx_context context, vx_image input, vx_image output);
/* Of the whole image, whatever its valid region. */
VX_API vx_status vxuMeanStdDev(vx_context context, vx_image input, vx_float32* mean, vx_float32* stddev);
VX_API vx_status vxuMinMaxLoc(vx_context context, vx_image input, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                              vx_array maxLoc, vx_scalar minCount, vx_scalar maxCount);

/* ---- Features ----------------------------------------------------------------------------- */

/* num_corners may not be null here. */
VX_API vx_status vxuHarrisCorners(vx_context context, vx_image input, vx_scalar strength_thresh, vx_scalar min_distance,
                                  vx_scalar sensitivity, vx_int32 gradient_size, vx_int32 block_size, vx_array corners,
                                  vx_scalar num_corners);
VX_API vx_status vxuFastCorners(vx_context context, vx_image input, vx_scalar strength_thresh, vx_bool nonmax_suppression,
                                vx_array corners, vx_scalar num_corners);
/* Points may be any items that begin with x and y as whole numbers, such as VX_TYPE_COORDINATES2D. Results are as much of a
   VX_TYPE_KEYPOINT as fits into an item. */
VX_API vx_status vxuOpticalFlowPyrLK(vx_context context, vx_pyramid old_images, vx_pyramid new_images, vx_array old_points,
                                     vx_array new_points_estimates, vx_array new_points, vx_enum termination, vx_scalar epsilon,
                                     vx_scalar num_iterations, vx_scalar use_initial_estimate, vx_size window_dimension);
VX_API vx_status vxuMatchTemplate(vx_context context, vx_image src, vx_image templateImage, vx_enum matchingMethod,
                                  vx_image output);
VX_API vx_status vxuLBP(vx_context context, vx_image in, vx_enum format, vx_int8 kernel_size, vx_image out);
VX_API vx_status vxuNonMaxSuppression(vx_context context, vx_image input, vx_image mask, vx_int32 win_size, vx_image output);
VX_API vx_status vxuHOGCells(vx_context context, vx_image input, vx_int32 cell_width, vx_int32 cell_height, vx_int32 num_bins,
                             vx_tensor magnitudes, vx_tensor bins);
VX_API vx_status vxuHOGFeatures(vx_context context, vx_image input, vx_tensor magnitudes, vx_tensor bins,
                                const vx_hog_t* params, vx_size hog_param_size, vx_tensor features);
VX_API vx_status vxuHoughLinesP(vx_context context, vx_image input, const vx_hough_lines_p_t* params, vx_array lines_array,
                                vx_scalar num_lines);

/* ---- Sizes, pyramids and warps ------------------------------------------------------------ */

VX_API vx_status vxuScaleImage(vx_context context, vx_image src, vx_image dst, vx_enum type);
/* With the target "ref" and a kernel size of 5, pixel x always lies at 2x. */
VX_API vx_status vxuHalfScaleGaussian(vx_context context, vx_image input, vx_image output, vx_int32 kernel_size);
VX_API vx_status vxuGaussianPyramid(vx_context context, vx_image input, vx_pyramid gaussian);
VX_API vx_status vxuLaplacianPyramid(vx_context context, vx_image input, vx_pyramid laplacian, vx_image output);
VX_API vx_status vxuLaplacianReconstruct(vx_context context, vx_pyramid laplacian, vx_image input, vx_image output);
/* The output may be larger or smaller than that for which the table was made. */
VX_API vx_status vxuRemap(vx_context context, vx_image input, vx_remap table, vx_enum policy, vx_image output);
VX_API vx_status vxuWarpAffine(vx_context context, vx_image input, vx_matrix matrix, vx_enum type, vx_image output);
VX_API vx_status vxuWarpPerspective(vx_context context, vx_image input, vx_matrix matrix, vx_enum type, vx_image output);

/* ---- Tensors ------------------------------------------------------------------------------ */

VX_API vx_status vxuTensorMultiply(vx_context context, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                   vx_enum overflow_policy, vx_enum rounding_policy, vx_tensor output);
VX_API vx_status vxuTensorAdd(vx_context context, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output);
VX_API vx_status vxuTensorSubtract(vx_context context, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output);
VX_API vx_status vxuTensorTableLookup(vx_context context, vx_tensor input1, vx_lut lut, vx_tensor output);
VX_API vx_status vxuTensorTranspose(vx_context context, vx_tensor input, vx_tensor output, vx_size dimension1,
                                    vx_size dimension2);
VX_API vx_status vxuTensorConvertDepth(vx_context context, vx_tensor input, vx_enum policy, vx_scalar norm, vx_scalar offset,
                                       vx_tensor output);
VX_API vx_status vxuTensorMatrixMultiply(vx_context context, vx_tensor input1, vx_tensor input2, vx_tensor input3,
                                         const vx_tensor_matrix_multiply_params_t* matrix_multiply_params, vx_tensor output);

/* ---- Control ------------------------------------------------------------------------------ */

VX_API vx_status vxuCopy(vx_context context, vx_reference input, vx_reference output);

#endif
