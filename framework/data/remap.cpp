/*
 * Holds a pair of source coordinates for each destination pixel. They lie in one block of storage,
 * all x values first and then all y values, with `xs` and `ys` pointing into it. allocate() sets
 * both pointers and park() clears them; setPoint() and getPoint() take a null `xs` as the sign
 * that there is no memory.
 */
#include "framework/data/remap.h"
#include "framework/base/exception.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Remap::sourceWidth, &MetaFormat::remapSourceWidth>(VX_REMAP_SOURCE_WIDTH),
    attribute<&Remap::sourceHeight, &MetaFormat::remapSourceHeight>(VX_REMAP_SOURCE_HEIGHT),
    attribute<&Remap::destinationWidth, &MetaFormat::remapDestinationWidth>(VX_REMAP_DESTINATION_WIDTH),
    attribute<&Remap::destinationHeight, &MetaFormat::remapDestinationHeight>(VX_REMAP_DESTINATION_HEIGHT),
};
constinit const std::span<const Attribute> Remap::attributes = table;

static void check(const Remap& remap)
{
    if (!remap.sourceWidth || !remap.sourceHeight || !remap.destinationWidth || !remap.destinationHeight)
        throw Exception(VX_ERROR_INVALID_DIMENSION, "Remap: invalid source/destination dimensions");
}

Remap::Remap(Context* context, u32 sourceWidth, u32 sourceHeight, u32 destinationWidth, u32 destinationHeight)
    : DataObject(context, vxType), sourceWidth(sourceWidth), sourceHeight(sourceHeight), destinationWidth(destinationWidth),
      destinationHeight(destinationHeight)
{
    Remap::allocate();
}

Remap::Remap(Graph* graph, u32 sourceWidth, u32 sourceHeight, u32 destinationWidth, u32 destinationHeight)
    : DataObject(graph, vxType), sourceWidth(sourceWidth), sourceHeight(sourceHeight), destinationWidth(destinationWidth),
      destinationHeight(destinationHeight)
{
    // Only the sizes are checked here. Until allocate() has run, setPoint() and getPoint() answer
    // valid requests with VX_ERROR_OPTIMIZED_AWAY.
    check(*this);
}

void Remap::allocate()
{
    check(*this);
    storage.allocate({destinationWidth, destinationHeight, 2 * sizeof(f32)});
    xs = reinterpret_cast<f32*>(storage.data());
    // For 4 x 3 points the storage is asked for 4 * 3 * 8 = 96 bytes: `xs` has the floats 0 to 11,
    // and `ys` starts at float 12. The cast makes the product a vx_size instead of a u32.
    ys = xs + vx_size(destinationWidth) * destinationHeight;
}

void Remap::park()
{
    storage.park();
    // These pointers lead into the storage, so they must not outlive its memory.
    xs = ys = nullptr;
}

vx_status Remap::accepts(const MetaFormat& wanted) const
{
    if (isVirtual) return VX_SUCCESS;
    const u64 wantedPoints = u64(wanted.remapDestinationWidth) * wanted.remapDestinationHeight;
    if (!wanted.remapSourceWidth || !wanted.remapSourceHeight || !wantedPoints) return VX_ERROR_INVALID_PARAMETERS;
    // The number of points counts, not their shape: a remap of 640 x 480 accepts 320 x 960, since
    // both have 307200. The source sizes only have to be nonzero.
    return wantedPoints <= u64(destinationWidth) * destinationHeight ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION;
}

std::unique_ptr<DataObject> Remap::like(Context* context, Graph* graph) const
{
    return makeLike<Remap>(context, graph, sourceWidth, sourceHeight, destinationWidth, destinationHeight);
}

vx_status Remap::setPoint(u32 x, u32 y, f32 sourceX, f32 sourceY)
{
    if (x >= destinationWidth || y >= destinationHeight) return VX_ERROR_INVALID_VALUE;
    if (!xs) return VX_ERROR_OPTIMIZED_AWAY;
    // In a remap 4 points wide, x = 2 and y = 1 give point 6, the same index in both halves.
    const vx_size point = vx_size(y) * destinationWidth + x;
    xs[point] = sourceX;
    ys[point] = sourceY;
    return VX_SUCCESS;
}

vx_status Remap::getPoint(u32 x, u32 y, f32* sourceX, f32* sourceY) const
{
    if (x >= destinationWidth || y >= destinationHeight || !sourceX || !sourceY) return VX_ERROR_INVALID_VALUE;
    if (!xs) return VX_ERROR_OPTIMIZED_AWAY;
    const vx_size point = vx_size(y) * destinationWidth + x;
    *sourceX = xs[point];
    *sourceY = ys[point];
    return VX_SUCCESS;
}

} // namespace tvk::openvx
