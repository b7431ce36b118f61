// Small turned patches, 8 pixels a step.
#include "vision/reference/features/patch.h"
#include "vision/simdu/gather.h"
#include <algorithm>

using namespace zel::simd;

/// Blends eight columns of a patch, row after row. Of the distances from the source pixels only the bits of `precision` count.
template <std::size_t rows>
static void sampleColumns(const u8* src, u32 srcStride, EightPositions positions, u32 nextRowX, u32 nextRowY, u16 precision,
                          u8* dst, std::size_t dstStride)
{
    // Halved, a distance fits a signed lane: 0xFFFF becomes 0x7FFF instead of -1.
    const auto share = [=](uint16x8_t distance) { return vreinterpretq_s16_u16((distance & precision) >> 1); };
    u32 offsets[rows][8];
    int16x8_t right[rows], down[rows];
    for (std::size_t y = 0; y < rows; ++y) {
        // Offsets and distances belong to the current row, so they are stored before the positions
        // move on.
        positions.storeOffsets(srcStride, offsets[y]);
        right[y] = share(positions.right());
        down[y] = share(positions.down());
        positions.move(nextRowX, nextRowY);
    }
#pragma GCC unroll 1
    for (std::size_t y = 0; y < rows; ++y) vst1_u8(dst + y * dstStride, blendAt(src, srcStride, offsets[y], right[y], down[y]));
}

extern "C" void zelCopyRotated17x17u8V(const u8* src, u8* dst, s32 orientation)
{
    // The middle is pixel 12 of 25. A corner of the result lies at most 8 * 1.414 = 11.3 pixels
    // from it on either axis, so positions stay between 0.7 and 23.3, and the right and lower
    // neighbours still exist at any angle.
    constexpr s32 srcSize = 25, size = 17, middle = srcSize / 2 << 16;
    constexpr u16 allBits = 0xFFFF;
    const Phasor phasor = phasorOf(orientation);
    const s32 cosine = 4 * phasor.cosine, sine = 4 * phasor.sine; // times 65536
    // Eight positions from one pixel of the result on. Column 8, row 8 falls on the middle for any
    // angle. The caller chooses the direction, so a line can run along a row or down a column.
    const auto lineFrom = [=](s32 column, s32 row, s32 stepX, s32 stepY) {
        const s32 x = column - size / 2, y = row - size / 2;
        return EightPositions(u32(middle + x * cosine - y * sine), u32(middle + x * sine + y * cosine), u32(stepX), u32(stepY));
    };
    // One row down in the result is (-sine, cosine) in the source. The two rounds fill columns 0
    // to 15.
    for (const s32 left : {0, 8})
        sampleColumns<size>(src, srcSize, lineFrom(left, 0, cosine, sine), u32(-sine), u32(cosine), allBits, dst + left, size);

    u8 lastColumn[size]; // in three steps down, of which the last two overlap
    // Here the eight positions run down column 16, from rows 0, 8 and 9. A step stores its bytes
    // side by side, hence the buffer.
    for (const s32 top : {0, 8, size - 8})
        sampleColumns<1>(src, srcSize, lineFrom(size - 1, top, -sine, cosine), 0, 0, allBits, lastColumn + top, 0);
    for (s32 y = 0; y < size; ++y) dst[y * size + size - 1] = lastColumn[y];
}

/// Patches that touch the last column or row, or leave the image, are left to the portable version.
extern "C" zelStatus zelTransformAffine8x8u8V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s32* nPos,
                                              const s32* nAffine, u8* patch, u32 patchStride)
{
    // The extremes lie at the corners of the patch, -4 to 3 steps from the centre. With centre 10
    // and a step of one pixel, columns 6 to 13 are read along with neighbour 14, so the size must
    // be at least 15. In 64 bits the products can't overflow.
    const auto staysWithin = [](s64 centre, s64 across, s64 down, u32 size) {
        const s64 least = centre + std::min(-4 * across, 3 * across) + std::min(-4 * down, 3 * down);
        const s64 most = centre + std::max(-4 * across, 3 * across) + std::max(-4 * down, 3 * down);
        return least >= 0 && most < (s64(size) - 1) * 65536;
    };
    if (!staysWithin(nPos[0], nAffine[0], nAffine[1], srcWidth) || !staysWithin(nPos[1], nAffine[2], nAffine[3], srcHeight) ||
        !fitsPositions(srcWidth, srcHeight, srcStride))
        return zelTransformAffine8x8u8C(src, srcWidth, srcHeight, srcStride, nPos, nAffine, patch, patchStride);

    constexpr u16 upperByte = 0xFF00;
    // Begins four columns and four rows before the centre. nAffine[0] and [2] are the step to the
    // next column, [1] and [3] the one to the next row.
    const EightPositions firstRow(u32(nPos[0] - 4 * (nAffine[0] + nAffine[1])), u32(nPos[1] - 4 * (nAffine[2] + nAffine[3])),
                                  u32(nAffine[0]), u32(nAffine[2]));
    sampleColumns<8>(src, srcStride, firstRow, u32(nAffine[1]), u32(nAffine[3]), upperByte, patch, patchStride);
    return ZELVI_SUCCESS;
}
