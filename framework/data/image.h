// Images: with memory of their own, virtual, in a program's memory, or part of another image.
#pragma once
#include "framework/base/open_maps.h"
#include "framework/base/rectangle.h"
#include "framework/data/data_object.h"
#include "framework/data/image_format.h"
#include "framework/data/image_pixels.h"
#include <mutex>
#include <vector>

namespace tvk::openvx {

inline bool endsBeforeStart(const vx_rectangle_t& rect) { return rect.end_x < rect.start_x || rect.end_y < rect.start_y; }

/// A program's rectangle, whose end lies outside and not before its start.
inline rectangle<u32> regionOf(const vx_rectangle_t& rect)
{
    return {rect.start_x, rect.start_y, rect.end_x - rect.start_x, rect.end_y - rect.start_y};
}

/// A patch that a program works on.
struct OpenPatch {
    rectangle<u32> written = {}; // of a map; empty if it is only read
    u32 readers = 0;             // accesses that only read, which have no number
};

struct Image : DataObject {
    static constexpr u32 vxType = VX_TYPE_IMAGE;
    static const std::span<const Attribute> attributes;

    Image(Context* context, u32 width, u32 height, u32 format);
    Image(Graph* graph, u32 width, u32 height, u32 format); // the format may be "VIRT" and the sizes 0
    /// In a program's memory; a record and a pointer for each plane.
    Image(Context* context, u32 format, const vx_imagepatch_addressing_t* layout, void* const* memory, vx_enum memoryType);
    // Parts of another image. They hold it, and always lie where it does.
    Image(Image* parent, const rectangle<u32>& region);
    Image(Image* parent, vx_enum channel); // a whole plane, as "U008"
    ~Image() override;
    std::unique_ptr<DataObject> copy(Context* context) const override; // without the pixels
    std::unique_ptr<DataObject> like(Context* context, Graph* graph) const override;
    void restore() override;
    void park() override;
    void unlink() override;

    vx_size planeCount() const;
    /// Gives a virtual image the colour space and the range of the picture that it was made from, or without one the usual,
    /// unless the program has chosen some.
    void takeColors(const Image* source);
    vx_size byteSize() const { return storage.size(); }
    bool setColorSpace(u32 space);
    bool setChannelRange(u32 range);

    /// One channel, in the order R, G, B, A or Y, U, V.
    ImagePlane channel(u32 index) const;
    /// Bytes of the samples that a plane has for a region, without gaps between rows; 0 when it doesn't have them all.
    vx_size getPatchSize(u32 plane, const rectangle<u32>& region) const;
    /// Sets all pixels. Formats for which a value has no member take its first bytes.
    void fill(const vx_pixel_value_t& value);
    /// Puts a program's memory in the place of that which the planes have. All parts of the image follow.
    void setMemory(void* const* memory);
    /// Makes another image of one with memory of its own. All its parts follow. After a failure it has no memory.
    void reshape(u32 newWidth, u32 newHeight, u32 newFormat);

    /// The part with results in it. The first call replaces it, later ones make it grow. A virtual image begins anew
    /// at each verification.
    void setValidRegion(const rectangle<u32>& region);
    void replaceValidRegion(const rectangle<u32>& region);
    rectangle<u32> getValidRegion() const;

    u32 width, height, format;
    ImagePlane planes[4]; // up to date in every kind of image
    u32 colorSpace = VX_COLOR_SPACE_DEFAULT, channelRange = VX_CHANNEL_RANGE_FULL;
    vx_enum memoryType = VX_MEMORY_TYPE_NONE;

    Image* parent = nullptr;   // whose memory it shares
    rectangle<u32> region;     // the part of the parent; empty for a channel
    u32 parentPlane = 0;       // for a channel: the plane of the parent that it is
    std::vector<Image*> parts; // images whose parent this is

    OpenMaps<OpenPatch> maps;
    std::atomic<vx_map_id> lastMap{0}; // numbers count up, so that none comes back

protected:
    bool hasUsers() const override;
    vx_status accepts(const MetaFormat& wanted) const override;
    void allocate() override;

private:
    void setDefaultColor();
    void copyColors(const Image& source);
    void join();  // enters it among the parts of its parent
    void place(); // lays its planes onto those of its parent
    bool fitsParent() const;
    void placeParts();
    void enterValidRegion(rectangle<u32> now); // under the mutex; clips it

    mutable std::mutex mutex_; // nodes that run side by side may set the valid region, or make parts
    rectangle<u32> validRegion_;
    bool isRegionSet_ = false;
    bool isColorChosen_ = false; // by the program
};

} // namespace tvk::openvx
