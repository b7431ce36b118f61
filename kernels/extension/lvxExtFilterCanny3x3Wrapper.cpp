// Edges one pixel wide, and the 3x3 gradients in which they were found.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Finds edges in an 8-bit image and delivers them with the two 16-bit gradients. The immediate
// call goes through runImmediate to vxuTvkExtFilterCanny3x3, which checks the handles and their
// formats, while the graph call makes a node from g_kernelExtFilterCanny3x3. Both ways use
// runFilterCanny3x3, which turns the images into pointers and strides for zelFilterCanny3x3. Only
// src and dst are tested for null there; the gradient pointers go on as they came.
ZEL_API s32 zelFilterCanny3x3(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                              s16* gx, s16* gy, u32 gradStride, s32 lowThreshold, s32 highThreshold)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelFilterCanny3x3u8_v3), src, width, height, srcStride, dst, dstStride, gx, gy,
                       gradStride, lowThreshold, highThreshold);
}

static vx_status runFilterCanny3x3(contextMode mode, const Image& in, s32 lowThreshold, s32 highThreshold, Image& edges,
                                   Image& gradientX, Image& gradientY)
{
    // The size of the input rules. The outputs are viewed with this width and height, not with
    // their own, so a larger output is addressed only in a part as large as the input.
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(edges, width, height);
    const auto x = view<s16>(gradientX, width, height);
    // zelFilterCanny3x3 has a single gradStride for gx and gy, so y is set up with the stride of
    // x, and y.data() must be passed together with x.stride.
    const AtStride y(view<s16>(gradientY, width, height), width, height, x.stride); // both gradients have one row stride
    // The lambda must pass on its own m. With the outer mode, a second attempt in another mode
    // would repeat the first.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, edges.width}), [&](contextMode m) {
        return zelFilterCanny3x3(m, s.data, width, height, s.stride, d.data, d.stride, x.data, y.data(), x.stride, lowThreshold,
                                 highThreshold);
    });
}

static void extFilterCanny3x3OutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // Index 3 holds the edges, so it gets bytes; 4 and 5 get words. For an input of 640x480, index
    // 4 is described as at least 640x480 of S016.
    describeImageAtLeast(output, args.get<Image>(0).width, args.get<Image>(0).height, index == 3 ? U008 : S016);
}

// The entries stand in the order of the arguments of runFilterCanny3x3 after mode, and in that of
// the list in vxZelFilterCanny3x3Node. A change to one must be made in all three.
extern constinit const StockKernelNative g_kernelExtFilterCanny3x3{
    .name = "org.khronos.openvx.ext.orv.zel.filter.canny3x3",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_CANNY3X3,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // low and high threshold
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {3, VX_OUTPUT, VX_TYPE_IMAGE, U008}, // edges
            {4, VX_OUTPUT, VX_TYPE_IMAGE, S016}, // gradients
            {5, VX_OUTPUT, VX_TYPE_IMAGE, S016},
        },
    .run = passAll<runFilterCanny3x3>,
    .describeOutput = extFilterCanny3x3OutputValidator,
    .label = "extFilterCanny3x3",
};

VX_EXPORT vx_status vxuTvkExtFilterCanny3x3(contextMode mode, vx_context, vx_image input, vx_int32 lowThreshold,
                                            vx_int32 highThreshold, vx_image edges, vx_image gradientX, vx_image gradientY)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(edges, U008, VX_ERROR_INVALID_PARAMETERS);
        Image& x = checked(gradientX, S016, VX_ERROR_INVALID_PARAMETERS);
        Image& y = checked(gradientY, S016, VX_ERROR_INVALID_PARAMETERS);
        return runFilterCanny3x3(mode, in, lowThreshold, highThreshold, out, x, y);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterCanny3x3(vx_context context, vx_image src, vx_int32 lowThreshold, vx_int32 highThreshold,
                                      vx_image edges, vx_image gradient1, vx_image gradient2)
{
    return runImmediate(vxuTvkExtFilterCanny3x3, context, src, lowThreshold, highThreshold, edges, gradient1, gradient2);
}

VX_API vx_node vxZelFilterCanny3x3Node(vx_graph graph, vx_image src, vx_int32 lowThreshold, vx_int32 highThreshold,
                                       vx_image edges, vx_image gradient1, vx_image gradient2)
{
    return makeNode(graph, g_kernelExtFilterCanny3x3, {src, lowThreshold, highThreshold, edges, gradient1, gradient2});
}
