// Convolutions: correlations with the kernel turned by half a turn, for images with a border.
#include "vision/reference/filters/convolution.h"
#include "vision/core/scratch.h"
#include "vision/core/window.h"
#include "vision/reference/filters/correlation.h"
#include <cstdlib>
#include <span>

using namespace zel;

// Convolves images of bytes by copying them into a frame, so that no window needs an edge case,
// and then correlating with the kernel read backwards. The rectangular filters leave both steps to
// `convolve` and differ in the type of dst, the rounding and the border. The separable filter
// builds the frame itself and makes each row in two passes: down into a line of sums, then across
// that line into dst. No pixel is written before the whole source has been copied.
void PadImageu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 M, u32 N, zelBorderType borderType,
                u8 borderValue)
{
    // An M of 4 adds as many columns as an M of 5, two on each side. An empty image writes
    // nothing.
    copyFramed<1>(Plane{src, srcStride}, srcWidth, srcHeight, dst, M / 2, N / 2, borderType, borderValue);
}

// ---- Rectangular kernels ---------------------------------------------------------------------

extern "C" zelStatus zelFilterConvolveMxNu8C(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                             u32 srcStride, u8* dst, u32 dstStride, zelBorderType border, u8 value)
{
    // Halves go up: a sum of 24 with shift 4 becomes 2. For an even M the window reaches further
    // to the left: with M = 4 it covers x - 2 to x + 1.
    return convolve<PortableSums>(kernel, M, N, {Scaling::rounded, shift}, {src, srcStride}, width, height,
                                  Plane{dst, dstStride}, border, value);
}
ZEL_NEON(zelFilterConvolveMxNu8C, zelFilterConvolveMxNu8V)

extern "C" zelStatus zelFilterConvolveMxNu8s16C(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 width, u32 height,
                                                u32 srcStride, s16* dst, u32 dstStride, zelBorderType border, u8 value)
{
    // The type of dst alone sets the clamp to 16 bits, so negative sums survive.
    return convolve<PortableSums>(kernel, M, N, {Scaling::rounded, shift}, {src, srcStride}, width, height,
                                  Plane{dst, dstStride}, border, value);
}
ZEL_NEON(zelFilterConvolveMxNu8s16C, zelFilterConvolveMxNu8s16V)

extern "C" zelStatus convolveRoundingDownC(const s16* kernel, u32 M, u32 N, s8 shift, Plane<const u8> src, u32 width,
                                           u32 height, Plane<u8> dst)
{
    // Here 24 with shift 4 becomes 1. The last argument has no effect, as a replicated border
    // ignores it.
    return convolve<PortableSums>(kernel, M, N, {Scaling::roundedDown, shift}, src, width, height, dst, ZELVI_BORDER_REPLICATE,
                                  0);
}
ZEL_NEON(convolveRoundingDownC, convolveRoundingDownV)

// ---- A kernel for the columns and one for the rows -------------------------------------------

using Kernel = std::span<const s16>;

// Times the largest input, this bounds the kernel's sums, partial ones too: for {-1, 2, -1} it is
// 4.
static s64 magnitude(Kernel kernel)
{
    s64 sum = 0;
    for (s64 weight : kernel) sum += std::abs(weight);
    return sum;
}

/// Convolves parts of an image that has a frame. Sum holds every number on the way.
template <class Sum>
static zelStatus convolveAreas(Kernel across, Kernel down, Plane<const u8> framed, std::span<const Area> areas, Plane<s16> dst)
{
    // One byte per pixel makes the stride the number of framed columns, enough for an area and its
    // margins.
    const Scratch<Sum> line(framed.stride);
    if (!line) return ZELVI_ERROR_NO_MEMORY;
    for (const Area& area : areas)
        for (std::size_t y = area.top; y < area.bottom; ++y) {
            const std::size_t width = area.right - area.left;
            // Row y of the frame is row y - top of the image, where the window of pixel y begins.
            // The additional columns are the margins that the second pass reads.
            correlate<Sum>([=](std::size_t i, std::size_t) { return down.rbegin()[i]; }, 1, down.size(),
                           Plane<const u8>{framed.row(y) + area.left, framed.stride}, width + across.size() / 2 * 2, 1,
                           Plane<Sum>{line.data(), 0}, [](Sum sum) { return sum; });
            correlate<Sum>([=](std::size_t, std::size_t j) { return across.rbegin()[j]; }, across.size(), 1,
                           Plane<const Sum>{line.data(), 0}, width, 1, Plane<s16>{dst.row(y) + area.left, 0},
                           clampTo<s16, s32>);
        }
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelFilterConvSepMxNs16C(const u8* src, u32 width, u32 height, u32 srcStride, const s16* xKnl, u32 xKnlSize,
                                             zelKernelSymmetry xKnlSymm, const s16* yKnl, u32 yKnlSize,
                                             zelKernelSymmetry yKnlSymm, s16* dst, u32 dstStride, zelBorderType border,
                                             u8 value, zelFilterRegion region)
{
    const bool all = region == ZELVI_FILTER_REGION_ALL, frameOnly = region == ZELVI_FILTER_REGION_BORDER;
    // The symmetries are only checked; the passes read all weights regardless.
    const bool knownForms = xKnlSymm <= ZELVI_KERNEL_ANTISYMMETRIC_X &&
                            (!yKnlSymm || yKnlSymm == ZELVI_KERNEL_SYMMETRIC_Y || yKnlSymm == ZELVI_KERNEL_ANTISYMMETRIC_Y);
    if (region > ZELVI_FILTER_REGION_INTERIOR || (frameOnly && border == ZELVI_BORDER_UNDEFINED)) return ZELVI_SUCCESS;
    if ((all || frameOnly) && border > ZELVI_BORDER_REPLICATE) return ZELVI_ERROR_BAD_PARAMETER;
    if (!frameOnly && !knownForms) return ZELVI_ERROR_BAD_PARAMETER;

    const std::size_t left = xKnlSize / 2, top = yKnlSize / 2, framedWidth = width + 2 * left;
    // Areas that stay zero have no rows and are skipped. Without a border, an 8 x 6 image with 5
    // and 3 taps gets {2, 1, 6, 5}.
    std::array<Area, 4> areas{};
    if (frameOnly) areas = frameOf(width, height, left, top);
    else if (all && border != ZELVI_BORDER_UNDEFINED) areas[0] = {0, 0, width, height};
    else if (width > 2 * left && height > 2 * top) areas[0] = {left, top, width - left, height - top};

    const Scratch<u8> framed(framedWidth * (height + 2 * top));
    if (!framed) return ZELVI_ERROR_NO_MEMORY;
    PadImageu8(src, width, height, srcStride, framed.data(), xKnlSize, yKnlSize, border, value);
    const Kernel across(xKnl, xKnlSize), down(yKnl, yKnlSize);
    // Weights {1, 2, 1} both ways give 4 * 4 * 255 = 4080, so s16 holds every sum; {1, 4, 6, 4, 1}
    // gives 65280 and needs s32. If one kernel is all zeros, sums of the other may wrap, but the
    // result is 0 anyway.
    const auto run = magnitude(across) * magnitude(down) * 255 <= 32767 ? convolveAreas<s16> : convolveAreas<s32>;
    return run(across, down, {framed.data(), u32(framedWidth)}, areas, {dst, dstStride});
}
ZEL_SAME(zelFilterConvSepMxNs16C, zelFilterConvSepMxNs16V)
