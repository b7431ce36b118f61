// Perspective and affine transforms, and coordinate maps.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Patches ---------------------------------------------------------------------------------

ZEL_API zelStatus zelTransformAffine8x8u8(const u8* src, u32 srcWidth, u32 srcHeight, const s32* nPos, const s32* nAffine,
                                          u8* patch)
{
    return CALL_ROW(ZEL_API_TransformAffine8x8u8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<4>(srcWidth) && aligned<8>(src, nPos, nAffine)),
                    GPU_IF(aligned<8>(nPos) && aligned<16>(nAffine)))(src, srcWidth, srcHeight, srcWidth, nPos, nAffine, patch,
                                                                      8);
}

ZEL_API zelStatus zelTransformAffine8x8u8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s32* nPos,
                                             const s32* nAffine, u8* patch, u32 patchStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(8, patchStride);
    return CALL_ROW(ZEL_API_TransformAffine8x8u8,
                    DSP_IF(area(srcStride, srcHeight) > qcif && multiple<8>(srcStride) && multiple<4>(srcWidth) &&
                           aligned<8>(src, nPos, nAffine)),
                    GPU_IF(srcStride >= srcWidth && patchStride >= 8 && aligned<8>(nPos) && aligned<16>(nAffine)))(
        src, srcWidth, srcHeight, srcStride, nPos, nAffine, patch, patchStride);
}

ZEL_API zelStatus zelTransformAffineu8(const u8* src, u32 srcWidth, u32 srcHeight, const f32* position, const f32* affine,
                                       u8* patch, s32 patchWidth, s32 patchHeight)
{
    return CALL_ROW(ZEL_API_TransformAffineu8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<4>(srcWidth) && aligned<8>(src, position, affine)),
                    GPU_IF(aligned<8>(position) && aligned<16>(affine)))(src, srcWidth, srcHeight, srcWidth, position, affine,
                                                                         patch, patchWidth, patchHeight, patchWidth);
}

ZEL_API zelStatus zelTransformAffineu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* position,
                                          const f32* affine, u8* patch, s32 patchWidth, s32 patchHeight, u32 patchStride)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(patchWidth, patchStride);
    return CALL_ROW(ZEL_API_TransformAffineu8, DSP_OR_GPU_IF(srcStride >= srcWidth && patchStride >= u32(patchWidth) &&
                                                             aligned<8>(position) && aligned<16>(affine)))(
        src, srcWidth, srcHeight, srcStride, position, affine, patch, patchWidth, patchHeight, patchStride);
}

ZEL_API void zelCopyRotated17x17u8(const u8* src, u8* dst, s32 orientation)
{
    return CALL_ROW(ZEL_API_CopyRotated17x17u8, DSP_IF(false))(src, dst, orientation);
}

// ---- Perspective transforms ------------------------------------------------------------------

#define DEFINE_PERSPECTIVE_WARP_ENTRY(row, name)                                                                       \
    ZEL_API void name(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst, u32 dstWidth, u32 dstHeight,                \
                      const f32* projectionMatrix)                                                                     \
    {                                                                                                                  \
        return CALL_ROW(                                                                                               \
            row, DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcWidth, dstWidth) && aligned<8>(src, dst)),  \
            GPU_IF(multiple<8>(srcWidth, srcHeight, dstWidth, dstHeight) && aligned<16>(src, dst, projectionMatrix)))( \
            src, srcWidth, srcHeight, dst, dstWidth, dstHeight, projectionMatrix);                                     \
    }
DEFINE_PERSPECTIVE_WARP_ENTRY(ZEL_API_3ChannelWarpPerspectiveu8, zel3ChannelWarpPerspectiveu8)
DEFINE_PERSPECTIVE_WARP_ENTRY(ZEL_API_WarpPerspectiveu8, zelWarpPerspectiveu8)

ZEL_API void zel3ChannelWarpPerspectiveu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                             u32 dstHeight, u32 dstStride, const f32* projectionMatrix)
{
    packedIfZero<u8>(3 * srcWidth, srcStride);
    packedIfZero<u8>(3 * dstWidth, dstStride);
    return CALL_ROW(ZEL_API_3ChannelWarpPerspectiveu8_v2,
                    DSP_IF(area(srcStride, srcHeight) > qcif && aligned<8>(src, dst) &&
                           multiple<8>(srcWidth, dstWidth, srcStride, dstStride)),
                    GPU_IF(srcStride >= area(3, srcWidth) && dstStride >= area(3, dstWidth) &&
                           multiple<8>(srcStride, dstStride) && aligned<16>(src, dst, projectionMatrix) &&
                           multiple<8>(srcWidth, srcHeight, dstWidth, dstHeight)))(
        src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, projectionMatrix);
}

ZEL_API void zelWarpPerspectiveu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                     u32 dstHeight, u32 dstStride, const f32* projectionMatrix)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_WarpPerspectiveu8_v2,
                    DSP_IF(area(srcStride, srcHeight) > qcif && aligned<8>(src, dst) &&
                           multiple<8>(srcWidth, dstWidth, srcStride, dstStride)),
                    GPU_IF(srcStride >= srcWidth && dstStride >= dstWidth && multiple<8>(srcStride, dstStride) &&
                           aligned<16>(src, dst, projectionMatrix)))(src, srcWidth, srcHeight, srcStride, dst, dstWidth,
                                                                     dstHeight, dstStride, projectionMatrix);
}

ZEL_API zelStatus zelWarpPerspectiveu8_v3(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                          u32 dstHeight, u32 dstStride, const f32* projectionMatrix,
                                          zelInterpolationType interpolation)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_WarpPerspectiveu8_v3)(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride,
                                                  projectionMatrix, interpolation);
}

ZEL_API zelStatus zelWarpPerspectiveu8_v4(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                          u32 dstHeight, u32 dstStride, const f32* projectionMatrix,
                                          zelInterpolationType interpolation, zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_WarpPerspectiveu8_v4)(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride,
                                                  projectionMatrix, interpolation, borderType, borderValue);
}

ZEL_API zelStatus zel2PlaneWarpPerspectiveu8(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 src1Stride,
                                             u32 src2Stride, u8* dst1, u8* dst2, u32 dstWidth, u32 dstHeight, u32 dst1Stride,
                                             u32 dst2Stride, const f32* projectionMatrix)
{
    packedIfZero<u8>(srcWidth, src1Stride, src2Stride);
    packedIfZero<u8>(dstWidth, dst1Stride, dst2Stride);
    return CALL_ROW(ZEL_API_2PlaneWarpPerspectiveu8)(src1, src2, srcWidth, srcHeight, src1Stride, src2Stride, dst1, dst2,
                                                     dstWidth, dstHeight, dst1Stride, dst2Stride, projectionMatrix);
}

// ---- Affine transforms -----------------------------------------------------------------------

ZEL_API void zelTransformAffineClippedu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* affineMatrix,
                                         u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* dstBorder)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_TransformAffineClippedu8, DSP_IF(area(srcWidth, srcHeight) > qcif))(
        src, srcWidth, srcHeight, srcStride, affineMatrix, dst, dstWidth, dstHeight, dstStride, dstBorder);
}

ZEL_API zelStatus zelTransformAffineClippedu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                 const f32* affineMatrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                 u32* dstBorder, zelInterpolationType interpolation)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_TransformAffineClippedu8_v2, DSP_IF(area(srcWidth, srcHeight) > qcif))(
        src, srcWidth, srcHeight, srcStride, affineMatrix, dst, dstWidth, dstHeight, dstStride, dstBorder, interpolation);
}

ZEL_API zelStatus zelTransformAffineClippedu8_v3(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                 const f32* affineMatrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                 u32* dstBorder, zelInterpolationType interpolation, zelBorderType borderType,
                                                 u8 borderValue)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    return CALL_ROW(ZEL_API_TransformAffineClippedu8_v3)(src, srcWidth, srcHeight, srcStride, affineMatrix, dst, dstWidth,
                                                         dstHeight, dstStride, dstBorder, interpolation, borderType,
                                                         borderValue);
}

ZEL_API void zel3ChannelTransformAffineClippedBCu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                   const f32* affineMatrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                   u32* dstBorder)
{
    packedIfZero<u8>(3 * srcWidth, srcStride);
    packedIfZero<u8>(3 * dstWidth, dstStride);
    return CALL_ROW(ZEL_API_3ChannelTransformAffineClippedBCu8,
                    GPU_IF(srcStride >= area(3, srcWidth) && dstStride >= area(3, dstWidth) &&
                           multiple<8>(srcStride, dstStride) && aligned<16>(src, dst, affineMatrix, dstBorder)))(
        src, srcWidth, srcHeight, srcStride, affineMatrix, dst, dstWidth, dstHeight, dstStride, dstBorder);
}

// ---- Coordinate maps -------------------------------------------------------------------------

ZEL_API zelStatus zelRemapu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                             u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride, zelInterpolationType interpolation)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    packedIfZero<f32>(dstWidth, mapStride);
    return CALL_ROW(ZEL_API_Remapu8)(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, mapX, mapY,
                                     mapStride, interpolation);
}

ZEL_API zelStatus zelRemapu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight,
                                u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride,
                                zelInterpolationType interpolation, zelBorderType borderType, u8 borderValue)
{
    packedIfZero<u8>(srcWidth, srcStride);
    packedIfZero<u8>(dstWidth, dstStride);
    packedIfZero<f32>(dstWidth, mapStride);
    return CALL_ROW(ZEL_API_Remapu8_v2)(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, mapX, mapY,
                                        mapStride, interpolation, borderType, borderValue);
}

ZEL_API void zelRemapRGBA8888BLu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    packedIfZero<u32>(srcWidth, srcStride);
    packedIfZero<u32>(dstWidth, dstStride);
    packedIfZero<f32>(dstWidth, mapStride);
    const bool large = area(srcWidth, srcHeight) > qcif / 4 || area(dstWidth, dstHeight) > qcif / 4;
    return CALL_ROW(ZEL_API_RemapRGBA8888BLu8, DSP_IF(large && multiple<4>(dstStride) && aligned<4>(dst)),
                    GPU_IF(src && dst && mapX && mapY && aligned<16>(src, dst, mapX, mapY) &&
                           multiple<8>(srcWidth, srcStride, dstStride, mapStride) && srcStride >= area(4, srcWidth) &&
                           dstStride >= area(4, dstWidth) && mapStride >= area(4, dstWidth)))(
        src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride, mapX, mapY, mapStride);
}

ZEL_API void zelRemapRGBA8888NNu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    packedIfZero<u32>(srcWidth, srcStride);
    packedIfZero<u32>(dstWidth, dstStride);
    packedIfZero<f32>(dstWidth, mapStride);
    const bool large = area(srcWidth, srcHeight) > qcif / 4 || area(dstWidth, dstHeight) > qcif / 4;
    return CALL_ROW(ZEL_API_RemapRGBA8888NNu8,
                    DSP_IF(large && dstWidth >= 4 && multiple<2>(dstWidth) && multiple<4>(srcStride) &&
                           multiple<8>(dstStride, mapStride) && aligned<4>(src) && aligned<8>(dst, mapX, mapY)),
                    GPU_IF(multiple<4>(dstWidth)))(src, srcWidth, srcHeight, srcStride, dst, dstWidth, dstHeight, dstStride,
                                                   mapX, mapY, mapStride);
}
