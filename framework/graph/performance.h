// How long runs take.
#pragma once
#include "VX/vx_types.h"
#include "framework/base/clock.h"
#include <algorithm>

namespace tvk::openvx {

/// Counts the runs of a node or graph. Times are nanoseconds of the monotonic clock.
struct Performance : vx_perf_t {
    Performance() : vx_perf_t{} { min = UINT64_MAX; }

    void start() { beg = now(); }
    void stop(u64 time = now())
    {
        end = time;
        tmp = std::max<vx_uint64>(end - beg, 1);
        sum += tmp;
        avg = sum / ++num;
        min = std::min(min, tmp);
        max = std::max(max, tmp);
    }
};

} // namespace tvk::openvx
