// Harris responses in floats: as an image, and its corners.
#include "vision/core/loops.h"
#include "vision/core/scratch.h"
#include "vision/reference/features/corners.h"
#include "vision/reference/filters/filters.h"

using namespace zel;

/// The slopes of 7 x 7 pixels need more than 16 bits.
static void derive(Plane<const u8> src, u32 width, u32 height, u32, s32* dx, s32* dy)
{
    const u32 stride = sizeof(s32) * width;
    filter<WideSobelX7>(src, width, height, Plane{dx, stride}, ZELVI_BORDER_REPLICATE);
    filter<WideSobelY7>(src, width, height, Plane{dy, stride}, ZELVI_BORDER_REPLICATE);
}
static void derive(Plane<const u8> src, u32 width, u32 height, u32 aperture, s16* dx, s16* dy)
{
    const auto sobel = aperture == 3 ? zelFilterSobel3x3u8s16V : zelFilterSobel5x5u8s16V;
    sobel(src.data, width, height, src.stride, dx, dy, sizeof(s16) * width, ZELVI_BORDER_REPLICATE, 0);
}

/// From the gradients' products, averaged over blocks. `Product` holds the product of two slopes.
template <class Slope, class Product>
static zelStatus respond(Plane<const u8> src, u32 width, u32 height, Plane<f32> responses, f32 sensitivity, u32 aperture,
                         u32 blockSize)
{
    const std::size_t size = std::size_t(width) * height;
    const Scratch<Slope> gradients(2 * size);
    const Scratch<f32> products(3 * size);
    if (!gradients || !products) return ZELVI_ERROR_NO_MEMORY;
    Slope *const dx = gradients.data(), *const dy = dx + size;
    derive(src, width, height, aperture, dx, dy);

    f32 *const xx = products.data(), *const yy = xx + size, *const xy = yy + size;
    const f32 scale = 1 / (f32(1 << (aperture - 1)) * f32(blockSize) * 255);
    forEach(size, [=](std::size_t i) {
        const Product x = dx[i], y = dy[i];
        xx[i] = scale * f32(x * x);
        yy[i] = scale * f32(y * y);
        xy[i] = scale * f32(x * y);
    });
    const u32 stride = sizeof(f32) * width;
    const MemoryWatch memory;
    for (f32* const plane : {xx, yy, xy}) zelBoxFilterNxNf32V(plane, width, height, stride, blockSize, plane, stride);
    if (memory.sawRefusal()) return ZELVI_ERROR_NO_MEMORY;

    for (std::size_t y = 0; y < height; ++y)
        forEach(width, [=, out = responses.row(y), first = y * width](std::size_t x) {
            const f32 a = xx[first + x], b = yy[first + x], c = xy[first + x], trace = a + b;
            out[x] = (a * b - c * c) - trace * trace * sensitivity;
        });
    return ZELVI_SUCCESS;
}

/// Brings all responses into the range from 0 to 255.
static zelStatus normalize(Plane<f32> responses, u32 width, u32 height)
{
    f32 least, most;
    u32 places[4];
    const zelStatus status = zelMinMaxLocf32V(responses.data, width, height, responses.stride, &least, &most, places,
                                              places + 1, places + 2, places + 3);
    if (status != ZELVI_SUCCESS) return status;
    const f32 range = most - least, factor = range > 0x1p-52f ? 1 / range * 255 : 0;
    for (std::size_t y = 0; y < height; ++y)
        forEach(width, [=, out = responses.row(y)](std::size_t x) { out[x] = out[x] * factor - least * factor; });
    return ZELVI_SUCCESS;
}

/// Whether none of the responses around a pixel is larger.
static bool isPeak(Plane<f32> responses, std::size_t width, std::size_t height, std::size_t x, std::size_t y,
                   std::size_t radius)
{
    const f32 value = responses.row(y)[x];
    const std::size_t left = x - std::min(x, radius), right = std::min(width, x + radius + 1);
    for (std::size_t v = y - std::min(y, radius); v < std::min(height, y + radius + 1); ++v) {
        const f32* const row = responses.row(v);
        if (std::any_of(row + left, row + right, [=](f32 other) { return other > value; })) return false;
    }
    return true;
}

extern "C" zelStatus zelCornerHarrisScoreu8C(const u8* src, u32 width, u32 height, u32 srcStride, f32* response, u32 respStride,
                                             u32* corners, u32 capacity, u32* count, f32 threshold, f32 sensitivity,
                                             u32 aperture, u32 blockSize, u32 suppress, f32 window, u32 normalized)
{
    if ((aperture != 3 && aperture != 5 && aperture != 7) || !blockSize || blockSize > std::min(width, height) ||
        respStride < sizeof(f32) * width)
        return ZELVI_ERROR_BAD_PARAMETER;
    const Plane responses{response, respStride};
    const auto respondTo = aperture == 7 ? respond<s32, s64> : respond<s16, s32>;
    zelStatus status = respondTo({src, srcStride}, width, height, responses, sensitivity, aperture, blockSize);
    if (status == ZELVI_SUCCESS && normalized) status = normalize(responses, width, height);
    if (status != ZELVI_SUCCESS) return status;

    const Scratch<u8> marks(width);
    if (!marks) return ZELVI_ERROR_NO_MEMORY;
    CornerList list(corners, capacity, count);
    const std::size_t radius = toInt<u32>(window) / 2;
    bool more = capacity;
    for (std::size_t y = 0; more && y < height; ++y) {
        const f32* const row = responses.row(y);
        forEach(width, [=, marks = marks.data()](std::size_t x) { marks[x] = row[x] > threshold ? possibleCorner : 0; });
        forMarked(marks.data(), width, [&](std::size_t x) {
            if (!more || (suppress && !(row[x] >= 0 && isPeak(responses, width, height, x, y, radius)))) return;
            more = list.add(x, y);
        });
    }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelCornerHarrisScoreu8C, zelCornerHarrisScoreu8V)
