// Working memory of the GPU, made once and lent to the drivers.
#include "vision/gpgpu/gpu.h"
#include <algorithm>
#include <cstring>
#include <mutex>

using namespace zel::gpu;

static Lasting<std::mutex> mutex;

static BufferObject allocate(u64 size, u32 state, u32 cached)
{
    cl_int code;
    Memory memory =
        create<Memory>(code, opencl().clCreateBuffer, _gpuGetClBundle()->context.get(), CL_MEM_ALLOC_HOST_PTR, size, nullptr);
    return memory ? BufferObject{memory.release(), size, state, cached, nullptr} : BufferObject{};
}

ZEL_API int _gpuInitBufferObjectCache()
try {
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.context) return -1;
    // In KiB: room for planes of 1920 x 1080 pixels with 2 bytes each, and of 4096 x 2160 with 4. Harris corners, the only
    // user, take these seven and one of their own.
    constexpr u64 sizes[] = {4196, 4196, 4196, 4196, 34560, 34560, 34560};
    bundle.bufferCache.reserve(bundle.bufferCache.size() + std::size(sizes));
    for (const u64 kilobytes : sizes)
        if (const BufferObject object = allocate(kilobytes * 1024, available, true); object.mem)
            bundle.bufferCache.push_back(object);
    return 0;
} catch (const std::bad_alloc&) { // without a cache, each request gets a buffer of its own
    return -1;
}

ZEL_API BufferObject _gpuGetBufferObjectFromCache(u64 size)
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised) return {};
    const std::lock_guard lock(mutex.value);
    for (BufferObject& object : bundle.bufferCache) {
        if (object.size < size || object.state != available) continue;
        object.state = lent;
        return object;
    }
    return allocate(size, lent, false);
}

ZEL_API int _gpuReleaseSingleBufferObjectFromCache(BufferObject* object)
{
    ClBundle& bundle = *_gpuGetClBundle();
    if (!bundle.initialised || !object->mem) return -1;
    if (object->cached) {
        const std::lock_guard lock(mutex.value);
        const auto own = std::ranges::find(bundle.bufferCache, object->mem, &BufferObject::mem);
        if (own == bundle.bufferCache.end()) return -1;
        own->state = available;
    } else if (object->state == lent) {
        opencl().clReleaseMemObject(object->mem);
    }
    *object = {};
    return 0;
}

/// Ends the cache. `table` is the cache's own, or null.
ZEL_API int _gpuReleaseBufferObjectCache(BufferObject* table)
{
    std::vector<BufferObject>& cache = _gpuGetClBundle()->bufferCache;
    const std::lock_guard lock(mutex.value);
    if (!table || table != cache.data()) return 0;
    for (const BufferObject& object : cache) opencl().clReleaseMemObject(object.mem);
    cache.clear();
    return 0;
}

// ---- Images: made for each call, none is kept -------------------------------------------------

ZEL_API int _gpuInitImageObjectCache() { return _isGpuInitialized() ? 0 : -1; }
ZEL_API int _gpuReleaseImageObjectCache(ImageObject*) { return 0; }

ZEL_API ImageObject _gpuGetImageObjectFromCache(u64 width, u64 height, cl_image_format format)
{
    const ClBundle& gpu = *_gpuGetClBundle();
    if (!gpu.initialised) return {};
    cl_image_desc shape{};
    shape.image_type = CL_MEM_OBJECT_IMAGE2D;
    shape.image_width = width;
    shape.image_height = height;
    cl_int code;
    Memory image =
        create<Memory>(code, opencl().clCreateImage, gpu.context.get(), CL_MEM_ALLOC_HOST_PTR, &format, &shape, nullptr);
    return image ? ImageObject{image.release(), width * height * 4, width, height, format, lent, false} : ImageObject{};
}

ZEL_API int _gpuReleaseSingleImageObjectFromCache(ImageObject* object)
{
    if (!_isGpuInitialized() || !object->mem || object->cached) return -1;
    if (object->state == lent) opencl().clReleaseMemObject(object->mem);
    *object = {};
    return 0;
}

// ---- Copies ----------------------------------------------------------------------------------

/// `copy` gets the address of the buffer's content.
static int copyMapped(ClBundle* gpu, const BufferObject* buffer, cl_map_flags flags, u64 length, auto copy)
{
    if (buffer->size < length) return -1;
    cl_int code;
    void* const content =
        opencl().clEnqueueMapBuffer(gpu->queue.get(), buffer->mem, CL_TRUE, flags, 0, buffer->size, 0, nullptr, nullptr, &code);
    if (code) return code;
    copy(content);
    return opencl().clEnqueueUnmapMemObject(gpu->queue.get(), buffer->mem, content, 0, nullptr, nullptr);
}

/// From the first pixel to the last.
static u64 lengthOf(u64 width, u64 height, u64 stride) { return height ? stride * (height - 1) + width : 0; }

ZEL_API int _gpuInitializeMembufFromSrc(ClBundle* gpu, const BufferObject* buffer, const void* src, int length)
{
    if (length < 0) return -1;
    return copyMapped(gpu, buffer, CL_MAP_WRITE, u64(length), [&](void* content) { std::memcpy(content, src, u64(length)); });
}

ZEL_API int _gpuInitializeMembufFromDst(ClBundle* gpu, const BufferObject* buffer, const void* dst, int width, int stride,
                                        int height)
{
    if (width == stride) return 0;
    if (width < 0 || stride < width || height < 1) return -1;
    const u64 length = lengthOf(u64(width), u64(height), u64(stride));
    return copyMapped(gpu, buffer, CL_MAP_WRITE, length, [&](void* content) { std::memcpy(content, dst, length); });
}

ZEL_API int _gpuCopyResultBuff(ClBundle* gpu, const BufferObject* buffer, void* dst, u64 length)
{
    return copyMapped(gpu, buffer, CL_MAP_READ, length, [&](const void* content) { std::memcpy(dst, content, length); });
}

ZEL_API void* _gpuPrepareCacheBufferObj(const void* src, u32 width, u32 height, u32 stride, BufferObject* buffer)
{
    *buffer = _gpuGetBufferObjectFromCache(u64(stride) * height);
    const u64 length = lengthOf(width, height, stride);
    if (buffer->hostPtr && length <= buffer->size) return std::memcpy(buffer->hostPtr, src, length);
    _gpuReleaseSingleBufferObjectFromCache(buffer);
    return nullptr;
}

ZEL_API void _gpuFlushCacheBufferObj(void* dst, int width, u32 height, u32 stride, const void* hostPtr)
{
    if (hostPtr && width > 0) std::memcpy(dst, hostPtr, lengthOf(u64(width), height, stride));
}
