// A code for each pixel: which points on a circle around it are at least as bright.
#include "vision/reference/features/binary_patterns.h"
#include "vision/core/loops.h"

using namespace zel;

// Compares the pixels of an image with points on a circle around them and packs the results into a
// byte per pixel. zelGLBPu8C clears a row of codes, then takes the points in turn: CirclePoint
// finds the pixels around a point and their shares, and addPoint sets that point's bit along the
// whole row. The tables hold the circles one after another; the one of n points begins at IND_T[n
// - 1].
const s16 IND_T[8] = {0, 1, 3, 6, 10, 15, 21, 28};
const s16 SINTQ[36] = {0,     0,      0,      0,      28377, -28378, 0,     32767,  0,      -32768, 0,      31163,
                       19260, -19261, -31164, 0,      28377, 28377,  0,     -28378, -28378, 0,      25618,  31945,
                       14217, -14218, -31946, -25619, 0,     23170,  32767, 23170,  0,      -23170, -32768, -23170};
const s16 COSTQ[36] = {32767,  32767,  -32768, 32767, -16384, -16384, 32767,  0,      -32768, 0,      32767, 10126,
                       -26510, -26510, 10126,  32767, 16383,  -16384, -32768, -16384, 16383,  32767,  20430, -7292,
                       -29523, -29523, -7292,  20430, 32767,  23170,  0,      -23170, -32768, -23170, 0,     23170};

/// A point between four pixels.
struct CirclePoint {
    CirclePoint(s64 radius, s32 sine, s32 cosine)
    {
        const s64 x = -radius * sine, y = radius * cosine;
        constexpr u32 one = 32768; // pixel
        left = x >> 15;
        // Rounds up instead of adding 1 to left: a point exactly on a pixel gets left == right, so
        // nothing beyond the radius is read. With radius 1 and sine 23170, x is -23170, which
        // gives left -1, right 0 and across 9598.
        right = (x + one - 1) >> 15;
        top = y >> 15;
        bottom = (y + one - 1) >> 15;
        const u32 across = u32(x & (one - 1)), down = u32(y & (one - 1));
        weights[0] = (one - down) * (one - across) >> 6;
        weights[1] = (one - down) * across >> 6;
        weights[2] = down * (one - across) >> 6;
        weights[3] = down * across >> 6;
    }
    s64 left, right, top, bottom;
    u32 weights[4]; // together nearly 2^24
};

/// Sets a bit in the codes of the pixels that are not brighter than the point.
static void addPoint(const CirclePoint& point, u8 bit, const u8* top, const u8* bottom, const u8* pixels, std::size_t count,
                     u8* __restrict codes)
{
    const u8 *const a = top + point.left, *const b = top + point.right;
    const u8 *const c = bottom + point.left, *const d = bottom + point.right;
    const u32 u = point.weights[0], v = point.weights[1], w = point.weights[2], z = point.weights[3];
    constexpr u32 lostByWeights = 4 * 255; // at most, since each was rounded down
    forEach(count, [=](std::size_t x) {
        // In a flat area the rounded weights can bring the sum just below the pixel's own value;
        // the addition makes such points count as equal. The largest sum, 255 * 2^24 + 1020, still
        // fits in 32 bits.
        const u32 brightness = u * a[x] + v * b[x] + w * c[x] + z * d[x] + lostByWeights;
        codes[x] |= brightness >= u32(pixels[x]) << 24 ? bit : u8(0);
    });
}

/// Writes the codes of the pixels that are `radius` away from the edges.
extern "C" s32 zelGLBPu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 radius, u32 neighbors, u8* dst,
                          u32 dstStride)
{
    if (neighbors < 1 || neighbors > 8) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t r = radius;
    // No pixel is far enough from the edges, so dst stays untouched.
    if (srcWidth <= 2 * r || srcHeight <= 2 * r) return ZELVI_SUCCESS;
    const std::size_t count = srcWidth - 2 * r;
    for (std::size_t y = r; y < srcHeight - r; ++y) {
        u8* const codes = dst + (y - r) * dstStride;
        // addPoint sets bits but does not clear them.
        std::memset(codes, 0, count);
        for (std::size_t i = 0; i < neighbors; ++i) {
            // For 4 neighbours these are the entries 6 to 9.
            const std::size_t place = std::size_t(IND_T[neighbors - 1]) + i;
            const CirclePoint point(radius, SINTQ[place], COSTQ[place]);
            const auto rowAt = [=](s64 offset) { return src + (s64(y) + offset) * srcStride + r; };
            addPoint(point, u8(1 << i), rowAt(point.top), rowAt(point.bottom), rowAt(0), count, codes);
        }
    }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelGLBPu8C, zelGLBPu8V)
