#include "framework/context/stock_kernels.h"
#include "framework/context/context.h"
#include <cstring>

namespace tvk::openvx {

// The records of all built-in kernels, in the order in which a context lists them. Each is defined in the file of its kernel; a
// name that isn't fails to link.
// clang-format off
#define FOR_EACH_STOCK_KERNEL(APPLY)                    \
    APPLY(g_kernelGaussian3x3)                          \
    APPLY(g_kernelIntegralImage)                        \
    APPLY(g_kernelLBP)                                  \
    APPLY(g_kernelBilateralFilter)                      \
    APPLY(g_kernelHogCells)                             \
    APPLY(g_kernelhogFeatures)                          \
    APPLY(g_kernelHoughlinesp)                          \
    APPLY(g_kernelLaplacianPyramid)                     \
    APPLY(g_kernelLaplacianReconstruct)                 \
    APPLY(g_kernelNonMaxSuppression)                    \
    APPLY(g_kernelTensorTableLookup)                    \
    APPLY(g_kernelTensorMultiplyMatrix)                 \
    APPLY(g_kernelTensorSub)                            \
    APPLY(g_kernelTensorAdd)                            \
    APPLY(g_kernelTensorMultiply)                       \
    APPLY(g_kernelTensorConvertDepth)                   \
    APPLY(g_kernelTensorTranspose)                      \
    APPLY(g_kernelMatchTemplate)                        \
    APPLY(g_kernelNonLinearFilter)                      \
    APPLY(g_kernelExtBox)                               \
    APPLY(g_kernelExtSpatialHistogram)                  \
    APPLY(g_kernelExtPyramidSobelGradientCreate)        \
    APPLY(g_kernelExtImageGradient)                     \
    APPLY(g_kernelExtNormalizeLocalBox)                 \
    APPLY(g_kernelExtFilterBilateral)                   \
    APPLY(g_kernelExtFilterDilate)                      \
    APPLY(g_kernelExtFilterErode)                       \
    APPLY(g_kernelExtFilterMedian)                      \
    APPLY(g_kernelExtFilterSobel)                       \
    APPLY(g_kernelExtFilterConvolve)                    \
    APPLY(g_kernelExtFilterCanny3x3)                    \
    APPLY(g_kernelExtFilterGaussian)                    \
    APPLY(g_kernelExtFilterCorrelation)                 \
    APPLY(g_kernelExtIntegrateImage)                    \
    APPLY(g_kernelExtImageDiff)                         \
    APPLY(g_kernelExtImageMeanVariance)                 \
    APPLY(g_kernelExtFloodFill)                         \
    APPLY(g_kernelExtConvValid)                         \
    APPLY(g_kernelExtSegmentRegionGrow)                 \
    APPLY(g_kernelExtEdgeWeighting)                     \
    APPLY(g_kernelExtFilterThreshold)                   \
    APPLY(g_kernelExtZelFFT)                            \
    APPLY(g_kernelExtZelDCT)                            \
    APPLY(g_kernelExtZelScaleDown)                      \
    APPLY(g_kernelExtZelRemap)                          \
    APPLY(g_kernelExtZelWarpAffine)                     \
    APPLY(g_kernelExtZelWarpPerspective)                \
    APPLY(g_kernelExtZelInvertAffineTransform)          \
    APPLY(g_kernelExtZelGetPerspectiveTransform)        \
    APPLY(g_kernelExtZelScaleUp)                        \
    APPLY(g_kernelExtZelCornerFast)                     \
    APPLY(g_kernelExtZelCornerHarris)                   \
    APPLY(g_kernelExtZelGoodFeatureToTrack)             \
    APPLY(g_kernelExtZelCornerRefineSubPix)             \
    APPLY(g_kernelExtZelBoundingRectangle)              \
    APPLY(g_kernelExtZelHoughCircle)                    \
    APPLY(g_kernelExtZelHoughLine)                      \
    APPLY(g_kernelExtZelImageDetectEdgePixels)          \
    APPLY(g_kernelExtZelImageDetectLineSegments)        \
    APPLY(g_kernelExtZelImageMoments)                   \
    APPLY(g_kernelExtZelGLBP)                           \
    APPLY(g_kernelExtZelFindMultipleMaxima)             \
    APPLY(g_kernelExtZelTrackLKOpticalFlow)             \
    APPLY(g_kernelExtZelExtractHOG)                     \
    APPLY(g_kernelExtZelMser)                           \
    APPLY(g_kernelExtZelNCCPatch)                       \
    APPLY(g_kernelExtZelSumOfAbsoluteDiffs)             \
    APPLY(g_kernelExtZelTrackBMOpticalFlow)             \
    APPLY(g_kernelExtZelGeomGetTransformMatrix)         \
    APPLY(g_kernelExtZelConvertDepthImageToPointCloud)  \
    APPLY(g_kernelExtZelGeomEvaluate)                   \
    APPLY(g_kernelExtZelGeomPoseRefine)                 \
    APPLY(g_kernelExtZelGeomPoseUpdate)                 \
    APPLY(g_kernelExtZelRegisterDepthImage)             \
    APPLY(g_kernelExtZelGeomPoseEvaluateError)          \
    APPLY(g_kernelExtZelUndistortDisparityConvertDepth) \
    APPLY(g_kernelExtZelDepthFusion)                    \
    APPLY(g_kernelExtZelGeom3PointPoseEstimate)         \
    APPLY(g_kernelExtZelGeomProjectPoint)               \
    APPLY(g_kernelExtZelGeomDistortPoint)               \
    APPLY(g_kernelExtZelGeomUndistortPoint)             \
    APPLY(g_kernelExtZelICPJacobianErrorSE3)            \
    APPLY(g_kernelExtZelSwapChroma)                     \
    APPLY(g_kernelExtZelColorConvert)                   \
    APPLY(g_kernelExtZelMeanShift)                      \
    APPLY(g_kernelExtZelUpdateMotionHistory)            \
    APPLY(g_kernelExtZelConAdaTrack)                    \
    APPLY(g_kernelExtZelSVMPredict2Class)               \
    APPLY(g_kernelExtZelClusterEuclidean)               \
    APPLY(g_kernelExtZelDotProduct)                     \
    APPLY(g_kernelExtZelBlockDotProduct)                \
    APPLY(g_kernelExtZelBitCount)                       \
    APPLY(g_kernelExtZelOr)                             \
    APPLY(g_kernelExtZelHamming)                        \
    APPLY(g_kernelExtZelAbsDiff)                        \
    APPLY(g_kernelExtZelSetElements)                    \
    APPLY(g_kernelExtZelAbsDiffValue)                   \
    APPLY(g_kernelExtZelSolver)                         \
    APPLY(g_kernelExtZelSVD)                            \
    APPLY(g_kernelExtZelJacobianSE2)                    \
    APPLY(g_kernelExtZelSumOfSquaredDiffs)              \
    APPLY(g_kernelExtZelTranspose)                      \
    APPLY(g_kernelExtZelFlip)                           \
    APPLY(g_kernelExtZelRotateImage)                    \
    APPLY(g_kernelExtZelAddImage)                       \
    APPLY(g_kernelExtZelAddSquared)                     \
    APPLY(g_kernelExtZelAddScalar)                      \
    APPLY(g_kernelExtZelMultiplyScalar)                 \
    APPLY(g_kernelExtZelMatrixMultiply)                 \
    APPLY(g_kernelExtZelElementMultiply)                \
    APPLY(g_kernelExtZelMinMaxLoc)                      \
    APPLY(g_kernelMedian3x3)                            \
    APPLY(g_kernelBox3x3)                               \
    APPLY(g_kernelSobel3x3)                             \
    APPLY(g_kernelAbsDiffu8)                            \
    APPLY(g_kernelAnd)                                  \
    APPLY(g_kernelXor)                                  \
    APPLY(g_kernelOr)                                   \
    APPLY(g_kernelNot)                                  \
    APPLY(g_kernelAccumulate)                           \
    APPLY(g_kernelAccumulateSquare)                     \
    APPLY(g_kernelAccumulateWeighted)                   \
    APPLY(g_kernelAdd)                                  \
    APPLY(g_kernelSubtract)                             \
    APPLY(g_kerneldilate3x3)                            \
    APPLY(g_kernelerode3x3)                             \
    APPLY(g_kernelEqualizeHist)                         \
    APPLY(g_kernelTableLookup)                          \
    APPLY(g_kernelThreshold)                            \
    APPLY(g_kernelWarpAffine)                           \
    APPLY(g_kernelWarpPerspective)                      \
    APPLY(g_kernelScaleImage)                           \
    APPLY(g_kernelHalfScaleGaussian)                    \
    APPLY(g_kernelMagnitude)                            \
    APPLY(g_kernelMeanStdDev)                           \
    APPLY(g_kernelChannelExtract)                       \
    APPLY(g_kernelRemap)                                \
    APPLY(g_kernelPhase)                                \
    APPLY(g_kernelChannelCombine)                       \
    APPLY(g_kernelConvolve)                             \
    APPLY(g_kernelCannyEdgeDetector)                    \
    APPLY(g_kernelMultiply)                             \
    APPLY(g_kernelMinMaxLoc)                            \
    APPLY(g_kernelFastCorners)                          \
    APPLY(g_kernelHarrisCorners)                        \
    APPLY(g_kernelGaussianPyramid)                      \
    APPLY(g_kernelOptPyrLK)                             \
    APPLY(g_kernelConvertDepth)                         \
    APPLY(g_kernelcolorconvert)                         \
    APPLY(g_kernelHistogram)                            \
    APPLY(g_kernelMin)                                  \
    APPLY(g_kernelMax)                                  \
    APPLY(g_kernelSelect)                               \
    APPLY(g_kernelScalarOp)                             \
    APPLY(g_kernelCopy)
// clang-format on

#define DECLARE_STOCK_KERNEL(record) extern const StockKernelNative record;
FOR_EACH_STOCK_KERNEL(DECLARE_STOCK_KERNEL)

#define ADDRESS_OF_STOCK_KERNEL(record) &record,
static const StockKernelNative* const g_kernels[] = {FOR_EACH_STOCK_KERNEL(ADDRESS_OF_STOCK_KERNEL)};

void addStockKernels(Context& context)
{
    for (const StockKernelNative* record : g_kernels) context.kernels.add(std::make_unique<Kernel>(&context, *record));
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
