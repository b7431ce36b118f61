// Arrays, tensors, arrays of objects and remaps, as a program uses them.
#include "tests/support/api.h"
#include <vector>

namespace {

struct ApiLists : ApiTest {};

} // namespace

TEST_F(ApiLists, RangesOfArraysAreCopiedOrLent)
{
    const vx_array array = vxCreateArray(context, VX_TYPE_UINT8, 4);
    vx_size stride = 0;
    vx_map_id map = 0;
    void* lent = nullptr;
    EXPECT_EQ(vxMapArrayRange(array, 0, 1, &map, &stride, &lent, VX_READ_ONLY, 0, 0), VX_ERROR_INVALID_PARAMETERS);
    vx_uint8 items[] = {1, 2, 3, 4}, user[8] = {};
    EXPECT_EQ(vxAddArrayItems(array, 4, items, 1), VX_SUCCESS);
    EXPECT_EQ(vxAddArrayItems(array, 1, items, 0), VX_FAILURE);

    const auto copy = [&](vx_size start, vx_size end, vx_size stride, vx_enum usage) {
        return vxCopyArrayRange(array, start, end, stride, user, usage, VX_MEMORY_TYPE_HOST);
    };
    EXPECT_EQ(copy(1, 4, 2, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(std::vector(user, user + 6), (std::vector<vx_uint8>{2, 0, 3, 0, 4, 0}));
    user[2] = 9;
    EXPECT_EQ(copy(0, 2, 2, VX_WRITE_ONLY), VX_SUCCESS);
    EXPECT_EQ(copy(2, 1, 1, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(1, 5, 1, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(0, 2, 0, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(0, 2, 1, VX_READ_AND_WRITE), VX_ERROR_INVALID_PARAMETERS);

    EXPECT_EQ(vxMapArrayRange(array, 1, 3, &map, &stride, &lent, VX_READ_ONLY, VX_MEMORY_TYPE_HOST, 0), VX_SUCCESS);
    EXPECT_EQ(map, reinterpret_cast<vx_map_id>(lent));
    EXPECT_EQ(stride, 1u);
    EXPECT_EQ(static_cast<vx_uint8*>(lent)[0], 9);
    EXPECT_EQ(vxUnmapArrayRange(array, map), VX_SUCCESS);

    void* own = nullptr;
    EXPECT_EQ(vxAccessArrayRange(array, 1, 3, &stride, &own, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(own, lent);
    own = user;
    stride = 0;
    EXPECT_EQ(vxAccessArrayRange(array, 1, 3, &stride, &own, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
    stride = 4;
    EXPECT_EQ(vxAccessArrayRange(array, 1, 3, &stride, &own, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(user[4], 3);
    EXPECT_EQ(vxCommitArrayRange(array, 1, 3, user), VX_SUCCESS);
    EXPECT_EQ(vxTruncateArray(array, 5), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxTruncateArray(array, 1), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_size>(array, VX_ARRAY_NUMITEMS), 1u);
}

/// A program may ask for the corners of a frame without looking at their number first.
TEST_F(ApiLists, EmptyRangesOfArraysAreRefused)
{
    const vx_array empty = vxCreateArray(context, VX_TYPE_UINT8, 4), none = vxCreateArray(context, VX_TYPE_UINT8, 0),
                   full = vxCreateArray(context, VX_TYPE_UINT8, 4);
    vx_uint8 items[] = {1, 2, 3, 4}, read = 7;
    EXPECT_EQ(vxAddArrayItems(full, 4, items, 0), VX_SUCCESS);
    for (const auto& [array, count] : {std::pair(none, 0u), {empty, 0}, {full, 0}, {full, 4}}) {
        for (const vx_enum usage : {VX_READ_ONLY, VX_WRITE_ONLY})
            EXPECT_EQ(vxCopyArrayRange(array, count, count, 1, &read, usage, VX_MEMORY_TYPE_HOST), VX_ERROR_INVALID_PARAMETERS);
        vx_map_id map;
        vx_size stride = 1;
        void *lent = nullptr, *own = &read;
        EXPECT_EQ(vxMapArrayRange(array, count, count, &map, &stride, &lent, VX_READ_ONLY, 0, 0), VX_ERROR_INVALID_PARAMETERS);
        for (void** const pointer : {&lent, &own})
            EXPECT_EQ(vxAccessArrayRange(array, count, count, &stride, pointer, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
        EXPECT_EQ(lent, nullptr);
    }
    EXPECT_EQ(read, 7);
}

TEST_F(ApiLists, VirtualArraysCannotBeReachedBeforeTheirGraphIsVerified)
{
    const vx_graph graph = newGraph();
    const vx_array array = vxCreateVirtualArray(graph, VX_TYPE_INVALID, 0);
    EXPECT_EQ(countOf(array), 2u);
    EXPECT_EQ(vxCopyArrayRange(array, 0, 0, 0, nullptr, 0, 0), VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(vxAddArrayItems(array, 1, &array, 0), VX_ERROR_OPTIMIZED_AWAY);

    const vx_array source = vxCreateArray(context, VX_TYPE_UINT8, 1);
    vx_uint8 item = 7;
    EXPECT_EQ(vxAddArrayItems(source, 1, &item, 0), VX_SUCCESS);
    vxCopyNode(graph, reference(source), reference(array));
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    item = 0;
    EXPECT_EQ(vxCopyArrayRange(array, 0, 1, 1, &item, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(item, 7);
}

TEST_F(ApiLists, StructuresOfTheProgramHaveAnySize)
{
    struct Item {
        vx_uint32 numbers[3];
    };
    EXPECT_EQ(vxRegisterUserStruct(context, 256), VX_TYPE_USER_STRUCT_START);
    const vx_enum type = vxRegisterUserStruct(context, sizeof(Item));
    EXPECT_EQ(type, VX_TYPE_USER_STRUCT_START + 1);
    const vx_array array = vxCreateArray(context, type, 5);
    const Item items[] = {{{1, 2, 3}}, {{4, 5, 6}}};
    EXPECT_EQ(vxAddArrayItems(array, 2, items, sizeof(Item)), VX_SUCCESS);
    Item read = {};
    EXPECT_EQ(vxCopyArrayRange(array, 1, 2, sizeof read, &read, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(read.numbers[2], 6u);
    EXPECT_EQ(errorOf(vxCreateArray(context, type + 1, 5)), VX_ERROR_INVALID_TYPE);
}

TEST_F(ApiLists, TensorsAreCopiedInPatches)
{
    const vx_size sizes[] = {3, 2}, start[] = {1, 0}, end[] = {3, 2}, strides[] = {1, 2};
    vx_tensor tensor = vxCreateTensor(context, 2, sizes, VX_TYPE_UINT8, 0);
    vx_uint8 written[] = {1, 2, 3, 4}, read[4] = {};
    EXPECT_EQ(vxCopyTensorPatch(tensor, 2, start, end, strides, written, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(vxCopyTensorPatch(tensor, 2, start, end, strides, read, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(read[3], 4);
    EXPECT_EQ(vxCopyTensorPatch(tensor, 2, start, end, strides, nullptr, VX_READ_ONLY, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxReleaseTensor(&tensor), VX_SUCCESS);
    const vx_size empty[] = {3, 0}; // no elements, also where the patch leaves the second dimension out
    tensor = vxCreateTensor(context, 2, empty, VX_TYPE_UINT8, 0);
    EXPECT_EQ(vxCopyTensorPatch(tensor, 1, start, end, strides, written, VX_WRITE_ONLY, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(errorOf(vxCreateTensor(context, 7, sizes, VX_TYPE_UINT8, 0)), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(ApiLists, ItemsOfObjectArraysOutliveThem)
{
    vx_scalar exemplar = vxCreateScalar(context, VX_TYPE_INT32, nullptr);
    vx_object_array array = vxCreateObjectArray(context, reference(exemplar), 2);
    EXPECT_EQ(vxGetObjectArrayItem(array, 2), nullptr);
    vx_reference item = vxGetObjectArrayItem(array, 1), same = item;
    EXPECT_EQ(countOf(item), 2u);
    EXPECT_EQ(vxReleaseReference(&same), VX_SUCCESS);
    same = item;
    EXPECT_EQ(vxReleaseReference(&same), VX_ERROR_INVALID_REFERENCE); // the array has the last one
    EXPECT_EQ(same, item);
    EXPECT_EQ(vxGetObjectArrayItem(array, 1), item);
    EXPECT_EQ(vxReleaseObjectArray(&array), VX_SUCCESS);
    EXPECT_EQ(countOf(item), 1u);
    EXPECT_EQ(vxReleaseReference(&item), VX_SUCCESS);

    EXPECT_EQ(errorOf(vxCreateObjectArray(context, nullptr, 1)), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(errorOf(vxCreateObjectArray(context, reference(exemplar), SIZE_MAX)), VX_ERROR_NO_MEMORY);
    EXPECT_EQ(errorOf(vxCreateDelay(context, reference(exemplar), SIZE_MAX)), VX_ERROR_NO_MEMORY);
    const vx_graph graph = newGraph();
    EXPECT_EQ(errorOf(vxCreateVirtualObjectArray(graph, reference(exemplar), 1)), VX_ERROR_INVALID_PARAMETERS);
    const vx_array items = vxCreateVirtualArray(graph, VX_TYPE_INT32, 5);
    array = vxCreateVirtualObjectArray(graph, reference(items), 3);
    EXPECT_EQ(countOf(array), 2u);
    EXPECT_EQ(attributeOf<vx_enum>(array, VX_OBJECT_ARRAY_ITEMTYPE), VX_TYPE_ARRAY);
}

TEST_F(ApiLists, PatchesOfRemapsAreCopiedOrMapped)
{
    using Point = vx_coordinates2df_t;
    const vx_remap remap = vxCreateRemap(context, 8, 8, 6, 6);
    const vx_rectangle_t patch = {3, 4, 5, 6}, outside = {3, 4, 7, 6}, empty = {3, 4, 3, 6};
    const Point written[2][2] = {{{1, 2}, {3, 4}}, {{5, 6}, {7, 8}}};
    const auto copy = [&](const vx_rectangle_t& patch, vx_size stride, const void* user, vx_enum usage = VX_WRITE_ONLY,
                          vx_enum type = VX_TYPE_COORDINATES2DF) {
        return vxCopyRemapPatch(remap, &patch, stride, const_cast<void*>(user), type, usage, VX_MEMORY_TYPE_HOST);
    };
    EXPECT_EQ(copy(patch, sizeof written[0], written), VX_SUCCESS);
    EXPECT_EQ(copy(patch, sizeof written[0] - 1, written), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(outside, 100, written), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(empty, 100, written), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(patch, 100, written, VX_READ_AND_WRITE), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(copy(patch, 100, written, VX_READ_ONLY, VX_TYPE_COORDINATES2D), VX_ERROR_INVALID_PARAMETERS);
    Point read[2][3] = {};
    EXPECT_EQ(copy(patch, sizeof read[0], read, VX_READ_ONLY), VX_SUCCESS);
    EXPECT_EQ(std::pair(read[1][1].x, read[1][1].y), std::pair(7.f, 8.f));
    EXPECT_EQ(read[1][2].x, 0);

    vx_map_id map = 5;
    vx_size stride = 0;
    void* lent = nullptr;
    const auto open = [&](const vx_rectangle_t& patch, vx_enum usage) {
        return vxMapRemapPatch(remap, &patch, &map, &stride, &lent, VX_TYPE_COORDINATES2DF, usage);
    };
    EXPECT_EQ(open(outside, VX_READ_ONLY), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(map, 0u);
    EXPECT_EQ(vxUnmapRemapPatch(remap, map), VX_SUCCESS);
    EXPECT_EQ(open(patch, VX_READ_AND_WRITE), VX_ERROR_NOT_SUPPORTED);
    for (const vx_enum usage : {VX_READ_ONLY, VX_WRITE_ONLY}) {
        EXPECT_EQ(open(patch, usage), VX_SUCCESS);
        EXPECT_EQ(stride, 16u);
        EXPECT_EQ(static_cast<Point*>(lent)[3].x, 7);
        static_cast<Point*>(lent)[0].x = 50;
        EXPECT_EQ(vxUnmapRemapPatch(remap, map), VX_SUCCESS);
        EXPECT_EQ(vxUnmapRemapPatch(remap, map), VX_ERROR_INVALID_PARAMETERS);
        Point point;
        EXPECT_EQ(vxGetRemapPoint(remap, 3, 4, &point.x, &point.y), VX_SUCCESS);
        EXPECT_EQ(std::pair(point.x, point.y), std::pair(usage == VX_WRITE_ONLY ? 50.f : 1.f, 2.f));
    }
    EXPECT_EQ(open(patch, VX_READ_ONLY), VX_SUCCESS); // the context frees it

    const vx_remap unreachable = vxCreateVirtualRemap(newGraph(), 8, 8, 6, 6);
    EXPECT_EQ(vxCopyRemapPatch(unreachable, &patch, 16, read, VX_TYPE_COORDINATES2DF, VX_READ_ONLY, 0),
              VX_ERROR_OPTIMIZED_AWAY);
    EXPECT_EQ(vxSetRemapPoint(unreachable, 0, 0, 0, 0), VX_ERROR_OPTIMIZED_AWAY);
}
