// Images of odd sizes, places outside them, and no room for results. Every function returns, the address sanitizer sees what it
// reads and writes, and the results are the same while all buffers for working memory are taken.
#include "vision/core/rows.h"
#include "vision/core/scratch.h"
#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>
#include <random>

/// So many elements, and nothing behind them. All that are handed out in a test are its results.
class Arrays {
public:
    template <class T> T* get(std::size_t count)
    {
        arrays_.push_back({std::make_unique<u8[]>(count * sizeof(T)), count * sizeof(T)});
        return reinterpret_cast<T*>(arrays_.back().bytes.get());
    }
    template <class T = u8> T* image(std::size_t count)
    {
        T* const pixels = get<T>(count);
        for (std::size_t i = 0; i < count; ++i)
            pixels[i] = (random_() >> 8) % 3 ? T(20 * (i / 7 % 5)) : T(random_() >> 8 & 255);
        return pixels;
    }
    u32 pick(std::initializer_list<u32> values) { return values.begin()[(random_() >> 8) % values.size()]; }
    bool operator==(const Arrays& other) const
    {
        for (std::size_t i = 0; i < arrays_.size(); ++i)
            if (std::memcmp(arrays_[i].bytes.get(), other.arrays_[i].bytes.get(), arrays_[i].size) != 0) return false;
        return arrays_.size() == other.arrays_.size();
    }

private:
    struct Array { std::unique_ptr<u8[]> bytes; std::size_t size; };
    std::vector<Array> arrays_;
    std::minstd_rand random_;
};

constexpr u32 wild[] = {0, 1, 5, 1000, ~0u - 1, ~0u};

/// Each gets an image of w x h pixels, and an odd value.
static void (*const functions[])(Arrays& a, u32 w, u32 h, u32 odd) = {
    [](Arrays& a, u32 w, u32 h, u32) {
        for (const u32 most : {0, 1, 50}) {
            u32 *const lengths = a.get<u32>(most), *const holes = a.get<u32>(most), *const points = a.get<u32>(8 * most);
            s32* const links = a.get<s32>(4 * most);
            std::vector<u32*> starts(most);
            u32& count = *a.get<u32>(1);
            zelFindContoursExternalu8C(a.image(w * h), w, h, w, most, &count, lengths, starts.data(), points, 8 * most, links,
                                       nullptr);
            zelFindContoursListu8C(a.image(w * h), w, h, w, most, &count, lengths, starts.data(), points, 8 * most, nullptr);
            zelFindContoursCcompu8C(a.image(w * h), w, h, w, most, &count, holes, lengths, starts.data(), points, 8 * most,
                                    links, nullptr);
            zelFindContoursTreeu8C(a.image(w * h), w, h, w, most, &count, holes, lengths, starts.data(), points, 8 * most,
                                   links, nullptr);
            for (const s32 thickness : {0, 1}) {
                zelDrawContouru8C(a.image(w * h), w, h, w, count, holes, lengths, starts.data(), 0, points, links, 0, thickness,
                                  5, 6);
                zelDrawContourPlanaru8C(a.image(3 * w * h / 4), w / 2, h / 2, w / 2, count, nullptr, lengths, starts.data(), 0,
                                        points, links, 0, thickness, 5, 6, 7, 8, 9, 1);
            }
        }
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) { zelSegmentFGMasku8C(a.image(w * h), w, h, w, 0, odd); },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        auto* const found = a.get<zelConnectedComponent>(2);
        zelFloodfillSimpleu8C(a.image(w * h), w, h, w, a.get<u8>(w * h), w, odd, h / 2, 0, found, 8, nullptr);
        zelFloodfillMergedu8C(a.image(w * h), w, h, w, a.get<u8>(w * h), w, w / 2, odd, 9, found + 1, 4);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        for (const u32 channels : {1, 3})
            zelImageSegmentationRegionGrowC(a.image(channels * w * h), w, h, channels * w, channels, s32(odd), odd,
                                            a.get<u32>(w * h), 4 * w, a.get<u8>(4 * w * h));
        const u32 seeds[] = {odd, 0, 0, odd, odd, odd, w / 2, h / 2};
        zelImageSegmentationSeedRegionGrows16C(a.image<s16>(w * h), w, h, 2 * w, 1, 50, seeds, 4, 0, a.get<u32>(w * h), 4 * w);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        void* handle = nullptr;
        zelMserInitFxpC(w, h, 5, 2, 1000, 1, 0.1f, &handle);
        const u32 most = std::min(odd, 9u);
        zelMseru8_v2STC(handle, a.image(w * h), w, h, w, most, a.get<u32>(1), a.get<u16>(4 * most), a.get<u32>(most), 50,
                        a.get<u16>(100));
        zelMserReleaseFxpC(handle);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        zelHoughCircleu8C(a.image(w * h), w, h, w, a.get<zelCircle>(9), a.get<u32>(1), 9, odd, 20, 3, a.pick({0, 2, odd}), odd,
                          nullptr);
        zelHoughLineu8C(a.image(w * h), w, h, w, f32(odd) - 1, 9, a.get<u32>(1), a.get<zelLine>(9));
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const zelPyramidLevel_v2 levels[] = {{a.image(w * h), w, h, w}, {a.image(w / 2 * (h / 2)), w / 2, h / 2, w / 2}};
        const u32 most = std::min(odd, 9u);
        for (const u32 count : {1, 2})
            zelImageDetectLineSegmentsu8C(levels, count, 1, a.pick({0, 3, odd}), 5, most, a.get<u32>(most * (w + h)),
                                          a.get<zelLineSegment>(most), a.get<u32>(1), a.pick({0, 1}) ? 0.5f : NAN);
        const f32 pos[] = {f32(w) / 2, f32(h) / 2}, dir[] = {1, a.pick({0, 1}) ? 0 : 1e30f};
        zelFindMultipleMaximau8C(a.image(w * h), w, h, w, pos, dir, odd, 3, 1, a.get<f32>(3), a.get<u32>(1), 0);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        zelImageMomentsu8C(a.image(w * h), w, h, w, a.get<zelMoments>(1), 0);
        auto* const window = a.get<zelTrackWindow>(2);
        window[0] = window[1] = {s32(odd), -s32(odd), odd, odd};
        for (const s32 iterations : {0, 20}) {
            zelMeanShiftf32C(a.image<f32>(w * h), w, h, 4 * w, window, {iterations, 0});
            zelConAdaTracks32C(a.image<s32>(w * h), w, h, 4 * w, window + 1, {iterations, NAN}, a.get<zelTrackBox>(1));
        }
    },
};

TEST(RegionNonsense, DoesNoHarm)
{
    const struct {
        u32 width, height;
    } sizes[] = {{0, 0}, {0, 5}, {5, 0}, {1, 1}, {2, 3}, {9, 7}, {33, 17}, {60, 40}, {2120, 5}};
    for (const auto function : functions)
        for (const auto& [width, height] : sizes)
            for (const u32 odd : wild) {
                Arrays results, again;
                function(results, width, height, odd);
                void* buffers[32];
                for (void*& buffer : buffers) buffer = zelGetScratchBufferAligned_(16, 16);
                function(again, width, height, odd);
                for (void* buffer : buffers) zelReleaseScratchBuffer_(buffer);
                EXPECT_TRUE(results == again) << &function - functions << ": " << width << " x " << height << ", " << odd;
            }
}
