// Corners that are easy to follow, with a distance between them.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Finds corners in an 8-bit image and stores their coordinates in an array. A graph node and an
// immediate call meet in runGoodFeatureToTrack(), which opens the image and wraps the search in a
// lambda for fillArray(). That one supplies the place for the corners, the limit and the counter
// on each call. The function here refuses a null image and puts the arguments into the order of
// the core function, where minDistance comes before border.
ZEL_API s32 zelGoodFeatureToTrack(contextMode mode, const u8* src, u32 width, u32 height, u32 stride, u32 border, u32* corners,
                                  u32* found, f32 minDistance, f32 threshold, u32 most)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelGoodFeatureToTracku8), src, width, height, stride, minDistance, border, threshold,
                       corners, most, found);
}

static vx_status runGoodFeatureToTrack(contextMode mode, const Image& in, f32 threshold, u32 border, f32 minDistance,
                                       Array& corners)
{
    const auto s = view<u8>(in, in.width, in.height);
    // Takes its mode from fillArray(), so that an attempt in another mode uses the same image and
    // settings.
    const auto search = [&](contextMode m, vx_coordinates2d_t* places, u32 most, u32* found) {
        // A vx_coordinates2d_t consists of two 32-bit unsigned numbers, x and y, which is why the
        // array can be filled through a pointer to u32.
        return zelGoodFeatureToTrack(m, s.data, in.width, in.height, s.stride, border, Untyped{places}, found, minDistance,
                                     threshold, most);
    };
    // Only the width has a say in the choice of the mode here, not the height.
    return fillArray<vx_coordinates2d_t>(dspIfMultiplesOf8(mode, {in.width}), corners, nullptr, search);
}

// The scalars follow the parameters of runGoodFeatureToTrack(), as passAll needs it: threshold,
// border, minDistance. That isn't the order of zelGoodFeatureToTrack().
extern constinit const StockKernelNative g_kernelExtZelGoodFeatureToTrack{
    .name = "org.khronos.openvx.ext.orv.zel.good.feature.to.track",
    .enumeration = VX_KERNEL_EXT_ORV_GOOD_FEATURE_TO_TRACK,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // threshold
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},  // border
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // least distance between corners
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
        },
    .run = passAll<runGoodFeatureToTrack>,
    .label = "extzelGoodFeatureToTrack",
};

VX_EXPORT vx_status vxuTvkExtZelGoodFeatureToTrack(contextMode mode, vx_context, vx_image src, vx_float32 threshold,
                                                   vx_uint32 border, vx_float32 minDistance, vx_array corners)
{
    return statusOf([&] {
        // The format has to be settled first, because the pixels are then read as single bytes.
        const Image& in = checked(src, U008);
        return runGoodFeatureToTrack(mode, in, threshold, border, minDistance, checked(corners));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelGoodFeatureToTrack(vx_context context, vx_image src, vx_float32 threshold, vx_uint32 border,
                                          vx_float32 minDistance, vx_array corners)
{
    return runImmediate(vxuTvkExtZelGoodFeatureToTrack, context, src, threshold, border, minDistance, corners);
}

// The plain numbers stand where the table has scalars 1 to 3.
VX_API vx_node vxZelGoodFeatureToTrackNode(vx_graph graph, vx_image src, vx_float32 threshold, vx_uint32 border,
                                           vx_float32 minDistance, vx_array corners)
{
    return makeNode(graph, g_kernelExtZelGoodFeatureToTrack, {src, threshold, border, minDistance, corners});
}
