/* The enumerations and records that vision functions take and return. */
#ifndef ZEL_TYPES_H
#define ZEL_TYPES_H

#include <stddef.h>
#include <stdint.h>

/* Functions that the library exports, with C linkage. Those that are ZEL_CPP_API exist for C++ only. */
#ifdef __cplusplus
#define ZEL_API extern "C" __attribute__((visibility("default")))
#define ZEL_CPP_API __attribute__((visibility("default")))
#else
#define ZEL_API extern __attribute__((visibility("default")))
#endif

/* Enumerations are types of their own in C++ and plain 32-bit integers in C. */
#ifdef __cplusplus
#define ZEL_ENUM(name) enum name : uint32_t
#else
#define ZEL_ENUM(name)     \
    typedef uint32_t name; \
    enum
#endif

ZEL_ENUM(zelStatus){
    ZELVI_SUCCESS = 0,
    ZELVI_ERROR_FAILURE = 1,
    ZELVI_ERROR_BAD_PARAMETER = 3,
    ZELVI_ERROR_NO_MEMORY = 5,
    ZELVI_ERROR_UNSUPPORTED_MODE = 6,  /* or no DSP domain */
    ZELVI_ERROR_REMOTE_FAILED = 0x8000 /* the DSP did not run the function */
};

/* What the library tries to save when it chooses an implementation for each function. */
ZEL_ENUM(zelOperationMode){ZELVI_OP_LOW_POWER, ZELVI_OP_PERFORMANCE, ZELVI_OP_CPU_OFFLOAD, ZELVI_OP_CPU_PERFORMANCE};

/* The implementations of a function: its places in the function tables. */
ZEL_ENUM(ZEL_IMPL){ZEL_IMPL_CPU,                  /* portable */
                   ZEL_IMPL_SIMDU, ZEL_IMPL_RDSP, /* remote, whatever the operating mode makes of it */
                   ZEL_IMPL_GPU,   ZEL_IMPL_ADSP, /* one for each DSP domain */
                   ZEL_IMPL_CDSP,  ZEL_IMPL_MDSP};

ZEL_ENUM(ZELVI_RDSP_DOMAINS){ZELVI_RDSP_ADSP, ZELVI_RDSP_CDSP, ZELVI_RDSP_MDSP};

/* The pixels beyond an image's edge. Each function says what an undefined border does: for most it counts as 0, which darkens
   the result along the edges; others leave the outermost pixels of the result as they were. */
ZEL_ENUM(zelBorderType){ZELVI_BORDER_UNDEFINED, ZELVI_BORDER_CONSTANT, ZELVI_BORDER_REPLICATE};
ZEL_ENUM(zelInterpolationType){ZELVI_INTERP_NEAREST, ZELVI_INTERP_BILINEAR, ZELVI_INTERP_AREA};
/* What happens to results that the destination's type cannot hold. */
ZEL_ENUM(zelConvertPolicy){ZELVI_CONVERT_POLICY_WRAP, ZELVI_CONVERT_POLICY_SATURATE};
ZEL_ENUM(zelThreshType){ZELVI_THRESH_BINARY, ZELVI_THRESH_BINARY_INV};
ZEL_ENUM(zelNormType){ZELVI_NORM_L1, ZELVI_NORM_L2};
ZEL_ENUM(zelFlipDir){ZELVI_FLIP_HORIZONTAL = 1, ZELVI_FLIP_VERTICAL, ZELVI_FLIP_BOTH};
ZEL_ENUM(zelRotateDegree){ZELVI_ROTATE_90 = 1, ZELVI_ROTATE_180, ZELVI_ROTATE_270};
ZEL_ENUM(zelFilterRegion){ZELVI_FILTER_REGION_ALL, ZELVI_FILTER_REGION_BORDER, ZELVI_FILTER_REGION_INTERIOR};
/* The divisor of a variance: one less than the number of pixels, or their number. */
ZEL_ENUM(zelVarianceEstimator){ZELVI_VARIANCE_UNBIASED, ZELVI_VARIANCE_BIASED};
ZEL_ENUM(zelHOGNormMethod){ZELVI_HOG_NORM_L2, ZELVI_HOG_NORM_L2_HYS, ZELVI_HOG_NORM_FHOG};
ZEL_ENUM(zelSVMKernelType){ZELVI_SVM_LINEAR, ZELVI_SVM_POLYNOMIAL, ZELVI_SVM_RBF, ZELVI_SVM_SIGMOID};
ZEL_ENUM(zelTerminationCriteria){ZELVI_TERM_ITERATIONS, ZELVI_TERM_EPSILON, ZELVI_TERM_BOTH};
/* The size of a pyramid level against the one before: a half, or 2 to the power of -1/4. */
ZEL_ENUM(zelPyramidScale){ZELVI_PYRAMID_SCALE_HALF, ZELVI_PYRAMID_SCALE_ORB};
/* Whether a separable kernel's coefficients mirror each other, with equal or opposite signs. */
ZEL_ENUM(zelKernelSymmetry){ZELVI_KERNEL_GENERAL, ZELVI_KERNEL_SYMMETRIC_X, ZELVI_KERNEL_ANTISYMMETRIC_X,
                            ZELVI_KERNEL_SYMMETRIC_Y, ZELVI_KERNEL_ANTISYMMETRIC_Y};
ZEL_ENUM(zelImageFormat){ZELVI_FORMAT_RGB,  ZELVI_FORMAT_RGBA, ZELVI_FORMAT_NV12, ZELVI_FORMAT_NV21,
                         ZELVI_FORMAT_UYVY, ZELVI_FORMAT_YUYV, ZELVI_FORMAT_IYUV, ZELVI_FORMAT_YUV4};
ZEL_ENUM(zelChannelType){ZELVI_CHANNEL_0, ZELVI_CHANNEL_1, ZELVI_CHANNEL_2, ZELVI_CHANNEL_3, ZELVI_CHANNEL_R, ZELVI_CHANNEL_G,
                         ZELVI_CHANNEL_B, ZELVI_CHANNEL_A, ZELVI_CHANNEL_Y, ZELVI_CHANNEL_U, ZELVI_CHANNEL_V};

typedef struct zelPyramidLevel {
    void* ptr;
    uint32_t width, height;
} zelPyramidLevel;

typedef struct zelPyramidLevel_v2 {
    void* ptr;
    uint32_t width, height, stride; /* stride in bytes */
} zelPyramidLevel_v2;

/* avgValue is the value that the region's pixels had. */
typedef struct zelConnectedComponent {
    uint32_t area, avgValue, rectX, rectY, rectWidth, rectHeight;
} zelConnectedComponent;

typedef struct zelCircle {
    int32_t x, y, radius;
} zelCircle;

typedef struct zelLine {
    float startX, startY, endX, endY;
} zelLine;

/* zelImageDetectLineSegmentsu8 tells what the fields are. */
typedef struct zelLineSegment {
    float startX, startY, endX, endY, cos, sin;
    uint32_t count;
    int32_t index;
    uint32_t strength;
} zelLineSegment;

/* Spatial moments, central moments, and one over the square root of m00. */
typedef struct zelMoments {
    float m00, m10, m01, m20, m11, m02, m30, m21, m12, m03;
    float mu20, mu11, mu02, mu30, mu21, mu12, mu03;
    float inv_sqrt_m00;
} zelMoments;

typedef struct zelTrackWindow {
    int32_t x, y;
    uint32_t width, height;
} zelTrackWindow;

typedef struct zelTrackCriteria {
    int32_t maxIterations;
    float epsilon; /* the length of a step in pixels, below which the search ends */
} zelTrackCriteria;

/* zelConAdaTracku8 tells what the fields are. */
typedef struct zelTrackBox {
    int32_t centerX, centerY, width, height, angle;
} zelTrackBox;

/* Focal lengths and principal point in pixels, radial and tangential distortion. For zelGeomUndistortPoint2x1f32 and its like
   fx and fy are the reciprocals. */
typedef struct zelCameraCalibration {
    float fx, fy, cx, cy, k1, k2, p1, p2;
} zelCameraCalibration;

/* Pairs of points. Only those count that the indices name: without indices there is none. */
typedef struct zelPointCorrespondenceSet {
    const float *from, *to;
    uint32_t fromStride, toStride; /* in floats, never 0 */
    uint32_t numCorrespondences;
    const uint16_t* indices;
    uint32_t numIndices;
} zelPointCorrespondenceSet;

/* zelDepthFusion8x8x8xNs16 tells what the fields are. */
typedef struct zelDepthFusionBlockConfig {
    uint32_t flags;
    float truncation, origin[3], stepI[3], stepJ[3], stepK[3];
    uint32_t dataIndex;
} zelDepthFusionBlockConfig;

/* A model of the background. The library makes it, and only the library knows its contents. */
typedef struct zelBGCodeBookModel zelBGCodeBookModel;

#endif
