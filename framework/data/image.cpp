/*
 * Builds images on their own memory, on a program's memory or on that of a parent image, and keeps
 * the planes of all of them up to date. Whatever moves, hides or replaces memory ends in
 * placeParts, which lays each part onto its parent's planes again and goes on to the parts of that
 * part. The mutex of an image guards its list of parts and its valid region; where two are held,
 * the parent's is taken before the part's. Colours follow the source of a virtual image unless the
 * program has chosen them.
 */
#include "framework/data/image.h"
#include "VX/vx_ext_orv.h"
#include "framework/base/exception.h"
#include "framework/base/lent_memory.h"
#include <algorithm>
#include <optional>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Image::width, &MetaFormat::imageWidth>(VX_IMAGE_WIDTH),
    attribute<&Image::height, &MetaFormat::imageHeight>(VX_IMAGE_HEIGHT),
    attribute<&Image::format, &MetaFormat::imageFormat>(VX_IMAGE_FORMAT),
    attribute<&Image::planeCount>(VX_IMAGE_PLANES),
    setting<&Image::colorSpace, nullptr, &Image::setColorSpace>(VX_IMAGE_SPACE),
    setting<&Image::channelRange, nullptr, &Image::setChannelRange>(VX_IMAGE_RANGE),
    attribute<&Image::byteSize>(VX_IMAGE_SIZE),
    attribute<&Image::memoryType>(VX_IMAGE_MEMORY_TYPE),
};
constinit const std::span<const Attribute> Image::attributes = table;

static void checkSize(u32 format, u32 width, u32 height)
{
    if (!isOnGrid(imageFormat(format), {0, 0, width, height}))
        throw Exception(VX_ERROR_INVALID_PARAMETERS, "Image: format does not allow given width and/or height");
}

Image::Image(Context* context, u32 width, u32 height, u32 format)
try : DataObject(context, vxType), width(width), height(height), format(format) {
    checkSize(format, width, height);
    Image::allocate();
} catch (const std::exception&) {
    // Any std::exception from above ends up here, so even a lack of memory is reported as invalid
    // parameters.
    throw Exception(VX_ERROR_INVALID_PARAMETERS, "creating regular image");
}

Image::Image(Graph* graph, u32 width, u32 height, u32 format)
    : DataObject(graph, vxType), width(width), height(height), format(format)
{
    if (format == VIRT) return;
    checkSize(format, width, height);
    // With a size still open there is nothing to allocate, so the colour space is set here, which
    // allocate would otherwise do.
    if (width && height) Image::allocate();
    else setDefaultColor();
}

Image::Image(Context* context, u32 format, const vx_imagepatch_addressing_t* layout, void* const* memory, vx_enum memoryType)
    : DataObject(context, vxType), format(format), memoryType(memoryType)
{
    if (!layout || !memory) throw Exception(VX_ERROR_INVALID_PARAMETERS, "Image: no memory given");
    width = layout[0].dim_x;
    height = layout[0].dim_y;
    checkSize(format, width, height);
    // Without memory this fills in just the sizes and steps of the planes; the loop then puts the
    // program's pointers and strides over the computed ones.
    layPlanes(imageFormat(format), width, height, nullptr, planes);
    for (u32 i = 0; i < planeCount(); ++i) {
        // Subsampled planes have a scale below unity; one above it would mean a plane larger than
        // the image.
        if (layout[i].scale_x > VX_SCALE_UNITY || layout[i].scale_y > VX_SCALE_UNITY)
            throw std::runtime_error("Plane rect not on grid");
        planes[i].data = static_cast<u8*>(memory[i]);
        planes[i].strideX = layout[i].stride_x;
        planes[i].strideY = layout[i].stride_y;
    }
    setDefaultColor();
    validRegion_ = {0, 0, width, height};
}

Image::Image(Image* parent, const rectangle<u32>& region)
    : DataObject(parent->context, vxType), width(region.width), height(region.height), format(parent->format), parent(parent),
      region(region)
{
    if (parent->isVirtual && !parent->planes[0].data)
        throw std::runtime_error("Image: create ROI image from an unrealized virtual image");
    if (!rectangle<u32>{0, 0, parent->width, parent->height}.contain(region))
        throw std::runtime_error("Image: ROI not in parent image");
    if (!isOnGrid(imageFormat(format), region)) throw std::runtime_error("Plane rect not on grid");
    join();
}

/// The plane that holds a channel and nothing else; none for other channels.
static std::optional<u32> planeOf(vx_enum channel, u32 format)
{
    // U and V of NV12 and NV21 lie interleaved in one plane, so they have no row here and the
    // constructor refuses them.
    static constexpr struct {
        vx_enum channel;
        u32 format, plane;
    } channels[] = {{VX_CHANNEL_Y, NV12, 0}, {VX_CHANNEL_Y, NV21, 0}, {VX_CHANNEL_Y, IYUV, 0}, {VX_CHANNEL_Y, YUV4, 0},
                    {VX_CHANNEL_U, IYUV, 1}, {VX_CHANNEL_U, YUV4, 1}, {VX_CHANNEL_V, IYUV, 2}, {VX_CHANNEL_V, YUV4, 2}};
    for (auto& known : channels)
        if (known.channel == channel && known.format == format) return known.plane;
    return std::nullopt;
}

Image::Image(Image* parent, vx_enum channel) : DataObject(parent->context, vxType), format(U008), parent(parent)
{
    if (parent->isVirtual && !parent->planes[0].data)
        throw std::runtime_error("Image: create subImage from an unrealized virtual image");
    const std::optional<u32> plane = planeOf(channel, parent->format);
    if (!plane) throw std::runtime_error("Image: create an image using invalid parameters.");
    parentPlane = *plane;
    width = parent->planes[*plane].width;
    height = parent->planes[*plane].height;
    join();
}

Image::~Image()
{
    if (!parent) return;
    {
        std::lock_guard lock(parent->mutex_);
        std::erase(parent->parts, this);
    }
    // This may be the last hold on the parent, whose mutex would go with it, so the lock has to be
    // released before.
    giveBack(*parent);
}

void Image::join()
{
    copyColors(*parent);
    endsWithGraph = parent->endsWithGraph;
    validRegion_ = {0, 0, width, height};
    std::lock_guard lock(parent->mutex_);
    // This can throw, so it comes before hold: when a constructor throws, ~Image doesn't run and
    // nothing would give the parent back.
    parent->parts.push_back(this);
    hold(*parent);
    place();
}

/// A virtual parent may have got another size or format since the part was taken from it.
bool Image::fitsParent() const
{
    if (region.isEmpty()) return parent->planes[parentPlane].width == width && parent->planes[parentPlane].height == height;
    // The sums are made in 64 bits because a 32-bit one could wrap round and seem to fit. With x
    // 600 and width 100, a parent that shrank to 640 no longer fits, as 700 > 640.
    return parent->format == format && region.x + u64(width) <= parent->width && region.y + u64(height) <= parent->height;
}

void Image::place()
{
    const Image& whole = *parent;
    if (region.isEmpty()) {
        planes[0] = whole.planes[parentPlane];
        // In the parent a chroma sample may stand for several pixels, but as an image of its own
        // each sample is one pixel.
        planes[0].stepX = planes[0].stepY = 1;
    } else {
        for (u32 i = 0; i < planeCount(); ++i) planes[i] = whole.planes[i].part(region);
    }
    if (!fitsParent())
        for (ImagePlane& plane : planes) plane.data = nullptr;
    placeParts();
}

void Image::placeParts()
{
    std::lock_guard lock(mutex_);
    for (Image* part : parts) part->place();
}

/// Its parts use it, but those that nobody uses don't count.
bool Image::hasUsers() const
{
    std::lock_guard lock(mutex_);
    // Each part holds its parent once. With two parts, 3 users mean that nobody else needs the
    // image, unless one of the parts is in use itself; a fourth user settles it at once.
    return users > 1 + parts.size() || std::ranges::any_of(parts, [](const Image* part) { return part->isUsed(); });
}

void Image::unlink()
{
    // After this the destructor neither looks for the parent nor gives it back, so the order in
    // which the two are destroyed no longer matters.
    parent = nullptr;
    parts.clear();
}

std::unique_ptr<DataObject> Image::copy(Context* context) const
{
    auto copy = std::make_unique<Image>(context, width, height, format);
    copy->copyColors(*this);
    return copy;
}

std::unique_ptr<DataObject> Image::like(Context* context, Graph* graph) const
{
    auto made = makeLike<Image>(context, graph, width, height, format);
    static_cast<Image&>(*made).copyColors(*this);
    return made;
}

vx_status Image::accepts(const MetaFormat& wanted) const
{
    // An open format takes any wanted one, but a format that the creator fixed has to match. The
    // size of a virtual image isn't compared, because validate adopts the wanted one.
    if (format != wanted.imageFormat && !(isVirtual && format == VIRT)) return VX_ERROR_INVALID_FORMAT;
    if (isVirtual) return VX_SUCCESS;
    return width == wanted.imageWidth && height == wanted.imageHeight ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

void Image::allocate()
{
    checkSize(format, width, height);
    // A node that updates a virtual image validates it again, after its writer has set the valid region.
    const bool keepsRegion = isRegionSet_ && planes[0].width == width && planes[0].height == height;
    // The first pass yields the number of bytes, the second sets the pointers into the new memory.
    // Both overwrite the sizes in planes, so keepsRegion has to be found before them, while planes
    // still has the previous layout.
    storage.allocate({layPlanes(imageFormat(format), width, height, nullptr, planes)});
    layPlanes(imageFormat(format), width, height, storage.data(), planes);
    setDefaultColor();
    if (!keepsRegion) {
        validRegion_ = {0, 0, width, height};
        isRegionSet_ = false;
    }
    placeParts();
}

void Image::restore()
{
    if (isVirtual) isRegionSet_ = false; // each verification finds the region anew
    DataObject::restore();
}

void Image::reshape(u32 newWidth, u32 newHeight, u32 newFormat)
{
    // Hides the old memory first, so that a throw from allocate leaves no plane pointing to pixels
    // of another layout.
    park();
    width = newWidth;
    height = newHeight;
    format = newFormat;
    isRegionSet_ = false;
    allocate();
}

void Image::park()
{
    storage.park();
    for (ImagePlane& plane : planes) plane.data = nullptr;
    placeParts();
}

void Image::setMemory(void* const* memory)
{
    takeBack(storage); // the planes no longer lie where they were lent
    // Just the pointers change. Sizes and strides stay, so the new memory must be laid out like
    // the old; null takes the memory away.
    for (u32 i = 0; i < planeCount(); ++i) planes[i].data = memory ? static_cast<u8*>(memory[i]) : nullptr;
    placeParts();
}

/// Numbers have no colour space, pictures always have one.
void Image::setDefaultColor()
{
    if (imageFormat(format).colorModel == ImageFormat::numbers) colorSpace = VX_COLOR_SPACE_NONE;
    else if (colorSpace == VX_COLOR_SPACE_NONE) colorSpace = VX_COLOR_SPACE_DEFAULT;
}

void Image::copyColors(const Image& source)
{
    colorSpace = source.colorSpace;
    channelRange = source.channelRange;
    isColorChosen_ = source.isColorChosen_;
}

void Image::takeColors(const Image* source)
{
    if (!isVirtual || isColorChosen_ || format == VIRT) return;
    colorSpace = source ? source->colorSpace : u32(VX_COLOR_SPACE_DEFAULT);
    channelRange = source ? source->channelRange : u32(VX_CHANNEL_RANGE_FULL);
    // The source may hold numbers and have no colour space while this image is a picture, or the
    // other way round, so what was taken is corrected.
    setDefaultColor();
}

vx_size Image::planeCount() const { return format == VIRT ? 0 : imageFormat(format).planes.size(); }

bool Image::setColorSpace(u32 space)
{
    if (space < VX_COLOR_SPACE_NONE || space > VX_COLOR_SPACE_BT709) return false;
    colorSpace = space;
    isColorChosen_ = true;
    return true;
}

bool Image::setChannelRange(u32 range)
{
    if (range != VX_CHANNEL_RANGE_FULL && range != VX_CHANNEL_RANGE_RESTRICTED) return false;
    channelRange = range;
    isColorChosen_ = true;
    return true;
}

ImagePlane Image::channel(u32 index) const { return channelOf(imageFormat(format), planes, index); }

vx_size Image::getPatchSize(u32 index, const rectangle<u32>& region) const
{
    if (index >= planeCount()) return 0;
    const ImagePlane& plane = planes[index];
    // Converts pixels to samples of the plane. For the chroma plane of NV12, 64 x 48 pixels become
    // 32 x 24 samples of 2 bytes, which makes 1536 bytes.
    const rectangle<u32> patch = {region.x / plane.stepX, region.y / plane.stepY, region.width / plane.stepX,
                                  region.height / plane.stepY};
    if (!rectangle<u32>{0, 0, plane.width, plane.height}.contain(patch)) return 0;
    return vx_size(plane.strideX) * patch.width * patch.height;
}

void Image::fill(const vx_pixel_value_t& value) { fillPixels(imageFormat(format), planes, value); }

static rectangle<u32> unite(const rectangle<u32>& a, const rectangle<u32>& b)
{
    // An empty rectangle has no place of its own; its corner would otherwise stretch the result.
    if (a.isEmpty()) return b;
    if (b.isEmpty()) return a;
    const auto end = [](u32 start, u32 size) { return u32(std::min<u64>(u64(start) + size, UINT32_MAX)); };
    const u32 x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    // For example, {10, 10, 20, 20} and {40, 0, 10, 10} end at 50 and 30, which gives {10, 0, 40,
    // 30}.
    return {x, y, std::max(end(a.x, a.width), end(b.x, b.width)) - x, std::max(end(a.y, a.height), end(b.y, b.height)) - y};
}

void Image::setValidRegion(const rectangle<u32>& added)
{
    std::lock_guard lock(mutex_);
    enterValidRegion(isRegionSet_ ? unite(validRegion_, added) : added);
}

void Image::replaceValidRegion(const rectangle<u32>& region)
{
    std::lock_guard lock(mutex_);
    enterValidRegion(region);
}

void Image::enterValidRegion(rectangle<u32> now)
{
    const auto clip = [](u32& start, u32& size, u32 limit) {
        // The subtraction below can't wrap, since start is now below the limit or 0. With width
        // 640, x 600 and size 100 leave 40; x 700 leaves an empty region.
        if (start >= limit) start = size = 0;
        size = std::min(size, limit - start);
    };
    if (!now.isEmpty()) {
        clip(now.x, now.width, width);
        clip(now.y, now.height, height);
    }
    validRegion_ = now;
    // Set for an empty region too, so that the next setValidRegion adds to it instead of replacing
    // it.
    isRegionSet_ = true;
}

rectangle<u32> Image::getValidRegion() const
{
    std::lock_guard lock(mutex_);
    return validRegion_;
}

} // namespace tvk::openvx
