// Kernels, nodes, graphs and delays as a program uses them.
#include "VX/vx_kernels.h"
#include "framework/data/image.h"
#include "framework/graph/node.h"
#include "tests/support/api.h"

namespace {

struct ApiGraphs : ApiTest {
    vx_image image(vx_uint8 value = 0)
    {
        const vx_pixel_value_t pixel = {.U8 = value};
        return vxCreateUniformImage(context, 8, 4, VX_DF_IMAGE_U8, &pixel);
    }
    /// A finalized kernel that adds 1 to every pixel.
    vx_kernel addKernel(const char* name = "org.example.increase")
    {
        vx_enum id = 0;
        EXPECT_EQ(vxAllocateUserKernelId(context, &id), VX_SUCCESS);
        const vx_kernel kernel = vxAddUserKernel(context, name, id, increase, 2, describe, nullptr, nullptr);
        EXPECT_EQ(vxAddParameterToKernel(kernel, 0, VX_INPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED), VX_SUCCESS);
        EXPECT_EQ(vxFinalizeKernel(kernel), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(vxCreateGenericNode(newGraph(), kernel), nullptr);
        EXPECT_EQ(vxAddParameterToKernel(kernel, 1, VX_OUTPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED), VX_SUCCESS);
        EXPECT_EQ(vxAddParameterToKernel(kernel, 1, VX_OUTPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED),
                  VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(vxFinalizeKernel(kernel), VX_SUCCESS);
        return kernel;
    }
    static vx_node addNode(vx_graph graph, vx_kernel kernel, vx_image from, vx_image to)
    {
        const vx_node node = vxCreateGenericNode(graph, kernel);
        EXPECT_EQ(vxSetParameterByIndex(node, 0, reference(from)), VX_SUCCESS);
        EXPECT_EQ(vxSetParameterByIndex(node, 1, reference(to)), VX_SUCCESS);
        return node;
    }
    static vx_uint8 pixelOf(vx_image image) { return tvk::openvx::object(image)->planes[0].data[9]; }

    static vx_status describe(vx_node, const vx_reference images[], vx_uint32, vx_meta_format outputs[])
    {
        return vxSetMetaFormatFromReference(outputs[1], images[0]);
    }
    static vx_status increase(vx_node, const vx_reference* images, vx_uint32)
    {
        using tvk::openvx::Image;
        const Image& from = *reinterpret_cast<Image*>(images[0]);
        std::transform(from.storage.begin(), from.storage.end(), reinterpret_cast<Image*>(images[1])->storage.begin(),
                       [](u8 pixel) { return u8(pixel + 1); });
        return VX_SUCCESS;
    }
};

} // namespace

TEST_F(ApiGraphs, LookUpKernels)
{
    vx_kernel kernel = vxGetKernelByName(context, "org.khronos.openvx.absdiff");
    ASSERT_NE(kernel, nullptr);
    EXPECT_EQ(vxGetKernelByEnum(context, VX_KERNEL_ABSDIFF), kernel);
    EXPECT_EQ(vxGetKernelByName(context, "ORG.KHRONOS.OPENVX.ABSDIFF"), nullptr);
    EXPECT_EQ(vxGetKernelByName(context, nullptr), nullptr);
    EXPECT_EQ(vxAddUserKernel(context, "org.khronos.openvx.absdiff", 0x7000000, increase, 0, nullptr, nullptr, nullptr),
              nullptr);
    EXPECT_EQ(vxAddUserKernel(context, "org.example.other", VX_KERNEL_ABSDIFF, increase, 0, nullptr, nullptr, nullptr),
              nullptr);
    EXPECT_EQ(vxRemoveKernel(kernel), VX_ERROR_INVALID_PARAMETERS);

    EXPECT_EQ(vxLoadKernels(context, "test-testmodule"), VX_SUCCESS);
    EXPECT_EQ(vxLoadKernels(context, "test-testmodule"), VX_SUCCESS);
    EXPECT_EQ(vxLoadKernels(context, "openvx-extras"), VX_SUCCESS);
    EXPECT_EQ(vxLoadKernels(context, "other"), VX_ERROR_NOT_IMPLEMENTED);
    EXPECT_EQ(vxUnloadKernels(context, "test-testmodule"), VX_SUCCESS);
    EXPECT_EQ(vxUnloadKernels(context, "test-testmodule"), VX_FAILURE);
}

TEST_F(ApiGraphs, RunWithTheObjectsThatAreBound)
{
    const vx_kernel kernel = addKernel();
    vx_graph graph = newGraph();
    vx_image in = image(5), other = image(50), between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT), out = image();
    vx_node first = addNode(graph, kernel, in, between), second = addNode(graph, kernel, between, out);
    EXPECT_EQ(vxAddParameterToGraph(graph, vxGetParameterByIndex(first, 0)), VX_SUCCESS);
    EXPECT_EQ(vxAddParameterToGraph(graph, vxGetParameterByIndex(first, 0)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxAddParameterToGraph(graph, vxGetParameterByIndex(second, 1)), VX_SUCCESS);
    EXPECT_EQ(vxAddParameterToGraph(newGraph(), vxGetParameterByIndex(second, 0)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxAddParameterToGraph(graph, vxGetKernelParameterByIndex(kernel, 0)), VX_ERROR_INVALID_PARAMETERS);

    EXPECT_FALSE(vxIsGraphVerified(graph));
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    EXPECT_TRUE(vxIsGraphVerified(graph));
    EXPECT_EQ(vxSetGraphParameterByIndex(graph, 0, reference(other)), VX_SUCCESS);
    EXPECT_EQ(vxReleaseImage(&in), VX_SUCCESS);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixelOf(out), 52);
    EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    EXPECT_EQ(vxWaitGraph(graph), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_perf_t>(graph, VX_GRAPH_PERFORMANCE).num, 2u);

    // What a program holds outlives its graph, in any order.
    EXPECT_EQ(vxRemoveNode(&first), VX_SUCCESS);
    EXPECT_EQ(vxGetGraphParameterByIndex(graph, 0), nullptr);
    vx_parameter parameter = vxGetGraphParameterByIndex(graph, 1);
    ASSERT_NE(parameter, nullptr);
    EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
    EXPECT_EQ(vxReleaseNode(&second), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_uint32>(parameter, VX_PARAMETER_INDEX), 1u);
    EXPECT_EQ(vxReleaseImage(&between), VX_SUCCESS);
}

TEST_F(ApiGraphs, RefuseWhatDoesNotSuitAParameter)
{
    const vx_graph graph = newGraph();
    vx_node node = addNode(graph, addKernel(), image(1), image());
    const vx_reference graphAsImage = reference(graph);
    EXPECT_EQ(vxSetParameterByIndex(node, 0, graphAsImage), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(vxSetParameterByIndex(node, 0, nullptr), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxSetParameterByIndex(node, 2, reference(image())), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxSetGraphParameterByIndex(graph, 0, nullptr), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    const vx_node same = node;
    EXPECT_EQ(vxReleaseNode(&node), VX_SUCCESS);
    vx_node again = same;
    EXPECT_EQ(vxReleaseNode(&again), VX_ERROR_INVALID_PARAMETERS); // the graph's own reference
    EXPECT_EQ(vxRemoveNode(&again), VX_SUCCESS);
}

TEST_F(ApiGraphs, KeepRemovedKernelsForTheirNodes)
{
    vx_kernel kernel = addKernel();
    const vx_graph graph = newGraph();
    const vx_image out = image();
    addNode(graph, kernel, image(1), out);
    EXPECT_EQ(vxRemoveKernel(kernel), VX_SUCCESS);
    EXPECT_EQ(vxReleaseKernel(&kernel), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxGetKernelByName(context, "org.example.increase"), nullptr);
    addKernel();
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixelOf(out), 2);
}

TEST_F(ApiGraphs, ReplicateOverContainers)
{
    const vx_graph graph = newGraph();
    const auto level = [&](vx_size levels) {
        return vxGetPyramidLevel(vxCreatePyramid(context, levels, VX_SCALE_PYRAMID_HALF, 8, 8, VX_DF_IMAGE_U8), 0);
    };
    const vx_image in = level(3), out = level(3);
    const vx_node node = addNode(graph, addKernel(), in, out);
    vx_bool flags[15] = {vx_true_e, vx_true_e};
    EXPECT_EQ(vxReplicateNode(graph, node, flags, 15), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxReplicateNode(newGraph(), node, flags, 2), VX_FAILURE);
    flags[1] = vx_false_e;
    EXPECT_EQ(vxReplicateNode(graph, node, flags, 2), VX_FAILURE);
    flags[1] = vx_true_e;
    EXPECT_EQ(vxSetParameterByIndex(node, 0, reference(level(2))), VX_SUCCESS);
    EXPECT_EQ(vxReplicateNode(graph, node, flags, 2), VX_FAILURE);
    const vx_object_array virtuals = vxCreateVirtualObjectArray(graph, reference(in), 3);
    EXPECT_EQ(vxSetParameterByIndex(node, 0, vxGetObjectArrayItem(virtuals, 0)), VX_SUCCESS);
    EXPECT_EQ(vxReplicateNode(graph, node, flags, 2), VX_FAILURE);
    EXPECT_EQ(vxSetParameterByIndex(node, 0, reference(in)), VX_SUCCESS);
    EXPECT_EQ(vxReplicateNode(graph, node, flags, 2), VX_SUCCESS);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
}

TEST_F(ApiGraphs, ReplicateNodesWithoutOptionalOutputs)
{
    const vx_float32 strength = 20;
    const vx_object_array pictures = vxCreateObjectArray(context, reference(image()), 3);
    const vx_object_array corners = vxCreateObjectArray(context, reference(vxCreateArray(context, VX_TYPE_KEYPOINT, 10)), 3);
    const vx_graph graph = newGraph();
    const vx_node node = vxFastCornersNode(graph, reinterpret_cast<vx_image>(vxGetObjectArrayItem(pictures, 0)),
                                           vxCreateScalar(context, VX_TYPE_FLOAT32, &strength), vx_true_e,
                                           reinterpret_cast<vx_array>(vxGetObjectArrayItem(corners, 0)), nullptr);
    for (const vx_bool marked : {vx_false_e, vx_true_e}) {
        vx_bool flags[] = {vx_true_e, vx_false_e, vx_false_e, vx_true_e, marked};
        EXPECT_EQ(vxReplicateNode(graph, node, flags, 5), VX_SUCCESS);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    }
}

/// As validators for all parameters at once may.
TEST_F(ApiGraphs, LeaveOutputsAsTheyAreWhenAValidatorOnlyAgrees)
{
    const auto agree = [](vx_node, vx_uint32) -> vx_status { return VX_SUCCESS; };
    const auto agreeToOutput = [](vx_node, vx_uint32, vx_meta_format) -> vx_status { return VX_SUCCESS; };
    vx_enum id = 0;
    EXPECT_EQ(vxAllocateUserKernelId(context, &id), VX_SUCCESS);
    const vx_kernel kernel = vxAddKernel(context, "org.example.older", id, increase, 2, agree, agreeToOutput, nullptr, nullptr);
    for (const vx_uint32 i : {0, 1})
        EXPECT_EQ(vxAddParameterToKernel(kernel, i, i ? VX_OUTPUT : VX_INPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED),
                  VX_SUCCESS);
    EXPECT_EQ(vxFinalizeKernel(kernel), VX_SUCCESS);
    const vx_graph graph = newGraph();
    const vx_image out = image();
    addNode(graph, kernel, image(6), out);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixelOf(out), 7);
}

TEST_F(ApiGraphs, AgeDelaysAfterEachRun)
{
    vx_delay delay = vxCreateDelay(context, reference(image()), 3);
    const vx_reference slots[] = {vxGetReferenceFromDelay(delay, 0), vxGetReferenceFromDelay(delay, -1)};
    EXPECT_EQ(vxGetReferenceFromDelay(delay, -3), nullptr);
    EXPECT_EQ(vxGetReferenceFromDelay(delay, 1), nullptr);
    EXPECT_EQ(vxGetReferenceFromDelay(delay, INT32_MIN), nullptr);
    EXPECT_EQ(errorOf(vxCreateDelay(context, reference(context), 3)), VX_FAILURE);

    vx_graph graph = newGraph();
    addNode(graph, addKernel(), reinterpret_cast<vx_image>(slots[1]), reinterpret_cast<vx_image>(slots[0]));
    EXPECT_EQ(vxRegisterAutoAging(graph, nullptr), VX_ERROR_INVALID_REFERENCE);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(vxRegisterAutoAging(graph, delay), VX_SUCCESS);
    const vx_delay kept = delay;
    vxRetainReference(reference(delay));
    EXPECT_EQ(vxReleaseDelay(&delay), VX_SUCCESS);
    for (int run = 1; run <= 4; ++run) {
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        EXPECT_EQ(pixelOf(reinterpret_cast<vx_image>(vxGetReferenceFromDelay(kept, -1))), run);
    }
    EXPECT_EQ(vxGetReferenceFromDelay(kept, -1), slots[0]);
}

TEST_F(ApiGraphs, KeepNothingInTheContextOfAnExemplar)
{
    vx_context other = vxCreateContext();
    const vx_reference exemplars[] = {
        reference(vxCreateImage(other, 8, 4, VX_DF_IMAGE_U8)),
        reference(vxCreatePyramid(other, 2, VX_SCALE_PYRAMID_HALF, 8, 4, VX_DF_IMAGE_U8)),
        reference(vxCreateScalar(other, VX_TYPE_INT32, nullptr)),
        reference(vxCreateThreshold(other, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8)),
        reference(vxCreateArray(other, VX_TYPE_INT32, 4)),
        reference(vxCreateLUT(other, VX_TYPE_UINT8, 4)),
    };
    for (const vx_reference exemplar : exemplars) {
        EXPECT_EQ(vxGetContext(vxGetReferenceFromDelay(vxCreateDelay(context, exemplar, 2), 0)), context);
        EXPECT_EQ(vxGetContext(vxGetObjectArrayItem(vxCreateObjectArray(context, exemplar, 2), 0)), context);
    }

    const vx_enum type = vxRegisterUserStruct(other, 64);
    ASSERT_EQ(vxRegisterUserStruct(context, 4), type); // the same number for a smaller structure
    EXPECT_EQ(errorOf(vxCreateDelay(context, reference(vxCreateArray(other, type, 4)), 2)), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(vxReleaseContext(&other), VX_SUCCESS); // before the delays and arrays end
}

TEST_F(ApiGraphs, SetTargetsByTheirNames)
{
    using tvk::openvx::TargetMask;
    const vx_node node = addNode(newGraph(), addKernel(), image(), image());
    const struct {
        const char* name;
        u64 target;
    } cases[] = {{"DSP", TargetMask::dsp}, {"gp", TargetMask::gpu},   {"any", TargetMask::cpu},  {"ref", TargetMask::gpu},
                 {"", TargetMask::cpu},    {"cpu0", TargetMask::all}, {nullptr, TargetMask::all}};
    for (const auto& c : cases) {
        EXPECT_EQ(vxSetNodeTarget(node, VX_TARGET_STRING, c.name), VX_SUCCESS);
        EXPECT_EQ(tvk::openvx::object(node)->target, c.target);
    }
}
