// FAST corners: pixels that are darker, or brighter, than nine neighbours in a row on a circle of sixteen.
#include "kernels/kernel_frame.h"
#include "vision/reference/features/fast.h"

namespace tvk::openvx {

// ---- The detector ----------------------------------------------------------------------------

constexpr u32 radius = 3; // of the circle

/// Of neighbouring corners only the strongest counts, the last one of equals.
static bool isStrongest(const u8* above, const u8* here, const u8* below, std::size_t x)
{
    const u8 s = here[x];
    return s >= above[x - 1] && s >= above[x] && s >= above[x + 1] && s >= here[x - 1] && s > here[x + 1] && s > below[x - 1] &&
           s > below[x] && s > below[x + 1];
}

/// Finds at most `capacity` corners, in raster order. Their strength is the largest threshold at which they still are corners;
/// those with 0 don't count.
ZEL_API zelStatus hdnFastCornersu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 threshold, u32 nonMaxSuppression,
                                   u32 capacity, u32* numCorners, vx_keypoint_t* corners)
{
    *numCorners = 0;
    if (width <= 2 * radius || height <= 2 * radius || threshold > 254) return ZELVI_SUCCESS;
    Scratch<u8> rows(3 * std::size_t(width));
    if (!rows) return ZELVI_ERROR_NO_MEMORY;
    std::memset(rows.data(), 0, 3 * std::size_t(width));
    u8 *above = rows.data(), *here = above + width, *below = here + width; // contrasts, which are strength + 1
    s32 offsets[16];
    make_offsets(offsets, s32(srcStride));
    const u8 least = u8(std::max(threshold, 1u));

    for (u32 y = radius; y <= height - radius; ++y) { // the contrasts of row y, then the corners of the row before
        const u8* const pixels = src + std::size_t(y) * srcStride + radius;
        if (y < height - radius) zel::findContrasts<9>(pixels, width - 2 * radius, offsets, least, below + radius);
        else std::memset(below, 0, width);
        zel::forMarked(here, width, [&](std::size_t x) {
            if (*numCorners == capacity || (nonMaxSuppression && !isStrongest(above, here, below, x))) return;
            corners[(*numCorners)++] = {.x = s32(x),
                                        .y = s32(y - 1),
                                        .strength = f32(here[x] - 1),
                                        .scale = 0,
                                        .orientation = 0,
                                        .tracking_status = 1,
                                        .error = 0};
        });
        std::swap(above, here);
        std::swap(here, below);
    }
    return ZELVI_SUCCESS;
}

ZEL_API u32 fastcornersu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 threshold,
                          u32 nonMaxSuppression, u32 capacity, u32* numCorners, vx_keypoint_t* corners)
{
    if (!src || !numCorners || !corners) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return hdnFastCornersu8(src, width, height, srcStride, threshold, nonMaxSuppression, capacity, numCorners, corners);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runFastCorners(contextMode mode, const Image& in, f32 strength, vx_bool suppress, Array& corners,
                                Scalar* count)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto find = [&](contextMode m, vx_keypoint_t* first, u32 capacity, u32* found) {
        return fastcornersu8(m, s.data, in.width, in.height, s.stride, u32(toInt<s32>(strength)), u32(suppress), capacity,
                             found, first);
    };
    return fillArray<vx_keypoint_t>(dspIfMultiplesOf8(mode, {in.width}), corners, count, find);
}

static void fastCornersInputValidator(const Arguments& args)
{
    const f32 strength = args.value<f32>(1);
    const vx_bool suppress = args.value<vx_bool>(2);
    require(strength > 0 && strength < 256 && (suppress == 0 || suppress == 1));
}

extern constinit const StockKernelNative g_kernelFastCorners{
    .name = "org.khronos.openvx.fast_corners",
    .enumeration = VX_KERNEL_FAST_CORNERS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // strength
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_BOOL},    // non-maximum suppression
            {3, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_KEYPOINT},
            {4, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = passAll<runFastCorners>,
    .checkInputs = fastCornersInputValidator,
};

VX_EXPORT vx_status vxuTvkFastCorners(contextMode mode, vx_context, vx_image input, vx_scalar strength, vx_bool suppress,
                                      vx_array corners, vx_scalar count)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        const f32 threshold = checked(strength).getValue<f32>();
        return runFastCorners(mode, in, threshold, suppress, checked(corners), count ? &checked(count) : nullptr);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuFastCorners(vx_context context, vx_image input, vx_scalar strength, vx_bool suppress, vx_array corners,
                                vx_scalar count)
{
    return runImmediate(vxuTvkFastCorners, context, input, strength, suppress, corners, count);
}

VX_API vx_node vxFastCornersNode(vx_graph graph, vx_image input, vx_scalar strength, vx_bool suppress, vx_array corners,
                                 vx_scalar count)
{
    return makeNode(graph, g_kernelFastCorners, {input, strength, suppress, corners, count});
}
