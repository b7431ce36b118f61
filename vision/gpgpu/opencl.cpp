#include "vision/gpgpu/opencl.h"
#include "vision/core/log.h"

/// It stays open: a driver may have threads of its own.
static void* openLibrary()
{
    static constexpr const char* names[] = {"libOpenCL.so.1", "libOpenCL.so"}; // the second is Android's
    for (const char* name : names)
        if (void* const library = dlopen(name, RTLD_NOW)) return library;
    ZEL_LOG(DEBUG, "No OpenCL: %s", dlerror());
    return nullptr;
}

const zel::gpu::OpenCl& zel::gpu::opencl()
{
    static const OpenCl functions{openLibrary()};
    return functions;
}
