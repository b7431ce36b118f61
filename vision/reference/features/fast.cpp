#include "vision/reference/features/fast.h"
#include "vision/core/helpers.h"
#include "vision/core/scratch.h"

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

namespace {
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
} // namespace

/// Calls found(x, y, strength) for the corners that the mask leaves, in raster order, until it returns false.
template <std::size_t run, class Found> static void findUnmasked(const Search& image, const MaskBits* bits, Found found)
{
    const auto mask = bits ? Mask::fit(bits->bits, bits->width, bits->height, image.width, image.height) : std::nullopt;
    if (bits && !mask) return;
    findCorners<run>(
        image.src, image.width, image.height, image.barrier, image.border,
        [&](std::size_t x, std::size_t y, s32 strength) { return (mask && mask->excludes(x, y)) || found(x, y, strength); });
}

/// Lists corners, with their strengths unless `scores` is null.
template <std::size_t run>
static void detect(const Search& image, u32* xy, u32* scores, u32 capacity, u32* count, const MaskBits* bits = nullptr)
{
    CornerList list(xy, capacity, count);
    if (!capacity) return;
    findUnmasked<run>(image, bits, [&](std::size_t x, std::size_t y, s32 strength) {
        if (scores) scores[*count] = u32(strength);
        return list.add(x, y);
    });
}

namespace {

/// Takes corners in raster order, and passes on those that are stronger than their eight neighbours. A row is judged when the
/// one below it is complete, so a list of what is passed on needs no room for the others.
class Suppression {
public:
    explicit Suppression(std::size_t width) : width_(width), strengths_(3 * (width + 2)), columns_(3 * width)
    {
        if (!*this) return;
        for (std::size_t y = 0; y < 3; ++y) clear(y);
    }
    explicit operator bool() const { return strengths_ && columns_; }

    /// False once `keep`, which gets x, y and the strength, has returned false.
    template <class Keep> bool add(std::size_t x, std::size_t y, s32 strength, Keep keep)
    {
        while (row_ < y)
            if (!completeRow(keep)) return false;
        strengthsOf(y)[x] = s16(strength);
        columnsOf(y)[counts_[y % 3]++] = u32(x);
        return true;
    }
    /// After the last corner.
    template <class Keep> void finish(Keep keep)
    {
        if (completeRow(keep)) completeRow(keep);
    }

private:
    static constexpr s16 none = std::numeric_limits<s16>::min();

    /// They have a column more on each side.
    s16* strengthsOf(std::size_t y) const { return &strengths_[y % 3 * (width_ + 2) + 1]; }
    u32* columnsOf(std::size_t y) const { return &columns_[y % 3 * width_]; }
    void clear(std::size_t y)
    {
        std::fill_n(strengthsOf(y) - 1, width_ + 2, none);
        counts_[y % 3] = 0;
    }

    /// Judges the row above, and goes on to the next one.
    template <class Keep> bool completeRow(Keep keep)
    {
        const std::size_t y = row_ - 1;
        const s16 *const above = strengthsOf(y - 1), *const here = strengthsOf(y), *const below = strengthsOf(row_);
        const auto isStrongest = [=](std::size_t x) {
            const s16 most = std::max(
                {above[x - 1], above[x], above[x + 1], here[x - 1], here[x + 1], below[x - 1], below[x], below[x + 1]});
            return here[x] > most;
        };
        for (std::size_t i = 0; i < counts_[y % 3]; ++i)
            if (const std::size_t x = columnsOf(y)[i]; isStrongest(x) && !keep(x, y, here[x])) return false;
        clear(++row_);
        return true;
    }

    const std::size_t width_;
    const Scratch<s16> strengths_; // of the last three rows
    const Scratch<u32> columns_;   // where they have corners
    std::size_t counts_[3];
    std::size_t row_ = 2; // the last one. No corner lies further up.
};

} // namespace

/// With `suppress`, lists only the corners that are stronger than their neighbours.
template <std::size_t run>
static void detectLocal(const Search& image, u32* xy, u32* scores, u32 capacity, u32* count, u32 suppress,
                        const MaskBits* bits = nullptr)
{
    if (!suppress) return detect<run>(image, xy, scores, capacity, count, bits);
    CornerList list(xy, capacity, count);
    Suppression suppression(image.width);
    if (!capacity || !suppression) return;
    const auto keep = [&](std::size_t x, std::size_t y, s32 strength) {
        if (*count == capacity) return false;
        scores[*count] = u32(strength);
        return list.add(x, y);
    };
    findUnmasked<run>(image, bits,
                      [&](std::size_t x, std::size_t y, s32 strength) { return suppression.add(x, y, strength, keep); });
    suppression.finish(keep);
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
                                          u32* scores, u32 capacity, u32* count, u32 suppress, u32*)
{
    detectLocal<9>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress);
}

extern "C" void zelCornerFast9InMaskScoreu8_v2C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border,
                                                u32* xy, u32* scores, u32 capacity, u32* count, const u8* mask, u32 maskWidth,
                                                u32 maskHeight, u32 suppress, u32*)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detectLocal<9>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress, &bits);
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
                                        u32* scores, u32 capacity, u32* count, u32 suppress, u32*)
{
    detectLocal<10>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress);
}

extern "C" void zelCornerFast10InMaskScoreu8C(const u8* src, u32 width, u32 height, u32 srcStride, s32 barrier, u32 border,
                                              u32* xy, u32* scores, u32 capacity, u32* count, const u8* mask, u32 maskWidth,
                                              u32 maskHeight, u32 suppress, u32*)
{
    const MaskBits bits{mask, maskWidth, maskHeight};
    detectLocal<10>({{src, srcStride}, width, height, barrier, border}, xy, scores, capacity, count, suppress, &bits);
}
