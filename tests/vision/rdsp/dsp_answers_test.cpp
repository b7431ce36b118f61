// A DSP that answers with impossible numbers: the caller gets what the CPU finds.
#include "tests/support/fake_dsp.h"
#include "vision/core/remote.h"
#include "vision/rdsp/domains.h"
#include "vision/rdsp/objects.h"
#include "zel/zel.h"
#include <gtest/gtest.h>
#include <list>
#include <numeric>

class DspAnswers : public testing::Test {
protected:
    DspAnswers()
    {
        zel::dsp::visionModule[ZELVI_RDSP_CDSP].open();
        for (u32 y = 20; y < 44; ++y) std::fill_n(&image[y * width + 20], 24, u8{200}); // a square
    }
    ~DspAnswers() override { zel::dsp::visionModule[ZELVI_RDSP_CDSP].close(); }

    static constexpr u32 width = 64, height = 64, most = 8;

    /// What a function writes. The lists are larger than it is told.
    struct Results {
        u32 count = 0;
        std::vector<u32> lists[4] = {std::vector<u32>(4096), std::vector<u32>(4096), std::vector<u32>(4096),
                                     std::vector<u32>(4096)};
        u32* list(u32 i) { return lists[i].data(); }
    };

    /// What the DSP lies about: how many items there are, or where.
    enum Lies { aboutCounts = 1, aboutPlaces = 2, aboutBoth = aboutCounts | aboutPlaces };

    /// call(function, results) with every lie has to find as many as on the CPU.
    void check(const char* name, Lies subject, auto* onDsp, auto* onCpu, auto call)
    {
        SCOPED_TRACE(name);
        Results expected;
        call(onCpu, expected);
        constexpr struct {
            Lies subject;
            u32 values, items; // in the primary output, and in the arrays
        } lies[] = {{aboutCounts, 1000, 0}, {aboutCounts, ~0u, 0}, {aboutPlaces, 2, 100000}, {aboutPlaces, 2, ~0u}};
        for (const auto& lie : lies) {
            if (!(lie.subject & subject)) continue;
            device.answer = [&](RemoteCall& remote) {
                u32 word = lie.values;
                for (const RemoteBuffer& output : remote.outputs) {
                    std::fill_n(static_cast<u32*>(output.data), output.size / sizeof word, word);
                    word = lie.items;
                }
            };
            Results found;
            call(onDsp, found);
            EXPECT_EQ(found.count, expected.count) << lie.values << ", " << lie.items;
        }
        device.answer = nullptr;
    }

    FakeDsp device;
    std::vector<u8> image = std::vector<u8>(width * height, 50);
};

TEST_F(DspAnswers, ImpossibleCountsAndPlacesAreFailures)
{
    const u8* const src = image.data();
    const std::vector<u16> words(image.begin(), image.end());
    const std::vector<u32> magnitudes(width * height);
    const std::vector<f32> floats(64, 1.0f);
    const std::vector<u8> mask(width * height / 8);
    const u16 indices[] = {0, 1, 2, 3};
    const zelPointCorrespondenceSet pairs{floats.data(), floats.data(), 3, 2, 4, indices, 4};
    const zelPyramidLevel_v2 level{image.data(), width, height, width};

    check("corners", aboutBoth, zelCornerFast9u8Qc, zelCornerFast9u8C,
          [&](auto* f, Results& r) { f(src, width, height, width, 10, 4, r.list(0), most, &r.count); });
    check("corners in a mask", aboutBoth, zelCornerFast9InMasku8Qc, zelCornerFast9InMasku8C, [&](auto* f, Results& r) {
        f(src, width, height, width, 10, 4, r.list(0), most, &r.count, mask.data(), width, height);
    });
    check("corners with scores", aboutBoth, zelCornerFast10Scoreu8Qc, zelCornerFast10Scoreu8C, [&](auto* f, Results& r) {
        f(src, width, height, width, 10, 4, r.list(0), r.list(1), most, &r.count, 0, r.list(2));
    });
    check("lines", aboutCounts, zelHoughLineu8Qc, zelHoughLineu8C, [&](auto* f, Results& r) { // their number lies in an array
        f(src, width, height, width, 10, most, &r.count, reinterpret_cast<zelLine*>(r.list(0)));
    });
    check("line segments", aboutBoth, zelImageDetectLineSegmentsu8Qc, zelImageDetectLineSegmentsu8C, [&](auto* f, Results& r) {
        auto* const segments = reinterpret_cast<zelLineSegment*>(r.list(0));
        f(&level, 1, 0, 10, 50, most, r.list(1), segments, &r.count, 0.9f);
    });
    check("extremes", aboutPlaces, zelMinMaxLocu16_v2Qc, zelMinMaxLocu16_v2C, [&](auto* f, Results& r) {
        u16 smallest, largest;
        u32 other;
        f(words.data(), width, height, 2 * width, &smallest, &largest, r.list(0), r.list(1), r.list(2), r.list(3), &r.count,
          &other, most, most);
    });
    check("inliers", aboutBoth, zelGeomHomographyEvaluatef32Qc, zelGeomHomographyEvaluatef32C,
          [&](auto* f, Results& r) { f(&pairs, floats.data(), 0.001f, reinterpret_cast<u16*>(r.list(0)), &r.count); });
    check("poses", aboutCounts, zelGeom3PointPoseEstimatef32Qc, zelGeom3PointPoseEstimatef32C,
          [&](auto* f, Results& r) { f(&pairs, reinterpret_cast<f32*>(r.list(0)), &r.count); });
    check("the nearest descriptors", aboutBoth, zelLinearSearch8x36s8Qc, zelLinearSearch8x36s8C, [&](auto* f, Results& r) {
        const auto* const vectors = reinterpret_cast<const s8*>(src);
        f(magnitudes.data(), 1, vectors, magnitudes.data(), words.data(), 4, vectors, magnitudes.data(), magnitudes.data(), 1,
          nullptr, 0, 100, r.list(0), r.list(1), r.list(2), most, &r.count);
    });
    check("clusters", aboutPlaces, zelClusterEuclideanu8Qc, zelClusterEuclideanu8C, [&](auto* f, Results& r) {
        std::vector<f32> centres(8), sums(2);
        f(src, 8, 4, 4, 8, 2, floats.data(), 16, centres.data(), r.list(0), r.list(1), sums.data());
        r.count = *std::ranges::max_element(r.lists[1]); // the number of a cluster
    });
    check("columns of a warped image", aboutPlaces, zelTransformAffineClippedu8Qc, zelTransformAffineClippedu8C,
          [&](auto* f, Results& r) {
              const f32 matrix[] = {1, 0, 0, 0, 1, 0};
              std::vector<u8> warped(width * height);
              f(src, width, height, width, matrix, warped.data(), width, height, width, r.list(0));
              r.count = *std::ranges::max_element(r.lists[0]);
          });
}

/// They have to lie in the buffer of points, their points in the image, and their links among them.
TEST_F(DspAnswers, ContoursStayInTheirBuffer)
{
    constexpr u32 room = 200, far = 1000000;
    void* const handle = zelFindContoursAllocate(width);
    const struct {
        u32 found, length, start, point, link;
        bool isPossible;
    } answers[] = {
        {1, 100, 0, 5, ~0u, true}, {1, 101, 0, 5, 0, false}, {1, 100, 1, 5, 0, false},     {1, ~0u, ~0u, 5, 0, false},
        {9, 1, 0, 5, 0, false},    {far, 1, 0, 5, 0, false}, {1, 100, 0, width, 0, false}, {1, 100, 0, 5, 1, false},
    };
    const auto check = [&](auto find, bool hasHoles, bool hasLinks, auto... arguments) {
        for (const auto& a : answers) {
            if (!hasLinks && a.link == 1) continue;
            device.answer = [&](RemoteCall& call) {
                u32 output = 0;
                const auto fill = [&](u32 word) {
                    const RemoteBuffer& buffer = call.outputs.at(output++);
                    std::fill_n(static_cast<u32*>(buffer.data), buffer.size / sizeof word, word);
                };
                fill(a.found);
                if (hasHoles) fill(0);
                fill(a.length);
                fill(a.start);
                fill(a.point);
                if (hasLinks) fill(a.link);
            };
            std::vector<u8> copy = image;
            u32 found = 0;
            find(copy, found, arguments...);
            EXPECT_EQ(copy == image, a.isPossible) << &a - answers; // the CPU's search changes the image
            EXPECT_EQ(found, 1u);
        }
        device.answer = nullptr;
    };
    std::vector<u32> lengths(most), holes(most), points(room);
    std::vector<s32> links(4 * most);
    std::vector<u32*> starts(most);
    const auto outer = [&](std::vector<u8>& copy, u32& found) {
        zelFindContoursExternalu8Qc(copy.data(), width, height, width, most, &found, lengths.data(), starts.data(),
                                    points.data(), room, links.data(), handle);
    };
    const auto list = [&](std::vector<u8>& copy, u32& found) {
        zelFindContoursListu8Qc(copy.data(), width, height, width, most, &found, lengths.data(), starts.data(), points.data(),
                                room, handle);
    };
    const auto nested = [&](std::vector<u8>& copy, u32& found, auto* search) {
        search(copy.data(), width, height, width, most, &found, holes.data(), lengths.data(), starts.data(), points.data(),
               room, links.data(), handle);
    };
    for (u8& pixel : image) pixel = pixel > 100;
    check(outer, false, true);
    check(list, false, false);
    check(nested, true, true, zelFindContoursCcompu8Qc);
    check(nested, true, true, zelFindContoursTreeu8Qc);
    zelFindContoursDelete(handle);
}

/// The numbers of regions and the lengths of their lists.
TEST_F(DspAnswers, RegionsStayInTheirBuffer)
{
    device.serveObjects();
    void* detector = nullptr;
    ASSERT_EQ(zelMserInitQc(width, height, 1, 50, 3000, 1, 0.1f, &detector), 1);
    check("regions", aboutBoth, zelMseru8Qc, zelMseru8FxpSTC, [&](auto* f, Results& r) {
        f(detector, image.data(), width, height, width, most, &r.count, r.list(0), 1000, r.list(1));
    });
    check("regions with a path", aboutBoth, zelMserExtu8_v3Qc, zelMserExtu8_v3STC, [&](auto* f, Results& r) {
        std::vector<u16> boxes(4 * most), path(4 * width * height);
        std::vector<s8> polarities(most);
        f(detector, image.data(), width, height, width, most, &r.count, boxes.data(), r.list(0), r.list(1), u32(path.size()),
          path.data(), r.list(2), polarities.data(), r.list(3), r.list(3));
    });
    zelMserReleaseQc(detector);
}

// ---- Trees after a restart -------------------------------------------------------------------

/// Two trees of one vector each, on both sides. A query finds vector 0 of the first, and nothing in the second.
class DspAnswersOfTrees : public DspAnswers {
protected:
    DspAnswersOfTrees()
    {
        device.serveRows();
        device.serveObjects();
    }
    void* grow(s8 value)
    {
        Descriptor& descriptor = descriptors_.emplace_back();
        std::ranges::fill(descriptor.values, value);
        descriptor.inverseLength = 1 / (6.0f * f32(std::abs(value)));
        void* tree = nullptr;
        EXPECT_EQ(zelKDTreeCreate36s8f32Qc(descriptor.values, &descriptor.inverseLength, 1, &tree), 0);
        return tree;
    }
    static u32 query(void* tree)
    {
        const std::vector<s8> vector(36, 10);
        u32 found = 0, index = 0;
        f32 distance = 0;
        EXPECT_EQ(zelKDTreeQuery36s8f32Qc(tree, vector.data(), 1 / 60.0f, 1, 0.5f, 10, nullptr, &found, &index, &distance), 0);
        return found;
    }

private:
    struct Descriptor {
        s8 values[36];
        f32 inverseLength;
    };
    std::list<Descriptor> descriptors_; // trees refer to them
};

TEST_F(DspAnswersOfTrees, ANumberIsOnlyOneTrees)
{
    void* const near = grow(10);
    EXPECT_EQ(query(near), 1u);
    void* const lost = device.objects.extract(1).mapped(); // a restart that nobody has noticed
    void* const far = grow(-10);
    ASSERT_TRUE(device.objects.contains(1)); // the same number again
    EXPECT_EQ(query(near), 1u);
    EXPECT_EQ(query(far), 0u);
    zelKDTreeDestroy36s8f32Qc(near);
    EXPECT_TRUE(device.objects.contains(1));
    zelKDTreeDestroy36s8f32Qc(far);
    zelKDTreeDestroy36s8f32C(lost);
}

TEST_F(DspAnswersOfTrees, AnAnswerThatARestartOvertakesDoesNotCount)
{
    void* const near = grow(10);
    device.methods[visionMethod::kdTreeQuery] = [](RemoteCall& call) {
        zel::dsp::forgetObjects(call.handle); // as a thread does that meets the restart first
        std::memset(call.outputs.at(0).data, 0, call.outputs[0].size);
    };
    EXPECT_EQ(query(near), 1u);
    EXPECT_EQ(device.count(visionMethod::kdTreeQuery), 1u);
    zelKDTreeDestroy36s8f32Qc(near);
    for (auto [number, lost] : device.objects) zelKDTreeDestroy36s8f32C(lost);
}
