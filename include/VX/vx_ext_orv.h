/* What this library adds to the standard: image formats, array items, 92 kernels and their settings. The functions are in
   vx_ext_orv_nodes.h and vxu_ext_orv.h. */
#ifndef VX_EXT_ORV_H
#define VX_EXT_ORV_H

#include <VX/vx_types.h>

enum vx_ext_ORV_df_image_e {
    VX_DF_IMAGE_ORV_S8 = VX_DF_IMAGE('S', '0', '0', '8'),
    VX_DF_IMAGE_ORV_U64 = VX_DF_IMAGE('U', '0', '6', '4'),
    VX_DF_IMAGE_ORV_F32 = VX_DF_IMAGE('F', '0', '3', '2'),
    VX_DF_IMAGE_ORV_BGR = VX_DF_IMAGE('L', 'R', 'G', '1'),
    VX_DF_IMAGE_ORV_BGRA = VX_DF_IMAGE('L', 'R', 'G', '2'),
    VX_DF_IMAGE_ORV_BGR565 = VX_DF_IMAGE('L', 'R', 'G', '6'),  /* blue in the low bits: Android's RGB_565 */
    VX_DF_IMAGE_ORV_RGB565 = VX_DF_IMAGE('L', 'R', 'G', '7'),  /* red in the low bits */
    VX_DF_IMAGE_ORV_LAB = VX_DF_IMAGE('L', 'L', 'A', '0'),     /* L from 0 to 100, a and b signed, and an unused byte */
    VX_DF_IMAGE_ORV_HSV = VX_DF_IMAGE('L', 'H', 'S', '0'),     /* H from 0 to 255 for a full circle */
    VX_DF_IMAGE_ORV_YVU = VX_DF_IMAGE('L', 'Y', 'U', '4'),     /* one plane */
    VX_DF_IMAGE_ORV_YVU444P = VX_DF_IMAGE('L', 'Y', 'U', '1'), /* three planes */
    VX_DF_IMAGE_ORV_YUV422P = VX_DF_IMAGE('L', 'Y', 'U', '0'),
    VX_DF_IMAGE_ORV_YUV444SP = VX_DF_IMAGE('L', 'Y', 'U', '2'), /* a plane of Y and one of U and V */
    VX_DF_IMAGE_ORV_YUV422SP = VX_DF_IMAGE('L', 'Y', 'U', '3')
};

/* Types of array items. The comments name the records, which are in zel/zel_types.h. */
enum vx_ext_ORV_type_e {
    VX_TYPE_ORV_HOUGH_CIRCLE = 0x2d, /* zelCircle */
    VX_TYPE_ORV_LINE_SEGMENT,        /* zelLineSegment */
    VX_TYPE_ORV_IMAGE_MOMENTS,       /* zelMoments */
    VX_TYPE_ORV_DEPTH_FUSION_INPUT,  /* zelDepthFusionBlockConfig */
    VX_TYPE_ORV_CON_ADA_TRACK_RESULT /* zelTrackBox */
};

/* vxGetKernelByName knows each as "org.khronos.openvx.ext.orv.zel." and the rest of its name here in small letters, with
   points for the underscores. FFT, DCT, GLBP and the HOG of extract.HOG stay capitals. */
enum vx_ext_ORV_kernel_e {
    VX_KERNEL_EXT_ORV_FILTER_BOX = 0x200001,
    VX_KERNEL_EXT_ORV_FILTER_THRESHOLD = 0x200002,
    VX_KERNEL_EXT_ORV_IMAGE_SPATIAL_HISTOGRAM = 0x200003,
    VX_KERNEL_EXT_ORV_PYRAMID_SOBEL_GRADIENT_CREATE = 0x200004,
    VX_KERNEL_EXT_ORV_IMAGE_GRADIENT = 0x200005,
    VX_KERNEL_EXT_ORV_SEGMENT_REGION_GROW = 0x200006,
    VX_KERNEL_EXT_ORV_NORMALIZE_LOCAL_BOX = 0x200007,
    VX_KERNEL_EXT_ORV_FILTER_BILATERAL = 0x200008,
    VX_KERNEL_EXT_ORV_FILTER_DILATE = 0x200009,
    VX_KERNEL_EXT_ORV_FILTER_GAUSSIAN = 0x20000A,
    VX_KERNEL_EXT_ORV_FILTER_CORRELATION = 0x20000B,
    VX_KERNEL_EXT_ORV_INTEGRATE_IMAGE = 0x20000C,
    VX_KERNEL_EXT_ORV_IMAGE_DIFF = 0x20000D,
    VX_KERNEL_EXT_ORV_IMAGE_MEANVARIANCE = 0x20000E,
    VX_KERNEL_EXT_ORV_CONVOLUTION_VALID = 0x20000F,
    VX_KERNEL_EXT_ORV_FILTER_MEDIAN = 0x200010,
    VX_KERNEL_EXT_ORV_FILTER_SOBEL = 0x200011,
    VX_KERNEL_EXT_ORV_FILTER_CONVOLVE = 0x200012,
    VX_KERNEL_EXT_ORV_FILTER_CANNY3X3 = 0x200013,
    VX_KERNEL_EXT_ORV_FLOOD_FILL = 0x200014,
    VX_KERNEL_EXT_ORV_EDGEWEIGHTING = 0x200015,
    VX_KERNEL_EXT_ORV_FFT = 0x200016,
    VX_KERNEL_EXT_ORV_DCT = 0x200017,
    VX_KERNEL_EXT_ORV_DOWNSCALE = 0x200018,
    VX_KERNEL_EXT_ORV_REMAP = 0x200019,
    VX_KERNEL_EXT_ORV_WARP_AFFINE = 0x20001A,
    VX_KERNEL_EXT_ORV_WARP_PERSPECTIVE = 0x20001B,
    VX_KERNEL_EXT_ORV_INVERT_AFFINE_TRANSFORM = 0x20001C,
    VX_KERNEL_EXT_ORV_FILTER_ERODE = 0x20001D,
    VX_KERNEL_EXT_ORV_GET_PERSPECTIVE_TRANSFORM = 0x20001E,
    VX_KERNEL_EXT_ORV_UPSCALE = 0x20001F,
    VX_KERNEL_EXT_ORV_CORNER_FAST = 0x200020,
    VX_KERNEL_EXT_ORV_CORNER_HARRIS = 0x200021,
    VX_KERNEL_EXT_ORV_GOOD_FEATURE_TO_TRACK = 0x200022,
    VX_KERNEL_EXT_ORV_CORNER_REFINE_SUB_PIX = 0x200023,
    VX_KERNEL_EXT_ORV_BOUNDING_RECTANGLE = 0x200024,
    VX_KERNEL_EXT_ORV_HOUGH_CIRCLE = 0x200025,
    VX_KERNEL_EXT_ORV_HOUGH_LINE = 0x200026,
    VX_KERNEL_EXT_ORV_IMAGE_DETECT_EDGE_PIXELS = 0x200027,
    VX_KERNEL_EXT_ORV_IMAGE_DETECT_LINE_SEGMENTS = 0x200028,
    VX_KERNEL_EXT_ORV_IMAGE_MOMENTS = 0x200029,
    VX_KERNEL_EXT_ORV_GLBP = 0x20002A,
    VX_KERNEL_EXT_ORV_FIND_MULTIPLE_MAXIMA = 0x20002B,
    VX_KERNEL_EXT_ORV_TRACKLKOPTICALFLOW = 0x20002C,
    VX_KERNEL_EXT_ORV_EXTRACT_HOG = 0x20002D,
    VX_KERNEL_EXT_ORV_MSER = 0x20002E,
    VX_KERNEL_EXT_ORV_NCC_PATCH = 0x20002F,
    VX_KERNEL_EXT_ORV_SUM_OF_ABSOLUTE_DIFFS = 0x200030,
    VX_KERNEL_EXT_ORV_TRACK_BM_OPTICAL_FLOW = 0x200031,
    VX_KERNEL_EXT_ORV_GEOM_GET_TRANSFORM_MATRIX = 0x200032,
    VX_KERNEL_EXT_ORV_CONVERT_DEPTH_IMAGE_TO_POINT_CLOUD = 0x200033,
    VX_KERNEL_EXT_ORV_GEOM_EVALUATE = 0x200034,
    VX_KERNEL_EXT_ORV_GEOM_POSE_REFINE = 0x200035,
    VX_KERNEL_EXT_ORV_GEOM_POSE_UPDATE = 0x200036,
    VX_KERNEL_EXT_ORV_REGISTER_DEPTH_IMAGE = 0x200037,
    VX_KERNEL_EXT_ORV_GEOM_POSE_EVALUATE_ERROR = 0x200038,
    VX_KERNEL_EXT_ORV_UNDISTORT_DISPARITY_CONVERT_DEPTH = 0x200039,
    VX_KERNEL_EXT_ORV_GEOM_3_POINT_POSE_ESTIMATE = 0x20003A,
    VX_KERNEL_EXT_ORV_GEOM_PROJECT_POINT = 0x20003B,
    VX_KERNEL_EXT_ORV_DEPTH_FUSION = 0x20003C,
    VX_KERNEL_EXT_ORV_GEOM_DISTORT_POINT = 0x20003D,
    VX_KERNEL_EXT_ORV_GEOM_UNDISTORT_POINT = 0x20003E,
    VX_KERNEL_EXT_ORV_ICP_JACOBIAN_ERROR_SE3 = 0x20003F,
    VX_KERNEL_EXT_ORV_SWAP_CHROMA = 0x200040,
    VX_KERNEL_EXT_ORV_UPDATE_MOTION_HISTORY = 0x200041,
    VX_KERNEL_EXT_ORV_MEAN_SHIFT = 0x200042,
    VX_KERNEL_EXT_ORV_CON_ADA_TRACK = 0x200043,
    VX_KERNEL_EXT_ORV_CLUSTER_EUCLIDEAN = 0x200044,
    VX_KERNEL_EXT_ORV_SVM_PREDICT_2_CLASS = 0x200045,
    VX_KERNEL_EXT_ORV_DOT_PRODUCT = 0x200046,
    VX_KERNEL_EXT_ORV_BLOCK_DOT_PRODUCT = 0x200047,
    VX_KERNEL_EXT_ORV_BIT_COUNT = 0x200048,
    VX_KERNEL_EXT_ORV_OR = 0x200049,
    VX_KERNEL_EXT_ORV_HAMMING = 0x20004A,
    VX_KERNEL_EXT_ORV_ABS_DIFF = 0x20004B,
    VX_KERNEL_EXT_ORV_SET_ELEMENTS = 0x20004C,
    VX_KERNEL_EXT_ORV_ABS_DIFF_VALUE = 0x20004D,
    VX_KERNEL_EXT_ORV_SOLVER = 0x20004E,
    VX_KERNEL_EXT_ORV_SVD = 0x20004F,
    VX_KERNEL_EXT_ORV_JACOBIAN_SE2 = 0x200050,
    VX_KERNEL_EXT_ORV_SUM_OF_SQUARED_DIFFS = 0x200051,
    VX_KERNEL_EXT_ORV_TRANSPOSE = 0x200052,
    VX_KERNEL_EXT_ORV_FLIP = 0x200053,
    VX_KERNEL_EXT_ORV_ROTATE_IMAGE = 0x200054,
    VX_KERNEL_EXT_ORV_ADD_IMAGE = 0x200055,
    VX_KERNEL_EXT_ORV_ADD_SQUARED = 0x200056,
    VX_KERNEL_EXT_ORV_ADD_SCALAR = 0x200057,
    VX_KERNEL_EXT_ORV_MULTIPLY_SCALAR = 0x200058,
    VX_KERNEL_EXT_ORV_MATRIX_MULTIPLY = 0x200059,
    VX_KERNEL_EXT_ORV_ELEMENT_MULTIPLY = 0x20005A,
    VX_KERNEL_EXT_ORV_MIN_MAX_LOC = 0x20005B,
    VX_KERNEL_EXT_ORV_COLOR_CONVERT = 0x20005C
};

/* ---- Variants of the kernels -------------------------------------------------------------- */

enum vx_ext_ORV_filter_threshold_e {
    VX_EXT_ORV_THRESHOLD_BINARY = 0x201000, /* these two are types */
    VX_EXT_ORV_THRESHOLD_BINARY_INV,
    VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_3x3 = 0x201010, /* the others are methods */
    VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_5x5,
    VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_11x11,
    VX_EXT_ORV_THRESHOLD_ADAPTIVE_MEAN_3x3,
    VX_EXT_ORV_THRESHOLD_ADAPTIVE_MEAN_5x5,
    VX_EXT_ORV_THRESHOLD_ADAPTIVE_MEAN_11x11,
    VX_EXT_ORV_THRESHOLD_OTSU
};
enum vx_ext_ORV_segment_region_grow_e { VX_EXT_ORV_REGION_GROW_WHOLE = 0x202000, VX_EXT_ORV_REGION_GROW_SEEDS };
enum vx_ext_ORV_filter_bilateral_e {
    VX_EXT_ORV_BILATERAL_5x5 = 0x203000,
    VX_EXT_ORV_BILATERAL_7x7,
    VX_EXT_ORV_BILATERAL_9x9,
    VX_EXT_ORV_BILATERAL_RECURSIVE
};
enum vx_ext_ORV_filter_sobel_e { VX_EXT_ORV_SOBEL_3x3 = 0x204000, VX_EXT_ORV_SOBEL_5x5, VX_EXT_ORV_SOBEL_7x7 };
enum vx_ext_ORV_flood_fill_e {
    VX_EXT_ORV_FLOOD_FILL_SIMPLE = 0x205000, /* all other pixels become 0 */
    VX_EXT_ORV_FLOOD_FILL_MERGED             /* they are those of the source */
};
enum vx_ext_ORV_filter_gaussian_e { VX_EXT_ORV_GAUSSIAN_5x5 = 0x206000, VX_EXT_ORV_GAUSSIAN_11x11 };
enum vx_ext_ORV_filter_correlation_e { VX_EXT_ORV_CORRELATION_SEPARABLE = 0x207000, VX_EXT_ORV_CORRELATION_2D };
enum vx_ext_ORV_integrate_image_e {
    VX_EXT_ORV_INTEGRATE_IMAGE = 0x208000,
    VX_EXT_ORV_INTEGRATE_LINE, /* the first row in one pixel; with U16 sums only 64 columns */
    VX_EXT_ORV_INTEGRATE_PATCH,
    VX_EXT_ORV_INTEGRATE_TILTED /* by 45 degrees: the triangle above a pixel, with its tip there */
};
enum vx_ext_ORV_fft_e { VX_EXT_ORV_FFT_FORWARD = 0x209000, VX_EXT_ORV_FFT_INVERSE };
enum vx_ext_ORV_dct_e { VX_EXT_ORV_DCT_FORWARD = 0x20a000, VX_EXT_ORV_DCT_INVERSE };
enum vx_ext_ORV_downscale_e {
    VX_EXT_ORV_DOWNSCALE_GENERAL = 0x20b000, /* a mean of all pixels that a result covers */
    VX_EXT_ORV_DOWNSCALE_BY2_GAUSSIAN_5x5,   /* half an even width; an odd height may be rounded up or down */
    VX_EXT_ORV_DOWNSCALE_NEAREST,
    VX_EXT_ORV_DOWNSCALE_MN,             /* the mean of whole pixels, so some results cover one more than others */
    VX_EXT_ORV_DOWNSCALE_MN_INTERLEAVED, /* the same for two channels, a byte each, so U8 images have twice as many columns */
    VX_EXT_ORV_DOWNSCALE_BILINEAR
};
enum vx_ext_ORV_warp_affine_e {
    VX_EXT_ORV_WARP_AFFINE_8x8 = 0x20c000, /* a patch of 8 x 8 pixels */
    VX_EXT_ORV_WARP_AFFINE_PATCH,          /* a patch of the output's size */
    VX_EXT_ORV_WARP_AFFINE_3CHANNEL_BICUBIC
};
enum vx_ext_ORV_image_gradient_e {
    VX_EXT_ORV_GRADIENT_INTERLEAVED = 0x20d000, /* differences of neighbours */
    VX_EXT_ORV_GRADIENT_PLANAR,
    VX_EXT_ORV_GRADIENT_SOBEL_INTERLEAVED,
    VX_EXT_ORV_GRADIENT_SOBEL_PLANAR
};
/* The divisor of the variance: one less than the number of pixels, or their number. */
enum vx_ext_ORV_image_meanvariance_e { VX_EXT_ORV_VARIANCE_UNBIASED = 0x20e000, VX_EXT_ORV_VARIANCE_BIASED };
enum vx_ext_ORV_upscale_e {
    VX_EXT_ORV_UPSCALE_BY2_GAUSSIAN_5x5 = 0x20f000, /* twice the size, also in a larger output */
    VX_EXT_ORV_UPSCALE_POLY,
    VX_EXT_ORV_UPSCALE_POLY_INTERLEAVED /* two channels, a byte each */
};
enum vx_ext_ORV_corner_fast_e {
    VX_EXT_ORV_CORNER_FAST9 = 0x210000,
    VX_EXT_ORV_CORNER_FAST9_IN_MASK,
    VX_EXT_ORV_CORNER_FAST10,
    VX_EXT_ORV_CORNER_FAST10_IN_MASK
};
enum vx_ext_ORV_corner_harris_e {
    VX_EXT_ORV_CORNER_HARRIS = 0x211000,
    VX_EXT_ORV_CORNER_HARRIS_IN_MASK,
    VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE,
    VX_EXT_ORV_CORNER_HARRIS_SCORE
};
enum vx_ext_ORV_extract_hog_e {
    VX_EXT_ORV_HOG_NORM_L2 = 0x212000,
    VX_EXT_ORV_HOG_NORM_L2_HYS, /* clipped at 0.2 */
    VX_EXT_ORV_HOG_NORM_FHOG
};
enum vx_ext_ORV_mser_e {
    VX_EXT_ORV_MSER = 0x213000,
    VX_EXT_ORV_MSER_EXT,
    VX_EXT_ORV_MSER_NN8, /* these two also join pixels that touch at a corner */
    VX_EXT_ORV_MSER_EXT_NN8
};
enum vx_ext_ORV_ncc_patch_e { VX_EXT_ORV_NCC_PATCH_CIRCLE = 0x214000, VX_EXT_ORV_NCC_PATCH_SQUARE, VX_EXT_ORV_NCC_PATCH_RECT };
enum vx_ext_ORV_geom_get_transform_matrix_e {
    VX_EXT_ORV_GEOM_AFFINE_FIT = 0x215000,
    VX_EXT_ORV_GEOM_HOMOGRAPHY_FIT,
    VX_EXT_ORV_GEOM_HOMOGRAPHY_ROBUST_FIT
};
enum vx_ext_ORV_geom_evaluate_e {
    VX_EXT_ORV_GEOM_AFFINE_EVALUATE = 0x216000,
    VX_EXT_ORV_GEOM_HOMOGRAPHY_EVALUATE,
    VX_EXT_ORV_GEOM_POSE_EVALUATE
};
enum vx_ext_ORV_geom_pose_update_e { VX_EXT_ORV_GEOM_POSE_UPDATE = 0x217000, VX_EXT_ORV_GEOM_POSE_OPTIMIZE_GN };
enum vx_ext_ORV_svm_predict_2_class_e {
    VX_EXT_ORV_SVM_LINEAR = 0x218000,
    VX_EXT_ORV_SVM_POLYNOMIAL,
    VX_EXT_ORV_SVM_RBF,
    VX_EXT_ORV_SVM_SIGMOID
};
enum vx_ext_ORV_solver_e {
    VX_EXT_ORV_SOLVE_GENERAL = 0x21a000,
    VX_EXT_ORV_SOLVE_CHOLESKY,
    VX_EXT_ORV_SOLVE_LDL,
    VX_EXT_ORV_SOLVE_LU
};
/* Horizontal: left and right change places. */
enum vx_ext_ORV_flip_e { VX_EXT_ORV_FLIP_HORIZONTAL = 0x21b000, VX_EXT_ORV_FLIP_VERTICAL, VX_EXT_ORV_FLIP_BOTH };
enum vx_ext_ORV_rotate_image_e { VX_EXT_ORV_ROTATE_90 = 0x21c000, VX_EXT_ORV_ROTATE_180, VX_EXT_ORV_ROTATE_270 };

/* ---- Settings of the kernels -------------------------------------------------------------- */

typedef struct _vx_ext_ORV_region_grow_t {
    vx_uint32 threshold;       /* a pixel joins while it differs by less than this; for RGB a squared distance */
    vx_uint32 min_region_size; /* in pixels; only VX_EXT_ORV_REGION_GROW_WHOLE reads it */
    vx_array seeds;            /* x and y of each, VX_TYPE_UINT32; only VX_EXT_ORV_REGION_GROW_SEEDS reads these two */
    vx_uint8 compare_to_seed;  /* 0: compare with the neighbour that is already in */
} vx_ext_ORV_region_grow_t;

/* The end lies outside. Zeros stand for the whole image. */
typedef struct {
    vx_uint32 start_x, start_y, end_x, end_y;
    vx_enum estimator; /* of vx_ext_ORV_image_meanvariance_e */
} vx_ext_ORV_variance_t;

typedef struct {
    vx_uint32 area, average; /* number of pixels, and the mean of their values before */
    vx_uint32 rect_x, rect_y, rect_width, rect_height;
} vx_ext_ORV_connected_component_t;

/* Sizes in pixels. */
typedef struct {
    vx_uint32 cell_size, block_size, block_step, num_bins;
    vx_enum method; /* of vx_ext_ORV_extract_hog_e */
} vx_ext_ORV_hog_config_t;

typedef struct {
    vx_uint32 delta;                       /* 1 to 255 */
    vx_uint32 minArea, maxArea;            /* in pixels */
    vx_float32 maxVariation, minDiversity; /* usually 0.25 and 0.2 */
} vx_ext_ORV_mser_config_t;

/* Only VX_EXT_ORV_CORNER_HARRIS_SCORE reads "score", the other detectors read "plain". */
typedef union _vx_ext_ORV_harris_corner_t {
    struct {
        vx_float32 threshold, sensitivity; /* the second is usually 0.04 to 0.06 */
        vx_uint32 kernelSize;              /* of the gradients: 3, 5 or 7, for responses 1, 1000 or 1,000,000 times as large */
        vx_uint32 blockSize, nmsEnabled;
        vx_float32 minDistance;      /* with nmsEnabled: the side of a square in which only the best corner stays */
        vx_uint32 normalizeResponse; /* not 0: responses go from 0 to 255 */
    } score;
    struct {
        vx_int32 threshold; /* 100,000 suits photographs, or 1000 with VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE */
        vx_uint32
            border; /* pixels along the edges that are left out: at least 5, always 2 with VX_EXT_ORV_CORNER_HARRIS_ADAPTIVE */
    } plain;
} vx_ext_ORV_harris_corner_t;

/* The sides of the area in which a patch is searched. The width is the side of VX_EXT_ORV_NCC_PATCH_SQUARE, at most 11, and the
   radius of VX_EXT_ORV_NCC_PATCH_CIRCLE, at most 5. */
typedef struct _vx_ext_ORV_ncc_search_range_t {
    vx_uint32 search_width, search_height;
} vx_ext_ORV_ncc_search_range_t;

/* A search ends after so many steps, or with a step that is shorter than epsilon pixels. Steps are whole pixels, and the last
   ones may go to and fro, so 2 is usual. */
typedef struct {
    vx_int32 max_iterations; /* a negative number stands for 10000 */
    vx_float32 epsilon;
} vx_ext_ORV_term_criteria_t;

/* Pairs of points, one in each row of the matrices, and the numbers of the pairs that count (VX_TYPE_UINT16), also if these are
   all. The caller keeps its references. */
typedef struct {
    vx_matrix from_points, to_points;
    vx_array indices;
} vx_ext_ORV_correspondences_t;

#endif
