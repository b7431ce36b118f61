// Which sums of floats the DSP may be asked for.
#pragma once
#include "platform/types.h"

namespace zel::core {

/// The DSP adds up in single precision, and loses small summands in longer sums.
constexpr bool isShortSum(u64 summands) { return summands <= 65536; }

} // namespace zel::core
