// Singular values and linear systems, in both versions.
#include "vision/core/helpers.h"
#include "vision/reference/linear.h"
#include <gtest/gtest.h>
#include <random>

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

TEST(Matrices, FallApartIntoRotationsAndSingularValues)
{
    const Matrix flat = noise(5, 1) * noise(1, 3), tall = noise(12, 9);
    const Matrix cases[] = {{4, 4}, diagonal(3, 3, {1, 0, 0}), diagonal(2, 2, {0, -3}), diagonal(1, 1, {-2}), flat,
                            transposed(flat), tall, transposed(tall), noise(8, 8), noise(8, 9), diagonal(9, 2, {1, 1})};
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
            else decompose(version == simd ? zelSVDf32V : zelSVDf32C);
            EXPECT_LT(distance(left * diagonal(columns, rows, values) * right, a), 1e-5f);
            EXPECT_LT(distance(transposed(left) * left, diagonal(columns, columns, std::vector(columns, 1.f))), 1e-5f);
            EXPECT_LT(distance(right * transposed(right), diagonal(rows, rows, std::vector(rows, 1.f))), 1e-5f);
            EXPECT_TRUE(version == simd || std::is_sorted(values.rbegin(), values.rend()));
        }
}

TEST(Matrices, GiveSingularValuesAlone)
{
    const f32 matrix[] = {0, 2, 0, 3, 0, 0};
    for (const auto function : {zelSVDf32C, zelSVDf32V}) {
        f32 values[2], left = 5, right = 5, work[6];
        function(matrix, 2, 3, values, &left, &right, work, nullptr);
        EXPECT_EQ(values[0] * values[1], 6);
        EXPECT_EQ(left + right, 10);
    }
}

TEST(Matrices, SolveSquareSystems)
{
    for (const u32 size : {1, 3, 4, 9, 30}) {
        const Matrix wanted = noise(size, 1), root = noise(size, size);
        Matrix positive = transposed(root) * root;
        for (u32 i = 0; i < size; ++i) positive[i][i] += 1;
        Matrix mixed = positive;   // symmetric, with negative pivots
        for (u32 i = 0; i < size; ++i) mixed[size - 1][i] *= -1, mixed[i][size - 1] *= -1;
        mixed[size - 1][size - 1] = -1;

        const auto expectSolution = [&](s32 status, Matrix a, auto solve) {
            Matrix b = a * wanted, x{size, 1};
            const std::vector<f32> given = b.elements;
            EXPECT_EQ(solve(a.data(), b.data(), x.data()), status);
            EXPECT_EQ(b.elements, given);
            EXPECT_LT(distance(x, wanted), 3e-4f) << size;
        };
        f32 work[30];
        u8 pivots[30];
        for (const auto solve : {zelSolveCholeskyf32C, zelSolveCholeskyf32V})
            expectSolution(1, positive, [&](f32* a, f32* b, f32* x) { return solve(a, b, work, size, x); });
        for (const auto solve : {zelSolveLDLf32C, zelSolveLDLf32V})
            expectSolution(1, mixed, [&](f32* a, f32* b, f32* x) { return solve(a, b, work, size, x); });
        for (const auto solve : {zelSolveLUf32C, zelSolveLUf32V})
            expectSolution(0, root, [&](f32* a, f32* b, f32* x) { return solve(a, b, size, pivots, x); });
    }
}

TEST(Matrices, RefuseSystemsWithoutSolution)
{
    const f32 b[] = {1, 1}, matrices[][4] = {
        {1, 0, 0, 1e8f}, {1, 0, 0, 1e9f}, {0, 0, 0, 1}, {1, 2, 2, 1}, {std::nanf(""), 0, 0, 1}};
    const s32 cholesky[] = {1, 0, 0, 0, 0};
    for (u32 i = 0; i < std::size(matrices); ++i)
        for (const auto solve : {zelSolveCholeskyf32C, zelSolveCholeskyf32V}) {
            f32 a[4], work[2], x[2] = {7, 7};
            std::copy_n(matrices[i], 4, a);
            EXPECT_EQ(solve(a, b, work, 2, x), cholesky[i]) << i;
            EXPECT_EQ(x[0], cholesky[i] ? 1 : 7);
        }
    f32 zero[] = {0, 1, 1, 1}, same[] = {1, 2, 1, 2}, swapped[] = {0, 1, 1, 0}, right[] = {5, 6}, x[] = {7, 7}, work[2];
    u8 pivots[2];
    EXPECT_EQ(zelSolveLDLf32C(zero, b, work, 2, x), 0);
    EXPECT_EQ(zelSolveLUf32C(same, right, 2, pivots, x), 1);
    EXPECT_EQ(x[0] + x[1], 14);
    EXPECT_EQ(zelSolveLUf32C(swapped, right, 2, pivots, x), 0);
    EXPECT_EQ(std::tuple(pivots[0], pivots[1], x[0], x[1], right[0]), std::tuple(1, 1, 6, 5, 5));
    EXPECT_EQ(zelSolveLUf32C(nullptr, nullptr, 257, nullptr, nullptr), 1);   // pivots are bytes
}

TEST(Matrices, SolveAnyShapeWithTheShortestSolution)
{
    const struct { s32 columns, rows; f32 a[6], b[3], x[3]; } cases[] = {
        {2, 2, {2, 1, 1, 3}, {4, 7}, {1, 2}},
        {2, 3, {1, 0, 0, 1, 1, 1}, {1, 2, 3}, {1, 2}},            // too many equations
        {2, 3, {1, 0, 1, 0, 0, 1}, {1, 3, 5}, {2, 5}},            // that contradict each other
        {3, 1, {1, 2, 2}, {9}, {1, 2, 2}},                        // too few
        {2, 2, {1, 1, 1, 1}, {4, 4}, {2, 2}},                     // twice the same
        {2, 2, {0, 0, 0, 0}, {1, 1}, {0, 0}},
    };
    for (const auto& [columns, rows, a, b, expected] : cases) {
        f32 x[3] = {9, 9, 9};
        zelSolvef32C(a, columns, rows, b, x);
        for (s32 i = 0; i < 3; ++i) EXPECT_NEAR(x[i], i < columns ? expected[i] : 9, 1e-5) << columns << " x " << rows;
    }
    f32 x = 9;
    zelSolvef32C(&x, 1, 1, nullptr, &x), zelSolvef32C(&x, 0, 1, &x, &x), zelSolvef32C(&x, 1, -1, &x, &x);
    EXPECT_EQ(x, 9);
}
