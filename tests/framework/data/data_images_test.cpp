// Images of all kinds, and pyramids.
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"
#include "framework/graph/delay.h"
#include "framework/graph/graph.h"
#include "tests/support/objects.h"
#include <numeric>

using namespace tvk::openvx;
using Region = tvk::rectangle<u32>;

namespace {

struct DataImages : ObjectsTest {
    template <class... Arguments> Image& image(Arguments... arguments) { return make<Image>(&context, arguments...); }
};

constexpr const char* formats[] = {"U008", "S008", "U016", "S016", "U032", "S032", "U064", "RGB2", "RGBA",
                                   "LRG1", "LRG2", "LYU4", "LLA0", "LHS0", "IYUV", "YUV4", "LYU0", "LYU1",
                                   "NV12", "NV21", "LYU2", "LYU3", "UYVY", "YUYV", "LRG6", "LRG7", "F032"};

/// What `fill` does, sample by sample.
void fillPlainly(const Image& image, const u8* value)
{
    const auto set = [](const ImagePlane& plane, const u8* sample, std::size_t bytes) {
        for (u32 y = 0; y < plane.height; ++y)
            for (u32 x = 0; x < plane.width; ++x) std::copy_n(sample, bytes, plane.at(x, y));
    };
    const std::size_t channels = imageFormat(image.format).channels.size();
    if (channels <= 1) return set(image.planes[0], value, pixelSize(image.format));
    for (u32 i = 0; i < channels; ++i) set(image.channel(i), value + i, 1);
}

} // namespace

TEST_F(DataImages, EverySampleHasItsOwnBytes)
{
    for (const char* name : formats) {
        SCOPED_TRACE(name);
        Image& image = this->image(10, 6, VX_DF_IMAGE(name[0], name[1], name[2], name[3]));
        std::vector<int> uses(image.storage.size());
        const ImageFormat& format = imageFormat(image.format);
        for (u32 c = 0; c < format.channels.size(); ++c) {
            const ImagePlane channel = image.channel(c);
            EXPECT_EQ(channel.width * channel.stepX, 10u);
            EXPECT_EQ(channel.height * channel.stepY, 6u);
            for (u32 y = 0; y < channel.height; ++y)
                for (u32 x = 0; x < channel.width; ++x)
                    for (u32 b = 0; b < format.channelSize; ++b) ++uses.at(channel.at(x, y) + b - image.storage.data());
        }
        EXPECT_LE(*std::max_element(uses.begin(), uses.end()), 1);
    }
}

TEST_F(DataImages, LayOutAsStated)
{
    const Image& planar = image(640, 480, IYUV);
    EXPECT_EQ(planar.planes[1].data - planar.planes[0].data, 307200);
    EXPECT_EQ(planar.planes[2].data - planar.planes[0].data, 384000);
    EXPECT_EQ(planar.byteSize(), 460800u);
    EXPECT_EQ(image(3, 1, RGB).planes[0].strideY, 16);

    const Image& vBeforeU = image(8, 2, fourCc("LYU1"));
    EXPECT_GT(vBeforeU.planes[1].data, vBeforeU.planes[2].data);

    const Image& bytes = image(5, 3, U008);
    EXPECT_EQ(attributeOf<vx_size>(bytes, VX_IMAGE_SIZE), 24u);
    EXPECT_EQ(attributeOf<vx_enum>(bytes, VX_IMAGE_SPACE), VX_COLOR_SPACE_NONE);
    EXPECT_EQ(bytes.getValidRegion(), (Region{0, 0, 5, 3}));
}

/// A picture whose colours are read in another way than they were written has changed.
TEST_F(DataImages, KeepTheirColorsInCopies)
{
    Graph& graph = make<Graph>(&context);
    const auto colorsOf = [](const Reference& image) {
        return std::pair(attributeOf<vx_enum>(image, VX_IMAGE_SPACE), attributeOf<vx_enum>(image, VX_IMAGE_RANGE));
    };
    const std::pair<vx_enum, vx_enum> older = {VX_COLOR_SPACE_BT601_525, VX_CHANNEL_RANGE_RESTRICTED};
    Image& source = image(8, 4, NV12);
    EXPECT_EQ(source.setAttribute(VX_IMAGE_SPACE, &older.first, sizeof older.first), VX_SUCCESS);
    EXPECT_EQ(source.setAttribute(VX_IMAGE_RANGE, &older.second, sizeof older.second), VX_SUCCESS);
    EXPECT_EQ(colorsOf(*make<Delay>(&context, &source, 2u).getTap(-1)), older);
    EXPECT_EQ(colorsOf(*make<ObjectArray>(&context, &source, 2u).items[1]), older);
    EXPECT_EQ(colorsOf(*make<ObjectArray>(&graph, &source, 2u).items[1]), older);
}

TEST_F(DataImages, RefuseWhatCannotBe)
{
    EXPECT_EQ(failureOf([&] { image(4, 4, VIRT); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { image(5, 4, NV12); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { image(4, 5, IYUV); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { image(5, 4, YUYV); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { image(4, 5, YUYV); }), VX_SUCCESS);
    EXPECT_EQ(failureOf([&] { image(0x80000000u, 0x80000000u, fourCc("U064")); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { image(U008, nullptr, nullptr, VX_MEMORY_TYPE_HOST); }), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataImages, LieInAProgramsMemory)
{
    u8 luma[2][4 * 6] = {}, chroma[2][2 * 6] = {};
    const vx_imagepatch_addressing_t layout[2] = {{4, 4, 1, 6, 1024, 1024, 1, 1}, {4, 4, 2, 6, 512, 512, 2, 2}};
    void* memory[2][2] = {{luma[0], chroma[0]}, {luma[1], chroma[1]}};
    Image& image = this->image(NV12, layout, memory[0], VX_MEMORY_TYPE_HOST);
    EXPECT_EQ(image.planes[1].width, 2u);
    EXPECT_EQ(image.channel(2).at(1, 1), chroma[0] + 6 + 3);

    Image& part = make<Image>(&image, Region{2, 2, 2, 2});
    Image& partOfPart = make<Image>(&part, Region{0, 0, 2, 2});
    Image& brightness = make<Image>(&image, vx_enum(VX_CHANNEL_Y));
    void* const half[] = {nullptr, chroma[0]};
    image.setMemory(half);
    image.fill({.YUV = {1, 2, 3}});
    EXPECT_EQ(chroma[0][1], 3);
    image.setMemory(memory[1]);
    EXPECT_EQ(partOfPart.planes[0].data, luma[1] + 2 * 6 + 2);
    EXPECT_EQ(partOfPart.planes[1].data, chroma[1] + 6 + 2);
    EXPECT_EQ(brightness.planes[0].data, luma[1]);
    image.setMemory(nullptr);
    EXPECT_EQ(partOfPart.planes[1].data, nullptr);

    vx_imagepatch_addressing_t wrong[2] = {layout[0], layout[1]};
    wrong[1].scale_x = 2048;
    EXPECT_EQ(failureOf([&] { this->image(NV12, wrong, memory[0], VX_MEMORY_TYPE_HOST); }), VX_FAILURE);
}

TEST_F(DataImages, PartsKeepTheWholeAlive)
{
    Image& whole = image(16, 16, IYUV);
    Image& part = make<Image>(&whole, Region{2, 2, 4, 4});
    EXPECT_EQ(part.planes[2].data, whole.planes[2].at(1, 1));
    EXPECT_EQ(part.planes[2].width, 2u);
    EXPECT_EQ(whole.count, 2u);
    EXPECT_EQ(failureOf([&] { make<Image>(&whole, Region{1, 2, 4, 4}); }), VX_FAILURE);
    EXPECT_EQ(failureOf([&] { make<Image>(&whole, Region{0, 0, 17, 16}); }), VX_FAILURE);
    EXPECT_EQ(failureOf([&] { make<Image>(&whole, vx_enum(VX_CHANNEL_R)); }), VX_FAILURE);
    EXPECT_EQ(whole.count, 2u);

    releaseObject(whole);
    part.fill({.YUV = {1, 2, 3}});
    EXPECT_EQ(*part.planes[2].data, 3);
    releaseObject(part);
    EXPECT_EQ(context.store.getCount(), 0u);
}

TEST_F(DataImages, FillEveryChannel)
{
    Image& image = this->image(4, 2, NV21);
    image.fill({.YUV = {16, 128, 200}});
    EXPECT_EQ(std::vector<u8>(image.planes[1].data, image.planes[1].data + 4), (std::vector<u8>{200, 128, 200, 128}));
    EXPECT_EQ(image.planes[0].data[8 + 3], 16);

    Image& words = this->image(3, 1, fourCc("LRG6"));
    words.fill({.U16 = 0x1234});
    EXPECT_EQ(words.planes[0].data[4], 0x34);
}

TEST_F(DataImages, FillNothingButTheirPixels)
{
    constexpr s32 rowBytes = 256, planeBytes = 8 * rowBytes, firstPixel = 4 * rowBytes;
    const vx_pixel_value_t value = {.RGBX = {1, 2, 3, 4}};
    const struct {
        u32 width, height;
        s32 gap, strideY;
    } shapes[] = {
        {22, 4, 0, rowBytes}, {2, 2, 0, rowBytes}, {6, 4, 0, -rowBytes},
        {6, 4, 3, rowBytes},  {6, 0, 0, rowBytes}, {0, 2, 0, rowBytes},
    };
    for (const char* name : formats)
        for (const auto& [width, height, gap, strideY] : shapes) {
            const u32 format = VX_DF_IMAGE(name[0], name[1], name[2], name[3]);
            std::vector<u8> memory(3 * planeBytes, 99);
            vx_imagepatch_addressing_t layouts[3];
            void* planes[3];
            for (u32 i = 0; i < 3; ++i) {
                layouts[i] = {width, height, s32(pixelSize(format, i)) + gap, strideY, 1024, 1024, 1, 1};
                planes[i] = &memory[i * planeBytes + firstPixel];
            }
            Image& image = this->image(format, layouts, planes, VX_MEMORY_TYPE_HOST);
            fillPlainly(image, value.RGBX);
            const std::vector<u8> expected = memory;
            std::fill(memory.begin(), memory.end(), 99);
            image.fill(value);
            EXPECT_TRUE(memory == expected) << name << ", width " << width << ", gap " << gap << ", stride " << strideY;
        }
}

TEST_F(DataImages, ValidRegionsGrow)
{
    Image& image = this->image(100, 100, U008);
    const struct {
        Region added, result;
    } steps[] = {{{10, 10, 5, 5}, {10, 10, 5, 5}},
                 {{0, 0, 2, 2}, {0, 0, 15, 15}},
                 {{0, 0, 0, 0}, {0, 0, 15, 15}},
                 {{98, 0, 10, 1}, {0, 0, 100, 15}}};
    for (auto& step : steps) {
        image.setValidRegion(step.added);
        EXPECT_EQ(image.getValidRegion(), step.result);
    }
    Image& other = this->image(100, 100, U008);
    other.setValidRegion({150, 5, 10, 10});
    EXPECT_EQ(other.getValidRegion(), (Region{0, 5, 0, 10}));
    EXPECT_EQ(this->image(640, 480, NV12).getPatchSize(1, {0, 0, 640, 480}), 153600u);
}

TEST_F(DataImages, VirtualOnesTakeWhatTheirWriterMakes)
{
    Graph& graph = make<Graph>(&context);
    const auto meta = [](u32 format, u32 size) {
        MetaFormat meta;
        meta.imageFormat = format;
        meta.imageWidth = meta.imageHeight = size;
        return meta;
    };
    Image &open = make<Image>(&graph, 0u, 0u, VIRT), &given = make<Image>(&graph, 64u, 64u, U008);
    EXPECT_EQ(open.planes[0].data, nullptr);
    EXPECT_NE(given.planes[0].data, nullptr);
    for (int verification = 0; verification < 3; ++verification) {
        open.restore();
        given.restore();
        EXPECT_EQ(open.format, VIRT);
        EXPECT_EQ(given.validate(meta(S016, 64)), VX_ERROR_INVALID_FORMAT);
        EXPECT_EQ(open.validate(meta(VIRT, 64)), VX_ERROR_NOT_ALLOCATED);
        EXPECT_EQ(open.format, VIRT);
        EXPECT_EQ(open.validate(meta(S016, 32)), VX_SUCCESS);
        EXPECT_EQ(open.byteSize(), 2048u);
        EXPECT_EQ(given.validate(meta(U008, 64)), VX_SUCCESS);
    }

    // A part of it follows, as long as there is something to follow.
    const Image& part = make<Image>(&open, Region{8, 8, 8, 8});
    EXPECT_EQ(part.planes[0].data, open.planes[0].at(8, 8));
    open.restore();
    EXPECT_EQ(part.planes[0].data, nullptr);
    EXPECT_EQ(open.validate(meta(S016, 8)), VX_SUCCESS);
    EXPECT_EQ(part.planes[0].data, nullptr);
    open.restore();
    EXPECT_EQ(open.validate(meta(S016, 16)), VX_SUCCESS);
    EXPECT_EQ(part.planes[0].data, open.planes[0].at(8, 8));
}

TEST_F(DataImages, PyramidsHaveLevelsOfTheRightSize)
{
    const auto widths = [](const Pyramid& pyramid) {
        std::vector<u32> widths;
        for (const Image* level : pyramid.levelImages) widths.push_back(level->width);
        return widths;
    };
    EXPECT_EQ(widths(make<Pyramid>(&context, vx_size(6), 0.8408964f, 640u, 480u, U008)),
              (std::vector<u32>{640, 539, 453, 381, 320, 270}));
    Pyramid& pyramid = make<Pyramid>(&context, vx_size(4), 0.500009f, 100u, 100u, U008);
    EXPECT_EQ(widths(pyramid), (std::vector<u32>{100, 50, 25, 13}));

    Image& level = *pyramid.levelImages[2];
    EXPECT_EQ(failureOf([&] { releaseObject(level); }), VX_ERROR_INVALID_PARAMETERS);
    retain(level); // a program takes it
    releaseObject(pyramid);
    EXPECT_EQ(level.planes[0].data[24], 0);
    releaseObject(level);

    EXPECT_EQ(failureOf([&] { make<Pyramid>(&context, vx_size(0), 0.5f, 8u, 8u, U008); }), VX_FAILURE);
    EXPECT_EQ(failureOf([&] { make<Pyramid>(&context, vx_size(2), 0.75f, 8u, 8u, U008); }), VX_FAILURE);
    EXPECT_EQ(failureOf([&] { make<Pyramid>(&context, vx_size(2), 0.5f, 8u, 8u, U016); }), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(failureOf([&] { make<Pyramid>(&context, vx_size(2), 0.5f, ~0u, ~0u, S016); }), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(failureOf([&] { make<Pyramid>(&context, vx_size(1) << 32, 0.5f, 8u, 8u, U008); }), VX_ERROR_NO_MEMORY);
}
