// Data objects with one block of memory, and those without any.
#include "framework/data/convolution.h"
#include "framework/data/distribution.h"
#include "framework/data/image_format.h"
#include "framework/data/lut.h"
#include "framework/data/matrix.h"
#include "framework/data/remap.h"
#include "framework/data/scalar.h"
#include "framework/data/threshold.h"
#include "framework/graph/graph.h"
#include "tests/support/objects.h"

using namespace tvk::openvx;

namespace {

struct DataBlocks : ObjectsTest {
    template <class T, class... Arguments> vx_status creating(Arguments... arguments)
    {
        return failureOf([&] { make<T>(&context, arguments...); });
    }
};

/// Whether an object suits a description like that of another one, but for one field.
template <auto field, class Value> vx_status validate(DataObject& object, const DataObject& like, Value value)
{
    MetaFormat meta;
    like.describe(meta);
    meta.*field = value;
    return object.validate(meta);
}

} // namespace

TEST_F(DataBlocks, TellWhatTheyAre)
{
    const Matrix& matrix = make<Matrix>(&context, VX_TYPE_FLOAT32, 4u, 2u);
    EXPECT_EQ(attributeOf<vx_size>(matrix, VX_MATRIX_SIZE), 32u);
    EXPECT_EQ(attributeOf<vx_size>(matrix, VX_MATRIX_ROWS), 2u);
    EXPECT_EQ(attributeOf<vx_coordinates2d_t>(matrix, VX_MATRIX_ORIGIN).x, 2u);
    EXPECT_EQ(attributeOf<vx_enum>(matrix, VX_MATRIX_PATTERN), VX_PATTERN_OTHER);
    EXPECT_EQ(attributeOf<vx_size>(make<Convolution>(&context, 5u, 5u), VX_CONVOLUTION_SIZE), 50u);

    const Lut& lut = make<Lut>(&context, VX_TYPE_INT16, 5u);
    EXPECT_EQ(attributeOf<u32>(lut, VX_LUT_OFFSET), 2u);
    EXPECT_EQ(attributeOf<vx_size>(lut, VX_LUT_SIZE), 10u);
    EXPECT_EQ(attributeOf<u32>(make<Lut>(&context, VX_TYPE_UINT8, 256u), VX_LUT_OFFSET), 0u);

    const Distribution& distribution = make<Distribution>(&context, 3u, -4, 10u);
    EXPECT_EQ(attributeOf<u32>(distribution, VX_DISTRIBUTION_WINDOW), 3u);
    EXPECT_EQ(attributeOf<s32>(distribution, VX_DISTRIBUTION_OFFSET), -4);
    EXPECT_EQ(attributeOf<vx_size>(distribution, VX_DISTRIBUTION_SIZE), 12u);
    EXPECT_EQ(attributeOf<vx_size>(distribution, VX_DISTRIBUTION_DIMENSIONS), 1u);
}

TEST_F(DataBlocks, RefuseWhatCannotBe)
{
    EXPECT_EQ(creating<Matrix>(VX_TYPE_FLOAT64, 3u, 3u), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(creating<Matrix>(VX_TYPE_INT64, 3u, 3u), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(creating<Matrix>(VX_TYPE_UINT8, 1ull << 33, 1ull << 31), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(creating<Convolution>(1ull << 32, 1ull << 32), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(creating<Lut>(VX_TYPE_UINT16, 4u), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(creating<Distribution>(0u, 0, 4u), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(creating<Distribution>(5u, 0, 4u), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(creating<Distribution>(4u, 0, 4u), VX_SUCCESS);
    EXPECT_EQ(creating<Remap>(4u, 0u, 4u, 4u), VX_ERROR_INVALID_DIMENSION);
    EXPECT_EQ(creating<Remap>(4u, 4u, ~0u, ~0u), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(creating<Threshold>(0, VX_TYPE_UINT8), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(creating<Threshold>(VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT16), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(creating<Threshold>(VX_THRESHOLD_TYPE_BINARY, U008, F032), VX_ERROR_INVALID_PARAMETERS);
    for (const u32 type : {0, 0x0F, 0x20, 0x80D}) EXPECT_EQ(creating<Scalar>(type, nullptr), VX_ERROR_INVALID_TYPE);
}

TEST_F(DataBlocks, OnlySomeAttributesCanBeSet)
{
    Matrix& matrix = make<Matrix>(&context, VX_TYPE_UINT8, 3u, 3u);
    const vx_coordinates2d_t corner = {100, 100};
    EXPECT_EQ(matrix.setAttribute(VX_MATRIX_ORIGIN, &corner, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(matrix.setAttribute(VX_MATRIX_ORIGIN, &corner, 8), VX_SUCCESS);
    EXPECT_EQ(matrix.origin.y, 100u);
    EXPECT_EQ(matrix.setAttribute(VX_MATRIX_ROWS, &corner, 8), VX_ERROR_NOT_SUPPORTED);

    Threshold& threshold = make<Threshold>(&context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_INT16);
    vx_enum type = VX_THRESHOLD_TYPE_RANGE;
    EXPECT_EQ(threshold.setAttribute(VX_THRESHOLD_TYPE, &type, 4), VX_SUCCESS);
    EXPECT_EQ(threshold.setAttribute(VX_THRESHOLD_DATA_TYPE, &type, 4), VX_ERROR_NOT_SUPPORTED);
    type = 0;
    EXPECT_EQ(threshold.setAttribute(VX_THRESHOLD_TYPE, &type, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(attributeOf<vx_enum>(threshold, VX_THRESHOLD_TYPE), VX_THRESHOLD_TYPE_RANGE);
}

TEST_F(DataBlocks, ThresholdsKnowTheHighestPixel)
{
    const struct {
        u32 format;
        s32 highest;
    } cases[] = {{U008, 255}, {NV12, 255}, {U016, 65535}, {S016, -1}, {U032, -1}};
    for (auto [format, highest] : cases)
        EXPECT_EQ(make<Threshold>(&context, VX_THRESHOLD_TYPE_RANGE, F032, format).trueValue, highest);
}

TEST_F(DataBlocks, ScalarsKeepTheirType)
{
    Scalar& size = make<Scalar>(&context, VX_TYPE_SIZE, nullptr);
    EXPECT_EQ(size.getValue<u64>(), 0u);
    size.set(u64(-1));
    size.set(5u);
    EXPECT_EQ(size.getValue<u64>(), 5u);
    EXPECT_THROW(size.set(5), std::runtime_error);

    const vx_bool seven = 7;
    Scalar& truth = make<Scalar>(&context, VX_TYPE_BOOL, &seven);
    EXPECT_EQ(truth.getValue<vx_bool>(), 7); // for kernels to judge
    truth.set(false);
    EXPECT_EQ(truth.getValue<vx_bool>(), 0);
    EXPECT_EQ(truth.copyFrom(size), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(truth.copyFrom(make<Scalar>(&context, VX_TYPE_BOOL, &seven)), VX_SUCCESS);
    EXPECT_EQ(truth.getValue<vx_bool>(), 1);
    EXPECT_EQ((validate<&MetaFormat::scalarType>(truth, truth, VX_TYPE_INT32)), VX_ERROR_INVALID_DIMENSION);
}

TEST_F(DataBlocks, RemapsHavePoints)
{
    Remap& remap = make<Remap>(&context, 8u, 8u, 640u, 480u);
    EXPECT_EQ(remap.storage.size(), 2457600u);
    EXPECT_EQ(remap.setPoint(639, 479, -1.5f, 1e6f), VX_SUCCESS);
    f32 x = 0, y = 0;
    EXPECT_EQ(remap.getPoint(639, 479, &x, &y), VX_SUCCESS);
    EXPECT_EQ(std::pair(x, y), std::pair(-1.5f, 1e6f));
    EXPECT_EQ(remap.getPoint(0, 479, &x, &y), VX_SUCCESS);
    EXPECT_EQ(std::pair(x, y), std::pair(0.f, 0.f));
    EXPECT_EQ(remap.setPoint(640, 0, 0, 0), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(remap.getPoint(0, 480, &x, &y), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(remap.getPoint(0, 0, &x, nullptr), VX_ERROR_INVALID_VALUE);
}

/// A kernel that writes what was described has to find room for it.
TEST_F(DataBlocks, OrdinaryOnesSuitDescriptionsThatFit)
{
    Matrix &bytes = make<Matrix>(&context, VX_TYPE_UINT8, 3u, 3u), &floats = make<Matrix>(&context, VX_TYPE_FLOAT32, 3u, 3u);
    EXPECT_EQ((validate<&MetaFormat::matrixType>(floats, floats, VX_TYPE_UINT8)), VX_SUCCESS);
    EXPECT_EQ((validate<&MetaFormat::matrixType>(bytes, bytes, VX_TYPE_FLOAT32)), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ((validate<&MetaFormat::matrixType>(bytes, bytes, 0)), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ((validate<&MetaFormat::matrixRows>(bytes, bytes, 4)), VX_ERROR_INVALID_DIMENSION);

    Convolution& convolution = make<Convolution>(&context, 3u, 3u);
    EXPECT_EQ(convolution.validate(MetaFormat()), VX_SUCCESS);
    EXPECT_EQ((validate<&MetaFormat::convolutionRows>(convolution, convolution, 2)), VX_SUCCESS);
    EXPECT_EQ((validate<&MetaFormat::convolutionRows>(convolution, convolution, 1ull << 62)), VX_ERROR_INVALID_DIMENSION);

    Lut &small = make<Lut>(&context, VX_TYPE_UINT8, 256u), &large = make<Lut>(&context, VX_TYPE_INT16, 256u);
    EXPECT_EQ(large.validate({.lutType = VX_TYPE_UINT8, .lutCount = 256}), VX_SUCCESS);
    EXPECT_EQ(small.validate({.lutType = VX_TYPE_INT16, .lutCount = 256}), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(small.validate({.lutType = VX_TYPE_UINT8, .lutCount = 255}), VX_ERROR_INVALID_DIMENSION);

    Distribution& distribution = make<Distribution>(&context, 4u, 0, 8u);
    EXPECT_EQ((validate<&MetaFormat::distributionOffset>(distribution, distribution, 1)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ((validate<&MetaFormat::distributionOffset>(distribution, distribution, 0)), VX_SUCCESS);

    Remap& remap = make<Remap>(&context, 4u, 4u, 8u, 8u);
    EXPECT_EQ((validate<&MetaFormat::remapDestinationHeight>(remap, remap, 1)), VX_SUCCESS);
    EXPECT_EQ((validate<&MetaFormat::remapDestinationHeight>(remap, remap, 0)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ((validate<&MetaFormat::remapDestinationHeight>(remap, remap, 9)), VX_ERROR_INVALID_DIMENSION);

    Threshold& threshold = make<Threshold>(&context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8);
    EXPECT_EQ((validate<&MetaFormat::thresholdType>(threshold, threshold, VX_THRESHOLD_TYPE_RANGE)), VX_ERROR_INVALID_TYPE);
}

TEST_F(DataBlocks, VirtualOnesBecomeWhatIsDescribed)
{
    Graph* const graph = &make<Graph>(&context);
    const struct {
        DataObject& object;
        MetaFormat good, bad;
        vx_size size;
    } cases[] = {
        {make<Matrix>(graph, VX_TYPE_UINT8, 3u, 3u),
         {.matrixType = VX_TYPE_FLOAT32, .matrixRows = 2, .matrixColumns = 5},
         {.matrixType = VX_TYPE_UINT64, .matrixRows = 2, .matrixColumns = 5},
         40},
        {make<Convolution>(graph, 3u, 3u),
         {.convolutionRows = 5, .convolutionColumns = 3},
         {.convolutionRows = 1ull << 32, .convolutionColumns = 1ull << 32},
         30},
        {make<Lut>(graph, VX_TYPE_UINT8, 256u), {.lutType = VX_TYPE_INT16, .lutCount = 10}, {.lutType = VX_TYPE_UINT8}, 20},
        {make<Distribution>(graph, 4u, 0, 4u), {.distributionBins = 8, .distributionRange = 16}, {}, 32},
        {make<Remap>(graph, 1u, 1u, 1u, 1u),
         {.remapSourceWidth = 1, .remapSourceHeight = 1, .remapDestinationWidth = 3, .remapDestinationHeight = 2},
         {},
         48}};
    for (const auto& [object, good, bad, size] : cases) {
        SCOPED_TRACE(object.type);
        MetaFormat declared;
        object.describe(declared);
        for (int verification = 0; verification < 2; ++verification) {
            object.restore();
            EXPECT_EQ(object.storage.data(), nullptr);
            EXPECT_EQ(object.validate(bad), VX_ERROR_NOT_ALLOCATED);
            MetaFormat now;
            object.describe(now);
            EXPECT_TRUE(now == declared);
            EXPECT_EQ(object.validate(good), VX_SUCCESS);
            EXPECT_EQ(object.storage.size(), size);
        }
    }
    Threshold& threshold = make<Threshold>(graph, VX_THRESHOLD_TYPE_BINARY, U008, U008);
    threshold.restore();
    threshold.setType(VX_THRESHOLD_TYPE_RANGE); // after the first verification
    threshold.restore();
    EXPECT_EQ(threshold.thresholdType, VX_THRESHOLD_TYPE_RANGE);

    Remap& remap = make<Remap>(graph, 1u, 1u, 1u, 1u);
    f32 x, y;
    EXPECT_EQ(remap.setPoint(0, 0, 0, 0), VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(remap.getPoint(0, 0, &x, &y), VX_ERROR_OPTIMIZED_AWAY);
}

TEST_F(DataBlocks, CopiesHaveTheContents)
{
    Matrix& matrix = make<Matrix>(&context, VX_TYPE_UINT8, 3u, 3u);
    matrix.storage[8] = 7;
    matrix.origin = {0, 0};
    matrix.pattern = VX_PATTERN_BOX;
    const auto matrixCopy = matrix.copy(&context);
    EXPECT_EQ(matrixCopy->storage[8], 7);
    EXPECT_EQ(static_cast<Matrix&>(*matrixCopy).origin.x, 1u);
    EXPECT_EQ(static_cast<Matrix&>(*matrixCopy).pattern, VX_PATTERN_OTHER);

    Convolution& convolution = make<Convolution>(&context, 3u, 1u);
    convolution.storage[5] = 7;
    convolution.scale = 3;
    const auto convolutionCopy = convolution.copy(&context);
    EXPECT_EQ(convolutionCopy->storage[5], 7);
    EXPECT_EQ(static_cast<Convolution&>(*convolutionCopy).scale, 3u);

    const s32 value = -5;
    EXPECT_EQ(static_cast<Scalar&>(*make<Scalar>(&context, VX_TYPE_INT32, &value).copy(&context)).getValue<s32>(), -5);

    Threshold& threshold = make<Threshold>(&context, VX_THRESHOLD_TYPE_RANGE, U008, S016);
    for (vx_enum id = VX_THRESHOLD_THRESHOLD_VALUE; id <= VX_THRESHOLD_FALSE_VALUE; ++id)
        EXPECT_EQ(threshold.setAttribute(id, &id, 4), VX_SUCCESS);
    const auto thresholdCopy = threshold.copy(&context);
    for (vx_enum id = VX_THRESHOLD_TYPE; id <= VX_THRESHOLD_OUTPUT_FORMAT; ++id)
        EXPECT_EQ(attributeOf<u32>(*thresholdCopy, id), attributeOf<u32>(threshold, id));
}
