// The built-in kernels.
#pragma once
#include "framework/context/kernel_registry.h"

namespace tvk::openvx {

/// Adds those that this library has.
void addStockKernels(Context& context);

} // namespace tvk::openvx
