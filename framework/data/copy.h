// Copies what data objects hold.
#pragma once
#include "VX/vx_types.h"
#include <cstddef>

namespace tvk::openvx {

/// Gives an object the contents of another one of its type; of their attributes only thresholds take some. What doesn't fit is
/// left out, with VX_ERROR_NO_RESOURCES, or VX_ERROR_INVALID_PARAMETERS for a remap. Other objects than data stay as they are.
VX_EXPORT vx_status copyRef(vx_reference source, vx_reference target);

} // namespace tvk::openvx

/// Copies as many bytes as fit, and returns their number.
VX_EXPORT std::size_t memscpy(void* target, std::size_t targetSize, const void* source, std::size_t sourceSize);
