// Tables of sums: each element is the sum over all pixels above and to the left of it, so that four elements give the sum of
// any rectangle. These are the functions that exist in two versions. A file says how its version's names end, includes this,
// and defines addRow().
#pragma once
#include "vision/core/pixels.h"

using namespace zel;

/// What is added up: all bytes, their squares, or the first or second byte of each pair.
enum Term { pixels, squares, firsts, seconds };

template <Term term> static u32 termAt(const u8* src, std::size_t x)
{
    return term == squares ? src[x] * src[x] : term == pixels ? src[x] : src[2 * x + (term == seconds)];
}

/// out[x] = above[x] + term 0 + ... + term x. Both may be the same row.
template <Term term, class T> static void addRow(const u8* src, std::size_t count, const T* above, T* out);

/// Each sum includes its own pixel.
template <Term term, class T> static void integrate(Plane<const u8> src, u32 width, u32 height, Plane<T> sums)
{
    if (height) std::fill_n(sums.data, width, 0);
    for (u32 y = 0; y < height; ++y) addRow<term>(src.row(y), width, sums.row(y ? y - 1 : 0), sums.row(y));
}

/// The same behind a row and a column of zeros.
template <Term term> static void integrateBehindZeros(Plane<const u8> src, u32 width, u32 height, Plane<u32> table)
{
    std::fill_n(table.data, std::size_t{width} + 1, 0);
    for (u32 y = 1; y <= height; ++y) *table.row(y) = 0;
    integrate<term>(src, width, height, Plane<u32>{table.row(1) + 1, table.stride});
}

extern "C" void VERSION(zelIntegrateImageu8_v2)(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dst,
                                                u32 dstStride)
{
    integrateBehindZeros<pixels>({src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}

extern "C" void VERSION(integrateu8)(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dst, u32 dstStride)
{
    integrate<pixels>({src, srcStride}, srcWidth, srcHeight, Plane<u32>{dst, dstStride});
}

extern "C" void VERSION(zelIntegrateImageu8u64)(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dstIntgrl,
                                                u64* dstIntgrlSqrd, u32 dstIntgrlStride, u32 dstIntgrlSqrdStride)
{
    integrate<pixels>({src, srcStride}, srcWidth, srcHeight, Plane<u32>{dstIntgrl, dstIntgrlStride});
    integrate<squares>({src, srcStride}, srcWidth, srcHeight, Plane<u64>{dstIntgrlSqrd, dstIntgrlSqrdStride});
}

/// Tables whose rows are too short for the image get their zeros only.
extern "C" void VERSION(zelIntegrateImageYCbCr420PseudoPlanaru8)(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight,
                                                                 u32 srcYStride, u32 srcCStride, u32* integralY,
                                                                 u32* integralCb, u32* integralCr, u32 integralYStride,
                                                                 u32 integralCbStride, u32 integralCrStride)
{
    const u32 columns = srcWidth / 2, needed = 4 * (columns + 1);
    const u32 rowsY = integralYStride >= 4 * (srcWidth + 1) ? srcHeight : 0;
    const u32 rowsC = integralCbStride >= needed && integralCrStride >= needed ? rowsY / 2 : 0;
    integrateBehindZeros<pixels>({srcY, srcYStride}, srcWidth, rowsY, {integralY, integralYStride});
    integrateBehindZeros<firsts>({srcC, srcCStride}, columns, rowsC, {integralCb, integralCbStride});
    integrateBehindZeros<seconds>({srcC, srcCStride}, columns, rowsC, {integralCr, integralCrStride});
}

extern "C" zelStatus VERSION(zelIntegratePatchu8_v3)(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32 patchW,
                                                     u32 patchH, u32* intgrl, u32 intgrlStride, u32* intgrlSqrd,
                                                     u32 intgrlSqrdStride)
{
    const Plane<const u8> patch{src + std::ptrdiff_t{patchY} * srcStride + patchX, srcStride};
    integrateBehindZeros<pixels>(patch, patchW, patchH, {intgrl, intgrlStride});
    integrateBehindZeros<squares>(patch, patchW, patchH, {intgrlSqrd, intgrlSqrdStride});
    return ZELVI_SUCCESS;
}

extern "C" void VERSION(zelIntegratePatchu8)(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s32 patchX, s32 patchY,
                                             u32 patchW, u32 patchH, u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    const u32 stride = 4 * (patchW + 1);
    VERSION(zelIntegratePatchu8_v3)
    (src, srcWidth, srcHeight, srcStride, patchX, patchY, patchW, patchH, intgrlImgOut, stride, intgrlSqrdImgOut, stride);
}
