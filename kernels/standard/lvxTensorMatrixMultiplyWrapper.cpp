// The product of two matrices, with a third one added. Matrices are tensors of two dimensions: columns and rows.
#include "kernels/standard/tensors.h"
#include "vision/reference/mathematics/weighted_rows.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// A matrix. The strides are in elements.
template <class T> struct MatrixView {
    // Byte strides become element strides: for s16, {2, 640} gives 1 and 320. Without data the
    // strides aren't read at all, so a missing bias may come with a null pointer for them.
    MatrixView(T* data, const u32* strides)
        : data(data), columnStride(data ? strides[0] / sizeof(T) : 0), rowStride(data ? strides[1] / sizeof(T) : 0)
    {
    }
    // Must not be called on a view without data; multiply tests bias.data first.
    T& at(std::size_t row, std::size_t column) const { return data[row * rowStride + column * columnStride]; }

    // Not owned. multiplyMatrices points it at its turned copy when the right matrix needs one.
    T* data;
    std::size_t columnStride, rowStride;
};

// Brings a sum of products back to the scale of an element. The order matters: first the division,
// then the limits, so only results that really are too large saturate.
template <class T, class Sum> static T rounded(Sum sum)
{
    // The division rounds toward zero: -300 / 256 is -1, where a shift would give -2. For 1.5 * 2
    // the words are 384 * 512 = 196608, and / 256 that is 768, or 3.
    return zel::clampTo<T>(sizeof(T) == 2 ? sum / 256 : sum); // products of words count 65536 for 1
}

/// out = a * b + bias, where a has `inner` columns. The columns of b lie side by side.
template <class Sum, class T>
static void multiply(std::size_t rows, std::size_t inner, std::size_t columns, MatrixView<const T> a, MatrixView<const T> b,
                     MatrixView<const T> bias, MatrixView<T> out)
{
    // The sums of one tile fit in a small array on the stack, however wide the output is. 300
    // columns are done as 128, 128 and 44.
    constexpr std::size_t tile = 128;
    for (std::size_t i = 0; i < rows; ++i)
        for (std::size_t left = 0; left < columns; left += tile) {
            const std::size_t count = std::min(tile, columns - left);
            // Set to zero for each tile, since the loop over k only adds. With no inner columns
            // the result is the bias alone, or 0.
            Sum sums[tile] = {};
            for (std::size_t k = 0; k < inner; k += 2) { // two rows of b at a time; the last one may stand alone
                // With inner = 5, k is 0, 2 and 4. At k = 4 there is no row 5, so next stays 4:
                // nextRow then points to a row that exists, and its weight `second` is 0, so
                // nothing is added twice.
                const std::size_t next = k + 1 < inner ? k + 1 : k;
                const T first = a.at(i, k), second = next > k ? a.at(i, next) : 0;
                // These pointers are read as `count` adjacent elements. That is why
                // multiplyMatrices has to turn a right matrix whose columns don't lie side by
                // side.
                const T *const row = &b.at(k, left), *const nextRow = &b.at(next, left);
                // Words also get an instance with 32-bit sums, because multiplyMatrices names both
                // in one expression, though it doesn't run that one. The test of Sum keeps the
                // special function to 64-bit sums.
                if constexpr (sizeof(T) == 2 && sizeof(Sum) == 8)
                    zel::addWeightedWordsV(first, row, second, nextRow, count, sums);
                else zel::addWeightedRows(first, row, second, nextRow, count, sums);
            }
            // The bias counts 256 for 1, the products 65536, so a word has to be multiplied by 256
            // before it is added: a bias of 1 is 256, adds 65536, and ends as 256 again after
            // rounded(). Without a bias the loop ends at once.
            for (std::size_t j = 0; bias.data && j < count; ++j)
                sums[j] += Sum(sizeof(T) == 2 ? 256 : 1) * Sum(bias.at(i, left + j));
            // Only an output with adjacent columns can be written through a plain pointer; the
            // other branch goes by the column stride.
            if (out.columnStride == 1)
                zel::forEach(count, [&, to = &out.at(i, left)](std::size_t j) { to[j] = rounded<T>(sums[j]); });
            else
                for (std::size_t j = 0; j < count; ++j) out.at(i, left + j) = rounded<T>(sums[j]);
        }
}

template <class T>
static u32 multiplyMatrices(const T* a, const u32* aSizes, const u32* aStrides, const T* b, const u32* bSizes,
                            const u32* bStrides, const T* bias, const u32* biasStrides, const u32* outStrides, T* out)
{
    // Sizes are columns first, then rows. That b has `inner` rows isn't tested here; Product does
    // so for the kernel.
    const std::size_t rows = aSizes[1], inner = aSizes[0], columns = bSizes[0];
    MatrixView<const T> right(b, bStrides);
    // True for a transposed matrix of more than one column, as its strides are swapped, but also
    // for one with gaps between its columns.
    const bool isTurned = right.columnStride != 1;
    // Must live until run() returns, because `right` may point into it.
    const Scratch<T> turned(isTurned ? inner * columns : 0);
    if (!turned) return ZELVI_ERROR_NO_MEMORY;
    if (isTurned) { // so that the innermost loop runs along a row
        // Row k of the copy starts at k * columns. The inner loop goes down the rows of the view,
        // which for a transposed matrix are neighbours in memory.
        for (std::size_t j = 0; j < columns; ++j)
            for (std::size_t k = 0; k < inner; ++k) turned[k * columns + j] = right.at(k, j);
        right.data = turned.data();
        right.columnStride = 1;
        right.rowStride = columns;
    }
    using Sum = std::conditional_t<std::is_unsigned_v<T>, u32, s32>;
    using Long = std::conditional_t<std::is_unsigned_v<T>, u64, s64>;
    // For u8 the most is 65536 * 255 * 255 = 4261478400, below 2^32 = 4294967296 even with a bias
    // of 255 added. For s8 it is 65536 * 128 * 128 = 2^30.
    constexpr std::size_t mostInSum = 65536; // products of bytes that surely fit into 32 bits
    // Words need the long sums in any case: two products of -32768 * -32768 are already 2^31, too
    // much for s32. The type of the sums isn't part of multiply's signature, so both instances fit
    // one pointer.
    const auto run = sizeof(T) == 1 && inner <= mostInSum ? multiply<Sum, T> : multiply<Long, T>;
    run(rows, inner, columns, {a, aStrides}, right, {bias, biasStrides}, {out, outStrides});
    return ZELVI_SUCCESS;
}

// The strides are in bytes. Nothing is checked; the status tells only whether there was memory for
// a turned copy of b.
ZEL_API u32 zelTensorMultiplyMatrixu8V(const u8* a, const u32* aSizes, const u32* aStrides, const u8* b, const u32* bSizes,
                                       const u32* bStrides, const u8* bias, const u32* biasStrides, const u32* outStrides,
                                       u8* out)
{
    return multiplyMatrices(a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

ZEL_API u32 zelTensorMultiplyMatrixs8V(const s8* a, const u32* aSizes, const u32* aStrides, const s8* b, const u32* bSizes,
                                       const u32* bStrides, const s8* bias, const u32* biasStrides, const u32* outStrides,
                                       s8* out)
{
    return multiplyMatrices(a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

// Elements count 256 for 1, in the matrices, the bias and the result alike.
ZEL_API u32 zelTensorMultiplyMatrixs16V(const s16* a, const u32* aSizes, const u32* aStrides, const s16* b, const u32* bSizes,
                                        const u32* bStrides, const s16* bias, const u32* biasStrides, const u32* outStrides,
                                        s16* out)
{
    return multiplyMatrices(a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

/// All modes run the same code.
template <class T>
static u32 multiplyInMode(contextMode mode, const T* a, const u32* aSizes, const u32* aStrides, const T* b, const u32* bSizes,
                          const u32* bStrides, const T* bias, const u32* biasStrides, const u32* outStrides, T* out)
{
    // The bias and its strides are left out of the test: without them there is simply nothing to
    // add.
    if (!a || !aSizes || !aStrides || !b || !bSizes || !bStrides || !outStrides || !out) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return multiplyMatrices(a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

// This function and the next two have the same parameters but for the element type, so that
// runTensorMatrixMultiply can take any of them as a pointer.
ZEL_API u32 tensormultiplymatrixu8(contextMode mode, const u8* a, const u32* aSizes, const u32* aStrides, const u8* b,
                                   const u32* bSizes, const u32* bStrides, const u8* bias, const u32* biasStrides,
                                   const u32* outStrides, u8* out)
{
    return multiplyInMode(mode, a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

ZEL_API u32 tensormultiplymatrixs8(contextMode mode, const s8* a, const u32* aSizes, const u32* aStrides, const s8* b,
                                   const u32* bSizes, const u32* bStrides, const s8* bias, const u32* biasStrides,
                                   const u32* outStrides, s8* out)
{
    return multiplyInMode(mode, a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

ZEL_API u32 tensormultiplymatrixs16(contextMode mode, const s16* a, const u32* aSizes, const u32* aStrides, const s16* b,
                                    const u32* bSizes, const u32* bStrides, const s16* bias, const u32* biasStrides,
                                    const u32* outStrides, s16* out)
{
    return multiplyInMode(mode, a, aSizes, aStrides, b, bSizes, bStrides, bias, biasStrides, outStrides, out);
}

// ---- The kernel ------------------------------------------------------------------------------

namespace {
/// A matrix as it is, or with columns and rows exchanged.
struct Operand : TensorLists {
    // Transposing moves no elements. A dense s16 matrix of 3 columns and 2 rows has the strides
    // {2, 6}; exchanged, it has 2 columns, 3 rows and the strides {6, 2}. Sizes and strides must
    // be swapped together.
    Operand(const Tensor& tensor, bool isTransposed) : TensorLists(tensor)
    {
        if (isTransposed) {
            std::swap(sizes[0], sizes[1]);
            std::swap(strides[0], strides[1]);
        }
    }
    bool has(u32 rows, u32 columns) const { return sizes[1] == rows && sizes[0] == columns; }
};

/// The matrices of a product. The constructor refuses those that don't fit each other, or have no memory.
struct Product {
    // The operands are set up first, and checked in the body. Without a third input, bias is built
    // from the output and not transposed, so its size test below repeats that of the output.
    Product(const Tensor& in1, const Tensor& in2, const Tensor* in3, const vx_tensor_matrix_multiply_params_t& transposed,
            const Tensor& out)
        : a(in1, transposed.transpose_input1), b(in2, transposed.transpose_input2),
          bias(in3 ? *in3 : out, in3 && transposed.transpose_input3), out(out, false)
    {
        // The result of memoryOf isn't needed; the call is there so that a matrix without memory
        // is refused now and not in the middle of the work.
        const auto check = [](const Tensor& matrix, bool hasRightType) {
            require(hasRightType && matrix.dimensionCount == 2, VX_ERROR_INVALID_FORMAT);
            memoryOf(matrix);
        };
        // The first input goes first, because the types of the others are compared with its type.
        check(in1, isQ8OrBytes(in1));
        check(in2, haveSameType(in2, in1));
        if (in3) check(*in3, haveSameType(*in3, in1));
        check(out, takesElementsLike(out, in1));
        // With a of 2 rows and 3 columns, b needs 3 rows, say with 4 columns; then bias and out
        // must have 2 rows and 4 columns. The sizes are those after transposing. `this->out` is
        // the operand, plain `out` the parameter.
        const bool fits = b.sizes[1] == a.sizes[0] && this->out.has(a.sizes[1], b.sizes[0]) && bias.has(a.sizes[1], b.sizes[0]);
        require(fits, VX_ERROR_INVALID_DIMENSION);
    }
    const Operand a, b, bias, out; // without a bias its place describes the output
};
} // namespace

static vx_status runTensorMatrixMultiply(contextMode mode, const Tensor& in1, const Tensor& in2, const Tensor* in3,
                                         const vx_tensor_matrix_multiply_params_t& transposed, Tensor& output)
{
    // Must come before the memory is used: its constructor makes all the checks. The names on the
    // next line are bound in the order of its members.
    const Product product(in1, in2, in3, transposed, output);
    const auto& [a, b, bias, out] = product;
    // T is deduced from the function that is passed, so the memory of all tensors is taken as that
    // type.
    const auto run = [&]<class T>(u32 (*function)(contextMode, const T*, const u32*, const u32*, const T*, const u32*,
                                                  const u32*, const T*, const u32*, const u32*, T*)) {
        return withFallback(dspIfMultiplesOf8(mode, {output.itemSize}), [&](contextMode m) {
            // Without a bias a null pointer goes down, and bias.strides, which are then the
            // output's, aren't read.
            return function(m, memoryOf<T>(in1), a.sizes, a.strides, memoryOf<T>(in2), b.sizes, b.strides,
                            in3 ? memoryOf<T>(*in3) : nullptr, bias.strides, out.strides, memoryOf<T>(output));
        });
    };
    switch (output.dataType) {
    case VX_TYPE_UINT8: return run(tensormultiplymatrixu8);
    case VX_TYPE_INT8: return run(tensormultiplymatrixs8);
    // Whatever isn't a byte type is treated as words.
    default: return run(tensormultiplymatrixs16);
    }
}

// Parameters 3, 4 and 5 in the order of the struct's members, for the first, second and third
// input.
static vx_tensor_matrix_multiply_params_t flagsOf(const Arguments& args)
{
    return {args.value<vx_bool>(3), args.value<vx_bool>(4), args.value<vx_bool>(5)};
}

static vx_status tensorMultiplyMatrixAll(contextMode mode, const Arguments& args)
{
    // Parameter 2 is optional, so it is asked for with find and passed as a pointer that may be
    // null.
    return runTensorMatrixMultiply(mode, args.get<Tensor>(0), args.get<Tensor>(1), args.find<Tensor>(2), flagsOf(args),
                                   args.get<Tensor>(6));
}

static void tensorMultiplyMatrixInputValidator(const Arguments& args)
{
    // The object is dropped at once; it is made only for the checks in its constructor, so graph
    // validation and the run apply the same rules.
    Product(args.get<Tensor>(0), args.get<Tensor>(1), args.find<Tensor>(2), flagsOf(args), args.get<Tensor>(6));
}

// The positions are used as plain numbers by flagsOf, the two functions above and
// vxTensorMatrixMultiplyNode. Whoever changes the order must change them all.
extern constinit const StockKernelNative g_kernelTensorMultiplyMatrix{
    .name = "org.khronos.openvx.tensor_matrix_multiply",
    .enumeration = VX_KERNEL_TENSOR_MATRIX_MULTIPLY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_TENSOR, 0, VX_PARAMETER_STATE_OPTIONAL}, // is added
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_BOOL},                   // from here to 5: which inputs are transposed
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_BOOL},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_BOOL},
            {6, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorMultiplyMatrixAll,
    .checkInputs = tensorMultiplyMatrixInputValidator,
};

VX_EXPORT vx_status vxuTvkTensorMatrixMultiply(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2,
                                               vx_tensor input3, const vx_tensor_matrix_multiply_params_t* params,
                                               vx_tensor output)
{
    return statusOf([&] {
        // For inputs only: the handle is checked before the type is looked at.
        const auto operand = [](vx_tensor handle) -> const Tensor& {
            const Tensor& tensor = checked(handle);
            require(isQ8OrBytes(tensor), VX_ERROR_INVALID_FORMAT);
            return tensor;
        };
        const Tensor &in1 = operand(input1), &in2 = operand(input2);
        const Tensor* const in3 = input3 ? &operand(input3) : nullptr;
        // runTensorMatrixMultiply takes the flags by reference, so the pointer must be tested
        // before it is followed.
        require(params);
        Tensor& out = checked(output);
        require(out.dataType == VX_TYPE_UINT8 || out.dataType == VX_TYPE_INT8 || out.dataType == VX_TYPE_INT16);
        // Tested ahead of Product, which would report the same fault as an invalid format. A
        // missing third input passes. as_const gives all four pointers the same type, without
        // which the list wouldn't compile.
        for (const Tensor* tensor : {&in1, &in2, in3, &std::as_const(out)})
            require(!tensor || tensor->dimensionCount == 2, VX_ERROR_INVALID_DIMENSION);
        return runTensorMatrixMultiply(mode, in1, in2, in3, *params, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuTensorMatrixMultiply(vx_context context, vx_tensor input1, vx_tensor input2, vx_tensor input3,
                                         const vx_tensor_matrix_multiply_params_t* matrix_multiply_params, vx_tensor output)
{
    return runImmediate(vxuTvkTensorMatrixMultiply, context, input1, input2, input3, matrix_multiply_params, output);
}

VX_API vx_node vxTensorMatrixMultiplyNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_tensor input3,
                                          const vx_tensor_matrix_multiply_params_t* matrix_multiply_params, vx_tensor output)
{
    // The flags are read right below, so there can be no node without them.
    if (!matrix_multiply_params) return nullptr;
    const auto& [transpose1, transpose2, transpose3] = *matrix_multiply_params;
    // The flags become scalar parameters 3 to 5, copied out of the struct. input3 may be null, as
    // parameter 2 is optional.
    return makeNode(graph, g_kernelTensorMultiplyMatrix, {input1, input2, input3, transpose1, transpose2, transpose3, output});
}
