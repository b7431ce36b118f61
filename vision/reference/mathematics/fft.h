// Fourier transforms in fixed point. The same code works on one sequence or on several side by side: a Number is one or more
// numbers whose arithmetic saturates.
#pragma once
#include "vision/core/pixels.h"
#include <array>
#include <bit>
#include <cmath>

namespace zel {

/// The Number of the portable version. vision/simdu has Four.
struct One {
    static constexpr u32 lanes = 1;
    s32 value;
};
inline One operator+(One a, One b) { return {clampTo<s32>(s64(a.value) + b.value)}; }
inline One operator-(One a, One b) { return {clampTo<s32>(s64(a.value) - b.value)}; }
inline One operator-(One a) { return One{0} - a; }
/// Times a fraction of 2^31, rounded half up.
inline One operator*(One a, s32 factor) { return {clampTo<s32>((s64(a.value) * factor + (1 << 30)) >> 31)}; }
/// Half of an odd value is the even neighbour.
inline s32 halved(s64 value) { return s32((value + (value >> 1 & 1)) >> 1); }
inline One halfSum(One a, One b) { return {halved(s64(a.value) + b.value)}; }
inline One halfDifference(One a, One b) { return {halved(s64(a.value) - b.value)}; }
/// Divided by a power of two, rounded half up.
inline One shifted(One a, s32 bits) { return {bits ? (a.value >> bits) + (a.value >> (bits - 1) & 1) : a.value}; }

template <class Number> struct Complex {
    Number re, im;
};
template <class N> Complex<N> operator+(Complex<N> a, Complex<N> b) { return {a.re + b.re, a.im + b.im}; }
template <class N> Complex<N> operator-(Complex<N> a, Complex<N> b) { return {a.re - b.re, a.im - b.im}; }
template <class N> Complex<N> shifted(Complex<N> a, s32 bits) { return {shifted(a.re, bits), shifted(a.im, bits)}; }
template <class N, class Factor> Complex<N> operator*(Complex<N> a, Complex<Factor> factor)
{
    return {a.re * factor.re + -a.im * factor.im, a.im * factor.re + a.re * factor.im};
}

constexpr u32 longest = 4096;

/// Where the samples of a sequence go before its transform: their numbers with the bits in reverse.
inline std::array<u16, longest> reversedOrder(u32 count)
{
    std::array<u16, longest> order{};
    for (u32 i = 1; i < count; ++i) order[i] = u16(order[i / 2] / 2 + i % 2 * count / 2);
    return order;
}

/// Three factors for each group of four samples, the same for every length. They have 16 bits, the upper half of the word.
inline const auto groupFactors = [] {
    const auto fixed = [](f64 x) { return s32(x > 0 ? std::min(std::floor(x + 0.5), 32767.0) : std::ceil(x)) * 65536; };
    const auto turn = [&](f64 part) {
        return Complex<s32>{fixed(32768 * std::cos(2 * M_PI * part)), fixed(-32768 * std::sin(2 * M_PI * part))};
    };
    std::array<Complex<s32>, 3 * longest / 4> all;
    const auto order = reversedOrder(longest / 4);
    for (u32 i = 0; i < all.size(); i += 3) {
        const f64 part = f64(order[i / 3]) / longest;
        all[i] = turn(part + 0.25);
        all[i + 1] = turn(2 * part);
        all[i + 2] = turn(3 * part + 0.25);
    }
    return all;
}();

/// Factors for split and merge.
inline const auto halfFactors = [] {
    std::array<Complex<s32>, longest / 4 + 1> all;
    for (u32 i = 0; i < all.size(); ++i) {
        const f64 angle = 2 * M_PI * i / longest;
        all[i] = {s32(std::lround(32767 * std::sin(angle))) * 65536, s32(std::lround(32767 * std::cos(angle))) * 65536};
    }
    return all;
}();

/// The transform of numbers that lie `span` apart, in place. Four of them come in the order 0, 2, 1, 3.
template <class Number> void combineTwo(Complex<Number>* x, std::size_t span)
{
    const auto a = x[0], b = x[span];
    x[0] = a + b;
    x[span] = a - b;
}
template <class Number, bool turned = false> void combineFour(Complex<Number>* x, std::size_t span)
{
    const auto a = x[0] + x[span], b = x[0] - x[span], c = x[2 * span] + x[3 * span], d = x[2 * span] - x[3 * span];
    x[0] = a + c;
    x[2 * span] = a - c;
    if (turned) { // by a quarter
        x[span] = {-b.im + d.re, b.re + d.im};
        x[3 * span] = {-b.im - d.re, b.re - d.im};
    } else {
        x[span] = {b.re - -d.im, b.im - d.re};
        x[3 * span] = {b.re + -d.im, b.im + d.re};
    }
}

/// Turns samples in reversed order into their spectrum. Nothing is scaled. The count is a power of two.
template <class Number> void transform(Complex<Number>* x, std::size_t count)
{
    std::size_t span = 1; // the distance of samples that belong together
    for (; count / span > 4 || (span == 1 && count == 4); span *= 4)
        for (std::size_t group = 0; group < count / (4 * span); ++group) {
            const std::array factors{groupFactors[3 * group], groupFactors[3 * group + 1], groupFactors[3 * group + 2]};
            for (std::size_t i = 0; i < span; ++i) {
                Complex<Number>* const p = x + 4 * group * span + i;
                combineFour<Number, true>(p, span);
                for (std::size_t k = 0; k < 3; ++k) p[(k + 1) * span] = p[(k + 1) * span] * factors[k]; // and turned back
            }
        }
    for (std::size_t i = 0; count / span == 4 && i < span; ++i) combineFour(x + i, span);
    for (std::size_t i = 0; count / span == 2 && i < span; ++i) combineTwo(x + i, span);
}

/// The steps of split: the first and the last entry, and two that are equally far from these. The middle is its own partner.
template <class Number> void splitEnds(Complex<Number>& first, Complex<Number>& last)
{
    const Complex<Number> sums = first;
    first = {sums.re + sums.im, Number{}};
    last = {sums.re - sums.im, Number{}};
}
template <class Number, class Factor> void splitPair(Complex<Number>& low, Complex<Number>& high, Complex<Factor> factor)
{
    const Complex<Number> rest{halfDifference(low.re, high.re), halfSum(low.im, high.im)};
    const Complex<Number> even{halfSum(low.re, high.re), halfDifference(low.im, high.im)};
    const Complex<Number> odd = rest * factor, other = even + odd;
    high = {other.re, -other.im};
    low = even - odd;
}

/// A real sequence is transformed as one of half its length: even samples are the real parts, odd ones the imaginary parts.
/// This turns the result into the first half of the true spectrum, with count / 2 + 1 entries.
template <class Number> void split(Complex<Number>* x, u32 count)
{
    splitEnds(x[0], x[count / 2]);
    for (u32 k = 1; k <= count / 4; ++k) splitPair(x[k], x[count / 2 - k], halfFactors[k * (longest / count)]);
}

/// The same steps of merge.
template <class Number> void mergeEnds(Complex<Number>& first, Complex<Number> last)
{
    first = {halfDifference(first.im, last.im), halfSum(first.im, last.im)};
}
template <class Number, class Factor> void mergePair(Complex<Number>& low, Complex<Number>& high, Complex<Factor> factor)
{
    const Complex<Number> rest{halfSum(low.re, high.re), halfDifference(low.im, high.im)};
    const Complex<Number> even{halfDifference(low.re, high.re), halfSum(low.im, high.im)};
    const Complex<Number> odd = rest * factor, other = even + odd;
    high = {-other.re, other.im};
    low = even - odd;
}

/// The way back. Real and imaginary parts are exchanged here and in the transform that follows; so that one inverts, too.
template <class Number> void merge(Complex<Number>* x, u32 count)
{
    mergeEnds(x[0], x[count / 2]);
    for (u32 k = 1; k <= count / 4; ++k) mergePair(x[k], x[count / 2 - k], halfFactors[k * (longest / count)]);
}

} // namespace zel
