// Windows that follow an object, and optical flow.
#include "vision/core/entries/conditions.h"

using namespace zel::core;

// ---- Windows that follow an object -----------------------------------------------------------

ZEL_API u32 zelMeanShiftf32(const f32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                            zelTrackCriteria criteria)
{
    // The stride is in bytes, so a zero becomes 4 * width for f32: 1280 for a width of 320. It has
    // to be filled in before suitsGpuRows sees it.
    packedIfZero<f32>(width, stride);
    // The && chain tests src and window first, so suitsGpuRows is not reached with a null src. The
    // test belongs to the GPU condition; the function has no early return of its own for null.
    return CALL_ROW(ZEL_API_MeanShiftf32, GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride,
                                                                                                     window, criteria);
}

ZEL_API u32 zelMeanShifts32(const s32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                            zelTrackCriteria criteria)
{
    // s32 is as wide as f32, so the packed stride is again 4 * width.
    packedIfZero<s32>(width, stride);
    return CALL_ROW(ZEL_API_MeanShifts32, GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride,
                                                                                                     window, criteria);
}

ZEL_API u32 zelMeanShiftu8(const u8* src, u32 width, u32 height, u32 stride, zelTrackWindow* window, zelTrackCriteria criteria)
{
    // Here elements are single bytes, so a width of 320 gives 320. The template argument has to
    // follow the type of src.
    packedIfZero<u8>(width, stride);
    return CALL_ROW(ZEL_API_MeanShiftu8, GPU_IF(src && window && suitsGpuRows(src, width, stride)))(src, width, height, stride,
                                                                                                    window, criteria);
}

// Like zelMeanShiftf32, but with a box as a further argument and a signed result, so callers
// should not keep it in a u32 by habit.
ZEL_API s32 zelConAdaTrackf32(const f32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                              zelTrackCriteria criteria, zelTrackBox* box)
{
    packedIfZero<f32>(width, stride);
    // The condition is that of the mean shift functions. box takes no part in it, so a null box
    // does not change the outcome of the test.
    return CALL_ROW(ZEL_API_ConAdaTrackf32, GPU_IF(src && window && suitsGpuRows(src, width, stride)))(
        src, width, height, stride, window, criteria, box);
}

ZEL_API s32 zelConAdaTracks32(const s32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                              zelTrackCriteria criteria, zelTrackBox* box)
{
    packedIfZero<s32>(width, stride);
    return CALL_ROW(ZEL_API_ConAdaTracks32, GPU_IF(src && window && suitsGpuRows(src, width, stride)))(
        src, width, height, stride, window, criteria, box);
}

ZEL_API s32 zelConAdaTracku8(const u8* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                             zelTrackCriteria criteria, zelTrackBox* box)
{
    packedIfZero<u8>(width, stride);
    // The f32, s32 and u8 versions repeat the same condition, and the three mean shift functions
    // do too. A new demand for GPU rows belongs in suitsGpuRows, where all six pick it up.
    return CALL_ROW(ZEL_API_ConAdaTracku8, GPU_IF(src && window && suitsGpuRows(src, width, stride)))(
        src, width, height, stride, window, criteria, box);
}

// ---- Optical flow ----------------------------------------------------------------------------

/// The windows that the DSP knows.
static bool isDspWindow(s32 width, s32 height) { return width == height && (width == 7 || width == 9); }

// The DSP has two conditions: the number of levels, stated strictly, and the one for area,
// alignment and window. The window must be square with a side of 7 or 9, so 7 x 7 passes while 9 x
// 7 and 11 x 11 fail. The GPU condition also covers the three feature arrays, not just the images,
// and asks for multiples of 16 where the DSP asks for 8. The pyramids, featureLen and the reserved
// values are passed on without being tested.
#define DEFINE_PYRAMID_FLOW_ENTRY(row, name)                                                                                   \
    ZEL_API void name(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, const zelPyramidLevel* src1Pyr,             \
                      const zelPyramidLevel* src2Pyr, const zelPyramidLevel* dxPyr, const zelPyramidLevel* dyPyr,              \
                      const f32* featureXY, f32* featureXY_out, s32* featureStatus, s32 featureLen, s32 windowWidth,           \
                      s32 windowHeight, s32 maxIterations, s32 nPyramidLevels, f32 reserved1, f32 reserved2, f32 reserved3,    \
                      s32 reserved4)                                                                                           \
    {                                                                                                                          \
        return CALL_ROW(                                                                                                       \
            row, DSP_STRICTLY_IF(hasOneLevel(nPyramidLevels)),                                                                 \
            DSP_IF(area(srcWidth, srcHeight) > qcif && aligned<8>(src1, src2) && isDspWindow(windowWidth, windowHeight)),      \
            GPU_IF(aligned<16>(src1, src2, featureXY, featureXY_out, featureStatus)))(                                         \
            src1, src2, srcWidth, srcHeight, src1Pyr, src2Pyr, dxPyr, dyPyr, featureXY, featureXY_out, featureStatus,          \
            featureLen, windowWidth, windowHeight, maxIterations, nPyramidLevels, reserved1, reserved2, reserved3, reserved4); \
    }
// Both functions take u8 images and have the same signature, whatever their names end in. The
// choice of row is the sole difference between them.
DEFINE_PYRAMID_FLOW_ENTRY(ZEL_API_TrackLKOpticalFlowf32, zelTrackLKOpticalFlowf32)
DEFINE_PYRAMID_FLOW_ENTRY(ZEL_API_TrackLKOpticalFlowu8, zelTrackLKOpticalFlowu8)

ZEL_API void zelTrackLKOpticalFlowu8_v2(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                        const zelPyramidLevel_v2* src1Pyr, const zelPyramidLevel_v2* src2Pyr,
                                        const f32* featureXY, f32* featureXY_out, s32* featureStatus, s32 featureLen,
                                        s32 windowWidth, s32 windowHeight, s32 maxIterations, s32 nPyramidLevels)
{
    // This version has a srcStride, which the DSP condition wants as a multiple of 8, and does
    // without the derivative pyramids and reserved values. The stride is passed on as given: no
    // packedIfZero runs here, so a 0 stays 0.
    return CALL_ROW(ZEL_API_TrackLKOpticalFlowu8_v2, DSP_STRICTLY_IF(hasOneLevel(nPyramidLevels)),
                    DSP_IF(area(srcWidth, srcHeight) > qcif && multiple<8>(srcStride) && aligned<8>(src1, src2) &&
                           isDspWindow(windowWidth, windowHeight)),
                    GPU_IF(aligned<16>(src1, src2, featureXY, featureXY_out, featureStatus)))(
        src1, src2, srcWidth, srcHeight, srcStride, src1Pyr, src2Pyr, featureXY, featureXY_out, featureStatus, featureLen,
        windowWidth, windowHeight, maxIterations, nPyramidLevels);
}

// Take care when moving calls from _v2: there maxIterations comes before nPyramidLevels, here
// nPyramidLevels comes first, with termCriteria between the two. Both numbers are s32.
// featureXY_estimate also slips in ahead of featureXY_out.
ZEL_API zelStatus zelTrackLKOpticalFlowu8_v3(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                             const zelPyramidLevel_v2* src1Pyr, const zelPyramidLevel_v2* src2Pyr,
                                             const f32* featureXY, const f32* featureXY_estimate, f32* featureXY_out,
                                             s32* featureStatus, s32 featureLen, s32 windowWidth, s32 windowHeight,
                                             s32 nPyramidLevels, zelTerminationCriteria termCriteria, s32 maxIterations,
                                             f32 maxEpsilon, s32 use_initial_estimate)
{
    // The number of levels is the sole condition here. Window size, area and alignment, which _v2
    // tests, are not looked at, and the estimate and its flag go straight to the row.
    return CALL_ROW(ZEL_API_TrackLKOpticalFlowu8_v3, DSP_STRICTLY_IF(hasOneLevel(nPyramidLevels)))(
        src1, src2, srcWidth, srcHeight, srcStride, src1Pyr, src2Pyr, featureXY, featureXY_estimate, featureXY_out,
        featureStatus, featureLen, windowWidth, windowHeight, nPyramidLevels, termCriteria, maxIterations, maxEpsilon,
        use_initial_estimate);
}

// Ten u32 values in a row, from srcWidth's neighbours to usePrevious, look alike to the compiler,
// so check their order by hand. The region is given by its four edges, not by a corner and a size.
ZEL_API s32 zelTrackBMOpticalFlow16x16u8(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                         u32 roiLeft, u32 roiTop, u32 roiRight, u32 roiBottom, u32 shiftSize, u32 searchWidth,
                                         u32 searchHeight, u32 searchStep, u32 usePrevious, u32* numMv, u32* locX, u32* locY,
                                         u32* mvX, u32* mvY)
{
    // The five pointers at the end must all be set for the GPU condition to hold; one null among
    // them is enough to make it false. srcStride is not part of the test and is not filled in when
    // it is 0.
    return CALL_ROW(ZEL_API_TrackBMOpticalFlow16x16u8, GPU_IF(aligned<16>(src1, src2) && numMv && locX && locY && mvX && mvY))(
        src1, src2, srcWidth, srcHeight, srcStride, roiLeft, roiTop, roiRight, roiBottom, shiftSize, searchWidth, searchHeight,
        searchStep, usePrevious, numMv, locX, locY, mvX, mvY);
}
