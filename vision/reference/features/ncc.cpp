// Where an image matches a patch best: normalised cross-correlation.
#include "vision/core/helpers.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include <cmath>

using namespace zel;

struct Patch {
    const u8* pixels;
    u32 width, height;
};

// ---- Sums ------------------------------------------------------------------------------------

extern "C" void integrateImageLineC(const u8* src, u32 count, u16* sum, u32* squareSum)
{
    u32 pixels = 0, squares = 0;
    for (std::size_t i = 0; i < count; ++i) {
        pixels += src[i];
        squares += u32(src[i] * src[i]);
    }
    *sum = u16(pixels);
    *squareSum = squares;
}
ZEL_SAME(integrateImageLineC, integrateImageLineV)

/// out[i] = the products of the patch's pixels with those of the window i columns right of the first.
static void multiplyWindows(const Patch& patch, const u8* first, std::size_t stride, std::size_t count, u32* out)
{
    const auto multiply = [&]<std::size_t windows>(std::integral_constant<std::size_t, windows>, std::size_t x) {
        u32 sums[windows] = {};
        for (std::size_t i = 0; i < patch.height; ++i) {
            const u8 *const weights = patch.pixels + i * patch.width, *const pixels = first + i * stride + x;
            for (std::size_t j = 0; j < patch.width; ++j)
                for (std::size_t k = 0; k < windows; ++k) sums[k] += u32(weights[j] * pixels[j + k]);
        }
        std::copy_n(sums, windows, out + x);
    };
    std::size_t x = 0;
    for (; x + 8 <= count; x += 8) multiply(std::integral_constant<std::size_t, 8>(), x);
    for (; x < count; ++x) multiply(std::integral_constant<std::size_t, 1>(), x);
}

/// (x, y) is the middle of the first window.
extern "C" void dotProductNC(const u8* patch, u32 patchWidth, s32 patchHeight, const u8* image, u32 imageStride, u32 x, u32 y,
                             u32 count, u32* dst)
{
    const Patch whole{patch, patchWidth, u32(std::max(patchHeight, 0))};
    const u8* const first = image + (y - whole.height / 2) * std::size_t(imageStride) + (x - patchWidth / 2);
    multiplyWindows(whole, first, imageStride, count, dst);
}
ZEL_NEON(dotProductNC, dotProductNV)

// ---- Search ----------------------------------------------------------------------------------

/// Where the middle of the patch may lie: up to halfX and halfY pixels from (x, y), or in a disk with the radius halfX.
struct SearchArea {
    bool has(s32 dx, s32 dy) const
    {
        return std::abs(dx) <= halfX && std::abs(dy) <= halfY && (!disk || dx * dx + dy * dy <= halfX * halfX);
    }
    s32 x, y, halfX, halfY;
    bool disk = false;
};

static constexpr s32 perfectScore = 128, flatScore = -127;

/// subX and subY lead from the pixel to the peak.
struct Match {
    s32 x = 0, y = 0, score = 0;
    f32 subX = 0, subY = 0;
};
enum class SearchResult { found, nothingAlike, flatPatch, flatWindow, noMemory };

namespace {
/// All windows have to lie inside the image. multiply(x, y, count, out) does what multiplyWindows does, from the window whose
/// first pixel lies at (x, y).
template <class Multiply> class Search {
public:
    Search(const Patch& patch, Plane<const u8> image, const SearchArea& area, Multiply multiply)
        : patch_(patch), area_(area), multiply_(multiply), pixels_(u64(patch.width) * patch.height),
          left_(area.x - area.halfX - s32(patch.width / 2)), top_(area.y - area.halfY - s32(patch.height / 2)),
          width_(u32(2 * area.halfX) + patch.width), height_(u32(2 * area.halfY) + patch.height),
          sums_((width_ + 1) * (height_ + 1)), squares_((width_ + 1) * (height_ + 1)), products_(width_)
    {
        u64 squares = 0;
        for (std::size_t i = 0; i < pixels_; ++i) {
            patchSum_ += patch.pixels[i];
            squares += u32(patch.pixels[i] * patch.pixels[i]);
        }
        patchVariance_ = varianceOf(patchSum_, squares);
        if (sums_ && squares_)
            zelIntegratePatchu8V(image.data, 0, 0, image.stride, left_, top_, u32(width_), u32(height_), sums_.data(),
                                 squares_.data());
    }

    /// Unless leastVariance is 0, a patch or window that varies less is refused.
    SearchResult run(s32 leastVariance, bool refine, Match& best) const
    {
        if (!sums_ || !squares_ || !products_) return SearchResult::noMemory;
        if (leastVariance && patchVariance_ < leastVariance) {
            best.score = flatScore;
            return SearchResult::flatPatch;
        }
        s32 dx = 0, dy = 0;
        const Window most = findMostAlike(dx, dy);
        if (!most.likeness) return SearchResult::nothingAlike;
        best = {area_.x + dx, area_.y + dy, flatScore};
        if (leastVariance && most.variance <= leastVariance) return SearchResult::flatWindow;
        best.score = scoreOf(most);
        if (refine) {
            if (dx > -area_.halfX && dx < area_.halfX - 1) best.subX = peakBetween({dx - 1, dy}, best.score, {dx + 1, dy});
            if (dy > -area_.halfY && dy < area_.halfY - 1) best.subY = peakBetween({dx, dy - 1}, best.score, {dx, dy + 1});
        }
        return SearchResult::found;
    }

private:
    /// A window's covariance with the patch, and its variance, both times the number of pixels.
    struct Window {
        s32 likeness, variance;
    };
    using Place = Point2<s32>; // from the middle of the area

    s32 varianceOf(u64 sum, u64 squares) const { return s32(squares - sum * sum / pixels_); }
    Window windowAt(s32 dx, s32 dy, u32 product) const
    {
        const auto sumOf = [&](const Scratch<u32>& table) {
            const u32* const above = &table[std::size_t(dy + area_.halfY) * (width_ + 1) + std::size_t(dx + area_.halfX)];
            const u32* const below = above + patch_.height * (width_ + 1);
            return above[0] - above[patch_.width] - below[0] + below[patch_.width];
        };
        const u32 sum = sumOf(sums_);
        return {s32(s64(product) - s64(patchSum_ * sum / pixels_)), varianceOf(sum, sumOf(squares_))};
    }
    /// No window is more alike than the patch itself. Where cut numbers say so, the contrast is too small to tell anything.
    s32 scoreOf(const Window& w) const
    {
        const s32 score = s32(f32(w.likeness) * perfectScore / std::sqrt(f32(patchVariance_) * f32(w.variance)) + 0.5f);
        return score > perfectScore ? -1 : score;
    }

    /// Of equals the one nearest to the middle, so that a patch stays where it was on the side of a plain thing. Its likeness
    /// is 0 if there is none.
    Window findMostAlike(s32& x, s32& y) const
    {
        const auto square = [](const Window& w) { return f32(w.likeness) * f32(w.likeness); };
        Window most{};
        const auto isBetter = [&](const Window& w, s32 dx, s32 dy) {
            const f32 own = square(w) * f32(most.variance), other = square(most) * f32(w.variance);
            const auto distance = [](s64 dx, s64 dy) { return dx * dx + dy * dy; };
            return !most.likeness || own > other || (own == other && distance(dx, dy) < distance(x, y));
        };
        for (s32 dy = -area_.halfY; dy <= area_.halfY; ++dy) {
            s32 reach = area_.halfX;
            while (!area_.has(reach, dy)) --reach;
            multiply_(left_ + area_.halfX - reach, top_ + area_.halfY + dy, u32(2 * reach + 1), products_.data());
            for (s32 dx = -reach; dx <= reach; ++dx) {
                const Window w = windowAt(dx, dy, products_[std::size_t(dx + reach)]);
                if (w.likeness <= 0 || !isBetter(w, dx, dy)) continue;
                most = w;
                x = dx;
                y = dy;
            }
        }
        return most;
    }

    /// Where a parabola through three scores has its peak. 0 if it lies further away than the neighbours.
    f32 peakBetween(Place before, s32 score, Place after) const
    {
        s32 scores[2], *next = scores;
        for (const auto [dx, dy] : {before, after}) {
            if (!area_.has(dx, dy)) return 0;
            u32 product;
            multiply_(left_ + area_.halfX + dx, top_ + area_.halfY + dy, 1u, &product);
            const Window w = windowAt(dx, dy, product);
            if (w.likeness < 1) return 0;
            *next++ = scoreOf(w);
        }
        const s32 curvature = 4 * score - 2 * (scores[0] + scores[1]);
        const f32 shift = curvature ? f32(scores[1] - scores[0]) / f32(curvature) : 0;
        return std::abs(shift) < 1 ? shift : 0;
    }

    const Patch& patch_;
    const SearchArea& area_;
    Multiply multiply_;
    u64 pixels_, patchSum_ = 0;
    s32 patchVariance_, left_, top_; // of the first window's first pixel
    std::size_t width_, height_;     // of all windows together
    Scratch<u32> sums_, squares_, products_;
};
} // namespace

// ---- Patches of 8 x 8 pixels -----------------------------------------------------------------

/// What the functions for these patches return.
namespace status8x8 {
enum : s32 { failed = -1, found, badArea, outsideImage, nothingAlike, flatPatch, flatWindow };
}

static s32 status8x8Of(SearchResult result)
{
    switch (result) {
    case SearchResult::found: return status8x8::found;
    case SearchResult::nothingAlike: return status8x8::nothingAlike;
    case SearchResult::flatPatch: return status8x8::flatPatch;
    case SearchResult::flatWindow: return status8x8::flatWindow;
    case SearchResult::noMemory: break;
    }
    return status8x8::failed;
}

// An area that reaches further than `searchedRadius` fails. Beyond `acceptedRadius` it is refused as a bad one.
static constexpr s32 searchedRadius = 5, acceptedRadius = 9;

static s32 findIn(const SearchArea& area, const u8* patch, const u8* image, u16 width, u16 height, s32 leastVariance,
                  u16* bestX, u16* bestY, s32* bestScore, s32 refine, f32* subX, f32* subY)
{
    const s32 reach = area.halfX + 4;
    if (area.x < reach || area.y < reach || area.x >= width - reach || area.y >= height - reach) return status8x8::outsideImage;
    if (area.halfX > searchedRadius) return status8x8::failed;
    const auto multiply = [=](s32 x, s32 y, u32 count, u32* out) {
        zelDotProduct8x8u8V(patch, image, width, height, x + 4, y + 4, count, out);
    };
    Match match;
    const SearchResult result = Search({patch, 8, 8}, {image, width}, area, multiply).run(leastVariance, refine, match);
    *bestX = u16(match.x);
    *bestY = u16(match.y);
    *bestScore = match.score;
    if (refine && result == SearchResult::found) {
        *subX = match.subX;
        *subY = match.subY;
    }
    return status8x8Of(result);
}

extern "C" s32 zelNCCPatchOnCircle8x8u8C(const u8* patch, const u8* image, u16 width, u16 height, u16 x, u16 y, u16 radius,
                                         s32 leastVariance, u16* bestX, u16* bestY, s32* bestScore, s32 refine, f32* subX,
                                         f32* subY)
{
    *bestX = *bestY = 0;
    *bestScore = 0;
    if (radius > acceptedRadius) return status8x8::badArea;
    return findIn({x, y, radius, radius, true}, patch, image, width, height, leastVariance, bestX, bestY, bestScore, refine,
                  subX, subY);
}
ZEL_SAME(zelNCCPatchOnCircle8x8u8C, zelNCCPatchOnCircle8x8u8V)

extern "C" s32 zelNCCPatchOnSquare8x8u8C(const u8* patch, const u8* image, u16 width, u16 height, u16 x, u16 y, s16 side,
                                         s32 leastVariance, u16* bestX, u16* bestY, s32* bestScore, s32 refine, f32* subX,
                                         f32* subY)
{
    *bestX = *bestY = 0;
    *bestScore = 0;
    if (side < 0 || side > 2 * acceptedRadius + 1) return status8x8::badArea;
    const s32 half = side / 2;
    const s32 result =
        findIn({x, y, half, half}, patch, image, width, height, leastVariance, bestX, bestY, bestScore, refine, subX, subY);
    // Programs on devices look for this line in the log. Its path and its number belong to the text; they are no place here.
    if (result == status8x8::failed && half > searchedRadius)
        ZEL_LOG(ERROR, "%s@%d: %s Assertion failed\n", "src/simdu/zelviNCCPatchV", 464, "sumW <= ((2*5+1)+8)");
    return result;
}
ZEL_SAME(zelNCCPatchOnSquare8x8u8C, zelNCCPatchOnSquare8x8u8V)

// ---- Patches of any size ---------------------------------------------------------------------

static zelStatus statusOf(SearchResult result)
{
    switch (result) {
    case SearchResult::found: return ZELVI_SUCCESS;
    case SearchResult::flatPatch: return ZELVI_ERROR_BAD_PARAMETER;
    case SearchResult::noMemory: return ZELVI_ERROR_NO_MEMORY;
    case SearchResult::nothingAlike:
    case SearchResult::flatWindow: break;
    }
    return ZELVI_ERROR_FAILURE;
}

/// Searches all patches and returns the first failure. Only a lack of memory ends the search.
extern "C" s32 zelNCCPatchesOnRectu8C(const u8* patches, u32 patchWidth, u32 patchHeight, const u8* image, u32 width,
                                      u32 height, u32 stride, const u32* xs, const u32* ys, u32 searchWidth, u32 searchHeight,
                                      s32 leastVariance, u32* bestX, u32* bestY, s32* bestScore, s32 refine, f32* subX,
                                      f32* subY, u32 count)
{
    const u64 pixels = u64(patchWidth) * patchHeight;
    constexpr u64 mostPixels = UINT32_MAX / (255 * 255); // whose squares fit into 32 bits
    if (pixels == 0 || pixels > mostPixels) return count ? ZELVI_ERROR_BAD_PARAMETER : ZELVI_SUCCESS;
    const auto store = [&](std::size_t i, const Match& match) {
        bestX[i] = u32(match.x);
        bestY[i] = u32(match.y);
        bestScore[i] = match.score;
        if (!refine) return;
        subX[i] = match.subX;
        subY[i] = match.subY;
    };
    for (std::size_t i = 0; i < count; ++i) store(i, {});

    const auto surrounds = [](s64 length, s64 at, u32 search, u32 patch) {
        const s64 reach = s64(search / 2) + patch / 2;
        return at >= reach && at < std::min<s64>(length, INT32_MAX) - reach;
    };
    zelStatus firstFailure = ZELVI_SUCCESS;
    const auto note = [&](zelStatus status) {
        if (firstFailure == ZELVI_SUCCESS) firstFailure = status;
    };
    for (std::size_t i = 0; i < count; ++i) {
        if (!surrounds(width, xs[i], searchWidth, patchWidth) || !surrounds(height, ys[i], searchHeight, patchHeight)) {
            note(ZELVI_ERROR_BAD_PARAMETER);
            continue;
        }
        const Patch patch{patches + i * pixels, patchWidth, patchHeight};
        const SearchArea area{s32(xs[i]), s32(ys[i]), s32(searchWidth / 2), s32(searchHeight / 2)};
        const auto multiply = [&](s32 x, s32 y, u32 windows, u32* out) {
            dotProductNV(patch.pixels, patchWidth, s32(patchHeight), image, stride, u32(x) + patchWidth / 2,
                         u32(y) + patchHeight / 2, windows, out);
        };
        Match match;
        const SearchResult result = Search(patch, {image, stride}, area, multiply).run(leastVariance, refine, match);
        if (result == SearchResult::noMemory) return ZELVI_ERROR_NO_MEMORY;
        store(i, match);
        note(statusOf(result));
    }
    return firstFailure;
}
