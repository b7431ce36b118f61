// The operating modes that zelOperationMode has no names for.
#pragma once
#include "platform/types.h"

namespace zel::core {

/// They all have this bit. Other values with it are errors; unknown values without it mean portable code.
inline constexpr u32 specialModeBit = 0x80000000;

/// Portable code for everything.
inline constexpr u32 portableMode = 0x80000002;
/// Both do the same as ZELVI_OP_CPU_PERFORMANCE.
inline constexpr u32 simdMode = 0x80000001, otherSimdMode = 0x80000004;
/// Both send even small and badly aligned images to the DSP.
inline constexpr u32 uncheckedDspMode = 0x80000008, otherUncheckedDspMode = 0x80000400;
/// The GPU for all that it can do.
inline constexpr u32 gpuMode = 0x80000020;

} // namespace zel::core
