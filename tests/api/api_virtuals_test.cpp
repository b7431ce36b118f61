// What verifications make of virtual objects, and of the descriptions that validators give.
#include "framework/data/image.h"
#include "tests/support/api.h"

namespace {

using tvk::openvx::object;
using Region = tvk::rectangle<u32>;

struct ApiVirtuals : ApiTest {
    vx_image image(vx_uint32 side, vx_uint8 value = 0)
    {
        const vx_pixel_value_t pixel = {.U8 = value};
        const vx_image made = vxCreateImage(context, side, side, VX_DF_IMAGE_U8);
        EXPECT_EQ(vxSetImagePixelValues(made, &pixel), VX_SUCCESS);
        return made;
    }
    vx_image openImage() { return vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT); }
    static vx_uint8 firstPixel(vx_image image) { return *object(image)->planes[0].data; }

    /// A node that does nothing but validate its images.
    vx_node addNode(vx_kernel_validate_f validate, std::initializer_list<std::pair<vx_enum, vx_image>> parameters)
    {
        const auto idle = [](vx_node, const vx_reference*, vx_uint32) -> vx_status { return VX_SUCCESS; };
        vx_enum id = 0;
        EXPECT_EQ(vxAllocateUserKernelId(context, &id), VX_SUCCESS);
        const vx_kernel kernel =
            vxAddUserKernel(context, std::to_string(id).c_str(), id, idle, u32(parameters.size()), validate, nullptr, nullptr);
        u32 index = 0;
        for (const auto& [direction, image] : parameters)
            EXPECT_EQ(vxAddParameterToKernel(kernel, index++, direction, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED),
                      VX_SUCCESS);
        EXPECT_EQ(vxFinalizeKernel(kernel), VX_SUCCESS);
        const vx_node node = vxCreateGenericNode(graph, kernel);
        index = 0;
        for (const auto& [direction, image] : parameters)
            EXPECT_EQ(vxSetParameterByIndex(node, index++, reference(image)), VX_SUCCESS);
        return node;
    }

    const vx_graph graph = newGraph();
};

vx_status acceptAll(vx_node, const vx_reference[], vx_uint32, vx_meta_format[]) { return VX_SUCCESS; }

/// The output is like the input, but only its left or right half gets results.
template <bool isRight> vx_status fillHalf(vx_node, const vx_reference images[], vx_uint32, vx_meta_format descriptions[])
{
    const vx_kernel_image_valid_rectangle_f takeHalf = [](vx_node, vx_uint32, const vx_rectangle_t* const in[],
                                                          vx_rectangle_t* const out[]) -> vx_status {
        *out[0] = *in[0];
        (isRight ? out[0]->start_x : out[0]->end_x) = (in[0]->start_x + in[0]->end_x) / 2;
        return VX_SUCCESS;
    };
    EXPECT_EQ(vxSetMetaFormatFromReference(descriptions[1], images[0]), VX_SUCCESS);
    return vxSetMetaFormatAttribute(descriptions[1], VX_VALID_RECT_CALLBACK, &takeHalf, sizeof takeHalf);
}

/// The last image is like the first, with a border of one pixel that has no results.
vx_status loseBorder(vx_node, const vx_reference images[], vx_uint32 count, vx_meta_format descriptions[])
{
    const vx_kernel_image_valid_rectangle_f shrink = [](vx_node, vx_uint32, const vx_rectangle_t* const in[],
                                                        vx_rectangle_t* const out[]) -> vx_status {
        *out[0] = {in[0]->start_x + 1, in[0]->start_y + 1, in[0]->end_x - 1, in[0]->end_y - 1};
        return VX_SUCCESS;
    };
    EXPECT_EQ(vxSetMetaFormatFromReference(descriptions[count - 1], images[0]), VX_SUCCESS);
    return vxSetMetaFormatAttribute(descriptions[count - 1], VX_VALID_RECT_CALLBACK, &shrink, sizeof shrink);
}

/// Says only one thing of the output.
template <vx_enum attribute, vx_uint32 value>
vx_status describe(vx_node, const vx_reference[], vx_uint32, vx_meta_format descriptions[])
{
    const vx_uint32 wanted = value;
    return vxSetMetaFormatAttribute(descriptions[1], attribute, &wanted, sizeof wanted);
}

} // namespace

TEST_F(ApiVirtuals, HaveTheSameValidRegionAfterEachVerification)
{
    const vx_image open = openImage(), sized = vxCreateVirtualImage(graph, 16, 16, VX_DF_IMAGE_U8), output = image(16);
    addNode(loseBorder, {{VX_INPUT, image(16)}, {VX_OUTPUT, open}});
    addNode(acceptAll, {{VX_BIDIRECTIONAL, open}});
    addNode(loseBorder, {{VX_INPUT, open}, {VX_OUTPUT, sized}});
    addNode(loseBorder, {{VX_INPUT, sized}, {VX_OUTPUT, output}});
    for (int verification = 0; verification < 3; ++verification) {
        ASSERT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        EXPECT_EQ(object(output)->getValidRegion(), (Region{3, 3, 10, 10})) << verification;
    }
}

/// A program may use one callback for all its kernels, so there is always a first region to read.
TEST_F(ApiVirtuals, HaveAValidRegionFromAKernelWithoutInputs)
{
    const vx_image outputs[] = {vxCreateVirtualImage(graph, 16, 16, VX_DF_IMAGE_U8), image(12)};
    for (const vx_image output : outputs) addNode(loseBorder, {{VX_OUTPUT, output}});
    addNode(acceptAll, {{VX_INPUT, outputs[0]}});
    for (int verification = 0; verification < 3; ++verification) {
        ASSERT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        EXPECT_EQ(object(outputs[0])->getValidRegion(), (Region{1, 1, 14, 14}));
        EXPECT_EQ(object(outputs[1])->getValidRegion(), (Region{1, 1, 10, 10}));
    }
}

/// The region follows that of the source, also when it gets smaller.
TEST_F(ApiVirtuals, HaveTheValidRegionsOfAllTheirWriters)
{
    const vx_image source = image(16), outputs[] = {openImage(), image(16)};
    for (const vx_image output : outputs) {
        addNode(fillHalf<false>, {{VX_INPUT, source}, {VX_OUTPUT, output}});
        addNode(fillHalf<true>, {{VX_INPUT, source}, {VX_BIDIRECTIONAL, output}});
    }
    for (const Region& region : {Region{0, 0, 16, 16}, Region{4, 4, 8, 8}}) {
        object(source)->replaceValidRegion(region);
        ASSERT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        for (const vx_image output : outputs) EXPECT_EQ(object(output)->getValidRegion(), region);
    }
}

/// The program adds to a canvas between two runs, without another verification.
TEST_F(ApiVirtuals, KeepWhatIsValidInAnImageThatTheyUpdate)
{
    const vx_image canvas = image(16);
    addNode(fillHalf<true>, {{VX_INPUT, image(16)}, {VX_BIDIRECTIONAL, canvas}});
    ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(object(canvas)->getValidRegion(), (Region{8, 0, 8, 16}));
    object(canvas)->setValidRegion({4, 0, 4, 16});
    ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(object(canvas)->getValidRegion(), (Region{4, 0, 12, 16}));
}

TEST_F(ApiVirtuals, KeepWhatAValidatorLeavesOut)
{
    const vx_image sized = vxCreateVirtualImage(graph, 16, 12, VX_DF_IMAGE_VIRT);
    const struct {
        const char* name;
        vx_image output;
        vx_kernel_validate_f validate;
        vx_status status;
    } cases[] = {
        {"format", image(16), describe<VX_IMAGE_FORMAT, VX_DF_IMAGE_U8>, VX_SUCCESS},
        {"another format", image(16), describe<VX_IMAGE_FORMAT, VX_DF_IMAGE_S16>, VX_ERROR_INVALID_FORMAT},
        {"width", image(16), describe<VX_IMAGE_WIDTH, 16>, VX_SUCCESS},
        {"another width", image(16), describe<VX_IMAGE_WIDTH, 15>, VX_ERROR_INVALID_DIMENSION},
        {"format of a virtual image", sized, describe<VX_IMAGE_FORMAT, VX_DF_IMAGE_U8>, VX_SUCCESS},
        {"width of one without a format", openImage(), describe<VX_IMAGE_WIDTH, 16>, VX_ERROR_NOT_ALLOCATED},
        {"another kind of object", image(16), describe<VX_ARRAY_ITEMTYPE, VX_TYPE_UINT8>, VX_ERROR_INVALID_FORMAT},
    };
    std::vector<vx_node> nodes;
    for (const auto& c : cases) nodes.push_back(addNode(c.validate, {{VX_INPUT, image(16)}, {VX_OUTPUT, c.output}}));
    EXPECT_EQ(vxVerifyGraph(graph), VX_ERROR_INVALID_GRAPH);
    for (std::size_t i = 0; i < nodes.size(); ++i)
        EXPECT_EQ(attributeOf<vx_status>(nodes[i], VX_NODE_STATUS), cases[i].status) << cases[i].name;
    EXPECT_EQ(object(sized)->width * object(sized)->height, 16u * 12u);
}

TEST_F(ApiVirtuals, LevelsFollowTheInputOfTheirPyramid)
{
    const vx_pyramid pyramid = vxCreateVirtualPyramid(graph, 2, VX_SCALE_PYRAMID_HALF, 0, 0, VX_DF_IMAGE_U8);
    vx_node writer = vxGaussianPyramidNode(graph, image(32), pyramid);
    ASSERT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    const vx_rectangle_t corner = {0, 0, 4, 4};
    const vx_image level = vxGetPyramidLevel(pyramid, 1), ofLevel = openImage(), ofPart = image(4);
    vxNotNode(graph, level, ofLevel);
    vxNotNode(graph, vxCreateImageFromROI(level, &corner), ofPart);

    for (const vx_uint8 side : {32, 64, 16}) {
        ASSERT_EQ(vxSetParameterByIndex(writer, 0, reference(image(side, side))), VX_SUCCESS);
        ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        EXPECT_EQ(vxGetPyramidLevel(pyramid, 1), level);
        EXPECT_EQ(object(ofLevel)->width, side / 2u);
        EXPECT_EQ(firstPixel(ofLevel), 255 - side);
        EXPECT_EQ(firstPixel(ofPart), 255 - side);
    }

    ASSERT_EQ(vxRemoveNode(&writer), VX_SUCCESS);
    EXPECT_NE(vxProcessGraph(graph), VX_SUCCESS); // and not the pixels of the last frame
}

TEST_F(ApiVirtuals, HaveTheColorsOfTheirWritersInput)
{
    const vx_image source = vxCreateImage(context, 8, 4, VX_DF_IMAGE_NV12), first = openImage(), second = openImage(),
                   numbers = openImage(), chosen = openImage();
    const vx_image rgb = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_RGB),
                   again = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_NV12);
    const vx_node writer = vxCopyNode(graph, reference(source), reference(first));
    vxColorConvertNode(graph, first, rgb);
    vxColorConvertNode(graph, rgb, again);
    vxCopyNode(graph, reference(first), reference(second));
    vxCopyNode(graph, reference(first), reference(chosen));
    vxChannelExtractNode(graph, second, VX_CHANNEL_Y, numbers);
    const vx_enum own = VX_COLOR_SPACE_BT601_625;
    EXPECT_EQ(vxSetImageAttribute(chosen, VX_IMAGE_SPACE, &own, sizeof own), VX_SUCCESS);
    for (const vx_enum space : {VX_COLOR_SPACE_BT601_525, VX_COLOR_SPACE_BT709}) {
        EXPECT_EQ(vxSetImageAttribute(source, VX_IMAGE_SPACE, &space, sizeof space), VX_SUCCESS);
        EXPECT_EQ(vxSetParameterByIndex(writer, 0, reference(source)), VX_SUCCESS);
        ASSERT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        for (const vx_image image : {first, second, rgb, again}) EXPECT_EQ(attributeOf<vx_enum>(image, VX_IMAGE_SPACE), space);
        EXPECT_EQ(attributeOf<vx_enum>(numbers, VX_IMAGE_SPACE), VX_COLOR_SPACE_NONE);
        EXPECT_EQ(attributeOf<vx_enum>(chosen, VX_IMAGE_SPACE), own);
    }
}

TEST_F(ApiVirtuals, NeedAnExemplarToBeDescribedBy)
{
    tvk::openvx::MetaFormat description;
    const auto handle = reinterpret_cast<vx_meta_format>(&description);
    EXPECT_EQ(vxSetMetaFormatFromReference(handle, nullptr), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxSetMetaFormatFromReference(handle, reference(graph)), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(description, tvk::openvx::MetaFormat());
}
