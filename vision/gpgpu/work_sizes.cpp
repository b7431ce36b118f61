// Sizes of work groups.
#include "vision/gpgpu/gpu.h"

/// The largest of these groups that has at most `limit` items.
ZEL_API void _gpuSetLocalWorkSize(u64 limit, u32* first, u32* second)
{
    static constexpr u32 groups[][2] = {{8, 8}, {6, 8}, {8, 4}, {6, 4}, {4, 4}, {3, 4}, {4, 2}, {2, 2}};
    *first = *second = 1;
    for (const auto& [x, y] : groups)
        if (x * y <= limit) {
            *first = x;
            *second = y;
            return;
        }
}

ZEL_API void _gpuCreateGroupSize1D(u64 count, u64* size)
{
    if (count < 4) *size = 2;
    else if (count == 4) *size = 4;
    else if (count <= 8) *size = 8;
    else if (count <= 16) *size = 16;
    else if (count < 64) *size = 32;
    else *size = 64;
}

ZEL_API int _gpuCreateGroupSize2D(u64 limit, u64* x, u64* y)
{
    if (*y > limit) return *x ? -1 : 0;
    if (*y && *x > limit / *y) *x = limit / *y;
    return 0;
}
