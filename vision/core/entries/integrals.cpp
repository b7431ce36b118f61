// Integral images: of a whole image, a patch or a line. Most have a row and a column of zeros in front.
#include "vision/core/dispatch.h"

using namespace zel::core;

// The GPU takes images of fewer pixels, whose sums fit 32 bits.
static constexpr u64 gpuPixels = 0x1010101;

ZEL_API void zelIntegrateImageu8(const u8* src, u32 width, u32 height, u32* dst)
{
    // Rows of sums have one element more than the image: 640 pixels give 641 sums, or 2564 bytes.
    // The GPU bound on the area keeps the last sum in range: at most 16843008 pixels of 255 add up
    // to 4294967040, just below 2^32.
    return CALL_ROW(ZEL_API_IntegrateImageu8, DSP_IF(area(width, height) > qcif && aligned<4>(dst)),
                    GPU_IF(multiple<8>(width) && aligned<16>(src, dst) && area(width, height) < gpuPixels))(
        src, width, height, width, dst, 4 * (width + 1));
}

ZEL_API void zelIntegrateImageu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, u32* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    // The extra element is the column in front. It also makes packed rows of even widths fail both
    // conditions below: 640 pixels give 2564 bytes, which is not a multiple of 8, so callers who
    // want the DSP or the GPU should pass a padded stride such as 2568.
    packedIfZero<u32>(width + 1, dstStride);
    // Widening to u64 before adding 1 and multiplying by 4 matters: in 32 bits a huge width would
    // wrap to a small number, and a stride that is too short would pass.
    return CALL_ROW(ZEL_API_IntegrateImageu8,
                    DSP_IF(area(srcStride, height) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(dst)),
                    GPU_IF(multiple<8>(srcStride, dstStride) && aligned<16>(src, dst) && srcStride >= width &&
                           dstStride >= 4 * (u64{width} + 1) && area(width, height) < gpuPixels))(src, width, height, srcStride,
                                                                                                  dst, dstStride);
}

ZEL_API void zelIntegrateImageu8u64(const u8* src, u32 width, u32 height, u32 srcStride, u32* dstIntgrl, u64* dstIntgrlSqrd,
                                    u32 dstIntgrlStride, u32 dstIntgrlSqrdStride)
{
    packedIfZero<u8>(width, srcStride);
    // Packed rows have exactly width elements here, without the extra one of
    // zelIntegrateImageu8_v2: for 640 pixels 2560 bytes of sums and 5120 of squares.
    packedIfZero<u32>(width, dstIntgrlStride);
    packedIfZero<u64>(width, dstIntgrlSqrdStride);
    // Sums and squares have separate strides because their elements differ in size, 4 bytes
    // against 8, and each is held to its own minimum length, computed in 64 bits.
    return CALL_ROW(ZEL_API_IntegrateImageu8u64, DSP_IF(area(width, height) > qcif),
                    GPU_IF(multiple<8>(srcStride, dstIntgrlStride, dstIntgrlSqrdStride) && aligned<16>(src) &&
                           srcStride >= width && dstIntgrlStride >= 4 * u64{width} && dstIntgrlSqrdStride >= 8 * u64{width}))(
        src, width, height, srcStride, dstIntgrl, dstIntgrlSqrd, dstIntgrlStride, dstIntgrlSqrdStride);
}

ZEL_API void zelIntegrateImageYCbCr420PseudoPlanaru8(const u8* srcY, const u8* srcC, u32 width, u32 height, u32 srcYStride,
                                                     u32 srcCStride, u32* integralY, u32* integralCb, u32* integralCr,
                                                     u32 integralYStride, u32 integralCbStride, u32 integralCrStride)
{
    // Both source planes get the same packed stride: the second holds Cb and Cr side by side at
    // half the horizontal resolution, which again makes width bytes a row.
    packedIfZero<u8>(width, srcYStride, srcCStride);
    // Packed integrals have 8 spare elements a row. A width of 640 gives 648 sums, or 2592 bytes,
    // for Y and 328 sums, or 1312 bytes, for Cb and Cr. For widths that are multiples of 8 these
    // defaults meet the stride tests below.
    packedIfZero<u32>(width + 8, integralYStride);
    packedIfZero<u32>(width / 2 + 8, integralCbStride, integralCrStride);
    // The DSP bound counts the integral with its additional row and column, in 64 bits so that the
    // product cannot wrap. At least 8 columns and 2 rows are needed, and the DSP takes widths in
    // steps of 8 where the GPU needs steps of 16.
    return CALL_ROW(ZEL_API_IntegrateImageYCbCr420PseudoPlanaru8,
                    DSP_IF((u64{width} + 1) * (u64{height} + 1) > qcif && multiple<8>(width) && width >= 8 && height >= 2 &&
                           multiple<4>(srcYStride, srcCStride) && aligned<4>(srcY, srcC) &&
                           multiple<8>(integralYStride, integralCbStride, integralCrStride) &&
                           aligned<8>(integralY, integralCb, integralCr)),
                    GPU_IF(multiple<16>(width, srcYStride, srcCStride) && srcYStride >= width && srcCStride >= width / 2 &&
                           multiple<8>(integralYStride, integralCbStride, integralCrStride) &&
                           integralYStride >= 4 * u64{width} && integralCbStride >= width / 16 &&
                           integralCrStride >= width / 16 && aligned<16>(srcY, integralY, integralCb, integralCr)))(
        srcY, srcC, width, height, srcYStride, srcCStride, integralY, integralCb, integralCr, integralYStride, integralCbStride,
        integralCrStride);
}

ZEL_API void zelTiltedIntegralu8s32(const u8* src, u32 width, u32 height, u32 srcStride, s32* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    // Room for one element more than the image is wide: 640 pixels give 2564 bytes.
    packedIfZero<s32>(width + 1, dstStride);
    // Only the DSP has a condition, and it is on the area alone; alignment and strides play no
    // part in it.
    return CALL_ROW(ZEL_API_TiltedIntegralu8s32, DSP_IF(area(width, height) > qcif))(src, width, height, srcStride, dst,
                                                                                     dstStride);
}

// ---- Patches, with the integral of the squares -----------------------------------------------

static bool suitsGpuPatch(const u8* src, u32 width, u32 srcStride)
{
    // Shared by the entries for patches of fixed size. Width and stride must each be a multiple of
    // 8, so padding a width of 636 to 640 does not help.
    return multiple<8>(width, srcStride) && aligned<16>(src) && srcStride >= width;
}

ZEL_API void zelIntegratePatch12x12u8(const u8* src, u32 width, u32 height, s32 patchX, s32 patchY, u32* intgrl,
                                      u32* intgrlSqrd)
{
    // Naming the packed stride keeps the condition and the call in step, and makes the body match
    // that of the _v2 entry.
    const u32 srcStride = width;
    return CALL_ROW(ZEL_API_IntegratePatch12x12u8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuPatch(src, width, srcStride)))(src, width, height, srcStride, patchX, patchY, intgrl,
                                                                  intgrlSqrd);
}

ZEL_API void zelIntegratePatch12x12u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, s32 patchX, s32 patchY,
                                         u32* intgrl, u32* intgrlSqrd)
{
    packedIfZero<u8>(width, srcStride);
    // Position and outputs are not examined by either condition; patchX and patchY are signed and
    // reach the row unchanged.
    return CALL_ROW(ZEL_API_IntegratePatch12x12u8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuPatch(src, width, srcStride)))(src, width, height, srcStride, patchX, patchY, intgrl,
                                                                  intgrlSqrd);
}

ZEL_API void zelIntegratePatch18x18u8(const u8* src, u32 width, u32 height, s32 patchX, s32 patchY, u32* intgrl,
                                      u32* intgrlSqrd)
{
    const u32 srcStride = width;
    return CALL_ROW(ZEL_API_IntegratePatch18x18u8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(suitsGpuPatch(src, width, srcStride)))(src, width, height, srcStride, patchX, patchY, intgrl,
                                                                  intgrlSqrd);
}

ZEL_API void zelIntegratePatch18x18u8_v2(const u8* src, u32 width, u32 height, u32 srcStride, s32 patchX, s32 patchY,
                                         u32* intgrl, u32* intgrlSqrd)
{
    packedIfZero<u8>(width, srcStride);
    // The area may equal qcif here, whereas zelIntegratePatch18x18u8 needs a larger one, though
    // both call the same row.
    return CALL_ROW(ZEL_API_IntegratePatch18x18u8, DSP_STRICTLY_IF(area(width, height) >= qcif),
                    GPU_IF(suitsGpuPatch(src, width, srcStride)))(src, width, height, srcStride, patchX, patchY, intgrl,
                                                                  intgrlSqrd);
}

ZEL_API void zelIntegratePatchu8(const u8* src, u32 width, u32 height, s32 patchX, s32 patchY, u32 patchW, u32 patchH,
                                 u32* intgrl, u32* intgrlSqrd)
{
    // The size of the patch is free, but the DSP bound still uses the whole image. The outputs
    // have no stride parameter, so their layout is fixed by the row; zelIntegratePatchu8_v3 lets
    // the caller choose it.
    return CALL_ROW(ZEL_API_IntegratePatchu8, DSP_IF(area(width, height) > qcif && aligned<8>(intgrl, intgrlSqrd)),
                    GPU_IF(multiple<8>(width) && aligned<16>(src)))(src, width, height, width, patchX, patchY, patchW, patchH,
                                                                    intgrl, intgrlSqrd);
}

ZEL_API void zelIntegratePatchu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, s32 patchX, s32 patchY, u32 patchW,
                                    u32 patchH, u32* intgrl, u32* intgrlSqrd)
{
    packedIfZero<u8>(width, srcStride);
    // With a stride given, both conditions test the stride instead of the width, so 636 pixels in
    // rows of 640 bytes can qualify, and the DSP's area includes the padding.
    return CALL_ROW(ZEL_API_IntegratePatchu8,
                    DSP_IF(area(srcStride, height) > qcif && multiple<8>(srcStride) && aligned<8>(intgrl, intgrlSqrd)),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src) && srcStride >= width))(
        src, width, height, srcStride, patchX, patchY, patchW, patchH, intgrl, intgrlSqrd);
}

ZEL_API zelStatus zelIntegratePatchu8_v3(const u8* src, u32 width, u32 height, u32 srcStride, s32 patchX, s32 patchY,
                                         u32 patchW, u32 patchH, u32* intgrl, u32 intgrlStride, u32* intgrlSqrd,
                                         u32 intgrlSqrdStride)
{
    packedIfZero<u8>(width, srcStride);
    // Depends on the patch, not on the image: a patch 12 wide gives 13 sums, or 52 bytes. Both
    // outputs are u32, so one call covers their strides.
    packedIfZero<u32>(patchW + 1, intgrlStride, intgrlSqrdStride);
    // No conditions are given, and the status of the row is returned, unlike the two void entries
    // before it.
    return CALL_ROW(ZEL_API_IntegratePatchu8_v3)(src, width, height, srcStride, patchX, patchY, patchW, patchH, intgrl,
                                                 intgrlStride, intgrlSqrd, intgrlSqrdStride);
}

// ---- Lines -----------------------------------------------------------------------------------

ZEL_API void zelIntegrateImageLineu8(const u8* src, u16 width, u32* intgrl, u32* intgrlSqrd)
{
    // A single line has no height, so the width alone is held against qcif. As u16 it cannot
    // exceed 65535.
    return CALL_ROW(ZEL_API_IntegrateImageLineu8, DSP_IF(width > qcif && aligned<4>(src)),
                    GPU_IF(aligned<16>(src)))(src, width, intgrl, intgrlSqrd);
}

ZEL_API void zelIntegrateImageLine64u8(const u8* src, u16* intgrl, u32* intgrlSqrd)
{
    // The DSP condition is constantly false, so no input satisfies it. No length is passed either:
    // the row has to know how many pixels to read.
    return CALL_ROW(ZEL_API_IntegrateImageLine64u8, DSP_IF(false), GPU_IF(aligned<16>(src)))(src, intgrl, intgrlSqrd);
}
