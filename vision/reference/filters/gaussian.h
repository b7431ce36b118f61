// The weights of two Gaussian filters, row by row.
#pragma once
#include "vision/core/rows.h"
#include <array>

ZEL_API const std::array<u32, 25> knl5x5;
ZEL_API const std::array<u32, 121> knl11x11;
