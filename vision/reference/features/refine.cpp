// Moves corners to where they really are: there all gradients nearby stand at right angles to the way that leads to them.
#include "vision/reference/features/refine.h"
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include <array>
#include <bit>
#include <optional>
#include <utility>

using namespace zel;

// ---- Patches ---------------------------------------------------------------------------------

/// Sixteen columns of a row. With the ones to their right they make up to 15 pixels.
using Columns [[gnu::vector_size(16)]] = u8;
static constexpr std::size_t mostPixels = sizeof(Columns) - 1;

static Columns columnsAt(const u8* from)
{
    Columns columns;
    std::memcpy(&columns, from, sizeof columns);
    return columns;
}
template <std::size_t first> static Quad floatsFrom(Columns columns)
{
    using Words [[gnu::vector_size(16)]] = u32;
    constexpr int zero = sizeof columns; // from the second vector
    const Columns words = __builtin_shufflevector(columns, Columns{}, first, zero, zero, zero, first + 1, zero, zero, zero,
                                                  first + 2, zero, zero, zero, first + 3, zero, zero, zero);
    return __builtin_convertvector(std::bit_cast<Words>(words), Quad);
}

/// The position inside a pixel: the shares of the column to the right, and of the row below.
struct Shares {
    f32 right, down;
};

/// Fills so many columns of a patch from there on. As each number has a version of its own, no row needs a loop.
template <std::size_t count> static void fillColumns(const Patch& patch, std::size_t x, Shares shares, Plane<const u8> src)
{
    const auto [right, down] = shares;
    constexpr std::make_index_sequence<count / 4 + 1> all; // with the column to the right
    const auto floatsAt = [=]<std::size_t... quad>(std::size_t y, std::index_sequence<quad...>) {
        const Columns columns = columnsAt(src.row(y));
        return std::array{floatsFrom<4 * quad>(columns)...};
    };
    const std::size_t height = patch.height, pitch = patch.pitch;
    f32* to = patch.pixels + x;
    auto above = floatsAt(0, all);
#pragma GCC unroll 2
    for (std::size_t y = 0; y < height; ++y, to += pitch) {
        const auto below = floatsAt(y + 1, all);
        Quad mixed[all.size() + 1] = {}, pixels[all.size()];
        for (std::size_t k = 0; k < all.size(); ++k) mixed[k] = (1 - down) * above[k] + down * below[k];
        for (std::size_t k = 0; k < all.size(); ++k) {
            const Quad next = __builtin_shufflevector(mixed[k], mixed[k + 1], 1, 2, 3, 4);
            pixels[k] = (1 - right) * mixed[k] + right * next;
        }
        std::memcpy(to, pixels, count * sizeof(f32));
        above = below;
    }
}
static constexpr auto columnFillers = []<std::size_t... i>(std::index_sequence<i...>) {
    return std::array{fillColumns<i + 1>...};
}(std::make_index_sequence<mostPixels>());

namespace {
struct Place {
    s64 x, y;
};
} // namespace

/// Copies sixteen columns of some rows. Beyond the image lies the nearest pixel.
static void copyNearest(Plane<const u8> src, Place last, Place first, std::size_t rows, Columns* to)
{
    constexpr s64 size = sizeof(Columns);
    const s64 start = std::clamp<s64>(first.x, 0, std::max<s64>(last.x + 1 - size, 0)); // where all that is needed begins
    const s64 shift = std::clamp<s64>(first.x - start, -size, size);
    for (std::size_t y = 0; y < rows; ++y) {
        const u8* const row = src.row(std::size_t(std::clamp<s64>(first.y + s64(y), 0, last.y)));
        u8 line[3 * size];
        std::memset(line, row[0], size);
        std::memset(line + 2 * size, row[last.x], size);
        if (last.x + 1 >= size) std::memcpy(line + size, row + start, size);
        else
            for (s64 x = 0; x < size; ++x) line[size + x] = row[std::min(x, last.x)];
        to[y] = columnsAt(line + size + shift);
    }
}

/// Fills columns of which some pixels lie beyond the image, part by part.
[[gnu::noinline]] static void fillAtEdge(Patch patch, std::size_t x, std::size_t count, Shares shares, Plane<const u8> src,
                                         Place last, Place first)
{
    constexpr std::size_t part = 31;
    Columns rows[part + 1];
    for (std::size_t rest = patch.height; rest > 0; rest -= patch.height) {
        patch.height = std::min(rest, part);
        copyNearest(src, last, first, patch.height + 1, rows);
        columnFillers[count - 1](patch, x, shares, {reinterpret_cast<const u8*>(rows), sizeof(Columns)});
        patch.pixels += patch.height * patch.pitch;
        first.y += s64(patch.height);
    }
}

void zel::sampleFrom(Position corner, Plane<const u8> src, s64 width, s64 height, const Patch& patch)
{
    constexpr f32 far = 0x1p40f; // beyond every image, yet a patch further still fits into 64 bits
    corner = {std::clamp(corner.x, -far, far), std::clamp(corner.y, -far, far)};
    const auto pixelAt = [](f32 position) { return std::isnan(position) ? 0 : s64(std::floor(position)); };
    const Place first{pixelAt(corner.x), pixelAt(corner.y)};
    constexpr f32 leastShare = 0.0001f; // even right on a column, the next one has a share: results depend on it
    const Shares shares{std::max(corner.x - f32(first.x), leastShare), corner.y - f32(first.y)};

    const bool inside = first.x >= 0 && first.y >= 0 && first.y + s64(patch.height) < height;
    for (std::size_t x = 0; x < patch.width; x += mostPixels) {
        const std::size_t count = std::min(patch.width - x, mostPixels);
        const s64 left = first.x + s64(x);
        if (inside && left + s64(sizeof(Columns)) <= width)
            columnFillers[count - 1](patch, x, shares, {src.row(std::size_t(first.y)) + left, src.stride});
        else fillAtEdge(patch, x, count, shares, src, {width - 1, height - 1}, {left, first.y});
    }
}

s32 getRectSubPix(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* patch, u32 patchWidth, u32 patchHeight, f32 x,
                  f32 y)
{
    if (!patchWidth || !patchHeight || !srcWidth || !srcHeight) return -1;
    sampleAround({src, srcStride}, srcWidth, srcHeight, {x, y}, {patch, patchWidth, patchHeight, patchWidth});
    return 0;
}

// ---- Corners ---------------------------------------------------------------------------------

namespace {
/// One direction of the window around a corner. Pixels weigh less the further away they are.
struct Side {
    explicit Side(u32 half) : half(f32(half)), size(2 * std::size_t(half) + 1) {}
    void weigh(f32* weights) const
    {
        for (std::size_t i = 0; i < size; ++i) {
            const f32 distance = f32(i) - half;
            weights[i] = half > 0 ? std::exp(1 / (half * half) * -(distance * distance)) : 1;
        }
    }
    f32 half;
    std::size_t size;
};
} // namespace

/// Rows are made of whole vectors. What they hold beyond their end is not used.
static std::size_t roomFor(std::size_t columns) { return (columns + 3) & ~std::size_t(3); }

namespace {
/// The gradients' products, and these times the way from the corner.
struct Sums {
    f32 xx, xy, yy, x, y;
};
} // namespace

/// Adds up each column, and then the columns. The patch has another pixel on each side of the window.
static Sums sumGradients(const f32* patch, std::size_t pitch, const Side& width, const Side& height, const f32* across,
                         const f32* down)
{
    Sums sums{};
    for (std::size_t left = 0; left < width.size; left += 4) {
        const s32 column = s32(left);
        const Quad x = Quad{f32(column), f32(column + 1), f32(column + 2), f32(column + 3)} - width.half;
        Quad xx{}, xy{}, yy{}, toX{}, toY{};
        for (std::size_t row = 0; row < height.size; ++row) {
            const f32* const p = patch + (row + 1) * pitch + left + 1;
            const f32 y = f32(row) - height.half;
            const Quad weight = valuesAt<Quad>(across + left) * down[row];
            const Quad dx = valuesAt<Quad>(p + 1) - valuesAt<Quad>(p - 1),
                       dy = valuesAt<Quad>(p + pitch) - valuesAt<Quad>(p - pitch);
            const Quad a = dx * dx * weight, b = dx * dy * weight, c = dy * dy * weight;
            xx += a;
            xy += b;
            yy += c;
            toX += x * a + y * b;
            toY += x * b + y * c;
        }
        for (std::size_t i = 0; i < 4 && left + i < width.size; ++i)
            sums = {sums.xx + xx[i], sums.xy + xy[i], sums.yy + yy[i], sums.x + toX[i], sums.y + toY[i]};
    }
    return sums;
}

/// One step towards the place that the gradients point to. Where they don't tell one, the corner stays.
static Position stepFrom(Position at, const Sums& sums)
{
    constexpr f32 leastDeterminant = 0x1p-46f; // the square of a float's precision
    const f32 determinant = sums.xx * sums.yy - sums.xy * sums.xy, scale = 1 / determinant;
    if (!(std::abs(determinant) > leastDeterminant)) return at;
    return {at.x + sums.x * (sums.yy * scale) - sums.y * (sums.xy * scale),
            at.y + sums.y * (sums.xx * scale) - sums.x * (sums.xy * scale)};
}

namespace {
/// Notices when a corner goes round in circles. It keeps one earlier place: the start, then those after 1, 2, 4, ... steps.
class History {
public:
    explicit History(Position start) : place_(start) {}

    /// To be called after each step. The number of steps of a round, if the corner is back at the place that was kept.
    std::optional<u32> repeats(Position at, u32 step)
    {
        if (at == place_) return step - step_;
        if (std::has_single_bit(step)) {
            place_ = at;
            step_ = step;
        }
        return std::nullopt;
    }

private:
    Position place_;
    u32 step_ = 0;
};
} // namespace

static bool isWithin(Position way, f32 x, f32 y) { return std::abs(way.x) <= x && std::abs(way.y) <= y; }

/// A corner takes at least one step, and at most maxIterations. It stops early when it is no further than `stop` from its
/// start. One that ends outside its window stays where it was.
extern "C" s32 zelCornerRefineSubPixu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 windowWidth,
                                        u32 windowHeight, u32 maxIterations, f32 stop, const u32* corners, u32 count, f32* out)
{
    std::copy_n(corners, 2 * std::size_t(count), out);
    if (!srcWidth || !srcHeight) return 0;
    const Side width(windowWidth), height(windowHeight);
    const std::size_t pitch = roomFor(width.size + 2), rows = height.size + 2;
    const bool huge = std::max(windowWidth, windowHeight) >> 30; // the product below would not fit
    const Scratch<f32> memory(huge ? SIZE_MAX : pitch * rows + pitch + rows);
    if (!memory) {
        ZEL_LOG(ERROR, "zelCornerRefineSubPixu8: no memory");
        return ZELVI_ERROR_NO_MEMORY;
    }
    f32 *const patch = memory.data(), *const across = patch + pitch * rows, *const down = across + pitch;
    width.weigh(across);
    height.weigh(down);
    const auto goesOn = [=](Position way) {
        constexpr f32 lost = 1e6f; // pixels
        const bool stops = way.x * way.x + way.y * way.y <= stop * stop;
        return !stops && isWithin(way, lost, lost);
    };

    for (std::size_t corner = 0; corner < count; ++corner) {
        const Position start{out[2 * corner], out[2 * corner + 1]};
        Position at = start, way{};
        History history(start);
        u32 step = 0;
        do {
            const Position patchCorner{at.x - (width.half + 1), at.y - (height.half + 1)};
            sampleFrom(patchCorner, {src, srcStride}, srcWidth, srcHeight, {patch, width.size + 2, rows, pitch});
            at = stepFrom(at, sumGradients(patch, pitch, width, height, across, down));
            way = {at.x - start.x, at.y - start.y};
            ++step;
            // Whole rounds change nothing: only the steps that remain after them are taken.
            if (const auto period = history.repeats(at, step)) step = maxIterations - (maxIterations - step) % *period;
        } while (step < maxIterations && goesOn(way));
        if (isWithin(way, width.half, height.half)) {
            out[2 * corner] = at.x;
            out[2 * corner + 1] = at.y;
        }
    }
    return 0;
}
ZEL_SAME(zelCornerRefineSubPixu8C, zelCornerRefineSubPixu8V)
