// Copies of what data objects hold.
#include "framework/data/array.h"
#include "framework/data/copy.h"
#include "framework/data/lut.h"
#include "framework/data/matrix.h"
#include "framework/data/pyramid.h"
#include "framework/data/remap.h"
#include "framework/data/scalar.h"
#include "framework/data/threshold.h"
#include "framework/graph/graph.h"
#include "tests/support/objects.h"
#include <numeric>

using namespace tvk::openvx;

struct DataCopies : ObjectsTest {
    static vx_status copy(const Reference& from, Reference& to) { return copyRef(handleOf(&from), handleOf(&to)); }

    /// An image whose bytes count up.
    Image& counting(u32 width, u32 height, u32 format)
    {
        Image& image = make<Image>(&context, width, height, format);
        u8 next = 0;
        for (u8& byte : image.storage) byte = ++next;
        return image;
    }
};

TEST_F(DataCopies, TakeWhatFits)
{
    Lut &full = make<Lut>(&context, VX_TYPE_UINT8, 256u), &few = make<Lut>(&context, VX_TYPE_UINT8, 100u);
    for (u32 i = 0; i < 256; ++i) full.storage[i] = u8(i + 1);
    EXPECT_EQ(copy(full, few), VX_ERROR_NO_RESOURCES);
    EXPECT_EQ(few.storage[99], 100);
    full.storage[0] = full.storage[100] = 7;
    EXPECT_EQ(copy(few, full), VX_SUCCESS);
    EXPECT_EQ(full.storage[0], 1);
    EXPECT_EQ(full.storage[100], 7);

    Remap &wide = make<Remap>(&context, 8u, 8u, 3u, 2u), &narrow = make<Remap>(&context, 8u, 8u, 2u, 2u);
    for (u32 i = 0; i < 6; ++i) wide.setPoint(i % 3, i / 3, f32(i), f32(i + 10));
    EXPECT_EQ(copy(wide, narrow), VX_ERROR_INVALID_PARAMETERS);
    f32 x = 0, y = 0;
    narrow.getPoint(1, 1, &x, &y);
    EXPECT_EQ(x, 4);
    EXPECT_EQ(y, 14);
}

TEST_F(DataCopies, TakeImagesRowByRow)
{
    const Image& source = counting(12, 6, NV12);
    Image& parent = make<Image>(&context, 20u, 8u, NV12);
    const tvk::rectangle<u32> region = {4, 2, 12, 6};
    Image& part = make<Image>(&parent, region);
    EXPECT_EQ(copy(source, part), VX_SUCCESS);
    Image& back = make<Image>(&context, 12u, 6u, NV12);
    EXPECT_EQ(copy(part, back), VX_SUCCESS);
    for (u32 plane = 0; plane < 2; ++plane)
        for (u32 y = 0; y < source.planes[plane].height; ++y)
            EXPECT_EQ(std::memcmp(back.planes[plane].at(0, y), source.planes[plane].at(0, y), 12), 0);
    EXPECT_EQ(*parent.planes[0].at(3, 2), 0);
    EXPECT_EQ(*parent.planes[0].at(16, 2), 0);

    Image& small = make<Image>(&context, 4u, 2u, NV12);
    EXPECT_EQ(copy(source, small), VX_ERROR_NO_RESOURCES);
    EXPECT_EQ(*small.planes[0].at(3, 1), *source.planes[0].at(3, 1));
    EXPECT_EQ(copy(source, make<Image>(&context, 12u, 6u, RGB)), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataCopies, TakePyramidsLevelByLevel)
{
    Pyramid &three = make<Pyramid>(&context, 3u, VX_SCALE_PYRAMID_HALF, 16u, 8u, U008),
            &two = make<Pyramid>(&context, 2u, VX_SCALE_PYRAMID_HALF, 16u, 8u, U008);
    *three.levelImages[1]->planes[0].at(7, 3) = 9;
    EXPECT_EQ(copy(three, two), VX_ERROR_NO_RESOURCES);
    EXPECT_EQ(*two.levelImages[1]->planes[0].at(7, 3), 9);
    EXPECT_EQ(copy(two, three), VX_SUCCESS);
}

TEST_F(DataCopies, TakeThresholdsOfKnownTypes)
{
    Threshold &binary = make<Threshold>(&context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8),
              &range = make<Threshold>(&context, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_UINT8);
    binary.value = 5;
    binary.trueValue = 1;
    range.lower = 2;
    range.upper = 3;
    EXPECT_EQ(copy(binary, range), VX_SUCCESS);
    EXPECT_EQ(range.thresholdType, VX_THRESHOLD_TYPE_BINARY);
    EXPECT_EQ(range.value, 5);
    EXPECT_EQ(range.trueValue, 1);
    EXPECT_EQ(range.lower, 2);
    binary.thresholdType = 0;
    EXPECT_EQ(copy(binary, range), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataCopies, NeedTwoObjectsOfOneType)
{
    const s32 seven = 7;
    Scalar &from = make<Scalar>(&context, VX_TYPE_INT32, &seven), &to = make<Scalar>(&context, VX_TYPE_INT32, nullptr);
    EXPECT_EQ(copy(from, to), VX_SUCCESS);
    EXPECT_EQ(to.getValue<s32>(), 7);
    EXPECT_EQ(copy(from, make<Scalar>(&context, VX_TYPE_UINT8, nullptr)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(from, make<Array>(&context, VX_TYPE_INT32, 1u)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copyRef(handleOf(&from), nullptr), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(copyRef(nullptr, handleOf(&to)), VX_ERROR_INVALID_REFERENCE);

    Graph& graph = make<Graph>(&context);
    EXPECT_EQ(copy(graph, make<Graph>(&context)), VX_SUCCESS);
    Matrix& matrix = make<Matrix>(&context, VX_TYPE_UINT8, 2u, 2u);
    EXPECT_EQ(copy(matrix, make<Matrix>(&graph, VX_TYPE_UINT8, 2u, 2u)), VX_ERROR_INVALID_PARAMETERS); // without memory yet
}

TEST_F(DataCopies, ReadImagesThatOverlapBeforeTheyWriteThem)
{
    constexpr u32 side = 4;
    struct Place {
        s32 start, strideX, strideY;
    };
    const struct {
        u32 format;
        Place from, to;
    } cases[] = {
        {U008, {50, 1, 8}, {50, 1, 8}},  {U008, {50, 1, 8}, {51, 1, 8}},   {U008, {50, 1, 8}, {59, 1, 8}},
        {U008, {59, 1, 8}, {50, 1, 8}},  {U008, {50, 1, -8}, {59, 1, -8}}, {U008, {59, 1, -8}, {50, 1, -8}},
        {U008, {50, 1, 8}, {74, 1, -8}}, {U008, {50, 1, 4}, {50, 1, 8}},   {S016, {50, 4, 16}, {54, 4, 16}},
        {NV12, {50, 1, 4}, {58, 1, 4}},  {NV12, {58, 1, 4}, {50, 1, 4}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        // A second plane follows the first one.
        const auto imageAt = [&](std::vector<u8>& memory, const Place& place) -> Image& {
            const vx_imagepatch_addressing_t layouts[] = {{side, side, place.strideX, place.strideY, 1024, 1024, 1, 1},
                                                          {side, side, 2, place.strideY, 512, 512, 2, 2}};
            u8* const start = &memory[place.start];
            void* const planes[] = {start, start + s32(side) * place.strideY};
            return make<Image>(&context, test.format, layouts, planes, VX_MEMORY_TYPE_HOST);
        };
        std::vector<u8> memory(128);
        std::iota(memory.begin(), memory.end(), 0);
        std::vector<u8> apart = memory, expected = memory;
        ASSERT_EQ(copy(imageAt(apart, test.from), imageAt(expected, test.to)), VX_SUCCESS);
        ASSERT_EQ(copy(imageAt(memory, test.from), imageAt(memory, test.to)), VX_SUCCESS);
        EXPECT_EQ(memory, expected);
    }
}
