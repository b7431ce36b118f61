// Corners, and what describes and finds the patches around them.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- FAST corners ----------------------------------------------------------------------------

/// No corner lies nearer than 3 pixels to the image's edge.
static u32 fastBorder(u32 border) { return border < 3 ? 3 : border; }

// Shared by the ten FAST entries below as their condition for the DSP. They settle srcStride with
// packedIfZero before they ask, because a stride still at zero counts as a multiple of 8 and would
// pass even for a packed width that does not divide by 8.
static bool suitsDspFast(const u8* src, u32 width, u32 height, u32 srcStride)
{
    // The area has to exceed qcif, not merely reach it. The multiple is asked of the stride and
    // not of the width: 642 pixels in rows of 648 bytes fit, since 648 is 81 * 8, while the same
    // 642 pixels in packed rows do not.
    return area(width, height) > qcif && multiple<8>(srcStride) && aligned<8>(src);
}

/// For the functions that can keep only the corners with the best score in their neighbourhood.
static bool suitsGpuSuppression(const u8* src, u32 width, u32 srcStride, const u32* xy, const u32* scores, u32 nmsEnabled,
                                const u32* tempBuf)
{
    // Null is tested apart from alignment because address zero divides evenly by 16. tempBuf
    // matters only with suppression on: with nmsEnabled 0 a null tempBuf still qualifies, with
    // nmsEnabled 1 it must be there and be aligned. The comparison with width relies on a stride
    // in which zero has already been replaced, or a packed image passed with stride 0 would be
    // turned away.
    return src && xy && scores && aligned<16>(src, xy, scores) && multiple<8>(srcStride) && srcStride >= width &&
           (!nmsEnabled || (tempBuf && aligned<16>(tempBuf)));
}

// The pattern of all the FAST entries: settle the stride, raise the border to its minimum, then
// forward the arguments through the entry's row, with one condition for the DSP and one for the
// GPU.
ZEL_API void zelCornerFast9u8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                              u32 nCornersMax, u32* nCorners)
{
    // A stride of 0 stands for rows without gaps, so a width of 640 gives 640 bytes. Only this
    // function's own copy of srcStride changes, and it has to change before the next statement,
    // which both tests the stride and passes it on.
    packedIfZero<u8>(width, srcStride);
    // The first parentheses hold the row and the conditions, the second the arguments of the call.
    // The border passes through fastBorder on the way, so 0 becomes 3 and 5 stays 5: FAST compares
    // a pixel with a circle of radius 3 around it, and that circle must lie inside the image. A
    // void function may return this call because the call itself yields void.
    return CALL_ROW(ZEL_API_CornerFast9u8, DSP_IF(suitsDspFast(src, width, height, srcStride)), GPU_IF(aligned<16>(src, xy)))(
        src, width, height, srcStride, barrier, fastBorder(border), xy, nCornersMax, nCorners);
}

ZEL_API void zelCornerFast10u8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                               u32 nCornersMax, u32* nCorners)
{
    packedIfZero<u8>(width, srcStride);
    // The conditions equal those of FAST9. FAST10 asks for 10 contiguous pixels on the circle
    // instead of 9, which changes the corners found but not what the hardware needs of the memory.
    return CALL_ROW(ZEL_API_CornerFast10u8, DSP_IF(suitsDspFast(src, width, height, srcStride)), GPU_IF(aligned<16>(src, xy)))(
        src, width, height, srcStride, barrier, fastBorder(border), xy, nCornersMax, nCorners);
}

ZEL_API void zelCornerFast9InMasku8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                    u32 nCornersMax, u32* nCorners, const u8* mask, u32 maskWidth, u32 maskHeight)
{
    packedIfZero<u8>(width, srcStride);
    // The mask brings a width and a height of its own, so they are passed on beside the image's.
    // It has no stride parameter, which is why only srcStride is settled above.
    return CALL_ROW(ZEL_API_CornerFast9InMasku8, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(aligned<16>(src, xy)))(src, width, height, srcStride, barrier, fastBorder(border), xy, nCornersMax,
                                                  nCorners, mask, maskWidth, maskHeight);
}

ZEL_API void zelCornerFast10InMasku8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                     u32 nCornersMax, u32* nCorners, const u8* mask, u32 maskWidth, u32 maskHeight)
{
    packedIfZero<u8>(width, srcStride);
    return CALL_ROW(ZEL_API_CornerFast10InMasku8, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(aligned<16>(src, xy)))(src, width, height, srcStride, barrier, fastBorder(border), xy, nCornersMax,
                                                  nCorners, mask, maskWidth, maskHeight);
}

ZEL_API void zelCornerFast9Scoreu8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                   u32* scores, u32 nCornersMax, u32* nCorners)
{
    packedIfZero<u8>(width, srcStride);
    // scores is a second output array, so it joins the GPU's alignment test, while the DSP's
    // condition stays as it was. An array at address 4104 fails the test, because 4104 is 256 * 16
    // + 8.
    return CALL_ROW(ZEL_API_CornerFast9Scoreu8, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(aligned<16>(src, xy, scores)))(src, width, height, srcStride, barrier, fastBorder(border), xy,
                                                          scores, nCornersMax, nCorners);
}

ZEL_API void zelCornerFast9InMaskScoreu8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                         u32* scores, u32 nCornersMax, u32* nCorners, const u8* mask, u32 maskWidth,
                                         u32 maskHeight)
{
    packedIfZero<u8>(width, srcStride);
    // With no nmsEnabled or tempBuf in this signature there is nothing for suitsGpuSuppression to
    // judge, so alignment alone decides for the GPU. The _v2 entry further down takes both
    // arguments.
    return CALL_ROW(ZEL_API_CornerFast9InMaskScoreu8, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(aligned<16>(src, xy, scores)))(src, width, height, srcStride, barrier, fastBorder(border), xy,
                                                          scores, nCornersMax, nCorners, mask, maskWidth, maskHeight);
}

ZEL_API void zelCornerFast9Scoreu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                      u32* scores, u32 nCornersMax, u32* nCorners, u32 nmsEnabled, u32* tempBuf)
{
    packedIfZero<u8>(width, srcStride);
    // The call goes through a row of its own and not that of the entry without the suffix, because
    // its argument list is longer by nmsEnabled and tempBuf. Row and argument list have to change
    // together.
    return CALL_ROW(ZEL_API_CornerFast9Scoreu8_v2, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(suitsGpuSuppression(src, width, srcStride, xy, scores, nmsEnabled, tempBuf)))(
        src, width, height, srcStride, barrier, fastBorder(border), xy, scores, nCornersMax, nCorners, nmsEnabled, tempBuf);
}

ZEL_API void zelCornerFast10Scoreu8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                    u32* scores, u32 nCornersMax, u32* nCorners, u32 nmsEnabled, u32* tempBuf)
{
    packedIfZero<u8>(width, srcStride);
    // FAST10 with scores exists in this one form, which takes the same arguments as
    // zelCornerFast9Scoreu8_v2 although its name has no suffix.
    return CALL_ROW(ZEL_API_CornerFast10Scoreu8, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(suitsGpuSuppression(src, width, srcStride, xy, scores, nmsEnabled, tempBuf)))(
        src, width, height, srcStride, barrier, fastBorder(border), xy, scores, nCornersMax, nCorners, nmsEnabled, tempBuf);
}

ZEL_API void zelCornerFast9InMaskScoreu8_v2(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border,
                                            u32* xy, u32* scores, u32 nCornersMax, u32* nCorners, const u8* mask, u32 maskWidth,
                                            u32 maskHeight, u32 nmsEnabled, u32* tempBuf)
{
    packedIfZero<u8>(width, srcStride);
    // On top of the shared test the mask itself has to be present and aligned to 16 for the GPU.
    // The null test comes first here too, since alignment alone would let a null mask through.
    return CALL_ROW(ZEL_API_CornerFast9InMaskScoreu8_v2, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(suitsGpuSuppression(src, width, srcStride, xy, scores, nmsEnabled, tempBuf) && mask &&
                           aligned<16>(mask)))(src, width, height, srcStride, barrier, fastBorder(border), xy, scores,
                                               nCornersMax, nCorners, mask, maskWidth, maskHeight, nmsEnabled, tempBuf);
}

ZEL_API void zelCornerFast10InMaskScoreu8(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                          u32* scores, u32 nCornersMax, u32* nCorners, const u8* mask, u32 maskWidth,
                                          u32 maskHeight, u32 nmsEnabled, u32* tempBuf)
{
    packedIfZero<u8>(width, srcStride);
    // The mask and its size stand between nCorners and nmsEnabled. Neighbours such as maskHeight
    // and nmsEnabled are both u32, so the compiler accepts them in the wrong order; compare the
    // whole list with the row when changing it.
    return CALL_ROW(ZEL_API_CornerFast10InMaskScoreu8, DSP_IF(suitsDspFast(src, width, height, srcStride)),
                    GPU_IF(suitsGpuSuppression(src, width, srcStride, xy, scores, nmsEnabled, tempBuf) && mask &&
                           aligned<16>(mask)))(src, width, height, srcStride, barrier, fastBorder(border), xy, scores,
                                               nCornersMax, nCorners, mask, maskWidth, maskHeight, nmsEnabled, tempBuf);
}

// ---- Other corners ---------------------------------------------------------------------------

ZEL_API void zelCornerHarrisu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 border, u32* corners, u32 nCornersMax,
                               u32* nCorners, s32 threshold)
{
    packedIfZero<u8>(width, srcStride);
    // The border goes on exactly as the caller gave it. The minimum of 3 belongs to the FAST
    // entries, and fastBorder is not used here.
    return CALL_ROW(ZEL_API_CornerHarrisu8, GPU_IF(multiple<8>(srcStride) && aligned<16>(src, corners)))(
        src, width, height, srcStride, border, corners, nCornersMax, nCorners, threshold);
}

ZEL_API void zelCornerHarrisInMasku8(const u8* src, u32 width, u32 height, u32 srcStride, u32 border, u32* corners,
                                     u32 nCornersMax, u32* nCorners, s32 threshold, const u8* mask, u32 maskWidth,
                                     u32 maskHeight)
{
    packedIfZero<u8>(width, srcStride);
    return CALL_ROW(ZEL_API_CornerHarrisInMasku8, GPU_IF(multiple<8>(width) && aligned<16>(src, corners)))(
        src, width, height, srcStride, border, corners, nCornersMax, nCorners, threshold, mask, maskWidth, maskHeight);
}

ZEL_API void zelCornerHarrisAdaptiveu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 border, f32* corners,
                                       u32 nCornersMax, u32* nCorners, s32 threshold)
{
    packedIfZero<u8>(width, srcStride);
    // For the DSP only the area counts; stride and alignment weigh in the GPU's condition alone.
    // corners is an array of f32 here, while the two Harris entries before it fill u32.
    return CALL_ROW(ZEL_API_CornerHarrisAdaptiveu8, DSP_IF(area(width, height) > qcif),
                    GPU_IF(multiple<8>(srcStride) && aligned<16>(src, corners)))(src, width, height, srcStride, border, corners,
                                                                                 nCornersMax, nCorners, threshold);
}

ZEL_API u32 zelLocalHarrisMaxu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 posX, u32 posY, u32* maxX, u32* maxY,
                                s32* maxScore)
{
    packedIfZero<u8>(width, srcStride);
    // The DSP's condition is the constant false, so no choice of arguments can make the call fit
    // for it. The three output pointers take no part in the GPU's condition, which looks at the
    // width and at src.
    return CALL_ROW(ZEL_API_LocalHarrisMaxu8, DSP_IF(false), GPU_IF(multiple<8>(width) && aligned<16>(src)))(
        src, width, height, srcStride, posX, posY, maxX, maxY, maxScore);
}

ZEL_API zelStatus zelCornerHarrisScoreu8(const u8* src, u32 width, u32 height, u32 srcStride, f32* harrisResp, u32 respStride,
                                         u32* corners, u32 nCornersMax, u32* nCorners, f32 threshold, f32 sensitivity,
                                         u32 aperture, u32 blockSize, u32 nmsEnabled, f32 nmsWindow, u32 normalizeResponse)
{
    packedIfZero<u8>(width, srcStride);
    // The response has f32 elements and so needs a call of its own: for a width of 640, a zero
    // respStride becomes 640 * 4 = 2560 bytes, while a zero srcStride became 640.
    packedIfZero<f32>(width, respStride);
    return CALL_ROW(ZEL_API_CornerHarrisScoreu8)(src, width, height, srcStride, harrisResp, respStride, corners, nCornersMax,
                                                 nCorners, threshold, sensitivity, aperture, blockSize, nmsEnabled, nmsWindow,
                                                 normalizeResponse);
}

ZEL_API zelStatus zelGoodFeatureToTracku8(const u8* src, u32 width, u32 height, u32 srcStride, f32 minDistance, u32 border,
                                          f32 threshold, u32* corners, u32 nCornersMax, u32* nCorners)
{
    packedIfZero<u8>(width, srcStride);
    // The row gets no conditions from this entry, and the status of the call goes back to the
    // caller unchanged.
    return CALL_ROW(ZEL_API_GoodFeatureToTracku8)(src, width, height, srcStride, minDistance, border, threshold, corners,
                                                  nCornersMax, nCorners);
}

ZEL_API s32 zelCornerRefineSubPixu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 windowWidth, u32 windowHeight,
                                    u32 maxIterations, f32 stopCriteria, const u32* xyInitial, u32 nCorners, f32* xyOut)
{
    packedIfZero<u8>(width, srcStride);
    // The starting positions are whole numbers in a const array and the results are f32 in
    // another, so the input survives the call and can be used again.
    return CALL_ROW(ZEL_API_CornerRefineSubPixu8)(src, width, height, srcStride, windowWidth, windowHeight, maxIterations,
                                                  stopCriteria, xyInitial, nCorners, xyOut);
}

// ---- Descriptions ----------------------------------------------------------------------------

ZEL_API s32 zelDescriptor17x17u8To36s8(const u8* patch, s8* descriptorChar, u32* descriptorNormSq)
{
    // With no size or stride among the arguments, addresses are all there is to test. The
    // descriptor needs 8 where the patch and the squared norm need only 4.
    return CALL_ROW(ZEL_API_Descriptor17x17u8To36s8, DSP_IF(aligned<4>(patch, descriptorNormSq) && aligned<8>(descriptorChar)))(
        patch, descriptorChar, descriptorNormSq);
}

ZEL_API s32 zelDescriptorSampledMeanAndVar36f32(const f32* descriptors, s32 first, s32 last, const s32* vind, f32* means,
                                                f32* vars, f32* temp)
{
    // All the memory, temp included, comes from the caller; nothing is allocated or released on
    // the way.
    return CALL_ROW(ZEL_API_DescriptorSampledMeanAndVar36f32)(descriptors, first, last, vind, means, vars, temp);
}

ZEL_API s32 zelGLBPu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 radius, u32 neighbors, u8* dst, u32 dstStride)
{
    packedIfZero<u8>(width, srcStride);
    // The output loses radius pixels on each side, so its packed row is shorter than the input's:
    // a width of 640 with radius 2 gives 636 bytes. The subtraction is unsigned and presumes a
    // width of at least 2 * radius.
    packedIfZero<u8>(width - 2 * radius, dstStride);
    return CALL_ROW(ZEL_API_GLBPu8)(src, width, height, srcStride, radius, neighbors, dst, dstStride);
}

// ---- Places of patches -----------------------------------------------------------------------

static bool suitsGpuSearch(const u8* patch, const u8* image, u16 imageWidth)
{
    // The searches have no stride parameter, so the image's width is tested where other entries
    // test the stride. The patch only has to be present; its alignment does not matter.
    return image && patch && aligned<16>(image) && multiple<8>(imageWidth);
}

// The first revision never filters out patches of low variance. The GPU searches areas up to `gpuSearchSize`.
#define DEFINE_PATCH_SEARCH_ENTRIES(row, name, name_v2, Size, gpuSearchSize)                                                  \
    ZEL_API s32 name(const u8* patch, const u8* image, u16 imageWidth, u16 imageHeight, u16 searchCenterX, u16 searchCenterY, \
                     Size searchSize, u16* bestX, u16* bestY, s32* bestNCC, s32 findSubPixel, f32* subPixelX, f32* subPixelY) \
    {                                                                                                                         \
        return CALL_ROW(row, GPU_IF(u16(searchSize) <= gpuSearchSize && suitsGpuSearch(patch, image, imageWidth) && bestX &&  \
                                    bestY && bestNCC && (!findSubPixel || (subPixelX && subPixelY))))(                        \
            patch, image, imageWidth, imageHeight, searchCenterX, searchCenterY, searchSize, 0, bestX, bestY, bestNCC,        \
            findSubPixel, subPixelX, subPixelY);                                                                              \
    }                                                                                                                         \
    ZEL_API s32 name_v2(const u8* patch, const u8* image, u16 imageWidth, u16 imageHeight, u16 searchCenterX,                 \
                        u16 searchCenterY, Size searchSize, s32 filterLowVariance, u16* bestX, u16* bestY, s32* bestNCC,      \
                        s32 findSubPixel, f32* subPixelX, f32* subPixelY)                                                     \
    {                                                                                                                         \
        return CALL_ROW(row, GPU_IF(u16(searchSize) <= gpuSearchSize && suitsGpuSearch(patch, image, imageWidth) && bestX &&  \
                                    bestY && bestNCC && (!findSubPixel || (subPixelX && subPixelY))))(                        \
            patch, image, imageWidth, imageHeight, searchCenterX, searchCenterY, searchSize, filterLowVariance, bestX, bestY, \
            bestNCC, findSubPixel, subPixelX, subPixelY);                                                                     \
    }
// Both revisions of a search share one row, and the first simply passes 0 for filterLowVariance.
// The square's size is signed, and the cast to u16 in the condition keeps negative sizes off the
// GPU: -1 becomes 65535, far above 11, whereas a plain signed comparison would let it pass. A size
// of 11 still fits, 12 does not.
DEFINE_PATCH_SEARCH_ENTRIES(ZEL_API_NCCPatchOnCircle8x8u8, zelNCCPatchOnCircle8x8u8, zelNCCPatchOnCircle8x8u8_v2, u16, 5)
DEFINE_PATCH_SEARCH_ENTRIES(ZEL_API_NCCPatchOnSquare8x8u8, zelNCCPatchOnSquare8x8u8, zelNCCPatchOnSquare8x8u8_v2, s16, 11)

ZEL_API s32 zelNCCPatchesOnRectu8(const u8* patches, u32 patchWidth, u32 patchHeight, const u8* image, u32 imageWidth,
                                  u32 imageHeight, u32 imageStride, const u32* xs, const u32* ys, u32 searchWidth,
                                  u32 searchHeight, s32 filterLowVariance, u32* bestX, u32* bestY, s32* bestNCC,
                                  s32 findSubPixel, f32* subPixelX, f32* subPixelY, u32 numPatches)
{
    // Only the image can have gaps between its rows. The patches come with a width and a height
    // but no stride, so there is nothing to settle for them.
    packedIfZero<u8>(imageWidth, imageStride);
    return CALL_ROW(ZEL_API_NCCPatchesOnRectu8)(patches, patchWidth, patchHeight, image, imageWidth, imageHeight, imageStride,
                                                xs, ys, searchWidth, searchHeight, filterLowVariance, bestX, bestY, bestNCC,
                                                findSubPixel, subPixelX, subPixelY, numPatches);
}
