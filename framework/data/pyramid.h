// An image in several sizes.
#pragma once
#include "framework/data/image.h"

namespace tvk::openvx {

struct Pyramid : DataObject {
    static constexpr u32 vxType = VX_TYPE_PYRAMID;
    static const std::span<const Attribute> attributes;

    Pyramid(Context* context, vx_size levels, f32 scale, u32 width, u32 height, u32 format);
    Pyramid(Graph* graph, vx_size levels, f32 scale, u32 width, u32 height, u32 format);
    ~Pyramid() override;
    std::unique_ptr<DataObject> copy(Context* context) const override; // without the pixels
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;
    void park() override;
    void freeUnused() noexcept override;
    void unlink() override;

    /// For a program, which may ask while another thread verifies the graph of a virtual pyramid. Null: none.
    Image* level(u32 index) const;

    vx_size levels;                  // their number, also while there are none yet
    f32 scale;                       // of each level against the one before
    u32 width, height, format;       // of the first level
    std::vector<Image*> levelImages; // from the largest on; none in a virtual one without memory

protected:
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;
    void clear() override;

private:
    void addLevel(u32 levelWidth, u32 levelHeight);
    void setLevels(std::vector<Image*> images) noexcept;
    void letLevelsGo();

    mutable std::mutex mutex_; // held while `levelImages` changes, and by `level`

    /// All levels that were made. They stay the same objects through all verifications, whatever size these give them, because
    /// nodes and the program may hold them.
    std::vector<Image*> ownLevels_;
};

/// The size of a level, in one direction: exact halves as long as there are any, then rounded up.
u32 scaledSize(u32 size, f32 scale, u32 level);

} // namespace tvk::openvx
