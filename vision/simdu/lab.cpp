// From RGB to CIE L*a*b*, in whole numbers. Here blue comes first in memory.
#include "vision/reference/color/lab.h"
#include "vision/core/helpers.h"
#include "vision/simdu/rgb.h"
#include "vision/simdu/word_table.h"

using namespace zel;

namespace {

/// Words for the first and the second half of a block.
using Words = uint16x8x2_t;
using Lights = std::array<Words, 3>; // blue, green, red

/// value * factor / 2^13, rounded.
uint16x8_t scaled(uint16x8_t value, u16 factor)
{
    return vrshrn_high_n_u32(vrshrn_n_u32(vmull_n_u16(vget_low_u16(value), factor), 13), vmull_high_n_u16(value, factor), 13);
}

uint16x8_t mixed(const Lights& lights, int half, lab::Weights weights)
{
    const uint16x8_t blue = lights[0].val[half], green = lights[1].val[half], red = lights[2].val[half];
    uint32x4_t low = vmull_n_u16(vget_low_u16(blue), weights.blue), high = vmull_high_n_u16(blue, weights.blue);
    low = vmlal_n_u16(vmlal_n_u16(low, vget_low_u16(green), weights.green), vget_low_u16(red), weights.red);
    high = vmlal_high_n_u16(vmlal_high_n_u16(high, green, weights.green), red, weights.red);
    return vrshrn_high_n_u32(vrshrn_n_u32(low, 15), high, 15);
}

/// Of values with 15 fractional bits. The largest ones, 32768 and 32769, have the same root as 32767.
uint16x8_t belowOne(uint16x8_t values) { return vminq_u16(values, vdupq_n_u16(32767)); }

/// Where the values lie in the table of roots.
uint8x16_t entries(Words values) { return vshrn_high_n_u16(vshrn_n_u16(values.val[0], 7), values.val[1], 7); }

/// The cube roots, between those of the neighboring entries. Small values follow a straight line.
int16x8x2_t roots(Words values, Words below, Words above)
{
    int16x8x2_t result;
    for (int half = 0; half < 2; ++half) {
        const int16x8_t value = vreinterpretq_s16_u16(values.val[half]), start = vreinterpretq_s16_u16(below.val[half]);
        const int16x8_t rise = vreinterpretq_s16_u16(above.val[half]) - start;
        const int16x8_t between = start + vqrdmulhq_s16(rise, (value & 127) << 8);
        const int16x8_t linear = vqrdmulhq_n_s16(value << 2, lab::linearSlope) + lab::linearStart;
        result.val[half] = vbslq_s16(vcgtq_s16(value, vdupq_n_s16(lab::lastLinearValue)), between, linear);
    }
    return result;
}

/// Of values with 14 fractional bits, rounded.
uint8x16_t timesFactor(int16x8_t first, int16x8_t second, s16 factor)
{
    return lowBytes(vqrdmulhq_n_s16(first, 2 * factor), vqrdmulhq_n_s16(second, 2 * factor));
}

class Converter {
public:
    Converter(const u16* gamma, const s16* cubeRoots)
    {
        light_.setAll(gamma);
        for (u32 value = 0; value <= lab::lastDarkChannel; ++value) light_.set(value, lab::darkLight(value));
        rootBelow_.setAll(reinterpret_cast<const u16*>(cubeRoots));
        rootAbove_.setAll(reinterpret_cast<const u16*>(cubeRoots + 1));
    }

    [[gnu::always_inline]] uint8x16x4_t toLab(uint8x16x4_t bytes) const
    {
        const Lights lights = light_.at(bytes.val[0], bytes.val[1], bytes.val[2]);
        Words x, y, z;
        for (int half = 0; half < 2; ++half) {
            x.val[half] = belowOne(scaled(mixed(lights, half, lab::weightsOfX), lab::perWhiteX));
            y.val[half] = belowOne(mixed(lights, half, lab::weightsOfY) << 1);
            z.val[half] = belowOne(scaled(mixed(lights, half, lab::weightsOfZ), lab::perWhiteZ));
        }
        const auto below = rootBelow_.at(entries(x), entries(y), entries(z));
        const auto above = rootAbove_.at(entries(x), entries(y), entries(z));
        const int16x8x2_t fx = roots(x, below[0], above[0]);
        const int16x8x2_t fy = roots(y, below[1], above[1]);
        const int16x8x2_t fz = roots(z, below[2], above[2]);
        const uint8x16_t l = timesFactor(fy.val[0], fy.val[1], 116) - 16;
        const uint8x16_t a = timesFactor(fx.val[0] - fy.val[0], fx.val[1] - fy.val[1], 500);
        const uint8x16_t b = timesFactor(fy.val[0] - fz.val[0], fy.val[1] - fz.val[1], 200);
        return {l, a, b, vdupq_n_u8(0)};
    }

private:
    WordTable light_, rootBelow_, rootAbove_;
};

} // namespace

/// Converts whole groups of eight pixels and leaves the rest of a row alone.
extern "C" void rgb2labV(const u8* src, u8* dst, u32 width, const u16* gamma, const u16*, const u16*, const s16*,
                         const s16* cubeRoots)
{
    const u32 whole = width & ~7u;
    if (!whole) return;
    const Converter converter(gamma, cubeRoots);
    const auto toLab = [&](uint8x16x4_t bytes) __attribute__((always_inline)) { return converter.toLab(bytes); };
    eachVector<Pace{1}>(whole, 1, pixelsOf<4>(dst, 0), toLab, pixelsOf<4>(src, 0));
}
