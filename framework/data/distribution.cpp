#include "framework/data/distribution.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Distribution::dimensions>(VX_DISTRIBUTION_DIMENSIONS),
    attribute<&Distribution::offset, &MetaFormat::distributionOffset>(VX_DISTRIBUTION_OFFSET),
    attribute<&Distribution::range, &MetaFormat::distributionRange>(VX_DISTRIBUTION_RANGE),
    attribute<&Distribution::bins, &MetaFormat::distributionBins>(VX_DISTRIBUTION_BINS),
    attribute<&Distribution::window>(VX_DISTRIBUTION_WINDOW),
    attribute<&Distribution::byteSize>(VX_DISTRIBUTION_SIZE),
};
constinit const std::span<const Attribute> Distribution::attributes = table;

} // namespace tvk::openvx
