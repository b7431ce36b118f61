// The GPU drivers: vision functions on the GPU, in place on memory that both processors share. 0, or a code that says why not.
#pragma once
#include "vision/core/rows.h"

namespace zel::gpu {
using Conversion = s32(const u8* src, u32 width, u32 height, u8* dst);
using Filter = s32(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride);
using Warp = s32(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                 const f32* matrix);
} // namespace zel::gpu

ZEL_API zel::gpu::Conversion zelGpuColorYUV420toRGB8888u8, zelGpuColorYUV420toRGB565u8, zelGpuColorYCrCbH1V1toRGB888u8,
    zelGpuColorYCrCbH1V2toRGB888u8, zelGpuColorYCrCbH2V1toRGB888u8, zelGpuColorYCrCbH2V2toRGB888u8;
ZEL_API zel::gpu::Filter zelGpuColorRGB888toYCrCbu8, zelGpuColorRGB888ToGrayu8, zelGpuBilateralFilter5x5u8,
    zelGpuBoxFilter3x3u8, zelGpuBoxFilter5x5u8, zelGpuBoxFilter11x11u8;
ZEL_API zel::gpu::Warp zelGpuWarpPerspectiveu8, zelGpu3ChannelWarpPerspectiveu8;
ZEL_API s32 zelGpuTransformAffineClippedu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix,
                                              u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* border,
                                              s32 interpolation);
ZEL_API s32 zelGpuTransformAffine8x8u8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s32* middle,
                                       const s32* matrix, u8* patch, u32 patchStride);
ZEL_API s32 zelGpuTransformAffineu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* middle,
                                    const f32* matrix, u8* patch, u32 patchWidth, u32 patchHeight, u32 patchStride);
ZEL_API s32 zelGpuRemapRGBA8888NNu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride);
ZEL_API s32 zelGpuCornerHarrisu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 border, u32* corners,
                                 u32 maxCorners, u32* nCorners, s32 threshold);
