// Operating modes: which implementation of each vision function is in use.
#pragma once
#include "vision/core/rows.h"
#include "zel/zel_core.h"

/// The same as zelSetOperationMode, but the mode does not count as the one that the application wants.
ZEL_API s32 zelSetOperationMode_internal(zelOperationMode mode);

namespace zel::core {

/// Returns to the mode that the application has set last. Not to be called under a lock that another call of these functions
/// may wait for.
void restoreOperationMode();

} // namespace zel::core
