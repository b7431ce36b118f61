// From RGB to CIE L*a*b*, in whole numbers. Here blue comes first in memory.
#include "vision/reference/color/lab.h"
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include <array>
#include <cmath>
#include <cstring>

using namespace zel;

/// The light that a channel's value stands for, with 14 fractional bits.
static const auto lightTable = [] {
    std::array<u16, 256> table;
    for (u32 i = 0; i < 256; ++i) table[i] = std::pow((i / 255.0 + 0.055) / 1.055, 2.4) * 16384;
    return table;
}();
/// The cube roots of k / 256, with 14 fractional bits. The last one is there twice, for the interpolation.
static const auto cubeRootTable = [] {
    std::array<s16, 258> table;
    for (u32 k = 0; k < 258; ++k) table[k] = std::lround(std::cbrt(std::min(k, 256u) / 256.0) * 16384);
    return table;
}();

static s32 shiftRounded(s32 value, u32 bits) { return (value + (1 << (bits - 1))) >> bits; }

static s32 mixed(s32 blue, s32 green, s32 red, lab::Weights weights)
{
    return shiftRounded(weights.blue * blue + weights.green * green + weights.red * red, 15);
}

/// Of a value with 15 fractional bits, between two entries of the table.
static s32 cubeRoot(s32 value, const s16* table)
{
    if (value <= lab::lastLinearValue) return shiftRounded(lab::linearSlope * value, 13) + lab::linearStart;
    const s32 k = value >> 7, rest = value & 127;
    return shiftRounded((128 - rest) * table[k] + rest * table[k + 1], 7);
}

extern "C" void rgb2labC(const u8* __restrict src, u8* __restrict dst, u32 width, const u16* gamma, const u16*, const u16*,
                         const s16*, const s16* cubeRoots)
{
    const auto light = [=](u8 value) -> s32 { return value > lab::lastDarkChannel ? gamma[value] : lab::darkLight(value); };
    for (std::size_t i = 0; i < width; ++i) {
        const s32 blue = light(src[4 * i]), green = light(src[4 * i + 1]), red = light(src[4 * i + 2]);
        const s32 x = cubeRoot(shiftRounded(lab::perWhiteX * mixed(blue, green, red, lab::weightsOfX), 13), cubeRoots);
        const s32 y = cubeRoot(2 * mixed(blue, green, red, lab::weightsOfY), cubeRoots);
        const s32 z = cubeRoot(shiftRounded(lab::perWhiteZ * mixed(blue, green, red, lab::weightsOfZ), 13), cubeRoots);
        dst[4 * i] = shiftRounded(116 * y, 14) - 16;
        dst[4 * i + 1] = shiftRounded(500 * (x - y), 14);
        dst[4 * i + 2] = shiftRounded(200 * (y - z), 14);
        dst[4 * i + 3] = 0;
    }
}
ZEL_NEON(rgb2labC, rgb2labV)

extern "C" void zelColorRGBA8888ToLABu8C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    const Plane<const u8> from{src, srcStride ? srcStride : 4 * width};
    const Plane<u8> to{dst, dstStride ? dstStride : 4 * width};
    const auto kernel = core::word(rgb2lab_);
    const auto convert = [kernel](const u8* pixels, u8* results, u32 count) {
        kernel(pixels, results, count, lightTable.data(), nullptr, nullptr, nullptr, cubeRootTable.data());
    };
    const u32 rest = width % 8, whole = width - rest; // the SIMD kernel takes eight pixels at a time
    for (u32 y = 0; y < height; ++y) {
        convert(from.row(y), to.row(y), whole);
        if (!rest) continue;
        u8 pixels[32] = {}, results[32];
        std::memcpy(pixels, from.row(y) + std::size_t{4} * whole, 4 * rest);
        convert(pixels, results, 8);
        std::memcpy(to.row(y) + std::size_t{4} * whole, results, 4 * rest);
    }
}
