// Prepares an image for the search for contours: pixels become 0 or 1, and those at the edges 0.
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include <cstring>

using namespace zel;

extern "C" void zelPreProcessu8C(u8* image, u32 width, u32 height, u32 stride)
{
    if (!width) return;
    for (u32 y = 0; y < height; ++y) {
        u8* const row = Plane<u8>{image, stride}.row(y);
        if (y == 0 || y == height - 1) std::memset(row, 0, width);
        for (std::size_t x = 0; x < width; ++x) row[x] = row[x] != 0;
        row[0] = row[width - 1] = 0;
    }
}
ZEL_SAME(zelPreProcessu8C, zelPreProcessu8V)
