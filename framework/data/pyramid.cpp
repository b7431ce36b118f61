/*
 * Keeps one image per level, each smaller than the one before by a fixed scale, down to a single
 * pixel. A pyramid of a context makes its levels in the constructor, while one of a graph only
 * checks its arguments and gets them when allocate() runs. `ownLevels_` holds the levels that
 * exist and `levelImages` those that callers see: park() and freeUnused() empty only the second,
 * and allocate() fills it again. setLevels() and level() share a mutex.
 */
#include "framework/data/pyramid.h"
#include "framework/base/exception.h"
#include "framework/base/report.h"
#include "framework/graph/parameter.h"
#include <cmath>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Pyramid::levels, &MetaFormat::pyramidLevels>(VX_PYRAMID_LEVELS),
    attribute<&Pyramid::scale, &MetaFormat::pyramidScale>(VX_PYRAMID_SCALE),
    attribute<&Pyramid::width, &MetaFormat::pyramidWidth>(VX_PYRAMID_WIDTH),
    attribute<&Pyramid::height, &MetaFormat::pyramidHeight>(VX_PYRAMID_HEIGHT),
    attribute<&Pyramid::format, &MetaFormat::pyramidFormat>(VX_PYRAMID_FORMAT),
};
constinit const std::span<const Attribute> Pyramid::attributes = table;

/// Far beyond any use: from level 128 on, each is a single pixel. Levels are made one by one, so without a limit an absurd
/// number would fail only after it has taken all memory.
static constexpr vx_size mostLevels = 1 << 16;

/// Levels from one exact halving to the next; 0 for a scale that no pyramid has.
static u32 levelsPerHalf(f32 scale)
{
    constexpr f32 tolerance = 0.00001f;
    if (std::abs(scale - VX_SCALE_PYRAMID_HALF) <= tolerance) return 1;
    if (std::abs(scale - VX_SCALE_PYRAMID_ORB) <= tolerance) return 4;
    return 0;
}

u32 scaledSize(u32 size, f32 scale, u32 level)
{
    // Exact halves come first, then the scale for the levels that are left. A size of 100 at scale
    // 0.5 and level 3 goes to 50, then 25, with one level left; 0.5 * 25 = 12.5 is rounded up to
    // 13. At the ORB scale four levels make one half, so level 5 of 100 is 50 times about 0.841,
    // which gives 43.
    const u32 step = levelsPerHalf(scale);
    for (; step && level >= step && size && size % 2 == 0; level -= step) size /= 2;
    f64 factor = 1;
    for (; level && factor * size > 1; --level) factor *= scale; // all further levels have one pixel, too
    return u32(std::ceil(factor * size));
}

static void check(vx_size levels, f32 scale, u32 format, bool isVirtual)
{
    if (levels == 0) throw std::runtime_error("Pyramid: 0 levels");
    if (!levelsPerHalf(scale)) throw std::runtime_error("Pyramid: unsupported scale factor");
    if (levels > mostLevels) throw Exception(VX_ERROR_NO_MEMORY, "Pyramid: too many levels");
    // A virtual pyramid may be made with VIRT, but allocate() checks again with `isVirtual` false,
    // so a real format must be set by then.
    if (format != U008 && format != S016 && !(isVirtual && format == VIRT))
        throw Exception(VX_ERROR_INVALID_FORMAT, "Pyramid: unsupported image format");
}

Pyramid::Pyramid(Context* context, vx_size levels, f32 scale, u32 width, u32 height, u32 format)
    : DataObject(context, vxType), levels(levels), scale(scale), width(width), height(height), format(format)
{
    check(levels, scale, format, false);
    try {
        // A constructor that throws gets no destructor call, and `ownLevels_` holds plain
        // pointers, so the levels made before the failure must be let go here.
        Pyramid::allocate();
    } catch (...) {
        letLevelsGo();
        throw;
    }
}

Pyramid::Pyramid(Graph* graph, vx_size levels, f32 scale, u32 width, u32 height, u32 format)
    : DataObject(graph, vxType), levels(levels), scale(scale), width(width), height(height), format(format)
{
    check(levels, scale, format, true);
}

Pyramid::~Pyramid() { letLevelsGo(); }

/// Levels that the program still holds become images of their own.
void Pyramid::letLevelsGo()
{
    for (Image* level : ownLevels_) {
        if (level->count > 1)
            report(ANDROID_LOG_WARN, "Warning: Pyramid::destroy : user still holds level image, to be force deleted");
        letGo(*level);
    }
    ownLevels_.clear();
    setLevels({});
}

void Pyramid::unlink()
{
    for (Image* level : ownLevels_) orphan(*level);
    ownLevels_.clear();
    levelImages.clear();
}

std::unique_ptr<DataObject> Pyramid::copy(Context* context) const
{
    return std::make_unique<Pyramid>(context, levels, scale, width, height, format);
}

std::unique_ptr<DataObject> Pyramid::like(Context* context, Graph* graph) const
{
    return makeLike<Pyramid>(context, graph, levels, scale, width, height, format);
}

vx_status Pyramid::accepts(const MetaFormat& wanted) const
{
    // The scale must be equal to the last bit here, without the tolerance of levelsPerHalf(). A
    // virtual pyramid is then compared by format alone, and not even by that while its format is
    // VIRT.
    if (levels != wanted.pyramidLevels || scale != wanted.pyramidScale) return VX_ERROR_INVALID_VALUE;
    if (format != wanted.pyramidFormat && !(isVirtual && format == VIRT)) return VX_ERROR_INVALID_FORMAT;
    if (isVirtual) return VX_SUCCESS;
    return width == wanted.pyramidWidth && height == wanted.pyramidHeight ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

Image* Pyramid::level(u32 index) const
{
    std::lock_guard lock(mutex_);
    return index < levelImages.size() ? levelImages[index] : nullptr;
}

void Pyramid::setLevels(std::vector<Image*> images) noexcept
{
    std::lock_guard lock(mutex_);
    // After the swap `images` holds the old list, which is freed with the parameter, when the
    // mutex is already released.
    levelImages.swap(images);
}

void Pyramid::park()
{
    for (Image* level : ownLevels_) level->park();
    setLevels({});
}

void Pyramid::freeUnused() noexcept
{
    {
        const auto lock = lockBindings();
        if (leaveToCalls() || isUsed()) return;
        // The levels are hidden while the bindings are still locked, so level() gives null before
        // any of their memory is freed.
        setLevels({});
    }
    for (Image* level : ownLevels_) level->freeUnused();
}

void Pyramid::clear()
{
    for (Image* level : ownLevels_) std::fill(level->storage.begin(), level->storage.end(), u8(0));
}

void Pyramid::allocate()
{
    check(levels, scale, format, false);
    ownLevels_.reserve(levels);
    for (u32 i = 0; i < levels; ++i) {
        const u32 levelWidth = scaledSize(width, scale, i), levelHeight = scaledSize(height, scale, i);
        if (i < ownLevels_.size()) ownLevels_[i]->reshape(levelWidth, levelHeight, format);
        else addLevel(levelWidth, levelHeight);
    }
    // The list is shown only when every level is ready; if one fails, `levelImages` stays as it
    // was.
    setLevels(ownLevels_);
}

void Pyramid::addLevel(u32 levelWidth, u32 levelHeight)
try {
    auto level = std::make_unique<Image>(context, levelWidth, levelHeight, format);
    level->endsWithGraph = endsWithGraph;
    // The list takes the pointer before the unique pointer releases it, so a failure here would
    // still free the image.
    ownLevels_.push_back(level.get());
    level.release()->owner = this;
} catch (const Exception&) { // format and sizes are right
    throw Exception(VX_ERROR_NO_MEMORY, "Image: no memory");
}

} // namespace tvk::openvx
