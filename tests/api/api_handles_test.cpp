// Every exported function, without anything and with handles of objects that it doesn't take.
#include "tests/support/api.h"
#include <map>
#include <string>

namespace {

template <class T>
concept IsHandle = requires { typename tvk::openvx::Behind<T>::Object; } && !std::is_same_v<T, vx_reference>;

struct ApiHandles : ApiTest {
    /// A handle of another type for those that want a certain one, null or 0 for all others.
    template <class T> T wrong()
    {
        if constexpr (IsHandle<T>) return reinterpret_cast<T>(std::is_same_v<T, vx_context> ? scalar : reference(context));
        else return T{};
    }
    /// The same for functions that take a pointer to the caller's handle.
    template <class T>
        requires IsHandle<std::remove_pointer_t<T>>
    T wrong()
    {
        static std::remove_pointer_t<T> holder;
        holder = wrong<std::remove_pointer_t<T>>();
        return &holder;
    }
    template <class Result, class... Arguments> void check(const std::string& name, Result (*function)(Arguments...))
    {
        SCOPED_TRACE(name);
        if constexpr (std::is_void_v<Result>) {
            function(Arguments{}...);
            function(wrong<Arguments>()...);
        } else {
            Result expected{};
            if constexpr (std::is_same_v<Result, vx_status>)
                expected = others.count(name) ? others.at(name) : VX_ERROR_INVALID_REFERENCE;
            EXPECT_EQ(function(Arguments{}...), expected);
            EXPECT_EQ(function(wrong<Arguments>()...), expected);
        }
    }

    const vx_reference scalar = reference(vxCreateScalar(context, VX_TYPE_INT32, nullptr));
    /// What functions return that have another answer than VX_ERROR_INVALID_REFERENCE.
    const std::map<std::string, vx_status> others = {{"vxReleaseReference", VX_ERROR_INVALID_PARAMETERS},
                                                     {"vxLoadKernels", VX_FAILURE},
                                                     {"vxUnloadKernels", VX_FAILURE},
                                                     {"vxHint", VX_ERROR_NOT_IMPLEMENTED},
                                                     {"vxGetStatus", VX_ERROR_NO_RESOURCES},
                                                     {"vxRegisterUserStruct", VX_TYPE_INVALID},
                                                     {"vxIsGraphVerified", vx_false_e}};
};

} // namespace

#define EXPECT_WRONG_HANDLES_REFUSED(function) check(#function, function)

TEST_F(ApiHandles, WrongOnesAreRefused)
{
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseContext);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetContext);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryContext);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetContextAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetImmediateModeTarget);
    EXPECT_WRONG_HANDLES_REFUSED(vxRegisterUserStruct);
    EXPECT_WRONG_HANDLES_REFUSED(vxAllocateUserKernelId);
    EXPECT_WRONG_HANDLES_REFUSED(vxAllocateUserKernelLibraryId);
    EXPECT_WRONG_HANDLES_REFUSED(vxRegisterLogCallback);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetStatus);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryReference);
    EXPECT_WRONG_HANDLES_REFUSED(vxRetainReference);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseReference);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetReferenceName);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateScalar);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseScalar);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryScalar);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyScalar);
    EXPECT_WRONG_HANDLES_REFUSED(vxReadScalarValue);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessScalarValue);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitScalarValue);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateUniformImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateImageFromHandle);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateImageFromROI);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateImageFromChannel);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetImageAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetImagePixelValues);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyImagePatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxMapImagePatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxUnmapImagePatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessImagePatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitImagePatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxFormatImagePatchAddress1d);
    EXPECT_WRONG_HANDLES_REFUSED(vxFormatImagePatchAddress2d);
    EXPECT_WRONG_HANDLES_REFUSED(vxComputeImagePatchSize);
    EXPECT_WRONG_HANDLES_REFUSED(vxSwapImageHandle);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetValidRegionImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetImageValidRectangle);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreatePyramid);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualPyramid);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleasePyramid);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryPyramid);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetPyramidLevel);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxAddArrayItems);
    EXPECT_WRONG_HANDLES_REFUSED(vxTruncateArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyArrayRange);
    EXPECT_WRONG_HANDLES_REFUSED(vxMapArrayRange);
    EXPECT_WRONG_HANDLES_REFUSED(vxUnmapArrayRange);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessArrayRange);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateObjectArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualObjectArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseObjectArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryObjectArray);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetObjectArrayItem);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateTensor);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseTensor);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryTensor);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyTensorPatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateMatrixFromPattern);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateMatrixFromPatternAndOrigin);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateConvolution);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualConvolution);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseConvolution);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryConvolution);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetConvolutionAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyConvolutionCoefficients);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxMapLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxUnmapLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxMapDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxUnmapDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateThreshold);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateThresholdForImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualThresholdForImage);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseThreshold);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryThreshold);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetThresholdAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyThresholdValue);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyThresholdRange);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyThresholdOutput);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateRemap);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateVirtualRemap);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseRemap);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryRemap);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetRemapPoint);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetRemapPoint);
    EXPECT_WRONG_HANDLES_REFUSED(vxCopyRemapPatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxMapRemapPatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxUnmapRemapPatch);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateDelay);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseDelay);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryDelay);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetReferenceFromDelay);
    EXPECT_WRONG_HANDLES_REFUSED(vxAgeDelay);
    EXPECT_WRONG_HANDLES_REFUSED(vxRegisterAutoAging);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetKernelByName);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetKernelByEnum);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetKernelAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxAddUserKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxAddKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxAddParameterToKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxFinalizeKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxRemoveKernel);
    EXPECT_WRONG_HANDLES_REFUSED(vxLoadKernels);
    EXPECT_WRONG_HANDLES_REFUSED(vxUnloadKernels);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetMetaFormatAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetMetaFormatFromReference);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetKernelParameterByIndex);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetParameterByIndex);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseParameter);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryParameter);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetParameterByIndex);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetParameterByReference);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateGenericNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxRemoveNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetNodeAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxAssignNodeCallback);
    EXPECT_WRONG_HANDLES_REFUSED(vxRetrieveNodeCallback);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetNodeTarget);
    EXPECT_WRONG_HANDLES_REFUSED(vxReplicateNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetChildGraphOfNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetChildGraphOfNode);
    EXPECT_WRONG_HANDLES_REFUSED(vxCreateGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxReleaseGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxQueryGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetGraphAttribute);
    EXPECT_WRONG_HANDLES_REFUSED(vxVerifyGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxIsGraphVerified);
    EXPECT_WRONG_HANDLES_REFUSED(vxProcessGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxScheduleGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxWaitGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxAddParameterToGraph);
    EXPECT_WRONG_HANDLES_REFUSED(vxSetGraphParameterByIndex);
    EXPECT_WRONG_HANDLES_REFUSED(vxGetGraphParameterByIndex);
    EXPECT_WRONG_HANDLES_REFUSED(vxHint);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitArrayRange);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitLUT);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitDistribution);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitMatrix);
    EXPECT_WRONG_HANDLES_REFUSED(vxAccessConvolutionCoefficients);
    EXPECT_WRONG_HANDLES_REFUSED(vxCommitConvolutionCoefficients);
    check<vx_status, vx_reference, vx_enum>("vxDirective", vxDirective);
    check<vx_status, vx_context, vx_reference, vx_int32>("vxDirective", vxDirective);
    vxAddLogEntry(nullptr, VX_SUCCESS, nullptr);
    EXPECT_EQ(countOf(context), 1u);
    EXPECT_EQ(countOf(scalar), 1u);
}
