// The rectangle around points.
#include "vision/core/pixels.h"

/// The width and height are distances: a point alone has none.
extern "C" void zelBoundingRectangleC(const u32* xy, u32 numPoints, u32* rectTopLeftX, u32* rectTopLeftY, u32* rectWidth,
                                      u32* rectHeight)
{
    // Starting from the first point needs no special largest value. Without points `xy` isn't read
    // and the results are 0.
    u32 left = numPoints ? xy[0] : 0, right = left, top = numPoints ? xy[1] : 0, bottom = top;
    for (std::size_t i = 0; i < numPoints; ++i) {
        left = std::min(left, xy[2 * i]);
        right = std::max(right, xy[2 * i]);
        top = std::min(top, xy[2 * i + 1]);
        bottom = std::max(bottom, xy[2 * i + 1]);
    }
    if (rectTopLeftX) *rectTopLeftX = left;
    if (rectTopLeftY) *rectTopLeftY = top;
    // This can't wrap, as `right` is never less than `left`. Points (3, 5) and (10, 5) give width
    // 7 and height 0.
    if (rectWidth) *rectWidth = right - left;
    if (rectHeight) *rectHeight = bottom - top;
}
ZEL_SAME(zelBoundingRectangleC, zelBoundingRectangleV)
