// Follows an object from frame to frame: a window moves to the centre of the weights in it, and may take their shape.
#include "vision/core/pixels.h"
#include <cmath>
#include <cstring>

using namespace zel;

constexpr f32 noWeight = 0x1p-52f, halfPi = 1.5707964f, pi = 3.1415927f;

/// The steps of a search without a limit. Some windows go round in circles.
constexpr u32 mostSteps = 10000;

static s32 rounded(f64 value) { return toInt(value + (value < 0 ? -0.5 : 0.5)); }

/// An image of weights, and the function for its moments.
template <class T> struct Weights {
    zelMoments momentsIn(const zelTrackWindow& window) const
    {
        zelMoments moments;
        momentsOf(Plane<const T>{data, stride}.row(u32(window.y)) + window.x, window.width, window.height, stride, &moments, 0);
        return moments;
    }
    /// The nearest window of this size inside the image, with at least one pixel. Only one that is larger than the image
    /// shrinks.
    zelTrackWindow inside(s64 x, s64 y, u32 windowWidth, u32 windowHeight) const
    {
        const u32 w = std::clamp(windowWidth, 1u, width), h = std::clamp(windowHeight, 1u, height);
        return {s32(std::clamp<s64>(x, 0, width - w)), s32(std::clamp<s64>(y, 0, height - h)), w, h};
    }
    /// A window that is inside the image, with a margin on each side as far as there are pixels.
    zelTrackWindow withMargin(const zelTrackWindow& window, u32 margin) const
    {
        const u32 left = std::max(u32(window.x), margin) - margin, top = std::max(u32(window.y), margin) - margin;
        return {s32(left), s32(top), std::min(window.width + 2 * margin, width - left),
                std::min(window.height + 2 * margin, height - top)};
    }

    const T* data;
    u32 width, height, stride;
    void (*momentsOf)(const T* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary);
};

namespace {
/// Notices when a window only goes to and fro between two places, as it then does for good.
class Oscillation {
public:
    /// To be asked at every step, from 0 on.
    bool hasBegun(u32 step, const zelTrackWindow& window)
    {
        zelTrackWindow& twoStepsAgo = windows_[step % 2];
        const bool isBack = step >= 2 && std::memcmp(&window, &twoStepsAgo, sizeof window) == 0;
        twoStepsAgo = window;
        return isBack;
    }

private:
    zelTrackWindow windows_[2] = {};
};

/// The axes are whole lengths. The angle is that of the major one, in radians.
struct Ellipse {
    f32 major, minor, angle, sin, cos;
};
} // namespace

/// Moves the window to the centre of the weights in it until it hardly moves. Returns the number of steps before the last one.
template <class T> static u32 meanShift(const Weights<T>& image, zelTrackWindow& window, zelTrackCriteria criteria)
{
    if (!criteria.maxIterations || !image.width || !image.height) return 0;
    const u32 most = criteria.maxIterations < 0 ? mostSteps : u32(criteria.maxIterations);
    const u64 threshold = u64(rounded(criteria.epsilon * criteria.epsilon));
    const auto isShort = [=](s64 dx, s64 dy) { return u64(dx * dx) + u64(dy * dy) < threshold; };
    // An object that leans out of the image draws the window against the edge in every step. The window may still slide along
    // the edge, so the search goes on, but the result is the number of steps until it hardly moved.
    u32 settled = most;
    Oscillation oscillation;
    for (u32 i = 0; i < most; ++i) {
        window = image.inside(window.x, window.y, window.width, window.height);
        if (oscillation.hasBegun(i, window)) {
            const u32 stepsLeft = most - i - 1;
            i += stepsLeft - stepsLeft % 2; // each pair of them would only lead back here
        }
        const zelMoments m = image.momentsIn(window);
        if (!(std::abs(m.m00) >= noWeight)) return i;
        const s64 dx = rounded(m.m10 / m.m00 - 0.5 * window.width), dy = rounded(m.m01 / m.m00 - 0.5 * window.height);
        const zelTrackWindow before = window;
        window = image.inside(window.x + dx, window.y + dy, window.width, window.height);
        if (isShort(dx, dy)) return i;
        const bool hardlyMoved = isShort(s64{window.x} - before.x, s64{window.y} - before.y);
        settled = hardlyMoved ? std::min(settled, i) : most;
    }
    return settled;
}

/// The one with the same moments around its centre.
static Ellipse ellipseOf(const zelMoments& m)
{
    const f32 scale = 1 / m.m00, xx = scale * m.mu20, xy = scale * m.mu11, yy = scale * m.mu02;
    const f64 difference = xx - yy;
    const f32 root = f32(std::sqrt(difference * difference + xy * (4 * xy)));
    const f32 angle = std::atan2(2 * xy, (xx - yy) + root), sin = std::sin(angle), cos = std::cos(angle);
    const f32 mixed = sin * (2 * m.mu11 * cos);
    const f32 along = 4 * std::sqrt((cos * (cos * m.mu20) + mixed + sin * (sin * m.mu02)) / m.m00);
    const f32 across = 4 * std::sqrt((sin * (sin * m.mu20) - mixed + cos * (cos * m.mu02)) / m.m00);
    if (along < across) return {.major = across, .minor = along, .angle = halfPi - angle, .sin = cos, .cos = sin};
    return {.major = along, .minor = across, .angle = angle, .sin = sin, .cos = cos};
}

/// Moves the window by meanShift(), then fits it to the object there. Returns the number of steps, or -1 without an object.
template <class T>
static s32 track(const Weights<T>& image, zelTrackWindow& window, zelTrackCriteria criteria, zelTrackBox& box)
{
    constexpr u32 margin = 10;
    if (!image.width || !image.height) return -1;
    const s32 steps = s32(meanShift(image, window, criteria));
    window = image.withMargin(image.inside(window.x, window.y, window.width, window.height), margin);
    const zelMoments m = image.momentsIn(window);
    if (!(std::abs(m.m00) >= noWeight)) return -1;

    const f32 scale = 1 / m.m00;
    const s32 centreX = rounded(f32(window.x) + scale * m.m10), centreY = rounded(f32(window.y) + scale * m.m01);
    const auto [major, minor, angle, sin, cos] = ellipseOf(m);

    const auto extent = [](f32 one, f32 other, u32 size, s32 centre) {
        const s64 wanted = s64{std::max(rounded(std::abs(one)), rounded(std::abs(other)))} + 2;
        return std::max<s64>(std::min(wanted, 2 * (s64{size} - centre)), 0);
    };
    const s64 width = extent(cos * major, sin * minor, image.width, centreX);
    const s64 height = extent(sin * major, cos * minor, image.height, centreY);
    window.x = s32(std::max<s64>(centreX - width / 2, 0));
    window.y = s32(std::max<s64>(centreY - height / 2, 0));
    window.width = u32(std::clamp<s64>(s64{image.width} - window.x, 0, width));
    window.height = u32(std::clamp<s64>(s64{image.height} - window.y, 0, height));

    s32 degrees = rounded((angle + halfPi) * 180 / pi);
    if (degrees < 0) degrees += 360;
    if (degrees > 179) degrees -= 180;
    box = {window.x + s32(window.width / 2), window.y + s32(window.height / 2), rounded(minor), rounded(major), degrees};
    return steps;
}

extern "C" u32 zelMeanShiftu8C(const u8* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                               zelTrackCriteria criteria)
{
    return meanShift<u8>({src, width, height, stride, zelImageMomentsu8C}, *window, criteria);
}
extern "C" u32 zelMeanShifts32C(const s32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                                zelTrackCriteria criteria)
{
    return meanShift<s32>({src, width, height, stride, zelImageMomentss32C}, *window, criteria);
}
extern "C" u32 zelMeanShiftf32C(const f32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                                zelTrackCriteria criteria)
{
    return meanShift<f32>({src, width, height, stride, zelImageMomentsf32C}, *window, criteria);
}

extern "C" s32 zelConAdaTracku8C(const u8* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria, zelTrackBox* box)
{
    return track<u8>({src, width, height, stride, zelImageMomentsu8C}, *window, criteria, *box);
}
extern "C" s32 zelConAdaTracks32C(const s32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                                  zelTrackCriteria criteria, zelTrackBox* box)
{
    return track<s32>({src, width, height, stride, zelImageMomentss32C}, *window, criteria, *box);
}
extern "C" s32 zelConAdaTrackf32C(const f32* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,
                                  zelTrackCriteria criteria, zelTrackBox* box)
{
    return track<f32>({src, width, height, stride, zelImageMomentsf32C}, *window, criteria, *box);
}
