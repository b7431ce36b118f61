// The background model with code books, and the memory that it lives in.
#include "vision/reference/segmentation/code_book.h"
#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <numeric>

TEST(CodeBooks, HaveMemoryInBlocks)
{
    zelMemStorage storage;
    zelInitMemStorage(&storage);
    EXPECT_FALSE(zelAllocateMemBlock(&storage, 65408 - 15));
    u8* const first = static_cast<u8*>(zelAllocateMemBlock(&storage, 99));
    EXPECT_EQ(zelAllocateMemBlock(&storage, 100), first + 100);
    const void* const whole = zelAllocateMemBlock(&storage, 65408 - 16);
    EXPECT_EQ(whole, storage.current + 1);
    EXPECT_EQ(storage.freeSpace, 0u);
    EXPECT_EQ(storage.current->previous, storage.first);
    zelDeInitMemStorage(&storage);
    EXPECT_FALSE(storage.first);
    EXPECT_FALSE(zelAllocateMemBlock(nullptr, 4));

    zelMemStorage* fromHeap = allocateMemStorage();
    const zelBGCodeWord* const words = izelBGCodeWordListAllocate(fromHeap);
    EXPECT_TRUE(words);
    freeMemStorage(&fromHeap);
    EXPECT_FALSE(fromHeap);
}

TEST(CodeBooks, HaveSequences)
{
    zelMemStorage storage;
    zelInitMemStorage(&storage);
    zelSeq sequence;
    zelSeqReader reader;
    zelInitSeq(&sequence, 12, &storage);
    zelStartReadSeq(&sequence, &reader);
    zelNextSeqElem(&reader, 12);
    EXPECT_FALSE(reader.element);
    ASSERT_EQ(sequence.elementsPerBlock, 5449u);

    std::vector<u32> numbers(3 * (2 * 5449 + 3)), copy(numbers.size());
    std::iota(numbers.begin(), numbers.end(), 0);
    const s32 count = s32(numbers.size() / 3);
    for (const bool atOnce : {true, false}) {
        if (atOnce) zelSeqPushMulti(&sequence, numbers.data(), count);
        else
            for (s32 i = 0; i < count; ++i) EXPECT_TRUE(zelSeqPush(&sequence, &numbers[std::size_t(3 * i)]));
        ASSERT_EQ(sequence.count, count);
        EXPECT_EQ(storage.current->previous->previous, storage.first);
        zelSeqPushMulti(&sequence, numbers.data(), 1);
        zelSeqPopMulti(&sequence, copy.data(), count + 1);
        EXPECT_EQ(copy, std::vector<u32>(copy.size()));
        zelSeqPopMulti(&sequence, copy.data(), count);
        EXPECT_EQ(copy, numbers);
        std::ranges::fill(copy, 0);

        zelStartReadSeq(&sequence, &reader);
        for (s32 i = 0; i < count; ++i, zelNextSeqElem(&reader, 12)) {
            ASSERT_EQ(reader.element, zelGetSeqElem(&sequence, i));
            ASSERT_EQ(*reinterpret_cast<u32*>(reader.element), u32(3 * i));
        }
        EXPECT_FALSE(zelGetSeqElem(&sequence, count));
        EXPECT_FALSE(zelGetSeqElem(&sequence, -1));
        zelClearSeq(&sequence);
        EXPECT_TRUE(sequence.count == 0 && !storage.first);
    }
    zelSeqPushMulti(&sequence, numbers.data(), -5);
    EXPECT_EQ(sequence.count, 0);
    for (const s32 size : {0, -1, 65408}) {
        zelInitSeq(&sequence, size, &storage);
        EXPECT_FALSE(zelSeqPush(&sequence, numbers.data()));
        zelSeqPushMulti(&sequence, numbers.data(), 5);
        EXPECT_EQ(sequence.count, 0);
    }
}

/// A frame of one colour, and what the model takes it for.
struct Background {
    Background() : words(zelCreateBGCodeBookModelC(4, 3, &model)) {}
    ~Background() { zelReleaseBGCodeBookModelC(&model); }
    void learn(std::array<u8, 3> colour, const u8* mask = nullptr)
    {
        zelBGCodeBookUpdateu8C(model, frame(colour), 4, 3, 12, mask, 4, words, &updates);
    }
    u32 foreground(std::array<u8, 3> colour, u32 width = 4, u32 height = 3)
    {
        u8 mask[48];
        u32 count;
        zelBGCodeBookDiffu8C(model, frame(colour), width, height, 3 * width, mask, width, words, &count);
        EXPECT_EQ(std::count(mask, mask + width * height, 255), count);
        return count;
    }
    const u8* frame(std::array<u8, 3> colour)
    {
        for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = colour[i % 3];
        return pixels.data();
    }

    zelBGCodeBookModel* model = nullptr;
    void* words;
    u32 updates = 0;
    std::array<u8, 144> pixels;
};

TEST(CodeBooks, KnowTheBackground)
{
    Background background;
    EXPECT_EQ(background.foreground({100, 100, 100}), 12u);
    background.learn({100, 100, 100});
    const struct {
        std::array<u8, 3> colour;
        u32 foreground;
    } cases[] = {{{100, 100, 100}, 0}, {{97, 99, 99}, 0},    {{110, 101, 101}, 0},
                 {{96, 100, 100}, 12}, {{100, 98, 100}, 12}, {{100, 100, 102}, 12}};
    for (const auto& c : cases) EXPECT_EQ(background.foreground(c.colour), c.foreground) << &c - cases;
    EXPECT_EQ(background.foreground({100, 100, 100}, 6, 8), 48u - 12); // more than the model knows

    background.learn({200, 100, 100}); // a second colour
    EXPECT_EQ(background.foreground({200, 100, 100}) + background.foreground({100, 100, 100}), 0u);
    EXPECT_EQ(background.updates, 2u);

    const u8 nowhere[12] = {};
    background.learn({9, 9, 9}, nowhere);
    EXPECT_EQ(background.foreground({9, 9, 9}), 12u);
    EXPECT_EQ(background.updates, 3u);

    background.learn({200, 100, 100});
    zelBGCodeBookClearStaleu8C(background.model, 2, nullptr, 4, 3, 4, background.words); // the first is 3 updates old
    EXPECT_EQ(background.foreground({100, 100, 100}), 12u);
    EXPECT_EQ(background.foreground({200, 100, 100}), 0u);

    const u8 wide[3] = {50, 50, 50};
    zelConfigBGCodeBookModelC(background.model, wide, wide, wide);
    zelConfigBGCodeBookModelC(nullptr, wide, wide, wide);
    EXPECT_EQ(background.foreground({150, 50, 150}), 0u);
}
