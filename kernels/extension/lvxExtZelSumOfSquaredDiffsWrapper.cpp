// Squared distances between a vector and the rows of a matrix, all scaled to length 1.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Computes the distances between one vector and the rows of a matrix, one for each inverse length
// that is given. Immediate calls and graph nodes both reach runSumOfSquaredDiffs, which compares
// the shapes, takes the pointers and calls zelSumOfSquaredDiffs, where the element type selects
// the function. No length is computed here: the caller brings the inverse ones, such as 0.2 for
// the vector (3, 4), in the order of the rows. The output counts as empty until the function has
// succeeded.
ZEL_API s32 zelSumOfSquaredDiffs(contextMode mode, const void* a, u32 elementType, u32 dim, const void* bData,
                                 const f32* invLenB, u32 numB, f32* distances, f32 invLenA)
{
    const CoreLine line(__func__);
    // The first argument is only there for its type, from which T is deduced. Its value is not
    // used.
    const auto compare = [&]<class T>(T, auto*... versions) -> s32 {
        // The functions want a pointer to each row instead of one block, so a table of them is
        // built for the duration of the call.
        const Scratch<const T*> rows(numB);
        if (!rows) return ZELVI_ERROR_NO_MEMORY;
        // The rows lie close together, dim elements apart: with dim = 128, row 2 starts at element
        // 256. The index is widened first, so that the product can't overflow a u32.
        for (u32 i = 0; i < numB; ++i) rows[i] = static_cast<const T*>(bData) + std::size_t(i) * dim;
        return s32(callVersion(mode, versions..., Untyped{a}, invLenA, dim, rows.data(), invLenB, numB, distances));
    };
    switch (elementType) {
    case VX_TYPE_INT8: return compare(s8(), ZEL_VERSIONS(zelSumOfSquaredDiffss8));
    case VX_TYPE_UINT8: return compare(u8(), ZEL_VERSIONS(zelSumOfSquaredDiffsu8));
    case VX_TYPE_FLOAT32: return compare(f32(), ZEL_VERSIONS(zelSumOfSquaredDiffsf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// There is a row for each inverse length. Further rows are not read.
static vx_status runSumOfSquaredDiffs(contextMode mode, const Array& a, f32 inverseLength, const Matrix& rows,
                                      const Array& inverseLengths, Array& distances)
{
    const u32 count = u32(inverseLengths.itemCount);
    // The number of lengths decides how many rows are compared: 4 lengths with a matrix of 10 rows
    // give 4 distances. The item counts are tested at each run, as those of arrays can change
    // after a graph was verified.
    require(rows.dataType == a.itemType && rows.columns == a.itemCount && rows.rows >= count);
    const f32* const lengths = items<f32>(inverseLengths);
    f32* const d = items<f32>(distances, count);
    const void *vector = allBytes(a).data(), *others = allBytes(rows).data();
    // Cleared only after the count and the pointers have been taken, and set again on success. A
    // failure thus leaves an empty array, not old distances.
    distances.itemCount = 0;
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return zelSumOfSquaredDiffs(m, vector, a.itemType, u32(a.itemCount), others, lengths, count, d, inverseLength);
    });
    if (status == VX_SUCCESS) distances.itemCount = count;
    return status;
}

// These are the types that zelSumOfSquaredDiffs has a case for. The two lists must stay in step.
static bool isVector(const Array& a) { return isOneOf(a.itemType, {VX_TYPE_INT8, VX_TYPE_UINT8, VX_TYPE_FLOAT32}); }

static void extZelSumOfSquaredDiffsInputValidator(const Arguments& args)
{
    const Array& a = args.get<Array>(0);
    require(isVector(a) && args.get<Matrix>(2).dataType == a.itemType);
}

static void extZelSumOfSquaredDiffsOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // The number of rows is the upper limit, since a run refuses more lengths than rows. The
    // actual count may be smaller.
    output.arrayCapacity = args.get<Matrix>(2).rows;
}

extern constinit const StockKernelNative g_kernelExtZelSumOfSquaredDiffs{
    .name = "org.khronos.openvx.ext.orv.zel.sum.of.squared.diffs",
    .enumeration = VX_KERNEL_EXT_ORV_SUM_OF_SQUARED_DIFFS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // its inverse length
            {2, VX_INPUT, VX_TYPE_MATRIX},
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // the inverse lengths of the rows
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
        },
    .run = passAll<runSumOfSquaredDiffs>,
    .checkInputs = extZelSumOfSquaredDiffsInputValidator,
    .describeOutput = extZelSumOfSquaredDiffsOutputValidator,
    .label = "extZelSumOfSquaredDiffs",
};

VX_EXPORT vx_status vxuTvkExtZelSumOfSquaredDiffs(contextMode mode, vx_context, vx_array vector, vx_float32 inverseLength,
                                                  vx_matrix matrix, vx_array inverseLengths, vx_array distances)
{
    return statusOf([&] {
        const Array& a = checked(vector);
        // This comes before the matrix is looked at, because the matrix is then required to have
        // the same item type.
        require(isVector(a), VX_ERROR_INVALID_FORMAT);
        const Matrix& rows = checked(matrix, a.itemType);
        require(rows.columns == a.itemCount, VX_ERROR_INVALID_FORMAT);
        const Array& lengths = checked(inverseLengths, VX_TYPE_FLOAT32);
        return runSumOfSquaredDiffs(mode, a, inverseLength, rows, lengths, checked(distances, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSumOfSquaredDiffs(vx_context context, vx_array a, vx_float32 inverseLengthA, vx_matrix b,
                                         vx_array inverseLengthsB, vx_array distances)
{
    return runImmediate(vxuTvkExtZelSumOfSquaredDiffs, context, a, inverseLengthA, b, inverseLengthsB, distances);
}

VX_API vx_node vxZelSumOfSquaredDiffsNode(vx_graph graph, vx_array a, vx_float32 inverseLengthA, vx_matrix b,
                                          vx_array inverseLengthsB, vx_array distances)
{
    // Each inverse length follows the data it belongs to, as in the table. The function itself
    // takes that of the vector last.
    return makeNode(graph, g_kernelExtZelSumOfSquaredDiffs, {a, inverseLengthA, b, inverseLengthsB, distances});
}
