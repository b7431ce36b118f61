// Raw moments of tiles.
#include "vision/reference/moments.h"

using namespace zel;

#define MOMENTS(T, Sum, OTHER_VERSION)                                                                                         \
    extern "C" void zelMomentsInTile##T##C(const T* src, u32 width, u32 height, u32 stride, f32* moments)                      \
    {                                                                                                                          \
        momentsOf<Sum>(Plane<const T>{src, stride}, width, height, moments, sumsOfRow<Sum, T>);                                \
    }                                                                                                                          \
    OTHER_VERSION(zelMomentsInTile##T##C, zelMomentsInTile##T##V)

MOMENTS(u8, s32, ZEL_SAME)
MOMENTS(s32, s64, ZEL_SAME)
MOMENTS(f32, f32, ZEL_NEON)
