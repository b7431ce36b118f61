// GPU drivers of the warps, the patches and the remap.
#include "vision/gpgpu/frame.h"
#include <cmath>

using namespace zel::gpu;

// ---- Warps: an item for each pixel of the destination ----------------------------------------

struct Sizes {
    u32 srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride;
};

template <class... V>
static s32 warp(u32 kernel, const char* argumentText, u32 channels, const u8* src, u8* dst, const Sizes& s, const V&... values)
{
    const bool fit =
        fits(u64(s.srcWidth) * channels, s.srcStride) && fits(s.srcHeight) && fits(u64(s.dstWidth) * channels, s.dstStride);
    if (!fit || s.dstWidth < 8 || s.dstHeight < 8) return refused;
    const Texts texts{"Failed to unmap mem obj.", "Failed to create kernels .", argumentText, "Failed to run kernel!"};
    return run({kernel, {s.dstWidth, s.dstHeight}, {}, texts, [](cl_int) { return 1; }}, src, dst, u16(s.srcWidth),
               u16(s.srcHeight), u16(s.srcStride), u16(s.dstStride), values...);
}

#define PERSPECTIVE(function, kernel, channels)                                                                           \
    ZEL_API s32 function(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth, u32 dstHeight, \
                         u32 dstStride, const f32* matrix)                                                                \
    {                                                                                                                     \
        std::array<f32, 16> padded{};                                                                                     \
        std::copy_n(matrix, 9, padded.data());                                                                            \
        return warp(kernel, "Failed to setup warp kernel argments %d.", channels, src, dst,                               \
                    {srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride}, padded);                            \
    }
PERSPECTIVE(zelGpuWarpPerspectiveu8, 44, 1)
PERSPECTIVE(zelGpu3ChannelWarpPerspectiveu8, 45, 3)

template <class... Border>
static s32 warpClipped(u32 kernel, const u8* src, u8* dst, const Sizes& sizes, const f32* matrix, Border... border)
{
    std::array<s32, 8> fixed{};
    std::transform(matrix, matrix + 6, fixed.data(), [](f32 v) { return toInt<s32>(v * 65536); });
    return warp(kernel, "Failed to setup affine kernel argments %d.", 1, src, dst, sizes, fixed, border...);
}
ZEL_API s32 zelGpuTransformAffineClippedu8_v2_noBorder(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                       const f32* matrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                       u32*, s32 interpolation)
{
    return warpClipped(interpolation ? 27 : 28, src, dst, {srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride},
                       matrix);
}
/// `border` gets the first column that lies in the source and the end of them, for each row.
ZEL_API s32 zelGpuTransformAffineClippedu8_v2_withBorder(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                         const f32* matrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                         u32* border, s32 interpolation)
{
    for (u32 y = 0; y < dstHeight; ++y) border[2 * y] = dstWidth, border[2 * y + 1] = 0;
    return warpClipped(interpolation ? 29 : 30, src, dst, {srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride},
                       matrix, border);
}
ZEL_API s32 zelGpuTransformAffineClippedu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix,
                                              u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* border,
                                              s32 interpolation)
{
    const auto driver = border ? zelGpuTransformAffineClippedu8_v2_withBorder : zelGpuTransformAffineClippedu8_v2_noBorder;
    return driver(src, srcWidth, srcHeight, srcStride, matrix, dst, dstWidth, dstHeight, dstStride, border, interpolation);
}

// ---- Patches: none when a corner lies outside the image ---------------------------------------

/// Positions with 16 fraction bits.
ZEL_API u32 ZELVITRNS_check_insideFx(const s32* position, u32 width, u32 height)
{
    const auto inside = [](s32 v, u32 size) { return v >= 0 && size && u32(v) <= (size - 1) * 65536; };
    return inside(position[0], width) && inside(position[1], height);
}
ZEL_API u32 ZELVITRNS_TRANSFORMAFFINE_PATCH_CHECK_INSIDE(const f32* position, u32 width, u32 height)
{
    return position[0] >= 0 && position[0] <= f32(width) && position[1] >= 0 && position[1] <= f32(height);
}

/// The position of a patch's pixel in the source. The columns and rows count from the middle of the patch.
template <class T> static std::array<T, 2> sample(const auto* middle, const auto* matrix, T column, T row)
{
    return {middle[0] + matrix[0] * column + matrix[1] * row, middle[1] + matrix[2] * column + matrix[3] * row};
}

static s32 patchNotReturned(cl_int code) { return GPU_ERROR(code, "Failed to map dst obj to mem"), failed(code); }

ZEL_API s32 zelGpuTransformAffine8x8u8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const s32* middle,
                                       const s32* matrix, u8* patch, u32 patchStride)
{
    std::array<s32, 2> corners[4];
    bool inside = true;
    for (u32 i = 0; i < 4; ++i) {
        const auto exact = sample<s64>(middle, matrix, i % 2 ? 3 : -4, i / 2 ? 3 : -4); // 64 bits: nothing wraps into the image
        corners[i] = {s32(exact[0]), s32(exact[1])};
        inside &= corners[i][0] == exact[0] && corners[i][1] == exact[1] &&
                  ZELVITRNS_check_insideFx(corners[i].data(), srcWidth, srcHeight);
    }
    if (!inside) {
        const auto& [first, right, below, last] = corners;
        GPU_MESSAGE("pos x=%d,y=%d   posR x=%d,y=%d   posT x=%d,y=%d   posRT x=%d,y=%d\n", first[0], first[1], right[0],
                    right[1], below[0], below[1], last[0], last[1]);
        GPU_MESSAGE("dirR %d,%d, dirT %d,%d\n", matrix[0], matrix[2], matrix[1], matrix[3]);
        GPU_MESSAGE("width %d, height %d\n", s32((srcWidth - 1) * 65536), s32((srcHeight - 1) * 65536));
        return 1;
    }
    if (srcWidth < 8 || srcHeight < 8 || !fits(srcWidth, srcStride) || !fits(8, patchStride)) return refused;
    return run({85, {8, 8}, {}, {"failed to unmap buffer", nullptr, nullptr}, patchNotReturned}, src, patch,
               std::array{matrix[0], matrix[2]}, std::array{matrix[1], matrix[3]}, corners[0], u16(patchStride),
               u16(srcStride));
}

ZEL_API s32 zelGpuTransformAffineu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* middle,
                                    const f32* matrix, u8* patch, u32 patchWidth, u32 patchHeight, u32 patchStride)
{
    const Texts texts{"failed to unmap buffer", "Failed to create kernels .",
                      "Failed to setup transform affine   kernel argments 8.", "Failed to run transform affine   kernel!"};
    const Launch launch{86, {patchWidth, patchHeight}, {}, texts, patchNotReturned};
    const f32 left = f32(patchWidth) * -0.5f, top = f32(patchHeight) * -0.5f;
    const auto inside = [&](u32 lastColumn, u32 lastRow) {
        for (const f32 row : {top, -top - 1})
            for (const f32 column : {left, -left - 1}) {
                const auto corner = sample(middle, matrix, column, row);
                if (!ZELVITRNS_TRANSFORMAFFINE_PATCH_CHECK_INSIDE(corner.data(), lastColumn, lastRow)) return false;
            }
        return true;
    };
    if (!srcWidth || !srcHeight || !inside(srcWidth - 1, srcHeight - 1)) return launch.report(1, "out of image ");
    // The GPU may round a position up. Patches that touch the last column or row are the CPU's.
    if (srcWidth == 1 || srcHeight == 1 || !inside(srcWidth - 2, srcHeight - 2)) return refused;
    if (!fits(srcWidth, srcStride) || !fits(patchWidth, patchStride)) return refused;
    return run(launch, src, patch, std::array{matrix[0], matrix[2]}, std::array{matrix[1], matrix[3]},
               sample(middle, matrix, left, top), u16(patchStride), u16(srcStride));
}

// ---- Remap: an item makes four pixels --------------------------------------------------------

ZEL_API s32 zelGpuRemapRGBA8888NNu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, const f32* mapX, const f32* mapY, u32 mapStride)
{
    if ((dstWidth | srcStride | dstStride | mapStride) % 4 || !fits(4ull * dstWidth, dstStride) ||
        !fits(dstWidth, mapStride / 4))
        return refused;
    const auto four = [](u32 v) { return std::array{v, v, v, v}; };
    return run({109, {dstWidth / 4, dstHeight}, {}, {.arguments = "Failed to set argments to the kernel for RGBA8888 remap."}},
               src, dst, mapX, mapY, four(srcWidth), four(srcHeight), four(srcStride), u16(dstStride), u16(mapStride / 4));
}
