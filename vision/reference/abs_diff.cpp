// The absolute difference of two images.
#include "vision/core/pixels.h"
#include <cmath>

using namespace zel;

#define ABS_DIFF(portable, simd, T)                                                                                          \
    extern "C" void portable(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)      \
    {                                                                                                                        \
        eachPixel(width, height, Plane<T>{dst, dstStride}, [](T a, T b) { return T(std::abs(a - b)); },                      \
                  Plane<const T>{src1, srcStride}, Plane<const T>{src2, srcStride});                                         \
    }                                                                                                                        \
    ZEL_SAME(portable, simd)

ABS_DIFF(zelAbsDiffu8C, zelAbsDiffu8V, u8)
ABS_DIFF(zelAbsDiffs32C, zelAbsDiffs32V, s32)
ABS_DIFF(zelAbsDifff32C, zelAbsDifff32V, f32)
