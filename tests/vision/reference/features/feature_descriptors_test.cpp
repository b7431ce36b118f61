// Patches and their descriptors of 36 numbers, the searches for similar ones, and their clusters.
#include "tests/support/on_dsp.h"
#include "tests/support/scarce_memory/scarce_memory.h"
#include "vision/core/rows.h"
#include "vision/reference/features/kd_tree.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <numeric>
#include <pthread.h>
#include <random>
#include <string_view>

static std::minstd_rand randomBits;
static s32 randomNumber(s32 least, s32 most) { return least + s32((randomBits() >> 8) % u32(most - least + 1)); }

// ---- Patches ---------------------------------------------------------------------------------

TEST(FeatureDescriptors, CopyBytes)
{
    u8 copy[] = {1, 2, 3};
    EXPECT_EQ(zelCopyC(copy, "ab", 2), 0);
    EXPECT_EQ(std::string_view(reinterpret_cast<char*>(copy), 3), "ab\3");
    EXPECT_EQ(zelCopyC(nullptr, "ab", 2), 1);
}

TEST(FeatureDescriptors, TurnPatches)
{
    u8 slope[25 * 25], turned[17 * 17];
    for (int i = 0; i < 25 * 25; ++i) slope[i] = u8(5 * (i % 25) + 3 * (i / 25));
    for (s32 orientation = -1030; orientation < 1030; ++orientation) {
        zelCopyRotated17x17u8C(slope, turned, orientation);
        const int direction = (orientation + 2) >> 2;
        const f64 angle = direction * std::numbers::pi / 128, cosine = std::cos(angle), sine = std::sin(angle);
        for (int y = -8; y <= 8; ++y)
            for (int x = -8; x <= 8; ++x) {
                const f64 exact = 5 * (12 + x * cosine - y * sine) + 3 * (12 + x * sine + y * cosine);
                const f64 lost = exact - turned[(y + 8) * 17 + x + 8]; // interpolation rounds down, at most thrice
                if (direction % 64) ASSERT_NEAR(lost, 1.1, 1.2) << orientation << ": " << x << ", " << y;
                else ASSERT_NEAR(lost, 0, 1e-6) << orientation << ": " << x << ", " << y;
            }
    }
}

// ---- Descriptors -----------------------------------------------------------------------------

struct Described {
    template <class Pixel> explicit Described(decltype(zelDescriptor17x17u8To36s8C) describe, Pixel pixelAt)
    {
        u8 patch[17 * 17];
        for (s32 i = 0; i < 17 * 17; ++i) patch[i] = u8(pixelAt(i % 17, i / 17));
        status = tested(describe)(patch, numbers.data(), &lengthSquared);
    }
    bool operator==(const Described&) const = default;
    s32 status;
    std::array<s8, 36> numbers{55};
    u32 lengthSquared = 55;
};

TEST_HERE_AND_ON_DSP(FeatureDescriptors, DescribeGradients)
{
    for (const auto describe : {zelDescriptor17x17u8To36s8C, zelDescriptor17x17u8To36s8V}) {
        const Described stripes(describe, [](s32 x, s32 y) { return (x + y) % 4 < 2 ? 255 : 0; });
        EXPECT_EQ(stripes.status, 0);
        EXPECT_EQ(stripes.lengthSquared, 293100);
        EXPECT_EQ(std::vector(&stripes.numbers[0], &stripes.numbers[6]), (std::vector<s8>{-6, -6, 127, 127, 12, 12}));

        const Described edge(describe, [](s32 x, s32) { return x < 8 ? 0 : 255; }); // between the middle squares
        for (s32 i = 0; i < 36; ++i) EXPECT_EQ(edge.numbers[i], i % 12 == 4 || i % 12 == 6 ? 127 : 0) << i;
        EXPECT_EQ(edge.lengthSquared, 6 * 127 * 127);

        const Described flat(describe, [](s32, s32) { return 90; });
        EXPECT_EQ(flat.status, -1);
        EXPECT_EQ(flat.numbers[0], 55);
        EXPECT_EQ(flat.lengthSquared, untouched(55));
    }
    for (s32 i = 0; i < 100; ++i) {
        u8 noise[17 * 17];
        for (u8& pixel : noise) pixel = u8(randomNumber(0, 200));
        const auto pixelAt = [&](s32 x, s32 y) { return noise[17 * y + x]; };
        EXPECT_EQ(Described(zelDescriptor17x17u8To36s8C, pixelAt), Described(zelDescriptor17x17u8To36s8V, pixelAt));
    }
}

TEST(FeatureDescriptors, NormalizeVectorsUntilStopped)
{
    const s8 vectors[80] = {-128, 3};
    const f32 lengths[] = {0.5f, 0.25f};
    f32 result[72] = {};
    s32 stop = 1;
    EXPECT_EQ(zelVecNormalize36s8f32C(vectors, 40, lengths, 2, 2, result, &stop), 0);
    EXPECT_EQ(result[0], 0);
    stop = 0;
    zelVecNormalize36s8f32C(vectors, 1, lengths, 2, 2, result, &stop);
    EXPECT_EQ(result[0], -128);
    EXPECT_EQ(result[36], 1.5f);
}

TEST_HERE_AND_ON_DSP(FeatureDescriptors, MeansAndDeviationsOfSamples)
{
    std::vector<f32> descriptors(36 * 200);
    std::vector<s32> names(200);
    for (f32& number : descriptors) number = f32(randomNumber(0, 10));
    for (s32& name : names) name = randomNumber(0, 199);
    for (const auto& [first, last] : {std::pair(3, 3), {5, 40}, {5, 199}, {7, 6}}) {
        f32 means[37] = {}, deviations[37] = {};
        means[36] = deviations[36] = 77;
        EXPECT_EQ(tested(zelDescriptorSampledMeanAndVar36f32V)(descriptors.data(), first, last, names.data(), means, deviations,
                                                               nullptr),
                  0);
        const s32 end = std::min(last, first + 100) + 1;
        for (std::size_t k = 0; k < 36; ++k) {
            f64 mean = 0, deviation = 0;
            for (s32 i = first; i < end; ++i) mean += descriptors[36 * std::size_t(names[i]) + k] / (end - first);
            for (s32 i = first; i < end; ++i) deviation += std::pow(descriptors[36 * std::size_t(names[i]) + k] - mean, 2);
            EXPECT_NEAR(means[k], mean, 1e-3);
            EXPECT_NEAR(deviations[k], deviation, 1e-2);
        }
        EXPECT_EQ(means[36] + deviations[36], 154);
    }
}

// ---- Searches --------------------------------------------------------------------------------

using Numbers = std::array<s8, 36>;

static Numbers randomNumbers()
{
    Numbers numbers;
    for (s8& number : numbers) number = s8(randomNumber(-127, 127));
    return numbers;
}
static Numbers similarTo(Numbers numbers)
{
    for (s8& number : numbers) number = s8(std::clamp(number + randomNumber(-10, 10), -127, 127));
    return numbers;
}
static s32 product(const Numbers& a, const Numbers& b) { return std::inner_product(a.begin(), a.end(), b.begin(), 0); }
static f32 inverseLength(const Numbers& numbers) { return 1 / std::sqrt(f32(product(numbers, numbers))); }

class Tree {
public:
    Tree(const std::vector<Numbers>& descriptors, const std::vector<f32>& lengths)
    {
        EXPECT_EQ(tested(zelKDTreeCreate36s8f32C)(descriptors.data()->data(), lengths.data(), s32(lengths.size()), &handle_),
                  0);
    }
    ~Tree() { tested(zelKDTreeDestroy36s8f32C)(handle_); }
    std::vector<u32> search(const Numbers& query, f32 length, s32 wanted, s32 checks = 9999, f32 farthest = 9) const
    {
        std::vector<u32> found(std::size_t(std::clamp(wanted, 1, 2000)));
        std::vector<f32> distances(found.size());
        u32 count;
        EXPECT_EQ(tested(zelKDTreeQuery36s8f32C)(handle_, query.data(), length, wanted, farthest, checks, nullptr, &count,
                                                 found.data(), distances.data()),
                  0);
        found.resize(count);
        return found;
    }

private:
    void* handle_ = nullptr;
};

TEST_HERE_AND_ON_DSP(FeatureDescriptors, TreesFindTheNearest)
{
    std::vector<Numbers> descriptors(2000);
    std::vector<f32> lengths;
    for (Numbers& d : descriptors) {
        d = randomNumbers();
        lengths.push_back(inverseLength(d));
    }
    const Tree tree(descriptors, lengths);
    for (u32 i = 0; i < 2000; i += 10) {
        const Numbers query = similarTo(descriptors[i]);
        std::vector<u32> nearest(2000);
        std::iota(nearest.begin(), nearest.end(), 0);
        std::ranges::partial_sort(nearest, nearest.begin() + 4, std::greater(),
                                  [&](u32 k) { return f32(product(query, descriptors[k])) * lengths[k]; });
        nearest.resize(4);
        EXPECT_EQ(tree.search(query, inverseLength(query), 4), nearest);
        EXPECT_EQ(tree.search(query, inverseLength(query), 1, 100), std::vector{i});
    }
    EXPECT_EQ(tree.search(descriptors[7], lengths[7], 2'000'000'000).size(), 2000);
    EXPECT_EQ(tree.search(descriptors[7], lengths[7], 0).size(), 0);
    EXPECT_EQ(tree.search(descriptors[7], lengths[7], 5, 9999, -1).size(), 0);
}

TEST_HERE_AND_ON_DSP(FeatureDescriptors, TreesMayBeOddlyShaped)
{
    // Equal ones come in their order.
    EXPECT_EQ(Tree({5, Numbers{1}}, {1, 1, 1, 1, 1}).search({1}, 1, 3), (std::vector<u32>{0, 1, 2}));
    EXPECT_EQ(Tree({Numbers{1}}, {1}).search({1}, 1, 3), std::vector<u32>{0});
    EXPECT_EQ(Tree({}, {}).search({1}, 1, 3), std::vector<u32>());

    std::vector<f32> lengths{1}; // each separates one descriptor from all others
    while (lengths.size() < 1000) lengths.push_back(lengths.back() / 2);
    EXPECT_EQ(Tree({1000, Numbers{127}}, lengths).search({}, 1, 1000).size(), 1000);
    lengths.assign(1000, std::nanf(""));
    EXPECT_EQ(Tree({1000, Numbers{127}}, lengths).search({127}, 1, 3), std::vector<u32>());

    u32 count = 7;
    EXPECT_EQ(tested(zelKDTreeQuery36s8f32C)(nullptr, nullptr, 1, 3, 9, 9, nullptr, &count, nullptr, nullptr), 0);
    EXPECT_EQ(count, 0);
}

TEST(FeatureDescriptors, EmptyTreesHaveNoNeighbours)
{
    KDTrees36s8f32 tree{};
    const zel::DescriptorSet none{};
    ASSERT_EQ(KDTrees36s8f32_Init(&tree, 0), 0);
    EXPECT_EQ(KDTrees36s8f32_buildIndex(&tree, &none), -2);
    const Numbers numbers{1};
    const zel::Descriptor query{numbers.data(), 1};
    heaplocal found{std::make_unique<zel::Neighbour[]>(1), 1, -1};
    KDTrees36s8f32_getNeighbors(&tree, &found, 1, &query, 10);
    EXPECT_EQ(found.count, -1);
}

TEST(FeatureDescriptors, TreesShowTheirSamples)
{
    const Numbers low{2, 4}, high{6, 8};
    const zel::DescriptorSet set{2, std::make_unique<zel::Descriptor[]>(2)};
    set.items[0] = {low.data(), 0.5f};
    set.items[1] = {high.data(), 1};
    KDTrees36s8f32 tree{};
    ASSERT_EQ(KDTrees36s8f32_Init(&tree, 2), 0);
    {
        const ScarceMemory none(0);
        EXPECT_EQ(KDTrees36s8f32_buildIndex(&tree, &set), -1);
    }
    ASSERT_EQ(KDTrees36s8f32_buildIndex(&tree, &set), 0);
    f32 means[36], spreads[36], samples[2][36] = {};
    KDTrees36s8f32_compMeanVar(&tree, 0, 1, means, spreads, samples[0]);
    EXPECT_EQ(std::tuple(samples[0][0], samples[0][1], samples[1][0], samples[1][1]), std::tuple(1, 2, 6, 8));
    EXPECT_EQ(std::pair(means[1], spreads[1]), std::pair(5.f, 18.f));
}

TEST_HERE_AND_ON_DSP(FeatureDescriptors, TreesOfMeansLeadToTheMostSimilar)
{
    std::vector<Numbers> centres(30);
    std::vector<u32> scales(30), children(30);
    for (std::size_t i = 0; i < 30; ++i) {
        centres[i] = randomNumbers();
        scales[i] = randomBits();
        children[i] = 1u << 31 | u32(i);
    }
    children[2] = 1;
    children[5] = 2;
    children[7] = 0; // node 0 leads to the others, and back to itself
    const u8 counts[] = {9, 4, 200};
    const auto search = [&](const Numbers& key, u32 nodes = 3) {
        return tested(zelKMeansTreeSearch36x10s8C)(centres[0].data(), scales.data(), children.data(), counts, nodes,
                                                   key.data());
    };
    for (s32 i = 0; i < 200; ++i) {
        const Numbers key = randomNumbers();
        u32 node = 0, expected = 0;
        for (s32 depth = 0; depth < 3; ++depth) {
            const auto similarity = [&](u32 child) { return s64(scales[child]) * product(key, centres[child]); };
            u32 best = 10 * node;
            for (u32 child = best; child < 10 * node + std::min<u32>(counts[node], 10); ++child)
                if (similarity(child) > similarity(best)) best = child;
            node = children[best];
            if (node >> 31) {
                expected = node << 1 >> 1;
                break;
            }
        }
        EXPECT_EQ(search(key), expected);
        EXPECT_EQ(search(key, 0), 0);
    }
    children[4] = 3;
    centres[4].fill(127);
    scales[4] = ~0u;
    EXPECT_EQ(search(centres[4]), 0); // there is no such node
}

/// A database in ranges, and what a search finds in it.
struct Database {
    struct Found {
        u32 index, source, distance;
        bool operator==(const Found&) const = default;
    };
    static u32 inverseLength38(const Numbers& n) { return u32(f64(inverseLength(n)) * 0x1p38); }

    explicit Database(std::size_t count) : descriptors(count), lengths(count), targets(count), old(count)
    {
        for (std::size_t i = 0; i < count; ++i) {
            descriptors[i] = i % 3 ? similarTo(descriptors[i - 1]) : randomNumbers();
            lengths[i] = inverseLength38(descriptors[i]);
            targets[i] = u16(randomNumber(0, 9));
            old[i] = u32(i);
        }
    }
    s32 prepare()
    {
        return tested(zelLinearSearchPrepare8x36s8C)(ranges.data(), u32(ranges.size() / 2), descriptors[0].data(),
                                                     lengths.data(), targets.data(), old.data(), u32(old.size()));
    }
    std::vector<Found> search(const std::vector<Numbers>& sources, const std::vector<u32>& entries, u32 farthest,
                              std::size_t capacity) const
    {
        std::vector<u32> sourceLengths, out[3];
        for (const Numbers& n : sources) sourceLengths.push_back(inverseLength38(n));
        for (auto& numbers : out) numbers.assign(capacity + 1, 77);
        u32 count;
        tested(zelLinearSearch8x36s8C)(ranges.data(), u32(ranges.size() / 2), descriptors[0].data(), lengths.data(),
                                       targets.data(), u32(old.size()), sources[0].data(), sourceLengths.data(), entries.data(),
                                       u32(sources.size()), ignored.data(), u32(ignored.size()), farthest, out[0].data(),
                                       out[1].data(), out[2].data(), u32(capacity), &count);
        EXPECT_EQ(out[0][count] + out[1][count] + out[2][count], 231);
        std::vector<Found> found;
        for (u32 i = 0; i < count; ++i) found.push_back({out[0][i], out[1][i], out[2][i]});
        return found;
    }

    std::vector<Numbers> descriptors;
    std::vector<u32> lengths;
    std::vector<u16> targets, ignored{3, 7};
    std::vector<u32> old, ranges;
};

TEST_HERE_AND_ON_DSP(FeatureDescriptors, LinearSearchesListTheNearestEight)
{
    Database database(300);
    database.ranges = {0, 100, 100, 150, 250, 999, 300, ~0u}; // the third ends with the database, the last is empty
    const std::vector<u32> entries{0, 1, 2, 3, 4, ~0u, 1};
    std::vector<Numbers> sources;
    for (std::size_t i = 0; i < entries.size(); ++i) sources.push_back(similarTo(database.descriptors[i * 40 + 5]));
    for (const u32 farthest : {~0u, 2'000'000'000u, 0u}) {
        std::vector<Database::Found> expected;
        for (const u32 i : {0, 1, 2, 6}) {
            std::vector<Database::Found> all;
            const u32 first = database.ranges[2 * entries[i]];
            for (u32 j = first; j < std::min(first + database.ranges[2 * entries[i] + 1], 300u); ++j) {
                const u64 scale = u64(database.lengths[j]) * Database::inverseLength38(sources[i]) >> 32;
                const s64 distance = ((s64(1) << 44) - s64(scale) * product(sources[i], database.descriptors[j])) >> 12;
                if (database.targets[j] == 3 || database.targets[j] == 7 || distance >= s64(1) << 32) continue;
                if (distance <= farthest) all.push_back({j, i, u32(std::max<s64>(distance, 0))});
            }
            std::ranges::stable_sort(all, {}, &Database::Found::distance);
            expected.insert(expected.end(), all.begin(), all.begin() + s64(std::min<std::size_t>(all.size(), 8)));
        }
        for (const std::size_t capacity : {0, 3, 99}) {
            const std::size_t count = std::min(capacity, expected.size());
            EXPECT_EQ(database.search(sources, entries, farthest, capacity),
                      std::vector(expected.begin(), expected.begin() + s64(count)))
                << farthest;
        }
    }
}

TEST_HERE_AND_ON_DSP(FeatureDescriptors, PreparationSortsByTargets)
{
    const Database before(300);
    Database after = before;
    after.ranges = {10, 90, 100, 0, 120, 180, 250, 51};
    EXPECT_EQ(after.prepare(), -1); // for the last range
    for (const auto& [first, end] : {std::pair(0, 10), {10, 100}, {100, 120}, {120, 300}}) {
        const bool sorted = first == 10 || first == 120;
        EXPECT_EQ(std::is_sorted(after.targets.begin() + first, after.targets.begin() + end), sorted);
        for (s32 i = first; i < end; ++i) {
            const std::size_t from = after.old[i];
            EXPECT_TRUE(sorted ? s32(from) >= first && s32(from) < end : s32(from) == i);
            EXPECT_EQ(std::tie(after.descriptors[i], after.lengths[i], after.targets[i]),
                      std::tie(before.descriptors[from], before.lengths[from], before.targets[from]));
        }
    }

    Database large(200'000); // of a single target, on a small stack
    std::ranges::fill(large.targets, 5);
    large.ranges = {0, 200'000};
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, 512 << 10);
    pthread_t thread;
    const auto run = [](void* database) -> void* { return static_cast<Database*>(database)->prepare() ? database : nullptr; };
    ASSERT_EQ(pthread_create(&thread, &attributes, run, &large), 0);
    void* failed;
    pthread_join(thread, &failed);
    EXPECT_EQ(failed, nullptr);
    EXPECT_TRUE(std::ranges::is_sorted(large.old));
}

// ---- Clusters --------------------------------------------------------------------------------

struct Clustered {
    std::vector<f32> centres;
    std::vector<u32> members, bindings;
    std::vector<f32> distances;
};

/// Clusters by the formula. Rows of centres are two numbers wider than their vectors.
template <class T>
static Clustered clusterSlowly(const std::vector<T>& points, const std::vector<s32>& indices, std::size_t dimensions,
                               const std::vector<f32>& centres, bool unitLength)
{
    const std::size_t pitch = dimensions + 2, count = centres.size() / pitch;
    Clustered result{std::vector<f32>(centres.size(), 77), std::vector<u32>(count), {}, std::vector<f32>(count)};
    std::vector<f64> sums(count * dimensions);
    for (const s32 index : indices) {
        const T* const point = &points[std::size_t(index) * dimensions];
        std::vector<f64> distances(count);
        for (std::size_t c = 0; c < count; ++c) {
            for (std::size_t i = 0; i < dimensions; ++i) distances[c] += std::pow(point[i] - centres[c * pitch + i], 2);
            distances[c] = std::sqrt(distances[c]);
        }
        const std::size_t best = std::size_t(std::ranges::min_element(distances) - distances.begin());
        result.bindings.push_back(u32(best));
        ++result.members[best];
        result.distances[best] += f32(distances[best]);
        for (std::size_t i = 0; i < dimensions; ++i) sums[best * dimensions + i] += point[i];
    }
    for (std::size_t c = 0; c < count; ++c) {
        const f64* const sum = &sums[c * dimensions];
        const f64 length = std::sqrt(std::inner_product(sum, sum + dimensions, sum, 0.));
        const f64 scale = !result.members[c] ? 1 : unitLength ? 1 / length : 1. / result.members[c];
        for (std::size_t i = 0; i < dimensions; ++i) result.centres[c * pitch + i] = f32(sum[i] * scale);
    }
    return result;
}

static void expectSame(const Clustered& found, const Clustered& expected)
{
    EXPECT_EQ(found.members, expected.members);
    EXPECT_EQ(found.bindings, expected.bindings);
    for (std::size_t i = 0; i < expected.centres.size(); ++i) EXPECT_NEAR(found.centres[i], expected.centres[i], 1e-3) << i;
    for (std::size_t i = 0; i < expected.distances.size(); ++i) EXPECT_NEAR(found.distances[i], expected.distances[i], 1e-2);
}

TEST(FeatureDescriptors, ClustersTakeTheNearestVectors)
{
    for (const u32 dimensions : {1, 6, 8, 36})
        for (const bool unitLength : {false, true}) {
            constexpr u32 count = 5;
            const u32 pitch = dimensions + 2;
            std::vector<f32> points(100 * dimensions), centres(count * pitch);
            std::vector<u8> bytes(points.size());
            for (std::size_t i = 0; i < points.size(); ++i) points[i] = bytes[i] = u8(randomNumber(0, 255));
            for (f32& number : centres) number = f32(randomNumber(0, 255));
            std::fill_n(&centres[4 * pitch], dimensions, -1000.f); // attracts nothing
            if (unitLength) {
                const auto normalize = [&](f32* v) {
                    const f32 length = std::sqrt(std::inner_product(v, v + dimensions, v, 1e-9f));
                    for (u32 i = 0; i < dimensions; ++i) v[i] /= length;
                };
                for (u32 i = 0; i < 100; ++i) normalize(&points[i * dimensions]);
                for (u32 c = 0; c < count; ++c) normalize(&centres[c * pitch]);
            }
            std::vector<s32> indices(60), all(100);
            for (s32& index : indices) index = randomNumber(0, 99);
            std::iota(all.begin(), all.end(), 0);
            const auto empty = [&](std::size_t vectors) {
                return Clustered{std::vector<f32>(centres.size(), 77), std::vector<u32>(count, 77),
                                 std::vector<u32>(vectors, 77), std::vector<f32>(count, 77)};
            };

            hereAndOnDsp(
                [&](auto* cluster) {
                    Clustered found = empty(60);
                    EXPECT_EQ(cluster(points.data(), 100, s32(dimensions), s32(4 * dimensions), indices.data(), 60, count,
                                      centres.data(), s32(4 * pitch), found.centres.data(), found.members.data(),
                                      found.bindings.data(), found.distances.data()),
                              0);
                    if (dimensions > 1 || !unitLength) // else all distances are 0
                        expectSame(found, clusterSlowly(points, indices, dimensions, centres, unitLength));
                },
                unitLength ? zelClusterEuclideanNormedf32V : zelClusterEuclideanf32V);
            if (unitLength && dimensions == 36)
                hereAndOnDsp(
                    [&](auto* cluster) {
                        Clustered found = empty(60);
                        EXPECT_EQ(cluster(points.data(), 100, 4 * 36, indices.data(), 60, count, centres.data(), s32(4 * pitch),
                                          found.centres.data(), found.members.data(), found.bindings.data(),
                                          found.distances.data()),
                                  0);
                        expectSame(found, clusterSlowly(points, indices, dimensions, centres, unitLength));
                    },
                    zelClusterEuclideanNormed36f32C);
            if (unitLength) continue;
            hereAndOnDsp(
                [&](auto* cluster) {
                    Clustered found = empty(100);
                    EXPECT_EQ(cluster(bytes.data(), 100, s32(dimensions), s32(dimensions), 100, count, centres.data(),
                                      s32(4 * pitch), found.centres.data(), found.members.data(), found.bindings.data(),
                                      found.distances.data()),
                              0);
                    expectSame(found, clusterSlowly(bytes, all, dimensions, centres, false));
                },
                zelClusterEuclideanu8V);
        }
}

/// All but a few of so many pixels have one colour, which is then the centre. A single float would lose a part of each.
TEST(FeatureDescriptors, ClustersOfMillions)
{
    constexpr s32 count = 1000000;
    const f32 centres[] = {250, 20};
    std::vector<u8> bytes(count, 255);
    bytes[7] = 30;
    const std::vector<f32> floats(bytes.begin(), bytes.end());
    std::vector<s32> all(count);
    std::iota(all.begin(), all.end(), 0);
    std::vector<u32> bindings(count);
    f32 moved[2], distances[2];
    u32 members[2];
    const auto expectCentres = [&] {
        EXPECT_NEAR(moved[0], 255, 1e-3);
        EXPECT_EQ(moved[1], 30);
        EXPECT_NEAR(distances[0], 5.0 * (count - 1), 10);
        EXPECT_EQ(distances[1], 10);
    };
    zelClusterEuclideanu8C(bytes.data(), count, 1, 1, count, 2, centres, 4, moved, members, bindings.data(), distances);
    expectCentres();
    zelClusterEuclideanf32C(floats.data(), count, 1, 4, all.data(), count, 2, centres, 4, moved, members, bindings.data(),
                            distances);
    expectCentres();
}

/// Places on a map, in metres: even a few thousand add up to more than a float can hold to the metre.
TEST(FeatureDescriptors, ClustersFarFromTheOrigin)
{
    const std::vector<f32> places(5000, 5330021);
    std::vector<s32> all(places.size());
    std::iota(all.begin(), all.end(), 0);
    const f32 centre = 5330000;
    f32 moved, distance;
    u32 members;
    std::vector<u32> bindings(places.size());
    zelClusterEuclideanf32C(places.data(), 5000, 1, 4, all.data(), 5000, 1, &centre, 4, &moved, &members, bindings.data(),
                            &distance);
    EXPECT_NEAR(moved, places[0], 1);
}

TEST(FeatureDescriptors, ClustersOfNothing)
{
    const f32 points[] = {5, 0, 9, 0, 1, 1}, centres[] = {0, 0, 10, 0}; // the first lies between both centres
    const s32 indices[] = {0, 1, 2};
    const auto cluster = [&](s32 vectors, s32 clusters) {
        Clustered result{std::vector<f32>(4, 77), {77, 77}, {77, 77, 77}, {77, 77}};
        EXPECT_EQ(zelClusterEuclideanf32C(points, 3, 2, 8, indices, vectors, clusters, centres, 8, result.centres.data(),
                                          result.members.data(), result.bindings.data(), result.distances.data()),
                  0);
        return result;
    };
    expectSame(cluster(3, 2), {{3, 0.5f, 9, 0}, {2, 1}, {0, 1, 0}, {5 + std::sqrt(2.f), 1}});
    expectSame(cluster(0, 2), {{0, 0, 0, 0}, {0, 0}, {77, 77, 77}, {0, 0}});
    for (const s32 clusters : {0, -1}) expectSame(cluster(3, clusters), {{77, 77, 77, 77}, {77, 77}, {77, 77, 77}, {77, 77}});
}
