// The kernels for convolutions and bilateral filters.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"
#include "kernels/pixels/convolution.h"
#include "tests/support/pixel_kernels.h"
#include "vision/reference/filters/bilateral.h"

using namespace tvk::openvx;

template <class T>
using Filter = u32(contextMode mode, const T* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, s32 diameter,
                   f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value);
ZEL_API Filter<u8> bilateralfilteru8;
ZEL_API Filter<s16> bilateralfilters16;

namespace {

struct KernelWeights : PixelKernelTest {
    vx_convolution makeConvolution(vx_size columns, std::vector<s16> coefficients, u32 scale)
    {
        const vx_convolution made = vxCreateConvolution(c, columns, coefficients.size() / columns);
        vxCopyConvolutionCoefficients(made, coefficients.data(), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        vxSetConvolutionAttribute(made, VX_CONVOLUTION_SCALE, &scale, sizeof scale);
        return made;
    }
    const vx_context c = handleOf<vx_context>(&context);
    static inline vx_convolution convolution; // for the functions of the tables
};

} // namespace

TEST_F(KernelWeights, ConvolutionsAreRightEverywhere)
{
    const auto filterWith = [&](s16 weight, u32 scale) {
        convolution = makeConvolution(3, {weight, 0, s16(-weight), s16(2 * weight), 0, s16(-2 * weight)}, scale);
        const auto filter = [=](const Images& images, bool) {
            const ImagePlane& in = images[0]->planes[0];
            const s64 right = in.width - 1, bottom = in.height - 1;
            for (s64 y = 0; y <= bottom; ++y)
                for (s64 x = 0; x <= right; ++x) {
                    const auto at = [&](s64 x, s64 y) {
                        return s32(*in.at(u32(std::clamp<s64>(x, 0, right)), u32(std::clamp<s64>(y, 0, bottom))));
                    };
                    const s32 slopes = at(x + 1, y) - at(x - 1, y) + 2 * (at(x + 1, y - 1) - at(x - 1, y - 1));
                    const s32 slope = s32(std::floor(f64(slopes * weight) / scale + 0.5));
                    const s16 word = s16(slope);
                    const u8 byte = u8(std::clamp(slope, 0, 255));
                    u8* const out = images[1]->planes[0].at(u32(x), u32(y));
                    if (images[1]->format == S016) std::memcpy(out, &word, 2);
                    else *out = byte;
                }
        };
        for (const u32 format : {U008, S016})
            for (const u32 width : {3, 4, 15, 16, 33, 104})
                checkShapes({{U008, width, 2 + width % 3}, {format, width, 2 + width % 3}},
                            PIXEL_CALLS(Convolve, in[0], convolution), filter);
    };
    for (const auto& [weight, scale] : {std::pair(8, 1), {8, 16}, {8, 9}, {500, 900}}) filterWith(s16(weight), u32(scale));

    convolution = makeConvolution(1, {7}, 0);
    check({{"scaled to nothing", {U008}, S016, PIXEL_CALLS(Convolve, in[0], convolution), [](const s64*) { return s64(0); }}});
}

TEST_F(KernelWeights, ConvolutionsRefuseWhatDoesNotFit)
{
    convolution = makeConvolution(3, {1, 1, 1, 1, 1, 1}, 1);
    const auto image = [&](u32 width, u32 height, u32 format) { return create<vx_image>(c, width, height, format); };
    const vx_image in = image(9, 4, U008), narrow = image(2, 4, U008), low = image(9, 1, U008);
    EXPECT_EQ(vxuConvolve(c, narrow, convolution, narrow), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuConvolve(c, low, convolution, low), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuConvolve(c, in, nullptr, in), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuConvolve(c, in, convolution, image(9, 3, S016)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuConvolve(c, in, convolution, image(9, 4, S032)), VX_ERROR_INVALID_PARAMETERS);

    // At once the sums may be in unsigned words.
    const vx_image sums = image(9, 4, U016);
    object(in)->fill({.U8 = 200});
    EXPECT_EQ(vxuConvolve(c, in, convolution, sums), VX_SUCCESS);
    EXPECT_EQ(*reinterpret_cast<const u16*>(object(sums)->planes[0].at(8, 3)), 1200);

    const vx_graph graph = vxCreateGraph(c);
    const vx_image between = create<vx_image>(graph, 0u, 0u, VIRT);
    EXPECT_NE(vxConvolveNode(graph, in, convolution, between), nullptr);
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    EXPECT_EQ(object(between)->format, S016);
    EXPECT_NE(vxConvolveNode(graph, low, convolution, image(9, 1, U008)), nullptr);
    EXPECT_NE(vxVerifyGraph(graph), VX_SUCCESS);
}

TEST_F(KernelWeights, ConvolutionsOfPyramidsRoundDown)
{
    const s16 first[9] = {256}, half[1] = {3}; // the pixel to the right and below
    u8 image[4] = {10, 20, 30, 41};
    const auto convolve = [&](const s16* kernel, u32 size, s8 shift, zelBorderType border) {
        return zelFilterConvolve5x5NoRoundingu8V(kernel, size, size, shift, image, 2, 2, 2, image, 2, border, 0);
    };
    EXPECT_EQ(convolve(first, 3, 8, ZELVI_BORDER_REPLICATE), ZELVI_SUCCESS);
    EXPECT_EQ(std::to_array(image), (std::array<u8, 4>{41, 41, 41, 41}));
    EXPECT_EQ(convolve(half, 1, 1, ZELVI_BORDER_REPLICATE), ZELVI_SUCCESS);
    EXPECT_EQ(image[3], 61);
    EXPECT_EQ(convolve(half, 1, 1, ZELVI_BORDER_CONSTANT), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(convolve(half, 1, 0, ZELVI_BORDER_REPLICATE), ZELVI_ERROR_BAD_PARAMETER);
}

// ---- Bilateral filters -----------------------------------------------------------------------

namespace {

struct KernelWeightsInTensors : KernelWeights {
    Tensor& tensor(std::vector<vx_size> sizes, u32 type)
    {
        return *object(vxCreateTensor(c, sizes.size(), sizes.data(), vx_enum(type), type == VX_TYPE_INT16 ? 8 : 0));
    }
    template <class T> static T* elements(Tensor& tensor) { return reinterpret_cast<T*>(tensor.storage.data()); }

    vx_status filter(Tensor& in, Tensor& out, s32 diameter = 5, f32 space = 1, f32 values = 20)
    {
        return vxuBilateralFilter(c, handleOf<vx_tensor>(&in), diameter, space, values, handleOf<vx_tensor>(&out));
    }
};

/// One value of an image with `channels` values for each pixel.
template <class T>
f64 smoothed(const T* pixels, s32 width, s32 height, s32 x, s32 y, s32 channel, s32 channels, f64 space, f64 values)
{
    const auto at = [&](s32 x, s32 y, s32 c) {
        return f64(pixels[(std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1)) * channels + c]);
    };
    f64 sum = 0, total = 0;
    for (const auto [dx, dy] : zel::disk<2>) {
        f64 difference = 0;
        for (s32 c = 0; c < channels; ++c) difference += std::abs(at(x + dx, y + dy, c) - at(x, y, c));
        const f64 distance = dx * dx + dy * dy;
        const f64 weight = std::exp(-distance / (2 * space * space) - difference * difference / (2 * values * values));
        sum += weight * at(x + dx, y + dy, channel);
        total += weight;
    }
    return sum / total;
}

} // namespace

TEST_F(KernelWeightsInTensors, PixelsFollowTheirFormula)
{
    const vx_border_t border{VX_BORDER_REPLICATE, {}};
    vxSetContextAttribute(c, VX_CONTEXT_IMMEDIATE_BORDER, &border, sizeof border);
    std::minstd_rand random;
    const auto compare = [&]<class T>(T, s32 width, u32 type, s32 channels, f32 values, f64 tolerance) {
        std::vector<vx_size> sizes{vx_size(width), 9};
        const s32 count = width * 9 * channels;
        if (channels == 3) sizes.insert(sizes.begin(), 3);
        Tensor &in = tensor(sizes, type), &out = tensor(sizes, type);
        const s32 darkest = type == VX_TYPE_INT16 ? -100 : 100;
        for (s32 i = 0; i < count; ++i) elements<T>(in)[i] = T(darkest + s32(random() % 40));
        const auto makeNode = [&](vx_graph graph) {
            const vx_node node =
                vxBilateralFilterNode(graph, handleOf<vx_tensor>(&in), 5, 1.5f, values, handleOf<vx_tensor>(&out));
            vxSetNodeAttribute(node, VX_NODE_BORDER, &border, sizeof border);
            return node;
        };
        checkLackOfMemory(makeNode, [&](vx_context) { return filter(in, out, 5, 1.5f, values); });
        for (u32 run = 0; run < runs; ++run) {
            std::fill(out.storage.begin(), out.storage.end(), 0);
            EXPECT_EQ(runOnce(run, makeNode, [&](vx_context) { return filter(in, out, 5, 1.5f, values); }), VX_SUCCESS);
            for (s32 i = 0; i < count; ++i)
                ASSERT_NEAR(elements<T>(out)[i],
                            smoothed(elements<T>(in), width, 9, i / channels % width, i / channels / width, i % channels,
                                     channels, 1.5, values),
                            tolerance)
                    << i << ", " << channels << " channels, run " << run;
        }
    };
    for (const s32 width : {70, 72}) {
        compare(u8(), width, VX_TYPE_UINT8, 1, 20, 0.51);
        compare(u8(), width, VX_TYPE_UINT8, 3, 20, 1); // with rougher weights
        compare(s16(), width, VX_TYPE_INT16, 1, 20, 1);
        compare(s16(), width, VX_TYPE_INT16, 3, 20, 1);
    }
}

TEST_F(KernelWeightsInTensors, EdgesMeetTheBorder)
{
    const struct {
        s32 diameter;
        f32 space;
        u8 corner, edge;
    } cases[] = {{5, 1, 111, 105}, {7, 1.5f, 116, 107}};
    for (const auto& [diameter, space, corner, edge] : cases) {
        std::vector<u8> in(400, 100), out(400);
        EXPECT_EQ(bilateralfilteru8(modeCpu, in.data(), 20, 20, 20, out.data(), 20, diameter, 50, space, 1,
                                    ZELVI_BORDER_CONSTANT, 200),
                  0u);
        EXPECT_EQ((std::array{out[0], out[10], out[210]}), (std::array<u8, 3>{corner, edge, 100}));
    }
    // The border lies outside the range of the image.
    std::vector<s16> in(100, 1000), out(100);
    in[55] = 1010;
    EXPECT_EQ(bilateralfilters16(modeCpu, in.data(), 10, 10, 20, out.data(), 20, 5, 20, 1, 1, ZELVI_BORDER_CONSTANT, 0), 0u);
    EXPECT_EQ(out[0], 1000);
    EXPECT_EQ(bilateralfilters16(modeCpu, in.data(), 10, 10, 20, out.data(), 20, 5, 1e6f, 1, 1, ZELVI_BORDER_CONSTANT, 0), 0u);
    EXPECT_LT(out[0], 700);
}

/// Without a border of their own, filters repeat the edge.
TEST_F(KernelWeightsInTensors, DarkImagesHaveNoFrame)
{
    for (const u32 type : {VX_TYPE_UINT8, VX_TYPE_INT16})
        for (const vx_size channels : {1, 3})
            for (const s32 diameter : {5, 7, 9}) {
                std::vector<vx_size> sizes{20, 11};
                if (channels == 3) sizes.insert(sizes.begin(), channels);
                Tensor &in = tensor(sizes, type), &out = tensor(sizes, type);
                std::fill(in.storage.begin(), in.storage.end(), 10);
                in.storage[in.storage.size() / 2] = 12; // an even image of words is only copied
                ASSERT_EQ(filter(in, out, diameter, 2), VX_SUCCESS);
                EXPECT_EQ(out.storage[0], 10) << diameter << ", " << channels << " channels of type " << type;
                EXPECT_EQ(out.storage[out.storage.size() - 1], 10)
                    << diameter << ", " << channels << " channels of type " << type;
            }
}

TEST_F(KernelWeightsInTensors, RefuseWhatDoesNotFit)
{
    Tensor &bytes = tensor({10, 9}, VX_TYPE_UINT8), &out = tensor({10, 9}, VX_TYPE_UINT8);
    Tensor &words = tensor({10, 9}, VX_TYPE_INT16), &low = tensor({10, 8}, VX_TYPE_UINT8);
    Tensor& pairs = tensor({2, 10, 9}, VX_TYPE_UINT8);
    EXPECT_EQ(filter(bytes, out), VX_SUCCESS);
    for (Tensor* other : {&words, &pairs, &low}) EXPECT_EQ(filter(bytes, *other), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(filter(pairs, pairs), VX_ERROR_INVALID_FORMAT);
    for (const s32 diameter : {-1, 3, 6, 11}) EXPECT_EQ(filter(bytes, out, diameter), VX_ERROR_INVALID_PARAMETERS);
    for (const f32 sigma : {0.f, 20.5f, NAN}) {
        EXPECT_EQ(filter(bytes, out, 5, sigma), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(filter(bytes, out, 5, 1, sigma), VX_ERROR_INVALID_PARAMETERS);
    }
    EXPECT_NE(filter(low, low, 9), VX_SUCCESS);

    const auto verify = [&](vx_tensor output, s32 diameter) {
        const vx_graph graph = vxCreateGraph(c);
        const vx_size open[2] = {};
        const vx_tensor made = output ? output : create<vx_tensor>(graph, vx_size(2), &open[0], 0u, s8(0));
        EXPECT_NE(vxBilateralFilterNode(graph, handleOf<vx_tensor>(&bytes), diameter, 3, 10, made), nullptr);
        const vx_status status = vxProcessGraph(graph);
        return status == VX_SUCCESS && object(made)->dimensions == bytes.dimensions;
    };
    EXPECT_TRUE(verify(handleOf<vx_tensor>(&out), 9));
    EXPECT_TRUE(verify(nullptr, 5));
    EXPECT_FALSE(verify(handleOf<vx_tensor>(&low), 5));
    EXPECT_FALSE(verify(handleOf<vx_tensor>(&out), 6));
}
