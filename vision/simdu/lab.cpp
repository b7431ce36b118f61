// This kernel converts whole groups of eight pixels and leaves the rest of a row alone.
#include "vision/core/helpers.h"

extern "C" void rgb2labV(const u8* src, u8* dst, u32 width, const u16* gamma, const u16* reserved1, const u16* reserved2,
                         const s16* reserved3, const s16* cubeRoots)
{
    rgb2labC(src, dst, width & ~7u, gamma, reserved1, reserved2, reserved3, cubeRoots);
}
