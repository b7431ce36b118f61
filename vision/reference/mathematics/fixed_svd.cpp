// Singular values of matrices of fixed-point numbers, and the solution of linear systems with them.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/fixed.h"
#include "vision/reference/mathematics/linear.h"
#include "zel/zel_math.h"

using namespace zel;

/// Numbers so many elements apart. Mantissas and exponents are arrays of their own.
template <class Mantissa, class Exponent> struct FixArray {
    Mantissa* m;
    Exponent* q;
    std::ptrdiff_t step = 1;

    Fix operator[](std::size_t i) const { return {m[std::ptrdiff_t(i) * step], q[std::ptrdiff_t(i) * step]}; }
    void set(std::size_t i, Fix value) const
    {
        m[std::ptrdiff_t(i) * step] = value.m;
        q[std::ptrdiff_t(i) * step] = value.q;
    }
    FixArray from(std::ptrdiff_t offset) const { return {m + offset, q + offset, step}; }
};
using Input = FixArray<const s32, const s16>;
using Output = FixArray<s32, s16>;

// ---- Singular values -------------------------------------------------------------------------

struct FixRows {
    Output data;
    std::size_t count, size;
    Output operator[](std::size_t i) const { return data.from(std::ptrdiff_t(i * size)); }
};

static Fix dot(Output a, Output b, std::size_t size)
{
    Fix sum = fixedZero;
    for (std::size_t i = 0; i < size; ++i) sum = sum + a[i] * b[i];
    return sum;
}

struct FixRotation {
    Fix cos, sin;
    void apply(FixRows rows, std::size_t i, std::size_t j) const
    {
        const Output a = rows[i], b = rows[j];
        for (std::size_t k = 0; k < rows.size; ++k) {
            const Fix x = a[k], y = b[k];
            a.set(k, x * cos + y * sin);
            b.set(k, y * cos + -(x * sin));
        }
    }
};

/// Two numbers from 0 on are about to be cut to the fraction of the coarser one. Where that would leave too few bits for a true
/// rotation, both get as fine a fraction as they can have.
static void keepEnoughBits(Fix& a, Fix& b)
{
    constexpr s32 enough = 1 << 14;
    const s16 common = std::min(a.q, b.q);
    if (std::max(mantissaAt(a, common), mantissaAt(b, common)) >= enough) return;
    a = normalised(a);
    b = normalised(b);
    if (a.m == 0) a.q = b.q;
    if (b.m == 0) b.q = a.q;
}

/// Brings two rows to right angles, given their product and their squared lengths. `moved` is what the first square gains and
/// the second one loses.
static FixRotation rotationFor(Fix product, Fix first, Fix second, Fix& moved)
{
    const s16 q = std::min(first.q, second.q);
    const Fix difference{clampTo<s32>(s64{mantissaAt(first, q)} - mantissaAt(second, q)), q};
    if (product.m == 0 && difference.m == 0) {
        moved = fixedZero;
        return {fixedOne, fixedZero};
    }

    // The root of difference^2 + (2 product)^2.
    Fix both = magnitude({product.m, s16(product.q - 1)}), distance = magnitude(difference);
    keepEnoughBits(both, distance);
    const s16 common = std::min(both.q, distance.q);
    const auto [less, more] = std::minmax({mantissaAt(both, common), mantissaAt(distance, common)});
    const Fix longer = normalised({more, common}), ratio = normalised(normalised({less, common}) * reciprocal(longer));
    const Fix whole = normalised(longer * squareRoot(fixedOne + ratio * ratio));

    Fix sum = whole + distance;
    const auto otherOf = [&](Fix side) { return normalised(reciprocal(side * whole) * product); };
    if (difference.m < 0) {
        sum.m >>= 1;
        moved = sum;
        const Fix sin = squareRoot(reciprocal(whole) * sum);
        return {otherOf(sin), sin};
    }
    moved = normalised(normalised(product * product) * reciprocal(sum));
    --moved.q;
    Fix square = reciprocal(whole) * sum;
    ++square.q;
    const Fix cos = squareRoot(square);
    return {cos, otherOf(cos)};
}

static void measureSquares(FixRows rows, Output squares)
{
    for (std::size_t i = 0; i < rows.count; ++i) squares.set(i, dot(rows[i], rows[i], rows.size));
}

/// Rotates each pair of rows that isn't at right angles; false if there was none. `squares` are their squared lengths, which
/// are then estimated or measured anew. `turns` follows the rotations.
static bool sweep(FixRows rows, Output squares, FixRows turns, bool estimates)
{
    constexpr Fix precision{0x32AA5DEF, 69}; // negligibleShare^2
    bool turned = false;
    for (std::size_t i = 0; i + 1 < rows.count; ++i)
        for (std::size_t j = i + 1; j < rows.count; ++j) {
            const Fix product = dot(rows[i], rows[j], rows.size);
            if (!(normalised(product * product) > normalised(squares[i] * squares[j]) * precision)) continue;
            Fix moved;
            const FixRotation rotation = rotationFor(product, squares[i], squares[j], moved);
            rotation.apply(rows, i, j);
            rotation.apply(turns, i, j);
            squares.set(i, estimates ? squares[i] + moved : dot(rows[i], rows[i], rows.size));
            squares.set(j, estimates ? squares[j] + -moved : dot(rows[j], rows[j], rows.size));
            turned = true;
        }
    return turned;
}

/// A copy in `work`, for comparing lengths and angles. Its unit is the last bit of the coarsest element.
static Rows<f64> asReals(FixRows rows, f64* work)
{
    const std::size_t count = rows.count * rows.size;
    s16 coarsest = std::numeric_limits<s16>::max();
    for (std::size_t i = 0; i < count; ++i)
        if (rows.data[i].m) coarsest = std::min(coarsest, rows.data[i].q);
    for (std::size_t i = 0; i < count; ++i) work[i] = std::ldexp(rows.data[i].m, coarsest - rows.data[i].q);
    return {work, rows.count, rows.size};
}

/// Rotates pairs of rows until all are at right angles. `squares` and `work` are work areas.
static void straighten(FixRows rows, Output squares, FixRows turns, f64* work)
{
    measureSquares(rows, squares);
    for (std::size_t i = 0; i < std::min(rows.size, mostSweeps); ++i)
        if (!sweep(rows, squares, turns, i % 2 == 1)) break;
    for (std::size_t i = 0; i < mostSweeps && needsAnotherSweep(asReals(rows, work)); ++i) {
        measureSquares(rows, squares);
        sweep(rows, squares, turns, false);
    }
    const Rows<f64> reals = asReals(rows, work);
    clearRoundingErrors(reals);
    for (std::size_t i = 0; i < rows.count; ++i)
        if (lengthOf(reals, i) == 0) std::fill_n(rows[i].m, rows.size, 0);
}

/// The largest value first. The rows follow.
static void sortValues(Output values, FixRows rows, FixRows turns)
{
    const auto isLarger = [](Fix a, Fix b) { return a.q < b.q || (a.q == b.q && a.m > b.m); };
    for (std::size_t i = 0; i < rows.count; ++i) {
        std::size_t largest = i;
        for (std::size_t j = i + 1; j < rows.count; ++j)
            if (isLarger(values[j], values[largest])) largest = j;
        const auto swap = [=](Output a, Output b, std::size_t size) {
            std::swap_ranges(a.m, a.m + size, b.m);
            std::swap_ranges(a.q, a.q + size, b.q);
        };
        if (largest == i) continue;
        swap(values.from(std::ptrdiff_t(i)), values.from(std::ptrdiff_t(largest)), 1);
        for (const FixRows& moved : {rows, turns}) swap(moved[i], moved[largest], moved.size);
    }
}

/// Gives all rows length 1. In place of those without length come others at right angles, made in `work`.
static void normaliseRows(FixRows rows, Output values, f64* work)
{
    for (std::size_t i = 0; i < rows.count; ++i) {
        const Fix scale = reciprocal(values[i]); // of 0 it is 0
        for (std::size_t k = 0; k < rows.size; ++k) {
            const Fix element = normalised(rows[i][k] * scale);
            rows[i].set(k, element);
            work[i * rows.size + k] = std::ldexp(element.m, -element.q);
        }
    }
    for (std::size_t i = 0; i < rows.count; ++i) {
        if (values[i].m) continue;
        completeRow(Rows<f64>{work, rows.count, rows.size}, i);
        for (std::size_t k = 0; k < rows.size; ++k)
            rows[i].set(k, normalised({toInt(std::ldexp(work[i * rows.size + k], 30)), 30}));
    }
}

void zelSVDs32C(const s32* srcMant, const s16* srcQ, u32 m, u32 n, s32* wMant, s16* wQ, s32* uMant, s16* uQ, s32* vtMant,
                s16* vtQ)
{
    const std::size_t height = m, width = n, count = std::min(height, width), size = std::max(height, width);
    Scratch<s32> mantissas(count * (size + count));
    Scratch<s16> exponents(count * (size + count));
    Scratch<f64> work(count * size);
    if (!mantissas || !exponents || !work) {
        ZEL_LOG(ERROR, "No memory for the singular values of %u rows", m);
        return;
    }
    const Output values{wMant, wQ}, left{uMant, uQ}, right{vtMant, vtQ}, all{mantissas.data(), exponents.data()};
    const FixRows rows{all, count, size}, turns{all.from(std::ptrdiff_t(count * size)), count, count};

    const auto clear = [](auto* array, std::size_t length) {
        if (array) std::fill_n(array, length, 0);
    };
    clear(wMant, width);
    clear(uMant, height * width);
    clear(vtMant, width * width);
    clear(wQ, width);
    clear(uQ, height * width);
    clear(vtQ, width * width);
    const bool wide = height < width;
    const Input matrix{srcMant, srcQ};
    for (std::size_t i = 0; i < count; ++i) {
        for (std::size_t k = 0; k < size; ++k) rows[i].set(k, normalised(matrix[wide ? i * width + k : k * width + i]));
        for (std::size_t k = 0; k < count; ++k) turns[i].set(k, i == k ? fixedOne : fixedZero);
    }
    straighten(rows, values, turns, work.data());
    for (std::size_t i = 0; i < count; ++i) values.set(i, squareRoot(dot(rows[i], rows[i], size)));
    sortValues(values, rows, turns);
    normaliseRows(rows, values, work.data());
    if (!uMant || !uQ || !vtMant || !vtQ) return;

    const auto& [columns, others] = wide ? std::pair(turns, rows) : std::pair(rows, turns);
    for (std::size_t i = 0; i < count; ++i) {
        for (std::size_t k = 0; k < height; ++k) left.set(k * count + i, columns[i][k]);
        for (std::size_t k = 0; k < width; ++k) right.set(i * width + k, others[i][k]);
    }
}

// ---- Linear systems --------------------------------------------------------------------------

/// to += from * factor
static void add(Input from, Fix factor, Output to, std::size_t size)
{
    factor = normalised(factor); // a product keeps only its upper half
    for (std::size_t i = 0; i < size; ++i) to.set(i, to[i] + normalised(normalised(from[i]) * factor));
}

/// X = V * diagonal(1 / w) * transposed(U) * B. Singular values that are small beside their sum count as 0.
void zelSVBkSb_32s(s32 m, s32 n, const s32* wMant, const s16* wQ, s32 wStep, const s32* uMant, const s16* uQ, s32 uStride,
                   s32 uTransposed, const s32* vMant, const s16* vQ, s32 vStride, s32 vTransposed, const s32* bMant,
                   const s16* bQ, s32 bStride, s32 nb, s32* xMant, s16* xQ, s32 xStride, s32* bufMant, s16* bufQ)
{
    const std::size_t height = std::size_t(std::max(m, 0)), width = std::size_t(std::max(n, 0));
    const std::size_t columns = std::size_t(std::max(bMant ? nb : m, 0)), count = std::min(height, width);
    const auto rowOf = [](auto array, std::size_t i, std::ptrdiff_t stride) { return array.from(std::ptrdiff_t(i) * stride); };
    const auto vectorOf = [&](Input factor, std::size_t i, std::ptrdiff_t stride, bool isRow) {
        return isRow ? rowOf(factor, i, stride) : Input{factor.m + i, factor.q + i, stride};
    };
    const Output x{xMant, xQ};
    for (std::size_t i = 0; i < width; ++i)
        for (std::size_t k = 0; k < columns; ++k) rowOf(x, i, xStride).set(k, fixedZero);

    const Input values{wMant, wQ, wStep};
    Fix sum = fixedZero;
    for (std::size_t i = 0; i < count; ++i) sum = sum + values[i];
    const Fix least = normalised(sum * Fix{0x5087D800, 50}); // negligibleShare of it
    Fix single;                                              // a single column needs no buffer
    const Output buffer = columns == 1 ? Output{&single.m, &single.q} : Output{bufMant, bufQ};
    for (std::size_t i = 0; i < count; ++i) {
        if (!(magnitude(values[i]) > least)) continue;
        const Input u = vectorOf({uMant, uQ}, i, uStride, uTransposed), v = vectorOf({vMant, vQ}, i, vStride, vTransposed);
        for (std::size_t k = 0; k < columns; ++k) buffer.set(k, bMant ? fixedZero : normalised(u[k]));
        for (std::size_t t = 0; bMant && t < height; ++t) add(rowOf(Input{bMant, bQ}, t, bStride), u[t], buffer, columns);
        const Fix inverse = reciprocal(values[i]);
        for (std::size_t k = 0; k < columns; ++k) buffer.set(k, normalised(buffer[k] * inverse));
        for (std::size_t t = 0; t < width; ++t) add({buffer.m, buffer.q}, v[t], rowOf(x, t, xStride), columns);
    }
}
