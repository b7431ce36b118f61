// Lets everything link while implementations are missing: a missing SIMD implementation jumps to the portable one of its row,
// a missing portable one aborts. The stand-ins are weak symbols, so a function takes its place as soon as it is defined, and
//
//     nm <library> | grep ' W [^_]'
//
// lists those that are missing. When it lists nothing, delete this file; no other knows of it.
#include "vision/core/rows.h"

#ifdef __aarch64__
#define JUMP "b "
#else
#define JUMP "jmp "
#endif
#define STAND_IN(function, target)                                     \
    asm(".ifndef " #function "\n"                                      \
        ".weak " #function "\n"                                        \
        ".type " #function ", %function\n"                             \
        #function ": " JUMP #target "\n"                               \
        ".endif");

asm(".text");
#define ZEL_ROW(number, portable, simd, mark, ...) STAND_IN(portable, abort) STAND_IN(simd, portable)
#define ZEL_INTERNAL_ROW(number, portable, simd, mark, ...) STAND_IN(portable, abort) STAND_IN(simd, portable)
#include "vision/core/rows.def"
