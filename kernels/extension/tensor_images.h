// For kernels that take a tensor as an image, with the dimensions channels, width and height, and an array as one pixel.
#pragma once
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// A graph accepts every tensor as an output. So the kernels compare their tensors themselves, also in every run.
inline void checkTensorImages(const Tensor& in, const Tensor& out)
{
    const bool isImage = in.dimensionCount == 3 && isOneOf(in.dataType, {VX_TYPE_UINT8, VX_TYPE_INT32, VX_TYPE_FLOAT32});
    require(isImage && out.dataType == in.dataType && out.dimensions == in.dimensions, VX_ERROR_INVALID_FORMAT);
    require(in.strides[2] <= UINT32_MAX && std::max(in.dimensions[1], in.dimensions[2]) <= UINT32_MAX);
}

inline void checkChannels(const Tensor& in) { require(isOneOf(u32(in.dimensions[0]), {1, 3, 4})); }

} // namespace tvk::openvx
