// The pool of working memory.
#include "platform/types.h"
#include "tests/support/scarce_memory/scarce_memory.h"
#include "vision/core/scratch.h"
#include "zel/zel_core.h"
#include <algorithm>
#include <atomic>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

static void* get(std::size_t bytes, std::size_t alignment = 16) { return zelGetScratchBufferAligned_(bytes, alignment); }
static void release(void* buffer) { zelReleaseScratchBuffer_(buffer); }

/// Requests that are served at the same time, up to one more than the pool has slots.
static std::size_t served()
{
    std::vector<void*> buffers(33);
    for (void*& buffer : buffers) buffer = zelGetScratchBufferUnaligned_(100);
    const std::size_t count = 33 - std::count(buffers.begin(), buffers.end(), nullptr);
    std::for_each(buffers.begin(), buffers.end(), release);
    return count;
}

struct Scratch : testing::Test {
    Scratch() { zelMemInit(); }
    ~Scratch() override { zelMemDeInit(); }
};

TEST_F(Scratch, SlotsKeepTheirBlocks)
{
    void* first = get(1000);
    release(first);
    EXPECT_EQ(get(500), first);
    void* second = get(500); // the first one is out
    EXPECT_NE(second, first);
    release(first);
    void* larger = get(2000);
    EXPECT_NE(larger, first);
    release(larger);
    void* aligned = get(2000, 64);
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(aligned) % 64, 0u);
    EXPECT_EQ(aligned == larger, reinterpret_cast<std::uintptr_t>(larger) % 64 == 0);
    release(aligned);
    EXPECT_EQ(get(2000, 24), aligned); // no power of two: as 1
    release(aligned);
    release(second);
}

TEST_F(Scratch, BlocksServeRequestsOfTheirSize)
{
    void* large = get(1'000'000);
    void* small = get(1000);
    release(large);
    release(small);
    void* forFewBytes = get(900);
    void* forManyBytes = get(900'000);
    release(forFewBytes);
    release(forManyBytes);
    EXPECT_EQ(forFewBytes, small);
    EXPECT_EQ(forManyBytes, large);
}

TEST_F(Scratch, BlocksShrinkAfterManySmallRequests)
{
    void* const large = get(100'000);
    release(large);
    const auto getLargeBlock = [&](std::size_t bytes) {
        void* const buffer = get(bytes);
        release(buffer);
        return buffer == large;
    };
    for (int i = 0; i < 15; ++i) EXPECT_TRUE(getLargeBlock(10'000)) << i;
    EXPECT_TRUE(getLargeBlock(60'000)); // so they count anew
    for (int i = 0; i < 15; ++i) EXPECT_TRUE(getLargeBlock(10'000)) << i;
    {
        const auto getFromPool = zelGetScratchBufferAligned_;
        const ScarceMemory none(0);
        EXPECT_EQ(getFromPool(10'000, 16), large); // without memory for a smaller one
        release(large);
    }
    EXPECT_FALSE(getLargeBlock(10'000));
}

TEST_F(Scratch, RequestsWithoutMemoryLeaveTheSlotFree)
{
    void* buffer = get(1000);
    release(buffer);
    EXPECT_EQ(get(SIZE_MAX), nullptr);
    EXPECT_EQ(get(SIZE_MAX - 20), nullptr);
    EXPECT_EQ(get(1000), buffer);
    release(buffer);
    EXPECT_FALSE(zel::Scratch<u64>(SIZE_MAX / 8 + 2));
}

TEST_F(Scratch, ABusyPoolLeavesTheHeap)
{
    EXPECT_EQ(served(), 32u);
    std::vector<void*> buffers(32);
    for (void*& buffer : buffers) buffer = get(0);
    zel::Scratch<u32> numbers(100);
    ASSERT_TRUE(numbers);
    numbers[99] = 1;
    std::thread([&] { std::for_each(buffers.begin(), buffers.end(), release); }).join();
    EXPECT_EQ(served(), 32u);
}

TEST_F(Scratch, ThePoolEndsWithItsLastUser)
{
    zelMemInit();
    zelMemDeInit();
    EXPECT_EQ(served(), 32u);
    zelMemDeInit();
    EXPECT_EQ(served(), 33u);
    zelMemDeInit(); // one too many changes nothing
    void* plain = get(100);
    zelMemInit();
    EXPECT_EQ(served(), 32u);
    release(plain);
}

TEST_F(Scratch, PreallocatesAFrameAtMost)
{
    const std::size_t frame = 3840 * 2160 * 4;
    zelMemInitPreAlloc(40'000'000);
    auto* buffer = static_cast<u8*>(get(frame));
    EXPECT_TRUE(std::all_of(buffer, buffer + frame, [](u8 byte) { return byte == 0; }));
    release(buffer);
    void* larger = get(frame + 1);
    EXPECT_NE(larger, buffer);
    release(larger);
    zelMemDeInit();
}

TEST_F(Scratch, ServesThreadsWhileThePoolRestarts)
{
    std::atomic<bool> ended = false;
    std::atomic<u32> faults = 0;
    std::vector<std::thread> threads;
    for (u32 id = 0; id < 8; ++id)
        threads.emplace_back([&, id] {
            for (u32 i = 0; !ended; ++i) {
                const zel::Scratch<u32> buffer(1 + i % 100);
                std::fill_n(buffer.data(), 1 + i % 100, id);
                std::this_thread::yield();
                faults += std::count(buffer.data(), buffer.data() + 1 + i % 100, id) != 1 + i % 100;
            }
        });
    for (u32 i = 0; i < 200; ++i) {
        zelMemDeInit();
        zelMemInit();
    }
    ended = true;
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(faults, 0u);
}
