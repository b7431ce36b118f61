// Arrays, tensors, arrays of objects, and the types of their items.
#include "framework/data/array.h"
#include "framework/data/convolution.h"
#include "framework/data/image.h"
#include "framework/data/object_array.h"
#include "framework/data/scalar.h"
#include "framework/data/tensor.h"
#include "framework/graph/graph.h"
#include "tests/support/objects.h"
#include <numeric>

using namespace tvk::openvx;

namespace {

struct DataLists : ObjectsTest {
    template <class... Arguments> Array& array(Arguments... arguments) { return make<Array>(&context, arguments...); }
    Tensor& tensor(u32 type, std::vector<vx_size> sizes)
    {
        return make<Tensor>(&context, sizes.size(), sizes.data(), type, s8(0));
    }
};

} // namespace

TEST_F(DataLists, ItemsOfEveryTypeHaveASize)
{
    constexpr vx_size sizes[] = {0, 1, 1, 1, 2, 2, 4, 4, 8, 8, 4, 8, 4, 8, 4, 0, 4, 0};
    for (u32 type = 0; type < std::size(sizes); ++type) EXPECT_EQ(sizeOfType(type), sizes[type]) << type;
    constexpr vx_size structures[] = {16, 28, 8, 12, 8, 0, 0, 0, 0, 0, 16, 0, 0, 12, 36, 72, 60, 20, 0};
    for (u32 i = 0; i < std::size(structures); ++i) EXPECT_EQ(sizeOfType(VX_TYPE_RECTANGLE + i), structures[i]) << i;

    EXPECT_EQ(failureOf([&] { array(VX_TYPE_FLOAT16, 1u); }), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(failureOf([&] { array(VX_TYPE_USER_STRUCT_START, 1u); }), VX_ERROR_INVALID_TYPE);
    for (const vx_size size : {12, 256}) {
        const u32 type = context.userStructs.add(size);
        EXPECT_EQ(array(type, 3u).storage.size(), 3 * size);
        EXPECT_EQ(tensor(type, {2, 2}).strides[1], 2 * size);
    }
    EXPECT_EQ(failureOf([&] { array(VX_TYPE_KEYPOINT, 1ull << 62); }), VX_ERROR_NO_MEMORY);
}

TEST_F(DataLists, ArraysTakeAllItemsOrNone)
{
    Array& array = this->array(VX_TYPE_UINT16, 5u);
    const u16 items[] = {1, 2, 3, 4, 5, 6};
    EXPECT_EQ(array.pushBack(2, items, 0), VX_SUCCESS);
    EXPECT_EQ(array.pushBack(4, items, 0), VX_FAILURE);
    EXPECT_EQ(array.pushBack(1, nullptr, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(array.pushBack(3, items, 4), VX_SUCCESS);
    EXPECT_EQ(array.pushBack(0, nullptr, 0), VX_SUCCESS);
    const u16* const stored = reinterpret_cast<const u16*>(array.storage.data());
    EXPECT_EQ(std::vector(stored, stored + 5), (std::vector<u16>{1, 2, 1, 3, 5}));

    EXPECT_EQ(array.shrink(6), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(array.shrink(3), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_size>(array, VX_ARRAY_NUMITEMS), 3u);
    EXPECT_EQ(attributeOf<vx_size>(array, VX_ARRAY_CAPACITY), 5u);
    EXPECT_EQ(attributeOf<vx_size>(*array.copy(&context), VX_ARRAY_NUMITEMS), 3u);

    Array& small = this->array(VX_TYPE_UINT16, 2u);
    EXPECT_EQ(small.copyFrom(array), VX_ERROR_NO_RESOURCES);
    EXPECT_EQ(small.itemCount, 2u);
    EXPECT_EQ(array.copyFrom(small), VX_SUCCESS);
    EXPECT_EQ(array.itemCount, 2u);
    EXPECT_EQ(this->array(VX_TYPE_INT16, 5u).copyFrom(array), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataLists, ArraysSuitSmallerOnesOfTheirType)
{
    Array& array = this->array(VX_TYPE_UINT8, 50u);
    EXPECT_EQ(array.validate({.arrayItemType = VX_TYPE_UINT8, .arrayCapacity = 20}), VX_SUCCESS);
    EXPECT_EQ(array.validate({.arrayItemType = VX_TYPE_UINT8, .arrayCapacity = 100}), VX_ERROR_INVALID_DIMENSION);
    EXPECT_EQ(array.validate({.arrayItemType = VX_TYPE_INT8, .arrayCapacity = 20}), VX_ERROR_INVALID_TYPE);
}

TEST_F(DataLists, VirtualArraysHaveNoItemsBeforeTheirWriterRuns)
{
    Array& open = make<Array>(&make<Graph>(&context), 0u, 0u);
    const s32 item = 5;
    for (int verification = 0; verification < 2; ++verification) {
        open.restore();
        EXPECT_EQ(open.pushBack(1, &item, 0), VX_ERROR_OPTIMIZED_AWAY);
        EXPECT_EQ(open.validate({.arrayItemType = VX_TYPE_FLOAT16, .arrayCapacity = 2}), VX_ERROR_NOT_ALLOCATED);
        EXPECT_EQ(open.validate({.arrayItemType = VX_TYPE_INT32, .arrayCapacity = 2}), VX_SUCCESS);
        EXPECT_EQ(open.itemCount, 0u);
        EXPECT_EQ(open.pushBack(1, &item, 0), VX_SUCCESS);
    }
    EXPECT_EQ(array(VX_TYPE_INT32, 2u).copyFrom(open), VX_SUCCESS);
    EXPECT_EQ(open.copyFrom(array(VX_TYPE_INT32, 2u)), VX_SUCCESS);
    EXPECT_EQ(open.itemCount, 0u);
    open.restore();
    EXPECT_EQ(open.copyFrom(array(VX_TYPE_INT32, 2u)), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataLists, TensorsHaveOneToSixDimensions)
{
    const Tensor& tensor = this->tensor(VX_TYPE_INT16, {4, 3, 2});
    EXPECT_EQ(tensor.strides, (Tensor::Sizes{2, 8, 24}));
    EXPECT_EQ(tensor.storage.size(), 48u);
    vx_size sizes[7] = {};
    EXPECT_EQ(tensor.getAttribute(VX_TENSOR_DIMS, sizes, 24), VX_SUCCESS);
    EXPECT_EQ(std::vector(sizes, sizes + 4), (std::vector<vx_size>{4, 3, 2, 0}));
    EXPECT_EQ(tensor.getAttribute(VX_TENSOR_DIMS, sizes, 56), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(tensor.getAttribute(VX_TENSOR_DIMS, nullptr, 24), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(tensor.getAttribute(VX_TENSOR_FIXED_POINT_POSITION, sizes, 4), VX_ERROR_INVALID_PARAMETERS);

    EXPECT_EQ(this->tensor(VX_TYPE_UINT8, {2, 2, 2, 2, 2, 2}).strides[5], 32u);
    EXPECT_EQ(failureOf([&] { this->tensor(VX_TYPE_UINT8, {}); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { this->tensor(VX_TYPE_UINT8, {1, 1, 1, 1, 1, 1, 1}); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { make<Tensor>(&context, 2u, nullptr, VX_TYPE_UINT8, s8(0)); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { this->tensor(VX_TYPE_UINT8, {1u << 31, 1u << 31, 1u << 31}); }), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(failureOf([&] { this->tensor(VX_TYPE_FLOAT16, {1}); }), VX_ERROR_INVALID_TYPE);
}

TEST_F(DataLists, TensorPatchesLieAsTheUserWants)
{
    Tensor& tensor = this->tensor(VX_TYPE_UINT16, {4, 3, 2});
    u16* const elements = reinterpret_cast<u16*>(tensor.storage.data());
    std::iota(elements, elements + 24, 0);
    const vx_size start[] = {1, 0, 1}, end[] = {3, 2, 2};
    const struct {
        vx_size count, strides[3];
        std::vector<u16> result;
    } cases[] = {
        {3, {2, 4, 0}, {13, 14, 17, 18, 0, 0, 0, 0}}, // packed
        {2, {2, 8, 0}, {1, 2, 0, 0, 5, 6, 0, 0}},     // rows with gaps, of the first slice
        {2, {4, 2, 0}, {1, 5, 2, 6, 0, 0, 0, 0}},     // columns and rows exchanged
    };
    for (const auto& [count, strides, result] : cases) {
        std::vector<u16> user(8);
        EXPECT_EQ(tensor.copyPatch(count, start, end, strides, user.data(), VX_READ_ONLY), VX_SUCCESS);
        EXPECT_EQ(user, result);
    }
    const vx_size first[3] = {}, slicesApart[] = {2, 8, 28};
    std::vector<u16> slices(26);
    EXPECT_EQ(tensor.copyPatch(3, first, tensor.dimensions.data(), slicesApart, slices.data(), VX_READ_ONLY), VX_SUCCESS);
    EXPECT_TRUE(std::equal(elements, elements + 12, slices.begin()));
    EXPECT_TRUE(std::equal(elements + 12, elements + 24, slices.begin() + 14));

    u16 written[] = {100, 101, 102, 103};
    EXPECT_EQ(tensor.copyPatch(2, start, end, cases[0].strides, written, VX_READ_AND_WRITE), VX_SUCCESS);
    EXPECT_EQ(std::vector(elements, elements + 8), (std::vector<u16>{0, 100, 101, 3, 4, 102, 103, 7}));

    const auto copy = [&](vx_size count, std::array<vx_size, 4> end, vx_enum usage = VX_READ_ONLY) {
        return tensor.copyPatch(count, start, end.data(), cases[0].strides, written, usage);
    };
    EXPECT_EQ(copy(2, {3, 2}), VX_SUCCESS);
    EXPECT_EQ(copy(0, {3, 2}), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(4, {3, 2, 2, 2}), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(2, {1, 2}), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(2, {3, 4}), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(2, {3, 2}, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(2, {3, 2}, VX_READ_ONLY + 3), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataLists, ObjectArraysMakeItemsLikeTheExemplar)
{
    const s32 seven = 7;
    const Reference* const scalar = &make<Scalar>(&context, VX_TYPE_INT32, &seven);
    ObjectArray& array = make<ObjectArray>(&context, scalar, 3u);
    EXPECT_EQ(attributeOf<u32>(array, VX_OBJECT_ARRAY_ITEMTYPE), u32(VX_TYPE_SCALAR));
    EXPECT_EQ(attributeOf<vx_size>(array, VX_OBJECT_ARRAY_NUMITEMS), 3u);
    auto& item = *as<Scalar>(array.items.at(2));
    EXPECT_EQ(item.getValue<s32>(), 0);

    retain(item); // a program takes it
    releaseObject(array);
    item.set(5);
    releaseObject(item);
    EXPECT_EQ(context.store.getCount(), 1u);

    const auto creating = [&](const Reference* exemplar) {
        return failureOf([&] { make<ObjectArray>(&context, exemplar, 2u); });
    };
    const Reference* const convolution = &make<Convolution>(&context, 3u, 3u);
    const Reference* const nested = &make<ObjectArray>(&context, scalar, 1u);
    EXPECT_EQ(creating(nullptr), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(creating(nested), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(creating(convolution), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(creating(&context), VX_ERROR_INVALID_TYPE);
}

TEST_F(DataLists, VirtualObjectArraysHaveVirtualItems)
{
    Graph* const graph = &make<Graph>(&context);
    const Reference* const open = &make<Image>(graph, 0u, 0u, VIRT);
    ObjectArray& array = make<ObjectArray>(graph, open, 2u);
    graph->addVirtual(array);
    Image& image = *as<Image>(array.items[0]);
    for (int verification = 0; verification < 2; ++verification) {
        array.restore();
        EXPECT_EQ(image.format, VIRT);
        EXPECT_EQ(image.validate({.imageWidth = 4, .imageHeight = 4, .imageFormat = U008}), VX_SUCCESS);
        EXPECT_NE(image.planes[0].data, nullptr);
    }
    releaseObject(*graph);
    EXPECT_EQ(image.planes[0].data, nullptr);
    EXPECT_EQ(failureOf([&] { releaseObject(image); }), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(failureOf([&] { make<ObjectArray>(&make<Graph>(&context), &make<Scalar>(&context, VX_TYPE_INT8, nullptr), 1u); }),
              VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(DataLists, ObjectArraysDescribeTheirItems)
{
    const Reference* const exemplar = &array(VX_TYPE_FLOAT32, 100u);
    for (const vx_size count : {3, 0}) {
        MetaFormat meta;
        EXPECT_EQ(meta.setFormat(make<ObjectArray>(&context, exemplar, count)), VX_SUCCESS);
        EXPECT_EQ(meta.type, u32(VX_TYPE_ARRAY));
        EXPECT_EQ(meta.objectArrayItemCount, count);
        EXPECT_EQ(meta.arrayCapacity, 100u);
        EXPECT_EQ(meta.arrayItemType, u32(VX_TYPE_FLOAT32));
    }
}
