// Memory from the allocator that an application or the companion library has installed.
#pragma once
#include "platform/types.h"

namespace zel::core {

/// Null when none is installed, or when it has nothing to give. zelMemFree returns the memory to the allocator that it came
/// from, whichever is installed by then.
void* allocateInstalled(u32 bytes, u32 alignment);

} // namespace zel::core
