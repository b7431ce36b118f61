// Kernels of one graph that share an image, on several threads.
#include "VX/vx_nodes.h"
#include "framework/data/image.h"
#include "tests/support/api.h"
#include <gtest/gtest.h>

using namespace tvk::openvx;

using KernelOrder = ApiTest;

TEST_F(KernelOrder, SumsAreCompleteBeforeTheyAreRead)
{
    const vx_graph graph = newGraph();
    const auto image = [&](vx_df_image format, u8 value) {
        const vx_pixel_value_t pixel = {.S32 = value};
        return vxCreateUniformImage(context, 64, 64, format, &pixel);
    };
    const vx_image in = image(VX_DF_IMAGE_U8, 3), sum = image(VX_DF_IMAGE_S16, 0), copy = image(VX_DF_IMAGE_S16, 0);
    EXPECT_NE(vxAccumulateImageNode(graph, in, sum), nullptr);
    EXPECT_NE(vxAccumulateImageNode(graph, in, sum), nullptr);
    EXPECT_NE(vxMaxNode(graph, sum, sum, copy), nullptr);
    for (int run = 1; run <= 1000; ++run) {
        ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        const ImagePlane& plane = object(copy)->planes[0];
        ASSERT_EQ(*reinterpret_cast<s16*>(plane.at(0, 0)), 6 * run);
        ASSERT_EQ(*reinterpret_cast<s16*>(plane.at(63, 63)), 6 * run);
    }
}
