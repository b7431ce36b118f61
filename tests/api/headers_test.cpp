// The layout of the structures that cross the library's border.
#include "framework/context/stock_kernels.h"
#include "vision/core/rows.h"
#include "vision/reference/segmentation/sequence.h"
#include <VX/vx_ext_orv.h>
#include <gtest/gtest.h>
#include <zel/zel_types.h>

#define ASSERT_STRUCT_SIZE(type, bytes) static_assert(sizeof(type) == bytes)
#define ASSERT_FIELD_OFFSET(type, field, bytes) static_assert(offsetof(type, field) == bytes)

// Programs that were built long ago pass these structures. The compiler does the checking.
TEST(Headers, StructuresKeepTheirLayout)
{
    ASSERT_STRUCT_SIZE(vx_size, 8);
    ASSERT_STRUCT_SIZE(vx_map_id, 8);
    ASSERT_STRUCT_SIZE(vx_rectangle_t, 16);
    ASSERT_STRUCT_SIZE(vx_coordinates2d_t, 8);
    ASSERT_STRUCT_SIZE(vx_coordinates2df_t, 8);
    ASSERT_STRUCT_SIZE(vx_coordinates3d_t, 12);
    ASSERT_STRUCT_SIZE(vx_line2d_t, 16);
    ASSERT_STRUCT_SIZE(vx_keypoint_t, 28);
    ASSERT_FIELD_OFFSET(vx_keypoint_t, orientation, 16);
    ASSERT_FIELD_OFFSET(vx_keypoint_t, error, 24);
    ASSERT_STRUCT_SIZE(vx_imagepatch_addressing_t, 32);
    ASSERT_FIELD_OFFSET(vx_imagepatch_addressing_t, stride_y, 12);
    ASSERT_FIELD_OFFSET(vx_imagepatch_addressing_t, step_x, 24);
    ASSERT_STRUCT_SIZE(vx_pixel_value_t, 16);
    ASSERT_STRUCT_SIZE(vx_border_t, 24);
    ASSERT_FIELD_OFFSET(vx_border_t, constant_value, 8);
    ASSERT_STRUCT_SIZE(vx_perf_t, 64);
    ASSERT_FIELD_OFFSET(vx_perf_t, avg, 32);
    ASSERT_FIELD_OFFSET(vx_perf_t, max, 56);
    ASSERT_STRUCT_SIZE(vx_kernel_info_t, 260);
    ASSERT_STRUCT_SIZE(vx_hog_t, 40);
    ASSERT_FIELD_OFFSET(vx_hog_t, threshold, 36);
    ASSERT_STRUCT_SIZE(vx_hough_lines_p_t, 28);
    ASSERT_FIELD_OFFSET(vx_hough_lines_p_t, theta_max, 20);
    ASSERT_STRUCT_SIZE(vx_tensor_matrix_multiply_params_t, 12);

    ASSERT_STRUCT_SIZE(vx_ext_ORV_region_grow_t, 24);
    ASSERT_FIELD_OFFSET(vx_ext_ORV_region_grow_t, compare_to_seed, 16);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_variance_t, 20);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_connected_component_t, 24);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_hog_config_t, 20);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_mser_config_t, 20);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_harris_corner_t, 28);
    ASSERT_FIELD_OFFSET(vx_ext_ORV_harris_corner_t, score.minDistance, 20);
    ASSERT_FIELD_OFFSET(vx_ext_ORV_harris_corner_t, plain.border, 4);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_ncc_search_range_t, 8);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_term_criteria_t, 8);
    ASSERT_STRUCT_SIZE(vx_ext_ORV_correspondences_t, 24);

    ASSERT_STRUCT_SIZE(zelPyramidLevel, 16);
    ASSERT_STRUCT_SIZE(zelPyramidLevel_v2, 24);
    ASSERT_FIELD_OFFSET(zelPyramidLevel_v2, stride, 16);
    ASSERT_STRUCT_SIZE(zelPointCorrespondenceSet, 48);
    ASSERT_FIELD_OFFSET(zelPointCorrespondenceSet, numCorrespondences, 24);
    ASSERT_FIELD_OFFSET(zelPointCorrespondenceSet, numIndices, 40);
    ASSERT_STRUCT_SIZE(zelCameraCalibration, 32);
    ASSERT_STRUCT_SIZE(zelConnectedComponent, 24);
    ASSERT_STRUCT_SIZE(zelCircle, 12);
    ASSERT_STRUCT_SIZE(zelLine, 16);
    ASSERT_STRUCT_SIZE(zelLineSegment, 36);
    ASSERT_FIELD_OFFSET(zelLineSegment, strength, 32);
    ASSERT_STRUCT_SIZE(zelMoments, 72);
    ASSERT_FIELD_OFFSET(zelMoments, inv_sqrt_m00, 68);
    ASSERT_STRUCT_SIZE(zelTrackWindow, 16);
    ASSERT_STRUCT_SIZE(zelTrackCriteria, 8);
    ASSERT_STRUCT_SIZE(zelTrackBox, 20);
    ASSERT_STRUCT_SIZE(zelDepthFusionBlockConfig, 60);
    ASSERT_FIELD_OFFSET(zelDepthFusionBlockConfig, dataIndex, 56);
}

// These have no public header, but cross the library's border: in exported functions, and to a companion library.
TEST(Headers, InternalStructuresKeepTheirLayout)
{
    ASSERT_STRUCT_SIZE(ZEL_FUNC_MANAGER, 56);
    ASSERT_FIELD_OFFSET(ZEL_FUNC_MANAGER, funcTable, 16);
    ASSERT_FIELD_OFFSET(ZEL_FUNC_MANAGER, internalFuncTable, 40);
    ASSERT_FIELD_OFFSET(ZEL_FUNC_MANAGER, numSlots, 48);
    ASSERT_STRUCT_SIZE(vx_param_description_t, 12);
    ASSERT_STRUCT_SIZE(vx_kernel_description_t, 328);
    ASSERT_FIELD_OFFSET(vx_kernel_description_t, function, 264);
    ASSERT_FIELD_OFFSET(vx_kernel_description_t, validate, 288);

    ASSERT_STRUCT_SIZE(zelMemBlock, 16);
    ASSERT_STRUCT_SIZE(zelMemStorage, 24);
    ASSERT_STRUCT_SIZE(zelSeq, 40);
    ASSERT_FIELD_OFFSET(zelSeq, storage, 32);
    ASSERT_STRUCT_SIZE(zelSeqReader, 32);
}
