// Histograms of the directions in which the brightness grows: for the cells of an image, and for blocks of 2 x 2 cells.
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"
#include "openvx-dsp/functions.h"
#include "vision/reference/filters/filters.h"
#include <bit>
#include <cmath>
#include <cstdio>

namespace tvk::openvx {

constexpr f32 tiny = 1e-14f; // keeps a divisor from being 0
constexpr f32 degreesPerRadian = 57.295776f;

/// The cells that cover an image. Those at the right and at the bottom may reach beyond it.
struct Grid {
    // Rounds up, so a rest of the image gets a cell of its own: a width of 100 with cells of 8
    // gives (100 + 7) / 8 = 13 cells. The sums are made in 64 bits and cannot wrap. The cell sizes
    // must be above 0, because they are divisors here; callers check that first.
    Grid(u32 width, u32 height, s32 cellWidth, s32 cellHeight)
        : across((width + u64(cellWidth) - 1) / u64(cellWidth)), down((height + u64(cellHeight) - 1) / u64(cellHeight))
    {
    }
    std::size_t cells() const { return across * down; }
    /// Each block begins at a cell that has neighbours to the right and below.
    std::size_t blocks() const { return cells() ? (across - 1) * (down - 1) : 0; }

    std::size_t across, down;
};

// ---- Cells -----------------------------------------------------------------------------------

namespace {

/// What is added up for each cell: the lengths of its gradients, and their lengths by direction. Sums end at the limits of
/// their type.
struct Cells {
    // The size of a cell in pixels, and the number of directions. All three must be at least 1.
    s32 width, height, bins;
    // One sum for each cell, row by row. The memory belongs to the caller.
    s16* magnitudes;
    // `bins` sums in a row for each cell, in the same order of cells.
    s8* histograms;

    /// What a gradient counts, from the square of its length.
    s32 shareOf(s32 square) const { return s32(std::sqrt(f32(square)) / f32(s64(width) * height)); }

    /// The smallest square that counts anything. No gradient of bytes reaches `most`.
    s32 leastSquare() const
    {
        // Differences of bytes are at most 255, so a square is at most 2 * 255 * 255 = 130050,
        // which is below 131072.
        constexpr s32 most = 1 << 17;
        s32 none = 0, some = most; // `none` counts nothing, `some` may
        // Halves the gap until the two are neighbours, which works because shareOf never falls as
        // the square grows. Cells of 8 x 8 give 4096, the square of 64. For cells of 20 x 20 even
        // the longest gradient, about 360.6, is below the area of 400, so `most` comes back and no
        // gradient is marked.
        while (some - none > 1) {
            const s32 middle = (none + some) / 2;
            if (shareOf(middle)) some = middle;
            else none = middle;
        }
        return some;
    }

    /// Adds a row of gradients. `firstCell` is the one at its left, `marks` has room for a row.
    void add(const s16* dx, const s16* dy, std::size_t count, std::size_t firstCell, s32 least, u8* marks) const
    {
        const auto squareAt = [=](std::size_t x) { return dx[x] * dx[x] + dy[x] * dy[x]; };
        // A first pass over the row compares whole numbers only. The costly root and angle are
        // then computed just for the pixels that add something.
        zel::forEach(count, [=](std::size_t x) { marks[x] = squareAt(x) >= least; });
        zel::forMarked(marks, count, [&](std::size_t x) {
            // With a dx of 0, `tiny` leaves an angle of 90 or -90 degrees. It is lost in rounding
            // when added to any other whole number.
            f32 degrees = std::atan2(f32(dy[x]), f32(dx[x]) + tiny) * degreesPerRadian;
            // Brings the angle from -180 to 180 into the full circle. With differences of at most
            // 255, the smallest angle below 0 is about -0.22 degrees, which becomes 359.78. The
            // angle thus stays below 360 and the bin below `bins`.
            if (degrees < 0) degrees += 360.0f;
            // With 9 bins each covers 40 degrees: 90 degrees gives 2.25 and so bin 2, and -90
            // degrees, now 270, gives 6.75 and so bin 6. With cells 8 wide, x = 19 falls in the
            // third cell of the row.
            const std::size_t cell = firstCell + x / std::size_t(width), bin = std::size_t(f32(bins) / 360.0f * degrees);
            const s32 share = shareOf(squareAt(x));
            s16& magnitude = magnitudes[cell];
            s8& votes = histograms[cell * std::size_t(bins) + bin];
            // The votes reach their limit long before the magnitude does. In a cell of 8 x 8 a
            // gradient counts up to 5, so 64 of them in one direction make 320, where a vote stops
            // at 127. Without the clamp it would wrap to a wrong or negative number.
            magnitude = zel::clampTo<s16>(magnitude + share);
            votes = zel::clampTo<s8>(votes + share);
        });
    }
};

} // namespace

static zelStatus addCells(contextMode mode, Plane<const u8> src, u32 width, u32 height, const Cells& cells)
{
    using DifferenceX = zel::Weighted<zel::weights(0, 1, 0), zel::slope3, s16, zel::unchanged>;
    using DifferenceY = zel::Weighted<zel::slope3, zel::weights(0, 1, 0), s16, zel::unchanged>;
    // Has to come before the grid and leastSquare, which both divide by these sizes.
    if (cells.width < 1 || cells.height < 1 || cells.bins < 1) return ZELVI_ERROR_BAD_PARAMETER;
    const Grid grid(width, height, cells.width, cells.height);
    const bool onDsp = mode == modeDsp;
    const std::size_t plane = onDsp ? std::size_t(src.stride) * height : width; // the DSP makes all gradients at once
    // The first half holds dx and the second dy. Off the DSP each half is a single row, used again
    // for every y.
    const Scratch<s16> gradients(2 * plane);
    const Scratch<u8> marks(width);
    if (!gradients || !marks) return ZELVI_ERROR_NO_MEMORY;
    // Depends only on the size of a cell, so one search serves all rows.
    const s32 least = cells.leastSquare();
    s16 *dx = gradients.data(), *dy = dx + plane;
    // A failure here returns before anything has been added, so the outputs are still as the
    // caller left them.
    if (onDsp)
        if (const u32 status = zelHogCellsImpQ(src.data, width, height, src.stride, dx, dy)) return zelStatus(status);

    for (std::size_t y = 0; y < height; ++y) {
        const zel::Area row = {0, y, width, y + 1};
        if (!onDsp) {
            // With a stride of 0, each row y of the area lands at the start of the same buffer.
            // Neighbours beyond the edge repeat the edge pixel.
            zel::filterArea<DifferenceX>(row, src, width, height, Plane<s16>{dx, 0}, ZELVI_BORDER_REPLICATE, u8(0));
            zel::filterArea<DifferenceY>(row, src, width, height, Plane<s16>{dy, 0}, ZELVI_BORDER_REPLICATE, u8(0));
        }
        // The index of the first cell in this row of cells. With cells 8 high and 13 across, y =
        // 17 gives 17 / 8 * 13 = 26; the division must come first.
        cells.add(dx, dy, width, y / std::size_t(cells.height) * grid.across, least, marks.data());
        if (onDsp) {
            // The planes from the DSP have as many elements in a row as `src` has bytes, padding
            // included, so the step is the stride and not the width.
            dx += src.stride;
            dy += src.stride;
        }
    }
    return ZELVI_SUCCESS;
}

ZEL_API void hdnHogCells(const u8* src, s32 width, s32 height, s32 srcStride, s32 cellWidth, s32 cellHeight, s32 numBins,
                         s16* magnitudes, s8* bins)
{
    // The status is not passed on. With a size or a number of bins below 1, the outputs simply
    // keep what they held.
    addCells(modeCpu, {src, u32(srcStride)}, u32(width), u32(height), {cellWidth, cellHeight, numBins, magnitudes, bins});
}

/// Adds to what the outputs hold.
ZEL_API u32 hogcells(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, s32 cellWidth, s32 cellHeight,
                     s32 numBins, s16* magnitudes, s8* bins)
{
    if (!src || !magnitudes || !bins) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return addCells(mode, {src, srcStride}, width, height, {cellWidth, cellHeight, numBins, magnitudes, bins});
}

// ---- Features --------------------------------------------------------------------------------

static bool hasSizes(const zelHogParams& p)
{
    // The sizes of cells are divisors in addFeatures. The stride of the blocks and the window are
    // left out, since addFeatures does not use them.
    return p.cell_width > 0 && p.cell_height > 0 && p.block_width > 0 && p.block_height > 0 && p.num_bins > 0;
}

/// Adds the histograms of each block's cells, divided by the length of their magnitudes as a vector. `one` is what stands for 1
/// in the features, whose sums end at the limits of their type.
static void addFeatures(const s8* bins, const s16* magnitudes, u32 width, u32 height, const zelHogParams* params, f32 one,
                        s16* features)
{
    const Grid grid(width, height, params->cell_width, params->cell_height);
    // Rounded down to whole cells: a block of 16 with cells of 8 spans 2. A block smaller than a
    // cell spans 0 and adds nothing to its features.
    const std::size_t across = std::size_t(params->block_width / params->cell_width), count = std::size_t(params->num_bins);
    const std::size_t down = std::size_t(params->block_height / params->cell_height);
    // Blocks advance by one cell, whatever the stride in the settings, and each has `count`
    // features of its own. Writing y + 1 < down instead of y < down - 1 keeps an empty grid from
    // wrapping.
    for (std::size_t y = 0; y + 1 < grid.down; ++y)
        for (std::size_t x = 0; x + 1 < grid.across; ++x, features += count) {
            const auto eachCell = [&](auto visit) {
                // Blocks of more than 2 cells can reach past the grid, and only the cells inside
                // it are visited.
                for (std::size_t v = y; v < std::min(y + down, grid.down); ++v)
                    for (std::size_t u = x; u < std::min(x + across, grid.across); ++u) visit(v * grid.across + u);
            };
            f32 sum = 0;
            eachCell([&](std::size_t cell) { sum += f32(magnitudes[cell] * magnitudes[cell]); });
            // If all magnitudes are 0, the norm is about 1e-7 instead of 0, so votes of 0 give 0
            // and not NaN.
            const f32 norm = std::sqrt(sum + tiny);
            eachCell([&](std::size_t cell) {
                // All cells of the block add to the same `count` features, so a block yields one
                // histogram and not one for each cell.
                for (std::size_t i = 0; i < count; ++i) {
                    const f32 value = bins[cell * count + i] / norm;
                    // The limit applies to each cell's share before the sum. Four cells of
                    // magnitude 10 give a norm of 20, so a vote of 8 is worth 0.4. A threshold of
                    // 0.2 cuts that to 0.2, which is 51.2 when `one` is 256.
                    const f32 limited = value < params->threshold ? value : params->threshold;
                    features[i] = zel::clampTo<s16>(features[i] + s64{toInt(limited * one)});
                }
            });
        }
}

ZEL_API void hdnHogFeatures(const s8* bins, const s16* magnitudes, u32 width, u32 height, const zelHogParams* params,
                            s16* features)
{
    // With 1 for `one`, the features count in whole units. Sizes that are not positive leave them
    // unchanged.
    if (hasSizes(*params)) addFeatures(bins, magnitudes, width, height, params, 1, features);
}

/// Adds to what the output holds. The size is that of the image from which the cells were made.
ZEL_API u32 hogfeatures(contextMode mode, const s8* bins, const s16* magnitudes, u32 width, u32 height,
                        const zelHogParams* params, s16* features)
{
    if (!bins || !magnitudes || !params || !features) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // Tested here because hdnHogFeatures has no status with which to report it.
    if (!hasSizes(*params)) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode == modeDsp) return zelHogFeaturesQ(bins, magnitudes, width, height, params, features);
    hdnHogFeatures(bins, magnitudes, width, height, params, features);
    return ZELVI_SUCCESS;
}

// ---- The kernel for cells --------------------------------------------------------------------

/// Refuses tensors of another type, or without room for so many elements.
static void checkRoom(const Tensor& tensor, u32 type, std::size_t count)
{
    // Only the product of the dimensions counts, not their shape: 169 cells fit into a tensor of
    // 13 x 13 as well as into one of 200.
    std::size_t room = 1;
    for (vx_size i = 0; i < tensor.dimensionCount; ++i) room *= tensor.dimensions[i];
    require(holds(tensor, type) && room >= count);
}
// The cast does not look at the type of the tensor, so checkRoom has to accept it first.
template <class T> static T* elements(Tensor& tensor) { return reinterpret_cast<T*>(allBytes(tensor).data()); }
template <class T> static const T* elements(const Tensor& tensor)
{
    return reinterpret_cast<const T*>(allBytes(tensor).data());
}

static Grid checkCells(const Image& in, s32 cellWidth, s32 cellHeight, s32 bins, const Tensor& magnitudes,
                       const Tensor& histograms)
{
    // Must precede the grid, which divides by the sizes.
    require(cellWidth > 0 && cellHeight > 0 && bins > 0);
    const Grid grid(in.width, in.height, cellWidth, cellHeight);
    checkRoom(magnitudes, VX_TYPE_INT16, grid.cells());
    checkRoom(histograms, VX_TYPE_INT8, grid.cells() * std::size_t(bins));
    return grid;
}

static vx_status runHogCells(contextMode mode, const Image& in, s32 cellWidth, s32 cellHeight, s32 bins, Tensor& magnitudes,
                             Tensor& histograms)
{
    // Checked here too, although the kernel has a validator, because vxuTvkHOGCells calls this
    // function directly.
    const Grid grid = checkCells(in, cellWidth, cellHeight, bins, magnitudes, histograms);
    const auto s = view<u8>(in, in.width, in.height);
    s16* const lengths = elements<s16>(magnitudes);
    s8* const votes = elements<s8>(histograms);
    return withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode target) -> u32 {
        // Clearing belongs inside the lambda: hogcells adds to its outputs, so each attempt has to
        // start from zeros. Only the elements in use are cleared, and a larger tensor keeps the
        // rest.
        std::fill_n(lengths, grid.cells(), 0);
        std::fill_n(votes, grid.cells() * std::size_t(bins), 0);
        return hogcells(target, s.data, in.width, in.height, s.stride, cellWidth, cellHeight, bins, lengths, votes);
    });
}

static void hogCellsInputValidator(const Arguments& args)
{
    checkCells(args.get<Image>(0), args.value<s32>(1), args.value<s32>(2), args.value<s32>(3), args.get<Tensor>(4),
               args.get<Tensor>(5));
}

extern constinit const StockKernelNative g_kernelHogCells{
    .name = "org.khronos.openvx.hog_cells",
    .enumeration = VX_KERNEL_HOG_CELLS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},  // width of a cell
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},  // and its height
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},  // directions
            {4, VX_OUTPUT, VX_TYPE_TENSOR, VX_TYPE_INT16}, // a magnitude for each cell
            {5, VX_OUTPUT, VX_TYPE_TENSOR, VX_TYPE_INT8},  // a histogram for each cell
        },
    .run = passAll<runHogCells>,
    .checkInputs = hogCellsInputValidator,
};

// ---- The kernel for features -----------------------------------------------------------------

static void checkFeatures(const Image& in, const Tensor& magnitudes, const Tensor& histograms, const vx_hog_t& p,
                          const Tensor& features)
{
    const Grid grid = checkCells(in, p.cell_width, p.cell_height, p.num_bins, magnitudes, histograms);
    // A block spans at most 2 cells each way. Since it begins at a cell with neighbours to the
    // right and below, it then lies wholly inside the grid. The s64 keeps twice a large cell from
    // overflowing.
    require(p.block_width > 0 && p.block_width <= s64(2) * p.cell_width);
    require(p.block_height > 0 && p.block_height <= s64(2) * p.cell_height);
    // For 105 blocks and 9 directions, 945 elements are needed.
    checkRoom(features, VX_TYPE_INT16, grid.blocks() * std::size_t(p.num_bins));
}

/// All modes run the same code: the DSP takes no tensors of such small elements.
static vx_status runHogFeatures(const Image& in, const Tensor& magnitudes, const Tensor& histograms, const vx_hog_t& settings,
                                Tensor& features)
{
    checkFeatures(in, magnitudes, histograms, settings, features);
    // Copies the bits as they are, so both structs must keep the same size and the same order of
    // fields.
    const zelHogParams params = std::bit_cast<zelHogParams>(settings);
    // A tensor with 8 fractional bits stores 1 as 256. hogfeatures has no such scale, so
    // addFeatures is called directly.
    const f32 one = std::ldexp(1.0f, features.fixedPointPosition);
    // addFeatures adds to what it finds, so old contents would otherwise end up in the result.
    std::ranges::fill(allBytes(features), 0);
    addFeatures(elements<s8>(histograms), elements<s16>(magnitudes), in.width, in.height, &params, one,
                elements<s16>(features));
    return VX_SUCCESS;
}

static vx_hog_t settingsOf(const Arguments& args)
{
    const auto size = [&](u32 index) { return args.value<s32>(index); };
    // The values fill the struct by position. Their order must match the list in
    // vxHOGFeaturesNode, where the threshold comes last and is the only float.
    return {size(3), size(4), size(5), size(6), size(7), size(8), size(9), size(10), size(11), args.value<f32>(12)};
}

static vx_status hogFeaturesAll(contextMode, const Arguments& args)
{
    const Tensor& magnitudes = args.get<Tensor>(1);
    // Programs on devices read this line.
    std::printf("magnitude totalsize %u, dims %u, num_of_dims %u item_size %u\n", u32(magnitudes.storage.size()),
                u32(magnitudes.dimensions[0]), u32(magnitudes.dimensionCount), u32(magnitudes.itemSize));
    // Arguments 3 to 12 are gathered into one struct, which is why this kernel has its own
    // function instead of passAll.
    return runHogFeatures(args.get<Image>(0), magnitudes, args.get<Tensor>(2), settingsOf(args), args.get<Tensor>(14));
}

static void hogFeaturesInputValidator(const Arguments& args)
{
    checkFeatures(args.get<Image>(0), args.get<Tensor>(1), args.get<Tensor>(2), settingsOf(args), args.get<Tensor>(14));
}

extern constinit const StockKernelNative g_kernelhogFeatures{
    .name = "org.khronos.openvx.hogfeatures",
    .enumeration = VX_KERNEL_HOG_FEATURES,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008}, // only its size matters
            {1, VX_INPUT, VX_TYPE_TENSOR, VX_TYPE_INT16},
            {2, VX_INPUT, VX_TYPE_TENSOR, VX_TYPE_INT8},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // from here to 12: the fields of vx_hog_t
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {8, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {9, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {10, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {11, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
            {12, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {13, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE}, // of vx_hog_t; not used
            {14, VX_OUTPUT, VX_TYPE_TENSOR, VX_TYPE_INT16},
        },
    .run = hogFeaturesAll,
    .checkInputs = hogFeaturesInputValidator,
};

// ---- At once ---------------------------------------------------------------------------------

VX_EXPORT vx_status vxuTvkHOGCells(contextMode mode, vx_context, vx_image input, vx_int32 cell_width, vx_int32 cell_height,
                                   vx_int32 num_bins, vx_tensor magnitudes, vx_tensor bins)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        // The types of the elements are not given here; checkRoom compares them once runHogCells
        // starts.
        Tensor &m = checked(magnitudes), &b = checked(bins);
        return runHogCells(mode, in, cell_width, cell_height, num_bins, m, b);
    });
}

VX_EXPORT vx_status vxuTvkHOGFeatures(contextMode, vx_context, vx_image input, vx_tensor magnitudes, vx_tensor bins,
                                      const vx_hog_t* params, vx_size, vx_tensor features)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        const Tensor &m = checked(magnitudes, VX_TYPE_INT16), &b = checked(bins, VX_TYPE_INT8);
        // Has to come before `*params` is read below.
        require(params, VX_ERROR_INVALID_REFERENCE);
        return runHogFeatures(in, m, b, *params, checked(features));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuHOGCells(vx_context context, vx_image input, vx_int32 cell_width, vx_int32 cell_height, vx_int32 num_bins,
                             vx_tensor magnitudes, vx_tensor bins)
{
    return runImmediate(vxuTvkHOGCells, context, input, cell_width, cell_height, num_bins, magnitudes, bins);
}

VX_API vx_node vxHOGCellsNode(vx_graph graph, vx_image input, vx_int32 cell_width, vx_int32 cell_height, vx_int32 num_bins,
                              vx_tensor magnitudes, vx_tensor bins)
{
    // The order has to be that of the parameter table, because the validator fetches the arguments
    // by index.
    return makeNode(graph, g_kernelHogCells, {input, cell_width, cell_height, num_bins, magnitudes, bins});
}

VX_API vx_status vxuHOGFeatures(vx_context context, vx_image input, vx_tensor magnitudes, vx_tensor bins,
                                const vx_hog_t* params, vx_size hog_param_size, vx_tensor features)
{
    return runImmediate(vxuTvkHOGFeatures, context, input, magnitudes, bins, params, hog_param_size, features);
}

VX_API vx_node vxHOGFeaturesNode(vx_graph graph, vx_image input, vx_tensor magnitudes, vx_tensor bins, const vx_hog_t* params,
                                 vx_size hog_param_size, vx_tensor features)
{
    // The fields are read to build the list below, so null has to be turned away first.
    if (!params) return nullptr;
    const vx_hog_t& p = *params;
    // The struct is spread over parameters 3 to 12, and settingsOf puts it together again when the
    // node is checked or run.
    return makeNode(graph, g_kernelhogFeatures,
                    {input, magnitudes, bins, p.cell_width, p.cell_height, p.block_width, p.block_height, p.block_stride,
                     p.num_bins, p.window_width, p.window_height, p.window_stride, p.threshold, hog_param_size, features});
}
