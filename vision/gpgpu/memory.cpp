// Memory that the CPU and the GPU share.
#include "vision/gpgpu/gpu.h"
#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <linux/dma-buf.h>
#include <linux/dma-heap.h>
#include <mutex>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <unistd.h>

using namespace zel::gpu;

// ---- The system's heap -----------------------------------------------------------------------

/// Memory for devices, as a file. Ordinary memory where the system has no heap of this kind.
static int allocate(u64 size)
{
    const int heap = open("/dev/dma_heap/zwit,system", O_RDONLY | O_CLOEXEC);
    if (heap < 0) {
        const int file = memfd_create("gpu", MFD_CLOEXEC);
        if (file < 0 || ftruncate(file, off_t(size)) == 0) return file;
        close(file);
        return -1;
    }
    dma_heap_allocation_data request{size, 0, O_RDWR | O_CLOEXEC, 0};
    const int failure = ioctl(heap, DMA_HEAP_IOCTL_ALLOC, &request);
    close(heap);
    return failure ? -1 : int(request.fd);
}

static int synchronise(const IonMap* block, u64 flags)
{
    const dma_buf_sync request{flags};
    return ioctl(block->m_fd, DMA_BUF_IOCTL_SYNC, &request) && errno != ENOTTY ? -1 : 0;
}
ZEL_API int apr_pmem_cache_ops_start(IonMap* block) { return synchronise(block, DMA_BUF_SYNC_START | DMA_BUF_SYNC_RW); }
ZEL_API int apr_pmem_cache_ops_end(IonMap* block) { return synchronise(block, DMA_BUF_SYNC_END | DMA_BUF_SYNC_RW); }

static constexpr u64 pages(u64 size) { return (size + 4095) / 4096 * 4096; }

ZEL_API void mem_free_ion(IonMap* block)
{
    apr_pmem_cache_ops_end(block);
    munmap(block->pVirtualAddr, pages(block->len));
    close(block->m_fd);
    *block = {};
}

ZEL_API void mem_alloc_ion(IonMap* block)
{
    const int file = allocate(pages(block->len));
    if (file < 0) return;
    void* const address = mmap(nullptr, pages(block->len), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    if (address == MAP_FAILED) {
        close(file);
        return;
    }
    *block = {file, address, block->len, file, nullptr};
    if (apr_pmem_cache_ops_start(block)) mem_free_ion(block);
}

// ---- The list of blocks ----------------------------------------------------------------------

static std::mutex mutex;
static std::array<GpuPtrEntry, 128>& blocks = *new std::array<GpuPtrEntry, 128>(); // as lasting as the bundle

static GpuPtrEntry* find(const void* address)
{
    const auto block = std::ranges::find(blocks, address, &GpuPtrEntry::hostPtr);
    return block == blocks.end() ? nullptr : &*block;
}

ZEL_API GpuPtrEntry* _gpuGetCLBuf(const void* address)
{
    const std::lock_guard lock(mutex);
    GpuPtrEntry* const block = address ? find(address) : nullptr;
    return block && block->clBuffer ? block : nullptr;
}

/// Ends the GPU's use of a block. (A buffer that is still mapped would outlive its owner.)
static void withdraw(GpuPtrEntry& block)
{
    if (!block.clBuffer) return;
    clEnqueueUnmapMemObject(_gpuGetClBundle()->queue.get(), block.clBuffer.get(), block.hostPtr, 0, nullptr, nullptr);
    clFinish(_gpuGetClBundle()->queue.get());
    block.clBuffer.reset();
}
void zel::gpu::withdrawBlocks()
{
    const std::lock_guard lock(mutex);
    std::ranges::for_each(blocks, withdraw);
}

/// What an OpenCL object over a block needs: `make` gets the flags and the host pointer.
static Memory share(const IonMap& block, u32 cachePolicy, auto make)
{
    struct {
        u32 type, cachePolicy;
        int file;
        void* address;
    } descriptor{0x40A8, cachePolicy, block.m_fd, block.pVirtualAddr};
    return _gpuGetClBundle()->takesDescriptors ? make(CL_MEM_USE_HOST_PTR | 0x20000000, &descriptor)
                                               : make(CL_MEM_USE_HOST_PTR, block.pVirtualAddr);
}

ZEL_API void* zelGpuMemAllocPro(u32 size, int align, cl_mem* buffer)
{
    const ClBundle& bundle = *_gpuGetClBundle();
    if (s32(size) < 1 || align > 4096 || !bundle.initialised) return nullptr;
    GpuPtrEntry block{nullptr, nullptr, size, {0, nullptr, u64(size) + bundle.extMemPadding, 0, nullptr}};
    mem_alloc_ion(&block.ion);
    if (!block.ion.pVirtualAddr) return nullptr;

    cl_int code;
    block.clBuffer = share(block.ion, 0x40A5, [&](cl_mem_flags flags, void* host) {
        return create<Memory>(code, clCreateBuffer, bundle.context.get(), flags, size, host);
    });
    if (!code)
        block.hostPtr = clEnqueueMapBuffer(bundle.queue.get(), block.clBuffer.get(), CL_TRUE, CL_MAP_READ | CL_MAP_WRITE, 0,
                                           size, 0, nullptr, nullptr, &code);
    const std::lock_guard lock(mutex);
    GpuPtrEntry* const place = code ? nullptr : find(nullptr);
    if (!place) {
        withdraw(block);
        mem_free_ion(&block.ion);
        return nullptr;
    }
    if (buffer) *buffer = block.clBuffer.get();
    *place = std::move(block);
    return place->hostPtr;
}

ZEL_API int zelGpuMemFree(void* address)
{
    GpuPtrEntry block{};
    {
        const std::lock_guard lock(mutex);
        if (GpuPtrEntry* const found = address ? find(address) : nullptr) std::swap(*found, block);
    }
    if (!block.hostPtr) return -1;
    withdraw(block);
    mem_free_ion(&block.ion);
    return 0;
}

/// Only the system's heap has memory that both processors can use, so a program's own is refused.
int _gpuMemRegister(void*, u32, s32) { return -1; }
