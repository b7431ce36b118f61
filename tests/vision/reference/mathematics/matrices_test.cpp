// Singular values, linear systems and support vector machines, in both versions.
#include "tests/support/scarce_memory/scarce_memory.h"
#include "tests/support/versions.h"
#include "vision/core/helpers.h"
#include "vision/reference/mathematics/fixed.h"
#include "vision/reference/mathematics/linear.h"
#include <gtest/gtest.h>
#include <random>
#include <zel/zel.h>

using namespace zel;

/// Row by row.
struct Matrix {
    u32 height, width;
    std::vector<f32> elements = std::vector<f32>(height * width);
    f32* operator[](u32 y) { return &elements[y * width]; }
    const f32* operator[](u32 y) const { return &elements[y * width]; }
    f32* data() { return elements.data(); }
};

static Matrix noise(u32 height, u32 width)
{
    static std::minstd_rand random;
    Matrix matrix{height, width};
    for (f32& element : matrix.elements) element = f32(random() % 2000) / 1000 - 1;
    return matrix;
}

static Matrix operator*(const Matrix& a, const Matrix& b)
{
    Matrix product{a.height, b.width};
    for (u32 y = 0; y < a.height; ++y)
        for (u32 x = 0; x < b.width; ++x)
            for (u32 k = 0; k < a.width; ++k) product[y][x] += a[y][k] * b[k][x];
    return product;
}

static Matrix transposed(const Matrix& a)
{
    Matrix result{a.width, a.height};
    for (u32 y = 0; y < a.height; ++y)
        for (u32 x = 0; x < a.width; ++x) result[x][y] = a[y][x];
    return result;
}

static Matrix diagonal(u32 height, u32 width, const std::vector<f32>& values)
{
    Matrix result{height, width};
    for (u32 i = 0; i < values.size(); ++i) result[i][i] = values[i];
    return result;
}

static f32 distance(const Matrix& a, const Matrix& b)
{
    f32 most = 0;
    for (std::size_t i = 0; i < a.elements.size(); ++i) most = std::fmax(most, std::abs(a.elements[i] - b.elements[i]));
    return most;
}

static Matrix identity(u32 size) { return diagonal(size, size, std::vector(size, 1.f)); }

/// With a row twice, or as products of small whole numbers: then they are singular without any rounding.
static std::vector<Matrix> singularMatrices()
{
    std::vector<Matrix> all{{3, 3, {1, 2, 3, 4, 5, 6, 0, 0, 0}}, {3, 3, {-6, -4, 4, -12, -8, 8, -12, -8, 8}}};
    const auto whole = [](Matrix matrix) {
        for (f32& element : matrix.elements) element = std::round(4 * element);
        return matrix;
    };
    for (u32 i = 0; i < 600; ++i) {
        const u32 height = 2 + i % 5, width = 2 + i / 5 % 5, rank = 1 + i / 25 % (std::min(height, width) - 1);
        all.push_back(whole(noise(height, rank)) * whole(noise(rank, width)));
        Matrix repeating = noise(height, height);
        std::copy_n(repeating[0], height, repeating[1]);
        all.push_back(repeating);
    }
    return all;
}

/// For thin factors.
static void expectFactors(const Matrix& a, const Matrix& left, const std::vector<f32>& values, const Matrix& right)
{
    SCOPED_TRACE(testing::PrintToString(a.elements));
    const u32 count = u32(values.size());
    EXPECT_LE(distance(left * diagonal(count, count, values) * right, a), 1e-5f * std::ranges::max(values));
    EXPECT_LT(distance(transposed(left) * left, identity(count)), 2e-4f);
    EXPECT_LT(distance(right * transposed(right), identity(count)), 2e-4f);
}

TEST_HERE_AND_ON_DSP(Matrices, FallApartIntoRotationsAndSingularValues)
{
    const Matrix flat = noise(5, 1) * noise(1, 3), tall = noise(12, 9);
    const Matrix cases[] = {{4, 4},
                            diagonal(3, 3, {1, 0, 0}),
                            diagonal(2, 2, {0, -3}),
                            diagonal(1, 1, {-2}),
                            flat,
                            transposed(flat),
                            tall,
                            transposed(tall),
                            noise(8, 8),
                            noise(8, 9),
                            diagonal(9, 2, {1, 1})};
    enum Version { portable, simd, full };
    for (const Matrix& a : cases)
        for (const Version version : {portable, simd, full}) {
            SCOPED_TRACE(testing::Message() << a.height << " x " << a.width << ", version " << version);
            const u32 count = std::min(a.height, a.width), size = std::max(a.height, a.width);
            const u32 columns = version == full ? a.height : count, rows = version == full ? a.width : count;
            std::vector<f32> values(count);
            Matrix left{a.height, columns}, right{rows, a.width}, turns{count, count};
            Matrix work{version == full ? size : count, size};
            const auto decompose = [&](auto function, auto... option) {
                function(a.elements.data(), a.height, a.width, values.data(), left.data(), right.data(), work.data(),
                         turns.data(), option...);
            };
            if (version == full) decompose(zelSVDf32_v2C, 1);
            else decompose(tested(version == simd ? zelSVDf32V : zelSVDf32C));
            EXPECT_LT(distance(left * diagonal(columns, rows, values) * right, a), 1e-5f);
            EXPECT_LT(distance(transposed(left) * left, diagonal(columns, columns, std::vector(columns, 1.f))), 1e-5f);
            EXPECT_LT(distance(right * transposed(right), diagonal(rows, rows, std::vector(rows, 1.f))), 1e-5f);
            EXPECT_TRUE(version == simd || std::is_sorted(values.rbegin(), values.rend()));
        }
}

TEST(Matrices, HaveFactorsAtRightAnglesWhenSingular)
{
    for (const Matrix& a : singularMatrices())
        for (const auto decompose : {zelSVDf32C, zelSVDf32V}) {
            const u32 count = std::min(a.height, a.width);
            std::vector<f32> values(count);
            Matrix left{a.height, count}, right{count, a.width}, work = a, turns{count, count};
            decompose(a[0], a.height, a.width, values.data(), left.data(), right.data(), work.data(), turns.data());
            expectFactors(a, left, values, right);
        }
    const f32 exact[] = {1, 0, 0, 0x1p-30f}; // a small value that is no error of rounding
    f32 values[2], work[4];
    zelSVDf32C(exact, 2, 2, values, nullptr, nullptr, work, nullptr);
    EXPECT_EQ(values[1], 0x1p-30f);
}

TEST_HERE_AND_ON_DSP(Matrices, GiveSingularValuesAlone)
{
    const f32 matrix[] = {0, 2, 0, 3, 0, 0};
    for (const auto function : {zelSVDf32C, zelSVDf32V}) {
        f32 values[2], left = 5, right = 5, work[6];
        tested(function)(matrix, 2, 3, values, &left, &right, work, nullptr);
        EXPECT_EQ(values[0] * values[1], 6);
        EXPECT_EQ(left + right, 10);
    }
}

TEST_HERE_AND_ON_DSP(Matrices, SolveSquareSystems)
{
    for (const u32 size : {1, 3, 4, 9, 30}) {
        const Matrix wanted = noise(size, 1), root = noise(size, size);
        Matrix positive = transposed(root) * root;
        for (u32 i = 0; i < size; ++i) positive[i][i] += 1;
        Matrix mixed = positive; // symmetric, with negative pivots
        for (u32 i = 0; i < size; ++i) {
            mixed[size - 1][i] *= -1;
            mixed[i][size - 1] *= -1;
        }
        mixed[size - 1][size - 1] = -1;

        const auto expectSolution = [&](s32 status, Matrix a, auto solve) {
            Matrix b = a * wanted, x{size, 1};
            const std::vector<f32> given = b.elements;
            EXPECT_EQ(solve(a.data(), b.data(), x.data()), status);
            EXPECT_EQ(b.elements, given);
            EXPECT_LT(distance(x, wanted), 1e-3f) << size;
        };
        f32 work[30];
        u8 pivots[30];
        for (const auto solve : {zelSolveCholeskyf32C, zelSolveCholeskyf32V})
            expectSolution(1, positive, [&](f32* a, f32* b, f32* x) { return tested(solve)(a, b, work, size, x); });
        for (const auto solve : {zelSolveLDLf32C, zelSolveLDLf32V})
            expectSolution(1, mixed, [&](f32* a, f32* b, f32* x) { return tested(solve)(a, b, work, size, x); });
        for (const auto solve : {zelSolveLUf32C, zelSolveLUf32V})
            expectSolution(0, root, [&](f32* a, f32* b, f32* x) { return tested(solve)(a, b, size, pivots, x); });
    }
}

TEST_HERE_AND_ON_DSP(Matrices, RefuseSystemsWithoutSolution)
{
    const f32 b[] = {1, 1},
              matrices[][4] = {{1, 0, 0, 1e8f}, {1, 0, 0, 1e9f}, {0, 0, 0, 1}, {1, 2, 2, 1}, {std::nanf(""), 0, 0, 1}};
    const s32 cholesky[] = {1, 0, 0, 0, 0};
    for (u32 i = 0; i < std::size(matrices); ++i)
        for (const auto solve : {zelSolveCholeskyf32C, zelSolveCholeskyf32V}) {
            f32 a[4], work[2], x[2] = {7, 7};
            std::copy_n(matrices[i], 4, a);
            EXPECT_EQ(tested(solve)(a, b, work, 2, x), cholesky[i]) << i;
            EXPECT_EQ(x[0], cholesky[i] ? 1 : 7);
        }
    f32 zero[] = {0, 1, 1, 1}, same[] = {1, 2, 1, 2}, swapped[] = {0, 1, 1, 0}, right[] = {5, 6}, x[] = {7, 7}, work[2];
    u8 pivots[2];
    EXPECT_EQ(tested(zelSolveLDLf32C)(zero, b, work, 2, x), 0);
    EXPECT_EQ(tested(zelSolveLUf32C)(same, right, 2, pivots, x), 1);
    EXPECT_EQ(x[0] + x[1], 14);
    EXPECT_EQ(tested(zelSolveLUf32C)(swapped, right, 2, pivots, x), 0);
    EXPECT_EQ(std::tuple(pivots[0], pivots[1], x[0], x[1], right[0]), std::tuple(1, 1, 6, 5, 5));
    EXPECT_EQ(tested(zelSolveLUf32C)(nullptr, nullptr, 257, nullptr, nullptr), 1); // pivots are bytes
}

TEST_HERE_AND_ON_DSP(Matrices, SolveAnyShapeWithTheShortestSolution)
{
    const struct {
        s32 columns, rows;
        f32 a[6], b[3], x[3];
    } cases[] = {
        {2, 2, {2, 1, 1, 3}, {4, 7}, {1, 2}},
        {2, 3, {1, 0, 0, 1, 1, 1}, {1, 2, 3}, {1, 2}}, // too many equations
        {2, 3, {1, 0, 1, 0, 0, 1}, {1, 3, 5}, {2, 5}}, // that contradict each other
        {3, 1, {1, 2, 2}, {9}, {1, 2, 2}},             // too few
        {2, 2, {1, 1, 1, 1}, {4, 4}, {2, 2}},          // twice the same
        {2, 2, {0, 0, 0, 0}, {1, 1}, {0, 0}},
    };
    for (const auto& [columns, rows, a, b, expected] : cases) {
        f32 x[3] = {9, 9, 9};
        tested(zelSolvef32C)(a, columns, rows, b, x);
        for (s32 i = 0; i < 3; ++i) EXPECT_NEAR(x[i], i < columns ? expected[i] : 9, 1e-5) << columns << " x " << rows;
    }
    f32 x = 9;
    tested(zelSolvef32C)(&x, 1, 1, nullptr, &x);
    tested(zelSolvef32C)(&x, 0, 1, &x, &x);
    tested(zelSolvef32C)(&x, 1, -1, &x, &x);
    EXPECT_EQ(x, 9);
}

TEST(Matrices, SolveInThePlaceOfTheRightSide)
{
    const f32 a[] = {2, 1, 1, 3, 1, 0};
    f32 b[] = {4, 7, 1};
    zelSolvef32C(a, 2, 3, b, b);
    EXPECT_NEAR(b[0], 1, 1e-5);
    EXPECT_NEAR(b[1], 2, 1e-5);
}

/// A parabola through brightnesses, by columns of 1, x and x^2: these are millions of times as long as those.
TEST(Matrices, SolveWithUnknownsOfAnyUnit)
{
    constexpr s32 columns = 3, rows = 41;
    const f32 parabola[columns] = {20, 0.3f, 1e-4f};
    const auto at = [](const f32* p, f32 x) { return p[0] + p[1] * x + p[2] * x * x; };
    f32 a[rows * columns], b[rows], found[columns];
    for (s32 i = 0; i < rows; ++i) {
        const f32 x = 48 * f32(i);
        std::ranges::copy(std::array{1.f, x, x * x}, a + i * columns);
        b[i] = at(parabola, x);
    }
    zelSolvef32C(a, columns, rows, b, found);
    for (s32 i = 0; i < rows; ++i) EXPECT_NEAR(at(found, a[i * columns + 1]), b[i], 0.01);

    const f32 twice[] = {1, 1000, 1, 1000}, four[] = {4, 4}; // one equation, whatever the units
    zelSolvef32C(twice, 2, 2, four, found);
    EXPECT_NEAR(found[0], 4e-6, 1e-8); // the shortest solution
    EXPECT_NEAR(found[1], 4e-3, 1e-8);
}

/// A ball's height in late frames of a film: there, t^2, t and 1 differ by a millionth. The solution takes the place of the
/// heights, whichever request for memory is refused.
TEST(Matrices, SolveFarFromTheOriginOrNotAtAll)
{
    constexpr s32 rows = 15;
    std::vector<f32> a, heights;
    for (s32 i = 0; i < rows; ++i) {
        const f32 t = f32(2000 + i), fromMiddle = f32(i - rows / 2);
        a.insert(a.end(), {t * t, t, 1});
        heights.push_back(100 - 2 * fromMiddle * fromMiddle + 0.5f * f32(i % 2));
    }
    bool hasRefused = true;
    for (long granted = 0; hasRefused; ++granted) {
        std::vector<f32> x = heights;
        {
            const ScarceMemory memory(granted);
            zelSolvef32C(a.data(), 3, rows, x.data(), x.data());
            hasRefused = memory.hasRefused();
        }
        if (hasRefused) {
            EXPECT_EQ(x, heights) << "without request " << granted;
            continue;
        }
        for (s32 i = 0; i < rows; ++i) {
            const f64 t = 2000 + i;
            EXPECT_NEAR(x[0] * t * t + x[1] * t + x[2], heights[std::size_t(i)], 10) << i;
        }
    }
}

/// Places on a plane, counted from their middle. Only rounding puts them beside it, so the solution has to lie in the plane.
/// The values follow a slope, exactly or with noise and an offset.
TEST(Matrices, SolveOnAPlaneWithTheShortestSolution)
{
    constexpr s32 rows = 20;
    for (s32 slope = 1; slope <= 20; ++slope)
        for (const auto& [noise, offset] : {std::pair{0.f, 0.f}, {0.01f, 5.f}}) {
            const f32 tilt = 0.07f * f32(slope);
            f32 a[rows][3], b[rows], middle[3] = {}, x[3];
            for (s32 i = 0; i < rows; ++i) {
                const f32 u = 0.1f * f32(i % 5), v = 0.1f * f32(i / 5);
                std::ranges::copy(std::array{u, v, 0.6f + u + tilt * v}, a[i]);
                for (s32 k = 0; k < 3; ++k) middle[k] += a[i][k] / rows;
            }
            for (s32 i = 0; i < rows; ++i) {
                for (s32 k = 0; k < 3; ++k) a[i][k] -= middle[k];
                b[i] = a[i][0] + noise * f32(i * i % 7) + offset;
            }
            zelSolvef32C(a[0], 3, rows, b, x);
            EXPECT_NEAR(x[0] + tilt * x[1] - x[2], 0, 1e-3) << "tilt " << tilt << ", offset " << offset;
        }
}

TEST_HERE_AND_ON_DSP(Matrices, SolveAtAnyScale)
{
    f32 x[2];
    for (const f32 s : {1e-30f, 1e-15f, 1e-10f, 1e10f, 1e15f, 1e30f}) {
        const f32 a[] = {2 * s, s, s, 3 * s}, b[] = {4 * s, 7 * s};
        tested(zelSolvef32C)(a, 2, 2, b, x);
        EXPECT_NEAR(x[0], 1, 1e-5) << s;
        EXPECT_NEAR(x[1], 2, 1e-5) << s;
    }
    for (const f32 noNumber : {NAN, INFINITY}) {
        const f32 a[] = {noNumber, 1, 1, 3}, b[] = {3, 4};
        tested(zelSolvef32C)(a, 2, 2, b, x);
        EXPECT_TRUE(std::isnan(x[0]) && std::isnan(x[1])) << noNumber;
    }
}

// ---- Fixed point -----------------------------------------------------------------------------

TEST(Matrices, CalculateInFixedPoint)
{
    constexpr s64 one = 1;
    const struct {
        s32 value;
        s16 steps;
        s64 reciprocal;
        u16 shift;
    } cases[] = {{3, 4, (one << 32) / 3 - 2, 29},
                 {100, 4, (one << 37) / 100, 24},
                 {-5, 4, -((one << 33) / 5 + 2), 28},
                 {7, 5, (one << 33) / 7, 28},
                 {1, 5, 0x7FFFFFFF, 30},
                 {1 << 30, 5, 0x7FFFFFFF, 0},
                 {-1, 5, -(1 << 30) - 9, 31},
                 {-(1 << 30), 5, -(1 << 30) - 9, 1},
                 {0x7FFFFFFF, 5, (1 << 30) + 9, 0},
                 {0, 5, 0, 77},
                 {-9, 0, -0x55555555, 27}};
    for (const auto& [value, steps, reciprocal, expectedShift] : cases) {
        u16 shift = 77;
        EXPECT_EQ(invert_newton_64(value, steps, &shift), reciprocal) << value;
        EXPECT_EQ(shift, expectedShift) << value;
    }
    const auto expect = [](Fix result, s32 m, s16 q) { EXPECT_EQ(std::pair(result.m, result.q), std::pair(m, q)); };
    expect(fixedOne + fixedOne, 0x40000000, 29);
    expect(fixedOne + Fix{-0x40000000, 30}, 0, 127);
    expect(fixedOne + Fix{0x7FFFFFFF, 62}, 0x40000000, 30);
    expect(fixedZero + Fix{0x40000000, 62}, 0x40000000, 62);
    expect(Fix{std::numeric_limits<s32>::min(), 31} * Fix{std::numeric_limits<s32>::min(), 31}, 0x40000000, 30);
    expect(Fix{0x40000003, 30} * fixedOne, 0x10000000, 28);
    expect(squareRoot({2, 0}), 0x5A827A00, 30);
    expect(squareRoot({0x40000000, 29}), 0x5A827A00, 30);
}

/// Fixed-point numbers, with one more behind the end that stays as it is.
struct FixNumbers {
    explicit FixNumbers(std::size_t count) : m(count + 1, 77), q(count + 1, 77) {}
    explicit FixNumbers(const Matrix& matrix, bool isNormalised = true, s16 fraction = 24) : FixNumbers(matrix.elements.size())
    {
        for (std::size_t i = 0; i < matrix.elements.size(); ++i) {
            const Fix given{s32(std::ldexp(matrix.elements[i], fraction)), fraction};
            const Fix element = isNormalised ? normalised(given) : given;
            m[i] = element.m;
            q[i] = element.q;
        }
    }
    Matrix asMatrix(u32 height, u32 width) const
    {
        EXPECT_EQ(std::pair(m.back(), q.back()), std::pair(77, s16(77)));
        Matrix matrix{height, width};
        for (u32 i = 0; i < height * width; ++i) matrix.elements[i] = f32(std::ldexp(m[i], -q[i]));
        return matrix;
    }
    std::vector<s32> m;
    std::vector<s16> q;
};

TEST(Matrices, FallApartInFixedPoint)
{
    const Matrix flat = noise(5, 1) * noise(1, 3), tall = noise(12, 9);
    const Matrix cases[] = {{4, 4},
                            diagonal(3, 3, {1, 0, 0}),
                            diagonal(3, 3, {2, 3, 1}),
                            diagonal(1, 1, {-2}),
                            flat,
                            transposed(flat),
                            tall,
                            transposed(tall),
                            noise(8, 8),
                            noise(9, 1),
                            diagonal(2, 2, {0x1p-20f, 0x1p-20f})};
    for (const Matrix& a : cases) {
        SCOPED_TRACE(testing::Message() << a.height << " x " << a.width);
        const FixNumbers source(a);
        FixNumbers w(a.width), u(a.height * a.width), vt(a.width * a.width);
        zelSVDs32C(source.m.data(), source.q.data(), a.height, a.width, w.m.data(), w.q.data(), u.m.data(), u.q.data(),
                   vt.m.data(), vt.q.data());
        const u32 count = std::min(a.height, a.width);
        std::vector<f32> values = w.asMatrix(1, a.width).elements, ones(count, 1);
        values.resize(count);
        const Matrix right = vt.asMatrix(a.width, a.width);
        Matrix left = u.asMatrix(a.height, a.width), rows{count, a.width}; // as many as there are values
        left.width = count;
        std::copy_n(right.elements.begin(), count * a.width, rows.data());
        EXPECT_TRUE(std::is_sorted(values.rbegin(), values.rend()));
        EXPECT_LT(distance(left * diagonal(count, a.width, values) * right, a), 1e-6f * std::max(values[0], 0x1p-20f));
        EXPECT_LT(distance(transposed(left) * left, diagonal(count, count, ones)), 1e-5f);
        EXPECT_LT(distance(rows * transposed(rows), diagonal(count, count, ones)), 1e-5f);
    }
}

TEST(Matrices, HaveFactorsAtRightAnglesWhenSingularInFixedPoint)
{
    for (const Matrix& a : singularMatrices()) {
        const FixNumbers source(a);
        FixNumbers w(a.width), u(a.height * a.width), vt(a.width * a.width);
        zelSVDs32C(source.m.data(), source.q.data(), a.height, a.width, w.m.data(), w.q.data(), u.m.data(), u.q.data(),
                   vt.m.data(), vt.q.data());
        const u32 count = std::min(a.height, a.width);
        expectFactors(a, u.asMatrix(a.height, count), w.asMatrix(1, count).elements, vt.asMatrix(count, a.width));
    }
}

static void solveInFixedPoint(const FixNumbers& source, const FixNumbers& b)
{
    FixNumbers w(2), u(6), vt(4), x(6), work(3);
    zelSVDs32C(source.m.data(), source.q.data(), 3, 2, w.m.data(), w.q.data(), u.m.data(), u.q.data(), vt.m.data(),
               vt.q.data());
    const auto solve = [&](bool hasB, s32 columns) {
        zelSVBkSb_32s(3, 2, w.m.data(), w.q.data(), 1, u.m.data(), u.q.data(), 2, 0, vt.m.data(), vt.q.data(), 2, 1,
                      hasB ? b.m.data() : nullptr, hasB ? b.q.data() : nullptr, 2, columns, x.m.data(), x.q.data(), 3,
                      columns == 1 ? nullptr : work.m.data(), columns == 1 ? nullptr : work.q.data());
        return x.asMatrix(2, 3);
    };
    Matrix result = solve(true, 1);
    EXPECT_LT(distance({2, 1, {result[0][0], result[1][0]}}, {2, 1, {1, -1}}), 1e-6f);
    result = solve(true, 2);
    EXPECT_LT(distance({2, 2, {result[0][0], result[0][1], result[1][0], result[1][1]}}, {2, 2, {1, 1, -1, 1}}), 1e-6f);
    EXPECT_LT(distance(solve(false, 0), {2, 3, {-4 / 3.f, -1 / 3.f, 2 / 3.f, 13 / 12.f, 1 / 3.f, -5 / 12.f}}), 1e-6f);
}

/// However many of their bits the numbers use.
TEST(Matrices, SolveInFixedPoint)
{
    const Matrix source{3, 2, {1, 2, 3, 4, 5, 6}}, b{3, 2, {-1, 3, -1, 7, -1, 11}};
    solveInFixedPoint(FixNumbers(source), FixNumbers(b));
    for (const s16 fraction : {0, 8}) solveInFixedPoint(FixNumbers(source, false, fraction), FixNumbers(b, false, fraction));
}

// ---- Support vector machines -----------------------------------------------------------------

TEST_HERE_AND_ON_DSP(Matrices, CompareWithSupportVectors)
{
    const Matrix support = noise(7, 13), vectors = noise(3, 13), coefficients = noise(7, 1);
    using Similarity = f64(f64 product, f64 distance);
    const struct {
        zelSVMKernelType type;
        s32 degree;
        f32 tolerance;
        Similarity* similarity;
    } kernels[] = {{ZELVI_SVM_LINEAR, 0, 1e-5f, [](f64 product, f64) { return product; }},
                   {ZELVI_SVM_POLYNOMIAL, 5, 1e-4f, [](f64 product, f64) { return std::pow(0.5 * product + 0.25, 5); }},
                   {ZELVI_SVM_POLYNOMIAL, -1, 1e-5f, [](f64, f64) { return 1.; }},
                   {ZELVI_SVM_RBF, 0, 1e-5f, [](f64, f64 distance) { return std::exp(-0.5 * distance); }},
                   {ZELVI_SVM_SIGMOID, 0, 1e-5f, [](f64 product, f64) { return std::tanh(0.5 * product + 0.25); }}};
    for (const auto& [type, degree, tolerance, similarity] : kernels)
        for (const auto predict : {zelSVMPredict2Classf32C, zelSVMPredict2Classf32V, zelSVMPredict2Classf32}) {
            const u32 stride = predict == zelSVMPredict2Classf32 ? 0 : 13 * 4;
            f32 confidence[3];
            EXPECT_EQ(tested(predict)(type, degree, 0.5f, 0.25f, support[0], 13, 7, stride, coefficients[0], 2, vectors[0], 3,
                                      stride, confidence),
                      ZELVI_SUCCESS);
            for (u32 v = 0; v < 3; ++v) {
                f64 expected = -2;
                for (u32 s = 0; s < 7; ++s) {
                    f64 product = 0, distance = 0;
                    for (u32 i = 0; i < 13; ++i) {
                        const f64 a = vectors[v][i], b = support[s][i];
                        product += a * b;
                        distance += (a - b) * (a - b);
                    }
                    expected += coefficients[s][0] * similarity(product, distance);
                }
                EXPECT_NEAR(confidence[v], expected, tolerance) << type;
            }
        }
}

TEST(Matrices, CompareWithAnyNumberOfSupportVectors)
{
    // Sums of small whole numbers are exact in any order, and only one support vector counts at a time.
    constexpr u32 most = 9, pitch = 11;
    f32 support[most * pitch], vector[most];
    for (u32 i = 0; i < std::size(support); ++i) support[i] = f32(i * i % 13) - 6;
    for (u32 i = 0; i < most; ++i) vector[i] = f32(i) - 3;
    for (const zelSVMKernelType type : {ZELVI_SVM_LINEAR, ZELVI_SVM_POLYNOMIAL, ZELVI_SVM_RBF, ZELVI_SVM_SIGMOID})
        for (const u32 length : {1, 3, 4, 6, 9})
            for (const u32 count : {1u, 4u, 7u, most})
                for (u32 chosen = 0; chosen < count; ++chosen) {
                    f32 coefficients[most] = {}, expected = 0, result = 1;
                    coefficients[chosen] = 1;
                    zelSVMPredict2Classf32C(type, 3, 0.01f, 0.25f, support, length, count, 4 * pitch, coefficients, 0, vector,
                                            1, 4 * length, &expected);
                    zelSVMPredict2Classf32V(type, 3, 0.01f, 0.25f, support, length, count, 4 * pitch, coefficients, 0, vector,
                                            1, 4 * length, &result);
                    EXPECT_EQ(result, expected) << type << ", length " << length << ", " << chosen << " of " << count;
                }
}

TEST_HERE_AND_ON_DSP(Matrices, KeepSimilaritiesInTheirLimits)
{
    const f32 one = 1;
    const struct {
        u32 type;
        f32 gamma, vector, expected;
    } cases[] = {{ZELVI_SVM_RBF, 1, 1, 1},        {ZELVI_SVM_RBF, 1e9f, 3, 0x1p-126f}, {ZELVI_SVM_SIGMOID, 1, 0, 0},
                 {ZELVI_SVM_SIGMOID, 1, -45, -1}, {ZELVI_SVM_SIGMOID, 1, -60, -1},     {ZELVI_SVM_SIGMOID, 1, 60, 1}};
    for (const auto& [type, gamma, vector, expected] : cases) {
        f32 confidence;
        tested(zelSVMPredict2Classf32C)(type, 0, gamma, 0, &one, 1, 1, 4, &one, 0, &vector, 1, 4, &confidence);
        EXPECT_NEAR(confidence, expected, 1e-4 * std::abs(expected)) << type << ' ' << vector;
    }
    f32 confidence = 7;
    EXPECT_EQ(tested(zelSVMPredict2Classf32C)(4, 0, 1, 0, &one, 1, 1, 4, &one, 0, &one, 1, 4, &confidence),
              ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(confidence, 7);
    EXPECT_EQ(tested(zelSVMPredict2Classf32C)(0, 0, 1, 0, &one, 1, 0, 4, &one, 3, &one, 1, 4, &confidence), ZELVI_SUCCESS);
    EXPECT_EQ(confidence, -3);
}

using MatricesInTwoVersions = Versions;
TEST_F(MatricesInTwoVersions, Multiply)
{
    SAME(zelMatrixMultiplys8s32, a, w, h, stride(a), b(h + 2, w), h + 2, stride(b), d(h + 2, h), stride(d));
    SAME(zelMatrixMultiplyf32, a, w, h, stride(a), b(h + 2, w), h + 2, stride(b), d(h + 2, h), stride(d));
}

TEST(Matrices, TakeThePlaceOfAFactor)
{
    for (const u32 size : {1, 3, 4, 16})
        for (const auto multiply : {zelMatrixMultiplyf32C, zelMatrixMultiplyf32V}) {
            const Matrix a = noise(size, size), b = noise(size, size), product = a * b;
            Matrix first = a, second = b;
            const u32 stride = 4 * size;
            multiply(first[0], size, size, stride, b[0], size, stride, first[0], stride);
            multiply(a[0], size, size, stride, second[0], size, stride, second[0], stride);
            EXPECT_LT(distance(first, product), 1e-5f) << size;
            EXPECT_LT(distance(second, product), 1e-5f) << size;
        }
    s8 bytes[16] = {1, 2, 3, 4, -5, 6, 7, 8}; // two rows of two, where the words of the product go
    zelMatrixMultiplys8s32C(bytes, 2, 2, 2, bytes + 4, 2, 2, reinterpret_cast<s32*>(bytes), 8);
    const s32 product[] = {1 * -5 + 2 * 7, 1 * 6 + 2 * 8, 3 * -5 + 4 * 7, 3 * 6 + 4 * 8};
    EXPECT_EQ(std::memcmp(bytes, product, sizeof product), 0);
}

/// A single float would lose a part of each summand.
TEST(Matrices, AddUpMillionsOfProducts)
{
    const u32 n = 1000000;
    const std::vector<f32> white(n, 255);
    const f64 expected = 255.0 * 255 * n;
    f32 product = 0;
    zelMatrixMultiplyf32C(white.data(), n, 1, 4 * n, white.data(), 1, 4, &product, 4);
    EXPECT_NEAR(product, expected, 1e-4 * expected);
}
