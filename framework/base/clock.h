// The time that all durations are taken from.
#pragma once
#include "platform/types.h"
#include <chrono>

namespace tvk::openvx {

/// Nanoseconds of the monotonic clock.
inline u64 now() { return u64(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1)); }

} // namespace tvk::openvx
