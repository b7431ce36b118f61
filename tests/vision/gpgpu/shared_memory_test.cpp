// Where zelMemAlloc and zelMemAlign take their memory from.
#include "vision/core/remote.h"
#include "zel/zel_core.h"
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <vector>

TEST(SharedMemory, AlignsOrdinaryMemory)
{
    for (std::size_t alignment = 1; alignment <= 65536; alignment *= 2)
        for (const std::size_t bytes : {0, 1, 1000}) {
            auto* memory = static_cast<u8*>(zelMemAlign(bytes, alignment));
            ASSERT_NE(memory, nullptr);
            EXPECT_EQ(reinterpret_cast<std::uintptr_t>(memory) % alignment, 0u);
            std::fill_n(memory, bytes, 0xFF);
            zelMemAlignFree(memory);
        }
    for (const std::size_t alignment : {std::size_t{0}, std::size_t{24}, std::size_t{257}, SIZE_MAX})
        EXPECT_EQ(zelMemAlign(100, alignment), nullptr);
    EXPECT_EQ(zelMemAlign(SIZE_MAX - 10, 16), nullptr);
    zelMemAlignFree(nullptr);
}

TEST(SharedMemory, ComesFromTheInstalledAllocator)
{
    static u8 shared[16];
    static bool full;
    zelSharedMemAlloc_ = [](u32, u32) -> void* { return full ? nullptr : shared; };
    void* early = zelMemAlloc(100, 16); // an allocator without a release is not used
    EXPECT_NE(early, shared);
    zelSharedMemFree_ = [](void* memory) { return memory == shared ? 0 : -1; };
    EXPECT_EQ(zelMemAlloc(100, 16), shared);
    full = true;
    void* ordinary = zelMemAlloc(100, 16);
    std::memset(ordinary, 0, 100);
    for (void* memory : {static_cast<void*>(shared), ordinary, early, static_cast<void*>(nullptr)}) zelMemFree(memory);
    zelDeInitSharedMem();
}

TEST(SharedMemory, ReturnsToWhereItCameFrom)
{
    static u8 first[16], second[16];
    static std::vector<void*> returned[2];
    void* const ordinary = zelMemAlloc(100, 16);
    zelSharedMemAlloc_ = [](u32, u32) -> void* { return first; };
    zelSharedMemFree_ = [](void* memory) {
        returned[0].push_back(memory);
        return 0;
    };
    void* const early = zelMemAlloc(100, 16);
    zelSharedMemAlloc_ = [](u32, u32) -> void* { return second; };
    zelSharedMemFree_ = [](void* memory) {
        returned[1].push_back(memory);
        return 0;
    };
    void* const late = zelMemAlloc(100, 16);
    zelMemFree(ordinary);
    zelMemFree(early);
    zelDeInitSharedMem();
    zelMemFree(late);
    EXPECT_EQ(returned[0], std::vector<void*>{first});
    EXPECT_EQ(returned[1], std::vector<void*>{second});
}

TEST(SharedMemory, ComesFromAGpuThatIsThere)
{
    zelInitSharedMem(ZELVIHW_DSP);
    EXPECT_EQ(zelSharedMemAlloc_, nullptr);
    zelInitSharedMem(ZELVIHW_GPU);
    EXPECT_EQ(zelSharedMemAlloc_, zelSharedMemAllocG);
    EXPECT_EQ(*ppzelSharedMemFree, zelSharedMemFreeG);
    EXPECT_EQ(zelSharedMemFreeR_, reinterpret_cast<zel::core::AnyFunction>(zelSharedMemFreeG));
    zelMemFree(zelMemAlloc(100, 16));
    zelDeInitSharedMem();
    EXPECT_EQ(zelSharedMemAlloc_, nullptr);
    EXPECT_EQ(zelSharedMemAllocR_, nullptr);
}
