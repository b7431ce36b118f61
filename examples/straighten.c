/* Tilts a picture, finds out how from points in both, and puts it straight again:  straighten IN OUT, both PGM. */
#include "pictures.h"
#include <math.h>
#include <zel/zel.h>

/* Warps a picture with a known matrix, follows a grid of points from the original into the tilted
   copy, and fits a homography to the pairs that were followed. That matrix is used to measure the
   remaining error and to warp the tilted copy back. Both pyramids must exist before the tracking
   starts. */
enum { levels = 5, step = 16, most = 65535 };

/* Points of the picture, where they went, and which of them were followed there. */
static float from[2 * most], to[2 * most];
static int32_t status[most];
/* Indices of 16 bits suffice because there are at most 65535 points, the last with index 65534. */
static uint16_t followed[most];

static Picture warp(Picture picture, const float* matrix)
{
    const Picture result = createPicture(picture.width, picture.height, 1);
    zelWarpPerspectiveu8_v4(picture.pixels, picture.width, picture.height, 0, result.pixels, result.width, result.height, 0,
                            matrix, ZELVI_INTERP_BILINEAR, ZELVI_BORDER_UNDEFINED, 0);
    return result;
}

static void createPyramid(Picture picture, zelPyramidLevel_v2* pyramid)
{
    /* The levels are filled only after the allocation returned 0. Five levels halve the size four
       times, hence the 16: 640 x 480 ends as 40 x 30. */
    if (zelPyramidAllocate_v2(pyramid, picture.width, picture.height, picture.width, 1, levels, 0) ||
        zelPyramidCreateu8_v2(picture.pixels, picture.width, picture.height, 0, levels, pyramid))
        fail("has a width or height that is no multiple of 16", "the picture");
}

/* Replaces a point by the one where the matrix sends it. */
static void move(const float* m, float* point)
{
    /* Both coordinates are read before the first is overwritten, since the second result needs the
       old x too. Dividing by w gives the perspective. */
    const float x = point[0], y = point[1], w = m[6] * x + m[7] * y + m[8];
    point[0] = (m[0] * x + m[1] * y + m[2]) / w;
    point[1] = (m[3] * x + m[4] * y + m[5]) / w;
}

int main(int count, char** arguments)
{
    if (count != 3) {
        fprintf(stderr, "usage: straighten IN OUT\n");
        return 2;
    }
    const Picture picture = readPicture(arguments[1]);
    if (picture.channels != 1) fail("is not grey", arguments[1]);

    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
    const float tilt[9] = {0.98f, -0.08f, 22, 0.08f, 0.98f, -14, 0.00005f, 0, 1}; /* from tilted to straight places */
    const Picture tilted = warp(picture, tilt);
    zelPyramidLevel_v2 pyramid[levels], tiltedPyramid[levels];
    createPyramid(picture, pyramid);
    createPyramid(tilted, tiltedPyramid);

    int points = 0;
    /* Starts one step away from the edge. A picture of 640 x 480 gives 39 x 29 = 1131 points; a
       very large one stops at the capacity of the arrays. */
    for (unsigned y = step; y < picture.height; y += step)
        for (unsigned x = step; x < picture.width && points < most; x += step, ++points) {
            from[2 * points] = (float)x;
            from[2 * points + 1] = (float)y;
        }
    zelTrackLKOpticalFlowu8_v3(picture.pixels, tilted.pixels, picture.width, picture.height, 0, pyramid, tiltedPyramid, from,
                               NULL, to, status, points, 15, 15, levels, ZELVI_TERM_ITERATIONS, 30, 0, 0);
    zelPointCorrespondenceSet pairs = {from, to, 2, 2, (uint32_t)points, followed, 0};
    /* Leaves out lost points, whose places would mislead the fit. The arrays stay as they are; the
       list of indices selects from them. */
    for (int i = 0; i < points; ++i)
        if (status[i] == 1) followed[pairs.numIndices++] = (uint16_t)i;
    printf("%u of %d points were followed\n", pairs.numIndices, points);

    float found[9]; /* from straight to tilted places */
    if (zelGeomHomographyRobustFitf32_v2(&pairs, found, 1, 0)) fail("shows too little", arguments[1]);
    double error = 0;
    for (int i = 0; i < points; ++i) {
        float point[2] = {from[2 * i], from[2 * i + 1]};
        /* One matrix leads to the tilted place and the other back, so a perfect fit returns each
           point to its start. All points of the grid are measured, even those that were not
           followed. */
        move(found, point);
        move(tilt, point);
        error += hypot(point[0] - from[2 * i], point[1] - from[2 * i + 1]);
    }
    printf("They end %.3f pixels from their places\n", error / points);

    /* The warp wants a matrix from output to input places. The output is straight and the input
       tilted, which is the direction of the fit, so no inverse is needed. */
    const Picture straight = warp(tilted, found);
    writePicture(straight, arguments[2]);
    zelPyramidDelete_v2(pyramid, levels, 1);
    zelPyramidDelete_v2(tiltedPyramid, levels, 1);
    free(picture.pixels);
    free(tilted.pixels);
    free(straight.pixels);
    return 0;
}
