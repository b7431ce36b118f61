// Points followed from one image to the next, from the smallest level of their pyramids to the largest.
#include "vision/reference/scaling/point_tracking.h"
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/features/refine.h"
#include <cmath>

using namespace zel;

// Finds where points of one image lie in another, by moving a window over the second image until
// its steps get short. The exported functions pack their arguments into Images, Points and a
// Tracker; track brings its own memory, trackIn uses the caller's, and both hand over to
// followAll. From there Tracker::follow takes one point from the smallest level to level 0, where
// the place found on one level starts the search on the next. All points share the same work
// memory, which search fills anew, so they are handled one after another.
struct Level {
    Plane<const u8> pixels;
    s32 width, height;
};
static Position operator+(Position a, Position b) { return {a.x + b.x, a.y + b.y}; }
static Position operator*(Position a, f32 factor) { return {a.x * factor, a.y * factor}; }

/// Calls work(x, T()) for a row: for each pixel (T = f32), or for four at a time, the last of which overlap those before.
template <class Work> [[gnu::always_inline]] inline void alongRow(std::size_t count, Work work)
{
    constexpr std::size_t step = sizeof(Quad) / sizeof(f32);
    if (count < step) {
        for (std::size_t x = 0; x < count; ++x) work(x, f32());
        return;
    }
    std::size_t x = 0;
    for (; x + 2 * step <= count; x += 2 * step) {
        work(x, Quad());
        work(x + step, Quad());
    }
    if (x + step <= count) work(x, Quad());
    // The rest is done by stepping back to the last four pixels: for 10 the calls start at 0, 4
    // and 6, so 6 and 7 are done twice. That needs work that does not read what it has written.
    if (count % step) work(count - step, Quad());
}

/// The slopes inside a patch; they have a pixel less on each side. `work` has room for two rows.
extern "C" void calcIxIy_32fC(const f32* __restrict src, f32* __restrict Ix, f32* __restrict Iy, f32* __restrict work,
                              s32 width, s32 height)
{
    // The weights 3/32, 10/32 and 3/32 add up to one half, and the differences span two pixels. So
    // a ramp that rises by 1 per pixel gives 0.5 * 2 = 1, and the steps of search come out in
    // pixels.
    constexpr f32 outer = 0.09375f, inner = 0.3125f;
    if (width < 3) return;
    const auto store = [](f32* to, auto values) { std::memcpy(to, &values, sizeof values); };
    const std::size_t columns = std::size_t(width), inside = columns - 2;
    // Both rows are rebuilt for each y, `smooth` for Ix and `slope` for Iy. They have the full
    // width, as the second pass reads from x to x + 2.
    f32 *const smooth = work, *const slope = work + columns;
    for (s32 y = 0; y + 2 < height; ++y, src += columns, Ix += inside, Iy += inside) {
        alongRow(columns, [=]<class T>(std::size_t x, T) {
            const T above = valuesAt<T>(src + x), here = valuesAt<T>(src + columns + x),
                    below = valuesAt<T>(src + 2 * columns + x);
            store(smooth + x, (below + above) * outer + here * inner);
            store(slope + x, below - above);
        });
        alongRow(inside, [=]<class T>(std::size_t x, T) {
            const T left = valuesAt<T>(slope + x), here = valuesAt<T>(slope + x + 1), right = valuesAt<T>(slope + x + 2);
            store(Ix + x, valuesAt<T>(smooth + x + 2) - valuesAt<T>(smooth + x));
            store(Iy + x, (left + right) * outer + here * inner);
        });
    }
}
ZEL_SAME(calcIxIy_32fC, calcIxIy_32fV)

/// The part of a window that lies inside an image.
struct Window {
    s32 left = 0, top = 0, right = 0, bottom = 0;
    s32 width() const { return right - left; }
    s32 height() const { return bottom - top; }
    bool operator==(const Window&) const = default;
};

/// Empty for a point that is far away, or nowhere.
static Window windowInside(s32 width, s32 height, Position p, s32 halfWidth, s32 halfHeight)
{
    // A negated comparison, so that NaN, which compares as false, ends here too. The limit also
    // keeps the conversions to s32 below in range.
    if (!(std::abs(p.x) < 0x1p30f && std::abs(p.y) < 0x1p30f)) return {};
    // x and y are the window's corner in the image; the result counts from that corner. With width
    // 100 and halfWidth 5, p.x = 3.7 gives x = -2, left 2 and right 11, and p.x = 98 gives x = 93
    // and right 7. Beyond the image right can fall below left, so callers have to test the sizes.
    const s32 x = s32(std::floor(p.x)) - halfWidth, y = s32(std::floor(p.y)) - halfHeight;
    return {std::max(0, -x), std::max(0, -y), std::min(2 * halfWidth + 1, width - x), std::min(2 * halfHeight + 1, height - y)};
}

static u32 strideOf(const zelPyramidLevel& level) { return level.width; }
static u32 strideOf(const zelPyramidLevel_v2& level) { return level.stride ? level.stride : level.width; }

/// Without memory a level has no pixels, so points get lost there.
static Level levelOf(const u8* image, const auto& level, s32 index)
{
    const u8* const pixels = index ? static_cast<const u8*>(level.ptr) : image;
    const auto limited = [](u32 size) { return s32(std::min(size, 1u << 30)); };
    // With a width of 0 windowInside finds no columns, so search gives up before a pixel is read.
    return {{pixels, strideOf(level)}, pixels ? limited(level.width) : 0, limited(level.height)};
}

/// Two images, their pyramids, and how many levels these have. Level 0 of a pyramid is the image itself: only its size is read.
template <class PyramidLevel> struct Images {
    const u8 *first, *second;
    const PyramidLevel *firstLevels, *secondLevels;
    s32 count;

    /// Programs may give only the pixels of the second pyramid. Then a level is as large as that of the first.
    PyramidLevel secondLevel(s32 index) const
    {
        PyramidLevel level = secondLevels[index];
        // One missing size is enough to take over the whole level of the first pyramid, including
        // a stride if it has one. Just the pointer remains that of the second.
        if (level.width && level.height) return level;
        level = firstLevels[index];
        level.ptr = secondLevels[index].ptr;
        return level;
    }
};

// The sums below grow pixel by pixel. In another order they would be rounded differently.
using Pair [[gnu::vector_size(8)]] = f32;

/// Adds the differences of two patches, times their slopes.
static Pair addDifferences(const f32* first, const f32* second, const f32* across, const f32* down, std::size_t count,
                           Pair sums)
{
    std::size_t i = 0;
#pragma GCC unroll 2
    for (; i + 4 <= count; i += 4) {
        const Quad difference = valuesAt<Quad>(first + i) - valuesAt<Quad>(second + i);
        const Quad x = difference * valuesAt<Quad>(across + i), y = difference * valuesAt<Quad>(down + i);
        // These hold x0 y0 x1 y1 and x2 y2 x3 y3. The products are made four at a time but added
        // pair by pair, in the order of the loop for the rest.
        const Quad two = __builtin_shufflevector(x, y, 0, 4, 1, 5), more = __builtin_shufflevector(x, y, 2, 6, 3, 7);
        sums += __builtin_shufflevector(two, two, 0, 1);
        sums += __builtin_shufflevector(two, two, 2, 3);
        sums += __builtin_shufflevector(more, more, 0, 1);
        sums += __builtin_shufflevector(more, more, 2, 3);
    }
    for (; i < count; ++i) sums += (first[i] - second[i]) * Pair{across[i], down[i]};
    return sums;
}

/// Adds the products of slopes: across * across, down * down, across * down.
static Quad addProducts(const f32* across, const f32* down, std::size_t count, Quad sums)
{
    std::size_t i = 0;
#pragma GCC unroll 2
    for (; i + 4 <= count; i += 4) {
        const Quad x = valuesAt<Quad>(across + i), y = valuesAt<Quad>(down + i), xx = x * x, yy = y * y, xy = x * y;
        const Quad squares = __builtin_shufflevector(xx, yy, 0, 4, 1, 5), more = __builtin_shufflevector(xx, yy, 2, 6, 3, 7);
        const Quad mixed = __builtin_shufflevector(xy, xy, 0, 0, 1, 1), others = __builtin_shufflevector(xy, xy, 2, 2, 3, 3);
        // The lanes are xx, yy, xy and xy again. The fourth only fills the vector: the loop for
        // the rest adds 0 to it, and search reads the first three.
        sums += __builtin_shufflevector(squares, mixed, 0, 1, 4, 5);
        sums += __builtin_shufflevector(squares, mixed, 2, 3, 6, 7);
        sums += __builtin_shufflevector(more, others, 0, 1, 4, 5);
        sums += __builtin_shufflevector(more, others, 2, 3, 6, 7);
    }
    for (; i < count; ++i) sums += Quad{across[i], down[i], across[i]} * Quad{across[i], down[i], down[i]};
    return sums;
}

struct Tracker {
    s32 halfWidth, halfHeight, iterations;
    f32 precision; // squared length of a step that is short enough

    enum Status : s32 { tracked = 1, flat = -2, lost = -4 };

    /// The floats in `work`: a patch with a pixel more on each side than the window, and three of the window's size.
    std::size_t workSize() const
    {
        constexpr s32 hugeHalf = 1 << 28; // below it, the bytes fit into 64 bits
        // Halves of 3 need 9 * 9 + 3 * 7 * 7 = 228 floats. For huge windows SIZE_MAX makes the
        // size test in trackIn fail.
        return std::max(halfWidth, halfHeight) < hugeHalf ? areaWithRim(1) + 3 * areaWithRim(0) : SIZE_MAX;
    }

    /// Follows a point through the levels, smallest first. `to` is where the search begins, and then what it found or where the
    /// point was lost, always in pixels of the image.
    template <class PyramidLevel>
    Status follow(const Images<PyramidLevel>& images, Position from, Position& to, f32* work) const
    {
        Status status = tracked;
        for (s32 level = images.count - 1; level >= 0 && status == tracked; --level) {
            // On level 2 the point (100, 60) is searched at (25, 15), and a move by one pixel
            // there is one by four in the image.
            const f32 scale = std::ldexp(1.0f, -level);
            const Level first = levelOf(images.first, images.firstLevels[level], level);
            const Level second = levelOf(images.second, images.secondLevel(level), level);
            Position place = to * scale;
            // `place` goes in as a copy and comes back by reference. If the first image has no
            // window, search writes nothing and the place stays where it began.
            status = search(first, second, from * scale, place, place, work);
            to = place * (1 / scale);
        }
        return status;
    }

private:
    std::size_t areaWithRim(std::size_t rim) const
    {
        return (2 * (std::size_t(halfWidth) + rim) + 1) * (2 * (std::size_t(halfHeight) + rim) + 1);
    }

    /// Moves `to` until its surroundings in the second image look like those of `from` in the first one. Without a window there
    /// is no result.
    Status search(const Level& first, const Level& second, Position from, Position to, Position& result, f32* work) const
    {
        // This window stays the same for all steps, so the patch and its slopes are made once, and
        // only the second image is sampled again.
        const Window known = inside(first, from);
        const s32 width = known.width() + 2, height = known.height() + 2;
        if (width < 3 || height < 3) return lost;
        const auto end = [&](Status status) {
            result = to;
            return status;
        };
        f32 *const patch = work, *const other = patch + areaWithRim(1);
        f32 *const across = other + areaWithRim(0), *const down = across + areaWithRim(0);
        sample(first, middle(from, known), width, height, patch);
        // `other` is still unused and lends its space for the two rows of work. They take 2 * (w +
        // 2) floats for w columns, which fits because canTrack asks for halves of at least 2: a 5
        // x 5 window needs 14 of 25, but 3 x 3 would need 10 of 9.
        core::word(calcIxIy_32f_)(patch, across, down, other, width, height);
        // This has to follow the slopes, which read the rim. From here on patch, across and down
        // have the same layout, known.width() floats per row, so one index serves all three.
        removeRim(patch, std::size_t(known.width()), std::size_t(known.height()));

        Window summed;
        Position before{};
        f32 xx = 0, xy = 0, yy = 0, inverse = 0;
        for (s32 step = 0; step < iterations; ++step) {
            Window seen = inside(second, to);
            // Both windows count from their own corners, so equal numbers mean matching pixels and
            // the common part can be cut out directly. Near a border it may change from step to
            // step.
            seen = {std::max(seen.left, known.left), std::max(seen.top, known.top), std::min(seen.right, known.right),
                    std::min(seen.bottom, known.bottom)};
            if (seen.width() < 1 || seen.height() < 1) return end(lost);
            sample(second, middle(to, seen), seen.width(), seen.height(), other);

            // The common part then has no gaps in patch, across and down, and one run adds its
            // pixels in the same order as row by row.
            const bool whole = seen.width() == known.width(); // then all rows are like one
            const s32 rows = whole ? 1 : seen.height();
            const std::size_t count = std::size_t(seen.width() * (whole ? seen.height() : 1));
            // The first common pixel in the arrays of the known window. If that begins at column
            // 2, row 0 with 9 columns, and `seen` at column 3, row 1, this is 1 * 9 + 3 - 2 = 10.
            // `other` needs no offset, as it holds the common part alone.
            const s32 start = (seen.top - known.top) * known.width() + seen.left - known.left;
            // The slopes belong to the first image, so their products change only with the common
            // part. `summed` starts empty while `seen` has at least one pixel here, so the first
            // step computes them and sets `inverse` before its use.
            if (seen != summed) {
                Quad products{};
                for (s32 y = 0, i = start; y < rows; ++y, i += known.width())
                    products = addProducts(across + i, down + i, count, products);
                xx = products[0];
                yy = products[1];
                xy = products[2];
                const f32 determinant = xx * yy - xy * xy;
                // On an even area, or along a straight edge, the two equations below have no
                // single solution and the determinant goes towards 0. `to` keeps the steps made so
                // far.
                if (double(determinant) < 1e-7) return end(flat);
                inverse = 1 / determinant;
                summed = seen;
            }
            Pair sums{};
            for (s32 y = 0, i = start; y < rows; ++y, i += known.width())
                sums = addDifferences(patch + i, other + y * seen.width(), across + i, down + i, count, sums);
            const f32 x = sums[0], y = sums[1];
            // Solves xx * mx + xy * my = x and xy * mx + yy * my = y. With xx = 4, yy = 2, xy = 0,
            // x = 2 and y = 1 the determinant is 8 and the move (4 / 8, 4 / 8) = (0.5, 0.5).
            const Position move{(yy * x - xy * y) * inverse, (xx * y - xy * x) * inverse};
            to = to + move;
            if (move.x * move.x + move.y * move.y < precision) break;
            const bool turnsBack = std::abs(double(move.x + before.x)) < 0.01 && std::abs(double(move.y + before.y)) < 0.01;
            // Moves that cancel each other could go on until the iterations run out. After 10,
            // 10.5 and 10 again, move is -0.5 and the result 10.25. In the first step `before` is
            // still zero, and a tiny move would look like a turn.
            if (step > 0 && turnsBack) { // the place lies half way
                to = to + move * -0.5f;
                break;
            }
            before = move;
        }
        // Points whose iterations ran out end here as well, so the status does not tell whether
        // the steps became short.
        return end(tracked);
    }

    /// Moves the pixels inside together.
    static void removeRim(f32* patch, std::size_t width, std::size_t height)
    {
        // Top to bottom, because a row lands at least width + 3 floats before its source and so
        // never on a row still to be read. With width 9, row 1 goes from 23 to 9.
        for (std::size_t y = 0; y < height; ++y)
            std::memmove(patch + y * width, patch + (y + 1) * (width + 2) + 1, width * sizeof(f32));
    }
    static void sample(const Level& image, Position centre, s32 width, s32 height, f32* patch)
    {
        const std::size_t columns = std::size_t(width), rows = std::size_t(height);
        sampleAround(image.pixels, image.width, image.height, centre, {patch, columns, rows, columns});
    }
    Window inside(const Level& image, Position p) const
    {
        return windowInside(image.width, image.height, p, halfWidth, halfHeight);
    }
    /// The centre of a part of the window around p, half a pixel up and left in either image.
    Position middle(Position p, const Window& part) const
    {
        // For a whole window this is -1, half of which is the shift. With halfWidth 5, left 2 and
        // right 11 it is 1: the middle column 6 lies one after the centre, less the half pixel.
        // Both images get the same shift, so it does not appear as motion.
        const s32 x = part.left + part.right - 2 * halfWidth - 2, y = part.top + part.bottom - 2 * halfHeight - 2;
        return p + Position{f32(x), f32(y)} * 0.5f;
    }
};

struct Points {
    const f32 *from, *estimates;
    f32* to;
    s32* status;
    s32 count;
};

// Steps below 0.03 pixels, as 0.03 * 0.03 = 0.0009.
static constexpr f32 usualPrecision = 0.0009f;

static Tracker trackerFor(s32 halfWidth, s32 halfHeight, s32 maxIterations, s32 until = ZELVI_TERM_ITERATIONS, f32 epsilon = 0)
{
    // ZELVI_TERM_EPSILON replaces the caller's count by 30, and ZELVI_TERM_ITERATIONS its epsilon
    // by usualPrecision. With another value both of the caller's limits hold, within these ranges.
    const s32 iterations = until == ZELVI_TERM_EPSILON ? 30 : std::clamp(maxIterations, 1, 100);
    const f32 precision = until == ZELVI_TERM_ITERATIONS ? usualPrecision : std::clamp(epsilon, 0.0f, 10.0f);
    return {halfWidth, halfHeight, iterations, precision};
}

template <class PyramidLevel>
static bool canTrack(const Images<PyramidLevel>& images, const Points& points, const Tracker& tracker)
{
    // A count of 0 levels passes: follow then leaves the point at its start and reports it as
    // tracked.
    const bool hasImages = images.first && images.second && images.firstLevels && images.secondLevels && images.count >= 0;
    const bool hasPoints = points.from && points.to && points.status && points.count > 0;
    return hasImages && hasPoints && tracker.halfWidth >= 2 && tracker.halfHeight >= 2;
}

/// The search for each point begins where its result goes.
template <class PyramidLevel>
static void followAll(const Images<PyramidLevel>& images, const Points& points, const Tracker& tracker, f32* work)
{
    for (std::size_t i = 0; i < std::size_t(points.count); ++i) {
        // Each point is read before its result is written, so `from` and `to` may be the same
        // array.
        const Position from{points.from[2 * i], points.from[2 * i + 1]};
        Position to{points.to[2 * i], points.to[2 * i + 1]};
        points.status[i] = tracker.follow(images, from, to, work);
        points.to[2 * i] = to.x;
        points.to[2 * i + 1] = to.y;
    }
}

/// Points are left at their estimates when windows are too small or arguments are missing.
template <class PyramidLevel>
static zelStatus track(const Images<PyramidLevel>& images, const Points& points, const Tracker& tracker)
{
    if (!points.from || !points.estimates || !points.to || points.count < 1) return ZELVI_SUCCESS;
    // This comes before canTrack so that the output is filled even if nothing can be followed. The
    // estimates may be the output array itself, hence memmove.
    std::memmove(points.to, points.estimates, std::size_t(points.count) * sizeof(Position));
    // The statuses stay as they were in this case, and the result is still success.
    if (!canTrack(images, points, tracker)) return ZELVI_SUCCESS;

    const Scratch<f32> work(tracker.workSize());
    if (!work) return ZELVI_ERROR_NO_MEMORY;
    followAll(images, points, tracker, work.data());
    return ZELVI_SUCCESS;
}

/// The same in the caller's memory, and with the estimates in place.
template <class PyramidLevel>
static void trackIn(void* scratch, s32 scratchBytes, const Images<PyramidLevel>& images, const Points& points,
                    const Tracker& tracker)
{
    constexpr s64 bytesPerLevel = 20; // part of the size that callers have to bring, though nothing is kept there
    if (!scratch || !canTrack(images, points, tracker)) return;
    const s64 workBytes = scratchBytes - bytesPerLevel * images.count;
    // The test for a negative size has to come first, since as std::size_t it would be huge.
    // Halves of 3 and 3 levels need 60 + 4 * 228 = 972 bytes.
    if (workBytes < 0 || std::size_t(workBytes) / sizeof(f32) < tracker.workSize()) return;
    followAll(images, points, tracker, static_cast<f32*>(scratch));
}

// ---- Exported functions ----------------------------------------------------------------------

extern "C" void zelTrackLKOpticalFlowf32C(const u8* src1, const u8* src2, u32, u32, const zelPyramidLevel* src1Pyr,
                                          const zelPyramidLevel* src2Pyr, const zelPyramidLevel*, const zelPyramidLevel*,
                                          const f32* featureXY, f32* featureXY_out, s32* featureStatus, s32 featureLen,
                                          s32 windowWidth, s32 windowHeight, s32 maxIterations, s32 nPyramidLevels, f32, f32,
                                          f32, s32)
{
    // Halving rounds down and a window has 2 * half + 1 pixels, so 6 and 7 both give 7, while 3
    // gives a half of 1, which canTrack refuses. The size of the images is taken from level 0 of
    // the pyramids, not from the unnamed arguments.
    const Tracker tracker = trackerFor(windowWidth >> 1, windowHeight >> 1, maxIterations);
    if (track<zelPyramidLevel>({src1, src2, src1Pyr, src2Pyr, nPyramidLevels},
                               {featureXY, featureXY, featureXY_out, featureStatus, featureLen}, tracker))
        logNoMemory(__func__);
}

extern "C" void zelTrackLKOpticalFlowu8_v2C(const u8* src1, const u8* src2, u32, u32, u32, const zelPyramidLevel_v2* src1Pyr,
                                            const zelPyramidLevel_v2* src2Pyr, const f32* featureXY, f32* featureXY_out,
                                            s32* featureStatus, s32 featureLen, s32 windowWidth, s32 windowHeight,
                                            s32 maxIterations, s32 nPyramidLevels)
{
    const Tracker tracker = trackerFor(windowWidth >> 1, windowHeight >> 1, maxIterations);
    if (track<zelPyramidLevel_v2>({src1, src2, src1Pyr, src2Pyr, nPyramidLevels},
                                  {featureXY, featureXY, featureXY_out, featureStatus, featureLen}, tracker))
        logNoMemory(__func__);
}

extern "C" zelStatus zelTrackLKOpticalFlowu8_v3C(const u8* src1, const u8* src2, u32, u32, u32,
                                                 const zelPyramidLevel_v2* src1Pyr, const zelPyramidLevel_v2* src2Pyr,
                                                 const f32* featureXY, const f32* featureXY_estimate, f32* featureXY_out,
                                                 s32* featureStatus, s32 featureLen, s32 windowWidth, s32 windowHeight,
                                                 s32 nPyramidLevels, zelTerminationCriteria termCriteria, s32 maxIterations,
                                                 f32 maxEpsilon, s32 use_initial_estimate)
{
    const Tracker tracker = trackerFor(windowWidth >> 1, windowHeight >> 1, maxIterations, s32(termCriteria), maxEpsilon);
    // If estimates are asked for but their pointer is null, track returns success and writes
    // nothing, not even the output points.
    return track<zelPyramidLevel_v2>(
        {src1, src2, src1Pyr, src2Pyr, nPyramidLevels},
        {featureXY, use_initial_estimate ? featureXY_estimate : featureXY, featureXY_out, featureStatus, featureLen}, tracker);
}

void lkOpticalFlow_v3(const u8* first, const u8* second, u32, u32, u32, const zelPyramidLevel_v2* firstPyramid,
                      const zelPyramidLevel_v2* secondPyramid, const f32* from, f32 epsilon, f32* to, s32* status, s32 count,
                      s32 halfWidth, s32 halfHeight, s32 maxIterations, s32 levels, void* scratch, s32 scratchBytes, s32 until)
{
    trackIn<zelPyramidLevel_v2>(scratch, scratchBytes, {first, second, firstPyramid, secondPyramid, levels},
                                {from, to, to, status, count},
                                trackerFor(halfWidth, halfHeight, maxIterations, until, epsilon));
}

void lkOpticalFlow_v2(const u8* first, const u8* second, u32 width, u32 height, u32 stride,
                      const zelPyramidLevel_v2* firstPyramid, const zelPyramidLevel_v2* secondPyramid, const f32* from, f32* to,
                      s32* status, s32 count, s32 halfWidth, s32 halfHeight, s32 maxIterations, s32 levels, void* scratch,
                      s32 scratchBytes)
{
    // The epsilon of 0 has no effect, because trackerFor takes usualPrecision for
    // ZELVI_TERM_ITERATIONS.
    lkOpticalFlow_v3(first, second, width, height, stride, firstPyramid, secondPyramid, from, 0, to, status, count, halfWidth,
                     halfHeight, maxIterations, levels, scratch, scratchBytes, ZELVI_TERM_ITERATIONS);
}

void lkOpticalFlow(const u8* first, const u8* second, u32, u32, const zelPyramidLevel* firstPyramid,
                   const zelPyramidLevel* secondPyramid, const f32* from, f32* to, s32* status, s32 count, s32 halfWidth,
                   s32 halfHeight, s32 maxIterations, s32 levels, void* scratch, s32 scratchBytes)
{
    trackIn<zelPyramidLevel>(scratch, scratchBytes, {first, second, firstPyramid, secondPyramid, levels},
                             {from, to, to, status, count}, trackerFor(halfWidth, halfHeight, maxIterations));
}

void intersect(f32 x, f32 y, s32 halfWidth, s32 halfHeight, s32 width, s32 height, s32* minX, s32* minY, s32* maxX, s32* maxY)
{
    // Callers have to expect empty windows: beyond the image a maximum can lie below its minimum
    // or even below 0, and for NaN or coordinates from 2^30 on all four numbers are 0.
    const Window window = windowInside(width, height, {x, y}, halfWidth, halfHeight);
    *minX = window.left;
    *minY = window.top;
    *maxX = window.right;
    *maxY = window.bottom;
}

const u8* adjustRect(const u8* src, s32* x0, s32* y0, s32* x1, s32* y1, s32 width, s32 height, s32 stride, s32 patchWidth,
                     s32 patchHeight, s32 x, s32 y)
{
    // The last column and row are no starting pixels, as they lack a neighbour: with width 100 and
    // patchWidth 8, x = 95 gives *x0 = 0 and *x1 = 4, columns 95 to 98. 64 bits keep the
    // differences from overflowing. Unlike *x0, *y0 is not limited to the patch: for y = -20 it is
    // 20, so rows are empty whenever *y0 is not below *y1.
    const s64 lastColumn = s64{width} - 1, lastRow = s64{height} - 1;
    *x0 = s32(std::min<s64>(std::max<s64>(-s64{x}, 0), patchWidth));
    *y0 = s32(std::clamp<s64>(-s64{y}, 0, INT32_MAX));
    *x1 = s32(std::min<s64>(std::max<s64>(lastColumn - x, 0), patchWidth));
    *y1 = s32(std::min<s64>(std::max<s64>(lastRow - y, 0), patchHeight));
    const s64 column = std::min<s64>(std::max(x, 0), lastColumn), row = std::min<s64>(std::max(y, 0), lastRow);
    // For x = -3 the column is 0 and *x0 is 3, so the result plus 3 is column 0 of the image. Rows
    // are not moved back like this: for y = -2 the result is already in row 0, which is row 2 of
    // the patch.
    return src + (row * stride + column - *x0);
}
