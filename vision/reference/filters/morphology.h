// Other names of the functions for squares of any size.
#pragma once
#include "vision/core/rows.h"

ZEL_API decltype(zelFilterErodeNxNu8C) zelFilterErodeNxNu8V_New, zelFilterErodeNxNu8V_Old;
ZEL_API decltype(zelFilterDilateNxNu8C) zelFilterDilateNxNu8V_New, zelFilterDilateNxNu8V_Old;
