/* Vision functions that run on the GPU. Each does what the function without the G does and writes the same pixels; warps and
   the bilateral filter may round differently.

       if (zelInitGPU()) zelInitSharedMem(ZELVIHW_GPU);
       uint8_t* image = zelMemAlloc(size, 128);

   From then on zelMemAlloc gives memory that both processors use, in up to 128 blocks at a time. Only images that begin where
   such a block begins go to the GPU. The CPU does the work for all others, for a part of a block, for a block that another
   thread has on the GPU, and without a GPU, so the result is always there when the function returns. Strides are not 0.

   While a function runs, other threads may read the blocks that it was given, but write to no part of them: such writes may be
   lost, as those of the chroma of a frame whose luma is being filtered. */
#ifndef ZEL_GPU_H
#define ZEL_GPU_H

#include "zel/zel_types.h"

/* ---- Colours ------------------------------------------------------------------------------ */

/* Rows have no gaps. */
ZEL_API void zelColorYCrCbH1V1toRGB888u8G(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelColorYCrCbH1V2toRGB888u8G(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelColorYCrCbH2V1toRGB888u8G(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelColorYCrCbH2V2toRGB888u8G(const uint8_t* src, uint32_t width, uint32_t height, uint8_t* dst);
ZEL_API void zelColorYUV420toRGB565u8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t* dst);
/* Only images whose rows have no gaps go to the GPU. */
ZEL_API void zelColorYCrCb420PseudoPlanarToRGB8888u8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcYStride,
                                                      uint32_t srcCStride, uint32_t* dst, uint32_t dstStride);
ZEL_API void zelColorRGB888toYCrCbu8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB888ToGrayu8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);

/* ---- Filters and corners ------------------------------------------------------------------ */

ZEL_API void zelBoxFilter3x3u8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstStride);
ZEL_API void zelBoxFilter5x5u8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstStride);
ZEL_API void zelBoxFilter11x11u8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride);
/* Takes any memory. */
ZEL_API void zelBilateralFilter5x5u8G(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
/* Only the image has to be such a block, not the corners. */
ZEL_API void zelCornerHarrisu8G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t border,
                                uint32_t* corners, uint32_t maxCorners, uint32_t* nCorners, int32_t threshold);

/* ---- Warps and patches -------------------------------------------------------------------- */

/* The functions without a stride take rows without gaps. */
ZEL_API void zelWarpPerspectiveu8G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst, uint32_t dstWidth,
                                   uint32_t dstHeight, const float* matrix);
ZEL_API void zelWarpPerspectiveu8_v2G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                      uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                      const float* matrix);
ZEL_API void zel3ChannelWarpPerspectiveu8G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst,
                                           uint32_t dstWidth, uint32_t dstHeight, const float* matrix);
ZEL_API void zel3ChannelWarpPerspectiveu8_v2G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                              uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride,
                                              const float* matrix);
/* The border, if there is one, has to be such a block, too. */
ZEL_API void zelTransformAffineClippedu8G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          const float* matrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                          uint32_t dstStride, uint32_t* border);
ZEL_API zelStatus zelTransformAffineClippedu8_v2G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                                  const float* matrix, uint8_t* dst, uint32_t dstWidth, uint32_t dstHeight,
                                                  uint32_t dstStride, uint32_t* border, zelInterpolationType interpolation);
/* The maps, too. */
ZEL_API void zelRemapRGBA8888NNu8G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                   uint32_t dstWidth, uint32_t dstHeight, uint32_t dstStride, const float* mapX,
                                   const float* mapY, uint32_t mapStride);
/* As zelTransformAffineu8_v2 and zelTransformAffine8x8u8_v2. */
ZEL_API zelStatus zelTransformAffineu8_v2G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           const float* middle, const float* matrix, uint8_t* patch, int32_t patchWidth,
                                           int32_t patchHeight, uint32_t patchStride);
ZEL_API zelStatus zelTransformAffine8x8u8G(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           const int32_t* middle, const int32_t* matrix, uint8_t* patch, uint32_t patchStride);

#endif
