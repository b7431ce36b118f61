// The functions that an operating mode moves from the CPU to the DSP and the GPU, for the companion library.
#pragma once
#include "vision/core/rows.h"

// Write the choice of slots into a manager's tables. Return 0, or 1 when nothing could be chosen.
ZEL_API s32 uHWLowPowerModeTable(ZEL_FUNC_MANAGER* manager);
ZEL_API s32 uHWPerformanceModeTable(ZEL_FUNC_MANAGER* manager);
ZEL_API s32 uQCpuOffloadModeTable(ZEL_FUNC_MANAGER* manager);

// Let the variables in remotes.def point to the implementations for the DSP and the GPU.
ZEL_API void uHWLowPowerMode(), uHWPerformanceMode(), uQCpuOffloadMode();
