// Motion of blocks of 16 x 16 pixels from one image to the next.
#include "vision/core/helpers.h"
#include "vision/core/internal.h"
#include "vision/core/pixels.h"
#include "vision/core/point.h"
#include <cstdlib>

using namespace zel;

extern "C" u32 calculateBlockSum16x16C(const u8* block, u32 stride)
{
    u32 sum = 0;
    for (u32 y = 0; y < 16; ++y)
        for (u32 x = 0; x < 16; ++x) sum += Plane{block, stride}.row(y)[x];
    return sum;
}
ZEL_SAME(calculateBlockSum16x16C, calculateBlockSum16x16V)

/// The difference of two blocks without that of their means.
extern "C" u32 calculateBlockSAD_ZeroMean16x16C(const u8* a, const u8* b, u32 stride)
{
    const auto sumOf = core::word(calculateBlockSum16x16_);
    const s32 change = s32(sumOf(a, stride) >> 8) - s32(sumOf(b, stride) >> 8);
    u32 sum = 0;
    for (u32 y = 0; y < 16; ++y)
        for (u32 x = 0; x < 16; ++x) sum += u32(std::abs(Plane{a, stride}.row(y)[x] - Plane{b, stride}.row(y)[x] - change));
    return sum;
}
ZEL_SAME(calculateBlockSAD_ZeroMean16x16C, calculateBlockSAD_ZeroMean16x16V)

using Place = Point2<u64>;

namespace {
/// The place in the second image that looks most like a block of the first one. Of equals it is the one nearest to the block's
/// own place, so that large plain things don't seem to slide along their sides.
class Search {
public:
    /// `last` is the last place in the image.
    Search(const u8* block, Place own, Plane<const u8> image, Place last)
        : block_(block), own_(own), image_(image), last_(last), best_(own), least_(differenceAt(own))
    {
    }

    /// Looks at every place, or at one in `step`, up to `reach` pixels away from the middle.
    void lookAround(Place middle, Place reach, u64 step)
    {
        const auto from = [](u64 place, u64 reach) { return std::max(place, reach) - reach; };
        const Place end{std::min(middle.x + reach.x, last_.x), std::min(middle.y + reach.y, last_.y)};
        for (u64 y = from(middle.y, reach.y); y <= end.y; y += step)
            for (u64 x = from(middle.x, reach.x); x <= end.x; x += step) {
                const u16 difference = differenceAt({x, y});
                most_ = std::max(most_, difference);
                if (difference > least_ || (difference == least_ && distanceTo({x, y}) >= distanceTo(best_))) continue;
                least_ = difference;
                best_ = {x, y};
            }
    }

    Place best() const { return best_; }
    /// Whether the best place stands out, for a block whose pixels have this sum.
    bool isClear(u32 sum) const { return f32(sum) * 0.5f > least_ && least_ < most_ >> 1; }

private:
    u16 differenceAt(Place place) const
    {
        return zelSumOfAbsoluteDiff16x16u8(block_, image_.stride, image_.row(place.y) + place.x, image_.stride);
    }
    u64 distanceTo(Place place) const
    {
        const s64 x = s64(place.x) - s64(own_.x), y = s64(place.y) - s64(own_.y);
        return u64(x * x + y * y);
    }

    const u8* block_;
    Place own_;
    Plane<const u8> image_;
    Place last_, best_;
    u16 least_, most_ = 0;
};
} // namespace

/// Blocks stand `shiftSize` pixels apart. Dark ones, and those that hardly change, are skipped.
extern "C" s32 zelTrackBMOpticalFlow16x16u8C(const u8* src1, const u8* src2, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                             u32 roiLeft, u32 roiTop, u32 roiRight, u32 roiBottom, u32 shiftSize,
                                             u32 searchWidth, u32 searchHeight, u32 searchStep, u32, u32* numMv, u32* locX,
                                             u32* locY, u32* mvX, u32* mvY)
{
    const auto holdsBlock = [](u32 first, u32 end, u32 size) { return end <= size && end >= first && end - first >= 16; };
    if (srcStride < srcWidth || !holdsBlock(roiLeft, roiRight, srcWidth) || !holdsBlock(roiTop, roiBottom, srcHeight) ||
        shiftSize == 0 || searchStep == 0)
        return 2;
    const Plane first{src1, srcStride}, second{src2, srcStride};
    const Place last{srcWidth - 16, srcHeight - 16}; // of blocks in the image
    const auto endOf = [=](u64 end, u64 most) { return std::min((end + shiftSize - 1) / shiftSize * shiftSize, most); };

    // From a place that the steps have reached, half a step leads to all those between. A step may exceed the whole search.
    const auto halfStep = [=](u32 reach) { return std::min<u64>(searchStep / 2, std::max(reach, 1u)); };
    const Place betweenSteps{halfStep(searchWidth), halfStep(searchHeight)};

    constexpr u32 darkBlock = 20 * 16 * 16, noise = 5 * 16 * 16; // as sums over a block
    u32 count = 0;
    for (u64 y = roiTop / shiftSize * shiftSize; y <= endOf(roiBottom, last.y); y += shiftSize)
        for (u64 x = roiLeft / shiftSize * shiftSize; x <= endOf(roiRight, last.x); x += shiftSize) {
            const u8 *const block = first.row(y) + x, *const there = second.row(y) + x;
            const u32 sum = core::word(calculateBlockSum16x16_)(block, srcStride);
            if (sum < darkBlock) continue;
            if (core::word(calculateBlockSAD_ZeroMean16x16_)(block, there, srcStride) < 8 * sum / 100 + noise) continue;

            Search search(block, {x, y}, second, last);
            search.lookAround({x, y}, {searchWidth, searchHeight}, searchStep);
            if (searchStep > 1) search.lookAround(search.best(), betweenSteps, 1);
            if (search.best() == Place{x, y} || !search.isClear(sum)) continue;
            locX[count] = u32(x);
            locY[count] = u32(y);
            mvX[count] = u32(search.best().x);
            mvY[count] = u32(search.best().y);
            ++count;
        }
    *numMv = count;
    return 0;
}
