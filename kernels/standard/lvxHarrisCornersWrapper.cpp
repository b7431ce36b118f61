// Harris corners: places around which the brightness changes in all directions, not too close to each other.
#include "kernels/kernel_frame.h"
#include "openvx-dsp/functions.h"
#include "vision/reference/filters/filters.h"
#include "vision/reference/mathematics/math.h"
#include <functional>

ZEL_API f32 InvSqrt(f32 x) { return zel::root(x); }
ZEL_API f32 hdnSqrt(f32 x) { return zel::root(x); }

namespace tvk::openvx {

namespace {

struct HarrisSettings {
    f32 sensitivity, threshold, minDistance;
    s32 gradientSize, blockSize;
};

struct Corner {
    s32 x, y;
    f32 strength;
};

// ---- Responses -------------------------------------------------------------------------------

/// (y, dx, dy): writes the gradients of a row where their window lies inside the image. Elsewhere they count as 0.
using Gradients = std::function<void(std::size_t, s32*, s32*)>;

/// How much each pixel is a corner: det - sensitivity * trace^2 of the gradients' products, added up in the block around it.
///
/// respond() is the definition. It adds scaled products, which are rounded. Sums of whole numbers, which run along with the
/// rows, give nearly the same for far less work, and so mostly the same float. Where that isn't sure, respond() decides.
class HarrisResponses {
public:
    HarrisResponses(std::size_t width, std::size_t height, const HarrisSettings& settings, const Gradients& gradients)
        : frame(std::size_t(settings.blockSize) / 2 * 2 + 1), width_(width), height_(height),
          radius_(std::size_t(settings.blockSize) / 2), gradientRadius_(std::size_t(settings.gradientSize) / 2),
          scale_(1 / (f64(1 << (settings.gradientSize - 1)) * settings.blockSize * 255.0)), sensitivity_(settings.sensitivity),
          gradients_(gradients), next_(radius_ + 1), gradientRows_((frame + 1) * 2 * width), columns_(3 * width),
          sums_(3 * (width + 1)), marks_(width)
    {
        if (!*this) return;
        std::fill_n(gradientRows_.data(), (frame + 1) * 2 * width, 0);
        std::fill_n(columns_.data(), 3 * width, 0);
    }
    explicit operator bool() const { return gradientRows_ && columns_ && sums_ && marks_; }

    /// Writes the responses of a row. The rows have to be asked for from the top.
    void write(std::size_t y, f32* responses)
    {
        for (; next_ <= y + radius_; ++next_) moveDown(next_);
        addUpColumns();
        // Either way the result is this close to the true one: n + 16 roundings of the squared trace, for n products.
        const f64 products = f64(frame) * f64(frame), area = scale_ * scale_, scale = area * area;
        const f64 error = (products + 16) * (1 + 2 * std::abs(sensitivity_)) * std::numeric_limits<f64>::epsilon() * scale;
        const auto estimate = [=, k = sensitivity_, size = frame, sums = sums_.data(), pitch = width_ + 1,
                               marks = marks_.data(), out = responses + frame](std::size_t i) {
            const s64* const first = sums + i + size / 2 + 1; // of the block's columns
            const auto sum = [=](std::size_t plane) { return f64(first[plane * pitch + size] - first[plane * pitch]); };
            const f64 xx = sum(0), yy = sum(1), xy = sum(2), square = (xx + yy) * (xx + yy);
            const f64 response = scale * ((xx * yy - xy * xy) - k * square), doubt = error * square;
            out[i] = f32(response - doubt);
            marks[i] = out[i] != f32(response + doubt);
        };
        zel::forEach(width_ - 2 * frame, estimate);
        zel::forMarked(marks_.data(), width_ - 2 * frame, [&](std::size_t i) { responses[frame + i] = respond(frame + i, y); });
    }

    const std::size_t frame; // the side of a block, and how many pixels at each edge have no response

private:
    s32* gradientsOf(std::size_t y) const { return &gradientRows_[y % (frame + 1) * 2 * width_]; }

    f32 respond(std::size_t x, std::size_t y) const
    {
        f64 xx = 0, yy = 0, xy = 0;
        for (std::size_t v = y - radius_; v <= y + radius_; ++v)
            for (std::size_t u = x - radius_; u <= x + radius_; ++u) {
                const f64 dx = gradientsOf(v)[u], dy = gradientsOf(v)[width_ + u];
                xx += scale_ * (scale_ * dx * dx);
                yy += scale_ * (scale_ * dy * dy);
                xy += scale_ * (scale_ * dx * dy);
            }
        const f64 trace = xx + yy;
        return f32((xx * yy - xy * xy) - sensitivity_ * (trace * trace));
    }

    /// Adds the products of row y to the columns, and takes away those of the row that leaves the block.
    void moveDown(std::size_t y)
    {
        s32 *const dx = gradientsOf(y), *const dy = dx + width_;
        if (y >= gradientRadius_ && y + gradientRadius_ < height_) gradients_(y, dx, dy);
        else std::fill_n(dx, 2 * width_, 0);
        zel::forEach(width_, [=, xx = columns_.data(), yy = columns_.data() + width_, xy = columns_.data() + 2 * width_,
                              oldX = gradientsOf(y + 1), oldY = gradientsOf(y + 1) + width_](std::size_t i) {
            const s32 x = dx[i], y = dy[i], u = oldX[i], v = oldY[i];
            xx[i] += s64(x + u) * (x - u); // x * x - u * u
            yy[i] += s64(y + v) * (y - v);
            xy[i] += s64(x) * y - s64(u) * v;
        });
    }

    /// Writes the sums of all columns left of each one. A sum that leaves its range comes back when another is taken away.
    void addUpColumns()
    {
        const std::size_t count = width_;
        for (std::size_t plane = 0; plane < 3; ++plane) {
            const s64* const columns = columns_.data() + plane * count;
            s64* const sums = sums_.data() + plane * (count + 1);
            s64 sum = 0;
#pragma GCC unroll 8
            for (std::size_t x = 0; x < count; ++x) {
                sums[x] = sum;
                sum += columns[x];
            }
            sums[count] = sum;
        }
    }

    const std::size_t width_, height_, radius_, gradientRadius_;
    const f64 scale_, sensitivity_;
    const Gradients& gradients_;
    std::size_t next_;                // the first row whose products have not been added
    const Scratch<s32> gradientRows_; // for the rows of a block and the one above: all dx, then all dy
    const Scratch<s64> columns_;      // sums of dx * dx, then of dy * dy, then of dx * dy, for the rows of a block
    const Scratch<s64> sums_;
    const Scratch<u8> marks_;
};

} // namespace

/// Lists the pixels that are stronger than their neighbours, the last one of equals.
static zelStatus findCandidates(std::size_t width, std::size_t height, const HarrisSettings& settings,
                                const Gradients& gradients, Corner* candidates, std::size_t* count)
{
    HarrisResponses responses(width, height, settings, gradients);
    const std::size_t frame = responses.frame, edge = frame / 2 + 1; // of the pixels that are compared
    const Scratch<f32> rows(3 * width);
    const Scratch<u8> marks(width);
    if (!responses || !rows || !marks) return ZELVI_ERROR_NO_MEMORY;
    std::fill_n(rows.data(), 3 * width, 0.0f);
    f32 *above = rows.data(), *here = above + width, *below = here + width;

    for (std::size_t y = edge; y + edge <= height; ++y) { // the responses of row y, then the candidates above it
        std::fill_n(below, width, 0.0f);
        if (y >= frame && y + frame < height) responses.write(y, below);
        if (y > edge) {
            const auto mark = [=, threshold = settings.threshold, m = marks.data()](std::size_t i) {
                const f32 *const a = above + edge + i, *const h = here + edge + i, *const b = below + edge + i, r = *h;
                m[i] = (r >= threshold) & (r >= a[-1]) & (r >= a[0]) & (r >= a[1]) & (r >= h[-1]) & (r > h[1]) & (r > b[-1]) &
                       (r > b[0]) & (r > b[1]);
            };
            zel::forEach(width - 2 * edge, mark);
            zel::forMarked(marks.data(), width - 2 * edge,
                           [&](std::size_t i) { candidates[(*count)++] = {s32(edge + i), s32(y - 1), here[edge + i]}; });
        }
        std::swap(above, here);
        std::swap(here, below);
    }
    return ZELVI_SUCCESS;
}

// ---- Corners ---------------------------------------------------------------------------------

/// Corners from `first` to `last`, of which none is weaker than `weakest`.
struct Unsorted {
    s64 first, last;
    f32 weakest;

    s64 size() const { return last - first + 1; }
};

/// Moves the corners that are weaker than the middle one behind it, and the others before it. Returns its new place.
static s64 partition(Corner* corners, const Unsorted& part)
{
    std::swap(corners[part.first], corners[(part.first + part.last) / 2]);
    const f32 pivot = corners[part.first].strength;
    const bool noneIsWeaker = pivot == part.weakest; // so equal corners, as of a chessboard, take one step each
    s64 i = part.first + 1, j = part.last;
    while (!noneIsWeaker && i <= j) {
        while (i <= part.last && corners[i].strength >= pivot) ++i;
        while (corners[j].strength < pivot) --j; // ends at the pivot
        if (i < j) std::swap(corners[i], corners[j]);
    }
    std::swap(corners[part.first], corners[j]);
    return j;
}

/// The strongest first. Of equal corners near to each other only the first will stay, so each step matters.
static void sortByStrength(Corner* corners, Unsorted part)
{
    while (part.size() > 1) {
        const s64 pivot = partition(corners, part);
        Unsorted one = {part.first, pivot - 1, corners[pivot].strength}, other = {pivot + 1, part.last, part.weakest};
        if (one.size() > other.size()) std::swap(one, other);
        sortByStrength(corners, one);
        part = other; // the larger one goes on here, so that the calls don't nest deeply
    }
}

/// Drops corners that lie too near to a stronger one, and those that are not above 0.
static zelStatus spread(std::size_t width, std::size_t height, f32 minDistance, Corner* corners, std::size_t* count)
{
    const s64 radius = std::max(toInt(minDistance), 1);
    const s64 rows = std::min<s64>(radius, s64(height)), columns = std::min<s64>(radius, s64(width));
    const Scratch<s64> reach(std::size_t(rows) + 1); // how far to each side it is too near, so many rows away; -1: nowhere
    const Scratch<u8> kept(width * height);
    if (!reach || !kept) return ZELVI_ERROR_NO_MEMORY;
    for (s64 y = 0; y <= rows; ++y) {
        s64 x = 0;
        while (x <= columns && zel::root(f32(x * x + y * y)) < minDistance) ++x;
        reach[std::size_t(y)] = x - 1;
    }
    std::fill_n(kept.data(), width * height, 0);

    const auto isCrowded = [&](const Corner& corner) {
        for (s64 y = std::max<s64>(corner.y - rows, 0); y <= std::min(corner.y + rows, s64(height) - 1); ++y) {
            const s64 distance = reach[std::size_t(std::abs(y - corner.y))];
            const s64 left = std::max<s64>(corner.x - distance, 0), right = std::min(corner.x + distance, s64(width) - 1);
            const u8* const first = &kept[std::size_t(y) * width + std::size_t(left)];
            if (distance >= 0 && std::memchr(first, 1, std::size_t(right - left + 1))) return true;
        }
        return false;
    };
    std::size_t keptCount = 0;
    for (std::size_t i = 0; i < *count && corners[i].strength > 0; ++i)
        if (const Corner corner = corners[i]; !isCrowded(corner)) {
            kept[std::size_t(corner.y) * width + std::size_t(corner.x)] = 1;
            corners[keptCount++] = corner;
        }
    *count = keptCount;
    return ZELVI_SUCCESS;
}

/// Writes the strongest corners for which there is room, in raster order.
static zelStatus findCorners(std::size_t width, std::size_t height, const HarrisSettings& settings, const Gradients& gradients,
                             u64 capacity, vx_keypoint_t* corners, u64* numCorners)
{
    const Scratch<Corner> found(width / 2 * (height / 2)); // no two are neighbours
    if (!found) return ZELVI_ERROR_NO_MEMORY;
    std::size_t count = 0;
    if (const zelStatus status = findCandidates(width, height, settings, gradients, found.data(), &count)) return status;
    sortByStrength(found.data(), {0, s64(count) - 1, settings.threshold});
    if (const zelStatus status = spread(width, height, settings.minDistance, found.data(), &count)) return status;
    count = std::size_t(std::min<u64>(count, capacity));
    std::sort(found.data(), found.data() + count,
              [](const Corner& a, const Corner& b) { return std::pair(a.y, a.x) < std::pair(b.y, b.x); });
    *numCorners = count;
    for (std::size_t i = 0; i < count; ++i)
        corners[i] = {.x = found[i].x,
                      .y = found[i].y,
                      .strength = found[i].strength,
                      .scale = 0,
                      .orientation = 0,
                      .tracking_status = 1,
                      .error = 0};
    return ZELVI_SUCCESS;
}

// ---- Implementation functions ----------------------------------------------------------------

static s32 exact(s32 sum) { return sum; }

template <auto smooth, auto slope> static auto gradientsOf(Plane<const u8> src, std::size_t width, std::size_t height)
{
    return [=](std::size_t y, s32* dx, s32* dy) {
        constexpr std::size_t radius = smooth.size() / 2;
        const zel::Area row = {radius, y, width - radius, y + 1};
        const auto write = [&]<class Filter>(Filter, s32* to) {
            zel::filterArea<Filter>(row, src, width, height, Plane<s32>{to, 0}, ZELVI_BORDER_UNDEFINED, u8(0));
        };
        write(zel::Weighted<smooth, slope, s32, exact>(), dx);
        write(zel::Weighted<slope, smooth, s32, exact>(), dy);
    };
}

/// Copies of the gradients that the DSP has made, from the first complete window on.
static auto copiesOf(const s32* dx, const s32* dy, std::size_t pitch, std::size_t width, std::size_t radius)
{
    return [=](std::size_t y, s32* toX, s32* toY) {
        const std::size_t start = (y - radius) * pitch, count = width - 2 * radius;
        std::copy_n(dx + start, count, toX + radius);
        std::copy_n(dy + start, count, toY + radius);
    };
}

static zelStatus detect(contextMode mode, Plane<const u8> src, u32 pixelStride, u32 width, u32 height,
                        const HarrisSettings& settings, u64 capacity, vx_keypoint_t* corners, u64* numCorners)
{
    const s32 size = settings.gradientSize, block = settings.blockSize;
    if ((size != 3 && size != 5 && size != 7) || block < 1) return ZELVI_ERROR_BAD_PARAMETER;
    *numCorners = 0;
    if (std::min(width, height) <= 2 * std::max(block / 2 * s64(2) + 1, s64(size / 2))) return ZELVI_SUCCESS;
    const auto find = [&](const auto& gradients) { // by reference, as a copy may need memory that isn't there
        return findCorners(width, height, settings, std::ref(gradients), capacity, corners, numCorners);
    };
    if (mode == modeDsp) {
        // Room for both gradients with a frame around them: in rows of a multiple of 128 values, a multiple of 4 rows.
        const std::size_t pitch = (width + std::size_t(127)) / 128 * 128;
        const std::size_t rows = (height + std::size_t(size) + 3) / 4 * 4;
        const Scratch<s32> planes(2 * pitch * rows);
        if (!planes) return ZELVI_ERROR_NO_MEMORY;
        s32 *const dx = planes.data() + std::size_t(size / 2) * (pitch + 1), *const dy = dx + pitch * rows;
        const u32 status =
            zelHarrisCornersQ(src.data, width, height, s32(src.stride), pixelStride, u32(size), s32(4 * pitch), dx, dy);
        return status ? zelStatus(status) : find(copiesOf(dx, dy, pitch, width, std::size_t(size / 2)));
    }
    const Scratch<u8> packed(pixelStride == 1 ? 0 : std::size_t(width) * height);
    if (!packed) return ZELVI_ERROR_NO_MEMORY;
    if (pixelStride != 1) {
        for (std::size_t y = 0; y < height; ++y)
            for (std::size_t x = 0; x < width; ++x) packed[y * width + x] = src.row(y)[x * pixelStride];
        src = {packed.data(), width};
    }
    if (size == 3) return find(gradientsOf<zel::smooth3, zel::slope3>(src, width, height));
    if (size == 5) return find(gradientsOf<zel::smooth5, zel::slope5>(src, width, height));
    return find(gradientsOf<zel::smooth7, zel::slope7>(src, width, height));
}

ZEL_API zelStatus hdnCornerHarrisScoreu8(const u8* src, u32 width, u32 height, u32 srcStride, u32 pixelStride, f32 sensitivity,
                                         f32 threshold, f32 minDistance, s32 gradientSize, s32 blockSize, u64 capacity,
                                         vx_keypoint_t* corners, u64* numCorners)
{
    return detect(modeCpu, {src, srcStride}, pixelStride, width, height,
                  {sensitivity, threshold, minDistance, gradientSize, blockSize}, capacity, corners, numCorners);
}

ZEL_API u32 harriscornersu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 pixelStride,
                            f32 sensitivity, f32 threshold, f32 minDistance, s32 gradientSize, s32 blockSize, u64 capacity,
                            vx_keypoint_t* corners, u64* numCorners)
{
    if (!src || !corners || !numCorners) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return detect(mode, {src, srcStride}, pixelStride, width, height,
                  {sensitivity, threshold, minDistance, gradientSize, blockSize}, capacity, corners, numCorners);
}

// ---- The kernel ------------------------------------------------------------------------------

static void checkDistance(f32 distance) { require(distance >= 0 && distance <= 30); }
static void checkSettings(const HarrisSettings& settings)
{
    const auto isSize = [](s32 size) { return size == 3 || size == 5 || size == 7; };
    checkDistance(settings.minDistance);
    require(settings.sensitivity >= 0.04f && settings.sensitivity < 0.150001f);
    require(isSize(settings.gradientSize) && isSize(settings.blockSize));
}

static vx_status runHarrisCorners(contextMode mode, const Image& in, const HarrisSettings& settings, Array& corners,
                                  Scalar* count)
{
    const auto s = view<u8>(in, in.width, in.height);
    const auto find = [&](contextMode m, vx_keypoint_t* first, u32 capacity, u32* found) {
        u64 number = 0;
        const u32 status =
            harriscornersu8(m, s.data, in.width, in.height, s.stride, 1, settings.sensitivity, settings.threshold,
                            settings.minDistance, settings.gradientSize, settings.blockSize, capacity, first, &number);
        *found = u32(number);
        return status;
    };
    return fillArray<vx_keypoint_t>(dspIfMultiplesOf8(mode, {in.width}), corners, count, find);
}

static HarrisSettings settingsOf(const Arguments& args)
{
    const HarrisSettings settings = {.sensitivity = args.value<f32>(3),
                                     .threshold = args.value<f32>(1),
                                     .minDistance = args.value<f32>(2),
                                     .gradientSize = args.value<s32>(4),
                                     .blockSize = args.value<s32>(5)};
    checkSettings(settings);
    return settings;
}

static vx_status harrisCornersAll(contextMode mode, const Arguments& args)
{
    return runHarrisCorners(mode, args.get<Image>(0), settingsOf(args), args.get<Array>(6), args.find<Scalar>(7));
}

static void harrisCornersInputValidator(const Arguments& args) { settingsOf(args); }

extern constinit const StockKernelNative g_kernelHarrisCorners{
    .name = "org.khronos.openvx.harris_corners",
    .enumeration = VX_KERNEL_HARRIS_CORNERS,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // strength
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // least distance
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // sensitivity
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},   // side of the gradients' window
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},   // side of the block around a corner
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_KEYPOINT},
            {7, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE, VX_PARAMETER_STATE_OPTIONAL},
        },
    .run = harrisCornersAll,
    .checkInputs = harrisCornersInputValidator,
};

VX_EXPORT vx_status vxuTvkHarrisCorners(contextMode mode, vx_context, vx_image input, vx_scalar strength, vx_scalar distance,
                                        vx_scalar sensitivity, vx_int32 gradientSize, vx_int32 blockSize, vx_array corners,
                                        vx_scalar count)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        const auto real = [](vx_scalar scalar) {
            return checked(scalar, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS).getValue<f32>();
        };
        const f32 threshold = real(strength), minDistance = real(distance);
        checkDistance(minDistance);
        const HarrisSettings settings = {real(sensitivity), threshold, minDistance, gradientSize, blockSize};
        checkSettings(settings);
        Array& found = checked(corners);
        found.itemCount = 0;
        return runHarrisCorners(mode, in, settings, found, &checked(count));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuHarrisCorners(vx_context context, vx_image input, vx_scalar strength_thresh, vx_scalar min_distance,
                                  vx_scalar sensitivity, vx_int32 gradient_size, vx_int32 block_size, vx_array corners,
                                  vx_scalar num_corners)
{
    return runImmediate(vxuTvkHarrisCorners, context, input, strength_thresh, min_distance, sensitivity, gradient_size,
                        block_size, corners, num_corners);
}

VX_API vx_node vxHarrisCornersNode(vx_graph graph, vx_image input, vx_scalar strength_thresh, vx_scalar min_distance,
                                   vx_scalar sensitivity, vx_int32 gradient_size, vx_int32 block_size, vx_array corners,
                                   vx_scalar num_corners)
{
    return makeNode(graph, g_kernelHarrisCorners,
                    {input, strength_thresh, min_distance, sensitivity, gradient_size, block_size, corners, num_corners});
}
