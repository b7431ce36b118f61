// Memory that the CPU and the GPU share.
#include "platform/dmabuf_heap.h"
#include "vision/gpgpu/gpu.h"
#include <algorithm>
#include <cerrno>
#include <linux/dma-buf.h>
#include <mutex>
#include <sys/mman.h>
#include <unistd.h>
#include <utility>

using namespace zel::gpu;
using heapExtension::CachePolicy;

// ---- The system's heap -----------------------------------------------------------------------

ZEL_API int apr_pmem_cache_ops_start(IonMap* block)
{
    if (!block || !block->pVirtualAddr) {
        GPU_MESSAGE("apr_pmem_cache_ops_start failed because buffer is NULL\n");
        return -1;
    }
    const int result = synchroniseDmabuf(block->m_fd, DMA_BUF_SYNC_START | DMA_BUF_SYNC_RW);
    if (result) GPU_MESSAGE("apr_pmem_cache_ops_start : failed to start DMA_BUF_IOCTL_SYNC\n");
    return result;
}
ZEL_API int apr_pmem_cache_ops_end(IonMap* block)
{
    if (!block || !block->pVirtualAddr) {
        GPU_MESSAGE("apr_pmem_cache_ops_end failed because buffer is NULL\n");
        return -1;
    }
    const int result = synchroniseDmabuf(block->m_fd, DMA_BUF_SYNC_END | DMA_BUF_SYNC_RW);
    if (result) GPU_MESSAGE("apr_pmem_cache_ops_end : failed to end DMA_BUF_IOCTL_SYNC\n");
    return result;
}

static constexpr int pageSize = 4096;
static constexpr u64 inWholePages(u64 size) { return (size + pageSize - 1) / pageSize * pageSize; }

ZEL_API void mem_free_ion(IonMap* block)
{
    GPU_MESSAGE("Entered CV_DMA_BUF_HEAP : %s E", __func__);
    if (!block->pVirtualAddr) return;
    if (synchroniseDmabuf(block->m_fd, DMA_BUF_SYNC_END | DMA_BUF_SYNC_RW))
        GPU_MESSAGE("mem_free_ion : failed to end DMA_BUF_IOCTL_SYNC\n");
    munmap(block->pVirtualAddr, inWholePages(block->len));
    close(block->m_fd);
    *block = {};
    GPU_MESSAGE("Entered CV_DMA_BUF_HEAP : %s X", __func__);
}

ZEL_API void mem_alloc_ion(IonMap* block)
{
    GPU_MESSAGE("Entered CV_DMA_BUF_HEAP : %s E", __func__);
    const u64 size = inWholePages(block->len);
    const int file = allocateDmabuf(size);
    GPU_MESSAGE("%s : m_fd : %d ", __func__, file);
    if (file < 0) {
        GPU_MESSAGE("BufferAllocator::Alloc failed, return value = %d", file);
    } else {
        void* const address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        GPU_MESSAGE("%s : pmapion->pVirtualAddr : %X ", __func__, u32(reinterpret_cast<std::uintptr_t>(address)));
        if (address == MAP_FAILED) {
            GPU_MESSAGE("mmap failed");
            close(file);
        } else if (synchroniseDmabuf(file, DMA_BUF_SYNC_START | DMA_BUF_SYNC_RW)) {
            GPU_MESSAGE("ioctl to send dma_buf sync failed, errno = %d", errno);
            munmap(address, size);
            close(file);
            return;
        } else {
            *block = {file, address, block->len, file, nullptr};
        }
    }
    GPU_MESSAGE("Entered CV_DMA_BUF_HEAP :  %s X", __func__);
}

// ---- The list of blocks ----------------------------------------------------------------------

static Lasting<std::mutex> mutex; // for the list, whose free places have no address
static Lasting<std::array<GpuPtrEntry, 128>> lastingBlocks;
static auto& blocks = lastingBlocks.value;

static GpuPtrEntry* find(const void* address)
{
    const auto block = std::ranges::find(blocks, address, &GpuPtrEntry::hostPtr);
    return block == blocks.end() ? nullptr : &*block;
}

/// Images are no buffers for the drivers.
static bool isBuffer(const Memory& memory)
{
    cl_mem_object_type type;
    return memory && !opencl().clGetMemObjectInfo(memory.get(), CL_MEM_TYPE, sizeof type, &type, nullptr) &&
           type == CL_MEM_OBJECT_BUFFER;
}

ZEL_API GpuPtrEntry* _gpuGetCLBuf(const void* address)
{
    const std::lock_guard lock(mutex.value);
    GpuPtrEntry* const block = address ? find(address) : nullptr;
    return block && isBuffer(block->clBuffer) ? block : nullptr;
}

/// Ends the GPU's use of a block. (A buffer that is still mapped would outlive its owner.)
static void withdraw(GpuPtrEntry& block)
{
    if (!block.clBuffer) return;
    opencl().clEnqueueUnmapMemObject(_gpuGetClBundle()->queue.get(), block.clBuffer.get(), block.hostPtr, 0, nullptr, nullptr);
    opencl().clFinish(_gpuGetClBundle()->queue.get());
    block.clBuffer.reset();
}
/// The list is always ready. Blocks that are older than the GPU's system stay in it, so that they can be freed.
ZEL_API int _gpuInitPtrList() { return 0; }
/// Ends the GPU's use of all blocks. They stay what they are for the CPU.
ZEL_API int _gpuDeInitPtrList()
{
    const std::lock_guard lock(mutex.value);
    std::ranges::for_each(blocks, withdraw);
    return 0;
}

ZEL_API int _gpuAddPtrlist(void* address, cl_mem buffer, u32 size, const IonMap* ion)
{
    const std::lock_guard lock(mutex.value);
    GpuPtrEntry* const place = address ? find(nullptr) : nullptr;
    if (!place) return notShared;
    *place = {address, Memory(buffer), size, *ion};
    return 0;
}

ZEL_API GpuPtrEntry _gpuSearchRemovePtrlist(void* address)
{
    const std::lock_guard lock(mutex.value);
    GpuPtrEntry* const block = address ? find(address) : nullptr;
    return block ? std::exchange(*block, {}) : GpuPtrEntry{};
}

/// An OpenCL object over a block. `make` creates it from the flags and the host pointer.
static Memory share(const IonMap& block, CachePolicy cachePolicy, auto make)
{
    if (_gpuGetClBundle()->takesDescriptors) {
        heapExtension::Descriptor descriptor{heapExtension::dmabufType, cachePolicy, block.m_fd, block.pVirtualAddr};
        Memory memory = make(CL_MEM_USE_HOST_PTR | heapExtension::descriptorFlag, &descriptor);
        if (memory) return memory; // otherwise the block may be ordinary memory, because the system lacks the heap
    }
    return make(CL_MEM_USE_HOST_PTR, block.pVirtualAddr);
}

/// A new block in the list. `make` creates the OpenCL object over it, `map` gives that to the CPU.
static void* newBlock(IonMap ion, u32 size, CachePolicy cachePolicy, auto make, auto map)
{
    GpuPtrEntry block{nullptr, share(ion, cachePolicy, make), size, ion};
    if (block.clBuffer) block.hostPtr = map(block.clBuffer.get());
    if (block.hostPtr && _gpuAddPtrlist(block.hostPtr, block.clBuffer.get(), size, &ion) == 0) {
        block.clBuffer.release(); // the list's
        return block.hostPtr;
    }
    if (block.hostPtr) withdraw(block);
    block.clBuffer.reset();
    mem_free_ion(&ion);
    return nullptr;
}

/// Memory of the heap, with the padding that the device wants.
static IonMap fromHeap(u64 size)
{
    IonMap ion{0, nullptr, size + _gpuGetClBundle()->extMemPadding, 0, nullptr};
    mem_alloc_ion(&ion);
    return ion;
}

ZEL_API void* zelGpuMemAllocPro(u32 size, int align, cl_mem* buffer)
{
    const ClBundle& gpu = *_gpuGetClBundle();
    if (s32(size) < 1 || align > pageSize || !gpu.initialised) return nullptr;
    const IonMap ion = fromHeap(size);
    if (!ion.pVirtualAddr) return nullptr;
    cl_int code;
    cl_mem made = nullptr;
    const auto make = [&](cl_mem_flags flags, void* host) {
        return create<Memory>(code, opencl().clCreateBuffer, gpu.context.get(), flags, size, host);
    };
    const auto map = [&](cl_mem memory) {
        made = memory;
        void* const address = opencl().clEnqueueMapBuffer(gpu.queue.get(), memory, CL_TRUE, CL_MAP_READ | CL_MAP_WRITE, 0, size,
                                                          0, nullptr, nullptr, &code);
        return code ? nullptr : address;
    };
    void* const address = newBlock(ion, size, CachePolicy::forBuffers, make, map);
    if (address && buffer) *buffer = made;
    return address;
}
ZEL_API void* zelGpuMemAlloc(u32 size, int align) { return zelGpuMemAllocPro(size, align, nullptr); }

static bool isOneOf(cl_uint value, auto... values) { return ((value == cl_uint(values)) || ...); }

static u64 channelCount(cl_channel_order order)
{
    if (isOneOf(order, CL_R, CL_A, CL_INTENSITY, CL_LUMINANCE, CL_Rx)) return 1;
    if (isOneOf(order, CL_RG, CL_RA, CL_RGx)) return 2;
    if (isOneOf(order, CL_RGB, CL_RGBx)) return 3;
    if (isOneOf(order, CL_RGBA, CL_BGRA, CL_ARGB)) return 4;
    return 0;
}

/// Packed pixels count as if each channel had their size.
static u64 bytesPerChannel(cl_channel_type type)
{
    if (isOneOf(type, CL_UNORM_INT_101010, CL_SIGNED_INT32, CL_UNSIGNED_INT32, CL_FLOAT)) return 4;
    if (isOneOf(type, CL_SNORM_INT16, CL_UNORM_INT16, CL_SIGNED_INT16, CL_UNSIGNED_INT16, CL_HALF_FLOAT)) return 2;
    if (isOneOf(type, CL_UNORM_SHORT_565, CL_UNORM_SHORT_555)) return 2;
    return 1;
}

static u64 bytesPerPixel(const cl_image_format& format)
{
    return channelCount(format.image_channel_order) * bytesPerChannel(format.image_channel_data_type);
}

ZEL_API void* zelGpuImageAlloc(int width, int height, int depth, int rowPitch, int slicePitch, const cl_image_format* format)
{
    const ClBundle& gpu = *_gpuGetClBundle();
    if (!gpu.initialised || width < 1 || height < 1 || rowPitch < 0 || slicePitch < 0) return nullptr;
    const bool solid = depth >= 2;
    const std::size_t region[] = {std::size_t(width), std::size_t(height), solid ? std::size_t(depth) : 1}, origin[3] = {};
    // Each factor is below 2^31, so no product wraps.
    const u64 row = std::max(region[0] * bytesPerPixel(*format), u64(rowPitch));
    const u64 slice = row > INT32_MAX ? row : std::max(row * region[1], solid ? u64(slicePitch) : 0);
    const u64 size = slice > INT32_MAX ? slice : slice * region[2];
    if (size + gpu.extMemPadding > INT32_MAX) return nullptr;
    const IonMap ion = fromHeap(size);
    if (!ion.pVirtualAddr) {
        GPU_ERROR(-1, "Error : Main ion allocation failed \n");
        return nullptr;
    }

    cl_image_desc shape{};
    shape.image_type = solid ? CL_MEM_OBJECT_IMAGE3D : CL_MEM_OBJECT_IMAGE2D;
    shape.image_width = region[0];
    shape.image_height = region[1];
    shape.image_depth = region[2];
    shape.image_row_pitch = std::size_t(rowPitch);
    shape.image_slice_pitch = solid ? std::size_t(slicePitch) : 0;
    cl_int code;
    const auto make = [&](cl_mem_flags flags, void* host) {
        Memory image = create<Memory>(code, opencl().clCreateImage, gpu.context.get(), flags, format, &shape, host);
        if (code && !solid) GPU_MESSAGE("errcode in create image %d \n", code);
        return image;
    };
    const auto map = [&](cl_mem image) {
        std::size_t rowBytes, sliceBytes;
        void* const address = opencl().clEnqueueMapImage(gpu.queue.get(), image, CL_TRUE, CL_MAP_READ | CL_MAP_WRITE, origin,
                                                         region, &rowBytes, &sliceBytes, 0, nullptr, nullptr, &code);
        if (code) GPU_MESSAGE("errcode in map image %d \n", code);
        return code ? nullptr : address;
    };
    return newBlock(ion, u32(ion.len), CachePolicy::forImages, make, map);
}

ZEL_API int zelGpuMemFree(void* address)
{
    GpuPtrEntry block = _gpuSearchRemovePtrlist(address);
    if (!block.hostPtr) return -1;
    withdraw(block);
    mem_free_ion(&block.ion);
    return 0;
}

/// Only the system's heap has memory that both processors can use, so a program's own is refused.
void* _gpuMemRegister(void*, u32, s32) { return nullptr; }
