// Working memory of the GPU, made once and lent to the drivers.
#include "vision/gpgpu/gpu.h"
#include <algorithm>
#include <mutex>

using namespace zel::gpu;

static std::mutex mutex;

static BufferObject allocate(u64 size, u32 state, u32 cached)
{
    cl_int code;
    Memory memory =
        create<Memory>(code, clCreateBuffer, _gpuGetClBundle()->context.get(), CL_MEM_ALLOC_HOST_PTR, size, nullptr);
    return memory ? BufferObject{memory.release(), size, state, cached, nullptr} : BufferObject{};
}

ZEL_API int _gpuInitBufferObjectCache()
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised) return -1;
    for (const u64 kilobytes : {4196, 4196, 4196, 4196, 34560, 34560, 34560})
        if (const BufferObject object = allocate(kilobytes * 1024, available, true); object.mem)
            bundle.bufferCache.push_back(object);
    return 0;
}

ZEL_API BufferObject _gpuGetBufferObjectFromCache(u64 size)
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised) return {};
    const std::lock_guard lock(mutex);
    for (BufferObject& object : bundle.bufferCache)
        if (object.size >= size && object.state == available) return object.state = lent, object;
    return allocate(size, lent, false);
}

ZEL_API int _gpuReleaseSingleBufferObjectFromCache(BufferObject* object)
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised || !object->mem) return -1;
    if (object->cached) {
        const std::lock_guard lock(mutex);
        const auto own = std::ranges::find(bundle.bufferCache, object->mem, &BufferObject::mem);
        if (own == bundle.bufferCache.end()) return -1;
        own->state = available;
    } else {
        clReleaseMemObject(object->mem);
    }
    *object = {};
    return 0;
}
