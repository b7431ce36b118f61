// Lets everything link while implementations are missing: a missing SIMD, DSP or GPU implementation jumps to the one that does
// its work, a missing portable one aborts, a missing service reports failure. The stand-ins are weak symbols, so a function
// takes its place as soon as it is defined, and
//
//     nm <library> | grep ' W [^_]'
//
// lists those that are missing. When it lists nothing, delete this file; no other knows of it.
#include "vision/core/helpers.h"
#include "vision/core/remote.h"
#include "vision/core/word.h"
#include "vision/rdsp/domains.h"
#include "vision/rdsp/services.h"
#include "zel/zel_core.h"
#include "zel/zel_rows.h"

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
#define ZEL_HELPER(pointer, portable, simd, ...) STAND_IN(portable, abort) STAND_IN(simd, portable)
#include "vision/core/helpers.def"
#define ZEL_DSP STAND_IN   // for test programs without vision/rdsp
#include "vision/core/dsp.def"

#define FAILS(result, function, arguments, status) \
    extern "C" __attribute__((weak)) result function arguments { return status; }
#define DOES_NOTHING(function) extern "C" __attribute__((weak)) void function() {}

// The DSP's session and channels.
FAILS(u32, zelDsxSessionInit, (u32, const char*), 1)
DOES_NOTHING(domain_channel_close_adsp)
DOES_NOTHING(domain_channel_close_cdsp)
DOES_NOTHING(domain_channel_close_mdsp)
FAILS(u64, probeDsxTimeQ, (dsxProfileCommand, u32), 0)

