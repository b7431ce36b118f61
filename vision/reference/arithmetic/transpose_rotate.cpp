// Images with rows and columns exchanged, and quarter turns.
#include "vision/core/loops.h"
#include "vision/reference/arithmetic/flip.h"
#include "zel/zel_arith.h"
#include <array>
#include <cstring>
#include <utility>

using namespace zel;

using Rgb = std::array<u8, 3>;

/// Images are moved in squares of so many rows and columns: as many as fit a vector of so many bytes.
template <class T, std::size_t vectorBytes> constexpr std::size_t side = vectorBytes / sizeof(T);
template <> constexpr std::size_t side<Rgb, 16> = 16;

/// The elements of two vectors in turn, from the first halves or from the second.
template <std::size_t start, class Vector, std::size_t... i> static Vector zip(Vector a, Vector b, std::index_sequence<i...>)
{
    return __builtin_shufflevector(a, b, (start + i / 2 + i % 2 * sizeof...(i))...);
}

/// Steps are distances of rows in bytes.
template <class T, std::size_t vectorBytes>
static void transposeSquare(const u8* src, std::ptrdiff_t srcStep, u8* dst, std::ptrdiff_t dstStep)
{
    constexpr std::size_t n = side<T, vectorBytes>;
    constexpr std::make_index_sequence<n> all;
    typedef T Vector __attribute__((vector_size(vectorBytes)));
    Vector rows[n], zipped[n];
    for (std::size_t i = 0; i < n; ++i) std::memcpy(&rows[i], src + i * srcStep, vectorBytes);
#pragma GCC unroll 4
    for (std::size_t round = 1; round < n; round *= 2) {
#pragma GCC unroll 8
        for (std::size_t i = 0; i < n / 2; ++i) {
            zipped[2 * i] = zip<0>(rows[i], rows[i + n / 2], all);
            zipped[2 * i + 1] = zip<n / 2>(rows[i], rows[i + n / 2], all);
        }
        std::copy_n(zipped, n, rows);
    }
    for (const Vector& row : rows) { // step by step: there are not enough registers for the multiples of both steps
        std::memcpy(dst, &row, vectorBytes);
        dst += dstStep;
    }
}
template <> void transposeSquare<Rgb, 16>(const u8* src, std::ptrdiff_t srcStep, u8* dst, std::ptrdiff_t dstStep)
{
    u8 red[2][16][16], green[2][16][16], blue[2][16][16]; // each before and after
    for (int y = 0; y < 16; ++y)
#pragma GCC unroll 1 // g++ 12 would move single bytes
        for (int x = 0; x < 16; ++x) {
            const u8* const pixel = src + y * srcStep + 3 * x;
            red[0][y][x] = pixel[0];
            green[0][y][x] = pixel[1];
            blue[0][y][x] = pixel[2];
        }
    for (auto channel : {red, green, blue}) transposeSquare<u8, 16>(channel[0][0], 16, channel[1][0], 16);
    for (int y = 0; y < 16; ++y)
#pragma GCC unroll 1
        for (int x = 0; x < 16; ++x) {
            u8* const pixel = dst + y * dstStep + 3 * x;
            pixel[0] = red[1][y][x];
            pixel[1] = green[1][y][x];
            pixel[2] = blue[1][y][x];
        }
}

/// In squares, of which the last ones overlap others.
template <class T, std::size_t vectorBytes>
static void transposeInSquares(const u8* src, std::ptrdiff_t srcStep, u32 width, u32 height, u8* dst, std::ptrdiff_t dstStep)
{
    constexpr std::size_t n = side<T, vectorBytes>;
    for (std::size_t row = 0; row < height; row += n)
        for (std::size_t column = 0; column < width; column += n) {
            const std::size_t x = std::min(column, width - n), y = std::min(row, height - n);
            transposeSquare<T, vectorBytes>(src + y * srcStep + x * sizeof(T), srcStep, dst + x * dstStep + y * sizeof(T),
                                            dstStep);
        }
}

/// For `length` pixels of so few channels, `step` bytes apart: calls move(i, channel, place), where `place` is that of channel
/// `channel` of pixel i. Without gaps between the pixels, compilers move whole vectors of them.
template <class T, std::size_t channels> static void eachChannel(std::size_t length, std::ptrdiff_t step, auto move)
{
    const auto run = [=](std::ptrdiff_t pixelStep) {
        zel::forEach(length, [=](std::size_t i) {
            for (std::size_t channel = 0; channel < channels; ++channel) move(i, channel, i * pixelStep + channel * sizeof(T));
        });
    };
    constexpr std::ptrdiff_t dense = channels * sizeof(T);
    if (step == dense) run(dense);
    else run(step);
}

/// A source of so few columns, such as the channels of pixels: each becomes a row.
template <class T, std::size_t columns>
static void splitColumns(const u8* src, std::ptrdiff_t srcStep, std::size_t height, u8* dst, std::ptrdiff_t dstStep)
{
    eachChannel<T, columns>(height, srcStep, [=](std::size_t y, std::size_t x, std::size_t place) {
        std::memcpy(dst + x * dstStep + y * sizeof(T), src + place, sizeof(T));
    });
}

/// A source of so few rows: each becomes a column.
template <class T, std::size_t rows>
static void joinRows(const u8* src, std::ptrdiff_t srcStep, std::size_t width, u8* dst, std::ptrdiff_t dstStep)
{
    eachChannel<T, rows>(width, dstStep, [=](std::size_t x, std::size_t y, std::size_t place) {
        std::memcpy(dst + place, src + y * srcStep + x * sizeof(T), sizeof(T));
    });
}

/// Column x of the source becomes row x.
template <class T>
static void transpose(const void* from, std::ptrdiff_t srcStep, u32 width, u32 height, void* to, std::ptrdiff_t dstStep)
{
    const u8* const src = static_cast<const u8*>(from);
    u8* const dst = static_cast<u8*>(to);
    const std::size_t shorter = std::min(width, height);
    if (shorter >= side<T, 16>) return transposeInSquares<T, 16>(src, srcStep, width, height, dst, dstStep);
    if constexpr (std::is_arithmetic_v<T>) {
        switch (width) {
        case 2: return splitColumns<T, 2>(src, srcStep, height, dst, dstStep);
        case 3: return splitColumns<T, 3>(src, srcStep, height, dst, dstStep);
        case 4: return splitColumns<T, 4>(src, srcStep, height, dst, dstStep);
        }
        switch (height) {
        case 2: return joinRows<T, 2>(src, srcStep, width, dst, dstStep);
        case 3: return joinRows<T, 3>(src, srcStep, width, dst, dstStep);
        case 4: return joinRows<T, 4>(src, srcStep, width, dst, dstStep);
        }
        if (shorter >= side<T, 8>) return transposeInSquares<T, 8>(src, srcStep, width, height, dst, dstStep);
    }
    for (std::size_t x = 0; x < width; ++x)
        for (std::size_t y = 0; y < height; ++y)
            std::memcpy(dst + x * dstStep + y * sizeof(T), src + y * srcStep + x * sizeof(T), sizeof(T));
}

/// The stride without what does not make a whole element.
template <class T> static std::ptrdiff_t step(u32 stride) { return stride / alignof(T) * alignof(T); }

extern "C" void zelTransposeu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    transpose<u8>(src, step<u8>(srcStride), srcWidth, srcHeight, dst, step<u8>(dstStride));
}
ZEL_SAME(zelTransposeu8C, zelTransposeu8V)

extern "C" void zelTransposeu16C(const u16* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u16* dst, u32 dstStride)
{
    transpose<u16>(src, step<u16>(srcStride), srcWidth, srcHeight, dst, step<u16>(dstStride));
}
ZEL_SAME(zelTransposeu16C, zelTransposeu16V)

extern "C" void zelTransposef32C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* dst, u32 dstStride)
{
    transpose<f32>(src, step<f32>(srcStride), srcWidth, srcHeight, dst, step<f32>(dstStride));
}
ZEL_SAME(zelTransposef32C, zelTransposef32V)

extern "C" zelStatus zelTransposeRGB888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride)
{
    if (!src || !dst || !srcWidth || !srcHeight) return ZELVI_ERROR_BAD_PARAMETER;
    transpose<Rgb>(src, srcStride, srcWidth, srcHeight, dst, dstStride);
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelTransposeRGB888u8C, zelTransposeRGB888u8V)

/// A quarter turn is a transposition of the source, or into the destination, from the last row up.
template <class T>
static zelStatus rotate(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride, zelRotateDegree degree)
{
    const std::ptrdiff_t srcStep = srcStride, dstStep = dstStride;
    if (degree != ZELVI_ROTATE_90 && degree != ZELVI_ROTATE_270) return ZELVI_ERROR_BAD_PARAMETER;
    if (!width || !height) return ZELVI_SUCCESS;
    if (degree == ZELVI_ROTATE_90) transpose<T>(src + (height - 1) * srcStep, -srcStep, width, height, dst, dstStep);
    else transpose<T>(src, srcStep, width, height, dst + (width - 1) * dstStep, -dstStep);
    return ZELVI_SUCCESS;
}

/// A half turn is a flip, where a stride of 0 means rows without gaps.
static u32 strideOrRow(u32 stride, u32 rowBytes) { return stride ? stride : rowBytes; }

/// The flips have no status. They refuse to work in place with two different strides.
static zelStatus statusOfFlip(Plane<const u8> src, Plane<u8> dst)
{
    return src.data == dst.data && src.stride != dst.stride ? ZELVI_ERROR_BAD_PARAMETER : ZELVI_SUCCESS;
}

extern "C" zelStatus zelRotateImageu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,
                                       zelRotateDegree degree)
{
    if (degree != ZELVI_ROTATE_180) return rotate<u8>(src, srcWidth, srcHeight, srcStride, dst, dstStride, degree);
    zelFlipu8(src, srcWidth, srcHeight, srcStride, dst, dstStride, ZELVI_FLIP_BOTH);
    return statusOfFlip({src, strideOrRow(srcStride, srcWidth)}, {dst, strideOrRow(dstStride, srcWidth)});
}
ZEL_SAME(zelRotateImageu8C, zelRotateImageu8V)

/// Of pairs of bytes, which stay as they are. Rows lie whole pairs apart.
extern "C" zelStatus zelRotateImageInterleavedu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst,
                                                  u32 dstStride, zelRotateDegree degree)
{
    if (srcStride % 2 || dstStride % 2) return ZELVI_ERROR_BAD_PARAMETER;
    if (degree != ZELVI_ROTATE_180) return rotate<u16>(src, srcWidth, srcHeight, srcStride, dst, dstStride, degree);
    const Plane<const u8> from{src, strideOrRow(srcStride, 2 * srcWidth)};
    const Plane<u8> to{dst, strideOrRow(dstStride, 2 * srcWidth)};
    const bool areWords = (reinterpret_cast<std::uintptr_t>(src) | reinterpret_cast<std::uintptr_t>(dst)) % alignof(u16) == 0;
    if (!areWords) return flipPairs(from, srcWidth, srcHeight, to, ZELVI_FLIP_BOTH);
    zelFlipu16(reinterpret_cast<const u16*>(src), srcWidth, srcHeight, srcStride, reinterpret_cast<u16*>(dst), dstStride,
               ZELVI_FLIP_BOTH);
    return statusOfFlip(from, to);
}
ZEL_SAME(zelRotateImageInterleavedu8C, zelRotateImageInterleavedu8V)
