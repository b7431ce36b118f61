// Enlarges images with a cubic filter in 32 phases: first down, then across.
#pragma once
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include <array>

namespace zel {

/// For every 32nd between two pixels the weights of the pixels before, at, behind and two behind the position. They sum to 512.
inline constexpr auto phases = [] {
    std::array<std::array<s16, 4>, 32> all = {{{0, 512, 0, 0},
                                               {-7, 511, 8, 0},
                                               {-14, 507, 19, 0},
                                               {-19, 501, 32, -2},
                                               {-24, 493, 46, -3},
                                               {-28, 483, 62, -5},
                                               {-31, 472, 78, -7},
                                               {-34, 459, 96, -9},
                                               {-36, 444, 116, -12},
                                               {-37, 428, 135, -14},
                                               {-37, 410, 156, -17},
                                               {-37, 391, 177, -19},
                                               {-37, 372, 199, -22},
                                               {-36, 352, 221, -25},
                                               {-35, 331, 243, -27},
                                               {-33, 309, 265, -29},
                                               {-32, 288, 288, -32}}};
    for (std::size_t i = 17; i < 32; ++i) std::reverse_copy(all[32 - i].begin(), all[32 - i].end(), all[i].begin());
    return all;
}();

/// The four pixels around a position.
struct Taps {
    explicit Taps(s64 position) // in 1/131072 of a pixel, from one and a half pixels before the image
    {
        const s64 place = ((position >> 11) + 1) >> 1;
        first = (place >> 5) - 2;
        weights = phases[place & 31];
    }
    template <class At> u8 apply(At at) const
    {
        const s32 sum = weights[0] * at(0) + weights[1] * at(1) + weights[2] * at(2) + weights[3] * at(3);
        return u8(std::clamp((sum + 256) >> 9, 0, 255));
    }
    s64 first;
    std::array<s16, 4> weights;
};

/// Makes a row of the result from a line of the source. Positions count as for Taps.
template <std::size_t channels> struct PlainAcross {
    explicit operator bool() const { return true; } // other filters may lack memory
    void operator()(const u8* line, u8* __restrict out) const
    {
        s64 position = start;
        for (std::size_t x = 0; x < width; ++x, position += step) {
            const Taps taps(position);
            const u8* const from = line + taps.first * s64(channels);
            for (std::size_t channel = 0; channel < channels; ++channel)
                *out++ = taps.apply([=](s32 i) { return from[s64(i) * s64(channels) + s64(channel)]; });
        }
    }
    s64 start, step;
    std::size_t width;
};

/// A filter across may load so many bytes from any pixel of its line on.
inline constexpr std::size_t lineWindow = 16;

/// `channels` is 1, or 2 for pairs. Strides of 0 stand for rows without gaps.
/// False without memory.
template <std::size_t channels, template <std::size_t> class Across>
bool enlargeSmoothly(Plane<const u8> src, Size from, Plane<u8> dst, Size to)
{
    const auto [width, height] = from;
    if (!width || !height || !to.width || !to.height) return true;
    if (!src.stride) src.stride = u32(channels * width);
    if (!dst.stride) dst.stride = u32(channels * to.width);
    const s64 stepX = (s64(width) << 17) / s64(to.width), stepY = (s64(height) << 17) / s64(to.height);
    constexpr s64 pixel = 131072;
    const s64 startX = (stepX + pixel) >> 1, startY = (stepY + pixel) >> 1;
    constexpr std::size_t margin = 4; // copies of the first and of the last pixel
    Scratch<u8> memory((width + 2 * margin) * channels + lineWindow);
    const Across<channels> across{startX, stepX, to.width};
    if (!memory || !across) return false;
    u8* const line = memory.data() + margin * channels;

    for (std::size_t y = 0; y < to.height; ++y) {
        const Taps down(startY + s64(y) * stepY);
        const u8* rows[4];
        for (s32 i = 0; i < 4; ++i) rows[i] = src.row(std::size_t(std::clamp<s64>(down.first + i, 0, s64(height) - 1)));
        forEach(width * channels, [=](std::size_t x) { line[x] = down.apply([&](s32 i) { return rows[i][x]; }); });
        for (std::size_t i = 0; i < margin * channels; ++i) {
            line[-1 - s64(i)] = line[channels - 1 - i % channels];
            line[width * channels + i] = line[(width - 1) * channels + i % channels];
        }
        across(line, dst.row(y));
    }
    return true;
}

} // namespace zel
