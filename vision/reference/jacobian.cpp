// One step of bringing an image onto another one by a turn and a shift.
#include "vision/core/pixels.h"

using namespace zel;

/// The equations for a shift in x, in y, and a turn around the centre of the region; below the diagonal are zeros. Rows 2y and
/// 2y + 1 of `warpedBorder` are the first column of row y and the one behind its last. Gradients lie as far apart as pixels.
extern "C" void zelJacobianSE2f32C(const u8* warpedImage, const u16* warpedBorder, const u8* targetImage, const s16* targetDX,
                                   const s16* targetDY, u32 imageWidth, u32 imageHeight, u32 targetStride, f32* sumJTJ,
                                   f32* sumJTE, f32* sumError, u32* numPixels)
{
    if (imageWidth % 2 || imageHeight % 2) return;
    s64 xx = 0, xy = 0, xt = 0, yy = 0, yt = 0, tt = 0, ex = 0, ey = 0, et = 0, error = 0;
    u32 count = 0;
    for (std::size_t row = 1; row + 1 < imageHeight; ++row) {
        const u16* const spans = warpedBorder + 2 * row;
        const s32 first = std::max({spans[0] + 1, s32{spans[-2]}, s32{spans[2]}});
        const s32 end = std::min({spans[1] - 1, s32{spans[-1]}, s32{spans[3]}, s32(imageWidth) - 1});
        if (end <= first) continue;
        count += u32(end - first);
        const std::size_t start = row * targetStride;
        const u8 *const image = warpedImage + start, *const target = targetImage + start;
        const u8 *const above = image - targetStride, *const below = image + targetStride;
        const s16 *const dx = targetDX + start, *const dy = targetDY + start;
        const s32 centre = s32(imageWidth / 2), y = s32(row) - s32(imageHeight / 2);
        for (s32 column = first; column < end; ++column) {
            const s32 gx = image[column + 1] - image[column - 1] + dx[column];
            const s32 gy = below[column] - above[column] + dy[column];
            const s32 turn = (column - centre) * gy - y * gx;
            const s32 difference = image[column] - target[column];
            xx += s64{gx} * gx, xy += s64{gx} * gy, xt += s64{gx} * turn;
            yy += s64{gy} * gy, yt += s64{gy} * turn, tt += s64{turn} * turn;
            ex += s64{difference} * gx, ey += s64{difference} * gy, et += s64{difference} * turn, error += std::abs(difference);
        }
    }
    constexpr f32 scale = 1.53787e-5f;   // pixels from 0 to 1
    const s64 matrix[9] = {xx, xy, xt, 0, yy, yt, 0, 0, tt}, vector[3] = {ex, ey, et};
    for (int i = 0; i < 9; ++i) sumJTJ[i] = f32(matrix[i]) * scale;
    for (int i = 0; i < 3; ++i) sumJTE[i] = f32(vector[i]) * scale;
    *sumError = f32(error) * 0.003921569f;
    *numPixels = count;
}
ZEL_SAME(zelJacobianSE2f32C, zelJacobianSE2f32V)
