// Finds straight lines among the pixels that are not 0. These vote in random order for the lines through them. As soon as a
// line has enough votes it is followed, and its pixels vote no more.
#include "kernels/kernel_frame.h"
#include "vision/core/point.h"
#include <atomic>
#include <cmath>
#include <utility>

namespace tvk::openvx {

// ---- Random numbers --------------------------------------------------------------------------

/// Multiplies the lower half, and adds the upper one as the carry.
static u64 nextRandom(u64 state) { return u64(u32(state)) * 0xF83F630A + (state >> 32); }

static constexpr u64 defaultSeed = 0xFFFFFFFF;
static std::atomic<u64> g_random{defaultSeed}; // of the next three functions; a search has its own

ZEL_API void zelRng(u64 seed) { g_random = seed ? seed : defaultSeed; }

ZEL_API u64 zelRngNext()
{
    u64 last = g_random, next;
    do next = nextRandom(last);
    while (!g_random.compare_exchange_weak(last, next));
    return next;
}

/// From a to b - 1.
ZEL_API s32 zelRngUniform(s32 a, s32 b) { return a == b ? a : s32(u32(a) + u32(zelRngNext()) % (u32(b) - u32(a))); }

// ---- The search ------------------------------------------------------------------------------

/// Halves go away from 0.
static s32 rounded(f64 value) { return s32(value + (value < 0 ? -0.5 : 0.5)); }
ZEL_API s32 zelRound(f64 value) { return toInt(value + (value < 0 ? -0.5 : 0.5)); }

namespace {

struct LineSettings {
    f32 rho, theta; // steps between the lines that are told apart: in pixels and in radians
    s32 votes, length, gap;
};

using Point = zel::Point2<s32>;

bool isLeftOf(Point a, Point b) { return std::pair(a.x, a.y) < std::pair(b.x, b.y); } // in the same column: above

/// At right angles to a line. Its length is 1 / rho.
struct Direction {
    f32 cos, sin;
};

/// A position on a line. On a flat one x counts whole pixels and y has a fraction; on a steep one it is the other way round.
struct Walk {
    static constexpr int fractionBits = 16;

    Walk(Point from, Direction d) : isFlat(std::abs(d.sin) > std::abs(d.cos)), x(from.x), y(from.y)
    {
        constexpr s32 one = 1 << fractionBits;
        if (isFlat) {
            dx = d.sin < 0 ? 1 : -1;
            dy = rounded(d.cos * one / std::abs(d.sin));
            y = y * one + one / 2;
        } else {
            dy = d.cos > 0 ? 1 : -1;
            dx = rounded(-d.sin * one / std::abs(d.cos));
            x = x * one + one / 2;
        }
    }
    Point pixel() const { return isFlat ? Point{s32(x), s32(y >> fractionBits)} : Point{s32(x >> fractionBits), s32(y)}; }

    /// Goes one way or the other while the pixel lies inside the image and visit(pixel) is true.
    template <class Visit> void go(bool forward, s32 width, s32 height, Visit visit) const
    {
        for (Walk at = *this;; at.x += forward ? dx : -dx, at.y += forward ? dy : -dy) {
            const Point p = at.pixel();
            if (p.x < 0 || p.y < 0 || p.x >= width || p.y >= height || !visit(p)) return;
        }
    }

    bool isFlat;
    s64 x, y, dx, dy;
};

class LineSearch {
public:
    LineSearch(Plane<const u8> src, s32 width, s32 height, const LineSettings& settings)
        : width_(width), height_(height), settings_(settings), angles_(std::size_t(3.1415927f / settings.theta)),
          reach_(std::size_t((f32(width) + f32(height)) / settings.rho) + 1), directions_(angles_),
          votes_(angles_ * (2 * reach_ + 1)), voters_(std::size_t(width) * std::size_t(height)),
          points_(std::size_t(width) * std::size_t(height))
    {
        if (!*this) return;
        const f32 scale = 1 / settings.rho;
        for (std::size_t i = 0; i < angles_; ++i) {
            const f64 angle = f64(settings.theta) * f64(i);
            directions_[i] = {f32(std::cos(angle) * scale), f32(std::sin(angle) * scale)};
        }
        std::fill_n(votes_.data(), angles_ * (2 * reach_ + 1), 0);
        for (Point p{0, 0}; p.y < height; ++p.y)
            for (p.x = 0; p.x < width; ++p.x) {
                const bool isSet = src.row(std::size_t(p.y))[p.x] != 0;
                isVoter(p) = isSet;
                if (isSet) points_[count_++] = p;
            }
    }
    explicit operator bool() const { return directions_ && votes_ && voters_ && points_; }

    /// False when there are no more lines.
    bool findNext(zelLine& line)
    {
        while (count_ > 0) {
            const Point start = draw();
            if (!isVoter(start)) continue;
            const std::size_t angle = vote(start);
            if (angle < angles_ && follow(Walk(start, directions_[angle]), line)) return true;
        }
        return false;
    }

private:
    u8& isVoter(Point p) const { return voters_[std::size_t(p.y) * std::size_t(width_) + std::size_t(p.x)]; }
    s32& votesFor(Point p, std::size_t angle) const
    {
        const auto [cos, sin] = directions_[angle];
        const s64 distance = rounded(f32(p.x) * cos + f32(p.y) * sin); // from the first pixel, on either side
        return votes_[angle * (2 * reach_ + 1) + std::size_t(distance + s64(reach_))];
    }
    Point draw()
    {
        random_ = nextRandom(random_);
        const u32 index = u32(random_) % count_;
        return std::exchange(points_[index], points_[--count_]);
    }

    /// Votes for the lines through a pixel. Gives the angle of the one with the most votes, or angles_ if these aren't enough.
    std::size_t vote(Point p) const
    {
        std::size_t best = angles_;
        s64 most = s64(settings_.votes) - 1;
        for (std::size_t i = 0; i < angles_; ++i)
            if (const s32 votes = ++votesFor(p, i); votes > most) {
                most = votes;
                best = i;
            }
        return best;
    }

    /// Takes the pixels of a line out of the search. Those of a long one take back their votes.
    bool follow(const Walk& walk, zelLine& line) const
    {
        Point ends[2] = {};
        for (bool forward : {true, false}) {
            s32 missing = 0;
            walk.go(forward, width_, height_, [&](Point p) {
                if (!isVoter(p)) return ++missing <= settings_.gap;
                ends[forward] = p;
                missing = 0;
                return true;
            });
        }
        const auto [from, to] = std::minmax(ends[0], ends[1], isLeftOf);
        const bool isLong = std::max(std::abs(from.x - to.x), std::abs(from.y - to.y)) >= settings_.length;
        for (bool forward : {true, false})
            walk.go(forward, width_, height_, [&](Point p) {
                if (isLong && isVoter(p))
                    for (std::size_t i = 0; i < angles_; ++i) --votesFor(p, i);
                isVoter(p) = 0;
                return p != ends[forward];
            });
        line = {f32(from.x), f32(from.y), f32(to.x), f32(to.y)};
        return isLong;
    }

    const s32 width_, height_;
    const LineSettings settings_;
    const std::size_t angles_, reach_; // the distances are -reach to reach
    const Scratch<Direction> directions_;
    const Scratch<s32> votes_;
    const Scratch<u8> voters_;
    const Scratch<Point> points_; // those that have not been drawn
    u32 count_ = 0;
    u64 random_ = ~u64(0);
};

} // namespace

/// Finds at most `maxLines` lines, in every run the same. The two angles are not used.
ZEL_API zelStatus zelHoughLinesPu8C(const u8* src, u32 width, u32 height, u32 srcStride, f32 rho, f32 theta, s32 threshold,
                                    s32 lineLength, s32 lineGap, f32, f32, u32 maxLines, u32* numLines, zelLine* lines)
{
    *numLines = 0;
    if (!(rho > 0 && theta > 0 && std::isfinite(rho))) return ZELVI_ERROR_BAD_PARAMETER;
    if ((f32(width) + f32(height)) / rho > 0x1p30f || 1 / theta > 0x1p30f) return ZELVI_ERROR_NO_MEMORY;
    LineSearch search({src, srcStride}, s32(width), s32(height), {rho, theta, threshold, lineLength, lineGap});
    if (!search) return ZELVI_ERROR_NO_MEMORY;
    while (*numLines < maxLines && search.findNext(lines[*numLines])) ++*numLines;
    return ZELVI_SUCCESS;
}

ZEL_API u32 houghlinesp(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, s32 threshold, s32 lineLength,
                        s32 lineGap, u32 maxLines, u32* numLines, zelLine* lines, f32 rho, f32 theta, f32 thetaMax,
                        f32 thetaMin)
{
    if (!src || !numLines || !lines) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return zelHoughLinesPu8C(src, width, height, srcStride, rho, theta, threshold, lineLength, lineGap, thetaMax, thetaMin,
                             maxLines, numLines, lines);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runHoughLinesP(contextMode mode, const Image& in, const vx_hough_lines_p_t& settings, Array& lines,
                                Scalar& count)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto find = [&](contextMode m, zelLine* first, u32 capacity, u32* found) {
        return houghlinesp(m, s.data, in.width, in.height, s.stride, settings.threshold, settings.line_length,
                           settings.line_gap, capacity, found, first, settings.rho, settings.theta, settings.theta_max,
                           settings.theta_min);
    };
    return fillArray<zelLine>(dspIfMultiplesOf8(mode, {in.width}), lines, &count, find);
}

static vx_status houghlinespAll(contextMode mode, const Arguments& args)
{
    const vx_hough_lines_p_t settings = {args.value<f32>(1), args.value<f32>(2), args.value<s32>(3), args.value<s32>(4),
                                         args.value<s32>(5), args.value<f32>(6), args.value<f32>(7)};
    return runHoughLinesP(mode, args.get<Image>(0), settings, args.get<Array>(8), args.get<Scalar>(9));
}

extern constinit const StockKernelNative g_kernelHoughlinesp{
    .name = "org.khronos.openvx.hough_lines_probabilistic",
    .enumeration = VX_KERNEL_HOUGH_LINES_P,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR}, // the fields of vx_hough_lines_p_t; only a run checks their types
            {2, VX_INPUT, VX_TYPE_SCALAR},
            {3, VX_INPUT, VX_TYPE_SCALAR},
            {4, VX_INPUT, VX_TYPE_SCALAR},
            {5, VX_INPUT, VX_TYPE_SCALAR},
            {6, VX_INPUT, VX_TYPE_SCALAR},
            {7, VX_INPUT, VX_TYPE_SCALAR},
            {8, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_LINE_2D},
            {9, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE}, // how many lines
        },
    .run = houghlinespAll,
};

VX_EXPORT vx_status vxuTvkHoughLinesP(contextMode mode, vx_context, vx_image input, const vx_hough_lines_p_t* params,
                                      vx_array lines_array, vx_scalar num_lines)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        require(params);
        Scalar& count = checked(num_lines);
        return runHoughLinesP(mode, in, *params, checked(lines_array), count);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuHoughLinesP(vx_context context, vx_image input, const vx_hough_lines_p_t* params, vx_array lines_array,
                                vx_scalar num_lines)
{
    return runImmediate(vxuTvkHoughLinesP, context, input, params, lines_array, num_lines);
}

VX_API vx_node vxHoughLinesPNode(vx_graph graph, vx_image input, const vx_hough_lines_p_t* params, vx_array lines_array,
                                 vx_scalar num_lines)
{
    if (!params) return nullptr;
    return makeNode(graph, g_kernelHoughlinesp,
                    {input, params->rho, params->theta, params->threshold, params->line_length, params->line_gap,
                     params->theta_max, params->theta_min, lines_array, num_lines});
}
