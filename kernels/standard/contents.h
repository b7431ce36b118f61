// Copies of whole data objects, as the kernels for control flow make them.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Refuses with the text that these kernels have for most failures.
void requireValid(bool condition, vx_status status = VX_ERROR_INVALID_PARAMETERS);

/// Refuses what is no data, such as graphs.
void checkIsData(const Reference& object);

/// What two objects must have in common before one can take the contents of the other.
MetaFormat commonAttributes(const Reference& object);

/// Describes an output that takes the contents of an input.
void describeCopy(const Reference& input, const Reference& output, MetaFormat& description);

/// Copies the contents of an object. Those of an object array are copied item by item; the answer has the bits of all statuses.
vx_status copyContents(const Reference& from, Reference& to);

} // namespace tvk::openvx
