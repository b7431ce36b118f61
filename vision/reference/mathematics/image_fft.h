// The spectrum of an image, and back: rows, then columns, of each as many at a time as a Number has lanes.
#pragma once
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/fft.h"

namespace zel {

template <class F> One collect(One, F f) { return {f(0)}; } // f of each lane
inline One raised(One a, s32 bits) { return {clampTo<s32>(s64{a.value} * (s64{1} << bits))}; }
/// The lowest and the highest of 0 and some numbers.
template <class Number> class Extremes;
template <> class Extremes<One> {
public:
    void include(One number)
    {
        lowest_ = std::min(lowest_, number.value);
        highest_ = std::max(highest_, number.value);
    }
    s32 lowest() const { return lowest_; }
    s32 highest() const { return highest_; }

private:
    s32 lowest_ = 0, highest_ = 0;
};
inline void transpose(Complex<One> (&)[1]) {}
inline void storeSpectrum(f32* to, Complex<One> x, f32 scale)
{
    to[0] = f32(x.re.value) * scale;
    to[1] = f32(x.im.value) * scale;
}
template <class T> void storePixels(T* to, One x, u32) { *to = clampTo<T>(x.value); }

inline bool isLength(u32 count, u32 least) { return std::has_single_bit(count) && count >= least && count <= longest; }

/// How many bits the sum of a whole image leaves free.
template <class T> s32 spareBits(u32 width, u32 height)
{
    return (sizeof(T) == 1 ? 23 : 15) - std::countr_zero(width) - std::countr_zero(height);
}
/// The same for an image whose magnitudes have this sum.
inline s32 spareBits(u64 sumOfMagnitudes) { return 30 - s32(std::bit_width(sumOfMagnitudes)); }

/// The way back ends with pixels that have so many bits behind the point.
template <class T> inline constexpr s32 bitsOfPixels = sizeof(T) == 1 ? 22 : 14;

/// How many Numbers a row fills.
template <class Number> u32 blocksOf(u32 width) { return (width + Number::lanes - 1) / Number::lanes; }

/// Moves rows that lie side by side into columns that do. place(i) is the height at which row i goes.
template <class Number, class Place>
void storeRows(const Complex<Number>* rows, u32 count, Complex<Number>* columns, u32 blocks, std::size_t height, s32 bits,
               Place place)
{
    for (u32 block = 0; block < blocks; ++block) {
        Complex<Number> square[Number::lanes];
        std::copy_n(rows + block * Number::lanes, Number::lanes, square);
        transpose(square);
        for (u32 i = 0; i < std::min(count, Number::lanes); ++i) columns[block * height + place(i)] = shifted(square[i], bits);
    }
}

/// The right half of a real image's spectrum is the left one, turned by half a turn and conjugated.
inline void mirrorSpectrum(Plane<f32> dst, u32 width, u32 height)
{
    for (u32 y = 0; y < height; ++y) {
        const f32* const from = dst.row(y);
        f32* const to = dst.row(y ? height - y : 0) + 2 * width;
        for (std::ptrdiff_t x = 1; x < width / 2; ++x) {
            to[-2 * x] = from[2 * x];
            to[-2 * x + 1] = -from[2 * x + 1];
        }
    }
}

/// Writes `width` complex numbers a row. `spare` is how many bits the sum of the image's magnitudes leaves free.
template <class Number, class T> zelStatus forward(Plane<const T> src, u32 width, u32 height, Plane<f32> dst, s32 spare)
{
    constexpr u32 lanes = Number::lanes;
    if (!isLength(width, 4) || !isLength(height, 1)) return ZELVI_ERROR_BAD_PARAMETER;
    const u32 blocks = width / 2 / lanes + 1; // half of the columns and one. The others mirror them
    Scratch<Complex<Number>> work(blocks * lanes), columns(std::size_t(blocks) * height);
    if (!work || !columns) return ZELVI_ERROR_NO_MEMORY;
    Complex<Number>* const row = work.data();
    std::fill_n(row, blocks * lanes, Complex<Number>{});

    // Pixels get as many low bits as there is room for. In a large image there is room in the rows only.
    const s32 bits = spare < 0 ? spareBits<T>(width, 1) : std::min(spare, 15);
    const auto across = reversedOrder(width / 2), down = reversedOrder(height);
    for (u32 y = 0; y < height; y += lanes) {
        const T* rows[lanes];
        for (u32 i = 0; i < lanes; ++i) rows[i] = src.row(std::min(y + i, height - 1));
        const auto pixels = [&](u32 x) { return collect(Number(), [&](u32 lane) { return s32(rows[lane][x]) << bits; }); };
        for (u32 i = 0; i < width / 2; ++i) row[across[i]] = {pixels(2 * i), pixels(2 * i + 1)};
        transform(row, width / 2);
        split(row, width);
        storeRows(row, height - y, columns.data(), blocks, height, spare < 0 ? bits - spare : 0,
                  [&](u32 i) { return down[y + i]; });
    }
    const f32 scale = std::ldexp(1.0f, std::max(-spare, 0));
    for (u32 block = 0; block < blocks; ++block) {
        Complex<Number>* const column = columns.data() + std::size_t(block) * height;
        transform(column, height);
        for (u32 y = 0; y < height; ++y)
            storeSpectrum(dst.row(y) + 2 * block * lanes, shifted(column[y], spare < 0 ? 0 : bits), scale);
    }
    mirrorSpectrum(dst, width, height);
    return ZELVI_SUCCESS;
}

/// Whether numbers may have reached the end of 32 bits within a transform and spoilt others, by the values behind it.
///
/// Numbers on the way are means of those values, or half the difference of two means. A mean at the end leaves a value there. A
/// difference gets there only if values lie 2^32 apart, or less by the root of 2 when it has been turned since: one part may
/// then have been as large as the whole number.
template <class Number> bool mayHaveSaturated(const Extremes<Number>& values)
{
    constexpr s32 end = 2146700000;      // 2^31, less what rounding may take away
    constexpr s64 farApart = 3036000000; // 2^32 / sqrt(2), likewise
    const s32 lowest = values.lowest(), highest = values.highest();
    return lowest <= -end || highest >= end || s64{highest} - lowest >= farApart;
}

/// The way back from the upper half of the spectrum, at a scale that leaves out the last `lost` bits. `row` has room for a row
/// and for a column, `columns` for all columns. False if the scale is too large for an image of bytes, by the values behind the
/// transforms of the rows and among the pixels. Images of words aren't watched: their callers see to it that they fit.
template <class Number, class T>
bool inverseAtScale(Plane<const f32> src, u32 width, u32 height, s32 lost, Complex<Number>* row, Complex<Number>* columns,
                    Plane<T> dst)
{
    constexpr u32 lanes = Number::lanes;
    const u32 blocks = blocksOf<Number>(width), half = height / 2;
    std::fill_n(row, blocks * lanes, Complex<Number>{});
    Extremes<Number> extremes;
    const auto watch = [&](const Complex<Number>& value) {
        if (sizeof(T) > 1) return;
        extremes.include(value.re);
        extremes.include(value.im);
    };

    const s32 bits = spareBits<T>(width, height) - lost, pixelBits = bitsOfPixels<T> - lost;
    const f32 scale = std::ldexp(1.0f, std::min(bits, 0));
    const auto across = reversedOrder(width), down = reversedOrder(half);
    for (u32 y = 0; y <= half; y += lanes) {
        const f32* rows[lanes];
        for (u32 i = 0; i < lanes; ++i) rows[i] = src.row(std::min(y + i, half));
        const auto parts = [&](u32 x) {
            return raised(collect(Number(), [&](u32 lane) { return toInt(rows[lane][x] * scale); }), std::max(bits, 0));
        };
        for (u32 x = 0; x < width; ++x) row[across[x]] = {parts(2 * x + 1), parts(2 * x)}; // exchanged, see merge
        transform(row, width);
        for (u32 x = 0; x < width; ++x) watch(row[x]);
        storeRows(row, half + 1 - y, columns, blocks, half + 1, 0, [&](u32 i) { return y + i; });
    }
    for (u32 block = 0; block < blocks; ++block) {
        Complex<Number>* const column = columns + std::size_t(block) * (half + 1);
        merge(column, height);
        for (u32 y = 0; y < half; ++y) row[down[y]] = column[y];
        transform(row, half);
        const u32 x = block * lanes, count = std::min(lanes, width - x);
        for (u32 y = 0; y < half; ++y) {
            watch(row[y]);
            const Complex<Number> pixels = shifted(row[y], pixelBits);
            storePixels(dst.row(2 * y) + x, pixels.im, count);
            storePixels(dst.row(2 * y + 1) + x, pixels.re, count);
        }
    }
    return !mayHaveSaturated(extremes);
}

/// The largest part in the upper half of a spectrum, but for what is not a number. Magnitudes are in the order of their bits,
/// which compilers compare as vectors.
inline f32 largestPart(Plane<const f32> spectrum, u32 width, u32 height)
{
    constexpr u32 infinity = 0x7F800000;
    u32 largest = 0;
    for (u32 y = 0; y <= height / 2; ++y) {
        const f32* const row = spectrum.row(y);
        for (std::size_t x = 0; x < 2 * std::size_t{width}; ++x) {
            const u32 magnitude = std::bit_cast<u32>(row[x]) & 0x7FFFFFFF;
            largest = std::max(largest, magnitude > infinity ? 0 : magnitude);
        }
    }
    return std::bit_cast<f32>(largest);
}

/// Takes the spectrum of a real image. Pixels beyond the range of their type become its ends.
template <class Number, class T> zelStatus inverse(Plane<const f32> src, u32 width, u32 height, Plane<T> dst)
{
    if (height == 1 && width > 1) // a row is a column too
        return inverse<Number, T>({src.data, 2 * sizeof(f32)}, 1, width, {dst.data, sizeof(T)});
    if (!isLength(width, 1) || !isLength(height, 4)) return ZELVI_ERROR_BAD_PARAMETER;
    Scratch<Complex<Number>> row(std::max(blocksOf<Number>(width) * Number::lanes, height / 2));
    Scratch<Complex<Number>> columns(std::size_t{blocksOf<Number>(width)} * (height / 2 + 1));
    if (!row || !columns) return ZELVI_ERROR_NO_MEMORY;

    // Images of bytes may be too bright for the usual scale. One that leaves out some bits has room for larger pixels, and for
    // the sums on the way to them.
    constexpr s32 mostLost = bitsOfPixels<T>;
    s32 lost = 0;
    if constexpr (sizeof(T) == 1) {
        const f64 leastPixel = largestPart(src, width, height) / (f64(width) * height); // some pixel is at least as large
        while (lost < mostLost && 255 << lost < leastPixel) ++lost;
    }
    constexpr s32 moreLost = 4; // room for pixels 16 times as bright: mostly one more run is enough
    while (!inverseAtScale(src, width, height, lost, row.data(), columns.data(), dst) && lost < mostLost)
        lost = std::min(lost + moreLost, mostLost);
    return ZELVI_SUCCESS;
}

} // namespace zel
