// Arguments that make no sense. Every function returns, and the address sanitizer sees what it reads and writes.
#include "vision/core/rows.h"
#include <cmath>
#include <gtest/gtest.h>
#include <memory>
#include <random>

/// So many elements, and nothing behind them. Floats are among the numbers that no caller should send.
template <class T> class Wild {
public:
    explicit Wild(std::size_t count) : elements_(new T[count])
    {
        static std::minstd_rand random;
        const f32 numbers[] = {std::nanf(""), 1e9f, -1e9f, 1e30f, -1e30f, 0, 1, -0.5f, 3.75f};
        for (std::size_t i = 0; i < count; ++i)
            elements_[i] = std::is_integral_v<T> ? T(random() >> 4) : T(numbers[random() % std::size(numbers)]);
    }
    operator T*() const { return elements_.get(); }

private:
    std::unique_ptr<T[]> elements_;
};
using Bytes = Wild<u8>;
using Floats = Wild<f32>;

/// Calls both versions.
#define BOTH(function, ...) (void)function##C(__VA_ARGS__), (void)function##V(__VA_ARGS__)

/// Images of w x h pixels, and results of u x v.
static void (*const images[])(u32 w, u32 h, u32 u, u32 v) = {
    [](u32 w, u32 h, u32, u32) {
        BOTH(zelScaleDownBy2Gaussian3x3u8, Bytes(w * h), w, h, w, Bytes((w + 1) / 2 * ((h + 1) / 2)), (w + 1) / 2);
        BOTH(zelScaleDownBy2Gaussian5x5u8, Bytes(w * h), w, h, Bytes(w / 2 * (h / 2)));
        BOTH(zelScaleDownBy2Gaussian5x5u8_v2, Bytes(w * h), w, h, w, Bytes((w + 1) / 2 * ((h + 1) / 2)), (w + 1) / 2);
        BOTH(zelScaleDownBy2Gaussian5x5f32, Floats(w * h), w, h, Floats(w / 2 * (h / 2)));
        BOTH(zelScaleDownBy2u8, Bytes(w * h), w, h, w, Bytes(w / 2 * (h / 2)), w / 2);
        BOTH(zelScaleDownBy4u8, Bytes(w * h), w, h, w, Bytes(w / 4 * (h / 4)), w / 4);
        BOTH(zelScaleDown3To2u8, Bytes(w * h), w, h, w, Bytes(w / 3 * (h / 3) * 4), w / 3 * 2);
        BOTH(zelScaleUpBy2Gaussian5x5u8, Bytes(w * h), w, h, w, Bytes(4 * w * h), 2 * w);
    },
    [](u32 w, u32 h, u32 u, u32 v) {
        for (u32 i = 0; i < 4; ++i)
            BOTH(zelScaleu8_v2, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u, zelInterpolationType(i), zelBorderType(i), 9);
        BOTH(zelScaleDownu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        BOTH(zelScaleDownNNu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        BOTH(zelScaleDownBLu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        BOTH(zelScaleUpPolyu8, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        BOTH(zelScaleUpPolyInterleaveu8, Bytes(2 * w * h), w, h, 2 * w, Bytes(2 * u * v), u, v, 2 * u);
        zelScaleDownMNu8C(Bytes(w * h), w, h, w, Bytes(u * v), u, v, u);
        zelScaleDownMNInterleaveu8C(Bytes(2 * w * h), w, h, 2 * w, Bytes(2 * u * v), u, v, 2 * u);
    },
    [](u32 w, u32 h, u32 u, u32 v) {
        for (u32 i = 0; i < 12; ++i) {
            BOTH(zelWarpPerspectiveu8_v4, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u, Floats(9), zelInterpolationType(i % 4),
                 zelBorderType(i / 4), 9);
            BOTH(zelRemapu8_v2, Bytes(w * h), w, h, w, Bytes(u * v), u, v, u, Floats(u * v), Floats(u * v), 4 * u,
                 zelInterpolationType(i % 4), zelBorderType(i / 4), 9);
        }
        BOTH(zel3ChannelWarpPerspectiveu8, Bytes(3 * w * h), w, h, Bytes(3 * u * v), u, v, Floats(9));
        for (u32 i = 0; i < 3; ++i)
            BOTH(zelTransformAffineClippedu8_v3, Bytes(w * h), w, h, w, Floats(6), Bytes(u * v), u, v, u, Wild<u32>(2 * v),
                 zelInterpolationType(i), zelBorderType(i), 9);
        BOTH(zel3ChannelTransformAffineClippedBCu8, Bytes(3 * w * h), w, h, 3 * w, Floats(6), Bytes(3 * u * v), u, v, 3 * u,
             Wild<u32>(2 * v));
        BOTH(zelTransformAffineu8_v2, Bytes(w * h), w, h, w, Floats(2), Floats(4), Bytes(u * v), s32(u), s32(v), u);
        BOTH(zelTransformAffine8x8u8, Bytes(w * h), w, h, w, Wild<s32>(2), Wild<s32>(4), Bytes(64), 8);
        const Floats x(u * v), y(u * v);
        BOTH(zelRemapRGBA8888BLu8, Bytes(4 * w * h), w, h, 4 * w, Bytes(4 * u * v), u, v, 4 * u, x, y, 4 * u);
        BOTH(zelRemapRGBA8888NNu8, Bytes(4 * w * h), w, h, 4 * w, Bytes(4 * u * v), u, v, 4 * u, x, y, 4 * u);
    },
};

TEST(GeometryNonsense, TouchesNothingOutsideImages)
{
    for (const auto call : images)
        for (const u32 w : {0, 1, 2, 3, 5, 130})
            for (const u32 h : {0, 1, 2, 3, 7})
                for (const u32 u : {0, 1, 2, 5, 131})
                    for (const u32 v : {0, 1, 2, 5}) call(w, h, u, v);
}
