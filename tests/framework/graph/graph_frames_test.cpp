// Graphs that run for many frames, of which some differ from the others: black, smaller, or from another source.
#include "VX/vx_ext_orv_nodes.h"
#include "framework/data/image.h"
#include "tests/support/api.h"
#include <numeric>

namespace {

using tvk::openvx::object;

constexpr vx_uint32 width = 32, height = 24;

/// A kernel of the program with images or scalars as parameters, of which the last one is written.
struct ProgramKernel {
    vx_kernel_f run;
    vx_kernel_validate_f validate;
    vx_kernel_initialize_f initialize = nullptr;
};

/// Each test runs its graph in both ways.
struct GraphFrames : ApiTest, testing::WithParamInterface<bool> {
    GraphFrames() { testing::internal::CaptureStderr(); } // failed runs report what went wrong
    ~GraphFrames() override { testing::internal::GetCapturedStderr(); }

    vx_image image(vx_uint8 value = 0, vx_uint32 w = width, vx_uint32 h = height, vx_df_image format = VX_DF_IMAGE_U8)
    {
        const vx_image made = vxCreateImage(context, w, h, format);
        fill(made, value);
        return made;
    }
    static void fill(vx_image image, vx_uint8 value)
    {
        vx_pixel_value_t pixel;
        std::memset(&pixel, value, sizeof pixel);
        EXPECT_EQ(vxSetImagePixelValues(image, &pixel), VX_SUCCESS);
    }
    static vx_uint8 firstPixel(vx_image image) { return *object(image)->planes[0].data; }

    template <class T> vx_scalar scalar(vx_enum type, T value) { return vxCreateScalar(context, type, &value); }
    vx_scalar number(vx_float32 value) { return scalar(VX_TYPE_FLOAT32, value); }

    vx_node node(const ProgramKernel& functions, std::initializer_list<vx_reference> objects)
    {
        vx_enum id = 0;
        EXPECT_EQ(vxAllocateUserKernelId(context, &id), VX_SUCCESS);
        const vx_kernel kernel = vxAddUserKernel(context, std::to_string(id).c_str(), id, functions.run, u32(objects.size()),
                                                 functions.validate, functions.initialize, nullptr);
        u32 index = 0;
        for (const vx_reference reference : objects) {
            const vx_enum direction = index + 1 == objects.size() ? VX_OUTPUT : VX_INPUT;
            const auto type = attributeOf<vx_enum>(reference, VX_REFERENCE_TYPE);
            EXPECT_EQ(vxAddParameterToKernel(kernel, index++, direction, type, VX_PARAMETER_STATE_REQUIRED), VX_SUCCESS);
        }
        EXPECT_EQ(vxFinalizeKernel(kernel), VX_SUCCESS);
        const vx_node made = vxCreateGenericNode(graph, kernel);
        index = 0;
        for (const vx_reference reference : objects) EXPECT_EQ(vxSetParameterByIndex(made, index++, reference), VX_SUCCESS);
        return made;
    }

    vx_status run()
    {
        if (!GetParam()) return vxProcessGraph(graph);
        const vx_status status = vxScheduleGraph(graph);
        return status == VX_SUCCESS ? vxWaitGraph(graph) : status;
    }

    const vx_graph graph = newGraph();
};

INSTANTIATE_TEST_SUITE_P(Calls, GraphFrames, testing::Bool(),
                         [](const auto& info) { return info.param ? "Scheduled" : "Processed"; });

vx_status describeLikeInput(vx_node, const vx_reference objects[], vx_uint32 count, vx_meta_format descriptions[])
{
    return vxSetMetaFormatFromReference(descriptions[count - 1], objects[0]);
}
vx_status doNothing(vx_node, const vx_reference[], vx_uint32) { return VX_SUCCESS; }

} // namespace

/// Corners with a threshold of 0.3 times the mean of their frame. It is 0 before the first frame and after a black one, and no
/// verification takes that from a program.
TEST_P(GraphFrames, TakeAThresholdThatTheyCompute)
{
    const vx_image frame = image();
    const vx_scalar mean = number(0), threshold = number(0), time = number(0);
    vxMeanStdDevNode(graph, frame, mean, number(0));
    vxScalarOperationNode(graph, VX_SCALAR_OP_MULTIPLY, mean, number(0.3f), threshold);
    vxFastCornersNode(graph, frame, threshold, vx_true_e, vxCreateArray(context, VX_TYPE_KEYPOINT, 100), nullptr);
    node({doNothing, describeLikeInput},
         {reference(frame), reference(time), reference(image())}); // has processed graphs verified
    for (const vx_uint8 brightness : {100, 100, 0, 100}) {
        fill(frame, brightness);
        const vx_float32 now = brightness;
        vxCopyScalar(time, const_cast<vx_float32*>(&now), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        EXPECT_EQ(run(), VX_SUCCESS);
    }
}

/// A scalar of another type, or an image that the kernel never takes, is found even beside a computed value.
TEST_P(GraphFrames, RefuseWhatNoComputedValueExcuses)
{
    const vx_scalar threshold = number(0);
    vxMeanStdDevNode(graph, image(9), threshold, number(0));
    vxFastCornersNode(graph, image(9, width, height, VX_DF_IMAGE_S16), threshold, vx_true_e,
                      vxCreateArray(context, VX_TYPE_KEYPOINT, 100), nullptr);
    EXPECT_EQ(run(), VX_ERROR_INVALID_GRAPH);
}

/// The graph chooses the channel that it extracts, and so the size of the image between two nodes. The last image has room for
/// one of them only.
TEST_P(GraphFrames, RefuseASizeThatTheyComputeForOneFrameOnly)
{
    for (const bool hasSize : {false, true}) {
        vx_enum channel = VX_CHANNEL_Y;
        const vx_scalar wanted = scalar(VX_TYPE_ENUM, channel), chosen = scalar(VX_TYPE_ENUM, channel);
        const vx_image plane = vxCreateVirtualImage(graph, hasSize ? width : 0, hasSize ? height : 0, VX_DF_IMAGE_U8);
        vx_node nodes[] = {vxCopyNode(graph, reference(wanted), reference(chosen)),
                           vxChannelExtractNode(graph, image(7, width, height, VX_DF_IMAGE_IYUV), channel, plane),
                           vxNotNode(graph, plane, image())};
        EXPECT_EQ(vxSetParameterByIndex(nodes[1], 1, reference(chosen)), VX_SUCCESS);
        for (int frame = 0; frame < 6; ++frame) {
            channel = frame == 2 ? VX_CHANNEL_U : VX_CHANNEL_Y;
            EXPECT_EQ(vxCopyScalar(wanted, &channel, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
            EXPECT_EQ(run() == VX_SUCCESS, frame != 2) << "with a size: " << hasSize << ", frame " << frame;
            EXPECT_EQ(attributeOf<vx_enum>(graph, VX_GRAPH_STATE), // for programs that ask instead of waiting
                      frame == 2 ? VX_GRAPH_STATE_ABANDONED : VX_GRAPH_STATE_COMPLETED);
        }
        for (vx_node& made : nodes) EXPECT_EQ(vxRemoveNode(&made), VX_SUCCESS);
    }
}

/// From the third frame on the channel is a smaller one, and the image between the nodes follows.
TEST_P(GraphFrames, FollowASizeThatTheyComputeFromNowOn)
{
    vx_enum channel = VX_CHANNEL_Y;
    const vx_scalar wanted = scalar(VX_TYPE_ENUM, channel), chosen = scalar(VX_TYPE_ENUM, channel);
    const vx_image plane = vxCreateVirtualImage(graph, width, height, VX_DF_IMAGE_U8);
    const vx_distribution histogram = vxCreateDistribution(context, 256, 0, 256);
    vxCopyNode(graph, reference(wanted), reference(chosen));
    const vx_node extraction = vxChannelExtractNode(graph, image(7, width, height, VX_DF_IMAGE_IYUV), channel, plane);
    vxSetParameterByIndex(extraction, 1, reference(chosen));
    vxHistogramNode(graph, plane, histogram);
    for (int frame = 0; frame < 5; ++frame) {
        channel = frame < 2 ? VX_CHANNEL_Y : VX_CHANNEL_U;
        vxCopyScalar(wanted, &channel, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        EXPECT_EQ(run() == VX_SUCCESS, frame != 2) << frame;
    }
    vx_uint32 counts[256] = {};
    vxCopyDistribution(histogram, counts, VX_READ_ONLY, VX_MEMORY_TYPE_HOST);
    EXPECT_EQ(std::accumulate(counts, counts + 256, 0u), width * height / 4);
}

/// The program asks for another channel and binds an output of its size at once. Nothing between them has that size before the
/// run has computed which channel it is.
TEST_P(GraphFrames, ComputeASizeBeforeTheyRefuseIt)
{
    vx_enum channel = VX_CHANNEL_Y;
    const vx_scalar wanted = scalar(VX_TYPE_ENUM, channel), chosen = scalar(VX_TYPE_ENUM, channel);
    const vx_image plane = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8),
                   filtered = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8);
    vxCopyNode(graph, reference(wanted), reference(chosen));
    const vx_node extraction = vxChannelExtractNode(graph, image(7, width, height, VX_DF_IMAGE_IYUV), channel, plane);
    vxSetParameterByIndex(extraction, 1, reference(chosen));
    vxBox3x3Node(graph, plane, filtered);
    const vx_node last = vxNotNode(graph, filtered, image());
    for (int frame = 0; frame < 5; ++frame) {
        if (frame == 2) {
            channel = VX_CHANNEL_U;
            vxCopyScalar(wanted, &channel, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
            vxSetParameterByIndex(last, 1, reference(image(0, width / 2, height / 2)));
        }
        EXPECT_EQ(run() == VX_SUCCESS, frame != 2) << frame;
    }
    vxMagnitudeNode(graph, plane, plane, image(0, width, height, VX_DF_IMAGE_S16)); // takes S16 only, whatever the size
    EXPECT_EQ(run(), VX_ERROR_INVALID_GRAPH);
}

/// The last image has four times the size of the channel. The graph could compute another channel, so the verification leaves
/// the refusal to the run. That mustn't fill a quarter of the image.
TEST_P(GraphFrames, RunNoNodeThatWasRefused)
{
    const vx_scalar wanted = scalar(VX_TYPE_ENUM, vx_enum(VX_CHANNEL_U)), chosen = scalar(VX_TYPE_ENUM, vx_enum(VX_CHANNEL_U));
    const vx_image plane = vxCreateVirtualImage(graph, width / 2, height / 2, VX_DF_IMAGE_U8), output = image(3);
    vxCopyNode(graph, reference(wanted), reference(chosen));
    const vx_node extraction = vxChannelExtractNode(graph, image(7, width, height, VX_DF_IMAGE_IYUV), VX_CHANNEL_U, plane);
    vxSetParameterByIndex(extraction, 1, reference(chosen));
    vxNotNode(graph, plane, output);
    for (int frame = 0; frame < 3; ++frame) EXPECT_NE(run(), VX_SUCCESS) << frame;
    EXPECT_EQ(firstPixel(output), 3);
}

/// The second verification, which a size that the graph computes gets, finds the loop as well.
TEST_P(GraphFrames, RefuseNodesThatWaitForEachOtherFromNowOn)
{
    const vx_scalar angle = scalar(VX_TYPE_ENUM, vx_enum(VX_EXT_ORV_ROTATE_180)),
                    chosen = scalar(VX_TYPE_ENUM, vx_enum(VX_EXT_ORV_ROTATE_180));
    const vx_image between = image(), turned = image();
    const vx_node first = vxNotNode(graph, image(), between);
    vxCopyNode(graph, reference(angle), reference(chosen));
    vxSetParameterByIndex(vxZelRotateImageNode(graph, VX_EXT_ORV_ROTATE_180, between, turned), 0, reference(chosen));
    EXPECT_EQ(run(), VX_SUCCESS);
    vxSetParameterByIndex(first, 0, reference(turned));
    EXPECT_EQ(run(), VX_ERROR_INVALID_GRAPH);
}

/// The kernel also takes outputs that are larger than it needs. The one between the nodes mustn't stay so from earlier frames.
TEST_P(GraphFrames, ShrinkImagesForKernelsThatTakeLargerOnes)
{
    const vx_scalar wanted = scalar(VX_TYPE_UINT32, 1u), radius = scalar(VX_TYPE_UINT32, 1u);
    const vx_image codes = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8);
    vxCopyNode(graph, reference(wanted), reference(radius));
    vxSetParameterByIndex(vxZelGLBPNode(graph, image(7), 1, 8, codes), 1, reference(radius));
    vxHistogramNode(graph, codes, vxCreateDistribution(context, 256, 0, 256));
    EXPECT_EQ(run(), VX_SUCCESS);
    vx_uint32 larger = 3;
    vxCopyScalar(wanted, &larger, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
    EXPECT_NE(run(), VX_SUCCESS);
    EXPECT_EQ(run(), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_uint32>(codes, VX_IMAGE_WIDTH), width - 2 * larger);
}

/// The second camera has a format that the first node refuses. The last one only lacks its picture, as in a new graph.
TEST_P(GraphFrames, BlameTheNodeThatRefusesAnotherSource)
{
    const vx_image between[] = {vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8),
                                vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8)};
    const vx_node nodes[] = {vxNotNode(graph, image(), between[0]), vxBox3x3Node(graph, between[0], between[1]),
                             vxNotNode(graph, between[1], image())};
    EXPECT_EQ(run(), VX_SUCCESS);
    vxSetParameterByIndex(nodes[0], 0, reference(image(0, width, height, VX_DF_IMAGE_S16)));
    EXPECT_EQ(run(), VX_ERROR_INVALID_GRAPH);
    for (const vx_node node : nodes) EXPECT_EQ(attributeOf<vx_status>(node, VX_NODE_STATUS) == VX_SUCCESS, node != nodes[0]);
}

/// A kernel of the program makes an image of the width that the graph has computed. Its validator refuses 0 columns, and the
/// filter behind it a single one. Both may cost the next frame as well, and a lasting change may cost two.
TEST_P(GraphFrames, FollowASizeThatTheyComputeForAKernelOfTheProgram)
{
    static const auto columnsIn = [](vx_reference columns) {
        vx_uint32 value = 0;
        vxCopyScalar(vx_scalar(columns), &value, VX_READ_ONLY, VX_MEMORY_TYPE_HOST);
        return value;
    };
    const auto describe = [](vx_node, const vx_reference objects[], vx_uint32, vx_meta_format descriptions[]) -> vx_status {
        const vx_uint32 columns = columnsIn(objects[0]);
        const vx_df_image format = VX_DF_IMAGE_U8;
        vxSetMetaFormatAttribute(descriptions[1], VX_IMAGE_WIDTH, &columns, sizeof columns);
        vxSetMetaFormatAttribute(descriptions[1], VX_IMAGE_HEIGHT, &height, sizeof height);
        vxSetMetaFormatAttribute(descriptions[1], VX_IMAGE_FORMAT, &format, sizeof format);
        return columns ? VX_SUCCESS : VX_ERROR_INVALID_VALUE;
    };
    const auto make = [](vx_node, const vx_reference objects[], vx_uint32) -> vx_status {
        const bool suits = attributeOf<vx_uint32>(objects[1], VX_IMAGE_WIDTH) == columnsIn(objects[0]);
        return suits ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
    };
    const vx_scalar wanted = scalar(VX_TYPE_UINT32, 0u), computed = scalar(VX_TYPE_UINT32, 0u);
    const vx_image between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
    vxCopyNode(graph, reference(wanted), reference(computed));
    node({make, describe}, {reference(computed), reference(between)});
    vxSobel3x3Node(graph, between, vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT), nullptr);
    const auto runWith = [&](vx_uint32 columns) {
        vxCopyScalar(wanted, &columns, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
        return run();
    };
    EXPECT_EQ(runWith(width), VX_ERROR_INVALID_GRAPH); // the validator sees the value with which the graph begins
    vxCopyScalar(computed, const_cast<vx_uint32*>(&width), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
    EXPECT_EQ(runWith(width), VX_SUCCESS);
    for (const vx_uint32 odd : {0, 1}) {
        EXPECT_NE(runWith(odd), VX_SUCCESS);
        runWith(width);
        EXPECT_EQ(runWith(width), VX_SUCCESS) << "after " << odd;
    }
    EXPECT_NE(runWith(8), VX_SUCCESS);
    runWith(8);
    EXPECT_EQ(runWith(8), VX_SUCCESS);
}

/// A validator takes no mean of 0, and so does its kernel. The output is an ordinary one and won't change, whatever the
/// validator says, so a processed graph has no reason to ask it again after the black frames.
TEST_P(GraphFrames, GoOnAfterBlackFramesThatAValidatorRefuses)
{
    static const auto judge = [](vx_reference mean) -> vx_status {
        vx_float32 value = 0;
        vxCopyScalar(vx_scalar(mean), &value, VX_READ_ONLY, VX_MEMORY_TYPE_HOST);
        return value > 0 ? VX_SUCCESS : VX_ERROR_INVALID_VALUE;
    };
    const vx_image frame = image();
    const vx_scalar mean = number(1);
    vxMeanStdDevNode(graph, frame, mean, number(0));
    node({[](vx_node, const vx_reference objects[], vx_uint32) { return judge(objects[0]); },
          [](vx_node, const vx_reference objects[], vx_uint32, vx_meta_format[]) { return judge(objects[0]); }},
         {reference(mean), reference(image())});
    vx_status last = VX_SUCCESS;
    for (const vx_uint8 brightness : {9, 0, 0, 9}) {
        fill(frame, brightness);
        last = run();
        EXPECT_TRUE(brightness || last != VX_SUCCESS);
    }
    EXPECT_TRUE(last == VX_SUCCESS || GetParam()); // a scheduled one asks each time, which may cost this frame, too
    EXPECT_EQ(run(), VX_SUCCESS);
}

/// The array has no items before the first run.
TEST_P(GraphFrames, CompareVectorsThatTheyMake)
{
    const vx_uint8 bytes[16] = {1, 2, 3};
    const vx_array source = vxCreateArray(context, VX_TYPE_UINT8, 16), made = vxCreateVirtualArray(graph, VX_TYPE_UINT8, 16);
    const vx_array longer = vxCreateArray(context, VX_TYPE_UINT8, 16);
    vxAddArrayItems(source, 8, bytes, 1);
    vxAddArrayItems(longer, 16, bytes, 1);
    vxCopyNode(graph, reference(source), reference(made));
    vxZelHammingNode(graph, made, source, scalar(VX_TYPE_UINT32, 9u));
    EXPECT_EQ(run(), VX_SUCCESS);
    vxZelHammingNode(graph, made, longer, scalar(VX_TYPE_UINT32, 9u));
    EXPECT_EQ(run(), VX_ERROR_INVALID_PARAMETERS);
}

/// A node that needs two frames fails in the first run, and has to get its second one all the same. The later black frame
/// counts as if it had not been.
TEST_P(GraphFrames, StartWithNothingInTheirDelays)
{
    static const auto copyUnlessBlack = [](vx_node, const vx_reference objects[], vx_uint32) -> vx_status {
        const vx_uint8 value = firstPixel(vx_image(objects[0]));
        if (value) fill(vx_image(objects[1]), value);
        return value ? VX_SUCCESS : VX_FAILURE;
    };
    const vx_delay frames = vxCreateDelay(context, reference(image()), 2),
                   results = vxCreateDelay(context, reference(image()), 2);
    const vx_image frame = image();
    const vx_reference before = vxGetReferenceFromDelay(frames, -1);
    node({copyUnlessBlack, describeLikeInput}, {before, vxGetReferenceFromDelay(results, 0)});
    node({copyUnlessBlack, describeLikeInput}, {reference(frame), vxGetReferenceFromDelay(frames, 0)});
    for (const vx_delay delay : {frames, results}) EXPECT_EQ(vxRegisterAutoAging(graph, delay), VX_SUCCESS);
    const struct {
        vx_uint8 value;
        bool succeeds;
        vx_uint8 before, result; // in the slots behind the current ones, afterwards
    } runs[] = {{5, false, 5, 0}, {6, true, 6, 5}, {0, false, 6, 5}, {7, true, 7, 6}};
    for (const auto& [value, succeeds, newest, result] : runs) {
        fill(frame, value);
        EXPECT_EQ(run() == VX_SUCCESS, succeeds) << int(value);
        EXPECT_EQ(firstPixel(vx_image(vxGetReferenceFromDelay(frames, -1))), newest);
        EXPECT_EQ(firstPixel(vx_image(vxGetReferenceFromDelay(results, -1))), result);
    }
}

/// A kernel that writes its output in the first frame only finds its pixels again in later ones, but not in another size.
TEST_P(GraphFrames, KeepVirtualImagesWhileTheirSizeIsTheSame)
{
    static int runs;
    runs = 0;
    const auto fillOnce = [](vx_node, const vx_reference objects[], vx_uint32) -> vx_status {
        if (runs++ == 0) fill(vx_image(objects[1]), 9);
        return VX_SUCCESS;
    };
    const vx_image between = vxCreateVirtualImage(graph, 8, 8, VX_DF_IMAGE_U8);
    const vx_node first = node({fillOnce, describeLikeInput}, {reference(image()), reference(between)});
    const vx_node second = vxNotNode(graph, between, image());
    const struct {
        vx_uint32 width;
        bool isRefused; // the second node has an image of another size
        vx_uint8 result;
    } frames[] = {{width, false, 246}, {width, false, 246}, {width / 2, true, 0}, {width, false, 246}, {width / 2, false, 255}};
    for (const auto& [size, isRefused, result] : frames) {
        const vx_image output = image(0, isRefused ? width : size);
        vxSetParameterByIndex(first, 0, reference(image(0, size)));
        vxSetParameterByIndex(second, 1, reference(output));
        EXPECT_EQ(run(), isRefused ? vx_status(VX_ERROR_INVALID_GRAPH) : vx_status(VX_SUCCESS));
        EXPECT_EQ(firstPixel(output), result) << size;
    }
}

/// Two cameras by turns. The image between the nodes gets the colours of the one that is bound, also when these are set later.
TEST_P(GraphFrames, TakeTheColoursOfTheirSource)
{
    const auto camera = [&](vx_enum space) {
        const vx_image made = image(90, width, height, VX_DF_IMAGE_NV12);
        vxSetImageAttribute(made, VX_IMAGE_SPACE, &space, sizeof space);
        return made;
    };
    const vx_image cameras[] = {camera(VX_COLOR_SPACE_BT709), camera(VX_COLOR_SPACE_BT601_525)};
    const vx_image between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_IYUV);
    const vx_node first = vxColorConvertNode(graph, cameras[0], between);
    vxColorConvertNode(graph, between, image(0, width, height, VX_DF_IMAGE_RGB));
    for (const vx_image source : {cameras[0], cameras[1], cameras[0]}) {
        vxSetParameterByIndex(first, 0, reference(source));
        EXPECT_EQ(run(), VX_SUCCESS);
        EXPECT_EQ(attributeOf<vx_enum>(between, VX_IMAGE_SPACE), attributeOf<vx_enum>(source, VX_IMAGE_SPACE));
    }
    const vx_enum other = VX_COLOR_SPACE_BT601_625;
    vxSetImageAttribute(cameras[0], VX_IMAGE_SPACE, &other, sizeof other);
    EXPECT_EQ(run(), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_enum>(between, VX_IMAGE_SPACE), other);
}

/// The validator comes after the initializer, which takes memory for the size of the output.
TEST_P(GraphFrames, InitializeKernelsForTheOutputThatTheyWrite)
{
    static vx_uint32 preparedFor;
    const auto prepare = [](vx_node, const vx_reference objects[], vx_uint32) {
        return vxQueryImage(vx_image(objects[1]), VX_IMAGE_WIDTH, &preparedFor, sizeof preparedFor);
    };
    for (const vx_uint32 declared : {0, 8}) {
        const vx_image between = vxCreateVirtualImage(graph, declared, declared, VX_DF_IMAGE_U8);
        node({doNothing, describeLikeInput, prepare}, {reference(image()), reference(between)});
        vxNotNode(graph, between, image());
        EXPECT_EQ(run(), VX_SUCCESS);
        EXPECT_EQ(preparedFor, width) << declared;
    }
}

/// The initializer takes no output without a size. The validator, which comes after it, gives it one.
TEST_P(GraphFrames, InitializeKernelsAgainThatRefuseAnOpenOutput)
{
    const auto refuseOpen = [](vx_node, const vx_reference objects[], vx_uint32) -> vx_status {
        return attributeOf<vx_uint32>(objects[1], VX_IMAGE_WIDTH) ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
    };
    const vx_image between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8);
    node({doNothing, describeLikeInput, refuseOpen}, {reference(image()), reference(between)});
    vxNotNode(graph, between, image());
    EXPECT_EQ(run(), VX_SUCCESS);
}

/// The initializer takes the output away from its node. Then there is nothing for which to call it again.
TEST_P(GraphFrames, InitializeNoKernelWithoutItsOutput)
{
    static int calls;
    calls = 0;
    const auto unbindOutput = [](vx_node node, const vx_reference[], vx_uint32) {
        ++calls;
        return vxSetParameterByReference(vxGetParameterByIndex(node, 1), nullptr);
    };
    node({doNothing, describeLikeInput, unbindOutput}, {reference(image()), reference(image())});
    EXPECT_EQ(run(), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(calls, 1);
}

/// Another thread binds a smaller picture while the node is initialized for the second time. It does so here as well.
TEST_P(GraphFrames, InitializeKernelsForWhatIsBoundMeanwhile)
{
    static std::vector<vx_uint32> preparedFor;
    static vx_node first;
    static vx_image smaller;
    preparedFor.clear();
    smaller = image(0, width / 2);
    const auto prepare = [](vx_node, const vx_reference objects[], vx_uint32) -> vx_status {
        preparedFor.push_back(attributeOf<vx_uint32>(objects[1], VX_IMAGE_WIDTH));
        return preparedFor.size() == 2 ? vxSetParameterByIndex(first, 0, reference(smaller)) : vx_status(VX_SUCCESS);
    };
    const vx_image between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8);
    first = node({doNothing, describeLikeInput, prepare}, {reference(image()), reference(between)});
    vxNotNode(graph, between, vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8));
    EXPECT_EQ(run(), VX_SUCCESS);
    EXPECT_EQ(preparedFor.back(), width / 2);
}

/// The validator throws when the kernel has just been initialized for a smaller picture. The one that comes next is like the
/// one before.
TEST_P(GraphFrames, InitializeKernelsAgainAfterAnException)
{
    static vx_uint32 preparedFor;
    static bool hasThrown;
    hasThrown = false;
    const auto prepare = [](vx_node, const vx_reference objects[], vx_uint32) {
        return vxQueryImage(vx_image(objects[0]), VX_IMAGE_WIDTH, &preparedFor, sizeof preparedFor);
    };
    const auto describe = [](vx_node node, const vx_reference objects[], vx_uint32 count, vx_meta_format descriptions[]) {
        if (preparedFor < width && !std::exchange(hasThrown, true)) throw std::bad_alloc();
        return describeLikeInput(node, objects, count, descriptions);
    };
    preparedFor = width;
    const vx_image large = image(), smaller = image(0, width / 2);
    const vx_node made =
        node({doNothing, describe, prepare}, {reference(large), reference(vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8))});
    for (const vx_image source : {large, smaller, large}) {
        vxSetParameterByIndex(made, 0, reference(source));
        EXPECT_EQ(run() == VX_SUCCESS, source == large);
    }
    EXPECT_TRUE(hasThrown);
    EXPECT_EQ(preparedFor, width);
}

/// A program gives a stage a new image now and then, and releases the old one.
TEST_P(GraphFrames, EndVirtualImagesThatNobodyHolds)
{
    const vx_node first = vxNotNode(graph, image(), image()), second = vxNotNode(graph, image(), image());
    vx_uint32 objects = 0;
    for (int frame = 0; frame < 6; ++frame) {
        vx_image between = vxCreateVirtualImage(graph, width, height, VX_DF_IMAGE_U8);
        vxSetParameterByIndex(first, 1, reference(between));
        vxSetParameterByIndex(second, 0, reference(between));
        EXPECT_EQ(vxReleaseImage(&between), VX_SUCCESS);
        EXPECT_EQ(run(), VX_SUCCESS);
        if (frame == 2) objects = attributeOf<vx_uint32>(context, VX_CONTEXT_REFERENCES);
    }
    EXPECT_EQ(attributeOf<vx_uint32>(context, VX_CONTEXT_REFERENCES), objects);
}
