// The first contact with the GPU.
#include "vision/core/log.h"
#include "vision/core/remote.h"
#include "vision/gpgpu/opencl.h"
#include "zel/zel_core.h"
#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <span>

using zel::gpu::opencl;

static bool hasGpu(cl_platform_id platform)
{
    cl_uint devices = 0;
    return opencl().clGetDeviceIDs(platform, CL_DEVICE_TYPE_GPU, 0, nullptr, &devices) == CL_SUCCESS && devices;
}

static bool isSupported(cl_platform_id platform)
{
    char vendor[sizeof "ONDREL"]; // a longer name is an error
    return opencl().clGetPlatformInfo(platform, CL_PLATFORM_VENDOR, sizeof vendor, vendor, nullptr) == CL_SUCCESS &&
           !std::strcmp(vendor, "ONDREL");
}

s32 zelHasGPU()
{
    constexpr cl_uint maxPlatforms = 64;
    cl_platform_id platforms[maxPlatforms];
    cl_uint count = 0;
    if (opencl().clGetPlatformIDs(maxPlatforms, platforms, &count) != CL_SUCCESS) return 0;
    for (const cl_platform_id platform : std::span(platforms).first(std::min(count, maxPlatforms)))
        if (hasGpu(platform)) return isSupported(platform); // the others are not used
    return 0;
}

s32 zelInitGPU() { return zelGpuCreateSystem(/*fromBinary=*/true) == 0; }
void zelCleanupGPU() { zelGpuDestroySystem(); }

void zelGpuLibLog(const char* format, ...)
{
    char text[1024] = "";
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    for (char& c : text)
        if (c == '\n' || c == '\r') c = ' ';
    ZEL_LOG(DEBUG, "%s: %s", "zelGpuLibLog", text);
}
