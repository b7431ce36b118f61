// Sums over windows of an image, of a term of each pixel and the pixel of a template at the same place.
#include "vision/reference/filters/window_sums.h"
#include "vision/core/scratch.h"
#include "vision/simdu/dot.h"
#include "vision/simdu/steps.h"
#include "vision/simdu/window_products.h"
#include <arm_neon.h>
#include <functional>
#include <numeric>

using namespace zel;

// ---- Pixel by pixel --------------------------------------------------------------------------

static uint16x8x2_t products(uint8x16_t a, uint8x16_t b)
{
    return {vmull_u8(vget_low_u8(a), vget_low_u8(b)), vmull_high_u8(a, b)};
}

/// Adds the terms to 16-bit sums. All terms of two zeros are 0.
template <Term term> static uint16x8x2_t addTerms(uint16x8x2_t sums, uint8x16_t w, uint8x16_t t)
{
    // Wraps at 16 bits, so callers must widen the sums after termsInWord terms.
    const auto add = [&](uint16x8x2_t terms) -> uint16x8x2_t {
        return {sums.val[0] + terms.val[0], sums.val[1] + terms.val[1]};
    };
    const auto addBytes = [&](uint8x16_t terms) -> uint16x8x2_t {
        return {vaddw_u8(sums.val[0], vget_low_u8(terms)), vaddw_high_u8(sums.val[1], terms)};
    };
    switch (term) {
    // The exclusive or counts as a number, not by its set bits: 5 and 3 add 6.
    case Term::differingBits: return addBytes(veorq_u8(w, t));
    case Term::distance: return addBytes(vabdq_u8(w, t));
    // The absolute difference fits into a byte, so its square is at most 65025 and needs no sign.
    case Term::squaredDistance: return add(products(vabdq_u8(w, t), vabdq_u8(w, t)));
    case Term::product: return add(products(w, t));
    default: return add(products(w, w));
    }
}
/// So many terms fit into such a sum.
template <Term term> constexpr std::size_t termsInWord = term == Term::differingBits || term == Term::distance ? 257 : 1;

/// One window, with its columns in the lanes.
template <Term term> static u32 sumOfWindow(const u8* temp, Size size, const u8* window, std::size_t stride)
{
    // Four partial sums of 32 bits. vpadalq_u16 adds neighbouring terms in pairs, so 8 terms go
    // into 4 lanes without overflow in between.
    uint32x4_t sums = vdupq_n_u32(0);
    u32 rest = 0;
    // Reads exactly 8 bytes, so that a load doesn't go beyond the row of the window. The zeros
    // fill the upper half, whose terms are dropped.
    const auto load8 = [](const u8* pixels) { return vcombine_u8(vld1_u8(pixels), vdup_n_u8(0)); };
    for (std::size_t y = 0; y < size.height; ++y) {
        const u8 *const w = window + y * stride, *const t = temp + y * size.width;
        std::size_t x = 0;
        for (; x + 8 <= size.width; x += 8) sums = vpadalq_u16(sums, addTerms<term>({}, load8(w + x), load8(t + x)).val[0]);
        // The last columns, up to 7, use the same addTerms with the pixel in all lanes, and one
        // lane of the result counts.
        for (; x < size.width; ++x) {
            const uint16x8_t terms = addTerms<term>({}, vdupq_n_u8(w[x]), vdupq_n_u8(t[x])).val[0];
            rest += vgetq_lane_u16(terms, 0);
        }
    }
    return vaddvq_u32(sums) + rest;
}

/// Windows beside each other.
template <Term term>
static void addUpRow(const u8* temp, Size size, const u8* windows, std::size_t stride, std::size_t count, u32* sums)
{
    // Too few windows to fill a vector, so the vectors run along the columns of one window
    // instead.
    if (count < 16) {
        for (std::size_t i = 0; i < count; ++i) sums[i] = sumOfWindow<term>(temp, size, windows + i, stride);
        return;
    }
    inGroupsOf16<4>(count, [&](std::size_t first, auto groups) { // a window in each lane
        uint32x4_t own[4 * groups] = {};
        for (std::size_t y = 0; y < size.height; ++y)
            for (std::size_t x = 0; x < size.width;) {
                // Sums of 16 bits for a short run of columns, emptied into the wide ones before
                // they can overflow: 257 * 255 = 65535. The innermost loop advances x, so
                // distances over a width of 600 go in runs of 257, 257 and 86; products go one by
                // one.
                uint16x8x2_t few[groups] = {};
                for (const std::size_t end = std::min(x + termsInWord<term>, size.width); x < end; ++x) {
                    // One pixel of the template meets the pixels at the same place in 16
                    // neighbouring windows, which lie side by side in the image.
                    const uint8x16_t pixel = vld1q_dup_u8(temp + y * size.width + x);
                    for (std::size_t k = 0; k < groups; ++k)
                        few[k] = addTerms<term>(few[k], vld1q_u8(windows + y * stride + first + x + 16 * k), pixel);
                }
                for (std::size_t k = 0; k < groups; ++k) {
                    own[4 * k] = vaddw_u16(own[4 * k], vget_low_u16(few[k].val[0]));
                    own[4 * k + 1] = vaddw_high_u16(own[4 * k + 1], few[k].val[0]);
                    own[4 * k + 2] = vaddw_u16(own[4 * k + 2], vget_low_u16(few[k].val[1]));
                    own[4 * k + 3] = vaddw_high_u16(own[4 * k + 3], few[k].val[1]);
                }
            }
        for (std::size_t k = 0; k < 4 * groups; ++k) vst1q_u32(sums + first + 4 * k, own[k]);
    });
}

// The image must have windows.height + size.height - 1 rows, since the last row of windows reaches
// that far down.
template <Term term> static void addUp(const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    for (std::size_t y = 0; y < windows.height; ++y)
        addUpRow<term>(temp, size, image.row(y), image.stride, windows.width, sums + y * windows.width);
}

static f64 areaOf(Size size) { return f64(size.width * size.height); }
/// For a single window this is always the cheapest way. It takes no working memory.
static f64 stepsOfAddUp(Size size, Size windows)
{
    constexpr f64 stepsOfPixel = 0.6; // of a window, as counted
    return stepsOfPixel * areaOf(size) * areaOf(windows);
}

// ---- Squares ---------------------------------------------------------------------------------

static f64 stepsOfRunningSquares(Size size, Size windows)
{
    constexpr f64 stepsOfPixel = 0.7, stepsOfWindow = 8; // as counted
    // Rows are added once and taken away once. With a template of 8 rows and 100 rows of windows
    // that is 107 + 100, and the estimate says 208.
    const f64 columns = f64(windows.width + size.width), rows = f64(2 * windows.height + size.height);
    return stepsOfPixel * columns * rows + stepsOfWindow * areaOf(windows);
}

/// Adds or takes away the squares of a row of pixels.
template <class Change> static void changeColumns(u32* columns, const u8* pixels, std::size_t count, Change change)
{
    // The largest square, 65025, fits into u16. Taking away what was added before is exact, even
    // if a column has wrapped in between.
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t x = 0; x < count; ++x) columns[x] = change(columns[x], u16(pixels[x] * pixels[x]));
}

/// Calls use(i, sum) for each window, in the order of the sums. From one window to the next only a column or a row changes.
template <class Use> static void runSquares(Size size, Plane<const u8> image, Size windows, Use use)
{
    // The columns that the windows touch: 10 windows of width 4 cover 13.
    const std::size_t width = windows.width + size.width - 1;
    const Scratch<u32> columns(width + 1); // sums over the height of a window, and one to read behind them
    if (!columns) return;
    const auto add = [&](std::size_t y) { changeColumns(columns.data(), image.row(y), width, std::plus<u32>()); };
    std::fill_n(columns.data(), width + 1, 0);
    // Leaves out the last row of the first windows, because the loop below begins by adding the
    // lowest row of its windows.
    for (std::size_t y = 0; y + 1 < size.height; ++y) add(y);
    for (std::size_t y = 0; y < windows.height; ++y) {
        add(y + size.height - 1);
        // `out` is the column that leaves the window and `in` the one that enters. After the last
        // window `in` stands at the spare column, which stays 0.
        const u32 *out = columns.data(), *in = out + size.width;
        u32 sum = std::accumulate(out, in, 0u);
        for (std::size_t x = 0; x < windows.width; ++x) {
            use(y * windows.width + x, sum);
            // The difference may wrap below zero, but the sum comes out right modulo 2^32.
            sum += in[x] - out[x];
        }
        // Takes the top row away, so that the columns again lack just the lowest row of the next
        // windows.
        changeColumns(columns.data(), image.row(y), width, std::minus<u32>());
    }
}

// ---- The cheapest way ------------------------------------------------------------------------

static void addUpSquares(const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    if (stepsOfAddUp(size, windows) <= stepsOfRunningSquares(size, windows))
        return addUp<Term::square>(temp, size, image, windows, sums);
    runSquares(size, image, windows, [=](std::size_t i, u32 squares) { sums[i] = squares; });
}

/// Sums of squared distances or of products.
template <Term term> static void addUpProducts(const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    const f64 dots = simd::stepsOfDots(size, windows);
    const simd::Tiling tiling = simd::cheapestTiling(size, windows);
    // Squared distances also need the squares of the windows, while plain products are finished
    // after the multiplication.
    const f64 squares = term == Term::squaredDistance ? stepsOfRunningSquares(size, windows) : 0;
    // If neither dots nor tiles can do it, the right side is infinite and the direct way is taken.
    // Past this line at least one of the two is possible.
    if (stepsOfAddUp(size, windows) <= std::min(dots, tiling.steps) + squares)
        return addUp<term>(temp, size, image, windows, sums);

    const bool hasProducts = dots < tiling.steps ? simd::multiplyByDots(temp, size, image, windows, sums)
                                                 : simd::multiplyInTiles(tiling.tile, temp, size, image, windows, sums);
    if (!hasProducts || term == Term::product) return;
    // The sum of t^2 is the same for all windows. One call covers the whole template because its
    // rows have no gaps.
    const u32 own = simd::dot(temp, temp, size.width * size.height);
    // Replaces each product in place, which works because runSquares visits an index once. For
    // single pixels w = 3 and t = 5: 9 - 2 * 15 + 25 = 4. Wrapping in between does no harm, as all
    // of it is modulo 2^32.
    runSquares(size, image, windows, [=](std::size_t i, u32 squares) { sums[i] = squares - 2 * sums[i] + own; }); // (w - t)^2
}

// Turns the term into a template argument, so that the inner loops needn't choose it at run time.
// Exclusive ors and distances are added up directly, as they can't be had from products; the other
// terms go by the cheapest estimate.
extern "C" void addUpWindowsV(Term term, const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    switch (term) {
    case Term::differingBits: return addUp<Term::differingBits>(temp, size, image, windows, sums);
    case Term::distance: return addUp<Term::distance>(temp, size, image, windows, sums);
    case Term::squaredDistance: return addUpProducts<Term::squaredDistance>(temp, size, image, windows, sums);
    case Term::product: return addUpProducts<Term::product>(temp, size, image, windows, sums);
    case Term::square: return addUpSquares(temp, size, image, windows, sums);
    }
}
