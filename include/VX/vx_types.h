/* The types and constants of the graph API. */
#ifndef VX_TYPES_H
#define VX_TYPES_H

#include <stddef.h>
#include <stdint.h>

#define VX_EXPORT __attribute__((visibility("default")))
/* Functions that the library exports, with C linkage. */
#ifdef __cplusplus
#define VX_API extern "C" VX_EXPORT
#else
#define VX_API extern VX_EXPORT
#endif
/* Portable programs write these into their own functions. */
#define VX_API_ENTRY
#define VX_API_CALL
#define VX_CALLBACK

/* ---- Base types --------------------------------------------------------------------------- */

typedef char vx_char;
typedef int8_t vx_int8;
typedef uint8_t vx_uint8;
typedef int16_t vx_int16;
typedef uint16_t vx_uint16;
typedef int32_t vx_int32;
typedef uint32_t vx_uint32;
typedef int64_t vx_int64;
typedef uint64_t vx_uint64;
typedef float vx_float32;
typedef double vx_float64;
typedef size_t vx_size;

typedef vx_int32 vx_enum;
typedef vx_enum vx_bool;
typedef vx_enum vx_status;
typedef vx_enum vx_action;
typedef vx_uint32 vx_df_image; /* four characters, the first in the lowest byte */
typedef vx_uint32 vx_bitfield;
typedef uintptr_t vx_map_id;

enum vx_bool_e { vx_false_e, vx_true_e };

/* ---- Handles ------------------------------------------------------------------------------ */

/* Every handle but vx_meta_format may be cast to vx_reference and back. */
typedef struct _vx_reference* vx_reference;
typedef struct _vx_context* vx_context;
typedef struct _vx_graph* vx_graph;
typedef struct _vx_node* vx_node;
typedef struct _vx_kernel* vx_kernel;
typedef struct _vx_parameter* vx_parameter;
typedef struct _vx_delay* vx_delay;
typedef struct _vx_lut* vx_lut;
typedef struct _vx_distribution* vx_distribution;
typedef struct _vx_pyramid* vx_pyramid;
typedef struct _vx_threshold* vx_threshold;
typedef struct _vx_matrix* vx_matrix;
typedef struct _vx_convolution* vx_convolution;
typedef struct _vx_scalar* vx_scalar;
typedef struct _vx_array* vx_array;
typedef struct _vx_image* vx_image;
typedef struct _vx_remap* vx_remap;
typedef struct _vx_object_array* vx_object_array;
typedef struct _vx_tensor_t* vx_tensor;
typedef struct _vx_meta_format* vx_meta_format;

/* ---- Numbers ------------------------------------------------------------------------------ */

/* Kernels, attributes and enumerations are numbered by vendor. These macros begin ranges of a program's own:
   enum { MY_KERNEL = VX_KERNEL_BASE(VX_ID_USER, 1) }; */
#define VX_ID_KHRONOS 0x000
#define VX_ID_ORV 0x002
#define VX_ID_USER 0xffe
#define VX_ID_MAX 0xfff
#define VX_ID_DEFAULT VX_ID_MAX
#define VX_LIBRARY_KHR_BASE 0x0

#define VX_KERNEL_BASE(vendor, library) ((vx_enum)((vx_uint32)(vendor) << 20 | (vx_uint32)(library) << 12))
#define VX_ENUM_BASE(vendor, enumeration) ((vx_enum)((vx_uint32)(vendor) << 20 | (vx_uint32)(enumeration) << 12))
#define VX_ATTRIBUTE_BASE(vendor, type) ((vx_enum)((vx_uint32)(vendor) << 20 | (vx_uint32)(type) << 8))
#define VX_DF_IMAGE(a, b, c, d) ((vx_uint32)(a) | (vx_uint32)(b) << 8 | (vx_uint32)(c) << 16 | (vx_uint32)(d) << 24)

#define VX_VERSION_1_2 0x0102
#define VX_VERSION VX_VERSION_1_2

#define VX_MAX_KERNEL_NAME 256 /* these four count the final zero */
#define VX_MAX_LOG_MESSAGE_LEN 1024
#define VX_MAX_IMPLEMENTATION_NAME 64
#define VX_MAX_REFERENCE_NAME 64

#define VX_SCALE_UNITY 1024 /* scale_x and scale_y of a plane at full resolution */
#define VX_SCALE_PYRAMID_HALF 0.5f
#define VX_SCALE_PYRAMID_ORB 0.8408964f /* 2 to the power of -1/4 */

enum vx_enum_e {
    VX_ENUM_DIRECTION,
    VX_ENUM_ACTION,
    VX_ENUM_HINT,
    VX_ENUM_DIRECTIVE,
    VX_ENUM_INTERPOLATION,
    VX_ENUM_OVERFLOW,
    VX_ENUM_COLOR_SPACE,
    VX_ENUM_COLOR_RANGE,
    VX_ENUM_PARAMETER_STATE,
    VX_ENUM_CHANNEL,
    VX_ENUM_CONVERT_POLICY,
    VX_ENUM_THRESHOLD_TYPE,
    VX_ENUM_BORDER,
    VX_ENUM_COMPARISON,
    VX_ENUM_MEMORY_TYPE,
    VX_ENUM_TERM_CRITERIA,
    VX_ENUM_NORM_TYPE,
    VX_ENUM_ACCESSOR,
    VX_ENUM_ROUND_POLICY,
    VX_ENUM_TARGET,
    VX_ENUM_BORDER_POLICY,
    VX_ENUM_GRAPH_STATE,
    VX_ENUM_NONLINEAR,
    VX_ENUM_PATTERN,
    VX_ENUM_LBP_FORMAT,
    VX_ENUM_COMP_METRIC,
    VX_ENUM_SCALAR_OPERATION = 0x20
};

enum vx_status_e {
    VX_STATUS_MIN = -25,
    VX_ERROR_REFERENCE_NONZERO = -24,
    VX_ERROR_MULTIPLE_WRITERS = -23,
    VX_ERROR_GRAPH_ABANDONED = -22,
    VX_ERROR_GRAPH_SCHEDULED = -21,
    VX_ERROR_INVALID_SCOPE = -20,
    VX_ERROR_INVALID_NODE = -19,
    VX_ERROR_INVALID_GRAPH = -18,
    VX_ERROR_INVALID_TYPE = -17,
    VX_ERROR_INVALID_VALUE = -16,
    VX_ERROR_INVALID_DIMENSION = -15,
    VX_ERROR_INVALID_FORMAT = -14,
    VX_ERROR_INVALID_LINK = -13,
    VX_ERROR_INVALID_REFERENCE = -12, /* a null handle, or one of another type */
    VX_ERROR_INVALID_MODULE = -11,
    VX_ERROR_INVALID_PARAMETERS = -10,
    VX_ERROR_OPTIMIZED_AWAY = -9, /* a virtual object has no memory that a program can reach */
    VX_ERROR_NO_MEMORY = -8,
    VX_ERROR_NO_RESOURCES = -7,
    VX_ERROR_NOT_COMPATIBLE = -6,
    VX_ERROR_NOT_ALLOCATED = -5,
    VX_ERROR_NOT_SUFFICIENT = -4,
    VX_ERROR_NOT_SUPPORTED = -3,
    VX_ERROR_NOT_IMPLEMENTED = -2,
    VX_FAILURE = -1,
    VX_SUCCESS = 0
};

/* The types of scalars, array items and objects. */
enum vx_type_e {
    VX_TYPE_INVALID,
    VX_TYPE_CHAR,
    VX_TYPE_INT8,
    VX_TYPE_UINT8,
    VX_TYPE_INT16,
    VX_TYPE_UINT16,
    VX_TYPE_INT32,
    VX_TYPE_UINT32,
    VX_TYPE_INT64,
    VX_TYPE_UINT64,
    VX_TYPE_FLOAT32,
    VX_TYPE_FLOAT64,
    VX_TYPE_ENUM,
    VX_TYPE_SIZE,
    VX_TYPE_DF_IMAGE,
    VX_TYPE_FLOAT16, /* no object takes it */
    VX_TYPE_BOOL,

    VX_TYPE_RECTANGLE = 0x20,
    VX_TYPE_KEYPOINT,
    VX_TYPE_COORDINATES2D,
    VX_TYPE_COORDINATES3D,
    VX_TYPE_COORDINATES2DF,
    VX_TYPE_HOG_PARAMS = 0x28,
    VX_TYPE_HOUGH_LINES_PARAMS,
    VX_TYPE_LINE_2D,
    VX_TYPE_TENSOR_MATRIX_MULTIPLY_PARAMS,
    VX_TYPE_USER_STRUCT_START = 0x100, /* vxRegisterUserStruct counts up from here */
    VX_TYPE_VENDOR_STRUCT_START = 0x400,

    VX_TYPE_REFERENCE = 0x800, /* as the type of a kernel's parameter: any object */
    VX_TYPE_CONTEXT,
    VX_TYPE_GRAPH,
    VX_TYPE_NODE,
    VX_TYPE_KERNEL,
    VX_TYPE_PARAMETER,
    VX_TYPE_DELAY,
    VX_TYPE_LUT,
    VX_TYPE_DISTRIBUTION,
    VX_TYPE_PYRAMID,
    VX_TYPE_THRESHOLD,
    VX_TYPE_MATRIX,
    VX_TYPE_CONVOLUTION,
    VX_TYPE_SCALAR,
    VX_TYPE_ARRAY,
    VX_TYPE_IMAGE,
    VX_TYPE_REMAP,
    VX_TYPE_ERROR,
    VX_TYPE_META_FORMAT,
    VX_TYPE_OBJECT_ARRAY,
    VX_TYPE_TENSOR = 0x815,
    VX_TYPE_VENDOR_OBJECT_START = 0xc00
};

/* NV12, NV21 and IYUV need even widths and heights, UYVY and YUYV even widths. vx_ext_orv.h has more formats. */
enum vx_df_image_e {
    VX_DF_IMAGE_VIRT = VX_DF_IMAGE('V', 'I', 'R', 'T'), /* of a virtual image: whatever its writer makes */
    VX_DF_IMAGE_RGB = VX_DF_IMAGE('R', 'G', 'B', '2'),
    VX_DF_IMAGE_RGBX = VX_DF_IMAGE('R', 'G', 'B', 'A'),
    VX_DF_IMAGE_NV12 = VX_DF_IMAGE('N', 'V', '1', '2'), /* a plane of Y, and one of U and V in turns for 2 x 2 pixels */
    VX_DF_IMAGE_NV21 = VX_DF_IMAGE('N', 'V', '2', '1'), /* the same with V before U */
    VX_DF_IMAGE_UYVY = VX_DF_IMAGE('U', 'Y', 'V', 'Y'), /* one plane; a U and a V for two pixels of a row */
    VX_DF_IMAGE_YUYV = VX_DF_IMAGE('Y', 'U', 'Y', 'V'),
    VX_DF_IMAGE_IYUV = VX_DF_IMAGE('I', 'Y', 'U', 'V'), /* three planes; a U and a V for 2 x 2 pixels */
    VX_DF_IMAGE_YUV4 = VX_DF_IMAGE('Y', 'U', 'V', '4'), /* three planes of one size */
    VX_DF_IMAGE_U8 = VX_DF_IMAGE('U', '0', '0', '8'),
    VX_DF_IMAGE_U16 = VX_DF_IMAGE('U', '0', '1', '6'),
    VX_DF_IMAGE_S16 = VX_DF_IMAGE('S', '0', '1', '6'),
    VX_DF_IMAGE_U32 = VX_DF_IMAGE('U', '0', '3', '2'),
    VX_DF_IMAGE_S32 = VX_DF_IMAGE('S', '0', '3', '2')
};

/* ---- Enumerations ------------------------------------------------------------------------- */

enum vx_direction_e { VX_INPUT, VX_OUTPUT, VX_BIDIRECTIONAL };
enum vx_action_e { VX_ACTION_CONTINUE = 0x1000, VX_ACTION_ABANDON };
enum vx_hint_e { VX_HINT_PERFORMANCE_DEFAULT = 0x2001, VX_HINT_PERFORMANCE_LOW_POWER, VX_HINT_PERFORMANCE_HIGH_SPEED };
enum vx_directive_e {
    VX_DIRECTIVE_DISABLE_LOGGING = 0x3000,
    VX_DIRECTIVE_ENABLE_LOGGING,
    VX_DIRECTIVE_DISABLE_PERFORMANCE,
    VX_DIRECTIVE_ENABLE_PERFORMANCE
};
enum vx_interpolation_type_e { VX_INTERPOLATION_NEAREST_NEIGHBOR = 0x4000, VX_INTERPOLATION_BILINEAR, VX_INTERPOLATION_AREA };
/* What Y, U and V mean. New images have BT.709, cameras usually deliver BT.601; vxColorConvertNode makes the difference. Both
   kinds of BT.601 are the same. */
enum vx_color_space_e {
    VX_COLOR_SPACE_NONE = 0x6000,
    VX_COLOR_SPACE_BT601_525,
    VX_COLOR_SPACE_BT601_625,
    VX_COLOR_SPACE_BT709,
    VX_COLOR_SPACE_DEFAULT = VX_COLOR_SPACE_BT709
};
/* Without effect: conversions always take the full range. */
enum vx_channel_range_e { VX_CHANNEL_RANGE_FULL = 0x7000, VX_CHANNEL_RANGE_RESTRICTED };
enum vx_parameter_state_e { VX_PARAMETER_STATE_REQUIRED = 0x8000, VX_PARAMETER_STATE_OPTIONAL };
enum vx_channel_e {
    VX_CHANNEL_0 = 0x9000, /* no function takes these four */
    VX_CHANNEL_1,
    VX_CHANNEL_2,
    VX_CHANNEL_3,
    VX_CHANNEL_R = 0x9010,
    VX_CHANNEL_G,
    VX_CHANNEL_B,
    VX_CHANNEL_A,
    VX_CHANNEL_Y,
    VX_CHANNEL_U,
    VX_CHANNEL_V
};
/* What happens to results that the output's type cannot hold. */
enum vx_convert_policy_e { VX_CONVERT_POLICY_WRAP = 0xa000, VX_CONVERT_POLICY_SATURATE };
enum vx_threshold_type_e { VX_THRESHOLD_TYPE_BINARY = 0xb000, VX_THRESHOLD_TYPE_RANGE };
/* The pixels beyond an image's edge. New nodes and contexts have VX_BORDER_UNDEFINED; vx_nodes.h says what filters do then. */
enum vx_border_e { VX_BORDER_UNDEFINED = 0xc000, VX_BORDER_CONSTANT, VX_BORDER_REPLICATE };
enum vx_memory_type_e { VX_MEMORY_TYPE_NONE = 0xe000, VX_MEMORY_TYPE_HOST };
enum vx_termination_criteria_e { VX_TERM_CRITERIA_ITERATIONS = 0xf000, VX_TERM_CRITERIA_EPSILON, VX_TERM_CRITERIA_BOTH };
enum vx_norm_type_e { VX_NORM_L1 = 0x10000, VX_NORM_L2 };
enum vx_accessor_e { VX_READ_ONLY = 0x11001, VX_WRITE_ONLY, VX_READ_AND_WRITE };
enum vx_round_policy_e { VX_ROUND_POLICY_TO_ZERO = 0x12001, VX_ROUND_POLICY_TO_NEAREST_EVEN };
enum vx_target_e { VX_TARGET_ANY = 0x13000, VX_TARGET_STRING };
enum vx_border_policy_e { VX_BORDER_POLICY_DEFAULT_TO_UNDEFINED = 0x14000, VX_BORDER_POLICY_RETURN_ERROR };
enum vx_graph_state_e {
    VX_GRAPH_STATE_UNVERIFIED = 0x15000,
    VX_GRAPH_STATE_VERIFIED,
    VX_GRAPH_STATE_RUNNING,
    VX_GRAPH_STATE_ABANDONED,
    VX_GRAPH_STATE_COMPLETED
};
enum vx_non_linear_filter_e { VX_NONLINEAR_FILTER_MEDIAN = 0x16000, VX_NONLINEAR_FILTER_MIN, VX_NONLINEAR_FILTER_MAX };
enum vx_pattern_e { VX_PATTERN_BOX = 0x17000, VX_PATTERN_CROSS, VX_PATTERN_DISK, VX_PATTERN_OTHER };
enum vx_lbp_format_e { VX_LBP = 0x18000, VX_MLBP, VX_ULBP };
enum vx_comp_metric_e {
    VX_COMPARE_HAMMING = 0x19000,
    VX_COMPARE_L1,
    VX_COMPARE_L2,
    VX_COMPARE_CCORR,
    VX_COMPARE_L2_NORM,
    VX_COMPARE_CCORR_NORM
};
enum vx_scalar_operation_e {
    VX_SCALAR_OP_AND = 0x20000,
    VX_SCALAR_OP_OR,
    VX_SCALAR_OP_XOR,
    VX_SCALAR_OP_NAND,
    VX_SCALAR_OP_EQUAL,
    VX_SCALAR_OP_NOTEQUAL,
    VX_SCALAR_OP_LESS,
    VX_SCALAR_OP_LESSEQ,
    VX_SCALAR_OP_GREATER,
    VX_SCALAR_OP_GREATEREQ,
    VX_SCALAR_OP_ADD,
    VX_SCALAR_OP_SUBTRACT,
    VX_SCALAR_OP_MULTIPLY,
    VX_SCALAR_OP_DIVIDE,
    VX_SCALAR_OP_MODULUS,
    VX_SCALAR_OP_MIN,
    VX_SCALAR_OP_MAX
};
enum vx_map_flag_e { VX_NOGAP_X = 1 };

/* ---- Structures --------------------------------------------------------------------------- */

/* The end lies outside. */
typedef struct _vx_rectangle_t {
    vx_uint32 start_x, start_y, end_x, end_y;
} vx_rectangle_t;

typedef struct _vx_coordinates2d_t {
    vx_uint32 x, y;
} vx_coordinates2d_t;

typedef struct _vx_coordinates2df_t {
    vx_float32 x, y;
} vx_coordinates2df_t;

typedef struct _vx_coordinates3d_t {
    vx_uint32 x, y, z;
} vx_coordinates3d_t;

typedef struct _vx_line2d_t {
    vx_float32 start_x, start_y, end_x, end_y;
} vx_line2d_t;

/* The library sets scale, orientation and error to 0, and the strength of tracked points, too. */
typedef struct _vx_keypoint_t {
    vx_int32 x, y;
    vx_float32 strength, scale, orientation;
    vx_int32 tracking_status; /* 0: the point was lost */
    vx_float32 error;
} vx_keypoint_t;

/* How a plane lies in memory. Strides are in bytes, from one sample to the next and from row to row, and may be negative. The
   second plane of NV12 has a sample of 2 bytes for 2 x 2 pixels, so its stride_x is 2. */
typedef struct _vx_imagepatch_addressing_t {
    vx_uint32 dim_x, dim_y; /* in pixels of the image */
    vx_int32 stride_x, stride_y;
    vx_uint32 scale_x, scale_y; /* samples for each VX_SCALE_UNITY pixels */
    vx_uint32 step_x, step_y;   /* pixels for each sample */
} vx_imagepatch_addressing_t;

/* For formats without a member, such as VX_DF_IMAGE_ORV_F32, copy the number to the start. */
typedef union _vx_pixel_value_t {
    vx_uint8 RGB[3];
    vx_uint8 RGBX[4];
    vx_uint8 YUV[3];
    vx_uint8 U8;
    vx_uint16 U16;
    vx_int16 S16;
    vx_uint32 U32;
    vx_int32 S32;
    vx_uint64 reserved[2];
} vx_pixel_value_t;

typedef struct _vx_border_t {
    vx_enum mode;                    /* of vx_border_e */
    vx_pixel_value_t constant_value; /* its member U8, whatever the image's format */
} vx_border_t;

/* Times in nanoseconds of the monotonic clock. */
typedef struct _vx_perf_t {
    vx_uint64 tmp;           /* duration of the last run */
    vx_uint64 beg, end;      /* when the last run began and ended */
    vx_uint64 sum, avg, min; /* of all durations */
    vx_uint64 num;           /* of runs */
    vx_uint64 max;
} vx_perf_t;

typedef struct _vx_kernel_info_t {
    vx_enum enumeration;
    vx_char name[VX_MAX_KERNEL_NAME];
} vx_kernel_info_t;

/* Sizes in pixels. */
typedef struct _vx_hog_t {
    vx_int32 cell_width, cell_height;
    vx_int32 block_width, block_height, block_stride;
    vx_int32 num_bins;
    vx_int32 window_width, window_height, window_stride;
    vx_float32 threshold; /* the most that one cell adds to a feature */
} vx_hog_t;

/* Lengths in pixels, angles in radians. */
typedef struct _vx_hough_lines_p_t {
    vx_float32 rho, theta;                     /* steps of the search, above 0 */
    vx_int32 threshold, line_length, line_gap; /* the threshold: how many pixels have to lie on a line */
    vx_float32 theta_max, theta_min;           /* not used */
} vx_hough_lines_p_t;

typedef struct _vx_tensor_matrix_multiply_params_t {
    vx_bool transpose_input1, transpose_input2, transpose_input3;
} vx_tensor_matrix_multiply_params_t;

/* ---- Functions that a program hands over -------------------------------------------------- */

/* The work of a user kernel. Parameters that are not bound are null. */
typedef vx_status (*vx_kernel_f)(vx_node node, const vx_reference* parameters, vx_uint32 num);
typedef vx_status (*vx_kernel_initialize_f)(vx_node node, const vx_reference* parameters, vx_uint32 num);
typedef vx_status (*vx_kernel_deinitialize_f)(vx_node node, const vx_reference* parameters, vx_uint32 num);

/* Checks a node's inputs and describes each output in the meta format of the same index. */
typedef vx_status (*vx_kernel_validate_f)(vx_node node, const vx_reference parameters[], vx_uint32 num, vx_meta_format metas[]);
/* The same for one parameter at a time, for vxAddKernel. */
typedef vx_status (*vx_kernel_input_validate_f)(vx_node node, vx_uint32 index);
typedef vx_status (*vx_kernel_output_validate_f)(vx_node node, vx_uint32 index, vx_meta_format meta);

/* The value of VX_VALID_RECT_CALLBACK: gets the valid regions of all images that the node reads, or the whole output if it
   reads none, and sets that of the output with this index in output_valid[0]. To the region of an image that the node updates
   it is added, as by vxSetImageValidRectangle. It is asked when the graph is verified, and before each scheduled run. */
typedef vx_status (*vx_kernel_image_valid_rectangle_f)(vx_node node, vx_uint32 index, const vx_rectangle_t* const input_valid[],
                                                       vx_rectangle_t* const output_valid[]);

/* Called when a node has run. VX_ACTION_ABANDON ends the graph's run with VX_ERROR_GRAPH_ABANDONED. */
typedef vx_action (*vx_nodecomplete_f)(vx_node node);
typedef void (*vx_log_callback_f)(vx_context context, vx_reference ref, vx_status status, const vx_char string[]);

/* ---- Attributes --------------------------------------------------------------------------- */

/* The comments name the type of each value. A query takes exactly its size and memory aligned for it. Attributes marked
   with * can be set. */

enum vx_reference_attribute_e {                               /* of every object */
                                VX_REFERENCE_COUNT = 0x80000, /* vx_uint32 */
                                VX_REFERENCE_TYPE,            /* vx_enum */
                                VX_REFERENCE_NAME /* const vx_char*, valid until the name changes or the object goes */
};

enum vx_context_attribute_e {
    VX_CONTEXT_VENDOR_ID = 0x80100,               /* vx_uint16 */
    VX_CONTEXT_VERSION,                           /* vx_uint16 */
    VX_CONTEXT_UNIQUE_KERNELS,                    /* vx_uint32 */
    VX_CONTEXT_MODULES,                           /* vx_uint32 */
    VX_CONTEXT_REFERENCES,                        /* vx_uint32 */
    VX_CONTEXT_IMPLEMENTATION,                    /* vx_char[VX_MAX_IMPLEMENTATION_NAME] */
    VX_CONTEXT_EXTENSIONS_SIZE,                   /* vx_size, without the final zero */
    VX_CONTEXT_EXTENSIONS,                        /* vx_char[] */
    VX_CONTEXT_CONVOLUTION_MAX_DIMENSION,         /* vx_size */
    VX_CONTEXT_OPTICAL_FLOW_MAX_WINDOW_DIMENSION, /* vx_size */
    VX_CONTEXT_IMMEDIATE_BORDER,                  /* vx_border_t, * */
    VX_CONTEXT_UNIQUE_KERNEL_TABLE,               /* vx_kernel_info_t[VX_CONTEXT_UNIQUE_KERNELS] */
    VX_CONTEXT_IMMEDIATE_BORDER_POLICY,           /* vx_enum */
    VX_CONTEXT_NONLINEAR_MAX_DIMENSION,           /* not supported */
    VX_CONTEXT_MAX_TENSOR_DIMS                    /* vx_size */
};

enum vx_graph_attribute_e {
    VX_GRAPH_NUMNODES = 0x80200, /* vx_uint32 */
    VX_GRAPH_STATUS,             /* vx_status */
    VX_GRAPH_PERFORMANCE,        /* vx_perf_t */
    VX_GRAPH_NUMPARAMETERS,      /* vx_uint32 */
    VX_GRAPH_STATE               /* vx_enum of vx_graph_state_e; a program may ask for it instead of waiting */
};

enum vx_node_attribute_e {
    VX_NODE_STATUS = 0x80300, /* vx_status: of the last run, or why the graph was refused since */
    VX_NODE_PERFORMANCE,      /* vx_perf_t */
    VX_NODE_BORDER,           /* vx_border_t, * */
    VX_NODE_LOCAL_DATA_SIZE,  /* vx_size, * */
    VX_NODE_LOCAL_DATA_PTR,   /* void*, * */
    VX_NODE_PARAMETERS,       /* vx_uint32 */
    VX_NODE_IS_REPLICATED,    /* not supported, like the next two */
    VX_NODE_REPLICATE_FLAGS,
    VX_NODE_VALID_RECT_RESET
};

enum vx_kernel_attribute_e {
    VX_KERNEL_PARAMETERS = 0x80400, /* vx_uint32 */
    VX_KERNEL_NAME,                 /* vx_char[VX_MAX_KERNEL_NAME] */
    VX_KERNEL_ENUM,                 /* vx_enum */
    VX_KERNEL_LOCAL_DATA_SIZE,      /* vx_size, *; new nodes have it, and keep it unless it is 0 */
    VX_KERNEL_LOCAL_DATA_PTR        /* void*, *; the same */
};

enum vx_parameter_attribute_e {
    VX_PARAMETER_INDEX = 0x80500, /* vx_uint32 */
    VX_PARAMETER_DIRECTION,       /* vx_enum of vx_direction_e */
    VX_PARAMETER_TYPE,            /* vx_enum of vx_type_e */
    VX_PARAMETER_STATE,           /* vx_enum of vx_parameter_state_e */
    VX_PARAMETER_REF              /* vx_reference or null; the caller releases it */
};

enum vx_delay_attribute_e {
    VX_DELAY_TYPE = 0x80600, /* vx_enum of vx_type_e */
    VX_DELAY_SLOTS           /* vx_size */
};

enum vx_lut_attribute_e {
    VX_LUT_TYPE = 0x80700, /* vx_enum: VX_TYPE_UINT8 or VX_TYPE_INT16 */
    VX_LUT_COUNT,          /* vx_size, entries */
    VX_LUT_SIZE,           /* vx_size, bytes */
    VX_LUT_OFFSET          /* vx_uint32, the entry for the value 0 */
};

enum vx_distribution_attribute_e {
    VX_DISTRIBUTION_DIMENSIONS = 0x80800, /* vx_size */
    VX_DISTRIBUTION_OFFSET,               /* vx_int32, the first value that is counted */
    VX_DISTRIBUTION_RANGE,                /* vx_uint32, how many values are counted */
    VX_DISTRIBUTION_BINS,                 /* vx_size */
    VX_DISTRIBUTION_WINDOW,               /* vx_uint32, values in each bin */
    VX_DISTRIBUTION_SIZE                  /* vx_size, bytes */
};

enum vx_pyramid_attribute_e {
    VX_PYRAMID_LEVELS = 0x80900, /* vx_size */
    VX_PYRAMID_SCALE,            /* vx_float32 */
    VX_PYRAMID_WIDTH,            /* vx_uint32, of the largest level */
    VX_PYRAMID_HEIGHT,           /* vx_uint32 */
    VX_PYRAMID_FORMAT            /* vx_df_image */
};

enum vx_threshold_attribute_e {
    VX_THRESHOLD_TYPE = 0x80a00,  /* vx_enum of vx_threshold_type_e, * */
    VX_THRESHOLD_THRESHOLD_VALUE, /* vx_int32, * */
    VX_THRESHOLD_THRESHOLD_LOWER, /* vx_int32, * */
    VX_THRESHOLD_THRESHOLD_UPPER, /* vx_int32, * */
    VX_THRESHOLD_TRUE_VALUE,      /* vx_int32, * */
    VX_THRESHOLD_FALSE_VALUE,     /* vx_int32, * */
    VX_THRESHOLD_DATA_TYPE,       /* vx_enum of vx_type_e */
    VX_THRESHOLD_INPUT_FORMAT,    /* vx_df_image, * */
    VX_THRESHOLD_OUTPUT_FORMAT    /* vx_df_image, * */
};

enum vx_matrix_attribute_e {
    VX_MATRIX_TYPE = 0x80b00, /* vx_enum of vx_type_e */
    VX_MATRIX_ROWS,           /* vx_size */
    VX_MATRIX_COLUMNS,        /* vx_size */
    VX_MATRIX_SIZE,           /* vx_size, bytes */
    VX_MATRIX_ORIGIN,         /* vx_coordinates2d_t */
    VX_MATRIX_PATTERN         /* vx_enum of vx_pattern_e */
};

enum vx_convolution_attribute_e {
    VX_CONVOLUTION_ROWS = 0x80c00, /* vx_size */
    VX_CONVOLUTION_COLUMNS,        /* vx_size */
    VX_CONVOLUTION_SCALE,          /* vx_uint32, *; results are divided by it */
    VX_CONVOLUTION_SIZE            /* vx_size, bytes */
};

enum vx_scalar_attribute_e {
    VX_SCALAR_TYPE = 0x80d00 /* vx_enum of vx_type_e */
};

enum vx_array_attribute_e {
    VX_ARRAY_ITEMTYPE = 0x80e00, /* vx_enum of vx_type_e */
    VX_ARRAY_NUMITEMS,           /* vx_size */
    VX_ARRAY_CAPACITY,           /* vx_size, items */
    VX_ARRAY_ITEMSIZE            /* vx_size, bytes */
};

enum vx_image_attribute_e {
    VX_IMAGE_WIDTH = 0x80f00, /* vx_uint32 */
    VX_IMAGE_HEIGHT,          /* vx_uint32 */
    VX_IMAGE_FORMAT,          /* vx_df_image */
    VX_IMAGE_PLANES,          /* vx_size */
    VX_IMAGE_SPACE,           /* vx_enum of vx_color_space_e, * */
    VX_IMAGE_RANGE,           /* vx_enum of vx_channel_range_e, * */
    VX_IMAGE_SIZE,            /* vx_size, bytes; 0 for a part of another image and for memory of the program */
    VX_IMAGE_MEMORY_TYPE      /* vx_enum of vx_memory_type_e */
};

enum vx_remap_attribute_e {
    VX_REMAP_SOURCE_WIDTH = 0x81000, /* vx_uint32 */
    VX_REMAP_SOURCE_HEIGHT,          /* vx_uint32 */
    VX_REMAP_DESTINATION_WIDTH,      /* vx_uint32 */
    VX_REMAP_DESTINATION_HEIGHT      /* vx_uint32 */
};

enum vx_meta_valid_rect_attribute_e {                                           /* of meta formats only */
                                      VX_META_FORMAT_DELTA_RECTANGLE = 0x81200, /* vx_rectangle_t, *; not used */
                                      VX_VALID_RECT_CALLBACK                    /* vx_kernel_image_valid_rectangle_f, * */
};

enum vx_object_array_attribute_e {
    VX_OBJECT_ARRAY_ITEMTYPE = 0x81300, /* vx_enum of vx_type_e */
    VX_OBJECT_ARRAY_NUMITEMS            /* vx_size */
};

enum vx_tensor_attribute_e {
    VX_TENSOR_NUMBER_OF_DIMS = 0x81500, /* vx_size */
    VX_TENSOR_DIMS,                     /* vx_size[VX_TENSOR_NUMBER_OF_DIMS] */
    VX_TENSOR_DATA_TYPE,                /* vx_enum of vx_type_e */
    VX_TENSOR_FIXED_POINT_POSITION      /* vx_int8 */
};

#endif
