// Images and pyramids as a program uses them.
#include "VX/vx_ext_orv.h"
#include "VX/vxu.h"
#include "framework/data/image.h"
#include "tests/support/api.h"
#include <numeric>

using ApiImages = ApiTest;

static vx_status mapPatch(vx_image image, vx_rectangle_t rect, vx_uint32 plane, vx_map_id& map,
                          vx_imagepatch_addressing_t& layout, void*& memory)
{
    return vxMapImagePatch(image, &rect, plane, &map, &layout, &memory, VX_READ_ONLY, VX_MEMORY_TYPE_HOST, 0);
}

TEST_F(ApiImages, ReportFailedCreation)
{
    const vx_rectangle_t outside = {0, 0, 9, 4}, reversed = {3, 0, 2, 4};
    vx_image image = vxCreateImage(context, 8, 4, VX_DF_IMAGE_U8);
    EXPECT_EQ(errorOf(vxCreateImage(context, 8, 4, VX_DF_IMAGE('N', 'O', 'N', 'E'))), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(errorOf(vxCreateImage(context, 7, 4, VX_DF_IMAGE_NV12)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(errorOf(vxCreateImage(context, 1u << 31, 2, VX_DF_IMAGE_U8)), VX_ERROR_INVALID_PARAMETERS); // no stride_y
    EXPECT_EQ(errorOf(vxCreateImageFromHandle(context, VX_DF_IMAGE_U8, nullptr, nullptr, 0)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxCreateImage(nullptr, 8, 4, VX_DF_IMAGE_U8), nullptr);
    EXPECT_EQ(vxCreateImageFromROI(image, &outside), nullptr);
    EXPECT_EQ(vxCreateImageFromROI(image, &reversed), nullptr);
    EXPECT_EQ(vxCreateImageFromChannel(image, VX_CHANNEL_U), nullptr);
    EXPECT_EQ(countOf(image), 1u);
    EXPECT_EQ(errorOf(vxCreatePyramid(context, 2, 0.75f, 8, 8, VX_DF_IMAGE_U8)), VX_FAILURE);
    EXPECT_EQ(errorOf(vxCreatePyramid(context, 2, 0.5f, 8, 8, VX_DF_IMAGE_RGB)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(errorOf(vxCreatePyramid(context, SIZE_MAX, 0.5f, 8, 8, VX_DF_IMAGE_U8)), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(vxReleaseImage(&image), VX_SUCCESS);
    EXPECT_EQ(image, nullptr);
}

TEST_F(ApiImages, MapPatchesOnTheGridOfTheirPlane)
{
    const vx_image image = vxCreateImage(context, 640, 480, VX_DF_IMAGE_NV12);
    vx_map_id map = 7;
    vx_imagepatch_addressing_t layout;
    void *whole = nullptr, *patch = nullptr;
    ASSERT_EQ(mapPatch(image, {0, 0, 640, 480}, 1, map, layout, whole), VX_SUCCESS);
    ASSERT_EQ(mapPatch(image, {2, 2, 6, 6}, 1, map, layout, patch), VX_SUCCESS);
    EXPECT_EQ(static_cast<vx_uint8*>(patch) - static_cast<vx_uint8*>(whole), 642);
    EXPECT_EQ(layout.dim_x, 4u);
    EXPECT_EQ(layout.scale_x, 512u);
    EXPECT_EQ(layout.step_x, 2u);
    EXPECT_EQ(vxFormatImagePatchAddress2d(patch, 2, 2, &layout), static_cast<vx_uint8*>(patch) + 642);
    EXPECT_EQ(vxUnmapImagePatch(image, map), VX_SUCCESS);
    EXPECT_EQ(vxUnmapImagePatch(image, map), VX_ERROR_INVALID_PARAMETERS);

    for (const vx_rectangle_t wrong : {vx_rectangle_t{1, 2, 5, 6}, {0, 0, 642, 480}, {6, 2, 2, 6}}) {
        EXPECT_EQ(mapPatch(image, wrong, 1, map, layout, patch), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(map, 0u);
        EXPECT_EQ(vxUnmapImagePatch(image, map), VX_SUCCESS);
    }
    const vx_rectangle_t all = {0, 0, 640, 480};
    EXPECT_EQ(vxComputeImagePatchSize(image, &all, 1), 153600u);
}

TEST_F(ApiImages, LendWholePixelsWhoseChannelsShareBytes)
{
    const vx_image image = vxCreateImage(context, 2, 1, VX_DF_IMAGE_ORV_BGR565);
    const vx_rectangle_t all = {0, 0, 2, 1};
    const vx_imagepatch_addressing_t packed = {2, 1, 2, 4, 0, 0, 0, 0};
    vx_uint16 pixels[] = {0x1234, 0x5678}, copy[2] = {};
    EXPECT_EQ(vxCopyImagePatch(image, &all, 0, &packed, pixels, VX_WRITE_ONLY, 0), VX_SUCCESS);
    vx_imagepatch_addressing_t layout;
    void* own = copy;
    EXPECT_EQ(vxAccessImagePatch(image, &all, 0, &layout, &own, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(layout.stride_x, 2);
    EXPECT_EQ(copy[1], 0x5678);
}

TEST_F(ApiImages, LendPackedCopiesOfTheFirstChannel)
{
    const struct {
        vx_df_image format;
        vx_int32 strideX;
        std::vector<vx_uint8> copy;
    } cases[] = {
        {VX_DF_IMAGE_U8, 1, {17, 18, 33, 34}},
        {VX_DF_IMAGE_S16, 2, {18, 19, 20, 21, 34, 35, 36, 37}},
        {VX_DF_IMAGE_S16, 4, {20, 21, 24, 25, 36, 37, 40, 41}},
        {VX_DF_IMAGE_YUYV, 2, {18, 20, 34, 36}},
        {VX_DF_IMAGE_RGB, 3, {19, 22, 35, 38}},
        {VX_DF_IMAGE_RGBX, 4, {20, 24, 36, 40}},
    };
    vx_uint8 pixels[3 * 16];
    std::iota(std::begin(pixels), std::end(pixels), 0);
    for (const auto& [format, strideX, expected] : cases) {
        void* const memory = pixels;
        vx_imagepatch_addressing_t layout = {4, 3, strideX, 16, 1024, 1024, 1, 1};
        const vx_image image = vxCreateImageFromHandle(context, format, &layout, &memory, VX_MEMORY_TYPE_HOST);
        const vx_rectangle_t middle = {1, 1, 3, 3};
        std::vector<vx_uint8> copy(expected.size());
        void* own = copy.data();
        ASSERT_EQ(vxAccessImagePatch(image, &middle, 0, &layout, &own, VX_READ_ONLY), VX_SUCCESS);
        EXPECT_EQ(copy, expected);
        EXPECT_EQ(2 * layout.stride_y, vx_int32(copy.size()));
    }
}

/// A program may use one pointer for all objects. Only memory of its own receives copies.
TEST_F(ApiImages, StayWhenAPointerIsUsedAgain)
{
    vx_uint8 pixels[32], copy[32] = {};
    std::fill(std::begin(pixels), std::end(pixels), 40);
    void *const own = pixels, *const other = copy;
    vx_imagepatch_addressing_t layout = {8, 4, 1, 8, 1024, 1024, 1, 1};
    const vx_rectangle_t all = {0, 0, 8, 4};
    vx_image images[5] = {vxCreateImageFromHandle(context, VX_DF_IMAGE_U8, &layout, &own, VX_MEMORY_TYPE_HOST)};
    for (vx_uint8 i = 1; i < 4; ++i) {
        const vx_pixel_value_t value = {.U8 = i};
        images[i] = vxCreateUniformImage(context, 8, 4, VX_DF_IMAGE_U8, &value);
    }
    images[4] = vxCreateImageFromROI(images[3], &all);
    const vx_lut lut = vxCreateLUT(context, VX_TYPE_UINT8, 32);
    const vx_distribution distribution = vxCreateDistribution(context, 8, 0, 8);
    const vx_array array = vxCreateArray(context, VX_TYPE_UINT8, 32);
    EXPECT_EQ(vxAddArrayItems(array, 32, pixels, 1), VX_SUCCESS);

    void* pointer = nullptr;
    const auto expectUnchanged = [&] {
        vx_size stride = 1;
        EXPECT_EQ(vxAccessLUT(lut, &pointer, VX_READ_ONLY), VX_SUCCESS);
        EXPECT_EQ(*static_cast<vx_uint8*>(pointer), 0);
        EXPECT_EQ(vxAccessDistribution(distribution, &pointer, VX_READ_ONLY), VX_SUCCESS);
        EXPECT_EQ(*static_cast<vx_uint32*>(pointer), 0u);
        for (vx_size i = 0; i < 32; ++i) {
            EXPECT_EQ(vxAccessArrayRange(array, i, i + 1, &stride, &pointer, VX_READ_ONLY), VX_SUCCESS);
            EXPECT_EQ(*static_cast<vx_uint8*>(pointer), 40);
        }
        for (const int i : {0, 1, 2, 3}) EXPECT_EQ(tvk::openvx::object(images[i])->planes[0].data[9], i ? i : 40);
    };
    for (const vx_image image : images) {
        EXPECT_EQ(vxAccessImagePatch(image, &all, 0, &layout, &pointer, VX_READ_ONLY), VX_SUCCESS);
        expectUnchanged();
    }
    for (const vx_image image : images) {
        vx_map_id map;
        EXPECT_EQ(mapPatch(image, all, 0, map, layout, pointer), VX_SUCCESS);
        EXPECT_EQ(vxUnmapImagePatch(image, map), VX_SUCCESS);
        expectUnchanged();
    }
    pointer = copy;
    EXPECT_EQ(vxAccessImagePatch(images[2], &all, 0, &layout, &pointer, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(pointer, copy);
    EXPECT_EQ(copy[31], 2);

    EXPECT_EQ(vxSwapImageHandle(images[0], &other, nullptr, 1), VX_SUCCESS); // the pixels are the program's alone again
    pointer = pixels;
    EXPECT_EQ(vxAccessImagePatch(images[1], &all, 0, &layout, &pointer, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(pixels[31], 1);
}

TEST_F(ApiImages, AreValidWhereTheyWereWritten)
{
    const vx_rectangle_t corner = {0, 0, 2, 2}, middle = {4, 4, 6, 6};
    vx_imagepatch_addressing_t layout;
    const auto use = [&](vx_image image, const vx_rectangle_t& part, vx_enum usage, bool maps) {
        vx_map_id map;
        void* pixels = nullptr;
        if (maps) {
            EXPECT_EQ(vxMapImagePatch(image, &part, 0, &map, &layout, &pixels, usage, VX_MEMORY_TYPE_HOST, 0), VX_SUCCESS);
            EXPECT_EQ(vxUnmapImagePatch(image, map), VX_SUCCESS);
        } else {
            for (int i = 0; i < 2; ++i) EXPECT_EQ(vxAccessImagePatch(image, &part, 0, &layout, &pixels, usage), VX_SUCCESS);
            for (int i = 0; i < 2; ++i) EXPECT_EQ(vxCommitImagePatch(image, &part, 0, &layout, pixels), VX_SUCCESS);
        }
        vx_rectangle_t valid;
        EXPECT_EQ(vxGetValidRegionImage(image, &valid), VX_SUCCESS);
        return std::vector{valid.start_x, valid.start_y, valid.end_x, valid.end_y};
    };
    using Region = std::vector<vx_uint32>;
    for (const bool maps : {true, false})
        for (const vx_enum usage : {VX_WRITE_ONLY, VX_READ_AND_WRITE}) {
            const vx_image fresh = vxCreateImage(context, 8, 8, VX_DF_IMAGE_U8);
            EXPECT_EQ(use(fresh, middle, VX_READ_ONLY, maps), (Region{0, 0, 8, 8}));
            EXPECT_EQ(use(fresh, middle, usage, maps), (Region{0, 0, 8, 8}));

            const vx_image limited = vxCreateImage(context, 8, 8, VX_DF_IMAGE_U8);
            EXPECT_EQ(vxSetImageValidRectangle(limited, &middle), VX_SUCCESS);
            EXPECT_EQ(use(limited, corner, VX_READ_ONLY, maps), (Region{4, 4, 6, 6}));
            EXPECT_EQ(use(limited, corner, usage, maps), (Region{0, 0, 6, 6}));
        }

    // Old programs end what they have only read without a rectangle. What they write at the same time still counts.
    const vx_image image = vxCreateImage(context, 8, 8, VX_DF_IMAGE_U8);
    vxSetImageValidRectangle(image, &middle);
    void* pixels = nullptr;
    for (const vx_enum usage : {VX_WRITE_ONLY, VX_READ_ONLY})
        EXPECT_EQ(vxAccessImagePatch(image, &corner, 0, &layout, &pixels, usage), VX_SUCCESS);
    for (const vx_rectangle_t* written : {(const vx_rectangle_t*)nullptr, &corner})
        EXPECT_EQ(vxCommitImagePatch(image, written, 0, &layout, pixels), VX_SUCCESS);
    vx_rectangle_t valid;
    EXPECT_EQ(vxGetValidRegionImage(image, &valid), VX_SUCCESS);
    EXPECT_EQ(valid.start_x, 0u);
}

/// Such as a program that reads with *p++.
TEST_F(ApiImages, KeepTheirValidRegionWhenAReadersPointerHasMoved)
{
    const vx_image image = vxCreateImage(context, 8, 8, VX_DF_IMAGE_U8);
    const vx_rectangle_t part = {4, 4, 6, 6};
    vxSetImageValidRectangle(image, &part);
    for (const vx_rectangle_t patch : {vx_rectangle_t{0, 0, 2, 2}, {0, 0, 8, 8}}) {
        vx_imagepatch_addressing_t layout;
        void* pixels = nullptr;
        EXPECT_EQ(vxAccessImagePatch(image, &patch, 0, &layout, &pixels, VX_READ_ONLY), VX_SUCCESS);
        const vx_uint8* const moved = static_cast<vx_uint8*>(pixels) + patch.end_y * layout.stride_y;
        EXPECT_EQ(vxCommitImagePatch(image, &patch, 0, &layout, moved), VX_SUCCESS);
        vx_rectangle_t valid;
        EXPECT_EQ(vxGetValidRegionImage(image, &valid), VX_SUCCESS);
        EXPECT_EQ(valid.start_x, 4u);
    }
}

TEST_F(ApiImages, CopyPatchesWithStridesOfTheCaller)
{
    const vx_image image = vxCreateImage(context, 4, 2, VX_DF_IMAGE_RGB);
    const vx_rectangle_t all = {0, 0, 4, 2};
    vx_uint8 from[30], to[30] = {};
    std::iota(from, from + 30, 1);
    const vx_imagepatch_addressing_t packed = {4, 2, 3, 15, 0, 0, 0, 0};
    vx_imagepatch_addressing_t upsideDown = {4, 2, 3, -15, 0, 0, 0, 0};
    EXPECT_EQ(vxCopyImagePatch(image, &all, 0, &packed, from, VX_WRITE_ONLY, 0), VX_SUCCESS);
    EXPECT_EQ(vxCopyImagePatch(image, &all, 0, &upsideDown, to + 15, VX_READ_ONLY, 0), VX_SUCCESS);
    EXPECT_EQ(std::vector<vx_uint8>(to, to + 12), std::vector<vx_uint8>(from + 15, from + 27));
    EXPECT_EQ(to[12], 0); // between the rows

    upsideDown.stride_x = 4; // wider than a pixel: the rest is the caller's
    upsideDown.stride_y = 0;
    to[3] = 99;
    EXPECT_EQ(vxCopyImagePatch(image, &all, 0, &upsideDown, to, VX_READ_ONLY, 0), VX_SUCCESS);
    EXPECT_EQ(to[3], 99);

    EXPECT_EQ(vxCopyImagePatch(image, nullptr, 0, &packed, to, VX_READ_ONLY, 0), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxCopyImagePatch(image, &all, 1, &packed, to, VX_READ_ONLY, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxCopyImagePatch(image, &all, 0, &packed, to, VX_READ_AND_WRITE, 0), VX_ERROR_INVALID_PARAMETERS);
    const vx_graph graph = newGraph();
    EXPECT_EQ(vxCopyImagePatch(vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT), &all, 0, &packed, to, VX_READ_ONLY, 0),
              VX_ERROR_OPTIMIZED_AWAY);
}

TEST_F(ApiImages, FollowMemoryThatIsSwapped)
{
    vx_uint8 memory[2][6][16] = {};
    void* planes[2][3];
    for (int i = 0; i < 2; ++i)
        for (int plane = 0; plane < 3; ++plane) planes[i][plane] = memory[i][2 * plane];
    const vx_imagepatch_addressing_t full = {4, 4, 1, 4, 1024, 1024, 1, 1}, half = {2, 2, 1, 4, 512, 512, 2, 2};
    const vx_imagepatch_addressing_t layout[3] = {full, half, half};
    const vx_image image = vxCreateImageFromHandle(context, VX_DF_IMAGE_IYUV, layout, planes[0], VX_MEMORY_TYPE_HOST);
    const vx_rectangle_t corner = {2, 2, 4, 4};
    const vx_image region = vxCreateImageFromROI(image, &corner), channel = vxCreateImageFromChannel(image, VX_CHANNEL_V);

    void* previous[3];
    EXPECT_EQ(vxSwapImageHandle(image, planes[1], previous, 2), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxSwapImageHandle(image, planes[1], previous, 3), VX_SUCCESS);
    EXPECT_EQ(previous[2], planes[0][2]);
    const vx_pixel_value_t inRegion = {.YUV = {1, 2, 3}}, inChannel = {.U8 = 9};
    EXPECT_EQ(vxSetImagePixelValues(region, &inRegion), VX_SUCCESS);
    EXPECT_EQ(memory[1][0][10], 1);
    EXPECT_EQ(memory[1][4][5], 3);
    EXPECT_EQ(vxSetImagePixelValues(channel, &inChannel), VX_SUCCESS);
    EXPECT_EQ(memory[1][4][0], 9);
    EXPECT_EQ(std::count(&memory[0][0][0], &memory[1][0][0], 0), 96);

    EXPECT_EQ(vxSwapImageHandle(image, nullptr, previous, 3), VX_SUCCESS);
    EXPECT_EQ(vxSetImagePixelValues(channel, &inChannel), VX_ERROR_NO_MEMORY);
    vx_map_id map;
    vx_imagepatch_addressing_t addressing;
    void* pointer = nullptr;
    EXPECT_EQ(mapPatch(region, {0, 0, 2, 2}, 0, map, addressing, pointer), VX_ERROR_NO_MEMORY);
}

TEST_F(ApiImages, AddressRowsFarAway)
{
    vx_imagepatch_addressing_t layout = {5, 1u << 23, 1, 4096, 1024, 1024, 1, 1};
    char* const start = reinterpret_cast<char*>(1ull << 40);
    EXPECT_EQ(vxFormatImagePatchAddress2d(start, 0, 4194304, &layout), start + 17179869184);
    EXPECT_EQ(vxFormatImagePatchAddress1d(start, 7, &layout), start + 4096 + 2);
    layout.stride_y = -64;
    EXPECT_EQ(vxFormatImagePatchAddress2d(start, 0, 2, &layout), start - 128);
    EXPECT_EQ(vxFormatImagePatchAddress2d(start, 0, 2, nullptr), nullptr);
}

TEST_F(ApiImages, LevelsOutliveTheirPyramid)
{
    vx_pyramid pyramid = vxCreatePyramid(context, 3, VX_SCALE_PYRAMID_HALF, 8, 8, VX_DF_IMAGE_U8);
    vx_image level = vxGetPyramidLevel(pyramid, 2), same = vxGetPyramidLevel(pyramid, 2);
    EXPECT_EQ(level, same);
    EXPECT_EQ(countOf(level), 3u);
    EXPECT_EQ(vxGetPyramidLevel(pyramid, 3), nullptr);
    EXPECT_EQ(vxReleaseImage(&same), VX_SUCCESS);
    EXPECT_EQ(vxReleasePyramid(&pyramid), VX_SUCCESS);
    const vx_pixel_value_t value = {.U8 = 5};
    EXPECT_EQ(vxSetImagePixelValues(level, &value), VX_SUCCESS);
    EXPECT_EQ(vxReleaseImage(&level), VX_SUCCESS);
}

TEST_F(ApiImages, PyramidsGoOnWithSinglePixels)
{
    const vx_pixel_value_t gray = {.U8 = 77};
    const vx_image image = vxCreateUniformImage(context, 8, 8, VX_DF_IMAGE_U8, &gray);
    for (const vx_float32 scale : {VX_SCALE_PYRAMID_HALF, VX_SCALE_PYRAMID_ORB}) {
        const vx_uint32 levels = 2000;
        const vx_pyramid pyramid = vxCreatePyramid(context, levels, scale, 8, 8, VX_DF_IMAGE_U8);
        ASSERT_EQ(vxuGaussianPyramid(context, image, pyramid), VX_SUCCESS);
        const vx_image last = vxGetPyramidLevel(pyramid, levels - 1);
        const vx_rectangle_t all = {0, 0, 1, 1};
        vx_imagepatch_addressing_t layout;
        void* pixel = nullptr;
        ASSERT_EQ(vxAccessImagePatch(last, &all, 0, &layout, &pixel, VX_READ_ONLY), VX_SUCCESS);
        EXPECT_EQ(*static_cast<vx_uint8*>(pixel), 77);
    }
}
