// Images of many sizes, for tests that compute each pixel of a result once more.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"
#include <algorithm>
#include <initializer_list>
#include <random>
#include <vector>

inline constexpr struct {
    u32 width, height;
} pictureSizes[] = {{1, 1}, {1, 9}, {2, 2}, {5, 3}, {11, 11}, {18, 4}, {47, 3}, {165, 7}, {2120, 5}};

template <class T> struct Picture {
    Picture(u32 width, u32 height, T value = 0) : width(width), height(height), pixels(width * height, value) {}
    Picture(u32 width, u32 height, std::initializer_list<T> all) : width(width), height(height), pixels(all) {}
    T* data() { return pixels.data(); }
    u32 stride() const { return width * sizeof(T); }
    T& at(s64 x, s64 y) { return pixels[y * width + x]; }
    /// What a filter sees, also beyond the image. An undefined border has the value, too.
    T at(s64 x, s64 y, zelBorderType border, T value)
    {
        const s64 column = std::clamp<s64>(x, 0, width - 1), row = std::clamp<s64>(y, 0, height - 1);
        return border == ZELVI_BORDER_REPLICATE || (column == x && row == y) ? at(column, row) : value;
    }
    /// Whether the pixels up to so far from a place lie in the image.
    bool surrounds(u32 x, u32 y, u32 radius) const
    {
        return std::min(x, width - 1 - x) >= radius && std::min(y, height - 1 - y) >= radius;
    }
    bool operator==(const Picture&) const = default;

    u32 width, height;
    std::vector<T> pixels;
};

template <class T> Picture<T> noise(u32 width, u32 height)
{
    static std::minstd_rand random;
    Picture<T> picture(width, height);
    for (T& pixel : picture.pixels) pixel = T(s32(random() >> 8));
    return picture;
}
