#include "framework/data/tensor.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Tensor::dimensionCount, &MetaFormat::tensorDimensionCount>(VX_TENSOR_NUMBER_OF_DIMS),
    attribute<&Tensor::dimensions, &MetaFormat::tensorDimensions>(VX_TENSOR_DIMS),
    attribute<&Tensor::dataType, &MetaFormat::tensorType>(VX_TENSOR_DATA_TYPE),
    attribute<&Tensor::fixedPointPosition, &MetaFormat::tensorFixedPointPosition>(VX_TENSOR_FIXED_POINT_POSITION),
};
constinit const std::span<const Attribute> Tensor::attributes = table;

} // namespace tvk::openvx
