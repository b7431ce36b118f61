// Copies and fills the planes of images.
#pragma once
#include "framework/data/image_format.h"

namespace tvk::openvx {

/// Whether the memory from the first to the last sample of a plane meets that of another. Samples have so many bytes.
bool mayOverlap(const ImagePlane& a, std::size_t bytesOfA, const ImagePlane& b, std::size_t bytesOfB);

/// Copies the samples of `to`, each with so many bytes, from the same places of the other plane. Planes that overlap may need
/// memory for it, and throw without any.
void copyPixels(const ImagePlane& from, const ImagePlane& to, std::size_t bytes);

/// Sets all pixels of an image with these planes. Bytes that belong to no channel stay,
/// and planes without memory are left out.
void fillPixels(const ImageFormat& format, const ImagePlane (&planes)[4], const vx_pixel_value_t& value);

} // namespace tvk::openvx
