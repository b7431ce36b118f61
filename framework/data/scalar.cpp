#include "framework/data/scalar.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Scalar::dataType, &MetaFormat::scalarType>(VX_SCALAR_TYPE),
};
constinit const std::span<const Attribute> Scalar::attributes = table;

} // namespace tvk::openvx
