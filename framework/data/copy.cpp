#include "framework/data/copy.h"
#include "framework/base/exception.h"
#include "framework/data/array.h"
#include "framework/data/convolution.h"
#include "framework/data/matrix.h"
#include "framework/data/pyramid.h"
#include "framework/data/remap.h"
#include "framework/data/scalar.h"
#include "framework/data/threshold.h"
#include <algorithm>
#include <cstring>

std::size_t memscpy(void* target, std::size_t targetSize, const void* source, std::size_t sourceSize)
{
    const std::size_t size = std::min(targetSize, sourceSize);
    if (size) std::memmove(target, source, size); // an object may be copied to itself
    return size;
}

namespace tvk::openvx {

static vx_status copyContents(const Array& from, Array& to) { return to.copyFrom(from); }
static vx_status copyContents(const Scalar& from, Scalar& to) { return to.copyFrom(from); }

/// For objects that are one block of memory.
static vx_status copyContents(const DataObject& from, DataObject& to)
{
    if (!from.storage.data() || !to.storage.data()) return VX_ERROR_INVALID_PARAMETERS;
    const std::size_t size = from.storage.size();
    const std::size_t copied = memscpy(to.storage.data(), to.storage.size(), from.storage.data(), size);
    return copied == size ? VX_SUCCESS : VX_ERROR_NO_RESOURCES;
}

/// A filter needs its scale as well.
static vx_status copyContents(const Convolution& from, Convolution& to)
{
    const vx_status status = copyContents(static_cast<const DataObject&>(from), static_cast<DataObject&>(to));
    if (status == VX_SUCCESS) to.scale = from.scale;
    return status;
}

/// The origin of a mask lies inside it, so it only suits a matrix of the same size.
static vx_status copyContents(const Matrix& from, Matrix& to)
{
    const vx_status status = copyContents(static_cast<const DataObject&>(from), static_cast<DataObject&>(to));
    if (status == VX_SUCCESS && from.columns == to.columns && from.rows == to.rows) {
        to.origin = from.origin;
        to.pattern = from.pattern;
    }
    return status;
}

static vx_status copyPlanes(const Image& from, Image& to)
{
    bool isWhole = true;
    for (u32 i = 0; i < from.planeCount(); ++i) {
        const ImagePlane& source = from.planes[i];
        ImagePlane target = to.planes[i];
        const std::size_t bytes = pixelSize(from.format, i);
        if (!source.data || !target.data || bytes != pixelSize(to.format, i)) return VX_ERROR_INVALID_PARAMETERS;
        isWhole &= source.width <= target.width && source.height <= target.height;
        target.width = std::min(source.width, target.width);
        target.height = std::min(source.height, target.height);
        copyPixels(source, target, bytes);
    }
    return isWhole ? VX_SUCCESS : VX_ERROR_NO_RESOURCES;
}

/// Whether a plane would be written over one that is read later. Images in a program's memory can lie so.
static bool overwritesLaterPlane(const Image& from, const Image& to)
{
    for (u32 read = 1; read < from.planeCount(); ++read)
        for (u32 written = 0; written < read; ++written) {
            const ImagePlane &source = from.planes[read], &target = to.planes[written];
            if (!source.data || !target.data) return false;
            if (mayOverlap(source, pixelSize(from.format, read), target, pixelSize(to.format, written))) return true;
        }
    return false;
}

static vx_status copyContents(const Image& from, Image& to)
{
    if (!overwritesLaterPlane(from, to)) return copyPlanes(from, to);
    Image between(from.context, from.width, from.height, from.format);
    if (const vx_status status = copyPlanes(from, between)) return status;
    return copyPlanes(between, to);
}

static vx_status copyContents(const Pyramid& from, Pyramid& to)
{
    if (from.levelImages.empty()) return VX_ERROR_INVALID_PARAMETERS;
    for (std::size_t i = 0; i < from.levelImages.size(); ++i) {
        if (i >= to.levelImages.size()) return VX_ERROR_NO_RESOURCES;
        if (const vx_status status = copyContents(*from.levelImages[i], *to.levelImages[i])) return status;
    }
    return VX_SUCCESS;
}

static vx_status copyContents(const Remap& from, Remap& to)
{
    if (!from.storage.data() || !to.storage.data()) return VX_ERROR_INVALID_PARAMETERS;
    const u32 width = std::min(from.destinationWidth, to.destinationWidth);
    const u32 height = std::min(from.destinationHeight, to.destinationHeight);
    for (std::size_t y = 0; y < height; ++y) {
        std::copy_n(from.xs + y * from.destinationWidth, width, to.xs + y * to.destinationWidth);
        std::copy_n(from.ys + y * from.destinationWidth, width, to.ys + y * to.destinationWidth);
    }
    const bool isWhole = width == from.destinationWidth && height == from.destinationHeight;
    return isWhole ? VX_SUCCESS : VX_ERROR_INVALID_PARAMETERS;
}

/// Leaves the limits as they are that this type of threshold doesn't use.
static vx_status copyContents(const Threshold& from, Threshold& to)
{
    if (from.thresholdType == VX_THRESHOLD_TYPE_BINARY) {
        to.value = from.value;
    } else if (from.thresholdType == VX_THRESHOLD_TYPE_RANGE) {
        to.lower = from.lower;
        to.upper = from.upper;
    } else {
        return VX_ERROR_INVALID_PARAMETERS;
    }
    to.thresholdType = from.thresholdType;
    to.trueValue = from.trueValue;
    to.falseValue = from.falseValue;
    to.inputFormat = from.inputFormat;
    to.outputFormat = from.outputFormat;
    return VX_SUCCESS;
}

template <class T> static vx_status copyAs(const Reference& from, Reference& to)
{
    return statusOf([&] { return copyContents(static_cast<const T&>(from), static_cast<T&>(to)); });
}

vx_status copyRef(vx_reference source, vx_reference target)
{
    const auto* from = reinterpret_cast<const Reference*>(source);
    auto* to = reinterpret_cast<Reference*>(target);
    if (!from || !to || from->magic != Reference::liveMagic || to->magic != Reference::liveMagic)
        return VX_ERROR_INVALID_REFERENCE;
    if (from->type != to->type) return VX_ERROR_INVALID_PARAMETERS;
    switch (from->type) {
    case VX_TYPE_LUT:
    case VX_TYPE_DISTRIBUTION:
    case VX_TYPE_TENSOR: return copyAs<DataObject>(*from, *to);
    case VX_TYPE_MATRIX: return copyAs<Matrix>(*from, *to);
    case VX_TYPE_CONVOLUTION: return copyAs<Convolution>(*from, *to);
    case VX_TYPE_ARRAY: return copyAs<Array>(*from, *to);
    case VX_TYPE_SCALAR: return copyAs<Scalar>(*from, *to);
    case VX_TYPE_IMAGE: return copyAs<Image>(*from, *to);
    case VX_TYPE_PYRAMID: return copyAs<Pyramid>(*from, *to);
    case VX_TYPE_REMAP: return copyAs<Remap>(*from, *to);
    case VX_TYPE_THRESHOLD: return copyAs<Threshold>(*from, *to);
    default: return VX_SUCCESS;
    }
}

} // namespace tvk::openvx
