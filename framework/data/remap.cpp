#include "framework/data/remap.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Remap::sourceWidth, &MetaFormat::remapSourceWidth>(VX_REMAP_SOURCE_WIDTH),
    attribute<&Remap::sourceHeight, &MetaFormat::remapSourceHeight>(VX_REMAP_SOURCE_HEIGHT),
    attribute<&Remap::destinationWidth, &MetaFormat::remapDestinationWidth>(VX_REMAP_DESTINATION_WIDTH),
    attribute<&Remap::destinationHeight, &MetaFormat::remapDestinationHeight>(VX_REMAP_DESTINATION_HEIGHT),
};
constinit const std::span<const Attribute> Remap::attributes = table;

} // namespace tvk::openvx
