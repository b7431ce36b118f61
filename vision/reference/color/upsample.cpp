// Images of chroma with twice as many rows, columns, or both.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"

using namespace zel;
using core::word;

/// Calls kernel(row, result, count) for each row.
template <class Kernel> static void eachRow(Plane<const u8> src, Plane<u8> dst, u32 height, Kernel kernel, u32 count)
{
    for (u32 y = 0; y < height; ++y) kernel(src.row(y), dst.row(y), count);
}

/// Two results lie around each row. Calls kernel(row, the next row on that side, result, count) for both.
template <class Kernel> static void doubleRows(Plane<const u8> src, Plane<u8> dst, u32 height, Kernel kernel, u32 count)
{
    for (u32 y = 0; y < height; ++y) {
        kernel(src.row(y), src.row(y ? y - 1 : 0), dst.row(2 * y), count);
        kernel(src.row(y), src.row(std::min(y + 1, height - 1)), dst.row(2 * y + 1), count);
    }
}

static void blendRow(const u8* near, const u8* far, u8* dst, u32 width)
{
    word(chroma_up_vert_)(near, far, dst, width / 2); // pairs
    if (width % 2) dst[width - 1] = (3 * near[width - 1] + far[width - 1] + 2) >> 2;
}

extern "C" void zelUpsampleHorizontalu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    eachRow({src, srcStride}, {dst, dstStride}, srcHeight, word(chroma_up_hori_planar_), srcWidth);
}

extern "C" void zelUpsampleHorizontalInterleavedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                    u32 dstStride)
{
    eachRow({src, srcStride}, {dst, dstStride}, srcHeight, word(chroma_up_hori_), 2 * srcWidth);
}

extern "C" void zelUpsampleVerticalu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    doubleRows({src, srcStride}, {dst, dstStride}, srcHeight, blendRow, srcWidth);
}

extern "C" void zelUpsampleVerticalInterleavedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                  u32 dstStride)
{
    doubleRows({src, srcStride}, {dst, dstStride}, srcHeight, word(chroma_up_vert_), srcWidth);
}

extern "C" void zelUpsample2Du8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    doubleRows({src, srcStride}, {dst, dstStride}, srcHeight, word(chroma_up_2d_planar_), srcWidth);
}

extern "C" void zelUpsample2DInterleavedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    doubleRows({src, srcStride}, {dst, dstStride}, srcHeight, word(chroma_up_2d_), 2 * srcWidth);
}
