// What a node's output has to be.
#pragma once
#include "framework/object/reference.h"
#include <array>
#include <span>

namespace tvk::openvx {

struct Attribute;

constexpr vx_size mostTensorDimensions = 6;

/// The attributes of any data object; only the fields of its own kind matter. A vx_meta_format is the address of one.
struct MetaFormat {
    static const std::span<const Attribute> attributes; // its own: those that no data object has

    /// For a program's validator: one attribute, or those of an object.
    vx_status setAttribute(vx_enum attribute, const void* from, vx_size size);
    vx_status setFormat(const Reference& exemplar);

    /// Whether they have set something that objects of this type have.
    bool describes(u32 objectType) const { return describedKinds & bitOf(objectType); }
    static constexpr u32 bitOf(u32 objectType) { return 1u << objectType % 32; } // another one for each type of data objects

    bool operator==(const MetaFormat&) const = default;

    u32 type = 0;
    u32 imageWidth = 0, imageHeight = 0, imageFormat = 0;
    u32 pyramidWidth = 0, pyramidHeight = 0, pyramidFormat = 0;
    vx_size pyramidLevels = 0;
    f32 pyramidScale = 0;
    u32 scalarType = 0;
    u32 arrayItemType = 0;
    vx_size arrayCapacity = 0;
    u32 matrixType = 0;
    vx_size matrixRows = 0, matrixColumns = 0;
    vx_size convolutionRows = 0, convolutionColumns = 0;
    vx_size distributionBins = 0;
    s32 distributionOffset = 0;
    u32 distributionRange = 0;
    u32 remapSourceWidth = 0, remapSourceHeight = 0, remapDestinationWidth = 0, remapDestinationHeight = 0;
    u32 lutType = 0;
    vx_size lutCount = 0;
    u32 thresholdType = 0;
    u32 objectArrayItemType = 0;
    vx_size objectArrayItemCount = 0;
    vx_size tensorDimensionCount = 0;
    std::array<vx_size, mostTensorDimensions> tensorDimensions = {};
    u32 tensorType = 0;
    s8 tensorFixedPointPosition = 0;

    std::array<u32, 4> deltaRectangle = {}; // stored only
    vx_kernel_image_valid_rectangle_f validRectangle = nullptr;
    u32 describedKinds = 0; // the bits of all types of which the functions above have set something
};

} // namespace tvk::openvx
