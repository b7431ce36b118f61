// Edges, where thresholds are parts of the steepest gradient in the image: 256 would stand for all of it.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/filters/filters.h"
#include <cmath>
#include <cstdlib>

using namespace zel;

namespace {
/// The direction of a pixel's gradient, and the thresholds that it reaches.
enum Mark : u8 { flat, across, down, falling, rising, directions = 7, weak = 16, strong = 32 };
} // namespace

static Mark directionOf(s32 dx, s32 dy)
{
    const s32 x = std::abs(dx), y = std::abs(dy);
    const Mark diagonal = (dx ^ dy) < 0 ? rising : falling;
    return x > 2 * y ? across : y > 2 * x ? down : x ? diagonal : flat;
}

/// Keeps the marks of those gradients that are steeper than the two next to them in their own direction. `below` is the
/// distance to the row below.
static void findRidges(const s32* squares, std::ptrdiff_t below, std::size_t count, s32 low, s32 high, u8* __restrict marks)
{
    forEach(count, [=](std::size_t x) {
        const s32 square = squares[x];
        const u8 mark = marks[x], reached = (square >= low ? weak : 0) | (square >= high ? strong : 0);
        const auto isRidge = [=](Mark direction, std::ptrdiff_t next) {
            return (mark == direction) & (square >= squares[x + next]) & (square > squares[x - next]);
        };
        const bool found = isRidge(across, 1) | isRidge(down, below) | isRidge(falling, below + 1) | isRidge(rising, below - 1);
        marks[x] = found ? mark | reached : 0;
    });
}

/// From a strong pixel an edge runs straight on to both sides, as far as the pixels are weak at least. The marks have no gaps
/// between their rows.
static void drawEdges(const u8* marks, u32 width, u32 height, Plane<u8> dst)
{
    const std::size_t pitch = width, count = width - 4;
    struct Step {
        std::ptrdiff_t inMarks, inDst;
    };
    const std::ptrdiff_t row = dst.stride;
    // For each direction of a gradient, the step along its edge.
    const Step steps[] = {{}, {width, row}, {1, 1}, {width - 1, row - 1}, {width + 1, row + 1}};
    for (std::size_t y = 2; y + 2 < height; ++y)
        forMarked(&marks[y * pitch + 2], count, [&](std::size_t x) {
            const u8* const mark = &marks[y * pitch + 2 + x];
            u8* const out = dst.row(y) + 2 + x;
            if (!(*mark & strong)) return;
            *out = 255;
            const auto [step, outStep] = steps[*mark & directions];
            for (const s32 side : {1, -1})
                for (std::ptrdiff_t i = side; mark[i * step] & weak && out[i * outStep] != 255; i += side)
                    out[i * outStep] = 255;
        });
}

/// `limit` makes a squared gradient from a threshold and the steepest one. The gradients go to gx and gy if both are given. The
/// two outermost pixels on each side have none.
template <auto limit>
static void findEdges(const u8* src, u32 width, u32 height, u32 srcStride, Plane<u8> dst, Plane<s16> gx, Plane<s16> gy,
                      s32 lowThresh, s32 highThresh)
{
    const std::size_t pitch = width, size = pitch * height;
    Scratch<u8> smooth(size), marks(size);
    Scratch<s32> squares(size);
    if (!smooth || !marks || !squares) {
        ZEL_LOG(ERROR, "%s - scratch buffer allocation failed", "zelFilterCanny3x3u8");
        return;
    }
    const bool wanted = gx.data && gy.data;
    for (std::size_t y = 0; y < height; ++y) {
        std::fill_n(dst.row(y), width, 0);
        if (wanted) {
            std::fill_n(gx.row(y), width, 0);
            std::fill_n(gy.row(y), width, 0);
        }
    }
    if (width < 5 || height < 5) return;
    std::fill_n(marks.data(), size, flat);
    std::fill_n(squares.data(), size, 0);
    filter<Gaussian3>(Plane{src, srcStride}, width, height, Plane{smooth.data(), width}, ZELVI_BORDER_UNDEFINED);

    const std::size_t count = width - 4;
    s32 steepest = 0;
    for (std::size_t y = 2; y + 2 < height; ++y) {
        const std::size_t first = y * pitch + 2;
        const u8* const here = &smooth[first];
        const auto dx = [=](std::size_t x) { return here[x] - here[x - 1]; };
        const auto dy = [=](std::size_t x) { return here[x] - here[x - pitch]; };
        s32* const row = &squares[first];
        forEach(count, [=, marks = &marks[first]](std::size_t x) {
            row[x] = dx(x) * dx(x) + dy(x) * dy(x);
            marks[x] = directionOf(dx(x), dy(x));
        });
        for (std::size_t x = 0; x < count; ++x) steepest = std::max(steepest, row[x]);
        if (wanted)
            forEach(count, [=, outX = gx.row(y) + 2, outY = gy.row(y) + 2](std::size_t x) {
                outX[x] = dx(x);
                outY[x] = dy(x);
            });
    }

    const s32 low = limit(std::max(lowThresh, 0), steepest), high = limit(std::max(highThresh, 0), steepest);
    for (std::size_t y = 2; y + 2 < height; ++y)
        findRidges(&squares[y * pitch + 2], pitch, count, low, high, &marks[y * pitch + 2]);

    drawEdges(marks.data(), width, height, dst);
}

// Squared thresholds. The versions can differ where a gradient just reaches one.

static s32 rounded(s32 threshold, s32 steepest)
{
    return toInt(std::floor(f32(s64{threshold} * threshold) / 256 * (f32(steepest) / 256)));
}
static s32 exact(s32 threshold, s32 steepest)
{
    const s64 limited = std::min(threshold, 65535); // far more than any gradient reaches
    return s32(std::min<s64>(limited * limited * steepest >> 16, 0x7FFFFFFF));
}

#define DEFINE_RELATIVE_CANNY(name, nameWithGradients, limit)                                                                  \
    extern "C" void nameWithGradients(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride,       \
                                      s16* gx, s16* gy, u32 gradStride, s32 lowThresh, s32 highThresh)                         \
    {                                                                                                                          \
        findEdges<limit>(src, srcWidth, srcHeight, srcStride, {dst, dstStride}, {gx, gradStride}, {gy, gradStride}, lowThresh, \
                         highThresh);                                                                                          \
    }                                                                                                                          \
    extern "C" void name(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride, s32 lowThresh,     \
                         s32 highThresh)                                                                                       \
    {                                                                                                                          \
        nameWithGradients(src, srcWidth, srcHeight, srcStride, dst, dstStride, nullptr, nullptr, 0, lowThresh, highThresh);    \
    }
DEFINE_RELATIVE_CANNY(zelFilterCanny3x3u8C, zelFilterCanny3x3u8_v3C, rounded)
DEFINE_RELATIVE_CANNY(zelFilterCanny3x3u8V, zelFilterCanny3x3u8_v3V, exact)
