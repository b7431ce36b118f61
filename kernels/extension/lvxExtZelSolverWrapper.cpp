// Solves a linear system with one of four methods.
#include "kernels/kernel_frame.h"
#include "vision/reference/mathematics/linear.h"

namespace tvk::openvx {

/// A factorisation has found that the matrix is singular. The number is that of an unsupported mode, and callers know it.
static constexpr s32 noSolution = ZELVI_ERROR_UNSUPPORTED_MODE;

/// The factorisations need a side array: N floats, or N bytes for pivots. They overwrite their input, so they get copies.
ZEL_API s32 zelSolver(contextMode mode, vx_enum method, const f32* A, u32 N, u32 rows, void* side, const f32* b, f32* x)
{
    const bool isGeneral = method == VX_EXT_ORV_SOLVE_GENERAL;
    // The general method uses no side array and may have any number of rows. The factorisations
    // need at least as many rows as unknowns, since they work on a square matrix.
    if (!A || !b || !x || (!isGeneral && (!side || rows < N))) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // This returns before any copy is made: the general function gets the caller's matrix and all
    // of its rows.
    if (isGeneral) return callVersion(mode, ZEL_PORTABLE(zelSolvef32), A, s32(N), s32(rows), b, x);

    // Widened before multiplying: with N = 70000 the product is 4900000000, too much for a u32.
    const std::size_t size = std::size_t(N) * N;
    const Scratch<f32> matrix(size), right(N);
    if (!matrix || !right) return ZELVI_ERROR_NO_MEMORY;
    // Only the first N rows take part. Of a 5 x 3 matrix, the first 9 floats are copied and the
    // first 3 numbers of b; the last two equations have no influence on the result.
    std::copy_n(A, size, matrix.data());
    std::copy_n(b, N, right.data());
    // The two lambdas exist because the functions disagree: here a result other than 0 means
    // solved, below it means failure. The side array and N also change places. A new method must
    // go to the lambda that fits it.
    const auto solveSymmetric = [&](auto* function) {
        const s32 isSolved = function(matrix.data(), right.data(), Untyped{side}, N, x);
        return isSolved ? s32{ZELVI_SUCCESS} : noSolution;
    };
    const auto solveWithPivots = [&](auto* function) {
        const s32 isFailure = function(matrix.data(), right.data(), N, Untyped{side}, x);
        return isFailure ? noSolution : s32{ZELVI_SUCCESS};
    };
    switch (method) {
    case VX_EXT_ORV_SOLVE_CHOLESKY: return withVersion(mode, ZEL_VERSIONS(zelSolveCholeskyf32), solveSymmetric);
    case VX_EXT_ORV_SOLVE_LDL: return withVersion(mode, ZEL_VERSIONS(zelSolveLDLf32), solveSymmetric);
    // The same function stands in two of the three places, so two of the choices lead to it.
    case VX_EXT_ORV_SOLVE_LU: return withVersion(mode, zelSolveLUf32V, zelSolveLUf32V, zelSolveLUf32C, solveWithPivots);
    }
    // This is the same number as noSolution, so an unknown method would look like a singular
    // matrix. Both ways into runSolver therefore test isMethod first.
    return ZELVI_ERROR_UNSUPPORTED_MODE;
}

/// What the side array holds; 0 when it isn't used.
static u32 sideType(vx_enum method)
{
    if (method == VX_EXT_ORV_SOLVE_GENERAL) return 0;
    return method == VX_EXT_ORV_SOLVE_LU ? u32(VX_TYPE_UINT8) : u32(VX_TYPE_FLOAT32);
}
/// Whether the side array has room for n of them. A graph compares its type, too.
static bool hasRoom(const Array& side, u32 type, vx_size n)
{
    // Counts bytes, so items of another size will do: 6 floats fit into 24 items of one byte.
    // Dividing the size avoids a product that could overflow.
    const vx_size size = type == VX_TYPE_UINT8 ? sizeof(u8) : sizeof(f32);
    return allBytes(side).size() / size >= n;
}
static bool isMethod(vx_enum method) { return method >= VX_EXT_ORV_SOLVE_GENERAL && method <= VX_EXT_ORV_SOLVE_LU; }

static vx_status runSolver(contextMode mode, vx_enum method, const Matrix& a, const Array& b, Array* side, Array& x)
{
    const vx_size n = a.columns;
    require(b.itemCount >= a.rows);
    const f32* const A = items<f32>(a);
    const f32* const right = items<f32>(b);
    f32* const solution = items<f32>(x, n);
    const u32 type = sideType(method);
    // The general method ignores a side array that was given, and leaves its item count as it was.
    if (type == 0) side = nullptr;
    require(!side || hasRoom(*side, type, n));
    require(side != &x || method == VX_EXT_ORV_SOLVE_LDL); // the others still need the side array when x is written
    void* const sideItems = side ? allBytes(*side).data() : nullptr;
    // Both arrays count as empty until there is a solution, so a failure leaves no old results
    // that look valid. The count of b has been tested before this.
    x.itemCount = 0;
    if (side) side->itemCount = 0;
    const vx_status status = withFallback(
        mode, [&](contextMode m) { return zelSolver(m, method, A, u32(n), u32(a.rows), sideItems, right, solution); });
    if (status == noSolution) refuse(status, "the matrix is singular");
    if (status != VX_SUCCESS) return status;
    x.itemCount = n;
    // For example, 3 items of 8 bytes have room for 6 floats, but the count must not go beyond the
    // capacity of 3.
    if (side) side->itemCount = std::min(n, side->capacity); // its items may be larger
    return status;
}

static void extZelSolverInputValidator(const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(0);
    const Matrix& a = args.get<Matrix>(1);
    // The side array is optional in the table, because only the factorisations need it. For them
    // its absence is found here, when the graph is verified.
    require(isMethod(method) && (method == VX_EXT_ORV_SOLVE_GENERAL || (a.rows >= a.columns && args.find<Array>(3))));
}

static void extZelSolverOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const u32 type = sideType(args.value<vx_enum>(0));
    // Without a use for the side array there is nothing to demand of it. Otherwise both outputs
    // get one item for each unknown: 3 for a matrix of 5 x 3.
    if (index == 3 && type == 0) return;
    output.arrayItemType = index == 3 ? type : u32(VX_TYPE_FLOAT32);
    output.arrayCapacity = args.get<Matrix>(1).columns;
}

extern constinit const StockKernelNative g_kernelExtZelSolver{
    .name = "org.khronos.openvx.ext.orv.zel.solver",
    .enumeration = VX_KERNEL_EXT_ORV_SOLVER,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // method
            {1, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
            {3, VX_OUTPUT, VX_TYPE_ARRAY, 0, VX_PARAMETER_STATE_OPTIONAL}, // working memory or pivots
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},
        },
    .run = passAll<runSolver>,
    .checkInputs = extZelSolverInputValidator,
    .describeOutput = extZelSolverOutputValidator,
    .label = "extZelSolver",
};

VX_EXPORT vx_status vxuTvkExtZelSolver(contextMode mode, vx_context, vx_enum method, vx_matrix matrix, vx_array right,
                                       vx_array factors, vx_array solution)
{
    return statusOf([&] {
        require(isMethod(method), VX_ERROR_INVALID_REFERENCE);
        const Matrix& a = checked(matrix, VX_TYPE_FLOAT32);
        const Array& b = checked(right, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        // Null is passed on here. If the method is a factorisation, zelSolver then refuses it.
        Array* const side = factors ? &checked(factors) : nullptr;
        return runSolver(mode, method, a, b, side, checked(solution, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSolver(vx_context context, vx_enum method, vx_matrix a, vx_array b, vx_array factors, vx_array x)
{
    return runImmediate(vxuTvkExtZelSolver, context, method, a, b, factors, x);
}

VX_API vx_node vxZelSolverNode(vx_graph graph, vx_enum method, vx_matrix a, vx_array b, vx_array factors, vx_array x)
{
    return makeNode(graph, g_kernelExtZelSolver, {method, a, b, factors, x});
}
