// The numbers of the way from sRGB to CIE L*a*b*, for both versions: channels become light, the lights are mixed to X, Y and Z
// as parts of white, and L, a and b are made of the cube roots of these.
#pragma once
#include "platform/types.h"

namespace zel::lab {

/// The light of dark channels follows a straight line, with 14 fractional bits. That of the others is in a table.
constexpr u32 lastDarkChannel = 10;
constexpr u16 darkLight(u8 channel) { return (20369 * channel + 2048) >> 12; }

/// With 15 fractional bits.
struct Weights {
    u16 blue, green, red;
};
constexpr Weights weightsOfX{5913, 11717, 13515}, weightsOfY{2365, 23434, 6969}, weightsOfZ{31140, 3906, 634};

/// 2 / X and 2 / Z of white, with 13 fractional bits. Its Y is 1. The 2 gives the parts of white 15 fractional bits.
constexpr u16 perWhiteX = 17238, perWhiteZ = 15047;

/// Up to this part of white a straight line stands for the cube root: value * slope / 2^13 + start, with 14 fractional bits.
constexpr s16 lastLinearValue = 290, linearSlope = 31896, linearStart = 2260;

} // namespace zel::lab
