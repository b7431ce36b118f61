// Runs graphs of one node on a 1920 x 1080 photograph, for tools that count their instructions or measure their time. It uses
// only the public API, so a run costs what it costs an application.
//
//     node_bench --list                    prints the names of the operations
//     node_bench OPERATION N [PICTURE]     verifies one graph and processes it N times. The picture is a PPM file
#include "VX/vx.h"
#include "VX/vxu.h"
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

namespace {

constexpr vx_uint32 width = 1920, height = 1080, pixelCount = width * height;
constexpr const char* defaultPicture = "examples/coffee.ppm";

[[noreturn]] void fail(const std::string& reason)
{
    std::fprintf(stderr, "node_bench: %s\n", reason.c_str());
    std::exit(EXIT_FAILURE);
}

void check(vx_status status, const char* step)
{
    if (status != VX_SUCCESS) fail(std::string(step) + " failed with status " + std::to_string(status));
}

// ---- Pixels ----------------------------------------------------------------------------------

using Bytes = std::vector<vx_uint8>;
struct Rgb {
    vx_uint8 red, green, blue;
};

/// Where a position lies in a row or column that is mirrored at its ends again and again.
vx_uint32 mirrored(vx_uint32 position, vx_uint32 size)
{
    const bool isReversed = position / size % 2;
    return isReversed ? size - 1 - position % size : position % size;
}

/// A picture, mirrored until it fills the frame.
std::vector<Rgb> readFrame(const std::string& name)
{
    constexpr vx_uint32 longestSide = 16384;
    std::ifstream file(name, std::ios::binary);
    std::string magic;
    vx_uint32 columns = 0, rows = 0, brightest = 0;
    file >> magic >> columns >> rows >> brightest;
    file.ignore();
    if (magic != "P6" || brightest != 255 || !columns || !rows || columns > longestSide || rows > longestSide)
        fail(name + " cannot be read as a PPM picture of 8 bits a channel");
    std::vector<Rgb> picture(columns * rows);
    if (!file.read(reinterpret_cast<char*>(picture.data()), std::streamsize(picture.size() * sizeof(Rgb))))
        fail(name + " ends too early");

    std::vector<Rgb> frame(pixelCount);
    for (vx_uint32 y = 0; y < height; ++y)
        for (vx_uint32 x = 0; x < width; ++x)
            frame[y * width + x] = picture[mirrored(y, rows) * columns + mirrored(x, columns)];
    return frame;
}

Bytes greenOf(const std::vector<Rgb>& frame)
{
    Bytes green(pixelCount);
    for (vx_uint32 i = 0; i < pixelCount; ++i) green[i] = frame[i].green;
    return green;
}

/// The next frame of a camera that moves: one pixel to the left and one down.
Bytes movedCopyOf(const Bytes& gray)
{
    Bytes moved(pixelCount);
    for (vx_uint32 i = width; i < pixelCount; ++i) moved[i] = gray[i - width + 1];
    return moved;
}

/// The differences to the pixels that lie so many places before, as strong as Sobel's.
std::vector<vx_int16> gradientOf(const Bytes& gray, vx_uint32 distance)
{
    std::vector<vx_int16> gradient(pixelCount);
    for (vx_uint32 i = width; i < pixelCount; ++i) gradient[i] = vx_int16(4 * (gray[i] - gray[i - distance]));
    return gradient;
}

/// Half a byte for each pixel that varies as a photograph does. Its true colours don't matter for the cost.
Bytes chromaOf(const std::vector<Rgb>& frame)
{
    Bytes chroma(pixelCount / 2);
    for (vx_uint32 i = 0; i < chroma.size(); ++i) chroma[i] = frame[2 * i + 1].red;
    return chroma;
}

/// Ten long white lines that fall slightly, on black.
Bytes drawLines()
{
    constexpr vx_uint32 spacing = 100, left = 100, right = 1800, run = 30;
    Bytes lines(pixelCount);
    for (vx_uint32 y = spacing; y < height; y += spacing)
        for (vx_uint32 x = left; x < right; ++x) lines[(y + x / run) * width + x] = 255;
    return lines;
}

// ---- Objects ---------------------------------------------------------------------------------

vx_context context;

vx_image image(vx_df_image format, vx_uint32 columns = width, vx_uint32 rows = height)
{
    return vxCreateImage(context, columns, rows, format);
}
vx_image u8Image(vx_uint32 columns = width, vx_uint32 rows = height) { return image(VX_DF_IMAGE_U8, columns, rows); }
vx_image s16Image() { return image(VX_DF_IMAGE_S16); }

/// Fills a plane from samples that lie so many bytes apart, in rows that lie so many bytes apart.
void writePlane(vx_image to, vx_uint32 plane, const void* samples, vx_int32 strideX, vx_int32 strideY)
{
    vx_rectangle_t whole;
    check(vxGetValidRegionImage(to, &whole), "creating an image");
    vx_imagepatch_addressing_t layout{};
    layout.stride_x = strideX;
    layout.stride_y = strideY;
    check(vxCopyImagePatch(to, &whole, plane, &layout, const_cast<void*>(samples), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST),
          "filling an image");
}

/// An image whose first plane has these pixels.
template <class Pixel> vx_image imageOf(vx_df_image format, const std::vector<Pixel>& pixels)
{
    const vx_image made = image(format);
    writePlane(made, 0, pixels.data(), sizeof(Pixel), sizeof(Pixel) * width);
    return made;
}

template <class Value> vx_scalar scalar(vx_enum type, Value value) { return vxCreateScalar(context, type, &value); }
vx_scalar number(vx_float32 value) { return scalar(VX_TYPE_FLOAT32, value); }

vx_array results(vx_enum type)
{
    constexpr vx_size capacity = 100'000;
    return vxCreateArray(context, type, capacity);
}

vx_threshold binaryThreshold(vx_int32 value)
{
    const vx_threshold made = vxCreateThreshold(context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    check(vxSetThresholdAttribute(made, VX_THRESHOLD_THRESHOLD_VALUE, &value, sizeof value), "setting a threshold");
    return made;
}

vx_threshold rangeThreshold(vx_int32 lower, vx_int32 upper)
{
    const vx_threshold made = vxCreateThreshold(context, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_UINT8);
    check(vxSetThresholdAttribute(made, VX_THRESHOLD_THRESHOLD_LOWER, &lower, sizeof lower), "setting a threshold");
    check(vxSetThresholdAttribute(made, VX_THRESHOLD_THRESHOLD_UPPER, &upper, sizeof upper), "setting a threshold");
    return made;
}

vx_matrix boxMask(vx_size side) { return vxCreateMatrixFromPattern(context, VX_PATTERN_BOX, side, side); }

/// Neither symmetric nor separable, so that no shortcut applies.
vx_convolution convolution5x5()
{
    vx_int16 weights[5][5] = {{1, 2, 3, 2, 1}, {2, -4, 6, 5, 2}, {3, 6, 9, 7, 3}, {2, 4, -6, 4, 2}, {1, 2, 3, 2, 0}};
    const vx_uint32 divisor = 64;
    const vx_convolution made = vxCreateConvolution(context, 5, 5);
    check(vxCopyConvolutionCoefficients(made, weights, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), "filling a convolution");
    check(vxSetConvolutionAttribute(made, VX_CONVOLUTION_SCALE, &divisor, sizeof divisor), "scaling a convolution");
    return made;
}

// All warps turn the picture by 0.1 radians, roughly about its centre.
constexpr vx_float32 cosine = 0.995004f, sine = 0.0998334f, shiftX = 60, shiftY = -90;

vx_matrix matrixOfThreeRows(std::vector<vx_float32> values)
{
    const vx_matrix made = vxCreateMatrix(context, VX_TYPE_FLOAT32, values.size() / 3, 3);
    check(vxCopyMatrix(made, values.data(), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), "filling a matrix");
    return made;
}
vx_matrix affineTurn() { return matrixOfThreeRows({cosine, sine, -sine, cosine, shiftX, shiftY}); }
vx_matrix perspectiveTurn() { return matrixOfThreeRows({cosine, sine, 1e-5f, -sine, cosine, 2e-5f, shiftX, shiftY, 1}); }

vx_remap remappedTurn()
{
    std::vector<vx_coordinates2df_t> sources;
    for (vx_uint32 row = 0; row < height; ++row)
        for (vx_uint32 column = 0; column < width; ++column) {
            const auto x = vx_float32(column), y = vx_float32(row);
            sources.push_back({cosine * x - sine * y + shiftX, sine * x + cosine * y + shiftY});
        }
    const vx_remap made = vxCreateRemap(context, width, height, width, height);
    const vx_rectangle_t whole = {0, 0, width, height};
    check(vxCopyRemapPatch(made, &whole, width * sizeof sources[0], sources.data(), VX_TYPE_COORDINATES2DF, VX_WRITE_ONLY,
                           VX_MEMORY_TYPE_HOST),
          "filling a remap");
    return made;
}

/// Bytes, the first dimension first.
vx_tensor byteTensor(std::vector<vx_size> sizes)
{
    return vxCreateTensor(context, sizes.size(), sizes.data(), VX_TYPE_UINT8, 0);
}
vx_tensor byteTensor(std::vector<vx_size> sizes, const void* bytes)
{
    const vx_tensor made = byteTensor(sizes);
    std::vector<vx_size> strides{1};
    for (std::size_t i = 1; i < sizes.size(); ++i) strides.push_back(strides.back() * sizes[i - 1]);
    const std::vector<vx_size> start(sizes.size());
    check(vxCopyTensorPatch(made, sizes.size(), start.data(), sizes.data(), strides.data(), const_cast<void*>(bytes),
                            VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST),
          "filling a tensor");
    return made;
}

// ---- Operations ------------------------------------------------------------------------------

// The graph, and what its node may read.
vx_graph graph;
vx_image rgb, nv12, gray, moved, gradientX, gradientY;
vx_tensor grayTensor, rgbTensor;
Bytes grayBytes; // the pixels of `gray`

void createInputs(const std::vector<Rgb>& frame)
{
    const Bytes& green = grayBytes = greenOf(frame);
    rgb = imageOf(VX_DF_IMAGE_RGB, frame);
    nv12 = imageOf(VX_DF_IMAGE_NV12, green);
    writePlane(nv12, 1, chromaOf(frame).data(), 2, width);
    gray = imageOf(VX_DF_IMAGE_U8, green);
    moved = imageOf(VX_DF_IMAGE_U8, movedCopyOf(green));
    gradientX = imageOf(VX_DF_IMAGE_S16, gradientOf(green, 1));
    gradientY = imageOf(VX_DF_IMAGE_S16, gradientOf(green, width));
    grayTensor = byteTensor({width, height}, green.data());
    rgbTensor = byteTensor({3, width, height}, frame.data());
}

vx_node cannyNode(vx_enum norm)
{
    constexpr vx_int32 gradientSize = 3;
    return vxCannyEdgeDetectorNode(graph, gray, rangeThreshold(80, 160), gradientSize, norm, u8Image());
}

vx_node minMaxNode()
{
    const vx_scalar lowest = scalar(VX_TYPE_UINT8, vx_uint8(0)), highest = scalar(VX_TYPE_UINT8, vx_uint8(0));
    return vxMinMaxLocNode(graph, gray, lowest, highest, results(VX_TYPE_COORDINATES2D), results(VX_TYPE_COORDINATES2D),
                           nullptr, nullptr);
}

vx_node harrisNode(vx_int32 blockSize)
{
    const vx_scalar strength = number(0.0005f), distance = number(5), sensitivity = number(0.04f);
    constexpr vx_int32 gradientSize = 3;
    return vxHarrisCornersNode(graph, gray, strength, distance, sensitivity, gradientSize, blockSize, results(VX_TYPE_KEYPOINT),
                               nullptr);
}

/// Smooths where neighbours differ little.
vx_node bilateralNode(vx_tensor pixels, std::vector<vx_size> sizes, vx_int32 diameter)
{
    constexpr vx_float32 spread = 16;
    return vxBilateralFilterNode(graph, pixels, diameter, spread, spread, byteTensor(sizes));
}

/// Looks for a square part of the frame.
vx_node matchNode(vx_uint32 side, vx_enum method)
{
    constexpr vx_uint32 x = 200, y = 200;
    const vx_image part = u8Image(side, side), scores = image(VX_DF_IMAGE_S16, width - side + 1, height - side + 1);
    writePlane(part, 0, &grayBytes[y * width + x], 1, width);
    return vxMatchTemplateNode(graph, gray, part, method, scores);
}

vx_pyramid pyramidOf(vx_image frame)
{
    const vx_pyramid made = vxCreatePyramid(context, 4, VX_SCALE_PYRAMID_HALF, width, height, VX_DF_IMAGE_U8);
    check(vxuGaussianPyramid(context, frame, made), "making a pyramid");
    return made;
}

/// Follows 500 points all over the frame.
vx_node trackNode(vx_size window)
{
    constexpr vx_uint32 columns = 25, rows = 20;
    const vx_array points = results(VX_TYPE_KEYPOINT);
    for (vx_uint32 i = 0; i < columns * rows; ++i) {
        vx_keypoint_t point{};
        point.x = vx_int32(width / (columns + 1) * (i % columns + 1));
        point.y = vx_int32(height / (rows + 1) * (i / columns + 1));
        point.tracking_status = 1;
        check(vxAddArrayItems(points, 1, &point, sizeof point), "adding a point");
    }
    const vx_scalar accuracy = number(0.0009f), steps = scalar(VX_TYPE_UINT32, vx_uint32(10)),
                    usesEstimate = scalar(VX_TYPE_BOOL, vx_bool(vx_false_e));
    return vxOpticalFlowPyrLKNode(graph, pyramidOf(gray), pyramidOf(moved), points, points, results(VX_TYPE_KEYPOINT),
                                  VX_TERM_CRITERIA_BOTH, accuracy, steps, usesEstimate, window);
}

/// Gradients in cells of 8 x 8 pixels.
vx_node hogCellsNode()
{
    constexpr vx_int32 side = 8, directions = 9;
    const vx_size cells[] = {width / side, height / side, directions};
    const vx_tensor magnitudes = vxCreateTensor(context, 2, cells, VX_TYPE_INT16, 8);
    const vx_tensor bins = vxCreateTensor(context, 3, cells, VX_TYPE_INT8, 0);
    return vxHOGCellsNode(graph, gray, side, side, directions, magnitudes, bins);
}

vx_node houghLinesNode()
{
    constexpr vx_float32 oneDegree = 0.0174533f;
    const vx_hough_lines_p_t settings = {
        .rho = 1, .theta = oneDegree, .threshold = 100, .line_length = 50, .line_gap = 5, .theta_max = 3.15f, .theta_min = 0};
    return vxHoughLinesPNode(graph, imageOf(VX_DF_IMAGE_U8, drawLines()), &settings, results(VX_TYPE_LINE_2D),
                             scalar(VX_TYPE_SIZE, vx_size(0)));
}

vx_node pyramidNode(vx_size levels, vx_float32 scale)
{
    const vx_pyramid pyramid = vxCreatePyramid(context, levels, scale, width, height, VX_DF_IMAGE_U8);
    return vxGaussianPyramidNode(graph, gray, pyramid);
}

vx_node planesToChannelsNode()
{
    const vx_tensor planes = byteTensor({width, 3, height});
    check(vxuTensorTranspose(context, rgbTensor, planes, 0, 1), "splitting the channels");
    return vxTensorTransposeNode(graph, planes, byteTensor({3, width, height}), 0, 1);
}

constexpr vx_enum saturate = VX_CONVERT_POLICY_SATURATE, toNearestEven = VX_ROUND_POLICY_TO_NEAREST_EVEN;
constexpr vx_enum nearest = VX_INTERPOLATION_NEAREST_NEIGHBOR, bilinear = VX_INTERPOLATION_BILINEAR;

const struct Operation {
    const char* name;
    vx_node (*createNode)();
} operations[] = {
    // Pixel by pixel
    {"absdiff", [] { return vxAbsDiffNode(graph, gray, moved, u8Image()); }},
    {"add_u8", [] { return vxAddNode(graph, gray, moved, saturate, u8Image()); }},
    {"subtract_s16", [] { return vxSubtractNode(graph, gradientX, gradientY, saturate, s16Image()); }},
    {"multiply_u8", [] { return vxMultiplyNode(graph, gray, moved, number(1 / 255.f), saturate, toNearestEven, u8Image()); }},
    {"max_u8", [] { return vxMaxNode(graph, gray, moved, u8Image()); }},
    {"not", [] { return vxNotNode(graph, gray, u8Image()); }},
    {"accumulate_weighted", [] { return vxAccumulateWeightedImageNode(graph, gray, number(0.3f), moved); }},
    {"magnitude", [] { return vxMagnitudeNode(graph, gradientX, gradientY, s16Image()); }},
    {"phase", [] { return vxPhaseNode(graph, gradientX, gradientY, u8Image()); }},
    {"lookup", [] { return vxTableLookupNode(graph, gray, vxCreateLUT(context, VX_TYPE_UINT8, 256), u8Image()); }},
    {"lookup_s16", [] { return vxTableLookupNode(graph, gradientX, vxCreateLUT(context, VX_TYPE_INT16, 65536), s16Image()); }},
    {"threshold", [] { return vxThresholdNode(graph, gray, binaryThreshold(100), u8Image()); }},
    {"s16_to_u8", [] { return vxConvertDepthNode(graph, gradientX, u8Image(), saturate, scalar(VX_TYPE_INT32, 0)); }},

    // Colour
    {"nv12_to_rgb", [] { return vxColorConvertNode(graph, nv12, image(VX_DF_IMAGE_RGB)); }},
    {"rgb_to_iyuv", [] { return vxColorConvertNode(graph, rgb, image(VX_DF_IMAGE_IYUV)); }},
    {"rgb_to_rgbx", [] { return vxColorConvertNode(graph, rgb, image(VX_DF_IMAGE_RGBX)); }},
    {"extract", [] { return vxChannelExtractNode(graph, rgb, VX_CHANNEL_G, u8Image()); }},
    {"combine", [] { return vxChannelCombineNode(graph, gray, moved, gray, nullptr, image(VX_DF_IMAGE_RGB)); }},

    // Filters
    {"box3", [] { return vxBox3x3Node(graph, gray, u8Image()); }},
    {"gaussian3", [] { return vxGaussian3x3Node(graph, gray, u8Image()); }},
    {"median3", [] { return vxMedian3x3Node(graph, gray, u8Image()); }},
    {"dilate3", [] { return vxDilate3x3Node(graph, gray, u8Image()); }},
    {"sobel3", [] { return vxSobel3x3Node(graph, gray, s16Image(), s16Image()); }},
    {"convolve5", [] { return vxConvolveNode(graph, gray, convolution5x5(), u8Image()); }},
    {"median5", [] { return vxNonLinearFilterNode(graph, VX_NONLINEAR_FILTER_MEDIAN, gray, boxMask(5), u8Image()); }},
    {"min5", [] { return vxNonLinearFilterNode(graph, VX_NONLINEAR_FILTER_MIN, gray, boxMask(5), u8Image()); }},
    {"bilateral5", [] { return bilateralNode(grayTensor, {width, height}, 5); }},
    {"bilateral9", [] { return bilateralNode(grayTensor, {width, height}, 9); }},
    {"bilateral5_rgb", [] { return bilateralNode(rgbTensor, {3, width, height}, 5); }},
    {"canny", [] { return cannyNode(VX_NORM_L1); }},
    {"canny_l2", [] { return cannyNode(VX_NORM_L2); }},

    // Statistics
    {"histogram", [] { return vxHistogramNode(graph, gray, vxCreateDistribution(context, 256, 0, 256)); }},
    {"equalize", [] { return vxEqualizeHistNode(graph, gray, u8Image()); }},
    {"integral", [] { return vxIntegralImageNode(graph, gray, image(VX_DF_IMAGE_U32)); }},
    {"mean_deviation", [] { return vxMeanStdDevNode(graph, gray, number(0), number(0)); }},
    {"min_max", minMaxNode},

    // Features
    {"harris", [] { return harrisNode(3); }},
    {"harris_block7", [] { return harrisNode(7); }},
    {"fast", [] { return vxFastCornersNode(graph, gray, number(20), vx_true_e, results(VX_TYPE_KEYPOINT), nullptr); }},
    {"match_16x16", [] { return matchNode(16, VX_COMPARE_L2); }},
    {"match_32x32_norm", [] { return matchNode(32, VX_COMPARE_CCORR_NORM); }},
    {"match_64x64", [] { return matchNode(64, VX_COMPARE_L2); }},
    {"match_128x128_norm", [] { return matchNode(128, VX_COMPARE_L2_NORM); }},
    {"local_maxima", [] { return vxNonMaxSuppressionNode(graph, gray, nullptr, 3, u8Image()); }},
    {"local_maxima7", [] { return vxNonMaxSuppressionNode(graph, gray, nullptr, 7, u8Image()); }},
    {"hough_lines", houghLinesNode},
    {"hog_cells", hogCellsNode},
    {"track9", [] { return trackNode(9); }},
    {"track21", [] { return trackNode(21); }},

    // Geometry
    {"scale_nearest", [] { return vxScaleImageNode(graph, gray, u8Image(1280, 720), nearest); }},
    {"scale_bilinear", [] { return vxScaleImageNode(graph, gray, u8Image(1280, 720), bilinear); }},
    {"scale_area", [] { return vxScaleImageNode(graph, gray, u8Image(640, 360), VX_INTERPOLATION_AREA); }},
    {"half_gaussian5", [] { return vxHalfScaleGaussianNode(graph, gray, u8Image(width / 2, height / 2), 5); }},
    {"pyramid4", [] { return pyramidNode(4, VX_SCALE_PYRAMID_HALF); }},
    {"pyramid8_orb", [] { return pyramidNode(8, VX_SCALE_PYRAMID_ORB); }},
    {"remap", [] { return vxRemapNode(graph, gray, remappedTurn(), bilinear, u8Image()); }},
    {"affine_nearest", [] { return vxWarpAffineNode(graph, gray, affineTurn(), nearest, u8Image()); }},
    {"affine", [] { return vxWarpAffineNode(graph, gray, affineTurn(), bilinear, u8Image()); }},
    {"perspective", [] { return vxWarpPerspectiveNode(graph, gray, perspectiveTurn(), bilinear, u8Image()); }},

    // Between pictures and neural networks
    {"channels_to_planes", [] { return vxTensorTransposeNode(graph, rgbTensor, byteTensor({width, 3, height}), 0, 1); }},
    {"planes_to_channels", planesToChannelsNode},
};

const Operation& findOperation(std::string_view name)
{
    for (const Operation& operation : operations)
        if (operation.name == name) return operation;
    fail("there is no operation " + std::string(name));
}

void run(const Operation& operation, int repetitions, const char* picture)
{
    context = vxCreateContext();
    graph = vxCreateGraph(context);
    createInputs(readFrame(picture));
    check(vxGetStatus(reinterpret_cast<vx_reference>(operation.createNode())), "creating the node");
    check(vxVerifyGraph(graph), "verifying the graph");
    for (int i = 0; i < repetitions; ++i) check(vxProcessGraph(graph), "processing the graph");
    check(vxReleaseContext(&context), "releasing the context");
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2 || arguments[1] == std::string_view("--list")) {
        for (const Operation& operation : operations) std::puts(operation.name);
        return EXIT_SUCCESS;
    }
    const int repetitions = count > 2 ? std::atoi(arguments[2]) : 1;
    const char* const picture = count > 3 ? arguments[3] : defaultPicture;
    run(findOperation(arguments[1]), repetitions, picture);
    return EXIT_SUCCESS;
}
