// Linear systems: any of them by singular values, square ones by splitting the matrix into triangles.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/linear.h"

using namespace zel;

namespace {

/// A matrix by its singular values.
class Decomposed {
public:
    Decomposed(const f32* matrix, std::size_t height, std::size_t width)
        : height_(height), width_(width), count_(std::min(height, width)), left_(height * count_), values_(count_),
          right_(count_ * width), factors_(count_)
    {
        const Scratch<f32> rows(height * width), turns(count_ * count_);
        hasMemory_ = left_ && values_ && right_ && factors_ && rows && turns;
        if (!hasMemory_) return;
        zelSVDf32C(matrix, u32(height), u32(width), values_.data(), left_.data(), right_.data(), rows.data(), turns.data());
        for (std::size_t i = 0; i < count_; ++i) sum_ += values_[i];
    }
    explicit operator bool() const { return hasMemory_; }
    bool isFinite() const { return std::isfinite(sum_); }
    /// Whether a singular value is so near to 0 that it counts as 0: no more than a share of their sum.
    bool isNegligible(std::size_t i, f32 share) const { return values_[i] <= sum_ * share; }
    bool hasNegligible() const { return count_ && isNegligible(count_ - 1, negligibleShare); } // the smallest is the last

    /// The shortest solution, without the negligible values. It may take the place of b.
    void solve(const f32* b, f32* x, f32 share = negligibleShare) const
    {
        for (std::size_t i = 0; i < count_; ++i) {
            if (isNegligible(i, share)) continue;
            f64 product = 0;
            for (std::size_t j = 0; j < height_; ++j) product += left_[j * count_ + i] * b[j];
            factors_[i] = 1.0 / values_[i] * product;
        }
        std::fill_n(x, width_, 0);
        for (std::size_t i = 0; i < count_; ++i) {
            if (isNegligible(i, share)) continue;
            for (std::size_t j = 0; j < width_; ++j) x[j] = f32(factors_[i] * right_[i * width_ + j] + x[j]);
        }
    }

private:
    std::size_t height_, width_, count_;
    Scratch<f32> left_, values_, right_;
    Scratch<f64> factors_;
    f64 sum_ = 0;
    bool hasMemory_;
};

} // namespace

/// Divides each column by a power of two near its length, which costs no digit.
static void balanceColumns(const f32* matrix, std::size_t height, std::size_t width, f32* balanced, int* exponents)
{
    for (std::size_t x = 0; x < width; ++x) {
        f64 squares = 0;
        for (std::size_t y = 0; y < height; ++y) squares += f64{matrix[y * width + x]} * matrix[y * width + x];
        exponents[x] = squares > 0 ? std::ilogb(squares) / 2 : 0;
        for (std::size_t y = 0; y < height; ++y) balanced[y * width + x] = std::ldexp(matrix[y * width + x], -exponents[x]);
    }
}

/// The errors that x leaves in the equations, as a sum of squares around their mean. An offset that all of them share doesn't
/// count: places that are counted from their middle share one, too, by rounding, and a huge x would explain the other with it.
static f64 squaredErrors(const f32* A, std::size_t height, std::size_t width, const f32* b, const f32* x)
{
    f64 sum = 0, squares = 0;
    for (std::size_t i = 0; i < height; ++i) {
        f64 error = b[i];
        for (std::size_t j = 0; j < width; ++j) error -= f64{A[i * width + j]} * x[j];
        sum += error;
        squares += error * error;
    }
    return squares - sum * sum / f64(height);
}

/// Whether x leaves less than half the error of another solution. Where that one leaves only errors of rounding, it doesn't.
static bool halvesError(const f32* A, std::size_t height, std::size_t width, const f32* b, const f32* x, const f32* other)
{
    f64 squares = 0;
    for (std::size_t i = 0; i < height; ++i) squares += f64{b[i]} * b[i];
    const f64 rounding = squares * negligibleShare * negligibleShare, before = squaredErrors(A, height, width, b, other);
    return 4 * rounding < before && 4 * squaredErrors(A, height, width, b, x) < before;
}

/// Of all solutions with the smallest error the shortest. Singular values near 0 count as 0.
/// A matrix that is not finite gives NaN.
extern "C" void zelSolvef32C(const f32* A, s32 numCols, s32 numRows, const f32* b, f32* x)
{
    if (numCols <= 0 || numRows <= 0 || !b) return;
    const std::size_t width = std::size_t(numCols), height = std::size_t(numRows);
    const auto reportNoMemory = [=] { ZEL_LOG(ERROR, "No memory to solve %d equations", numRows); };
    const Decomposed usual(A, height, width);
    if (!usual) return reportNoMemory();
    if (!usual.isFinite()) {
        std::fill_n(x, width, std::numeric_limits<f32>::quiet_NaN());
        return;
    }
    if (!usual.hasNegligible() || height < width) return usual.solve(b, x);

    // A value may only look negligible because the unknowns have different units, as x^2, x and 1 have. With fewer equations
    // than unknowns there are many exact solutions, and other units would make another one the shortest.
    const Scratch<f32> matrix(height * width), full(width), shortest(width);
    const Scratch<int> exponents(width);
    if (!matrix || !full || !shortest || !exponents) return reportNoMemory();
    balanceColumns(A, height, width, matrix.data(), exponents.data());
    const Decomposed balanced(matrix.data(), height, width);
    if (!balanced) return reportNoMemory();
    balanced.solve(b, full.data(), std::numeric_limits<f32>::epsilon());
    for (std::size_t i = 0; i < width; ++i) full[i] = std::ldexp(full[i], -exponents[i]);
    usual.solve(b, shortest.data());
    // A value that is still small may be real, as that of x^2, x and 1 where x is far from 0. Or columns depend on each other
    // but for rounding, as places on a plane do: then callers want the shortest solution. Only b can tell.
    const bool isFull = !balanced.hasNegligible() || halvesError(A, height, width, b, full.data(), shortest.data());
    std::copy_n(isFull ? full.data() : shortest.data(), width, x);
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
