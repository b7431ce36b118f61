/* What serves all vision functions: operating modes, version, memory, and the processors beside the CPU. */
#ifndef ZEL_CORE_H
#define ZEL_CORE_H

#include "zel/zel_types.h"
#include <stdbool.h>

/* ---- Operating modes ---------------------------------------------------------------------- */

/* Chooses an implementation for every vision function at once. Until the first call, or the first context for graphs, they all
   run portable code, which is slower. Without the companion library the four modes that have a name do the same, on the CPU's
   vector unit. Calls of vision functions may go on in other threads meanwhile. Returns 0, or -1 for a mode that the library
   does not know.

   Some modes have no name: 0x80000002 is portable code only, 0x80000008 sends even small and badly aligned images to the DSP,
   and 0x80000020 uses the GPU for all that it can do. */
ZEL_API int32_t zelSetOperationMode(zelOperationMode mode);

/* Not 0: each call of a vision function writes its name and the version that it runs to the platform's log, with the tag
   zelvi_runtime_log, such as zelFilterGaussian3x3u8_v2_SIMDU. Each choice of a mode sets it by the system property
   vendor.runtime.zelvi.log. */
ZEL_API uint8_t libLogPrint;

/* Writes the version, such as "1.7.1", with its terminating zero. A buffer that is too small is filled with zeros. */
ZEL_API void zelGetVersion(char* version, uint32_t size);

/* Releases what the companion library holds on the DSP and the GPU. */
ZEL_API void zelCleanUp(void);

/* ---- Memory ------------------------------------------------------------------------------- */

/* Memory for images, shared with the GPU or the DSP where that is possible. The alignment is a power of two. Null when there is
   none. Free it with zelMemFree. */
ZEL_API void* zelMemAlloc(uint32_t bytes, uint32_t alignment);
ZEL_API void zelMemFree(void* memory);

/* The same, but always ordinary memory. Free it with zelMemAlignFree. */
ZEL_API void* zelMemAlign(size_t bytes, size_t alignment);
ZEL_API void zelMemAlignFree(void* memory);

/* Starts a pool for the working memory of vision functions, which otherwise comes from the heap for each call. Every start
   needs an end of its own. The last one waits for the functions that still use the pool. The first context starts the pool,
   too, which then keeps what the largest frames needed, also after the last context. While nothing runs, as when an application
   goes into the background, zelMemDeInit(); zelMemInit(); gives it back, but only after the first context, and only if the
   program hasn't started the pool itself. */
ZEL_API void zelMemInit(void);
ZEL_API void zelMemDeInit(void);
/* Starts the pool with a first block of that size, at most 3840 * 2160 * 4 bytes. */
ZEL_API void zelMemInitPreAlloc(uint32_t bytes);

/* ---- Shared memory ------------------------------------------------------------------------ */

/* The allocator behind zelMemAlloc and zelMemFree. An application may install its own; it needs both functions. The first
   returns null when it has nothing to give, the second a value other than 0 for memory that is not its own: both cases are then
   served by the heap. Memory in use returns to the allocator that it came from, also when that is no longer installed. */
ZEL_API void* (*zelSharedMemAlloc_)(uint32_t bytes, uint32_t alignment);
ZEL_API int (*zelSharedMemFree_)(void* memory);
/* Where the library looks for them. */
ZEL_API void* (**ppzelSharedMemAlloc)(uint32_t bytes, uint32_t alignment);
ZEL_API int (**ppzelSharedMemFree)(void* memory);

/* Installs the GPU's allocator if hardware has ZELVIHW_GPU. After zelInitGPU pass that value itself: zelAvailableHardware only
   returns it where the companion library is. */
ZEL_API void zelInitSharedMem(uint32_t hardware);
/* Removes any allocator. */
ZEL_API void zelDeInitSharedMem(void);

/* The GPU's allocator itself. */
ZEL_API void* zelSharedMemAllocG(uint32_t bytes, uint32_t alignment);
ZEL_API int zelSharedMemFreeG(void* memory);
/* Memory of the caller for the GPU. The GPU uses none but that of its allocator: this always returns null. */
ZEL_API void* zelGpuMemRegister(void* memory, uint32_t bytes, int32_t descriptor);

/* ---- Hardware ----------------------------------------------------------------------------- */

enum {
    ZELVIHW_CPUINFO = 0x2, /* the processor has been examined */
    ZELVIHW_NEON = 0x4,
    ZELVIHW_DSP = 0x8,
    ZELVIHW_GPU = 0x20,
    ZELVIHW_VFP = 0x80,
    ZELVIHW_ARCH7 = 0x100,      /* version 7 or later */
    ZELVIHW_VENDOR_CPU = 0x800, /* a system whose DSP and GPU the library can use */
    ZELVIHW_REMOTE_LIB = 0x1000 /* the companion library is there, in a fitting version */
};

/* What a mode can use, as a sum of the values above. The DSP and the GPU are only in it with the companion library. */
ZEL_API uint16_t zelAvailableHardware(zelOperationMode mode);
/* Starts the DSP and, except for low power, the GPU. Returns ZELVIHW_DSP and ZELVIHW_GPU for those that work. */
ZEL_API uint16_t zelAvailableHWComponent(zelOperationMode mode);
/* The number of processors in use, at least 1. */
ZEL_API uint32_t zelAvailableProcessors(void);

/* The GPU works without the companion library, too, for the functions in zel_gpu.h. */

/* 1 when there is a GPU that the library knows, else 0. */
ZEL_API int32_t zelHasGPU(void);
/* Starts the GPU. Returns 1, or 0 when that fails. Where there is none, it takes OpenCL on the CPU, if there is that. It
   compiles the GPU's programs, which may take seconds in each process, so don't call it on the thread of the user interface. */
ZEL_API int32_t zelInitGPU(void);
ZEL_API void zelCleanupGPU(void);

/* Microseconds since 1970. */
ZEL_API uint64_t zelGetTime(void);

/* ---- The companion library ---------------------------------------------------------------- */

/* libzelviopt.so is optional and brings implementations for the DSP and the GPU. Without it these functions do nothing and
   return 0. */

/* Whether its major version is the same as that of this library. */
ZEL_API bool zelCheckRemoteLibSupport(void);
/* Its handle. */
ZEL_API void* zelCheckRemoteLibPresent(void);
/* What it offers for a mode: ZELVIHW_DSP, ZELVIHW_GPU. Its allocator for shared memory is installed. */
ZEL_API uint32_t zelRemoteLibAvailableHWComponent(zelOperationMode mode);
/* Releases what it holds. */
ZEL_API void zelRemoteLibCleanUp(void);
/* Closes it. Returns what dlclose does. */
ZEL_API int zelRemoteLibClean(void);

/* ---- The DSP ------------------------------------------------------------------------------ */

/* How much power the DSP may take. */
ZEL_ENUM(ZELVIHW_Dsx_MODE){ZELVIHW_DSX_LOW_POWER, ZELVIHW_DSX_OFFLOAD, ZELVIHW_DSX_PERFORMANCE};

/* Chooses the DSP for all calls from now on. At first it is ZELVI_RDSP_CDSP. */
ZEL_API void setDefaultDSPValue(ZELVI_RDSP_DOMAINS domain);

/* Opens a session on the DSP, unless there is one in this mode already. Another one is closed first. Returns 0, or -1 when it
   fails; then it is tried again only after TVKADsx_deinit. The version is that of the library, as zelGetVersion writes it;
   without one it fails. */
ZEL_API int TVKADsx_init(uint32_t mode, const char* version);
ZEL_API void TVKADsx_deinit(void);
/* The same as TVKADsx_init, but always opens a session. */
ZEL_API int zelDsxInitialize(ZELVIHW_Dsx_MODE mode, const char* version);
/* 1 or 0. */
ZEL_API int TVKADsx_is_ready(void);
/* -1 without a session. */
ZEL_API int TVKADsx_get_current_mode(void);

/* Change the DSP's power mode and read its clock through the companion library. */
ZEL_API void zelSelectRDSP6Mode(ZELVIHW_Dsx_MODE mode);
ZEL_API uint64_t zelDsxGetClk(void);

#endif
