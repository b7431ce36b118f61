#include "framework/data/convolution.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Convolution::rows, &MetaFormat::convolutionRows>(VX_CONVOLUTION_ROWS),
    attribute<&Convolution::columns, &MetaFormat::convolutionColumns>(VX_CONVOLUTION_COLUMNS),
    setting<&Convolution::scale>(VX_CONVOLUTION_SCALE),
    attribute<&Convolution::byteSize>(VX_CONVOLUTION_SIZE),
};
constinit const std::span<const Attribute> Convolution::attributes = table;

} // namespace tvk::openvx
