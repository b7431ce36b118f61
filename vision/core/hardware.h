// What the device offers. The functions that applications may call are declared in zel_core.h.
#pragma once
#include "platform/types.h"
#include "zel/zel_core.h"
#include <string_view>

ZEL_API u32 defaultDSP;                  // the DSP that serves all calls, one of ZELVI_RDSP_DOMAINS
ZEL_API u32 RDSP_initflag, GPU_initflag; // 1: the companion library has started the DSP, or the GPU

/// 1 on chips whose DSP and GPU are of no use.
ZEL_API u8 zel_check_only_cpu();

namespace zel::core {

struct CpuInfo {
    u32 hardware = ZELVIHW_CPUINFO; // the bits of zelAvailableHardware that the processor decides
    bool cpuOnly = false;
};
/// Understands the text of /proc/cpuinfo.
CpuInfo readCpuInfo(std::string_view text);

/// Switches the trace of calls on or off, as the device's properties say.
void readLogSwitch();

} // namespace zel::core
