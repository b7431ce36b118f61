#include "vision/core/helpers.h"
#include "vision/core/rows.h"

#define ZEL_HELPER(pointer, portable, simd, ...) decltype(pointer) pointer = portable;
#include "vision/core/helpers.def"

void zel::core::uCHelper()
{
#define ZEL_HELPER(pointer, portable, simd, ...) store(pointer, portable);
#include "vision/core/helpers.def"
}

void zel::core::uVHelper()
{
#define ZEL_HELPER(pointer, portable, simd, ...) store(pointer, simd);
#include "vision/core/helpers.def"
}
