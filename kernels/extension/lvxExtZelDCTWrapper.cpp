// The cosine transform of blocks of 8 x 8 pixels, and the way back.
#include "kernels/extension/frequency_transform.h"

namespace tvk::openvx {

ZEL_API s32 zelDCT(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum direction, void* dst,
                   u32 dstStride)
{
    if (!src || !dst || width % 8 || height % 8) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto transform = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    };
    switch (direction) {
    case VX_EXT_ORV_DCT_FORWARD: return transform(ZEL_VERSIONS(zelDCTu8));
    case VX_EXT_ORV_DCT_INVERSE: return transform(ZEL_VERSIONS(zelIDCTs16));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static constexpr FrequencyTransform cosineTransform{
    .function = zelDCT,
    .forward = VX_EXT_ORV_DCT_FORWARD,
    .inverse = VX_EXT_ORV_DCT_INVERSE,
    .frequencyFormat = S016,
    .valuesPerPixel = 1,
    .takesBlocks = true,
};

extern constinit const StockKernelNative g_kernelExtZelDCT{
    .name = "org.khronos.openvx.ext.orv.zel.DCT",
    .enumeration = VX_KERNEL_EXT_ORV_DCT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // direction
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = transformAll<cosineTransform>,
    .checkInputs = transformInputValidator<cosineTransform>,
    .describeOutput = transformOutputValidator<cosineTransform>,
    .label = "extzelDCT",
};

VX_EXPORT vx_status vxuTvkExtZelDCT(contextMode mode, vx_context, vx_image input, int direction, vx_image output)
{
    return runTransformAtOnce(cosineTransform, mode, input, direction, output);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelDCT(vx_context context, vx_image src, vx_enum direction, vx_image dst)
{
    return runImmediate(vxuTvkExtZelDCT, context, src, direction, dst);
}

VX_API vx_node vxZelDCTNode(vx_graph graph, vx_image src, vx_enum direction, vx_image dst)
{
    return makeNode(graph, g_kernelExtZelDCT, {src, direction, dst});
}
