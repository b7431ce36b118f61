// What the operating modes for low power, performance and little work for the CPU send to the DSP and to the GPU. Nothing in
// the library calls these functions: they are there for the companion library.
#include "vision/core/mode_tables.h"
#include "vision/core/dispatch.h"
#include "vision/core/remote.h"
#include "vision/core/word.h"
#include "vision/rdsp/services.h"
#include "zel/zel_core.h"
#include "zel/zel_rows.h"
#include <initializer_list>

using namespace zel::core;

namespace {

constexpr u32 lowPower = 1 << ZELVI_OP_LOW_POWER, performance = 1 << ZELVI_OP_PERFORMANCE, offload = 1 << ZELVI_OP_CPU_OFFLOAD;

/// What belongs to some of the modes.
template <class T> struct Group {
    u32 modes;
    std::initializer_list<T> items;
};
template <class T, std::size_t n> void forMode(zelOperationMode mode, const Group<T> (&groups)[n], auto action)
{
    for (const auto& group : groups)
        if (group.modes >> mode & 1)
            for (const T& item : group.items) action(item);
}

// ---- Slots -----------------------------------------------------------------------------------

/// What the companion library wants to know from uHWLowPowerModeTable() and its like: which functions it shall move to the DSP.
/// In this library nobody reads the list, and modes.cpp has its own way to choose slots.
const Group<ZEL_API_enum> onDsp[] = {
    {lowPower | performance | offload,
     {ZEL_API_AbsDiffVc3f32,
      ZEL_API_AbsDiffVc3s32,
      ZEL_API_AbsDiffVc3u8,
      ZEL_API_AbsDiffVc4f32,
      ZEL_API_AbsDiffVc4s32,
      ZEL_API_AbsDiffVc4u8,
      ZEL_API_ColorRGB888ToGrayu8,
      ZEL_API_ColorRGB888toYCrCbu8,
      ZEL_API_ColorYUV420toRGB8888u8,
      ZEL_API_ColorYCrCbH1V1toRGB888u8,
      ZEL_API_ColorYCrCbH1V2toRGB888u8,
      ZEL_API_ColorYCrCbH2V1toRGB888u8,
      ZEL_API_ColorYCrCbH2V2toRGB888u8,
      ZEL_API_ColorYUV420toRGB565u8,
      ZEL_API_CornerHarrisu8,
      ZEL_API_FilterCanny3x3u8,
      ZEL_API_FilterCanny3x3u8_v3,
      ZEL_API_HoughCircleu8,
      ZEL_API_IntegrateImageu8,
      ZEL_API_IntegrateImageu8u64,
      ZEL_API_IntegrateImageYCbCr420PseudoPlanaru8,
      ZEL_API_IntegratePatch12x12u8,
      ZEL_API_IntegratePatch18x18u8,
      ZEL_API_ScaleDownMNInterleaveu8,
      ZEL_API_ScaleDownMNu8,
      ZEL_API_ScaleUpPolyu8,
      ZEL_API_SetElementsc3f32,
      ZEL_API_SetElementsc3s32,
      ZEL_API_SetElementsc3u8,
      ZEL_API_SetElementsc4f32,
      ZEL_API_SetElementsc4s32,
      ZEL_API_SetElementsc4u8,
      ZEL_API_SumOfAbsoluteDiffs8x8u8,
      ZEL_API_CrossProduct3x1f32,
      ZEL_API_FFTu8,
      ZEL_API_IFFTf32}},
    {lowPower | offload,
     {ZEL_API_3ChannelTransformAffineClippedBCu8,
      ZEL_API_3ChannelWarpPerspectiveu8,
      ZEL_API_AdaptiveThresholdGaussian11x11u8,
      ZEL_API_AdaptiveThresholdMean11x11u8,
      ZEL_API_BilateralFilter5x5u8,
      ZEL_API_BilateralFilter7x7u8,
      ZEL_API_BilateralFilter9x9u8,
      ZEL_API_BoxFilter11x11u8,
      ZEL_API_BoxFilterNxNf32,
      ZEL_API_ConvValids16,
      ZEL_API_CornerFast10InMaskScoreu8,
      ZEL_API_CornerFast10u8,
      ZEL_API_CornerFast9InMaskScoreu8_v2,
      ZEL_API_CornerFast9Scoreu8_v2,
      ZEL_API_CornerFast9u8,
      ZEL_API_CornerHarrisAdaptiveu8,
      ZEL_API_CornerHarrisInMasku8,
      ZEL_API_DWT53Tabs16,
      ZEL_API_FilterCorr3x3s8,
      ZEL_API_FilterGaussian11x11u8,
      ZEL_API_FilterGaussian3x3u8,
      ZEL_API_FilterGaussian5x5s16,
      ZEL_API_FilterSobel3x3u8,
      ZEL_API_FilterThresholdOtsuu8,
      ZEL_API_FindContoursExternalu8,
      ZEL_API_ImageHistogramEqualizeu8,
      ZEL_API_ImageIntensityHistogram,
      ZEL_API_RemapRGBA8888BLu8,
      ZEL_API_ScaleUpBy2Gaussian5x5u8,
      ZEL_API_TrackBMOpticalFlow16x16u8,
      ZEL_API_TransformAffineClippedu8,
      ZEL_API_WarpPerspectiveu8,
      ZEL_API_WarpPerspectiveu8_v2,
      ZEL_API_ColorRGB888ToHSV888u8,
      ZEL_API_GoodFeatureToTracku8,
      ZEL_API_FilterCorrNxNu8s16,
      ZEL_API_FilterCorrNxNu8,
      ZEL_API_FilterDilateNxNu8,
      ZEL_API_FilterErodeNxNu8,
      ZEL_API_FilterSobel5x5u8s16,
      ZEL_API_FilterSobel7x7u8s16,
      ZEL_API_Remapu8,
      ZEL_API_GLBPu8,
      ZEL_API_BilateralFilter5x5u8_v2,
      ZEL_API_BilateralFilter7x7u8_v2,
      ZEL_API_BilateralFilter9x9u8_v2,
      ZEL_API_BilateralFilterRecursiveu8,
      ZEL_API_WarpPerspectiveu8_v3,
      ZEL_API_TransformAffineClippedu8_v2,
      ZEL_API_Phases16,
      ZEL_API_FilterConvolveMxNu8s16,
      ZEL_API_FilterConvolveMxNu8,
      ZEL_API_2PlaneWarpPerspectiveu8,
      ZEL_API_DepthFusion8x8x8xNs16}},
    {performance, {ZEL_API_MserExtu8, ZEL_API_Mseru8}},
    {offload,
     {ZEL_API_3ChannelWarpPerspectiveu8_v2,
      ZEL_API_AbsDiffVs32,
      ZEL_API_AdaptiveThresholdGaussian3x3u8,
      ZEL_API_AdaptiveThresholdGaussian5x5u8,
      ZEL_API_AdaptiveThresholdMean3x3u8,
      ZEL_API_AdaptiveThresholdMean5x5u8,
      ZEL_API_Adds16,
      ZEL_API_BoxFilter3x3u8,
      ZEL_API_BoxFilter5x5u8,
      ZEL_API_CornerFast10InMasku8,
      ZEL_API_CornerFast10Scoreu8,
      ZEL_API_CornerFast9InMasku8,
      ZEL_API_CornerFast9Scoreu8,
      ZEL_API_DCTu8,
      ZEL_API_DotProduct36x1s8,
      ZEL_API_DWTHaaru8,
      ZEL_API_FilterCorrSep11x11s16,
      ZEL_API_FilterCorrSep13x13s16,
      ZEL_API_FilterCorrSep15x15s16,
      ZEL_API_FilterCorrSep17x17s16,
      ZEL_API_FilterCorrSep9x9s16,
      ZEL_API_FilterCorrSepNxNs16,
      ZEL_API_FilterGaussian5x5s32,
      ZEL_API_FilterGaussian5x5u8,
      ZEL_API_GeomDistortPoint2xNf32,
      ZEL_API_GeomUndistortPoint2xNf32,
      ZEL_API_HoughLineu8,
      ZEL_API_IDWT53Tabs16,
      ZEL_API_IDWTHaars16,
      ZEL_API_ImageGradientSobelInterleavedf32,
      ZEL_API_ImageGradientSobelPlanars8,
      ZEL_API_ImageMomentsf32,
      ZEL_API_ImageMomentss32,
      ZEL_API_ImageMomentsu8,
      ZEL_API_RemapRGBA8888NNu8,
      ZEL_API_ScaleUpPolyInterleaveu8,
      ZEL_API_SumOfSquaredDiffs36x4s8,
      ZEL_API_TiltedIntegralu8s32,
      ZEL_API_Transposef32,
      ZEL_API_FilterCorrSepMxNu8,
      ZEL_API_MinMaxLocs32,
      ZEL_API_NormalizeLocalBoxu8,
      ZEL_API_TransposeRGB888u8,
      ZEL_API_FilterCannyu8,
      ZEL_API_Scaleu8,
      ZEL_API_FilterMedianMxNs16,
      ZEL_API_BoxFilter3x3u8_v2,
      ZEL_API_FilterGaussian3x3u8_v3,
      ZEL_API_FilterMedian3x3u8_v3,
      ZEL_API_Remapu8_v2,
      ZEL_API_WarpPerspectiveu8_v4}},
};

/// In all these modes.
constexpr u32 internalOnDsp[] = {ZEL_INTERNAL_probeDsxTime, ZEL_INTERNAL_RegisterBuf};

/// In the mode for performance.
constexpr ZEL_API_enum onGpu[] = {
    ZEL_API_3ChannelWarpPerspectiveu8, ZEL_API_3ChannelWarpPerspectiveu8_v2,
    ZEL_API_BilateralFilter5x5u8,      ZEL_API_BoxFilter11x11u8,
    ZEL_API_ColorYUV420toRGB8888u8,    ZEL_API_CornerHarrisu8,
    ZEL_API_RemapRGBA8888NNu8,         ZEL_API_WarpPerspectiveu8,
    ZEL_API_WarpPerspectiveu8_v2,
};

/// One of the two tables of a manager.
struct Table {
    u32 *slots, rowCount;
    AnyFunction* functions; // may be missing
    u32 slotCount;

    /// A slot that is empty gets the SIMD implementation first.
    void choose(u32 row, u32 slot) const
    {
        if (row >= rowCount) return;
        if (functions) {
            AnyFunction* ofRow = functions + row * slotCount;
            if (!word(ofRow[slot])) store(ofRow[slot], word(ofRow[ZEL_IMPL_SIMDU]));
        }
        store(slots[row], slot);
    }
};
Table publicTable(const ZEL_FUNC_MANAGER& m) { return {m.implTable, m.numFunctions, m.funcTable, m.numSlots}; }
Table internalTable(const ZEL_FUNC_MANAGER& m)
{
    return {m.internalImplTable, m.numInternalFunctions, m.internalFuncTable, m.numSlots};
}

bool isComplete(const ZEL_FUNC_MANAGER* manager) { return manager && manager->implTable && manager->internalImplTable; }

/// False when there is no DSP, or no slot for it.
bool chooseDsp(const ZEL_FUNC_MANAGER& manager, zelOperationMode mode, u32 hardware)
{
    if (!(hardware & ZELVIHW_DSP) || manager.numSlots <= ZEL_IMPL_CDSP) return false;
    for (const u32 row : internalOnDsp) internalTable(manager).choose(row, ZEL_IMPL_CDSP);
    forMode(mode, onDsp, [&](u32 row) { publicTable(manager).choose(row, ZEL_IMPL_CDSP); });
    return true;
}

s32 chooseDspOnly(const ZEL_FUNC_MANAGER* manager, zelOperationMode mode)
{
    return isComplete(manager) && chooseDsp(*manager, mode, zelAvailableHardware(mode)) ? 0 : 1;
}

// ---- Pointers --------------------------------------------------------------------------------

struct Remote {
    AnyFunction *pointer, function;
};
/// A variable of remotes.def and what it shall point to. A macro, so that the tables need no code at start-up.
#define REMOTE_VERSION(pointer, function) \
    Remote { &pointer, reinterpret_cast<AnyFunction>(function) }

const Group<Remote> dspFunctions[] = {
    {lowPower | performance | offload,
     {
         REMOTE_VERSION(zelFilterCanny3x3u8_v3R_, zelFilterCanny3x3u8_v3Q),
         REMOTE_VERSION(zelImageIntensityHistogramR_, zelImageIntensityHistogramQ),
         REMOTE_VERSION(zelScaleDownMNInterleaveu8R_, zelScaleDownMNInterleaveu8Q),
         REMOTE_VERSION(zelAdaptiveThresholdMean11x11u8R_, zelAdaptiveThresholdMean11x11u8Q),
         REMOTE_VERSION(zelBilateralFilter7x7u8R_, zelBilateralFilter7x7u8Q),
         REMOTE_VERSION(zelBilateralFilter9x9u8R_, zelBilateralFilter9x9u8Q),
         REMOTE_VERSION(zelRemapRGBA8888BLu8R_, zelRemapRGBA8888BLu8Q),
         REMOTE_VERSION(zelConAdaTrackf32R_, zelConAdaTrackf32Q),
         REMOTE_VERSION(probeDsxTimeR_, probeDsxTimeQ),
         REMOTE_VERSION(zelSumOfAbsoluteDiffs8x8u8_v2R_, zelSumOfAbsoluteDiffs8x8u8Q),
     }},
    {lowPower | offload,
     {
         REMOTE_VERSION(zelColorYUV420toRGB565u8R_, zelColorYUV420toRGB565u8Q),
         REMOTE_VERSION(zelCornerHarrisu8R_, zelCornerHarrisu8Q),
         REMOTE_VERSION(zelCornerHarrisInMasku8R_, zelCornerHarrisInMasku8Q),
         REMOTE_VERSION(zelWarpPerspectiveu8R_, zelWarpPerspectiveu8Q),
         REMOTE_VERSION(zelWarpPerspectiveu8_v2R_, zelWarpPerspectiveu8_v2Q),
         REMOTE_VERSION(zel3ChannelWarpPerspectiveu8R_, zel3ChannelWarpPerspectiveu8Q),
         REMOTE_VERSION(zel3ChannelWarpPerspectiveu8_v2R_, zel3ChannelWarpPerspectiveu8_v2Q),
         REMOTE_VERSION(zelScaleUpPolyu8R_, zelScaleUpPolyu8Q),
         REMOTE_VERSION(zelScaleDownMNu8R_, zelScaleDownMNu8Q),
         REMOTE_VERSION(zelAdaptiveThresholdMean5x5u8R_, zelAdaptiveThresholdMean5x5u8Q),
         REMOTE_VERSION(zelBoxFilter5x5u8R_, zelBoxFilter5x5u8Q),
         REMOTE_VERSION(zelBoxFilter11x11u8R_, zelBoxFilter11x11u8Q),
         REMOTE_VERSION(zelBilateralFilter5x5u8R_, zelBilateralFilter5x5u8Q),
         REMOTE_VERSION(zelDWT53Tabs16R_, zelDWT53Tabs16Q),
         REMOTE_VERSION(zelIDWTHaars16R_, zelIDWTHaars16Q),
         REMOTE_VERSION(zelRemapRGBA8888NNu8R_, zelRemapRGBA8888NNu8Q),
         REMOTE_VERSION(zelGeomUndistortPoint2xNf32R_, zelGeomUndistortPoint2xNf32Q),
         REMOTE_VERSION(zelConAdaTracku8R_, zelConAdaTracku8Q),
         REMOTE_VERSION(zelConAdaTracks32R_, zelConAdaTracks32Q),
         REMOTE_VERSION(zelTransformAffineClippedu8R_, zelTransformAffineClippedu8Q),
         REMOTE_VERSION(zelHoughCircleu8R_, zelHoughCircleu8Q),
         REMOTE_VERSION(zelFilterMedian3x3u8_v2R_, zelFilterMedian3x3u8Q),
         REMOTE_VERSION(zelFilterGaussian11x11u8_v2R_, zelFilterGaussian11x11u8Q),
         REMOTE_VERSION(zelFilterGaussian5x5s16_v2R_, zelFilterGaussian5x5s16Q),
         REMOTE_VERSION(zelFilterGaussian5x5s32_v2R_, zelFilterGaussian5x5s32Q),
     }},
    {performance | offload,
     {
         REMOTE_VERSION(zelFilterCanny3x3u8_v2R_, zelFilterCanny3x3u8Q),
     }},
    {lowPower,
     {
         REMOTE_VERSION(zelImageGradientSobelPlanars16_v3R_, zelImageGradientSobelPlanars16_v3Q),
         REMOTE_VERSION(zelFilterCorrSepNxNs16R_, zelFilterCorrSepNxNs16Q),
         REMOTE_VERSION(zelScaleDownu8_v2R_, zelScaleDownu8_v2Q),
         REMOTE_VERSION(zelBoxFilterNxNf32R_, zelBoxFilterNxNf32Q),
         REMOTE_VERSION(zelIDWT53Tabs16R_, zelIDWT53Tabs16Q),
         REMOTE_VERSION(zelImageMomentsu8R_, zelImageMomentsu8Q),
         REMOTE_VERSION(zelImageMomentss32R_, zelImageMomentss32Q),
         REMOTE_VERSION(zelImageMomentsf32R_, zelImageMomentsf32Q),
         REMOTE_VERSION(zel3ChannelTransformAffineClippedBCu8R_, zel3ChannelTransformAffineClippedBCu8Q),
         REMOTE_VERSION(zelFilterThresholdOtsuu8R_, zelFilterThresholdOtsuu8Q),
         REMOTE_VERSION(zelMatrixMultiplys8s32R_, zelMatrixMultiplys8s32Q),
         REMOTE_VERSION(zelMatrixMultiplyf32R_, zelMatrixMultiplyf32Q),
         REMOTE_VERSION(zelImageHistogramEqualizeu8R_, zelImageHistogramEqualizeu8Q),
         REMOTE_VERSION(zelImageSpatialHistogramu8R_, zelImageSpatialHistogramu8Q),
     }},
    {offload,
     {
         REMOTE_VERSION(zelColorYCrCb420PseudoPlanarToRGB8888u8R_, zelColorYCrCb420PseudoPlanarToRGB8888u8Q),
         REMOTE_VERSION(zelColorYCrCbH1V1toRGB888u8R_, zelColorYCrCbH1V1toRGB888u8Q),
         REMOTE_VERSION(zelColorYCrCbH2V2toRGB888u8R_, zelColorYCrCbH2V2toRGB888u8Q),
         REMOTE_VERSION(zelColorYCrCbH2V1toRGB888u8R_, zelColorYCrCbH2V1toRGB888u8Q),
         REMOTE_VERSION(zelColorYCrCbH1V2toRGB888u8R_, zelColorYCrCbH1V2toRGB888u8Q),
         REMOTE_VERSION(zelClusterEuclideanNormedf32R_, zelClusterEuclideanNormedf32Q),
         REMOTE_VERSION(zelClusterEuclideanNormed36f32R_, zelClusterEuclideanNormed36f32Q),
         REMOTE_VERSION(zelImageIntensityStatsR_, zelImageIntensityStatsQ),
         REMOTE_VERSION(zelScaleDown3To2u8R_, zelScaleDown3To2u8Q),
         REMOTE_VERSION(zelBitwiseOrs32R_, zelBitwiseOrs32Q),
         REMOTE_VERSION(zelConvValids16R_, zelConvValids16Q),
         REMOTE_VERSION(zelLinearSearch8x36s8R_, zelLinearSearch8x36s8Q),
         REMOTE_VERSION(zelSetElementsu8R_, zelSetElementsu8Q),
         REMOTE_VERSION(zelSetElementss32R_, zelSetElementss32Q),
         REMOTE_VERSION(zelSetElementsf32R_, zelSetElementsf32Q),
         REMOTE_VERSION(zelAdaptiveThresholdGaussian11x11u8R_, zelAdaptiveThresholdGaussian11x11u8Q),
         REMOTE_VERSION(zelAdaptiveThresholdMean3x3u8R_, zelAdaptiveThresholdMean3x3u8Q),
         REMOTE_VERSION(zelBoxFilter3x3u8R_, zelBoxFilter3x3u8Q),
         REMOTE_VERSION(zelAbsDiffs32R_, zelAbsDiffs32Q),
         REMOTE_VERSION(zelAbsDiffVs32R_, zelAbsDiffVs32Q),
         REMOTE_VERSION(zelAbsDiffVc4s32R_, zelAbsDiffVc4s32Q),
         REMOTE_VERSION(zelFloodfillSimpleu8R_, zelFloodfillSimpleu8Q),
         REMOTE_VERSION(zelUpdateMotionHistoryu8s32R_, zelUpdateMotionHistoryu8s32Q),
         REMOTE_VERSION(zelAverages32R_, zelAverages32Q),
         REMOTE_VERSION(zelTransposef32R_, zelTransposef32Q),
         REMOTE_VERSION(zelFilterGaussian3x3u8_v2R_, zelFilterGaussian3x3u8Q),
         REMOTE_VERSION(zelFilterGaussian5x5u8_v2R_, zelFilterGaussian5x5u8Q),
         REMOTE_VERSION(zelColorRGB888toYCrCbu8_v2R_, zelColorRGB888toYCrCbu8Q),
         REMOTE_VERSION(zelFilterSobel3x3u8_v2R_, zelFilterSobel3x3u8Q),
         REMOTE_VERSION(zelImageGradientInterleavedf32_v2R_, zelImageGradientInterleavedf32Q),
         REMOTE_VERSION(zelImageGradientPlanars16_v2R_, zelImageGradientPlanars16Q),
         REMOTE_VERSION(zelImageGradientPlanarf32_v2R_, zelImageGradientPlanarf32Q),
         REMOTE_VERSION(zelFilterCorr3x3s8_v2R_, zelFilterCorr3x3s8Q),
         REMOTE_VERSION(zelFilterCorrSep9x9s16_v3R_, zelFilterCorrSep9x9s16Q),
         REMOTE_VERSION(zelFilterCorrSep11x11s16_v3R_, zelFilterCorrSep11x11s16Q),
         REMOTE_VERSION(zelFilterCorrSep13x13s16_v3R_, zelFilterCorrSep13x13s16Q),
         REMOTE_VERSION(zelFilterCorrSep15x15s16_v3R_, zelFilterCorrSep15x15s16Q),
         REMOTE_VERSION(zelFilterCorrSep17x17s16_v3R_, zelFilterCorrSep17x17s16Q),
         REMOTE_VERSION(zelScaleUpBy2Gaussian5x5u8_v2R_, zelScaleUpBy2Gaussian5x5u8Q),
         REMOTE_VERSION(zelFilterDilate3x3u8_v2R_, zelFilterDilate3x3u8Q),
         REMOTE_VERSION(zelFilterErode3x3u8_v2R_, zelFilterErode3x3u8Q),
         REMOTE_VERSION(zelImageDifff32_v2R_, zelImageDifff32Q),
     }},
};

/// In the mode for performance.
const Remote gpuFunctions[] = {
    REMOTE_VERSION(zelColorYCrCb420PseudoPlanarToRGB8888u8R_, zelColorYCrCb420PseudoPlanarToRGB8888u8G),
    REMOTE_VERSION(zelCornerHarrisu8R_, zelCornerHarrisu8G),
    REMOTE_VERSION(zelWarpPerspectiveu8R_, zelWarpPerspectiveu8G),
    REMOTE_VERSION(zelWarpPerspectiveu8_v2R_, zelWarpPerspectiveu8_v2G),
    REMOTE_VERSION(zel3ChannelWarpPerspectiveu8R_, zel3ChannelWarpPerspectiveu8G),
    REMOTE_VERSION(zel3ChannelWarpPerspectiveu8_v2R_, zel3ChannelWarpPerspectiveu8_v2G),
    REMOTE_VERSION(zelBoxFilter11x11u8R_, zelBoxFilter11x11u8G),
    REMOTE_VERSION(zelBilateralFilter5x5u8R_, zelBilateralFilter5x5u8G),
    REMOTE_VERSION(zelRemapRGBA8888NNu8R_, zelRemapRGBA8888NNu8G),
};

void offer(const Remote& remote) { store(*remote.pointer, remote.function); }

void offerDsp(zelOperationMode mode, u32 hardware)
{
    if (hardware & ZELVIHW_DSP) forMode(mode, dspFunctions, offer);
}

} // namespace

s32 uHWLowPowerModeTable(ZEL_FUNC_MANAGER* manager) { return chooseDspOnly(manager, ZELVI_OP_LOW_POWER); }
s32 uQCpuOffloadModeTable(ZEL_FUNC_MANAGER* manager) { return chooseDspOnly(manager, ZELVI_OP_CPU_OFFLOAD); }
s32 uHWPerformanceModeTable(ZEL_FUNC_MANAGER* manager)
{
    if (!isComplete(manager)) return 1;
    const u32 hardware = zelAvailableHardware(ZELVI_OP_PERFORMANCE);
    chooseDsp(*manager, ZELVI_OP_PERFORMANCE, hardware);
    if (hardware & ZELVIHW_GPU && manager->numSlots > ZEL_IMPL_GPU)
        for (const u32 row : onGpu) publicTable(*manager).choose(row, ZEL_IMPL_GPU);
    return 0;
}

void uHWLowPowerMode() { offerDsp(ZELVI_OP_LOW_POWER, zelAvailableHardware(ZELVI_OP_LOW_POWER)); }
void uQCpuOffloadMode() { offerDsp(ZELVI_OP_CPU_OFFLOAD, zelAvailableHardware(ZELVI_OP_CPU_OFFLOAD)); }
void uHWPerformanceMode()
{
    const u32 hardware = zelAvailableHardware(ZELVI_OP_PERFORMANCE);
    offerDsp(ZELVI_OP_PERFORMANCE, hardware);
    if (hardware & ZELVIHW_GPU)
        for (const Remote& remote : gpuFunctions) offer(remote);
}
