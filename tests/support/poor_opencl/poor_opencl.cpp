// An OpenCL with a GPU, but without most functions.
#define CL_TARGET_OPENCL_VERSION 120
#include <CL/cl.h>

extern "C" cl_int clGetPlatformIDs(cl_uint room, cl_platform_id* platforms, cl_uint* count)
{
    static int platform;
    if (room) *platforms = reinterpret_cast<cl_platform_id>(&platform);
    if (count) *count = 1;
    return CL_SUCCESS;
}

extern "C" cl_int clGetDeviceIDs(cl_platform_id, cl_device_type, cl_uint, cl_device_id*, cl_uint* count)
{
    *count = 1;
    return CL_SUCCESS;
}
