// Singular values: splits a matrix into left * diagonal(values) * right.
#include "vision/core/helpers.h"
#include "vision/reference/mathematics/linear.h"

using namespace zel;

// ---- Rotations -------------------------------------------------------------------------------

struct Rotation {
    f32 cos, sin;
    /// By more than rounding, which changes their squares by 2.4e-7 at most. Happens where the rows are so short that their
    /// squares have only a few bits.
    bool changesLengths() const { return std::abs(cos * cos + sin * sin - 1) > 1e-5f; }
    void apply(Rows<f32> rows, std::size_t i, std::size_t j) const
    {
        f32 *const a = rows[i], *const b = rows[j];
        for (std::size_t k = 0; k < rows.size; ++k) {
            const f32 x = a[k], y = b[k];
            a[k] = cos * x + sin * y;
            b[k] = cos * y - sin * x;
        }
    }
};

/// Brings two rows to right angles, given their product and the difference of their squared lengths. `moved` is what the first
/// square gains and the second one loses.
static Rotation rotationFor(f32 product, f32 difference, f32& moved)
{
    const f32 both = product + product;
    const f32 more = std::max(std::abs(both), std::abs(difference)), less = std::min(std::abs(both), std::abs(difference));
    const f32 whole = more * std::sqrt(less / more * (less / more) + 1);
    if (difference < 0) {
        moved = (whole - difference) * 0.5f;
        const f32 sin = std::sqrt(moved / whole);
        return {both / (whole * sin + whole * sin), sin};
    }
    moved = f32(f64(both * both) * 0.5 / f64(difference + whole));
    const f32 cos = std::sqrt((difference + whole) / (whole + whole));
    return {cos, both / (whole * cos + whole * cos)};
}

template <class Sums> static void measureSquares(Rows<f32> rows, f32* squares)
{
    for (std::size_t i = 0; i < rows.count; ++i) squares[i] = Sums::dot(rows[i], rows[i], rows.size);
}

/// Rotates each pair of rows that isn't at right angles; false if there was none. `squares` are their squared lengths, which
/// are then estimated or measured anew. `turns` follows the rotations.
template <class Sums> static bool sweep(Rows<f32> rows, f32* squares, Rows<f32> turns, bool estimates)
{
    // Up to here, rows count as being at right angles. This is negligibleShare less its last bit, which decides whether some
    // pairs are rotated, and so has a part in the results.
    constexpr f32 rightAngleCosine = 1.1999999e-6f;
    bool turned = false;
    for (std::size_t i = 0; i + 1 < rows.count; ++i)
        for (std::size_t j = i + 1; j < rows.count; ++j) {
            const f32 product = Sums::dot(rows[i], rows[j], rows.size);
            if (std::abs(product) <= std::sqrt(squares[i] * squares[j]) * rightAngleCosine) continue;
            f32 moved;
            const Rotation rotation = rotationFor(product, squares[i] - squares[j], moved);
            if (rotation.changesLengths()) continue;
            rotation.apply(rows, i, j);
            if (turns.data) rotation.apply(turns, i, j);
            squares[i] = estimates ? squares[i] + moved : Sums::dot(rows[i], rows[i], rows.size);
            squares[j] = estimates ? squares[j] - moved : Sums::dot(rows[j], rows[j], rows.size);
            turned = true;
        }
    return turned;
}

/// Rotates pairs of rows until all are at right angles. `squares` is a work area.
template <class Sums> static void straighten(Rows<f32> rows, f32* squares, Rows<f32> turns)
{
    measureSquares<Sums>(rows, squares);
    for (std::size_t i = 0; i < std::min(rows.size, mostSweeps); ++i)
        if (!sweep<Sums>(rows, squares, turns, i % 2 == 1)) break;
    for (std::size_t i = 0; i < mostSweeps && needsAnotherSweep(rows); ++i) {
        measureSquares<Sums>(rows, squares);
        sweep<Sums>(rows, squares, turns, false);
    }
    clearRoundingErrors(rows);
}

/// The largest value first. The rows follow.
static void sortValues(f32* values, Rows<f32> rows, Rows<f32> turns)
{
    for (std::size_t i = 0; i < rows.count; ++i) {
        const std::size_t largest = std::size_t(std::max_element(values + i, values + rows.count) - values);
        if (largest == i) continue;
        std::swap(values[i], values[largest]);
        for (const Rows<f32>& moved : {rows, turns})
            if (moved.data) std::swap_ranges(moved[i], moved[i + 1], moved[largest]);
    }
}

// ---- The whole -------------------------------------------------------------------------------

static void transpose(const f32* from, std::size_t height, std::size_t width, f32* to)
{
    for (std::size_t y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; ++x) to[x * height + y] = from[y * width + x];
}

/// Rotations calculate with fourth powers of the rows' lengths. Where these would be too large or too small for floats, all
/// elements are multiplied by a power of two, which changes no digit. Returns its exponent.
static int scaleIntoRange(f32* elements, std::size_t count)
{
    // Of the root of the sum of all squares. It stays below 2^30, and its fourth power below 2^120: floats end at 2^128. At the
    // other end, a row of negligibleShare, about 2^-20, has the length 2^-28 and the fourth power 2^-112: floats have all their
    // digits down to 2^-126.
    constexpr int leastExponent = -8, mostExponent = 29;
    f64 squares = 0;
    for (std::size_t i = 0; i < count; ++i) squares += f64{elements[i]} * elements[i];
    if (!std::isnormal(squares)) return 0;
    const int exponent = std::ilogb(squares) / 2, shift = std::clamp(exponent, leastExponent, mostExponent) - exponent;
    for (std::size_t i = 0; shift != 0 && i < count; ++i) elements[i] = std::ldexp(elements[i], shift);
    return shift;
}

/// Gives the first `count` rows, whose lengths are known, length 1. The others, and those without length, are made at right
/// angles to them.
static void normaliseRows(Rows<f32> rows, const f32* lengths, std::size_t count)
{
    const auto isMissing = [=](std::size_t i) { return i >= count || lengths[i] == 0; };
    for (std::size_t i = 0; i < rows.count; ++i) {
        const f32 scale = isMissing(i) ? 0 : 1 / lengths[i];
        for (std::size_t k = 0; k < rows.size; ++k) rows[i][k] = scale == 0 ? 0 : rows[i][k] * scale;
    }
    for (std::size_t i = 0; i < rows.count; ++i)
        if (isMissing(i)) completeRow(rows, i);
}

enum class Order { asFound, largestFirst }; // of the singular values

/// Works on the rows of the matrix, or on its columns if they are fewer. `full` asks for square factors. The last two pointers
/// are work areas. Without the second one there are only values.
template <class Sums, Order order>
static void decompose(const f32* matrix, std::size_t height, std::size_t width, f32* values, f32* left, f32* right, bool full,
                      f32* rowsData, f32* turnsData)
{
    const bool wide = height < width;
    const std::size_t count = std::min(height, width), size = std::max(height, width);
    const Rows<f32> rows{rowsData, count, size}, turns{turnsData, count, count};
    if (wide) std::copy_n(matrix, count * size, rowsData);
    else transpose(matrix, height, width, rowsData);
    const int shift = scaleIntoRange(rowsData, count * size);
    for (std::size_t i = 0; turnsData && i < count; ++i) {
        std::fill_n(turns[i], count, 0);
        turns[i][i] = 1;
    }
    straighten<Sums>(rows, values, turns);
    for (std::size_t i = 0; i < count; ++i) values[i] = std::sqrt(Sums::dot(rows[i], rows[i], size));
    if (order == Order::largestFirst) sortValues(values, rows, turns);

    if (turnsData && left && right) {
        const Rows<f32> all{rowsData, full ? size : count, size};
        normaliseRows(all, values, count);
        const Rows<f32> leftColumns = wide ? turns : all, rightRows = wide ? all : turns;
        transpose(leftColumns.data, leftColumns.count, leftColumns.size, left);
        std::copy_n(rightRows.data, rightRows.count * rightRows.size, right);
    }
    for (std::size_t i = 0; shift != 0 && i < count; ++i) values[i] = std::ldexp(values[i], -shift);
}

extern "C" void zelSVDf32C(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV)
{
    decompose<InOrder, Order::largestFirst>(A, m, n, w, U, Vt, false, tmpU, tmpV);
}
extern "C" void zelSVDf32V(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV)
{
    decompose<ByFour, Order::asFound>(A, m, n, w, U, Vt, false, tmpU, tmpV);
}
extern "C" s32 zelSVDf32_v2C(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV, u32 fullFactors)
{
    decompose<InOrder, Order::largestFirst>(A, m, n, w, U, Vt, fullFactors, tmpU, tmpV);
    return 0;
}
