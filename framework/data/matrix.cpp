#include "framework/data/matrix.h"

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

} // namespace tvk::openvx
