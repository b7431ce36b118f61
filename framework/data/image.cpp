#include "framework/data/image.h"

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

vx_size Image::planeCount() const { return format == VIRT ? 0 : imageFormat(format).planes.size(); }

bool Image::setColorSpace(u32 space)
{
    if (space < VX_COLOR_SPACE_NONE || space > VX_COLOR_SPACE_BT709) return false;
    colorSpace = space;
    return true;
}

bool Image::setChannelRange(u32 range)
{
    if (range != VX_CHANNEL_RANGE_FULL && range != VX_CHANNEL_RANGE_RESTRICTED) return false;
    channelRange = range;
    return true;
}

} // namespace tvk::openvx
