// Regions of pixels that are filled from one pixel, or grown all over an image.
#include "tests/support/scarce_memory/scarce_memory.h"
#include "tests/support/versions.h"
#include <algorithm>
#include <array>
#include <functional>
#include <random>

using Bytes = std::vector<u8>;
using Labels = std::vector<u32>;

static bool operator==(const zelConnectedComponent& a, const zelConnectedComponent& b)
{
    return std::memcmp(&a, &b, sizeof a) == 0;
}

using GrownRegionsInTwoVersions = Versions;
TEST_F(GrownRegionsInTwoVersions, FillInsideTheImageOnly)
{
    static zelConnectedComponent found;
    for (const u8 connectivity : {4, 8}) {
        SAME(zelFloodfillSimpleu8, a, w, h, stride(a), d, stride(d), w / 2, h / 2, 0, &found, connectivity, nullptr);
        SAME(zelFloodfillMergedu8, a, w, h, stride(a), d, stride(d), w / 2, h / 2, 9, &found, connectivity);
        SAME(zelFloodfillMergedu8, a, w, h, stride(a), d, stride(d), w, h / 2, 9, nullptr, connectivity);
    }
}

TEST_HERE_AND_ON_DSP(GrownRegions, AreFilled)
{
    Bytes image(12 * 10), filled(12 * 10, 7);
    image[5 * 12 + 5] = image[6 * 12 + 6] = 200;
    zelConnectedComponent found;
    const auto fill = [&](u32 x, u32 y, u8 value, u8 connectivity) {
        return tested(zelFloodfillMergedu8C)(image.data(), 12, 10, 12, filled.data(), 12, x, y, value, &found, connectivity);
    };
    EXPECT_EQ(fill(5, 5, 0, 8), ZELVI_SUCCESS);
    EXPECT_TRUE((found == zelConnectedComponent{2, 200, 5, 5, 2, 2}));
    EXPECT_EQ(filled, Bytes(120));
    EXPECT_EQ(fill(5, 5, 0, 4), ZELVI_SUCCESS);
    EXPECT_TRUE((found == zelConnectedComponent{1, 200, 5, 5, 1, 1}));
    EXPECT_EQ(filled[6 * 12 + 6], 200);
    EXPECT_EQ(fill(12, 0, 9, 4), ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(zelFloodfillMergedu8C(image.data(), 12, 10, 12, filled.data(), 12, 0, 0, 1, nullptr, 4), 1);
    EXPECT_EQ(std::ranges::count(filled, 1), 118);
    tested(zelFloodfillSimpleu8C)(image.data(), 12, 10, 12, filled.data(), 12, 0, 10, 1, &found, 4, nullptr);
    EXPECT_EQ(filled, Bytes(120));
    EXPECT_TRUE(found == zelConnectedComponent{});
}

TEST(GrownRegions, AreNotFilledWithoutMemory)
{
    const Bytes image(8 * 4, 1), before(8 * 4, 7);
    Bytes result = before;
    {
        const ScarceMemory memory(0);
        zelFloodfillSimpleu8C(image.data(), 8, 4, 8, result.data(), 8, 0, 0, 255, nullptr, 4, nullptr);
    }
    EXPECT_EQ(result, before);
}

/// Branches with branches at their ends leave many places to come back to.
TEST(GrownRegions, BranchAsTheyLike)
{
    Bytes image(64 * 64), filled(64 * 64);
    const std::function<void(u32, u32, u32)> drawH = [&](u32 x, u32 y, u32 arm) {
        for (u32 i = x - arm; i <= x + arm && i < 64; ++i) image[y * 64 + i] = 1;
        for (const u32 side : {x - arm, x + arm}) {
            if (side >= 64) continue;
            for (u32 i = y - arm; i <= y + arm && i < 64; ++i) image[i * 64 + side] = 1;
            if (arm > 2) {
                drawH(side, y - arm, arm / 2);
                drawH(side, y + arm, arm / 2);
            }
        }
    };
    drawH(32, 32, 16);
    zelConnectedComponent found;
    for (const u8 value : {0, 255}) {
        tested(zelFloodfillSimpleu8C)(image.data(), 64, 64, 64, filled.data(), 64, 32, 32, value, &found, 4, nullptr);
        EXPECT_EQ(found.area, 1441u);
    }
    for (u32 i = 0; i < image.size(); ++i) EXPECT_EQ(filled[i], image[i] * 255);
}

/// The labels of a part of a wider label image, whose other labels stay.
static Labels segmented(const Bytes& image, u32 width, u32 height, u32 channels, s32 threshold, u32 leastSize)
{
    Labels wide((width + 3) * height, 77), labels, copy(width * height);
    Bytes buffer(18 * width * height);
    EXPECT_EQ(tested(zelImageSegmentationRegionGrowC)(image.data(), width, height, width * channels, channels, threshold,
                                                      leastSize, wide.data() + 2, 4 * (width + 3), buffer.data()),
              0);
    for (u32 i = 0; i < wide.size(); ++i) {
        if (i % (width + 3) - 2 < width) labels.push_back(wide[i]);
        else EXPECT_EQ(wide[i], 77u);
    }
    std::memcpy(copy.data(), buffer.data(), 4 * copy.size());
    EXPECT_EQ(copy, isOnDsp ? Labels(copy.size()) : labels); // the DSP has a buffer of its own
    return labels;
}

TEST_HERE_AND_ON_DSP(GrownRegions, CoverTheImage)
{
    Bytes image(12 * 10);
    image[5 * 12 + 5] = image[6 * 12 + 6] = 200;
    EXPECT_EQ(std::ranges::max(segmented(image, 12, 10, 1, 10, 1)), 3u);
    EXPECT_EQ(std::ranges::max(segmented(image, 12, 10, 1, 10, 5)), 1u); // now the two are too small
    const Labels each = segmented(image, 12, 10, 1, 0, 1);
    for (u32 i = 0; i < 120; ++i) EXPECT_EQ(each[i], i + 1);

    const Bytes colours = {10, 20, 30, 10, 20, 39, 10, 20, 49}; // 9 and 10 apart
    EXPECT_EQ(segmented(colours, 3, 1, 3, 100, 1), (Labels{1, 1, 2}));
    EXPECT_EQ(tested(zelImageSegmentationRegionGrowC)(image.data(), 6, 10, 12, 2, 9, 9, nullptr, 24, nullptr),
              ZELVI_ERROR_BAD_PARAMETER);
    EXPECT_EQ(tested(zelImageSegmentationRegionGrowC)(image.data(), 0, 10, 12, 1, 9, 9, nullptr, 24, nullptr),
              ZELVI_ERROR_BAD_PARAMETER);
}

/// What the function does, pixel by pixel: every round fills the whole image anew.
static Labels segmentedPlainly(const Bytes& image, s32 width, s32 height, s32 channels, s32 threshold, u32 leastSize)
{
    struct Region {
        std::array<s32, 3> mean;
        bool small, close;
        u32 nearest;
    };
    const auto difference = [=](const auto& a, const auto& b) {
        s32 sum = 0;
        for (std::size_t i = 0; i < std::size_t(channels); ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
        return channels == 1 ? std::abs(a[0] - b[0]) : sum;
    };
    const auto pixel = [&](s32 place) { return &image[std::size_t(place * channels)]; };
    std::vector<Region> regions;
    const auto fill = [&](auto joins) {
        Labels labels(std::size_t(width * height));
        regions.assign(1, {});
        for (s32 first = 0; first < width * height; ++first) {
            if (labels[std::size_t(first)]) continue;
            const u32 label = labels[std::size_t(first)] = u32(regions.size());
            std::vector<s32> members{first};
            for (std::size_t i = 0; i < members.size(); ++i) {
                const s32 here = members[i], x = here % width;
                for (const s32 other : {x > 0 ? here - 1 : -1, x + 1 < width ? here + 1 : -1, here - width, here + width}) {
                    if (other < 0 || other >= width * height || labels[std::size_t(other)] || !joins(here, other)) continue;
                    labels[std::size_t(other)] = label;
                    members.push_back(other);
                }
            }
            Region region{{}, members.size() < leastSize, false, 0};
            for (std::size_t i = 0; i < std::size_t(channels); ++i) {
                for (const s32 member : members) region.mean[i] += pixel(member)[i];
                region.mean[i] /= s32(members.size());
            }
            regions.push_back(region);
        }
        return labels;
    };

    Labels labels = fill([&](s32 a, s32 b) { return difference(pixel(a), pixel(b)) < threshold; });
    for (;;) {
        for (s32 y = 1; y + 1 < height; ++y)
            for (s32 x = 1; x + 1 < width; ++x) {
                const std::size_t here = std::size_t(y * width + x);
                Region& own = regions[labels[here]];
                s32 least = 2000;
                for (const std::size_t beside : {here - std::size_t(width), here + std::size_t(width), here - 1, here + 1}) {
                    const u32 other = labels[beside];
                    if (other == labels[here] || other == own.nearest) continue;
                    if (difference(own.mean, regions[other].mean) >= least) continue;
                    least = difference(own.mean, regions[other].mean);
                    own.nearest = other;
                }
                own.close |= least < threshold;
            }
        const std::vector<Region> old = regions;
        const Labels before = labels;
        const auto merges = [&](u32 a, u32 b) { return old[a].nearest == b && (old[a].small || old[a].close); };
        labels = fill([&](s32 a, s32 b) {
            const u32 from = before[std::size_t(a)], to = before[std::size_t(b)];
            return from == to || merges(from, to) || merges(to, from);
        });
        if (f32(old.size() - 1) * 0.05 > f32(old.size() - regions.size())) return labels;
    }
}

TEST(GrownRegions, AreMergedAsIfFilledAnew)
{
    std::minstd_rand random(5);
    const auto upTo = [&](u32 most) { return u32(random() >> 4) % (most + 1); };
    for (int round = 0; round < 400; ++round) {
        const u32 width = 1 + upTo(40), height = 1 + upTo(30), channels = round % 2 ? 3 : 1,
                  contrast = 1 + upTo(round % 3 ? 40 : 254);
        Bytes image(width * height * channels);
        for (u8& value : image) value = u8(upTo(contrast));
        const s32 threshold = s32(upTo(round % 7 ? contrast * channels : 4000));
        const u32 leastSize = upTo(20);
        ASSERT_EQ(segmented(image, width, height, channels, threshold, leastSize),
                  segmentedPlainly(image, s32(width), s32(height), s32(channels), threshold, leastSize))
            << width << " x " << height << " x " << channels << ", " << threshold << ", " << leastSize;
    }
}

TEST_HERE_AND_ON_DSP(GrownRegions, BeginAtSeeds)
{
    const auto grown = [](const std::vector<s16>& image, u32 width, u32 threshold, Labels seeds, bool compareWithSeed) {
        Labels labels(image.size(), 5);
        EXPECT_EQ(tested(zelImageSegmentationSeedRegionGrows16C)(image.data(), width, u32(image.size() / width), 2 * width, 1,
                                                                 threshold, seeds.data(), u32(seeds.size() / 2),
                                                                 compareWithSeed, labels.data(), 4 * width),
                  0);
        return labels;
    };
    const std::vector<s16> line = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 100, 100, 100, 100, 100, 0, 0, 0, 0, 0};
    EXPECT_EQ(grown(line, 5, 1, {2, 2}, false), (Labels{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0}));
    EXPECT_EQ(grown({9, 0, 0, 0, 9, 0, 0, 0, 9}, 3, 1, {1, 1}, false), (Labels{1, 0, 0, 0, 2, 0, 0, 0, 3}));
    EXPECT_EQ(grown({9, 9, 9}, 3, 0, {1, 0}, false), (Labels{0, 1, 0}));
    EXPECT_EQ(grown(line, 5, 1, {0, 0, ~0u, 0, 0, ~0u, 5, 1}, false),
              (Labels{1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
    const std::vector<s16> ramp = {0, 1, 2, 3, 4, 5, 6, 7};
    EXPECT_EQ(grown(ramp, 8, 3, {0, 0}, false), Labels(8, 1));
    EXPECT_EQ(grown(ramp, 8, 3, {0, 0}, true), (Labels{1, 1, 1, 0, 0, 0, 0, 0}));
    EXPECT_EQ(grown({-32768, 32767}, 2, 65536, {0, 0}, true), Labels(2, 1));
    EXPECT_EQ(tested(zelImageSegmentationSeedRegionGrows16C)(ramp.data(), 4, 1, 16, 2, 1, nullptr, 0, 0, Labels(4).data(), 16),
              ZELVI_ERROR_BAD_PARAMETER);
}
