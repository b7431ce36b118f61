// Small patches around a position, under an affine map. A patch that would leave the image is refused.
#include "vision/reference/scaling/sampling.h"

using namespace zel;

/// Positions grow by addition, from pixel to pixel and from row to row; in long patches, each strip begins at its exact place.
/// Narrow rows share a strip. `matrix` is 2x2.
static void samplePatch(const Source& src, f32 startX, f32 startY, const f32* matrix, Plane<u8> patch, Size size)
{
    const bool isLong = isLongWarp(size);
    // The matrix lies row by row: a step to the right takes its first column, a step down its
    // second.
    const f32 stepX = matrix[0], stepY = matrix[2], nextRowX = matrix[1], nextRowY = matrix[3];
    // A row wider than `strip` gives 0 here, raised to 1, and the loop over `left` cuts it into
    // pieces. The width must not be 0, which the caller sees to.
    const std::size_t rowsInStrip = std::max<std::size_t>(strip / size.width, 1);
    f32 rowX = startX, rowY = startY, x = 0, y = 0, xs[strip], ys[strip];
    Places<f32> places;
    u8 pixels[strip];
    for (std::size_t top = 0; top < size.height; top += rowsInStrip)
        for (std::size_t left = 0; left < size.width; left += strip) {
            const std::size_t rows = std::min(rowsInStrip, size.height - top), columns = std::min(strip, size.width - left);
            for (std::size_t row = 0; row < rows; ++row) {
                if (isLong) {
                    // Worked out in double precision from the start of the patch and rounded once,
                    // so errors of addition last no longer than one strip.
                    x = f32(startX + f64(left) * stepX + f64(top + row) * nextRowX);
                    y = f32(startY + f64(left) * stepY + f64(top + row) * nextRowY);
                } else if (left == 0) {
                    // Later strips of a wide row go on from the x and y that the strip before has
                    // left. This holds because such rows come one at a time: when several rows
                    // share a strip, `left` is only ever 0.
                    x = std::exchange(rowX, rowX + nextRowX);
                    y = std::exchange(rowY, rowY + nextRowY);
                }
#pragma GCC unroll 4
                for (std::size_t i = 0; i < columns; ++i) {
                    xs[row * columns + i] = std::exchange(x, x + stepX);
                    ys[row * columns + i] = std::exchange(y, y + stepY);
                }
            }
            // The rows lie in the strip without gaps, `columns` apart, so one call handles them
            // all and the copy below uses the same distance.
            findCorners(xs, ys, rows * columns, src, places);
            sampleCorners<1, truncated>(src, places, rows * columns, pixels);
            for (std::size_t row = 0; row < rows; ++row)
                std::memcpy(patch.row(top + row) + left, pixels + row * columns, columns);
        }
}

extern "C" zelStatus zelTransformAffineu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* position,
                                              const f32* affine, u8* patch, s32 patchWidth, s32 patchHeight, u32 patchStride)
{
    // The position belongs to the pixel at half the size, not to the middle between pixels: a
    // patch 8 wide reaches from -4 to 3.
    const f32 halfWidth = 0.5f * f32(patchWidth), halfHeight = 0.5f * f32(patchHeight);
    const auto across = [=](f32 x, f32 y) { return position[0] + (x * affine[0] + y * affine[1]); };
    const auto down = [=](f32 x, f32 y) { return position[1] + (x * affine[2] + y * affine[3]); };
    // An affine map turns the patch into a parallelogram, so when its four corners lie inside the
    // image, the pixels between them do too.
    for (const f32 x : {-halfWidth, halfWidth - 1})
        for (const f32 y : {-halfHeight, halfHeight - 1}) {
            const f32 u = across(x, y), v = down(x, y);
            // Written so that NaN fails the test. The sizes are widened before 1 is taken off: a
            // width of 0 gives the limit -1, and the patch is refused.
            const bool inside = u >= 0 && v >= 0 && u <= f32(s64(srcWidth) - 1) && v <= f32(s64(srcHeight) - 1);
            if (!inside) return ZELVI_ERROR_FAILURE;
        }
    // Sizes below 0 would become huge when made unsigned. This comes after the corners, so an
    // empty patch can still be refused for its position.
    if (patchWidth <= 0 || patchHeight <= 0) return ZELVI_SUCCESS;
    const Source source{
        .data = src, .width = srcWidth, .height = srcHeight, .stride = srcStride, .margin = 1, .replicates = true};
    samplePatch(source, across(-halfWidth, -halfHeight), down(-halfWidth, -halfHeight), affine, {patch, patchStride},
                {std::size_t(patchWidth), std::size_t(patchHeight)});
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelTransformAffineu8_v2C, zelTransformAffineu8_v2V)

/// Distances count 1/256, and fractions get lost.
static u8 coarse(s32 a, s32 b, s32 c, s32 d, s32 right, s32 down)
{
    // The shift rounds down, also for negative differences: from 20 to 19 at 128, -128 >> 8 is -1,
    // which gives 19. The result stays between both pixels and fits a byte.
    const s32 top = a + ((b - a) * right >> 8), bottom = c + ((d - c) * right >> 8);
    return u8(top + ((bottom - top) * down >> 8));
}

/// Position and matrix count 1/65536.
extern "C" zelStatus zelTransformAffine8x8u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s32* nPos,
                                              const s32* nAffine, u8* patch, u32 patchStride)
{
    const auto across = [=](s64 x, s64 y) { return nPos[0] + x * nAffine[0] + y * nAffine[1]; };
    const auto down = [=](s64 x, s64 y) { return nPos[1] + x * nAffine[2] + y * nAffine[3]; };
    // The last column and row in the same unit as the positions. An image without columns or rows
    // gets a negative limit, so it is refused.
    const s64 right = (s64(srcWidth) - 1) * 65536, bottom = (s64(srcHeight) - 1) * 65536;
    for (const s64 x : {-4, 3})
        for (const s64 y : {-4, 3}) {
            const s64 u = across(x, y), v = down(x, y);
            if (u < 0 || v < 0 || u > right || v > bottom) return ZELVI_ERROR_FAILURE;
        }
    Places<s32> places;
    u8 pixels[64];
    for (s64 i = 0; i < 64; ++i) {
        // `i` has to be signed, since the offsets run from -4 to 3.
        const s64 u = across(i % 8 - 4, i / 8 - 4), v = down(i % 8 - 4, i / 8 - 4);
        // The whole pixel, then the upper eight bits of the fraction: 163840 is 2.5 pixels and
        // gives 2 and 128.
        places.x[i] = s32(u >> 16);
        places.right[i] = u >> 8 & 255;
        places.y[i] = s32(v >> 16);
        places.down[i] = v >> 8 & 255;
        // The corners have been tested, so each of the 64 positions counts as inside.
        places.inside[i] = -1;
    }
    const Source source{.data = src, .width = srcWidth, .height = srcHeight, .stride = srcStride, .replicates = true};
    sampleCorners<1, coarse>(source, places, 64, pixels);
    for (std::size_t y = 0; y < 8; ++y) std::memcpy(Plane{patch, patchStride}.row(y), pixels + 8 * y, 8);
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelTransformAffine8x8u8C, zelTransformAffine8x8u8V)
