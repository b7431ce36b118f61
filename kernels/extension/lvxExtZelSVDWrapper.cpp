// The singular values of a matrix, with the matrices that belong to them.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// A has m rows and n columns. With p the smaller of the two, w has p elements, U is m x p and Vt is p x n.
ZEL_API s32 zelSVD(contextMode mode, const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt)
{
    const CoreLine line(__func__);
    const Scratch<f32> rows(std::size_t(m) * n), turns(std::size_t(std::min(m, n)) * std::min(m, n));
    if (!rows || !turns) return ZELVI_ERROR_NO_MEMORY;
    return callVersion(mode, ZEL_VERSIONS(zelSVDf32), A, m, n, w, U, Vt, rows.data(), turns.data());
}

/// The objects have room for n singular values, but a matrix with fewer rows has only m. The others become zeros, and so do
/// their columns of U and their rows of Vt.
static void padFactors(std::size_t m, std::size_t n, f32* w, f32* U, f32* Vt)
{
    std::fill(w + m, w + n, 0.f);
    std::fill(Vt + m * n, Vt + n * n, 0.f);
    for (std::size_t row = m; row-- > 0;) {
        std::memmove(U + row * n, U + row * m, m * sizeof(f32));
        std::fill_n(U + row * n + m, n - m, 0.f);
    }
}

static vx_status runSVD(contextMode mode, const Matrix& a, Array& values, Matrix& u, Matrix& vt)
{
    const vx_size m = a.rows, n = a.columns;
    require(vt.rows == n && vt.columns == n);
    const f32* const A = items<f32>(a);
    f32* const w = items<f32>(values, n);
    f32* const U = items<f32>(u, m * n); // row by row, whatever its shape
    f32* const V = items<f32>(vt);
    values.itemCount = 0;
    const vx_status status = withFallback(mode, [&](contextMode target) { return zelSVD(target, A, u32(m), u32(n), w, U, V); });
    if (status == VX_SUCCESS && m < n) padFactors(m, n, w, U, V);
    if (status == VX_SUCCESS) values.itemCount = n;
    return status;
}

static void extZelSVDOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Matrix& a = args.get<Matrix>(0);
    output.arrayCapacity = a.columns;
    output.matrixColumns = a.columns;
    output.matrixRows = index == 2 ? a.rows : a.columns;
}

extern constinit const StockKernelNative g_kernelExtZelSVD{
    .name = "org.khronos.openvx.ext.orv.zel.svd",
    .enumeration = VX_KERNEL_EXT_ORV_SVD,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
            {1, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // singular values
            {2, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
            {3, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},
        },
    .run = passAll<runSVD>,
    .describeOutput = extZelSVDOutputValidator,
    .label = "extZelSVD",
};

VX_EXPORT vx_status vxuTvkExtZelSVD(contextMode mode, vx_context, vx_matrix matrix, vx_array values, vx_matrix left,
                                    vx_matrix right)
{
    return statusOf([&] {
        const Matrix& a = checked(matrix, VX_TYPE_FLOAT32);
        Array& w = checked(values, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS);
        Matrix &u = checked(left, VX_TYPE_FLOAT32), &vt = checked(right, VX_TYPE_FLOAT32);
        return runSVD(mode, a, w, u, vt);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelSVD(vx_context context, vx_matrix a, vx_array w, vx_matrix u, vx_matrix vt)
{
    return runImmediate(vxuTvkExtZelSVD, context, a, w, u, vt);
}

VX_API vx_node vxZelSVDNode(vx_graph graph, vx_matrix a, vx_array w, vx_matrix u, vx_matrix vt)
{
    return makeNode(graph, g_kernelExtZelSVD, {a, w, u, vt});
}
