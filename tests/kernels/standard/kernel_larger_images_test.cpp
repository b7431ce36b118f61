// Kernels that take a larger image than they need: they work on the common part, and the rest stays as it was.
#include "VX/vx_api.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "tests/support/pixel_kernels.h"

using namespace tvk::openvx;

using KernelLargerImages = PixelKernelTest;

TEST_F(KernelLargerImages, AreUsedInPart)
{
    static vx_threshold limit;
    limit = vxCreateThreshold(handleOf<vx_context>(&context), VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    const struct {
        const char* name;
        std::vector<u32> formats; // the second image is the larger one, the last one the output
        decltype(PixelKernel::makeNode) makeNode;
        decltype(PixelKernel::runNow) runNow;
    } cases[] = {
        {"threshold", {U008, U008}, PIXEL_CALLS(Threshold, in[0], limit)},
        {"patterns", {U008, U008}, PIXEL_CALLS(LBP, in[0], VX_ULBP, 3)},
        {"smaller words", {S016, S016, S016}, PIXEL_CALLS(Min, in[0], in[1])},
        {"larger bytes", {U008, U008, U008}, PIXEL_CALLS(Max, in[0], in[1])},
        {"sum", {U008, S016}, PIXEL_CALLS(AccumulateImage, in[0])},
    };
    constexpr u32 height = 5;
    for (const auto& test : cases)
        for (const u32 width : {5, 16, 47, 104}) {
            SCOPED_TRACE(test.name);
            std::vector<Shape> shapes;
            for (const u32 format : test.formats) shapes.push_back({format, width, height});
            shapes[1].width += 8;
            shapes[1].height += 3;
            checkShapes(shapes, test.makeNode, test.runNow, [&](const Images& images, bool isPortable) {
                const vx_rectangle_t common = {0, 0, width, height};
                std::vector<vx_image> parts;
                for (Image* image : images) parts.push_back(vxCreateImageFromROI(handleOf<vx_image>(image), &common));
                context.immediateTarget = isPortable ? u64(TargetMask::reference) : u64(tvk::graph::runnerCpu);
                EXPECT_EQ(test.runNow(handleOf<vx_context>(&context), parts.data(), parts.back()), VX_SUCCESS);
                for (vx_image& part : parts) vxReleaseImage(&part);
            });
        }
}
