// Elements of one type in one to six dimensions.
#pragma once
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Tensor : DataObject {
    static constexpr u32 vxType = VX_TYPE_TENSOR;
    static const std::span<const Attribute> attributes;
    using Sizes = std::array<vx_size, mostTensorDimensions>; // 0 where there is no dimension

    Tensor(Context* context, vx_size dimensionCount, const vx_size* dimensions, u32 dataType, s8 fixedPointPosition);
    Tensor(Graph* graph, vx_size dimensionCount, const vx_size* dimensions, u32 dataType, s8 fixedPointPosition);
    std::unique_ptr<DataObject> copy(Context*) const override { return nullptr; }
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;
    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;

    /// Copies the elements from `start` to `end`, which lies outside, from or to memory with strides of its own.
    vx_status copyPatch(vx_size dimensionCount, const vx_size* start, const vx_size* end, const vx_size* userStrides,
                        void* user, vx_enum usage);

    vx_size dimensionCount;
    Sizes dimensions = {}; // the first varies fastest
    Sizes strides = {};    // bytes
    u32 dataType;
    vx_size itemSize = 0; // bytes
    s8 fixedPointPosition;

protected:
    void allocate() override;
};

} // namespace tvk::openvx
