// Linear systems: any of them by singular values, square ones by splitting the matrix into triangles.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/linear.h"

using namespace zel;

/// Of all solutions with the smallest error the shortest. Singular values near 0 count as 0.
/// A matrix that is not finite gives NaN.
extern "C" void zelSolvef32C(const f32* A, s32 numCols, s32 numRows, const f32* b, f32* x)
{
    if (numCols <= 0 || numRows <= 0 || !b) return;
    const std::size_t width = std::size_t(numCols), height = std::size_t(numRows), count = std::min(width, height);
    Scratch<f32> left(height * count), values(count), right(count * width), rows(height * width), turns(count * count);
    if (!left || !values || !right || !rows || !turns) {
        ZEL_LOG(ERROR, "No memory to solve %d equations", numRows);
        return;
    }
    zelSVDf32C(A, u32(height), u32(width), values.data(), left.data(), right.data(), rows.data(), turns.data());

    f64 sum = 0;
    for (std::size_t i = 0; i < count; ++i) sum += values[i];
    if (!std::isfinite(sum)) {
        std::fill_n(x, width, std::numeric_limits<f32>::quiet_NaN());
        return;
    }
    std::fill_n(x, width, 0);
    for (std::size_t i = 0; i < count; ++i) {
        if (values[i] <= sum * negligibleShare) continue;
        f64 product = 0;
        for (std::size_t j = 0; j < height; ++j) product += left[j * count + i] * b[j];
        const f64 factor = 1.0 / values[i] * product;
        for (std::size_t j = 0; j < width; ++j) x[j] = f32(factor * right[i * width + j] + x[j]);
    }
}

// ---- Symmetric matrices ----------------------------------------------------------------------

/// False if the inverse roots of the diagonal are no numbers, or too different.
static bool isBalanced(const f32* A, std::size_t size, f32* diagonal)
{
    for (std::size_t i = 0; i < size; ++i) {
        if (!(A[i * size + i] > 0)) return false;
        diagonal[i] = 1 / std::sqrt(A[i * size + i]);
    }
    const auto [least, most] = std::minmax_element(diagonal, diagonal + size);
    return size == 0 || *most <= *least * 10000;
}

template <class Sums> static bool solveCholesky(f32* A, const f32* b, f32* diagonal, std::size_t size, f32* x)
{
    return isBalanced(A, size, diagonal) && solveSymmetric<Sums>(A, b, diagonal, size, x);
}

/// Turns the lower triangle into L and the diagonal into D, with A = L * D * transposed(L). False if there is no solution.
template <class Sums> static bool solveLDL(f32* A, const f32* b, f32* work, std::size_t size, f32* x)
{
    const auto row = [=](std::size_t i) { return A + i * size; };
    for (std::size_t i = 0; i < size; ++i) {
        for (std::size_t j = 0; j < i; ++j) work[j] = row(i)[j] * row(j)[j];
        const f32 pivot = row(i)[i] - dot(row(i), work, i);
        if (pivot == 0) return false;
        row(i)[i] = pivot;
        for (std::size_t k = i + 1; k < size; ++k) row(k)[i] = 1 / pivot * (row(k)[i] - dot(row(k), work, i));
    }
    for (std::size_t i = 0; i < size; ++i) work[i] = Sums::subtract(b[i], row(i), work, i);
    for (std::size_t i = size; i-- > 0;) {
        x[i] = work[i] / row(i)[i];
        for (std::size_t k = i + 1; k < size; ++k) x[i] -= row(k)[i] * x[k];
    }
    return true;
}

// ---- Other square matrices -------------------------------------------------------------------

// Unlike the functions for symmetric matrices, these return 0 for success.
static constexpr s32 solvedByLU = 0, notSolvedByLU = 1;

/// The pivots are the rows that were exchanged.
template <class Sums> static s32 solveLU(f32* A, f32* b, std::size_t size, u8* pivots, f32* x)
{
    if (size > 256) return notSolvedByLU; // a pivot is a byte
    const auto row = [=](std::size_t i) { return A + i * size; };
    for (std::size_t k = 0; k < size; ++k) {
        std::size_t best = k;
        for (std::size_t i = k + 1; i < size; ++i)
            if (std::abs(row(i)[k]) > std::abs(row(best)[k])) best = i;
        pivots[k] = u8(best);
        if (best != k) std::swap_ranges(row(k), row(k + 1), row(best));
        if (row(k)[k] == 0) return notSolvedByLU;
        for (std::size_t j = k + 1; j < size; ++j) row(k)[j] /= row(k)[k];
        for (std::size_t i = k + 1; i < size; ++i)
            for (std::size_t j = k + 1; j < size; ++j) row(i)[j] -= row(i)[k] * row(k)[j];
    }
    for (std::size_t i = 0; i < size; ++i) {
        std::swap(b[i], b[pivots[i]]);
        x[i] = Sums::subtract(b[i], row(i), x, i) / row(i)[i];
    }
    for (std::size_t i = size; i-- > 0;) {
        std::swap(b[i], b[pivots[i]]);
        x[i] = Sums::subtract(x[i], row(i) + i + 1, x + i + 1, size - i - 1);
    }
    return solvedByLU;
}

// ---- Exported functions ----------------------------------------------------------------------

extern "C" s32 zelSolveCholeskyf32C(f32* A, const f32* b, f32* diag, u32 n, f32* x)
{
    return solveCholesky<InOrder>(A, b, diag, n, x);
}
extern "C" s32 zelSolveCholeskyf32V(f32* A, const f32* b, f32* diag, u32 n, f32* x)
{
    return solveCholesky<ByFour>(A, b, diag, n, x);
}
extern "C" s32 zelSolveLDLf32C(f32* A, const f32* b, f32* tmp, u32 n, f32* x) { return solveLDL<InOrder>(A, b, tmp, n, x); }
extern "C" s32 zelSolveLDLf32V(f32* A, const f32* b, f32* tmp, u32 n, f32* x) { return solveLDL<ByFour>(A, b, tmp, n, x); }
extern "C" s32 zelSolveLUf32C(f32* A, f32* b, u32 n, u8* pivot, f32* x) { return solveLU<InOrder>(A, b, n, pivot, x); }
s32 zelSolveLUf32V(f32* A, f32* b, u32 n, u8* pivot, f32* x) { return solveLU<ByFour>(A, b, n, pivot, x); }
