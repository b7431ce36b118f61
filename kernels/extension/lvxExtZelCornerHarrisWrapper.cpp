// Harris corners, found in four ways.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Four detectors, each with settings of its own: the calls below show who reads what. The function is exported, so its
/// parameters stay; kernels gather them in HarrisSettings. The adaptive detector writes pairs of floats.
ZEL_API s32 zelCornerHarris(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, const u8* mask,
                            u32 /*maskWidth*/, u32 maskHeight, u32 detector, f32 scoreThreshold, f32 sensitivity,
                            u32 kernelSize, u32 blockSize, u32 nmsEnabled, f32 minDistance, u32 normalizeResponse,
                            s32 threshold, u32 border, void* corners, f32* response, u32 responseStride, u32 most, u32* found)
{
    if (!src || !corners || !found || (detector == VX_EXT_ORV_CORNER_HARRIS_SCORE && !response))
        return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    u32* const places = static_cast<u32*>(corners);
    switch (detector) {
    case VX_EXT_ORV_CORNER_HARRIS:
        return callVersion(mode, ZEL_VERSIONS(zelCornerHarrisu8), src, width, height, stride, border, places, most, found,
                           threshold);
    case VX_EXT_ORV_CORNER_HARRIS_IN_MASK:
        return callVersion(mode, ZEL_VERSIONS(zelCornerHarrisInMasku8), src, width, height, stride, border, places, most, found,
                           threshold, mask, width, maskHeight);
    case VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE:
        return callVersion(mode, ZEL_VERSIONS(zelCornerHarrisAdaptiveu8), src, width, height, stride, border,
                           static_cast<f32*>(corners), most, found, threshold);
    case VX_EXT_ORV_CORNER_HARRIS_SCORE:
        return callVersion(mode, ZEL_VERSIONS(zelCornerHarrisScoreu8), src, width, height, stride, response, responseStride,
                           places, most, found, scoreThreshold, sensitivity, kernelSize, blockSize, nmsEnabled, minDistance,
                           normalizeResponse);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

namespace {
/// The parameters 3 to 11 of a node. Only the score detector reads the first seven, only the others the last two.
struct HarrisSettings {
    f32 scoreThreshold = 0, sensitivity = 0;
    u32 kernelSize = 0, blockSize = 0, nmsEnabled = 0;
    f32 minDistance = 0;
    u32 normalizeResponse = 0;
    s32 threshold = 0;
    u32 border = 0;
};
} // namespace

static vx_status runCornerHarris(contextMode mode, const Image& in, const Matrix* mask, vx_enum detector,
                                 const HarrisSettings& settings, Array& corners, Image* response)
{
    if (detector != VX_EXT_ORV_CORNER_HARRIS_IN_MASK) mask = nullptr;
    else require(mask);
    require(response || detector != VX_EXT_ORV_CORNER_HARRIS_SCORE);
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto responseRows = view<f32>(detector == VX_EXT_ORV_CORNER_HARRIS_SCORE ? response : nullptr, width, height);
    // A bit for each pixel, in whole bytes for each row.
    const u32 maskHeight = mask ? u32(mask->rows) : 0;
    const u8* const bits = items<u8>(mask, (std::size_t(width) + 7) / 8 * maskHeight);
    const auto search = [&](contextMode m, auto* places, u32 most, u32* found) {
        return zelCornerHarris(m, s.data, width, height, s.stride, bits, width, maskHeight, u32(detector),
                               settings.scoreThreshold, settings.sensitivity, settings.kernelSize, settings.blockSize,
                               settings.nmsEnabled, settings.minDistance, settings.normalizeResponse, settings.threshold,
                               settings.border, places, responseRows.data, responseRows.stride, most, found);
    };
    mode = dspIfMultiplesOf8(mode, {width, response ? response->width : width});
    if (detector == VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE) return fillArray<vx_coordinates2df_t>(mode, corners, nullptr, search);
    return fillArray<vx_coordinates2d_t>(mode, corners, nullptr, search);
}

static vx_status extZelCornerHarrisAll(contextMode mode, const Arguments& args)
{
    const HarrisSettings settings{args.value<f32>(3), args.value<f32>(4),  args.value<u32>(5),
                                  args.value<u32>(6), args.value<u32>(7),  args.value<f32>(8),
                                  args.value<u32>(9), args.value<s32>(10), args.value<u32>(11)};
    return runCornerHarris(mode, args.get<Image>(0), args.find<Matrix>(1), args.value<vx_enum>(2), settings,
                           args.get<Array>(12), args.find<Image>(13));
}

static void extZelCornerHarrisInputValidator(const Arguments& args)
{
    const vx_enum detector = args.value<vx_enum>(2);
    require(detector >= VX_EXT_ORV_CORNER_HARRIS && detector <= VX_EXT_ORV_CORNER_HARRIS_SCORE);
    require(detector != VX_EXT_ORV_CORNER_HARRIS_IN_MASK || args.find<Matrix>(1));
    require(detector != VX_EXT_ORV_CORNER_HARRIS_SCORE || args.find<Image>(13));
}

/// The corners that a detector writes.
static u32 cornerType(vx_enum detector)
{
    return detector == VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE ? VX_TYPE_COORDINATES2DF : VX_TYPE_COORDINATES2D;
}

static void extZelCornerHarrisOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const vx_enum detector = args.value<vx_enum>(2);
    const bool isWritten = detector == VX_EXT_ORV_CORNER_HARRIS_SCORE; // else the response may have any size
    if (index == 12) output.arrayItemType = cornerType(detector);
    if (index == 13) describeImageAtLeast(output, isWritten ? in.width : 1, isWritten ? in.height : 1, F032);
}

extern constinit const StockKernelNative g_kernelExtZelCornerHarris{
    .name = "org.khronos.openvx.ext.orv.zel.corner.harris",
    .enumeration = VX_KERNEL_EXT_ORV_CORNER_HARRIS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_UINT8, VX_PARAMETER_STATE_OPTIONAL}, // mask
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                               // detector
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},                            // HarrisSettings
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {8, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {9, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {10, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {11, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {12, VX_OUTPUT, VX_TYPE_ARRAY},
            {13, VX_OUTPUT, VX_TYPE_IMAGE, 0, VX_PARAMETER_STATE_OPTIONAL}, // response
        },
    .run = extZelCornerHarrisAll,
    .checkInputs = extZelCornerHarrisInputValidator,
    .describeOutput = extZelCornerHarrisOutputValidator,
    .label = "extZelCornerHarris",
};

/// The structure has a layout for the score detector and one for the others. What a detector does not read is `unused`.
static HarrisSettings settingsOf(vx_enum detector, const vx_ext_ORV_harris_corner_t& s, u32 unused)
{
    const f32 number = f32(unused);
    if (detector != VX_EXT_ORV_CORNER_HARRIS_SCORE)
        return {number, number, unused, unused, unused, number, unused, s.plain.threshold, s.plain.border};
    return {.scoreThreshold = s.score.threshold,
            .sensitivity = s.score.sensitivity,
            .kernelSize = s.score.kernelSize,
            .blockSize = s.score.blockSize,
            .nmsEnabled = s.score.nmsEnabled,
            .minDistance = s.score.minDistance,
            .normalizeResponse = s.score.normalizeResponse};
}

VX_EXPORT vx_status vxuTvkExtZelCornerHarris(contextMode mode, vx_context, vx_image src, vx_matrix mask, vx_enum detector,
                                             vx_ext_ORV_harris_corner_t settings, vx_array corners, vx_image response)
{
    return statusOf([&] {
        const Image& in = checked(src, U008);
        const bool masked = detector == VX_EXT_ORV_CORNER_HARRIS_IN_MASK, scored = detector == VX_EXT_ORV_CORNER_HARRIS_SCORE;
        const Matrix* bits = masked || mask ? &checked(mask, masked ? VX_TYPE_UINT8 : 0) : nullptr;
        Image* scores = scored || response ? &checked(response, scored ? F032 : 0) : nullptr;
        return runCornerHarris(mode, in, bits, detector, settingsOf(detector, settings, 0),
                               checked(corners, cornerType(detector), VX_ERROR_INVALID_PARAMETERS), scores);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelCornerHarris(vx_context context, vx_image src, vx_matrix mask, vx_enum detector,
                                    vx_ext_ORV_harris_corner_t settings, vx_array corners, vx_image response)
{
    return runImmediate(vxuTvkExtZelCornerHarris, context, src, mask, detector, settings, corners, response);
}

VX_API vx_node vxZelCornerHarrisNode(vx_graph graph, vx_image src, vx_matrix mask, vx_enum detector,
                                     vx_ext_ORV_harris_corner_t settings, vx_array corners, vx_image response)
{
    const HarrisSettings s = settingsOf(detector, settings, 1);
    return makeNode(graph, g_kernelExtZelCornerHarris,
                    {src, mask, detector, s.scoreThreshold, s.sensitivity, s.kernelSize, s.blockSize, s.nmsEnabled,
                     s.minDistance, s.normalizeResponse, s.threshold, s.border, corners, response});
}
