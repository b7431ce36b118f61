// The system's heap of memory for devices. A block is a file that the CPU maps.
#pragma once
#include "platform/types.h"

/// The file, or -1. Where the system has no such heap, it is ordinary memory.
int allocateDmabuf(u64 size);

/// Begins or ends the CPU's use, by the flags of DMA_BUF_IOCTL_SYNC. 0 or -1.
int synchroniseDmabuf(int file, u64 flags);
