// Vendor kernels that run side by side, at once and in graphs.
#include "api/frame.h"
#include "framework/context/stock_kernels.h"
#include "framework/data/image.h"
#include "kernels/kernel_frame.h"
#include "vision/core/rows.h"
#include <gtest/gtest.h>
#include <thread>

using namespace tvk::openvx;

/// Eight threads share a context and an image to read.
struct VendorThreads : testing::Test {
    static constexpr u32 width = 64, height = 50;

    VendorThreads() { addStockKernels(context); }
    /// Returns the pixels.
    Plane<u8> draw(u32 (*valueAt)(u32 x, u32 y))
    {
        const Plane<u8> pixels = view<u8>(*object(in), width, height);
        for (u32 i = 0; i < width * height; ++i) pixels.row(i / width)[i % width] = u8(valueAt(i % width, i / width));
        return pixels;
    }
    static void inEightThreads(auto work)
    {
        std::vector<std::thread> threads;
        for (u32 i = 0; i < 8; ++i) threads.emplace_back(work);
        for (std::thread& thread : threads) thread.join();
    }

    Context context{2, false, false};
    const vx_context c = handleOf<vx_context>(&context);
    const vx_image in = create<vx_image>(c, width, height, U008);
};

TEST_F(VendorThreads, GetTheSameResults)
{
    const Plane<u8> pixels = draw([](u32 x, u32 y) { return (x + 64 * y) * (x + 64 * y); });
    std::vector<u8> expected(width * height);
    zelFilterDilateNxNu8C(pixels.data, width, height, pixels.stride, 5, expected.data(), width);

    inEightThreads([&] {
        const vx_image out = create<vx_image>(c, width, height, U008);
        const auto check = [&] {
            const Plane<u8> found = view<u8>(*object(out), width, height);
            for (u32 y = 0; y < height; ++y) EXPECT_EQ(std::memcmp(found.row(y), &expected[y * width], width), 0);
            std::memset(found.row(0), 0, width);
        };
        for (u32 run = 0; run < 5; ++run) {
            EXPECT_EQ(vxuZelFilterDilate(c, in, 5, out), VX_SUCCESS);
            check();
        }
        const vx_graph graph = create<vx_graph>(c);
        EXPECT_NE(vxZelFilterDilateNode(graph, in, 5, out), nullptr);
        for (u32 run = 0; run < 5; ++run) {
            EXPECT_EQ(object(graph)->process(), VX_SUCCESS);
            check();
        }
    });
}

/// Each search has a detector of its own, and threads of its own.
TEST_F(VendorThreads, FindTheSameRegions)
{
    draw([](u32 x, u32 y) { return x < 20 ? 100 : 40 + (x / 22 + y / 12) * 9 + (x * y) % 3; });
    const auto search = [&](auto run) {
        const auto list = [&](u32 type, vx_size capacity) { return create<vx_array>(c, type, capacity); };
        const vx_array sizes = list(VX_TYPE_UINT32, 9), points = list(VX_TYPE_UINT16, 4 * width * height);
        run(sizes, points);
        const u32* const first = items<u32>(*object(sizes));
        return std::vector<u32>(first, first + object(sizes)->itemCount);
    };
    constexpr vx_ext_ORV_mser_config_t config{1, 20, 1500, 1, 0.1f};
    constexpr vx_array none = nullptr;
    const auto now = [&](vx_array sizes, vx_array points) {
        EXPECT_EQ(vxuZelMser(c, VX_EXT_ORV_MSER, config, in, none, sizes, points, none, none, none, none, none), VX_SUCCESS);
    };
    const std::vector<u32> expected = search(now);
    ASSERT_FALSE(expected.empty());
    inEightThreads([&] {
        EXPECT_EQ(search(now), expected);
        EXPECT_EQ(search([&](vx_array sizes, vx_array points) {
                      const vx_graph graph = create<vx_graph>(c);
                      vxZelMserNode(graph, VX_EXT_ORV_MSER, config, in, none, sizes, points, none, none, none, none, none);
                      EXPECT_EQ(object(graph)->process(), VX_SUCCESS);
                  }),
                  expected);
    });
}
