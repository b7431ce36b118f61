/*
 * Implements the matrix object: attributes, memory and the check against a wanted format. Creation
 * in a context allocates immediately, while creation in a graph checks the type and leaves the
 * memory to a later allocate. Both use checkedSizeOf, which throws, whereas accepts uses sizeOf
 * and turns its 0 into a status.
 */
#include "framework/data/matrix.h"
#include "framework/base/exception.h"
#include "framework/data/item_types.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Matrix::dataType, &MetaFormat::matrixType>(VX_MATRIX_TYPE),
    attribute<&Matrix::rows, &MetaFormat::matrixRows>(VX_MATRIX_ROWS),
    attribute<&Matrix::columns, &MetaFormat::matrixColumns>(VX_MATRIX_COLUMNS),
    attribute<&Matrix::byteSize>(VX_MATRIX_SIZE),
    setting<&Matrix::origin>(VX_MATRIX_ORIGIN),
    setting<&Matrix::pattern>(VX_MATRIX_PATTERN),
};
constinit const std::span<const Attribute> Matrix::attributes = table;

/// 0 for types that no matrix has.
static vx_size sizeOf(u32 dataType)
{
    // Relies on the API numbering these types in a row, from 8 to 32 bits, signed and unsigned.
    // VX_TYPE_CHAR lies below the range and the 64-bit integers above it.
    const bool isInteger = dataType >= VX_TYPE_INT8 && dataType <= VX_TYPE_UINT32;
    return isInteger || dataType == VX_TYPE_FLOAT32 ? sizeOfType(dataType) : 0;
}

static vx_size checkedSizeOf(u32 dataType)
{
    if (const vx_size size = sizeOf(dataType)) return size;
    throw Exception(VX_ERROR_INVALID_TYPE, "Matrix: unrecognized item type");
}

Matrix::Matrix(Context* context, u32 dataType, vx_size columns, vx_size rows)
    : DataObject(context, vxType), dataType(dataType), columns(columns), rows(rows)
{
    Matrix::allocate();
}

Matrix::Matrix(Graph* graph, u32 dataType, vx_size columns, vx_size rows)
    : DataObject(graph, vxType), dataType(dataType), columns(columns), rows(rows), elementSize(checkedSizeOf(dataType))
{
}

void Matrix::allocate()
{
    elementSize = checkedSizeOf(dataType);
    storage.allocate({columns, rows, elementSize});
}

vx_status Matrix::accepts(const MetaFormat& wanted) const
{
    if (isVirtual) return VX_SUCCESS;
    const vx_size wantedSize = sizeOf(wanted.matrixType);
    // The test for 0 is needed, as 0 would pass the comparison. Only sizes are compared, so a
    // VX_TYPE_FLOAT32 matrix accepts VX_TYPE_INT32.
    if (!wantedSize || wantedSize > elementSize) return VX_ERROR_INVALID_TYPE;
    return wanted.matrixColumns == columns && wanted.matrixRows == rows ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

std::unique_ptr<DataObject> Matrix::like(Context* context, Graph* graph) const
{
    return makeLike<Matrix>(context, graph, dataType, columns, rows);
}

} // namespace tvk::openvx
