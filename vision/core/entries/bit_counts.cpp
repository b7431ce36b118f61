// Numbers of set bits, and of bits that differ.
#include "vision/core/dispatch.h"

using namespace zel::core;

ZEL_API u32 zelBitCountu8(const u8* src, u32 length)
{
    return CALL_ROW(ZEL_API_BitCountu8, DSP_IF(length > qcif), GPU_IF(aligned<4>(src)))(src, length);
}

ZEL_API u32 zelBitCountu32(const u32* src, u32 count)
{
    return CALL_ROW(ZEL_API_BitCountu32, DSP_IF(count > qcif / 4), GPU_IF(aligned<4>(src)))(src, count);
}

ZEL_API u32 zelHammingDistanceu8(const u8* a, const u8* b, u32 length)
{
    return CALL_ROW(ZEL_API_HammingDistanceu8, DSP_IF(length > qcif), GPU_IF(aligned<4>(a, b)))(a, b, length);
}

// ---- Vectors of 32 and 64 bytes --------------------------------------------------------------

#define DEFINE_BIT_COUNT_ENTRY(row, name, gpuAlignment) \
    ZEL_API u32 name(const u8* src) { return CALL_ROW(row, DSP_IF(false), GPU_IF(aligned<gpuAlignment>(src)))(src); }
DEFINE_BIT_COUNT_ENTRY(ZEL_API_BitCount32x1u8, zelBitCount32x1u8, 4)
DEFINE_BIT_COUNT_ENTRY(ZEL_API_BitCount64x1u8, zelBitCount64x1u8, 8)

#define DEFINE_FOUR_BIT_COUNTS_ENTRY(row, name, gpuAlignment)                                                             \
    ZEL_API void name(const u8* a, const u8* b, const u8* c, const u8* d, u32* counts)                                    \
    {                                                                                                                     \
        return CALL_ROW(row, DSP_IF(false), GPU_IF(aligned<gpuAlignment>(a, b, c, d) && aligned<16>(counts)))(a, b, c, d, \
                                                                                                              counts);    \
    }
DEFINE_FOUR_BIT_COUNTS_ENTRY(ZEL_API_BitCount32x4u8, zelBitCount32x4u8, 4)
DEFINE_FOUR_BIT_COUNTS_ENTRY(ZEL_API_BitCount64x4u8, zelBitCount64x4u8, 8)

#define DEFINE_HAMMING_DISTANCE_ENTRY(row, name, gpuAlignment)                          \
    ZEL_API u32 name(const u8* a, const u8* b)                                          \
    {                                                                                   \
        return CALL_ROW(row, DSP_IF(false), GPU_IF(aligned<gpuAlignment>(a, b)))(a, b); \
    }
DEFINE_HAMMING_DISTANCE_ENTRY(ZEL_API_HammingDistance32x1u8, zelHammingDistance32x1u8, 4)
DEFINE_HAMMING_DISTANCE_ENTRY(ZEL_API_HammingDistance32x1u8a4, zelHammingDistance32x1u8a4, 4)
DEFINE_HAMMING_DISTANCE_ENTRY(ZEL_API_HammingDistance64x1u8, zelHammingDistance64x1u8, 8)
DEFINE_HAMMING_DISTANCE_ENTRY(ZEL_API_HammingDistance64x1u8a4, zelHammingDistance64x1u8a4, 8)

#define DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(row, name, gpuAlignment)                                                       \
    ZEL_API void name(const u8* a, const u8* b, const u8* c, const u8* d, const u8* e, u32* distances)                     \
    {                                                                                                                      \
        return CALL_ROW(row, DSP_IF(false),                                                                                \
                        GPU_IF(aligned<gpuAlignment>(a, b, c, d, e) && aligned<16>(distances)))(a, b, c, d, e, distances); \
    }
DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(ZEL_API_HammingDistance32x4u8a4, zelHammingDistance32x4u8a4, 4)
DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(ZEL_API_HammingDistance64x4u8, zelHammingDistance64x4u8, 8)
DEFINE_FOUR_HAMMING_DISTANCES_ENTRY(ZEL_API_HammingDistance64x4u8a4, zelHammingDistance64x4u8a4, 8)
