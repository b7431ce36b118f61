// The vendor kernels for pixel-wise arithmetic and for regions. The functions of the vision library say what is right.
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

extern "C" s32 zelAddScalar(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 format, void* dst,
                            u32 dstStride, f32 scalar);

using VendorArithmetic = VendorKernelTest;

static constexpr struct {
    u32 width, height;
} sizes[] = {{104, 24}, {37, 13}};

template <class T> static T valueOf(const Packed& scalar) { return *static_cast<const T*>(scalar); }

TEST_F(VendorArithmetic, Differences)
{
    for (const auto [w, h] : sizes) {
        const auto both = [w = w, h = h](u32 format) { return std::vector<Thing>(2, image(format, w, h)); };
        check({
            {"absolute, of bytes",
             both(U008),
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelAbsDiffNode, vxuZelAbsDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAbsDiffu8C(p[0], p[1], w, h, w, p[2], w))},
            {"absolute, of long words",
             both(S032),
             {image(S032, w, h)},
             KERNEL_CALLS(vxZelAbsDiffNode, vxuZelAbsDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAbsDiffs32C(p[0], p[1], w, h, 4 * w, p[2], 4 * w))},
            {"absolute, of floats",
             both(F032),
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelAbsDiffNode, vxuZelAbsDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAbsDifff32C(p[0], p[1], w, h, 4 * w, p[2], 4 * w))},
            {"of bytes",
             both(U008),
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelImageDiffNode, vxuZelImageDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelImageDiffu8C(p[0], p[1], w, h, w, p[2], w))},
            {"half of it",
             both(U008),
             {image(S008, w, h, format)},
             KERNEL_CALLS(vxZelImageDiffNode, vxuZelImageDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelImageDiffu8s8C(p[0], p[1], w, h, w, p[2], w))},
            {"of bytes as floats",
             both(U008),
             {image(F032, w, h, format)},
             KERNEL_CALLS(vxZelImageDiffNode, vxuZelImageDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelImageDiffu8f32C(p[0], p[1], w, h, w, p[2], 4 * w))},
            {"of words",
             both(S016),
             {image(S016, w, h)},
             KERNEL_CALLS(vxZelImageDiffNode, vxuZelImageDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelImageDiffs16C(p[0], p[1], w, h, 2 * w, p[2], 2 * w))},
            {"of floats",
             both(F032),
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelImageDiffNode, vxuZelImageDiff, o[0], o[1], o[2]),
             EXPECTED_WORK(zelImageDifff32C(p[0], p[1], w, h, 4 * w, p[2], 4 * w))},
        });
    }
}

TEST_F(VendorArithmetic, SumsAndProducts)
{
    for (const auto [w, h] : sizes)
        check({
            {"sum",
             {image(U008, w, h), image(U008, w, h)},
             {image(U016, w, h)},
             KERNEL_CALLS(vxZelAddImageNode, vxuZelAddImage, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAddu8u16C(p[0], w, h, w, p[1], w, p[2], 2 * w))},
            {"sum of floats",
             {image(F032, w, h), image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelAddImageNode, vxuZelAddImage, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAddf32C(p[0], w, h, 4 * w, p[1], 4 * w, p[2], 4 * w))},
            {"product",
             {image(U008, w, h), image(U008, w, h)},
             {image(U016, w, h)},
             KERNEL_CALLS(vxZelElementMultiplyNode, vxuZelElementMultiply, o[0], o[1], o[2]),
             EXPECTED_WORK(zelElementMultiplyu8u16C(p[0], w, h, w, p[1], w, p[2], 2 * w))},
            {"product of floats",
             {image(F032, w, h), image(F032, w, h)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelElementMultiplyNode, vxuZelElementMultiply, o[0], o[1], o[2]),
             EXPECTED_WORK(zelElementMultiplyf32C(p[0], w, h, 4 * w, p[1], 4 * w, p[2], 4 * w))},
            {"squares",
             {image(U008, w, h), image(U016, w, h)},
             {image(U016, w, h)},
             KERNEL_CALLS(vxZelAddSquaredNode, vxuZelAddSquared, o[0], o[1], 3, o[2]),
             EXPECTED_WORK(zelAddSquaredu8u16C(p[0], w, h, w, p[1], 2 * w, 3, p[2], 2 * w))},
            {"plus one value",
             {image(S016, w, h), scalar(VX_TYPE_INT16)},
             {image(S016, w, h)},
             KERNEL_CALLS(vxZelAddScalarNode, vxuZelAddScalar, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAddScalars16C(p[0], w, h, 2 * w, valueOf<s16>(p[1]), p[2], 2 * w))},
            {"plus one float",
             {image(F032, w, h), scalar(VX_TYPE_FLOAT32)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelAddScalarNode, vxuZelAddScalar, o[0], o[1], o[2]),
             EXPECTED_WORK(zelAddScalarf32C(p[0], w, h, 4 * w, valueOf<f32>(p[1]), p[2], 4 * w))},
            {"times one value",
             {image(S016, w, h), scalar(VX_TYPE_INT8), scalar(VX_TYPE_INT8)},
             {image(S016, w, h)},
             KERNEL_CALLS(vxZelMultiplyScalarNode, vxuZelMultiplyScalar, o[0], o[1], o[2], o[3]),
             EXPECTED_WORK(zelMultiplyScalars16C(p[0], w, h, 2 * w, valueOf<s8>(p[1]), valueOf<s8>(p[2]), p[3], 2 * w))},
            {"times one float",
             {image(F032, w, h), scalar(VX_TYPE_FLOAT32), scalar(VX_TYPE_UINT32)},
             {image(F032, w, h)},
             KERNEL_CALLS(vxZelMultiplyScalarNode, vxuZelMultiplyScalar, o[0], o[1], o[2], o[3]),
             EXPECTED_WORK(zelMultiplyScalarf32C(p[0], w, h, 4 * w, valueOf<f32>(p[1]), p[3], 4 * w))},
        });
}

/// Programs that know their numbers to be small don't care whether a type has a sign. Only nodes take both.
TEST_F(VendorArithmetic, KeepTheirBitsInWordsOfTheOtherSign)
{
    const vx_context c = handleOf<vx_context>(&context);
    const auto picture = [&](u32 format) {
        const vx_image made = create<vx_image>(c, 40u, 20u, format);
        for (u8& byte : object(made)->storage) byte = u8(random_());
        return made;
    };
    const vx_image a = picture(U008), b = picture(U008), words = picture(U016), numbers = picture(S032),
                   signedWords = picture(S016);
    const vx_image matrix = create<vx_image>(c, 20u, 20u, u32(S008));
    const auto check = [&](auto makeNode, auto runNow, u32 own = U016, u32 other = S016) {
        const vx_image plain = create<vx_image>(c, 40u, 20u, own), otherSign = create<vx_image>(c, 40u, 20u, other);
        const vx_graph graph = vxCreateGraph(c);
        for (const vx_image out : {plain, otherSign}) EXPECT_NE(makeNode(graph, out), nullptr);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        EXPECT_TRUE(std::ranges::equal(object(plain)->storage, object(otherSign)->storage));
        EXPECT_NE(runNow(otherSign), VX_SUCCESS);
    };
    check([&](vx_graph graph, vx_image out) { return vxZelAddImageNode(graph, a, b, out); },
          [&](vx_image out) { return vxuZelAddImage(c, a, b, out); });
    check([&](vx_graph graph, vx_image out) { return vxZelElementMultiplyNode(graph, a, b, out); },
          [&](vx_image out) { return vxuZelElementMultiply(c, a, b, out); });
    check([&](vx_graph graph, vx_image out) { return vxZelAddSquaredNode(graph, a, words, 3, out); },
          [&](vx_image out) { return vxuZelAddSquared(c, a, words, 3, out); });
    check([&](vx_graph graph, vx_image out) { return vxZelFlipNode(graph, VX_EXT_ORV_FLIP_BOTH, words, out); },
          [&](vx_image out) { return vxuZelFlip(c, VX_EXT_ORV_FLIP_BOTH, words, out); });
    check([&](vx_graph graph, vx_image out) { return vxZelOrNode(graph, numbers, numbers, nullptr, out); },
          [&](vx_image out) { return vxuZelOr(c, numbers, numbers, nullptr, out); }, S032, U032);
    check([&](vx_graph graph, vx_image out) { return vxZelConvValidNode(graph, signedWords, signedWords, out); },
          [&](vx_image out) { return vxuZelConvValid(c, signedWords, signedWords, out); }, S032, U032);
    check([&](vx_graph graph, vx_image out) { return vxZelMatrixMultiplyNode(graph, matrix, matrix, out); },
          [&](vx_image out) { return vxuZelMatrixMultiply(c, matrix, matrix, out); }, S032, U032);
}

TEST_F(VendorArithmetic, Bits)
{
    for (const auto [w, h] : sizes) {
        std::vector<f32> mask;
        for (u32 i = 0; i < w * h; ++i) mask.push_back(f32(i % 3));
        check({
            {"or",
             {image(S032, w, h), image(S032, w, h)},
             {image(S032, w, h)},
             KERNEL_CALLS(vxZelOrNode, vxuZelOr, o[0], o[1], nullptr, o[2]),
             EXPECTED_WORK(zelBitwiseOrs32C(p[0], p[1], w, h, 4 * w, p[2], 4 * w, nullptr, 0))},
            {"or, with a mask",
             {image(S032, w, h), image(S032, w, h), matrix(VX_TYPE_UINT8, w, h, mask)},
             {image(S032, w, h)},
             KERNEL_CALLS(vxZelOrNode, vxuZelOr, o[0], o[1], o[2], o[3]),
             EXPECTED_WORK(zelBitwiseOrs32C(p[0], p[1], w, h, 4 * w, p[3], 4 * w, p[2], w))},
        });
    }
}

TEST_F(VendorArithmetic, Regions)
{
    const vx_context c = handleOf<vx_context>(&context);
    const vx_array seeds = vxCreateArray(c, VX_TYPE_UINT32, 5);
    const u32 places[] = {3, 4, 30, 12, 7}; // two seeds; the last item is not used
    ASSERT_EQ(vxAddArrayItems(seeds, 5, places, 4), VX_SUCCESS);
    const vx_ext_ORV_region_grow_t settings{9000, 5, seeds, 1};
    for (const auto [w, h] : sizes)
        check({
            {"filled",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFloodfillNode, vxuZelFloodfill, o[0], {5, 6}, 200, 8, VX_EXT_ORV_FLOOD_FILL_SIMPLE, o[1],
                          nullptr),
             EXPECTED_WORK(std::vector<u8> spans(48 * std::max(w, h));
                           zelFloodfillSimpleu8C(p[0], w, h, w, p[1], w, 5, 6, 200, nullptr, 8, spans.data()))},
            {"filled in a copy",
             {image(U008, w, h)},
             {image(U008, w, h)},
             KERNEL_CALLS(vxZelFloodfillNode, vxuZelFloodfill, o[0], {5, 6}, 200, 4, VX_EXT_ORV_FLOOD_FILL_MERGED, o[1],
                          nullptr),
             EXPECTED_WORK(zelFloodfillMergedu8C(p[0], w, h, w, p[1], w, 5, 6, 200, nullptr, 4))},
            {"of the whole image",
             {image(U008, w, h)},
             {image(U032, w, h)},
             KERNEL_CALLS(vxZelImageSegmentationRegionGrowNode, vxuZelImageSegmentationRegionGrow, o[0],
                          VX_EXT_ORV_REGION_GROW_WHOLE, settings, o[1]),
             EXPECTED_WORK(std::vector<u64> work(3 * w * h); zelImageSegmentationRegionGrowC(
                               p[0], w, h, w, 1, 9000, 5, p[1], 4 * w, reinterpret_cast<u8*>(work.data())))},
            {"of the whole image, as signed numbers",
             {image(U008, w, h)},
             {image(S032, w, h, format)},
             KERNEL_CALLS(vxZelImageSegmentationRegionGrowNode, vxuZelImageSegmentationRegionGrow, o[0],
                          VX_EXT_ORV_REGION_GROW_WHOLE, settings, o[1]),
             EXPECTED_WORK(std::vector<u64> work(3 * w * h); zelImageSegmentationRegionGrowC(
                               p[0], w, h, w, 1, 9000, 5, p[1], 4 * w, reinterpret_cast<u8*>(work.data())))},
            {"of colours",
             {image(RGB, w, h)},
             {image(U032, w, h)},
             KERNEL_CALLS(vxZelImageSegmentationRegionGrowNode, vxuZelImageSegmentationRegionGrow, o[0],
                          VX_EXT_ORV_REGION_GROW_WHOLE, settings, o[1]),
             EXPECTED_WORK(std::vector<u64> work(3 * w * h); zelImageSegmentationRegionGrowC(
                               p[0], w, h, 3 * w, 3, 9000, 5, p[1], 4 * w, reinterpret_cast<u8*>(work.data())))},
            {"around seeds",
             {image(S016, w, h)},
             {image(U032, w, h)},
             KERNEL_CALLS(vxZelImageSegmentationRegionGrowNode, vxuZelImageSegmentationRegionGrow, o[0],
                          VX_EXT_ORV_REGION_GROW_SEEDS, settings, o[1]),
             EXPECTED_WORK(zelImageSegmentationSeedRegionGrows16C(p[0], w, h, 2 * w, 1, 9000, places, 2, 1, p[1], 4 * w))},
        });
}

TEST_F(VendorArithmetic, MeasureWhatWasFilled)
{
    const vx_context c = handleOf<vx_context>(&context);
    const vx_image picture = create<vx_image>(c, 16u, 8u, U008), out = create<vx_image>(c, 16u, 8u, U008);
    for (const auto& [x, y] : {std::pair(3, 2), std::pair(4, 2), std::pair(5, 3)}) *object(picture)->planes[0].at(x, y) = 7;
    const auto fieldsOf = [](const vx_ext_ORV_connected_component_t& r) {
        return std::vector<u32>{r.area, r.average, r.rect_x, r.rect_y, r.rect_width, r.rect_height};
    };
    vx_ext_ORV_connected_component_t record = {1, 2, 3, 4, 5, 6};
    const vx_enum simple = VX_EXT_ORV_FLOOD_FILL_SIMPLE;
    EXPECT_EQ(vxuZelFloodfill(c, picture, {3, 2}, 9, 4, simple, out, &record), VX_SUCCESS);
    EXPECT_EQ(fieldsOf(record), (std::vector<u32>{2, 7, 3, 2, 2, 1}));
    EXPECT_EQ(vxuZelFloodfill(c, picture, {16, 2}, 9, 4, simple, out, &record), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelFloodfill(c, picture, {3, 2}, 9, 4, 1, out, &record), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(fieldsOf(record), std::vector<u32>(6));

    record = {1, 2, 3, 4, 5, 6};
    auto& graph = add(new Graph(&context));
    const vx_node node = vxZelFloodfillNode(handleOf<vx_graph>(&graph), picture, {3, 2}, 9, 8, simple, out, &record);
    const auto results = [&] {
        std::vector<u32> fields;
        for (u32 i = 7; i < 13; ++i) fields.push_back(as<Scalar>(object(node)->parameters[i]->value)->getValue<u32>());
        return fields;
    };
    EXPECT_EQ(results(), fieldsOf(record));
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_EQ(results(), (std::vector<u32>{3, 7, 3, 2, 3, 2}));
}

TEST_F(VendorArithmetic, AddBeforeTheySaturate)
{
    using Words = std::array<s16, 3>;
    const Words pixels{-32768, -10000, 10000};
    const std::pair<f32, Words> cases[] = {{40000, {7232, 30000, 32767}},
                                           {-40000, {-32768, -32768, -30000}},
                                           {1e20f, {32767, 32767, 32767}},
                                           {-2.7f, {-32768, -10002, 9998}}};
    for (const auto& [value, expected] : cases)
        for (const contextMode mode : {modeCpu, modeReference}) {
            Words sums{};
            EXPECT_EQ(zelAddScalar(mode, pixels.data(), 3, 1, 6, S016, sums.data(), 6, value), ZELVI_SUCCESS);
            EXPECT_EQ(sums, expected) << value;
        }
}

TEST_F(VendorArithmetic, RefuseOtherTypes)
{
    const vx_context c = handleOf<vx_context>(&context);
    const auto picture = [&](u32 format) { return create<vx_image>(c, 16u, 8u, format); };
    const auto number = [&](vx_enum type) { return vxCreateScalar(c, type, nullptr); };
    EXPECT_EQ(vxuZelAbsDiff(c, picture(S032), picture(F032), nullptr), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelAbsDiff(c, picture(S032), picture(S032), nullptr), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuZelAddImage(c, picture(U008), picture(U008), picture(F032)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelAddScalar(c, picture(S016), number(VX_TYPE_FLOAT32), picture(S016)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelMultiplyScalar(c, picture(S016), number(VX_TYPE_FLOAT32), number(VX_TYPE_INT8), picture(S016)), VX_FAILURE);
    EXPECT_EQ(vxuZelImageDiff(c, picture(S016), picture(S016), picture(F032)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuZelOr(c, picture(S032), picture(S032), nullptr, picture(U032)), VX_ERROR_INVALID_FORMAT);
    vx_ext_ORV_region_grow_t settings = {5, 5, nullptr, 0};
    const auto grow = [&](u32 format, vx_enum method) {
        return vxuZelImageSegmentationRegionGrow(c, picture(format), method, settings, picture(U032));
    };
    EXPECT_EQ(grow(U008, VX_EXT_ORV_REGION_GROW_WHOLE), VX_SUCCESS);
    EXPECT_EQ(grow(S016, VX_EXT_ORV_REGION_GROW_WHOLE), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(grow(S016, VX_EXT_ORV_REGION_GROW_SEEDS), VX_ERROR_INVALID_REFERENCE);
    settings.seeds = vxCreateArray(c, VX_TYPE_UINT32, 2);
    const u32 outside[] = {3, 8};
    vxAddArrayItems(settings.seeds, 2, outside, 4);
    EXPECT_EQ(grow(S016, VX_EXT_ORV_REGION_GROW_SEEDS), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(grow(S016, 0), ZELVI_ERROR_BAD_PARAMETER);
    settings.seeds = vxCreateArray(c, VX_TYPE_INT32, 2);
    const s32 inside[] = {3, 7};
    vxAddArrayItems(settings.seeds, 2, inside, 4);
    EXPECT_EQ(grow(S016, VX_EXT_ORV_REGION_GROW_SEEDS), VX_SUCCESS);
    settings.seeds = vxCreateArray(c, VX_TYPE_FLOAT32, 2);
    EXPECT_EQ(grow(S016, VX_EXT_ORV_REGION_GROW_SEEDS), VX_ERROR_INVALID_PARAMETERS);
}
