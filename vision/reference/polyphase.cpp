// Enlarges images with a cubic filter in 32 phases: first down, then across.
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include <array>

using namespace zel;

/// For every 32nd between two pixels the weights of the pixels before, at, behind and two behind the position. They sum to 512.
static constexpr auto phases = [] {
    // Only phases 0 to 16 are written out. The others start as zeros and are filled in below.
    std::array<std::array<s16, 4>, 32> all = {{
        {0, 512, 0, 0}, {-7, 511, 8, 0}, {-14, 507, 19, 0}, {-19, 501, 32, -2}, {-24, 493, 46, -3}, {-28, 483, 62, -5},
        {-31, 472, 78, -7}, {-34, 459, 96, -9}, {-36, 444, 116, -12}, {-37, 428, 135, -14}, {-37, 410, 156, -17},
        {-37, 391, 177, -19}, {-37, 372, 199, -22}, {-36, 352, 221, -25}, {-35, 331, 243, -27}, {-33, 309, 265, -29},
        {-32, 288, 288, -32}}};
    // Phase i is phase 32 - i read backwards, so phase 17 becomes {-29, 265, 309, -33}. Phase 16
    // is its own mirror image.
    for (std::size_t i = 17; i < 32; ++i) std::reverse_copy(all[32 - i].begin(), all[32 - i].end(), all[i].begin());
    return all;
}();

struct Taps {
    explicit Taps(s64 position)   // in 1/131072 of a pixel, from one and a half pixels before the image
    {
        // Rounds to the nearest 32nd of a pixel, which is 4096 units. Position 98304 gives place
        // 24, thus phase 24 with `first` at -2. Negative positions work too: the shifts round down
        // and the mask keeps the phase within 0 to 31.
        const s64 place = ((position >> 11) + 1) >> 1;
        first = (place >> 5) - 2, weights = phases[place & 31].data();
    }
    template <class At> u8 apply(At at) const
    {
        const s32 sum = weights[0] * at(0) + weights[1] * at(1) + weights[2] * at(2) + weights[3] * at(3);
        // Adding 256 rounds the division by 512. The outer weights can be negative, so a sum may
        // leave the range of a byte: 0, 255, 255, 0 in phase 16 gives 287, which becomes 255.
        return u8(std::clamp((sum + 256) >> 9, 0, 255));
    }
    s64 first;
    const s16* weights;
};

/// `channels` is 1, or 2 for pairs. Pairs come from half a row further up. False without memory.
template <std::size_t channels> static bool enlargeSmoothly(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    const auto [width, height] = from;
    if (!width || !height || !to.width || !to.height) return true;
    const s64 stepX = (s64(width) << 17) / s64(to.width), stepY = (s64(height) << 17) / s64(to.height);
    const s64 startX = (stepX + 131072) >> 1, centred = (stepY + 131072) >> 1;
    // With equal heights `centred` is 131072, right on row 0, while pairs start at 64512. That
    // rounds to phase 16, halfway between row 0 and the row before it.
    const s64 startY = channels == 1 ? centred : (centred + stepY - 133120) >> 1;
    // The taps reach at most two pixels beyond either end of the line, so this suffices.
    constexpr std::size_t margin = 4;   // copies of the first and of the last pixel
    Scratch<u8> memory((width + 2 * margin) * channels);
    if (!memory) return false;
    u8* const line = memory.data() + margin * channels;

    for (std::size_t y = 0; y < to.height; ++y) {
        const Taps down(startY + s64(y) * stepY);
        const u8* rows[4];
        // Rows beyond the image repeat its first or last row, as the margins do for columns.
        for (s32 i = 0; i < 4; ++i) rows[i] = src.row(std::size_t(std::clamp<s64>(down.first + i, 0, s64(height) - 1)));
        forEach(width * channels, [=](std::size_t x) { line[x] = down.apply([&](s32 i) { return rows[i][x]; }); });
        // This has to follow the pass down, because it copies finished pixels of the line. Pairs
        // keep their order: line[-2] takes line[0], and line[-1] takes line[1].
        for (std::size_t i = 0; i < margin * channels; ++i) {
            line[-1 - s64(i)] = line[channels - 1 - i % channels];
            line[width * channels + i] = line[(width - 1) * channels + i % channels];
        }
        u8* out = dst.row(y);
        s64 position = startX;
        for (std::size_t x = 0; x < to.width; ++x, position += stepX) {
            const Taps across(position);
            const u8* const from = line + across.first * s64(channels);
            for (std::size_t channel = 0; channel < channels; ++channel)
                *out++ = across.apply([=](s32 i) { return from[s64(i) * s64(channels) + s64(channel)]; });
        }
    }
    return true;
}

extern "C" void zelScaleUpPolyu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                  u32 dstHeight, u32 dstStride)
{
    const Plane from{src, srcStride ? srcStride : srcWidth};
    const Plane to{dst, dstStride ? dstStride : dstWidth};
    // Memory is requested before anything is written, so on failure `dst` is unchanged and the log
    // is the only sign.
    if (!enlargeSmoothly<1>(from, {srcWidth, srcHeight}, to, {dstWidth, dstHeight})) logNoMemory(__func__);
}
ZEL_SAME(zelScaleUpPolyu8C, zelScaleUpPolyu8V)

extern "C" void zelScaleUpPolyInterleaveu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                            u32 dstHeight, u32 dstStride)
{
    // Widths count pairs, so a stride of 0 stands for rows of two bytes per pair without gaps.
    const Plane from{src, srcStride ? srcStride : 2 * srcWidth};
    const Plane to{dst, dstStride ? dstStride : 2 * dstWidth};
    if (!enlargeSmoothly<2>(from, {srcWidth, srcHeight}, to, {dstWidth, dstHeight})) logNoMemory(__func__);
}
ZEL_SAME(zelScaleUpPolyInterleaveu8C, zelScaleUpPolyInterleaveu8V)
