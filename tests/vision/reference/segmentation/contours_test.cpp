// Borders, and what is drawn with them.
#include "tests/support/scarce_memory/scarce_memory.h"
#include "tests/support/versions.h"
#include "vision/core/rows.h"
#include "vision/reference/segmentation/draw.h"
#include "zel/zel.h"
#include <gtest/gtest.h>
#include <numeric>
#include <random>

using namespace zel;

/// Rows of text. A dot is 0, a digit is itself.
struct Drawing {
    Drawing(u32 width, u32 height) : width(width), height(height), pixels(width * height) {}
    Drawing(std::initializer_list<std::string_view> rows) : Drawing(u32(rows.begin()->size()), u32(rows.size()))
    {
        auto pixel = pixels.begin();
        for (std::string_view row : rows)
            for (char c : row) *pixel++ = c == '.' ? 0 : u8(c - '0');
    }
    u8& at(u32 x, u32 y) { return pixels[y * width + x]; }
    bool operator==(const Drawing&) const = default;
    friend void PrintTo(const Drawing& d, std::ostream* out)
    {
        for (u32 i = 0; i < d.pixels.size(); ++i) {
            if (i % d.width == 0) *out << '\n';
            *out << (d.pixels[i] == 0 ? '.' : d.pixels[i] > 9 ? '#' : char('0' + d.pixels[i]));
        }
    }

    u32 width, height;
    std::vector<u8> pixels;
};

enum class ContourSearch { external, list, levels, tree };
struct FoundContours {
    FoundContours(Drawing image, ContourSearch search, u32 capacity = 10000, u32 entries = 200000)
        : image(image), holes(capacity), lengths(capacity), starts(capacity), points(entries), links(capacity)
    {
        void* const handle = zelFindContoursAllocate(image.width);
        const auto with = [&](auto function, auto... holeFlags) {
            tested(function)(this->image.pixels.data(), image.width, image.height, image.width, capacity, &count, holeFlags...,
                             lengths.data(), starts.data(), points.data(), entries, &links.data()->next, handle);
        };
        if (search == ContourSearch::external) with(zelFindContoursExternalu8C);
        if (search == ContourSearch::levels) with(zelFindContoursCcompu8C, holes.data());
        if (search == ContourSearch::tree) with(zelFindContoursTreeu8C, holes.data());
        if (search == ContourSearch::list)
            tested(zelFindContoursListu8C)(this->image.pixels.data(), image.width, image.height, image.width, capacity, &count,
                                           lengths.data(), starts.data(), points.data(), entries, handle);
        zelFindContoursDelete(handle);
    }
    std::vector<s32> parents() const
    {
        std::vector<s32> all;
        for (u32 i = 0; i < count; ++i) all.push_back(links[i].parent);
        return all;
    }
    /// Draws everything into an image that has room for three channels.
    void draw(auto function, u8* dst, u32 stride, s32 thickness, auto... colours) const
    {
        tested(function)(dst, image.width, image.height, stride, count, holes.data(), lengths.data(), starts.data(),
                         u32(points.size()), points.data(), &links.data()->next, 0, thickness, colours...);
    }

    Drawing image;
    u32 count = 7;
    std::vector<u32> holes, lengths;
    std::vector<u32*> starts;
    std::vector<u32> points;
    std::vector<Link> links;
};

static const Drawing square = {"1......", ".......", "..111..", "..191..", "..111..", ".......", "......1"};
static const Drawing rings = {"..........", ".1111111..", ".1.....1..", ".1.111.1..", ".1.1.1.1..", ".1.111.1..",
                              ".1.....1..", ".1111111..", "..........", "..11......", ".........."};

using ContoursInTwoVersions = Versions;
TEST_F(ContoursInTwoVersions, BeginWithTheSameMask) { SAME(zelPreProcessu8, d, w, h, stride(d)); }

TEST(Contours, BeginWithAMask)
{
    Drawing mask{"7777", "7707", "7777", "7777"};
    zelPreProcessu8C(mask.pixels.data(), 4, 4, 4);
    EXPECT_EQ(mask, (Drawing{"....", ".1..", ".11.", "...."}));
}

TEST_HERE_AND_ON_DSP(Contours, RunAroundEachRegion)
{
    const FoundContours found(square, ContourSearch::external);
    ASSERT_EQ(found.count, 1u);
    EXPECT_EQ(std::vector(found.points.begin(), found.points.begin() + 16),
              (std::vector<u32>{2, 2, 2, 3, 2, 4, 3, 4, 4, 4, 4, 3, 4, 2, 3, 2}));
    Drawing labels = {".......", ".......", "..22...", "..21...", "..22...", ".......", "......."};
    for (u32 y = 2; y < 5; ++y) labels.at(4, y) = 254;
    EXPECT_EQ(found.image, isOnDsp ? square : labels); // the DSP labels a copy

    const FoundContours stroke({".....", ".....", ".111.", "....."}, ContourSearch::list);
    ASSERT_EQ(stroke.count, 1u);
    EXPECT_EQ(std::vector(stroke.points.begin(), stroke.points.begin() + 8), (std::vector<u32>{1, 2, 2, 2, 3, 2, 2, 2}));
    EXPECT_EQ(stroke.lengths[0], 4u);
}

TEST_HERE_AND_ON_DSP(Contours, KnowWhatLiesInThem)
{
    EXPECT_EQ(FoundContours(rings, ContourSearch::external).parents(), (std::vector{-1, -1}));
    EXPECT_EQ(FoundContours(rings, ContourSearch::list).count, 5u);
    EXPECT_EQ(FoundContours(rings, ContourSearch::levels).parents(), (std::vector{-1, 0, -1, 2, -1}));
    FoundContours tree(rings, ContourSearch::tree);
    EXPECT_EQ(tree.parents(), (std::vector{-1, 0, 1, 2, -1}));
    EXPECT_EQ(std::vector(tree.holes.begin(), tree.holes.begin() + 5), (std::vector<u32>{0, 1, 0, 1, 0}));
    EXPECT_EQ(tree.links[0].next, 4);
    EXPECT_EQ(tree.links[4].previous, 0);
    EXPECT_EQ(tree.links[0].previous, -1);
    if (isOnDsp) return;
    EXPECT_EQ(tree.image.at(1, 1), 2);
    EXPECT_EQ(s8(tree.image.at(5, 3)), -4); // the third border, at the right
}

/// More borders than a byte can tell apart: 1,600 squares with a dot in each.
TEST(Contours, AreWithoutNumber)
{
    Drawing image(322, 322);
    for (u32 y = 0; y < 320; ++y)
        for (u32 x = 0; x < 320; ++x) {
            const u32 u = x % 8, v = y % 8;
            const bool frame = u < 6 && v < 6 && (u == 0 || v == 0 || u == 5 || v == 5);
            image.at(x + 1, y + 1) = frame || (u / 2 == 1 && v / 2 == 1);
        }
    const FoundContours found(image, ContourSearch::tree);
    EXPECT_EQ(found.count, 4800u);
    const std::vector<s32> parents = found.parents();
    EXPECT_EQ(std::ranges::count(parents, -1), 1600);
    for (u32 i = 0; i < found.count; ++i) {
        if (parents[i] < 0) continue;
        const u32 *own = found.starts[i], *outer = found.starts[u32(parents[i])];
        EXPECT_TRUE(own[0] - outer[0] <= 2 && own[1] - outer[1] <= 2 && found.holes[i] != found.holes[u32(parents[i])]);
    }
}

TEST_HERE_AND_ON_DSP(Contours, EndWhereTheRoomEnds)
{
    for (const ContourSearch search :
         {ContourSearch::external, ContourSearch::list, ContourSearch::levels, ContourSearch::tree}) {
        EXPECT_EQ(FoundContours(rings, search, 0).count, 0u);
        EXPECT_EQ(FoundContours(rings, search, 1).count, 1u);
        EXPECT_EQ(FoundContours(square, search, 10, 16).count, 0u); // the last point wants an entry more
        EXPECT_EQ(FoundContours(square, search, 10, 17).count, 1u);
        for (u32 entries = 0; entries < 150; ++entries) {
            const FoundContours found(rings, search, 5, entries);
            for (u32 i = 0; i < found.count && search != ContourSearch::list; ++i)
                for (s32 other : {found.links[i].next, found.links[i].previous, found.links[i].child, found.links[i].parent})
                    EXPECT_LT(other, s32(found.count));
        }
    }
}

TEST_HERE_AND_ON_DSP(Contours, AreDrawn)
{
    const FoundContours found(square, ContourSearch::tree);
    const Drawing filled = {".......", ".......", "..555..", "..55...", "..55...", ".......", "......."};
    Drawing result(7, 7);
    found.draw(zelDrawContouru8C, result.pixels.data(), 7, 0, u8(5), u8(3));
    EXPECT_EQ(result, filled);
    found.draw(zelDrawContouru8C, result.pixels.data(), 7, 1, u8(1), u8(3));
    EXPECT_EQ(result, (Drawing{".......", ".......", "..111..", "..151..", "..111..", ".......", "......."}));

    // Rows of colours may have a gap that holds no whole pixel.
    std::vector<u8> interleaved(7 * 23), planar(3 * 7 * 8);
    found.draw(zelDrawContourInterleavedu8C, interleaved.data(), 23, 0, u8(5), u8(6), u8(7), u8(1), u8(2), u8(3));
    found.draw(zelDrawContourPlanaru8C, planar.data(), 8, 0, u8(5), u8(6), u8(7), u8(1), u8(2), u8(3));
    for (u32 y = 0; y < 7; ++y)
        for (u32 x = 0; x < 7; ++x)
            for (u32 c = 0; c < 3; ++c) {
                const u32 colour = filled.pixels[7 * y + x] ? 5 + c : 0;
                EXPECT_EQ(interleaved[23 * y + 3 * x + c], colour) << x << ", " << y;
                EXPECT_EQ(planar[56 * c + 8 * y + x], colour) << x << ", " << y;
            }
    EXPECT_EQ(std::accumulate(interleaved.begin(), interleaved.end(), 0), 7 * 18);

    const Drawing ring = {".........", ".1111111.", ".1111111.", ".11...11.", ".11...11.",
                          ".11...11.", ".1111111.", ".1111111.", "........."};
    Drawing both(9, 9);
    FoundContours(ring, ContourSearch::levels).draw(zelDrawContouru8C, both.pixels.data(), 9, 0, u8(5), u8(3));
    for (u32 y = 3; y < 6; ++y)
        for (u32 x = 3; x < 6; ++x) EXPECT_EQ(both.at(x, y), 3);
    EXPECT_EQ(both.at(1, 1), 5);
}

TEST_HERE_AND_ON_DSP(Contours, ShowThinLines)
{
    const Drawing letter = {"..........", ".1........", ".1.....1..", ".1....1...", ".1...1....", ".111111...", ".........."};
    const FoundContours found(letter, ContourSearch::tree);
    Drawing result(10, 7);
    found.draw(zelDrawContouru8C, result.pixels.data(), 10, 1, u8(1), u8(1));
    EXPECT_EQ(result, letter);
}

/// Areas have a last side, which outlines lack.
TEST_HERE_AND_ON_DSP(Contours, MayBeGivenByCorners)
{
    std::vector<u32> corners = {1, 1, 7, 1, 7, 5, 1, 5};
    u32 *const start = corners.data(), noHole = 0;
    const Link alone{-1, -1, -1, -1};
    const auto drawn = [&](u32 count, s32 thickness) {
        Drawing result(9, 7);
        tested(zelDrawContouru8C)(result.pixels.data(), 9, 7, 9, 1, &noHole, &count, &start, 8, start, &alone.next, 0,
                                  thickness, 1, 0);
        return result;
    };
    EXPECT_EQ(drawn(4, 0),
              (Drawing{".........", ".111111..", ".111111..", ".111111..", ".111111..", "..111111.", "........."}));
    EXPECT_EQ(drawn(3, 0),
              (Drawing{".........", ".111111..", "..11111..", "....111..", ".....11..", ".........", "........."}));
    EXPECT_EQ(drawn(2, 0), Drawing(9, 7));
    EXPECT_EQ(drawn(4, 1),
              (Drawing{".........", ".1111111.", ".......1.", ".......1.", ".......1.", "..111111.", "........."}));
}

/// Also through the middle of a wider image, whose other pixels stay.
TEST(Contours, CleanMasks)
{
    const auto cleaned = [](Drawing mask, u32 minPoints) {
        zelSegmentFGMasku8(mask.pixels.data(), mask.width, mask.height, 0, 0, minPoints);
        for (u8& pixel : mask.pixels) pixel = pixel == 255 ? 1 : pixel;
        return mask;
    };
    EXPECT_EQ(cleaned(square, 8), (Drawing{".......", ".......", "..111..", "..11...", "..11...", ".......", "......."}));
    EXPECT_EQ(cleaned(square, 9), Drawing(7, 7));
    EXPECT_EQ(cleaned({"1"}, 1), Drawing({"."}));

    Drawing specks(100, 101); // more than 126 of them lie above the square
    for (u32 y = 1; y < 80; y += 2)
        for (u32 x = 1; x < 99; x += 2) specks.at(x, y) = 1;
    for (u32 y = 90; y < 96; ++y)
        for (u32 x = 40; x < 60; ++x) specks.at(x, y) = 1;
    EXPECT_EQ(std::ranges::count(cleaned(specks, 2).pixels, 1), 20 + 5 * 19);

    Drawing wide(20, 7);
    std::ranges::fill(wide.pixels, 1);
    zelSegmentFGMasku8(&wide.at(5, 0), 8, 7, 20, 0, 100);
    EXPECT_EQ(std::ranges::count(wide.pixels, 0), 8 * 7);
    EXPECT_EQ(wide.at(4, 3) + wide.at(13, 3) + wide.at(19, 6), 3);
}

/// Whichever request for memory is refused.
TEST(Contours, LeaveMasksAloneWithoutMemory)
{
    bool hasRefused = true;
    for (long granted = 0; hasRefused; ++granted) {
        Drawing mask = square;
        {
            const ScarceMemory memory(granted);
            zelSegmentFGMasku8(mask.pixels.data(), mask.width, mask.height, 0, 0, 8);
            hasRefused = memory.hasRefused();
        }
        if (hasRefused) EXPECT_EQ(mask, square) << "without request " << granted;
        else EXPECT_EQ(std::ranges::count(mask.pixels, 255), 7);
    }
}

// ---- Lines and edges -------------------------------------------------------------------------

static Drawing line(IZEL_Points from, IZEL_Points to, decltype(izelDrawLine) draw = izelDrawLine)
{
    Drawing result(5, 5);
    draw(result.pixels.data(), 5, 5, 5, &from, &to, 9, 1);
    return result;
}

TEST(Contours, ConsistOfLines)
{
    EXPECT_EQ(line({0, 0}, {4, 2}), (Drawing{"11...", "..11.", ".....", ".....", "....."}));
    EXPECT_EQ(line({0, 0}, {2, 4}), (Drawing{"1....", "1....", ".1...", ".1...", "....."}));
    EXPECT_EQ(line({4, 0}, {0, 2}), (Drawing{"...11", ".11..", ".....", ".....", "....."}));
    EXPECT_EQ(line({3, 3}, {3, 3}), (Drawing{".....", ".....", ".....", "...1.", "....."}));
    EXPECT_EQ(line({-2000000000, -2000000000}, {2000000000, 2000000000}),
              (Drawing{"1....", ".1...", "..1..", "...1.", "....1"}));

    const u32 points[] = {2, 2, 2, 3, 2, 4, 3, 4, 4, 4, 4, 3, 4, 2, 3, 2};
    const s32 wanted[][4] = {{2, 2, 2, 4}, {2, 4, 4, 4}, {4, 4, 4, 2}, {4, 2, 3, 2}, {3, 2, 2, 2}};
    IZEL_Edges edges[9];
    ASSERT_EQ(izelRetrieveEdges(8, points, edges), 5u);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(std::memcmp(&edges[i], wanted[i], 16), 0) << i;
    const u32 apart[] = {1, 1, 9, 9};
    EXPECT_EQ(izelRetrieveEdges(2, apart, edges), 1u);
    EXPECT_EQ(izelRetrieveEdges(1, apart, edges), 1u);

    IZEL_Edges_Fix sorted[9] = {{{0, 3}, {}, 0, 0}, {{0, 1}, {}, 0, 0}, {{0, 2}, {}, 0, 0}, {{0, 1}, {}, 0, 0}};
    EXPECT_EQ(izelQuicksortPartitionEdgesFix(sorted, 0, 2, 2, edgeCompareYFix), 1u);
    izelQuicksortEdgesFix(sorted, 0, 3, edgeCompareYFix);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(sorted[i].start.y, std::max(i, 1));
}

/// The same without floating point, up to a pixel to the side.
TEST(Contours, AreDrawnWithIntegers)
{
    const auto expectSimilar = [](Drawing one, Drawing other, int turn) {
        for (u32 y = 1; y + 1 < one.height; ++y)
            for (u32 x = 1; x + 1 < one.width; ++x) {
                const u8 pixel = other.at(x, y);
                EXPECT_TRUE(pixel == one.at(x, y) || pixel == one.at(x - 1, y) || pixel == one.at(x + 1, y) ||
                            pixel == one.at(x, y - 1) || pixel == one.at(x, y + 1))
                    << turn << ": " << x << ", " << y;
            }
    };
    std::minstd_rand random;
    for (int turn = 0; turn < 100; ++turn) {
        IZEL_Points corners[3];
        for (IZEL_Points& p : corners) p = {s32(random() % 60) - 10, s32(random() % 60) - 10};
        IZEL_Edges edges[3];
        IZEL_Edges_Fix fixed[3];
        for (std::size_t i = 0; i < 3; ++i) {
            edges[i] = {corners[i], corners[(i + 1) % 3], 0};
            fixed[i] = {corners[i], corners[(i + 1) % 3], 0, 0};
        }
        Drawing one(40, 40), other(40, 40);
        izelDrawEgdeBuffer(one.pixels.data(), 40, 40, 40, edges, 3, 0, 1);
        izelDrawEgdeBufferFix(other.pixels.data(), 40, 40, 40, fixed, 3, 0, 1);
        expectSimilar(one, other, turn);
        expectSimilar(other, one, turn);
        one = other = Drawing(40, 40);
        izelFillEgdeBuffer(one.pixels.data(), 40, 40, 40, edges, 3, 0, 1);
        izelFillEgdeBufferFix(other.pixels.data(), 40, 40, 40, fixed, 3, 0, 1);
        expectSimilar(one, other, turn);
    }
    EXPECT_EQ(line({3, 3}, {3, 3}, izelDrawLineFix), line({3, 3}, {3, 3}));
    EXPECT_EQ(line({-2000000000, 2}, {2000000000, 2}, izelDrawLineFix), line({-2000000000, 2}, {2000000000, 2}));
}
