// Smoothing that keeps edges. Each lane does the operations of the portable version in their order.
#include "vision/reference/filters/bilateral.h"
#include "vision/simdu/steps.h"
#include <arm_neon.h>

using namespace zel;

static constexpr std::size_t lanes = 16;
static constexpr std::size_t strip = 128; // columns that go down together

namespace {

/// The last rows of some columns, and the weights of their differences. Two pixels have the same weight for each other. So it
/// is looked up once, for the pixel that comes first, and kept until the other one's row is done. That is half of a disk: the
/// places behind its centre are looked up, and those before it lie opposite to them.
template <s32 radius, std::size_t channels> class Strip {
    static constexpr std::size_t places = placeCount<radius>, centre = places / 2;
    static constexpr std::size_t pitch = strip + 2 * radius; // with the columns that the outer disks reach
    static constexpr std::size_t pixelRows = 2 * radius + 1, weightRows = radius + 1;

public:
    /// Every pixel has the same weight for itself.
    explicit Strip(f32 ownWeight) : memory_(pitch * (channels * pixelRows + (places - centre) * weightRows))
    {
        if (memory_) std::fill_n(weights(centre, 0), weightRows * pitch, ownWeight);
    }
    explicit operator bool() const { return bool(memory_); }

    /// Takes a row from the left edge of the first disk on.
    template <class T> void addPixels(std::size_t y, const T* row, std::size_t count)
    {
        for (std::size_t c = 0; c < channels; ++c) {
            f32* const to = pixels(c, y);
            for (std::size_t x = 0; x < count + 2 * radius; ++x) to[x] = row[x * channels + c];
        }
    }

    /// Looks up the weights between this row and the pixels behind it.
    template <class T, class DifferenceWeight>
    void addWeights(std::size_t y, const T* row, std::size_t rowPitch, std::size_t count, DifferenceWeight differenceWeight)
    {
        // Differences of bytes and of words, with up to three channels.
        using Difference = std::conditional_t<sizeof(T) == 1, std::conditional_t<channels == 1, u8, u16>, s32>;
        Difference differences[pitch];
        for (std::size_t i = centre + 1; i < places; ++i) {
            // Also from columns beside the strip, if the pixel behind them lies in it: its own disk needs the same weight.
            const Point2<s32> offset = disk<radius>[i];
            const std::size_t first = std::size_t(radius - std::max(offset.x, 0));
            const std::size_t length = count + std::size_t(std::abs(offset.x));
            const T* const own = row + first * channels;
            const T* const others = own + std::size_t(offset.y) * rowPitch + offset.x * s64(channels);
            for (std::size_t x = 0; x < length; ++x) {
                s32 difference = 0;
                for (std::size_t c = 0; c < channels; ++c)
                    difference += std::abs(own[x * channels + c] - others[x * channels + c]);
                differences[x] = Difference(difference);
            }
            f32* const found = weights(i, y) + first;
#pragma GCC unroll 8
            for (std::size_t x = 0; x < length; ++x) found[x] = differenceWeight(differences[x]);
        }
    }

    /// Makes the pixels of a row. By now this has the pixels of all rows that its disks reach, and the weights up to this row.
    template <class T, class Round>
    void writeMeans(std::size_t y, std::size_t count, const DistanceWeights<radius>& distances, Round round, T* __restrict dst)
    {
        const f32 *values[places], *likeness[places];
        for (std::size_t i = 0; i < places; ++i) {
            const Point2<s32> offset = disk<radius>[i];
            const std::size_t row = y + std::size_t(offset.y); // which may be negative, and then wraps
            values[i] = pixels(0, row) + radius + offset.x;
            likeness[i] = i < centre ? weights(places - 1 - i, row) + radius + offset.x : weights(i, y) + radius;
        }
        f32 sums[channels][strip], totals[strip];
        inSteps<lanes>(count, [&](std::size_t x) {
            float32x4_t sum[channels][4] = {}, total[4] = {};
            for (std::size_t i = 0; i < places; ++i)
                for (std::size_t k = 0; k < 4; ++k) {
                    const float32x4_t weight = vld1q_f32(likeness[i] + x + 4 * k) * distances[i];
                    for (std::size_t c = 0; c < channels; ++c)
                        sum[c][k] += weight * vld1q_f32(values[i] + c * pixelRows * pitch + x + 4 * k);
                    total[k] += weight;
                }
            for (std::size_t k = 0; k < 4; ++k) {
                for (std::size_t c = 0; c < channels; ++c) vst1q_f32(&sums[c][x + 4 * k], sum[c][k]);
                vst1q_f32(&totals[x + 4 * k], total[k]);
            }
        });
        T means[channels][strip];
        for (std::size_t c = 0; c < channels; ++c)
            for (std::size_t x = 0; x < count; ++x) {
                const f32 mean = round(sums[c][x] / totals[x]), own = values[centre][c * pixelRows * pitch + x];
                means[c][x] = T(s32(totals[x] > 0 ? mean : own));
            }
        for (std::size_t x = 0; x < count; ++x)
            for (std::size_t c = 0; c < channels; ++c) dst[x * channels + c] = means[c][x];
    }

private:
    /// These take the places of the rows that are no longer needed.
    f32* pixels(std::size_t channel, std::size_t y) const { return &memory_[(channel * pixelRows + y % pixelRows) * pitch]; }
    f32* weights(std::size_t place, std::size_t y) const
    {
        return &memory_[(channels * pixelRows + (place - centre) * weightRows + y % weightRows) * pitch];
    }

    const Scratch<f32> memory_;
};

} // namespace

template <s32 radius, std::size_t channels, class T, class DifferenceWeight, class Round>
zelStatus zel::bilateralByVectors(Plane<const T> src, std::size_t width, std::size_t height, Plane<T> dst,
                                  const DistanceWeights<radius>& distances, DifferenceWeight differenceWeight, Round round,
                                  zelBorderType border, T value)
{
    if (width < lanes || border > ZELVI_BORDER_REPLICATE)
        return bilateral<radius, channels>(src, width, height, dst, distances, differenceWeight, round, border, value);
    const std::size_t pitch = (width + 2 * radius) * channels, rows = height + 2 * radius;
    const Scratch<T> framed(pitch * rows);
    Strip<radius, channels> columns(differenceWeight(0));
    if (!framed || !columns) return ZELVI_ERROR_NO_MEMORY;
    copyFramed<channels>(src, width, height, framed.data(), radius, radius, border, value);

    for (std::size_t x = 0; x < width; x += strip) {
        const std::size_t left = std::min(x, width - lanes), count = std::min(strip, width - left);
        const auto row = [&](std::size_t y) { return &framed[y * pitch + left * channels]; };
        for (std::size_t y = 0; y < rows; ++y) {
            columns.addPixels(y, row(y), count);
            if (y < radius) continue;
            columns.addWeights(y - radius, row(y - radius), pitch, count, differenceWeight);
            if (y < 2 * radius) continue;
            columns.writeMeans(y - radius, count, distances, round, dst.row(y - 2 * radius) + left * channels);
        }
    }
    return ZELVI_SUCCESS;
}

#define INSTANTIATE(...) template decltype(bilateral<__VA_ARGS__>) zel::bilateralByVectors<__VA_ARGS__>;
INSTANTIATE(2, 1, u8, TabledWeight, AddHalf)
INSTANTIATE(3, 1, u8, TabledWeight, AddHalf)
INSTANTIATE(4, 1, u8, TabledWeight, AddHalf)
INSTANTIATE(2, 1, u8, TabledWeight, RoundHalvesAway)
INSTANTIATE(3, 1, u8, TabledWeight, RoundHalvesAway)
INSTANTIATE(4, 1, u8, TabledWeight, RoundHalvesAway)
INSTANTIATE(2, 3, u8, TabledWeight, RoundHalvesAway)
INSTANTIATE(3, 3, u8, TabledWeight, RoundHalvesAway)
INSTANTIATE(4, 3, u8, TabledWeight, RoundHalvesAway)
INSTANTIATE(2, 1, s16, InterpolatedWeight, RoundHalvesAway)
INSTANTIATE(3, 1, s16, InterpolatedWeight, RoundHalvesAway)
INSTANTIATE(4, 1, s16, InterpolatedWeight, RoundHalvesAway)
INSTANTIATE(2, 3, s16, InterpolatedWeight, RoundHalvesAway)
INSTANTIATE(3, 3, s16, InterpolatedWeight, RoundHalvesAway)
INSTANTIATE(4, 3, s16, InterpolatedWeight, RoundHalvesAway)
