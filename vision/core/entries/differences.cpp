// Differences of two images, and of an image and a value for each channel.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Absolute differences --------------------------------------------------------------------

// The DSP wants more than `dspElements` elements, with addresses and strides that are multiples of `dspAlignment`.

#define DEFINE_ABS_DIFF_ENTRY(row, name, T, dspElements, dspAlignment, dspWidth)                                              \
    ZEL_API void name(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)              \
    {                                                                                                                         \
        packedIfZero<T>(width, srcStride, dstStride);                                                                         \
        return CALL_ROW(row, DSP_IF(area(width, height) > dspElements && width >= dspWidth &&                                 \
                                    multiple<dspAlignment>(srcStride, dstStride) && aligned<dspAlignment>(src1, src2, dst)))( \
            src1, src2, width, height, srcStride, dst, dstStride);                                                            \
    }
// The last three arguments are the element threshold, the alignment in bytes and the least width.
// A u8 image 16 wide misses the DSP condition at any height, as it needs 32; the 1 for f32 and s32
// excludes nothing that the area test would let through. The threshold lands without parentheses
// behind a > sign, so it must be an expression that binds tighter, as a division does. The entries
// for 3 and 4 channels below multiply the width by the channels for packing and for the threshold:
// 100 pixels of 3 channels are 300 elements in a row.
DEFINE_ABS_DIFF_ENTRY(ZEL_API_AbsDifff32, zelAbsDifff32, f32, qcif / 8, 4, 1)
DEFINE_ABS_DIFF_ENTRY(ZEL_API_AbsDiffs32, zelAbsDiffs32, s32, qcif, 8, 1)
DEFINE_ABS_DIFF_ENTRY(ZEL_API_AbsDiffu8, zelAbsDiffu8, u8, qcif, 8, 32)

#define DEFINE_ABS_DIFF_1_CHANNEL_ENTRY(row, name, T, dspElements, dspAlignment)                                             \
    ZEL_API void name(const T* src, T value, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)                    \
    {                                                                                                                        \
        packedIfZero<T>(width, srcStride, dstStride);                                                                        \
        return CALL_ROW(row, DSP_IF(area(width, height) > dspElements && multiple<dspAlignment>(srcStride, dstStride) &&     \
                                    aligned<dspAlignment>(src, dst)))(src, value, width, height, srcStride, dst, dstStride); \
    }
DEFINE_ABS_DIFF_1_CHANNEL_ENTRY(ZEL_API_AbsDiffVf32, zelAbsDiffVf32, f32, qcif / 4, 4)
DEFINE_ABS_DIFF_1_CHANNEL_ENTRY(ZEL_API_AbsDiffVs32, zelAbsDiffVs32, s32, qcif / 4, 4)
DEFINE_ABS_DIFF_1_CHANNEL_ENTRY(ZEL_API_AbsDiffVu8, zelAbsDiffVu8, u8, qcif, 8)

#define DEFINE_ABS_DIFF_3_CHANNEL_ENTRY(row, name, T, dspElements, dspAlignment)                                               \
    ZEL_API void name(const T* src, T value0, T value1, T value2, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride) \
    {                                                                                                                          \
        packedIfZero<T>(3 * width, srcStride, dstStride);                                                                      \
        return CALL_ROW(row, DSP_IF(3 * area(width, height) > dspElements && multiple<dspAlignment>(srcStride, dstStride) &&   \
                                    aligned<dspAlignment>(src, dst)))(src, value0, value1, value2, width, height, srcStride,   \
                                                                      dst, dstStride);                                         \
    }
DEFINE_ABS_DIFF_3_CHANNEL_ENTRY(ZEL_API_AbsDiffVc3f32, zelAbsDiffVc3f32, f32, qcif / 4, 4)
DEFINE_ABS_DIFF_3_CHANNEL_ENTRY(ZEL_API_AbsDiffVc3s32, zelAbsDiffVc3s32, s32, qcif / 4, 4)
DEFINE_ABS_DIFF_3_CHANNEL_ENTRY(ZEL_API_AbsDiffVc3u8, zelAbsDiffVc3u8, u8, qcif, 8)

#define DEFINE_ABS_DIFF_4_CHANNEL_ENTRY(row, name, T, dspElements, dspAlignment)                                             \
    ZEL_API void name(const T* src, T value0, T value1, T value2, T value3, u32 width, u32 height, u32 srcStride, T* dst,    \
                      u32 dstStride)                                                                                         \
    {                                                                                                                        \
        packedIfZero<T>(4 * width, srcStride, dstStride);                                                                    \
        return CALL_ROW(row, DSP_IF(4 * area(width, height) > dspElements && multiple<dspAlignment>(srcStride, dstStride) && \
                                    aligned<dspAlignment>(src, dst)))(src, value0, value1, value2, value3, width, height,    \
                                                                      srcStride, dst, dstStride);                            \
    }
DEFINE_ABS_DIFF_4_CHANNEL_ENTRY(ZEL_API_AbsDiffVc4f32, zelAbsDiffVc4f32, f32, qcif / 4, 4)
DEFINE_ABS_DIFF_4_CHANNEL_ENTRY(ZEL_API_AbsDiffVc4s32, zelAbsDiffVc4s32, s32, qcif / 4, 4)
DEFINE_ABS_DIFF_4_CHANNEL_ENTRY(ZEL_API_AbsDiffVc4u8, zelAbsDiffVc4u8, u8, qcif, 8)

// ---- Signed differences ----------------------------------------------------------------------

static bool suitsGpuDifference(const void* src1, const void* src2, u32 width, u32 srcStride, u32 dstStride)
{
    // Expects strides that have already been filled in, because a zero would fail the comparison
    // with any nonzero width. For u8 images 100 wide, a packed stride of 100 is refused as no
    // multiple of 8, while 104 passes. The destination's address is not a parameter, so a GPU
    // kernel chosen through this test learns nothing about its alignment.
    return aligned<16>(src1, src2) && srcStride >= width && dstStride >= width && multiple<8>(srcStride, dstStride);
}

ZEL_API void zelImageDifff32(const f32* src1, const f32* src2, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    // Must come first, since the conditions below and the call itself read the strides. They are
    // in bytes, so the element type matters: a zero stride with a width of 100 becomes 400 for
    // f32.
    packedIfZero<f32>(width, srcStride, dstStride);
    // The DSP condition checks all three addresses for 8 bytes, the GPU condition the two sources
    // for 16. The two are independent, so an image too small for the DSP can still suit the GPU.
    return CALL_ROW(ZEL_API_ImageDifff32,
                    DSP_IF(area(width, height) > qcif / 8 && multiple<8>(srcStride, dstStride) && aligned<8>(src1, src2, dst)),
                    GPU_IF(suitsGpuDifference(src1, src2, width, srcStride, dstStride)))(src1, src2, width, height, srcStride,
                                                                                         dst, dstStride);
}

ZEL_API void zelImageDiffs16(const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride)
{
    // A packed row of 50 elements takes 100 bytes, which is no multiple of 8, so both conditions
    // below fail for it. A caller who pads the rows to 104 bytes avoids that.
    packedIfZero<s16>(width, srcStride, dstStride);
    // The minimum of 8 is in elements, so 16 bytes a row, and keeps narrow but tall images from
    // the DSP even when their area is large.
    return CALL_ROW(
        ZEL_API_ImageDiffs16,
        DSP_IF(area(width, height) > qcif && width >= 8 && multiple<8>(srcStride, dstStride) && aligned<8>(src1, src2, dst)),
        GPU_IF(suitsGpuDifference(src1, src2, width, srcStride, dstStride)))(src1, src2, width, height, srcStride, dst,
                                                                             dstStride);
}

// Shares its row with zelImageDiffu8 below, which has no strides. A change to a kernel in that row
// reaches both entries.
ZEL_API void zelImageDiffu8_v2(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride, dstStride);
    // The size is measured by the stride, so padding counts: rows of 640 pixels at a stride of
    // 1024 weigh 1024 each. The width must be a multiple of 8 as well, which the stride alone
    // would not ensure.
    return CALL_ROW(
        ZEL_API_ImageDiffu8,
        DSP_IF(area(srcStride, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src1, src2, dst)),
        GPU_IF(suitsGpuDifference(src1, src2, width, srcStride, dstStride)))(src1, src2, width, height, srcStride, dst,
                                                                             dstStride);
}

ZEL_API void zelImageDiffu8f32(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    // Two calls, because the element sizes differ. With a width of 100 the source gets 100 and the
    // destination 400; a single call would give one of them the wrong row size.
    packedIfZero<u8>(width, srcStride);
    packedIfZero<f32>(width, dstStride);
    // The DSP condition looks at the area alone, without alignment. The GPU condition still wants
    // both strides to be multiples of 8: a packed width of 100 fails by its source stride of 100,
    // while 104 passes with 104 and 416.
    return CALL_ROW(ZEL_API_ImageDiffu8f32, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuDifference(src1, src2, width, srcStride, dstStride)))(src1, src2, width, height, srcStride,
                                                                                         dst, dstStride);
}

ZEL_API void zelImageDiffu8s8(const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, s8* dst, u32 dstStride)
{
    // Both types take one byte, so zero strides end up equal here. The calls stay apart by type,
    // as in the entry above, where the sizes do differ.
    packedIfZero<u8>(width, srcStride);
    packedIfZero<s8>(width, dstStride);
    // The DSP condition is that of zelImageDiffu8_v2, with padding counted in the size. The signed
    // result changes the row but not the conditions.
    return CALL_ROW(
        ZEL_API_ImageDiffu8s8,
        DSP_IF(area(srcStride, height) > qcif && multiple<8>(width, srcStride, dstStride) && aligned<8>(src1, src2, dst)),
        GPU_IF(suitsGpuDifference(src1, src2, width, srcStride, dstStride)))(src1, src2, width, height, srcStride, dst,
                                                                             dstStride);
}

ZEL_API void zelImageDiffu8(const u8* src1, const u8* src2, u32 width, u32 height, u8* dst)
{
    // The width is passed for both strides, which is right because a u8 pixel takes one byte. The
    // multiple of 8 asked of the width thus covers the strides too.
    return CALL_ROW(ZEL_API_ImageDiffu8,
                    DSP_IF(area(width, height) > qcif && multiple<8>(width) && aligned<8>(src1, src2, dst)),
                    GPU_IF(aligned<16>(src1, src2)))(src1, src2, width, height, width, dst, width);
}

// ---- Sums of absolute differences ------------------------------------------------------------

ZEL_API void zelSumOfAbsoluteDiffs8x8u8(const u8* patch, const u8* src, u32 width, u32 height, u32 srcStride, u16* dst)
{
    packedIfZero<u8>(width, srcStride);
    // The row also serves the _v2 entry and expects strides for patch and result, so the packed
    // ones are supplied: 8 for the patch, and two bytes for each u16 result, 1280 for a width of
    // 640. The null checks stand beside the alignment test because address zero is itself a
    // multiple of 16 and would not be told apart by it.
    return CALL_ROW(
        ZEL_API_SumOfAbsoluteDiffs8x8u8, DSP_IF(area(width, height) > qcif && multiple<8>(srcStride) && aligned<8>(src, dst)),
        GPU_IF(patch && src && dst && aligned<16>(src, dst)))(patch, 8, src, width, height, srcStride, dst, 2 * width);
}

ZEL_API void zelSumOfAbsoluteDiffs8x8u8_v2(const u8* patch, u32 patchStride, const u8* src, u32 width, u32 height,
                                           u32 srcStride, u16* dst, u32 dstStride)
{
    // The patch is 8 bytes wide whatever the image width, so its stride is filled in from 8. The
    // result needs its own call because its elements are twice as large as the source's.
    packedIfZero<u8>(8, patchStride);
    packedIfZero<u8>(width, srcStride);
    packedIfZero<u16>(width, dstStride);
    // The strides come from the caller here, so the GPU condition also checks that a row fits in
    // each. The width is widened before doubling: in 32 bits a width of 2147483648 would double to
    // 0, and any dstStride would pass.
    return CALL_ROW(ZEL_API_SumOfAbsoluteDiffs8x8u8,
                    DSP_IF(area(width, height) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(patch && src && dst && aligned<16>(src, dst) && srcStride >= width && patchStride >= 8 &&
                           dstStride >= 2 * u64{width}))(patch, patchStride, src, width, height, srcStride, dst, dstStride);
}
