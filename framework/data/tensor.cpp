/*
 * Stores elements in one block, neighbours along the first dimension closest together, and copies
 * box-shaped parts of it to or from a program's memory. The constructors check the number of
 * dimensions, and allocate() derives item size, storage and strides; a tensor of a graph has none
 * of these before that. copyPatch() checks a request, finds how much of it is contiguous on both
 * sides and leaves the rest to the recursive Patch::copy().
 */
#include "framework/data/tensor.h"
#include "framework/base/exception.h"
#include "framework/data/item_types.h"
#include <algorithm>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Tensor::dimensionCount, &MetaFormat::tensorDimensionCount>(VX_TENSOR_NUMBER_OF_DIMS),
    attribute<&Tensor::dimensions, &MetaFormat::tensorDimensions>(VX_TENSOR_DIMS),
    attribute<&Tensor::dataType, &MetaFormat::tensorType>(VX_TENSOR_DATA_TYPE),
    attribute<&Tensor::fixedPointPosition, &MetaFormat::tensorFixedPointPosition>(VX_TENSOR_FIXED_POINT_POSITION),
};
constinit const std::span<const Attribute> Tensor::attributes = table;

// The constructors call this in their initialiser lists, so a bad count or null sizes throw before
// copy_n() could leave the bounds of either array.
static vx_size checkedCount(vx_size count, const vx_size* sizes)
{
    if (count && count <= mostTensorDimensions && sizes) return count;
    throw Exception(VX_ERROR_INVALID_PARAMETERS, "Tensor: not 1 to 6 dimensions");
}

Tensor::Tensor(Context* context, vx_size dimensionCount, const vx_size* dimensions, u32 dataType, s8 fixedPointPosition)
    : DataObject(context, vxType), dimensionCount(checkedCount(dimensionCount, dimensions)), dataType(dataType),
      fixedPointPosition(fixedPointPosition)
{
    std::copy_n(dimensions, dimensionCount, this->dimensions.begin());
    Tensor::allocate();
}

Tensor::Tensor(Graph* graph, vx_size dimensionCount, const vx_size* dimensions, u32 dataType, s8 fixedPointPosition)
    : DataObject(graph, vxType), dimensionCount(checkedCount(dimensionCount, dimensions)), dataType(dataType),
      fixedPointPosition(fixedPointPosition)
{
    std::copy_n(dimensions, dimensionCount, this->dimensions.begin());
}

void Tensor::allocate()
{
    itemSize = itemSizeOf(*context, dataType);
    if (!itemSize) throw Exception(VX_ERROR_INVALID_TYPE, "Tensor: unrecognized item type");
    std::fill(dimensions.begin() + checkedCount(dimensionCount, dimensions.data()), dimensions.end(), 0);
    // A missing dimension counts as 1 for the storage, while `dimensions` keeps the 0 that marks
    // it as missing.
    const auto size = [&](u32 i) { return i < dimensionCount ? dimensions[i] : 1; };
    storage.allocate({itemSize, size(0), size(1), size(2), size(3), size(4), size(5)});
    strides = {itemSize};
    // Sizes of 4, 3 and 2 with items of 2 bytes give the strides 2, 2 * 4 = 8 and 8 * 3 = 24.
    for (u32 i = 1; i < dimensionCount; ++i) strides[i] = strides[i - 1] * dimensions[i - 1];
}

std::unique_ptr<DataObject> Tensor::like(Context* context, Graph* graph) const
{
    return makeLike<Tensor>(context, graph, dimensionCount, dimensions.data(), dataType, fixedPointPosition);
}

vx_status Tensor::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    if (attribute != VX_TENSOR_DIMS) return DataObject::getAttribute(attribute, to, size);
    if (!to || size > sizeof dimensions) return VX_ERROR_INVALID_PARAMETERS;
    std::memcpy(to, dimensions.data(), size); // a program may leave out those that the tensor doesn't have
    return VX_SUCCESS;
}

namespace {

/// A part of a tensor, and how it lies in a program's memory.
struct Patch {
    Tensor::Sizes sizes;
    const vx_size *strides, *userStrides;
    vx_size blockSize, blockDimensions; // bytes that lie together on both sides, and the dimensions in them
    bool isRead;

    // Goes from the outermost dimension inwards, with one call per index, until the dimensions
    // that remain form a single block for memcpy().
    void copy(vx_size dimension, u8* own, u8* user) const
    {
        if (dimension == blockDimensions) {
            std::memcpy(isRead ? user : own, isRead ? own : user, blockSize);
            return;
        }
        --dimension;
        // The program's stride is taken as signed, so a negative one walks backwards through its
        // memory.
        for (vx_size i = 0; i < sizes[dimension]; ++i)
            copy(dimension, own + i * strides[dimension], user + s64(i) * s64(userStrides[dimension]));
    }
};

} // namespace

vx_status Tensor::copyPatch(vx_size count, const vx_size* start, const vx_size* end, const vx_size* userStrides, void* user,
                            vx_enum usage)
{
    const bool isRead = usage == VX_READ_ONLY, isWritten = usage == VX_WRITE_ONLY || usage == VX_READ_AND_WRITE;
    if (!start || !end || !userStrides || !user || !(isRead || isWritten)) return VX_ERROR_INVALID_PARAMETERS;
    // A patch with fewer dimensions than the tensor lies at index 0 of those it leaves out.
    if (!count || count > dimensionCount) return VX_ERROR_INVALID_PARAMETERS;
    if (!storage.data()) return VX_ERROR_OPTIMIZED_AWAY;
    if (storage.empty()) return VX_ERROR_INVALID_PARAMETERS; // a dimension that the patch leaves out may be 0

    Patch patch = {{}, strides.data(), userStrides, itemSize, 0, isRead};
    u8* own = storage.data();
    for (vx_size i = 0; i < count; ++i) {
        // Each range needs at least one element and must end within the tensor. Nothing is copied
        // until all have passed, so a refused request changes neither side.
        if (end[i] <= start[i] || end[i] > dimensions[i]) return VX_ERROR_INVALID_PARAMETERS;
        patch.sizes[i] = end[i] - start[i];
        own += start[i] * strides[i];
    }
    // The block grows as long as both sides have no gaps. Take a whole tensor of 4 x 3 items of 2
    // bytes: the first dimension makes it 8 bytes, and if the program's second stride is 8 as
    // well, it becomes 24 and one memcpy() does everything. With a second stride of 16 there are
    // three copies of 8 bytes. A patch only 2 items wide stops at 4 bytes, because the tensor's
    // own second stride is 8.
    for (vx_size i = 0; i < count && strides[i] == patch.blockSize && userStrides[i] == patch.blockSize; ++i) {
        patch.blockSize *= patch.sizes[i];
        ++patch.blockDimensions;
    }
    patch.copy(count, own, static_cast<u8*>(user));
    return VX_SUCCESS;
}

} // namespace tvk::openvx
