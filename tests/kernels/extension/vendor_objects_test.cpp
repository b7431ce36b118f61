// The vendor kernels that follow an object and remember motion.
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

// ---- Compared with the vision library --------------------------------------------------------

using VendorObjects = VendorKernelTest;

/// Moves the window in an array as `track` does, and stores how many steps that took.
static void move(u32* corners, u64* steps, auto track)
{
    zelTrackWindow window{s32(corners[0]), s32(corners[1]), corners[2] - corners[0], corners[3] - corners[1]};
    *steps = u32(track(&window));
    corners[0] = u32(window.x);
    corners[1] = u32(window.y);
    corners[2] = corners[0] + window.width;
    corners[3] = corners[1] + window.height;
}

TEST_F(VendorObjects, MoveWindows)
{
    constexpr vx_ext_ORV_term_criteria_t criteria{10, 1};
    const Thing window = changed(array(VX_TYPE_RECTANGLE, 1, {10, 20, 50, 60})), steps = scalar(VX_TYPE_UINT32);
    const Thing box = array(VX_TYPE_ORV_CON_ADA_TRACK_RESULT, 1);
    constexpr u32 h = 80;
    for (const u32 w : {72, 67}) {
        const auto weights = draw(w, h, [](u32 x, u32 y) { return x >= 34 && x < 46 && y >= 30 && y < 50 ? 200 : x % 3; });
        const auto checkFormat = [&](u32 format, auto* meanShift, auto* conAdaTrack) {
            const u32 stride = w * u32(pixelSize(format));
            check({
                {"mean shift",
                 {drawn(format, w, h, weights)},
                 {window, steps},
                 KERNEL_CALLS(vxZelMeanShiftNode, vxuZelMeanShift, o[0], criteria, o[1], o[2]),
                 EXPECTED_WORK(move(p[1], p[2], [=](auto* at) { return meanShift(p[0], w, h, stride, at, {10, 1}); }))},
                {"with a box",
                 {drawn(format, w, h, weights)},
                 {window, box, steps},
                 KERNEL_CALLS(vxZelConAdaTrackNode, vxuZelConAdaTrack, o[0], criteria, o[1], o[2], o[3]),
                 EXPECTED_WORK(move(p[1], p[3], [=](auto* at) { return conAdaTrack(p[0], w, h, stride, at, {10, 1}, p[2]); }))},
            });
        };
        checkFormat(U008, zelMeanShiftu8C, zelConAdaTracku8C);
        checkFormat(S032, zelMeanShifts32C, zelConAdaTracks32C);
        checkFormat(F032, zelMeanShiftf32C, zelConAdaTrackf32C);
    }
}

TEST_F(VendorObjects, RememberMotion)
{
    for (const auto& [w, h] : {std::pair<u32, u32>{104, 24}, {37, 13}}) {
        const auto times = draw(w, h, [](u32 x, u32 y) { return 50 + (x + y) % 40; });
        const Thing history = changed(drawn(S032, w, h, times));
        check({{"history",
                {image(U008, w, h)},
                {history},
                KERNEL_CALLS(vxZelUpdateMotionHistoryNode, vxuZelUpdateMotionHistory, o[0], 100, 30, o[1]),
                EXPECTED_WORK(zelUpdateMotionHistoryu8s32C(p[0], w, h, w, p[1], 4 * w, 100, 30))}});
    }
}

// ---- Known results ---------------------------------------------------------------------------

struct VendorObjectValues : KernelTest {
    VendorObjectValues()
    {
        for (u32 y = 30; y < 50; ++y)
            for (u32 x = 34; x < 46; ++x) at<u8>(weights, x, y) = 200;
        place({10, 20, 50, 60});
    }
    void place(const vx_rectangle_t& rectangle)
    {
        object(window)->itemCount = 0;
        vxAddArrayItems(window, 1, &rectangle, sizeof rectangle);
    }
    /// Compares the window with that of the vision function, and puts it back for the next run.
    void checkWindow(const zelTrackWindow& expected, u32 steps)
    {
        const vx_rectangle_t found = itemsOf<vx_rectangle_t>(window).at(0);
        EXPECT_EQ(found.start_x, u32(expected.x));
        EXPECT_EQ(found.start_y, u32(expected.y));
        EXPECT_EQ(found.end_x - found.start_x, expected.width);
        EXPECT_EQ(found.end_y - found.start_y, expected.height);
        EXPECT_EQ(object(passes)->getValue<u32>(), steps);
        place({10, 20, 50, 60});
    }

    vx_image weights = image(72, 80, VX_DF_IMAGE_U8, u8(0));
    vx_array window = array(VX_TYPE_RECTANGLE, 1);
    vx_scalar passes = scalar(VX_TYPE_UINT32, 77u);
    const vx_ext_ORV_term_criteria_t criteria{10, 1};
};

TEST_F(VendorObjectValues, Windows)
{
    const u8* const pixels = &at<u8>(weights, 0, 0);
    const u32 stride = u32(object(weights)->planes[0].strideY);
    const zelTrackWindow start{10, 20, 40, 40};
    zelTrackWindow moved = start, fitted = start;
    zelTrackBox extent{};
    const u32 steps = zelMeanShiftu8C(pixels, 72, 80, stride, &moved, {10, 1});
    const s32 fittedSteps = zelConAdaTracku8C(pixels, 72, 80, stride, &fitted, {10, 1}, &extent);
    ASSERT_NE(moved.x, start.x);

    everywhere([&] { return vxuZelMeanShift(context, weights, criteria, window, passes); },
               [&](vx_graph graph) { return vxZelMeanShiftNode(graph, weights, criteria, window, passes); },
               [&] { checkWindow(moved, steps); });
    vx_array box = array(VX_TYPE_ORV_CON_ADA_TRACK_RESULT, 1);
    everywhere([&] { return vxuZelConAdaTrack(context, weights, criteria, window, box, passes); },
               [&](vx_graph graph) { return vxZelConAdaTrackNode(graph, weights, criteria, window, box, passes); },
               [&] {
                   checkWindow(fitted, u32(fittedSteps));
                   const zelTrackBox found = itemsOf<zelTrackBox>(box).at(0);
                   EXPECT_EQ(std::memcmp(&found, &extent, sizeof found), 0);
               });

    place({50, 20, 10, 60}); // ends before it starts
    EXPECT_EQ(vxuZelMeanShift(context, weights, criteria, window, passes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelMeanShift(context, image(8, 8, VX_DF_IMAGE_S16, s16(0)), criteria, window, passes),
              VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelMeanShift(context, weights, criteria, window, scalar(VX_TYPE_INT32, 0)), VX_ERROR_INVALID_FORMAT);
    place({10, 20, 50, 60});
    EXPECT_EQ(vxuZelConAdaTrack(context, image(72, 80, VX_DF_IMAGE_U8, u8(0)), criteria, window, box, passes), VX_SUCCESS);
    EXPECT_EQ(object(passes)->getValue<u32>(), 0xFFFFFFFF); // lost
}

TEST_F(VendorObjectValues, MotionHistory)
{
    for (u32 width = 1; width <= 17; ++width) {
        vx_image mask = image(width, 2, VX_DF_IMAGE_U8, u8(0)), history = image(width + 1, 2, VX_DF_IMAGE_S32, 0);
        const auto reset = [&] {
            for (u32 x = 0; x <= width; ++x) {
                at<s32>(history, x, 0) = x % 2 ? 69 : 70;
                at<s32>(history, x, 1) = 1;
            }
        };
        for (u32 x = 0; x < width; ++x) at<u8>(mask, x, 1) = 3;
        reset();
        everywhere([&] { return vxuZelUpdateMotionHistory(context, mask, 100, 30, history); },
                   [&](vx_graph graph) { return vxZelUpdateMotionHistoryNode(graph, mask, 100, 30, history); },
                   [&] {
                       for (u32 x = 0; x < width; ++x) {
                           EXPECT_EQ(at<s32>(history, x, 0), x % 2 ? 0 : 70) << x;
                           EXPECT_EQ(at<s32>(history, x, 1), 100) << x;
                       }
                       EXPECT_EQ(at<s32>(history, width, 1), 1); // the mask ends before
                       reset();
                   });
        EXPECT_EQ(vxuZelUpdateMotionHistory(context, mask, 100, 30, image(width, 1, VX_DF_IMAGE_S32, 0)),
                  VX_ERROR_INVALID_PARAMETERS);
    }
}
