// What functions on matrices share.
#pragma once
#include "vision/reference/features/dot.h"
#include <array>
#include <cmath>
#include <cstring>

ZEL_API s32 zelSolveLUf32V(f32* A, f32* b, u32 n, u8* pivot, f32* x); // in no table

namespace zel {

// ---- Sums of products ------------------------------------------------------------------------

/// The portable functions add up in order.
struct InOrder {
    static f32 dot(const f32* a, const f32* b, std::size_t count) { return zel::dot(a, b, count); }
    /// from - a * b
    template <class Real> static Real subtract(Real from, const Real* a, const Real* b, std::size_t count)
    {
        for (std::size_t i = 0; i < count; ++i) from -= a[i] * b[i];
        return from;
    }
};

/// The SIMD functions keep four sums, which become vector code on every processor.
struct ByFour {
    using Lanes [[gnu::vector_size(16)]] = f32; // of four plain sums Clang makes scalar additions
    static Lanes load(const f32* from)
    {
        Lanes four;
        std::memcpy(&four, from, sizeof four);
        return four;
    }

    static f32 dot(const f32* a, const f32* b, std::size_t count)
    {
        if (count > longestFloatSum) return dotInParts(a, b, count, dot);
        const auto [s0, s1, s2, s3] = sums(a, b, count);
        f32 sum = (s0 + s1) + (s2 + s3);
        for (std::size_t i = count & ~std::size_t{3}; i < count; ++i) sum += a[i] * b[i];
        return sum;
    }
    static f32 subtract(f32 from, const f32* a, const f32* b, std::size_t count)
    {
        const auto [s0, s1, s2, s3] = sums(a, b, count);
        const std::size_t done = count & ~std::size_t{3};
        return InOrder::subtract(from - (s0 + s2) - (s1 + s3), a + done, b + done, count - done);
    }

private:
    static std::array<f32, 4> sums(const f32* a, const f32* b, std::size_t count)
    {
        Lanes all{};
        for (std::size_t i = 0; i + 4 <= count; i += 4) all += load(a + i) * load(b + i);
        return {all[0], all[1], all[2], all[3]};
    }
};

// ---- Symmetric systems -----------------------------------------------------------------------

/// Cholesky's method. Turns the upper triangle of A into R, with A = transposed(R) * R, but leaves the squares on the diagonal.
/// False if the equations leave an unknown open.
template <class Sums, class Real> bool solveSymmetric(Real* A, const Real* b, Real* inverseDiagonal, std::size_t size, Real* x)
{
    for (std::size_t k = 0; k < size; ++k) {
        Real* const row = A + k * size;
        if (!(row[k] > 0)) return false;
        inverseDiagonal[k] = 1 / std::sqrt(row[k]);
        for (std::size_t j = k + 1; j < size; ++j) row[j] *= inverseDiagonal[k];
        for (std::size_t i = k + 1; i < size; ++i)
            for (std::size_t j = i; j < size; ++j) A[i * size + j] -= row[j] * row[i];
    }
    std::copy_n(b, size, x);
    for (std::size_t i = 0; i < size; ++i) {
        x[i] *= inverseDiagonal[i];
        for (std::size_t j = i + 1; j < size; ++j) x[j] -= A[i * size + j] * x[i];
    }
    for (std::size_t i = size; i-- > 0;)
        x[i] = Sums::subtract(x[i], A + i * size + i + 1, x + i + 1, size - i - 1) * inverseDiagonal[i];
    return true;
}

// ---- Rows at right angles --------------------------------------------------------------------

template <class Real> struct Rows {
    Real* data;
    std::size_t count, size;
    Real* operator[](std::size_t i) const { return data + i * size; }
};

template <class Real> Real lengthOf(Rows<Real> rows, std::size_t i) { return std::sqrt(dot(rows[i], rows[i], rows.size)); }

/// The root of the sum of all squares, which rotations don't change.
template <class Real> Real lengthOfAll(Rows<Real> rows) { return std::sqrt(dot(rows.data, rows.data, rows.count * rows.size)); }

/// A singular value of no more than this share of the whole can't be told from the errors of rounding: it is ten times the
/// epsilon of floats. Rotations stop at cosines of this size, too.
inline constexpr f32 negligibleShare = 1.2e-6f;
/// A sweep rotates each pair of rows once. Large matrices need eight or so, and the limit only ends those that never settle.
inline constexpr std::size_t mostSweeps = 30;

/// Whether two rows are visibly not at right angles. The limit lies between the cosines that rotations leave, which reach
/// negligibleShare, and those of a row of rounding errors, which are anything up to 1.
template <class Real> bool areSkew(Rows<Real> rows, std::size_t i, std::size_t j)
{
    constexpr Real largestCosine = Real(1e-4);
    return std::abs(dot(rows[i], rows[j], rows.size)) > largestCosine * lengthOf(rows, i) * lengthOf(rows, j);
}

/// Usually there are as many sweeps as a row has elements. For some rows of three that is too few, and one stays skew to the
/// others, the more so the shorter it is. Matrices without a short row keep what the usual sweeps give: there, cosines stayed
/// below 0.04 in a million trials.
template <class Real> bool needsAnotherSweep(Rows<Real> rows)
{
    const Real whole = lengthOfAll(rows), negligible = whole * negligibleShare, shortLength = whole / 1000;
    bool hasShortRow = false;
    for (std::size_t i = 0; i < rows.count; ++i) hasShortRow |= lengthOf(rows, i) < shortLength;
    if (!hasShortRow) return false;
    for (std::size_t i = 0; i < rows.count; ++i) {
        if (lengthOf(rows, i) <= negligible) continue;
        for (std::size_t j = 0; j < i; ++j)
            if (lengthOf(rows, j) > negligible && areSkew(rows, i, j)) return true;
    }
    return false;
}

/// Where a singular value is 0, rotations leave a row of rounding errors that points anywhere. Such rows become zero. One that
/// is as short but at right angles to all others, as in a diagonal matrix, stays.
template <class Real> void clearRoundingErrors(Rows<Real> rows)
{
    const Real negligible = lengthOfAll(rows) * negligibleShare;
    const auto clear = [=](std::size_t i) { std::fill_n(rows[i], rows.size, 0); };
    const Real measurable = std::sqrt(std::numeric_limits<Real>::min()); // the squares of shorter rows lose their digits
    for (std::size_t i = 0; i < rows.count; ++i)
        if (lengthOf(rows, i) < measurable) clear(i);
    for (std::size_t i = 0; i < rows.count; ++i) {
        if (!(lengthOf(rows, i) < negligible)) continue;
        for (std::size_t j = 0; j < rows.count; ++j)
            if (j != i && areSkew(rows, i, j)) clear(i);
    }
}

/// Takes away what a row has in common with the others. Returns the length that is left.
template <class Real> Real separate(Rows<Real> rows, std::size_t index)
{
    Real* const row = rows[index];
    for (std::size_t other = 0; other < rows.count; ++other) {
        if (other == index) continue;
        const Real shared = dot(row, rows[other], rows.size);
        for (std::size_t i = 0; i < rows.size; ++i) row[i] -= shared * rows[other][i];
    }
    return lengthOf(rows, index);
}

/// Makes a row of length 1 at right angles to the others. Those that are still to be made are zero.
template <class Real> void completeRow(Rows<Real> rows, std::size_t index)
{
    Real* const row = rows[index];
    std::fill_n(row, rows.size, 1 / std::sqrt(Real(rows.size)));
    // Separating once more, in the end, restores the digits that the first time loses. Only where nothing but errors of
    // rounding is left it can't, so any limit well above these will do.
    constexpr Real tooShort = Real(0.001);
    if (separate(rows, index) < tooShort) { // nearly made of the others: take the axis that they cover least
        std::fill_n(row, rows.size, 0);
        Real least = 2; // rows of length 1 at right angles cover no more than 1 of any axis
        std::size_t axis = 0;
        for (std::size_t i = 0; i < rows.size; ++i) {
            Real covered = 0;
            for (std::size_t other = 0; other < rows.count; ++other) covered += rows[other][i] * rows[other][i];
            if (covered < least) {
                least = covered;
                axis = i;
            }
        }
        row[axis] = 1;
        separate(rows, index);
    }
    const Real length = separate(rows, index);
    for (std::size_t i = 0; i < rows.size; ++i) row[i] /= length;
}

} // namespace zel
