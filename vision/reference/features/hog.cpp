// Histograms of the gradients' directions, from an image of their lengths and one of their angles in degrees.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "vision/rdsp/objects.h"
#include <array>
#include <cmath>
#include <optional>

using namespace zel;

static constexpr f32 clipLevel = 0.2f; // of a normalised histogram: no bin counts for more

struct Gradients {
    Plane<const u16> lengths, angles;
};

struct Shape {
    std::size_t blocksAcross() const { return (width - block) / stride + 1; }
    std::size_t blocksDown() const { return (height - block) / stride + 1; }
    std::size_t cellsOfBlock() const { return std::size_t(block / cell) * (block / cell); }

    u32 width, height, cell, block, stride, bins; // sides in pixels
};

/// How many cells best fill a side. The last one may reach out of the image.
static std::size_t cellsAlong(u32 side, u32 cell) { return std::size_t(std::lround(f32(side) / f32(cell))); }

/// How many numbers describe the image. None if the sizes make no sense.
static std::optional<u32> lengthOf(const Shape& s, zelHOGNormMethod method)
{
    if (!s.cell || !s.bins || f64(s.width) * s.height * s.bins > 0x1p58) return {}; // then no size of memory wraps
    f64 length;
    if (method == ZELVI_HOG_NORM_FHOG) {
        const std::size_t across = cellsAlong(s.width, s.cell), down = cellsAlong(s.height, s.cell);
        if (across < 2 || down < 2) return {};
        length = f64(across - 2) * f64(down - 2) * (3. * s.bins + 5);
    } else {
        if (!s.stride || s.block > s.width || s.block > s.height) return {};
        length = f64(s.blocksAcross()) * f64(s.blocksDown()) * f64(s.cellsOfBlock()) * s.bins;
    }
    return length <= UINT32_MAX ? std::optional(u32(length)) : std::nullopt;
}

// ---- Blocks ----------------------------------------------------------------------------------

/// The two bins that an angle votes for, and how many of 32 votes each gets.
struct Vote {
    u8 bin, other, votes, otherVotes;
};
using Votes = std::array<Vote, 180>;

/// The votes for 9 bins are rounded, all others cut. Both have to stay: detectors have been trained with them.
static Votes votesFor(u32 allBins)
{
    Votes table;
    const s32 bins = s32(std::min(allBins, 180u)), width = (bins + 179) / bins, half = width / 2;
    for (s32 angle = 0; angle < 180; ++angle) {
        const s32 bin = angle / width, other = angle % width > half ? bin + 1 : bin - 1;
        table[angle] = {u8(bin), 0, 32, 0};
        if (other < 0 || other >= bins) continue;
        const s32 distance = std::abs(angle - half - bin * width), otherDistance = std::abs(angle - half - other * width);
        const s32 all = distance + otherDistance, votes = (32 * distance + (bins == 9 ? all / 2 : 0)) / all;
        table[angle] = {u8(bin), u8(other), u8(32 - votes), u8(votes)};
    }
    return table;
}

/// Adds the votes of a cell's pixels.
template <class Counter>
static void countVotes(const Votes& votes, const Gradients& gradients, std::size_t left, std::size_t top, std::size_t size,
                       Counter* counters)
{
    for (std::size_t y = top; y < top + size; ++y) {
        const u16 *const lengths = gradients.lengths.row(y) + left, *const angles = gradients.angles.row(y) + left;
        for (std::size_t x = 0; x < size; ++x) {
            const Vote v = votes[std::min<u16>(angles[x], 179)];
            counters[v.bin] += Counter(v.votes * lengths[x]);
            counters[v.other] += Counter(v.otherVotes * lengths[x]);
        }
    }
}

/// Blocks that may begin anywhere.
static zelStatus describeBlocks(const Shape& shape, const Gradients& gradients, bool clip, u16* out)
{
    const Votes votes = votesFor(shape.bins);
    const std::size_t size = shape.cellsOfBlock() * shape.bins;
    const Scratch<f32> block(size);
    if (!block) return ZELVI_ERROR_NO_MEMORY;
    for (std::size_t i = 0; i < shape.blocksAcross(); ++i)
        for (std::size_t j = 0; j < shape.blocksDown(); ++j, out += size) {
            std::fill_n(block.data(), size, 0.0f);
            f32* counters = block.data();
            for (u32 x = 0; x < shape.block / shape.cell; ++x)
                for (u32 y = 0; y < shape.block / shape.cell; ++y, counters += shape.bins)
                    countVotes(votes, gradients, i * shape.stride + x * shape.cell, j * shape.stride + y * shape.cell,
                               shape.cell, counters);
            f32 energy = 0;
            for (std::size_t k = 0; k < size; ++k) energy += block[k] * block[k];
            const f32 norm = std::sqrt(energy + 1e-12f);
            for (std::size_t k = 0; k < size; ++k)
                out[k] = u16(clip ? std::min(block[k] / norm, clipLevel) / clipLevel * 127 : block[k] * 127 / norm);
        }
    return ZELVI_SUCCESS;
}

/// From this squared length of a block on, a scale of 16 bits would be less than 8.
constexpr u64 strongEnergy = u64{1} << 40;

/// Blocks that begin at cells: every cell is counted once, and all is done with whole numbers.
static zelStatus describeBlocksOfCells(const Shape& shape, const Gradients& gradients, bool clip, u16* out)
{
    const Votes votes = votesFor(shape.bins);
    const std::size_t across = shape.width / shape.cell, down = shape.height / shape.cell, bins = shape.bins;
    const std::size_t step = shape.stride / shape.cell, side = shape.block / shape.cell;
    const Scratch<u32> cells(across * down * bins);
    const Scratch<u64> energies(across * down);
    if (!cells || !energies) return ZELVI_ERROR_NO_MEMORY;
    std::fill_n(cells.data(), across * down * bins, 0);
    for (std::size_t i = 0; i < across * down; ++i) {
        u32* const counters = &cells[i * bins];
        countVotes(votes, gradients, i % across * shape.cell, i / across * shape.cell, shape.cell, counters);
        energies[i] = 0;
        for (std::size_t k = 0; k < bins; ++k) {
            counters[k] >>= 4;
            energies[i] += u64(counters[k]) * counters[k];
        }
    }
    for (std::size_t i = 0; i < shape.blocksAcross(); ++i)
        for (std::size_t j = 0; j < shape.blocksDown(); ++j) {
            const auto forCells = [&](auto use) {
                for (std::size_t x = 0; x < side; ++x)
                    for (std::size_t y = 0; y < side; ++y) use((j * step + y) * across + i * step + x);
            };
            u64 energy = 0;
            forCells([&](std::size_t cell) { energy += energies[cell]; });
            const s32 fullLength = clip ? 635 : 127; // 127 / clipLevel
            // Only gradients of 16-bit pictures are so strong. All others keep the rounding of 16 bits: detectors have been
            // trained with it.
            const int bits = energy < strongEnergy ? 16 : 40;
            const u64 scale = energy ? u64(std::ldexp(f32(fullLength) / std::sqrt(f32(energy)), bits)) : 0;
            forCells([&](std::size_t cell) {
                for (std::size_t k = 0; k < bins; ++k) {
                    const u32 value = u32(cells[cell * bins + k] * scale >> bits);
                    *out++ = u16(clip ? std::min(value, 127u) : value);
                }
            });
        }
    return ZELVI_SUCCESS;
}

// ---- Cells with signed directions ------------------------------------------------------------

/// A row or column of pixels votes for two cells: `cell` gets `here` of 256 votes, and the one behind it `next`. Cells count
/// from 1, since 0 lies before the image.
struct Share {
    u32 cell, here, next;
};

static Share shareOf(std::size_t pixel, u32 size)
{
    const f32 position = (f32(pixel) + 0.5f) / f32(size) - 0.5f, cell = std::floor(position), rest = position - cell;
    return {u32(s32(cell) + 1), u32((1 - rest) * 256), u32(rest * 256)};
}

namespace {
/// The histograms of all cells, each with `bins` directions and then their opposites. A cell more on each side takes the votes
/// that go astray, so the image's first cell is at (1, 1).
struct CellHistograms {
    std::size_t size() const { return (across + 2) * (down + 2) * 2 * bins; }
    u32* at(std::size_t x, std::size_t y) const { return counters + (y * (across + 2) + x) * 2 * bins; }

    std::size_t across, down, bins;
    u32* counters = nullptr;
};
} // namespace

/// Each pixel votes for its direction in the four cells around it. `columns` is a work area for a row of pixels.
static void countSignedVotes(const Shape& shape, const Gradients& gradients, CellHistograms cells, Share* columns)
{
    const std::size_t bins = cells.bins;
    const std::size_t right = std::min<std::size_t>(cells.across * shape.cell - 1, shape.width);
    const std::size_t bottom = std::min<std::size_t>(cells.down * shape.cell - 1, shape.height);
    for (std::size_t x = 1; x < right; ++x) columns[x] = shareOf(x, shape.cell);
    std::array<std::size_t, 360> binOf;
    for (std::size_t angle = 0; angle < 360; ++angle)
        binOf[angle] = std::size_t(std::lround(f32(bins * angle) / 180)) % (2 * bins);
    for (std::size_t y = 1; y < bottom; ++y) {
        const Share row = shareOf(y, shape.cell);
        const u16 *const lengths = gradients.lengths.row(y), *const angles = gradients.angles.row(y);
        for (std::size_t x = 1; x < right; ++x) {
            const Share column = columns[x];
            const std::size_t bin = binOf[angles[x] % 360];
            const auto vote = [&, length = lengths[x]](std::size_t line, u32 share) {
                u32* const counter = cells.at(column.cell, line) + bin;
                counter[0] += share * column.here * length >> 7;
                counter[2 * bins] += share * column.next * length >> 7;
            };
            vote(row.cell, row.here);
            vote(row.cell + 1, row.next);
        }
    }
}

/// The squared length of a cell's histogram, in which opposite directions count as one. Counters count 1/65536.
static f32 energyOf(const u32* counters, std::size_t bins)
{
    f32 energy = 0;
    for (std::size_t k = 0; k < bins; ++k) {
        const u32 both = counters[k] + counters[k + bins];
        energy += f32(f64(u64(both) * both) * 0x1p-32);
    }
    return energy;
}

/// The features of a cell, which lie `plane` elements apart: its directions, their opposites, both together, four for the
/// texture, and a 0. The norms are those of the four blocks of 2 x 2 cells that it belongs to.
static void describeCell(const u32* counters, std::size_t bins, const std::array<f32, 4>& norms, u16* out, std::size_t plane)
{
    constexpr f32 directionScale = 0.5f, textureScale = 0.2357f; // 1 / sqrt(4) and 1 / sqrt(18)
    const auto store = [=](std::size_t feature, f32 value) { out[feature * plane] = u16(value * 1024 + 0.5f); };
    f32 texture[4] = {};
    for (std::size_t k = 0; k < bins; ++k) {
        const f32 one = f32(counters[k]) * 0x1p-16f, opposite = f32(counters[k + bins]) * 0x1p-16f;
        f32 sums[3] = {};
        for (std::size_t n = 0; n < 4; ++n) {
            const f32 a = std::min(norms[n] * one, clipLevel), b = std::min(norms[n] * opposite, clipLevel);
            sums[0] += a;
            sums[1] += b;
            sums[2] += std::min(norms[n] * one + norms[n] * opposite, clipLevel);
            texture[n] += a + b;
        }
        for (std::size_t n = 0; n < 3; ++n) store(n * bins + k, sums[n] * directionScale);
    }
    for (std::size_t n = 0; n < 4; ++n) store(3 * bins + n, texture[n] * textureScale);
    store(3 * bins + 4, 0);
}

/// A plane for each feature, with a value for every cell that is not at an edge.
static zelStatus describeCells(const Shape& shape, const Gradients& gradients, u16* out)
{
    const std::size_t across = cellsAlong(shape.width, shape.cell), down = cellsAlong(shape.height, shape.cell);
    CellHistograms cells{across, down, shape.bins};
    const Scratch<u32> counters(cells.size());
    const Scratch<f32> energies(across * down);
    const Scratch<Share> columns(shape.width);
    if (!counters || !energies || !columns) return ZELVI_ERROR_NO_MEMORY;
    cells.counters = counters.data();
    std::fill_n(cells.counters, cells.size(), 0);

    countSignedVotes(shape, gradients, cells, columns.data());
    for (std::size_t i = 0; i < across * down; ++i)
        energies[i] = energyOf(cells.at(i % across + 1, i / across + 1), cells.bins);
    const auto norm = [&](std::size_t x, std::size_t y) {
        const f32* const block = &energies[y * across + x];
        return 1 / std::sqrt(block[0] + block[1] + block[across] + block[across + 1] + 0.0001f);
    };

    const std::size_t plane = (across - 2) * (down - 2);
    for (std::size_t i = 0; i < plane; ++i) {
        const std::size_t x = i % (across - 2), y = i / (across - 2);
        const std::array norms{norm(x + 1, y + 1), norm(x, y + 1), norm(x + 1, y), norm(x, y)};
        describeCell(cells.at(x + 2, y + 2), cells.bins, norms, out + i, plane);
    }
    return ZELVI_SUCCESS;
}

// ---- Exported functions ----------------------------------------------------------------------

/// The handle only shows that it was made: extractions keep nothing in it, so they can share it.
extern "C" zelStatus zelHOGInitC(u32 width, u32 height, u32 cellSize, u32 blockSize, u32 blockStride, u32 nbins,
                                 zelHOGNormMethod method, u32* featureLen, void** handle)
{
    const auto length = lengthOf({width, height, cellSize, blockSize, blockStride, nbins}, method);
    *featureLen = length.value_or(0);
    *handle = length ? std::malloc(1) : nullptr;
    if (!length) return ZELVI_ERROR_BAD_PARAMETER;
    return *handle ? ZELVI_SUCCESS : ZELVI_ERROR_NO_MEMORY;
}

extern "C" void zelHOGDeInitC(void* handle)
{
    zel::dsp::releaseTwin(handle);
    std::free(handle);
}

/// The arguments of an extraction.
struct Request {
    bool fits() const
    {
        const auto length = lengthOf(shape, method);
        return length && *length <= featureLen;
    }
    Shape shape;
    Gradients gradients;
    zelHOGNormMethod method;
    u16* features;
    u32 featureLen;
    const void* handle;
};

template <auto describe> static zelStatus extractBlocks(const Request& r)
{
    if (r.method > ZELVI_HOG_NORM_L2_HYS || !r.fits()) return ZELVI_ERROR_BAD_PARAMETER;
    if (!r.handle) return ZELVI_ERROR_NO_MEMORY;
    std::fill_n(r.features, r.featureLen, 0);
    return describe(r.shape, r.gradients, r.method == ZELVI_HOG_NORM_L2_HYS, r.features);
}

static zelStatus extract(const Request& r)
{
    const Shape& shape = r.shape;
    if (r.method == ZELVI_HOG_NORM_FHOG)
        return r.fits() ? describeCells(shape, r.gradients, r.features) : ZELVI_ERROR_BAD_PARAMETER;
    return shape.cell && shape.stride % shape.cell == 0 ? extractBlocks<describeBlocksOfCells>(r)
                                                        : extractBlocks<describeBlocks>(r);
}

#define DEFINE_HOG_EXTRACTION(portable, simd, extract)                                                                \
    extern "C" zelStatus portable(const u16* magnitude, u32 width, u32 height, u32 magnitudeStride, const u16* angle, \
                                  u32 angleStride, u32 cellSize, u32 blockSize, u32 blockStride, u32 nbins,           \
                                  zelHOGNormMethod method, u16* features, u32 featureLen, void* handle)               \
    {                                                                                                                 \
        return extract({{width, height, cellSize, blockSize, blockStride, nbins},                                     \
                        {{magnitude, magnitudeStride}, {angle, angleStride}},                                         \
                        method,                                                                                       \
                        features,                                                                                     \
                        featureLen,                                                                                   \
                        handle});                                                                                     \
    }                                                                                                                 \
    ZEL_SAME(portable, simd)
DEFINE_HOG_EXTRACTION(zelExtractHOGu16_reg_slowC, zelExtractHOGu16_reg_slowV, extractBlocks<describeBlocks>)
DEFINE_HOG_EXTRACTION(zelExtractHOGu16_reg_fpC, zelExtractHOGu16_reg_fpV, extractBlocks<describeBlocksOfCells>)
DEFINE_HOG_EXTRACTION(zelExtractHOGu16C, zelExtractHOGu16V, extract)

extern "C" zelStatus zelExtractHOGu16_fhog_fpC(const u16* magnitude, u32 width, u32 height, u32 magnitudeStride,
                                               const u16* angle, u32 angleStride, u32 cellSize, u32 nbins, u16* features, u8)
{
    const Shape shape{width, height, cellSize, cellSize, cellSize, nbins};
    if (!lengthOf(shape, ZELVI_HOG_NORM_FHOG)) return ZELVI_ERROR_BAD_PARAMETER;
    return describeCells(shape, {{magnitude, magnitudeStride}, {angle, angleStride}}, features);
}
ZEL_SAME(zelExtractHOGu16_fhog_fpC, zelExtractHOGu16_fhog_fpV)
