// Corners by the gradients around a pixel: Harris with whole numbers, and good features to track.
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/features/corners.h"
#include "vision/reference/filters/filters.h"
#include <cmath>

using namespace zel;

/// A row of the gradients' products.
struct Products {
    s16 *xx, *yy, *xy;
};

/// Each gradient is half the difference of two neighbours.
static void multiplyGradients(const u8* right, const u8* left, const u8* below, const u8* above, std::size_t count,
                              Products out)
{
    forEach(count, [=](std::size_t i) {
        const s16 dx = s16(s16(right[i] - left[i]) >> 1), dy = s16(s16(below[i] - above[i]) >> 1);
        out.xx[i] = s16(dx * dx);
        out.yy[i] = s16(dy * dy);
        out.xy[i] = s16(dx * dy);
    });
}

/// Determinant less trace squared / 16.
struct HarrisResponse {
    using Value = s32;
    static s32 of(s32 xx, s32 yy, s32 xy) { return xx * yy - xy * xy - ((xx + yy) * (xx + yy) >> 4); }
};
/// The smaller eigenvalue.
struct SmallerEigenvalue {
    using Value = f32;
    static f32 of(s32 xx, s32 yy, s32 xy)
    {
        const f32 x = 0.5f * f32(xx), y = 0.5f * f32(yy), d = x - y, c = f32(xy);
        return (x + y) - std::sqrt(d * d + c * c);
    }
};

/// The responses of `count` pixels from the means of their 5x5 windows. The rows begin two columns further left.
template <class Response>
static void computeResponses(const Products* const (&rows)[5], std::size_t count, s32* sums,
                             typename Response::Value* __restrict out)
{
    const std::size_t columns = count + 4;
    const auto down = [&](s16* Products::* plane, s32* __restrict sum) {
        const s16 *a = rows[0]->*plane, *b = rows[1]->*plane, *c = rows[2]->*plane, *d = rows[3]->*plane, *e = rows[4]->*plane;
        forEach(columns, [=](std::size_t i) { sum[i] = a[i] + e[i] + 4 * (b[i] + d[i]) + 6 * c[i]; });
    };
    s32 *const xx = sums, *const yy = xx + columns, *const xy = yy + columns;
    down(&Products::xx, xx);
    down(&Products::yy, yy);
    down(&Products::xy, xy);
    forEach(count, [=](std::size_t i) {
        const auto across = [i](const s32* s) {
            return s16((s[i] + s[i + 4] + 4 * (s[i + 1] + s[i + 3]) + 6 * s[i + 2]) >> 8);
        };
        out[i] = Response::of(across(xx), across(yy), across(xy));
    });
}

/// Whether a response is the largest of its window of 5 x 5, the first one of equals. `rows` begin at the window's left.
template <class Value> static bool isPeak(const Value* const (&rows)[5])
{
    const Value value = rows[2][2];
    for (std::size_t i = 0; i < 25; ++i) {
        constexpr std::size_t middle = 12;
        const Value other = rows[i / 5][i % 5];
        const bool isLaterEqual = i > middle && other == value && value > 0; // in an even area nothing is a peak
        if (i != middle && !(other < value) && !isLaterEqual) return false;
    }
    return true;
}

/// Calls found(x, y) for each pixel whose response is above the threshold and the peak of its window, in raster order, until it
/// returns false. The image is read once.
template <class Response, class Found>
static zelStatus findPeaks(Plane<const u8> src, std::size_t width, std::size_t height, std::size_t border,
                           typename Response::Value threshold, Found found)
{
    using Value = typename Response::Value;
    border = std::max<std::size_t>(border, 5);
    if (width <= 2 * border || height <= 2 * border) return ZELVI_SUCCESS;
    const std::size_t first = border - 2, columns = width - 2 * first; // with responses
    const std::size_t pitch = columns + 4;
    Scratch<s16> products(15 * pitch);
    Scratch<s32> sums(3 * pitch);
    Scratch<Value> responses(5 * pitch);
    Scratch<u8> marks(pitch);
    if (!products || !sums || !responses || !marks) return ZELVI_ERROR_NO_MEMORY;
    Products ring[5];
    for (std::size_t i = 0; i < 5; ++i) {
        s16* const row = products.data() + 3 * i * pitch;
        ring[i] = {row, row + pitch, row + 2 * pitch};
    }
    const auto responsesOf = [&](std::size_t y) { return responses.data() + y % 5 * pitch; };

    for (std::size_t y = border - 4; y < height - border + 4; ++y) { // products of row y, responses two rows above
        const u8* const p = src.row(y) + first - 2;
        multiplyGradients(p + 1, p - 1, src.row(y + 1) + first - 2, src.row(y - 1) + first - 2, pitch, ring[y % 5]);
        if (y < border) continue;
        const Products* rows[5];
        for (std::size_t i = 0; i < 5; ++i) rows[i] = &ring[(y + 1 + i) % 5];
        computeResponses<Response>(rows, columns, sums.data(), responsesOf(y - 2));
        if (y < border + 4) continue;

        const Value* const here = responsesOf(y - 4) + 2;
        const auto mark = [=, above = responsesOf(y - 5) + 2, below = responsesOf(y - 3) + 2, m = marks.data()](std::size_t i) {
            const Value r = here[i];
            const bool likely = (r > threshold) & (r > above[i]) & (r >= below[i]) & (r > here[i - 1]) & (r >= here[i + 1]);
            m[i] = likely ? possibleCorner : 0;
        };
        forEach(width - 2 * border, mark);
        bool more = true;
        forMarked(marks.data(), width - 2 * border, [&](std::size_t i) {
            const auto row = [&](std::size_t v) { return responsesOf(y - 6 + v) + i; };
            if (more && isPeak<Value>({row(0), row(1), row(2), row(3), row(4)})) more = found(border + i, y - 4);
        });
        if (!more) break;
    }
    return ZELVI_SUCCESS;
}

// ---- Corners ---------------------------------------------------------------------------------

extern "C" void zelCornerHarrisu8C(const u8* src, u32 width, u32 height, u32 srcStride, u32 border, u32* corners, u32 capacity,
                                   u32* count, s32 threshold)
{
    CornerList list(corners, capacity, count);
    const auto found = [&](std::size_t x, std::size_t y) { return list.add(x, y); };
    if (capacity && findPeaks<HarrisResponse>({src, srcStride}, width, height, border, threshold, found) != ZELVI_SUCCESS)
        ZEL_LOG(ERROR, "zelCornerHarrisu8: no memory");
}
ZEL_SAME(zelCornerHarrisu8C, zelCornerHarrisu8V)

extern "C" void zelCornerHarrisInMasku8C(const u8* src, u32 width, u32 height, u32 srcStride, u32 border, u32* corners,
                                         u32 capacity, u32* count, s32 threshold, const u8* mask, u32 maskWidth, u32 maskHeight)
{
    CornerList list(corners, capacity, count);
    const auto excluded = Mask::fit(mask, maskWidth, maskHeight, width, height);
    const auto found = [&](std::size_t x, std::size_t y) { return excluded->excludes(x, y) || list.add(x, y); };
    if (capacity && excluded &&
        findPeaks<HarrisResponse>({src, srcStride}, width, height, border, threshold, found) != ZELVI_SUCCESS)
        ZEL_LOG(ERROR, "zelCornerHarrisInMasku8: no memory");
}
ZEL_SAME(zelCornerHarrisInMasku8C, zelCornerHarrisInMasku8V)

/// Skips corners that lie too near to one before them.
extern "C" zelStatus zelGoodFeatureToTracku8C(const u8* src, u32 width, u32 height, u32 srcStride, f32 minDistance, u32 border,
                                              f32 threshold, u32* corners, u32 capacity, u32* count)
{
    CornerList list(corners, capacity, count);
    const f32 least = minDistance > 1 ? minDistance * minDistance : 0;
    const auto crowded = [&](s64 x, s64 y) {
        for (std::size_t i = *count; i-- > 0;) { // from the last one found upwards
            const s64 dx = corners[2 * i] - x, dy = corners[2 * i + 1] - y;
            if (f32(dy * dy) >= least) return false;
            if (f32(dx * dx + dy * dy) < least) return true;
        }
        return false;
    };
    const auto found = [&](std::size_t x, std::size_t y) { return crowded(s64(x), s64(y)) || list.add(x, y); };
    return capacity ? findPeaks<SmallerEigenvalue>({src, srcStride}, width, height, border, threshold, found) : ZELVI_SUCCESS;
}
ZEL_SAME(zelGoodFeatureToTracku8C, zelGoodFeatureToTracku8V)

/// The strongest response around a pixel, the first of equals. 0: near the edges, and where all are negative.
extern "C" u32 zelLocalHarrisMaxu8C(const u8* src, u32 width, u32 height, u32 srcStride, u32 x, u32 y, u32* maxX, u32* maxY,
                                    s32* maxScore)
{
    if (x < 5 || y < 5 || x + u64(6) > width || y + u64(6) > height) return 0;
    const Plane patch{src + std::size_t(y - 5) * srcStride + x - 5, srcStride}; // 11 x 11 pixels
    s16 memory[9][3][9];
    Products products[9];
    for (std::size_t i = 0; i < 9; ++i) { // here the gradients point the other way
        products[i] = {memory[i][0], memory[i][1], memory[i][2]};
        const u8* const row = patch.row(i + 1);
        multiplyGradients(row, row + 2, patch.row(i) + 1, patch.row(i + 2) + 1, 9, products[i]);
    }
    s32 sums[27], responses[25];
    for (std::size_t i = 0; i < 5; ++i) {
        const Products* const rows[5] = {&products[i], &products[i + 1], &products[i + 2], &products[i + 3], &products[i + 4]};
        computeResponses<HarrisResponse>(rows, 5, sums, responses + 5 * i);
    }
    const u32 best = u32(std::max_element(responses, responses + 25) - responses);
    if (responses[best] < 0) return 0;
    *maxX = x - 2 + best % 5;
    *maxY = y - 2 + best / 5;
    *maxScore = responses[best];
    return 1;
}
ZEL_SAME(zelLocalHarrisMaxu8C, zelLocalHarrisMaxu8V)
