// The vendor kernels that follow an object and remember motion.
#include "kernels.h"
#include "kernels/kernel_frame.h"

using namespace tvk::openvx;

struct VendorObjects : KernelTest {
    VendorObjects()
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

TEST_F(VendorObjects, Windows)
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

    place({50, 20, 10, 60});   // ends before it starts
    EXPECT_EQ(vxuZelMeanShift(context, weights, criteria, window, passes), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuZelMeanShift(context, image(8, 8, VX_DF_IMAGE_S16, s16(0)), criteria, window, passes),
              VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuZelMeanShift(context, weights, criteria, window, scalar(VX_TYPE_INT32, 0)), VX_ERROR_INVALID_FORMAT);
    place({10, 20, 50, 60});
    EXPECT_EQ(vxuZelConAdaTrack(context, image(72, 80, VX_DF_IMAGE_U8, u8(0)), criteria, window, box, passes), VX_SUCCESS);
    EXPECT_EQ(object(passes)->getValue<u32>(), 0xFFFFFFFF);   // lost
}

TEST_F(VendorObjects, MotionHistory)
{
    for (u32 width = 1; width <= 17; ++width) {
        vx_image mask = image(width, 2, VX_DF_IMAGE_U8, u8(0)), history = image(width + 1, 2, VX_DF_IMAGE_S32, 0);
        const auto reset = [&] {
            for (u32 x = 0; x <= width; ++x) at<s32>(history, x, 0) = x % 2 ? 69 : 70, at<s32>(history, x, 1) = 1;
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
                       EXPECT_EQ(at<s32>(history, width, 1), 1);   // the mask ends before
                       reset();
                   });
        EXPECT_EQ(vxuZelUpdateMotionHistory(context, mask, 100, 30, image(width, 1, VX_DF_IMAGE_S32, 0)),
                  VX_ERROR_INVALID_PARAMETERS);
    }
}
