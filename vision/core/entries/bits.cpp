// Numbers of set bits, and of bits that differ.
#include "vision/core/dispatch.h"

using namespace zel::core;

ZEL_API u32 zelBitCountu8(const u8* src, u32 length)
{
    return CALL_ROW(37, DSP_IF(length > qcif), GPU_IF(aligned<4>(src)))(src, length);
}

ZEL_API u32 zelBitCountu32(const u32* src, u32 count)
{
    return CALL_ROW(36, DSP_IF(count > qcif / 4), GPU_IF(aligned<4>(src)))(src, count);
}

ZEL_API u32 zelHammingDistanceu8(const u8* a, const u8* b, u32 length)
{
    return CALL_ROW(256, DSP_IF(length > qcif), GPU_IF(aligned<4>(a, b)))(a, b, length);
}

// ---- Vectors of 32 and 64 bytes, for the GPU at multiples of k -------------------------------

#define COUNT(number, name, k) \
    ZEL_API u32 name(const u8* src) { return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<k>(src)))(src); }
COUNT(32, zelBitCount32x1u8, 4)
COUNT(34, zelBitCount64x1u8, 8)

#define COUNT_FOUR(number, name, k)                                                                                        \
    ZEL_API void name(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)                                     \
    {                                                                                                                      \
        return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<k>(a, b, c, d) && aligned<16>(counts)))(a, b, c, d, counts); \
    }
COUNT_FOUR(33, zelBitCount32x4u8, 4)
COUNT_FOUR(35, zelBitCount64x4u8, 8)

#define DISTANCE(number, name, k) \
    ZEL_API u32 name(const u8* a, const u8* b) { return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<k>(a, b)))(a, b); }
DISTANCE(249, zelHammingDistance32x1u8, 4)
DISTANCE(250, zelHammingDistance32x1u8a4, 4)
DISTANCE(252, zelHammingDistance64x1u8, 8)
DISTANCE(253, zelHammingDistance64x1u8a4, 8)

#define DISTANCE_TO_FOUR(number, name, k)                                                                                  \
    ZEL_API void name(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)                     \
    {                                                                                                                      \
        return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<k>(a, b, c, d, e) && aligned<16>(distances)))(a, b, c, d, e, \
                                                                                                            distances);    \
    }
DISTANCE_TO_FOUR(251, zelHammingDistance32x4u8a4, 4)
DISTANCE_TO_FOUR(254, zelHammingDistance64x4u8, 8)
DISTANCE_TO_FOUR(255, zelHammingDistance64x4u8a4, 8)
