// The smallest and the largest element of an image, and where they are. Columns up to the last multiple of 16 bytes come first:
// the others win only when they are strictly better.
#include "vision/core/pixels.h"

template <class T, class Find>
static zelStatus inTwoParts(Find find, const T* src, u32 width, u32 height, u32 stride, T* min, T* max, u32* minX, u32* minY,
                            u32* maxX, u32* maxY)
{
    const u32 right = width % (16 / sizeof(T)), left = width - right;
    if (!left || !right || stride < sizeof(T) * width)
        return find(src, width, height, stride, min, max, minX, minY, maxX, maxY);
    const zelStatus status = find(src, left, height, stride, min, max, minX, minY, maxX, maxY);
    if (status != ZELVI_SUCCESS) return status;

    T low, high;
    u32 lowX, lowY, highX, highY;
    find(src + left, right, height, stride, &low, &high, &lowX, &lowY, &highX, &highY);
    if (low < *min) *min = low, *minX = left + lowX, *minY = lowY;
    if (high > *max) *max = high, *maxX = left + highX, *maxY = highY;
    return ZELVI_SUCCESS;
}

#define MIN_MAX(T)                                                                                                         \
    extern "C" zelStatus zelMinMaxLoc##T##V(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, T* minVal,           \
                                            T* maxVal, u32* minLocX, u32* minLocY, u32* maxLocX, u32* maxLocY)             \
    {                                                                                                                      \
        return inTwoParts(zelMinMaxLoc##T##C, src, srcWidth, srcHeight, srcStride, minVal, maxVal, minLocX, minLocY,       \
                          maxLocX, maxLocY);                                                                               \
    }
MIN_MAX(u8)
MIN_MAX(u16)
MIN_MAX(s16)
MIN_MAX(u32)
MIN_MAX(s32)
MIN_MAX(f32)
