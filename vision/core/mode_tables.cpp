// What the operating modes for low power, performance and little work for the CPU send to the DSP and to the GPU. Nothing in
// the library calls these functions: they are there for the companion library.
#include "vision/core/mode_tables.h"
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
constexpr u32 internalOnDsp[] = {10, 11}; // in all these modes
constexpr ZEL_API_enum onGpu[] = {        // for performance
    ZEL_API_3ChannelWarpPerspectiveu8, ZEL_API_3ChannelWarpPerspectiveu8_v2,
    ZEL_API_BilateralFilter5x5u8,      ZEL_API_BoxFilter11x11u8,
    ZEL_API_ColorYUV420toRGB8888u8,    ZEL_API_CornerHarrisu8,
    ZEL_API_RemapRGBA8888NNu8,         ZEL_API_WarpPerspectiveu8,
    ZEL_API_WarpPerspectiveu8_v2};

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
#define ON_DSP(function) LIKE_ON_DSP(function, function)
#define LIKE_ON_DSP(revision, function) \
    Remote { &revision##R_, reinterpret_cast<AnyFunction>(function##Q) }
#define ON_GPU(function) \
    Remote { &function##R_, reinterpret_cast<AnyFunction>(function##G) }

const Group<Remote> dspFunctions[] = {
    {lowPower | performance | offload,
     {ON_DSP(zelFilterCanny3x3u8_v3), ON_DSP(zelImageIntensityHistogram), ON_DSP(zelScaleDownMNInterleaveu8),
      ON_DSP(zelAdaptiveThresholdMean11x11u8), ON_DSP(zelBilateralFilter7x7u8), ON_DSP(zelBilateralFilter9x9u8),
      ON_DSP(zelRemapRGBA8888BLu8), ON_DSP(zelConAdaTrackf32), ON_DSP(probeDsxTime),
      LIKE_ON_DSP(zelSumOfAbsoluteDiffs8x8u8_v2, zelSumOfAbsoluteDiffs8x8u8)}},
    {lowPower | offload,
     {ON_DSP(zelColorYUV420toRGB565u8),
      ON_DSP(zelCornerHarrisu8),
      ON_DSP(zelCornerHarrisInMasku8),
      ON_DSP(zelWarpPerspectiveu8),
      ON_DSP(zelWarpPerspectiveu8_v2),
      ON_DSP(zel3ChannelWarpPerspectiveu8),
      ON_DSP(zel3ChannelWarpPerspectiveu8_v2),
      ON_DSP(zelScaleUpPolyu8),
      ON_DSP(zelScaleDownMNu8),
      ON_DSP(zelAdaptiveThresholdMean5x5u8),
      ON_DSP(zelBoxFilter5x5u8),
      ON_DSP(zelBoxFilter11x11u8),
      ON_DSP(zelBilateralFilter5x5u8),
      ON_DSP(zelDWT53Tabs16),
      ON_DSP(zelIDWTHaars16),
      ON_DSP(zelRemapRGBA8888NNu8),
      ON_DSP(zelGeomUndistortPoint2xNf32),
      ON_DSP(zelConAdaTracku8),
      ON_DSP(zelConAdaTracks32),
      ON_DSP(zelTransformAffineClippedu8),
      ON_DSP(zelHoughCircleu8),
      LIKE_ON_DSP(zelFilterMedian3x3u8_v2, zelFilterMedian3x3u8),
      LIKE_ON_DSP(zelFilterGaussian11x11u8_v2, zelFilterGaussian11x11u8),
      LIKE_ON_DSP(zelFilterGaussian5x5s16_v2, zelFilterGaussian5x5s16),
      LIKE_ON_DSP(zelFilterGaussian5x5s32_v2, zelFilterGaussian5x5s32)}},
    {performance | offload, {LIKE_ON_DSP(zelFilterCanny3x3u8_v2, zelFilterCanny3x3u8)}},
    {lowPower,
     {ON_DSP(zelImageGradientSobelPlanars16_v3), ON_DSP(zelFilterCorrSepNxNs16), ON_DSP(zelScaleDownu8_v2),
      ON_DSP(zelBoxFilterNxNf32), ON_DSP(zelIDWT53Tabs16), ON_DSP(zelImageMomentsu8), ON_DSP(zelImageMomentss32),
      ON_DSP(zelImageMomentsf32), ON_DSP(zel3ChannelTransformAffineClippedBCu8), ON_DSP(zelFilterThresholdOtsuu8),
      ON_DSP(zelMatrixMultiplys8s32), ON_DSP(zelMatrixMultiplyf32), ON_DSP(zelImageHistogramEqualizeu8),
      ON_DSP(zelImageSpatialHistogramu8)}},
    {offload,
     {ON_DSP(zelColorYCrCb420PseudoPlanarToRGB8888u8),
      ON_DSP(zelColorYCrCbH1V1toRGB888u8),
      ON_DSP(zelColorYCrCbH2V2toRGB888u8),
      ON_DSP(zelColorYCrCbH2V1toRGB888u8),
      ON_DSP(zelColorYCrCbH1V2toRGB888u8),
      ON_DSP(zelClusterEuclideanNormedf32),
      ON_DSP(zelClusterEuclideanNormed36f32),
      ON_DSP(zelImageIntensityStats),
      ON_DSP(zelScaleDown3To2u8),
      ON_DSP(zelBitwiseOrs32),
      ON_DSP(zelConvValids16),
      ON_DSP(zelLinearSearch8x36s8),
      ON_DSP(zelSetElementsu8),
      ON_DSP(zelSetElementss32),
      ON_DSP(zelSetElementsf32),
      ON_DSP(zelAdaptiveThresholdGaussian11x11u8),
      ON_DSP(zelAdaptiveThresholdMean3x3u8),
      ON_DSP(zelBoxFilter3x3u8),
      ON_DSP(zelAbsDiffs32),
      ON_DSP(zelAbsDiffVs32),
      ON_DSP(zelAbsDiffVc4s32),
      ON_DSP(zelFloodfillSimpleu8),
      ON_DSP(zelUpdateMotionHistoryu8s32),
      ON_DSP(zelAverages32),
      ON_DSP(zelTransposef32),
      LIKE_ON_DSP(zelFilterGaussian3x3u8_v2, zelFilterGaussian3x3u8),
      LIKE_ON_DSP(zelFilterGaussian5x5u8_v2, zelFilterGaussian5x5u8),
      LIKE_ON_DSP(zelColorRGB888toYCrCbu8_v2, zelColorRGB888toYCrCbu8),
      LIKE_ON_DSP(zelFilterSobel3x3u8_v2, zelFilterSobel3x3u8),
      LIKE_ON_DSP(zelImageGradientInterleavedf32_v2, zelImageGradientInterleavedf32),
      LIKE_ON_DSP(zelImageGradientPlanars16_v2, zelImageGradientPlanars16),
      LIKE_ON_DSP(zelImageGradientPlanarf32_v2, zelImageGradientPlanarf32),
      LIKE_ON_DSP(zelFilterCorr3x3s8_v2, zelFilterCorr3x3s8),
      LIKE_ON_DSP(zelFilterCorrSep9x9s16_v3, zelFilterCorrSep9x9s16),
      LIKE_ON_DSP(zelFilterCorrSep11x11s16_v3, zelFilterCorrSep11x11s16),
      LIKE_ON_DSP(zelFilterCorrSep13x13s16_v3, zelFilterCorrSep13x13s16),
      LIKE_ON_DSP(zelFilterCorrSep15x15s16_v3, zelFilterCorrSep15x15s16),
      LIKE_ON_DSP(zelFilterCorrSep17x17s16_v3, zelFilterCorrSep17x17s16),
      LIKE_ON_DSP(zelScaleUpBy2Gaussian5x5u8_v2, zelScaleUpBy2Gaussian5x5u8),
      LIKE_ON_DSP(zelFilterDilate3x3u8_v2, zelFilterDilate3x3u8),
      LIKE_ON_DSP(zelFilterErode3x3u8_v2, zelFilterErode3x3u8),
      LIKE_ON_DSP(zelImageDifff32_v2, zelImageDifff32)}},
};
const Remote gpuFunctions[] = { // for performance
    ON_GPU(zelColorYCrCb420PseudoPlanarToRGB8888u8),
    ON_GPU(zelCornerHarrisu8),
    ON_GPU(zelWarpPerspectiveu8),
    ON_GPU(zelWarpPerspectiveu8_v2),
    ON_GPU(zel3ChannelWarpPerspectiveu8),
    ON_GPU(zel3ChannelWarpPerspectiveu8_v2),
    ON_GPU(zelBoxFilter11x11u8),
    ON_GPU(zelBilateralFilter5x5u8),
    ON_GPU(zelRemapRGBA8888NNu8)};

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
