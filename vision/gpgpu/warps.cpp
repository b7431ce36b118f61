// GPU drivers of the warps, the patches and the remap.
#include "vision/gpgpu/frame.h"
#include <cmath>

using namespace zel::gpu;

static constexpr u32 fixedOne = 1 << 16; // 1 as a number with 16 fraction bits

// ---- Warps: an item for each pixel of the destination ----------------------------------------

struct Sizes {
    u32 srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride;
};

template <class... V>
static s32 warp(u32 kernel, const char* argumentText, u32 channels, const u8* src, u8* dst, const Sizes& sizes,
                const V&... values)
{
    const bool fit = fits(u64(sizes.srcWidth) * channels, sizes.srcStride) && fits(sizes.srcHeight) &&
                     fits(u64(sizes.dstWidth) * channels, sizes.dstStride);
    if (!fit || sizes.dstWidth < 8 || sizes.dstHeight < 8) return refused;
    const Texts texts{"Failed to unmap mem obj.", "Failed to create kernels .", argumentText, "Failed to run kernel!"};
    const auto notReturned = [](cl_int) { return 1; };
    return run({kernel, {sizes.dstWidth, sizes.dstHeight}, {}, texts, notReturned}, src, dst, u16(sizes.srcWidth),
               u16(sizes.srcHeight), u16(sizes.srcStride), u16(sizes.dstStride), values...);
}

static s32 warpPerspective(u32 kernel, u32 channels, const u8* src, u8* dst, const Sizes& sizes, const f32* matrix)
{
    std::array<f32, 16> padded{}; // a float16 for the kernel
    std::copy_n(matrix, 9, padded.data());
    return warp(kernel, "Failed to setup warp kernel argments %d.", channels, src, dst, sizes, padded);
}

ZEL_API s32 zelGpuWarpPerspectiveu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                    u32 dstHeight, u32 dstStride, const f32* matrix)
{
    const Sizes sizes{srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride};
    return warpPerspective(kernelNamed("WarpPerspectiveu8"), 1, src, dst, sizes, matrix);
}

ZEL_API s32 zelGpu3ChannelWarpPerspectiveu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstWidth,
                                            u32 dstHeight, u32 dstStride, const f32* matrix)
{
    const Sizes sizes{srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride};
    return warpPerspective(kernelNamed("WarpPerspective3Channel"), 3, src, dst, sizes, matrix);
}

template <class... Border>
static s32 warpClipped(u32 kernel, const u8* src, u8* dst, const Sizes& sizes, const f32* matrix, Border... border)
{
    std::array<s32, 8> fixed{};
    std::transform(matrix, matrix + 6, fixed.data(), [](f32 v) { return toInt<s32>(v * fixedOne); });
    return warp(kernel, "Failed to setup affine kernel argments %d.", 1, src, dst, sizes, fixed, border...);
}

ZEL_API s32 zelGpuTransformAffineClippedu8_v2_noBorder(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                       const f32* matrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                       u32*, s32 interpolation)
{
    const u32 kernel = interpolation ? kernelNamed("affineClipBL_i") : kernelNamed("affineClipNN_i");
    return warpClipped(kernel, src, dst, {srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride}, matrix);
}

/// `border` gets the first column that lies in the source and the end of them, for each row.
ZEL_API s32 zelGpuTransformAffineClippedu8_v2_withBorder(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                         const f32* matrix, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride,
                                                         u32* border, s32 interpolation)
{
    for (u32 y = 0; y < dstHeight; ++y) { // the kernel takes the minimum and the maximum
        border[2 * y] = dstWidth;
        border[2 * y + 1] = 0;
    }
    const u32 kernel = interpolation ? kernelNamed("affineClipBL_i_border") : kernelNamed("affineClipNN_i_border");
    return warpClipped(kernel, src, dst, {srcWidth, srcHeight, srcStride, dstWidth, dstHeight, dstStride}, matrix, border);
}

ZEL_API s32 zelGpuTransformAffineClippedu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* matrix,
                                              u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride, u32* border,
                                              s32 interpolation)
{
    const auto driver = border ? zelGpuTransformAffineClippedu8_v2_withBorder : zelGpuTransformAffineClippedu8_v2_noBorder;
    return driver(src, srcWidth, srcHeight, srcStride, matrix, dst, dstWidth, dstHeight, dstStride, border, interpolation);
}

// ---- Patches: none when a corner lies outside the image ---------------------------------------

static constexpr s32 patchOutside = 1; // the result then

/// Positions with 16 fraction bits.
ZEL_API u32 ZELVITRNS_check_insideFx(const s32* position, u32 width, u32 height)
{
    const auto inside = [](s32 v, u32 size) { return v >= 0 && size && u32(v) <= (size - 1) * fixedOne; };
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

static s32 patchNotReturned(cl_int code)
{
    GPU_ERROR(code, "Failed to map dst obj to mem");
    return failed(code);
}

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
        GPU_MESSAGE("width %d, height %d\n", s32((srcWidth - 1) * fixedOne), s32((srcHeight - 1) * fixedOne));
        return patchOutside;
    }
    if (srcWidth < 8 || srcHeight < 8 || !fits(srcWidth, srcStride) || !fits(8, patchStride)) return refused;
    const Texts texts{"failed to unmap buffer", nullptr, nullptr};
    return run({kernelNamed("TransformAffine8x8"), {8, 8}, {}, texts, patchNotReturned}, src, patch,
               std::array{matrix[0], matrix[2]}, std::array{matrix[1], matrix[3]}, corners[0], u16(patchStride),
               u16(srcStride));
}

ZEL_API s32 zelGpuTransformAffineu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* middle,
                                    const f32* matrix, u8* patch, u32 patchWidth, u32 patchHeight, u32 patchStride)
{
    const Texts texts{"failed to unmap buffer", "Failed to create kernels .",
                      "Failed to setup transform affine   kernel argments 8.", "Failed to run transform affine   kernel!"};
    const Launch launch{kernelNamed("TransformAffineu8"), {patchWidth, patchHeight}, {}, texts, patchNotReturned};
    const f32 left = f32(patchWidth) * -0.5f, top = f32(patchHeight) * -0.5f;
    const auto inside = [&](u32 lastColumn, u32 lastRow) {
        for (const f32 row : {top, -top - 1})
            for (const f32 column : {left, -left - 1}) {
                const auto corner = sample(middle, matrix, column, row);
                if (!ZELVITRNS_TRANSFORMAFFINE_PATCH_CHECK_INSIDE(corner.data(), lastColumn, lastRow)) return false;
            }
        return true;
    };
    if (!srcWidth || !srcHeight || !inside(srcWidth - 1, srcHeight - 1)) return launch.report(patchOutside, "out of image ");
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
    const Texts texts{.arguments = "Failed to set argments to the kernel for RGBA8888 remap."};
    return run({kernelNamed("remapRGBA8888NNu8"), {dstWidth / 4, dstHeight}, {}, texts}, src, dst, mapX, mapY, four(srcWidth),
               four(srcHeight), four(srcStride), u16(dstStride), u16(mapStride / 4));
}
