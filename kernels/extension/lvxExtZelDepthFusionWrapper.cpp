// Adds a depth image to voxels, which lie in blocks of 8 x 8 x 8.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

ZEL_API s32 zelDepthFusion(contextMode mode, const zelDepthFusionBlockConfig* blocks, s16* voxels, u32 count, u32 voxelStride,
                           const f32* depth, u32 width, u32 height, u32 stride, const f32* camera, s16 maxWeight)
{
    if (!voxels || !depth) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelDepthFusion8x8x8xNs16), blocks, voxels, count, voxelStride, depth, width, height,
                       stride, camera, maxWeight);
}

/// The voxels of a block, with one more on each side: distance and weight, two bytes each.
static constexpr std::size_t blockBytes = 9 * 9 * 9 * 4;

/// The flag of a block that has its voxels compared with the borders of the image.
static constexpr u32 checkBorders = 1;
static constexpr s16 largestWeight = 127;

static vx_status runDepthFusion(contextMode mode, const Array& blocks, const Image& depth, const Array& camera, s16 maxWeight,
                                Matrix& voxels)
{
    const auto s = view<f32>(depth, depth.width, depth.height);
    const f32* const cameraItems = items<f32>(camera, 4);
    const std::size_t rowBytes = voxels.columns * sizeof(s16), count = blocks.itemCount;
    require(rowBytes <= UINT32_MAX);
    const Plane<s16> plane{items<s16>(voxels), u32(rowBytes)};

    const auto* const given = items<zelDepthFusionBlockConfig>(blocks, count);
    std::vector<zelDepthFusionBlockConfig> records(given, given + count);
    bool fitsDsp = rowBytes == blockBytes; // which gets as many rows as there are records
    for (zelDepthFusionBlockConfig& record : records) {
        require(record.dataIndex * rowBytes + blockBytes <= voxels.byteSize());
        record.flags |= checkBorders;
        fitsDsp &= record.dataIndex < count;
    }
    mode = dspIfMultiplesOf8(mode == modeDsp && !fitsDsp ? modeCpu : mode, {depth.width});
    const s16 weight = std::min<s16>(maxWeight, largestWeight);
    return withFallback(mode, [&](contextMode m) {
        return zelDepthFusion(m, records.data(), plane.data, u32(count), plane.stride, s.data, depth.width, depth.height,
                              s.stride, cameraItems, weight);
    });
}

extern constinit const StockKernelNative g_kernelExtZelDepthFusion{
    .name = "org.khronos.openvx.ext.orv.zel.depth.fusion",
    .enumeration = VX_KERNEL_EXT_ORV_DEPTH_FUSION,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_ORV_DEPTH_FUSION_INPUT},
            {1, VX_INPUT, VX_TYPE_IMAGE, F032},
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // focal lengths and principal point
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT16},  // most images that count for a voxel
            {4, VX_BIDIRECTIONAL, VX_TYPE_MATRIX, VX_TYPE_INT16},
        },
    .run = passAll<runDepthFusion>,
    .label = "extDepthFusion",
};

VX_EXPORT vx_status vxuTvkExtZelDepthFusion(contextMode mode, vx_context, vx_array blocks, vx_image depth, vx_array camera,
                                            s16 maxWeight, vx_matrix voxels)
{
    return statusOf([&] {
        const Image& in = checked(depth, F032);
        const Array& records = checked(blocks, VX_TYPE_ORV_DEPTH_FUSION_INPUT);
        const Array& cameraArray = checked(camera, VX_TYPE_FLOAT32);
        return runDepthFusion(mode, records, in, cameraArray, maxWeight, checked(voxels, VX_TYPE_INT16));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelDepthFusion8x8x8xN(vx_context context, vx_array blocks, vx_image depth, vx_array camera,
                                          vx_int16 maxWeight, vx_matrix voxels)
{
    return runImmediate(vxuTvkExtZelDepthFusion, context, blocks, depth, camera, maxWeight, voxels);
}

VX_API vx_node vxZelDepthFusion8x8x8xNNode(vx_graph graph, vx_array blocks, vx_image depth, vx_array camera, vx_int16 maxWeight,
                                           vx_matrix voxels)
{
    return makeNode(graph, g_kernelExtZelDepthFusion, {blocks, depth, camera, maxWeight, voxels});
}
