// Remembers for each pixel when something last moved there.
#include "vision/core/loops.h"

using namespace zel;

/// Pixels that move get the time, and those whose time is over get 0.
extern "C" void zelUpdateMotionHistoryu8s32C(const u8* mask, u32 width, u32 height, u32 maskStride, s32* history,
                                             u32 historyStride, s32 timestamp, s32 duration)
{
    const s32 oldest = clampTo<s32>(s64{timestamp} - duration);
    for (u32 y = 0; y < height; ++y)
        forEach(width, [=, moves = Plane<const u8>{mask, maskStride}.row(y),
                        times = Plane<s32>{history, historyStride}.row(y)](std::size_t x) {
            const s32 time = times[x] < oldest ? 0 : times[x];
            times[x] = moves[x] ? timestamp : time;
        });
}
ZEL_SAME(zelUpdateMotionHistoryu8s32C, zelUpdateMotionHistoryu8s32V)
