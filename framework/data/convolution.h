// The coefficients of a filter.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Convolution : DataObject {
    static constexpr u32 vxType = VX_TYPE_CONVOLUTION;
    static const std::span<const Attribute> attributes;

    Convolution(Context* context, vx_size columns, vx_size rows);
    Convolution(Graph* graph, vx_size columns, vx_size rows);
    std::unique_ptr<DataObject> copy(Context* context) const override;
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;

    vx_size byteSize() const { return columns * rows * sizeof(s16); }

    vx_size columns, rows; // the storage has a 16-bit coefficient for each
    u32 scale = 1;

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
};

} // namespace tvk::openvx
