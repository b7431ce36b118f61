// Images in the blocks of 8 x 8 samples that JPEG files hold. Such a unit has blocks of Y, then one of Cb and one of Cr.
#pragma once
#include "vision/reference/color/yuv_to_rgb.h"

namespace zel {

/// The units of an image, row by row. With halfWidth or halfHeight a block of chroma serves two blocks of Y in that direction.
template <bool halfWidth, bool halfHeight> struct Units {
    const u8* data;
    u32 inRow;

    static constexpr u32 width = 8 << halfWidth, height = 8 << halfHeight, lumaSize = width * height, size = lumaSize + 2 * 64;

    // These copy the samples of whole units. A strip begins with a unit.
    const u8* read(u32 x, u32 y, u32 count, u8* luma) const
    {
        const u8* samples = unit(x / width, y / height) + y % height / 8 * (8 * width) + 8 * (y % 8);
        for (u32 i = 0; i < count; i += width, samples += size)
            for (u32 block = 0; block < width / 8; ++block) std::memcpy(luma + i + 8 * block, samples + 64 * block, 8);
        return luma;
    }
    void read(u32 x, u32 y, u32 count, u8* cb, u8* cr) const
    {
        const u8* samples = unit(x / 8, y / 8) + lumaSize + 8 * (y % 8);
        for (u32 i = 0; i < count; i += 8, samples += size)
            std::memcpy(cb + i, samples, 8), std::memcpy(cr + i, samples + 64, 8);
    }

private:
    const u8* unit(u32 column, u32 row) const { return data + (std::size_t{row} * inRow + column) * size; }
};

} // namespace zel

/// A converter of the portable or the SIMD version, with that version's model called CenteredChroma.
#define UNITS_TO_RGB(name, halfWidth, halfHeight)                                                                              \
    extern "C" void name(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)                                                  \
    {                                                                                                                          \
        using Image = Units<halfWidth, halfHeight>;                                                                            \
        const Image units{src, (srcWidth + Image::width - 1) / Image::width};                                                  \
        toRgb<CenteredChroma, Packed<3, true>, halfWidth>(srcWidth, srcHeight, halfHeight, units, units, {dst, 3 * srcWidth}); \
    }
