#include "framework/context/stock_kernels.h"
#include "framework/context/context.h"
#include <cstring>

namespace tvk::openvx {

// All built-in kernels, in the order in which a context lists them. Each stands in the file of its kernel; those that this
// library doesn't have are null.
#define KERNELS                                                                                                                \
    KERNEL(g_kernelGaussian3x3) KERNEL(g_kernelIntegralImage) KERNEL(g_kernelLBP) KERNEL(g_kernelBilateralFilter)              \
    KERNEL(g_kernelHogCells) KERNEL(g_kernelhogFeatures) KERNEL(g_kernelHoughlinesp) KERNEL(g_kernelLaplacianPyramid)          \
    KERNEL(g_kernelLaplacianReconstruct) KERNEL(g_kernelNonMaxSuppression) KERNEL(g_kernelTensorTableLookup)                   \
    KERNEL(g_kernelTensorMultiplyMatrix) KERNEL(g_kernelTensorSub) KERNEL(g_kernelTensorAdd) KERNEL(g_kernelTensorMultiply)    \
    KERNEL(g_kernelTensorConvertDepth) KERNEL(g_kernelTensorTranspose) KERNEL(g_kernelMatchTemplate)                           \
    KERNEL(g_kernelNonLinearFilter) KERNEL(g_kernelExtBox) KERNEL(g_kernelExtSpatialHistogram)                                 \
    KERNEL(g_kernelExtPyramidSobelGradientCreate) KERNEL(g_kernelExtImageGradient) KERNEL(g_kernelExtNormalizeLocalBox)        \
    KERNEL(g_kernelExtFilterBilateral) KERNEL(g_kernelExtFilterDilate) KERNEL(g_kernelExtFilterErode)                          \
    KERNEL(g_kernelExtFilterMedian) KERNEL(g_kernelExtFilterSobel) KERNEL(g_kernelExtFilterConvolve)                           \
    KERNEL(g_kernelExtFilterCanny3x3) KERNEL(g_kernelExtFilterGaussian) KERNEL(g_kernelExtFilterCorrelation)                   \
    KERNEL(g_kernelExtIntegrateImage) KERNEL(g_kernelExtImageDiff) KERNEL(g_kernelExtImageMeanVariance)                        \
    KERNEL(g_kernelExtFloodFill) KERNEL(g_kernelExtConvValid) KERNEL(g_kernelExtSegmentRegionGrow)                             \
    KERNEL(g_kernelExtEdgeWeighting) KERNEL(g_kernelExtFilterThreshold) KERNEL(g_kernelExtZelFFT) KERNEL(g_kernelExtZelDCT)    \
    KERNEL(g_kernelExtZelScaleDown) KERNEL(g_kernelExtZelRemap) KERNEL(g_kernelExtZelWarpAffine)                               \
    KERNEL(g_kernelExtZelWarpPerspective) KERNEL(g_kernelExtZelInvertAffineTransform)                                          \
    KERNEL(g_kernelExtZelGetPerspectiveTransform) KERNEL(g_kernelExtZelScaleUp) KERNEL(g_kernelExtZelCornerFast)               \
    KERNEL(g_kernelExtZelCornerHarris) KERNEL(g_kernelExtZelGoodFeatureToTrack) KERNEL(g_kernelExtZelCornerRefineSubPix)       \
    KERNEL(g_kernelExtZelBoundingRectangle) KERNEL(g_kernelExtZelHoughCircle) KERNEL(g_kernelExtZelHoughLine)                  \
    KERNEL(g_kernelExtZelImageDetectEdgePixels) KERNEL(g_kernelExtZelImageDetectLineSegments)                                  \
    KERNEL(g_kernelExtZelImageMoments) KERNEL(g_kernelExtZelGLBP) KERNEL(g_kernelExtZelFindMultipleMaxima)                     \
    KERNEL(g_kernelExtZelTrackLKOpticalFlow) KERNEL(g_kernelExtZelExtractHOG) KERNEL(g_kernelExtZelMser)                       \
    KERNEL(g_kernelExtZelNCCPatch) KERNEL(g_kernelExtZelSumOfAbsoluteDiffs) KERNEL(g_kernelExtZelTrackBMOpticalFlow)           \
    KERNEL(g_kernelExtZelGeomGetTransformMatrix) KERNEL(g_kernelExtZelConvertDepthImageToPointCloud)                           \
    KERNEL(g_kernelExtZelGeomEvaluate) KERNEL(g_kernelExtZelGeomPoseRefine) KERNEL(g_kernelExtZelGeomPoseUpdate)               \
    KERNEL(g_kernelExtZelRegisterDepthImage) KERNEL(g_kernelExtZelGeomPoseEvaluateError)                                       \
    KERNEL(g_kernelExtZelUndistortDisparityConvertDepth) KERNEL(g_kernelExtZelDepthFusion)                                     \
    KERNEL(g_kernelExtZelGeom3PointPoseEstimate) KERNEL(g_kernelExtZelGeomProjectPoint)                                        \
    KERNEL(g_kernelExtZelGeomDistortPoint) KERNEL(g_kernelExtZelGeomUndistortPoint) KERNEL(g_kernelExtZelICPJacobianErrorSE3)  \
    KERNEL(g_kernelExtZelSwapChroma) KERNEL(g_kernelExtZelColorConvert) KERNEL(g_kernelExtZelMeanShift)                        \
    KERNEL(g_kernelExtZelUpdateMotionHistory) KERNEL(g_kernelExtZelConAdaTrack) KERNEL(g_kernelExtZelSVMPredict2Class)         \
    KERNEL(g_kernelExtZelClusterEuclidean) KERNEL(g_kernelExtZelDotProduct) KERNEL(g_kernelExtZelBlockDotProduct)              \
    KERNEL(g_kernelExtZelBitCount) KERNEL(g_kernelExtZelOr) KERNEL(g_kernelExtZelHamming) KERNEL(g_kernelExtZelAbsDiff)        \
    KERNEL(g_kernelExtZelSetElements) KERNEL(g_kernelExtZelAbsDiffValue) KERNEL(g_kernelExtZelSolver)                          \
    KERNEL(g_kernelExtZelSVD) KERNEL(g_kernelExtZelJacobianSE2) KERNEL(g_kernelExtZelSumOfSquaredDiffs)                        \
    KERNEL(g_kernelExtZelTranspose) KERNEL(g_kernelExtZelFlip) KERNEL(g_kernelExtZelRotateImage)                               \
    KERNEL(g_kernelExtZelAddImage) KERNEL(g_kernelExtZelAddSquared) KERNEL(g_kernelExtZelAddScalar)                            \
    KERNEL(g_kernelExtZelMultiplyScalar) KERNEL(g_kernelExtZelMatrixMultiply) KERNEL(g_kernelExtZelElementMultiply)            \
    KERNEL(g_kernelExtZelMinMaxLoc) KERNEL(g_kernelMedian3x3) KERNEL(g_kernelBox3x3) KERNEL(g_kernelSobel3x3)                  \
    KERNEL(g_kernelAbsDiffu8) KERNEL(g_kernelAnd) KERNEL(g_kernelXor) KERNEL(g_kernelOr) KERNEL(g_kernelNot)                   \
    KERNEL(g_kernelAccumulate) KERNEL(g_kernelAccumulateSquare) KERNEL(g_kernelAccumulateWeighted) KERNEL(g_kernelAdd)         \
    KERNEL(g_kernelSubtract) KERNEL(g_kerneldilate3x3) KERNEL(g_kernelerode3x3) KERNEL(g_kernelEqualizeHist)                   \
    KERNEL(g_kernelTableLookup) KERNEL(g_kernelThreshold) KERNEL(g_kernelWarpAffine) KERNEL(g_kernelWarpPerspective)           \
    KERNEL(g_kernelScaleImage) KERNEL(g_kernelHalfScaleGaussian) KERNEL(g_kernelMagnitude) KERNEL(g_kernelMeanStdDev)          \
    KERNEL(g_kernelChannelExtract) KERNEL(g_kernelRemap) KERNEL(g_kernelPhase) KERNEL(g_kernelChannelCombine)                  \
    KERNEL(g_kernelConvolve) KERNEL(g_kernelCannyEdgeDetector) KERNEL(g_kernelMultiply) KERNEL(g_kernelMinMaxLoc)              \
    KERNEL(g_kernelFastCorners) KERNEL(g_kernelHarrisCorners) KERNEL(g_kernelGaussianPyramid) KERNEL(g_kernelOptPyrLK)         \
    KERNEL(g_kernelConvertDepth) KERNEL(g_kernelcolorconvert) KERNEL(g_kernelHistogram) KERNEL(g_kernelMin)                    \
    KERNEL(g_kernelMax) KERNEL(g_kernelSelect) KERNEL(g_kernelScalarOp) KERNEL(g_kernelCopy)

#define KERNEL(record) extern const StockKernelNative record __attribute__((weak));
KERNELS
#undef KERNEL
#define KERNEL(record) &record,
static const StockKernelNative* const g_kernels[] = {KERNELS};

void addStockKernels(Context& context)
{
    for (const StockKernelNative* record : g_kernels)
        if (record) context.kernels.add(std::make_unique<Kernel>(&context, *record));
}

void Context::addStockKernel(const vx_kernel_description_t& description)
{
    const KernelStem stem{.name = std::string(description.name, strnlen(description.name, sizeof description.name)),
                          .enumeration = description.enumeration,
                          .inputValidator = description.input_validate,
                          .outputValidator = description.output_validate,
                          .initialize = description.initialize,
                          .deinitialize = description.deinitialize};
    std::vector<KernelParameterSpec> specs;
    for (u32 i = 0; i < description.numParams; ++i) {
        const vx_param_description_t& parameter = description.parameters[i];
        specs.push_back({i, u32(parameter.direction), u32(parameter.data_type), 0, u32(parameter.state)});
    }
    kernels.add(std::make_unique<Kernel>(this, stem, specs, description.function));
}

} // namespace tvk::openvx
