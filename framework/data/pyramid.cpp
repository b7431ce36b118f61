#include "framework/data/pyramid.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Pyramid::levels, &MetaFormat::pyramidLevels>(VX_PYRAMID_LEVELS),
    attribute<&Pyramid::scale, &MetaFormat::pyramidScale>(VX_PYRAMID_SCALE),
    attribute<&Pyramid::width, &MetaFormat::pyramidWidth>(VX_PYRAMID_WIDTH),
    attribute<&Pyramid::height, &MetaFormat::pyramidHeight>(VX_PYRAMID_HEIGHT),
    attribute<&Pyramid::format, &MetaFormat::pyramidFormat>(VX_PYRAMID_FORMAT),
};
constinit const std::span<const Attribute> Pyramid::attributes = table;

} // namespace tvk::openvx
