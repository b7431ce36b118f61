// Lookup tables, distributions, matrices, convolutions and thresholds, as a program uses them.
#include "tests/support/api.h"
#include <algorithm>
#include <vector>

namespace {

struct ApiBlocks : ApiTest {
    std::vector<int> pattern(vx_enum pattern, vx_size columns, vx_size rows)
    {
        vx_matrix matrix = vxCreateMatrixFromPattern(context, pattern, columns, rows);
        std::vector<vx_uint8> elements(columns * rows);
        EXPECT_EQ(vxCopyMatrix(matrix, elements.data(), VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
        EXPECT_EQ(attributeOf<vx_enum>(matrix, VX_MATRIX_PATTERN), pattern);
        return {elements.begin(), elements.end()};
    }
};

} // namespace

TEST_F(ApiBlocks, AreCopiedWhole)
{
    const vx_lut lut = vxCreateLUT(context, VX_TYPE_INT16, 4);
    const vx_distribution distribution = vxCreateDistribution(context, 2, 0, 4);
    const vx_matrix matrix = vxCreateMatrix(context, VX_TYPE_UINT8, 4, 2);
    const vx_convolution convolution = vxCreateConvolution(context, 2, 2);
    const auto copy = [&](auto function, auto handle) {
        const vx_uint8 written[9] = {1, 2, 3, 4, 5, 6, 7, 8, 9};
        vx_uint8 read[9] = {};
        EXPECT_EQ(function(handle, read, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
        EXPECT_EQ(std::count(read, read + 9, 0), 9);
        EXPECT_EQ(function(handle, const_cast<vx_uint8*>(written), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
        EXPECT_EQ(function(handle, read, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
        EXPECT_TRUE(std::equal(read, read + 8, written));
        EXPECT_EQ(read[8], 0);
        EXPECT_EQ(function(handle, read, VX_READ_AND_WRITE, VX_MEMORY_TYPE_HOST), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(function(handle, nullptr, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_ERROR_INVALID_PARAMETERS);
    };
    copy(vxCopyLUT, lut);
    copy(vxCopyDistribution, distribution);
    copy(vxCopyMatrix, matrix);
    copy(vxCopyConvolutionCoefficients, convolution);
}

TEST_F(ApiBlocks, VirtualOnesCannotBeReached)
{
    const vx_graph graph = newGraph();
    const vx_lut lut = vxCreateVirtualLUT(graph, VX_TYPE_UINT8, 8);
    const vx_distribution distribution = vxCreateVirtualDistribution(graph, 2, 0, 4);
    const vx_matrix matrix = vxCreateVirtualMatrix(graph, VX_TYPE_UINT8, 4, 2);
    const vx_convolution convolution = vxCreateVirtualConvolution(graph, 2, 2);
    vx_int16 memory[8] = {};
    void* pointer = nullptr;
    EXPECT_EQ(countOf(lut), 2u);
    EXPECT_EQ(vxCopyLUT(lut, memory, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(vxAccessLUT(lut, &pointer, VX_READ_ONLY), VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(vxAccessDistribution(distribution, &pointer, VX_READ_ONLY), VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(vxAccessMatrix(matrix, memory), VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(vxCommitConvolutionCoefficients(convolution, memory), VX_ERROR_OPTIMIZED_AWAY);
}

/// Tables and distributions lend their own memory, or copy it where the caller of an access wants.
TEST_F(ApiBlocks, TablesAndDistributionsAreLent)
{
    const vx_lut lut = vxCreateLUT(context, VX_TYPE_INT16, 4);
    void* own = nullptr;
    EXPECT_EQ(vxAccessLUT(lut, &own, VX_READ_AND_WRITE), VX_SUCCESS);
    static_cast<vx_int16*>(own)[3] = -7;

    vx_int16 memory[5] = {};
    void* pointer = memory;
    EXPECT_EQ(vxAccessLUT(lut, &pointer, VX_READ_AND_WRITE), VX_SUCCESS);
    EXPECT_EQ(pointer, memory);
    EXPECT_EQ(memory[3], -7);
    memory[3] = 1;
    EXPECT_EQ(vxCommitLUT(lut, memory), VX_SUCCESS);
    EXPECT_EQ(static_cast<vx_int16*>(own)[3], -7);
    for (const vx_enum usage : {VX_READ_ONLY, VX_WRITE_ONLY, VX_READ_AND_WRITE}) {
        pointer = memory;
        EXPECT_EQ(vxMapLUT(lut, nullptr, &pointer, usage, VX_MEMORY_TYPE_HOST, 0), VX_SUCCESS);
        EXPECT_EQ(pointer, own);
    }
    pointer = reinterpret_cast<char*>(memory) + 1;
    EXPECT_EQ(vxAccessLUT(lut, &pointer, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);

    const vx_distribution distribution = vxCreateDistribution(context, 2, 0, 2);
    vx_uint32 counters[3] = {5, 5, 5};
    pointer = counters;
    EXPECT_EQ(vxAccessDistribution(distribution, &pointer, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(pointer, counters);
    EXPECT_EQ(counters[1], 0u);
    EXPECT_EQ(counters[2], 5u);
    pointer = reinterpret_cast<char*>(counters) + 2;
    EXPECT_EQ(vxAccessDistribution(distribution, &pointer, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(ApiBlocks, MatricesAndConvolutionsAreWrittenBack)
{
    const vx_matrix matrix = vxCreateMatrix(context, VX_TYPE_FLOAT32, 1, 1);
    vx_float32 numbers[2] = {1.5f, 0};
    EXPECT_EQ(vxCommitMatrix(matrix, numbers), VX_SUCCESS);
    EXPECT_EQ(vxAccessMatrix(matrix, numbers + 1), VX_SUCCESS);
    EXPECT_EQ(numbers[1], 1.5f);
    EXPECT_EQ(vxAccessMatrix(matrix, reinterpret_cast<char*>(numbers) + 2), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxAccessMatrix(matrix, nullptr), VX_SUCCESS);

    const vx_convolution convolution = vxCreateConvolution(context, 1, 1);
    vx_int16 coefficients[2] = {-3, 0};
    EXPECT_EQ(vxCommitConvolutionCoefficients(convolution, coefficients), VX_SUCCESS);
    EXPECT_EQ(vxAccessConvolutionCoefficients(convolution, coefficients + 1), VX_SUCCESS);
    EXPECT_EQ(coefficients[1], -3);
    const vx_uint32 scale = 3;
    EXPECT_EQ(vxSetConvolutionAttribute(convolution, VX_CONVOLUTION_SCALE, &scale, sizeof scale), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_uint32>(convolution, VX_CONVOLUTION_SCALE), 3u);
}

TEST_F(ApiBlocks, PatternsAreMasks)
{
    EXPECT_EQ(pattern(VX_PATTERN_BOX, 2, 1), (std::vector{255, 255}));
    EXPECT_EQ(pattern(VX_PATTERN_CROSS, 4, 3), (std::vector{0, 0, 255, 0, 255, 255, 255, 255, 0, 0, 255, 0}));
    const struct {
        vx_size size;
        int zeros;
    } disks[] = {{1, 0}, {3, 0}, {5, 4}, {7, 12}};
    for (auto [size, zeros] : disks) {
        const std::vector<int> disk = pattern(VX_PATTERN_DISK, size, size);
        EXPECT_EQ(std::count(disk.begin(), disk.end(), 0), zeros);
        EXPECT_EQ(disk[disk.size() / 2], 255);
    }
    EXPECT_EQ(pattern(0x17777, 2, 1), (std::vector{0, 0}));

    const vx_uint32 references = attributeOf<vx_uint32>(context, VX_CONTEXT_REFERENCES);
    EXPECT_EQ(vxCreateMatrixFromPatternAndOrigin(context, VX_PATTERN_BOX, 3, 2, 3, 0), nullptr);
    EXPECT_EQ(attributeOf<vx_uint32>(context, VX_CONTEXT_REFERENCES), references);
    const vx_matrix matrix = vxCreateMatrixFromPatternAndOrigin(context, VX_PATTERN_BOX, 3, 2, 2, 0);
    EXPECT_EQ(attributeOf<vx_coordinates2d_t>(matrix, VX_MATRIX_ORIGIN).x, 2u);
    EXPECT_EQ(errorOf(vxCreateMatrixFromPattern(context, VX_PATTERN_BOX, 1ull << 40, 1ull << 40)), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(errorOf(vxCreateMatrixFromPattern(context, VX_PATTERN_BOX, 0, 1ull << 40)), VX_SUCCESS);
}

TEST_F(ApiBlocks, LimitsMayBeSetInTheMemberOfTheirFormat)
{
    const auto forImage = [&](vx_df_image format) {
        return vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_BINARY, format, VX_DF_IMAGE_U8);
    };
    const vx_threshold bytes = forImage(VX_DF_IMAGE_U8), words = forImage(VX_DF_IMAGE_S16), wide = forImage(VX_DF_IMAGE_S32);
    const vx_threshold wordsByType = vxCreateThreshold(context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_INT16);
    const vx_object_array copies = vxCreateObjectArray(context, reference(wordsByType), 1);
    const auto item = reinterpret_cast<vx_threshold>(vxGetObjectArrayItem(copies, 0));

    const struct {
        std::vector<vx_threshold> thresholds;
        vx_int32 written, limit; // what is in the first four bytes, and the number meant
    } cases[] = {
        {{bytes, words, wordsByType, wide}, 100, 100},
        {{bytes, words, wordsByType, wide}, -1, -1},
        {{bytes, words, wordsByType, wide}, 256, 256},
        {{bytes, words, wordsByType, wide}, 163200, 163200}, // a gradient
        {{bytes, words, wordsByType, wide}, INT32_MIN, INT32_MIN},
        {{bytes, words, wordsByType, wide}, INT32_MAX, INT32_MAX},
        {{words, wordsByType, item}, 0xFFC4, -60},
        {{bytes, wide}, 0xFFC4, 0xFFC4},
        {{bytes}, 0x7ffdcdc8, 200}, // the variable was not cleared
        {{words, wordsByType, item}, vx_int32(0xCDCDFFC4), -60},
        {{words, wordsByType, item}, 0x7ffd0384, 900},
        {{wide}, 0x7ffd0384, 0x7ffd0384},
    };
    const vx_enum range = VX_THRESHOLD_TYPE_RANGE, binary = VX_THRESHOLD_TYPE_BINARY;
    for (const auto& [thresholds, written, limit] : cases)
        for (const vx_threshold threshold : thresholds) {
            vx_pixel_value_t value = {.S32 = written};
            EXPECT_EQ(vxCopyThresholdValue(threshold, &value, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
            EXPECT_EQ(attributeOf<vx_int32>(threshold, VX_THRESHOLD_THRESHOLD_VALUE), limit);
            vxSetThresholdAttribute(threshold, VX_THRESHOLD_TYPE, &range, sizeof range);
            EXPECT_EQ(vxCopyThresholdRange(threshold, &value, &value, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
            EXPECT_EQ(attributeOf<vx_int32>(threshold, VX_THRESHOLD_THRESHOLD_LOWER), limit);
            EXPECT_EQ(attributeOf<vx_int32>(threshold, VX_THRESHOLD_THRESHOLD_UPPER), limit);
            vxSetThresholdAttribute(threshold, VX_THRESHOLD_TYPE, &binary, sizeof binary);
        }
}

TEST_F(ApiBlocks, ThresholdsHaveTheValuesOfTheirType)
{
    const vx_threshold binary = vxCreateThreshold(context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    const vx_threshold range = vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_RANGE, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8);
    vx_pixel_value_t low, high;
    low.reserved[0] = low.reserved[1] = high.reserved[0] = ~0ull;
    low.S32 = 100;
    high.S32 = 200;
    EXPECT_EQ(vxCopyThresholdValue(binary, &high, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(vxCopyThresholdValue(binary, &low, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(low.reserved[0], 0xFFFFFFFF000000C8);
    EXPECT_EQ(vxCopyThresholdRange(binary, &low, &high, 0, 0), VX_ERROR_NOT_COMPATIBLE);
    EXPECT_EQ(vxCopyThresholdValue(range, &low, 0, 0), VX_ERROR_NOT_COMPATIBLE);

    low.S32 = 100;
    EXPECT_EQ(vxCopyThresholdRange(range, &low, &high, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_int32>(range, VX_THRESHOLD_THRESHOLD_LOWER), 100);
    EXPECT_EQ(attributeOf<vx_int32>(range, VX_THRESHOLD_THRESHOLD_UPPER), 200);
    EXPECT_EQ(vxCopyThresholdOutput(range, &low, &high, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(std::pair(low.S32, high.S32), std::pair(255, 0));
    EXPECT_EQ(vxCopyThresholdOutput(range, &low, nullptr, VX_WRITE_ONLY, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxCopyThresholdOutput(binary, &low, &high, VX_READ_AND_WRITE, 0), VX_ERROR_INVALID_PARAMETERS);
}
