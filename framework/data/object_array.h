// Data objects of one type, all made alike.
#pragma once
#include "framework/data/data_object.h"
#include <vector>

namespace tvk::openvx {

struct ObjectArray : DataObject {
    static constexpr u32 vxType = VX_TYPE_OBJECT_ARRAY;
    static const std::span<const Attribute> attributes;

    ObjectArray(Context* context, const Reference* exemplar, vx_size count);
    ObjectArray(Graph* graph, const Reference* exemplar, vx_size count);
    ~ObjectArray() override;
    vx_status describe(MetaFormat& meta) const override;
    void restore() override;
    void prepareForRun() override;
    void park() override;
    void freeUnused() noexcept override;
    void unlink() override;

    u32 itemType() const { return itemType_; }
    vx_size itemCount() const { return items.size(); }

    std::vector<Reference*> items; // data objects

protected:
    void allocate() override { restore(); }

private:
    void makeItems(const DataObject& exemplar, Graph* graph, vx_size count);

    u32 itemType_ = 0;
    std::unique_ptr<const DataObject> model_; // tells what its items would be, if it has none
};

} // namespace tvk::openvx
