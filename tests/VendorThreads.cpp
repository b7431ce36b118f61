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
TEST(VendorThreads, GetTheSameResults)
{
    constexpr u32 width = 64, height = 32;
    Context context{2, false, false};
    addStockKernels(context);
    const vx_context c = handleOf<vx_context>(&context);
    const vx_image in = create<vx_image>(c, width, height, U008);
    const Plane<u8> pixels = view<u8>(*object(in), width, height);
    for (u32 i = 0; i < width * height; ++i) pixels.row(i / width)[i % width] = u8(i * i);
    std::vector<u8> expected(width * height);
    zelFilterDilateNxNu8C(pixels.data, width, height, pixels.stride, 5, expected.data(), width);

    std::vector<std::thread> threads;
    for (u32 i = 0; i < 8; ++i)
        threads.emplace_back([&] {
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
    for (std::thread& thread : threads) thread.join();
}
