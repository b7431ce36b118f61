// How often values occur.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Distribution : DataObject {
    static constexpr u32 vxType = VX_TYPE_DISTRIBUTION;
    static const std::span<const Attribute> attributes;

    Distribution(Context* context, vx_size bins, s32 offset, u32 range);
    Distribution(Graph* graph, vx_size bins, s32 offset, u32 range);
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;

    vx_size dimensions() const { return 1; }
    vx_size byteSize() const { return bins * sizeof(u32); }
    /// The number of values for each bin.
    u32 window() const { return bins ? u32(range / bins) : 0; }

    vx_size bins; // the storage has a 32-bit counter for each
    s32 offset;   // the first value that is counted
    u32 range;    // how many values are counted

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
};

} // namespace tvk::openvx
