// FAST corners with their scores, everywhere or outside a mask.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelCornerFast(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, const u8* mask, u32 /*maskWidth*/,
                          u32 maskHeight, u32 detector, s32 barrier, u32 border, u32 nmsEnabled, u32* corners, u32* scores,
                          u32* found, u32 most)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto everywhere = [&](auto*... versions) {
        return callVersion(mode, versions..., src, width, height, stride, barrier, border, corners, scores, most, found,
                           nmsEnabled, nullptr);
    };
    const auto outsideMask = [&](auto*... versions) {
        return callVersion(mode, versions..., src, width, height, stride, barrier, border, corners, scores, most, found, mask,
                           width, maskHeight, nmsEnabled, nullptr);
    };
    switch (detector) {
    case VX_EXT_ORV_CORNER_FAST9: return everywhere(ZEL_PORTABLE(zelCornerFast9Scoreu8_v2));
    case VX_EXT_ORV_CORNER_FAST9_IN_MASK: return outsideMask(ZEL_PORTABLE(zelCornerFast9InMaskScoreu8_v2));
    case VX_EXT_ORV_CORNER_FAST10: return everywhere(ZEL_PORTABLE(zelCornerFast10Scoreu8));
    case VX_EXT_ORV_CORNER_FAST10_IN_MASK: return outsideMask(ZEL_PORTABLE(zelCornerFast10InMaskScoreu8));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static bool needsMask(vx_enum detector)
{
    return detector == VX_EXT_ORV_CORNER_FAST9_IN_MASK || detector == VX_EXT_ORV_CORNER_FAST10_IN_MASK;
}

static vx_status runCornerFast(contextMode mode, const Image& in, const Matrix* mask, vx_enum detector, s32 barrier, u32 border,
                               u32 nmsEnabled, Array& corners, Array& scores)
{
    if (!needsMask(detector)) mask = nullptr;
    else require(mask);
    const u32 width = in.width, height = in.height, maskHeight = mask ? u32(mask->rows) : 0;
    const auto s = view<u8>(in, width, height);
    const u8* const bits = items<u8>(mask, (std::size_t(width) + 7) / 8 * maskHeight); // whole bytes for each row
    const Untyped places{items<vx_coordinates2d_t>(corners)};
    u32* const strengths = items<u32>(scores);
    u32 found = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {width}), [&](contextMode m) {
        found = 0;
        return zelCornerFast(m, s.data, width, height, s.stride, bits, width, maskHeight, u32(detector), barrier, border,
                             nmsEnabled, places, strengths, &found, capacityOf({&corners, &scores}));
    });
    return publish(status, found, {&corners, &scores});
}

static void extZelCornerFastInputValidator(const Arguments& args)
{
    const vx_enum detector = args.value<vx_enum>(2);
    require(detector >= VX_EXT_ORV_CORNER_FAST9 && detector <= VX_EXT_ORV_CORNER_FAST10_IN_MASK);
    require(args.find<Matrix>(1) || !needsMask(detector));
}

extern constinit const StockKernelNative g_kernelExtZelCornerFast{
    .name = "org.khronos.openvx.ext.orv.zel.corner.fast",
    .enumeration = VX_KERNEL_EXT_ORV_CORNER_FAST,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_UINT8, VX_PARAMETER_STATE_OPTIONAL}, // mask
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                               // detector
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},                              // barrier
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},                             // border
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},                             // non-maximum suppression
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},
        },
    .run = passAll<runCornerFast>,
    .checkInputs = extZelCornerFastInputValidator,
    .label = "extzelCornerFast",
};

VX_EXPORT vx_status vxuTvkExtZelCornerFast(contextMode mode, vx_context, vx_image src, vx_matrix mask, vx_enum detector,
                                           vx_int32 barrier, vx_uint32 border, vx_uint32 nmsEnabled, vx_array corners,
                                           vx_array scores)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        const Matrix* const bits = mask ? &checked(mask) : nullptr;
        Array &places = checked(corners), &strengths = checked(scores);
        return runCornerFast(mode, in, bits, detector, barrier, border, nmsEnabled, places, strengths);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelCornerFast(vx_context context, vx_image src, vx_matrix mask, vx_enum detector, vx_int32 barrier,
                                  vx_uint32 border, vx_uint32 nmsEnabled, vx_array corners, vx_array scores)
{
    return runImmediate(vxuTvkExtZelCornerFast, context, src, mask, detector, barrier, border, nmsEnabled, corners, scores);
}

VX_API vx_node vxZelCornerFastNode(vx_graph graph, vx_image src, vx_matrix mask, vx_enum detector, vx_int32 barrier,
                                   vx_uint32 border, vx_uint32 nmsEnabled, vx_array corners, vx_array scores)
{
    return makeNode(graph, g_kernelExtZelCornerFast, {src, mask, detector, barrier, border, nmsEnabled, corners, scores});
}
