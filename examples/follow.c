// Follows the corners of a patterned square through eleven frames: with a graph, and at once.
#include <VX/vx.h>
#include <VX/vx_ext_orv.h>
#include <VX/vx_ext_orv_nodes.h>
#include <VX/vxu_ext_orv.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

// Paints a patterned square, finds its corners once in frame 0 and then follows them through ten
// moves. For every move the same two images are repainted with neighbouring frames, the points are
// tracked by a graph built beforehand, and then the immediate function tracks them again from the
// same start. The graph's results become the starting points of the next move, so tracking errors
// can add up. The exit code is 0 when both ways gave identical bytes in all moves.
enum { width = 640, height = 480, most = 50, frames = 11, window = 21, passes = 20, levels = 3 };

static void check(vx_status status, const char* what)
{
    if (status == VX_SUCCESS) return;
    fprintf(stderr, "%s: status %d\n", what, (int)status);
    exit(1);
}

// 6 x 6 fields of 20 x 20 pixels on a grey background. The square moves by (3, 2) a frame.
static void paint(vx_image frame, int number)
{
    // Static, because 307200 bytes are much for a stack. The whole buffer is refilled on every
    // call, or the square of the frame before would still show.
    static vx_uint8 pixels[height][width];
    memset(pixels, 60, sizeof pixels);
    // Greys run from 80 to 239, so they fit a byte and differ from the background's 60. The field
    // in column 2, row 1 gets 80 + (74 + 91) % 160 = 85. In frame 10 the square covers columns 230
    // to 349 and rows 170 to 289, still inside the picture.
    for (int y = 0; y < 120; ++y)
        for (int x = 0; x < 120; ++x)
            pixels[150 + 2 * number + y][200 + 3 * number + x] = (vx_uint8)(80 + (37 * (x / 20) + 91 * (y / 20)) % 160);
    const vx_rectangle_t all = {0, 0, width, height};
    const vx_imagepatch_addressing_t packed = {width, height, 1, width, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    check(vxCopyImagePatch(frame, &all, 0, &packed, pixels, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), "frame");
}

static vx_size countOf(vx_array array)
{
    vx_size count = 0;
    check(vxQueryArray(array, VX_ARRAY_NUMITEMS, &count, sizeof count), "count");
    return count;
}

static vx_size readPoints(vx_array array, vx_coordinates2df_t* points)
{
    const vx_size count = countOf(array);
    // The caller's buffer needs room for the whole array, at most 50 items here. With no items
    // there is no range to copy, and the buffer stays as it was.
    if (count) check(vxCopyArrayRange(array, 0, count, sizeof *points, points, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), "points");
    return count;
}

static void writePoints(vx_array array, const vx_coordinates2df_t* points, vx_size count)
{
    // Adding appends, so without this step the points of earlier frames would stay and soon exceed
    // the capacity of 50.
    check(vxTruncateArray(array, 0), "empty array");
    if (count) check(vxAddArrayItems(array, count, points, sizeof *points), "new points");
}

static vx_size findCorners(vx_context context, vx_image frame, vx_coordinates2df_t* points)
{
    // The detector gives integer coordinates but the tracker takes floats, hence the detour
    // through this buffer.
    vx_coordinates2d_t corners[most];
    vx_array found = vxCreateArray(context, VX_TYPE_COORDINATES2D, most);
    check(vxuZelGoodFeatureToTrack(context, frame, 100, 10, 10, found), "corners");
    const vx_size count = countOf(found);
    if (count) check(vxCopyArrayRange(found, 0, count, sizeof *corners, corners, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), "corners");
    for (vx_size i = 0; i < count; ++i) {
        points[i].x = (float)corners[i].x;
        points[i].y = (float)corners[i].y;
    }
    check(vxReleaseArray(&found), "release corners");
    return count;
}

int main(void)
{
    vx_context context = vxCreateContext();
    check(vxGetStatus((vx_reference)context), "context");
    vx_image before = vxCreateImage(context, width, height, VX_DF_IMAGE_U8);
    vx_image after = vxCreateImage(context, width, height, VX_DF_IMAGE_U8);
    vx_pyramid pyramid = vxCreatePyramid(context, levels, VX_SCALE_PYRAMID_HALF, width, height, VX_DF_IMAGE_U8);
    vx_array points = vxCreateArray(context, VX_TYPE_COORDINATES2DF, most);
    vx_array tracked = vxCreateArray(context, VX_TYPE_COORDINATES2DF, most);
    vx_array statuses = vxCreateArray(context, VX_TYPE_INT32, most);

    vx_graph graph = vxCreateGraph(context);
    // The node is bound to these objects, not to their contents. That is why the loop repaints the
    // images and refills the array instead of making new ones.
    vx_node node = vxZelTrackLKOpticalFlowNode(graph, before, after, pyramid, pyramid, NULL, NULL, points, window, window,
                                               passes, tracked, statuses);
    check(vxGetStatus((vx_reference)node), "node");

    vx_coordinates2df_t first[most], now[most], again[most];
    paint(before, 0);
    const vx_size count = findCorners(context, before, first);
    memcpy(now, first, sizeof now);
    int differ = 0;
    for (int frame = 1; frame < frames; ++frame) {
        paint(before, frame - 1);
        paint(after, frame);
        writePoints(points, now, count);
        check(vxProcessGraph(graph), "graph");
        // Must come before the immediate call, which writes to the same output array. The input
        // array still holds the old places, so both ways start alike.
        const vx_size found = readPoints(tracked, now);
        check(vxuZelTrackLKOpticalFlow(context, before, after, pyramid, pyramid, NULL, NULL, points, window, window, passes,
                                       tracked, statuses),
              "tracking at once");
        // A difference in any frame is kept to the end. The points are compared only when both
        // counts fit, and then byte for byte, with no tolerance.
        differ |= found != count || readPoints(tracked, again) != count || memcmp(now, again, count * sizeof *now) != 0;
    }

    // Ten moves of (3, 2) make 30.0 and 20.0 the averages of perfect tracking.
    double right = 0, down = 0;
    for (vx_size i = 0; i < count; ++i) {
        right += now[i].x - first[i].x;
        down += now[i].y - first[i].y;
    }
    right /= (double)count;
    down /= (double)count;
    printf("%u points moved by %.1f to the right and %.1f down\n", (unsigned)count, right, down);

    check(vxReleaseNode(&node), "release node");
    check(vxReleaseGraph(&graph), "release graph");
    check(vxReleasePyramid(&pyramid), "release pyramid");
    check(vxReleaseArray(&points), "release points");
    check(vxReleaseArray(&tracked), "release points");
    check(vxReleaseArray(&statuses), "release statuses");
    check(vxReleaseImage(&before), "release frame");
    check(vxReleaseImage(&after), "release frame");
    // Last, since the objects released above were created in this context.
    check(vxReleaseContext(&context), "release context");
    return differ;
}
