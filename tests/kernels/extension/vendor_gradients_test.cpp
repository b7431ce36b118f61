// The vendor kernels for gradients, thresholds and statistics. The functions of the vision library say what is right.
#include "framework/data/pyramid.h"
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

namespace {

struct VendorGradients : VendorKernelTest {
    const vx_context c = handleOf<vx_context>(&context);
};

constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};

} // namespace

TEST_F(VendorGradients, Sobel)
{
    for (const auto [w, h] : sizes)
        check({
            {"edges",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterSobelNode, vxuZelFilterSobel, o[0], VX_EXT_ORV_SOBEL_3x3, o[1], nullptr),
             EXPECTED_WORK(zelFilterSobel3x3u8C(p[0], w, h, w, p[1], w))},
            {"5x5",
             {image(U008, w, h)},
             {image(S016, w, h), image(S016, w, h)},
             KERNEL_CALLS(vxZelFilterSobelNode, vxuZelFilterSobel, o[0], VX_EXT_ORV_SOBEL_5x5, o[1], o[2]),
             EXPECTED_WORK(zelFilterSobel5x5u8s16C(p[0], w, h, w, p[1], p[2], 2 * w, ZELVI_BORDER_UNDEFINED, 0))},
            {"7x7, one gradient",
             {image(U008, w, h)},
             {image(S016, w, h)},
             KERNEL_CALLS(vxZelFilterSobelNode, vxuZelFilterSobel, o[0], VX_EXT_ORV_SOBEL_7x7, o[1], nullptr),
             EXPECTED_WORK(zelFilterSobel7x7u8s16C(p[0], w, h, w, p[1], nullptr, 2 * w, ZELVI_BORDER_UNDEFINED, 0))},
        });
}

TEST_F(VendorGradients, Interleaved)
{
    for (const auto [w, h] : sizes) {
        const auto variant = [w = w, h = h](const char* name, vx_enum type, u32 to, auto* gradient) {
            const u32 stride = 2 * (w - 2) * u32(pixelSize(to));
            return VendorKernel{name,
                                {image(U008, w, h)},
                                {image(to, 2 * (w - 2), h - 2, to == S016 ? nothing : format)},
                                KERNEL_CALLS(vxZelImageGradientNode, vxuZelImageGradient, o[0], type, o[1], nullptr),
                                EXPECTED_WORK(gradient(p[0], w, h, w, p[1], stride))};
        };
        check({
            variant("differences", VX_EXT_ORV_GRADIENT_INTERLEAVED, S016, zelImageGradientInterleaveds16C),
            variant("differences as floats", VX_EXT_ORV_GRADIENT_INTERLEAVED, F032, zelImageGradientInterleavedf32C),
            variant("sobel", VX_EXT_ORV_GRADIENT_SOBEL_INTERLEAVED, S016, zelImageGradientSobelInterleaveds16_v3C),
            variant("sobel as floats", VX_EXT_ORV_GRADIENT_SOBEL_INTERLEAVED, F032, zelImageGradientSobelInterleavedf32C),
        });
    }
}

TEST_F(VendorGradients, Planar)
{
    for (const auto [w, h] : sizes) {
        const auto variant = [w = w, h = h](const char* name, vx_enum type, u32 from, u32 to, auto* gradient) {
            const u32 srcStride = w * u32(pixelSize(from)), stride = w * u32(pixelSize(to));
            const Thing out = image(to, w, h, to == S016 || from == F032 ? nothing : format);
            return VendorKernel{name,
                                {image(from, w, h)},
                                {out, out},
                                KERNEL_CALLS(vxZelImageGradientNode, vxuZelImageGradient, o[0], type, o[1], o[2]),
                                EXPECTED_WORK(gradient(p[0], w, h, srcStride, p[1], p[2], stride))};
        };
        constexpr vx_enum sobel = VX_EXT_ORV_GRADIENT_SOBEL_PLANAR;
        check({
            variant("differences", VX_EXT_ORV_GRADIENT_PLANAR, U008, S016, zelImageGradientPlanars16C),
            variant("differences as floats", VX_EXT_ORV_GRADIENT_PLANAR, U008, F032, zelImageGradientPlanarf32C),
            variant("sobel as bytes", sobel, U008, S008, zelImageGradientSobelPlanars8C),
            variant("sobel", sobel, U008, S016, zelImageGradientSobelPlanars16_v3C),
            variant("sobel as floats", sobel, U008, F032, zelImageGradientSobelPlanarf32C),
            variant("sobel of floats", sobel, F032, F032, zelImageGradientSobelPlanarf32f32C),
        });
    }
}

TEST_F(VendorGradients, Edges)
{
    for (const auto [w, h] : sizes)
        check({{"canny",
                {image(U008, w, h)},
                {image(U008, w, h), image(S016, w, h), image(S016, w, h)},
                KERNEL_CALLS(vxZelFilterCanny3x3Node, vxuZelFilterCanny3x3, o[0], 300, 700, o[1], o[2], o[3]),
                EXPECTED_WORK(zelFilterCanny3x3u8_v3C(p[0], w, h, w, p[1], w, p[2], p[3], 2 * w, 300, 700))}});
}

TEST_F(VendorGradients, Thresholds)
{
    constexpr decltype(zelAdaptiveThresholdMean3x3u8C)* filters[] = {
        zelAdaptiveThresholdGaussian3x3u8C, zelAdaptiveThresholdGaussian5x5u8C, zelAdaptiveThresholdGaussian11x11u8C,
        zelAdaptiveThresholdMean3x3u8C,     zelAdaptiveThresholdMean5x5u8C,     zelAdaptiveThresholdMean11x11u8C};
    for (const auto [w, h] : sizes) {
        vx_enum method = VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_3x3;
        for (auto* const filter : filters) {
            check({{"adaptive",
                    {image(U008, w, h)},
                    {image(U008, w, h)},
                    KERNEL_CALLS(vxZelFilterThresholdNode, vxuZelFilterThreshold, o[0], method, VX_EXT_ORV_THRESHOLD_BINARY,
                                 200, 5, o[1]),
                    EXPECTED_WORK(filter(p[0], w, h, w, 200, ZELVI_THRESH_BINARY, 5, p[1], w))}});
            ++method;
        }
        check({{"otsu",
                {image(U008, w, h)},
                {image(U008, w, h)},
                KERNEL_CALLS(vxZelFilterThresholdNode, vxuZelFilterThreshold, o[0], VX_EXT_ORV_THRESHOLD_OTSU,
                             VX_EXT_ORV_THRESHOLD_BINARY_INV, 0, 0, o[1]),
                EXPECTED_WORK(zelFilterThresholdOtsuu8C(p[0], w, h, w, p[1], w, ZELVI_THRESH_BINARY_INV))}});
    }
}

TEST_F(VendorGradients, MeansAndVariances)
{
    static vx_ext_ORV_variance_t settings{3, 2, 30, 11, VX_EXT_ORV_VARIANCE_BIASED};
    const Thing number = scalar(VX_TYPE_FLOAT32);
    for (const auto [w, h] : sizes)
        check({
            {"mean",
             {image(U008, w, h)},
             {number},
             KERNEL_CALLS(vxZelImageMeanVarianceNode, vxuZelImageMeanVariance, o[0], nullptr, o[1], nullptr),
             EXPECTED_WORK(f32 mean; zelAverageu8C(p[0], w, h, w, &mean); storeScalar(mean, p[1]))},
            {"mean of long words",
             {image(S032, w, h)},
             {number},
             KERNEL_CALLS(vxZelImageMeanVarianceNode, vxuZelImageMeanVariance, o[0], nullptr, o[1], nullptr),
             EXPECTED_WORK(f32 mean; zelAverages32C(p[0], w, h, 4 * w, &mean); storeScalar(mean, p[1]))},
            {"mean of a window",
             {image(U008, w, h)},
             {number},
             KERNEL_CALLS(vxZelImageMeanVarianceNode, vxuZelImageMeanVariance, o[0], &settings, o[1], nullptr),
             EXPECTED_WORK(f32 mean; zelAverageu8C(&static_cast<const u8*>(p[0])[2 * w + 3], 27, 9, w, &mean);
                           storeScalar(mean, p[1]))},
            {"variance of all",
             {image(U008, w, h)},
             {number, number},
             KERNEL_CALLS(vxZelImageMeanVarianceNode, vxuZelImageMeanVariance, o[0], nullptr, o[1], o[2]),
             EXPECTED_WORK(f32 mean, variance;
                           zelImageIntensityStats_v2C(p[0], w, 0, 0, w, h, &mean, &variance, ZELVI_VARIANCE_UNBIASED);
                           storeScalar(mean, p[1]); storeScalar(variance, p[2]))},
            {"variance",
             {image(U008, w, h)},
             {number, number},
             KERNEL_CALLS(vxZelImageMeanVarianceNode, vxuZelImageMeanVariance, o[0], &settings, o[1], o[2]),
             EXPECTED_WORK(f32 mean, variance;
                           zelImageIntensityStats_v2C(p[0], w, 3, 2, 27, 9, &mean, &variance, ZELVI_VARIANCE_BIASED);
                           storeScalar(mean, p[1]); storeScalar(variance, p[2]))},
        });

    const vx_image pixels = create<vx_image>(c, 2u, 1u, U008);
    object(pixels)->planes[0].data[0] = 1;
    object(pixels)->planes[0].data[1] = 3;
    const vx_scalar mean = vxCreateScalar(c, VX_TYPE_FLOAT32, nullptr), variance = vxCreateScalar(c, VX_TYPE_FLOAT32, nullptr);
    const auto measure = [&](vx_ext_ORV_variance_t settings) {
        const vx_status status = vxuZelImageMeanVariance(c, pixels, &settings, mean, variance);
        return std::tuple(status, object(mean)->getValue<f32>(), object(variance)->getValue<f32>());
    };
    EXPECT_EQ(measure({0, 0, 2, 1, VX_EXT_ORV_VARIANCE_UNBIASED}), std::tuple(VX_SUCCESS, 2.f, 2.f));
    EXPECT_EQ(measure({0, 0, 2, 1, VX_EXT_ORV_VARIANCE_BIASED}), std::tuple(VX_SUCCESS, 2.f, 1.f));
    EXPECT_EQ(measure({0, 0, 0, 0, VX_EXT_ORV_VARIANCE_BIASED}), std::tuple(VX_SUCCESS, 2.f, 1.f)); // no window
    const std::tuple refused(vx_status(ZELVI_ERROR_BAD_PARAMETER), 0.f, 0.f);
    EXPECT_EQ(measure({1, 0, 3, 1, VX_EXT_ORV_VARIANCE_BIASED}), refused);
    EXPECT_EQ(measure({2, 0, 1, 1, VX_EXT_ORV_VARIANCE_BIASED}), refused);
    EXPECT_EQ(measure({0, 0, 2, 1, 0}), std::tuple(VX_SUCCESS, 2.f, 2.f)); // unbiased, unless it says otherwise

    // Programs that want only the mean don't fill the settings.
    const auto average = [&](vx_ext_ORV_variance_t settings) {
        const vx_status status = vxuZelImageMeanVariance(c, pixels, &settings, mean, nullptr);
        return std::tuple(status, object(mean)->getValue<f32>());
    };
    constexpr u32 unfilled = 0xcccccccc;
    for (const vx_ext_ORV_variance_t& none : {vx_ext_ORV_variance_t{unfilled, unfilled, unfilled, unfilled, 5},
                                              {0, unfilled, 2, 7, 5},
                                              {1, 0, 1, 1, 5},
                                              {1, 0, 3, 1, 5}})
        EXPECT_EQ(average(none), std::tuple(VX_SUCCESS, 2.f));
    EXPECT_EQ(average({1, 0, 2, 1, 0}), std::tuple(VX_SUCCESS, 3.f));
}

TEST_F(VendorGradients, Histograms)
{
    for (const auto [w, h] : sizes)
        check({
            {"cells",
             {image(U008, w, h)},
             {array(VX_TYPE_FLOAT32, 32 * 4 * 3)},
             KERNEL_CALLS(vxZelImageSpatialHistogramNode, vxuZelImageSpatialHistogram, o[0], 32, 4, 3, 0, o[1]),
             EXPECTED_WORK(zelImageSpatialHistogramu8_v2C(p[0], w, h, w, 32, 4, 3, p[1], 0))},
            {"counts",
             {image(U008, w, h)},
             {array(VX_TYPE_FLOAT32, 256)},
             KERNEL_CALLS(vxZelImageSpatialHistogramNode, vxuZelImageSpatialHistogram, o[0], 256, 1, 1, 1, o[1]),
             EXPECTED_WORK(zelImageSpatialHistogramu8_v2C(p[0], w, h, w, 256, 1, 1, p[1], 1))},
        });
    const vx_image small = create<vx_image>(c, 4u, 2u, U008);
    const vx_array bins = vxCreateArray(c, VX_TYPE_FLOAT32, 100);
    for (const u32 cells : {0, 5})
        EXPECT_EQ(vxuZelImageSpatialHistogram(c, small, 4, cells, 1, 0, bins), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelImageSpatialHistogram(c, small, 65536, 256, 256, 0, bins), VX_ERROR_INVALID_PARAMETERS); // 0 in 32 bits
}

TEST_F(VendorGradients, Integrals)
{
    const vx_rectangle_t part{3, 1, 15, 6}, unread{0, 0, 5000, 5000};
    for (const auto [w, h] : sizes)
        check({
            {"image",
             {image(U008, w, h)},
             {image(U032, w, h), image(U064, w, h)},
             KERNEL_CALLS(vxZelIntegrateImageNode, vxuZelIntegrateImage, o[0], unread, VX_EXT_ORV_INTEGRATE_IMAGE, o[1], o[2]),
             EXPECTED_WORK(zelIntegrateImageu8u64C(p[0], w, h, w, p[1], p[2], 4 * w, 8 * w))},
            {"image, as signed numbers",
             {image(U008, w, h)},
             {image(S032, w, h, format), image(U064, w, h)},
             KERNEL_CALLS(vxZelIntegrateImageNode, vxuZelIntegrateImage, o[0], unread, VX_EXT_ORV_INTEGRATE_IMAGE, o[1], o[2]),
             EXPECTED_WORK(zelIntegrateImageu8u64C(p[0], w, h, w, p[1], p[2], 4 * w, 8 * w))},
            {"line",
             {image(U008, w, h)},
             {image(U032, 1, 1, format), image(U032, 1, 1)},
             KERNEL_CALLS(vxZelIntegrateImageNode, vxuZelIntegrateImage, o[0], unread, VX_EXT_ORV_INTEGRATE_LINE, o[1], o[2]),
             EXPECTED_WORK(zelIntegrateImageLineu8C(p[0], u16(w), p[1], p[2]))},
            {"line of 64 pixels",
             {image(U008, 64 + w, h)},
             {image(U016, 1, 1), image(U032, 1, 1)},
             KERNEL_CALLS(vxZelIntegrateImageNode, vxuZelIntegrateImage, o[0], unread, VX_EXT_ORV_INTEGRATE_LINE, o[1], o[2]),
             EXPECTED_WORK(zelIntegrateImageLine64u8C(p[0], p[1], p[2]))},
            {"part",
             {image(U008, w, h)},
             {image(U032, 13, 6), image(U032, 13, 6)},
             KERNEL_CALLS(vxZelIntegrateImageNode, vxuZelIntegrateImage, o[0], part, VX_EXT_ORV_INTEGRATE_PATCH, o[1], o[2]),
             EXPECTED_WORK(zelIntegratePatchu8_v3C(p[0], w, h, w, 3, 1, 12, 5, p[1], 52, p[2], 52))},
            {"tilted",
             {image(U008, w, h)},
             {image(S032, w + 1, h + 1), image(U032, 1, 1)},
             KERNEL_CALLS(vxZelIntegrateImageNode, vxuZelIntegrateImage, o[0], unread, VX_EXT_ORV_INTEGRATE_TILTED, o[1], o[2]),
             EXPECTED_WORK(zelTiltedIntegralu8s32C(p[0], w, h, w, p[1], 4 * (w + 1)))},
        });

    const vx_image in = create<vx_image>(c, 16u, 8u, U008), out = create<vx_image>(c, 17u, 9u, U032);
    const auto integrate = [&](vx_rectangle_t rectangle, vx_enum kind, vx_image squares) {
        return vxuZelIntegrateImage(c, in, rectangle, kind, out, squares);
    };
    EXPECT_EQ(integrate({0, 0, 16, 8}, VX_EXT_ORV_INTEGRATE_PATCH, out), VX_SUCCESS);
    for (const vx_rectangle_t wrong : {vx_rectangle_t{1, 0, 17, 8}, {5, 0, 4, 8}, {UINT32_MAX, 0, 3, 8}})
        EXPECT_EQ(integrate(wrong, VX_EXT_ORV_INTEGRATE_PATCH, out), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(integrate({}, VX_EXT_ORV_INTEGRATE_LINE, nullptr), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(integrate({}, VX_EXT_ORV_INTEGRATE_IMAGE, out), VX_ERROR_INVALID_PARAMETERS); // squares need 64 bits

    // The tilted sums have no squares, so their image may be of any format.
    const vx_graph graph = vxCreateGraph(c);
    const vx_image sums = create<vx_image>(c, 17u, 9u, S032), any = create<vx_image>(c, 1u, 1u, u32(VX_DF_IMAGE_ORV_BGR565));
    EXPECT_NE(vxZelIntegrateImageNode(graph, in, {0, 0, 16, 8}, VX_EXT_ORV_INTEGRATE_TILTED, sums, any), nullptr);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);

    // The format of the sums says how long a line is, and signed ones say nothing.
    for (const u32 format : {S016, S032}) {
        const vx_graph lines = vxCreateGraph(c);
        const vx_image sum = create<vx_image>(c, 1u, 1u, format), wide = create<vx_image>(c, 64u, 8u, U008);
        vxZelIntegrateImageNode(lines, wide, {}, VX_EXT_ORV_INTEGRATE_LINE, sum, out);
        EXPECT_NE(vxVerifyGraph(lines), VX_SUCCESS);
    }
}

/// Each level gets the gradients of its pixels, which count as bytes.
TEST_F(VendorGradients, Pyramids)
{
    const auto pyramid = [](Pyramid& object) { return handleOf<vx_pyramid>(&object); };
    const auto checkFormat = [&]<class Pixel, class T>(u32 format, f32 scale, Pixel,
                                                       void (*gradients)(const u8*, u32, u32, u32, T*, T*, u32)) {
        const auto make = [&](vx_size count) -> Pyramid& { return add(new Pyramid(&context, count, scale, 100, 64, format)); };
        Pyramid &in = make(3), &dx = make(3), &dy = make(3);
        const auto pixelAt = [](u32 x, u32 y) { return Pixel((x * x + 3 * y * y) % 300); };
        for (const Image* level : in.levelImages)
            for (u32 i = 0; i < level->width * level->height; ++i) {
                const u32 x = i % level->width, y = i / level->width;
                const Pixel pixel = pixelAt(x, y);
                std::memcpy(level->planes[0].at(x, y), &pixel, sizeof pixel);
            }
        const auto compare = [&](const Pyramid& foundX, const Pyramid& foundY) {
            for (std::size_t i = 0; i < 3; ++i) {
                const u32 w = in.levelImages[i]->width, h = in.levelImages[i]->height;
                std::vector<u8> bytes;
                for (u32 j = 0; j < w * h; ++j) bytes.push_back(u8(std::min(s32(pixelAt(j % w, j / w)), 255)));
                std::vector<T> x(w * h), y(w * h);
                gradients(bytes.data(), w, h, w, x.data(), y.data(), u32(w * sizeof(T)));
                for (u32 row = 1; row + 1 < h; ++row)
                    for (const auto& [found, wanted] : {std::pair(&foundX, &x), {&foundY, &y}}) {
                        const u8* const pixels = found->levelImages[i]->planes[0].at(1, row);
                        EXPECT_EQ(std::memcmp(pixels, &(*wanted)[w * row + 1], (w - 2) * sizeof(T)), 0) << i << ", row " << row;
                    }
            }
        };
        for (const u64 target : {TargetMask::cpu, TargetMask::dsp, TargetMask::gpu, TargetMask::reference}) {
            SCOPED_TRACE(target);
            context.immediateTarget = target;
            for (Pyramid* old : {&dx, &dy})
                for (const Image* level : old->levelImages) *level->planes[0].at(1, 1) ^= 1;
            EXPECT_EQ(vxuZelPyramidSobelGradientCreate(c, pyramid(in), pyramid(dx), pyramid(dy)), VX_SUCCESS);
            compare(dx, dy);
            if (target == TargetMask::reference) continue; // no node runs there

            const vx_graph graph = vxCreateGraph(c);
            const auto open = [&] { return create<vx_pyramid>(graph, vx_size(3), scale, 0u, 0u, VIRT); };
            const vx_pyramid x = open(), y = open();
            const vx_node node = vxZelPyramidSobelGradientCreateNode(graph, pyramid(in), x, y);
            ASSERT_NE(node, nullptr);
            object(node)->target = target;
            for (int run = 0; run < 2; ++run) {
                EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
                compare(*object(x), *object(y));
            }
        }
        const vx_graph graph = vxCreateGraph(c); // one level more stays as it is
        Pyramid &moreX = make(4), &moreY = make(4);
        vxZelPyramidSobelGradientCreateNode(graph, pyramid(in), pyramid(moreX), pyramid(moreY));
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        compare(moreX, moreY);
        checkLackOfMemory(
            [&](vx_graph graph) { return vxZelPyramidSobelGradientCreateNode(graph, pyramid(in), pyramid(dx), pyramid(dy)); },
            [&](vx_context) { return vxuZelPyramidSobelGradientCreate(c, pyramid(in), pyramid(dx), pyramid(dy)); });
        EXPECT_EQ(vxuZelPyramidSobelGradientCreate(c, pyramid(in), pyramid(dx), pyramid(make(2))), VX_ERROR_INVALID_PARAMETERS);
    };
    checkFormat(U008, 0.5f, u8(), zelImageGradientSobelPlanars8C);
    checkFormat(U008, VX_SCALE_PYRAMID_ORB, u8(), zelImageGradientSobelPlanars8C);
    checkFormat(S016, 0.5f, s16(), zelImageGradientSobelPlanars16C);
}

TEST_F(VendorGradients, RefuseOtherSizes)
{
    const auto make = [&](u32 format, u32 width, u32 height) { return create<vx_image>(c, width, height, format); };
    const vx_image in = make(U008, 64, 48), inside = make(S016, 124, 46), same = make(S016, 64, 48), bytes = make(U008, 64, 48);
    const auto gradient = [&](vx_enum type, vx_image dx, vx_image dy) { return vxuZelImageGradient(c, in, type, dx, dy); };
    EXPECT_EQ(gradient(VX_EXT_ORV_GRADIENT_INTERLEAVED, inside, nullptr), VX_SUCCESS);
    EXPECT_EQ(gradient(VX_EXT_ORV_GRADIENT_INTERLEAVED, same, nullptr), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(gradient(VX_EXT_ORV_GRADIENT_PLANAR, same, nullptr), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(gradient(VX_EXT_ORV_GRADIENT_PLANAR, bytes, same), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelFilterSobel(c, in, VX_EXT_ORV_SOBEL_7x7, bytes, nullptr), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelFilterThreshold(c, in, 0, VX_EXT_ORV_THRESHOLD_BINARY, 255, 0, bytes), ZELVI_ERROR_BAD_PARAMETER);
    const vx_image larger = make(U008, 65, 48);
    EXPECT_EQ(vxuZelFilterThreshold(c, in, VX_EXT_ORV_THRESHOLD_OTSU, 0, 255, 0, larger), VX_ERROR_INVALID_PARAMETERS);
}
