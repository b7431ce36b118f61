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

// ---- Vectors of 32 and 64 bytes --------------------------------------------------------------

#define DEFINE_BIT_COUNT_ENTRY(number, name, gpuAlignment) \
    ZEL_API u32 name(const u8* src) { return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<gpuAlignment>(src)))(src); }
DEFINE_BIT_COUNT_ENTRY(32, zelBitCount32x1u8, 4)
DEFINE_BIT_COUNT_ENTRY(34, zelBitCount64x1u8, 8)

#define DEFINE_FOUR_BIT_COUNTS_ENTRY(number, name, gpuAlignment)                                                             \
    ZEL_API void name(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)                                       \
    {                                                                                                                        \
        return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<gpuAlignment>(a, b, c, d) && aligned<16>(counts)))(a, b, c, d, \
                                                                                                                 counts);    \
    }
DEFINE_FOUR_BIT_COUNTS_ENTRY(33, zelBitCount32x4u8, 4)
DEFINE_FOUR_BIT_COUNTS_ENTRY(35, zelBitCount64x4u8, 8)

#define DEFINE_HAMMING_DISTANCE_ENTRY(number, name, gpuAlignment)                          \
    ZEL_API u32 name(const u8* a, const u8* b)                                             \
    {                                                                                      \
        return CALL_ROW(number, DSP_IF(false), GPU_IF(aligned<gpuAlignment>(a, b)))(a, b); \
    }
DEFINE_HAMMING_DISTANCE_ENTRY(249, zelHammingDistance32x1u8, 4)
DEFINE_HAMMING_DISTANCE_ENTRY(250, zelHammingDistance32x1u8a4, 4)
DEFINE_HAMMING_DISTANCE_ENTRY(252, zelHammingDistance64x1u8, 8)
DEFINE_HAMMING_DISTANCE_ENTRY(253, zelHammingDistance64x1u8a4, 8)

#define DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(number, name, gpuAlignment)                                                    \
    ZEL_API void name(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)                     \
    {                                                                                                                      \
        return CALL_ROW(number, DSP_IF(false),                                                                             \
                        GPU_IF(aligned<gpuAlignment>(a, b, c, d, e) && aligned<16>(distances)))(a, b, c, d, e, distances); \
    }
DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(251, zelHammingDistance32x4u8a4, 4)
DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(254, zelHammingDistance64x4u8, 8)
DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(255, zelHammingDistance64x4u8a4, 8)
