// The GPU back end: one OpenCL context and queue, a built program for each kernel, memory that both processors use.
#pragma once
#include "platform/lasting.h"
#include "vision/core/log.h"
#include "vision/core/remote.h"
#include "vision/gpgpu/kernel_table.h"
#include "vision/gpgpu/opencl.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <string_view>
#include <vector>

namespace zel::gpu {

/// Why a driver leaves the work to the CPU, if OpenCL is not the reason.
enum : s32 { notShared = 396, refused = 397, noRecord = 398, noMemory = 399 };
/// A code of OpenCL as the result of a driver: failures lie below -400.
constexpr s32 failed(cl_int code) { return code ? code - 400 : 0; }

/// The device's extension of OpenCL for objects over memory of the system's heap.
namespace heapExtension {
inline constexpr cl_device_info paddingQuery = 0x40A0;     // the bytes that the device wants behind each block
inline constexpr cl_mem_flags descriptorFlag = 0x20000000; // the host pointer is the address of a Descriptor
inline constexpr u32 dmabufType = 0x40A8;
enum class CachePolicy : u32 { forBuffers = 0x40A5, forImages = 0x40A7 };
struct Descriptor {
    u32 type;
    CachePolicy cachePolicy;
    int file;
    void* address;
};
} // namespace heapExtension

template <auto release> struct Release {
    void operator()(auto* object) const { (opencl().*release)(object); }
};
/// An OpenCL object that is released with its owner.
template <class Handle, auto release> using Owned = std::unique_ptr<std::remove_pointer_t<Handle>, Release<release>>;
using Context = Owned<cl_context, &OpenCl::clReleaseContext>;
using Queue = Owned<cl_command_queue, &OpenCl::clReleaseCommandQueue>;
using Program = Owned<cl_program, &OpenCl::clReleaseProgram>;
using Kernel = Owned<cl_kernel, &OpenCl::clReleaseKernel>;
using Memory = Owned<cl_mem, &OpenCl::clReleaseMemObject>;
using Event = Owned<cl_event, &OpenCl::clReleaseEvent>;

/// Calls a function that makes an object and reports through its last argument. The code decides: there are OpenCL
/// implementations that return a handle together with a failure.
template <class Object> Object create(cl_int& code, auto function, auto... arguments)
{
    const auto handle = function(arguments..., &code);
    return Object(code ? nullptr : handle);
}

// ---- Programs --------------------------------------------------------------------------------

/// The table of kernels, with the data from which their programs are built.
extern std::array<Entry, kernelCount> entries;
/// Binaries for all entries. Those of the first set that the device accepts are used, else the text.
extern std::vector<std::array<std::string_view, kernelCount>> binarySets;

// ---- Memory ----------------------------------------------------------------------------------

/// Memory of the system's heap for devices.
struct IonMap {
    s32 handle;
    void* pVirtualAddr;
    u64 len;
    s32 m_fd;
    void* allocator;
};
/// A block that both processors use. The CPU has it but for the time of a kernel.
struct GpuPtrEntry {
    void* hostPtr;
    Memory clBuffer;
    u32 size;
    IonMap ion;
    bool isLent = false; // to the GPU; see Loan
};

/// Working memory of the GPU.
struct BufferObject {
    cl_mem mem;
    u64 size;
    u32 state, cached;
    void* hostPtr;
};
/// The states of buffers and images. One of the cache goes from available to lent and back; any other is lent from the start.
enum : u32 { unused, available, lent };

/// An image of the GPU.
struct ImageObject {
    cl_mem mem = nullptr;
    u64 size = 0, width = 0, height = 0;
    cl_image_format format = {CL_RGBA, CL_UNSIGNED_INT8};
    u32 state = unused, cached = false;
};

/// A file in memory of its own, with a zero behind it.
struct KernelFile {
    char* bytes;
    u64 length;
};

} // namespace zel::gpu

/// What belongs to a running GPU.
struct ClSystem {
    cl_device_id device = nullptr;
    zel::gpu::Context context;
    zel::gpu::Queue queue;
    std::vector<zel::gpu::Program> programs; // one for each entry
    bool takesDescriptors = false;           // of the heap's memory. Other devices get its address
    u32 extMemPadding = 0;                   // that such a device wants behind each block
    std::vector<zel::gpu::BufferObject> bufferCache;
};
/// Changes only while it isn't initialised. Any thread may ask for that.
struct ClBundle : ClSystem {
    std::atomic<bool> initialised = false;
};

ZEL_API ClBundle* _gpuGetClBundle();
ZEL_API int _isGpuInitialized();
// The caller frees the arrays.
ZEL_API cl_platform_id* _gpuGetPlatform(u32* count, cl_int* status);
ZEL_API cl_int _gpuGetContext(cl_context* contexts, const cl_platform_id* platforms, int count);
ZEL_API cl_device_id* _gpuGetDevices(cl_context context, u32* count);

ZEL_API void _gpuInitKernelNameAndBuildOpt(); // the data of all entries becomes the text
ZEL_API s32 _gpuCreatProgram(ClBundle* bundle, const cl_device_id* devices, int fromBinary);
ZEL_API void _gpuReleaseProgram(cl_program* programs, int count);
ZEL_API cl_kernel _gpuCreateKernel(u32 index, cl_int* code);
ZEL_API void _gpuDestroyKernel(cl_kernel kernel);
ZEL_API int _gpuGetBuildOptionLen(u32 mask); // with the zero at the end; 0 if there are no options
ZEL_API int _gpuGetBuildOptionStr(u32 mask, char* text, int size);
ZEL_API zel::gpu::KernelFile _gpuLoadKernelFile(int binary, const char* name); // the caller frees the bytes

ZEL_API int _gpuInitPtrList();
ZEL_API int _gpuDeInitPtrList();
/// Takes the buffer if it returns 0.
ZEL_API int _gpuAddPtrlist(void* block, cl_mem buffer, u32 size, const zel::gpu::IonMap* ion);
ZEL_API void* zelGpuMemAlloc(u32 size, int align);
/// A depth of 2 or more makes a 3-D image. Pitches of 0: the rows and slices are packed.
ZEL_API void* zelGpuImageAlloc(int width, int height, int depth, int rowPitch, int slicePitch, const cl_image_format* format);
ZEL_API zel::gpu::GpuPtrEntry* _gpuGetCLBuf(const void* block); // null if the GPU cannot use it
ZEL_API int apr_pmem_cache_ops_start(zel::gpu::IonMap* block);  // the CPU begins to use it
ZEL_API int apr_pmem_cache_ops_end(zel::gpu::IonMap* block);

ZEL_API int _gpuInitBufferObjectCache();
ZEL_API zel::gpu::BufferObject _gpuGetBufferObjectFromCache(u64 size);
ZEL_API int _gpuReleaseSingleBufferObjectFromCache(zel::gpu::BufferObject* object);
ZEL_API int _gpuReleaseBufferObjectCache(zel::gpu::BufferObject* table);

ZEL_API int _gpuInitImageObjectCache();
ZEL_API int _gpuReleaseSingleImageObjectFromCache(zel::gpu::ImageObject* object);
ZEL_API int _gpuReleaseImageObjectCache(zel::gpu::ImageObject* table);

// These two have C names like all others, but only C++ can call them: their results have constructors.
#ifdef __clang__
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wreturn-type-c-linkage"
#endif
ZEL_API zel::gpu::GpuPtrEntry _gpuSearchRemovePtrlist(void* block);
ZEL_API zel::gpu::ImageObject _gpuGetImageObjectFromCache(u64 width, u64 height, cl_image_format format);
#ifdef __clang__
#pragma clang diagnostic pop
#endif

// Copies between the CPU's memory and working memory. 0, -1 if the buffer is too small, or the code of OpenCL.
ZEL_API int _gpuInitializeMembufFromSrc(ClBundle* gpu, const zel::gpu::BufferObject* buffer, const void* src, int length);
ZEL_API int _gpuInitializeMembufFromDst(ClBundle* gpu, const zel::gpu::BufferObject* buffer, const void* dst, int width,
                                        int stride, int height); // only if there is something between the rows
ZEL_API int _gpuCopyResultBuff(ClBundle* gpu, const zel::gpu::BufferObject* buffer, void* dst, u64 length);
// The same for working memory that the CPU can address.
ZEL_API void* _gpuPrepareCacheBufferObj(const void* src, u32 width, u32 height, u32 stride, zel::gpu::BufferObject* buffer);
ZEL_API void _gpuFlushCacheBufferObj(void* dst, int width, u32 height, u32 stride, const void* hostPtr);

// Sizes of work groups.
ZEL_API void _gpuSetLocalWorkSize(u64 limit, u32* first, u32* second);
ZEL_API void _gpuCreateGroupSize1D(u64 count, u64* size);
ZEL_API int _gpuCreateGroupSize2D(u64 limit, u64* x, u64* y); // -1 if it can't fit

// Lines in the device's log, with the place in the code that they speak of.
ZEL_API __attribute__((format(printf, 2, 5))) void tvkGpuError(cl_int code, const char* format, const char* file, int line,
                                                               ...);
ZEL_API __attribute__((format(printf, 1, 4))) void tvkGpuMessage(const char* format, const char* file, int line, ...);
#define GPU_ERROR(code, text) tvkGpuError(code, text, __FILE__, __LINE__)
#define GPU_MESSAGE(format, ...) tvkGpuMessage(format, __FILE__, __LINE__ __VA_OPT__(, ) __VA_ARGS__)
/// Replaces a character by blanks, and returns how often.
ZEL_API int spaceAllOfChar(char* text, char c);
