// A list of items of one type, up to a capacity.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Array : DataObject {
    static constexpr u32 vxType = VX_TYPE_ARRAY;
    static const std::span<const Attribute> attributes;

    Array(Context* context, u32 itemType, vx_size capacity);
    Array(Graph* graph, u32 itemType, vx_size capacity);
    std::unique_ptr<DataObject> copy(Context* context) const override;
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;
    void park() override;

    /// Appends all items or none. They lie `stride` bytes apart; 0: without gaps.
    vx_status pushBack(vx_size count, const void* items, vx_size stride);
    /// Drops the last items, down to `count`.
    vx_status shrink(vx_size count);
    /// Replaces the items by those of another array. If they don't all fit, the first ones, with VX_ERROR_NO_RESOURCES.
    vx_status copyFrom(const Array& source);

    u32 itemType;
    vx_size capacity;
    vx_size itemSize = 0; // bytes
    vx_size itemCount = 0;

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
};

} // namespace tvk::openvx
