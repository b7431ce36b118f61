// Depth images: from the raw output of a sensor to metres, to another camera, and to points in space.
#include "vision/core/loops.h"
#include "vision/core/point.h"
#include "vision/core/scratch.h"
#include "vision/reference/geometry/vector.h"
#include "vision/reference/mathematics/math.h"

using namespace zel;

constexpr f32 nothing = -10000; // where there is no depth
constexpr f32 log2OfE = 1.442695f;

extern "C" zelStatus zelUndistortDisparityConvertDepthf32C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                           const u8* mask, u32 maskStride, const f32* pixelDistortion,
                                                           u32 pixelDistortionStride, s32 convertDepth,
                                                           const f32* imageDistortion, const f32* depthParam, f32* dst,
                                                           u32 dstStride)
{
    const auto run = [&](auto depthOf) {
        eachPixel(
            srcWidth, srcHeight, Plane<f32>{dst, dstStride},
            [=, a = imageDistortion[0], b = imageDistortion[1]](f32 disparity, f32 distortion, u8 valid) {
                const f32 result = depthOf(disparity + distortion * roughPowerOfTwo((a - b * disparity) * log2OfE));
                return valid ? result : 0;
            },
            Plane<const f32>{src, srcStride}, Plane<const f32>{pixelDistortion, pixelDistortionStride},
            Plane<const u8>{mask, maskStride});
    };
    if (convertDepth) run([a = depthParam[0], b = depthParam[1]](f32 disparity) { return 1 / (b + a * disparity); });
    else run([](f32 disparity) { return disparity; });
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelUndistortDisparityConvertDepthf32C, zelUndistortDisparityConvertDepthf32V)

/// The product of a matrix and (x, y, 1).
static Vector<f32> rayOf(const f32* matrix, f32 x, f32 y)
{
    const auto along = [=](const f32* row) { return row[0] * x + row[1] * y + row[2]; };
    return {along(matrix), along(matrix + 3), along(matrix + 6)};
}

/// Places count as whole pixels if they miss them by less than rounding may make of it, in pixels.
constexpr f32 nearlyWhole = 0.001f;

/// From this share of the nearest depth in a pixel on, a point lies behind it. Nearer ones are of the same surface.
constexpr f32 behind = 1.05f;

/// How many pixels of the other camera lie between points of the same depth that are neighbours in the depth image, but at
/// least 1. Both focal lengths are in pixels, and one is inverted.
static f32 stepBetween(f32 focalLength, f32 inverseFocalLength)
{
    return std::max(1.f, std::abs(focalLength * inverseFocalLength));
}

/// Depths as the other camera sees them, each still at its own place. Of points that hide each other there, only those on the
/// nearest surface count.
extern "C" zelStatus zelRegisterDepthImagef32C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const f32* Kdinv,
                                               const f32* Kc, const f32* Rd2c, const f32* Td2c, f32* dst, u32 dstStride)
{
    const std::size_t size = std::size_t{srcWidth} * srcHeight;
    if (size >= UINT32_MAX) return ZELVI_ERROR_NO_MEMORY; // places have 32 bits
    const Scratch<f32> nearest(size + 1);                 // the least depth in each pixel of the other camera
    const Scratch<u32> places(size);                      // the pixel of each point
    const u32 unseen = u32(size);                         // one more, for the points that the other camera doesn't see
    if (!nearest || !places) return ZELVI_ERROR_NO_MEMORY;
    std::fill_n(nearest.data(), size + 1, std::numeric_limits<f32>::infinity());

    f32 turn[9], camera[9]; // copies, so that the compiler knows that they stay the same
    std::copy_n(Kc, 9, camera);
    for (int i = 0; i < 9; ++i) {
        const f32 *const row = Rd2c + i / 3 * 3, *const column = Kdinv + i % 3;
        turn[i] = row[0] * column[0] + row[1] * column[3] + row[2] * column[6];
    }
    const Vector<f32> shift{Td2c[0], Td2c[1], Td2c[2]};
    const f32 width = f32(srcWidth), height = f32(srcHeight);
    // Where these steps are longer than a pixel, hidden points would shine through the gaps between nearer ones. So points are
    // compared in pixels as large as a step.
    const f32 across = 1 / stepBetween(Kc[0] / Kc[8], Kdinv[0] / Kdinv[8]);
    const f32 down = 1 / stepBetween(Kc[4] / Kc[8], Kdinv[4] / Kdinv[8]);
    for (u32 y = 0; y < srcHeight; ++y) {
        const f32* const depths = Plane{src, srcStride}.row(y);
        f32* const results = Plane{dst, dstStride}.row(y);
        u32* const seenAt = places.data() + std::size_t{y} * srcWidth;
        forEach(srcWidth, [=](std::size_t x) {
            const Vector<f32> point = rayOf(turn, f32(s32(x)), f32(y)) * depths[x] + shift;
            const auto along = [&](const f32* row) { return row[0] * point.x + row[1] * point.y + row[2] * point.z; };
            const auto numberOr0 = [](f32 value) { return value == value ? value : 0; };
            const f32 w = along(camera + 6);
            const f32 u = numberOr0(along(camera) / w) + nearlyWhole, v = numberOr0(along(camera + 3) / w) + nearlyWhole;
            constexpr f32 start = -1 + 2 * nearlyWhole; // from there to 0 lies the first pixel
            const bool isInside = (u > start) & (v > start) & (u < width) & (v < height);
            const bool isSeen = isInside & (depths[x] > 0) & (point.z > 0);
            seenAt[x] = isSeen ? u32(s32(v * down)) * srcWidth + u32(s32(u * across)) : unseen;
            results[x] = isSeen ? point.z : nothing;
        });
        for (std::size_t x = 0; x < srcWidth; ++x) nearest[seenAt[x]] = std::min(nearest[seenAt[x]], results[x]);
    }
    for (u32 y = 0; y < srcHeight; ++y) {
        f32* const results = Plane{dst, dstStride}.row(y);
        const u32* const seenAt = places.data() + std::size_t{y} * srcWidth;
        forEach(srcWidth, [=, least = nearest.data()](std::size_t x) {
            results[x] = results[x] < least[seenAt[x]] * behind ? results[x] : nothing;
        });
    }
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelRegisterDepthImagef32C, zelRegisterDepthImagef32V)

extern "C" zelStatus zelConvertDepthImageToPointCloudf32C(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                                          const f32* Kdinv, f32* dst, u32 dstStride)
{
    f32 matrix[9]; // a copy, so that the compiler knows that it stays the same
    std::copy_n(Kdinv, 9, matrix);
    for (u32 y = 0; y < srcHeight; ++y)
        [&](const f32* depths, f32* points) {
            forEach(srcWidth, [=](std::size_t x) {
                const Vector<f32> point = rayOf(matrix, f32(s32(x)), f32(y)) * depths[x];
                const bool none = depths[x] <= 0;
                points[3 * x] = none ? nothing : point.x;
                points[3 * x + 1] = none ? nothing : point.y;
                points[3 * x + 2] = none ? nothing : point.z;
            });
        }(Plane{src, srcStride}.row(y), Plane{dst, dstStride}.row(y));
    return ZELVI_SUCCESS;
}
ZEL_SAME(zelConvertDepthImageToPointCloudf32C, zelConvertDepthImageToPointCloudf32V)
