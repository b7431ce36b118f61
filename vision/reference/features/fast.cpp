#include "vision/reference/features/fast.h"
#include "vision/core/helpers.h"

using namespace zel;

// ---- Circles ---------------------------------------------------------------------------------

void make_offsets(s32* offsets, s32 stride)
{
    constexpr s8 x[16] = {0, 1, 2, 3, 3, 3, 2, 1, 0, -1, -2, -3, -3, -3, -2, -1};
    for (std::size_t i = 0; i < 16; ++i) offsets[i] = x[(i + 4) % 16] * stride + x[i];
}

void zelIsPixelACorner(const u8* pixels, u32 stride, s32 threshold, u8* flags, u32 blocks)
{
    s32 offsets[16];
    make_offsets(offsets, s32(stride));
    threshold = std::clamp(threshold, 0, 255);
    for (std::size_t x = 0; x < std::size_t(16) * blocks; ++x) {
        bool quiet = false; // two opposite pixels are like the centre
        for (std::size_t i = 0; i < 8; ++i)
            quiet |= std::max(std::abs(pixels[offsets[i] + s64(x)] - pixels[x]),
                              std::abs(pixels[offsets[i + 8] + s64(x)] - pixels[x])) <= threshold;
        flags[x] = quiet ? 255 : 0;
    }
}

extern "C" s32 fast9_corner_scoreC(const u8* pixel, const s32* offsets, s32 least)
{
    return std::max(least, cornerStrength<9>(pixel, offsets));
}
ZEL_SAME(fast9_corner_scoreC, fast9_corner_scoreV)

extern "C" s32 fast10_corner_scoreC(const u8* pixel, const s32* offsets, s32 least)
{
    return std::max(least, cornerStrength<10>(pixel, offsets));
}
ZEL_SAME(fast10_corner_scoreC, fast10_corner_scoreV)

void nms_processing(const u32* corners, const u32* strengths, u32*, u32 count, u32* keptCorners, u32* keptStrengths,
                    u32* keptCount)
{
    constexpr s64 row = s64(1) << 32;
    const auto placeOf = [&](std::size_t i) { return corners[2 * i + 1] * row + corners[2 * i]; }; // grows in raster order
    struct Neighbours {
        s64 first, last;
        std::size_t from = 0;
    };
    Neighbours around[] = {{-row - 1, -row + 1}, {-1, -1}, {1, 1}, {row - 1, row + 1}};
    u32 kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const auto beat = [&, place = placeOf(i)](Neighbours& n) {
            while (n.from < count && placeOf(n.from) < place + n.first) ++n.from;
            for (std::size_t j = n.from; j < count && placeOf(j) <= place + n.last; ++j)
                if (s32(strengths[j]) >= s32(strengths[i])) return true;
            return false;
        };
        if (std::any_of(std::begin(around), std::end(around), beat)) continue;
        keptCorners[2 * kept] = corners[2 * i];
        keptCorners[2 * kept + 1] = corners[2 * i + 1];
        keptStrengths[kept++] = strengths[i];
    }
    *keptCount = kept;
}

// ---- Detectors -------------------------------------------------------------------------------

struct Search {
    Plane<const u8> src;
    u32 width, height;
    s32 barrier;
    u32 border;
};
struct MaskBits {
    const u8* bits;
    u32 width, height;
};

/// Lists the corners that the mask leaves, with their strengths unless `scores` is null.
template <std::size_t run>
static void detect(const Search& image, u32* xy, u32* scores, u32 capacity, u32* count, const MaskBits* bits = nullptr)
{
    CornerList list(xy, capacity, count);
    const auto mask = bits ? Mask::fit(bits->bits, bits->width, bits->height, image.width, image.height) : std::nullopt;
    if (!capacity || (bits && !mask)) return;
    findCorners<run>(image.src, image.width, image.height, image.barrier, image.border,
                     [&](std::size_t x, std::size_t y, s32 strength) {
                         if (mask && mask->excludes(x, y)) return true;
                         if (scores) scores[*count] = u32(strength);
                         return list.add(x, y);
                     });
}

/// With `suppress`, keeps only the corners that are stronger than their neighbours. `all` is a work area for the corners before
/// that, with three numbers for each that the list can hold.
template <std::size_t run>
static void detectLocal(const Search& image, u32* xy, u32* scores, u32 capacity, u32* count, u32 suppress, u32* all,
                        const MaskBits* bits = nullptr)
{
    if (!suppress) return detect<run>(image, xy, scores, capacity, count, bits);
    u32* const allScores = all + 2 * std::size_t(capacity);
    detect<run>(image, all, allScores, capacity, count, bits);
    nms_processing(all, allScores, nullptr, *count, xy, scores, count);
}

// ---- Nine in a row ---------------------------------------------------------------------------

extern "C" void zelCornerFast9u8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                  u32 capacity, u32* count)
{
    detect<9>({{src, srcStride}, width, height, barrier, border}, xy, nullptr, capacity, count);
}
ZEL_SAME(zelCornerFast9u8C, zelCornerFast9u8V)

extern "C" void zelCornerFast9InMasku8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                        u32 capacity, u32* count, const u8* mask, u32 maskWidth, u32 maskHeight)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detect<9>({{src, srcStride}, width, height, barrier, border}, xy, nullptr, capacity, count, &bits);
}
ZEL_SAME(zelCornerFast9InMasku8C, zelCornerFast9InMasku8V)

extern "C" void zelCornerFast9Scoreu8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                       u32* scores, u32 capacity, u32* count)
{
    detect<9>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count);
}

extern "C" void zelCornerFast9InMaskScoreu8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border,
                                             u32* xy, u32* scores, u32 capacity, u32* count, const u8* mask, u32 maskWidth,
                                             u32 maskHeight)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detect<9>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, &bits);
}

extern "C" void zelCornerFast9Scoreu8_v2C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                          u32* scores, u32 capacity, u32* count, u32 suppress, u32* all)
{
    detectLocal<9>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress, all);
}

extern "C" void zelCornerFast9InMaskScoreu8_v2C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border,
                                                u32* xy, u32* scores, u32 capacity, u32* count, const u8* mask, u32 maskWidth,
                                                u32 maskHeight, u32 suppress, u32* all)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detectLocal<9>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress, all, &bits);
}

// ---- Ten in a row ----------------------------------------------------------------------------

extern "C" void zelCornerFast10u8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                   u32 capacity, u32* count)
{
    detect<10>({{src, srcStride}, width, height, barrier, border}, xy, nullptr, capacity, count);
}
ZEL_SAME(zelCornerFast10u8C, zelCornerFast10u8V)

extern "C" void zelCornerFast10InMasku8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                         u32 capacity, u32* count, const u8* mask, u32 maskWidth, u32 maskHeight)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detect<10>({{src, srcStride}, width, height, barrier, border}, xy, nullptr, capacity, count, &bits);
}
ZEL_SAME(zelCornerFast10InMasku8C, zelCornerFast10InMasku8V)

extern "C" void zelCornerFast10Scoreu8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border, u32* xy,
                                        u32* scores, u32 capacity, u32* count, u32 suppress, u32* all)
{
    detectLocal<10>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress, all);
}

extern "C" void zelCornerFast10InMaskScoreu8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border,
                                              u32* xy, u32* scores, u32 capacity, u32* count, const u8* mask, u32 maskWidth,
                                              u32 maskHeight, u32 suppress, u32* all)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detectLocal<10>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress, all, &bits);
}
