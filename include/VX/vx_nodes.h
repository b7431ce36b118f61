/* Nodes of the standard kernels. Each function binds its arguments to the parameters of a new node. The caller releases the
   node, the graph keeps it. Null when the graph is null or a handle is of the wrong type. Missing objects and most wrong
   formats, sizes and values are found when the graph is verified, others when it runs, such as a Sobel filter without outputs.
   Plain values are copied, so a settings structure need not outlive the call. Each value becomes a scalar and a parameter of
   the node, in the order of the arguments. In its place vxSetParameterByIndex binds a scalar that the program changes from
   frame to frame, or that the graph computes.

   The functions of vxu.h run the same kernels at once, but for vxSelectNode and vxScalarOperationNode.

   Where nothing else is said, images are U8, and all have one size. Outputs are not to be inputs too. Filters take the pixels
   beyond the edge from VX_NODE_BORDER. A new node has VX_BORDER_UNDEFINED: the edge repeats, but vxGaussian3x3Node takes the
   weighted mean of the pixels inside the image, and vxSobel3x3Node leaves the edge of its output as it was: 0 in a new image.

   Virtual outputs may be created without a size, except for vxScaleImageNode and the two warps, and without a format, except
   for vxConvertDepthNode, vxColorConvertNode and vxChannelCombineNode. Without one, vxAddNode, vxSubtractNode, vxMultiplyNode
   and vxConvolveNode make S16 of U8 images, too, which U8 filters refuse. A capacity of 0 becomes 100 corners or lines. */
#ifndef VX_NODES_H
#define VX_NODES_H

#include <VX/vx_types.h>

/* ---- Pixels ------------------------------------------------------------------------------- */

/* Inputs are U8 or S16. The output of two U8 images is U8; otherwise it is S16. */
VX_API vx_node vxAbsDiffNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out);
/* Inputs are U8 or S16. The sum or difference of two U8 images may be U8 or S16; otherwise it is S16. */
VX_API vx_node vxAddNode(vx_graph graph, vx_image in1, vx_image in2, vx_enum policy, vx_image out);
VX_API vx_node vxSubtractNode(vx_graph graph, vx_image in1, vx_image in2, vx_enum policy, vx_image out);
/* in1 * in2 * scale, in formats as above. The scale is VX_TYPE_FLOAT32 and above 0. With a power of two up to 1, results are
   always rounded to the nearest number, and with 1 / 255 to zero; only other scales follow the rounding policy. */
VX_API vx_node vxMultiplyNode(vx_graph graph, vx_image in1, vx_image in2, vx_scalar scale, vx_enum overflow_policy,
                              vx_enum rounding_policy, vx_image out);
/* Both inputs and the output are U8 or S16. The second input may be larger. */
VX_API vx_node vxMaxNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out);
VX_API vx_node vxMinNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out);
VX_API vx_node vxAndNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out);
VX_API vx_node vxOrNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out);
VX_API vx_node vxXorNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out);
VX_API vx_node vxNotNode(vx_graph graph, vx_image input, vx_image output);
/* Add to an S16 accumulator: the image, or its square shifted right by 0 to 15 bits (VX_TYPE_UINT32). Sums stop at 32767.
   vxAccumulateImageNode also takes a larger accumulator. */
VX_API vx_node vxAccumulateImageNode(vx_graph graph, vx_image input, vx_image accum);
VX_API vx_node vxAccumulateSquareImageNode(vx_graph graph, vx_image input, vx_scalar shift, vx_image accum);
/* A running average: alpha * input + (1 - alpha) * accum, in U8. Alpha is VX_TYPE_FLOAT32, from 0 to 1, and rounded to 1 / 256.
   The average stops up to 0.5 / alpha levels short of a picture that stays the same. A run also takes a computed alpha that
   lies just below 0, or above 1. A verification, such as that of vxScheduleGraph, only does so if the graph computes it. */
VX_API vx_node vxAccumulateWeightedImageNode(vx_graph graph, vx_image input, vx_scalar alpha, vx_image accum);
/* Gradients are S16. The magnitude is S16; the phase is U8, with 256 steps for a full turn: 0 where the image gets brighter to
   the right, 64 where it gets brighter downwards. */
VX_API vx_node vxMagnitudeNode(vx_graph graph, vx_image grad_x, vx_image grad_y, vx_image mag);
VX_API vx_node vxPhaseNode(vx_graph graph, vx_image grad_x, vx_image grad_y, vx_image orientation);
/* U8 or S16, like the table's entries. Where the table has no entry for a pixel, a U8 output becomes 0, and an S16 output stays
   as it was. */
VX_API vx_node vxTableLookupNode(vx_graph graph, vx_image input, vx_lut lut, vx_image output);
/* The input is U8 or S16, the output U8. Pixels above the threshold become its true value; a range includes both limits. The
   output may be larger: the rest of it stays as it was. */
VX_API vx_node vxThresholdNode(vx_graph graph, vx_image input, vx_threshold thresh, vx_image output);
/* Between 8, 16 and 32 bits. The shift (VX_TYPE_INT32, 0 to 31) goes left to more bits and right to fewer. U8 to S16 always
   saturates. */
VX_API vx_node vxConvertDepthNode(vx_graph graph, vx_image input, vx_image output, vx_enum policy, vx_scalar shift);

/* ---- Colour ------------------------------------------------------------------------------- */

/* The formats of the two images choose the conversion: from any but YUV4 to RGB, RGBX, NV12, IYUV or YUV4, and from NV12 to
   NV21. A node refuses two images of the same format. Width and height are even. Set VX_IMAGE_SPACE of the YUV image: a new one
   has BT.709, but cameras usually deliver BT.601. VX_IMAGE_RANGE changes nothing. Fractions are dropped, so each round to NV12
   and back may darken colours by a level or two. vxZelColorConvertNode makes grey from RGB. */
VX_API vx_node vxColorConvertNode(vx_graph graph, vx_image input, vx_image output);
/* The output has the channel's own size: U and V are smaller than the image, except in YUV4. */
VX_API vx_node vxChannelExtractNode(vx_graph graph, vx_image input, vx_enum channel, vx_image output);
/* The output's format chooses how many planes it takes: R, G, B and A, or Y, U and V, each of the size that
   vxChannelExtractNode gives. The others are null. */
VX_API vx_node vxChannelCombineNode(vx_graph graph, vx_image plane0, vx_image plane1, vx_image plane2, vx_image plane3,
                                    vx_image output);

/* ---- Filters ------------------------------------------------------------------------------ */

VX_API vx_node vxBox3x3Node(vx_graph graph, vx_image input, vx_image output);
VX_API vx_node vxGaussian3x3Node(vx_graph graph, vx_image input, vx_image output);
VX_API vx_node vxMedian3x3Node(vx_graph graph, vx_image input, vx_image output);
VX_API vx_node vxDilate3x3Node(vx_graph graph, vx_image input, vx_image output);
VX_API vx_node vxErode3x3Node(vx_graph graph, vx_image input, vx_image output);
/* Gradients are S16. One of them may be null. */
VX_API vx_node vxSobel3x3Node(vx_graph graph, vx_image input, vx_image output_x, vx_image output_y);
/* The output is U8 or S16. The first coefficient is for the pixel at the lower right, the last one for the upper left. The sum
   is divided by VX_CONVOLUTION_SCALE, at first 1. */
VX_API vx_node vxConvolveNode(vx_graph graph, vx_image input, vx_convolution conv, vx_image output);
/* Takes the pixels where the mask is not 0: VX_TYPE_UINT8, at most 9 x 9 elements. */
VX_API vx_node vxNonLinearFilterNode(vx_graph graph, vx_enum function, vx_image input, vx_matrix mask, vx_image output);
/* Tensors have the dimensions width and height, or 3, width and height. The diameter is 5, 7 or 9, and at most the width and
   the height. Sigmas are above 0 and at most 20; sigmaValues counts stored numbers, of which VX_TYPE_INT16 has 256 for 1. */
VX_API vx_node vxBilateralFilterNode(vx_graph graph, vx_tensor src, vx_int32 diameter, vx_float32 sigmaSpace,
                                     vx_float32 sigmaValues, vx_tensor dst);
/* Edges are 255. The threshold is a range: lines begin above its upper value and end below the lower one. The gradient size is
   3, 5 or 7: a sharp edge from black to white has a gradient of 1020, 12240 or 163200. No threshold counts more than 32767.
   Beyond the image its outermost pixels repeat, whatever VX_NODE_BORDER says. */
VX_API vx_node vxCannyEdgeDetectorNode(vx_graph graph, vx_image input, vx_threshold hyst, vx_int32 gradient_size,
                                       vx_enum norm_type, vx_image output);

/* ---- Statistics --------------------------------------------------------------------------- */

VX_API vx_node vxHistogramNode(vx_graph graph, vx_image input, vx_distribution distribution);
VX_API vx_node vxEqualizeHistNode(vx_graph graph, vx_image input, vx_image output);
/* The output is U32. Each sum includes the pixel itself. */
VX_API vx_node vxIntegralImageNode(vx_graph graph, vx_image input, vx_image output);
/* Results are VX_TYPE_FLOAT32. The deviation of a plain picture is about 2e-20, not 0. */
VX_API vx_node vxMeanStdDevNode(vx_graph graph, vx_image input, vx_scalar mean, vx_scalar stddev);
/* U8 or S16. Values have the type of the pixels, places are VX_TYPE_COORDINATES2D, counts VX_TYPE_UINT32. A count may be larger
   than the array of places. Every result may be null. */
VX_API vx_node vxMinMaxLocNode(vx_graph graph, vx_image input, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                               vx_array maxLoc, vx_scalar minCount, vx_scalar maxCount);

/* ---- Features ----------------------------------------------------------------------------- */

/* Corners are VX_TYPE_KEYPOINT, row by row. Their number is VX_TYPE_SIZE or VX_TYPE_UINT32 and may be null. The other scalars
   are VX_TYPE_FLOAT32. */

/* The strongest corners for which the array has room, and their number. The distance is 0 to 30 pixels, the sensitivity 0.04 to
   0.15; both sizes are 3, 5 or 7. Good thresholds for well-lit photographs of up to some 2 megapixels are about 0.0001 with
   gradient size 3, 0.005 with 5 and 0.5 with 7. 0 gives the strongest corners in any light. */
VX_API vx_node vxHarrisCornersNode(vx_graph graph, vx_image input, vx_scalar strength_thresh, vx_scalar min_distance,
                                   vx_scalar sensitivity, vx_int32 gradient_size, vx_int32 block_size, vx_array corners,
                                   vx_scalar num_corners);
/* The first corners for which the array has room. The threshold is a difference in brightness, above 0 and below 256. */
VX_API vx_node vxFastCornersNode(vx_graph graph, vx_image input, vx_scalar strength_thresh, vx_bool nonmax_suppression,
                                 vx_array corners, vx_scalar num_corners);
/* Points are VX_TYPE_KEYPOINT, rounded to whole pixels; vxZelTrackLKOpticalFlowNode keeps fractions. Those that are lost get
   the tracking status 0; the next search looks for them again, unless the program leaves them out. Without estimates, pass the
   old points twice. The scalars are VX_TYPE_FLOAT32, VX_TYPE_UINT32 and VX_TYPE_BOOL. The window is at least 4 pixels wide. The
   new pyramid has the levels of the old one, and may have more. Follow corners: points on plain ground may jump, also in a
   still scene. */
VX_API vx_node vxOpticalFlowPyrLKNode(vx_graph graph, vx_pyramid old_images, vx_pyramid new_images, vx_array old_points,
                                      vx_array new_points_estimates, vx_array new_points, vx_enum termination,
                                      vx_scalar epsilon, vx_scalar num_iterations, vx_scalar use_initial_estimate,
                                      vx_size window_dimension);
/* The output is S16: how well the template fits with its upper left corner at each pixel. It has a pixel for each place where
   the template lies inside the image; elsewhere a larger one has the worst score. The lowest is the best, but the highest with
   VX_COMPARE_CCORR_NORM. VX_COMPARE_L2 tells similar places apart best: it is the mean of the squared differences. That of
   VX_COMPARE_L1 is of the differences, and 32767 is a correlation of 1. Scores are cut to whole numbers up to 32767, so a
   template without any pattern has its best score in many places. With little contrast, as in fog, VX_COMPARE_L2_NORM gives 0
   in many places or everywhere, and VX_COMPARE_L2 finds the right one. VX_COMPARE_CCORR is refused, and so are templates of
   more than 65535 pixels. */
VX_API vx_node vxMatchTemplateNode(vx_graph graph, vx_image src, vx_image templateImage, vx_enum matchingMethod,
                                   vx_image output);
/* The kernel size is 3 or 5; VX_MLBP takes only 5. The lowest bit is for the pixel at the upper left, the next ones follow
   clockwise. VX_ULBP gives 9 for all patterns that change more than twice. Pixels at the edge have no pattern. The output may
   be larger. */
VX_API vx_node vxLBPNode(vx_graph graph, vx_image in, vx_enum format, vx_int8 kernel_size, vx_image out);
/* U8 or S16. Pixels that are not the largest in their window get the lowest value of their format. The window size is odd. The
   mask may be null; where it is not 0, pixels are copied and suppress no others. Where the window leaves the image, a U8 output
   stays as it was. */
VX_API vx_node vxNonMaxSuppressionNode(vx_graph graph, vx_image input, vx_image mask, vx_int32 win_size, vx_image output);
/* For each cell, row by row, a magnitude (VX_TYPE_INT16) and num_bins bins (VX_TYPE_INT8) for a full turn, which begins as in
   vxPhaseNode. Tensors for HOG may have any dimensions with enough room. Each pixel adds the length of its gradient divided by
   the area of the cell, rounded down: in cells of 8 x 8 pixels only gradients from 64 on count, and with cells of 16 x 16
   nearly all features are 0. vxZelExtractHOGNode counts every gradient. A gradient is the difference between the pixels on both
   sides. Cells at the right and at the bottom may reach beyond the image. */
VX_API vx_node vxHOGCellsNode(vx_graph graph, vx_image input, vx_int32 cell_width, vx_int32 cell_height, vx_int32 num_bins,
                              vx_tensor magnitudes, vx_tensor bins);
/* Takes what vxHOGCellsNode makes of the same image. Each cell with neighbours to the right and below gets num_bins features,
   row by row, for the block that it begins: at most 2 x 2 cells, of which none adds more than the threshold. Features are
   VX_TYPE_INT16 and mostly below 1, so their tensor needs a fixed-point position, such as 8. The block stride, the window and
   hog_param_size are not used. */
VX_API vx_node vxHOGFeaturesNode(vx_graph graph, vx_image input, vx_tensor magnitudes, vx_tensor bins, const vx_hog_t* params,
                                 vx_size hog_param_size, vx_tensor features);
/* Finds lines of pixels that are not 0, such as edges. Lines are VX_TYPE_LINE_2D, as many as the array has room for; their
   number is VX_TYPE_SIZE or VX_TYPE_UINT32. */
VX_API vx_node vxHoughLinesPNode(vx_graph graph, vx_image input, const vx_hough_lines_p_t* params, vx_array lines_array,
                                 vx_scalar num_lines);

/* ---- Sizes, pyramids and warps ------------------------------------------------------------ */

/* The output keeps its own size. */
VX_API vx_node vxScaleImageNode(vx_graph graph, vx_image src, vx_image dst, vx_enum type);
/* Half the size, rounded up; an output that is rounded down gets all but the last column or row. The kernel size is 1, 3 or 5.
   Pixel x lies at 2x + 1 of an even width, and at 2x if that is odd or the kernel size is 3; rows likewise. */
VX_API vx_node vxHalfScaleGaussianNode(vx_graph graph, vx_image input, vx_image output, vx_int32 kernel_size);
/* The first level is the image itself. Pixels of halved levels lie as above with a kernel size of 5. Fractions are dropped, so
   each of them is half a gray value darker than the one before: weights that add up to 255 no longer do so further down. */
VX_API vx_node vxGaussianPyramidNode(vx_graph graph, vx_image input, vx_pyramid gaussian);
/* Images are U8 or S16, levels S16 and always halved. The small image is what remains below the last level: half its size,
   rounded up. Unchanged levels give back the exact picture, for S16 if its pixels lie between -16384 and 16384. Levels that
   were stored by earlier versions of this library don't fit. */
VX_API vx_node vxLaplacianPyramidNode(vx_graph graph, vx_image input, vx_pyramid laplacian, vx_image output);
VX_API vx_node vxLaplacianReconstructNode(vx_graph graph, vx_pyramid laplacian, vx_image input, vx_image output);

/* The next three take no VX_INTERPOLATION_AREA. Pixels from beyond the input are black, also with VX_BORDER_REPLICATE, or have
   the value of VX_BORDER_CONSTANT. */

/* The images have the sizes for which the table was made. */
VX_API vx_node vxRemapNode(vx_graph graph, vx_image input, vx_remap table, vx_enum policy, vx_image output);
/* The matrix (VX_TYPE_FLOAT32) leads from the output to the input. Its elements in memory are m[0] to m[5]: pixel (x, y) comes
   from (m[0] * x + m[2] * y + m[4], m[1] * x + m[3] * y + m[5]). The output keeps its own size. */
VX_API vx_node vxWarpAffineNode(vx_graph graph, vx_image input, vx_matrix matrix, vx_enum type, vx_image output);
/* The same with nine elements: m[0] * x + m[3] * y + m[6] and m[1] * x + m[4] * y + m[7], both divided by
   m[2] * x + m[5] * y + m[8]. vxZelWarpPerspectiveNode takes the matrices that other nodes make; this one wants them
   transposed. With bilinear interpolation the last column and row of the input are missing, even in an image that stays as it
   is, unless the border is constant. */
VX_API vx_node vxWarpPerspectiveNode(vx_graph graph, vx_image input, vx_matrix matrix, vx_enum type, vx_image output);

/* ---- Tensors ------------------------------------------------------------------------------ */

/* Elements are VX_TYPE_UINT8 or VX_TYPE_INT8 with fixed-point position 0, or VX_TYPE_INT16 with position 8. But for
   vxTensorConvertDepthNode, an output of VX_TYPE_INT16 may have position 0 as well. Its elements count 256 for 1 all the same,
   so use position 8 if another of these kernels reads it.

   In products, sums and differences, a dimension with a single element repeats as often as the other input needs. VX_TYPE_UINT8
   may have any position there that both inputs share; the scale of a product has to make up for it. */

/* The scale is VX_TYPE_FLOAT32. */
VX_API vx_node vxTensorMultiplyNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                    vx_enum overflow_policy, vx_enum rounding_policy, vx_tensor output);
VX_API vx_node vxTensorAddNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output);
VX_API vx_node vxTensorSubtractNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output);
/* Not for VX_TYPE_INT8. */
VX_API vx_node vxTensorTableLookupNode(vx_graph graph, vx_tensor input1, vx_lut lut, vx_tensor output);
/* Exchanges two dimensions. */
VX_API vx_node vxTensorTransposeNode(vx_graph graph, vx_tensor input, vx_tensor output, vx_size dimension1, vx_size dimension2);
/* (input - offset) / norm, both VX_TYPE_FLOAT32. */
VX_API vx_node vxTensorConvertDepthNode(vx_graph graph, vx_tensor input, vx_enum policy, vx_scalar norm, vx_scalar offset,
                                        vx_tensor output);
/* input1 * input2 + input3, which may be null. Dimensions are columns, then rows. */
VX_API vx_node vxTensorMatrixMultiplyNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_tensor input3,
                                          const vx_tensor_matrix_multiply_params_t* matrix_multiply_params, vx_tensor output);

/* ---- Control ------------------------------------------------------------------------------ */

/* Copies the contents of any data object into one of the same kind and size. Only tensors may have another shape or fixed-point
   position, but not for vxuCopy: the elements keep their type and order, and what the output has beyond them stays. */
VX_API vx_node vxCopyNode(vx_graph graph, vx_reference input, vx_reference output);
/* Copies one of two objects of the same kind and size, like vxCopyNode. The condition is VX_TYPE_BOOL. */
VX_API vx_node vxSelectNode(vx_graph graph, vx_scalar condition, vx_reference true_value, vx_reference false_value,
                            vx_reference output);
/* a operation b. Comparisons and logical operations give VX_TYPE_BOOL, the others the output's own type. Whole quotients are
   rounded down, and a division by 0 gives 0. The difference of two unsigned numbers is never below 0, whatever the output. */
VX_API vx_node vxScalarOperationNode(vx_graph graph, vx_enum scalar_operation, vx_scalar a, vx_scalar b, vx_scalar output);

#endif
