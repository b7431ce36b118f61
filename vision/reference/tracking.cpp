// Points followed from one image to the next, from the smallest level of their pyramids to the largest.
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include "vision/reference/refine.h"
#include <array>
#include <cmath>
#include <span>

using namespace zel;

// Follows points between two images by repeatedly solving for the small shift that best explains
// the grey differences in a window. The exported functions turn their arguments into a Tracker and
// call track, which copies the estimates to the output, describes the pyramid levels and runs
// Tracker::follow for each point. That goes from the smallest level to the largest, and search
// refines the position at each one, starting from the result of the level before. One work area
// serves all points in turn, so they cannot be followed in parallel with it.
struct Level {
    Plane<const u8> pixels;
    s32 width, height;
};
static Position operator+(Position a, Position b) { return {a.x + b.x, a.y + b.y}; }
static Position operator*(Position a, f32 factor) { return {a.x * factor, a.y * factor}; }

/// The slopes inside a patch; they have a pixel less on each side.
extern "C" void calcIxIy_32fC(const f32* src, f32* Ix, f32* Iy, f32*, s32 width, s32 height)
{
    // Twice the outer weight plus the inner one is 0.5, and the pixels compared are two apart. So
    // a ramp that rises by 1 per pixel gives a slope of exactly 1.
    constexpr f32 outer = 0.09375f, inner = 0.3125f;
    for (s32 y = 0; y + 2 < height; ++y, src += width) {
        const f32 *const above = src, *const here = src + width, *const below = here + width;
        const auto smooth = [=](s32 x) { return (below[x] + above[x]) * outer + here[x] * inner; };
        const auto slope = [=](s32 x) { return below[x] - above[x]; };
        for (s32 x = 0; x + 2 < width; ++x) {
            *Ix++ = smooth(x + 2) - smooth(x);
            *Iy++ = (slope(x) + slope(x + 2)) * outer + slope(x + 1) * inner;
        }
    }
}
ZEL_SAME(calcIxIy_32fC, calcIxIy_32fV)

/// The part of a window that lies inside an image.
struct Window {
    // Counted from the corner of the full window, not of the image; right and bottom are
    // exclusive. The default is empty.
    s32 left = 0, top = 0, right = 0, bottom = 0;
    s32 width() const { return right - left; }
    s32 height() const { return bottom - top; }
    bool operator==(const Window&) const = default;
};

struct Tracker {
    // A window has 2 * half + 1 pixels on a side, so there is always one in the middle.
    s32 halfWidth, halfHeight, iterations;
    f32 precision;   // squared length of a step that is short enough

    // `flat` means that the patch has too little structure to fix a shift in both directions,
    // `lost` that no pixel of the window is left to compare.
    enum Status : s32 { tracked = 1, flat = -2, lost = -4 };

    /// Of a patch with a pixel more on each side. `work` holds four of them.
    std::size_t patchSize() const { return (2 * std::size_t(halfWidth) + 3) * (2 * std::size_t(halfHeight) + 3); }

    /// Follows a point through the levels, largest first. `to` is where the search begins, and then what it found: at the
    /// level where the point was lost, in pixels of that level.
    Status follow(std::span<const Level> first, std::span<const Level> second, Position from, Position& to, f32* work) const
    {
        Status status = tracked;
        for (std::size_t level = first.size(); level-- > 0 && status == tracked;) {
            const f32 scale = std::ldexp(1.0f, -s32(level));
            // The start is scaled down once, at the smallest level, and then doubled from level to
            // level. With three levels an estimate of 100 starts at 25; if that ends at 26, the
            // next level starts at 52.
            status = search(first[level], second[level], from * scale, to * (level + 1 == first.size() ? scale : 2), to, work);
        }
        return status;
    }

private:
    /// Moves `to` until its surroundings in the second image look like those of `from` in the first one.
    Status search(const Level& first, const Level& second, Position from, Position to, Position& result, f32* work) const
    {
        const Window known = inside(first, from);
        // One more pixel on each side, which the slopes use up.
        const s32 width = known.width() + 2, height = known.height() + 2;
        // Returns without writing `result`, so the caller keeps the position from before this
        // level, in the scale it had there.
        if (width < 3 || height < 3) return lost;
        const auto end = [&](Status status) { return result = to, status; };
        f32 *const patch = work, *const other = patch + patchSize();
        f32 *const across = other + patchSize(), *const down = across + patchSize();
        sample(first, middle(from, known), width, height, patch);
        // `other` holds nothing yet, so it can be lent as the fourth argument. The loop fills it
        // afterwards.
        core::word(calcIxIy_32f_)(patch, across, down, other, width, height);

        Window summed;
        Position before{};
        f32 xx = 0, xy = 0, yy = 0, inverse = 0;
        for (s32 step = 0; step < iterations; ++step) {
            Window seen = inside(second, to);
            // Only pixels inside both images count. Both windows are counted from their own
            // corners, so they can be intersected directly.
            seen = {std::max(seen.left, known.left), std::max(seen.top, known.top),
                    std::min(seen.right, known.right), std::min(seen.bottom, known.bottom)};
            if (seen.width() < 1 || seen.height() < 1) return end(lost);
            sample(second, middle(to, seen), seen.width(), seen.height(), other);

            // The slopes come from the first image alone, so their sums stay valid while the same
            // part of the window is visible. `summed` starts empty and `seen` is not, so the first
            // step always computes them.
            const bool changed = seen != summed;
            if (changed) xx = xy = yy = 0;
            f32 x = 0, y = 0;
            const f32* pixel = other;
            for (s32 i = seen.top - known.top; i < seen.bottom - known.top; ++i)
                for (s32 j = seen.left - known.left; j < seen.right - known.left; ++j) {
                    // The patch has a border of one pixel, the slopes have none: hence the + 1
                    // here and the rows of width - 2 below.
                    const f32 difference = patch[(i + 1) * width + j + 1] - *pixel++;
                    const f32 dx = across[i * (width - 2) + j], dy = down[i * (width - 2) + j];
                    x += difference * dx, y += difference * dy;
                    if (changed) xx += dx * dx, xy += dx * dy, yy += dy * dy;
                }
            if (changed) {
                const f32 determinant = xx * yy - xy * xy;
                // If all slopes point the same way, as along a straight edge, the equations have
                // no single solution. With dy = 0 everywhere, yy and xy are 0 and so is the
                // determinant.
                if (double(determinant) < 1e-7) return end(flat);
                inverse = 1 / determinant, summed = seen;
            }
            // Solves the two equations with the inverse matrix. For xx = 4, yy = 2, xy = 0, x = 2
            // and y = 1 the determinant is 8 and the move is (0.5, 0.5).
            const Position move{(yy * x - xy * y) * inverse, (xx * y - xy * x) * inverse};
            to = to + move;
            if (move.x * move.x + move.y * move.y < precision) break;
            // This step nearly undoes the last one, so the search swings between two places. Half
            // a step back ends it in the middle.
            if (step > 0 && std::abs(double(move.x + before.x)) < 0.01 && std::abs(double(move.y + before.y)) < 0.01) {
                to = to + move * -0.5f;
                break;
            }
            before = move;
        }
        // Running out of steps counts as tracked too.
        return end(tracked);
    }

    static void sample(const Level& image, Position centre, s32 width, s32 height, f32* patch)
    {
        sampleAround(image.pixels, image.width, image.height, centre, std::size_t(width), std::size_t(height), patch);
    }
    Window inside(const Level& image, Position p) const
    {
        // Converting a float that is out of range to an integer is undefined. The negated test
        // also catches NaN; the empty window then makes the point lost.
        if (!(std::abs(p.x) < 0x1p30f && std::abs(p.y) < 0x1p30f)) return {};
        const s32 x = s32(std::floor(p.x)) - halfWidth, y = s32(std::floor(p.y)) - halfHeight;
        // With halfWidth 3 and p.x = 1.5 the window starts at column -2, so left is 2 and right is
        // 7 in a wide image. Far outside, right falls below left, so callers test for sizes below
        // 1.
        return {std::max(0, -x), std::max(0, -y),
                std::min(2 * halfWidth + 1, image.width - x), std::min(2 * halfHeight + 1, image.height - y)};
    }
    /// The centre of a part of the window around p, half a pixel up and left in either image.
    Position middle(Position p, const Window& part) const
    {
        // For a full window this is -1, hence the half pixel. With halfWidth 3, left 2 and right 7
        // it is 1: the centre lies one pixel further right than that of the full window.
        const s32 x = part.left + part.right - 2 * halfWidth - 2, y = part.top + part.bottom - 2 * halfHeight - 2;
        return p + Position{f32(x), f32(y)} * 0.5f;
    }
};

// Rows of this kind of level follow each other without a gap.
static u32 strideOf(const zelPyramidLevel& level) { return level.width; }
static u32 strideOf(const zelPyramidLevel_v2& level) { return level.stride; }

/// Without memory a level has no pixels, so points get lost there.
static Level levelOf(const void* pixels, const auto& level)
{
    // Keeps the size positive as a signed number.
    const auto limited = [](u32 size) { return s32(std::min(size, 1u << 30)); };
    return {{static_cast<const u8*>(pixels), strideOf(level)}, pixels ? limited(level.width) : 0, limited(level.height)};
}

/// Two images, their pyramids, and how many levels these have. Only the sizes of the first levels are read.
template <class PyramidLevel> struct Images {
    const u8 *first, *second;
    const PyramidLevel *firstLevels, *secondLevels;
    s32 count;
};
struct Points {
    const f32 *from, *estimates;
    f32* to;
    s32* status;
    s32 count;
};

/// Points are left at their estimates when windows are too small or arguments are missing.
template <class PyramidLevel>
static zelStatus track(const Images<PyramidLevel>& images, const Points& points, const Tracker& tracker)
{
    if (!points.from || !points.estimates || !points.to || points.count < 1) return ZELVI_SUCCESS;
    // Done before the other checks, so the output is filled even if nothing can be tracked. The
    // estimates may be the output array itself, which memmove allows.
    std::memmove(points.to, points.estimates, std::size_t(points.count) * sizeof(Position));
    const bool complete = images.first && images.second && images.firstLevels && images.secondLevels && points.status;
    // These returns leave the status array untouched.
    if (!complete || tracker.halfWidth < 2 || tracker.halfHeight < 2 || images.count < 0) return ZELVI_SUCCESS;

    const std::size_t count = std::size_t(images.count);
    Scratch<Level> first(count), second(count);
    // One array of four floats per patch pixel makes the four patches that search lays out one
    // after the other.
    Scratch<std::array<f32, 4>> work(tracker.patchSize());
    if (!first || !second || !work) return ZELVI_ERROR_NO_MEMORY;
    for (std::size_t i = 0; i < count; ++i) {
        // The pixels of level 0 come from the image arguments; the pointer in its pyramid entry is
        // not read.
        first[i] = levelOf(i ? images.firstLevels[i].ptr : images.first, images.firstLevels[i]);
        second[i] = levelOf(i ? images.secondLevels[i].ptr : images.second, images.secondLevels[i]);
    }
    for (s32 i = 0; i < points.count; ++i) {
        const Position from{points.from[2 * i], points.from[2 * i + 1]};
        Position to{points.to[2 * i], points.to[2 * i + 1]};
        // `to` is written back whatever the status, so the output of a lost point can be in the
        // scale of a smaller level.
        points.status[i] = tracker.follow({first.data(), count}, {second.data(), count}, from, to, work[0].data());
        points.to[2 * i] = to.x, points.to[2 * i + 1] = to.y;
    }
    return ZELVI_SUCCESS;
}

// ---- Exported functions ----------------------------------------------------------------------

static constexpr f32 usualPrecision = 0.0009f;

extern "C" void zelTrackLKOpticalFlowf32C(const u8* src1, const u8* src2, u32, u32, const zelPyramidLevel* src1Pyr,
                                          const zelPyramidLevel* src2Pyr, const zelPyramidLevel*, const zelPyramidLevel*,
                                          const f32* featureXY, f32* featureXY_out, s32* featureStatus, s32 featureLen,
                                          s32 windowWidth, s32 windowHeight, s32 maxIterations, s32 nPyramidLevels, f32, f32,
                                          f32, s32)
{
    // Halving makes the window odd: 6 and 7 both give 3, and so 7 pixels. At least one step is
    // made, even for a limit of zero or less.
    const Tracker tracker{windowWidth >> 1, windowHeight >> 1, std::clamp(maxIterations, 1, 100), usualPrecision};
    if (track<zelPyramidLevel>({src1, src2, src1Pyr, src2Pyr, nPyramidLevels},
                               {featureXY, featureXY, featureXY_out, featureStatus, featureLen}, tracker))
        logNoMemory(__func__);
}

extern "C" void zelTrackLKOpticalFlowu8_v2C(const u8* src1, const u8* src2, u32, u32, u32, const zelPyramidLevel_v2* src1Pyr,
                                            const zelPyramidLevel_v2* src2Pyr, const f32* featureXY, f32* featureXY_out,
                                            s32* featureStatus, s32 featureLen, s32 windowWidth, s32 windowHeight,
                                            s32 maxIterations, s32 nPyramidLevels)
{
    const Tracker tracker{windowWidth >> 1, windowHeight >> 1, std::clamp(maxIterations, 1, 100), usualPrecision};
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
    // With the epsilon criterion the caller's step limit is ignored and 30 applies.
    const s32 iterations = termCriteria == ZELVI_TERM_EPSILON ? 30 : std::clamp(maxIterations, 1, 100);
    // Compared with a squared length: 0.01 stops at steps shorter than 0.1 pixel. With 0 no step
    // is short enough, so the step limit or the swing test ends the search.
    const f32 precision = termCriteria == ZELVI_TERM_ITERATIONS ? usualPrecision : std::clamp(maxEpsilon, 0.0f, 10.0f);
    return track<zelPyramidLevel_v2>({src1, src2, src1Pyr, src2Pyr, nPyramidLevels},
                                     {featureXY, use_initial_estimate ? featureXY_estimate : featureXY, featureXY_out,
                                      featureStatus, featureLen},
                                     {windowWidth >> 1, windowHeight >> 1, iterations, precision});
}
