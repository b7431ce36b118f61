// Numbers in columns and rows.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Matrix : DataObject {
    static constexpr u32 vxType = VX_TYPE_MATRIX;
    static const std::span<const Attribute> attributes;

    Matrix(Context* context, u32 dataType, vx_size columns, vx_size rows);
    Matrix(Graph* graph, u32 dataType, vx_size columns, vx_size rows);
    // A copy has the usual origin and pattern.
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;

    vx_size byteSize() const { return columns * rows * elementSize; }

    u32 dataType;
    vx_size columns, rows;
    vx_size elementSize = 0; // bytes
    // Needs columns and rows declared before it, since members are initialized in that order. 5
    // columns and 3 rows give (2, 1); 4 columns give 2. It is computed once and doesn't follow
    // later changes of the dimensions.
    vx_coordinates2d_t origin = {u32(columns / 2), u32(rows / 2)};
    vx_enum pattern = VX_PATTERN_OTHER;

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
};

} // namespace tvk::openvx
