// Starting and ending the GPU back end.
#include "vision/gpgpu/gpu.h"
#include <cstdlib>
#include <mutex>

using namespace zel::gpu;

ZEL_API ClBundle* _gpuGetClBundle()
{
    static Lasting<ClBundle> bundle;
    return &bundle.value;
}

ZEL_API int _isGpuInitialized() { return _gpuGetClBundle()->initialised; }

struct Free {
    void operator()(void* memory) const { std::free(memory); }
};
/// An array that C's `free` releases.
template <class T> using Array = std::unique_ptr<T[], Free>;
template <class T> static Array<T> newArray(std::size_t count)
{
    return Array<T>(static_cast<T*>(std::calloc(count, sizeof(T))));
}

ZEL_API cl_platform_id* _gpuGetPlatform(u32* count, cl_int* status)
{
    *count = 0;
    cl_uint found = 0;
    *status = opencl().clGetPlatformIDs(0, nullptr, &found);
    if (*status) {
        GPU_ERROR(*status, "Could not detect any platform.");
        return nullptr;
    }
    if (!found) {
        GPU_MESSAGE("No OpenCL platform found!");
        return nullptr;
    }
    auto platforms = newArray<cl_platform_id>(found);
    if (!platforms) {
        GPU_MESSAGE("Failed to allocate memory for cl_platform IDs.");
        return nullptr;
    }
    *status = opencl().clGetPlatformIDs(found, platforms.get(), nullptr);
    if (*status) {
        GPU_MESSAGE("Failed to get platform IDs");
        return nullptr;
    }
    *count = found;
    return platforms.release();
}

/// On the platform's GPU, or else on its CPU. Null when neither works.
static cl_context contextOf(cl_platform_id platform)
{
    const cl_context_properties properties[] = {CL_CONTEXT_PLATFORM, cl_context_properties(platform), 0};
    cl_int code;
    const auto has = [&](cl_device_type type) {
        cl_uint count;
        return opencl().clGetDeviceIDs(platform, type, 0, nullptr, &count) == CL_SUCCESS;
    };
    const auto make = [&](cl_device_type type) {
        return create<Context>(code, opencl().clCreateContextFromType, properties, type, nullptr, nullptr).release();
    };
    if (has(CL_DEVICE_TYPE_GPU)) {
        if (const cl_context context = make(CL_DEVICE_TYPE_GPU)) return context;
        GPU_ERROR(code, "Failed to create GPU context, trying CPU...");
    } else {
        GPU_MESSAGE("There is no GPU device available on the first available platform.");
        GPU_MESSAGE("Trying to creating OpenCL context on CPU device...");
    }
    if (!has(CL_DEVICE_TYPE_CPU)) {
        GPU_ERROR(-1, "There is no OpenCL deveice available.");
        return nullptr;
    }
    const cl_context context = make(CL_DEVICE_TYPE_CPU);
    if (!context) {
        GPU_ERROR(code, "Failed to create an CPU context.");
        return nullptr;
    }
    GPU_MESSAGE("Created an OpenCL CPU context.");
    return context;
}

ZEL_API cl_int _gpuGetContext(cl_context* contexts, const cl_platform_id* platforms, int count)
{
    std::fill_n(contexts, count, nullptr);
    for (int i = 0; i < count; ++i) {
        contexts[i] = contextOf(platforms[i]);
        if (!contexts[i]) return -1;
    }
    return 0;
}

ZEL_API cl_device_id* _gpuGetDevices(cl_context context, u32* count)
{
    std::size_t size = 0;
    *count = 0;
    if (const cl_int code = opencl().clGetContextInfo(context, CL_CONTEXT_DEVICES, 0, nullptr, &size)) {
        GPU_ERROR(code, "Failed call to clGetContextInfo(...,GL_CONTEXT_DEVICES,...)");
        return nullptr;
    }
    if (!size) {
        GPU_ERROR(-1, "No devices available.");
        return nullptr;
    }
    auto devices = newArray<cl_device_id>(size / sizeof(cl_device_id));
    if (!devices) {
        GPU_ERROR(-1, "Out of memory.");
        return nullptr;
    }
    if (const cl_int code = opencl().clGetContextInfo(context, CL_CONTEXT_DEVICES, size, devices.get(), nullptr)) {
        GPU_ERROR(code, "Failed to get device IDs");
        return nullptr;
    }
    *count = u32(size / sizeof(cl_device_id));
    return devices.release();
}

/// From the first set of binaries that the device accepts, or else from the text.
static s32 buildPrograms(ClBundle& bundle, bool fromBinary)
{
    for (std::size_t set = 0; fromBinary && set < binarySets.size(); ++set) {
        for (std::size_t i = 0; i < entries.size(); ++i) entries[i].data = binarySets[set][i];
        if (_gpuCreatProgram(&bundle, &bundle.device, true)) continue;
        if (set) GPU_MESSAGE("Retry building programs ... OK\n");
        return 0;
    }
    _gpuInitKernelNameAndBuildOpt();
    const s32 built = _gpuCreatProgram(&bundle, &bundle.device, false);
    if (built) {
        GPU_MESSAGE("Programs not created for device 0");
        return failed(built);
    }
    if (fromBinary && !binarySets.empty()) GPU_MESSAGE("Retry building programs ... OK\n");
    return 0;
}

static s32 start(ClBundle& bundle, bool fromBinary)
{
    u32 count;
    cl_int code;
    const Array<cl_platform_id> platforms(_gpuGetPlatform(&count, &code));
    if (!platforms) {
        GPU_ERROR(-1, " Could not get any OpenCL platform.");
        return code ? failed(code) : -1;
    }
    cl_context context;
    if (_gpuGetContext(&context, platforms.get(), 1)) {
        GPU_ERROR(-1, "Failed to create context.");
        return refused;
    }
    bundle.context.reset(context);
    const Array<cl_device_id> devices(_gpuGetDevices(context, &count));
    if (!devices) return refused;
    bundle.device = devices[0];

    const auto ask = [&](cl_device_info what, u32& answer) {
        return opencl().clGetDeviceInfo(bundle.device, what, sizeof answer, &answer, nullptr) == CL_SUCCESS;
    };
    u32 units, images, vendor;
    if (!ask(CL_DEVICE_MAX_COMPUTE_UNITS, units) || !ask(CL_DEVICE_IMAGE_SUPPORT, images) || !images ||
        !ask(CL_DEVICE_VENDOR_ID, vendor))
        return -1;
    bundle.takesDescriptors = ask(heapExtension::paddingQuery, bundle.extMemPadding);

    bundle.queue = create<Queue>(code, opencl().clCreateCommandQueue, bundle.context.get(), bundle.device, 0);
    if (code) {
        GPU_ERROR(-1, "Failed to create commandQueue for device[0].");
        return refused;
    }

    return buildPrograms(bundle, fromBinary);
}

static Lasting<std::mutex> changing; // held while the system starts or ends

/// Gives everything back.
static void clear(ClSystem& system) { system = {}; }

ZEL_API s32 zelGpuCreateSystem(int fromBinary)
{
    const std::lock_guard lock(changing.value);
    ClBundle& bundle = *_gpuGetClBundle();
    if (bundle.initialised) return 0;
    if (const s32 failure = start(bundle, fromBinary)) {
        clear(bundle);
        return failure;
    }
    _gpuInitBufferObjectCache();
    bundle.initialised = true; // at last: other threads use it from now on
    return 0;
}

ZEL_API void zelGpuDestroySystem()
{
    const std::lock_guard lock(changing.value);
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised.exchange(false)) return;
    _gpuDeInitPtrList();
    _gpuReleaseBufferObjectCache(bundle.bufferCache.data());
    clear(bundle);
}
