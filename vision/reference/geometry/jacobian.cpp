// One step of bringing an image onto another one by a turn and a shift.
#include "vision/reference/geometry/jacobian.h"

using namespace zel;

namespace zel {
void addJacobianColumnsC(const JacobianRow& row, s32 first, s32 end, JacobianSums& sums)
{
    JacobianSums s = sums;
    for (s32 x = first; x < end; ++x) {
        const s32 gx = row.image[x + 1] - row.image[x - 1] + row.dx[x], gy = row.below[x] - row.above[x] + row.dy[x];
        const s32 turn = (x - row.centre) * gy - row.y * gx, difference = row.image[x] - row.target[x];
        s = {s.xx + s64{gx} * gx,           s.xy + s64{gx} * gy,         s.xt + s64{gx} * turn,
             s.yy + s64{gy} * gy,           s.yt + s64{gy} * turn,       s.tt + s64{turn} * turn,
             s.ex + s64{difference} * gx,   s.ey + s64{difference} * gy, s.et + s64{difference} * turn,
             s.error + std::abs(difference)};
    }
    sums = s;
}
ZEL_NEON(addJacobianColumnsC, addJacobianColumnsV)
} // namespace zel

/// The equations for a shift in x, in y, and a turn around the centre of the region; below the diagonal are zeros. Rows 2y and
/// 2y + 1 of `warpedBorder` are the first column of row y and the one behind its last. Gradients lie as far apart as pixels.
static void findEquations(AddJacobianColumns* addColumns, const u8* warpedImage, const u16* warpedBorder, const u8* targetImage,
                          const s16* targetDX, const s16* targetDY, u32 imageWidth, u32 imageHeight, u32 targetStride,
                          f32* sumJTJ, f32* sumJTE, f32* sumError, u32* numPixels)
{
    if (imageWidth % 2 || imageHeight % 2) return;
    JacobianSums sums{};
    u32 count = 0;
    for (std::size_t row = 1; row + 1 < imageHeight; ++row) {
        const u16* const spans = warpedBorder + 2 * row;
        const s32 first = std::max({spans[0] + 1, s32{spans[-2]}, s32{spans[2]}});
        const s32 end = std::min({spans[1] - 1, s32{spans[-1]}, s32{spans[3]}, s32(imageWidth) - 1});
        if (end <= first) continue;
        count += u32(end - first);
        const std::size_t start = row * targetStride;
        const u8* const image = warpedImage + start;
        addColumns({image, image - targetStride, image + targetStride, targetImage + start, targetDX + start, targetDY + start,
                    s32(imageWidth / 2), s32(row) - s32(imageHeight / 2)},
                   first, end, sums);
    }
    const auto [xx, xy, xt, yy, yt, tt, ex, ey, et, error] = sums;
    constexpr f32 oneIn255 = 0.003921569f, scale = 1.53787e-5f; // for pixels from 0 to 1, and for their products
    const s64 matrix[9] = {xx, xy, xt, 0, yy, yt, 0, 0, tt}, vector[3] = {ex, ey, et};
    for (int i = 0; i < 9; ++i) sumJTJ[i] = f32(matrix[i]) * scale;
    for (int i = 0; i < 3; ++i) sumJTE[i] = f32(vector[i]) * scale;
    *sumError = f32(error) * oneIn255;
    *numPixels = count;
}

extern "C" void zelJacobianSE2f32C(const u8* warpedImage, const u16* warpedBorder, const u8* targetImage, const s16* targetDX,
                                   const s16* targetDY, u32 imageWidth, u32 imageHeight, u32 targetStride, f32* sumJTJ,
                                   f32* sumJTE, f32* sumError, u32* numPixels)
{
    findEquations(addJacobianColumnsC, warpedImage, warpedBorder, targetImage, targetDX, targetDY, imageWidth, imageHeight,
                  targetStride, sumJTJ, sumJTE, sumError, numPixels);
}
extern "C" void zelJacobianSE2f32V(const u8* warpedImage, const u16* warpedBorder, const u8* targetImage, const s16* targetDX,
                                   const s16* targetDY, u32 imageWidth, u32 imageHeight, u32 targetStride, f32* sumJTJ,
                                   f32* sumJTE, f32* sumError, u32* numPixels)
{
    findEquations(addJacobianColumnsV, warpedImage, warpedBorder, targetImage, targetDX, targetDY, imageWidth, imageHeight,
                  targetStride, sumJTJ, sumJTE, sumError, numPixels);
}
