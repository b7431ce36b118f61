// The vendor kernels that flip, turn, warp and scale images. The functions of the vision library say what is right.
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

namespace {

struct VendorShapes : VendorKernelTest {
    vx_image image(u32 width, u32 height, u32 format = U008) { return create<vx_image>(c, width, height, format); }
    static u8& at(vx_image image, u32 x, u32 y) { return *object(image)->planes[0].at(x, y); }

    const vx_context c = handleOf<vx_context>(&context);
};

constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};

} // namespace

TEST_F(VendorShapes, FlipAndTurn)
{
    using tvk::openvx::image;
    for (const auto [w, h] : sizes)
        check({
            {"flip across",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFlipNode, vxuZelFlip, VX_EXT_ORV_FLIP_HORIZONTAL, o[0], o[1]),
             EXPECTED_WORK(zelFlipu8C(p[0], w, h, w, p[1], w, ZELVI_FLIP_HORIZONTAL))},
            {"flip words down",
             {image(U016, w, h)},
             {image(U016, w, h)},
             KERNEL_CALLS(vxZelFlipNode, vxuZelFlip, VX_EXT_ORV_FLIP_VERTICAL, o[0], o[1]),
             EXPECTED_WORK(zelFlipu16C(p[0], w, h, 2 * w, p[1], 2 * w, ZELVI_FLIP_VERTICAL))},
            {"flip RGB both ways",
             {image(RGB, w, h)},
             {image(RGB, w, h)},
             KERNEL_CALLS(vxZelFlipNode, vxuZelFlip, VX_EXT_ORV_FLIP_BOTH, o[0], o[1]),
             EXPECTED_WORK(zelFlipRGB888u8C(p[0], w, h, 3 * w, p[1], 3 * w, ZELVI_FLIP_BOTH))},
            {"turn",
             {image(U008, w, h)},
             {image(U008, h, w)},
             KERNEL_CALLS(vxZelRotateImageNode, vxuZelRotateImage, VX_EXT_ORV_ROTATE_90, o[0], o[1]),
             EXPECTED_WORK(zelRotateImageu8C(p[0], w, h, w, p[1], h, ZELVI_ROTATE_90))},
            {"turn around",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelRotateImageNode, vxuZelRotateImage, VX_EXT_ORV_ROTATE_180, o[0], o[1]),
             EXPECTED_WORK(zelRotateImageu8C(p[0], w, h, w, p[1], w, ZELVI_ROTATE_180))},
            {"transpose",
             {image(U008, w, h)},
             {image(U008, h, w)},
             KERNEL_CALLS(vxZelTransposeNode, vxuZelTranspose, o[0], o[1]),
             EXPECTED_WORK(zelTransposeu8C(p[0], w, h, w, p[1], h))},
            {"transpose words",
             {image(U016, w, h)},
             {image(U016, h, w)},
             KERNEL_CALLS(vxZelTransposeNode, vxuZelTranspose, o[0], o[1]),
             EXPECTED_WORK(zelTransposeu16C(p[0], w, h, 2 * w, p[1], 2 * h))},
            {"transpose numbers",
             {image(F032, w, h)},
             {image(F032, h, w)},
             KERNEL_CALLS(vxZelTransposeNode, vxuZelTranspose, o[0], o[1]),
             EXPECTED_WORK(zelTransposef32C(p[0], w, h, 4 * w, p[1], 4 * h))},
            {"transpose RGB",
             {image(RGB, w, h)},
             {image(RGB, h, w)},
             KERNEL_CALLS(vxZelTransposeNode, vxuZelTranspose, o[0], o[1]),
             EXPECTED_WORK(zelTransposeRGB888u8C(p[0], w, h, 3 * w, p[1], 3 * h))},
        });
    constexpr u32 w = 104, h = 24;
    check({{"turn NV12",
            {image(NV12, w, h)},
            {ofAnySize(image(NV12, h, w))},
            KERNEL_CALLS(vxZelRotateImageNode, vxuZelRotateImage, VX_EXT_ORV_ROTATE_270, o[0], o[1]),
            [=](const Packed* p) {
                zelRotateImageu8C(p[0], w, h, w, p[1], h, ZELVI_ROTATE_270);
                zelRotateImageInterleavedu8C(p[0].planes[1].data, w / 2, h / 2, w, p[1].planes[1].data, h, ZELVI_ROTATE_270);
            }}});
}

TEST_F(VendorShapes, Warp)
{
    using tvk::openvx::image;
    constexpr auto bilinear = VX_INTERPOLATION_BILINEAR, nearest = VX_INTERPOLATION_NEAREST_NEIGHBOR;
    constexpr vx_enum unread = 0;
    constexpr vx_coordinates2d_t centre{50, 12};
    static constexpr f32 affine[] = {0.9f, -0.2f, 3, 0.1f, 1.1f, 2.5f},
                         perspective[] = {0.9f, -0.2f, 3, 0.1f, 1.1f, 2.5f, 0.001f, 0, 1};
    static constexpr s32 fixedCentre[] = {50 << 16, 12 << 16}, fixedAffine[] = {49152, 16384, -16384, 65536};
    static constexpr f32 realCentre[] = {50, 12}, patchAffine[] = {0.75f, 0.25f, -0.25f, 1};
    const auto patchMatrix = matrix(VX_TYPE_FLOAT32, 2, 2, {0.75f, 0.25f, -0.25f, 1});
    const auto rows = matrix(VX_TYPE_FLOAT32, 3, 2, {std::begin(affine), std::end(affine)});
    const auto square = matrix(VX_TYPE_FLOAT32, 3, 3, {std::begin(perspective), std::end(perspective)});
    const auto ofOwnSize = [](u32 format, u32 w, u32 h) { return ofAnySize(image(format, w, h, everything)); };
    const Thing map = matrix(VX_TYPE_FLOAT32, 40, 20, {});
    constexpr u32 w = 104, h = 24;
    check({
        {"patch of 8x8",
         {image(U008, w, h), patchMatrix},
         {image(U008, 8, 8)},
         KERNEL_CALLS(vxZelWarpAffineNode, vxuZelWarpAffine, o[0], VX_EXT_ORV_WARP_AFFINE_8x8, bilinear, centre, o[1], o[2],
                      nullptr),
         EXPECTED_WORK(zelTransformAffine8x8u8C(p[0], w, h, w, fixedCentre, fixedAffine, p[2], 8))},
        {"patch",
         {image(U008, w, h), patchMatrix},
         {ofOwnSize(U008, 13, 9)},
         KERNEL_CALLS(vxZelWarpAffineNode, vxuZelWarpAffine, o[0], VX_EXT_ORV_WARP_AFFINE_PATCH, bilinear, centre, o[1], o[2],
                      nullptr),
         EXPECTED_WORK(zelTransformAffineu8_v2C(p[0], w, h, w, realCentre, patchAffine, p[2], 13, 9, 13))},
        {"affine",
         {image(RGB, w, h), rows},
         {ofOwnSize(RGB, 40, 30), array(VX_TYPE_UINT32, 60)},
         KERNEL_CALLS(vxZelWarpAffineNode, vxuZelWarpAffine, o[0], VX_EXT_ORV_WARP_AFFINE_3CHANNEL_BICUBIC, unread, centre,
                      o[1], o[2], o[3]),
         EXPECTED_WORK(zel3ChannelTransformAffineClippedBCu8C(p[0], w, h, 3 * w, affine, p[2], 40, 30, 120, p[3]))},
        {"perspective",
         {image(RGB, w, h), square},
         {ofOwnSize(RGB, 40, 30)},
         KERNEL_CALLS(vxZelWarpPerspectiveNode, vxuZelWarpPerspective, o[0], nullptr, o[1], o[2], nullptr),
         EXPECTED_WORK(zel3ChannelWarpPerspectiveu8_v2C(p[0], w, h, 3 * w, p[2], 40, 30, 120, perspective)),
         1},
        {"perspective of two",
         {image(U008, w, h), image(U008, w, h), square},
         {ofOwnSize(U008, 40, 30), image(U008, 40, 30)},
         KERNEL_CALLS(vxZelWarpPerspectiveNode, vxuZelWarpPerspective, o[0], o[1], o[2], o[3], o[4]),
         EXPECTED_WORK(zel2PlaneWarpPerspectiveu8C(p[0], p[1], w, h, w, w, p[3], p[4], 40, 30, 40, 40, perspective)),
         1},
        {"remap",
         {image(RGBX, w, h), map, map},
         {ofAnySize(image(RGBX, 40, 20))},
         KERNEL_CALLS(vxZelRemapNode, vxuZelRemap, o[0], bilinear, o[1], o[2], o[3]),
         EXPECTED_WORK(zelRemapRGBA8888BLu8C(p[0], w, h, 4 * w, p[3], 40, 20, 160, p[1], p[2], 160))},
        {"remap to the nearest",
         {image(RGBX, w, h), map, map},
         {ofAnySize(image(RGBX, 40, 20))},
         KERNEL_CALLS(vxZelRemapNode, vxuZelRemap, o[0], nearest, o[1], o[2], o[3]),
         EXPECTED_WORK(zelRemapRGBA8888NNu8C(p[0], w, h, 4 * w, p[3], 40, 20, 160, p[1], p[2], 160))},
    });
}

TEST_F(VendorShapes, Scale)
{
    using tvk::openvx::image;
    const auto ofOwnSize = [](u32 w, u32 h) { return ofAnySize(image(U008, w, h, everything)); };
    constexpr u32 w = 96, h = 24;
    const Thing in = image(U008, w, h);
    check({
        {"half",
         {in},
         {ofOwnSize(48, 12)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_GENERAL, o[1]),
         EXPECTED_WORK(zelScaleDownBy2u8C(p[0], w, h, w, p[1], 48))},
        {"quarter",
         {in},
         {ofOwnSize(24, 6)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_GENERAL, o[1]),
         EXPECTED_WORK(zelScaleDownBy4u8C(p[0], w, h, w, p[1], 24))},
        {"two thirds",
         {in},
         {ofOwnSize(64, 16)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_GENERAL, o[1]),
         EXPECTED_WORK(zelScaleDown3To2u8C(p[0], w, h, w, p[1], 64))},
        {"half as wide, a third as high",
         {in},
         {ofOwnSize(48, 8)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_GENERAL, o[1]),
         EXPECTED_WORK(zelScaleDownu8C(p[0], w, h, w, p[1], 48, 8, 48))},
        {"to any smaller size",
         {in},
         {ofOwnSize(72, 10)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_GENERAL, o[1]),
         EXPECTED_WORK(zelScaleu8C(p[0], w, h, w, p[1], 72, 10, 72, ZELVI_INTERP_AREA))},
        {"half after a Gaussian",
         {in},
         {ofOwnSize(48, 12)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5, o[1]),
         EXPECTED_WORK(zelScaleDownBy2Gaussian5x5u8_v2C(p[0], w, h, w, p[1], 48))},
        {"nearest",
         {in},
         {ofOwnSize(50, 20)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_NEAREST, o[1]),
         EXPECTED_WORK(zelScaleDownNNu8C(p[0], w, h, w, p[1], 50, 20, 50))},
        {"means",
         {in},
         {ofOwnSize(50, 20)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_MN, o[1]),
         EXPECTED_WORK(zelScaleDownMNu8C(p[0], w, h, w, p[1], 50, 20, 50))},
        {"means of two channels",
         {in},
         {ofOwnSize(50, 20)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_MN_INTERLEAVED, o[1]),
         EXPECTED_WORK(zelScaleDownMNInterleaveu8C(p[0], w / 2, h, w, p[1], 25, 20, 50))},
        {"bilinear",
         {in},
         {ofOwnSize(50, 20)},
         KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_BILINEAR, o[1]),
         EXPECTED_WORK(zelScaleDownBLu8C(p[0], w, h, w, p[1], 50, 20, 50)),
         1},
        {"double",
         {in},
         {image(U008, 2 * w, 2 * h)},
         KERNEL_CALLS(vxZelScaleUpNode, vxuZelScaleUp, o[0], VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5, o[1]),
         EXPECTED_WORK(zelScaleUpBy2Gaussian5x5u8C(p[0], w, h, w, p[1], 2 * w))},
        {"polyphase",
         {in},
         {ofOwnSize(130, 30)},
         KERNEL_CALLS(vxZelScaleUpNode, vxuZelScaleUp, o[0], VX_EXT_ORV_UPSCALE_POLY, o[1]),
         EXPECTED_WORK(zelScaleUpPolyu8C(p[0], w, h, w, p[1], 130, 30, 130)),
         1},
        {"polyphase of two channels",
         {in},
         {ofOwnSize(130, 30)},
         KERNEL_CALLS(vxZelScaleUpNode, vxuZelScaleUp, o[0], VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED, o[1]),
         EXPECTED_WORK(zelScaleUpPolyInterleaveu8C(p[0], w / 2, h, w, p[1], 65, 30, 130)),
         1},
    });
}

/// Only the width has to be even. The height may be rounded up or down, or larger.
TEST_F(VendorShapes, HalveImagesOfOddHeight)
{
    using tvk::openvx::image;
    constexpr u32 w = 96, h = 25, half = w / 2;
    for (const u32 height : {12, 13, 15})
        check({{"half after a Gaussian",
                {image(U008, w, h)},
                {ofAnySize(image(U008, half, height, everything))},
                KERNEL_CALLS(vxZelScaleDownNode, vxuZelScaleDown, o[0], VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5, o[1]),
                [=](const Packed* p) {
                    u8 all[half * (h / 2 + 1)];
                    zelScaleDownBy2Gaussian5x5u8_v2C(p[0], w, h, w, all, half);
                    std::copy_n(all, std::min<std::size_t>(half * height, std::size(all)), static_cast<u8*>(p[1]));
                }}});

    const auto halve = [&](u32 width, u32 height, u32 outHeight) {
        return vxuZelScaleDown(c, VendorShapes::image(width, height), VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5,
                               VendorShapes::image(half, outHeight));
    };
    EXPECT_EQ(halve(w, h, 11), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(halve(w + 1, h, 13), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(halve(w, 1, 1), ZELVI_ERROR_BAD_PARAMETER);
}

/// Programs give one because the function has the argument.
TEST_F(VendorShapes, WarpColoursBesideAnySecondImage)
{
    const vx_image in = image(12, 8, RGB), alone = image(12, 8, RGB), out = image(12, 8, RGB);
    for (u32 x = 0; x < 12; ++x) at(in, x, 5) = u8(20 + x);
    const vx_matrix still = create<vx_matrix>(c, u32(VX_TYPE_FLOAT32), vx_size(3), vx_size(3));
    const f32 identity[] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
    std::memcpy(object(still)->storage.data(), identity, sizeof identity);
    EXPECT_EQ(vxuZelWarpPerspective(c, in, nullptr, still, alone, nullptr), VX_SUCCESS);
    EXPECT_EQ(vxuZelWarpPerspective(c, in, image(12, 8), still, out, image(12, 8)), VX_SUCCESS);
    EXPECT_EQ(at(out, 3, 5), 23);
    EXPECT_TRUE(std::ranges::equal(object(alone)->storage, object(out)->storage));
    EXPECT_EQ(vxuZelWarpPerspective(c, in, image(11, 8), still, out, nullptr), VX_ERROR_INVALID_PARAMETERS);
}

/// A program's own image may have such rows.
TEST_F(VendorShapes, RefuseToTurnPairsInOddRows)
{
    u8 luma[4 * 4] = {1}, chroma[2 * 5] = {2};
    void* const planes[] = {luma, chroma};
    const vx_imagepatch_addressing_t layout[] = {{4, 4, 1, 4, 1024, 1024, 1, 1}, {2, 2, 2, 5, 512, 512, 2, 2}};
    const vx_image odd = vxCreateImageFromHandle(c, VX_DF_IMAGE_NV12, layout, planes, VX_MEMORY_TYPE_HOST);
    const vx_image out = image(4, 4, NV12);
    at(out, 3, 0) = 7;
    EXPECT_EQ(vxuZelRotateImage(c, VX_EXT_ORV_ROTATE_90, odd, out), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(at(out, 3, 0), 7);
}

TEST_F(VendorShapes, AreWhatWasAskedFor)
{
    const vx_image in = image(3, 2), left = image(2, 3), right = image(2, 3), many = image(128, 96), patch = image(16, 16);
    for (u32 i = 0; i < 6; ++i) at(in, i % 3, i / 3) = u8(i + 1);
    EXPECT_EQ(vxuZelRotateImage(c, VX_EXT_ORV_ROTATE_90, in, right), VX_SUCCESS);
    EXPECT_EQ(vxuZelRotateImage(c, VX_EXT_ORV_ROTATE_270, in, left), VX_SUCCESS);
    EXPECT_EQ(vxuZelRotateImage(c, VX_EXT_ORV_ROTATE_180, image(4, 4, NV12), image(4, 4)), ZELVI_ERROR_BAD_PARAMETER);
    for (u32 i = 0; i < 6; ++i) {
        EXPECT_EQ(at(right, i % 2, i / 2), "415263"[i] - '0');
        EXPECT_EQ(at(left, i % 2, i / 2), "362514"[i] - '0');
    }

    const vx_matrix identity = create<vx_matrix>(c, u32(VX_TYPE_FLOAT32), vx_size(2), vx_size(2));
    const f32 ones[] = {1, 0, 0, 1};
    std::memcpy(object(identity)->storage.data(), ones, sizeof ones);
    for (u32 y = 0; y < 96; ++y)
        for (u32 x = 0; x < 128; ++x) at(many, x, y) = u8(x + 100 * (y % 2));
    const auto warp = [&](vx_enum method, vx_coordinates2d_t centre) {
        return vxuZelWarpAffine(c, many, method, VX_INTERPOLATION_BILINEAR, centre, identity, patch, nullptr);
    };
    EXPECT_EQ(warp(VX_EXT_ORV_WARP_AFFINE_PATCH, {50, 40}), VX_SUCCESS);
    EXPECT_EQ(at(patch, 0, 0), 42);
    EXPECT_EQ(at(patch, 15, 15), 157);

    // Beyond the source: refused at once, while a graph goes on with the patch before.
    EXPECT_EQ(warp(VX_EXT_ORV_WARP_AFFINE_PATCH, {1, 40}), ZELVI_ERROR_FAILURE);
    EXPECT_EQ(warp(VX_EXT_ORV_WARP_AFFINE_8x8, {70000, 40}), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(at(patch, 0, 0), 42);
    for (const vx_enum method : {VX_EXT_ORV_WARP_AFFINE_PATCH, VX_EXT_ORV_WARP_AFFINE_8x8})
        for (const vx_coordinates2d_t centre : {vx_coordinates2d_t{1, 40}, {127, 95}, {u32(-3), 40}, {50, u32(-3)}}) {
            const vx_graph graph = create<vx_graph>(c);
            vxZelWarpAffineNode(graph, many, method, VX_INTERPOLATION_BILINEAR, centre, identity, patch, nullptr);
            EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS) << centre.x << ' ' << centre.y;
            EXPECT_EQ(at(patch, 0, 0), 42);
        }

    EXPECT_EQ(vxuZelScaleDown(c, many, VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5, image(64, 40)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelScaleDown(c, image(8, 8, RGB), VX_EXT_ORV_DOWNSCALE_GENERAL, image(4, 4, RGB)), ZELVI_ERROR_BAD_PARAMETER);
    for (const vx_enum method : {VX_EXT_ORV_DOWNSCALE_GENERAL, VX_EXT_ORV_DOWNSCALE_MN, VX_EXT_ORV_DOWNSCALE_MN_INTERLEAVED}) {
        EXPECT_EQ(vxuZelScaleDown(c, image(8, 8), method, image(4, 9)), ZELVI_ERROR_BAD_PARAMETER) << method;
        EXPECT_EQ(vxuZelScaleDown(c, image(8, 8), method, image(10, 4)), ZELVI_ERROR_BAD_PARAMETER) << method;
        EXPECT_EQ(vxuZelScaleDown(c, image(8, 8), method, image(8, 8)), VX_SUCCESS) << method;
    }
    EXPECT_EQ(vxuZelScaleDown(c, image(8, 8), VX_EXT_ORV_DOWNSCALE_MN_INTERLEAVED, image(1, 4)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelScaleUp(c, image(1, 8), VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED, image(8, 8)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelFlip(c, VX_EXT_ORV_FLIP_BOTH + 1, in, in), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelTranspose(c, in, many), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelTranspose(c, image(2, 2, S016), many), VX_ERROR_INVALID_FORMAT);
}
