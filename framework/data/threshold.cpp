#include "framework/data/threshold.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    setting<&Threshold::thresholdType, &MetaFormat::thresholdType, &Threshold::setType>(VX_THRESHOLD_TYPE),
    setting<&Threshold::value>(VX_THRESHOLD_THRESHOLD_VALUE),
    setting<&Threshold::lower>(VX_THRESHOLD_THRESHOLD_LOWER),
    setting<&Threshold::upper>(VX_THRESHOLD_THRESHOLD_UPPER),
    setting<&Threshold::trueValue>(VX_THRESHOLD_TRUE_VALUE),
    setting<&Threshold::falseValue>(VX_THRESHOLD_FALSE_VALUE),
    attribute<&Threshold::dataType>(VX_THRESHOLD_DATA_TYPE),
    setting<&Threshold::inputFormat>(VX_THRESHOLD_INPUT_FORMAT),
    setting<&Threshold::outputFormat>(VX_THRESHOLD_OUTPUT_FORMAT),
};
constinit const std::span<const Attribute> Threshold::attributes = table;

bool Threshold::setType(vx_enum newType)
{
    if (newType != VX_THRESHOLD_TYPE_BINARY && newType != VX_THRESHOLD_TYPE_RANGE) return false;
    thresholdType = newType;
    return true;
}

} // namespace tvk::openvx
