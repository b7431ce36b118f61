// Descriptors of 36 signed bytes, which tell how a patch of 17x17 pixels changes in each of nine squares; their statistics
// and their scaling.
#include "vision/reference/features/descriptor.h"
#include "vision/core/log.h"
#include <cmath>
#include <cstring>

using namespace zel;

static constexpr std::size_t descriptorSize = 36;

template <bool saturate> static void sumBand(const u8* patch, std::size_t band, BandColumns& result)
{
    const auto limited = [](s32 v) { return saturate ? std::clamp(v, -32768, 32767) : v; };
    BandColumns columns = {};
    for (std::size_t y = 5 * band; y < 5 * band + 5; ++y) {
        const u8* const p = patch + (y + 1) * 17 + 1;
        for (std::size_t x = 0; x < 16; ++x) {
            const s32 weight = descriptorWeights[y][x];
            const s32 across = weight * (p[x + 1] - p[x - 1]), down = weight * (p[x + 17] - p[x - 17]);
            columns[0][x] = limited(columns[0][x] + across);
            columns[1][x] = limited(columns[1][x] + down);
            columns[2][x] += std::abs(across);
            columns[3][x] += std::abs(down);
        }
    }
    std::memcpy(result, columns, sizeof columns);
}
namespace zel {
void sumBandSaturatedC(const u8* patch, std::size_t band, BandColumns& columns) { sumBand<true>(patch, band, columns); }
ZEL_NEON(sumBandSaturatedC, sumBandSaturatedV)
} // namespace zel

/// -1 for a patch without differences.
static s32 describePatch(SumBand* sumColumns, const u8* patch, s8* descriptor, u32* lengthSquared)
{
    s32 sums[descriptorSize]; // for each square: the differences across and down, and how large they are
    for (std::size_t band = 0; band < 3; ++band) {
        BandColumns columns;
        sumColumns(patch, band, columns);
        for (std::size_t i = 0; i < 12; ++i) {
            const s32* const c = columns[i % 4] + i / 4 * 5;
            sums[12 * band + i] = (c[0] + c[1] + c[2] + c[3] + c[4]) >> 3;
        }
    }
    s64 energy = 0;
    s32 largest = 1;
    for (s32 sum : sums) {
        energy += s64(sum) * sum;
        largest = std::max(largest, std::abs(sum));
    }
    if (!energy) return -1;

    // No sum counts for more than 20/128 of the length of all.
    const s32 limit = std::max(s32(20 * s64(std::sqrt(f64(energy))) >> 7), 1);
    const f32 scale = 127 / f32(std::min(largest, limit));
    *lengthSquared = 0;
    for (std::size_t i = 0; i < descriptorSize; ++i) {
        descriptor[i] = s8(scale * f32(std::clamp(sums[i], -limit, limit)));
        *lengthSquared += u32(descriptor[i] * descriptor[i]);
    }
    return 0;
}

extern "C" s32 zelDescriptor17x17u8To36s8C(const u8* patch, s8* descriptor, u32* lengthSquared)
{
    return describePatch(sumBand<false>, patch, descriptor, lengthSquared);
}
extern "C" s32 zelDescriptor17x17u8To36s8V(const u8* patch, s8* descriptor, u32* lengthSquared)
{
    return describePatch(sumBandSaturatedV, patch, descriptor, lengthSquared);
}

extern "C" s32 zelDescriptorSampledMeanAndVar36f32C(const f32* descriptors, s32 first, s32 last, const s32* vind, f32* means,
                                                    f32* vars, f32*)
{
    if (!vind) {
        ZEL_LOG(ERROR, "Variable Index input buffer unallocated\n");
        return -1;
    }
    f32 sums[descriptorSize] = {}, squares[descriptorSize] = {};
    constexpr s64 mostSamples = 101;
    const s64 count = std::min<s64>(s64(last) - first + 1, mostSamples);
    for (s64 i = 0; i < count; ++i) {
        const f32* const values = descriptors + s64(descriptorSize) * vind[first + i];
        for (std::size_t k = 0; k < descriptorSize; ++k) {
            sums[k] += values[k];
            squares[k] += values[k] * values[k];
        }
    }
    const f32 scale = count > 0 ? 1 / f32(count) : 0;
    for (std::size_t k = 0; k < descriptorSize; ++k) {
        means[k] = scale * sums[k];
        vars[k] = squares[k] - sums[k] * means[k];
    }
    return 0;
}
ZEL_SAME(zelDescriptorSampledMeanAndVar36f32C, zelDescriptorSampledMeanAndVar36f32V)

/// Brings descriptors to the length reqNorm. Another thread may set the flag, to end this early.
extern "C" s32 zelVecNormalize36s8f32C(const s8* src, u32 srcStride, const f32* invLen, u32 numVecs, f32 reqNorm, f32* dst,
                                       s32* stopBuild)
{
    for (u32 i = 0; i < numVecs && !__atomic_load_n(stopBuild, __ATOMIC_RELAXED); ++i) {
        const f32 factor = invLen[i] * reqNorm;
        ZEL_INDEPENDENT_ITERATIONS
        for (std::size_t k = 0; k < descriptorSize; ++k) dst[k] = src[k] * factor;
        src += srcStride;
        dst += descriptorSize;
    }
    return 0;
}
ZEL_SAME(zelVecNormalize36s8f32C, zelVecNormalize36s8f32V)
