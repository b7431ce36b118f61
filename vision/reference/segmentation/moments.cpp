// Moments of images, and of the tiles that they consist of.
#include "vision/reference/segmentation/moments.h"
#include "vision/core/rows.h"
#include <cmath>

using namespace zel;

/// Adds the moments of a tile that begins at a place in the image.
static void add(const f32* t, u32 left, u32 top, zelMoments& m)
{
    const f32 x = f32(left), y = f32(top), x2 = f32(2 * left), y2 = f32(2 * top), x3 = f32(3 * left), y3 = f32(3 * top);
    const auto [t00, t10, t01, t20, t11, t02, t30, t21, t12, t03] = reinterpret_cast<const f32(&)[10]>(*t);
    m.m00 += t00;
    m.m10 += t10 + x * t00;
    m.m01 += t01 + y * t00;
    m.m20 += t20 + x2 * t10 + x * x * t00;
    m.m11 += t11 + x * t01 + y * t10 + x * y * t00;
    m.m02 += t02 + y2 * t01 + y * y * t00;
    m.m30 += t30 + x3 * t20 + x * x * (3 * t10 + x * t00);
    m.m21 += t21 + x2 * t11 + x * x * t01 + y * t20 + x2 * y * t10 + x * x * y * t00;
    m.m12 += t12 + y2 * t11 + y * y * t10 + x * t02 + x * y2 * t01 + x * y * y * t00;
    m.m03 += t03 + y3 * t02 + y * y * (3 * t01 + y * t00);
}

/// Those around the centre, from the others.
static void addCentral(zelMoments& m)
{
    f32 x = 0, y = 0;
    if (std::abs(m.m00) > 0x1p-52f) {
        m.inv_sqrt_m00 = std::sqrt(std::abs(1 / m.m00));
        x = m.m10 / m.m00;
        y = m.m01 / m.m00;
    }
    m.mu20 = m.m20 - x * m.m10;
    m.mu11 = m.m11 - x * m.m01;
    m.mu02 = m.m02 - y * m.m01;
    m.mu30 = (m.m30 + x * (x + x) * m.m10) - x * 3 * m.m20;
    m.mu21 = x * (x + x) * m.m01 + ((m.m21 - (x + x) * m.m11) - y * m.m20);
    m.mu12 = y * (y + y) * m.m10 + ((m.m12 - (y + y) * m.m11) - x * m.m02);
    m.mu03 = (m.m03 + y * (y + y) * m.m01) - y * 3 * m.m02;
}

/// In a binary image 255 stands for 1.
template <class T, class InTile>
static void momentsOfImage(Plane<const T> src, u32 width, u32 height, bool binary, InTile inTile, zelMoments& moments)
{
    constexpr u32 size = tileSize;
    constexpr f32 oneIn255 = 0.003921569f;
    moments = {};
    for (u32 y = 0; y < height; y += size)
        for (u32 x = 0; x < width; x += size) {
            f32 tile[10];
            inTile(src.row(y) + x, std::min(size, width - x), std::min(size, height - y), src.stride, tile);
            if (binary)
                for (f32& moment : tile) moment *= oneIn255;
            add(tile, x, y, moments);
        }
    addCentral(moments);
}

/// The same as sumsOfRow(), with the powers of x from a table.
static std::array<s32, 4> sumsOfBytes(const u8* row, u32 width)
{
    if (width != tileSize) return sumsOfRow<s32>(row, width);
    s32 s0 = 0, s1 = 0, s2 = 0, s3 = 0;
    for (std::size_t x = 0; x < tileSize; ++x) {
        s0 += row[x];
        s1 += row[x] * powers[1][x];
        s2 += row[x] * powers[2][x];
        s3 += row[x] * powers[3][x];
    }
    return {s0, s1, s2, s3};
}

extern "C" void zelSwap_int(s32* a, s32* b) { std::swap(*a, *b); }
extern "C" void zelSwap_fixed(u32* valueA, u16* partA, u32* valueB, u16* partB)
{
    std::swap(*valueA, *valueB);
    std::swap(*partA, *partB);
}
ZEL_SAME(zelSwap_fixed, zelSwap_fixed32)

extern "C" void zelMomentsInTileu8C(const u8* src, u32 width, u32 height, u32 stride, f32* moments)
{
    momentsOf<s32>(Plane{src, stride}, width, height, moments, sumsOfBytes);
}
ZEL_NEON(zelMomentsInTileu8C, zelMomentsInTileu8V)

extern "C" void zelMomentsInTiles32C(const s32* src, u32 width, u32 height, u32 stride, f32* moments)
{
    momentsOf<s64>(Plane{src, stride}, width, height, moments, sumsOfRow<s64>);
}
ZEL_NEON(zelMomentsInTiles32C, zelMomentsInTiles32V)

extern "C" void zelMomentsInTilef32C(const f32* src, u32 width, u32 height, u32 stride, f32* moments)
{
    momentsOf<f32>(Plane{src, stride}, width, height, moments, sumsOfRow<f32>);
}
ZEL_NEON(zelMomentsInTilef32C, zelMomentsInTilef32V)

extern "C" void zelImageMomentsu8C(const u8* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    momentsOfImage(Plane{src, stride}, width, height, binary, core::word(zelMomentsInTileu8_), *moments);
}
extern "C" void zelImageMomentss32C(const s32* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    momentsOfImage(Plane{src, stride}, width, height, binary, core::word(zelMomentsInTiles32_), *moments);
}
extern "C" void zelImageMomentsf32C(const f32* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary)
{
    momentsOfImage(Plane{src, stride}, width, height, binary, core::word(zelMomentsInTilef32_), *moments);
}
