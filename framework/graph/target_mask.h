// Where a program lets kernels run.
#pragma once
#include "framework/runtime/jumbo_runner.h"

namespace tvk::openvx {

/// The bits of a node's target, and of a context's target for immediate functions.
struct TargetMask {
    static constexpr u64 cpu = graph::runnerCpu;
    static constexpr u64 gpu = graph::runnerGpu;
    static constexpr u64 dsp = graph::runnerDsp;
    static constexpr u64 reference = 0x200; // the portable code. It has no runner, so only immediate functions get there

    static constexpr u64 anyRunner = cpu | gpu | dsp;
    static constexpr u64 all = anyRunner | reference;
};

} // namespace tvk::openvx
