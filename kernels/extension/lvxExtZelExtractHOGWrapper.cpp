// Histograms of directions, from the magnitudes and the angles of gradients.
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The handle is made, used and released on one side, for the CPU can't read one of the DSP.
ZEL_API s32 zelExtractHOG(contextMode mode, const u16* magnitudes, u32 width, u32 height, u32 stride, const u16* angles,
                          u32 angleStride, u32 cellSize, u32 blockSize, u32 blockStep, u32 bins, zelHOGNormMethod method,
                          u16* features)
{
    if (!magnitudes || !angles) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    u32 length = 0;
    void* handle = nullptr;
    u32 status = callVersion(mode, ZEL_PORTABLE(zelHOGInit), width, height, cellSize, blockSize, blockStep, bins, method,
                             &length, &handle);
    if (status == ZELVI_SUCCESS)
        status = callVersion(mode, ZEL_VERSIONS(zelExtractHOGu16), magnitudes, width, height, stride, angles, angleStride,
                             cellSize, blockSize, blockStep, bins, method, features, length, handle);
    if (handle) callVersion(mode, ZEL_PORTABLE(zelHOGDeInit), handle);
    return s32(status);
}

static zelHOGNormMethod normOf(vx_enum method)
{
    if (method == VX_EXT_ORV_HOG_NORM_FHOG) return ZELVI_HOG_NORM_FHOG;
    return method == VX_EXT_ORV_HOG_NORM_L2_HYS ? ZELVI_HOG_NORM_L2_HYS : ZELVI_HOG_NORM_L2;
}

/// How many features an image has; 0 for sizes that make no sense.
static u32 lengthOf(const Image& in, const vx_ext_ORV_hog_config_t& config, zelHOGNormMethod method)
{
    u32 length = 0;
    void* handle = nullptr;
    zelHOGInitC(in.width, in.height, config.cell_size, config.block_size, config.block_step, config.num_bins, method, &length,
                &handle);
    zelHOGDeInitC(handle);
    return length;
}

static vx_status runExtractHOG(contextMode mode, const vx_ext_ORV_hog_config_t& config, const Image& magnitudes,
                               const Image& angles, Tensor& features)
{
    const u32 width = magnitudes.width, height = magnitudes.height;
    const zelHOGNormMethod method = normOf(config.method);
    const u32 length = lengthOf(magnitudes, config, method);
    require(length > 0 && allBytes(features).size() / sizeof(u16) >= length);
    const auto lengths = view<u16>(magnitudes, width, height), directions = view<u16>(angles, width, height);
    return withFallback(dspIfMultiplesOf8(mode, {width}), [&](contextMode target) {
        return zelExtractHOG(target, lengths.data, width, height, lengths.stride, directions.data, directions.stride,
                             config.cell_size, config.block_size, config.block_step, config.num_bins, method,
                             Untyped{allBytes(features).data()});
    });
}

static vx_status extZelExtractHOGAll(contextMode mode, const Arguments& args)
{
    const vx_ext_ORV_hog_config_t config{args.value<u32>(0), args.value<u32>(1), args.value<u32>(2), args.value<u32>(3),
                                         args.value<vx_enum>(4)};
    return runExtractHOG(mode, config, args.get<Image>(5), args.get<Image>(6), args.get<Tensor>(7));
}

static void extZelExtractHOGInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(4);
    require(method >= VX_EXT_ORV_HOG_NORM_L2 && method <= VX_EXT_ORV_HOG_NORM_FHOG);
}

extern constinit const StockKernelNative g_kernelExtZelExtractHOG{
    .name = "org.khronos.openvx.ext.orv.zel.extract.HOG",
    .enumeration = VX_KERNEL_EXT_ORV_EXTRACT_HOG,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // vx_ext_ORV_hog_config_t
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {5, VX_INPUT, VX_TYPE_IMAGE, U016}, // magnitudes
            {6, VX_INPUT, VX_TYPE_IMAGE, U016}, // angles in degrees
            {7, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = extZelExtractHOGAll,
    .checkInputs = extZelExtractHOGInputValidator,
    .label = "extZelExtractHOG",
};

VX_EXPORT vx_status vxuTvkExtZelExtractHOG(contextMode mode, vx_context, vx_ext_ORV_hog_config_t config, vx_image magnitudes,
                                           vx_image angles, vx_tensor features)
{
    return statusOf([&] {
        const Image &lengths = checked(magnitudes, U016), &directions = checked(angles, U016);
        return runExtractHOG(mode, config, lengths, directions, checked(features));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelExtractHOG(vx_context context, vx_ext_ORV_hog_config_t config, vx_image magnitudes, vx_image angles,
                                  vx_tensor features)
{
    return runImmediate(vxuTvkExtZelExtractHOG, context, config, magnitudes, angles, features);
}

VX_API vx_node vxZelExtractHOGNode(vx_graph graph, vx_ext_ORV_hog_config_t config, vx_image magnitudes, vx_image angles,
                                   vx_tensor features)
{
    return makeNode(
        graph, g_kernelExtZelExtractHOG,
        {config.cell_size, config.block_size, config.block_step, config.num_bins, config.method, magnitudes, angles, features});
}
