// The exported functions of matrices.
#include "framework/data/matrix.h"
#include "api/blocks.h"

using namespace tvk::openvx;

// Creates matrices, moves their elements to and from the program's memory, and fills them from
// patterns. Both the copy function and the older access and commit pair end in copyBlock on the
// matrix's storage. The pattern functions build on each other: the one with an origin calls the
// one without, which calls the plain creation.
VX_API vx_matrix vxCreateMatrix(vx_context context, vx_enum data_type, vx_size columns, vx_size rows)
{
    return create<vx_matrix>(context, data_type, columns, rows);
}

VX_API vx_matrix vxCreateVirtualMatrix(vx_graph graph, vx_enum data_type, vx_size columns, vx_size rows)
{
    return create<vx_matrix>(graph, data_type, columns, rows);
}

VX_API vx_status vxReleaseMatrix(vx_matrix* mat) { return release(mat); }

VX_API vx_status vxQueryMatrix(vx_matrix mat, vx_enum attribute, void* ptr, vx_size size)
{
    return query(mat, attribute, ptr, size);
}

VX_API vx_status vxCopyMatrix(vx_matrix handle, void* user_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](Matrix& matrix) { return copyBlock(matrix.storage, user_ptr, usage); });
}

/// Without an array there is nothing to do.
static vx_status access(vx_matrix handle, void* array, vx_enum usage)
{
    return with(handle, [&](Matrix& matrix) -> vx_status {
        if (!array) return VX_SUCCESS;
        // The array must be aligned to the size of an element, which vxCopyMatrix doesn't ask for.
        return isAligned(array, matrix.elementSize) ? copyBlock(matrix.storage, array, usage) : VX_ERROR_INVALID_PARAMETERS;
    });
}

// Usage is seen from the program: reading fills the array from the matrix, and the commit below
// writes the matrix from the array.
VX_EXPORT vx_status vxAccessMatrix(vx_matrix mat, void* array) { return access(mat, array, VX_READ_ONLY); }

VX_EXPORT vx_status vxCommitMatrix(vx_matrix mat, void* array) { return access(mat, array, VX_WRITE_ONLY); }

// ---- Patterns --------------------------------------------------------------------------------

static bool isInPattern(vx_enum pattern, const Matrix& matrix, vx_size column, vx_size row)
{
    const f64 radiusX = matrix.columns * 0.5, radiusY = matrix.rows * 0.5;
    // Measures from the centre of each element, scaled so that the matrix spans -1 to 1. With 5
    // columns the radius is 2.5, and columns 0, 2 and 4 give -0.8, 0 and 0.8. In a 5 by 5 disk a
    // corner has 0.64 + 0.64 = 1.28 and stays out, while its neighbour has 0.64 + 0.16 = 0.8 and
    // is in.
    const f64 x = (column - radiusX + 0.5) / radiusX, y = (row - radiusY + 0.5) / radiusY;
    switch (pattern) {
    case VX_PATTERN_BOX: return true;
    // For an even size the line lies just past the middle: of 4 columns it takes column 2.
    case VX_PATTERN_CROSS: return column == matrix.columns / 2 || row == matrix.rows / 2;
    case VX_PATTERN_DISK: return x * x + y * y <= 1;
    }
    return false;
}

VX_API vx_matrix vxCreateMatrixFromPattern(vx_context context, vx_enum pattern, vx_size columns, vx_size rows)
{
    const vx_matrix made = vxCreateMatrix(context, VX_TYPE_UINT8, columns, rows);
    // If no matrix was made, the result is passed on untouched.
    if (Matrix* const matrix = object(made)) {
        u8* element = matrix->storage.data();
        for (vx_size row = 0; columns && row < rows; ++row) // without columns there may be any number of rows
            for (vx_size column = 0; column < columns; ++column)
                *element++ = isInPattern(pattern, *matrix, column, row) ? 255 : 0;
        matrix->pattern = pattern;
    }
    return made;
}

VX_API vx_matrix vxCreateMatrixFromPatternAndOrigin(vx_context context, vx_enum pattern, vx_size columns, vx_size rows,
                                                    vx_size origin_col, vx_size origin_row)
{
    vx_matrix made = vxCreateMatrixFromPattern(context, pattern, columns, rows);
    Matrix* const matrix = object(made);
    // An origin must name an existing element; otherwise the new matrix is given up again. With no
    // columns or no rows, no origin can pass.
    if (matrix && origin_col < columns && origin_row < rows) matrix->origin = {u32(origin_col), u32(origin_row)};
    else if (matrix) release(&made); // leaves null
    return made;
}
