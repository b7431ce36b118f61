/* Smoothing, morphology, derivatives and edges, correlation and thresholds. */
#ifndef ZEL_FILTER_H
#define ZEL_FILTER_H

#include "zel/zel_types.h"

/* ---- Smoothing ---------------------------------------------------------------------------- */

/* Gaussian filters. The border is as wide as half the window. It is written only when blurBorder is 1, and then each pixel is
   the mean of what the window covers of the image. Images are at least 7 pixels wide for 3x3, 4 x 4 for 5x5, 10 x 10 for 11x11.
   Standard deviations are 0.7, 1 and 1.6 pixels. */
ZEL_API void zelFilterGaussian3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                       uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                       uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian11x11u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                         uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s16(const int16_t* src, uint32_t width, uint32_t height, int16_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s16_v2(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int16_t* dst,
                                        uint32_t dstStride, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s32(const int32_t* src, uint32_t width, uint32_t height, int32_t* dst, int32_t blurBorder);
ZEL_API void zelFilterGaussian5x5s32_v2(const int32_t* src, uint32_t width, uint32_t height, uint32_t srcStride, int32_t* dst,
                                        uint32_t dstStride, int32_t blurBorder);
/* Always writes the border. An undefined border is what blurBorder 1 gives. */
ZEL_API zelStatus zelFilterGaussian3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                            uint8_t* dst, uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);

/* Medians. The border is not written. */
ZEL_API void zelFilterMedian3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelFilterMedian3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
/* Writes the border as well, unless it is undefined. */
ZEL_API zelStatus zelFilterMedian3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
/* A window of M columns and N rows. The border is copied from the source. A stride is never 0. */
ZEL_API zelStatus zelFilterMedianMxNs16(const int16_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t M,
                                        uint32_t N, int16_t* dst, uint32_t dstStride);

/* Means. Pixels outside the image count as 0. Strides are never 0. Width and height are at least 2, 4 and 10. */
ZEL_API void zelBoxFilter3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                               uint32_t dstStride);
ZEL_API void zelBoxFilter5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                               uint32_t dstStride);
ZEL_API void zelBoxFilter11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                 uint32_t dstStride);
/* An undefined border is a constant one of 0. */
ZEL_API zelStatus zelBoxFilter3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                       uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
/* A window of N x N pixels, no larger than the image. Pixels that are huge, infinite or NaN only spoil their own windows. */
ZEL_API void zelBoxFilterNxNf32(const float* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t N, float* dst,
                                uint32_t dstStride);

/* Smoothing that keeps edges: pixels count less the farther away they are and the more their gray value differs. Pixels outside
   the image count as 0, which darkens the border. Width and height are at least 4, 6 and 8. */
ZEL_API void zelBilateralFilter5x5u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelBilateralFilter7x7u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
ZEL_API void zelBilateralFilter9x9u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                     uint8_t* dst, uint32_t dstStride);
/* With standard deviations of the caller: sigmaColor in gray values, sigmaSpace in pixels. The functions above have 50, and 1,
   1.5 and 2. Both are above 0: with 0 a pixel doesn't count in its own mean. */
ZEL_API zelStatus zelBilateralFilter5x5u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
ZEL_API zelStatus zelBilateralFilter7x7u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
ZEL_API zelStatus zelBilateralFilter9x9u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                             uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);
/* Takes the same time however much it smooths. sigmaColor is a part of the range of gray values and sigmaSpace a part of the
   image's width and height, both usually below 1. */
ZEL_API zelStatus zelBilateralFilterRecursiveu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                uint8_t* dst, uint32_t dstStride, float sigmaColor, float sigmaSpace);

/* ---- Morphology --------------------------------------------------------------------------- */

/* The largest (dilate) or smallest (erode) pixel of the window, as far as it lies in the image. Images have at least 2 x 2
   pixels. */
ZEL_API void zelFilterDilate3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelFilterDilate3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelFilterErode3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelFilterErode3x3u8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride);
/* With a constant border, its value takes part as well. Other borders change nothing. */
ZEL_API zelStatus zelFilterDilate3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterErode3x3u8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                         uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
/* A window of N x N pixels. An even N stands for N + 1. */
ZEL_API zelStatus zelFilterDilateNxNu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t N,
                                       uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterErodeNxNu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint32_t N,
                                      uint8_t* dst, uint32_t dstStride);

/* ---- Derivatives -------------------------------------------------------------------------- */

/* Differences of the pixels right and left (dx), below and above (dy) of a pixel, for all pixels but the outermost.

   Interleaved functions write pairs of dx and dy. The first is that of pixel (1, 1), so there are srcWidth - 2 of them in a row
   and srcHeight - 2 rows. Planar functions write two images of the source's size, whose outermost pixels they leave alone.
   gradStride and dxyStride are the strides of these results. The first revisions write rows without gaps. */
ZEL_API void zelImageGradientInterleaveds16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            int16_t* gradients);
ZEL_API void zelImageGradientInterleaveds16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               int16_t* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientInterleavedf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            float* gradients);
ZEL_API void zelImageGradientInterleavedf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               float* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientPlanars16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       int16_t* dx, int16_t* dy);
ZEL_API void zelImageGradientPlanars16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          int16_t* dx, int16_t* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientPlanarf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float* dx,
                                       float* dy);
ZEL_API void zelImageGradientPlanarf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          float* dx, float* dy, uint32_t dxyStride);

/* The same with the 3x3 Sobel operator, divided by 8. */
ZEL_API void zelImageGradientSobelInterleaveds16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 int16_t* gradients);
ZEL_API void zelImageGradientSobelInterleaveds16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                    uint32_t srcStride, int16_t* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientSobelInterleavedf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                 float* gradients);
ZEL_API void zelImageGradientSobelInterleavedf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                    uint32_t srcStride, float* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientSobelPlanars8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           int8_t* dx, int8_t* dy);
ZEL_API void zelImageGradientSobelPlanars8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              int8_t* dx, int8_t* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelPlanars16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            int16_t* dx, int16_t* dy);
ZEL_API void zelImageGradientSobelPlanars16_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               int16_t* dx, int16_t* dy, uint32_t dxyStride);
ZEL_API void zelImageGradientSobelPlanarf32(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                            float* dx, float* dy);
ZEL_API void zelImageGradientSobelPlanarf32_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               float* dx, float* dy, uint32_t dxyStride);
/* These are not divided. In the second, dx or dy may be null. */
ZEL_API void zelImageGradientSobelInterleaveds16_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                    uint32_t srcStride, int16_t* gradients, uint32_t gradStride);
ZEL_API void zelImageGradientSobelPlanars16_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               int16_t* dx, int16_t* dy, uint32_t dxyStride);
/* These are, and take floats. Here srcStride is in pixels, */
ZEL_API void zelImageGradientSobelPlanarf32f32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                               float* dx, float* dy);
/* and here in bytes, as usual. */
ZEL_API void zelImageGradientSobelPlanarf32f32_v2(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                  float* dx, float* dy, uint32_t dxyStride);

/* Sobel derivatives with a border, not divided, limited to the range of their type. dx or dy may be null. An undefined border
   is not written. */
ZEL_API zelStatus zelFilterSobel3x3u8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int16_t* dx, int16_t* dy, uint32_t dxyStride, zelBorderType borderType,
                                         uint8_t borderValue);
ZEL_API zelStatus zelFilterSobel5x5u8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int16_t* dx, int16_t* dy, uint32_t dxyStride, zelBorderType borderType,
                                         uint8_t borderValue);
ZEL_API zelStatus zelFilterSobel7x7u8s16(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         int16_t* dx, int16_t* dy, uint32_t dxyStride, zelBorderType borderType,
                                         uint8_t borderValue);

/* ---- Edges -------------------------------------------------------------------------------- */

/* The strength of edges: |dx| + |dy| of the 3x3 Sobel operator, at most 255. The outermost pixels are not written. */
ZEL_API void zelFilterSobel3x3u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelFilterSobel3x3u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride);

/* Canny's edges: 255 on an edge, else 0. Thresholds are 256ths of the steepest gradient in the image. With others than 0 <=
   lowThresh <= highThresh <= 255 nothing is written. Images have at least 7 x 3 pixels. */
ZEL_API void zelFilterCanny3x3u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, int32_t lowThresh,
                                 int32_t highThresh);
ZEL_API void zelFilterCanny3x3u8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride, int32_t lowThresh, int32_t highThresh);
/* Also writes, unless gx or gy is null, by how much each pixel is brighter than the one to its left and the one above, after
   smoothing; 0 in the two outermost pixels. */
ZEL_API void zelFilterCanny3x3u8_v3(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride, int16_t* gx, int16_t* gy, uint32_t gradStride, int32_t lowThresh,
                                    int32_t highThresh);
/* The same with Sobel derivatives. kernelSize is 3, 5 or 7, thresholds apply to the length of the gradient itself. An edge
   between black and white has 1020, 12240 or 163200, but thresholds end at 32767. gx and gy are images of the source's size
   that receive the derivatives; they cannot be null. */
ZEL_API zelStatus zelFilterCannyu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   uint8_t kernelSize, int32_t lowThresh, int32_t highThresh, zelNormType normType,
                                   uint8_t* dst, uint32_t dstStride, int16_t* gx, int16_t* gy, uint32_t gradStride);

/* Damps the details of a wavelet transform, less so at edges. The image is changed in place. Its upper left quarter holds the
   coarse image, the others the details. Weights are in 32768ths: offset without a gradient, and scale more for each unit of it,
   up to maxGradient. No detail shrinks by more than the threshold, which is thresholdHH in the lower right quarter. Images have
   at least 3 x 3 pixels. */
ZEL_API void zelEdgeWeightings16(int16_t* data, uint32_t width, uint32_t height, uint32_t stride, uint32_t offset,
                                 uint32_t maxGradient, uint32_t threshold, uint32_t thresholdHH, uint32_t scale);

/* ---- Correlation and convolution ---------------------------------------------------------- */

/* The sum of the pixels under a kernel, times its coefficients. The suffix names the coefficients here; images are u8. The sum
   is divided by 16. The outermost pixels are not written. */
ZEL_API void zelFilterCorr3x3s8(const int8_t* kernel, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelFilterCorr3x3s8_v2(const int8_t* kernel, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                   uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
/* A kernel of N x N coefficients. The sum is divided by 2 to the power of shift, which may be negative. The border, N / 2
   pixels wide, is not written. */
ZEL_API zelStatus zelFilterCorrNxNu8(const int8_t* kernel, uint32_t N, int8_t shift, const uint8_t* src, uint32_t srcWidth,
                                     uint32_t srcHeight, uint32_t srcStride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterCorrNxNu8s16(const int8_t* kernel, uint32_t N, int8_t shift, const uint8_t* src, uint32_t srcWidth,
                                        uint32_t srcHeight, uint32_t srcStride, int16_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelFilterCorrNxNu8f32(const float* kernel, uint32_t N, const uint8_t* src, uint32_t srcWidth,
                                        uint32_t srcHeight, uint32_t srcStride, float* dst, uint32_t dstStride);
/* A row and a column of coefficients, at most 32 in the row. The sum is divided by 4 to the power of shift. Pixels outside the
   image count as 0.

   The sum along a row is off by up to 2 with 3 coefficients, 4 with 5, 8 with 9. The column's coefficients multiply that before
   the division; then the result is rounded. So filters that smooth are off by up to 1, those for edges by more. */
ZEL_API zelStatus zelFilterCorrSepMxNu8(const int8_t* kernelX, uint32_t knlSizeX, const int8_t* kernelY, uint32_t knlSizeY,
                                        int8_t shift, const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                        uint32_t srcStride, uint8_t* dst, uint32_t dstStride);

/* One kernel for rows and columns, in 32768ths. tmp is memory for another image like the source, with its stride. Pixels
   outside the image count as 0. Images are at least 8 pixels wide. Sums that exceed 16 bits wrap, also those of the columns
   alone. */
ZEL_API void zelFilterCorrSep9x9s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                    int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep9x9s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                       uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep11x11s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep11x11s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep13x13s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep13x13s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep15x15s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep15x15s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSep17x17s16(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                      int16_t* tmp, int16_t* dst);
ZEL_API void zelFilterCorrSep17x17s16_v2(const int16_t* kernel, const int16_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                         uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);
ZEL_API void zelFilterCorrSepNxNs16(const int16_t* kernel, uint32_t N, const int16_t* src, uint32_t srcWidth,
                                    uint32_t srcHeight, uint32_t srcStride, int16_t* tmp, int16_t* dst, uint32_t dstStride);

/* Convolution: the kernel is mirrored. It has N rows of M coefficients. The sum is divided by 2 to the power of shift, which
   may be negative. An undefined border is a constant one of 0. Before the division sums wrap at 32 bits, which takes
   coefficients that add up to more than 8421504. */
ZEL_API zelStatus zelFilterConvolveMxNu8(const int16_t* kernel, uint32_t M, uint32_t N, int8_t shift, const uint8_t* src,
                                         uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                         uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterConvolveMxNu8s16(const int16_t* kernel, uint32_t M, uint32_t N, int8_t shift, const uint8_t* src,
                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, int16_t* dst,
                                            uint32_t dstStride, zelBorderType borderType, uint8_t borderValue);
/* The same by Fourier transforms, for large kernels. With an even kernel the picture lies a pixel further to the left, or up.
   The image with its border has up to 4096 columns and rows. Strides are not replaced.

   Results may be off by 1 + S / 8, where S is the sum of all coefficients without their signs, divided by 2 to the power of
   shift. A filter that smooths has 1, one with large coefficients of both signs much more. S is at most 256. With 4000 x 4000
   pixels the error may be twice as large. */
ZEL_API zelStatus zelFilterConvolveMxNu8BigKernelC(const int16_t* kernel, uint32_t M, uint32_t N, int8_t shift,
                                                   const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                   uint32_t srcStride, uint8_t* dst, uint32_t dstStride,
                                                   zelBorderType borderType, uint8_t borderValue);
ZEL_API zelStatus zelFilterConvolveMxNu8s16BigKernelC(const int16_t* kernel, uint32_t M, uint32_t N, int8_t shift,
                                                      const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight,
                                                      uint32_t srcStride, int16_t* dst, uint32_t dstStride,
                                                      zelBorderType borderType, uint8_t borderValue);
/* The convolution of two images, where the second lies wholly inside the first. The result has src1Width - src2Width + 1
   columns and src1Height - src2Height + 1 rows. Sums stay below 2 to the power of 31. */
ZEL_API void zelConvValids16(const int16_t* src1, uint32_t src1Width, uint32_t src1Height, uint32_t src1Stride,
                             const int16_t* src2, uint32_t src2Width, uint32_t src2Height, uint32_t src2Stride, int32_t* dst,
                             uint32_t dstStride);

/* ---- Thresholds --------------------------------------------------------------------------- */

/* In all but the adaptive thresholds, the destination may be the source. */

/* 255 from the threshold on, else 0. A threshold above 255 counts as 255. */
ZEL_API void zelFilterThresholdu8(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst, uint32_t threshold);
ZEL_API void zelFilterThresholdu8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride, uint32_t threshold);
/* trueValue above the threshold, else falseValue. */
ZEL_API zelStatus zelFilterThresholdu8_v3(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride, uint32_t threshold, uint8_t trueValue, uint8_t falseValue);
/* 255 or trueValue from lowThresh to highThresh, both included, else 0 or falseValue. */
ZEL_API zelStatus zelFilterThresholdRangeu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                            uint8_t* dst, uint32_t dstStride, uint8_t lowThresh, uint8_t highThresh);
ZEL_API zelStatus zelFilterThresholdRangeu8_v2(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                               uint8_t* dst, uint32_t dstStride, uint8_t lowThresh, uint8_t highThresh,
                                               uint8_t trueValue, uint8_t falseValue);
/* Finds the threshold itself, from the histogram. Brighter pixels become 255, or 0 if the type is inverted. */
ZEL_API void zelFilterThresholdOtsuu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride, zelThreshType thresholdType);

/* Compares each pixel with the mean of its surroundings, less the given value: maxValue above it, else 0. So a negative value
   finds only what is clearly brighter. Inverted: the other way round. Means are whole numbers. Beyond the image its edge goes
   on, but Gaussian means count only the pixels inside. */
ZEL_API void zelAdaptiveThresholdGaussian3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                               uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                               uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdGaussian5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                               uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                               uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdGaussian11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                 uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                                 uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdMean3x3u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                           uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                           uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdMean5x5u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                           uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                           uint32_t dstStride);
ZEL_API void zelAdaptiveThresholdMean11x11u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                             uint8_t maxValue, zelThreshType thresholdType, int32_t value, uint8_t* dst,
                                             uint32_t dstStride);

/* Subtracts from each pixel the mean of the patch around it and, if useStdDev is not 0, divides by the patch's standard
   deviation. u8 images have at most 16843009 pixels. Their results are rounded to whole numbers, and so to whole standard
   deviations, mostly -2 to 2: for finer ones take floats. */
ZEL_API zelStatus zelNormalizeLocalBoxu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         uint32_t patchWidth, uint32_t patchHeight, uint32_t useStdDev, int8_t* dst,
                                         uint32_t dstStride);
ZEL_API zelStatus zelNormalizeLocalBoxf32(const float* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          uint32_t patchWidth, uint32_t patchHeight, uint32_t useStdDev, float* dst,
                                          uint32_t dstStride);

#endif
