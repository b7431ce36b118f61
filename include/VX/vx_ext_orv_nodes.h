/* Nodes of the library's own kernels, made like those of vx_nodes.h. The functions of vxu_ext_orv.h run the same kernels at
   once.

   Where nothing else is said, images are U8 and all have one size. Results in arrays replace the items of earlier runs; a
   search gives as many as there is room for. Places are VX_TYPE_COORDINATES2D. All other items, elements of matrices and
   scalars are VX_TYPE_FLOAT32, and "8 numbers" are 8 of these. Matrices are filled row by row. */
#ifndef VX_EXT_ORV_NODES_H
#define VX_EXT_ORV_NODES_H

#include <VX/vx_ext_orv.h>

/* ---- Filters ------------------------------------------------------------------------------ */

/* VX_NODE_BORDER only matters to vxZelFilterConvolveNode and to Sobel filters of 5x5 and 7x7. Without a border Sobel filters
   leave a frame as wide as half the window unwritten, and so do 2D correlations and gradients. In a new image it is 0. Box and
   bilateral filters repeat the edge; Gaussian ones take the weighted mean of the pixels inside the image. */

/* U8 with a size of 5 or 11, F32 with any. */
VX_API vx_node vxZelFilterBoxNode(vx_graph graph, vx_image src, vx_int32 filterSize, vx_image dst);
/* U8; with VX_EXT_ORV_GAUSSIAN_5x5 also S16 and S32. */
VX_API vx_node vxZelFilterGaussianNode(vx_graph graph, vx_image src, vx_enum kernelSize, vx_image dst);
/* sigmaIntensity is in gray values, and sigmaSpatial in pixels. For VX_EXT_ORV_BILATERAL_RECURSIVE both are parts, usually
   below 1: of 255 gray values, and of the image's width and height. */
VX_API vx_node vxZelFilterBilateralNode(vx_graph graph, vx_image src, vx_float32 sigmaIntensity, vx_float32 sigmaSpatial,
                                        vx_enum filterType, vx_image dst);
/* S16. A frame as wide as half the window is copied from the source. */
VX_API vx_node vxZelFilterMedianNode(vx_graph graph, vx_image src, vx_uint32 windowWidth, vx_uint32 windowHeight, vx_image dst);
/* An even windowSize stands for the next odd one. */
VX_API vx_node vxZelFilterDilateNode(vx_graph graph, vx_image src, vx_uint32 windowSize, vx_image dst);
VX_API vx_node vxZelFilterErodeNode(vx_graph graph, vx_image src, vx_uint32 windowSize, vx_image dst);
/* Turns the kernel by half a turn, as convolutions do. Weights are VX_TYPE_INT16. Sums are shifted right by the shift, with
   rounding, or left when it is negative. The output is U8 or S16. An undefined border repeats the edge. */
VX_API vx_node vxZelFilterConvolveNode(vx_graph graph, vx_image src, vx_matrix kernel, vx_int8 shift, vx_image dst);
/* VX_EXT_ORV_CORRELATION_2D takes U8 and a square of weights. VX_TYPE_INT8 gives U8 or S16, with a shift as above; 3 x 3
   weights into U8 divide by 16 when the shift is 0. VX_TYPE_FLOAT32 gives F32 without a shift.

   VX_EXT_ORV_CORRELATION_SEPARABLE takes a line of weights, and zeros beyond the image. For U8 they are VX_TYPE_INT8, those for
   the columns stand in kernel2, and sums are divided by 4 to the power of the shift. For S16 they are VX_TYPE_INT16 in
   32768ths, the same for rows and columns, without a shift. Otherwise kernel2 is null. */
VX_API vx_node vxZelFilterCorrelationNode(vx_graph graph, vx_image src, vx_matrix kernel, vx_matrix kernel2, vx_int8 shift,
                                          vx_enum method, vx_image dst);
/* S16 images into S32, with a pixel for each place where the kernel, turned by half a turn, lies inside the source. */
VX_API vx_node vxZelConvValidNode(vx_graph graph, vx_image src, vx_image kernelImage, vx_image dst);
/* Subtracts the mean of the pixels around, and divides by their deviation when the flag is not 0. U8 gives S8, F32 gives F32.
   Divided numbers are small, so S8 leaves little of them. */
VX_API vx_node vxZelNormalizeLocalBoxNode(vx_graph graph, vx_image src, vx_uint32 boxWidth, vx_uint32 boxHeight,
                                          vx_uint32 deviationFlag, vx_image dst);
/* VX_EXT_ORV_SOBEL_3x3 gives U8 edges in dst. The others give S16 gradients, along x in dst and along y in dst2, which may be
   null. A slope of 1 gives 128 with 5x5, and 2048 with 7x7, where steps above 51 reach the limits of S16. */
VX_API vx_node vxZelFilterSobelNode(vx_graph graph, vx_image src, vx_enum kernelSize, vx_image dst, vx_image dst2);
/* S16 or F32 from U8; VX_EXT_ORV_GRADIENT_SOBEL_PLANAR also S8, and F32 from F32. Sobel gradients in S8 and F32 are an eighth
   of those in S16. Interleaved gradients come in pairs for all pixels but the outermost: dx is 2 * (width - 2) by height - 2,
   dy is null. */
VX_API vx_node vxZelImageGradientNode(vx_graph graph, vx_image src, vx_enum gradientType, vx_image dx, vx_image dy);
/* Sobel gradients of each level, divided by 8. The pyramids have the same format, U8 or S16. Those of the gradients have the
   levels of the source, and may have more, which stay as they are. Gradients of a U8 pyramid are signed bytes. Pixels of an S16
   pyramid count from 0 to 255. */
VX_API vx_node vxZelPyramidSobelGradientCreateNode(vx_graph graph, vx_pyramid srcPyramid, vx_pyramid dxPyramid,
                                                   vx_pyramid dyPyramid);
/* Edges are 255. Thresholds are 256ths of the steepest slope in the image. From a pixel that reaches the high one an edge runs
   straight on to both sides, as far as pixels reach the low one. Gradients are S16, along x and along y. */
VX_API vx_node vxZelFilterCanny3x3Node(vx_graph graph, vx_image src, vx_int32 lowThreshold, vx_int32 highThreshold,
                                       vx_image edges, vx_image gradient1, vx_image gradient2);
/* Adaptive methods write maxValue where a pixel is above the mean of those around, less the offset. VX_EXT_ORV_THRESHOLD_OTSU
   finds one threshold for the whole image, and writes 255. */
VX_API vx_node vxZelFilterThresholdNode(vx_graph graph, vx_image src, vx_enum method, vx_enum thresholdType, vx_uint8 maxValue,
                                        vx_int32 offset, vx_image dst);
/* Damps the details of an S16 wavelet decomposition in place, less so at the edges in its small image, which is in the upper
   left quarter. What remains of a detail is weightBase, and weightScale more for each unit of the gradient up to diffLimit, in
   32768ths. None loses more than threshold1, or threshold2 if it is diagonal. */
VX_API vx_node vxZelEdgeWeightingNode(vx_graph graph, vx_image edgeMap, vx_uint32 weightBase, vx_uint32 diffLimit,
                                      vx_uint32 threshold1, vx_uint32 threshold2, vx_uint32 weightScale);

/* ---- Colour, sizes and warps -------------------------------------------------------------- */

/* A transform says where in the source a pixel of the output comes from. Its matrix is filled row by row and may have any shape
   with enough elements. The standard's warps (vx_nodes.h) take it transposed. Pixels from outside the source become 0. */

/* The formats of the two images choose the conversion. U8, HSV and the YVU of one plane come from RGB alone, Lab from RGBX.
   None of them converts back, nor do the BGR formats.

   YUV has the colours of BT.601 with the full range, whatever VX_IMAGE_SPACE says. Only NV21, which has to become RGBX, has the
   range of video. From RGB, RGBX and RGB565 to planes of YUV, and from RGBX to Lab, red and blue change places: make YUV with
   vxColorConvertNode. */
VX_API vx_node vxZelColorConvertNode(vx_graph graph, vx_image src, vx_image dst);
/* NV12 into NV21 or back. */
VX_API vx_node vxZelSwapChromaNode(vx_graph graph, vx_image src, vx_image dst);
/* U8, U16 or RGB. */
VX_API vx_node vxZelFlipNode(vx_graph graph, vx_enum direction, vx_image src, vx_image dst);
/* U8 or NV12, clockwise. NV21 needs vxZelSwapChromaNode before and after. */
VX_API vx_node vxZelRotateImageNode(vx_graph graph, vx_enum angle, vx_image src, vx_image dst);
/* U8, U16, F32 or RGB. */
VX_API vx_node vxZelTransposeNode(vx_graph graph, vx_image src, vx_image dst);
/* The new size is that of the output, so a virtual output has to have one. */
VX_API vx_node vxZelScaleDownNode(vx_graph graph, vx_image src, vx_enum method, vx_image dst);
VX_API vx_node vxZelScaleUpNode(vx_graph graph, vx_image src, vx_enum method, vx_image dst);
/* RGBX. The maps hold, for each pixel of the output, the column and the row of the source. VX_INTERPOLATION_AREA is refused. */
VX_API vx_node vxZelRemapNode(vx_graph graph, vx_image src, vx_enum interpolation, vx_matrix map1, vx_matrix map2,
                              vx_image dst);
/* The two methods for patches take U8, and a matrix of 2 rows of 2 numbers. The middle of a patch comes from the coordinates.
   Where a patch reaches beyond the source, the output stays as it was: a graph goes on, and vxuZelWarpAffine fails.

   VX_EXT_ORV_WARP_AFFINE_3CHANNEL_BICUBIC takes RGB, and a matrix of 2 rows of 3 numbers. dstArray (VX_TYPE_UINT32) gets two
   numbers for each row: the first column that comes from the source, and the one behind the last. It may be null. The
   interpolation is not used. The last column and row of the source are missing, even in an image that stays as it is. */
VX_API vx_node vxZelWarpAffineNode(vx_graph graph, vx_image src, vx_enum method, vx_enum interpolation,
                                   vx_coordinates2d_t coordinates, vx_matrix transform, vx_image dst, vx_array dstArray);
/* One RGB image, or two U8 images at once, by a 3 x 3 matrix. The last column and row of the source are missing here, too. */
VX_API vx_node vxZelWarpPerspectiveNode(vx_graph graph, vx_image src, vx_image src2, vx_matrix transform, vx_image dst,
                                        vx_image dst2);
/* From 2 rows of 3 numbers to a 3 x 3 matrix, or to 2 rows of 3 again. */
VX_API vx_node vxZelInvertAffineTransformNode(vx_graph graph, vx_matrix srcMatrix, vx_matrix dstMatrix);
/* The 3 x 3 matrix that leads from four points to four others; x and y of each, 8 numbers. For a warp points1 are places in the
   output, and points2 those in the source. vxWarpPerspectiveNode wants the matrix transposed, vxZelWarpPerspectiveNode as it
   is. Without such a matrix the node fails. */
VX_API vx_node vxZelGetPerspectiveTransformNode(vx_graph graph, vx_array points1, vx_array points2, vx_matrix transform);

/* ---- Regions and statistics --------------------------------------------------------------- */

/* dst gets the sums, dst2 those of the squares: U32, and U64 for the squares of VX_EXT_ORV_INTEGRATE_IMAGE. Both are needed.
   Only VX_EXT_ORV_INTEGRATE_PATCH reads the rectangle; its sums have one row and one column more, which are 0.
   VX_EXT_ORV_INTEGRATE_TILTED gives S32 sums, also with one row and one column more, and leaves dst2 as it is. Except
   for VX_EXT_ORV_INTEGRATE_LINE, dst may be either U32 or S32. */
VX_API vx_node vxZelIntegrateImageNode(vx_graph graph, vx_image src, vx_rectangle_t rect, vx_enum method, vx_image dst,
                                       vx_image dst2);
/* U8, or S32 without a variance, which may be null. Without settings the whole image counts. */
VX_API vx_node vxZelImageMeanVarianceNode(vx_graph graph, vx_image src, vx_ext_ORV_variance_t* settings, vx_scalar mean,
                                          vx_scalar variance);
/* A histogram of the values below numPatterns for each cell of the grid, row by row. Cells have whole pixels, and all the same
   size: what is left over on the right and below belongs to none. Counts are divided by normFactor, or by the number of pixels
   in a cell when it is 0. */
VX_API vx_node vxZelImageSpatialHistogramNode(vx_graph graph, vx_image src, vx_uint32 numPatterns, vx_uint32 gridX,
                                              vx_uint32 gridY, vx_float32 normFactor, vx_array histogram);
/* U16, U32, S32 or F32. Values have the type of the pixels. */
VX_API vx_node vxZelMinMaxLocNode(vx_graph graph, vx_image src, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                                  vx_array maxLoc);
/* U8, S32 or F32. With binary not 0 pixels are divided by 255. One VX_TYPE_ORV_IMAGE_MOMENTS. */
VX_API vx_node vxZelImageMomentsNode(vx_graph graph, vx_image src, vx_uint8 binary, vx_array moments);
/* Fills the pixels around the seed that have its value. A connectivity of 8 also goes on at corners, any other only at edges.
   The record's numbers only begin the node's parameters 7 to 12, scalars of VX_TYPE_UINT32 in the same order, which hold the
   results after a run. */
VX_API vx_node vxZelFloodfillNode(vx_graph graph, vx_image src, vx_coordinates2d_t seed, vx_uint8 fillValue,
                                  vx_uint8 connectivity, vx_enum method, vx_image dst,
                                  vx_ext_ORV_connected_component_t* component);
/* Labels are U32 or S32, from 1 on.

   VX_EXT_ORV_REGION_GROW_WHOLE takes U8 or RGB. Regions below min_region_size join the most similar one beside them. Some
   remain, mostly those that lie wholly in the outermost rows and columns, and in RGB those whose colour is 45 or more away from
   all around. Regions of any size join if their mean colours differ by less than the threshold.

   VX_EXT_ORV_REGION_GROW_SEEDS takes S16. Labels rise with the seeds, but are not their numbers: look up the one at a seed's
   place. Pixels that resemble a seed and only touch it at a corner may get a label of their own. What no seed reaches is 0. */
VX_API vx_node vxZelImageSegmentationRegionGrowNode(vx_graph graph, vx_image src, vx_enum method,
                                                    vx_ext_ORV_region_grow_t settings, vx_image dst);

/* ---- Arithmetic --------------------------------------------------------------------------- */

/* Results beyond the range of the output's type become its limit. Only differences of S32 wrap.

   Nodes that write U16 take S16 outputs as well. They get the same bits, so what is above 32,767 becomes negative. */

/* U8, S32 or F32. */
VX_API vx_node vxZelAbsDiffNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst);
/* src1 - src2. U8 into U8, S8 (half the difference) or F32; S16 into S16; F32 into F32. */
VX_API vx_node vxZelImageDiffNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst);
/* U8 into U16, or F32. */
VX_API vx_node vxZelAddImageNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst);
VX_API vx_node vxZelElementMultiplyNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst);
/* src2 and the square of src1, shifted right. src2 and dst are U16. */
VX_API vx_node vxZelAddSquaredNode(vx_graph graph, vx_image src1, vx_image src2, vx_int8 shift, vx_image dst);
/* S16 and VX_TYPE_INT16, or F32 and VX_TYPE_FLOAT32. */
VX_API vx_node vxZelAddScalarNode(vx_graph graph, vx_image src, vx_scalar value, vx_image dst);
/* S16 with a factor and a shift to the right of VX_TYPE_INT8, or F32 with a factor of VX_TYPE_FLOAT32. F32 needs a shift, too,
   but does not use it. */
VX_API vx_node vxZelMultiplyScalarNode(vx_graph graph, vx_image src, vx_scalar factor, vx_scalar shift, vx_image dst);
/* S32. Where the mask (VX_TYPE_UINT8, as large as the images) is 0, dst is 0. The mask may be null. */
VX_API vx_node vxZelOrNode(vx_graph graph, vx_image src1, vx_image src2, vx_matrix mask, vx_image dst);
/* Tensors are images: 1, 3 or 4 channels, width and height. Elements are VX_TYPE_UINT8, VX_TYPE_INT32 or VX_TYPE_FLOAT32, and
   the array has one of them for each channel; that of vxZelSetElementsNode may have more. The mask is a tensor of 1, width and
   height (VX_TYPE_UINT8): where it is 0, pixels stay those of src. It may be null. */
VX_API vx_node vxZelSetElementsNode(vx_graph graph, vx_tensor src, vx_array value, vx_tensor mask, vx_tensor dst);
VX_API vx_node vxZelAbsDiffValueNode(vx_graph graph, vx_tensor src, vx_array value, vx_tensor dst);

/* ---- Vectors, matrices and transforms ----------------------------------------------------- */

/* Items of VX_TYPE_INT8, VX_TYPE_UINT8 or VX_TYPE_FLOAT32 give VX_TYPE_INT32, VX_TYPE_UINT32 or VX_TYPE_FLOAT32. */
VX_API vx_node vxZelDotProductNode(vx_graph graph, vx_array a, vx_array b, vx_scalar result);
/* U8 gives VX_TYPE_UINT32, for up to 65,536 pixels. F32 gives VX_TYPE_FLOAT32. */
VX_API vx_node vxZelBlockDotProductNode(vx_graph graph, vx_image a, vx_image b, vx_scalar result);
/* The number of bits set in VX_TYPE_UINT8 or VX_TYPE_UINT32 items, as VX_TYPE_UINT32. */
VX_API vx_node vxZelBitCountNode(vx_graph graph, vx_array src, vx_scalar count);
/* The number of bits that differ between VX_TYPE_UINT8 items. */
VX_API vx_node vxZelHammingNode(vx_graph graph, vx_array a, vx_array b, vx_scalar distance);
/* Compares a patch of 8 x 8 pixels with every place of the image. Sums are U16, and those of nodes may be S16. That for the 8 x
   8 pixels from (x, y) on stands at (x + 4, y + 4); the edges of dst, where the patch does not fit, get 65535, or 32767 in
   S16. */
VX_API vx_node vxZelSumOfAbsoluteDiffsNode(vx_graph graph, vx_image patch, vx_image src, vx_image dst);
/* Squared distances between a and the rows of b, all scaled to length 1. This takes 1 / length of each vector: other numbers
   make the results useless. For a vector that the graph makes, let it compute the node's parameter 1, too. Vectors are
   VX_TYPE_INT8, VX_TYPE_UINT8 or VX_TYPE_FLOAT32. */
VX_API vx_node vxZelSumOfSquaredDiffsNode(vx_graph graph, vx_array a, vx_float32 inverseLengthA, vx_matrix b,
                                          vx_array inverseLengthsB, vx_array distances);
/* Images as matrices: S8 gives S32, F32 gives F32. */
VX_API vx_node vxZelMatrixMultiplyNode(vx_graph graph, vx_image a, vx_image b, vx_image product);
/* Solves a * x = b. VX_EXT_ORV_SOLVE_GENERAL takes any shape and finds the best x; factors may be null. The others take square
   matrices, symmetric ones but for VX_EXT_ORV_SOLVE_LU, and fail without a solution. They need factors for as many items as x:
   VX_TYPE_UINT8 for the pivots of VX_EXT_ORV_SOLVE_LU, which takes up to 256 rows, and VX_TYPE_FLOAT32 for the others, which
   use them as working memory. */
VX_API vx_node vxZelSolverNode(vx_graph graph, vx_enum method, vx_matrix a, vx_array b, vx_array factors, vx_array x);
/* a = u * diagonal(w) * vt, with w in any order. u has the size of a, and vt is square. Where a has fewer rows than columns,
   the last values, columns of u and rows of vt are zeros. */
VX_API vx_node vxZelSVDNode(vx_graph graph, vx_matrix a, vx_array w, vx_matrix u, vx_matrix vt);
/* From U8 to F32, twice as wide, as real and imaginary parts; and back. Width and height of the U8 image are powers of 2 from 4
   to 4096, or its height is 1. The way back only reads the rows 0 to height / 2, which say all about an image. */
VX_API vx_node vxZelFFTNode(vx_graph graph, vx_image src, vx_enum direction, vx_image dst);
/* In blocks of 8 x 8 pixels, less 128, from U8 to S16; and back. Blocks that reach beyond a U8 image repeat its edge. Their
   frequencies need an output of whole blocks; a smaller one gets a part of them. The way back takes only whole blocks. */
VX_API vx_node vxZelDCTNode(vx_graph graph, vx_image src, vx_enum direction, vx_image dst);

/* ---- Corners, lines and regions ----------------------------------------------------------- */

/* Masks are VX_TYPE_UINT8 with a bit for each pixel, the highest first, in rows of whole bytes. Pixels whose bit is set are
   left out. Only the detectors "in mask" read them.

   Corners come row by row. With too little room the last ones are missing, not the weakest. */

/* At a corner 9 or 10 neighbouring pixels, of the 16 on a circle around it, are all brighter or all darker by more than the
   barrier. Scores (VX_TYPE_UINT32) are the largest barrier that would still find it. With nmsEnabled a corner needs a higher
   score than those beside it, which sharply drawn shapes often lack. The border is the number of pixels along the edges that
   are left out, at least 3. */
VX_API vx_node vxZelCornerFastNode(vx_graph graph, vx_image src, vx_matrix mask, vx_enum detector, vx_int32 barrier,
                                   vx_uint32 border, vx_uint32 nmsEnabled, vx_array corners, vx_array scores);
/* Corners of VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE are VX_TYPE_COORDINATES2DF, and come column by column. The response (F32) is for
   VX_EXT_ORV_CORNER_HARRIS_SCORE, otherwise null. */
VX_API vx_node vxZelCornerHarrisNode(vx_graph graph, vx_image src, vx_matrix mask, vx_enum detector,
                                     vx_ext_ORV_harris_corner_t settings, vx_array corners, vx_image response);
/* The threshold is absolute, whatever the best corner is like: 50 to 500 suits photographs, and about 1 those in fog. Of two
   corners that are closer together than minDistance the first one stays. */
VX_API vx_node vxZelGoodFeatureToTrackNode(vx_graph graph, vx_image src, vx_float32 threshold, vx_uint32 border,
                                           vx_float32 minDistance, vx_array corners);
/* Moves corners inside a window of 2 * half + 1 pixels, by maxIterations steps at the most. It ends early with a corner that is
   within epsilon pixels of its start, so 0 is the most exact. A corner that would leave its window stays where it was. Results
   are VX_TYPE_COORDINATES2DF, and need room for all corners. */
VX_API vx_node vxZelCornerRefineSubPixNode(vx_graph graph, vx_image src, vx_array corners, vx_uint32 halfWidth,
                                           vx_uint32 halfHeight, vx_uint32 maxIterations, vx_float32 epsilon, vx_array refined);
/* One VX_TYPE_RECTANGLE. In place of its end it has the largest x and y less the smallest. */
VX_API vx_node vxZelBoundingRectangleNode(vx_graph graph, vx_array points, vx_array rectangle);
/* Circles are VX_TYPE_ORV_HOUGH_CIRCLE. cannyThreshold is that of strong edges, in 256ths of the steepest slope in the image. A
   circle needs more edge pixels than votes, so 13 is usual: a disc with hard edges has 14 to 25, whatever its radius. Below a
   radius of 8 take 8. Only soft ones have more, about 2 for each pixel of the radius. Smooth discs with hard edges first: their
   centres are up to 20 pixels off. A maximal radius of 0 means the larger side of the image: that may take seconds, with large
   images minutes. An image with nothing but noise gives dozens of circles, because the noise has the steepest slopes then.
   zelHoughCircleu8 says how to notice one. */
VX_API vx_node vxZelHoughCircleNode(vx_graph graph, vx_image src, vx_uint32 minDistance, vx_uint32 cannyThreshold,
                                    vx_uint32 votes, vx_uint32 minRadius, vx_uint32 maxRadius, vx_array circles);
/* Lines are VX_TYPE_LINE_2D. Every pixel that is not 0 is an edge. The search looks at tiles of 32 x 32 pixels. Lines begin and
   end at the edges of tiles, up to 31 pixels from their own ends. In a tile a line needs more than 8 + 8 * threshold pixels, so
   1 to 2 is usual. */
VX_API vx_node vxZelHoughLineNode(vx_graph graph, vx_image src, vx_float32 threshold, vx_array lines);
/* Gradients are S16 pairs of x and y, so the image is twice as wide as the magnitudes (U32), which the threshold is compared
   with. Searches along a grid and finds at most 256 pixels. */
VX_API vx_node vxZelImageDetectEdgePixelsNode(vx_graph graph, vx_image gradients, vx_image magnitudes, vx_rectangle_t rect,
                                              vx_uint32 spacing, vx_float32 threshold, vx_array pixels);
/* Segments are VX_TYPE_ORV_LINE_SEGMENT. The search finds one less than there is room for. From two levels on it looks at the
   half-sized image, which is faster, and there a line has to have the minLength. With levels of vxGaussianPyramidNode lines
   then lie about a pixel too far left where the width is even, and too far up where the height is. minMagnitude is the least
   difference between neighbouring pixels. maxAngleCos is the cosine of the largest angle between the gradients of a line and of
   each of its pixels, so 0.7 to 0.9 is usual: with 0.5 a fifth of a rectangle's sides is lost. indices (VX_TYPE_UINT32) gets
   the pixels as y * width + x, with room for width + height of each segment; it may be null. */
VX_API vx_node vxZelImageDetectLineSegmentsNode(vx_graph graph, vx_pyramid src, vx_uint32 doBlur, vx_float32 maxAngleCos,
                                                vx_uint32 minLength, vx_uint32 minMagnitude, vx_array indices,
                                                vx_array segments);
/* Searches the line through the centre for steps from dark to bright; for the others turn the direction round. The direction
   has 2 numbers, and its length has to be 1: a shorter one may find nothing. Results are distances from the centre in whole
   pixels, from -maxDistance to maxDistance. minGradient is about the height of a step. minCos2 is the least squared cosine
   between the direction and the gradient. There are no results for a line that comes within 2 pixels of the edge of the image,
   nor with a maxDistance above width + height. */
VX_API vx_node vxZelFindMultipleMaximaNode(vx_graph graph, vx_image src, vx_coordinates2df_t centre, vx_array direction,
                                           vx_uint32 maxDistance, vx_int32 minGradient, vx_float32 minCos2, vx_array maxima);
/* Finds stable regions: first the bright ones, then the dark ones. Towards their edges the brightness changes step by step, as
   in photographs, so a plain shape on a plain ground is none. There are none in images less than 51 wide.

   For each region counts has the number of its pixels, and boxes 4 numbers: least x, greatest x, greatest y, least y. points
   has x and y of all pixels, region after region. Regions lie inside each other, so it may need room for more than one image: 2
   / minDiversity are usually enough. With less, only some regions are given, often few and from one part of the image; without
   room for any the node fails. With VX_EXT_ORV_MSER_EXT regions share their pixels: points has room for 4 numbers for each
   pixel of the image, and starts says at which of them a region begins. Only the EXT methods fill the last four: the variation
   times 10000, -1 for bright and 1 for dark, and two numbers of the tree of regions.

   Items are VX_TYPE_UINT32; those of boxes and points VX_TYPE_UINT16, those of polarities VX_TYPE_INT8. All arrays but counts
   and points may be null, and starts too unless the method is VX_EXT_ORV_MSER_EXT. Arrays that the method doesn't fill need no
   room. Only counts and starts have an item for each region; the others are always full. */
VX_API vx_node vxZelMserNode(vx_graph graph, vx_enum method, vx_ext_ORV_mser_config_t settings, vx_image src, vx_array boxes,
                             vx_array counts, vx_array points, vx_array starts, vx_array variations, vx_array polarities,
                             vx_array nodeIds, vx_array nodeCounters);

/* ---- Descriptors and classes -------------------------------------------------------------- */

/* Compares each pixel with 1 to 8 samples on a circle around it. Codes are U8, without the pixels that are nearer to the edge
   than the radius. Bits are 1 for samples that are at least as bright: the lowest for the one below the pixel, then
   clockwise. */
VX_API vx_node vxZelGLBPNode(vx_graph graph, vx_image src, vx_uint32 radius, vx_uint32 samples, vx_image codes);
/* Gradients as magnitudes and as angles in degrees, both U16. Features are VX_TYPE_UINT16.

   Blocks come column by column, and so do the cells in each, with num_bins features. There are (width - block_size) /
   block_step + 1 blocks across, and down the same with the height. 127 stands for 1, with VX_EXT_ORV_HOG_NORM_L2_HYS for 0.2.
   Opposite angles count as one, but have to be given as 0 to 179: larger ones are taken for 179.

   VX_EXT_ORV_HOG_NORM_FHOG reads no block sizes, and takes angles up to 359. Each cell that is not at the edge has 3 * num_bins
   + 5 features, where 1024 stands for 1: first come the first ones of all cells, row by row, then the second ones. */
VX_API vx_node vxZelExtractHOGNode(vx_graph graph, vx_ext_ORV_hog_config_t settings, vx_image magnitudes, vx_image angles,
                                   vx_tensor features);
/* One step of k-means clustering. Points are rows of VX_TYPE_FLOAT32 or VX_TYPE_UINT8, indices name those that count
   (VX_TYPE_UINT32), centres are rows of VX_TYPE_FLOAT32 for both. Results are the new centres, the number of points of each
   cluster, the cluster of each point (both VX_TYPE_UINT32) and the sum of distances in each cluster. A centre without points
   becomes 0. normed is 1 for points of length 1, otherwise 0. */
VX_API vx_node vxZelClusterEuclideanNode(vx_graph graph, vx_enum normed, vx_matrix points, vx_array indices, vx_matrix centres,
                                         vx_matrix newCentres, vx_array counts, vx_array clusters, vx_array distanceSums);
/* Vectors are rows. Each sample gets a confidence, whose sign names the class: the sum of the coefficients times the likeness
   to their support vectors, less rho. VX_EXT_ORV_SVM_POLYNOMIAL is linear with a degree of 0. */
VX_API vx_node vxZelSVMPredict2ClassNode(vx_graph graph, vx_enum method, vx_uint32 degree, vx_float32 gamma, vx_float32 coef0,
                                         vx_matrix supportVectors, vx_array coefficients, vx_float32 rho, vx_matrix samples,
                                         vx_array confidences);

/* ---- Tracking ----------------------------------------------------------------------------- */

/* Points are VX_TYPE_COORDINATES2DF, statuses VX_TYPE_INT32: 1 for points that were found again, 0 or less for others. Statuses
   fill their whole array, with 0 behind those of the points. A point that something hides may seem to be found: follow it back
   to see. Follow corners: points on plain ground may jump, also in a still scene. The first two pyramids are needed, but only
   say how many levels the search builds. Width and height have to be multiples of 2 to the power of (levels - 1). The other two
   pyramids are not used and may be null. Windows are at least 4 pixels wide and high. */
VX_API vx_node vxZelTrackLKOpticalFlowNode(vx_graph graph, vx_image from, vx_image to, vx_pyramid fromPyramid,
                                           vx_pyramid toPyramid, vx_pyramid dxPyramid, vx_pyramid dyPyramid, vx_array points,
                                           vx_uint32 windowWidth, vx_uint32 windowHeight, vx_uint32 maxIterations,
                                           vx_array tracked, vx_array statuses);
/* Follows blocks of 16 x 16 pixels. They begin at multiples of blockStep, in the rectangle and right beside it. searchWidth and
   searchHeight are how far a block may have moved to either side. Each result is the upper left corner of a block that has
   moved, and where it is now. Dark blocks are left out, those that hardly change, and those whose new place is not clear. So a
   small movement of a smooth picture gives few results or none. The search first looks at every searchStep-th place. With 1
   hardly any movement is wrong, with 2 one in five in photographs, and with more a third. In fog or dim light equalize both
   images first, or no block is found; noise may then move some that stand still. A rectangle that has no room for a block, or
   leaves the image, gives no results in a graph, and makes vxuZelTrackBMOpticalFlow fail. */
VX_API vx_node vxZelTrackBMOpticalFlowNode(vx_graph graph, vx_image from, vx_image to, vx_rectangle_t rect, vx_uint32 blockStep,
                                           vx_uint32 searchWidth, vx_uint32 searchHeight, vx_uint32 searchStep, vx_array blocks,
                                           vx_array matches);
/* Searches patches around their centres. Patches are matrices of VX_TYPE_UINT8, 8 x 8 for circle and square, which take only
   the first one. Their places are those of the pixel (width / 2, height / 2); subPixels (VX_TYPE_COORDINATES2DF) are to be
   added, and need no room unless they are wanted. Scores are VX_TYPE_UINT32: 128 is the best, and 0 stands for a patch that was
   not found. Results fill their whole arrays. minVariance is a variance times the number of pixels in a patch; 0 takes windows
   without contrast, too. Without centres all results are 0 in a graph, and vxuZelNCCPatch fails. */
VX_API vx_node vxZelNCCPatchNode(vx_graph graph, vx_image src, vx_object_array patches, vx_enum method,
                                 vx_ext_ORV_ncc_search_range_t range, vx_int32 minVariance, vx_int32 findSubPixels,
                                 vx_array centres, vx_array places, vx_array scores, vx_array subPixels);
/* Moves a window (VX_TYPE_RECTANGLE, read and written) to the middle of the weights that it sees, step by step. U8, S32 or F32.
   The number of steps is VX_TYPE_UINT32. */
VX_API vx_node vxZelMeanShiftNode(vx_graph graph, vx_image weights, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                  vx_scalar iterations);
/* The same, and adapts the window's size. One VX_TYPE_ORV_CON_ADA_TRACK_RESULT: its height is the longer axis, which stands
   upright before it is turned clockwise by the angle, in degrees. 0xFFFFFFFF steps: the target is lost. */
VX_API vx_node vxZelConAdaTrackNode(vx_graph graph, vx_image weights, vx_ext_ORV_term_criteria_t criteria, vx_array window,
                                    vx_array box, vx_scalar iterations);
/* Writes the timestamp into the history (S32) where the mask is not 0, and 0 where the history is older than the duration. When
   the timestamp wraps, as milliseconds do after 24 days, the last motion would stay for good: clear the history then. */
VX_API vx_node vxZelUpdateMotionHistoryNode(vx_graph graph, vx_image mask, vx_int32 timestamp, vx_int32 duration,
                                            vx_image history);

/* ---- Transforms and poses ----------------------------------------------------------------- */

/* Matrices of points have one in each row: 2 numbers, for points in space 3. A pose has 3 rows of 4: a rotation, and a
   translation on its right. It leads from space to the camera. A camera has 8 numbers: focal lengths, principal point, radial
   and tangential distortion.

   For poses, points of the picture are places at a distance of 1 before the camera, not pixels: vxZelGeomUndistortPointNode
   leads there. */

/* The 3 x 3 matrix that leads from from_points to to_points. A third number in their rows is not used. Without such a matrix
   the node fails, and the old one stays. For a warp from_points are places in the output, and to_points those in the source.
   vxZelWarpPerspectiveNode takes the matrix as it is, the standard's warps take it transposed. threshold is the distance in
   pixels from which the robust fit leaves points out. fit 0 solves the normal equations of a homography, 1 decomposes them,
   which is slower. */
VX_API vx_node vxZelGeomGetTransformMatrixNode(vx_graph graph, vx_enum method, vx_ext_ORV_correspondences_t* points,
                                               vx_float32 threshold, vx_uint32 fit, vx_matrix transform);
/* The numbers (VX_TYPE_UINT16) of the pairs that suit a transform or a pose: their squared error is below the threshold. Errors
   are for VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE, otherwise null: the squared ones of these pairs, times the square of g * x + h *
   y + i, where g, h and i are the last row of the matrix. */
VX_API vx_node vxZelGeomEvaluateNode(vx_graph graph, vx_enum method, vx_ext_ORV_correspondences_t* points, vx_matrix model,
                                     vx_float32 threshold, vx_array inliers, vx_array errors);
/* The poses that map three points in space to three points of the picture: up to 4, of 12 numbers each. Make an array for 4
   structures of 48 bytes (vxRegisterUserStruct). One for 48 VX_TYPE_FLOAT32 works as well, but its items count the poses, too,
   so that vxCopyArrayRange and vxCopyNode take only the first few numbers. Of the indices the first three are used. */
VX_API vx_node vxZelGeom3PointPoseEstimateNode(vx_graph graph, vx_ext_ORV_correspondences_t* points, vx_array poses);
/* Improves a pose with at least 6 pairs. With fewer the node fails: the error is -1, and the old refinedPose stays. A rough
   start needs minIterations of 5 or more. Only the DSP uses stopCriteria. */
VX_API vx_node vxZelGeomPoseRefineNode(vx_graph graph, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                       vx_int16 minIterations, vx_int16 maxIterations, vx_float32 stopCriteria,
                                       vx_matrix refinedPose, vx_scalar error);
#ifdef __cplusplus
/* How far a pose is off: the root of the mean squared error. First the x, then the y of all projected points and of their
   errors; one inverse depth and one squared error for each point. The library exports this function only with C++ linkage. */
VX_EXPORT vx_node vxZelGeomPoseEvaluateErrorNode(vx_graph graph, vx_ext_ORV_correspondences_t* points, vx_matrix pose,
                                                 vx_array projected, vx_array errors, vx_array inverseDepths,
                                                 vx_array squaredErrors, vx_scalar error);
#endif
/* Takes the arrays of vxZelGeomPoseEvaluateErrorNode. VX_EXT_ORV_GEOM_POSE_UPDATE writes the step by which the pose should
   change (the new one is step * pose), VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN changes it. */
VX_API vx_node vxZelGeomPoseUpdateNode(vx_graph graph, vx_enum method, vx_array projected, vx_array errors,
                                       vx_array inverseDepths, vx_array squaredErrors, vx_matrix pose);
/* Where a camera sees points in space: at a distance of 1 before it, and as pixels. inFront (VX_TYPE_UINT32) is 0 for points
   behind it. */
VX_API vx_node vxZelGeomProjectPointNode(vx_graph graph, vx_matrix pose, vx_array camera, vx_matrix points,
                                         vx_matrix normalized, vx_matrix projected, vx_array inFront);
/* From points before the camera, at a distance of 1, to pixels, and back. The way back takes a camera with one over its focal
   lengths. */
VX_API vx_node vxZelGeomDistortPointNode(vx_graph graph, vx_array camera, vx_matrix points, vx_matrix distorted);
VX_API vx_node vxZelGeomUndistortPointNode(vx_graph graph, vx_array camera, vx_matrix points, vx_matrix undistorted);
/* Compares a depth image (U16, in thousandths) with points in space, 6 numbers each: place and normal. The camera has 6: focal
   lengths, principal point, one over the focal lengths. The threshold is a squared distance. Results for each point: squared
   distance, distance from the surface, and a row of 6 derivatives. Where the squared distance is not below the threshold, the
   others mean nothing. */
VX_API vx_node vxZelICPJacobianErrorSE3Node(vx_graph graph, vx_image depth, vx_matrix points, vx_matrix pose, vx_array camera,
                                            vx_float32 threshold, vx_array squaredDistances, vx_array residuals,
                                            vx_matrix jacobian);
/* How the reference should move and turn to match src. limits has two numbers for each row (VX_TYPE_UINT16): the first column
   that counts, and the one behind the last. Widths and heights are even. Gradients are S16 and those of src, from
   VX_EXT_ORV_GRADIENT_PLANAR. Results: a 3 x 3 matrix, with zeros below its diagonal in place of the same numbers again, 3
   numbers, the error, and the number of pixels (VX_TYPE_UINT32). Where products * s = errorProducts, 4 * s is the way in x and
   y, and the angle around the middle. */
VX_API vx_node vxZelJacobianSE2Node(vx_graph graph, vx_image reference, vx_array limits, vx_image src, vx_image dx, vx_image dy,
                                    vx_matrix products, vx_array errorProducts, vx_scalar error, vx_scalar numPixels);

/* ---- Depth images ------------------------------------------------------------------------- */

/* Depths are F32; 0 and less means unknown. Matrices are arrays of 9 numbers, row by row. */

/* Three numbers for each pixel, so the points are 3 times as wide. Unknown ones are -10000. inverseCamera leads from pixels to
   rays. */
VX_API vx_node vxZelConvertDepthImageToPointCloudNode(vx_graph graph, vx_image depth, vx_array inverseCamera, vx_image points);
/* The depths that another camera would measure, each still at its old place in the image. Points that it does not see are
   -10000. inverseCamera leads from pixels to rays, camera from space to the other camera's pixels. The translation has 3
   numbers. */
VX_API vx_node vxZelRegisterDepthImageNode(vx_graph graph, vx_image depth, vx_array inverseCamera, vx_array camera,
                                           vx_array rotation, vx_array translation, vx_image registered);
/* disparity + distortion * exp(alpha[0] - alpha[1] * disparity), and with toDepth 1 / (c[1] + c[0] * that). 0 where the mask is
   0. The exponential is up to 4 % off. All other images are F32. Without toDepth nothing reads c. */
VX_API vx_node vxZelUndistortDisparityConvertDepthNode(vx_graph graph, vx_image disparity, vx_image mask, vx_image distortion,
                                                       vx_uint32 toDepth, vx_array alpha, vx_array c, vx_image dst);
/* Adds a depth image to voxels (VX_TYPE_INT16), in blocks of 8 x 8 x 8. Each VX_TYPE_ORV_DEPTH_FUSION_INPUT names the row of
   its block, and where its voxels are, as the camera sees them now. A row has room for 9 x 9 x 9 voxels, each with a distance
   and a number of images. Distances are positive before the surface, and 32766 is the truncation. The camera has 4 numbers:
   focal lengths and principal point. A voxel counts at most maxWeight images. Over many images, distances keep their size with
   a maxWeight of 1, 3, 7, 15, 31, 63 or 127. With others they become up to a sixth smaller. The surface stays where it is. */
VX_API vx_node vxZelDepthFusion8x8x8xNNode(vx_graph graph, vx_array blocks, vx_image depth, vx_array camera, vx_int16 maxWeight,
                                           vx_matrix voxels);

#endif
