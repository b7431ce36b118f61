// Images in the blocks of 8 x 8 samples that JPEG files hold. Such a unit has blocks of Y, then one of Cb and one of Cr.
#pragma once
#include "vision/reference/color/yuv_to_rgb.h"

namespace zel {

/// The units of an image, row by row. A unit has `across` x `down` blocks of Y, one or two in each direction.
template <u32 across, u32 down> struct Units {
    const u8* data;
    u32 inRow;

    static constexpr u32 width = 8 * across, height = 8 * down, lumaSize = width * height, size = lumaSize + 2 * 64;

    // These copy the samples of whole units. A strip begins with a unit.
    const u8* read(u32 x, u32 y, u32 count, u8* luma) const
    {
        const u8* samples = unit(x / width, y / height) + y % height / 8 * (8 * width) + 8 * (y % 8);
        for (u32 i = 0; i < count; i += width, samples += size)
            for (u32 block = 0; block < across; ++block) std::memcpy(luma + i + 8 * block, samples + 64 * block, 8);
        return luma;
    }
    void read(u32 x, u32 y, u32 count, u8* cb, u8* cr) const
    {
        const u8* samples = unit(x / 8, y / 8) + lumaSize + 8 * (y % 8);
        for (u32 i = 0; i < count; i += 8, samples += size) {
            std::memcpy(cb + i, samples, 8);
            std::memcpy(cr + i, samples + 64, 8);
        }
    }

private:
    const u8* unit(u32 column, u32 row) const { return data + (std::size_t{row} * inRow + column) * size; }
};

/// The Model is the portable or the SIMD one, and chooses the toRgb that suits it.
template <class Model, u32 across, u32 down> void unitsToRgb(const u8* src, u32 width, u32 height, u8* dst)
{
    using Image = Units<across, down>;
    constexpr bool halfWidth = across == 2, halfHeight = down == 2;
    const Image units{src, (width + Image::width - 1) / Image::width};
    toRgb<Model, RedFirst888, halfWidth>(width, height, halfHeight, units, units, {dst, 3 * width});
}

} // namespace zel
