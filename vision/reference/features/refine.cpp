// Moves corners to where they really are: there all gradients nearby stand at right angles to the way that leads to them.
#include "vision/reference/features/refine.h"
#include "vision/core/log.h"
#include "vision/core/scratch.h"
#include <bit>
#include <optional>

using namespace zel;

s32 getRectSubPix(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, f32* patch, u32 patchWidth, u32 patchHeight, f32 x,
                  f32 y)
{
    if (!patchWidth || !patchHeight || !srcWidth || !srcHeight) return -1;
    sampleAround({src, srcStride}, srcWidth, srcHeight, {x, y}, patchWidth, patchHeight, patch);
    return 0;
}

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

/// The gradients' products, and these times the way from the corner.
struct Sums {
    f32 xx, xy, yy, x, y;
};

/// Four numbers beside each other, from as many columns.
using Quad = f32 __attribute__((vector_size(16)));
static Quad quadAt(const f32* values)
{
    Quad quad;
    std::memcpy(&quad, values, sizeof quad);
    return quad;
}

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
            const Quad weight = quadAt(across + left) * down[row];
            const Quad dx = quadAt(p + 1) - quadAt(p - 1), dy = quadAt(p + pitch) - quadAt(p - pitch);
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
            sampleFrom(patchCorner, {src, srcStride}, srcWidth, srcHeight, pitch, rows, patch);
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
