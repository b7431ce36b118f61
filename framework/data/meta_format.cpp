/*
 * Records what a program's validator says about an output. setAttribute finds the row for one
 * attribute by the object type within its number, checks the value and lets the row store it;
 * setFormat has an existing object describe itself. Both mark the kind in describedKinds only
 * after success, which is what describes() reads.
 */
#include "framework/data/meta_format.h"
#include "framework/data/data_object.h"

namespace tvk::openvx {

static constexpr Attribute ownAttributes[] = {
    {.id = VX_META_FORMAT_DELTA_RECTANGLE,
     .size = sizeof(MetaFormat::deltaRectangle),
     .alignment = alignof(u32),
     .write = [](MetaFormat& meta, const void* from) { std::memcpy(&meta.deltaRectangle, from, sizeof meta.deltaRectangle); }},
    {.id = VX_VALID_RECT_CALLBACK,
     .size = sizeof(vx_kernel_image_valid_rectangle_f),
     .alignment = alignof(vx_kernel_image_valid_rectangle_f),
     .write = [](MetaFormat& meta, const void* from) { std::memcpy(&meta.validRectangle, from, sizeof meta.validRectangle); }},
};
constinit const std::span<const Attribute> MetaFormat::attributes = ownAttributes;

/// The type of the objects that have an attribute, which is part of its number.
static u32 objectTypeOf(vx_enum attribute) { return u32(attribute) >> 8 & 0xfff; }

vx_status MetaFormat::setAttribute(vx_enum attribute, const void* from, vx_size size)
{
    // For example, 0x80F01 gives 0x80F, the type of images.
    const u32 owner = objectTypeOf(attribute);
    const Attribute* row = findAttribute(attributesOf(owner), attribute);
    if (!row || !row->write) return VX_ERROR_NOT_SUPPORTED;

    std::array<vx_size, mostTensorDimensions> dimensions = {}; // a program may leave out those that its tensor doesn't have
    const Attribute part{attribute, u32(size), alignof(vx_size)};
    // Two dimensions arrive as 16 bytes: they are copied to the front, the other four stay 0, and
    // the full 48 bytes go on to the normal check.
    const bool hasFewer = size && size < sizeof dimensions && size % sizeof(vx_size) == 0;
    if (attribute == VX_TENSOR_DIMS && hasFewer && fits(part, from, size)) {
        std::memcpy(dimensions.data(), from, size);
        from = dimensions.data();
        size = sizeof dimensions;
    }
    if (!fits(*row, from, size)) return VX_ERROR_INVALID_PARAMETERS;
    row->write(*this, from);
    if (owner != VX_TYPE_META_FORMAT) describedKinds |= bitOf(owner);
    return VX_SUCCESS;
}

vx_status MetaFormat::setFormat(const Reference& exemplar)
{
    // Must come before the cast below, which is valid only for data objects.
    if (exemplar.type == VX_TYPE_CONVOLUTION || attributesOf(exemplar.type).empty()) return VX_ERROR_INVALID_REFERENCE;
    const vx_status status = static_cast<const DataObject&>(exemplar).describe(*this);
    if (status != VX_SUCCESS) return status;
    describedKinds |= bitOf(exemplar.type) | bitOf(type); // for an array of objects the second is that of its items
    return VX_SUCCESS;
}

} // namespace tvk::openvx
