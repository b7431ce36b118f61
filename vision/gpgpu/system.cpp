// Starting and ending the GPU back end.
#include "vision/gpgpu/gpu.h"

using namespace zel::gpu;

/// The bundle is never destroyed: when a process ends, the OpenCL library may go before it.
ZEL_API ClBundle* _gpuGetClBundle()
{
    static ClBundle* const bundle = new ClBundle;
    return bundle;
}

static Context contextOf(cl_platform_id platform)
{
    const cl_context_properties properties[] = {CL_CONTEXT_PLATFORM, cl_context_properties(platform), 0};
    for (const cl_device_type type : {CL_DEVICE_TYPE_GPU, CL_DEVICE_TYPE_CPU}) {
        cl_uint count;
        cl_int code = clGetDeviceIDs(platform, type, 0, nullptr, &count);
        if (code) continue;
        if (Context context = create<Context>(code, clCreateContextFromType, properties, type, nullptr, nullptr))
            return context;
    }
    return nullptr;
}

static s32 start(ClBundle& bundle, bool fromBinary)
{
    cl_platform_id platform;
    cl_uint count = 0;
    const cl_int found = clGetPlatformIDs(1, &platform, &count);
    if (found || !count) return found ? failed(found) : -1;
    bundle.context = contextOf(platform);
    if (!bundle.context) return refused;

    std::size_t size = 0;
    clGetContextInfo(bundle.context.get(), CL_CONTEXT_DEVICES, 0, nullptr, &size);
    std::vector<cl_device_id> devices(size / sizeof(cl_device_id));
    if (devices.empty() || clGetContextInfo(bundle.context.get(), CL_CONTEXT_DEVICES, size, devices.data(), nullptr))
        return refused;
    bundle.device = devices[0];

    const auto ask = [&](cl_device_info what, u32& answer) {
        return clGetDeviceInfo(bundle.device, what, sizeof answer, &answer, nullptr) == CL_SUCCESS;
    };
    u32 units, images, vendor;
    if (!ask(CL_DEVICE_MAX_COMPUTE_UNITS, units) || !ask(CL_DEVICE_IMAGE_SUPPORT, images) || !images ||
        !ask(CL_DEVICE_VENDOR_ID, vendor))
        return -1;
    bundle.takesDescriptors = ask(0x40A0, bundle.extMemPadding);

    cl_int code;
    bundle.queue = create<Queue>(code, clCreateCommandQueue, bundle.context.get(), bundle.device, 0);
    if (code) return refused;

    for (std::size_t set = 0; fromBinary && set < binarySets.size(); ++set) {
        for (std::size_t i = 0; i < entries.size(); ++i) entries[i].data = binarySets[set][i];
        if (_gpuCreatProgram(&bundle, &bundle.device, true) == 0) return 0;
    }
    _gpuInitKernelNameAndBuildOpt();
    const s32 built = _gpuCreatProgram(&bundle, &bundle.device, false);
    return built ? built - 400 : 0;
}

ZEL_API s32 zelGpuCreateSystem(int fromBinary)
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (bundle.initialised) return 0;
    if (const s32 failure = start(bundle, fromBinary)) return bundle = {}, failure;
    bundle.initialised = true;
    _gpuInitBufferObjectCache();
    return 0;
}

ZEL_API void zelGpuDestroySystem()
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised) return;
    withdrawBlocks();
    for (const BufferObject& object : bundle.bufferCache) clReleaseMemObject(object.mem);
    bundle = {};
}
