#include "framework/context/stock_kernels.h"
#include "vision/core/rows.h"
#include "vision/reference/segmentation/sequence.h"
#include <VX/vx_ext_orv.h>
#include <gtest/gtest.h>
#include <zel/zel_types.h>

#define SIZE(type, bytes) static_assert(sizeof(type) == bytes)
#define OFFSET(type, field, bytes) static_assert(offsetof(type, field) == bytes)

// Programs that were built long ago pass these structures. The compiler does the checking.
TEST(Headers, StructuresKeepTheirLayout)
{
    SIZE(vx_size, 8);
    SIZE(vx_map_id, 8);
    SIZE(vx_rectangle_t, 16);
    SIZE(vx_coordinates2d_t, 8);
    SIZE(vx_coordinates2df_t, 8);
    SIZE(vx_coordinates3d_t, 12);
    SIZE(vx_line2d_t, 16);
    SIZE(vx_keypoint_t, 28);
    OFFSET(vx_keypoint_t, orientation, 16);
    OFFSET(vx_keypoint_t, error, 24);
    SIZE(vx_imagepatch_addressing_t, 32);
    OFFSET(vx_imagepatch_addressing_t, stride_y, 12);
    OFFSET(vx_imagepatch_addressing_t, step_x, 24);
    SIZE(vx_pixel_value_t, 16);
    SIZE(vx_border_t, 24);
    OFFSET(vx_border_t, constant_value, 8);
    SIZE(vx_perf_t, 64);
    OFFSET(vx_perf_t, avg, 32);
    OFFSET(vx_perf_t, max, 56);
    SIZE(vx_kernel_info_t, 260);
    SIZE(vx_hog_t, 40);
    OFFSET(vx_hog_t, threshold, 36);
    SIZE(vx_hough_lines_p_t, 28);
    OFFSET(vx_hough_lines_p_t, theta_max, 20);
    SIZE(vx_tensor_matrix_multiply_params_t, 12);

    SIZE(vx_ext_ORV_region_grow_t, 24);
    OFFSET(vx_ext_ORV_region_grow_t, compare_to_seed, 16);
    SIZE(vx_ext_ORV_variance_t, 20);
    SIZE(vx_ext_ORV_connected_component_t, 24);
    SIZE(vx_ext_ORV_hog_config_t, 20);
    SIZE(vx_ext_ORV_mser_config_t, 20);
    SIZE(vx_ext_ORV_harris_corner_t, 28);
    OFFSET(vx_ext_ORV_harris_corner_t, score.minDistance, 20);
    OFFSET(vx_ext_ORV_harris_corner_t, plain.border, 4);
    SIZE(vx_ext_ORV_ncc_search_range_t, 8);
    SIZE(vx_ext_ORV_term_criteria_t, 8);
    SIZE(vx_ext_ORV_correspondences_t, 24);

    SIZE(zelPyramidLevel, 16);
    SIZE(zelPyramidLevel_v2, 24);
    OFFSET(zelPyramidLevel_v2, stride, 16);
    SIZE(zelPointCorrespondenceSet, 48);
    OFFSET(zelPointCorrespondenceSet, numCorrespondences, 24);
    OFFSET(zelPointCorrespondenceSet, numIndices, 40);
    SIZE(zelCameraCalibration, 32);
    SIZE(zelConnectedComponent, 24);
    SIZE(zelCircle, 12);
    SIZE(zelLine, 16);
    SIZE(zelLineSegment, 36);
    OFFSET(zelLineSegment, strength, 32);
    SIZE(zelMoments, 72);
    OFFSET(zelMoments, inv_sqrt_m00, 68);
    SIZE(zelTrackWindow, 16);
    SIZE(zelTrackCriteria, 8);
    SIZE(zelTrackBox, 20);
    SIZE(zelDepthFusionBlockConfig, 60);
    OFFSET(zelDepthFusionBlockConfig, dataIndex, 56);
}

// These have no public header, but cross the library's border: in exported functions, and to a companion library.
TEST(Headers, InternalStructuresKeepTheirLayout)
{
    SIZE(ZEL_FUNC_MANAGER, 56);
    OFFSET(ZEL_FUNC_MANAGER, funcTable, 16);
    OFFSET(ZEL_FUNC_MANAGER, internalFuncTable, 40);
    OFFSET(ZEL_FUNC_MANAGER, numSlots, 48);
    SIZE(vx_param_description_t, 12);
    SIZE(vx_kernel_description_t, 328);
    OFFSET(vx_kernel_description_t, function, 264);
    OFFSET(vx_kernel_description_t, validate, 288);

    SIZE(zelMemBlock, 16);
    SIZE(zelMemStorage, 24);
    SIZE(zelSeq, 40);
    OFFSET(zelSeq, storage, 32);
    SIZE(zelSeqReader, 32);
}
