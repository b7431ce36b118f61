// What a program is told when a kernel can't work: objects that can't be used, too little memory, and who refused.
#include "VX/vx_ext_orv_nodes.h"
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "VX/vxu_ext_orv.h"
#include "tests/support/kernels.h"
#include "vision/core/rows.h"
#include <gmock/gmock.h>

using namespace tvk::openvx;
using testing::HasSubstr;

namespace {

constexpr u32 width = 16, height = 8;

struct KernelRefusals : KernelTest {
    vx_image blank(vx_df_image format = U008, u32 rows = height) { return vxCreateImage(context, width, rows, format); }

    /// An image whose pixels lie `step` bytes apart.
    vx_image inProgramMemory(vx_df_image format, s32 step, std::size_t offset = 0)
    {
        const vx_imagepatch_addressing_t layout = {width,          height,         step, s32(width) * step,
                                                   VX_SCALE_UNITY, VX_SCALE_UNITY, 1,    1};
        void* first = memory + offset;
        return vxCreateImageFromHandle(context, format, &layout, &first, VX_MEMORY_TYPE_HOST);
    }
    vx_image withoutMemory(vx_df_image format, s32 step)
    {
        const vx_image made = inProgramMemory(format, step);
        EXPECT_EQ(vxSwapImageHandle(made, nullptr, nullptr, 1), VX_SUCCESS);
        return made;
    }

    /// Runs the graph of a node, which has to fail, and returns what it prints.
    std::string complaintOf(vx_node node, vx_status expected)
    {
        testing::internal::CaptureStderr();
        EXPECT_EQ(object(node)->graph->process(), expected);
        return testing::internal::GetCapturedStderr();
    }

    alignas(8) u8 memory[4 * width * height] = {};
};

} // namespace

TEST_F(KernelRefusals, AnImageThatCannotBeUsedIsNotAMissingOne)
{
    for (const vx_image dy : {withoutMemory(S016, 2), inProgramMemory(S016, 4), inProgramMemory(S016, 2, 1)})
        EXPECT_EQ(vxuZelFilterSobel(context, blank(), VX_EXT_ORV_SOBEL_5x5, blank(S016), dy), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(vxuNonMaxSuppression(context, blank(), withoutMemory(U008, 1), 3, blank()), ZELVI_ERROR_BAD_PARAMETER);
}

/// Nothing is written into images of another format, whose rows would hold two results in each pixel.
TEST_F(KernelRefusals, OutputsHaveTheFormatOfTheResult)
{
    const vx_image in = blank(), words = blank(S016);
    const vx_matrix mask = vxCreateMatrixFromPattern(context, VX_PATTERN_BOX, 3, 3);
    const vx_threshold limit = vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_BINARY, U008, S016);
    EXPECT_NE(vxuNot(context, in, words), VX_SUCCESS);
    EXPECT_NE(vxuXor(context, in, in, words), VX_SUCCESS);
    EXPECT_NE(vxuAbsDiff(context, in, in, words), VX_SUCCESS);
    EXPECT_NE(vxuThreshold(context, in, limit, words), VX_SUCCESS);
    EXPECT_NE(vxuNonLinearFilter(context, VX_NONLINEAR_FILTER_MAX, in, mask, words), VX_SUCCESS);
    EXPECT_NE(vxuZelFilterSobel(context, in, VX_EXT_ORV_SOBEL_3x3, words, nullptr), VX_SUCCESS);
    for (const vx_node node : {vxThresholdNode(newGraph(), in, limit, words),
                               vxZelFilterSobelNode(newGraph(), in, VX_EXT_ORV_SOBEL_3x3, words, nullptr)})
        EXPECT_EQ(object(node)->graph->verify(), VX_ERROR_INVALID_GRAPH);
}

TEST_F(KernelRefusals, LumaComesFromAnImageWithGapsInItsChroma)
{
    const vx_imagepatch_addressing_t luma = {width, height, 1, width, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    const vx_imagepatch_addressing_t chroma = {width, height, 2, width, VX_SCALE_UNITY / 2, VX_SCALE_UNITY / 2, 2, 2};
    const vx_imagepatch_addressing_t layout[] = {luma, chroma, chroma};
    void* planes[] = {memory, memory + width * height, memory + width * height + 1};
    const vx_image frame = vxCreateImageFromHandle(context, IYUV, layout, planes, VX_MEMORY_TYPE_HOST), out = blank();
    memory[width + 1] = 7;
    EXPECT_EQ(vxuChannelExtract(context, frame, VX_CHANNEL_Y, out), VX_SUCCESS);
    EXPECT_EQ(at<u8>(out, 1, 1), 7);
    EXPECT_EQ(vxuChannelExtract(context, frame, VX_CHANNEL_U, out), ZELVI_ERROR_BAD_PARAMETER);
}

TEST_F(KernelRefusals, AGraphNamesTheKernel)
{
    vx_graph graph = newGraph();
    const vx_matrix unwritten = vxCreateVirtualMatrix(graph, VX_TYPE_FLOAT32, 2, 3);
    const vx_node warp = vxWarpAffineNode(graph, blank(), unwritten, VX_INTERPOLATION_BILINEAR, blank());
    EXPECT_THAT(complaintOf(warp, VX_FAILURE), HasSubstr("org.khronos.openvx.warp_affine: an object without memory."));

    const vx_node scale = vxZelScaleDownNode(newGraph(), blank(), VX_EXT_ORV_DOWNSCALE_MN, blank(U008, height + 1));
    EXPECT_THAT(complaintOf(scale, VX_FAILURE), HasSubstr("org.khronos.openvx.ext.orv.zel.downscale: failed with status 3."));

    const vx_matrix zeros = vxCreateMatrix(context, VX_TYPE_FLOAT32, 2, 2);
    const vx_array right = vxCreateArray(context, VX_TYPE_FLOAT32, 2), solution = vxCreateArray(context, VX_TYPE_FLOAT32, 2);
    const f32 values[] = {1, 2};
    ASSERT_EQ(vxAddArrayItems(right, 2, values, sizeof values[0]), VX_SUCCESS);
    const vx_node solver =
        vxZelSolverNode(newGraph(), VX_EXT_ORV_SOLVE_LU, zeros, right, vxCreateArray(context, VX_TYPE_UINT8, 2), solution);
    EXPECT_THAT(complaintOf(solver, VX_FAILURE), HasSubstr("org.khronos.openvx.ext.orv.zel.solver: the matrix is singular."));
}

TEST_F(KernelRefusals, ANodeWithoutWorkingMemoryFailsUnlessItsNextAttemptGetsSome)
{
    const auto scaleOn = [&](u64 runner) {
        const vx_node node = vxZelScaleDownNode(newGraph(), blank(), VX_EXT_ORV_DOWNSCALE_MN, blank(U008, 3));
        object(node)->target = runner;
        const ScarceMemory scarce(0);
        const vx_status status = object(node)->graph->process();
        EXPECT_TRUE(scarce.hasRefused());
        return status;
    };
    EXPECT_EQ(scaleOn(tvk::graph::runnerCpu), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(scaleOn(tvk::graph::runnerGpu), VX_SUCCESS);
}

TEST_F(KernelRefusals, CopiesHaveTextsOfTheirOwn)
{
    const auto picture = [&](u32 rows) { return reference(blank(U008, rows)); };
    const auto pictures = [&](u32 rows) { return reference(vxCreateObjectArray(context, picture(rows), 2)); };
    const vx_scalar yes = scalar(VX_TYPE_BOOL, vx_true_e), neither = scalar(VX_TYPE_BOOL, vx_bool(2));
    const auto invalid = HasSubstr("Exception: Invalid parameters.");
    EXPECT_THAT(complaintOf(vxSelectNode(newGraph(), neither, picture(8), picture(8), picture(8)), VX_ERROR_INVALID_PARAMETERS),
                invalid);
    EXPECT_THAT(complaintOf(vxSelectNode(newGraph(), yes, pictures(9), pictures(9), pictures(8)), VX_ERROR_NO_RESOURCES),
                invalid);
    EXPECT_THAT(complaintOf(vxCopyNode(newGraph(), pictures(9), pictures(8)), VX_ERROR_NO_RESOURCES), invalid);

    // No graph would verify with this output.
    Reference* const tooSmall[] = {object(yes), object(picture(9)), object(picture(9)), object(picture(8))};
    const StockKernelNative& select = *object(context)->kernels.find(VX_KERNEL_SELECT)->record;
    EXPECT_THAT([&] { runNode(select, modeCpu, Arguments(tooSmall, {})); },
                testing::ThrowsMessage<Exception>(HasSubstr("Truncation occurred.")));
}

/// These call others that have no status.
TEST_F(KernelRefusals, FunctionsWithAStatusReportEveryRefusal)
{
    const auto check = [](auto call, auto failure) {
        for (long granted = 0;; ++granted) {
            const ScarceMemory scarce(granted);
            const auto result = call();
            if (!scarce.hasRefused()) {
                EXPECT_GT(granted, 1);
                return;
            }
            EXPECT_EQ(result, failure) << granted;
        }
    };
    f32 responses[width * height];
    u32 corner[2], count;
    check(
        [&] {
            return zelCornerHarrisScoreu8C(memory, width, height, width, responses, 4 * width, corner, 1, &count, 1, 0.04f, 3,
                                           3, 0, 0, 0);
        },
        ZELVI_ERROR_NO_MEMORY);

    std::vector<f32> points, seen;
    const u16 indices[] = {0, 1, 2, 3, 4, 5, 6, 7};
    for (const u16 i : indices) {
        const f32 x = f32(i % 2), y = f32(i / 2 % 2), z = f32(4 + i / 4);
        points.insert(points.end(), {x, y, z});
        seen.insert(seen.end(), {(x + 0.1f) / z, y / z});
    }
    const zelPointCorrespondenceSet pairs{points.data(), seen.data(), 3, 2, 8, indices, 8};
    const f32 pose[12] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    f32 refined[12];
    check([&] { return zelGeomPoseRefineGNf32C(&pairs, 1, 3, 0, pose, refined); }, -1.0f);
}
