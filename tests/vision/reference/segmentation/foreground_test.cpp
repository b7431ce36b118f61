// What differs from the background.
#include "tests/support/on_dsp.h"
#include "tests/support/pictures.h"
#include "vision/core/rows.h"
#include <gtest/gtest.h>

/// The number of cells found in a mask of w x h cells, for a frame of 160 x 120 pixels where 16 x 16 have become white.
static int foreground(u32 w, u32 h, f32 threshold)
{
    constexpr u32 strideY = 4 * 161, strideC = 4 * 81;
    struct Tables {
        std::vector<u32> y, cb, cr;
    } tables[2];
    const std::vector<u8> background = noise<u8>(160, 120).pixels, chroma = noise<u8>(160, 60).pixels;
    for (auto& [y, cb, cr] : tables) {
        std::vector<u8> luma = background;
        for (u32 row = 64; &y == &tables[1].y && row < 80; ++row) std::fill_n(&luma[160 * row + 80], 16, 255);
        y.resize(161 * 121);
        cb.resize(81 * 61);
        cr.resize(81 * 61);
        zelIntegrateImageYCbCr420PseudoPlanaru8C(luma.data(), chroma.data(), 160, 120, 160, 160, y.data(), cb.data(), cr.data(),
                                                 strideY, strideC, strideC);
    }
    const auto& [old, now] = tables;
    std::vector<u8> mask((w + 1) * h, 7); // a column too many, which remains
    tested(zelFindForegroundIntegrateImageYCbCr420u32C)(old.y.data(), old.cb.data(), old.cr.data(), now.y.data(), now.cb.data(),
                                                        now.cr.data(), 160, 120, strideY, strideC, strideC, mask.data(), w, h,
                                                        w + 1, threshold);
    for (u32 y = 0; y < h; ++y) EXPECT_EQ(mask[(w + 1) * y + w], 7);
    return std::count(mask.begin(), mask.end(), 255);
}

TEST(Foreground, DiffersFromTheBackground)
{
    hereAndOnDsp([] {
        EXPECT_EQ(foreground(40, 30, 1000), 0);
        EXPECT_EQ(foreground(40, 30, 0), 36 * 26); // all but the edges
        EXPECT_EQ(foreground(40, 30, 50), 4 * 4);
        EXPECT_EQ(foreground(47, 47, 0), 45 * 45); // cells of 3 x 2 pixels: the frame has 53 x 60
        EXPECT_EQ(foreground(0, 30, 0), 0);
        EXPECT_EQ(foreground(161, 30, 0), 0); // no pixel for a cell
    });
}
