// For each pixel of an image the point of another one from which it comes.
#pragma once
#include "framework/base/open_maps.h"
#include "framework/data/data_object.h"

namespace tvk::openvx {

struct Remap : DataObject {
    static constexpr u32 vxType = VX_TYPE_REMAP;
    static const std::span<const Attribute> attributes;

    Remap(Context* context, u32 sourceWidth, u32 sourceHeight, u32 destinationWidth, u32 destinationHeight);
    Remap(Graph* graph, u32 sourceWidth, u32 sourceHeight, u32 destinationWidth, u32 destinationHeight);
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;
    void park() override;

    vx_status setPoint(u32 x, u32 y, f32 sourceX, f32 sourceY);
    vx_status getPoint(u32 x, u32 y, f32* sourceX, f32* sourceY) const;

    u32 sourceWidth, sourceHeight, destinationWidth, destinationHeight;
    f32 *xs = nullptr, *ys = nullptr; // in the storage: the coordinates of all points, row by row

    /// A patch that a program has mapped. Its points lie in memory of their own, without gaps.
    struct Patch {
        vx_rectangle_t rectangle;
        std::unique_ptr<vx_coordinates2df_t[]> points;
        bool isWritten;
    };
    OpenMaps<Patch> maps;

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
};

} // namespace tvk::openvx
