// The inner routines of vision functions, and the pointers to the versions in use. Read a pointer once for each call of a
// vision function, since the operating mode may change meanwhile:
//
//     const auto toLuma = word(rgb8882y_);
#pragma once
#include "platform/types.h"
#include "vision/core/word.h"
#include "zel/zel_types.h"

#define ZEL_HELPER(pointer, portable, simd, ...) ZEL_API std::type_identity_t<__VA_ARGS__> portable, simd, *pointer;
#include "vision/core/helpers.def"
