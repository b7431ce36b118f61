/* Contours, regions, lines and circles, moving things before a background. */
#ifndef ZEL_SEGMENT_H
#define ZEL_SEGMENT_H

#include "zel/zel_types.h"

/* ---- Contours ----------------------------------------------------------------------------- */

/* Contours are the borders of regions that are not 0. Pixels that touch at a corner belong together. The outermost pixels of
   the image count as 0. The search changes the image. The arrays belong to the caller, and none may be null:

   - numContourPoints, contourStartPoints, and hierarchy and holeFlag where they exist, have room for maxNumContours contours.
   - pointBuffer has room for pointBufferSize values, which are pairs of x and y. At least one value stays free.
     contourStartPoints leads to the first of each contour, and numContourPoints counts its pairs. Each pixel is listed.
   - hierarchy has 4 values for each contour: the next and the previous one at the same level, the first one inside, the one
     around. -1 is none.
   - holeFlag is 1 for the border of a hole, which consists of the pixels around it.

   The search ends when one of them is full. */

/* Makes a handle for images with this stride, which is not 0. Null when there is no memory. Free it with
   zelFindContoursDelete. */
ZEL_API void* zelFindContoursAllocate(uint32_t srcStride);
ZEL_API void zelFindContoursDelete(void* contourHandle);
/* Outer borders only. */
ZEL_API void zelFindContoursExternalu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint32_t maxNumContours, uint32_t* numContours, uint32_t* numContourPoints,
                                       uint32_t** contourStartPoints, uint32_t* pointBuffer, uint32_t pointBufferSize,
                                       int32_t* hierarchy, void* contourHandle);
/* All borders: in a list, in two levels (regions and their holes), or in as many as there are. */
ZEL_API void zelFindContoursListu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   uint32_t maxNumContours, uint32_t* numContours, uint32_t* numContourPoints,
                                   uint32_t** contourStartPoints, uint32_t* pointBuffer, uint32_t pointBufferSize,
                                   void* contourHandle);
ZEL_API void zelFindContoursCcompu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                    uint32_t maxNumContours, uint32_t* numContours, uint32_t* holeFlag,
                                    uint32_t* numContourPoints, uint32_t** contourStartPoints, uint32_t* pointBuffer,
                                    uint32_t pointBufferSize, int32_t* hierarchy, void* contourHandle);
ZEL_API void zelFindContoursTreeu8(uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                   uint32_t maxNumContours, uint32_t* numContours, uint32_t* holeFlag,
                                   uint32_t* numContourPoints, uint32_t** contourStartPoints, uint32_t* pointBuffer,
                                   uint32_t pointBufferSize, int32_t* hierarchy, void* contourHandle);

/* Draw the first contour, those that follow it in hierarchy at the same level, and all inside them. nContours only matters if
   it is 0. hierarchy may not be null: make one for the contours of zelFindContoursListu8 and for polygons of your own. A single
   one has -1, -1, -1, -1.

   thickness 0 fills them, any other draws lines of one pixel. Filling leaves out the pixels on the right and lower edge, and so
   thin regions as a whole: draw the lines as well. Lines are only closed if the ends of the contour touch, so repeat the first
   point of a polygon. Points may lie beyond the right and the lower edge.

   Holes stay as they are if holeFlag is null. Otherwise they are filled with the hole color, whatever thickness is. max_level
   has no effect. Interleaved and planar images have three channels; those of a planar image follow each other. */
ZEL_API void zelDrawContouru8(uint8_t* dst, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t nContours,
                              const uint32_t* holeFlag, const uint32_t* numContourPoints, uint32_t* const* contourStartPoints,
                              uint32_t pointBufferSize, const uint32_t* pointBuffer, const int32_t* hierarchy,
                              uint32_t max_level, int32_t thickness, uint8_t color, uint8_t hole_color);
ZEL_API void zelDrawContourInterleavedu8(uint8_t* dst, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                         uint32_t nContours, const uint32_t* holeFlag, const uint32_t* numContourPoints,
                                         uint32_t* const* contourStartPoints, uint32_t pointBufferSize,
                                         const uint32_t* pointBuffer, const int32_t* hierarchy, uint32_t max_level,
                                         int32_t thickness, uint8_t colorR, uint8_t colorG, uint8_t colorB, uint8_t hole_colorR,
                                         uint8_t hole_colorG, uint8_t hole_colorB);
ZEL_API void zelDrawContourPlanaru8(uint8_t* dst, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t nContours,
                                    const uint32_t* holeFlag, const uint32_t* numContourPoints,
                                    uint32_t* const* contourStartPoints, uint32_t pointBufferSize, const uint32_t* pointBuffer,
                                    const int32_t* hierarchy, uint32_t max_level, int32_t thickness, uint8_t colorR,
                                    uint8_t colorG, uint8_t colorB, uint8_t hole_colorR, uint8_t hole_colorG,
                                    uint8_t hole_colorB);

/* ---- Regions ------------------------------------------------------------------------------ */

/* Fill the region around a pixel that has its value. connectivity is 4 or 8. cc receives what is known of the region. */

/* The destination is 0 elsewhere. cc may be null. The CPU does not use lineBuffer. A DSP is sent it, so unless it is null it
   has to have room for 12 * max(srcWidth, srcHeight) values of 32 bits. */
ZEL_API void zelFloodfillSimpleu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                  uint32_t dstStride, uint32_t xBegin, uint32_t yBegin, uint8_t newVal,
                                  zelConnectedComponent* cc, uint8_t connectivity, void* lineBuffer);
/* The destination is a copy of the source elsewhere. If cc is null, it returns ZELVI_ERROR_FAILURE, though the region is
   filled. */
ZEL_API zelStatus zelFloodfillMergedu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                       uint8_t* dst, uint32_t dstStride, uint32_t xBegin, uint32_t yBegin, uint8_t newVal,
                                       zelConnectedComponent* cc, uint8_t connectivity);

/* Divide an image with 1 or 3 channels into regions, numbered from 1. Neighbors belong together when they differ by less than
   the threshold; with three channels it applies to the squared distance of the colors. */

/* Regions below minRegionSize are merged with the most similar one beside them. A few may remain, also those that lie wholly in
   the outermost rows and columns, and with three channels all those whose mean color is 45 or more away from the ones around.
   Regions of any size are merged if their mean colors differ by less than the threshold. workBuffer has labelStride * height
   bytes and 11 more for each pixel, or 13 with three channels; its address is a multiple of 8. */
ZEL_API int32_t zelImageSegmentationRegionGrow(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride,
                                               uint32_t channels, int32_t threshold, uint32_t minRegionSize, uint32_t* labels,
                                               uint32_t labelStride, uint8_t* workBuffer);
/* Regions begin at the seeds, which are pairs of x and y, and at the pixels around them that resemble them. If compareWithSeed
   is not 0, pixels are compared with the seed, else with their neighbor. What no region reaches becomes 0. Regions are numbered
   in the order of the seeds, but one seed may begin several, or none. */
ZEL_API zelStatus zelImageSegmentationSeedRegionGrows16(const int16_t* src, uint32_t width, uint32_t height, uint32_t stride,
                                                        uint32_t channels, uint32_t threshold, const uint32_t* seeds,
                                                        uint32_t seedCount, uint8_t compareWithSeed, uint32_t* labels,
                                                        uint32_t labelStride);

/* Regions that hardly change over several gray values (MSER).

   Connected pixels up to a gray value are a dark region, those from a gray value on a bright one. It grows from value to value.
   A region is found where its growth over delta values, divided by its area, is least: it has become less until there, is below
   maxVariation, and becomes more afterwards. So it needs several neighboring gray values within, and more than one around: a
   square drawn on a plain ground is none. Regions have more than minArea and fewer than maxArea pixels, and are larger than the
   last one found inside them by more than minDiversity, as a part of their own area. Pixels at the edge of the image belong to
   none. Where several areas join at the last gray value of a region, it may hold only some of them.

   The first function makes a handle for regions of neighbors above, below and beside, the second includes diagonals. width is
   from 51 to 8160, height from 6 to 65535, and delta from 1 to 255. The handle serves images from 3 x 3 up to width x height
   pixels; for smaller ones maxArea shrinks with them. Return 1, or 0 when that fails. */
ZEL_API int32_t zelMserInit(uint32_t width, uint32_t height, uint32_t delta, uint32_t minArea, uint32_t maxArea,
                            float maxVariation, float minDiversity, void** mserHandle);
ZEL_API int32_t zelMserNN8Init(uint32_t width, uint32_t height, uint32_t delta, uint32_t minArea, uint32_t maxArea,
                               float maxVariation, float minDiversity, void** mserHandle);
ZEL_API void zelMserRelease(void* mserHandle);
/* Take handles of zelMserInit. Results: the number of regions, that of the pixels in each, and the pixels of all regions as
   pairs of x and y, with room for pointsArraySize pairs, which are twice as many values. Bright regions come first. Regions
   inside others have their pixels once more: room for 2 / minDiversity images is usually enough. The functions that return a
   value return 1, or 0 when they fail. With too little room for pixels there are no regions then, with more than maxContours
   some are missing. */
ZEL_API void zelMseru8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                       uint32_t maxContours, uint32_t* numContours, uint32_t* numPointsInContour, uint32_t pointsArraySize,
                       uint32_t* pointsArray);
/* Also write for each region its smallest x, largest x, largest y and smallest y. recArray may be null. */
ZEL_API int32_t zelMseru8_v2(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                             uint32_t maxContours, uint32_t* numContours, uint16_t* recArray, uint32_t* numPointsInContour,
                             uint32_t pointsArraySize, uint16_t* pointsArray);
/* Also write the variation in 10000ths, the polarity (1 for dark regions, -1 for bright ones), and two numbers for the place in
   the tree of regions of one polarity: b lies in a if its node id is from that of a to the counter of a. Of two regions with
   one id the later is the outer one. The variation is that at the next gray value, where it has risen again. */
ZEL_API void zelMserExtu8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                          uint32_t maxContours, uint32_t* numContours, uint32_t* numPointsInContour, uint32_t* pointsArray,
                          uint32_t pointsArraySize, uint32_t* contourVariation, int32_t* contourPolarity,
                          uint32_t* contourNodeId, uint32_t* contourNodeCounter);
ZEL_API int32_t zelMserExtu8_v2(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight,
                                uint32_t srcStride, uint32_t maxContours, uint32_t* numContours, uint16_t* recArray,
                                uint32_t* numPointsInContour, uint32_t pointsArraySize, uint16_t* pointsArray,
                                uint32_t* contourVariation, int8_t* contourPolarity, uint32_t* contourNodeId,
                                uint32_t* contourNodeCounter);
/* Regions inside others share their pixels: staPointsInPath tells at which value of pathArray a region begins. pathArraySize is
   4 * srcWidth * srcHeight values. */
ZEL_API int32_t zelMserExtu8_v3(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight,
                                uint32_t srcStride, uint32_t maxContours, uint32_t* numContours, uint16_t* recArray,
                                uint32_t* staPointsInPath, uint32_t* numPointsInContour, uint32_t pathArraySize,
                                uint16_t* pathArray, uint32_t* contourVariation, int8_t* contourPolarity,
                                uint32_t* contourNodeId, uint32_t* contourNodeCounter);
/* The same for handles of zelMserNN8Init. */
ZEL_API int32_t zelMserNN8u8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                             uint32_t maxContours, uint32_t* numContours, uint16_t* recArray, uint32_t* numPointsInContour,
                             uint32_t pointsArraySize, uint16_t* pointsArray);
ZEL_API int32_t zelMserExtNN8u8(void* mserHandle, const uint8_t* srcPtr, uint32_t srcWidth, uint32_t srcHeight,
                                uint32_t srcStride, uint32_t maxContours, uint32_t* numContours, uint16_t* recArray,
                                uint32_t* numPointsInContour, uint32_t pointsArraySize, uint16_t* pointsArray,
                                uint32_t* contourVariation, int8_t* contourPolarity, uint32_t* contourNodeId,
                                uint32_t* contourNodeCounter);

/* ---- Lines and circles -------------------------------------------------------------------- */

/* Lines through the pixels that are not 0, usually edges. They are searched in tiles of 32 x 32 pixels, and then joined. In a
   tile a line needs more than 8 + 8 * threshold pixels, so from a threshold of 3 on thin lines are never found. Lines end at
   the edges of tiles, not where their pixels end. An image with more than 65535 columns or rows has none. */
ZEL_API void zelHoughLineu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, float threshold,
                            uint32_t maxLines, uint32_t* pNumLines, zelLine* pLines);
/* Circles in a gray image, those with the most votes first. Centers are rounded down. minDist is the smallest distance between
   two of them. cannyThreshold is in 256ths of the steepest slope in the image; edges go on down to half of it. accThreshold is
   for the votes of a center and for the edge pixels at its radius: both have to be more. Take 15 to 20 for real coins, and 13
   for discs with hard edges, below a radius of 8 only 8. Perfect ones with soft edges allow more: 20 for a radius of 8, up to
   60 for one of 20. Smooth discs with hard edges first, best with zelFilterGaussian11x11u8: their centers are up to 20 pixels
   off. Take a minRadius just below that of the smallest circle, or patterns inside win. Radii may be 2 too large. maxRadius 0
   stands for the longer side of the image, with which large images take very long, and any other that is not above minRadius
   for minRadius + 2. data is not used.

   An image with nothing but noise gives dozens of circles, because its steepest slopes are those of the noise. So leave out
   images in which zelFilterSobel3x3u8s16 finds no slope above 100: an edge has 4 times its height, and noise at the most some
   17 times its deviation. */
ZEL_API void zelHoughCircleu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, zelCircle* circles,
                              uint32_t* numCircles, uint32_t maxCircles, uint32_t minDist, uint32_t cannyThreshold,
                              uint32_t accThreshold, uint32_t minRadius, uint32_t maxRadius, void* data);

/* Straight edges, at most maxLines - 1. With two or more levels the search is faster: it takes the second one, which is half as
   large, and minLineLength is in pixels of that. With one level, lines lie half a pixel too far up and left. doBlur 1 smooths
   the image first, any other value doesn't. minMagnitude is the least slope, in gray levels a pixel. maxAngleCos is the cosine
   of the largest angle between the gradients of a line, usually 0.7 to 0.9: with 0.5 a fifth of a rectangle's sides is lost.

   A line has at most width + height pixels, and an edge that is blurred is several pixels thick. So a long one may end early,
   and its rest is another line. Lines end 3 pixels before the edge of the image, with more levels 7.

   All places are in pixels of level 0. cos and sin are the direction in which the image becomes brighter where the search
   began, which may be a corner; the ends tell more of the line. count is the number of its pixels, and strength the sum of
   their squared slopes. indexBuffer receives these pixels from index on, as y * width + x; it may be null, or has room for
   maxLines * (width + height) values. Returns ZELVI_ERROR_FAILURE when there is no working memory. */
ZEL_API zelStatus zelImageDetectLineSegmentsu8(const zelPyramidLevel_v2* srcPyr, uint32_t numLevels, uint32_t doBlur,
                                               uint32_t minLineLength, uint32_t minMagnitude, uint32_t maxLines,
                                               uint32_t* indexBuffer, zelLineSegment* lineSegments, uint32_t* numLineSegments,
                                               float maxAngleCos);
/* The places on a line where the image becomes brighter the fastest. For those where it becomes darker, search with -dir. The
   line has N steps dir, of length 1, to both sides of pos. maxima are whole numbers of steps from pos. threshold is the least
   rise over two steps, in gray levels. minCos2 is the least squared cosine of the angle between dir and the gradient. Returns
   ZELVI_ERROR_FAILURE for a line that comes within 2 pixels of the image's edge, for an N above srcWidth + srcHeight, and when
   there is no working memory. */
ZEL_API zelStatus zelFindMultipleMaximau8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                          const float* pos, const float* dir, uint32_t N, uint32_t maxNumMaxima,
                                          int32_t threshold, float* maxima, uint32_t* numMaxima, float minCos2);
/* Up to 256 edge pixels on the lines of a grid, as pairs of x and y: first those on its rows, then those on its columns. Behind
   each, gridSize pixels of the line are left out. gxgy has pairs of derivatives, mag their lengths, or the squares of these if
   the threshold is a square, too. gradStride is in pixels, and never 0. One pixel more on each side of the rectangle is read.
   It begins at x 2 and y 2 at least: if topLeftX or topLeftY is less, the whole rectangle moves there, and has to fit into the
   image even so. */
ZEL_API void zelImageDetectEdgePixelsu8(const int16_t* gxgy, const uint32_t* mag, uint32_t gradStride, uint32_t topLeftX,
                                        uint32_t topLeftY, uint32_t width, uint32_t height, uint32_t gridSize, float threshold,
                                        uint32_t nEdgePixelsMax, uint32_t* nEdgePixels, uint32_t* coordEdgePixels);

/* ---- Moments and tracking ----------------------------------------------------------------- */

/* If binary is not 0, pixels are divided by 255, so that those of a mask count as 1. */
ZEL_API void zelImageMomentsu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride, zelMoments* moments,
                               uint8_t binary);
ZEL_API void zelImageMomentss32(const int32_t* src, uint32_t width, uint32_t height, uint32_t stride, zelMoments* moments,
                                uint8_t binary);
ZEL_API void zelImageMomentsf32(const float* src, uint32_t width, uint32_t height, uint32_t stride, zelMoments* moments,
                                uint8_t binary);
/* Move a window to where the pixels are brightest. Each counts by its value, so all but the object should be 0, as in a mask.
   The window may begin anywhere, and is first moved inside the image. They end with a step shorter than epsilon pixels, and
   return the number of steps before it, or maxIterations, of which a negative number stands for 10000. An epsilon of 2 ends
   well: with less a window may go to and fro by a pixel all the time. */
ZEL_API uint32_t zelMeanShiftu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                zelTrackCriteria criteria);
ZEL_API uint32_t zelMeanShifts32(const int32_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria);
ZEL_API uint32_t zelMeanShiftf32(const float* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria);
/* Also adapt the window's size, and find the box around what is in it: width is the shorter side, height the longer one, and
   angle by how many degrees it is turned clockwise from upright, 0 to 179. They return -1 for an empty window; the box is not
   written then. */
ZEL_API int32_t zelConAdaTracku8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                 zelTrackCriteria criteria, zelTrackBox* box);
ZEL_API int32_t zelConAdaTracks32(const int32_t* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                  zelTrackCriteria criteria, zelTrackBox* box);
ZEL_API int32_t zelConAdaTrackf32(const float* src, uint32_t width, uint32_t height, uint32_t stride, zelTrackWindow* window,
                                  zelTrackCriteria criteria, zelTrackBox* box);

/* ---- Background --------------------------------------------------------------------------- */

/* A model of the background, for images with three channels. The first function returns the map that the others need as cbMap,
   or null when there is no memory. The last one frees both, and sets the pointer to null. */
ZEL_API void* zelCreateBGCodeBookModel(uint32_t width, uint32_t height, zelBGCodeBookModel** model);
ZEL_API void zelReleaseBGCodeBookModel(zelBGCodeBookModel** model);
/* Three values each: how far colors may be apart while learning, and how far below and above a learned color the background may
   be. At first they are 10, 10, 10, then 3, 1, 1, and 10, 1, 1. */
ZEL_API void zelConfigBGCodeBookModel(zelBGCodeBookModel* model, const uint8_t* cbBounds, const uint8_t* modMin,
                                      const uint8_t* modMax);
/* Learns from an image, where the mask is not 0. The mask may be null. What counts as background only ever widens: after a day
   of changing light, a thing that is darker than what is behind it is only seen at night, and clearing stale colors doesn't
   help. So make a new model now and then. */
ZEL_API void zelBGCodeBookUpdateu8(zelBGCodeBookModel* model, const uint8_t* image, uint32_t width, uint32_t height,
                                   uint32_t stride, const uint8_t* mask, uint32_t maskStride, void* cbMap,
                                   uint32_t* updateCount);
/* Writes 255 where an image differs from the background, else 0, and the number of pixels that differ. */
ZEL_API void zelBGCodeBookDiffu8(zelBGCodeBookModel* model, const uint8_t* image, uint32_t width, uint32_t height,
                                 uint32_t stride, uint8_t* fgMask, uint32_t fgMaskStride, void* cbMap, uint32_t* numForeground);
/* Forgets colors that were not seen for more than staleThresh updates, where the mask is not 0. Each call counts anew, so calls
   have to be more updates apart than that. The mask may be null. */
ZEL_API void zelBGCodeBookClearStaleu8(zelBGCodeBookModel* model, int32_t staleThresh, const uint8_t* mask, int32_t width,
                                       int32_t height, uint32_t maskStride, void* cbMap);

/* Compares two images by their integral images, as zelIntegrateImageYCbCr420PseudoPlanaru8 makes them, with its strides. Each
   pixel of the result stands for a cell of the image and is 255 where they differ, else 0. Two rows and columns on each side
   are always 0. Cells differ if their means are threshold gray levels apart; one that differs alone has to differ by 4 times
   that. Those that resemble the background up to 64 pixels to the side count as background. */
ZEL_API void zelFindForegroundIntegrateImageYCbCr420u32(const uint32_t* bgIntegralY, const uint32_t* bgIntegralCb,
                                                        const uint32_t* bgIntegralCr, const uint32_t* fgIntegralY,
                                                        const uint32_t* fgIntegralCb, const uint32_t* fgIntegralCr,
                                                        uint32_t srcWidth, uint32_t srcHeight, uint32_t integralYStride,
                                                        uint32_t integralCbStride, uint32_t integralCrStride,
                                                        uint8_t* outputMask, uint32_t outputWidth, uint32_t outputHeight,
                                                        uint32_t outputMaskStride, float threshold);
/* Removes small regions from a mask, those whose contour has fewer than minPoints points, and fills the others as
   zelDrawContouru8 does, so they lose their right and lower edge. */
ZEL_API void zelSegmentFGMasku8(uint8_t* mask, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint32_t reserved,
                                uint32_t minPoints);
/* Sets the history to the timestamp where the mask is not 0, and to 0 where it is older than the duration. When the timestamp
   wraps, as milliseconds do after 24 days, the last motion would stay for good: clear the history then. */
ZEL_API void zelUpdateMotionHistoryu8s32(const uint8_t* mask, uint32_t width, uint32_t height, uint32_t maskStride,
                                         int32_t* history, uint32_t historyStride, int32_t timestamp, int32_t duration);

#endif
