// The kernels that make images of other sizes, and take them apart into levels.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/pyramid.h"
#include "tests/support/pixel_kernels.h"
#include "vision/core/rows.h"

using namespace tvk::openvx;

namespace {

constexpr struct {
    u32 width, height;
} sizes[] = {{1, 1}, {2, 5}, {16, 8}, {61, 47}, {104, 3}, {2999, 5}};

struct KernelPyramids : PixelKernelTest {
    static u8* first(const Image& image) { return image.planes[0].data; }
    static u32 stride(const Image& image) { return u32(image.planes[0].strideY); }

    vx_image image(u32 width, u32 height, u32 format = U008) { return create<vx_image>(c, width, height, format); }
    vx_pyramid pyramid(u32 levels, f32 scale, u32 width, u32 height, u32 format = U008)
    {
        return vxCreatePyramid(c, levels, scale, width, height, format);
    }
    vx_graph newGraph() { return handleOf<vx_graph>(&context.enrol(std::make_unique<Graph>(&context))); }
    vx_status verify(vx_node node) { return node ? object(node)->graph->verify() : VX_ERROR_INVALID_NODE; }

    const vx_context c = handleOf<vx_context>(&context);
};

/// Fills an image with the pixels of one that may be larger or of another kind.
void copyPixels(const Image& from, const Image& to)
{
    for (u32 y = 0; y < to.height; ++y)
        std::copy(from.planes[0].at(0, y), from.planes[0].at(to.width, y), to.planes[0].at(0, y));
}

/// The next level of a pyramid: means of 5x5 pixels, at the places that the nearest-neighbour resize picks.
void shrink(const Image& from, const Image& to)
{
    constexpr s32 weights[] = {1, 4, 6, 4, 1};
    const auto nearest = [](s64 i, u32 size) { return u32(std::clamp<s64>(i, 0, s64(size) - 1)); };
    const f32 stepX = f32(from.width) / f32(to.width), stepY = f32(from.height) / f32(to.height);
    f32 row = stepY / 2;
    for (u32 y = 0; y < to.height; ++y, row += stepY) {
        f32 column = stepX / 2;
        for (u32 x = 0; x < to.width; ++x, column += stepX) {
            s32 sum = 0;
            for (s32 i = 0; i < 25; ++i)
                sum += weights[i / 5] * weights[i % 5] *
                       *from.planes[0].at(nearest(s64(column) + i % 5 - 2, from.width),
                                          nearest(s64(row) + i / 5 - 2, from.height));
            *to.planes[0].at(x, y) = u8(sum / 256);
        }
    }
}

} // namespace

TEST_F(KernelPyramids, ScaleImages)
{
    const std::pair<vx_enum, zelInterpolationType> types[] = {{VX_INTERPOLATION_NEAREST_NEIGHBOR, ZELVI_INTERP_NEAREST},
                                                              {VX_INTERPOLATION_BILINEAR, ZELVI_INTERP_BILINEAR},
                                                              {VX_INTERPOLATION_AREA, ZELVI_INTERP_AREA}};
    for (const auto& [type, interpolation] : types)
        for (const auto [width, height] : sizes)
            checkShapes(
                {{U008, 40, 24}, {U008, width, height}},
                [=](vx_graph graph, const vx_image* in, vx_image out) { return vxScaleImageNode(graph, in[0], out, type); },
                [=](vx_context context, const vx_image* in, vx_image out) { return vxuScaleImage(context, in[0], out, type); },
                [=](const Images& images, bool) {
                    const Image &in = *images[0], &out = *images[1];
                    zelScaleu8_v2C(first(in), 40, 24, stride(in), first(out), width, height, stride(out), interpolation,
                                   ZELVI_BORDER_REPLICATE, 0);
                });
}

TEST_F(KernelPyramids, HalveImages)
{
    for (const vx_int32 size : {1, 3, 5})
        for (const auto [width, height] : sizes) {
            if (size == 5 && width < 3) continue; // the vision function leaves such an image alone
            checkShapes(
                {{U008, width, height}, {U008, (width + 1) / 2, (height + 1) / 2}},
                [=](vx_graph graph, const vx_image* in, vx_image out) {
                    return vxHalfScaleGaussianNode(graph, in[0], out, size);
                },
                [=](vx_context context, const vx_image* in, vx_image out) {
                    return vxuHalfScaleGaussian(context, in[0], out, size);
                },
                [=](const Images& images, bool isPortable) {
                    const Image &in = *images[0], &out = *images[1];
                    if (size == 1)
                        return (void)zelScaleu8_v2C(first(in), width, height, stride(in), first(out), out.width, out.height,
                                                    stride(out), ZELVI_INTERP_NEAREST, ZELVI_BORDER_UNDEFINED, 0);
                    if (size == 3)
                        return (void)zelScaleDownBy2Gaussian3x3u8C(first(in), width, height, stride(in), first(out),
                                                                   stride(out));
                    if (isPortable)
                        return zelScaleDownBy2Gaussian5x5u8_v2C(first(in), width, height, stride(in), first(out), stride(out));
                    shrink(in, out);
                });
        }
}

/// The last column or row is missing, and all others are the same.
TEST_F(KernelPyramids, HalvesOfOddSidesMayBeRoundedDown)
{
    for (const vx_int32 size : {1, 3, 5})
        for (const auto& [width, height] : {std::pair(30u, 23u), {31u, 23u}, {30u, 24u}})
            checkShapes(
                {{U008, 61, 47}, {U008, width, height}},
                [=](vx_graph graph, const vx_image* in, vx_image out) {
                    return vxHalfScaleGaussianNode(graph, in[0], out, size);
                },
                [=](vx_context context, const vx_image* in, vx_image out) {
                    return vxuHalfScaleGaussian(context, in[0], out, size);
                },
                [=, this](const Images& images, bool isPortable) {
                    context.immediateTarget = isPortable ? u64(TargetMask::reference) : u64(tvk::graph::runnerCpu);
                    const vx_image whole = image(31, 24);
                    EXPECT_EQ(vxuHalfScaleGaussian(c, handleOf<vx_image>(images[0]), whole, size), VX_SUCCESS);
                    copyPixels(*object(whole), *images[1]);
                });

    // A virtual image keeps such a size, too, and one without a size gets all.
    const vx_graph graph = newGraph();
    const vx_image small = create<vx_image>(graph, 30u, 23u, VIRT), whole = create<vx_image>(graph, 0u, 0u, VIRT);
    for (const vx_image half : {small, whole}) EXPECT_NE(vxHalfScaleGaussianNode(graph, image(61, 47), half, 3), nullptr);
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    EXPECT_EQ(std::pair(object(small)->width, object(small)->height), std::pair(30u, 23u));
    EXPECT_EQ(std::pair(object(whole)->width, object(whole)->height), std::pair(31u, 24u));
}

/// Looks at a level by way of a kernel that gives it back as it is.
TEST_F(KernelPyramids, FillLevels)
{
    struct Levels {
        f32 scale;
        u32 level, width, height;
    };
    for (const auto& [scale, level, width, height] :
         {Levels{0.5f, 0, 61, 47}, {0.5f, 3, 64, 48}, {0.5f, 4, 61, 47}, {0.8408964f, 3, 64, 48}}) {
        SCOPED_TRACE(level);
        const u32 levelWidth = scaledSize(width, scale, level), levelHeight = scaledSize(height, scale, level);
        checkShapes(
            {{U008, width, height}, {U008, levelWidth, levelHeight}},
            [=, this](vx_graph graph, const vx_image* in, vx_image out) {
                const vx_pyramid levels = pyramid(level + 1, scale, width, height);
                const vx_image last = vxGetPyramidLevel(levels, level);
                EXPECT_NE(vxAndNode(graph, last, last, out), nullptr);
                return vxGaussianPyramidNode(graph, in[0], levels);
            },
            [=, this](vx_context context, const vx_image* in, vx_image out) {
                const vx_pyramid levels = pyramid(level + 1, scale, width, height);
                const vx_image last = vxGetPyramidLevel(levels, level);
                const vx_status status = vxuGaussianPyramid(context, in[0], levels);
                return status ? status : vxuAnd(context, last, last, out);
            },
            [=, this](const Images& images, bool) {
                const std::vector<Image*>& levels = object(pyramid(level + 1, scale, width, height))->levelImages;
                copyPixels(*images[0], *levels[0]);
                for (u32 i = 1; i <= level; ++i) shrink(*levels[i - 1], *levels[i]);
                copyPixels(*levels[level], *images[1]);
            });
    }
}

TEST_F(KernelPyramids, SplitImagesAndJoinThemAgain)
{
    constexpr f32 half = VX_SCALE_PYRAMID_HALF;
    for (const u32 format : {U008, S016})
        for (const auto [width, height] : sizes)
            checkShapes(
                {{format, width, height}, {format, width, height}},
                [=](vx_graph graph, const vx_image* in, vx_image out) {
                    const vx_pyramid details = vxCreateVirtualPyramid(graph, 4, half, 0, 0, VX_DF_IMAGE_VIRT);
                    const vx_image small = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
                    EXPECT_NE(vxLaplacianReconstructNode(graph, details, small, out), nullptr);
                    return vxLaplacianPyramidNode(graph, in[0], details, small);
                },
                [=, this](vx_context context, const vx_image* in, vx_image out) {
                    const vx_pyramid details = pyramid(4, half, width, height, S016);
                    const vx_image small = image((width + 15) / 16, (height + 15) / 16, format);
                    const vx_status status = vxuLaplacianPyramid(context, in[0], details, small);
                    return status ? status : vxuLaplacianReconstruct(context, details, small, out);
                },
                [=](const Images& images, bool) {
                    const ImagePlane& pixels = images[0]->planes[0];
                    for (u32 i = 0; format == S016 && i < width * height; ++i) // details have 16 bits, too
                        *reinterpret_cast<s16*>(pixels.at(i % width, i / width)) /= 2;
                    copyPixels(*images[0], *images[1]);
                });
}

/// One bright pixel of the small image, without any details, as a row and as a column.
TEST_F(KernelPyramids, LeavePixelsInTheirPlacesWithoutDetails)
{
    const std::vector<u8> even = {0, 8, 32, 48, 32, 8}, odd = {8, 32, 48, 32, 8};
    for (const std::vector<u8>& expected : {even, odd})
        for (const bool isRow : {true, false}) {
            const u32 length = u32(expected.size()), width = isRow ? length : 1, height = isRow ? 1 : length;
            const vx_image small = image(isRow ? 3 : 1, isRow ? 1 : 3), out = image(width, height);
            *object(small)->planes[0].at(isRow, !isRow) = 64;
            const vx_pyramid none = pyramid(1, VX_SCALE_PYRAMID_HALF, width, height, S016);
            EXPECT_EQ(vxuLaplacianReconstruct(c, none, small, out), VX_SUCCESS);
            for (u32 i = 0; i < length; ++i)
                EXPECT_EQ(*object(out)->planes[0].at(isRow ? i : 0, isRow ? 0 : i), expected[i]) << i << " of " << length;
        }
}

TEST_F(KernelPyramids, FindNoDetailsInAFlatImage)
{
    const vx_image flat = image(61, 46), small = image(31, 23);
    const vx_pyramid details = pyramid(1, VX_SCALE_PYRAMID_HALF, 61, 46, S016);
    object(flat)->fill({.U8 = 101});
    EXPECT_EQ(vxuLaplacianPyramid(c, flat, details, small), VX_SUCCESS);
    const ImagePlane& level = object(details)->levelImages[0]->planes[0];
    for (u32 i = 0; i < 61 * 46; ++i) ASSERT_EQ(*reinterpret_cast<const s16*>(level.at(i % 61, i / 61)), 0) << i;
}

TEST_F(KernelPyramids, RefuseWhatDoesNotFit)
{
    constexpr f32 half = VX_SCALE_PYRAMID_HALF;
    const vx_image bytes = image(61, 47), words = image(61, 47, S016), small = image(31, 24), low = image(31, 23);
    const vx_pyramid levels = pyramid(1, half, 61, 47), details = pyramid(1, half, 61, 47, S016);
    const vx_pyramid narrow = pyramid(1, half, 60, 47, S016), quarters = pyramid(2, VX_SCALE_PYRAMID_ORB, 61, 47, S016);

    EXPECT_EQ(vxuHalfScaleGaussian(c, bytes, small, 4), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuHalfScaleGaussian(c, words, small, 3), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuGaussianPyramid(c, bytes, details), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuGaussianPyramid(c, words, levels), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuScaleImage(c, words, small, VX_INTERPOLATION_AREA), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuLaplacianPyramid(c, bytes, nullptr, small), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuLaplacianReconstruct(c, details, small, words), VX_ERROR_INVALID_PARAMETERS);

    // Sizes, and the same in a graph.
    EXPECT_EQ(vxuHalfScaleGaussian(c, bytes, image(30, 22), 3), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuGaussianPyramid(c, small, levels), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLaplacianPyramid(c, bytes, details, low), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLaplacianPyramid(c, bytes, levels, small), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLaplacianPyramid(c, bytes, narrow, small), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLaplacianPyramid(c, bytes, quarters, small), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLaplacianReconstruct(c, details, low, bytes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuLaplacianReconstruct(c, details, small, image(61, 46)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(verify(vxHalfScaleGaussianNode(newGraph(), bytes, small, 3)), VX_SUCCESS);
    for (const vx_node node : {
             vxHalfScaleGaussianNode(newGraph(), bytes, image(30, 22), 3),
             vxHalfScaleGaussianNode(newGraph(), bytes, small, 4),
             vxGaussianPyramidNode(newGraph(), small, levels),
             vxLaplacianPyramidNode(newGraph(), bytes, details, low),
             vxLaplacianPyramidNode(newGraph(), bytes, levels, small),
             vxLaplacianPyramidNode(newGraph(), bytes, narrow, small),
             vxLaplacianPyramidNode(newGraph(), bytes, quarters, small),
             vxLaplacianReconstructNode(newGraph(), details, low, bytes),
             vxLaplacianReconstructNode(newGraph(), pyramid(1, VX_SCALE_PYRAMID_ORB, 61, 47, S016), small, bytes),
             vxLaplacianReconstructNode(newGraph(), details, small, image(61, 46)),
             vxScaleImageNode(newGraph(), bytes, small, 0x4003),
         })
        EXPECT_EQ(verify(node), VX_ERROR_INVALID_GRAPH);
}
