// Every exported function, without anything and with handles of objects that it doesn't take.
#include "tests/support/api.h"
#include <map>
#include <string>

#define FUNCTIONS(F) \
    F(vxReleaseContext) F(vxGetContext) F(vxQueryContext) F(vxSetContextAttribute) F(vxSetImmediateModeTarget) \
    F(vxRegisterUserStruct) F(vxAllocateUserKernelId) F(vxAllocateUserKernelLibraryId) F(vxRegisterLogCallback) \
    F(vxGetStatus) F(vxQueryReference) F(vxRetainReference) F(vxReleaseReference) F(vxSetReferenceName) F(vxCreateScalar) \
    F(vxReleaseScalar) F(vxQueryScalar) F(vxCopyScalar) F(vxReadScalarValue) F(vxAccessScalarValue) F(vxCommitScalarValue) \
    F(vxCreateImage) F(vxCreateVirtualImage) F(vxCreateUniformImage) F(vxCreateImageFromHandle) F(vxCreateImageFromROI) \
    F(vxCreateImageFromChannel) F(vxReleaseImage) F(vxQueryImage) F(vxSetImageAttribute) F(vxSetImagePixelValues) \
    F(vxCopyImagePatch) F(vxMapImagePatch) F(vxUnmapImagePatch) F(vxAccessImagePatch) F(vxCommitImagePatch) \
    F(vxFormatImagePatchAddress1d) F(vxFormatImagePatchAddress2d) F(vxComputeImagePatchSize) F(vxSwapImageHandle) \
    F(vxGetValidRegionImage) F(vxSetImageValidRectangle) F(vxCreatePyramid) F(vxCreateVirtualPyramid) F(vxReleasePyramid) \
    F(vxQueryPyramid) F(vxGetPyramidLevel) F(vxCreateArray) F(vxCreateVirtualArray) F(vxReleaseArray) F(vxQueryArray) \
    F(vxAddArrayItems) F(vxTruncateArray) F(vxCopyArrayRange) F(vxMapArrayRange) F(vxUnmapArrayRange) F(vxAccessArrayRange) \
    F(vxCreateObjectArray) F(vxCreateVirtualObjectArray) F(vxReleaseObjectArray) F(vxQueryObjectArray) \
    F(vxGetObjectArrayItem) F(vxCreateTensor) F(vxReleaseTensor) F(vxQueryTensor) F(vxCopyTensorPatch) F(vxCreateMatrix) \
    F(vxCreateVirtualMatrix) F(vxCreateMatrixFromPattern) F(vxCreateMatrixFromPatternAndOrigin) F(vxReleaseMatrix) \
    F(vxQueryMatrix) F(vxCopyMatrix) F(vxCreateConvolution) F(vxCreateVirtualConvolution) F(vxReleaseConvolution) \
    F(vxQueryConvolution) F(vxSetConvolutionAttribute) F(vxCopyConvolutionCoefficients) F(vxCreateLUT) F(vxCreateVirtualLUT) \
    F(vxReleaseLUT) F(vxQueryLUT) F(vxCopyLUT) F(vxMapLUT) F(vxUnmapLUT) F(vxAccessLUT) F(vxCreateDistribution) \
    F(vxCreateVirtualDistribution) F(vxReleaseDistribution) F(vxQueryDistribution) F(vxCopyDistribution) \
    F(vxMapDistribution) F(vxUnmapDistribution) F(vxAccessDistribution) F(vxCreateThreshold) F(vxCreateThresholdForImage) \
    F(vxCreateVirtualThresholdForImage) F(vxReleaseThreshold) F(vxQueryThreshold) F(vxSetThresholdAttribute) \
    F(vxCopyThresholdValue) F(vxCopyThresholdRange) F(vxCopyThresholdOutput) F(vxCreateRemap) F(vxCreateVirtualRemap) \
    F(vxReleaseRemap) F(vxQueryRemap) F(vxSetRemapPoint) F(vxGetRemapPoint) F(vxCopyRemapPatch) F(vxMapRemapPatch) \
    F(vxUnmapRemapPatch) F(vxCreateDelay) F(vxReleaseDelay) F(vxQueryDelay) F(vxGetReferenceFromDelay) F(vxAgeDelay) \
    F(vxRegisterAutoAging) F(vxGetKernelByName) F(vxGetKernelByEnum) F(vxReleaseKernel) F(vxQueryKernel) \
    F(vxSetKernelAttribute) F(vxAddUserKernel) F(vxAddKernel) F(vxAddParameterToKernel) F(vxFinalizeKernel) \
    F(vxRemoveKernel) F(vxLoadKernels) F(vxUnloadKernels) F(vxSetMetaFormatAttribute) F(vxSetMetaFormatFromReference) \
    F(vxGetKernelParameterByIndex) F(vxGetParameterByIndex) F(vxReleaseParameter) F(vxQueryParameter) \
    F(vxSetParameterByIndex) F(vxSetParameterByReference) F(vxCreateGenericNode) F(vxReleaseNode) F(vxRemoveNode) \
    F(vxQueryNode) F(vxSetNodeAttribute) F(vxAssignNodeCallback) F(vxRetrieveNodeCallback) F(vxSetNodeTarget) \
    F(vxReplicateNode) F(vxGetChildGraphOfNode) F(vxSetChildGraphOfNode) F(vxCreateGraph) F(vxReleaseGraph) F(vxQueryGraph) \
    F(vxSetGraphAttribute) F(vxVerifyGraph) F(vxIsGraphVerified) F(vxProcessGraph) F(vxScheduleGraph) F(vxWaitGraph) \
    F(vxAddParameterToGraph) F(vxSetGraphParameterByIndex) F(vxGetGraphParameterByIndex) F(vxHint) F(vxCommitArrayRange) \
    F(vxCommitLUT) F(vxCommitDistribution) F(vxAccessMatrix) F(vxCommitMatrix) F(vxAccessConvolutionCoefficients) \
    F(vxCommitConvolutionCoefficients)

namespace {

template <class T> concept IsHandle = requires { typename tvk::openvx::Behind<T>::Object; } && !std::is_same_v<T, vx_reference>;

struct ApiHandles : ApiTest {
    /// A handle of another type for those that want a certain one, null or 0 for all others.
    template <class T> T wrong()
    {
        if constexpr (IsHandle<T>) return reinterpret_cast<T>(std::is_same_v<T, vx_context> ? scalar : reference(context));
        else return T{};
    }
    /// The same for functions that take a pointer to the caller's handle.
    template <class T> requires IsHandle<std::remove_pointer_t<T>> T wrong()
    {
        static std::remove_pointer_t<T> holder;
        holder = wrong<std::remove_pointer_t<T>>();
        return &holder;
    }
    template <class Result, class... Arguments> void check(const std::string& name, Result (*function)(Arguments...))
    {
        SCOPED_TRACE(name);
        if constexpr (std::is_void_v<Result>) {
            function(Arguments{}...), function(wrong<Arguments>()...);
        } else {
            Result expected{};
            if constexpr (std::is_same_v<Result, vx_status>)
                expected = others.count(name) ? others.at(name) : VX_ERROR_INVALID_REFERENCE;
            EXPECT_EQ(function(Arguments{}...), expected);
            EXPECT_EQ(function(wrong<Arguments>()...), expected);
        }
    }

    const vx_reference scalar = reference(vxCreateScalar(context, VX_TYPE_INT32, nullptr));
    const std::map<std::string, vx_status> others = {
        {"vxReleaseReference", VX_ERROR_INVALID_PARAMETERS}, {"vxLoadKernels", VX_FAILURE}, {"vxUnloadKernels", VX_FAILURE},
        {"vxHint", VX_ERROR_NOT_IMPLEMENTED}, {"vxGetStatus", VX_ERROR_NO_RESOURCES}, {"vxRegisterUserStruct", VX_TYPE_INVALID},
        {"vxIsGraphVerified", vx_false_e}};
};

} // namespace

TEST_F(ApiHandles, WrongOnesAreRefused)
{
#define CHECK(function) check(#function, function);
    FUNCTIONS(CHECK)
    check<vx_status, vx_reference, vx_enum>("vxDirective", vxDirective);
    check<vx_status, vx_context, vx_reference, vx_int32>("vxDirective", vxDirective);
    vxAddLogEntry(nullptr, VX_SUCCESS, nullptr);
    EXPECT_EQ(countOf(context), 1u);
    EXPECT_EQ(countOf(scalar), 1u);
}
