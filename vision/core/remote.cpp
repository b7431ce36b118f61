#include "vision/core/remote.h"

#define ZEL_REMOTE(row, pointer) zel::core::AnyFunction pointer = nullptr;
#include "vision/core/remotes.def"
zel::core::AnyFunction zelGeomProjectPoint3x1f32R_, zelRegiterBufR_, zelSharedMemAllocR_, zelSharedMemFreeR_;

void uRNull()
{
    const auto kept = zelFillConvexPolyu8R_;
#define ZEL_REMOTE(row, pointer) pointer = nullptr;
#include "vision/core/remotes.def"
    zelFillConvexPolyu8R_ = kept;
    zelGeomProjectPoint3x1f32R_ = nullptr;
}

// Without a DSP there is nothing to measure and nobody to share a buffer with.
u64 probeDsxTimeC(dsxProfileCommand, u32) { return 0; }
s32 zelRegisterBufC(void*, s32, s32) { return 0; }
