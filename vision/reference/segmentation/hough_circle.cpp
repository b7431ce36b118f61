// Circles: edge pixels vote for centres along their gradients, then the distances of all edge pixels decide about the radius.
#include "vision/reference/segmentation/hough_circle.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include <cmath>
#include <functional>
#include <span>

using namespace zel;

/// Sorts places by falling key. What becomes of equal keys follows from the steps. That matters: of centres with as many votes,
/// the one that is tried first keeps others nearby from becoming circles. Callers have the circles of this order. An image
/// would have others with std::stable_sort, and with std::sort other ones for each standard library.
static void sortFalling(s32* places, std::size_t count, const s32* keys)
{
    const auto before = [keys](s32 a, s32 b) { return keys[a] > keys[b]; };
    const auto median = [&](s32* a, s32* b, s32* c) {
        if (before(*a, *b)) return before(*b, *c) ? b : before(*a, *c) ? c : a;
        return before(*c, *b) ? b : before(*a, *c) ? a : c;
    };
    const auto insert = [&](s32* first, s32* last) {
        for (s32* i = first + 1; i <= last; ++i)
            for (s32* k = i; k > first && before(*k, k[-1]); --k) std::swap(*k, k[-1]);
    };
    struct Range {
        s32 *first, *last;
    } pending[48];
    Range* next = pending;
    if (count > 1) *next++ = {places, places + count - 1};
    bool exchanged = false;
    while (next != pending) {
        for (auto [first, last] = *--next;;) {
            const std::ptrdiff_t size = last - first + 1, eighth = size / 8;
            if (size <= 7) {
                insert(first, last);
                break;
            }
            s32 *low = first, *middle = first + size / 2, *high = last;
            if (size > 40) {
                low = median(low, low + eighth, low + 2 * eighth);
                middle = median(middle - eighth, middle, middle + eighth);
                high = median(high - 2 * eighth, high - eighth, high);
            }
            std::swap(*median(low, middle, high), *first);

            // The pivot is first. Equal ones gather at both ends.
            s32 *left = first + 1, *leftEqual = left, *right = last, *rightEqual = last;
            for (;; ++left, --right) {
                for (; left <= right && !before(*first, *left); ++left)
                    if (!before(*left, *first)) {
                        std::swap(*leftEqual++, *left);
                        exchanged = true;
                    }
                for (; left <= right && !before(*right, *first); --right)
                    if (!before(*first, *right)) {
                        std::swap(*rightEqual--, *right);
                        exchanged = true;
                    }
                if (left > right) break;
                std::swap(*left, *right);
                exchanged = true;
            }
            if (!exchanged) {
                insert(first, last);
                break;
            }
            std::ptrdiff_t equal = std::min(leftEqual - first, left - leftEqual);
            std::swap_ranges(first, first + equal, left - equal);
            equal = std::min(last - rightEqual, rightEqual - right);
            std::swap_ranges(left, left + equal, last - equal + 1);

            const std::ptrdiff_t above = left - leftEqual, below = rightEqual - right;
            const Range upper{first, first + above - 1}, lower{last - below + 1, last};
            if (above > 1 && below > 1) *next++ = above > below ? upper : lower;
            else if (above <= 1 && below <= 1) break;
            const Range now = above > 1 && (below <= 1 || above <= below) ? upper : lower;
            first = now.first;
            last = now.last;
        }
    }
}

/// Votes for the centres of all circles through a place whose gradient points to them or away from them, until these leave the
/// image. Places and steps are in 1/1024 of a pixel.
static void vote(s64 x, s64 y, s64 stepX, s64 stepY, s64 leastRadius, s64 mostRadius, s64 width, s64 height, s32* votes,
                 s64 pitch)
{
    for (s64 sign : {1, -1})
        for (s64 r = sign * leastRadius, last = sign * mostRadius; r * sign <= last * sign; r += sign) {
            const s64 u = (x + r * stepX) >> 10, v = (y + r * stepY) >> 10;
            if (u < 0 || v < 0 || u >= width || v >= height) break;
            ++votes[v * pitch + u];
        }
}

struct CircleSearch {
    u32 distance, votes, leastRadius, mostRadius;
};

using EdgePixel = Point2<s32>;

static s32 rounded(double value) { return s32(value + (value < 0 ? -0.5 : 0.5)); }

namespace {
/// A radius, and how many edge pixels lie at that distance from a centre.
struct Ring {
    f32 radius = 0;
    s32 support = 0;
};
} // namespace

/// Whether votes are the most along a line. Of equal ones side by side only the first are. They are more than 0, and a cell
/// with 0 ends each line.
static bool isPeak(const s32* votes, std::ptrdiff_t step)
{
    if (*votes <= votes[-step]) return false;
    const s32* next = votes + step;
    while (*next == *votes) next += step;
    return *next < *votes;
}

/// Beyond this radius single precision doesn't hold all squared distances exactly.
constexpr s32 mostExactRadius = 2047;

/// Makes squared distances fall. A centre lies between four pixels, so they are 2 k + 0.5. Where they are many, it is faster to
/// count how often there is each k. `counts` has an element for each, which is 0 before and afterwards, or none at all.
static void sortSquares(std::span<f32> squares, std::span<u32> counts)
{
    constexpr std::size_t elementsPerSquare = 8; // that can be passed in the time in which a square is sorted
    if (counts.empty() || elementsPerSquare * squares.size() < counts.size()) {
        std::sort(squares.begin(), squares.end(), std::greater());
        return;
    }
    for (const f32 square : squares) ++counts[std::size_t(square) / 2];
    auto next = squares.begin();
    for (std::size_t k = counts.size(); k-- > 0; counts[k] = 0) next = std::fill_n(next, counts[k], f32(2 * k) + 0.5f);
}

/// Looks at runs of distances that differ by 1 at most, from the smallest on. The best has the most points for its radius.
static Ring bestRing(const f32* falling, s32 count)
{
    Ring best;
    s32 first = count - 1;
    for (s32 i = count - 2; i >= -1; --i) {
        if (i >= 0 && falling[i] - falling[first] <= 1) continue;
        const Ring ring{falling[(i + first) / 2], first - i};
        const bool isDenser = f32(ring.support) * best.radius >= f32(best.support) * ring.radius;
        const bool isBestTiny = best.radius < std::numeric_limits<f32>::epsilon();
        if (isDenser || (isBestTiny && ring.support >= best.support)) best = ring;
        first = i;
    }
    return best;
}

/// `most` circles at the most. False when there is no memory. Votes count for centres and for radii.
static bool findCircles(Plane<const u8> edges, Plane<const s16> dx, Plane<const s16> dy, s32 width, s32 height,
                        const CircleSearch& search, zelCircle* circles, u32 most, u32* count)
{
    *count = 0;
    const std::size_t pitch = std::size_t(width) + 2, pixels = std::size_t(width) * std::size_t(height);
    Scratch<s32> votes(pitch * (std::size_t(height) + 2)), centres(pixels);
    Scratch<EdgePixel> points(pixels);
    Scratch<f32> distances(pixels);
    Scratch<EdgePixel*> rows(std::size_t(height) + 1); // where the points of each row begin, and where all of them end
    if (!votes || !centres || !points || !distances || !rows) return false;
    std::fill_n(votes.data(), pitch * (std::size_t(height) + 2), 0);

    EdgePixel* end = points.data();
    for (s32 y = 0; y < height; ++y) {
        rows[std::size_t(y)] = end;
        for (s32 x = 0; x < width; ++x) {
            const s32 gx = dx.row(std::size_t(y))[x], gy = dy.row(std::size_t(y))[x];
            if (!edges.row(std::size_t(y))[x] || !(gx | gy)) continue;
            const f32 length = std::sqrt(f32(gx * gx + gy * gy));
            const s32 stepX = rounded(f32(gx * 1024) / length), stepY = rounded(f32(gy * 1024) / length);
            vote(s64{x} << 10, s64{y} << 10, stepX, stepY, search.leastRadius, search.mostRadius, width, height, votes.data(),
                 s64(pitch));
            *end++ = {x, y};
        }
    }
    rows[std::size_t(height)] = end;
    s32* last = centres.data();
    for (s32 y = 1; y + 1 < height; ++y)
        for (s32 x = 1; x + 1 < width; ++x) {
            const s32 place = s32(std::size_t(y) * pitch) + x, *const v = votes.data() + place;
            if (*v > s64(search.votes) && isPeak(v, 1) && isPeak(v, std::ptrdiff_t(pitch))) *last++ = place;
        }
    sortFalling(centres.data(), std::size_t(last - centres.data()), votes.data());

    const f32 nearest = f32(std::max(search.distance, 1u)), least = f32(search.leastRadius), furthest = f32(search.mostRadius);
    const s32 reach = s32(std::min(search.mostRadius, u32(width) + u32(height))) + 1; // no point of a circle is further away
    const std::size_t squares = reach <= mostExactRadius ? std::size_t(reach) * std::size_t(reach) / 2 + 1 : 0;
    const Scratch<u32> counts(squares);
    if (!counts) return false;
    std::fill_n(counts.data(), squares, 0);
    for (const s32 place : std::span(centres.data(), last)) {
        if (*count == most) break;
        const s32 x = place % s32(pitch), y = place / s32(pitch);
        const f32 centreX = f32(x) + 0.5f, centreY = f32(y) + 0.5f;
        const auto squared = [&](f32 u, f32 v) { return (centreX - u) * (centreX - u) + (centreY - v) * (centreY - v); };
        const auto tooClose = [&](const zelCircle& c) { return squared(f32(c.x), f32(c.y)) < nearest * nearest; };
        if (std::any_of(circles, circles + *count, tooClose)) continue;

        s32 kept = 0;
        f32* const found = distances.data();
        for (s32 row = std::max(y - reach, 0); row <= std::min(y + reach, height - 1); ++row) {
            const std::span inRow(rows[std::size_t(row)], rows[std::size_t(row) + 1]);
            const auto isBefore = [](const EdgePixel& p, s32 column) { return p.x < column; };
            for (auto p = std::lower_bound(inRow.begin(), inRow.end(), x - reach, isBefore);
                 p != inRow.end() && p->x <= x + reach; ++p) {
                const f32 d = squared(f32(p->x), f32(p->y));
                if (d >= least * least && d <= furthest * furthest) found[kept++] = d;
            }
        }
        if (kept < 2) continue;
        sortSquares({found, std::size_t(kept)}, {counts.data(), squares});
        std::transform(found, found + kept, found, [](f32 square) { return std::sqrt(square); });

        const auto [radius, support] = bestRing(found, kept);
        if (support > s64(search.votes)) circles[(*count)++] = {x, y, rounded(radius)};
    }
    return true;
}

extern "C" void _houghSortDescent32s(s32* indices, u32 count, const s32* keys) { sortFalling(indices, count, keys); }

extern "C" void calc_accumDataC(s32 stepX, s32 stepY, s32 startX, s32 startY, u32 minRadius, s32 maxRadius,
                                s32 accumulatorStride, s32* accumulator, u32 rows, u32 columns)
{
    vote(startX, startY, stepX, stepY, minRadius, maxRadius, columns, rows, accumulator, accumulatorStride);
}
ZEL_SAME(calc_accumDataC, calc_accumDataV)

/// `data` is not used.
extern "C" void zelHoughCircleu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, zelCircle* circles,
                                  u32* numCircles, u32 maxCircles, u32 minDist, u32 cannyThreshold, u32 accThreshold,
                                  u32 minRadius, u32 maxRadius, void*)
{
    *numCircles = 0;
    const std::size_t size = std::size_t(srcWidth) * srcHeight;
    if (size == 0 || maxCircles == 0) return;
    Scratch<u8> edges(size);
    Scratch<s16> dx(size), dy(size);
    if (!edges || !dx || !dy) return logNoMemory(__func__);
    std::fill_n(dx.data(), size, 0); // the filter leaves out the edges of the image
    std::fill_n(dy.data(), size, 0);
    const MemoryWatch memory;
    zelFilterCanny3x3u8C(src, srcWidth, srcHeight, srcStride, edges.data(), srcWidth, s32(std::max(cannyThreshold / 2, 1u)),
                         s32(cannyThreshold));
    if (memory.sawRefusal()) return; // the edges are unwritten
    zelImageGradientSobelPlanars16_v3C(src, srcWidth, srcHeight, srcStride, dx.data(), dy.data(), 2 * srcWidth);

    if (maxRadius == 0) maxRadius = std::max(srcWidth, srcHeight);
    if (maxRadius <= minRadius) maxRadius = minRadius + 2;
    const Plane<const s16> gx{dx.data(), 2 * srcWidth}, gy{dy.data(), 2 * srcWidth};
    if (!findCircles({edges.data(), srcWidth}, gx, gy, s32(srcWidth), s32(srcHeight),
                     {minDist, accThreshold, minRadius, maxRadius}, circles, maxCircles, numCircles))
        logNoMemory(__func__);
}
