// Pixels less the mean of the window around them, and divided by its standard deviation if wanted.
#include "vision/reference/filters/local_box.h"
#include "zel/zel_arith.h"

using namespace zel;

/// Rounds halves up.
extern "C" zelStatus zelNormalizeLocalBoxu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 patchWidth,
                                             u32 patchHeight, u32 useStdDev, s8* dst, u32 dstStride)
{
    if (!patchWidth || !patchHeight) return ZELVI_ERROR_BAD_PARAMETER;
    if (!srcWidth || !srcHeight) return ZELVI_SUCCESS;
    const SumTable<u32> sums(srcWidth, srcHeight);
    const SumTable<u64> squares(srcWidth, srcHeight);
    if (!sums || !squares) return ZELVI_ERROR_NO_MEMORY;
    sums.writeZeros();
    squares.writeZeros();
    zelIntegrateImageu8u64(src, srcWidth, srcHeight, srcStride, sums.behindZeros(), squares.behindZeros(), sums.stride(),
                           squares.stride());
    normalizeBytes({src, srcStride}, {patchWidth, srcWidth}, {patchHeight, srcHeight}, sums, useStdDev ? &squares : nullptr,
                   {dst, dstStride}, [](f32 v) { return clampTo<s8>(s32(std::floor(v + 0.5f))); });
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelNormalizeLocalBoxu8C, zelNormalizeLocalBoxu8V)

// ---- Floats ----------------------------------------------------------------------------------
// Tables over the whole image won't do here: the differences of their large sums lose the digits of a window. The columns are
// cut into blocks in the same way as ColumnSums does it with the rows.

namespace {

/// The number of pixels of a window, below 2^32.
struct WindowSize {
    explicit WindowSize(f64 pixels) : pixels(pixels), reciprocal(1 / pixels) {}

    /// An exact division takes long. The product with the reciprocal is off by little more than its last digit. What is left
    /// then of the sum is exact, and corrects it to the same quotient. There is nothing to correct in a 0 or an infinite
    /// number.
    friend f64 operator/(f64 sum, WindowSize n)
    {
#ifdef FP_FAST_FMA
        const f64 quotient = sum * n.reciprocal, left = std::fma(-n.pixels, quotient, sum);
        const f64 corrected = std::fma(left, n.reciprocal, quotient);
        return std::abs(left) > 0 ? corrected : quotient;
#else
        return sum / n.pixels;
#endif
    }

    f64 pixels, reciprocal;
};

/// What is added up over a window to take its mean from a pixel.
struct Values {
    static Values of(f64 pixel) { return {pixel}; }
    friend Values operator+(Values a, Values b) { return {a.sum + b.sum}; }

    f32 normalized(f32 pixel, WindowSize n) const { return f32(pixel - sum / n); }

    f64 sum;
};

/// The same to divide by its standard deviation, too.
struct ValuesAndSquares {
    static ValuesAndSquares of(f64 pixel) { return {pixel, pixel * pixel}; }
    friend ValuesAndSquares operator+(ValuesAndSquares a, ValuesAndSquares b) { return {a.sum + b.sum, a.squares + b.squares}; }

    f32 normalized(f32 pixel, WindowSize n) const
    {
        const f64 mean = sum / n, spread = squares - sum * mean;
        const f32 inDeviations = f32((pixel - mean) * std::sqrt((n.pixels - 1) / spread));
        return spread <= 0 ? 0 : inDeviations;
    }

    f64 sum, squares;
};

} // namespace

/// windows[x] is the sum of `length` columns from x on, for x below `count`. Reads up to two blocks more than that, and writes
/// up to one more.
template <class Sums> static void sumAcross(const Sums* columns, std::size_t length, std::size_t count, Sums* windows)
{
    for (std::size_t block = 0; block < count; block += length) {
        Sums end{}, beginning{};
        for (std::size_t x = block + length; x-- > block;) {
            end = end + columns[x];
            windows[x] = end;
        }
        for (std::size_t x = block + 1; x < block + length; ++x) {
            beginning = beginning + columns[x + length - 1];
            windows[x] = windows[x] + beginning;
        }
    }
}

/// Reads each row before it writes it, so the destination may be the source.
template <class Sums>
static zelStatus normalizeFloats(Plane<const f32> src, WindowSide columns, WindowSide rows, Plane<f32> dst)
{
    const std::size_t width = columns.size, length = columns.before + columns.onwards, padded = width + 2 * length;
    ColumnSums<Sums> down(rows, width);
    const Scratch<Sums> columnSums(padded), windows(padded);
    if (!down || !columnSums || !windows) return ZELVI_ERROR_NO_MEMORY;
    std::fill_n(columnSums.data(), padded, Sums{});

    down.forEachRow(src, &columnSums[columns.before], [&](std::size_t y) {
        sumAcross(columnSums.data(), length, width, windows.data());
        const f64 windowRows = f64(rows.count(y));
        const f32* const pixels = src.row(y);
        f32* const out = dst.row(y);
        forEachWindow(columns, [=, sums = windows.data()](std::size_t x, std::size_t first, std::size_t end) {
            out[x] = sums[x].normalized(pixels[x], WindowSize(windowRows * f64(end - first)));
        });
    });
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelNormalizeLocalBoxf32C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 patchWidth,
                                              u32 patchHeight, u32 useStdDev, f32* dst, u32 dstStride)
{
    if (!patchWidth || !patchHeight) return ZELVI_ERROR_BAD_PARAMETER;
    if (!srcWidth || !srcHeight) return ZELVI_SUCCESS;
    const auto normalize = useStdDev ? normalizeFloats<ValuesAndSquares> : normalizeFloats<Values>;
    return normalize({src, srcStride}, {patchWidth, srcWidth}, {patchHeight, srcHeight}, {dst, dstStride});
}
ZEL_SAME(zelNormalizeLocalBoxf32C, zelNormalizeLocalBoxf32V)
