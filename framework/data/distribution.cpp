/*
 * Keeps the bins, offset and range of a distribution, with a 32-bit counter for each bin. An
 * ordinary one takes its memory when constructed and must match a node's output exactly, while a
 * virtual one waits for validate, which adopts the writer's values and calls allocate.
 */
#include "framework/data/distribution.h"
#include "framework/base/exception.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Distribution::dimensions>(VX_DISTRIBUTION_DIMENSIONS),
    attribute<&Distribution::offset, &MetaFormat::distributionOffset>(VX_DISTRIBUTION_OFFSET),
    attribute<&Distribution::range, &MetaFormat::distributionRange>(VX_DISTRIBUTION_RANGE),
    attribute<&Distribution::bins, &MetaFormat::distributionBins>(VX_DISTRIBUTION_BINS),
    attribute<&Distribution::window>(VX_DISTRIBUTION_WINDOW),
    attribute<&Distribution::byteSize>(VX_DISTRIBUTION_SIZE),
};
constinit const std::span<const Attribute> Distribution::attributes = table;

static void check(vx_size bins, u32 range)
{
    // More bins than values would make the window 0: 256 values in 300 bins give 256 / 300 = 0.
    if (!bins || bins > range) throw Exception(VX_ERROR_INVALID_PARAMETERS, "Distribution: ctor: wrong parameters");
}

Distribution::Distribution(Context* context, vx_size bins, s32 offset, u32 range)
    : DataObject(context, vxType), bins(bins), offset(offset), range(range)
{
    Distribution::allocate();
}

Distribution::Distribution(Graph* graph, vx_size bins, s32 offset, u32 range)
    : DataObject(graph, vxType), bins(bins), offset(offset), range(range)
{
    check(bins, range);
}

void Distribution::allocate()
{
    // Checked again because adopt may have replaced bins and range since construction; a throw
    // here comes before any memory is taken.
    check(bins, range);
    storage.allocate({bins, sizeof(u32)});
}

vx_status Distribution::accepts(const MetaFormat& wanted) const
{
    if (isVirtual) return VX_SUCCESS;
    if (wanted.distributionBins != bins || wanted.distributionRange != range) return VX_ERROR_INVALID_PARAMETERS;
    return wanted.distributionOffset == offset ? VX_SUCCESS : VX_ERROR_INVALID_PARAMETERS;
}

std::unique_ptr<DataObject> Distribution::like(Context* context, Graph* graph) const
{
    return makeLike<Distribution>(context, graph, bins, offset, range);
}

} // namespace tvk::openvx
