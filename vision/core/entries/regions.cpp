// Extremal regions, contours, flood fill and growing regions.
#include "vision/core/dispatch.h"

using namespace zel::core;

// ---- Extremal regions ------------------------------------------------------------------------

#define DEFINE_MSER_INIT_ENTRY(row, name)                                                                            \
    ZEL_API s32 name(u32 width, u32 height, u32 delta, u32 minArea, u32 maxArea, f32 maxVariation, f32 minDiversity, \
                     void** mserHandle)                                                                              \
    {                                                                                                                \
        return CALL_ROW(row)(width, height, delta, minArea, maxArea, maxVariation, minDiversity, mserHandle);        \
    }
DEFINE_MSER_INIT_ENTRY(ZEL_API_MserInit, zelMserInit)
DEFINE_MSER_INIT_ENTRY(ZEL_API_MserNN8Init, zelMserNN8Init)

ZEL_API void zelMserRelease(void* mserHandle) { return CALL_ROW(ZEL_API_MserRelease)(mserHandle); }

ZEL_API void zelMseru8(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                       u32* numContours, u32* numPointsInContour, u32 pointsArraySize, u32* pointsArray)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_Mseru8,
                    DSP_IF(multiple<8>(srcStride) && aligned<8>(srcPtr, numContours, numPointsInContour, pointsArray)))(
        mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, numPointsInContour, pointsArraySize,
        pointsArray);
}

#define DEFINE_MSER_ENTRY(row, name)                                                                                    \
    ZEL_API s32 name(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,   \
                     u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize, u16* pointsArray)   \
    {                                                                                                                   \
        packedIfZero<u8>(srcWidth, srcStride);                                                                          \
        return CALL_ROW(row, DSP_IF(multiple<8>(srcStride) &&                                                           \
                                    aligned<8>(srcPtr, numContours, recArray, numPointsInContour, pointsArray)))(       \
            mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray, numPointsInContour, \
            pointsArraySize, pointsArray);                                                                              \
    }
DEFINE_MSER_ENTRY(ZEL_API_MserNN8u8, zelMserNN8u8)
DEFINE_MSER_ENTRY(ZEL_API_Mseru8_v2, zelMseru8_v2)

ZEL_API void zelMserExtu8(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                          u32* numContours, u32* numPointsInContour, u32* pointsArray, u32 pointsArraySize,
                          u32* contourVariation, s32* contourPolarity, u32* contourNodeId, u32* contourNodeCounter)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_MserExtu8, DSP_IF(multiple<8>(srcStride) &&
                                              aligned<8>(srcPtr, numContours, numPointsInContour, pointsArray, contourVariation,
                                                         contourPolarity, contourNodeId, contourNodeCounter)))(
        mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, numPointsInContour, pointsArray,
        pointsArraySize, contourVariation, contourPolarity, contourNodeId, contourNodeCounter);
}

#define DEFINE_EXTENDED_MSER_ENTRY(row, name)                                                                           \
    ZEL_API s32 name(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,   \
                     u32* numContours, u16* recArray, u32* numPointsInContour, u32 pointsArraySize, u16* pointsArray,   \
                     u32* contourVariation, s8* contourPolarity, u32* contourNodeId, u32* contourNodeCounter)           \
    {                                                                                                                   \
        packedIfZero<u8>(srcWidth, srcStride);                                                                          \
        return CALL_ROW(row, DSP_IF(multiple<8>(srcStride) &&                                                           \
                                    aligned<8>(srcPtr, numContours, recArray, numPointsInContour, pointsArray,          \
                                               contourVariation, contourPolarity, contourNodeId, contourNodeCounter)))( \
            mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray, numPointsInContour, \
            pointsArraySize, pointsArray, contourVariation, contourPolarity, contourNodeId, contourNodeCounter);        \
    }
DEFINE_EXTENDED_MSER_ENTRY(ZEL_API_MserExtNN8u8, zelMserExtNN8u8)
DEFINE_EXTENDED_MSER_ENTRY(ZEL_API_MserExtu8_v2, zelMserExtu8_v2)

ZEL_API s32 zelMserExtu8_v3(void* mserHandle, const u8* srcPtr, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxContours,
                            u32* numContours, u16* recArray, u32* staPointsInPath, u32* numPointsInContour, u32 pathArraySize,
                            u16* pathArray, u32* contourVariation, s8* contourPolarity, u32* contourNodeId,
                            u32* contourNodeCounter)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_MserExtu8_v3,
                    DSP_IF(multiple<8>(srcStride) &&
                           aligned<8>(srcPtr, numContours, recArray, staPointsInPath, numPointsInContour, pathArray,
                                      contourVariation, contourPolarity, contourNodeId, contourNodeCounter)))(
        mserHandle, srcPtr, srcWidth, srcHeight, srcStride, maxContours, numContours, recArray, staPointsInPath,
        numPointsInContour, pathArraySize, pathArray, contourVariation, contourPolarity, contourNodeId, contourNodeCounter);
}

// ---- Contours --------------------------------------------------------------------------------

ZEL_API void* zelFindContoursAllocate(u32 srcStride) { return CALL_ROW(ZEL_API_FindContoursAllocate)(srcStride); }
ZEL_API void zelFindContoursDelete(void* contourHandle) { return CALL_ROW(ZEL_API_FindContoursDelete)(contourHandle); }

ZEL_API void zelFindContoursExternalu8(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours,
                                       u32* numContours, u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer,
                                       u32 pointBufferSize, s32* hierarchy, void* contourHandle)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_FindContoursExternalu8, DSP_IF(area(srcWidth, srcHeight) >= qcif))(
        src, srcWidth, srcHeight, srcStride, maxNumContours, numContours, numContourPoints, contourStartPoints, pointBuffer,
        pointBufferSize, hierarchy, contourHandle);
}

ZEL_API void zelFindContoursListu8(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours, u32* numContours,
                                   u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer, u32 pointBufferSize,
                                   void* contourHandle)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_FindContoursListu8, DSP_IF(area(srcWidth, srcHeight) > qcif))(
        src, srcWidth, srcHeight, srcStride, maxNumContours, numContours, numContourPoints, contourStartPoints, pointBuffer,
        pointBufferSize, contourHandle);
}

#define DEFINE_NESTED_CONTOURS_ENTRY(row, name)                                                                               \
    ZEL_API void name(u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 maxNumContours, u32* numContours,              \
                      u32* holeFlag, u32* numContourPoints, u32** contourStartPoints, u32* pointBuffer, u32 pointBufferSize,  \
                      s32* hierarchy, void* contourHandle)                                                                    \
    {                                                                                                                         \
        packedIfZero<u8>(srcWidth, srcStride);                                                                                \
        return CALL_ROW(row, DSP_IF(area(srcWidth, srcHeight) > qcif))(                                                       \
            src, srcWidth, srcHeight, srcStride, maxNumContours, numContours, holeFlag, numContourPoints, contourStartPoints, \
            pointBuffer, pointBufferSize, hierarchy, contourHandle);                                                          \
    }
DEFINE_NESTED_CONTOURS_ENTRY(ZEL_API_FindContoursCcompu8, zelFindContoursCcompu8)
DEFINE_NESTED_CONTOURS_ENTRY(ZEL_API_FindContoursTreeu8, zelFindContoursTreeu8)

ZEL_API void zelDrawContouru8(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours, const u32* holeFlag,
                              const u32* numContourPoints, u32* const* contourStartPoints, u32 pointBufferSize,
                              const u32* pointBuffer, const s32* hierarchy, u32 max_level, s32 thickness, u8 color,
                              u8 hole_color)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_DrawContouru8,
                    GPU_IF(srcStride >= srcWidth && multiple<8>(srcStride) && aligned<16>(dst, pointBuffer)))(
        dst, srcWidth, srcHeight, srcStride, nContours, holeFlag, numContourPoints, contourStartPoints, pointBufferSize,
        pointBuffer, hierarchy, max_level, thickness, color, hole_color);
}

ZEL_API void zelDrawContourInterleavedu8(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours,
                                         const u32* holeFlag, const u32* numContourPoints, u32* const* contourStartPoints,
                                         u32 pointBufferSize, const u32* pointBuffer, const s32* hierarchy, u32 max_level,
                                         s32 thickness, u8 colorR, u8 colorG, u8 colorB, u8 hole_colorR, u8 hole_colorG,
                                         u8 hole_colorB)
{
    packedIfZero<u8>(3 * srcWidth, srcStride);
    return CALL_ROW(ZEL_API_DrawContourInterleavedu8,
                    GPU_IF(srcStride >= srcWidth && multiple<8>(srcStride) && aligned<16>(dst, pointBuffer)))(
        dst, srcWidth, srcHeight, srcStride, nContours, holeFlag, numContourPoints, contourStartPoints, pointBufferSize,
        pointBuffer, hierarchy, max_level, thickness, colorR, colorG, colorB, hole_colorR, hole_colorG, hole_colorB);
}

ZEL_API void zelDrawContourPlanaru8(u8* dst, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 nContours, const u32* holeFlag,
                                    const u32* numContourPoints, u32* const* contourStartPoints, u32 pointBufferSize,
                                    const u32* pointBuffer, const s32* hierarchy, u32 max_level, s32 thickness, u8 colorR,
                                    u8 colorG, u8 colorB, u8 hole_colorR, u8 hole_colorG, u8 hole_colorB)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_DrawContourPlanaru8,
                    GPU_IF(srcStride >= srcWidth && multiple<8>(srcStride) && aligned<16>(dst, pointBuffer)))(
        dst, srcWidth, srcHeight, srcStride, nContours, holeFlag, numContourPoints, contourStartPoints, pointBufferSize,
        pointBuffer, hierarchy, max_level, thickness, colorR, colorG, colorB, hole_colorR, hole_colorG, hole_colorB);
}

// ---- Flood fill ------------------------------------------------------------------------------

ZEL_API void zelFloodfillSimpleu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride, u32 xBegin,
                                  u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity, void* lineBuffer)
{
    packedIfZero<u8>(srcWidth, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FloodfillSimpleu8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcStride, dstStride) && aligned<8>(src, dst)),
                    GPU_IF(srcStride >= srcWidth && dstStride >= srcWidth && multiple<8>(srcStride) &&
                           multiple<16>(dstStride) && aligned<16>(src, dst, lineBuffer)))(
        src, srcWidth, srcHeight, srcStride, dst, dstStride, xBegin, yBegin, newVal, cc, connectivity, lineBuffer);
}

ZEL_API zelStatus zelFloodfillMergedu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                       u32 xBegin, u32 yBegin, u8 newVal, zelConnectedComponent* cc, u8 connectivity)
{
    packedIfZero<u8>(srcWidth, srcStride, dstStride);
    return CALL_ROW(ZEL_API_FloodfillMergedu8)(src, srcWidth, srcHeight, srcStride, dst, dstStride, xBegin, yBegin, newVal, cc,
                                               connectivity);
}

// ---- Growing regions -------------------------------------------------------------------------

ZEL_API s32 zelImageSegmentationRegionGrow(const u8* src, u32 width, u32 height, u32 stride, u32 channels, s32 threshold,
                                           u32 minRegionSize, u32* labels, u32 labelStride, u8* workBuffer)
{
    packedIfZero<u8>(width * channels, stride);
    packedIfZero<u32>(width, labelStride);
    return CALL_ROW(ZEL_API_ImageSegmentationRegionGrow,
                    DSP_IF(area(stride, height) > qcif && multiple<24>(stride) && multiple<8>(width) && aligned<8>(src) &&
                           aligned<16>(labels, workBuffer)),
                    GPU_IF(multiple<8>(stride, labelStride)))(src, width, height, stride, channels, threshold, minRegionSize,
                                                              labels, labelStride, workBuffer);
}

ZEL_API zelStatus zelImageSegmentationSeedRegionGrows16(const s16* src, u32 width, u32 height, u32 stride, u32 channels,
                                                        u32 threshold, const u32* seeds, u32 seedCount, u8 compareWithSeed,
                                                        u32* labels, u32 labelStride)
{
    packedIfZero<s16>(width * channels, stride);
    packedIfZero<u32>(width, labelStride);
    return CALL_ROW(ZEL_API_ImageSegmentationSeedRegionGrows16)(src, width, height, stride, channels, threshold, seeds,
                                                                seedCount, compareWithSeed, labels, labelStride);
}
