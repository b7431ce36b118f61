// OpenCL. Nothing links it, because many devices have none or hide it from applications: the first call opens it.
#pragma once
#define CL_TARGET_OPENCL_VERSION 120
#include <CL/cl.h>
#include <CL/cl_ext.h>
#include <dlfcn.h>
#include <tuple>

namespace zel::gpu {

/// A function of OpenCL. Where it doesn't exist, its calls fail as they do without a platform.
template <class Signature> class OpenClFunction;
template <class Result, class... A> class OpenClFunction<Result(A...)> {
public:
    OpenClFunction(void* library, const char* name)
        : function_(library ? reinterpret_cast<Result (*)(A...)>(dlsym(library, name)) : nullptr)
    {
    }
    Result operator()(A... arguments) const { return function_ ? function_(arguments...) : fail(arguments...); }

private:
    /// A code is the result, or goes where the last argument says.
    static Result fail(A... arguments)
    {
        if constexpr (std::is_pointer_v<Result>) {
            cl_int* const code = std::get<sizeof...(A) - 1>(std::tuple(arguments...));
            if (code) *code = CL_PLATFORM_NOT_FOUND_KHR;
            return nullptr;
        } else {
            return CL_PLATFORM_NOT_FOUND_KHR;
        }
    }
    Result (*function_)(A...);
};

/// All functions of OpenCL that the library calls, by their own names.
struct OpenCl {
    void* library; // null if there is none
    OpenClFunction<decltype(::clBuildProgram)> clBuildProgram{library, "clBuildProgram"};
    OpenClFunction<decltype(::clCreateBuffer)> clCreateBuffer{library, "clCreateBuffer"};
    OpenClFunction<decltype(::clCreateCommandQueue)> clCreateCommandQueue{library, "clCreateCommandQueue"};
    OpenClFunction<decltype(::clCreateContextFromType)> clCreateContextFromType{library, "clCreateContextFromType"};
    OpenClFunction<decltype(::clCreateImage)> clCreateImage{library, "clCreateImage"};
    OpenClFunction<decltype(::clCreateKernel)> clCreateKernel{library, "clCreateKernel"};
    OpenClFunction<decltype(::clCreateProgramWithBinary)> clCreateProgramWithBinary{library, "clCreateProgramWithBinary"};
    OpenClFunction<decltype(::clCreateProgramWithSource)> clCreateProgramWithSource{library, "clCreateProgramWithSource"};
    OpenClFunction<decltype(::clEnqueueMapBuffer)> clEnqueueMapBuffer{library, "clEnqueueMapBuffer"};
    OpenClFunction<decltype(::clEnqueueMapImage)> clEnqueueMapImage{library, "clEnqueueMapImage"};
    OpenClFunction<decltype(::clEnqueueNDRangeKernel)> clEnqueueNDRangeKernel{library, "clEnqueueNDRangeKernel"};
    OpenClFunction<decltype(::clEnqueueReadImage)> clEnqueueReadImage{library, "clEnqueueReadImage"};
    OpenClFunction<decltype(::clEnqueueUnmapMemObject)> clEnqueueUnmapMemObject{library, "clEnqueueUnmapMemObject"};
    OpenClFunction<decltype(::clEnqueueWriteImage)> clEnqueueWriteImage{library, "clEnqueueWriteImage"};
    OpenClFunction<decltype(::clFinish)> clFinish{library, "clFinish"};
    OpenClFunction<decltype(::clGetContextInfo)> clGetContextInfo{library, "clGetContextInfo"};
    OpenClFunction<decltype(::clGetDeviceIDs)> clGetDeviceIDs{library, "clGetDeviceIDs"};
    OpenClFunction<decltype(::clGetDeviceInfo)> clGetDeviceInfo{library, "clGetDeviceInfo"};
    OpenClFunction<decltype(::clGetMemObjectInfo)> clGetMemObjectInfo{library, "clGetMemObjectInfo"};
    OpenClFunction<decltype(::clGetPlatformIDs)> clGetPlatformIDs{library, "clGetPlatformIDs"};
    OpenClFunction<decltype(::clGetPlatformInfo)> clGetPlatformInfo{library, "clGetPlatformInfo"};
    OpenClFunction<decltype(::clReleaseCommandQueue)> clReleaseCommandQueue{library, "clReleaseCommandQueue"};
    OpenClFunction<decltype(::clReleaseContext)> clReleaseContext{library, "clReleaseContext"};
    OpenClFunction<decltype(::clReleaseEvent)> clReleaseEvent{library, "clReleaseEvent"};
    OpenClFunction<decltype(::clReleaseKernel)> clReleaseKernel{library, "clReleaseKernel"};
    OpenClFunction<decltype(::clReleaseMemObject)> clReleaseMemObject{library, "clReleaseMemObject"};
    OpenClFunction<decltype(::clReleaseProgram)> clReleaseProgram{library, "clReleaseProgram"};
    OpenClFunction<decltype(::clRetainProgram)> clRetainProgram{library, "clRetainProgram"};
    OpenClFunction<decltype(::clSetKernelArg)> clSetKernelArg{library, "clSetKernelArg"};
    OpenClFunction<decltype(::clWaitForEvents)> clWaitForEvents{library, "clWaitForEvents"};
};
const OpenCl& opencl();

} // namespace zel::gpu
