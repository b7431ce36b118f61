// Functions that work element by element: filling, table lookup, changes of depth, size and direction of gradients, and the
// separation of two channels.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Filling ---------------------------------------------------------------------------------

// The DSP wants more than `dspPixels` pixels.

#define DEFINE_FILL_1_CHANNEL_ENTRY(row, name, T, dspPixels)                                                                   \
    ZEL_API void name(T* dst, u32 width, u32 height, u32 dstStride, T value, const u8* mask, u32 maskStride)                   \
    {                                                                                                                          \
        return CALL_ROW(row, DSP_IF(area(width, height) > dspPixels))(dst, width, height, dstStride, value, mask, maskStride); \
    }
// Thresholds count pixels: qcif / 4 for types of four bytes and qcif for u8, which is the same
// number of bytes with one channel. The entries for 3 and 4 channels keep these numbers without
// multiplying by the channels, so a four-channel f32 image reaches its limit at four times the
// bytes. None of the filling entries replaces a zero stride; dstStride and maskStride reach the
// row as the caller gave them.
DEFINE_FILL_1_CHANNEL_ENTRY(ZEL_API_SetElementsf32, zelSetElementsf32, f32, qcif / 4)
DEFINE_FILL_1_CHANNEL_ENTRY(ZEL_API_SetElementss32, zelSetElementss32, s32, qcif / 4)
DEFINE_FILL_1_CHANNEL_ENTRY(ZEL_API_SetElementsu8, zelSetElementsu8, u8, qcif)

#define DEFINE_FILL_3_CHANNEL_ENTRY(row, name, T, dspPixels)                                                                 \
    ZEL_API void name(T* dst, u32 width, u32 height, u32 dstStride, T value0, T value1, T value2, const u8* mask,            \
                      u32 maskStride)                                                                                        \
    {                                                                                                                        \
        return CALL_ROW(row, DSP_IF(area(width, height) > dspPixels))(dst, width, height, dstStride, value0, value1, value2, \
                                                                      mask, maskStride);                                     \
    }
DEFINE_FILL_3_CHANNEL_ENTRY(ZEL_API_SetElementsc3f32, zelSetElementsc3f32, f32, qcif / 4)
DEFINE_FILL_3_CHANNEL_ENTRY(ZEL_API_SetElementsc3s32, zelSetElementsc3s32, s32, qcif / 4)
DEFINE_FILL_3_CHANNEL_ENTRY(ZEL_API_SetElementsc3u8, zelSetElementsc3u8, u8, qcif)

#define DEFINE_FILL_4_CHANNEL_ENTRY(row, name, T, dspPixels)                                                                 \
    ZEL_API void name(T* dst, u32 width, u32 height, u32 dstStride, T value0, T value1, T value2, T value3, const u8* mask,  \
                      u32 maskStride)                                                                                        \
    {                                                                                                                        \
        return CALL_ROW(row, DSP_IF(area(width, height) > dspPixels))(dst, width, height, dstStride, value0, value1, value2, \
                                                                      value3, mask, maskStride);                             \
    }
DEFINE_FILL_4_CHANNEL_ENTRY(ZEL_API_SetElementsc4f32, zelSetElementsc4f32, f32, qcif / 4)
DEFINE_FILL_4_CHANNEL_ENTRY(ZEL_API_SetElementsc4s32, zelSetElementsc4s32, s32, qcif / 4)
DEFINE_FILL_4_CHANNEL_ENTRY(ZEL_API_SetElementsc4u8, zelSetElementsc4u8, u8, qcif)

// ---- Other values for each element -----------------------------------------------------------

ZEL_API zelStatus zelTableLookupu8(const u8* src, u32 width, u32 height, u32 srcStride, const u8* lut, u8* dst, u32 dstStride)
{
    // One call covers both strides because source and destination are both u8. It has to precede
    // the call below, which passes the strides on by value.
    packedIfZero<u8>(width, srcStride, dstStride);
    return CALL_ROW(ZEL_API_TableLookupu8)(src, width, height, srcStride, lut, dst, dstStride);
}

ZEL_API zelStatus zelConvertDepthu8s16(const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s16* dst, u32 dstStride)
{
    // Each side is filled in by its own element size: for a width of 100, a zero srcStride becomes
    // 100 and a zero dstStride 200. Strides that are not zero are left as they are.
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s16>(width, dstStride);
    return CALL_ROW(ZEL_API_ConvertDepthu8s16)(src, width, height, srcStride, shift, dst, dstStride);
}

// The opposite direction of the entry above, with a policy in addition, because s16 has values
// below 0 and above 255 that a u8 cannot hold. Shift and policy go to the row unchecked.
ZEL_API zelStatus zelConvertDepths16u8(const s16* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy,
                                       u8* dst, u32 dstStride)
{
    // The sizes are swapped against the widening entry: a width of 100 gives 200 for the source
    // and 100 for the destination. Mixing up the two types would make packed rows overlap or leave
    // gaps.
    packedIfZero<s16>(width, srcStride);
    packedIfZero<u8>(width, dstStride);
    return CALL_ROW(ZEL_API_ConvertDepths16u8)(src, width, height, srcStride, shift, policy, dst, dstStride);
}

// Both inputs are s16 images of the same size but may have different strides. The result type D
// varies, so its stride is filled in separately. No conditions are given to CALL_ROW, and the
// status of the chosen function goes straight back to the caller.
#define DEFINE_POLAR_GRADIENT_ENTRY(row, name, D)                                                                           \
    ZEL_API zelStatus name(const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride, D* dst, \
                           u32 dstStride)                                                                                   \
    {                                                                                                                       \
        packedIfZero<s16>(width, src1Stride, src2Stride);                                                                   \
        packedIfZero<D>(width, dstStride);                                                                                  \
        return CALL_ROW(row)(src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);                            \
    }
// D is s16 for the first entry and u8 for the second. With a width of 100 and zero strides the
// inputs have 200 bytes a row in both, the results 200 in the first and 100 in the second.
DEFINE_POLAR_GRADIENT_ENTRY(ZEL_API_Magnitudes16, zelMagnitudes16, s16)
DEFINE_POLAR_GRADIENT_ENTRY(ZEL_API_Phases16, zelPhases16, u8)

ZEL_API void zelDeinterleaveu8(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst1, u32 dst1Stride, u8* dst2,
                               u32 dst2Stride)
{
    // A single condition serves DSP and GPU: the three addresses must be multiples of 16 and the
    // three strides multiples of 8, so one output with a stride of 100 rules out both, while 104
    // would do. The size plays no part. Unlike the entries above, this one does not fill in zero
    // strides, so callers have to pass the real row sizes.
    return CALL_ROW(ZEL_API_Deinterleaveu8,
                    DSP_OR_GPU_IF(aligned<16>(src, dst1, dst2) && multiple<8>(srcStride, dst1Stride, dst2Stride)))(
        src, width, height, srcStride, dst1, dst1Stride, dst2, dst2Stride);
}
