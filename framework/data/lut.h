// A table that gives every pixel value a new one.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Lut : DataObject {
    static constexpr u32 vxType = VX_TYPE_LUT;
    static const std::span<const Attribute> attributes;

    Lut(Context* context, u32 dataType, vx_size itemCount);
    Lut(Graph* graph, u32 dataType, vx_size itemCount);
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;

    vx_size byteSize() const { return itemCount * itemSize; }
    /// The index of the entry for the value 0.
    u32 offset() const { return dataType == VX_TYPE_UINT8 ? 0 : u32(itemCount / 2); }

    u32 dataType;
    vx_size itemCount;
    vx_size itemSize = 0; // bytes

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
};

} // namespace tvk::openvx
