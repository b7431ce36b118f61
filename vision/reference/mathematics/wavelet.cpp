// One level of a wavelet transform. In each row and in each column the low frequencies come first, then the high ones.
#include "vision/reference/mathematics/wavelet.h"
#include "vision/core/log.h"
#include "vision/core/loops.h"
#include "vision/core/scratch.h"

using namespace zel;

/// Five rows, seen at one column.
struct Column {
    s32 operator[](std::ptrdiff_t i) const { return rows[i + 2][x]; }
    const s16* const* rows;
    std::size_t x;
};

/// A row whose even and odd elements are kept apart, seen at element 2 * pair + parity.
template <std::ptrdiff_t parity> struct Apart {
    s16& operator[](std::ptrdiff_t i) const
    {
        const std::ptrdiff_t offset = parity + i;
        s16* const half = offset & 1 ? odd : even;
        return half[pair + (offset >> 1)];
    }
    s16 *even, *odd;
    std::ptrdiff_t pair = 0;
};

/// Filters a row. `even` and `odd` are room for its halves, and for an element more at either end of each.
template <class Wavelet, bool back, class T>
static void transformRow(const T* in, std::size_t width, s16* even, s16* odd, s16* out)
{
    const std::size_t pairs = width / 2, half = width - pairs;
    forEach(pairs, [=](std::size_t i) {
        even[i] = s16(in[back ? i : 2 * i]);
        odd[i] = s16(in[back ? half + i : 2 * i + 1]);
    });
    if (width % 2) even[pairs] = s16(in[back ? pairs : width - 1]);
    const Apart<0> row{even, odd};
    const std::ptrdiff_t end = std::ptrdiff_t(width);
    for (std::ptrdiff_t i : {std::ptrdiff_t(-2), std::ptrdiff_t(-1), end, end + 1}) {
        const std::ptrdiff_t from = inside<Wavelet, back>(i, end);
        row[i] = from < end ? row[from] : 0;
    }
    const auto makeEven = [=](std::size_t i) {
        const Apart<0> x{even, odd, std::ptrdiff_t(i)};
        out[back ? 2 * i : i] = s16(back ? Wavelet::even(x) : Wavelet::low(x));
    };
    forEach(pairs, [=](std::size_t i) {
        const Apart<1> x{even, odd, std::ptrdiff_t(i)};
        const s16 second = s16(back ? Wavelet::odd(x) : Wavelet::high(x));
        makeEven(i);
        out[back ? 2 * i + 1 : half + i] = second;
    });
    if (width % 2) makeEven(pairs);
}

/// From samples to frequencies, or back. False without memory.
template <class Wavelet, bool back, class T, class D>
static bool transform(Plane<const T> src, std::size_t width, std::size_t height, Plane<D> dst)
{
    if (width == 0 || height == 0) return true;
    const std::size_t half = (width + 1) / 2;
    Scratch<s16> padded(2 * (half + 2)), plane(width * (height + 1));
    if (!padded || !plane) return false;
    s16 *const even = padded.data() + 1, *const odd = even + half + 2;
    const auto planeRow = [&](std::size_t y) { return plane.data() + y * width; };
    std::fill_n(planeRow(height), width, 0);

    for (std::size_t y = 0; y < height; ++y) transformRow<Wavelet, back>(src.row(y), width, even, odd, planeRow(y));
    const auto place = [=](std::size_t y) { return y % 2 ? (height + 1) / 2 + y / 2 : y / 2; }; // among the frequencies
    for (std::size_t y = 0; y < height; ++y) {
        const s16* rows[5];
        for (std::ptrdiff_t i = 0; i < 5; ++i) {
            const std::size_t from = std::size_t(inside<Wavelet, back>(std::ptrdiff_t(y) + i - 2, std::ptrdiff_t(height)));
            rows[i] = planeRow(back && from < height ? place(from) : from);
        }
        D* const out = dst.row(back ? y : place(y));
        const auto filterRow = [&](auto filter) {
            forEach(width, [=](std::size_t x) {
                const s32 value = filter(Column{rows, x});
                out[x] = sizeof(D) == 1 ? D(std::clamp(value, 0, 255)) : D(value);
            });
        };
        if (y % 2) filterRow([](Column c) { return back ? Wavelet::odd(c) : Wavelet::high(c); });
        else filterRow([](Column c) { return back ? Wavelet::even(c) : Wavelet::low(c); });
    }
    return true;
}

/// The same with a row for each column.
template <class Wavelet, bool back, class T, class D>
static bool transformTransposed(Plane<const T> src, u32 width, u32 height, Plane<D> dst)
{
    Scratch<D> memory(std::size_t{width} * height);
    const Plane<D> plane{memory.data(), u32(width * sizeof(D))};
    if (!memory || !transform<Wavelet, back>(src, width, height, plane)) return false;
    const auto transpose = [&](auto function, auto* from, auto* to) {
        function(from, width, height, plane.stride, to, dst.stride);
    };
    if constexpr (sizeof(D) == 1) transpose(zelTransposeu8C, plane.data, dst.data);
    else transpose(zelTransposeu16C, reinterpret_cast<u16*>(plane.data), reinterpret_cast<u16*>(dst.data));
    return true;
}

// ---- Exported functions ----------------------------------------------------------------------

enum Direction { toFrequencies, toSamples };
enum Layout { upright, transposed }; // of the result

/// Strides of 0 stand for rows without gaps.
template <class Wavelet, Direction direction, Layout layout, class T, class D>
static void run(const T* src, u32 width, u32 height, u32 srcStride, D* dst, u32 dstStride)
{
    constexpr bool back = direction == toSamples;
    const Plane<const T> from{src, srcStride ? srcStride : u32(width * sizeof(T))};
    const Plane<D> to{dst, dstStride ? dstStride : u32((layout == transposed ? height : width) * sizeof(D))};
    const bool done = layout == transposed ? transformTransposed<Wavelet, back>(from, width, height, to)
                                           : transform<Wavelet, back>(from, width, height, to);
    if (!done) ZEL_LOG(ERROR, "No memory for a wavelet transform of %u x %u pixels", width, height);
}

#define DEFINE_WAVELET_TRANSFORM(portable, simd, T, D, Wavelet, direction, layout)                      \
    extern "C" void portable(const T* src, u32 width, u32 height, u32 srcStride, D* dst, u32 dstStride) \
    {                                                                                                   \
        run<Wavelet, direction, layout>(src, width, height, srcStride, dst, dstStride);                 \
    }                                                                                                   \
    ZEL_SAME(portable, simd)
DEFINE_WAVELET_TRANSFORM(zelDWTHaaru8C, zelDWTHaaru8V, u8, s16, Haar, toFrequencies, upright)
DEFINE_WAVELET_TRANSFORM(zelDWTHaarTransposeu8C, zelDWTHaarTransposeu8V, u8, s16, Haar, toFrequencies, transposed)
DEFINE_WAVELET_TRANSFORM(zelIDWTHaars16C, zelIDWTHaars16V, s16, u8, Haar, toSamples, upright)
DEFINE_WAVELET_TRANSFORM(zelIDWTHaarTransposes16C, zelIDWTHaarTransposes16V, s16, u8, Haar, toSamples, transposed)
DEFINE_WAVELET_TRANSFORM(zelDWT53Tabs16C, zelDWT53Tabs16V, s16, s16, LeGall, toFrequencies, upright)
DEFINE_WAVELET_TRANSFORM(zelDWT53TabTransposes16C, zelDWT53TabTransposes16V, s16, s16, LeGall, toFrequencies, transposed)
DEFINE_WAVELET_TRANSFORM(zelIDWT53Tabs16C, zelIDWT53Tabs16V, s16, s16, LeGall, toSamples, upright)
DEFINE_WAVELET_TRANSFORM(zelIDWT53TabTransposes16C, zelIDWT53TabTransposes16V, s16, s16, LeGall, toSamples, transposed)
