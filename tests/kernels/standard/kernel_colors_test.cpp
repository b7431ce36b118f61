// The kernels that convert between formats of RGB and YUV, and that copy, or put together, the channels of an image.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/fake_dsp.h"
#include "tests/support/pixel_kernels.h"
#include "vision/rdsp/domains.h"
#include <array>

using namespace tvk::openvx;

using Color = std::array<int, 3>;

class KernelColors : public PixelKernelTest {
protected:
    Image& image(u32 format, u32 width = 8, u32 height = 4)
    {
        return static_cast<Image&>(context.enrol(std::make_unique<Image>(&context, width, height, format)));
    }
    vx_image newImage(u32 format, u32 width = 8, u32 height = 4) { return handleOf<vx_image>(&image(format, width, height)); }
    vx_context now = handleOf<vx_context>(&context);
};

static bool isRgb(const Image& image) { return image.format == RGB || image.format == RGBX; }
static std::string nameOf(u32 format) { return std::string(reinterpret_cast<const char*>(&format), 4); }
static u8& sample(const Image& image, u32 channel, u32 x, u32 y)
{
    const ImagePlane samples = image.channel(channel);
    return *samples.at(x / samples.stepX, y / samples.stepY);
}

// ---- Conversions -----------------------------------------------------------------------------

static bool isBt601(u32 space) { return space == VX_COLOR_SPACE_BT601_525 || space == VX_COLOR_SPACE_BT601_625; }

template <class Real> static Color toYuv(const Color& rgb, u32 space)
{
    const auto sum = [&](f32 r, f32 g, f32 b) { return int((Real(r) * rgb[0] + Real(g) * rgb[1]) + Real(b) * rgb[2]); };
    if (isBt601(space))
        return {sum(0.299f, 0.587f, 0.114f), sum(-0.1687f, -0.3313f, 0.5f) + 128, sum(0.5f, -0.4187f, -0.0813f) + 128};
    return {sum(0.2126f, 0.7152f, 0.0722f), sum(-0.1146f, -0.3854f, 0.5f) + 128, sum(0.5f, -0.4542f, -0.0458f) + 128};
}

template <class Real> static Color toRgb(const Color& yuv, u32 space)
{
    const Real y = Real(yuv[0]), u = Real(yuv[1] - 128), v = Real(yuv[2] - 128);
    const auto clamp = [](Real value) { return std::clamp(int(value), 0, 255); };
    return isBt601(space) ? Color{clamp(y + 1.403f * v), clamp((y - 0.344f * u) - 0.714f * v), clamp(y + 1.773f * u)}
                          : Color{clamp(y + 1.5748f * v), clamp((y - 0.1873f * u) - 0.4681f * v), clamp(y + 1.8556f * u)};
}

/// A sample of the output is the mean of the colours that it stands for.
template <class Real> static void convert(const Image& in, Image& out)
{
    const auto colorAt = [&](u32 x, u32 y) {
        const Color color = {sample(in, 0, x, y), sample(in, 1, x, y), sample(in, 2, x, y)};
        return isRgb(in) == isRgb(out) ? color
               : isRgb(in)             ? toYuv<Real>(color, out.colorSpace)
                                       : toRgb<Real>(color, in.colorSpace);
    };
    for (u32 y = 0; y < in.height; y += 2)
        for (u32 x = 0; x < in.width; x += 2) {
            const u32 rows[] = {y, std::min(y + 1, in.height - 1)}; // the last one may be alone
            const Color colors[] = {colorAt(x, y), colorAt(x + 1, y), colorAt(x, rows[1]), colorAt(x + 1, rows[1])};
            for (u32 i = 0; i < 3; ++i) {
                const ImagePlane samples = out.channel(i);
                for (u32 k = 0; k < 4; ++k) sample(out, i, x + k % 2, rows[k / 2]) = u8(colors[k][i]);
                if (samples.stepX == 2 && samples.stepY == 2)
                    sample(out, i, x, y) = u8((colors[0][i] + colors[1][i] + colors[2][i] + colors[3][i]) / 4);
            }
            for (u32 k = 0; k < 4 && out.format == RGBX; ++k) sample(out, 3, x + k % 2, rows[k / 2]) = 255;
        }
}

TEST_F(KernelColors, AreConvertedEverywhere)
{
    const struct {
        u32 from;
        std::vector<u32> to;
    } conversions[] = {{RGB, {RGBX, NV12, YUV4, IYUV}},       {RGBX, {RGB, NV12, YUV4, IYUV}},
                       {NV12, {RGB, RGBX, NV21, YUV4, IYUV}}, {NV21, {RGB, RGBX, NV12, YUV4, IYUV}},
                       {UYVY, {RGB, RGBX, NV12, YUV4, IYUV}}, {YUYV, {RGB, RGBX, NV12, YUV4, IYUV}},
                       {IYUV, {RGB, RGBX, NV12, YUV4}}};
    for (const auto& [from, outputs] : conversions)
        for (u32 to : outputs) {
            SCOPED_TRACE(nameOf(from) + " to " + nameOf(to));
            const bool mayBeOdd = (from == YUYV || from == UYVY) && to != NV12 && to != IYUV;
            for (u32 width : {2, 6, 16, 34, 98, 104, 264, 1026}) {
                const u32 height = (width > 1000 ? 2 : 2 + width % 3 * 2) + mayBeOdd;
                checkShapes({{from, width, height}, {to, width, height}}, PIXEL_NODE(vxColorConvertNode(graph, in[0], out)),
                            PIXEL_AT_ONCE(vxuColorConvert(context, in[0], out)), [&](const Images& images, bool isPortable) {
                                for (Image* image : images) image->colorSpace = VX_COLOR_SPACE_NONE + random_() % 4;
                                (isPortable ? convert<f64> : convert<f32>)(*images[0], *images[1]);
                            });
                if (HasFailure()) return;
            }
        }
}

/// Vector code takes whole numbers for floats. Where the exact green is whole, the floats' errors decide, for each luma anew.
TEST_F(KernelColors, AreRoundedAlikeForEveryChroma)
{
    const struct {
        u32 space;
        int greenU, greenV;
    } spaces[] = {{VX_COLOR_SPACE_BT709, 1873, 4681}, {VX_COLOR_SPACE_BT601_625, 3440, 7140}};
    for (const auto& [space, greenU, greenV] : spaces) {
        std::vector<Color> colors; // each for 2 x 2 pixels, with three more lumas
        for (int pair = 0; pair < 65536; ++pair) {
            const int u = pair % 256, v = pair / 256;
            const bool isWhole = (greenU * (u - 128) + greenV * (v - 128)) % 10000 == 0;
            if (!isWhole) colors.push_back({u8(random_()), u, v});
            for (int luma = 0; isWhole && luma < 256; luma += 4) colors.push_back({luma, u, v});
        }
        const u32 width = 512, height = 2 * u32(colors.size() / 256 + 1);
        Image &in = image(NV12, width, height), &out = image(RGB, width, height), &expected = image(RGB, width, height);
        in.colorSpace = space;
        for (u32 i = 0; i < 4 * colors.size(); ++i) {
            const u32 x = i / 4 % 256 * 2 + i % 2, y = i / 4 / 256 * 2 + i / 2 % 2;
            const auto [luma, u, v] = colors[i / 4];
            sample(in, 0, x, y) = u8(luma + i % 4);
            sample(in, 1, x, y) = u8(u);
            sample(in, 2, x, y) = u8(v);
        }
        convert<f32>(in, expected);
        EXPECT_EQ(vxuColorConvert(now, handleOf<vx_image>(&in), handleOf<vx_image>(&out)), VX_SUCCESS);
        EXPECT_TRUE(std::ranges::equal(out.storage, expected.storage)) << space;
    }
}

/// On the DSP a pair of formats has a method of its own. If that fails, even late, the CPU gives the result.
TEST_F(KernelColors, AreConvertedByTheirMethods)
{
    struct OpenDsp : FakeDsp {
        OpenDsp()
        {
            serveKernels();
            zel::dsp::openvxModule[ZELVI_RDSP_CDSP].open();
        }
        ~OpenDsp() { zel::dsp::openvxModule[ZELVI_RDSP_CDSP].close(); }
    } device;
    context.immediateTarget = tvk::graph::runnerDsp;
    const struct {
        u32 from, to, method;
    } conversions[] = {{RGB, RGBX, 27},  {RGBX, RGB, 28},  {YUYV, IYUV, 29}, {IYUV, RGB, 30},  {IYUV, RGBX, 30},
                       {RGB, IYUV, 31},  {RGBX, IYUV, 31}, {RGB, NV12, 32},  {RGBX, NV12, 32}, {NV12, RGB, 33},
                       {NV21, RGBX, 33}, {YUYV, RGB, 34},  {UYVY, RGBX, 34}, {RGB, YUV4, 35},  {RGBX, YUV4, 35},
                       {YUYV, NV12, 36}, {IYUV, NV12, 37}, {UYVY, NV12, 38}, {UYVY, IYUV, 39}, {IYUV, YUV4, 40},
                       {NV21, YUV4, 41}, {NV12, YUV4, 42}, {NV12, IYUV, 43}, {NV21, IYUV, 44}};
    for (const auto& [from, to, method] : conversions) {
        SCOPED_TRACE(nameOf(from) + " to " + nameOf(to));
        const auto works = device.kernelMethods[method];
        const auto writesNonsense = [](RemoteCall& call) {
            for (const RemoteBuffer& b : call.outputs) std::memset(b.data, 7, b.size);
        };
        for (const s32 answer : {0, 7, -5}) { // the method's status, or the call's
            Image &in = image(from), &out = image(to), &expected = image(to);
            for (u8& byte : in.storage) byte = u8(random_());
            convert<f32>(in, expected);
            if (!isRgb(in) && !isRgb(out) && in.planes[1].data) out.planes[0] = in.planes[0]; // they may share their luma
            if (answer < 0) device.results = {answer};
            if (answer > 0) device.kernelMethods[method] = writesNonsense;
            device.calls.clear();
            EXPECT_EQ(vxuColorConvert(now, handleOf<vx_image>(&in), handleOf<vx_image>(&out)), VX_SUCCESS);
            ASSERT_EQ(device.calls.size(), 1u);
            EXPECT_EQ(device.calls[0].method, method);
            for (u32 i = 0; i < 96; ++i)
                ASSERT_EQ(sample(out, i / 32, i % 8, i / 8 % 4), sample(expected, i / 32, i % 8, i / 8 % 4)) << answer;
        }
        device.kernelMethods[method] = works;
    }
}

TEST_F(KernelColors, HaveTheseValues)
{
    const auto converted = [&](u32 from, u32 to, const Color& color, u32 space = VX_COLOR_SPACE_BT709) {
        Image &in = image(from, 2, 2), &out = image(to, 2, 2);
        (isRgb(in) ? out : in).colorSpace = space;
        vx_pixel_value_t value = {};
        for (u32 i = 0; i < 3; ++i) value.RGBX[i] = u8(color[i]);
        in.fill(value);
        EXPECT_EQ(vxuColorConvert(now, handleOf<vx_image>(&in), handleOf<vx_image>(&out)), VX_SUCCESS);
        return Color{sample(out, 0, 1, 1), sample(out, 1, 1, 1), sample(out, 2, 1, 1)};
    };
    EXPECT_EQ(converted(RGB, NV12, {255, 0, 0}), (Color{54, 99, 255}));
    EXPECT_EQ(converted(RGBX, YUV4, {0, 0, 255}), (Color{18, 255, 117}));
    EXPECT_EQ(converted(RGB, IYUV, {255, 255, 255}), (Color{255, 128, 128}));
    EXPECT_EQ(converted(RGB, NV12, {200, 40, 30}, VX_COLOR_SPACE_BT601_625), (Color{86, 97, 208}));
    EXPECT_EQ(converted(NV12, RGB, {86, 97, 208}, VX_COLOR_SPACE_BT601_625), (Color{198, 39, 31}));
    EXPECT_EQ(converted(NV12, RGB, {100, 128, 200}), (Color{213, 66, 100}));
    EXPECT_EQ(converted(NV12, RGB, {100, 128, 200}, VX_COLOR_SPACE_BT601_625), (Color{201, 48, 100}));
    EXPECT_EQ(converted(YUYV, RGBX, {255, 255, 255}), (Color{255, 171, 255}));
    EXPECT_EQ(converted(NV12, NV21, {128, 100, 200}), (Color{128, 100, 200}));
    EXPECT_EQ(converted(IYUV, IYUV, {1, 2, 3}), (Color{1, 2, 3}));
}

/// Samples may lie apart in a program's memory.
TEST_F(KernelColors, AreConvertedWithGapsBetweenSamples)
{
    const auto dsp = serveDsp ? serveDsp() : nullptr;
    for (u32 from : {IYUV, YUYV, NV12}) {
        u8 memory[3][256];
        for (u32 i = 0; i < 256; ++i) {
            memory[0][i] = u8(i * 37);
            memory[1][i] = u8(i * 59);
            memory[2][i] = u8(i * 83);
        }
        void* planes[] = {memory[0], memory[1], memory[2]};
        std::vector<vx_imagepatch_addressing_t> layout;
        for (u32 i = 0; i < 3; ++i)
            layout.push_back({8, 4, 2 * s32(pixelSize(from, i)), 40, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1});
        Image& in = static_cast<Image&>(
            context.enrol(std::make_unique<Image>(&context, from, layout.data(), planes, vx_enum(VX_MEMORY_TYPE_HOST))));
        for (u32 to : {RGB, YUV4}) {
            Image &out = image(to), &expected = image(to);
            convert<f32>(in, expected);
            for (u64 target : {tvk::graph::runnerCpu, tvk::graph::runnerDsp}) {
                context.immediateTarget = target;
                EXPECT_EQ(vxuColorConvert(now, handleOf<vx_image>(&in), handleOf<vx_image>(&out)), VX_SUCCESS);
                EXPECT_TRUE(std::equal(out.storage.begin(), out.storage.end(), expected.storage.begin()));
            }
        }
    }
}

TEST_F(KernelColors, RefuseImagesWithoutConversion)
{
    EXPECT_EQ(vxuColorConvert(now, nullptr, newImage(RGB)), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuColorConvert(now, newImage(YUV4), newImage(RGB)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuColorConvert(now, newImage(RGB, 8, 3), newImage(RGBX)), VX_ERROR_INVALID_DIMENSION);
    EXPECT_EQ(vxuColorConvert(now, newImage(YUYV, 8, 3), newImage(NV12)), VX_ERROR_INVALID_DIMENSION);
    EXPECT_EQ(vxuColorConvert(now, newImage(YUYV, 8, 3), newImage(RGB)), VX_SUCCESS);
    EXPECT_EQ(vxuColorConvert(now, newImage(RGB), newImage(U008)), VX_FAILURE);
    EXPECT_EQ(vxuColorConvert(now, newImage(RGB), newImage(IYUV, 8, 2)), VX_ERROR_INVALID_PARAMETERS);

    auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
    EXPECT_NE(vxColorConvertNode(handleOf<vx_graph>(&graph), newImage(RGB), newImage(RGB)), nullptr);
    EXPECT_EQ(graph.verify(), VX_ERROR_INVALID_GRAPH);
}

// ---- Channels --------------------------------------------------------------------------------

static constexpr u32 withChannels[] = {RGB, RGBX, NV12, NV21, UYVY, YUYV, IYUV, YUV4};

TEST_F(KernelColors, AreTakenApartAndPutTogether)
{
    for (u32 format : withChannels)
        for (u32 width : {2, 8, 16, 18, 34, 102, 104}) { // the DSP gets halves of 8 pixels, too
            SCOPED_TRACE(nameOf(format));
            const u32 height = 2 + width % 3 * 2;
            const Image& exemplar = image(format, width, height);
            const vx_enum first = isRgb(exemplar) ? VX_CHANNEL_R : VX_CHANNEL_Y;
            std::vector<Shape> shapes;
            for (u32 i = 0; i < imageFormat(format).channels.size(); ++i) {
                const ImagePlane samples = exemplar.channel(i);
                shapes.push_back({U008, samples.width, samples.height});
                const vx_enum channel = first + vx_enum(i);
                checkShapes(
                    {{format, width, height}, shapes.back()},
                    [=](vx_graph graph, const vx_image* in, vx_image out) {
                        return vxChannelExtractNode(graph, in[0], channel, out);
                    },
                    [=](vx_context context, const vx_image* in, vx_image out) {
                        return vxuChannelExtract(context, in[0], channel, out);
                    },
                    [=](const Images& images, bool) {
                        const ImagePlane from = images[0]->channel(i), to = images[1]->planes[0];
                        for (u32 y = 0; y < to.height; ++y)
                            for (u32 x = 0; x < to.width; ++x) *to.at(x, y) = *from.at(x, y);
                    });
            }
            const u32 more = width % 3 * 2; // the output may be larger
            shapes.push_back({format, width + more, height + more});
            const bool hasFour = shapes.size() == 5;
            checkShapes(
                shapes,
                [=](vx_graph graph, const vx_image* in, vx_image out) {
                    const vx_rectangle_t part = {0, 0, width, height}; // a graph wants the exact size
                    const vx_image exact = vxCreateImageFromROI(out, &part);
                    return vxChannelCombineNode(graph, in[0], in[1], in[2], hasFour ? in[3] : nullptr, exact);
                },
                [=](vx_context context, const vx_image* in, vx_image out) {
                    return vxuChannelCombine(context, in[0], in[1], in[2], hasFour ? in[3] : nullptr, out);
                },
                [](const Images& images, bool) {
                    for (u32 i = 0; i + 1 < images.size(); ++i) {
                        const ImagePlane from = images[i]->planes[0], to = images.back()->channel(i);
                        for (u32 y = 0; y < from.height; ++y)
                            for (u32 x = 0; x < from.width; ++x) *to.at(x, y) = *from.at(x, y);
                    }
                });
            if (HasFailure()) return;
        }
}

/// Programs round half of an odd height up or down.
TEST_F(KernelColors, ArePutTogetherFromAnOddHeight)
{
    for (const u32 format : {NV12, NV21, IYUV})
        for (const u32 rows : {1, 2}) {
            Image &luma = image(U008, 8, 3), &chroma = image(U008, 4, rows), &out = image(format, 8, 4);
            luma.fill({.U8 = 7});
            chroma.fill({.U8 = 9});
            const vx_image u = handleOf<vx_image>(&chroma);
            EXPECT_EQ(vxuChannelCombine(now, handleOf<vx_image>(&luma), u, u, nullptr, handleOf<vx_image>(&out)), VX_SUCCESS);
            EXPECT_EQ(sample(out, 0, 7, 2), 7);
            EXPECT_EQ(sample(out, 0, 7, 3), 0);
            EXPECT_EQ(sample(out, 2, 7, 0), 9);
            EXPECT_EQ(sample(out, 2, 7, 2), rows == 2 ? 9 : 0);
        }
}

TEST_F(KernelColors, RefuseChannelsThatDoNotFit)
{
    const vx_image full = newImage(U008), half = newImage(U008, 4, 2), words = newImage(S016);
    EXPECT_EQ(vxuChannelExtract(now, newImage(U008), VX_CHANNEL_Y, full), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuChannelExtract(now, newImage(RGB), VX_CHANNEL_A, full), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuChannelExtract(now, newImage(NV12), VX_CHANNEL_R, nullptr), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuChannelExtract(now, newImage(NV12), VX_CHANNEL_Y, half), VX_ERROR_INVALID_PARAMETERS);

    EXPECT_EQ(vxuChannelCombine(now, full, full, nullptr, nullptr, newImage(RGB)), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuChannelCombine(now, full, words, full, nullptr, newImage(RGB)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuChannelCombine(now, full, full, full, nullptr, full), VX_FAILURE);
    EXPECT_EQ(vxuChannelCombine(now, full, full, full, nullptr, newImage(RGBX)), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuChannelCombine(now, full, half, half, nullptr, newImage(YUYV)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuChannelCombine(now, half, full, half, nullptr, newImage(NV12)), VX_ERROR_INVALID_PARAMETERS); // exchanged
    EXPECT_EQ(vxuChannelCombine(now, half, half, full, nullptr, newImage(NV12)), VX_ERROR_INVALID_PARAMETERS);
    const vx_image none = newImage(U008, 0, 0);
    EXPECT_EQ(vxuChannelCombine(now, none, none, none, nullptr, newImage(RGB)), VX_ERROR_INVALID_PARAMETERS);

    const auto verify = [&](auto makeNode, auto... arguments) {
        auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
        EXPECT_NE(makeNode(handleOf<vx_graph>(&graph), arguments...), nullptr);
        return graph.verify();
    };
    EXPECT_EQ(verify(vxChannelExtractNode, newImage(RGB), VX_CHANNEL_Y, full), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(verify(vxChannelCombineNode, full, full, full, nullptr, newImage(RGB)), VX_SUCCESS);
    EXPECT_EQ(verify(vxChannelCombineNode, full, full, full, nullptr, newImage(RGBX)), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(verify(vxChannelCombineNode, full, half, half, nullptr, newImage(YUYV)), VX_ERROR_INVALID_GRAPH);
}
