// The vendor kernels that change the format of images.
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

using VendorColors = VendorKernelTest;

extern "C" s32 zelColorConvert(contextMode mode, u32 srcFormat, const u8* src0, const u8* src1, const u8* src2, u32 width,
                               u32 height, u32 srcStride0, u32 srcStride1, u32 srcStride2, u32 dstFormat, u8* dst0, u8* dst1,
                               u8* dst2, u32 dstStride0, u32 dstStride1, u32 dstStride2);

static constexpr u32 LRG7 = fourCc("LRG7"), LYU3 = fourCc("LYU3"), LYU4 = fourCc("LYU4"), LLA0 = fourCc("LLA0");

TEST_F(VendorColors, AreConverted)
{
    const auto fixed = [](u32 format, u32 w, u32 h) { return ofAnySize(image(format, w, h, Said::format)); }; // even sizes only
    const auto at = [](const Packed& p, u32 plane) { return p.planes[plane].data; };
    for (const auto& [w, h] : {std::pair{104u, 24u}, {38u, 14u}})
        check({
            {"RGB to grey",
             {image(RGB, w, h)},
             {image(U008, w, h, format)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(zelColorRGB888ToGrayu8C(p[0], w, h, 3 * w, p[1], w))},
            {"RGB to YVU",
             {image(RGB, w, h)},
             {image(LYU4, w, h, format)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(zelColorRGB888toYCrCbu8C(p[0], w, h, 3 * w, p[1], 3 * w))},
            {"RGBX to Lab",
             {image(RGBX, w, h)},
             {image(LLA0, w, h, format)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(zelColorRGBA8888ToLABu8C(p[0], w, h, 4 * w, p[1], 4 * w))},
            {"NV12 to RGB",
             {image(NV12, w, h)},
             {image(RGB, w, h, format)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(zelColorYCbCr420PseudoPlanarToRGB888u8C(p[0], at(p[0], 1), w, h, w, w, p[1], 3 * w))},
            {"IYUV to NV16",
             {image(IYUV, w, h)},
             {fixed(LYU3, w, h)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8C(p[0], at(p[0], 1), at(p[0], 2), w, h, w, w / 2,
                                                                           w / 2, p[1], at(p[1], 1), w, w))},
            {"RGB565 to IYUV",
             {image(LRG7, w, h)},
             {fixed(IYUV, w, h)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(
                 zelColorRGB565ToYCbCr420Planaru8C(p[0], w, h, 2 * w, p[1], at(p[1], 1), at(p[1], 2), w, w / 2, w / 2))},
            {"NV21 to RGBX",
             {image(NV21, w, h)},
             {image(RGBX, w, h, format)},
             KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
             EXPECTED_WORK(zelColorYCrCb420PseudoPlanarToRGB8888u8C(p[0], w, h, w, w, p[1], 4 * w))},
            {"NV12 to NV21",
             {image(NV12, w, h)},
             {ofAnySize(image(NV21, w, h))},
             KERNEL_CALLS(vxZelSwapChromaNode, vxuZelSwapChroma, o[0], o[1]),
             [=](const Packed* p) {
                 std::copy_n(at(p[0], 0), w * h, at(p[1], 0));
                 zelColorCbCrSwapu8C(at(p[0], 1), w / 2, h / 2, w, at(p[1], 1), w);
             }},
        });
}

TEST_F(VendorColors, HaveTheirPairs)
{
    const auto c = handleOf<vx_context>(&context);
    constexpr char from[10][5] = {"IYUV", "NV12", "YUV4", "LYU0", "LYU2", "LYU3", "NV21", "RGB2", "RGBA", "LRG7"};
    constexpr char to[16][5] = {"IYUV", "NV12", "YUV4", "LYU0", "LYU2", "LYU3", "RGB2", "RGBA",
                                "LRG7", "LRG1", "LRG2", "LRG6", "U008", "LHS0", "LYU4", "LLA0"};
    const auto image = [&](u32 format) { return create<vx_image>(c, 16u, 8u, format); };
    int converted = 0;
    for (const auto& source : from)
        for (const auto& result : to) {
            const vx_image in = image(fourCc(source)), out = image(fourCc(result));
            const vx_status status = vxuZelColorConvert(c, in, out);
            auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
            EXPECT_NE(vxZelColorConvertNode(handleOf<vx_graph>(&graph), in, out), nullptr);
            EXPECT_EQ(status, graph.verify() == VX_SUCCESS ? 0 : int(ZELVI_ERROR_BAD_PARAMETER)) << source << " to " << result;
            if (status != VX_SUCCESS) continue;
            ++converted;

            // All targets and all kinds of images give the same as packed rows in the reference mode.
            const std::string name = std::string(source) + " to " + result;
            check({{name.c_str(),
                    {tvk::openvx::image(fourCc(source), 40, 6)},
                    {ofAnySize(tvk::openvx::image(fourCc(result), 40, 6, format))},
                    KERNEL_CALLS(vxZelColorConvertNode, vxuZelColorConvert, o[0], o[1]),
                    [&](const Packed* p) {
                        const auto &s = p[0].planes, &d = p[1].planes;
                        const auto stride = [](const ImagePlane& plane) { return u32(plane.strideY); };
                        zelColorConvert(modeReference, fourCc(source), s[0].data, s[1].data, s[2].data, 40, 6, stride(s[0]),
                                        stride(s[1]), stride(s[2]), fourCc(result), d[0].data, d[1].data, d[2].data,
                                        stride(d[0]), stride(d[1]), stride(d[2]));
                    }}});
        }
    EXPECT_EQ(converted, 86);
    for (const auto& result : to) { // what verifies with an odd width also runs
        vx_graph graph = vxCreateGraph(c);
        vxZelColorConvertNode(graph, create<vx_image>(c, 15u, 7u, RGB), image(fourCc(result)));
        if (vxVerifyGraph(graph) == VX_SUCCESS) {
            EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS) << result;
        }
        vxReleaseGraph(&graph);
    }
    EXPECT_EQ(vxuZelColorConvert(c, image(U008), image(RGB)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelColorConvert(c, image(RGB), image(NV21)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelColorConvert(c, image(NV12), create<vx_image>(c, 16u, 6u, IYUV)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelSwapChroma(c, image(NV12), create<vx_image>(c, 18u, 8u, NV21)), VX_ERROR_INVALID_PARAMETERS);
}
