#include "platform/dmabuf_heap.h"
#include <cerrno>
#include <fcntl.h>
#include <linux/dma-buf.h>
#include <linux/dma-heap.h>
#include <linux/memfd.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <unistd.h>

static int allocateOrdinary(u64 size)
{
    const int file = int(syscall(SYS_memfd_create, "dmabuf", MFD_CLOEXEC)); // Android declares the function from level 30 on
    if (file < 0 || ftruncate(file, off_t(size)) == 0) return file;
    close(file);
    return -1;
}

int allocateDmabuf(u64 size)
{
    const int heap = open("/dev/dma_heap/zwit,system", O_RDONLY | O_CLOEXEC);
    if (heap < 0) return allocateOrdinary(size);
    dma_heap_allocation_data request{size, 0, O_RDWR | O_CLOEXEC, 0};
    const int failure = ioctl(heap, DMA_HEAP_IOCTL_ALLOC, &request);
    close(heap);
    return failure ? -1 : int(request.fd);
}

int synchroniseDmabuf(int file, u64 flags)
{
    const dma_buf_sync request{flags};
    return ioctl(file, DMA_BUF_IOCTL_SYNC, &request) && errno != ENOTTY ? -1 : 0; // ordinary memory doesn't know it
}
