// Products by the dot-product instructions, which not all processors have.
#include "vision/core/scratch.h"
#include "vision/simdu/steps.h"
#include "vision/simdu/window_products.h"
#include <arm_neon.h>
#include <asm/hwcap.h>
#include <cstring>
#include <sys/auxv.h>

using namespace zel;

/// The processor may be older than these functions, so only these few may use the instructions.
#define DOT_PRODUCTS __attribute__((target("arch=armv8.2-a+dotprod")))

namespace {
/// Of 16 windows beside each other, and the same below them.
struct Block {
    static constexpr std::size_t width = 16, height = 4;
    uint32x4_t sums[height][width / 4];
};
} // namespace

/// Four pixels for each of four windows beside each other.
static uint8x16_t fourOfEach(const u8* first)
{
    static constexpr u8 order[] = {0, 1, 2, 3, 1, 2, 3, 4, 2, 3, 4, 5, 3, 4, 5, 6};
    return vqtbl1q_u8(vcombine_u8(vld1_u8(first), vdup_n_u8(0)), vld1q_u8(order));
}

/// Adds four columns of the windows. A vector of pixels serves four times: for the windows 12 pixels to the left last. So they
/// stay in a ring, of which `turn` is the first.
template <std::size_t turn>
DOT_PRODUCTS static inline void addColumns(Block& block, uint8x16_t (&ring)[4], const u8* pixels, const u32* weights)
{
    ring[(turn + 3) % 4] = fourOfEach(pixels + 12);
    const uint8x16_t t = vreinterpretq_u8_u32(vld1q_u32(weights));
#pragma GCC unroll 4
    for (std::size_t i = 0; i < 4; ++i) {
        const uint8x16_t w = ring[(turn + i) % 4];
        block.sums[0][i] = vdotq_laneq_u32(block.sums[0][i], w, t, 3);
        block.sums[1][i] = vdotq_laneq_u32(block.sums[1][i], w, t, 2);
        block.sums[2][i] = vdotq_laneq_u32(block.sums[2][i], w, t, 1);
        block.sums[3][i] = vdotq_laneq_u32(block.sums[3][i], w, t, 0);
    }
}

/// Adds one row of pixels. `weights` has so many groups of four columns, `pitch` words apart.
DOT_PRODUCTS static inline void addRow(Block& block, const u8* pixels, const u32* weights, std::size_t groups,
                                       std::size_t pitch)
{
    uint8x16_t ring[4] = {fourOfEach(pixels), fourOfEach(pixels + 4), fourOfEach(pixels + 8)};
    for (; groups >= 4; groups -= 4) {
        addColumns<0>(block, ring, pixels, weights);
        addColumns<1>(block, ring, pixels + 4, weights + pitch);
        addColumns<2>(block, ring, pixels + 8, weights + 2 * pitch);
        addColumns<3>(block, ring, pixels + 12, weights + 3 * pitch);
        pixels += 16;
        weights += 4 * pitch;
    }
    if (groups > 0) addColumns<0>(block, ring, pixels, weights);
    if (groups > 1) addColumns<1>(block, ring, pixels + 4, weights + pitch);
    if (groups > 2) addColumns<2>(block, ring, pixels + 8, weights + 2 * pitch);
}

static std::size_t groupsOf(std::size_t width) { return (width + 3) / 4; }

f64 simd::stepsOfDots(Size temp, Size windows)
{
    static const bool isSupported = getauxval(AT_HWCAP) & HWCAP_ASIMDDP;
    if (!isSupported || windows.width < Block::width) return impossible;
    // As counted: for four columns of a row, for a row, and for a block.
    constexpr f64 stepsOfGroup = 21, stepsOfRow = 20, stepsOfBlock = 60;
    const std::size_t blocks = (windows.width + 15) / 16 * ((windows.height + 3) / 4), rows = temp.height + Block::height - 1;
    return f64(blocks) * (f64(rows) * (stepsOfGroup * f64(groupsOf(temp.width)) + stepsOfRow) + stepsOfBlock);
}

DOT_PRODUCTS bool simd::multiplyByDots(const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    // The template in groups of four columns, with rows of zeros around: so four words are the rows that meet a row of pixels.
    constexpr std::size_t around = Block::height - 1;
    const std::size_t groups = groupsOf(size.width), pitch = size.height + 2 * around;
    const std::size_t imageWidth = windows.width + size.width - 1, last = windows.height + size.height - 2;
    constexpr std::size_t readBeyond = 4; // the end of a row, at most
    Scratch<u32> weights(groups * pitch);
    Scratch<u8> lastRow(imageWidth + readBeyond);
    if (!weights || !lastRow) return false;
    std::fill_n(weights.data(), groups * pitch, 0);
    for (std::size_t y = 0; y < size.height; ++y)
        for (std::size_t x = 0; x < size.width; x += 4)
            std::memcpy(&weights[x / 4 * pitch + around + y], temp + y * size.width + x,
                        std::min<std::size_t>(4, size.width - x));
    std::fill_n(std::copy_n(image.data + last * image.stride, imageWidth, lastRow.data()), readBeyond, 0);

    for (std::size_t y = 0; y < windows.height; y += Block::height)
        for (std::size_t left = 0; left < windows.width; left += Block::width) {
            const std::size_t x = std::min(left, windows.width - Block::width);
            Block block = {};
            for (std::size_t row = 0; row < size.height + around; ++row) {
                const u8* const pixels = y + row < last ? image.data + (y + row) * image.stride : lastRow.data();
                addRow(block, pixels + x, &weights[row], groups, pitch);
            }
            for (std::size_t k = 0; k < std::min(Block::height, windows.height - y); ++k)
                for (std::size_t i = 0; i < 4; ++i) vst1q_u32(sums + (y + k) * windows.width + x + 4 * i, block.sums[k][i]);
        }
    return true;
}
