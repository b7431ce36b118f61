// Singular values: splits a matrix into left * diagonal(values) * right.
#include "vision/core/helpers.h"
#include "vision/reference/linear.h"

using namespace zel;

struct Rows {
    f32* data;
    std::size_t count, size;
    f32* operator[](std::size_t i) const { return data + i * size; }
};

// ---- Missing rows ----------------------------------------------------------------------------

/// Takes away what a row has in common with the others. Returns the length that is left.
static f32 separate(Rows rows, std::size_t index)
{
    f32* const row = rows[index];
    for (std::size_t other = 0; other < rows.count; ++other) {
        if (other == index) continue;
        const f32 shared = dot(row, rows[other], rows.size);
        for (std::size_t i = 0; i < rows.size; ++i) row[i] -= shared * rows[other][i];
    }
    return std::sqrt(dot(row, row, rows.size));
}

/// Makes a row of length 1 at right angles to the others. Those that are still to be made are zero.
static void completeRow(Rows rows, std::size_t index)
{
    f32* const row = rows[index];
    std::fill_n(row, rows.size, 1 / std::sqrt(f32(rows.size)));
    if (separate(rows, index) < 0.001f) {   // nearly made of the others: take the axis that they cover least
        std::fill_n(row, rows.size, 0);
        f32 least = 2;
        std::size_t axis = 0;
        for (std::size_t i = 0; i < rows.size; ++i) {
            f32 covered = 0;
            for (std::size_t other = 0; other < rows.count; ++other) covered += rows[other][i] * rows[other][i];
            if (covered < least) least = covered, axis = i;
        }
        row[axis] = 1;
        separate(rows, index);
    }
    const f32 length = separate(rows, index);   // once more, for precision
    for (std::size_t i = 0; i < rows.size; ++i) row[i] /= length;
}

// ---- Rotations -------------------------------------------------------------------------------

struct Rotation {
    f32 cos, sin;
    void apply(Rows rows, std::size_t i, std::size_t j) const
    {
        f32 *const a = rows[i], *const b = rows[j];
        for (std::size_t k = 0; k < rows.size; ++k) {
            const f32 x = a[k], y = b[k];
            a[k] = cos * x + sin * y, b[k] = cos * y - sin * x;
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

/// Rotates pairs of rows until all are at right angles. `squares` are their squared lengths. `turns` follows the rotations.
template <class Sums> static void straighten(Rows rows, f32* squares, Rows turns)
{
    bool turned = true;
    for (std::size_t sweep = 0; turned && sweep < std::min<std::size_t>(rows.size, 30); ++sweep) {
        turned = false;
        for (std::size_t i = 0; i + 1 < rows.count; ++i)
            for (std::size_t j = i + 1; j < rows.count; ++j) {
                const f32 product = Sums::dot(rows[i], rows[j], rows.size);
                if (std::abs(product) <= std::sqrt(squares[i] * squares[j]) * 1.1999999e-6f) continue;
                f32 moved;
                const Rotation rotation = rotationFor(product, squares[i] - squares[j], moved);
                rotation.apply(rows, i, j);
                if (turns.data) rotation.apply(turns, i, j);
                if (sweep % 2) squares[i] += moved, squares[j] -= moved;
                else for (const std::size_t k : {i, j}) squares[k] = Sums::dot(rows[k], rows[k], rows.size);
                turned = true;
            }
    }
}

/// The largest value first. The rows follow.
static void sortValues(f32* values, Rows rows, Rows turns)
{
    for (std::size_t i = 0; i < rows.count; ++i) {
        const std::size_t largest = std::size_t(std::max_element(values + i, values + rows.count) - values);
        if (largest == i) continue;
        std::swap(values[i], values[largest]);
        for (const Rows& moved : {rows, turns})
            if (moved.data) std::swap_ranges(moved[i], moved[i + 1], moved[largest]);
    }
}

// ---- The whole -------------------------------------------------------------------------------

static void transpose(const f32* from, std::size_t height, std::size_t width, f32* to)
{
    for (std::size_t y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width; ++x) to[x * height + y] = from[y * width + x];
}

/// Works on the rows of the matrix, or on its columns if they are fewer. `full` asks for square factors. The last two pointers
/// are work areas. Without the second one there are only values.
template <class Sums, bool sorted>
static void decompose(const f32* matrix, std::size_t height, std::size_t width, f32* values, f32* left, f32* right, bool full,
                      f32* rowsData, f32* turnsData)
{
    const bool wide = height < width;
    const std::size_t count = std::min(height, width), size = std::max(height, width);
    const Rows rows{rowsData, count, size}, turns{turnsData, count, count};
    if (wide) std::copy_n(matrix, count * size, rowsData);
    else transpose(matrix, height, width, rowsData);
    for (std::size_t i = 0; i < count; ++i) {
        values[i] = Sums::dot(rows[i], rows[i], size);
        if (turnsData) std::fill_n(turns[i], count, 0), turns[i][i] = 1;
    }
    straighten<Sums>(rows, values, turns);
    for (std::size_t i = 0; i < count; ++i) values[i] = std::sqrt(Sums::dot(rows[i], rows[i], size));
    if (sorted) sortValues(values, rows, turns);
    if (!turnsData || !left || !right) return;

    const Rows all{rowsData, full ? size : count, size};
    const auto isMissing = [=](std::size_t i) { return i >= count || values[i] == 0; };
    for (std::size_t i = 0; i < all.count; ++i) {
        const f32 scale = isMissing(i) ? 0 : 1 / values[i];
        for (std::size_t k = 0; k < size; ++k) all[i][k] = scale == 0 ? 0 : all[i][k] * scale;
    }
    for (std::size_t i = 0; i < all.count; ++i)
        if (isMissing(i)) completeRow(all, i);
    if (wide) transpose(turnsData, count, count, left), std::copy_n(rowsData, all.count * size, right);
    else transpose(rowsData, all.count, size, left), std::copy_n(turnsData, count * count, right);
}

extern "C" void zelSVDf32C(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV)
{
    decompose<InOrder, true>(A, m, n, w, U, Vt, false, tmpU, tmpV);
}
extern "C" void zelSVDf32V(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV)
{
    decompose<ByFour, false>(A, m, n, w, U, Vt, false, tmpU, tmpV);
}
extern "C" s32 zelSVDf32_v2C(const f32* A, u32 m, u32 n, f32* w, f32* U, f32* Vt, f32* tmpU, f32* tmpV, u32 fullFactors)
{
    decompose<InOrder, true>(A, m, n, w, U, Vt, fullFactors, tmpU, tmpV);
    return 0;
}
