/*
 * Implements the lookup table object: its attributes, its memory and the check against the format
 * that a node's output has to have. With a context the constructor allocates at once; with a graph
 * it only records type and count, and memory comes with a later call of allocate.
 */
#include "framework/data/lut.h"
#include "framework/base/exception.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Lut::dataType, &MetaFormat::lutType>(VX_LUT_TYPE),
    attribute<&Lut::itemCount, &MetaFormat::lutCount>(VX_LUT_COUNT),
    attribute<&Lut::byteSize>(VX_LUT_SIZE),
    attribute<&Lut::offset>(VX_LUT_OFFSET),
};
constinit const std::span<const Attribute> Lut::attributes = table;

// Throws instead of returning 0, so a constructor given a wrong type fails before any memory is
// requested.
static vx_size sizeOf(u32 dataType)
{
    if (dataType == VX_TYPE_UINT8) return 1;
    if (dataType == VX_TYPE_INT16) return 2;
    throw Exception(VX_ERROR_INVALID_TYPE, "Lut: unrecognized data type");
}

Lut::Lut(Context* context, u32 dataType, vx_size itemCount)
    : DataObject(context, vxType), dataType(dataType), itemCount(itemCount), itemSize(sizeOf(dataType))
{
    Lut::allocate();
}

Lut::Lut(Graph* graph, u32 dataType, vx_size itemCount)
    : DataObject(graph, vxType), dataType(dataType), itemCount(itemCount), itemSize(sizeOf(dataType))
{
}

void Lut::allocate()
{
    if (isVirtual && !itemCount) throw Exception(VX_ERROR_INVALID_DIMENSION, "Lut: no entries");
    // Computed again because dataType is a public field that may have changed since construction.
    itemSize = sizeOf(dataType);
    storage.allocate({itemCount, itemSize});
}

vx_status Lut::accepts(const MetaFormat& wanted) const
{
    if (isVirtual) return VX_SUCCESS;
    // Has to precede sizeOf, which would throw for other types where a status is expected.
    if (wanted.lutType != VX_TYPE_UINT8 && wanted.lutType != VX_TYPE_INT16) return VX_ERROR_INVALID_TYPE;
    // Entries may be wider than wanted but not narrower: a VX_TYPE_INT16 table accepts
    // VX_TYPE_UINT8, but not the other way round.
    if (sizeOf(wanted.lutType) > itemSize) return VX_ERROR_INVALID_TYPE;
    return wanted.lutCount == itemCount ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

std::unique_ptr<DataObject> Lut::like(Context* context, Graph* graph) const
{
    return makeLike<Lut>(context, graph, dataType, itemCount);
}

} // namespace tvk::openvx
