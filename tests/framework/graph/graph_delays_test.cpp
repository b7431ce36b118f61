// Objects of earlier runs.
#include "framework/data/tensor.h"
#include "tests/support/graphs.h"

using namespace tvk::openvx;

namespace {

struct GraphDelays : GraphTest {
    Delay& delay(Reference& exemplar, vx_size slots) { return make<Delay>(context.get(), &exemplar, slots); }
    Kernel& idle()
    {
        return kernel("io", [](Objects) { return VX_SUCCESS; });
    }

    Graph& graph = make<Graph>(context.get());
};
INSTANTIATE_WITH_RUNNERS(GraphDelays);

} // namespace

TEST_P(GraphDelays, MoveTheirObjectsBack)
{
    Image& exemplar = image(32, 24);
    Delay& ring = delay(exemplar, 3);
    const std::array taps = {ring.getTap(0), ring.getTap(-1), ring.getTap(-2)};
    for (Reference* tap : taps) {
        EXPECT_EQ(as<Image>(tap)->width, 32u);
        EXPECT_EQ(tap->owner, &ring);
    }
    for (const s32 index : {1, -3, INT32_MIN, INT32_MAX}) EXPECT_EQ(ring.getTap(index), nullptr);
    vx_size slots;
    vx_enum type;
    EXPECT_EQ(ring.getAttribute(VX_DELAY_SLOTS, &slots, 8), VX_SUCCESS);
    EXPECT_EQ(ring.getAttribute(VX_DELAY_TYPE, &type, 4), VX_SUCCESS);
    EXPECT_EQ(ring.getAttribute(VX_DELAY_SLOTS, &slots, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(slots, 3u);
    EXPECT_EQ(type, VX_TYPE_IMAGE);

    Node& user = node(graph, kernel("io", nullptr), {taps[1], taps[0]});
    ring.age();
    EXPECT_EQ(ring.getTap(-1), taps[0]);
    EXPECT_EQ(ring.getTap(0), taps[2]);
    EXPECT_EQ(user.parameters[0]->value, taps[0]);
    EXPECT_EQ(user.parameters[1]->value, taps[2]);
    EXPECT_EQ(taps[1]->count, 1u);
    EXPECT_EQ(user.parameters[0]->bind(&exemplar), VX_SUCCESS);
    ring.age();
    EXPECT_EQ(user.parameters[0]->value, &exemplar);
    EXPECT_EQ(user.parameters[1]->value, taps[1]);

    const auto create = [&](Reference* exemplar, vx_size slots) {
        return statusOf([&] {
            make<Delay>(context.get(), exemplar, slots);
            return VX_SUCCESS;
        });
    };
    EXPECT_EQ(create(&exemplar, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(create(&makeVirtual<Image>(graph, 8u, 8u, u32(VX_DF_IMAGE_U8)), 1), VX_FAILURE);
    const vx_size size = 4;
    Tensor& tensor = make<Tensor>(context.get(), 1u, &size, u32(VX_TYPE_UINT8), 0);
    for (Reference* other : std::initializer_list<Reference*>{nullptr, &user, &ring, &tensor})
        EXPECT_EQ(create(other, 1), VX_FAILURE);
}

/// Each run gets the number of the frame, and reads what the run before has written.
TEST_P(GraphDelays, GiveEachRunItsFrame)
{
    Pyramid& exemplar = make<Pyramid>(context.get(), vx_size(4), 0.5f, 64u, 64u, u32(VX_DF_IMAGE_U8));
    Delay &images = delay(image(), 3), &pyramids = delay(exemplar, 3), &frames = delay(image(32, 32, VX_DF_IMAGE_IYUV), 3);
    const auto level = [&](s32 slot, u32 index = 2) { return as<Pyramid>(pyramids.getTap(slot))->levelImages[index]; };
    const auto region = [&](s32 slot) { return &make<Image>(level(slot, 1), tvk::rectangle<u32>{2, 2, 4, 4}); };
    const auto channelRegion = [&](s32 slot) {
        return &make<Image>(&make<Image>(as<Image>(frames.getTap(slot)), VX_CHANNEL_V), tvk::rectangle<u32>{4, 4, 4, 4});
    };
    u8 frame = 0;
    std::atomic<int> wrong = 0;
    Kernel& both = kernel("io", [&](Objects objects) {
        wrong += firstPixel(objects[0]) != frame - 1;
        firstPixel(objects[1]) = frame;
        return VX_SUCCESS;
    });
    Kernel& oldest = kernel("i", [&](Objects objects) {
        wrong += firstPixel(objects[0]) != std::max(frame - 2, 0);
        return VX_SUCCESS;
    });
    node(graph, both, {images.getTap(-1), images.getTap(0)});
    node(graph, both, {level(-1), level(0)});
    node(graph, both, {region(-1), region(0)});
    node(graph, both, {channelRegion(-1), channelRegion(0)});
    node(graph, oldest, {images.getTap(-2)});
    node(graph, oldest, {level(-2)});
    node(graph, oldest, {channelRegion(-2)});
    for (Delay* delay : {&images, &pyramids, &frames, &images}) graph.ageAutomatically(*delay);
    for (Delay* delay : {&images, &pyramids, &frames}) releaseObject(*delay);
    for (frame = 1; frame < 100; ++frame) {
        const bool isScheduled = frame % 3 == 0;
        if (isScheduled) graph.schedule();
        ASSERT_EQ(isScheduled ? graph.wait() : graph.process(), VX_SUCCESS);
    }
    EXPECT_EQ(wrong, 0);
}

/// A frame that a delay lacks counts as if it had not been. When it isn't the first of its kind in a row, only that delay
/// stays.
TEST_P(GraphDelays, AgeWithTheFramesThatTheyHave)
{
    Delay &pictures = delay(image(), 3), &points = delay(image(), 3), &unused = delay(image(), 3);
    const auto fails = [&](const char* directions, const bool& isWanted) -> Kernel& {
        return kernel(directions, [&](Objects) { return isWanted ? VX_ERROR_INVALID_VALUE : VX_SUCCESS; });
    };
    bool failsForPoints = false, failsBesideThem = false;
    Image &frame = image(), &between = image();
    Node& first = node(graph, idle(), {&frame, &between});
    node(graph, fails("io", failsForPoints), {&between, points.getTap(0)});
    node(graph, idle(), {&between, pictures.getTap(0)});
    node(graph, fails("ii", failsBesideThem), {pictures.getTap(-1), points.getTap(-1)});
    for (Delay* ring : {&pictures, &points, &unused}) graph.ageAutomatically(*ring);

    enum Failure { none, ofPoints, besideThem, givenUp };
    const struct {
        Failure failure;
        bool movesPictures, movesPoints, movesUnused;
    } runs[] = {
        {ofPoints, true, false, true},   // no frame has been whole yet
        {none, true, true, true},        // the first whole one
        {ofPoints, false, false, false}, // as if it had not been
        {ofPoints, true, false, true},   // the second in a row
        {besideThem, true, true, true},  // no delay lacks it
        {givenUp, false, false, false},  // as if it had not been
        {givenUp, false, false, true},   // the second in a row
        {none, true, true, true},        // whole again
    };
    testing::internal::CaptureStderr();
    for (const auto& run : runs) {
        const Failure failure = run.failure;
        failsForPoints = failure == ofPoints;
        failsBesideThem = failure == besideThem;
        first.completed = failure == givenUp ? +[](vx_node) -> vx_action { return VX_ACTION_ABANDON; } : nullptr;
        const Reference *const picture = pictures.getTap(0), *const point = points.getTap(0), *const other = unused.getTap(0);
        EXPECT_EQ(graph.process() == VX_SUCCESS, failure == none);
        EXPECT_EQ(pictures.getTap(-1) == picture, run.movesPictures) << &run - runs;
        EXPECT_EQ(points.getTap(-1) == point, run.movesPoints) << &run - runs;
        EXPECT_EQ(unused.getTap(-1) == other, run.movesUnused) << &run - runs;
    }
    testing::internal::GetCapturedStderr();
}
