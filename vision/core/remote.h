// The implementations that run on other processors, and the variables through which they are offered.
#pragma once
#include "vision/core/rows.h"
#include "vision/rdsp/functions.h"

#define ZEL_REMOTE(row, pointer) ZEL_API zel::core::AnyFunction pointer;
#include "vision/core/remotes.def"
// These take part in no row's look-up.
ZEL_API zel::core::AnyFunction zelGeomProjectPoint3x1f32R_, zelRegiterBufR_, zelSharedMemAllocR_, zelSharedMemFreeR_;

/// Forgets all of them but those for polygons and for memory.
ZEL_API void uRNull();

#define ZEL_GPU(function, simd) ZEL_API decltype(simd) function;
#include "vision/core/gpu.def"

// What opens and closes the GPU. 0: success.
ZEL_API s32 zelGpuCreateSystem(int fromBinary);
ZEL_API void zelGpuDestroySystem();

// Memory that the GPU shares. The buffer is optional. zelGpuMemFree returns 0, or -1 for other memory.
struct _cl_mem;
ZEL_API void* zelGpuMemAllocPro(u32 bytes, int alignment, _cl_mem** buffer);
ZEL_API int zelGpuMemFree(void* memory);
ZEL_API void* _gpuMemRegister(void* memory, u32 bytes, s32 descriptor);
