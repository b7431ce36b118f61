// The functions for which the DSP is never asked, because its results are wrong. functions.def says which, and why.
#pragma once
#include "vision/core/rows.h"

namespace zel::dsp {

using core::InternalRow;
using core::Row;

/// Whether calls of a row stay on the CPU, also where the companion library offers a function for the DSP.
template <class> inline constexpr bool isKeptOnCpu = false;

#define OFFLOAD(...)
#define OFFLOAD_BY_HAND(...)
#define KEPT_ON_CPU(method, row, ...) template <> inline constexpr bool isKeptOnCpu<row> = true;
#define NOT_OFFLOADED(...)
#include "vision/rdsp/functions.def"

} // namespace zel::dsp
