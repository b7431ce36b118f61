// Images of odd sizes, places outside them, and no room for results. Every function returns, the address sanitizer sees what it
// reads and writes, and the results are the same with gaps between rows and while all buffers for working memory are taken.
#include "platform/log.h"
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include "vision/core/scratch.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <zel/zel.h>

/// An image whose rows may have gaps between them.
template <class T> struct Plane {
    T* pixels;
    u32 stride; // in bytes
    operator T*() const { return pixels; }
};

/// So many elements, and nothing behind them. All that are handed out in a test are its results. With a gap, images have one
/// behind each row and a guard at both ends.
class Arrays {
public:
    explicit Arrays(u32 gap = 0) : gap_(gap) {}

    template <class T> T* get(std::size_t count) { return plane<T>(count, 1, 0).pixels; }
    template <class T = u8> Plane<T> result(u32 width, u32 height) { return plane<T>(width, height, gap_); }
    template <class T = u8> Plane<T> image(u32 width, u32 height)
    {
        const Plane<T> image = result<T>(width, height);
        for (std::size_t y = 0, i = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x, ++i)
                image[y * image.stride / sizeof(T) + x] = (random_() >> 8) % 3 ? T(20 * (i / 7 % 5)) : T(random_() >> 8 & 255);
        return image;
    }
    u32 pick(std::initializer_list<u32> values) { return values.begin()[(random_() >> 8) % values.size()]; }

    /// The contents of all arrays without their gaps.
    std::vector<u8> contents() const
    {
        std::vector<u8> all;
        for (const Array& a : arrays_)
            for (std::size_t y = 0; y < a.height; ++y) {
                const u8* const row = &a.bytes[a.guard + y * (a.rowBytes + a.gap)];
                all.insert(all.end(), row, row + a.rowBytes);
            }
        return all;
    }
    bool areGapsUntouched() const
    {
        for (const Array& a : arrays_)
            for (std::size_t i = 0; a.gap && i < a.size; ++i) {
                const std::size_t offset = i - a.guard, stride = a.rowBytes + a.gap; // huge before the first row
                if (!(offset < stride * a.height && offset % stride < a.rowBytes) && a.bytes[i] != untouched) return false;
            }
        return true;
    }

private:
    static constexpr u8 untouched = 0xEE;
    struct Array {
        std::unique_ptr<u8[]> bytes;
        std::size_t size, rowBytes, height, gap, guard;
    };

    template <class T> Plane<T> plane(std::size_t width, std::size_t height, std::size_t gap)
    {
        const std::size_t rowBytes = width * sizeof(T), guard = gap ? 64 : 0, size = (rowBytes + gap) * height + 2 * guard;
        Array& array = arrays_.emplace_back(std::make_unique<u8[]>(size), size, rowBytes, height, gap, guard);
        if (gap) std::fill_n(array.bytes.get(), size, untouched);
        for (std::size_t y = 0; y < height; ++y) std::fill_n(&array.bytes[guard + y * (rowBytes + gap)], rowBytes, 0);
        return {reinterpret_cast<T*>(array.bytes.get() + guard), u32(rowBytes + gap)};
    }

    u32 gap_;
    std::vector<Array> arrays_;
    std::minstd_rand random_;
};

constexpr u32 wild[] = {0, 1, 5, 1000, ~0u - 1, ~0u};

/// Each gets the size of its images, and an odd value.
static void (*const functions[])(Arrays& a, u32 w, u32 h, u32 odd) = {
    [](Arrays& a, u32 w, u32 h, u32) {
        for (const u32 most : {0, 1, 50}) {
            u32 *const lengths = a.get<u32>(most), *const holes = a.get<u32>(most), *const points = a.get<u32>(8 * most);
            s32* const links = a.get<s32>(4 * most);
            std::vector<u32*> starts(most);
            u32& count = *a.get<u32>(1);
            const auto image = [&] { return a.image(w, h); };
            const u32 stride = image().stride;
            zelFindContoursExternalu8C(image(), w, h, stride, most, &count, lengths, starts.data(), points, 8 * most, links,
                                       nullptr);
            zelFindContoursListu8C(image(), w, h, stride, most, &count, lengths, starts.data(), points, 8 * most, nullptr);
            zelFindContoursCcompu8C(image(), w, h, stride, most, &count, holes, lengths, starts.data(), points, 8 * most, links,
                                    nullptr);
            zelFindContoursTreeu8C(image(), w, h, stride, most, &count, holes, lengths, starts.data(), points, 8 * most, links,
                                   nullptr);
            for (const s32 thickness : {0, 1}) {
                zelDrawContouru8C(image(), w, h, stride, count, holes, lengths, starts.data(), 0, points, links, 0, thickness,
                                  5, 6);
                const auto inColour = [&](auto draw, Plane<u8> canvas) {
                    draw(canvas, w / 2, h / 2, canvas.stride, count, nullptr, lengths, starts.data(), 0, points, links, 0,
                         thickness, 5, 6, 7, 8, 9, 1);
                };
                inColour(zelDrawContourPlanaru8C, a.image(w / 2, 3 * (h / 2)));
                inColour(zelDrawContourInterleavedu8C, a.image(3 * (w / 2), h / 2));
            }
        }
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const auto mask = a.image(w, h);
        zelSegmentFGMasku8C(mask, w, h, mask.stride, 0, odd);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        auto* const found = a.get<zelConnectedComponent>(2);
        const auto image = a.image(w, h), simple = a.result(w, h), merged = a.result(w, h);
        zelFloodfillSimpleu8C(image, w, h, image.stride, simple, simple.stride, odd, h / 2, 0, found, 8, nullptr);
        zelFloodfillMergedu8C(image, w, h, image.stride, merged, merged.stride, w / 2, odd, 9, found + 1, 4);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        for (const u32 channels : {1, 3}) {
            const auto image = a.image(channels * w, h);
            const auto labels = a.result<u32>(w, h);
            zelImageSegmentationRegionGrowC(image, w, h, image.stride, channels, s32(odd), odd, labels, labels.stride,
                                            a.get<u8>(4 * w * h));
        }
        const u32 seeds[] = {odd, 0, 0, odd, odd, odd, w / 2, h / 2};
        const auto image = a.image<s16>(w, h);
        const auto labels = a.result<u32>(w, h);
        zelImageSegmentationSeedRegionGrows16C(image, w, h, image.stride, 1, 50, seeds, 4, 0, labels, labels.stride);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const u32 most = std::min(odd, 9u);
        const auto counts = [&] { return a.get<u32>(std::max(most, 1u)); };
        const auto boxes = [&] { return a.get<u16>(4 * most); };
        for (const auto init : {zelMserInitFxpC, zelMserNN8InitC}) {
            void* handle = nullptr;
            init(std::max(w, 51u), std::max(h, 6u), 5, 2, 1000, 1, 0.1f, &handle);
            const auto image = a.image(w, h);
            const auto find = [&](auto function, auto... results) { function(handle, image, w, h, image.stride, results...); };
            find(zelMseru8_v2STC, most, counts(), boxes(), counts(), 50, a.get<u16>(100));
            find(zelMserExtNN8u8STC, most, counts(), boxes(), counts(), 50, a.get<u16>(100), counts(), a.get<s8>(most),
                 counts(), counts());
            find(zelMserExtu8_v3STC, most, counts(), boxes(), counts(), counts(), 100, a.get<u16>(100), counts(),
                 a.get<s8>(most), counts(), counts());
            find(zelMserSplitExtu8STC, 50, a.get<u16>(100), a.get<u16>(100), most, counts(), counts(), boxes(), counts(),
                 counts(), counts(), counts(), counts(), boxes(), counts(), counts(), counts());
            zelMserReleaseFxpC(handle);
        }
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const auto image = a.image(w, h);
        zelHoughCircleu8C(image, w, h, image.stride, a.get<zelCircle>(9), a.get<u32>(1), 9, odd, 20, 3, a.pick({0, 2, odd}),
                          odd, nullptr);
        zelHoughLineu8C(image, w, h, image.stride, f32(odd) - 1, 9, a.get<u32>(1), a.get<zelLine>(9));
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const auto image = a.image(w, h), half = a.image(w / 2, h / 2);
        const zelPyramidLevel_v2 levels[] = {{image, w, h, image.stride}, {half, w / 2, h / 2, half.stride}};
        const u32 most = std::min(odd, 9u);
        for (const u32 count : {1, 2})
            zelImageDetectLineSegmentsu8C(levels, count, 1, a.pick({0, 3, odd}), 5, most, a.get<u32>(most * (w + h)),
                                          a.get<zelLineSegment>(most), a.get<u32>(1), a.pick({0, 1}) ? 0.5f : NAN);
        const f32 pos[] = {f32(w) / 2, f32(h) / 2}, dir[] = {1, a.pick({0, 1}) ? 0 : 1e30f};
        zelFindMultipleMaximau8C(image, w, h, image.stride, pos, dir, odd, 3, 1, a.get<f32>(3), a.get<u32>(1), 0);
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const auto follow = [&](auto moments, auto shift, auto track, auto image) {
            moments(image, w, h, image.stride, a.get<zelMoments>(1), 0);
            auto* const window = a.get<zelTrackWindow>(2);
            window[0] = window[1] = {s32(odd), -s32(odd), odd, odd};
            for (const s32 iterations : {0, 20}) {
                shift(image, w, h, image.stride, window, {iterations, 0});
                track(image, w, h, image.stride, window + 1, {iterations, NAN}, a.get<zelTrackBox>(1));
            }
        };
        follow(zelImageMomentsu8C, zelMeanShiftu8C, zelConAdaTracku8C, a.image(w, h));
        follow(zelImageMomentss32C, zelMeanShifts32C, zelConAdaTracks32C, a.image<s32>(w, h));
        follow(zelImageMomentsf32C, zelMeanShiftf32C, zelConAdaTrackf32C, a.image<f32>(w, h));
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        zelBGCodeBookModel* model = nullptr;
        void* const words = zelCreateBGCodeBookModelC(a.pick({w, w / 2, w + 3}), a.pick({h, h / 2, h + 3}), &model);
        const auto mask = a.image(w, h), foreground = a.result(w, h);
        for (const u8* const learned : {mask.pixels, static_cast<u8*>(nullptr), mask.pixels}) {
            const auto image = a.image(3 * w, h);
            zelBGCodeBookUpdateu8C(model, image, w, h, image.stride, learned, mask.stride, words, a.get<u32>(1));
            zelBGCodeBookClearStaleu8C(model, s32(odd), mask, s32(w), s32(h), mask.stride, words);
            zelBGCodeBookClearStaleu8C(model, 0, nullptr, s32(w), -1, 0, words);
            zelBGCodeBookDiffu8C(model, image, w, h, image.stride, foreground, foreground.stride, words, a.get<u32>(1));
        }
        zelReleaseBGCodeBookModelC(&model);
    },
    [](Arrays& a, u32 w, u32 h, u32) {
        const auto apply = [](auto function, auto from, u32 width, u32 height, auto to) {
            function(from, width, height, from.stride, to, to.stride);
            return to;
        };
        const auto image = a.image(w, h);
        const auto haar = apply(zelDWTHaaru8C, image, w, h, a.result<s16>(w, h));
        const auto tab = apply(zelDWT53Tabs16C, haar, w, h, a.result<s16>(w, h));
        apply(zelDWTHaarTransposeu8C, image, w, h, a.result<s16>(h, w));
        apply(zelDWT53TabTransposes16C, haar, w, h, a.result<s16>(h, w));
        apply(zelIDWTHaars16C, haar, w, h, a.result(w, h));
        apply(zelIDWTHaarTransposes16C, haar, w, h, a.result(h, w));
        apply(zelIDWT53Tabs16C, tab, w, h, a.result<s16>(w, h));
        apply(zelIDWT53TabTransposes16C, tab, w, h, a.result<s16>(h, w));

        const u32 columns = (w + 7) / 8 * 8, rows = (h + 7) / 8 * 8; // cosine transforms get whole blocks
        for (const auto& [forward, inverse] : {std::pair(&zelDCTu8C, &zelIDCTs16C), {&zelDCTu8V, &zelIDCTs16V}}) {
            const auto cosines = apply(forward, a.image(columns, rows), w, h, a.result<s16>(columns, rows));
            apply(inverse, cosines, columns, rows, a.result(columns, rows));
            apply(inverse, cosines, w, h, a.result(w, h));
            forward(image, w, h, image.stride, a.result<s16>(w, 1), 1); // too little room
        }

        const u32 width = 4u << w % 5, height = 4u << h % 5;
        const auto spectrum = apply(zelFFTu8C, a.image(width, height), width, height, a.result<f32>(2 * width, height));
        apply(zelIFFTf32C, spectrum, 2 * width, height, a.result(width, height));
        apply(zelFFTs16C, a.image<s16>(width, height), width, height, spectrum);
        apply(zelIFFTf32s16C, spectrum, 2 * width, height, a.result<s16>(width, height));
        const s16 kernel[] = {-1, 2, 3, 4, 32767, -32768};
        const auto convolve = [&](auto function, auto to) {
            function(kernel, 2, 3, 15, image, w, h, image.stride, to, to.stride, ZELVI_BORDER_REPLICATE, 0);
        };
        convolve(zelFilterConvolveMxNu8BigKernelC, a.result(w, h));
        convolve(zelFilterConvolveMxNu8s16BigKernelC, a.result<s16>(w, h));
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const u32 m = std::min(w, 12u), n = std::min(h, 12u), size = std::max(m, n);
        const f32 strange[] = {NAN, 1e30f, INFINITY, 0, -1e-30f, 1};
        const auto matrix = [&] {
            f32* const elements = a.image<f32>(size * size, 1);
            if (size) elements[odd % (size * size)] = strange[a.pick({0, 1, 2, 3, 4, 5})];
            return elements;
        };
        const auto array = [&] { return a.get<f32>(size * size); };
        for (const auto decompose : {zelSVDf32C, zelSVDf32V})
            decompose(matrix(), m, n, array(), array(), array(), array(), array());
        zelSVDf32_v2C(matrix(), m, n, array(), array(), array(), array(), array(), 1);
        zelSolvef32C(matrix(), s32(n), s32(m), matrix(), array());
        for (const auto solve : {zelSolveCholeskyf32C, zelSolveCholeskyf32V, zelSolveLDLf32C, zelSolveLDLf32V})
            solve(matrix(), matrix(), array(), size, array());
        zelSolveLUf32C(matrix(), matrix(), size, a.get<u8>(size), array());
        for (const auto predict : {zelSVMPredict2Classf32C, zelSVMPredict2Classf32V})
            for (const zelSVMKernelType type : {ZELVI_SVM_LINEAR, ZELVI_SVM_POLYNOMIAL, ZELVI_SVM_RBF, ZELVI_SVM_SIGMOID})
                predict(type, s32(odd), 0.5f, 0, matrix(), size, size, 4 * size, matrix(), 1, matrix(), size, 4 * size,
                        array());
    },
    [](Arrays& a, u32 w, u32 h, u32 odd) {
        const u32 m = std::min(w, 12u), n = std::min(h, 12u);
        struct Numbers {
            s32* m;
            s16* q;
        };
        const auto numbers = [&](u32 count) { return Numbers{a.get<s32>(count), a.get<s16>(count)}; };
        const Numbers matrix{a.image<s32>(m * n, 1), a.image<s16>(m * n, 1)},
            values = numbers(n), left = numbers(m * n), right = numbers(n * n), results = numbers(n * m), buffer = numbers(m);
        if (const u32 count = m * n) {
            matrix.m[odd % count] = s32(a.pick({0, 1, 0x7FFFFFFF, 0x80000000}));
            matrix.q[0] = s16(odd);
        }
        zelSVDs32C(matrix.m, matrix.q, m, n, values.m, values.q, left.m, left.q, right.m, right.q);
        zelSVBkSb_32s(s32(m), s32(n), values.m, values.q, 1, left.m, left.q, s32(std::min(m, n)), 0, right.m, right.q, s32(n),
                      1, nullptr, nullptr, 0, 0, results.m, results.q, s32(m), buffer.m, buffer.q);
        zelSVBkSb_32s(s32(odd), 0, values.m, values.q, 1, left.m, left.q, 1, 0, right.m, right.q, 1, 1, matrix.m, matrix.q, 1,
                      1, results.m, results.q, 1, nullptr, nullptr);
    },
};

TEST(RegionNonsense, DoesNoHarm)
{
    const struct {
        u32 width, height;
    } sizes[] = {{0, 0}, {0, 5}, {5, 0}, {1, 1}, {2, 3}, {9, 7}, {33, 17}, {60, 40}, {2120, 5}};
    receiveLog([](int, const char*, const char*) {});
    for (const auto& function : functions)
        for (const auto& [width, height] : sizes)
            for (const u32 odd : wild) {
                Arrays results, again(24);
                function(results, width, height, odd);
                void* buffers[32];
                for (void*& buffer : buffers) buffer = zelGetScratchBufferAligned_(16, 16);
                function(again, width, height, odd);
                for (void* buffer : buffers) zelReleaseScratchBuffer_(buffer);
                EXPECT_TRUE(results.contents() == again.contents() && again.areGapsUntouched())
                    << &function - functions << ": " << width << " x " << height << ", " << odd;
            }
    receiveLog(nullptr);
}
