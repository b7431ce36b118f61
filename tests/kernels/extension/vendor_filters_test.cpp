// The vendor kernels that filter images. The functions of the vision library say what is right.
#include "tests/support/vendor_kernels.h"
#include "vision/reference/filters/convolution.h"

using namespace tvk::openvx;

using VendorFilters = VendorKernelTest;

static constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};

/// What a filter makes of an image whose edge repeats.
template <class T> static void filterBeyondEdge(auto filter, const T* in, u32 w, u32 h, std::size_t radius, T* out)
{
    const u32 columns = u32(w + 2 * radius), rows = u32(h + 2 * radius), stride = columns * sizeof(T);
    std::vector<T> framed(columns * rows), filtered(columns * rows);
    zel::copyFramed<1>(zel::Plane<const T>{in, u32(w * sizeof(T))}, w, h, framed.data(), radius, radius, ZELVI_BORDER_REPLICATE,
                       T(0));
    filter(framed.data(), columns, rows, stride, filtered.data(), stride);
    for (u32 y = 0; y < h; ++y) std::copy_n(&filtered[(y + radius) * columns + radius], w, out + y * w);
}
template <u32 N> static void boxOfFloats(const f32* src, u32 width, u32 height, u32 srcStride, f32* dst, u32 dstStride)
{
    zelBoxFilterNxNf32C(src, width, height, srcStride, N, dst, dstStride);
}

/// Also those of the frame, where the edge repeats.
TEST_F(VendorFilters, HolesOnlySpoilTheMeansOfTheirWindows)
{
    constexpr s32 width = 60, height = 50, holeX = 9, holeY = 7, N = 5;
    std::vector<f32> depths(width * height, 2), means(width * height);
    depths[holeY * width + holeX] = std::numeric_limits<f32>::infinity();
    const vx_context c = handleOf<vx_context>(&context);
    const vx_imagepatch_addressing_t layout = {width, height, 4, 4 * width, 1024, 1024, 1, 1};
    const auto imageOn = [&](std::vector<f32>& pixels) {
        void* const memory = pixels.data();
        return vxCreateImageFromHandle(c, F032, &layout, &memory, VX_MEMORY_TYPE_HOST);
    };
    ASSERT_EQ(vxuZelFilterBox(c, imageOn(depths), N, imageOn(means)), VX_SUCCESS);
    for (s32 y = 0; y < height; ++y)
        for (s32 x = 0; x < width; ++x) {
            const bool isSpoilt = std::abs(x - holeX) <= N / 2 && std::abs(y - holeY) <= N / 2;
            EXPECT_EQ(means[y * width + x] == 2, !isSpoilt) << x << ", " << y;
        }
}

TEST_F(VendorFilters, Smooth)
{
    for (const auto [w, h] : sizes)
        check({
            {"box 5x5",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterBoxNode, vxuZelFilterBox, o[0], 5, o[1]),
             EXPECTED_WORK(filterBeyondEdge<u8>(zelBoxFilter5x5u8C, p[0], w, h, 2, p[1]))},
            {"box 11x11",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterBoxNode, vxuZelFilterBox, o[0], 11, o[1]),
             EXPECTED_WORK(filterBeyondEdge<u8>(zelBoxFilter11x11u8C, p[0], w, h, 5, p[1]))},
            {"box of floats",
             {image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelFilterBoxNode, vxuZelFilterBox, o[0], 7, o[1]),
             EXPECTED_WORK(filterBeyondEdge<f32>(boxOfFloats<7>, p[0], w, h, 3, p[1]))},
            {"even box of floats",
             {image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelFilterBoxNode, vxuZelFilterBox, o[0], 4, o[1]),
             EXPECTED_WORK(filterBeyondEdge<f32>(boxOfFloats<4>, p[0], w, h, 2, p[1]))},
            {"box larger than the image",
             {image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelFilterBoxNode, vxuZelFilterBox, o[0], 111, o[1]),
             EXPECTED_WORK(filterBeyondEdge<f32>(boxOfFloats<111>, p[0], w, h, 55, p[1]))},
            {"box that copies",
             {image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelFilterBoxNode, vxuZelFilterBox, o[0], 0, o[1]),
             EXPECTED_WORK(zelBoxFilterNxNf32C(p[0], w, h, 4 * w, 1, p[1], 4 * w))},
            {"gaussian 5x5",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterGaussianNode, vxuZelFilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_5x5, o[1]),
             EXPECTED_WORK(zelFilterGaussian5x5u8C(p[0], w, h, w, p[1], w, 1))},
            {"gaussian 11x11",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterGaussianNode, vxuZelFilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_11x11, o[1]),
             EXPECTED_WORK(zelFilterGaussian11x11u8C(p[0], w, h, w, p[1], w, 1))},
            {"gaussian of words",
             {image(S016, w, h)},
             {image(S016, w, h)},
             KERNEL_CALLS(vxZelFilterGaussianNode, vxuZelFilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_5x5, o[1]),
             EXPECTED_WORK(zelFilterGaussian5x5s16C(p[0], w, h, 2 * w, p[1], 2 * w, 1))},
            {"gaussian of long words",
             {image(S032, w, h)},
             {image(S032, w, h)},
             KERNEL_CALLS(vxZelFilterGaussianNode, vxuZelFilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_5x5, o[1]),
             EXPECTED_WORK(zelFilterGaussian5x5s32C(p[0], w, h, 4 * w, p[1], 4 * w, 1))},
            {"local box",
             {image(U008, w, h)},
             {image(S008, w, h)},
             KERNEL_CALLS(vxZelNormalizeLocalBoxNode, vxuZelNormalizeLocalBox, o[0], 5, 3, 1, o[1]),
             EXPECTED_WORK(zelNormalizeLocalBoxu8C(p[0], w, h, w, 5, 3, 1, p[1], w))},
            {"local box of floats",
             {image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelNormalizeLocalBoxNode, vxuZelNormalizeLocalBox, o[0], 3, 5, 0, o[1]),
             EXPECTED_WORK(zelNormalizeLocalBoxf32C(p[0], w, h, 4 * w, 3, 5, 0, p[1], 4 * w))},
        });
}

TEST_F(VendorFilters, SmoothBetweenEdges)
{
    const struct {
        vx_enum window;
        decltype(zelBilateralFilter5x5u8_v2C)* filter;
        std::size_t radius;
    } cases[] = {{VX_EXT_ORV_BILATERAL_5x5, zelBilateralFilter5x5u8_v2C, 2},
                 {VX_EXT_ORV_BILATERAL_7x7, zelBilateralFilter7x7u8_v2C, 3},
                 {VX_EXT_ORV_BILATERAL_9x9, zelBilateralFilter9x9u8_v2C, 4},
                 {VX_EXT_ORV_BILATERAL_RECURSIVE, zelBilateralFilterRecursiveu8C, 0}};
    for (const auto [w, h] : sizes)
        for (const auto& [window, filter, radius] : cases)
            check({{"bilateral",
                    {image(U008, w, h)},
                    {image(U008, w, h)},
                    KERNEL_CALLS(vxZelFilterBilateralNode, vxuZelFilterBilateral, o[0], 50, 1.5f, window, o[1]),
                    EXPECTED_WORK(const auto smooth = [=](auto... image) { filter(image..., 50, 1.5f); };
                                  filterBeyondEdge<u8>(smooth, p[0], w, h, radius, p[1]))}});
}

/// The frame is made last, when an image that is filtered in place has changed.
TEST_F(VendorFilters, RepeatTheEdgeInPlace)
{
    const vx_context c = handleOf<vx_context>(&context);
    const struct {
        u32 format;
        std::function<vx_status(vx_image, vx_image)> filter;
    } cases[] = {
        {U008, [&](vx_image in, vx_image out) { return vxuZelFilterBox(c, in, 11, out); }},
        {F032, [&](vx_image in, vx_image out) { return vxuZelFilterBox(c, in, 8, out); }},
        {U008, [&](vx_image in, vx_image out) { return vxuZelFilterBilateral(c, in, 50, 3, VX_EXT_ORV_BILATERAL_9x9, out); }},
    };
    for (const auto& test : cases) {
        const auto make = [&] { return create<vx_image>(c, 64u, 20u, test.format); };
        const vx_image changed = make(), apart = make();
        Buffer &pixels = object(changed)->storage, &expected = object(apart)->storage;
        for (std::size_t i = 0; i < 64 * 20; ++i)
            if (test.format == F032) reinterpret_cast<f32*>(pixels.data())[i] = f32(i * i % 251);
            else pixels.data()[i] = u8(i * i % 251);
        EXPECT_EQ(test.filter(changed, apart), VX_SUCCESS);
        EXPECT_EQ(test.filter(changed, changed), VX_SUCCESS);
        EXPECT_TRUE(std::equal(pixels.begin(), pixels.end(), expected.begin())) << "case " << &test - cases;
    }
}

/// The corner counts 256 times in its own window, and not at all a few pixels on.
TEST_F(VendorFilters, ForgetBrightCorners)
{
    const vx_context c = handleOf<vx_context>(&context);
    const vx_image in = create<vx_image>(c, 64u, 64u, F032), out = create<vx_image>(c, 64u, 64u, F032);
    const auto rowOf = [](vx_image image, u32 y) { return reinterpret_cast<f32*>(object(image)->planes[0].at(0, y)); };
    for (u32 y = 0; y < 64; ++y) std::fill_n(rowOf(in, y), 64, 1);
    *rowOf(in, 0) = 1e7f;
    EXPECT_EQ(vxuZelFilterBox(c, in, 31, out), VX_SUCCESS);
    EXPECT_FLOAT_EQ(*rowOf(out, 0), (256 * 1e7f + 705) / 961);
    for (u32 x = 16; x < 64; ++x) EXPECT_FLOAT_EQ(rowOf(out, 0)[x], 1) << x;

    *rowOf(in, 0) = 1;
    rowOf(in, 63)[63] = std::numeric_limits<f32>::quiet_NaN(); // as in depth images, where nothing was measured
    EXPECT_EQ(vxuZelFilterBox(c, in, 31, out), VX_SUCCESS);
    for (u32 x = 0; x < 64; ++x) EXPECT_FLOAT_EQ(rowOf(out, 0)[x], 1) << x;
}

TEST_F(VendorFilters, RankPixels)
{
    for (const auto [w, h] : sizes)
        check({
            {"dilate",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterDilateNode, vxuZelFilterDilate, o[0], 5, o[1]),
             EXPECTED_WORK(zelFilterDilateNxNu8C(p[0], w, h, w, 5, p[1], w))},
            {"erode",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterErodeNode, vxuZelFilterErode, o[0], 3, o[1]),
             EXPECTED_WORK(zelFilterErodeNxNu8C(p[0], w, h, w, 3, p[1], w))},
            {"median",
             {image(S016, w, h)},
             {image(S016, w, h)},
             KERNEL_CALLS(vxZelFilterMedianNode, vxuZelFilterMedian, o[0], 5, 3, o[1]),
             EXPECTED_WORK(zelFilterMedianMxNs16C(p[0], w, h, 2 * w, 5, 3, p[1], 2 * w))},
        });
}

TEST_F(VendorFilters, Convolve)
{
    const Thing weights = ofAnySize(matrix(VX_TYPE_INT16, 5, 3, {1, 0, -2, 3, 4, 5, 6, 7, -8, 9, 10, 11, 12, -13, 14}));
    for (const auto [w, h] : sizes)
        check({
            {"into bytes",
             {image(U008, w, h), weights},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterConvolveNode, vxuZelFilterConvolve, o[0], o[1], 4, o[2]),
             EXPECTED_WORK(zelFilterConvolveMxNu8C(p[1], 5, 3, 4, p[0], w, h, w, p[2], w, ZELVI_BORDER_REPLICATE, 0))},
            {"into words",
             {image(U008, w, h), weights},
             {image(S016, w, h, format)},
             KERNEL_CALLS(vxZelFilterConvolveNode, vxuZelFilterConvolve, o[0], o[1], 1, o[2]),
             EXPECTED_WORK(zelFilterConvolveMxNu8s16C(p[1], 5, 3, 1, p[0], w, h, w, p[2], 2 * w, ZELVI_BORDER_REPLICATE, 0))},
            {"two images",
             {image(S016, w, h), image(S016, 5, 3)},
             {image(S032, w - 4, h - 2)},
             KERNEL_CALLS(vxZelConvValidNode, vxuZelConvValid, o[0], o[1], o[2]),
             EXPECTED_WORK(zelConvValids16C(p[0], w, h, 2 * w, p[1], 5, 3, 10, p[2], 4 * (w - 4)))},
        });
}

/// A node has a border of its own, calls at once take that of the context.
TEST_F(VendorFilters, KnowBorders)
{
    context.immediateBorder = {VX_BORDER_CONSTANT, {.U8 = 200}};
    const auto withBorder = [&](vx_node node) {
        object(node)->border = context.immediateBorder;
        return node;
    };
    const Thing weights = ofAnySize(matrix(VX_TYPE_INT16, 3, 3, {1, 2, 3, 4, 5, 6, 7, 8, 9}));
    for (const auto [w, h] : sizes)
        check({
            {"convolution",
             {image(U008, w, h), weights},
             {image(U008, w, h)},
             [&](vx_graph graph, const AnyHandle* o) {
                 return withBorder(vxZelFilterConvolveNode(graph, o[0], o[1], 5, o[2]));
             },
             [](vx_context context, const AnyHandle* o) { return vxuZelFilterConvolve(context, o[0], o[1], 5, o[2]); },
             EXPECTED_WORK(zelFilterConvolveMxNu8C(p[1], 3, 3, 5, p[0], w, h, w, p[2], w, ZELVI_BORDER_CONSTANT, 200))},
            {"sobel",
             {image(U008, w, h)},
             {image(S016, w, h)},
             [&](vx_graph graph, const AnyHandle* o) {
                 return withBorder(vxZelFilterSobelNode(graph, o[0], VX_EXT_ORV_SOBEL_5x5, o[1], nullptr));
             },
             [](vx_context context, const AnyHandle* o) {
                 return vxuZelFilterSobel(context, o[0], VX_EXT_ORV_SOBEL_5x5, o[1], nullptr);
             },
             EXPECTED_WORK(zelFilterSobel5x5u8s16C(p[0], w, h, w, p[1], nullptr, 2 * w, ZELVI_BORDER_CONSTANT, 200))},
        });
}

TEST_F(VendorFilters, Correlate)
{
    constexpr vx_enum separable = VX_EXT_ORV_CORRELATION_SEPARABLE, square = VX_EXT_ORV_CORRELATION_2D;
    std::vector<f32> weights;
    for (int i = 0; i < 25; ++i) weights.push_back(f32(i * 7 % 11 - 4));
    std::vector<f32> words;
    for (int i = 0; i < 17; ++i) words.push_back(f32(1000 + 300 * i));
    for (const auto [w, h] : sizes) {
        for (const u32 N : {7, 9, 11, 13, 15, 17})
            check({{"lines of words",
                    {image(S016, w, h), ofAnySize(matrix(VX_TYPE_INT16, 1, N, words))},
                    {image(S016, w, h)},
                    KERNEL_CALLS(vxZelFilterCorrelationNode, vxuZelFilterCorrelation, o[0], o[1], nullptr, 0, separable, o[2]),
                    EXPECTED_WORK(std::vector<s16> lines(w * h);
                                  zelFilterCorrSepNxNs16C(p[1], N, p[0], w, h, 2 * w, lines.data(), p[2], 2 * w))}});
        const auto bytes = [&](u32 N) { return matrix(VX_TYPE_INT8, N, N, weights); };
        check({
            {"lines of bytes",
             {image(U008, w, h), ofAnySize(matrix(VX_TYPE_INT8, 5, 1, weights)),
              ofAnySize(matrix(VX_TYPE_INT8, 1, 3, weights))},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterCorrelationNode, vxuZelFilterCorrelation, o[0], o[1], o[2], 2, separable, o[3]),
             EXPECTED_WORK(zelFilterCorrSepMxNu8C(p[1], 5, p[2], 3, 2, p[0], w, h, w, p[3], w))},
            {"3x3",
             {image(U008, w, h), bytes(3)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterCorrelationNode, vxuZelFilterCorrelation, o[0], o[1], nullptr, 0, square, o[2]),
             EXPECTED_WORK(zelFilterCorr3x3s8_v2C(p[1], p[0], w, h, w, p[2], w))},
            {"3x3, shifted",
             {image(U008, w, h), bytes(3)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFilterCorrelationNode, vxuZelFilterCorrelation, o[0], o[1], nullptr, 2, square, o[2]),
             EXPECTED_WORK(zelFilterCorrNxNu8C(p[1], 3, 2, p[0], w, h, w, p[2], w))},
            {"5x5 into words",
             {image(U008, w, h), bytes(5)},
             {image(S016, w, h, format)},
             KERNEL_CALLS(vxZelFilterCorrelationNode, vxuZelFilterCorrelation, o[0], o[1], nullptr, 1, square, o[2]),
             EXPECTED_WORK(zelFilterCorrNxNu8s16C(p[1], 5, 1, p[0], w, h, w, p[2], 2 * w))},
            {"5x5 into floats",
             {image(U008, w, h), matrix(VX_TYPE_FLOAT32, 5, 5, weights)},
             {image(F032, w, h, format)},
             KERNEL_CALLS(vxZelFilterCorrelationNode, vxuZelFilterCorrelation, o[0], o[1], nullptr, 0, square, o[2]),
             EXPECTED_WORK(zelFilterCorrNxNu8f32C(p[1], 5, p[0], w, h, w, p[2], 4 * w))},
        });
    }
}

TEST_F(VendorFilters, WeightDetails)
{
    for (const auto [w, h] : sizes)
        check({{"edge weighting",
                {},
                {ofAnySize(image(S016, w, h, everything))},
                KERNEL_CALLS(vxZelEdgeWeightingNode, vxuZelEdgeWeighting, o[0], 2000, 255, 40, 70, 130),
                EXPECTED_WORK(zelEdgeWeightings16C(p[0], w, h, 2 * w, 2000, 255, 40, 70, 130))}});
}

TEST_F(VendorFilters, RefuseWhatTheyCannotFilter)
{
    const vx_context c = handleOf<vx_context>(&context);
    const auto make = [&](u32 format) { return create<vx_image>(c, 16u, 8u, format); };
    const auto weights = [&](vx_enum type, vx_size columns, vx_size rows) { return vxCreateMatrix(c, type, columns, rows); };
    const vx_image bytes = make(U008), words = make(S016), longs = make(S032), floats = make(F032);
    const vx_matrix w3 = weights(VX_TYPE_INT8, 3, 3), w9 = weights(VX_TYPE_INT16, 9, 1);
    EXPECT_EQ(vxuZelFilterBox(c, bytes, 7, bytes), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelFilterBox(c, floats, -1, floats), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelFilterBox(c, bytes, 5, floats), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelFilterGaussian(c, words, VX_EXT_ORV_GAUSSIAN_11x11, words), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelFilterGaussian(c, words, VX_EXT_ORV_GAUSSIAN_5x5, longs), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelFilterBilateral(c, bytes, 50, 1, 0, bytes), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelNormalizeLocalBox(c, floats, 0, 3, 0, floats), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelFilterConvolve(c, bytes, w3, 0, bytes), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelFilterConvolve(nullptr, bytes, w9, 0, bytes), VX_ERROR_INVALID_REFERENCE);
    const auto correlate = [&](vx_image in, vx_matrix kernel, vx_enum form, vx_image out) {
        return vxuZelFilterCorrelation(c, in, kernel, nullptr, 0, form, out);
    };
    EXPECT_EQ(correlate(words, w9, VX_EXT_ORV_CORRELATION_SEPARABLE, words), VX_SUCCESS);
    EXPECT_EQ(correlate(words, w3, VX_EXT_ORV_CORRELATION_SEPARABLE, words), VX_ERROR_INVALID_PARAMETERS); // bytes for words
    EXPECT_EQ(correlate(bytes, w3, VX_EXT_ORV_CORRELATION_2D, floats), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(correlate(bytes, w3, VX_EXT_ORV_CORRELATION_SEPARABLE, bytes), ZELVI_ERROR_BAD_PARAMETER); // no second kernel
    const vx_matrix none = weights(VX_TYPE_INT16, 0, 11);
    EXPECT_EQ(correlate(words, none, VX_EXT_ORV_CORRELATION_SEPARABLE, words), VX_ERROR_INVALID_PARAMETERS);

    const auto verifies = [&](auto makeNode) {
        const vx_graph graph = vxCreateGraph(c);
        return makeNode(graph) && vxVerifyGraph(graph) == VX_SUCCESS;
    };
    EXPECT_FALSE(verifies([&](vx_graph graph) { return vxZelFilterBoxNode(graph, bytes, 7, bytes); }));
    EXPECT_FALSE(verifies([&](vx_graph graph) {
        return vxZelFilterCorrelationNode(graph, words, w3, nullptr, 0, VX_EXT_ORV_CORRELATION_SEPARABLE, words);
    }));
    EXPECT_TRUE(verifies([&](vx_graph graph) { return vxZelNormalizeLocalBoxNode(graph, bytes, 3, 3, 0, make(U008)); }));
}
