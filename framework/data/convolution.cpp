#include "framework/data/convolution.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Convolution::rows, &MetaFormat::convolutionRows>(VX_CONVOLUTION_ROWS),
    attribute<&Convolution::columns, &MetaFormat::convolutionColumns>(VX_CONVOLUTION_COLUMNS),
    setting<&Convolution::scale>(VX_CONVOLUTION_SCALE),
    attribute<&Convolution::byteSize>(VX_CONVOLUTION_SIZE),
};
constinit const std::span<const Attribute> Convolution::attributes = table;

Convolution::Convolution(Context* context, vx_size columns, vx_size rows)
    : DataObject(context, vxType), columns(columns), rows(rows)
{
    Convolution::allocate();
}

Convolution::Convolution(Graph* graph, vx_size columns, vx_size rows) : DataObject(graph, vxType), columns(columns), rows(rows)
{
}

void Convolution::allocate() { storage.allocate({columns, rows, sizeof(s16)}); }

vx_status Convolution::accepts(const MetaFormat& wanted) const
{
    const bool isTooSmall = wanted.convolutionRows && wanted.convolutionColumns > columns * rows / wanted.convolutionRows;
    return isVirtual || !isTooSmall ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

std::unique_ptr<DataObject> Convolution::copy(Context* context) const
{
    auto copy = DataObject::copy(context);
    static_cast<Convolution&>(*copy).scale = scale;
    return copy;
}

std::unique_ptr<DataObject> Convolution::like(Context* context, Graph* graph) const
{
    return makeLike<Convolution>(context, graph, columns, rows);
}

} // namespace tvk::openvx
