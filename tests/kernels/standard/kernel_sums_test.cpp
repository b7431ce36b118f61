// The kernels for sums, differences and products, and those that add to a sum of earlier images.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "kernels/pixels/arithmetic.h"
#include "tests/support/pixel_kernels.h"

using namespace tvk::openvx;

namespace {

struct KernelSums : PixelKernelTest {
    KernelSums()
    {
        three = scalar(VX_TYPE_UINT32, 3);
        quarter = scalar(VX_TYPE_FLOAT32, 0.25f);
        threefold = scalar(VX_TYPE_FLOAT32, 3.0f);
        halfOf256th = scalar(VX_TYPE_FLOAT32, 1 / 512.0f);
        by255 = scalar(VX_TYPE_FLOAT32, 1 / 255.0f);
    }
    template <class T> vx_scalar scalar(u32 type, T value) { return create<vx_scalar>(c, type, &value); }
    vx_image image(u32 format, u32 width = 1, u32 height = 1) { return create<vx_image>(c, width, height, format); }
    template <class T> static T& pixel(vx_image image) { return *reinterpret_cast<T*>(object(image)->planes[0].data); }
    Graph& newGraph() { return static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context))); }

    const vx_context c = handleOf<vx_context>(&context);
    static inline vx_scalar three, quarter, threefold, halfOf256th, by255; // for the tables
};

constexpr vx_enum wrap = VX_CONVERT_POLICY_WRAP, saturate = VX_CONVERT_POLICY_SATURATE;
s64 byte(s64 exact) { return std::clamp<s64>(exact, 0, 255); }
s64 word(s64 exact) { return std::clamp<s64>(exact, -32768, 32767); }
s64 sum(const s64* in) { return in[0] + in[1]; }
s64 difference(const s64* in) { return in[0] - in[1]; }

} // namespace

TEST_F(KernelSums, KeepTheLowBits)
{
    check({
        {"bytes", {U008, U008}, U008, PIXEL_CALLS(Add, in[0], in[1], wrap), sum},
        {"bytes to words", {U008, U008}, S016, PIXEL_CALLS(Add, in[0], in[1], wrap), sum},
        {"bytes and words", {U008, S016}, S016, PIXEL_CALLS(Add, in[0], in[1], wrap), sum},
        {"words and bytes", {S016, U008}, S016, PIXEL_CALLS(Add, in[0], in[1], wrap), sum},
        {"words", {S016, S016}, S016, PIXEL_CALLS(Add, in[0], in[1], wrap), sum},
        {"bytes less bytes", {U008, U008}, U008, PIXEL_CALLS(Subtract, in[0], in[1], wrap), difference},
        {"bytes less bytes, to words", {U008, U008}, S016, PIXEL_CALLS(Subtract, in[0], in[1], wrap), difference},
        {"bytes less words", {U008, S016}, S016, PIXEL_CALLS(Subtract, in[0], in[1], wrap), difference},
        {"words less bytes", {S016, U008}, S016, PIXEL_CALLS(Subtract, in[0], in[1], wrap), difference},
        {"words less words", {S016, S016}, S016, PIXEL_CALLS(Subtract, in[0], in[1], wrap), difference},
    });
}

TEST_F(KernelSums, StayInRange)
{
    const auto wordSum = [](const s64* in) { return word(sum(in)); };
    const auto wordDifference = [](const s64* in) { return word(difference(in)); };
    check({
        {"bytes", {U008, U008}, U008, PIXEL_CALLS(Add, in[0], in[1], saturate), [](const s64* in) { return byte(sum(in)); }},
        {"bytes and words", {U008, S016}, S016, PIXEL_CALLS(Add, in[0], in[1], saturate), wordSum},
        {"words and bytes", {S016, U008}, S016, PIXEL_CALLS(Add, in[0], in[1], saturate), wordSum},
        {"words", {S016, S016}, S016, PIXEL_CALLS(Add, in[0], in[1], saturate), wordSum},
        {"bytes less bytes",
         {U008, U008},
         U008,
         PIXEL_CALLS(Subtract, in[0], in[1], saturate),
         [](const s64* in) { return byte(difference(in)); }},
        {"bytes less words", {U008, S016}, S016, PIXEL_CALLS(Subtract, in[0], in[1], saturate), wordDifference},
        {"words less bytes", {S016, U008}, S016, PIXEL_CALLS(Subtract, in[0], in[1], saturate), wordDifference},
        {"words less words", {S016, S016}, S016, PIXEL_CALLS(Subtract, in[0], in[1], saturate), wordDifference},
    });
}

#define MULTIPLY_CALLS(node, scale, policy)                                                      \
    PIXEL_NODE(vxMultiplyNode(graph, in[0], in[1], node, policy, VX_ROUND_POLICY_TO_ZERO, out)), \
        PIXEL_AT_ONCE(vxuMultiply(context, in[0], in[1], scale, policy, VX_ROUND_POLICY_TO_NEAREST_EVEN, out))

TEST_F(KernelSums, MultiplyWithScales)
{
    const auto quarterOf = [](const s64* in) { return (in[0] * in[1] + 2) >> 2; };
    const auto quarterInRange = [](const s64* in) { return word((in[0] * in[1] + 2) >> 2); };
    const auto inBytes = [](const s64* in) { return in[0] * in[1] / 255; };
    const auto tripled = [](const s64* in) { return in[0] * in[1] * 3; };
    const auto tripledInRange = [](const s64* in) { return word(in[0] * in[1] * 3); };
    check({
        {"bytes", {U008, U008}, U008, MULTIPLY_CALLS(quarter, 0.25f, wrap), quarterOf},
        {"bytes in range",
         {U008, U008},
         U008,
         MULTIPLY_CALLS(quarter, 0.25f, saturate),
         [](const s64* in) { return byte((in[0] * in[1] + 2) >> 2); }},
        {"bytes to words", {U008, U008}, S016, MULTIPLY_CALLS(quarter, 0.25f, saturate), quarterOf},
        {"bytes and words", {U008, S016}, S016, MULTIPLY_CALLS(quarter, 0.25f, wrap), quarterOf},
        {"words and bytes", {S016, U008}, S016, MULTIPLY_CALLS(quarter, 0.25f, saturate), quarterInRange},
        {"words", {S016, S016}, S016, MULTIPLY_CALLS(quarter, 0.25f, saturate), quarterInRange},
        {"bytes, threefold", {U008, U008}, U008, MULTIPLY_CALLS(threefold, 3.0f, wrap), tripled},
        {"bytes to words, threefold", {U008, U008}, S016, MULTIPLY_CALLS(threefold, 3.0f, saturate), tripledInRange},
        {"words and bytes, threefold", {S016, U008}, S016, MULTIPLY_CALLS(threefold, 3.0f, wrap), tripled},
        {"words, threefold", {S016, S016}, S016, MULTIPLY_CALLS(threefold, 3.0f, saturate), tripledInRange},
        {"bytes by 255", {U008, U008}, U008, MULTIPLY_CALLS(by255, 1 / 255.0f, wrap), inBytes},
        {"bytes to words by 255", {U008, U008}, S016, MULTIPLY_CALLS(by255, 1 / 255.0f, saturate), inBytes},
        {"bytes and words by 255", {U008, S016}, S016, MULTIPLY_CALLS(by255, 1 / 255.0f, saturate), inBytes},
        {"words and bytes by 255", {S016, U008}, S016, MULTIPLY_CALLS(by255, 1 / 255.0f, wrap), inBytes},
        {"words by 255",
         {S016, S016},
         S016,
         MULTIPLY_CALLS(by255, 1 / 255.0f, saturate),
         [](const s64* in) { return word(s64(f64(in[0] * in[1]) * f64(1 / 255.0f))); }},
    });
}

TEST_F(KernelSums, AddToEarlierImages)
{
    check({
        {"sum", {U008}, S016, PIXEL_CALLS(AccumulateImage, in[0]), [](const s64* in) { return word(in[1] + in[0]); }},
        {"sum of squares",
         {U008},
         S016,
         PIXEL_CALLS(AccumulateSquareImage, in[0], three),
         [](const s64* in) { return word(in[1] + (in[0] * in[0] >> 3)); }},
        {"mean",
         {U008},
         U008,
         PIXEL_CALLS(AccumulateWeightedImage, in[0], quarter),
         [](const s64* in) { return (64 * in[0] + 192 * in[1] + 128) >> 8; }},
        {"slow mean",
         {U008},
         U008,
         PIXEL_CALLS(AccumulateWeightedImage, in[0], halfOf256th),
         [](const s64* in) { return (in[0] + 255 * in[1] + 128) >> 8; }},
    });
}

TEST_F(KernelSums, TakeAnyScale)
{
    const vx_image in1 = image(S016), in2 = image(S016), out = image(S016);
    const struct {
        f32 scale;
        s16 a, b, towardsZero, nearest;
    } cases[] = {{0.3f, 100, 30, 900, 900},        {0.55f, 3, -1, -1, -2},      {2, 5, 1, 10, 10},
                 {1e9f, 1, 1, 32767, 32767},       {1e-9f, 16384, 32767, 0, 1}, {0.004f, 255, 255, 260, 260},
                 {1 / 256.0f, 255, 255, 254, 254},  // shifts round
                 {1 / 254.5f, 255, 255, 255, 255}}; // counts as 1/255
    for (const auto& test : cases) {
        pixel<s16>(in1) = test.a;
        pixel<s16>(in2) = test.b;
        EXPECT_EQ(vxuMultiply(c, in1, in2, test.scale, saturate, VX_ROUND_POLICY_TO_ZERO, out), VX_SUCCESS);
        EXPECT_EQ(pixel<s16>(out), test.towardsZero) << test.scale;
        EXPECT_EQ(vxuMultiply(c, in1, in2, test.scale, saturate, VX_ROUND_POLICY_TO_NEAREST_EVEN, out), VX_SUCCESS);
        EXPECT_EQ(pixel<s16>(out), test.nearest) << test.scale;
    }
    for (const f32 scale : {0.0f, -1.0f, NAN, INFINITY})
        EXPECT_EQ(vxuMultiply(c, in1, in2, scale, saturate, 0, out), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(KernelSums, FollowAScalar)
{
    const vx_image in = image(U008), out = image(U008);
    const vx_scalar scale = scalar(VX_TYPE_FLOAT32, 0.0f);
    Graph& graph = newGraph();
    EXPECT_NE(vxMultiplyNode(handleOf<vx_graph>(&graph), in, in, scale, saturate, VX_ROUND_POLICY_TO_ZERO, out), nullptr);
    EXPECT_EQ(graph.process(), VX_ERROR_INVALID_GRAPH);
    const struct {
        f32 scale;
        u8 pixel;
        vx_status status;
        u8 result;
    } runs[] = {{0.004f, 255, VX_SUCCESS, 255}, {1, 3, VX_SUCCESS, 9}, {-1, 5, VX_ERROR_INVALID_PARAMETERS, 9}};
    for (const auto& run : runs) {
        object(scale)->setRaw(&run.scale);
        pixel<u8>(in) = run.pixel;
        EXPECT_EQ(graph.process(), run.status);
        EXPECT_EQ(pixel<u8>(out), run.result);
    }
}

/// A program, or the graph itself, may compute the weight of a mean for each frame.
TEST_F(KernelSums, FollowAWeight)
{
    const vx_image in = image(U008), mean = image(U008);
    const vx_scalar weight = scalar(VX_TYPE_FLOAT32, 0.5f);
    Graph& graph = newGraph();
    EXPECT_NE(vxAccumulateWeightedImageNode(handleOf<vx_graph>(&graph), in, weight, mean), nullptr);
    const vx_status refused = VX_ERROR_INVALID_PARAMETERS;
    const struct {
        f32 weight;
        vx_status ofRun, atOnce;
        u8 result; // from 100 and 60
    } runs[] = {{0.5f, VX_SUCCESS, VX_SUCCESS, 80},   {1.0000001f, VX_SUCCESS, refused, 100},
                {-1e-7f, VX_SUCCESS, refused, 60},    {1.25f, VX_SUCCESS, refused, 110},
                {126.999f, VX_SUCCESS, refused, 255}, {127, refused, refused, 60},
                {-0.01f, refused, refused, 60},       {NAN, refused, refused, 60}};
    for (const auto& run : runs) {
        SCOPED_TRACE(run.weight);
        object(weight)->setRaw(&run.weight);
        pixel<u8>(in) = 100;
        pixel<u8>(mean) = 60;
        EXPECT_EQ(graph.process(), run.ofRun);
        EXPECT_EQ(pixel<u8>(mean), run.result);
        EXPECT_EQ(vxuAccumulateWeightedImage(c, in, weight, mean), run.atOnce);
    }
    EXPECT_EQ(graph.verify(), VX_ERROR_INVALID_GRAPH);
}

TEST_F(KernelSums, RefuseWhatDoesNotFit)
{
    const vx_image bytes = image(U008, 16, 4), words = image(S016, 16, 4), low = image(S016, 16, 3), other = image(U016, 16, 4);
    const vx_scalar sixteen = scalar(VX_TYPE_UINT32, 16), more = scalar(VX_TYPE_FLOAT32, 1.1f);
    const vx_status parameters = VX_ERROR_INVALID_PARAMETERS, format = VX_ERROR_INVALID_FORMAT;
    EXPECT_EQ(vxuAdd(c, bytes, words, wrap, bytes), VX_FAILURE);
    EXPECT_EQ(vxuAdd(c, bytes, other, wrap, words), format);
    EXPECT_EQ(vxuSubtract(c, bytes, words, wrap, other), parameters);
    EXPECT_EQ(vxuSubtract(c, bytes, low, wrap, words), parameters);
    EXPECT_EQ(vxuMultiply(c, words, words, 1, wrap, 0, bytes), VX_FAILURE);
    EXPECT_EQ(vxuAccumulateImage(c, words, words), format);
    EXPECT_EQ(vxuAccumulateImage(c, bytes, low), parameters);
    EXPECT_EQ(vxuAccumulateImage(c, image(U008, 0, 0), low), parameters);
    EXPECT_EQ(vxuAccumulateSquareImage(c, bytes, sixteen, words), parameters);
    EXPECT_EQ(vxuAccumulateSquareImage(c, bytes, quarter, words), parameters);
    EXPECT_EQ(vxuAccumulateWeightedImage(c, bytes, more, bytes), parameters);
    EXPECT_EQ(vxuAccumulateWeightedImage(c, bytes, quarter, words), parameters);

    const auto verify = [&](auto makeNode) {
        Graph& graph = newGraph();
        EXPECT_NE(makeNode(handleOf<vx_graph>(&graph)), nullptr);
        return graph.verify();
    };
    const vx_status refused = VX_ERROR_INVALID_GRAPH;
    EXPECT_EQ(verify([&](vx_graph g) { return vxAddNode(g, bytes, bytes, 0xA002, words); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxAddNode(g, bytes, words, wrap, bytes); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxMultiplyNode(g, bytes, bytes, quarter, wrap, 0x12000, words); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxAccumulateSquareImageNode(g, bytes, sixteen, words); }), refused);
    EXPECT_EQ(verify([&](vx_graph g) { return vxAccumulateImageNode(g, bytes, low); }), refused);
    vx_image open = nullptr;
    EXPECT_EQ(verify([&](vx_graph g) { return vxAddNode(g, bytes, bytes, wrap, open = create<vx_image>(g, 0u, 0u, VIRT)); }),
              VX_SUCCESS);
    EXPECT_EQ(object(open)->format, S016);
}

/// Functions that no kernel calls.
TEST(KernelSumsAlone, ChooseWords)
{
    constexpr u32 width = 37;
    s16 a[width], b[width], smaller[width], larger[width];
    for (u32 x = 0; x < width; ++x) {
        a[x] = s16(x - 10);
        b[x] = x % 2 ? 32767 : -32768;
    }
    zelMins16V(a, b, width, 1, 0, 0, smaller, 0);
    zelMaxs16V(a, b, width, 1, 0, 0, larger, 0);
    for (u32 x = 0; x < width; ++x) {
        EXPECT_EQ(smaller[x], std::min(a[x], b[x]));
        EXPECT_EQ(larger[x], std::max(a[x], b[x]));
    }
}
