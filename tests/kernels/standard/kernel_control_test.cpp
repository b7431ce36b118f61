// The kernels that copy data objects, choose between them, and calculate with scalars.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/convolution.h"
#include "framework/data/matrix.h"
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"
#include "framework/data/tensor.h"
#include "framework/data/threshold.h"
#include "tests/support/kernels.h"
#include <cmath>
#include <span>

using namespace tvk::openvx;

namespace {

using Memory = std::vector<std::span<u8>>;

template <class T> std::span<u8> bytesOf(T& value) { return {reinterpret_cast<u8*>(&value), sizeof value}; }

/// All that a copy takes over.
void findContents(Reference& object, Memory& contents)
{
    if (auto* image = as<Image>(&object)) {
        for (const ImagePlane& plane : image->planes)
            for (u32 y = 0; y < plane.height; ++y)
                contents.push_back({plane.at(0, y), std::size_t(plane.width * plane.strideX)});
    } else if (auto* pyramid = as<Pyramid>(&object)) {
        for (Image* level : pyramid->levelImages) findContents(*level, contents);
    } else if (auto* objects = as<ObjectArray>(&object)) {
        for (Reference* item : objects->items) findContents(*item, contents);
    } else if (auto* threshold = as<Threshold>(&object)) {
        contents.insert(contents.end(),
                        {bytesOf(threshold->value), bytesOf(threshold->trueValue), bytesOf(threshold->inputFormat)});
    } else if (auto* scalar = as<Scalar>(&object)) {
        contents.push_back(bytesOf(scalar->bits).first(4));
    } else if (auto* array = as<Array>(&object)) {
        contents.push_back({array->storage.data(), array->itemCount * array->itemSize});
    } else {
        Buffer& storage = static_cast<DataObject&>(object).storage;
        contents.push_back({storage.begin(), storage.end()});
        if (auto* convolution = as<Convolution>(&object)) contents.push_back(bytesOf(convolution->scale));
        if (auto* matrix = as<Matrix>(&object)) contents.push_back(bytesOf(matrix->origin));
    }
}

std::vector<u8> contentsOf(vx_reference object)
{
    Memory memory;
    findContents(*reinterpret_cast<Reference*>(object), memory);
    std::vector<u8> contents;
    for (std::span<u8> part : memory) contents.insert(contents.end(), part.begin(), part.end());
    return contents;
}

vx_reference randomised(vx_reference object)
{
    Memory memory;
    findContents(*reinterpret_cast<Reference*>(object), memory);
    for (std::span<u8> part : memory)
        for (u8& byte : part) byte = u8(std::rand());
    return object;
}

struct KernelControl : KernelTest {
    vx_reference imageOf(u32 width, u32 height) { return reference(vxCreateImage(context, width, height, VX_DF_IMAGE_RGB)); }
    vx_reference region()
    {
        const vx_rectangle_t part = {3, 2, 19, 11};
        return reference(vxCreateImageFromROI(vxCreateImage(context, 40, 12, VX_DF_IMAGE_RGB), &part));
    }
    vx_reference inProgramMemory()
    {
        vx_imagepatch_addressing_t layout = {16, 9, 3, 64, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
        void* memory = memory_;
        return reference(vxCreateImageFromHandle(context, VX_DF_IMAGE_RGB, &layout, &memory, VX_MEMORY_TYPE_HOST));
    }
    vx_reference arrayOf(std::vector<u16> values)
    {
        const vx_array made = vxCreateArray(context, VX_TYPE_UINT16, 10);
        EXPECT_EQ(vxAddArrayItems(made, values.size(), values.data(), 2), VX_SUCCESS);
        return reference(made);
    }

    vx_status runNode(const std::function<vx_node(vx_graph)>& makeNode)
    {
        vx_graph graph = newGraph();
        vx_node node = makeNode(graph);
        const vx_status status = vxProcessGraph(graph);
        vxReleaseNode(&node);
        vxReleaseGraph(&graph);
        return status;
    }

    void checkCopies(vx_reference from, vx_reference other, vx_reference to)
    {
        randomised(from);
        randomised(other);
        randomised(to);
        everywhere([&] { return vxuCopy(context, from, to); }, [&](vx_graph graph) { return vxCopyNode(graph, from, to); },
                   [&] {
                       EXPECT_EQ(contentsOf(to), contentsOf(from));
                       randomised(to);
                   });
        for (vx_bool condition : {vx_true_e, vx_false_e}) {
            const vx_scalar chosen = scalar(VX_TYPE_BOOL, condition);
            const auto select = [&](vx_graph graph) { return vxSelectNode(graph, chosen, from, other, to); };
            LackOfMemory::check(context, select);
            EXPECT_EQ(runNode(select), VX_SUCCESS);
            EXPECT_EQ(contentsOf(to), contentsOf(condition ? from : other));
        }
    }

    alignas(8) u8 memory_[9 * 64];
};

} // namespace

// ---- Copies ----------------------------------------------------------------------------------

TEST_F(KernelControl, CopyAndChooseObjectsOfAllTypes)
{
    const vx_size sizes[] = {5, 3};
    const std::function<vx_reference()> makers[] = {
        [&] { return reference(vxCreateLUT(context, VX_TYPE_INT16, 300)); },
        [&] { return reference(vxCreateDistribution(context, 16, 0, 256)); },
        [&] { return reference(vxCreatePyramid(context, 3, VX_SCALE_PYRAMID_HALF, 16, 9, VX_DF_IMAGE_U8)); },
        [&] { return reference(vxCreateThreshold(context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8)); },
        [&] { return reference(vxCreateMatrix(context, VX_TYPE_FLOAT32, 3, 2)); },
        [&] { return reference(vxCreateConvolution(context, 5, 3)); },
        [&] { return reference(vxCreateScalar(context, VX_TYPE_INT32, nullptr)); },
        [&] { return arrayOf({1, 2, 3}); },
        [&] { return reference(vxCreateRemap(context, 16, 9, 7, 5)); },
        [&] { return reference(vxCreateTensor(context, 2, sizes, VX_TYPE_INT16, 8)); },
        [&] { return reference(vxCreateObjectArray(context, imageOf(8, 4), 2)); },
        [&] { return imageOf(16, 9); },
        [&] { return region(); },
        [&] { return inProgramMemory(); },
    };
    for (const auto& make : makers) {
        SCOPED_TRACE(&make - makers);
        checkCopies(make(), make(), make());
    }
    checkCopies(region(), imageOf(16, 9), inProgramMemory());
    checkCopies(inProgramMemory(), region(), imageOf(16, 9));
    checkCopies(imageOf(16, 9), region(), region());
}

TEST_F(KernelControl, CopyItemsThroughAVirtualArray)
{
    const vx_reference five = arrayOf({1, 2, 3, 4, 5}), two = arrayOf({6, 7}), out = arrayOf({9, 9, 9});
    const vx_scalar no = scalar(VX_TYPE_BOOL, vx_false_e);
    vx_graph graph = newGraph();
    const vx_reference between = reference(vxCreateVirtualArray(graph, VX_TYPE_UINT16, 10));
    vxSelectNode(graph, no, five, two, between);
    vxCopyNode(graph, between, out);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(itemsOf<u16>(reinterpret_cast<vx_array>(out)), (std::vector<u16>{6, 7}));

    vx_graph copying = newGraph();
    const vx_reference all = arrayOf({9, 9, 9, 9, 9}), copied = reference(vxCreateVirtualArray(copying, VX_TYPE_UINT16, 10));
    vxCopyNode(copying, five, copied);
    vxCopyNode(copying, copied, all);
    EXPECT_EQ(vxProcessGraph(copying), VX_SUCCESS);
    EXPECT_EQ(itemsOf<u16>(reinterpret_cast<vx_array>(all)), (std::vector<u16>{1, 2, 3, 4, 5}));
}

TEST_F(KernelControl, CopyTensorsIntoOtherShapes)
{
    const auto tensor = [&](std::vector<vx_size> sizes, vx_enum type, s8 position, u8 value) {
        const vx_tensor made = vxCreateTensor(context, sizes.size(), sizes.data(), type, position);
        std::ranges::fill(object(made)->storage, value);
        return reference(made);
    };
    const vx_reference from = randomised(tensor({2, 3}, VX_TYPE_INT16, 8, 0)), other = tensor({2, 3}, VX_TYPE_INT16, 8, 5);
    const vx_scalar yes = scalar(VX_TYPE_BOOL, vx_true_e);
    const struct {
        std::vector<vx_size> sizes;
        vx_enum type;
        vx_status status;
    } cases[] = {{{6}, VX_TYPE_INT16, VX_SUCCESS},
                 {{3, 1, 4}, VX_TYPE_INT16, VX_SUCCESS}, // keeps what lies behind
                 {{5}, VX_TYPE_INT16, VX_ERROR_INVALID_GRAPH},
                 {{2, 3}, VX_TYPE_UINT16, VX_ERROR_INVALID_GRAPH}};
    for (const auto& test : cases)
        for (const bool isChosen : {false, true}) {
            SCOPED_TRACE(testing::Message() << (isChosen ? "chosen, case " : "copied, case ") << &test - cases);
            const vx_reference to = tensor(test.sizes, test.type, 0, 9);
            std::vector<u8> expected = contentsOf(to);
            if (test.status == VX_SUCCESS) std::ranges::copy(contentsOf(from), expected.begin());
            const auto makeNode = [&](vx_graph graph) {
                return isChosen ? vxSelectNode(graph, yes, from, other, to) : vxCopyNode(graph, from, to);
            };
            EXPECT_EQ(runNode(makeNode), test.status);
            EXPECT_EQ(contentsOf(to), expected);
            EXPECT_EQ(vxuCopy(context, from, to), VX_ERROR_INVALID_PARAMETERS);
        }
}

TEST_F(KernelControl, RefuseObjectsThatDiffer)
{
    const vx_reference picture = randomised(imageOf(16, 9)), low = randomised(imageOf(16, 8)),
                       matrix = reference(vxCreateMatrix(context, VX_TYPE_INT32, 3, 2));
    const vx_reference table = reference(vxCreateLUT(context, VX_TYPE_UINT8, 256)), graph = reference(newGraph());
    const std::vector<u8> before = contentsOf(low);
    const vx_size sizes[] = {5, 3};
    const struct {
        vx_reference from, to;
        vx_status status, ofGraph;
    } cases[] = {
        {picture, low, VX_ERROR_INVALID_PARAMETERS, VX_ERROR_INVALID_GRAPH},
        {picture, matrix, VX_ERROR_INVALID_PARAMETERS, VX_ERROR_INVALID_GRAPH},
        {matrix, reference(vxCreateMatrix(context, VX_TYPE_INT32, 2, 3)), VX_ERROR_INVALID_PARAMETERS, VX_ERROR_INVALID_GRAPH},
        {reference(vxCreateConvolution(context, 5, 3)), reference(vxCreateConvolution(context, 3, 5)),
         VX_ERROR_INVALID_PARAMETERS, VX_ERROR_INVALID_GRAPH},
        {reference(vxCreateTensor(context, 2, sizes, VX_TYPE_UINT8, 0)),
         reference(vxCreateTensor(context, 2, sizes, VX_TYPE_INT8, 0)), VX_ERROR_INVALID_PARAMETERS, VX_ERROR_INVALID_GRAPH},
        {graph, graph, VX_ERROR_INVALID_TYPE, VX_ERROR_INVALID_GRAPH},
        {table, reference(vxCreateObjectArray(context, table, 2)), VX_ERROR_INVALID_PARAMETERS, VX_ERROR_INVALID_PARAMETERS},
        // These verify, since only the number and the type of the items count.
        {reference(vxCreateObjectArray(context, picture, 2)), reference(vxCreateObjectArray(context, low, 2)),
         VX_ERROR_NO_RESOURCES, VX_ERROR_NO_RESOURCES},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        EXPECT_EQ(vxuCopy(context, test.from, test.to), test.status);
        EXPECT_EQ(runNode([&](vx_graph graph) { return vxCopyNode(graph, test.from, test.to); }), test.ofGraph);
    }
    EXPECT_EQ(contentsOf(low), before);
    EXPECT_EQ(vxuCopy(context, nullptr, low), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuCopy(context, low, nullptr), VX_ERROR_INVALID_PARAMETERS);

    const auto select = [&](vx_scalar condition, vx_reference other) {
        return runNode([&](vx_graph graph) { return vxSelectNode(graph, condition, picture, other, picture); });
    };
    const vx_scalar condition = scalar(VX_TYPE_BOOL, vx_true_e);
    EXPECT_EQ(select(condition, low), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(select(scalar(VX_TYPE_INT32, 1), picture), VX_ERROR_INVALID_GRAPH);
    const vx_reference out = imageOf(16, 9);
    const vx_scalar neither = scalar(VX_TYPE_BOOL, vx_bool(2));
    EXPECT_EQ(runNode([&](vx_graph graph) { return vxSelectNode(graph, neither, picture, picture, out); }),
              VX_ERROR_INVALID_PARAMETERS);
}

// ---- Scalars ---------------------------------------------------------------------------------

TEST_F(KernelControl, CalculateWithScalars)
{
    const auto check = [&]<class T>(vx_enum operation, vx_scalar a, vx_scalar b, vx_enum type, T expected) {
        const vx_scalar out = vxCreateScalar(context, type, nullptr);
        EXPECT_EQ(runNode([&](vx_graph graph) { return vxScalarOperationNode(graph, operation, a, b, out); }), VX_SUCCESS);
        T found;
        std::memcpy(&found, &object(out)->bits, sizeof found);
        EXPECT_EQ(found, expected) << std::hex << operation;
    };
    const auto whole = [&](s32 value) { return scalar(VX_TYPE_INT32, value); };
    const auto real = [&](f32 value) { return scalar(VX_TYPE_FLOAT32, value); };
    const auto byte = [&](u8 value) { return scalar(VX_TYPE_UINT8, value); };
    const auto size = [&](vx_size value) { return scalar(VX_TYPE_SIZE, value); };
    const auto truth = [&](vx_bool value) { return scalar(VX_TYPE_BOOL, value); };
    check(VX_SCALAR_OP_SUBTRACT, byte(5), byte(7), VX_TYPE_INT32, 0);
    check(VX_SCALAR_OP_SUBTRACT, byte(5), size(7), VX_TYPE_FLOAT32, 0.0f);
    check(VX_SCALAR_OP_SUBTRACT, byte(5), whole(7), VX_TYPE_INT32, -2);
    check(VX_SCALAR_OP_SUBTRACT, scalar(VX_TYPE_INT8, s8(5)), byte(7), VX_TYPE_UINT8, u8(254));
    check(VX_SCALAR_OP_ADD, real(2.5f), whole(1), VX_TYPE_FLOAT32, 3.5f);
    check(VX_SCALAR_OP_ADD, real(2.5f), whole(1), VX_TYPE_INT32, 3);
    check(VX_SCALAR_OP_ADD, real(300.7f), whole(0), VX_TYPE_UINT8, u8(255));
    check(VX_SCALAR_OP_ADD, real(3e9f), real(0), VX_TYPE_INT32, INT32_MAX);
    check(VX_SCALAR_OP_ADD, real(NAN), real(0), VX_TYPE_UINT8, u8(0));
    check(VX_SCALAR_OP_DIVIDE, whole(5), whole(-2), VX_TYPE_INT32, -3);
    check(VX_SCALAR_OP_DIVIDE, whole(5), whole(0), VX_TYPE_INT32, 0);
    check(VX_SCALAR_OP_MODULUS, whole(-7), whole(2), VX_TYPE_INT32, -1);
    check(VX_SCALAR_OP_SUBTRACT, real(-1.5f), real(0), VX_TYPE_INT32, -2);
    check(VX_SCALAR_OP_MIN, real(-1.5f), real(0), VX_TYPE_INT32, -1);
    check(VX_SCALAR_OP_MAX, whole(100000001), byte(5), VX_TYPE_INT32, 100000001);
    check(VX_SCALAR_OP_MULTIPLY, whole(4097), whole(4097), VX_TYPE_INT32, 16785409);
    check(VX_SCALAR_OP_MULTIPLY, size(SIZE_MAX), size(SIZE_MAX), VX_TYPE_SIZE, SIZE_MAX);
    check(VX_SCALAR_OP_GREATER, size(3000000000), whole(-1), VX_TYPE_BOOL, 1);
    check(VX_SCALAR_OP_EQUAL, real(NAN), real(NAN), VX_TYPE_BOOL, 0);
    for (int a : {0, 1})
        for (int b : {0, 1}) {
            check(VX_SCALAR_OP_AND, truth(vx_bool(a)), truth(vx_bool(b)), VX_TYPE_BOOL, a & b);
            check(VX_SCALAR_OP_OR, truth(vx_bool(a)), truth(vx_bool(b)), VX_TYPE_BOOL, a | b);
            check(VX_SCALAR_OP_XOR, truth(vx_bool(a)), truth(vx_bool(b)), VX_TYPE_BOOL, a ^ b);
            check(VX_SCALAR_OP_NAND, truth(vx_bool(a)), truth(vx_bool(b)), VX_TYPE_BOOL, !(a & b));
            check(VX_SCALAR_OP_LESSEQ, whole(a), whole(b), VX_TYPE_BOOL, int(a <= b));
        }
}

TEST_F(KernelControl, RefuseOperationsWithoutAMeaning)
{
    const vx_scalar one = scalar(VX_TYPE_INT32, 1), real = scalar(VX_TYPE_FLOAT32, 1.0f), yes = scalar(VX_TYPE_BOOL, vx_true_e);
    const vx_scalar letter = scalar(VX_TYPE_CHAR, 'a'), operation = scalar<vx_enum>(VX_TYPE_ENUM, VX_SCALAR_OP_ADD);
    const struct {
        vx_enum operation;
        vx_scalar a, b, out;
    } cases[] = {{VX_SCALAR_OP_MAX + 1, one, one, one}, {VX_SCALAR_OP_AND, one, yes, yes},
                 {VX_SCALAR_OP_ADD, yes, one, one},     {VX_SCALAR_OP_MODULUS, real, one, one},
                 {VX_SCALAR_OP_LESS, one, real, real},  {VX_SCALAR_OP_ADD, one, one, letter}};
    for (const auto& test : cases)
        EXPECT_EQ(
            runNode([&](vx_graph graph) { return vxScalarOperationNode(graph, test.operation, test.a, test.b, test.out); }),
            VX_ERROR_INVALID_GRAPH)
            << &test - cases;

    // The operation may change after the graph was verified, which is then verified again.
    const vx_scalar out = scalar(VX_TYPE_INT32, 5);
    vx_graph graph = newGraph();
    const vx_node node = vxCreateGenericNode(graph, vxGetKernelByEnum(context, VX_KERNEL_SCALAR_OPERATION));
    const vx_scalar objects[] = {operation, one, one, out};
    for (u32 i = 0; i < 4; ++i) vxSetParameterByIndex(node, i, reference(objects[i]));
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    for (const vx_enum changed : {VX_SCALAR_OP_MAX + 1, int(VX_SCALAR_OP_AND), int(VX_SCALAR_OP_LESS)}) {
        object(operation)->bits = u64(changed);
        EXPECT_EQ(vxProcessGraph(graph), VX_ERROR_INVALID_GRAPH);
        EXPECT_EQ(object(out)->getValue<s32>(), 2);
    }
}
