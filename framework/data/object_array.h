// Data objects of one type, all made alike.
#pragma once
#include "framework/data/data_object.h"
#include <vector>

namespace tvk::openvx {

struct ObjectArray : DataObject {
    static constexpr u32 vxType = VX_TYPE_OBJECT_ARRAY;
    static const std::span<const Attribute> attributes;

    ObjectArray(Context* context, const Reference* exemplar, vx_size count);
    ObjectArray(Graph* graph, const Reference* exemplar, vx_size count);   // its items belong to the graph, too
    ~ObjectArray() override;
    vx_status describe(MetaFormat& meta) const override;
    void unlink() override;

    vx_size itemCount() const { return items.size(); }

    u32 itemType;
    std::vector<Reference*> items;
};

} // namespace tvk::openvx
