// Transposition, reflection and rotation of images.
#include "vision/core/dispatch.h"

using namespace zel::core;

/// The images begin at multiples of K, and their strides are multiples of 8.
template <u32 K> static bool rowsAlignedTo(const void* src, u32 srcStride, const void* dst, u32 dstStride)
{
    return multiple<8>(srcStride, dstStride) && aligned<K>(src, dst);
}

#define DEFINE_TRANSPOSE_ENTRY(row, name, T)                                                                             \
    ZEL_API void name(const T* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)                         \
    {                                                                                                                    \
        packedIfZero<T>(width, srcStride);                                                                               \
        packedIfZero<T>(height, dstStride);                                                                              \
        return CALL_ROW(row, DSP_IF(area(srcStride, height) > qcif && rowsAlignedTo<8>(src, srcStride, dst, dstStride)), \
                        GPU_IF(rowsAlignedTo<16>(src, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,   \
                                                                                   dstStride);                           \
    }
DEFINE_TRANSPOSE_ENTRY(ZEL_API_Transposef32, zelTransposef32, f32)
DEFINE_TRANSPOSE_ENTRY(ZEL_API_Transposeu16, zelTransposeu16, u16)
DEFINE_TRANSPOSE_ENTRY(ZEL_API_Transposeu8, zelTransposeu8, u8)

ZEL_API zelStatus zelTransposeRGB888u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(3 * width, srcStride);
    packedIfZero<u8>(3 * height, dstStride);
    return CALL_ROW(ZEL_API_TransposeRGB888u8)(src, width, height, srcStride, dst, dstStride);
}

#define DEFINE_FLIP_ENTRY(row, name, T)                                                                                  \
    ZEL_API void name(const T* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, zelFlipDir dir)         \
    {                                                                                                                    \
        packedIfZero<T>(width, srcStride, dstStride);                                                                    \
        return CALL_ROW(row, DSP_IF(area(width, height) > qcif / 2 && rowsAlignedTo<8>(src, srcStride, dst, dstStride)), \
                        GPU_IF(rowsAlignedTo<16>(src, srcStride, dst, dstStride)))(src, width, height, srcStride, dst,   \
                                                                                   dstStride, dir);                      \
    }
DEFINE_FLIP_ENTRY(ZEL_API_Flipu16, zelFlipu16, u16)
DEFINE_FLIP_ENTRY(ZEL_API_Flipu8, zelFlipu8, u8)

ZEL_API zelStatus zelFlipRGB888u8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, zelFlipDir dir)
{
    packedIfZero<u8>(3 * width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FlipRGB888u8)(src, width, height, srcStride, dst, dstStride, dir);
}

// An unknown degree keeps a stride of 0.
#define DEFINE_ROTATION_ENTRY(row, name, channels)                                                        \
    ZEL_API zelStatus name(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,   \
                           zelRotateDegree degree)                                                        \
    {                                                                                                     \
        const bool known = degree >= ZELVI_ROTATE_90 && degree <= ZELVI_ROTATE_270;                       \
        packedIfZero<u8>(channels * width, srcStride);                                                    \
        if (known) packedIfZero<u8>(channels * (degree == ZELVI_ROTATE_180 ? width : height), dstStride); \
        return CALL_ROW(row, DSP_STRICTLY_IF(multiple<channels>(srcStride, dstStride)))                   \
            .traceTwiceIf(known)(src, width, height, srcStride, dst, dstStride, degree);                  \
    }
DEFINE_ROTATION_ENTRY(ZEL_API_RotateImageu8, zelRotateImageu8, 1)
DEFINE_ROTATION_ENTRY(ZEL_API_RotateImageInterleavedu8, zelRotateImageInterleavedu8, 2)
