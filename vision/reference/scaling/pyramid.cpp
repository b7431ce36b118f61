// Pyramids: tables of images, each smaller than the one before.
#include "vision/reference/scaling/pyramid.h"
#include "platform/log.h"
#include "vision/core/internal.h"
#include "vision/core/scratch.h"
#include "vision/reference/scaling/halving.h"
#include "zel/zel.h"

using namespace zel;

// Allocates, fills and frees tables of image levels, and makes tables of horizontal and vertical
// slopes from them. Allocation writes sizes and memory into the table; creation then makes level 0
// from the source and derives the others in ascending order, since a level is computed from the
// one before. The table is the only state these steps share, so memory has to be in place before
// creation or slopes run. Level 0 may be the caller's own image, which is why allocation and
// release can start at level 1. The limit of 32 levels keeps shifts by a level number within a
// u32.
static constexpr u32 mostLevels = 32;

/// Levels exist with and without a stride.
static void describe(zelPyramidLevel& level, void* pixels, u32 width, u32 height, u32) { level = {pixels, width, height}; }
static void describe(zelPyramidLevel_v2& level, void* pixels, u32 width, u32 height, u32 stride)
{
    level = {pixels, width, height, stride};
}

// ---- Memory ----------------------------------------------------------------------------------

template <class Level> static void release(Level* levels, u32 count, u32 first)
{
    // With `first` at or past `count` nothing happens. Pointers become null, so a second release
    // of the same table doesn't free the same memory twice.
    for (u32 i = first; i < count; ++i) {
        zelMemFree(levels[i].ptr);
        levels[i].ptr = nullptr;
    }
}
// Pass 1 as `startLevel` when level 0 is the source image itself, as creation leaves it when it
// borrows the source. Otherwise the caller's image would be freed here.
extern "C" void zelPyramidDeleteC(zelPyramidLevel* pyramid, u32 numLevels, u32 startLevel)
{
    release(pyramid, numLevels, startLevel);
}
extern "C" void zelPyramidDelete_v2C(zelPyramidLevel_v2* pyramid, u32 numLevels, u32 startLevel)
{
    release(pyramid, numLevels, startLevel);
}

struct Extent {
    u32 width, height;
    // Bytes from row to row, in 64 bits so that a product too large for the table is still seen as
    // such.
    u64 stride;
};

/// Gives memory to the levels from `first` on, of the extents that extentOf(i) tells. If there is too little, none keeps any.
template <class Level> static bool allocate(Level* levels, u32 count, u32 first, auto extentOf)
{
    // All pointers are cleared before the first allocation, because a failure releases the whole
    // range, including levels that were not reached yet and may hold garbage.
    for (u32 i = first; i < count; ++i) levels[i].ptr = nullptr;
    for (u32 i = first; i < count; ++i) {
        const auto [width, height, stride] = extentOf(i);
        // The stride is tested first: once it fits 32 bits, its product with a 32-bit height can't
        // overflow 64. At one byte per pixel, 70000 x 70000 needs 4900000000 bytes and is refused.
        const bool possible = stride <= UINT32_MAX && stride * height <= UINT32_MAX;
        // Sizes are stored level by level, as extentOf may read those of earlier levels to find
        // the next.
        describe(levels[i], possible ? zelMemAlloc(u32(stride * height), 16) : nullptr, width, height, u32(stride));
        if (!levels[i].ptr) {
            release(levels, count, first);
            return false;
        }
    }
    return true;
}

extern "C" s32 zelPyramidAllocateC(zelPyramidLevel* pyramid, u32 baseWidth, u32 baseHeight, u32 bytesPerPixel, u32 numLevels,
                                   s32 allocateBase)
{
    if (numLevels == 0 || numLevels > mostLevels) return -1;
    // Shifting rounds down: a base 5 wide gives 2, then 1, then 0. Without `allocateBase`, level 0
    // isn't touched at all, not even its size.
    const auto extentOf = [=](u32 i) { return Extent{baseWidth >> i, baseHeight >> i, u64{baseWidth >> i} * bytesPerPixel}; };
    return allocate(pyramid, numLevels, allocateBase ? 0 : 1, extentOf) ? 0 : -1;
}

extern "C" s32 zelPyramidAllocate_v2C(zelPyramidLevel_v2* pyramid, u32 baseWidth, u32 baseHeight, u32 baseStride,
                                      u32 bytesPerPixel, u32 numLevels, s32 allocateBase)
{
    if (numLevels == 0 || numLevels > mostLevels) return -1;
    // The base is described even if it gets no memory. Its null pointer later tells createLevels()
    // to use the source itself as level 0.
    pyramid[0] = {nullptr, baseWidth, baseHeight, baseStride};
    const auto extentOf = [=](u32 i) {
        // Only the base has the caller's stride, the others are packed. With a base 640 wide and 3
        // bytes per pixel, level 2 has 160 * 3 = 480 bytes per row.
        return Extent{baseWidth >> i, baseHeight >> i, i ? u64{baseWidth >> i} * bytesPerPixel : baseStride};
    };
    return allocate(pyramid, numLevels, allocateBase ? 0 : 1, extentOf) ? 0 : -1;
}

extern "C" zelStatus zelPyramidAllocate_v3C(zelPyramidLevel_v2* pyramid, u32 baseWidth, u32 baseHeight, u32 baseStride,
                                            u32 bytesPerPixel, u32 alignment, u32 numLevels, zelPyramidScale scale,
                                            s32 allocateBase)
{
    if (numLevels == 0 || numLevels > mostLevels) return ZELVI_ERROR_FAILURE;
    // This must come before allocate(): sizeOf() reads the base from the table, also when
    // `allocateBase` is 0.
    pyramid[0] = {nullptr, baseWidth, baseHeight, baseStride};
    // An alignment of 0 counts as 1, which avoids a division by zero below. 64 bits keep the
    // rounding up from overflowing.
    const u64 step = std::max(alignment, 1u);
    const auto extentOf = [=](u32 i) -> Extent {
        if (i == 0) return {baseWidth, baseHeight, baseStride};
        // Halves round up here, unlike in the older versions: 5 gives 3. At the other scale, a
        // base of 640 gives 539, 453, 381 and 320, and level 5 starts anew from that 320 with 270.
        const u32 width = sizeOf(pyramid, i, scale, &zelPyramidLevel_v2::width);
        const u32 height = sizeOf(pyramid, i, scale, &zelPyramidLevel_v2::height);
        // The alignment counts pixels, not bytes: a width of 100 with alignment 64 becomes 128
        // pixels, which at 4 bytes each makes a stride of 512.
        return {width, height, (width + step - 1) / step * step * bytesPerPixel};
    };
    return allocate(pyramid, numLevels, allocateBase ? 0 : 1, extentOf) ? ZELVI_SUCCESS : ZELVI_ERROR_NO_MEMORY;
}

// ---- Images ----------------------------------------------------------------------------------

/// SIMD versions say what failed while calls are traced. The others give no name.
static s32 failed(const char* function, const char* what, int line = __builtin_LINE())
{
    if (function && core::word(libLogPrint))
        __android_log_print(ANDROID_LOG_ERROR, "zelvi_runtime_log", "%s in %s : line no: %d", what, function, line);
    return -1;
}

/// Fills a table whose levels halve exactly. Level 0 is the source itself, the others have their memory already.
template <class T, class Level>
static s32 createPyramid(const char* function, auto halve, const T* src, u32 width, u32 height, u32 stride, u32 count,
                         Level* levels)
{
    const bool complete = src && levels && width && height && count && count <= mostLevels;
    // Every halving must come out even, so the low count - 1 bits of both sides have to be 0. With
    // 4 levels the mask is 7: 640 x 480 passes, 640 x 484 fails. `complete` is tested first, as a
    // count of 0 would make the shift invalid.
    if (!complete || (width | height) & ((u32(1) << (count - 1)) - 1)) return failed(function, "Assert failure");
    // Level 0 borrows the source and replaces whatever pointer the table held there. The source
    // must outlive the pyramid and isn't written through this pointer here.
    describe(levels[0], const_cast<T*>(src), width, height, stride);
    for (u32 i = 1; i < count; ++i) {
        width /= 2;
        height /= 2;
        // Strides in the table are overwritten with packed ones; only the pointer is kept. An f32
        // level 320 wide gets 1280 bytes per row.
        describe(levels[i], levels[i].ptr, width, height, u32(width * sizeof(T)));
        // Levels before this one stay filled, so after a failure the table is partly done.
        if (!levels[i].ptr) return failed(function, "Null pointer exception");
        halve(levels[i - 1], levels[i]);
    }
    return 0;
}

/// Makes a level from the one before, by a function without or with strides.
template <class T, auto function> static void halvePacked(const zelPyramidLevel& from, const zelPyramidLevel& to)
{
    function(static_cast<const T*>(from.ptr), from.width, from.height, static_cast<T*>(to.ptr));
}
template <class T, auto function> static void halveLevel(const zelPyramidLevel_v2& from, const zelPyramidLevel_v2& to)
{
    const auto src = static_cast<const T*>(from.ptr);
    const auto dst = static_cast<T*>(to.ptr);
    // Small images need the general code below: a 2 x 2 level, for example, still has to give its
    // one pixel.
    if (from.width >= 3 && from.height >= 2) return function(src, from.width, from.height, from.stride, dst, to.stride);
    using Sum = std::conditional_t<sizeof(T) == 1, u16, T>; // the functions leave such an image alone
    halve<smooth5, Sum>(Plane{src, from.stride}, {from.width, from.height}, Plane{dst, to.stride}, {to.width, to.height});
}

// `function` is the name for the log, as failed() takes it.
#define DEFINE_PACKED_PYRAMID_CREATION(name, function, T, halve)                                                \
    extern "C" s32 name(const T* src, u32 srcWidth, u32 srcHeight, u32 numLevels, zelPyramidLevel* pyramid)     \
    {                                                                                                           \
        return createPyramid(function, halvePacked<T, halve>, src, srcWidth, srcHeight, 0, numLevels, pyramid); \
    }
#define DEFINE_STRIDED_PYRAMID_CREATION(name, function, T, halve)                                                             \
    extern "C" s32 name(const T* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numLevels, zelPyramidLevel_v2* pyramid) \
    {                                                                                                                         \
        return createPyramid(function, halveLevel<T, halve>, src, srcWidth, srcHeight, srcStride, numLevels, pyramid);        \
    }
// `__func__` is expanded inside the body of the entry point, so the log shows that entry's own
// name. A null name keeps failed() silent.
DEFINE_PACKED_PYRAMID_CREATION(zelPyramidCreateu8C, nullptr, u8, zelScaleDownBy2Gaussian5x5u8)
DEFINE_PACKED_PYRAMID_CREATION(zelPyramidCreateu8V, __func__, u8, zelScaleDownBy2Gaussian5x5u8V)
DEFINE_PACKED_PYRAMID_CREATION(zelPyramidCreatef32C, nullptr, f32, zelScaleDownBy2Gaussian5x5f32)
DEFINE_STRIDED_PYRAMID_CREATION(zelPyramidCreateu8_v2C, nullptr, u8, zelScaleDownBy2Gaussian5x5u8_v2)
DEFINE_STRIDED_PYRAMID_CREATION(zelPyramidCreateu8_v2V, __func__, u8, zelScaleDownBy2Gaussian5x5u8_v2V)
DEFINE_STRIDED_PYRAMID_CREATION(zelPyramidCreatef32_v2C, nullptr, f32, zelScaleDownBy2Gaussian5x5f32_v2)

/// Makes levels of any size, into the memory and with the strides of the table.
template <auto halve, auto blur, auto resize>
static zelStatus createLevels(const char* function, const u8* src, u32 width, u32 height, u32 stride, u32 count,
                              zelPyramidScale scale, zelPyramidLevel_v2* levels)
{
    if (count == 0 || count > mostLevels) return ZELVI_ERROR_FAILURE;
    // A base with memory of its own receives a copy, and must match the source in size and stride,
    // since one stride serves both planes.
    if (levels[0].ptr) {
        if (levels[0].width != width || levels[0].height != height || levels[0].stride != stride) {
            failed(function, "Source Width/Height/Stride mismatch with Pyramid base");
            return ZELVI_ERROR_FAILURE;
        }
        // Only `width` bytes of a row are copied, which leaves the padding between rows alone.
        for (std::size_t y = 0; y < height; ++y)
            std::memcpy(Plane{static_cast<u8*>(levels[0].ptr), stride}.row(y), Plane{src, stride}.row(y), width);
    } else {
        levels[0] = {const_cast<u8*>(src), width, height, stride};
    }

    const bool halves = scale == ZELVI_PYRAMID_SCALE_HALF;
    // Sized for level 0, the largest image to blur, and reused for all later ones. Halving and a
    // single level need no blur, so they ask for nothing.
    Scratch<u8> blurred(halves || count == 1 ? 0 : std::size_t{width} * height);
    if (!blurred) return ZELVI_ERROR_NO_MEMORY;
    for (u32 i = 1; i < count; ++i) {
        const zelPyramidLevel_v2& from = levels[i - 1];
        zelPyramidLevel_v2& to = levels[i];
        // Sizes in the table are replaced by computed ones, from levels that earlier rounds have
        // finished.
        to.width = sizeOf(levels, i, scale, &zelPyramidLevel_v2::width);
        to.height = sizeOf(levels, i, scale, &zelPyramidLevel_v2::height);
        // A stride of 0 means packed rows. Any other is kept, so it must be at least the width,
        // and the level's memory must fit it.
        if (to.stride == 0) to.stride = to.width;
        if (!from.ptr || !to.ptr) {
            failed(function, "Null pointer exception");
            return ZELVI_ERROR_NO_MEMORY;
        }
        if (halves) {
            halveLevel<u8, halve>(from, to);
            continue;
        }
        // Nearest picking takes single pixels, so the blur comes first to let their neighbours
        // count. Rows in the scratch memory stay `width` of the base apart, however narrow the
        // level is, and the resize below has to use the same stride.
        blur(static_cast<u8*>(from.ptr), from.width, from.height, from.stride, blurred.data(), width, 1);
        const zelStatus status = resize(blurred.data(), from.width, from.height, width, static_cast<u8*>(to.ptr), to.width,
                                        to.height, to.stride, ZELVI_INTERP_NEAREST);
        if (status) return status;
    }
    return ZELVI_SUCCESS;
}

extern "C" zelStatus zelPyramidCreateu8_v3C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numLevels,
                                            zelPyramidScale scale, zelPyramidLevel_v2* pyramid)
{
    return createLevels<zelScaleDownBy2Gaussian5x5u8_v2, zelFilterGaussian5x5u8_v2, zelScaleu8>(
        nullptr, src, srcWidth, srcHeight, srcStride, numLevels, scale, pyramid);
}
extern "C" zelStatus zelPyramidCreateu8_v3V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numLevels,
                                            zelPyramidScale scale, zelPyramidLevel_v2* pyramid)
{
    return createLevels<zelScaleDownBy2Gaussian5x5u8_v2V, zelFilterGaussian5x5u8V, zelScaleu8V>(
        __func__, src, srcWidth, srcHeight, srcStride, numLevels, scale, pyramid);
}

// ---- Slopes ----------------------------------------------------------------------------------

/// The levels of all three pyramids halve, whatever sizes the images' table has.
template <class T>
static s32 createGradients(const zelPyramidLevel* images, zelPyramidLevel* dx, zelPyramidLevel* dy, u32 count, auto slopes)
{
    // Sizes come from level 0 alone and round down. The images have no strides, so a level whose
    // real width differs from the halved one would be read with shifted rows.
    for (u32 i = 0, width = 0, height = 0; i < count; ++i, width /= 2, height /= 2) {
        if (i == 0) {
            width = images->width;
            height = images->height;
        }
        // Sizes are written before the pointers are checked, so a level that fails has its new
        // size already.
        dx[i].width = dy[i].width = width;
        dx[i].height = dy[i].height = height;
        if (!images[i].ptr || !dx[i].ptr || !dy[i].ptr) return -1;
        const auto image = static_cast<const u8*>(images[i].ptr);
        // Deep levels may shrink to nothing, as 5, 2, 1, 0 does. They are skipped, but still need
        // their pointers.
        if (width && height) slopes(image, width, height, static_cast<T*>(dx[i].ptr), static_cast<T*>(dy[i].ptr));
    }
    return 0;
}

/// Portable versions call the entry point for slopes.
template <class T, auto entry> static void slopesByEntry(const u8* src, u32 width, u32 height, T* dx, T* dy)
{
    entry(src, width, height, 0, dx, dy);
}
/// SIMD versions go straight to the SIMD version for slopes.
template <class T, auto simd> static void slopesBySimd(const u8* src, u32 width, u32 height, T* dx, T* dy)
{
    // Strides are in bytes: the image has one per pixel, the slopes sizeof(T). A width of 320
    // gives 640 for s16 and 1280 for f32.
    simd(src, width, height, width, dx, dy, u32(width * sizeof(T)));
}

extern "C" s32 zelPyramidSobelGradientCreatei16C(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 u32 numLevels)
{
    // The caller provides the memory of the slopes: an s16 level of 320 x 240 takes 153600 bytes
    // in each of the two tables.
    return createGradients<s16>(imgPyr, dxPyr, dyPyr, numLevels, slopesByEntry<s16, zelImageGradientSobelPlanars16>);
}
extern "C" s32 zelPyramidSobelGradientCreatei16V(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 u32 numLevels)
{
    return createGradients<s16>(imgPyr, dxPyr, dyPyr, numLevels, slopesBySimd<s16, zelImageGradientSobelPlanars16V>);
}

extern "C" s32 zelPyramidSobelGradientCreatei8C(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                u32 numLevels)
{
    return createGradients<s8>(imgPyr, dxPyr, dyPyr, numLevels, slopesByEntry<s8, zelImageGradientSobelPlanars8>);
}
extern "C" s32 zelPyramidSobelGradientCreatei8V(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                u32 numLevels)
{
    return createGradients<s8>(imgPyr, dxPyr, dyPyr, numLevels, slopesBySimd<s8, zelImageGradientSobelPlanars8V>);
}

extern "C" s32 zelPyramidSobelGradientCreatef32C(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 u32 numLevels)
{
    return createGradients<f32>(imgPyr, dxPyr, dyPyr, numLevels, slopesByEntry<f32, zelImageGradientSobelPlanarf32>);
}
extern "C" s32 zelPyramidSobelGradientCreatef32V(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr,
                                                 u32 numLevels)
{
    return createGradients<f32>(imgPyr, dxPyr, dyPyr, numLevels, slopesBySimd<f32, zelImageGradientSobelPlanarf32V>);
}
