#include "vision/reference/filters.h"
#include <gtest/gtest.h>
#include <random>

using namespace zel;

/// The same as filter(), pixel by pixel, each from a copy of its window.
template <class Filter, class T, class D>
static void filterSlowly(const T* src, s64 width, s64 height, D* dst, zelBorderType border, T value)
{
    constexpr s64 size = Filter::size, radius = size / 2;
    for (s64 y = 0; y < height; ++y)
        for (s64 x = 0; x < width; ++x) {
            T window[size][size];
            bool complete = true;
            for (s64 i = 0; i < size; ++i)
                for (s64 j = 0; j < size; ++j) {
                    const s64 u = std::clamp<s64>(x + j - radius, 0, width - 1), v = std::clamp<s64>(y + i - radius, 0, height - 1);
                    const bool inside = u == x + j - radius && v == y + i - radius;
                    complete &= inside;
                    window[i][j] = inside || border != ZELVI_BORDER_CONSTANT ? src[v * width + u] : value;
                }
            if (!complete && border == ZELVI_BORDER_UNDEFINED) continue;
            std::array<const T*, size> rows;
            for (s64 i = 0; i < size; ++i) rows[i] = window[i];
            Columns<decltype(Filter::column(rows, 0)), size> columns;
            for (s64 j = 0; j < size; ++j) columns.set(j, Filter::column(rows, j));
            dst[y * width + x] = Filter::pixel(columns, 0);
        }
}

template <class Filter, class T, class D> static void expectWindows()
{
    std::minstd_rand random;
    constexpr struct { u32 width, height; } sizes[] =
        {{1, 1}, {1, 9}, {2, 2}, {5, 3}, {11, 11}, {18, 4}, {47, 3}, {165, 7}, {2120, 5}};
    for (const auto [width, height] : sizes)
        for (const zelBorderType border : {ZELVI_BORDER_UNDEFINED, ZELVI_BORDER_CONSTANT, ZELVI_BORDER_REPLICATE}) {
            std::vector<T> image(width * height);
            for (T& pixel : image) pixel = T(random() >> 8);
            std::vector<D> result(width * height, 7), expected = result;
            filter<Filter>(Plane<const T>{image.data(), width * u32(sizeof(T))}, width, height,
                           Plane<D>{result.data(), width * u32(sizeof(D))}, border, T(200));
            filterSlowly<Filter>(image.data(), width, height, expected.data(), border, T(200));
            EXPECT_EQ(result, expected) << width << " x " << height << ", border " << border;
        }
}

TEST(FilterPixels, DependOnTheirWindows)
{
    expectWindows<Gaussian3, u8, u8>();
    expectWindows<Gaussian5s16, s16, s16>();
    expectWindows<SobelX7, u8, s16>();
    expectWindows<Box11, u8, u8>();
    expectWindows<Median3, u8, u8>();
}
