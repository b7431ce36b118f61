// Kernels for tensors.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/lut.h"
#include "framework/data/tensor.h"
#include "kernels/standard/tensor_helpers.h"
#include "kernels/standard/tensors.h"
#include "tests/support/fake_dsp.h"
#include "tests/support/kernels.h"
#include "vision/core/hardware.h"
#include "vision/rdsp/domains.h"
#include <cmath>
#include <numeric>

using namespace tvk::openvx;

using Sizes = std::vector<vx_size>;

namespace {

struct KernelTensors : KernelTest {
    template <class T>
    static constexpr vx_enum typeOf = sizeof(T) == 2 ? VX_TYPE_INT16
                                      : T(-1) < 0    ? VX_TYPE_INT8
                                                     : VX_TYPE_UINT8;
    /// Words count 256 for 1, unless a position says otherwise.
    vx_tensor empty(vx_enum type, const Sizes& sizes, int position = -1)
    {
        if (position < 0) position = type == VX_TYPE_INT16 ? 8 : 0;
        return vxCreateTensor(context, sizes.size(), sizes.data(), type, s8(position));
    }
    template <class T> static T* elements(vx_tensor tensor) { return reinterpret_cast<T*>(object(tensor)->storage.data()); }
    template <class T> vx_tensor tensor(const Sizes& sizes, std::initializer_list<T> values)
    {
        const vx_tensor made = empty(typeOf<T>, sizes);
        std::copy(values.begin(), values.end(), elements<T>(made));
        return made;
    }
    template <class T> vx_tensor random(const Sizes& sizes)
    {
        const vx_tensor made = empty(typeOf<T>, sizes);
        for (u8& byte : object(made)->storage) byte = u8(std::rand());
        return made;
    }

    /// Runs a kernel everywhere. Each run has to give the same elements.
    template <class T, class Now, class MakeNode> std::vector<T> resultOf(vx_tensor out, Now now, MakeNode makeNode)
    {
        Buffer& storage = object(out)->storage;
        const std::vector<u8> before(storage.begin(), storage.end());
        std::vector<T> first;
        for (u32 domain : {defaultDSP, u32(ZELVI_RDSP_MDSP)}) { // no DSP selected, or one that isn't there
            const u32 old = std::exchange(defaultDSP, domain);
            everywhere(now, makeNode, [&] {
                const std::vector<T> found(elements<T>(out), elements<T>(out) + storage.size() / sizeof(T));
                if (first.empty()) first = found;
                EXPECT_EQ(found, first);
                std::copy(before.begin(), before.end(), storage.begin());
            });
            defaultDSP = old;
        }
        return first;
    }

    /// Calls call(index) for each element, the first dimension fastest.
    template <class Call> static void eachIndex(const Sizes& sizes, Call call)
    {
        const vx_size total = std::accumulate(sizes.begin(), sizes.end(), vx_size(1), std::multiplies());
        for (vx_size i = 0; i < total; ++i) {
            Sizes index;
            for (vx_size rest = i; vx_size size : sizes) {
                index.push_back(rest % size);
                rest /= size;
            }
            call(index);
        }
    }
    /// An element. Along a dimension of one element that repeats.
    template <class T> static T& at(vx_tensor tensor, const Sizes& index)
    {
        vx_size offset = 0;
        for (vx_size k = 0; k < index.size(); ++k)
            offset += object(tensor)->dimensions[k] > 1 ? index[k] * object(tensor)->strides[k] : 0;
        return elements<T>(tensor)[offset / sizeof(T)];
    }

    template <class T> void checkSums(const Sizes& sizes)
    {
        using Limits = std::numeric_limits<T>;
        const vx_tensor out = empty(typeOf<T>, sizes);
        // Two bits for each dimension: whether the left, and whether the right tensor has a single element there.
        for (u32 repeated = 0; repeated < 1u << 2 * sizes.size() && !HasFailure(); ++repeated) {
            Sizes left = sizes, right = sizes;
            bool isNew = true;
            for (vx_size k = 0; k < sizes.size(); ++k) {
                isNew &= sizes[k] > 1 || !(repeated >> 2 * k & 3);
                if (repeated >> 2 * k & 1) left[k] = 1;
                if (repeated >> 2 * k & 2) right[k] = 1;
                if (left[k] == 1 && right[k] == 1) right[k] = sizes[k];
            }
            if (!isNew) continue;
            const vx_tensor a = random<T>(left), b = random<T>(right);
            for (vx_enum policy : {VX_CONVERT_POLICY_WRAP, VX_CONVERT_POLICY_SATURATE}) {
                const auto check = [&](auto function, s32 sign) {
                    EXPECT_EQ(function(context, a, b, policy, out), VX_SUCCESS);
                    eachIndex(sizes, [&](const Sizes& i) {
                        const s32 sum = at<T>(a, i) + sign * at<T>(b, i);
                        const T expected =
                            T(policy == VX_CONVERT_POLICY_WRAP ? sum : std::clamp<s32>(sum, Limits::min(), Limits::max()));
                        ASSERT_EQ(at<T>(out, i), expected);
                    });
                };
                check(vxuTensorAdd, 1);
                check(vxuTensorSubtract, -1);
            }
        }
    }
};

} // namespace

// ---- Sums and products -----------------------------------------------------------------------

TEST_F(KernelTensors, AddAndRepeatSingleElements)
{
    for (const Sizes& sizes : {Sizes{40, 3, 1, 2}, Sizes{17, 1, 3, 1, 2}, Sizes{1, 1, 1, 1, 1, 5}, Sizes{300}}) {
        checkSums<u8>(sizes);
        checkSums<s8>(sizes);
        checkSums<s16>(sizes);
    }
    const vx_enum policy = VX_CONVERT_POLICY_SATURATE;
    const vx_tensor a = tensor<s16>({2, 2}, {1, 2, 32767, 4}), b = tensor<s16>({1, 2}, {10, 20}),
                    out = empty(VX_TYPE_INT16, {2, 2});
    EXPECT_EQ(resultOf<s16>(
                  out, [&] { return vxuTensorAdd(context, a, b, policy, out); },
                  [&](vx_graph graph) { return vxTensorAddNode(graph, a, b, policy, out); }),
              (std::vector<s16>{11, 12, 32767, 24}));
    EXPECT_EQ(resultOf<s16>(
                  out, [&] { return vxuTensorSubtract(context, a, b, policy, out); },
                  [&](vx_graph graph) { return vxTensorSubtractNode(graph, a, b, policy, out); }),
              (std::vector<s16>{-9, -8, 32747, -16}));
}

TEST_F(KernelTensors, MultiplyAndRound)
{
    const auto check = [&]<class T>(T a, T b, f32 scale, vx_enum overflow, T toZero, T toNearest) {
        const Sizes sizes{11, 3};
        const vx_tensor x = empty(typeOf<T>, sizes), y = empty(typeOf<T>, sizes), out = empty(typeOf<T>, sizes);
        std::fill_n(elements<T>(x), 33, a);
        std::fill_n(elements<T>(y), 33, b);
        const vx_scalar factor = scalar(VX_TYPE_FLOAT32, scale);
        for (const auto& [rounding, expected] :
             {std::pair(VX_ROUND_POLICY_TO_ZERO, toZero), std::pair(VX_ROUND_POLICY_TO_NEAREST_EVEN, toNearest)})
            EXPECT_EQ(resultOf<T>(
                          out, [&] { return vxuTensorMultiply(context, x, y, factor, overflow, rounding, out); },
                          [&](vx_graph graph) { return vxTensorMultiplyNode(graph, x, y, factor, overflow, rounding, out); }),
                      std::vector<T>(33, expected))
                << +a << " * " << +b << " * " << scale;
    };
    constexpr vx_enum wrap = VX_CONVERT_POLICY_WRAP, saturate = VX_CONVERT_POLICY_SATURATE;
    check(u8(3), u8(5), 0.5f, saturate, u8(7), u8(8));
    check(u8(5), u8(5), 0.5f, wrap, u8(12), u8(12));
    check(u8(255), u8(255), 1 / 255.0f, saturate, u8(255), u8(255));
    check(u8(16), u8(32), 1, wrap, u8(0), u8(0));
    check(u8(0), u8(1), INFINITY, saturate, u8(0), u8(0));
    check(s8(-3), s8(5), 0.5f, saturate, s8(-7), s8(-8));
    check(s8(100), s8(100), 1, wrap, s8(16), s8(16));
    check(s8(100), s8(-100), 1, saturate, s8(-128), s8(-128));
    check(s16(384), s16(512), 1, wrap, s16(768), s16(768));
    check(s16(128), s16(3), 1, saturate, s16(1), s16(2));
    check(s16(-128), s16(3), 1, saturate, s16(-1), s16(-2));
    check(s16(-128), s16(5), 1, wrap, s16(-2), s16(-2));
    check(s16(-32768), s16(-32768), 1 / 4194304.0f, saturate, s16(1), s16(1));
    check(s16(-129), s16(30), 0.1f, saturate, s16(-1), s16(-2));
    check(s16(25600), s16(25600), 1, saturate, s16(32767), s16(32767));
    check(s16(25600), s16(25600), 1, wrap, s16(4096), s16(4096));
}

TEST_F(KernelTensors, ConvertTheirElements)
{
    const auto check = [&]<class S, class D>(S value, f32 norm, f32 offset, D saturated, D wrapped) {
        const Sizes sizes{7, 19};
        const vx_tensor in = empty(typeOf<S>, sizes), out = empty(typeOf<D>, sizes);
        std::fill_n(elements<S>(in), 133, value);
        const vx_scalar divisor = scalar(VX_TYPE_FLOAT32, norm), subtrahend = scalar(VX_TYPE_FLOAT32, offset);
        for (const auto& [policy, expected] :
             {std::pair(VX_CONVERT_POLICY_SATURATE, saturated), std::pair(VX_CONVERT_POLICY_WRAP, wrapped)})
            EXPECT_EQ(
                resultOf<D>(
                    out, [&] { return vxuTensorConvertDepth(context, in, policy, divisor, subtrahend, out); },
                    [&](vx_graph graph) { return vxTensorConvertDepthNode(graph, in, policy, divisor, subtrahend, out); }),
                std::vector<D>(133, expected))
                << +value << " / " << norm << " - " << offset;
    };
    check(u8(200), 1, 0, s8(127), s8(-56));
    check(u8(200), 1, 0, u8(200), u8(200));
    check(u8(200), 1, 0, s16(32767), s16(-14336));
    check(s8(-5), 1, 0, u8(0), u8(251));
    check(s8(-3), 2, 0, s8(-1), s8(-1));
    check(s8(-3), 2, 0, s16(-384), s16(-384));
    check(s16(384), 0.5f, 0, u8(3), u8(3));
    check(s16(-384), 1, 0, s8(-1), s8(-1));
    check(s16(1001), 2, 1, s16(372), s16(372));
    check(u8(255), 255, 0, s16(256), s16(256)); // 1/255 isn't a multiple of 1/32768
    check(u8(7), 0, 7, s8(-128), s8(0));        // 0 times infinite
    check(u8(8), 0, 7, s8(127), s8(-1));
}

// ---- Tables and matrices ---------------------------------------------------------------------

TEST_F(KernelTensors, GetElementsFromTables)
{
    const auto check = [&]<class T>(std::initializer_list<T> values, vx_size entries, std::vector<T> expected) {
        const Sizes sizes{vx_size(expected.size()) / 2, 1, 2};
        const vx_tensor in = tensor(sizes, values), out = empty(typeOf<T>, sizes);
        std::fill_n(elements<T>(out), expected.size(), T(77));
        const vx_lut table = vxCreateLUT(context, typeOf<T>, entries);
        for (vx_size i = 0; i < entries; ++i) reinterpret_cast<T*>(object(table)->storage.data())[i] = T(i + 1);
        EXPECT_EQ(resultOf<T>(
                      out, [&] { return vxuTensorTableLookup(context, in, table, out); },
                      [&](vx_graph graph) { return vxTensorTableLookupNode(graph, in, table, out); }),
                  expected);
    };
    check({u8(0), u8(9), u8(254), u8(255)}, 256, {u8(1), u8(10), u8(255), u8(0)});
    check({u8(0), u8(199), u8(200), u8(255)}, 200, {u8(1), u8(200), u8(77), u8(77)});
    check({s16(-32768), s16(32767)}, 65536, {s16(1), s16(0)});
    check({s16(-3), s16(-2), s16(1), s16(2)}, 4, {s16(77), s16(1), s16(4), s16(77)}); // the value 0 has the third entry
}

TEST_F(KernelTensors, MultiplyMatrices)
{
    const auto product = [&]<class T>(vx_tensor a, vx_tensor b, vx_tensor bias, vx_tensor out,
                                      vx_tensor_matrix_multiply_params_t flags, T) {
        return resultOf<T>(
            out, [&] { return vxuTensorMatrixMultiply(context, a, b, bias, &flags, out); },
            [&](vx_graph graph) { return vxTensorMatrixMultiplyNode(graph, a, b, bias, &flags, out); });
    };
    // 3 rows, 2 columns times 4 columns, each matrix as it is and transposed.
    const u8 a[3][2] = {{1, 2}, {3, 4}, {5, 6}}, b[2][4] = {{1, 0, 2, 5}, {7, 1, 0, 50}},
             bias[3][4] = {{1, 2, 3, 4}, {5, 6, 7, 8}, {9, 1, 2, 3}};
    const auto matrix = [&](const u8* values, vx_size rows, vx_size columns, bool isTransposed) {
        const vx_tensor made = empty(VX_TYPE_UINT8, isTransposed ? Sizes{rows, columns} : Sizes{columns, rows});
        for (vx_size y = 0; y < rows; ++y)
            for (vx_size x = 0; x < columns; ++x)
                at<u8>(made, isTransposed ? Sizes{y, x} : Sizes{x, y}) = values[y * columns + x];
        return made;
    };
    for (int flags = 0; flags < 8; ++flags) {
        const bool first = flags & 1, second = flags & 2, third = flags & 4;
        EXPECT_EQ(product(matrix(a[0], 3, 2, first), matrix(b[0], 2, 4, second), matrix(bias[0], 3, 4, third),
                          empty(VX_TYPE_UINT8, {4, 3}), {first, second, third}, u8()),
                  (std::vector<u8>{16, 4, 5, 109, 36, 10, 13, 223, 56, 7, 12, 255}))
            << flags;
    }
    // Words count 256 for 1, and products are cut, not rounded. Many large products are no negative sum.
    const auto words = [&](std::initializer_list<s16> left, std::initializer_list<s16> right, vx_tensor bias) {
        return product(tensor<s16>({left.size(), 1}, left), tensor<s16>({1, right.size()}, right), bias,
                       empty(VX_TYPE_INT16, {1, 1}), {}, s16())[0];
    };
    EXPECT_EQ(words({384}, {512}, nullptr), 768);
    EXPECT_EQ(words({384}, {512}, tensor<s16>({1, 1}, {256})), 1024);
    EXPECT_EQ(words({-385}, {1}, nullptr), -1);
    EXPECT_EQ(words({-32768, -32768}, {-32768, -32768}, nullptr), 32767);
    EXPECT_EQ(words({-32767, 1}, {256, 1}, nullptr), -32766);
    EXPECT_EQ(words({-32768, 0}, {256, 1}, nullptr), -32768);
    const vx_tensor row = empty(VX_TYPE_INT8, {300, 1}), column = empty(VX_TYPE_INT8, {1, 300});
    std::fill_n(elements<s8>(row), 300, -1);
    std::fill_n(elements<s8>(column), 300, 1);
    EXPECT_EQ(product(row, column, nullptr, empty(VX_TYPE_INT8, {1, 1}), {}, s8())[0], -128);
}

TEST_F(KernelTensors, ExchangeTwoDimensions)
{
    const auto check = [&]<class T>(const Sizes& sizes, T) {
        for (vx_size first = 0; first < sizes.size(); ++first)
            for (vx_size second = 0; second < sizes.size(); ++second) {
                Sizes exchanged = sizes;
                std::swap(exchanged[first], exchanged[second]);
                const vx_tensor in = random<T>(sizes), out = empty(typeOf<T>, exchanged);
                EXPECT_EQ(vxuTensorTranspose(context, in, out, first, second), VX_SUCCESS);
                eachIndex(sizes, [&](Sizes i) {
                    const T value = at<T>(in, i);
                    std::swap(i[first], i[second]);
                    ASSERT_EQ(at<T>(out, i), value) << first << " and " << second;
                });
            }
    };
    for (const Sizes& sizes : {Sizes{4, 3, 2, 5, 1, 2}, Sizes{16, 9}, Sizes{4, 5, 6}, Sizes{5, 1, 1, 1, 1, 3}, Sizes{1, 1},
                               Sizes{3, 150}, Sizes{140, 2, 4}}) {
        check(sizes, u8());
        check(sizes, s16());
    }
    const vx_tensor in = tensor<s8>({2, 3}, {1, 2, 3, -4, 5, 6}), out = empty(VX_TYPE_INT8, {3, 2});
    EXPECT_EQ(resultOf<s8>(
                  out, [&] { return vxuTensorTranspose(context, in, out, 1, 0); },
                  [&](vx_graph graph) { return vxTensorTransposeNode(graph, in, out, 0, 1); }),
              (std::vector<s8>{1, 3, 5, 2, -4, 6}));
}

/// They get the elements that an output with the position of the inputs gets. Nobody may have set theirs.
TEST_F(KernelTensors, FillOutputsOfPosition0)
{
    constexpr vx_enum saturate = VX_CONVERT_POLICY_SATURATE, toZero = VX_ROUND_POLICY_TO_ZERO;
    const Sizes square{9, 9};
    const vx_scalar half = scalar(VX_TYPE_FLOAT32, 0.5f);
    const vx_lut table = vxCreateLUT(context, VX_TYPE_INT16, 65536);
    std::iota(object(table)->storage.begin(), object(table)->storage.end(), u8(3));
    const vx_tensor_matrix_multiply_params_t none = {};
    const auto check = [&](vx_tensor like, auto now, auto makeNode) {
        const vx_enum type = vx_enum(object(like)->dataType);
        const vx_tensor same = empty(type, square, object(like)->fixedPointPosition), open = empty(type, square, 0);
        EXPECT_EQ(now(same), VX_SUCCESS);
        const std::vector<u8> expected(object(same)->storage.begin(), object(same)->storage.end());
        EXPECT_EQ(
            resultOf<u8>(open, [&] { return now(open); }, [&](vx_graph graph) { return makeNode(graph, open); }), expected);
        EXPECT_EQ(object(open)->fixedPointPosition, 0);
        const vx_tensor other = empty(type, square, 5);
        EXPECT_EQ(now(other), VX_ERROR_INVALID_FORMAT);
        vx_graph graph = newGraph();
        makeNode(graph, other);
        EXPECT_EQ(vxVerifyGraph(graph), VX_ERROR_INVALID_GRAPH);
    };
#define CHECK_OPEN_OUTPUT(like, kernel, ...)                                    \
    check(                                                                      \
        like, [&](vx_tensor out) { return vxu##kernel(context, __VA_ARGS__); }, \
        [&](vx_graph graph, vx_tensor out) { return vx##kernel##Node(graph, __VA_ARGS__); })
    const vx_tensor words = random<s16>(square), more = random<s16>(square);
    const vx_tensor bytes = empty(VX_TYPE_UINT8, square, 2); // sums and products take them with any position
    for (u8& byte : object(bytes)->storage) byte = u8(std::rand());
    for (const vx_tensor in : {words, bytes}) {
        const vx_tensor second = in == words ? more : in;
        CHECK_OPEN_OUTPUT(in, TensorAdd, in, second, saturate, out);
        CHECK_OPEN_OUTPUT(in, TensorSubtract, in, second, saturate, out);
        CHECK_OPEN_OUTPUT(in, TensorMultiply, in, second, half, saturate, toZero, out);
        CHECK_OPEN_OUTPUT(in, TensorTranspose, in, out, 0, 1);
    }
    CHECK_OPEN_OUTPUT(words, TensorTableLookup, words, table, out);
    CHECK_OPEN_OUTPUT(words, TensorMatrixMultiply, words, more, more, &none, out);
    CHECK_OPEN_OUTPUT(words, BilateralFilter, words, 5, 3.0f, 10.0f, out);
}

// ---- On the DSP ------------------------------------------------------------------------------

namespace {
struct KernelTensorsOnDsp : KernelTensors {
    FakeDsp device;

    KernelTensorsOnDsp()
    {
        device.serveRows();
        device.serveKernels();
        zel::dsp::visionModule[ZELVI_RDSP_CDSP].open();
        zel::dsp::openvxModule[ZELVI_RDSP_CDSP].open();
    }
    ~KernelTensorsOnDsp() override
    {
        zel::dsp::visionModule[ZELVI_RDSP_CDSP].close();
        zel::dsp::openvxModule[ZELVI_RDSP_CDSP].close();
    }

    /// Runs a node on the CPU, then on the DSP, which gives these answers first.
    template <class MakeNode> void check(u32 method, vx_tensor out, const std::deque<s32>& answers, MakeNode makeNode)
    {
        SCOPED_TRACE(method);
        Buffer& storage = object(out)->storage;
        const std::vector<u8> before(storage.begin(), storage.end());
        std::vector<u8> results[2];
        for (bool onDsp : {false, true}) {
            std::copy(before.begin(), before.end(), storage.begin());
            if (onDsp) device.results = answers;
            device.calls.clear();
            vx_graph graph = vxCreateGraph(context);
            vx_node node = makeNode(graph);
            ASSERT_NE(node, nullptr);
            object(node)->target = onDsp ? tvk::graph::runnerDsp : tvk::graph::runnerCpu;
            EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
            results[onDsp].assign(storage.begin(), storage.end());
            vxReleaseNode(&node);
            vxReleaseGraph(&graph);
        }
        ASSERT_FALSE(device.calls.empty());
        EXPECT_EQ(device.calls[0].method, method);
        EXPECT_EQ(results[1], results[0]);
    }
    /// The numbers are those of the DSP's methods.
    void checkAll(const std::deque<s32>& answers)
    {
        const auto calculate = [&]<class T>(T, std::array<u32, 4> methods) {
            const vx_tensor a = random<T>({20, 3, 1, 2}), b = random<T>({1, 3, 1, 2}), out = random<T>({20, 3, 1, 2});
            const auto [sum, difference, over255, shifted] = methods;
            for (vx_enum policy : {VX_CONVERT_POLICY_WRAP, VX_CONVERT_POLICY_SATURATE}) {
                check(sum, out, answers, [&](vx_graph graph) { return vxTensorAddNode(graph, a, b, policy, out); });
                check(difference, out, answers, [&](vx_graph graph) { return vxTensorSubtractNode(graph, b, a, policy, out); });
                for (const auto& [method, scale] : {std::pair(over255, 1 / 255.0f), std::pair(shifted, 0.25f)})
                    check(method, out, answers, [&, scale = scalar(VX_TYPE_FLOAT32, scale)](vx_graph graph) {
                        return vxTensorMultiplyNode(graph, a, b, scale, policy, VX_ROUND_POLICY_TO_NEAREST_EVEN, out);
                    });
            }
        };
        calculate(s8(), {8, 9, 12, 13});
        calculate(u8(), {466, 469, 10, 11});
        calculate(s16(), {467, 470, 14, 15});

        const vx_scalar norm = scalar(VX_TYPE_FLOAT32, 0.5f), offset = scalar(VX_TYPE_FLOAT32, -3.25f);
        const auto convert = [&]<class S, class D>(S, D, u32 method) {
            const vx_tensor in = random<S>({20, 3, 1, 2}), out = random<D>({20, 3, 1, 2});
            for (vx_enum policy : {VX_CONVERT_POLICY_WRAP, VX_CONVERT_POLICY_SATURATE})
                check(method, out, answers,
                      [&](vx_graph graph) { return vxTensorConvertDepthNode(graph, in, policy, norm, offset, out); });
        };
        convert(u8(), s16(), 49);
        convert(s16(), u8(), 50);
        convert(s16(), s16(), 51);
        convert(s16(), s8(), 52);
        convert(s8(), s16(), 53);
        convert(s8(), s8(), 54);
        convert(s8(), u8(), 55);
        convert(u8(), s8(), 56);
        convert(u8(), u8(), 57);
    }
};
} // namespace

TEST_F(KernelTensorsOnDsp, HaveTheElementsOfTheCpu)
{
    for (const std::deque<s32>& answers : {std::deque<s32>{}, {-5}, {104, 0}, {104, -1}}) {
        SCOPED_TRACE(testing::PrintToString(answers));
        checkAll(answers);
    }
    for (auto* methods : {&device.methods, &device.kernelMethods})
        for (auto& [number, serve] : *methods)
            serve = [](RemoteCall& call) { // a status, and nonsense
                for (const RemoteBuffer& b : call.outputs) std::memset(b.data, 7, b.size);
            };
    checkAll({});
}

/// Images of three rows with gaps, and an operand whose rows have a single element.
TEST_F(KernelTensorsOnDsp, LeaveGapsAsTheyWere)
{
    alignas(2) u8 a[21];
    std::iota(a, a + 21, 1);
    const auto compare = [&](u32 calls, auto run) {
        std::vector<u8> results[2];
        device.calls.clear();
        for (contextMode mode : {modeCpu, modeDsp}) {
            results[mode].assign(21, 99);
            EXPECT_EQ(run(mode, results[mode].data()) == 0, mode == modeCpu || calls);
        }
        EXPECT_EQ(device.calls.size(), calls);
        if (calls) {
            EXPECT_EQ(results[modeDsp], results[modeCpu]);
        }
    };
    const u64 sizes[] = {5, 3}, single[] = {1, 3}, strides[] = {1, 8};
    const tensor_desc_t image{2, sizes, strides}, column{2, single, strides};
    for (TensorCFmt format : {tensorU8, tensorS8})
        for (ElementwiseTensorMathOp operation : {tensorSum, tensorDifference, tensorProduct})
            compare(1, [&](contextMode mode, u8* out) {
                return tensorOp(mode, operation, format, a, &image, a, &column, 0.5f, false, false, out, &image);
            });

    // Only the CPU leaves elements alone that have no entry.
    const u32 bytes[][2] = {{5, 3}, {1, 8}}, words[][2] = {{2, 3}, {2, 8}};
    const std::vector<u8> table(22, 33);
    const std::vector<s16> wordTable(0x1414, 3333);
    for (s32 missing : {0, 1}) {
        compare(!missing, [&](contextMode mode, u8* out) {
            return tensortablelookupu8(mode, a, bytes[0], 2, bytes[1], table.data(), 22 - missing, 0, bytes[1], out);
        });
        compare(!missing, [&](contextMode mode, u8* out) {
            return tensortablelookups16(mode, reinterpret_cast<s16*>(a), words[0], 2, words[1], wordTable.data(),
                                        0x1414 - missing, 0, words[1], reinterpret_cast<s16*>(out));
        });
    }
}

/// Four words in two rows: side by side, in every second place, and column by column.
TEST_F(KernelTensorsOnDsp, FollowTheInnermostStride)
{
    struct Layout {
        u32 strides[2];
        u64 wideStrides[2] = {strides[0], strides[1]};
        std::vector<s16> spread(std::array<s16, 4> values) const
        {
            std::vector<s16> memory(8, 77);
            for (u32 i = 0; i < 4; ++i) memory[(i % 2 * strides[0] + i / 2 * strides[1]) / 2] = values[i];
            return memory;
        }
    };
    const Layout layouts[] = {{{2, 4}}, {{4, 8}}, {{4, 2}}};
    const u32 sizes[] = {2, 2}, dense[] = {2, 4};
    const u64 wideSizes[] = {2, 2};
    const s16 table[] = {10, 11, 12, 13, 14}, unit[] = {256, 0, 0, 256};
    for (const contextMode mode : {modeCpu, modeDsp, modeReference})
        for (const Layout& from : layouts)
            for (const Layout& to : layouts) {
                SCOPED_TRACE(testing::Message() << "mode " << mode << ", " << &from - layouts << " to " << &to - layouts);
                const std::vector<s16> source = from.spread({1, 2, 3, 4});
                std::vector<s16> result = to.spread({});
                const s16* const in = source.data();
                s16* const out = result.data();
                const tensor_desc_t inDesc{2, wideSizes, from.wideStrides}, outDesc{2, wideSizes, to.wideStrides};
                EXPECT_EQ(tensorOp(mode, tensorSum, tensorQ8, in, &inDesc, in, &inDesc, 0, false, false, out, &outDesc), 0u);
                EXPECT_EQ(result, to.spread({2, 4, 6, 8}));
                EXPECT_EQ(tensorConvertDepth(mode, in, &inDesc, tensorQ8, tensorQ8, false, 0.25f, 0, out, &outDesc), 0u);
                EXPECT_EQ(result, to.spread({4, 8, 12, 16}));
                EXPECT_EQ(tensortablelookups16(mode, in, sizes, 2, from.strides, table, 5, 0, to.strides, out), 0u);
                EXPECT_EQ(result, to.spread({11, 12, 13, 14}));
                EXPECT_EQ(tensormultiplymatrixs16(mode, in, sizes, from.strides, unit, sizes, dense, nullptr, nullptr,
                                                  to.strides, out),
                          0u);
                EXPECT_EQ(result, to.spread({1, 2, 3, 4}));
                EXPECT_EQ(tensorTransposes16(mode, in, 2, sizes, from.strides, out, 2, sizes, to.strides, 0, 1), 0u);
                EXPECT_EQ(result, to.spread({1, 3, 2, 4}));
            }
}

// ---- What doesn't fit ------------------------------------------------------------------------

TEST_F(KernelTensors, RefuseOthersOnBothRoads)
{
    const vx_tensor bytes = empty(VX_TYPE_UINT8, {4, 3}), low = empty(VX_TYPE_UINT8, {4, 2}),
                    turned = empty(VX_TYPE_UINT8, {3, 4});
    const vx_tensor cube = empty(VX_TYPE_UINT8, {4, 3, 1}), words = empty(VX_TYPE_INT16, {4, 3}),
                    plain = empty(VX_TYPE_INT16, {4, 3}, 0);
    const vx_tensor reals = empty(VX_TYPE_FLOAT32, {4, 3});
    const vx_scalar one = scalar(VX_TYPE_FLOAT32, 1.0f), negative = scalar(VX_TYPE_FLOAT32, -1.0f),
                    nan = scalar(VX_TYPE_FLOAT32, NAN);
    const vx_scalar whole = scalar(VX_TYPE_INT32, 1);
    const vx_lut table = vxCreateLUT(context, VX_TYPE_UINT8, 256), wordTable = vxCreateLUT(context, VX_TYPE_INT16, 256);
    constexpr vx_enum wrap = VX_CONVERT_POLICY_WRAP, toZero = VX_ROUND_POLICY_TO_ZERO;
    const vx_tensor_matrix_multiply_params_t none = {}, second = {0, 1, 0};
    const vx_status size = VX_ERROR_INVALID_DIMENSION, type = VX_ERROR_INVALID_FORMAT, value = VX_ERROR_INVALID_VALUE;

    const auto check = [&](int line, vx_status expected, auto now, auto makeNode) {
        EXPECT_EQ(now(), expected) << "line " << line;
        vx_graph graph = newGraph();
        vx_node node = makeNode(graph);
        EXPECT_TRUE(!node || vxVerifyGraph(graph) == VX_ERROR_INVALID_GRAPH) << "line " << line;
        vxReleaseNode(&node);
        vxReleaseGraph(&graph);
    };
#define EXPECT_TENSORS_REFUSED(status, kernel, ...)                          \
    check(                                                                   \
        __LINE__, status, [&] { return vxu##kernel(context, __VA_ARGS__); }, \
        [&](vx_graph graph) { return vx##kernel##Node(graph, __VA_ARGS__); })
    EXPECT_TENSORS_REFUSED(size, TensorAdd, bytes, bytes, wrap, low);
    EXPECT_TENSORS_REFUSED(size, TensorAdd, bytes, low, wrap, bytes);
    EXPECT_TENSORS_REFUSED(size, TensorAdd, bytes, cube, wrap, bytes);
    EXPECT_TENSORS_REFUSED(type, TensorAdd, words, plain, wrap, words);
    EXPECT_TENSORS_REFUSED(type, TensorAdd, plain, plain, wrap, plain);
    EXPECT_TENSORS_REFUSED(type, TensorSubtract, reals, reals, wrap, reals);
    EXPECT_TENSORS_REFUSED(VX_ERROR_INVALID_REFERENCE, TensorSubtract, bytes, bytes, wrap, nullptr);
    EXPECT_TENSORS_REFUSED(value, TensorMultiply, bytes, bytes, one, 1, toZero, bytes);
    EXPECT_TENSORS_REFUSED(value, TensorMultiply, bytes, bytes, negative, wrap, toZero, bytes);
    EXPECT_TENSORS_REFUSED(value, TensorMultiply, bytes, bytes, nan, wrap, toZero, bytes);
    EXPECT_TENSORS_REFUSED(VX_FAILURE, TensorMultiply, bytes, bytes, whole, wrap, toZero, bytes);
    EXPECT_TENSORS_REFUSED(size, TensorConvertDepth, bytes, wrap, one, one, turned);
    EXPECT_TENSORS_REFUSED(type, TensorConvertDepth, plain, wrap, one, one, bytes);
    EXPECT_TENSORS_REFUSED(value, TensorConvertDepth, bytes, 1, one, one, words);
    EXPECT_TENSORS_REFUSED(size, TensorTableLookup, bytes, table, low);
    EXPECT_TENSORS_REFUSED(type, TensorTableLookup, bytes, wordTable, bytes);
    EXPECT_TENSORS_REFUSED(type, TensorTableLookup, bytes, table, words);
    EXPECT_TENSORS_REFUSED(VX_FAILURE, TensorTableLookup, bytes, table, reals);
    EXPECT_TENSORS_REFUSED(size, TensorTranspose, bytes, bytes, 0, 1);
    EXPECT_TENSORS_REFUSED(type, TensorTranspose, bytes, words, 0, 0);
    EXPECT_TENSORS_REFUSED(VX_ERROR_INVALID_PARAMETERS, TensorTranspose, bytes, bytes, 0, 2);
    EXPECT_TENSORS_REFUSED(type, TensorMatrixMultiply, reals, bytes, nullptr, &none, reals);
    EXPECT_TENSORS_REFUSED(size, TensorMatrixMultiply, bytes, bytes, nullptr, &none, bytes);
    EXPECT_TENSORS_REFUSED(size, TensorMatrixMultiply, bytes, bytes, nullptr, &second, low);
    EXPECT_TENSORS_REFUSED(size, TensorMatrixMultiply, cube, turned, nullptr, &none, empty(VX_TYPE_UINT8, {3, 3}));
    EXPECT_TENSORS_REFUSED(type, TensorMatrixMultiply, bytes, words, nullptr, &second, bytes);
    EXPECT_TENSORS_REFUSED(VX_ERROR_INVALID_PARAMETERS, TensorMatrixMultiply, bytes, bytes, nullptr, nullptr, bytes);
    EXPECT_TENSORS_REFUSED(VX_ERROR_INVALID_PARAMETERS, TensorMatrixMultiply, bytes, bytes, nullptr, &none, reals);
}

TEST(KernelTensorsAlone, FindAndCopyElements)
{
    const u32 sizes[] = {4, 3}, strides[] = {2, 8}, unlike[] = {1, 1, 5, 1, 1, 1}, ones[] = {1, 1, 1, 1, 1, 1};
    EXPECT_EQ(zelComputeGlobalPosByIndex(7, sizes, strides, 2), 14u);
    u32 dimension = 9;
    get_dim_L(ones, &dimension);
    EXPECT_EQ(dimension, 9u);
    get_dim_L(unlike, &dimension);
    EXPECT_EQ(dimension, 2u);

    const u32 column[] = {1, 3, 1, 1, 1, 1}, image[] = {4, 3, 1, 1, 1, 1}, last[] = {1, 1, 1, 1, 1, 3};
    const u32 columnStrides[] = {0, 2, 0, 0, 0, 0}, imageStrides[] = {2, 8, 24, 24, 24, 24}, lastStrides[] = {2, 2, 2, 2, 2, 2};
    const s16 source[] = {300, -2, 7};
    s16 copy[12];
    copy_datas16(reinterpret_cast<const u8*>(source), reinterpret_cast<u8*>(copy), column, image, columnStrides, imageStrides,
                 0);
    EXPECT_EQ(std::vector(copy, copy + 12), (std::vector<s16>{300, 300, 300, 300, -2, -2, -2, -2, 7, 7, 7, 7}));
    copypad_dataS16(reinterpret_cast<const u8*>(source), reinterpret_cast<u8*>(copy), last, last, lastStrides, lastStrides, 5);
    EXPECT_EQ(std::vector(copy, copy + 3), std::vector(source, source + 3));
}
