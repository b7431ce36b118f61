#include "framework/data/attribute.h"
#include "framework/data/array.h"
#include "framework/data/convolution.h"
#include "framework/data/distribution.h"
#include "framework/data/image.h"
#include "framework/data/lut.h"
#include "framework/data/matrix.h"
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"
#include "framework/data/remap.h"
#include "framework/data/scalar.h"
#include "framework/data/tensor.h"
#include "framework/data/threshold.h"
#include <algorithm>

namespace tvk::openvx {

std::span<const Attribute> attributesOf(u32 type)
{
    switch (type) {
    case VX_TYPE_LUT: return Lut::attributes;
    case VX_TYPE_DISTRIBUTION: return Distribution::attributes;
    case VX_TYPE_PYRAMID: return Pyramid::attributes;
    case VX_TYPE_THRESHOLD: return Threshold::attributes;
    case VX_TYPE_MATRIX: return Matrix::attributes;
    case VX_TYPE_CONVOLUTION: return Convolution::attributes;
    case VX_TYPE_SCALAR: return Scalar::attributes;
    case VX_TYPE_ARRAY: return Array::attributes;
    case VX_TYPE_IMAGE: return Image::attributes;
    case VX_TYPE_REMAP: return Remap::attributes;
    case VX_TYPE_META_FORMAT: return MetaFormat::attributes;
    case VX_TYPE_OBJECT_ARRAY: return ObjectArray::attributes;
    case VX_TYPE_TENSOR: return Tensor::attributes;
    }
    return {};
}

const Attribute* findAttribute(std::span<const Attribute> table, vx_enum id)
{
    const auto row = std::find_if(table.begin(), table.end(), [=](const Attribute& row) { return row.id == id; });
    return row == table.end() ? nullptr : &*row;
}

vx_status readAttribute(std::span<const Attribute> table, const Reference& object, vx_enum id, void* to, vx_size size)
{
    const Attribute* row = findAttribute(table, id);
    if (!row) return object.Reference::getAttribute(id, to, size);
    if (!fits(*row, to, size)) return VX_ERROR_INVALID_PARAMETERS;
    row->read(object, to);
    return VX_SUCCESS;
}

vx_status setAttribute(std::span<const Attribute> table, Reference& object, vx_enum id, const void* from, vx_size size)
{
    const Attribute* row = findAttribute(table, id);
    if (!row || !row->set) return VX_ERROR_NOT_SUPPORTED;
    return fits(*row, from, size) && row->set(object, from) ? VX_SUCCESS : VX_ERROR_INVALID_PARAMETERS;
}

} // namespace tvk::openvx
