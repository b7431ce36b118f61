#define CL_TARGET_OPENCL_VERSION 120
#include "tests/support/opencl/driver.h"
#include <CL/cl_icd.h>
#include <cstring>
#include <iterator>

extern "C" {
FakePlatform platforms[2] = {{"", 0}, {"", 0}};
}

static cl_int getPlatformInfo(cl_platform_id, cl_platform_info, size_t, void*, size_t*);
static cl_int getDevices(cl_platform_id, cl_device_type, cl_uint, cl_device_id*, cl_uint*);

static cl_icd_dispatch calls = [] {
    cl_icd_dispatch result{};
    result.clGetPlatformInfo = getPlatformInfo;
    result.clGetDeviceIDs = getDevices;
    return result;
}();
struct _cl_platform_id {
    cl_icd_dispatch* dispatch = &calls;
} handles[2];

static cl_int getPlatformInfo(cl_platform_id platform, cl_platform_info what, size_t size, void* value, size_t* needed)
{
    const char* text = what == CL_PLATFORM_VENDOR ? platforms[platform - handles].vendor : "cl_khr_icd";
    const size_t length = std::strlen(text) + 1;
    if (needed) *needed = length;
    if (value && size < length) return CL_INVALID_VALUE;
    if (value) std::memcpy(value, text, length);
    return CL_SUCCESS;
}

static cl_int getDevices(cl_platform_id platform, cl_device_type, cl_uint, cl_device_id*, cl_uint* count)
{
    *count = platforms[platform - handles].gpus;
    return *count ? CL_SUCCESS : CL_DEVICE_NOT_FOUND;
}

// What the loader asks for.
extern "C" cl_int clIcdGetPlatformIDsKHR(cl_uint room, cl_platform_id* result, cl_uint* count)
{
    if (count) *count = std::size(handles);
    for (cl_uint i = 0; i < room && i < std::size(handles); ++i) result[i] = &handles[i];
    return CL_SUCCESS;
}
extern "C" void* clGetExtensionFunctionAddress(const char* name)
{
    if (!std::strcmp(name, "clIcdGetPlatformIDsKHR")) return reinterpret_cast<void*>(clIcdGetPlatformIDsKHR);
    return std::strcmp(name, "clGetPlatformInfo") ? nullptr : reinterpret_cast<void*>(getPlatformInfo);
}
