// The GPU back end: one OpenCL context and queue, a built program for each kernel, memory that both processors use.
#pragma once
#define CL_TARGET_OPENCL_VERSION 120
#include "vision/core/log.h"
#include "vision/core/remote.h"
#include <CL/cl.h>
#include <algorithm>
#include <array>
#include <memory>
#include <string_view>
#include <vector>

namespace zel::gpu {

/// Results below -400 are those of OpenCL, 400 less.
enum : s32 { notShared = 396, refused = 397, noRecord = 398, noMemory = 399 };
constexpr s32 failed(cl_int code) { return code ? code - 400 : 0; }

template <auto release> struct Release {
    void operator()(auto* object) const { release(object); }
};
/// An OpenCL object that is released with its owner.
template <class Handle, auto release> using Owned = std::unique_ptr<std::remove_pointer_t<Handle>, Release<release>>;
using Context = Owned<cl_context, clReleaseContext>;
using Queue = Owned<cl_command_queue, clReleaseCommandQueue>;
using Program = Owned<cl_program, clReleaseProgram>;
using Kernel = Owned<cl_kernel, clReleaseKernel>;
using Memory = Owned<cl_mem, clReleaseMemObject>;
using Event = Owned<cl_event, clReleaseEvent>;

/// Calls a function that makes an object and reports through its last argument. The code decides: there are OpenCL
/// implementations that return a handle together with a failure.
template <class Object> Object create(cl_int& code, auto function, auto... arguments)
{
    const auto handle = function(arguments..., &code);
    return Object(code ? nullptr : handle);
}

// ---- Programs --------------------------------------------------------------------------------

/// A kernel's name, the options of its program (a bit each), and the text or the binary of the program.
struct Entry {
    const char* name;
    u32 options = 2;
    std::string_view data = {};
};
extern std::array<Entry, 110> entries;
/// Binaries for all entries. Those of the first set that the device accepts are used, else the text.
extern std::vector<std::array<std::string_view, 110>> binarySets;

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
};

/// Ends the GPU's use of all blocks. They stay what they are for the CPU.
void withdrawBlocks();

/// Working memory of the GPU.
struct BufferObject {
    cl_mem mem;
    u64 size;
    u32 state, cached;
    void* hostPtr;
};
enum : u32 { unused, available, lent }; // states

} // namespace zel::gpu

/// Changes only while nothing else uses the GPU.
struct ClBundle {
    bool initialised = false;
    cl_device_id device = nullptr;
    zel::gpu::Context context;
    zel::gpu::Queue queue;
    std::vector<zel::gpu::Program> programs; // one for each entry
    bool takesDescriptors = false;           // of the heap's memory. Other devices get its address
    u32 extMemPadding = 0;                   // that such a device wants behind each block
    std::vector<zel::gpu::BufferObject> bufferCache;
};

ZEL_API ClBundle* _gpuGetClBundle();
ZEL_API void _gpuInitKernelNameAndBuildOpt(); // the data of all entries becomes the text
ZEL_API s32 _gpuCreatProgram(ClBundle* bundle, const cl_device_id* devices, int fromBinary);
ZEL_API cl_kernel _gpuCreateKernel(u32 index, cl_int* code);

ZEL_API zel::gpu::GpuPtrEntry* _gpuGetCLBuf(const void* block); // null if the GPU cannot use it
ZEL_API int apr_pmem_cache_ops_start(zel::gpu::IonMap* block);  // the CPU begins to use it
ZEL_API int apr_pmem_cache_ops_end(zel::gpu::IonMap* block);

ZEL_API int _gpuInitBufferObjectCache();
ZEL_API zel::gpu::BufferObject _gpuGetBufferObjectFromCache(u64 size);
ZEL_API int _gpuReleaseSingleBufferObjectFromCache(zel::gpu::BufferObject* object);

// Lines in the device's log, with the place in the code that they speak of.
ZEL_API __attribute__((format(printf, 2, 5))) void tvkGpuError(cl_int code, const char* format, const char* file, int line, ...);
ZEL_API __attribute__((format(printf, 1, 4))) void tvkGpuMessage(const char* format, const char* file, int line, ...);
/// Replaces a character by blanks, and returns how often.
ZEL_API int spaceAllOfChar(char* text, char c);
