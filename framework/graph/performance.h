// How long runs take.
#pragma once
#include "VX/vx_types.h"
#include <algorithm>
#include <chrono>

namespace tvk::openvx {

/// Counts the runs of a node or graph. Times are nanoseconds of the monotonic clock.
struct Performance : vx_perf_t {
    Performance() : vx_perf_t{} { min = UINT64_MAX; }

    void start() { beg = now(); }
    void stop()
    {
        end = now();
        tmp = std::max<vx_uint64>(end - beg, 1);
        sum += tmp;
        avg = sum / ++num;
        min = std::min(min, tmp);
        max = std::max(max, tmp);
    }

private:
    static vx_uint64 now()
    {
        return vx_uint64(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1));
    }
};

} // namespace tvk::openvx
