// The vendor kernels for vectors, matrices and transforms. The functions of the vision library say what is right.
#include "framework/data/tensor.h"
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"
#include <cmath>

using namespace tvk::openvx;

using VendorMatrices = VendorKernelTest;

static constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};

TEST_F(VendorMatrices, CountBits)
{
    const Thing number = scalar(VX_TYPE_UINT32);
    check({
        {"of bytes",
         {ofAnySize(array(VX_TYPE_UINT8, 100))},
         {number},
         KERNEL_CALLS(vxZelBitCountNode, vxuZelBitCount, o[0], o[1]),
         EXPECTED_WORK(storeScalar(zelBitCountu8C(p[0], 100), p[1]))},
        {"of words",
         {ofAnySize(array(VX_TYPE_UINT32, 16))},
         {number},
         KERNEL_CALLS(vxZelBitCountNode, vxuZelBitCount, o[0], o[1]),
         EXPECTED_WORK(storeScalar(zelBitCountu32C(p[0], 16), p[1]))},
        {"that differ",
         {array(VX_TYPE_UINT8, 40), array(VX_TYPE_UINT8, 40)},
         {number},
         KERNEL_CALLS(vxZelHammingNode, vxuZelHamming, o[0], o[1], o[2]),
         EXPECTED_WORK(storeScalar(zelHammingDistanceu8C(p[0], p[1], 40), p[2]))},
    });
}

TEST_F(VendorMatrices, CompareBlocks)
{
    for (const auto [w, h] : sizes)
        check({
            {"dot product",
             {image(U008, w, h), image(U008, w, h)},
             {scalar(VX_TYPE_UINT32)},
             KERNEL_CALLS(vxZelBlockDotProductNode, vxuZelBlockDotProduct, o[0], o[1], o[2]),
             EXPECTED_WORK(storeScalar(zelBlockDotProductu8C(p[0], w, h, w, p[1], w), p[2]))},
            {"patch",
             {ofAnySize(image(U008, 8, 8)), ofAnySize(image(U008, w, h))},
             {image(U016, w - 3, h - 3)},
             KERNEL_CALLS(vxZelSumOfAbsoluteDiffsNode, vxuZelSumOfAbsoluteDiffs, o[0], o[1], o[2]),
             EXPECTED_WORK({
                 std::fill_n(static_cast<u16*>(p[2]), (w - 3) * (h - 3), 65535); // where it doesn't fit
                 zelSumOfAbsoluteDiffs8x8u8C(p[0], 8, p[1], w, h, w, p[2], 2 * (w - 3));
             })},
        });

    // As signed numbers the edges must not have the least sum either.
    const vx_context c = handleOf<vx_context>(&context);
    const vx_image patch = create<vx_image>(c, 8u, 8u, U008), in = create<vx_image>(c, 12u, 8u, U008),
                   sums = create<vx_image>(c, 12u, 8u, S016);
    object(in)->storage[0] = 200;
    const vx_graph graph = vxCreateGraph(c);
    vxZelSumOfAbsoluteDiffsNode(graph, patch, in, sums);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    std::vector<s16> expected(12 * 8, 32767);
    const s16 middle[] = {200, 0, 0, 0, 0};
    std::ranges::copy(middle, &expected[4 * 12 + 4]);
    const auto* const found = reinterpret_cast<const s16*>(object(sums)->storage.data());
    EXPECT_EQ(std::vector(found, found + 12 * 8), expected);
    EXPECT_EQ(vxuZelSumOfAbsoluteDiffs(c, patch, in, sums), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(VendorMatrices, Multiply)
{
    for (const auto [m, n] : sizes)
        check({{"matrices",
                {image(S008, 10, m), ofAnySize(image(S008, n, 10))},
                {image(S032, n, m)},
                KERNEL_CALLS(vxZelMatrixMultiplyNode, vxuZelMatrixMultiply, o[0], o[1], o[2]),
                EXPECTED_WORK(zelMatrixMultiplys8s32C(p[0], 10, m, 10, p[1], n, n, p[2], 4 * n))}});
}

// ---- Floats ----------------------------------------------------------------------------------

namespace {

struct VendorMatricesOfFloats : KernelTest {
    vx_matrix matrix(u32 type, vx_size columns, vx_size rows)
    {
        return handleOf<vx_matrix>(&object(context)->enrol(std::make_unique<Matrix>(object(context), type, columns, rows)));
    }
    vx_matrix matrix(vx_size columns, const std::vector<f32>& values)
    {
        const vx_matrix made = matrix(VX_TYPE_FLOAT32, columns, values.size() / columns);
        std::copy(values.begin(), values.end(), numbers(made));
        return made;
    }
    template <class Handle> static f32* numbers(Handle handle)
    {
        return reinterpret_cast<f32*>(object(handle)->storage.data());
    }
    static std::vector<f32> valuesOf(vx_matrix handle)
    {
        return {numbers(handle), numbers(handle) + object(handle)->storage.size() / 4};
    }

    /// Also on a machine without the DSP that was selected.
    template <class Now, class MakeNode, class Check> void everywhere(Now now, MakeNode makeNode, Check check)
    {
        for (u32 domain : {defaultDSP, 3u}) {
            const u32 old = std::exchange(defaultDSP, domain);
            KernelTest::everywhere(now, makeNode, check);
            defaultDSP = old;
        }
    }

    /// A region of a larger image.
    vx_image part(u32 width, u32 height, vx_df_image format)
    {
        const vx_rectangle_t place = {8, 2, 8 + width, 2 + height};
        return vxCreateImageFromROI(vxCreateImage(context, width + 24, height + 5, format), &place);
    }
    /// Nothing was written to the right of a region, or below it.
    template <class T> static void expectNothingAround(vx_image region)
    {
        const u32 width = object(region)->width, height = object(region)->height;
        for (u32 y = 0; y <= height; ++y)
            for (u32 x = y < height ? width : 0; x < width + 16; ++x) ASSERT_EQ(at<T>(region, x, y), T()) << x << ", " << y;
    }

    static void expectNear(const std::vector<f32>& found, const std::vector<f32>& expected)
    {
        ASSERT_EQ(found.size(), expected.size());
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-4) << i;
    }
};

} // namespace

TEST_F(VendorMatricesOfFloats, MultiplyImages)
{
    const vx_image a = part(3, 2, F032), b = part(2, 3, F032), out = part(2, 2, F032);
    for (u32 i = 0; i < 6; ++i) {
        at<f32>(a, i % 3, i / 3) = f32(i + 1);
        at<f32>(b, i % 2, i / 2) = f32(i) / 2;
    }
    everywhere([&] { return vxuZelMatrixMultiply(context, a, b, out); },
               [&](vx_graph graph) { return vxZelMatrixMultiplyNode(graph, a, b, out); },
               [&] {
                   expectNear({at<f32>(out, 0, 0), at<f32>(out, 1, 0), at<f32>(out, 0, 1), at<f32>(out, 1, 1)},
                              {8, 11, 17, 24.5});
               });
    expectNothingAround<f32>(out);
    EXPECT_EQ(vxuZelMatrixMultiply(context, a, a, out), VX_ERROR_INVALID_FORMAT);
    const vx_image c = vxCreateImage(context, 3, 2, F032);
    const vx_scalar sum = scalar(VX_TYPE_FLOAT32, 0.0f);
    for (u32 i = 0; i < 6; ++i) at<f32>(c, i % 3, i / 3) = 0.5f;
    everywhere([&] { return vxuZelBlockDotProduct(context, a, c, sum); },
               [&](vx_graph graph) { return vxZelBlockDotProductNode(graph, a, c, sum); },
               [&] { EXPECT_FLOAT_EQ(object(sum)->getValue<f32>(), 10.5f); });
    const vx_image large = vxCreateImage(context, 256, 257, U008);
    EXPECT_EQ(vxuZelBlockDotProduct(context, large, large, scalar(VX_TYPE_UINT32, 0u)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelBlockDotProduct(context, a, c, scalar(VX_TYPE_UINT32, 0u)), VX_ERROR_INVALID_FORMAT);
}

TEST_F(VendorMatricesOfFloats, MeasureDistances)
{
    const auto check = [&]<class T>(u32 type, std::vector<T> a, std::vector<T> rows) {
        const vx_matrix b = matrix(type, a.size(), rows.size() / a.size());
        std::copy(rows.begin(), rows.end(), reinterpret_cast<T*>(object(b)->storage.data()));
        const vx_array lengths = filled<f32>(VX_TYPE_FLOAT32, {0.2f, 0.2f}), distances = filled<f32>(VX_TYPE_FLOAT32, {9}, 3);
        const vx_array vector = filled<T>(type, a);
        everywhere([&] { return vxuZelSumOfSquaredDiffs(context, vector, 0.2f, b, lengths, distances); },
                   [&](vx_graph graph) { return vxZelSumOfSquaredDiffsNode(graph, vector, 0.2f, b, lengths, distances); },
                   [&] { expectNear(itemsOf<f32>(distances), {0, 0.08f}); });
        const vx_array many = filled<f32>(VX_TYPE_FLOAT32, {1, 1, 1, 1}), few = array(VX_TYPE_FLOAT32, 1);
        EXPECT_EQ(vxuZelSumOfSquaredDiffs(context, vector, 0.2f, b, many, distances), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(vxuZelSumOfSquaredDiffs(context, vector, 0.2f, b, lengths, few), VX_ERROR_INVALID_PARAMETERS);
    };
    check(VX_TYPE_UINT8, std::vector<u8>{3, 4, 0}, std::vector<u8>{3, 4, 0, 4, 3, 0, 9, 9, 9});
    check(VX_TYPE_INT8, std::vector<s8>{-3, 4, 0}, std::vector<s8>{-3, 4, 0, -4, 3, 0, 9, 9, 9});
    check(VX_TYPE_FLOAT32, std::vector<f32>{3, 4, 0}, std::vector<f32>{3, 4, 0, 4, 3, 0, 9, 9, 9});
}

TEST_F(VendorMatricesOfFloats, SolveSystemsAgain)
{
    const vx_matrix a = matrix(2, {4, 2, 2, 3}), singular = matrix(2, {1, 2, 2, 4});
    const vx_array b = filled<f32>(VX_TYPE_FLOAT32, {2, 1}), x = array(VX_TYPE_FLOAT32, 3);
    for (const vx_enum method :
         {VX_EXT_ORV_SOLVE_GENERAL, VX_EXT_ORV_SOLVE_CHOLESKY, VX_EXT_ORV_SOLVE_LDL, VX_EXT_ORV_SOLVE_LU}) {
        SCOPED_TRACE(method);
        const vx_array side = array(method == VX_EXT_ORV_SOLVE_LU ? VX_TYPE_UINT8 : VX_TYPE_FLOAT32, 2);
        everywhere([&] { return vxuZelSolver(context, method, a, b, side, x); },
                   [&](vx_graph graph) { return vxZelSolverNode(graph, method, a, b, side, x); },
                   [&] { expectNear(itemsOf<f32>(x), {0.5f, 0}); });
        EXPECT_EQ(valuesOf(a), (std::vector<f32>{4, 2, 2, 3}));
        const bool isGeneral = method == VX_EXT_ORV_SOLVE_GENERAL;
        EXPECT_EQ(vxuZelSolver(context, method, a, b, nullptr, x), isGeneral ? 0 : s32(ZELVI_ERROR_BAD_PARAMETER));
        EXPECT_EQ(vxuZelSolver(context, method, a, b, side, array(VX_TYPE_FLOAT32, 1)), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(vxuZelSolver(context, method, a, b, array(VX_TYPE_FLOAT32, 2), x), VX_SUCCESS); // one for all methods
        const bool canShare = isGeneral || method == VX_EXT_ORV_SOLVE_LDL;
        EXPECT_EQ(vxuZelSolver(context, method, a, b, x, x), canShare ? VX_SUCCESS : VX_ERROR_INVALID_PARAMETERS);
        if (canShare) expectNear(itemsOf<f32>(x), {0.5f, 0});
        const vx_array both = filled<f32>(VX_TYPE_FLOAT32, {2, 1}); // sides
        EXPECT_EQ(vxuZelSolver(context, method, a, both, side, both), VX_SUCCESS);
        expectNear(itemsOf<f32>(both), {0.5f, 0});
        if (isGeneral) continue;
        const vx_array small = array(VX_TYPE_UINT8, method == VX_EXT_ORV_SOLVE_LU ? 1 : 7);
        EXPECT_EQ(vxuZelSolver(context, method, a, b, small, x), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(vxuZelSolver(context, method, singular, b, side, x), ZELVI_ERROR_UNSUPPORTED_MODE);
        EXPECT_EQ(object(x)->itemCount, 0u);
    }
    EXPECT_EQ(vxuZelSolver(context, VX_EXT_ORV_SOLVE_LU + 1, a, b, nullptr, x), VX_ERROR_INVALID_REFERENCE);
}

TEST_F(VendorMatricesOfFloats, FindSingularValues)
{
    const std::vector<f32> values = {1, 2, 0, 3, 1, 1, 0, 2, 5, 1, 1, 1};
    const vx_matrix a = matrix(3, values), u = matrix(VX_TYPE_FLOAT32, 3, 4), vt = matrix(VX_TYPE_FLOAT32, 3, 3);
    const vx_array w = array(VX_TYPE_FLOAT32, 10);
    everywhere([&] { return vxuZelSVD(context, a, w, u, vt); },
               [&](vx_graph graph) { return vxZelSVDNode(graph, a, w, u, vt); },
               [&] {
                   const auto factors = itemsOf<f32>(w);
                   ASSERT_EQ(factors.size(), 3u);
                   std::vector<f32> product;
                   for (u32 i = 0; i < 12; ++i) {
                       f32 sum = 0;
                       for (u32 k = 0; k < 3; ++k) sum += valuesOf(u)[i / 3 * 3 + k] * factors[k] * valuesOf(vt)[k * 3 + i % 3];
                       product.push_back(sum);
                   }
                   expectNear(product, values);
               });
    const vx_matrix turned = matrix(VX_TYPE_FLOAT32, 4, 3);
    EXPECT_EQ(vxuZelSVD(context, a, w, turned, vt), VX_SUCCESS);
    expectNear(valuesOf(turned), valuesOf(u));
    EXPECT_EQ(vxuZelSVD(context, a, array(VX_TYPE_FLOAT32, 2), u, vt), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelSVD(context, a, w, vt, vt), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelSVD(context, matrix(VX_TYPE_INT32, 3, 4), w, u, vt), VX_ERROR_INVALID_FORMAT);
}

TEST_F(VendorMatricesOfFloats, FindSingularValuesOfFewerRowsThanColumns)
{
    const std::vector<f32> values = {1, 2, 3, 4, 5, 6};
    const vx_matrix a = matrix(3, values), u = matrix(3, std::vector(6, 9.f)), vt = matrix(3, std::vector(9, 9.f));
    const vx_array w = filled(VX_TYPE_FLOAT32, std::vector(3, 9.f));
    everywhere([&] { return vxuZelSVD(context, a, w, u, vt); },
               [&](vx_graph graph) { return vxZelSVDNode(graph, a, w, u, vt); },
               [&] {
                   const auto factors = itemsOf<f32>(w);
                   ASSERT_EQ(factors.size(), 3u);
                   expectNear(factors, {9.50803f, 0.77287f, 0});
                   std::vector<f32> product(6);
                   for (u32 i = 0; i < 6; ++i)
                       for (u32 k = 0; k < 3; ++k)
                           product[i] += valuesOf(u)[i / 3 * 3 + k] * factors[k] * valuesOf(vt)[k * 3 + i % 3];
                   expectNear(product, values);
                   EXPECT_EQ(std::tuple(valuesOf(u)[2], valuesOf(u)[5], valuesOf(vt)[6]), std::tuple(0, 0, 0));
               });
}

/// Each version of the cosine transform rounds in its own way.
TEST_F(VendorMatricesOfFloats, TransformBlocksAndBack)
{
    const vx_image picture = part(24, 16, U008), back = part(24, 16, U008), frequencies = part(24, 16, S016);
    for (u32 i = 0; i < 384; ++i) at<u8>(picture, i % 24, i / 24) = u8(128 + 90 * std::sin(i % 24 * 0.4 + i / 24 * 0.3));
    std::vector<s16> expected(384);
    const ImagePlane& source = object(picture)->planes[0];
    zelDCTu8C(source.data, 24, 16, u32(source.strideY), expected.data(), 48);
    everywhere([&] { return vxuZelDCT(context, picture, VX_EXT_ORV_DCT_FORWARD, frequencies); },
               [&](vx_graph graph) { return vxZelDCTNode(graph, picture, VX_EXT_ORV_DCT_FORWARD, frequencies); },
               [&] {
                   for (u32 i = 0; i < 384; ++i) EXPECT_NEAR(at<s16>(frequencies, i % 24, i / 24), expected[i], 3);
               });
    everywhere([&] { return vxuZelDCT(context, frequencies, VX_EXT_ORV_DCT_INVERSE, back); },
               [&](vx_graph graph) { return vxZelDCTNode(graph, frequencies, VX_EXT_ORV_DCT_INVERSE, back); },
               [&] {
                   for (u32 i = 0; i < 384; ++i) EXPECT_NEAR(at<u8>(back, i % 24, i / 24), at<u8>(picture, i % 24, i / 24), 5);
               });
    expectNothingAround<s16>(frequencies);
    expectNothingAround<u8>(back);
}

/// The last blocks reach beyond the image, and repeat its edge. An output has room for all of their frequencies, or for some.
TEST_F(VendorMatricesOfFloats, TransformBlocksPastTheEdge)
{
    constexpr u32 width = 21, height = 13;
    const vx_image picture = part(width, height, U008), whole = vxCreateImage(context, 24, 16, U008);
    for (u32 i = 0; i < 24 * 16; ++i) {
        const u32 x = std::min(i % 24, width - 1), y = std::min(i / 24, height - 1);
        at<u8>(whole, i % 24, i / 24) = at<u8>(picture, x, y) = u8(128 + 90 * std::sin(x * 0.4 + y * 0.3));
    }
    for (const auto& [w, h] : {std::pair(24u, 16u), {width, height}, {40u, 14u}}) {
        SCOPED_TRACE(w);
        const vx_image expected = vxCreateImage(context, 24, 16, S016), frequencies = part(w, h, S016);
        everywhere(
            [&] {
                EXPECT_EQ(vxuZelDCT(context, whole, VX_EXT_ORV_DCT_FORWARD, expected), VX_SUCCESS);
                return vxuZelDCT(context, picture, VX_EXT_ORV_DCT_FORWARD, frequencies);
            },
            [&](vx_graph graph) { return vxZelDCTNode(graph, picture, VX_EXT_ORV_DCT_FORWARD, frequencies); },
            [&] {
                for (u32 y = 0; y < std::min(h, 16u); ++y)
                    for (u32 x = 0; x < std::min(w, 24u); ++x)
                        EXPECT_NEAR(at<s16>(frequencies, x, y), at<s16>(expected, x, y), 1) << x << ", " << y;
            });
        expectNothingAround<s16>(frequencies);
    }

    const vx_graph graph = newGraph(); // where a virtual image has room for whole blocks, so that there is a way back
    const vx_image between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT), back = vxCreateImage(context, 24, 16, U008);
    vxZelDCTNode(graph, picture, VX_EXT_ORV_DCT_FORWARD, between);
    vxZelDCTNode(graph, between, VX_EXT_ORV_DCT_INVERSE, back);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    for (u32 i = 0; i < 24 * 16; ++i) EXPECT_NEAR(at<u8>(back, i % 24, i / 24), at<u8>(whole, i % 24, i / 24), 5);
}

TEST_F(VendorMatricesOfFloats, TransformImagesAndBack)
{
    const vx_image picture = part(32, 16, U008), back = part(32, 16, U008), spectrum = part(64, 16, F032);
    u32 sum = 0;
    for (u32 i = 0; i < 512; ++i) sum += at<u8>(picture, i % 32, i / 32) = u8(i * i);
    everywhere([&] { return vxuZelFFT(context, picture, VX_EXT_ORV_FFT_FORWARD, spectrum); },
               [&](vx_graph graph) { return vxZelFFTNode(graph, picture, VX_EXT_ORV_FFT_FORWARD, spectrum); },
               [&] { EXPECT_FLOAT_EQ(at<f32>(spectrum, 0, 0), f32(sum)); });
    everywhere([&] { return vxuZelFFT(context, spectrum, VX_EXT_ORV_FFT_INVERSE, back); },
               [&](vx_graph graph) { return vxZelFFTNode(graph, spectrum, VX_EXT_ORV_FFT_INVERSE, back); },
               [&] {
                   for (u32 i = 0; i < 512; ++i) EXPECT_NEAR(at<u8>(back, i % 32, i / 32), at<u8>(picture, i % 32, i / 32), 1);
               });
    expectNothingAround<f32>(spectrum);
    expectNothingAround<u8>(back);
    const auto image = [&](u32 width, u32 height, vx_df_image format) { return vxCreateImage(context, width, height, format); };
    EXPECT_EQ(vxuZelFFT(context, image(12, 8, U008), VX_EXT_ORV_FFT_FORWARD, image(24, 8, F032)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelFFT(context, picture, VX_EXT_ORV_FFT_FORWARD, image(63, 16, F032)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelFFT(context, picture, VX_EXT_ORV_FFT_FORWARD, back), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelFFT(context, picture, 0, spectrum), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelDCT(context, image(12, 8, S016), VX_EXT_ORV_DCT_INVERSE, image(12, 8, U008)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelDCT(context, spectrum, VX_EXT_ORV_DCT_INVERSE, back), VX_ERROR_INVALID_FORMAT);
}

// ---- Tensors ---------------------------------------------------------------------------------

TEST_F(VendorMatricesOfFloats, ChangePixelsOfTensors)
{
    const auto check = [&]<class T>(u32 type, T, vx_size channels) {
        const vx_size shape[] = {channels, 5, 3}, flat[] = {1, 5, 3};
        const vx_tensor in = vxCreateTensor(context, 3, shape, vx_enum(type), 0),
                        out = vxCreateTensor(context, 3, shape, vx_enum(type), 0);
        const vx_tensor mask = vxCreateTensor(context, 3, flat, VX_TYPE_UINT8, 0);
        const auto elements = [](vx_tensor tensor) { return reinterpret_cast<T*>(object(tensor)->storage.data()); };
        std::vector<T> values, differences, replaced;
        for (u32 k = 0; k < channels; ++k) values.push_back(T(20 + k));
        for (u32 i = 0; i < 15 * channels; ++i) {
            elements(in)[i] = T(i);
            object(mask)->storage[i / channels] = i / channels % 4 == 1;
            differences.push_back(T(std::abs(int(i) - int(values[i % channels]))));
            replaced.push_back(i / channels % 4 == 1 ? values[i % channels] : T(i));
        }
        const vx_array pixel = filled<T>(type, values), ofFour = filled<T>(type, {20, 21, 22, 23}); // for all tensors
        const auto found = [&] { return std::vector<T>(elements(out), elements(out) + 15 * channels); };
        everywhere([&] { return vxuZelAbsDiffValue(context, in, pixel, out); },
                   [&](vx_graph graph) { return vxZelAbsDiffValueNode(graph, in, pixel, out); },
                   [&] { EXPECT_EQ(found(), differences); });
        everywhere([&] { return vxuZelSetElements(context, in, ofFour, mask, out); },
                   [&](vx_graph graph) { return vxZelSetElementsNode(graph, in, ofFour, mask, out); },
                   [&] { EXPECT_EQ(found(), replaced); });
        EXPECT_EQ(vxuZelSetElements(context, in, pixel, nullptr, out), VX_SUCCESS);
        EXPECT_EQ(found()[0], values[0]);
        EXPECT_NE(vxuZelSetElements(context, in, filled<T>(type, std::vector(channels - 1, T())), nullptr, out), VX_SUCCESS);
        EXPECT_EQ(vxuZelAbsDiffValue(context, in, pixel, mask),
                  channels == 1 && sizeof(T) == 1 ? VX_SUCCESS : VX_ERROR_INVALID_FORMAT);
        EXPECT_EQ(vxuZelAbsDiffValue(context, in, filled<T>(type, {1, 2}), out), VX_ERROR_INVALID_PARAMETERS);
    };
    for (vx_size channels : {1, 3, 4}) {
        check(VX_TYPE_UINT8, u8(), channels);
        check(VX_TYPE_INT32, s32(), channels);
        check(VX_TYPE_FLOAT32, f32(), channels);
    }

    const vx_size two[] = {2, 5, 3};
    const vx_tensor in = vxCreateTensor(context, 3, two, VX_TYPE_UINT8, 0),
                    out = vxCreateTensor(context, 3, two, VX_TYPE_UINT8, 0);
    const vx_array pixel = filled<u8>(VX_TYPE_UINT8, {1, 2});
    EXPECT_EQ(vxuZelSetElements(context, in, pixel, nullptr, out), ZELVI_ERROR_BAD_PARAMETER);
    vx_graph graph = newGraph();
    vxZelSetElementsNode(graph, in, pixel, nullptr, out);
    EXPECT_EQ(vxVerifyGraph(graph), VX_ERROR_INVALID_GRAPH);
}

// ---- What doesn't fit ------------------------------------------------------------------------

TEST_F(VendorMatricesOfFloats, RefuseSmallObjectsOnBothRoads)
{
    const auto check = [&](int line, const Buffer& storage, auto now, auto makeNode) {
        const std::vector<u8> before(storage.begin(), storage.end());
        EXPECT_NE(now(), VX_SUCCESS) << "line " << line;
        vx_graph graph = newGraph();
        vx_node node = makeNode(graph);
        EXPECT_TRUE(!node || vxProcessGraph(graph) != VX_SUCCESS) << "line " << line;
        EXPECT_TRUE(std::equal(before.begin(), before.end(), storage.begin(), storage.end())) << "line " << line;
        vxReleaseNode(&node);
        vxReleaseGraph(&graph);
    };
#define EXPECT_REFUSED_ON_BOTH_ROADS(out, node, immediate, ...)                          \
    check(                                                                               \
        __LINE__, object(out)->storage, [&] { return immediate(context, __VA_ARGS__); }, \
        [&](vx_graph graph) { return node(graph, __VA_ARGS__); })
    const auto picture = [&](u32 width, u32 height, u32 format) {
        const vx_image made = vxCreateImage(context, width, height, format);
        for (u32 y = 0; y < height; ++y) at<u8>(made, 0, y) = 1;
        return made;
    };
    const vx_image bytes = picture(32, 16, U008), words = picture(32, 16, S016), spectrum = picture(64, 16, F032);
    for (const auto& [w, h] : {std::pair(31u, 16u), {32u, 15u}}) {
        const vx_image smallWords = picture(w, h, S016), smallBytes = picture(w, h, U008), floats = picture(w + 32, h, F032);
        EXPECT_REFUSED_ON_BOTH_ROADS(smallWords, vxZelDCTNode, vxuZelDCT, bytes, VX_EXT_ORV_DCT_FORWARD, smallWords);
        EXPECT_REFUSED_ON_BOTH_ROADS(smallBytes, vxZelDCTNode, vxuZelDCT, words, VX_EXT_ORV_DCT_INVERSE, smallBytes);
        EXPECT_REFUSED_ON_BOTH_ROADS(floats, vxZelFFTNode, vxuZelFFT, bytes, VX_EXT_ORV_FFT_FORWARD, floats);
        EXPECT_REFUSED_ON_BOTH_ROADS(smallBytes, vxZelFFTNode, vxuZelFFT, spectrum, VX_EXT_ORV_FFT_INVERSE, smallBytes);
    }
    const vx_matrix a = matrix(3, {1, 2, 0, 3, 1, 1, 0, 2, 5, 1, 1, 1}), u = matrix(VX_TYPE_FLOAT32, 3, 4),
                    vt = matrix(VX_TYPE_FLOAT32, 3, 3), low = matrix(VX_TYPE_FLOAT32, 3, 2);
    const vx_array two = array(VX_TYPE_FLOAT32, 2), three = array(VX_TYPE_FLOAT32, 3);
    EXPECT_REFUSED_ON_BOTH_ROADS(two, vxZelSVDNode, vxuZelSVD, a, two, u, vt);
    EXPECT_REFUSED_ON_BOTH_ROADS(vt, vxZelSVDNode, vxuZelSVD, a, three, vt, vt);
    EXPECT_REFUSED_ON_BOTH_ROADS(low, vxZelSVDNode, vxuZelSVD, a, three, u, low);

    const vx_matrix square = matrix(2, {4, 2, 2, 3});
    const vx_array b = filled<f32>(VX_TYPE_FLOAT32, {2, 1}), one = filled<f32>(VX_TYPE_FLOAT32, {7}),
                   side = array(VX_TYPE_FLOAT32, 2);
    EXPECT_REFUSED_ON_BOTH_ROADS(one, vxZelSolverNode, vxuZelSolver, VX_EXT_ORV_SOLVE_CHOLESKY, square, b, side, one);
    EXPECT_REFUSED_ON_BOTH_ROADS(one, vxZelSolverNode, vxuZelSolver, VX_EXT_ORV_SOLVE_CHOLESKY, square, b, one, two);
    EXPECT_REFUSED_ON_BOTH_ROADS(two, vxZelSolverNode, vxuZelSolver, VX_EXT_ORV_SOLVE_CHOLESKY, square, one, side, two);
    EXPECT_REFUSED_ON_BOTH_ROADS(one, vxZelSumOfSquaredDiffsNode, vxuZelSumOfSquaredDiffs, b, 0.2f, square, b, one);
    EXPECT_REFUSED_ON_BOTH_ROADS(two, vxZelSumOfSquaredDiffsNode, vxuZelSumOfSquaredDiffs, b, 0.2f, square,
                                 filled<f32>(VX_TYPE_FLOAT32, {1, 1, 1}), two);

    const vx_size shape[] = {3, 5, 3}, lowShape[] = {3, 5, 2}, flat[] = {1, 5, 2};
    const auto tensor = [&](const vx_size* sizes) { return vxCreateTensor(context, 3, sizes, VX_TYPE_UINT8, 0); };
    const vx_tensor in = tensor(shape), out = tensor(shape), lowOut = tensor(lowShape), lowMask = tensor(flat);
    const vx_array pixel = filled<u8>(VX_TYPE_UINT8, {20, 30, 40});
    EXPECT_REFUSED_ON_BOTH_ROADS(lowOut, vxZelAbsDiffValueNode, vxuZelAbsDiffValue, in, pixel, lowOut);
    EXPECT_REFUSED_ON_BOTH_ROADS(lowOut, vxZelSetElementsNode, vxuZelSetElements, in, pixel, nullptr, lowOut);
    EXPECT_REFUSED_ON_BOTH_ROADS(out, vxZelSetElementsNode, vxuZelSetElements, in, pixel, lowMask, out);
}
