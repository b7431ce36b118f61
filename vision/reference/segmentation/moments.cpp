// Moments of images, and of the tiles that they consist of.
#include "vision/reference/segmentation/moments.h"
#include "vision/core/rows.h"
#include <cmath>

using namespace zel;

/// The raw moments in double precision.
struct ExactMoments {
    // Fields carry the same names as those of zelMoments, so that add() can fill either type.
    f64 m00, m10, m01, m20, m11, m02, m30, m21, m12, m03;
};

/// Adds the moments of a tile that begins at a place in the image.
template <class Moments> static void add(const f32* t, u32 left, u32 top, Moments& m)
{
    using Real = decltype(m.m00);
    constexpr Real three = 3; // an integer would keep products in single precision
    // A pixel at i in the tile lies at left + i in the image, so each power is expanded
    // binomially. With left = 32 and one pixel of 1 at i = 1, m20 gains 1 + 64 * 1 + 1024 * 1 =
    // 1089, which is 33 squared.
    const Real x = Real(left), y = Real(top), x2 = Real(2 * left), y2 = Real(2 * top), x3 = Real(3 * left), y3 = Real(3 * top);
    // The names must follow the order in which momentsOf() writes its ten values.
    const auto [t00, t10, t01, t20, t11, t02, t30, t21, t12, t03] = reinterpret_cast<const f32(&)[10]>(*t);
    m.m00 += t00;
    m.m10 += t10 + x * t00;
    m.m01 += t01 + y * t00;
    m.m20 += t20 + x2 * t10 + x * x * t00;
    m.m11 += t11 + x * t01 + y * t10 + x * y * t00;
    m.m02 += t02 + y2 * t01 + y * y * t00;
    m.m30 += t30 + x3 * t20 + x * x * (three * t10 + x * t00);
    m.m21 += t21 + x2 * t11 + x * x * t01 + y * t20 + x2 * y * t10 + x * x * y * t00;
    m.m12 += t12 + y2 * t11 + y * y * t10 + x * t02 + x * y2 * t01 + x * y * y * t00;
    m.m03 += t03 + y3 * t02 + y * y * (three * t01 + y * t00);
}

// Rounds each finished sum once, in place of the sums that were rounded at every tile.
static void setRaw(zelMoments& m, const ExactMoments& exact)
{
    m.m00 = f32(exact.m00);
    m.m10 = f32(exact.m10);
    m.m01 = f32(exact.m01);
    m.m20 = f32(exact.m20);
    m.m11 = f32(exact.m11);
    m.m02 = f32(exact.m02);
    m.m30 = f32(exact.m30);
    m.m21 = f32(exact.m21);
    m.m12 = f32(exact.m12);
    m.m03 = f32(exact.m03);
}

/// Those around the centre are small differences of the others, which take all digits of these.
static void setCentral(zelMoments& m, const ExactMoments& raw)
{
    constexpr f64 nearlyNothing = 0x1p-52;
    // Stays 0 from the reset in momentsOfImage() when the mass is nearly nothing. The inner abs()
    // is for images of signed pixels, whose mass may be negative.
    if (std::abs(m.m00) > nearlyNothing) m.inv_sqrt_m00 = std::sqrt(std::abs(1 / m.m00));
    // Without a centre x and y are 0, and the central moments equal the raw ones.
    const bool hasCentre = std::abs(raw.m00) > nearlyNothing;
    const f64 x = hasCentre ? raw.m10 / raw.m00 : 0, y = hasCentre ? raw.m01 / raw.m00 : 0;
    // The usual x * x * m00 is folded in, as x * m00 is m10. Pixels of 1 at x = 1 and x = 3 give
    // m00 = 2, m10 = 4, m20 = 10, so mu20 = 10 - 2 * 4 = 2.
    m.mu20 = f32(raw.m20 - x * raw.m10);
    m.mu11 = f32(raw.m11 - x * raw.m01);
    m.mu02 = f32(raw.m02 - y * raw.m01);
    m.mu30 = f32(raw.m30 - 3 * x * raw.m20 + 2 * x * x * raw.m10);
    m.mu21 = f32(raw.m21 - 2 * x * raw.m11 - y * raw.m20 + 2 * x * x * raw.m01);
    m.mu12 = f32(raw.m12 - 2 * y * raw.m11 - x * raw.m02 + 2 * y * y * raw.m10);
    m.mu03 = f32(raw.m03 - 3 * y * raw.m02 + 2 * y * y * raw.m01);
}

/// In a binary image 255 stands for 1.
template <class T, class InTile>
static void momentsOfImage(Plane<const T> src, u32 width, u32 height, bool binary, InTile inTile, zelMoments& moments)
{
    constexpr u32 size = tileSize;
    constexpr f32 oneIn255 = 0.003921569f;
    constexpr u64 mostTilesInFloats = 4096; // with more, sums in single precision move the centre by whole pixels
    ExactMoments exact{};
    u64 tiles = 0;
    moments = {};
    for (u32 y = 0; y < height; y += size)
        for (u32 x = 0; x < width; x += size) {
            f32 tile[10];
            // Tiles at the right and lower edges are smaller: a width of 70 gives tiles of 32, 32
            // and 6.
            inTile(src.row(y) + x, std::min(size, width - x), std::min(size, height - y), src.stride, tile);
            // Moments are linear in the pixels, so scaling the ten sums does the same as scaling
            // every pixel.
            if (binary)
                for (f32& moment : tile) moment *= oneIn255;
            add(tile, x, y, moments);
            add(tile, x, y, exact);
            ++tiles;
        }
    // An image of 2048 x 2048 has 64 * 64 = 4096 tiles and still keeps the sums in floats. The
    // central moments come from the doubles in either case.
    if (tiles > mostTilesInFloats) setRaw(moments, exact);
    setCentral(moments, exact);
}

/// The same as sumsOfRow(), with the powers of x from a table.
static std::array<s32, 4> sumsOfBytes(const u8* row, u32 width)
{
    // The table has just tileSize columns, so narrower tiles take the general way.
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
    // 32 bits are enough: the largest term is 255 * 32 * 31^3 = 243094560.
    momentsOf<s32>(Plane{src, stride}, width, height, moments, sumsOfBytes);
}
ZEL_NEON(zelMomentsInTileu8C, zelMomentsInTileu8V)

extern "C" void zelMomentsInTiles32C(const s32* src, u32 width, u32 height, u32 stride, f32* moments)
{
    // Pixels of 32 bits times 31^3 need sums of 64 bits.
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
    // Any `binary` but 0 becomes true.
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
