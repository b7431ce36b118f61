// Follows an object from frame to frame: a window moves to the centre of the weights in it, and may take their shape.
#include "vision/core/pixels.h"
#include <cmath>
#include <cstring>

using namespace zel;

constexpr f32 noWeight = 0x1p-52f, halfPi = 1.5707964f, pi = 3.1415927f;

static s32 rounded(f64 value) { return toInt(value + (value < 0 ? -0.5 : 0.5)); }

/// An image of weights, and the function for its moments.
template <class T> struct Weights {
    zelMoments momentsIn(const zelTrackWindow& window) const
    {
        zelMoments moments;
        momentsOf(Plane<const T>{data, stride}.row(u32(window.y)) + window.x, window.width, window.height, stride, &moments, 0);
        return moments;
    }
    /// The nearest window inside the image, with at least one pixel.
    zelTrackWindow inside(s64 x, s64 y, u32 windowWidth, u32 windowHeight) const
    {
        const s32 left = s32(std::clamp<s64>(x, 0, s64{width} - 1)), top = s32(std::clamp<s64>(y, 0, s64{height} - 1));
        return {left, top, std::clamp(windowWidth, 1u, width - u32(left)), std::clamp(windowHeight, 1u, height - u32(top))};
    }

    const T* data;
    u32 width, height, stride;
    void (*momentsOf)(const T* src, u32 width, u32 height, u32 stride, zelMoments* moments, u8 binary);
};

/// Moves the window to the centre of the weights in it until it hardly moves. Returns the number of steps before the last one.
template <class T> static u32 meanShift(const Weights<T>& image, zelTrackWindow& window, zelTrackCriteria criteria)
{
    if (criteria.maxIterations <= 0 || !image.width || !image.height) return 0;
    const u32 most = u32(criteria.maxIterations);
    const u64 threshold = u64(rounded(criteria.epsilon * criteria.epsilon));
    zelTrackWindow last[2] = {};
    for (u32 i = 0; i < most; ++i) {
        window = image.inside(window.x, window.y, window.width, window.height);
        if (i > 1 && std::memcmp(&window, &last[i % 2], sizeof window) == 0) i += (most - i - 1) / 2 * 2; // to and fro for good
        last[i % 2] = window;
        const zelMoments m = image.momentsIn(window);
        if (!(std::abs(m.m00) >= noWeight)) return i;
        const s64 dx = rounded(m.m10 / m.m00 - 0.5 * window.width), dy = rounded(m.m01 / m.m00 - 0.5 * window.height);
        const zelTrackWindow next = image.inside(window.x + dx, window.y + dy, 1, 1);
        window.x = next.x, window.y = next.y;
        if (u64(dx * dx) + u64(dy * dy) < threshold) return i;
    }
    return most;
}

/// Then measures the object around it: an ellipse with the same moments. Returns -1 when there is none.
template <class T>
static s32 track(const Weights<T>& image, zelTrackWindow& window, zelTrackCriteria criteria, zelTrackBox& box)
{
    constexpr u32 margin = 10;
    if (!image.width || !image.height) return -1;
    const s32 steps = s32(meanShift(image, window, criteria));
    window = image.inside(window.x, window.y, window.width, window.height);
    const s32 left = std::max(window.x - s32(margin), 0), top = std::max(window.y - s32(margin), 0);
    window = image.inside(left, top, window.width + 2 * margin, window.height + 2 * margin);
    const zelMoments m = image.momentsIn(window);
    if (!(std::abs(m.m00) >= noWeight)) return -1;

    const f32 scale = 1 / m.m00, a = scale * m.mu20, b = scale * m.mu11, c = scale * m.mu02;
    const s32 centreX = rounded(f32(window.x) + scale * m.m10), centreY = rounded(f32(window.y) + scale * m.m01);
    const f64 difference = a - c;
    const f32 root = f32(std::sqrt(difference * difference + b * (4 * b)));
    f32 angle = std::atan2(2 * b, (a - c) + root), sin = std::sin(angle), cos = std::cos(angle);
    const f32 mixed = sin * (2 * m.mu11 * cos);
    f32 major = 4 * std::sqrt((cos * (cos * m.mu20) + mixed + sin * (sin * m.mu02)) / m.m00);
    f32 minor = 4 * std::sqrt((sin * (sin * m.mu20) - mixed + cos * (cos * m.mu02)) / m.m00);
    if (major < minor) std::swap(major, minor), std::swap(sin, cos), angle = halfPi - angle;

    const auto extent = [](f32 one, f32 other, u32 size, s32 centre) {
        const s64 wanted = s64{std::max(rounded(std::abs(one)), rounded(std::abs(other)))} + 2;
        return std::max<s64>(std::min(wanted, 2 * (s64{size} - centre)), 0);
    };
    const s64 width = extent(cos * major, sin * minor, image.width, centreX);
    const s64 height = extent(sin * major, cos * minor, image.height, centreY);
    window.x = s32(std::max<s64>(centreX - width / 2, 0)), window.y = s32(std::max<s64>(centreY - height / 2, 0));
    window.width = u32(std::clamp<s64>(s64{image.width} - window.x, 0, width));
    window.height = u32(std::clamp<s64>(s64{image.height} - window.y, 0, height));

    s32 degrees = rounded((angle + halfPi) * 180 / pi);
    if (degrees < 0) degrees += 360;
    if (degrees > 179) degrees -= 180;
    box = {window.x + s32(window.width / 2), window.y + s32(window.height / 2), rounded(minor), rounded(major), degrees};
    return steps;
}

#define TRACKING(T)                                                                                              \
    extern "C" u32 zelMeanShift##T##C(const T* src, u32 width, u32 height, u32 stride, zelTrackWindow* window,   \
                                      zelTrackCriteria criteria)                                                 \
    {                                                                                                            \
        return meanShift<T>({src, width, height, stride, zelImageMoments##T##C}, *window, criteria);             \
    }                                                                                                            \
    extern "C" s32 zelConAdaTrack##T##C(const T* src, u32 width, u32 height, u32 stride, zelTrackWindow* window, \
                                        zelTrackCriteria criteria, zelTrackBox* box)                             \
    {                                                                                                            \
        return track<T>({src, width, height, stride, zelImageMoments##T##C}, *window, criteria, *box);           \
    }
TRACKING(u8)
TRACKING(s32)
TRACKING(f32)
