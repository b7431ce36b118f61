/* Moves a picture, and measures from its corners how far:  motion IN, a PPM. */
#include "images.h"
#include <VX/vxu.h>

/* Shifts the brightness of a picture by a known amount, finds corners in the original and follows
   them into the shifted copy with optical flow on pyramids. The corners then vote: the
   displacement shared by most of them is printed. Points are copied out of the library's arrays
   before the context is released, because the arrays go with it. */
enum { most = 1000 }; /* corners */

static vx_image brightnessOf(vx_context context, Picture picture)
{
    const vx_image yuv = vxCreateImage(context, picture.width, picture.height, VX_DF_IMAGE_IYUV);
    const vx_image brightness = vxCreateImage(context, picture.width, picture.height, VX_DF_IMAGE_U8);
    check(vxuColorConvert(context, imageOn(context, picture), yuv), "the picture");
    check(vxuChannelExtract(context, yuv, VX_CHANNEL_Y, brightness), "the brightness");
    return brightness;
}

/* The matrix leads from the new places to the old ones. */
static vx_image moved(vx_context context, vx_image image, Picture size, vx_float32 right, vx_float32 down)
{
    /* Stored column by column, with the shift last. The signs are negative because the warp asks
       where each output pixel comes from: with a move of (12.25, 7.25), the pixel at (100, 50) is
       sampled at (87.75, 42.75). */
    const vx_float32 elements[6] = {1, 0, 0, 1, -right, -down};
    const vx_matrix matrix = vxCreateMatrix(context, VX_TYPE_FLOAT32, 2, 3);
    const vx_image result = vxCreateImage(context, size.width, size.height, VX_DF_IMAGE_U8);
    check(vxCopyMatrix(matrix, (void*)elements, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), "the matrix");
    check(vxuWarpAffine(context, image, matrix, VX_INTERPOLATION_BILINEAR, result), "the move");
    return result;
}

/* A scalar takes over the value when it is created, so the address of a local variable will do.
   The handles are not kept; they go with the context. */
static vx_scalar scalar(vx_context context, vx_enum type, const void* value) { return vxCreateScalar(context, type, value); }

static vx_array cornersOf(vx_context context, vx_image image)
{
    const vx_float32 threshold = 60;
    const vx_array corners = vxCreateArray(context, VX_TYPE_KEYPOINT, most);
    /* Neighbouring weaker corners are suppressed. No separate count is asked for, since the array
       knows its own. */
    check(vxuFastCorners(context, image, scalar(context, VX_TYPE_FLOAT32, &threshold), vx_true_e, corners, NULL),
          "the corners");
    return corners;
}

static void follow(vx_context context, const vx_image images[2], vx_array from, vx_array to)
{
    /* The node needs an epsilon, but the criterion chosen below stops by the number of iterations. */
    const vx_float32 epsilon = 0;
    const vx_uint32 iterations = 30;
    /* Without estimates each search starts at the old place, and the second use of the old points
       below merely fills the parameter. */
    const vx_bool useEstimates = vx_false_e;
    const vx_graph graph = vxCreateGraph(context);
    vx_pyramid pyramids[2];
    for (int i = 0; i < 2; ++i) {
        pyramids[i] = vxCreateVirtualPyramid(graph, 4, VX_SCALE_PYRAMID_HALF, 0, 0, VX_DF_IMAGE_VIRT);
        vxGaussianPyramidNode(graph, images[i], pyramids[i]);
    }
    vxOpticalFlowPyrLKNode(graph, pyramids[0], pyramids[1], from, from, to, VX_TERM_CRITERIA_ITERATIONS,
                           scalar(context, VX_TYPE_FLOAT32, &epsilon), scalar(context, VX_TYPE_UINT32, &iterations),
                           scalar(context, VX_TYPE_BOOL, &useEstimates), 21);
    check(vxProcessGraph(graph), "the graph");
}

static vx_size read(vx_array array, vx_keypoint_t* points)
{
    vx_size count = 0;
    check(vxQueryArray(array, VX_ARRAY_NUMITEMS, &count, sizeof count), "an array");
    /* An empty array has no range to copy. */
    if (count)
        check(vxCopyArrayRange(array, 0, count, sizeof *points, points, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), "its points");
    return count;
}

int main(int count, char** arguments)
{
    static vx_keypoint_t from[most], to[most];
    if (count != 2) {
        fprintf(stderr, "usage: motion IN\n");
        return 2;
    }
    const Picture picture = readPicture(arguments[1]);
    if (picture.channels != 3) fail("is not in colour", arguments[1]);

    vx_context context = vxCreateContext();
    check(vxGetStatus((vx_reference)context), "a context");
    const vx_image before = brightnessOf(context, picture);
    /* Keypoints have integer coordinates, so the quarter pixels cannot show in the result: (12, 7)
       is to be expected. */
    const vx_image images[2] = {before, moved(context, before, picture, 12.25f, 7.25f)};
    const vx_array corners = cornersOf(context, before), found = vxCreateArray(context, VX_TYPE_KEYPOINT, most);
    follow(context, images, corners, found);
    const vx_size points = read(corners, from);
    /* The tracker keeps the order and number of its input points, so entry i here belongs to entry
       i of the corners and one count serves both. */
    read(found, to);
    check(vxReleaseContext(&context), "its own context"); /* and all objects with it */

    vx_size best = 0, agree = 0; /* the motion on which most corners agree */
    /* Tries the displacement of every corner and counts the tracked corners that share it exactly,
       which integers allow. On a tie the earlier one stays. This takes up to 1000 x 1000
       comparisons. Without corners the static arrays are still zero and the motion is (0, 0). */
    for (vx_size i = 0; i < points; ++i) {
        vx_size like = 0;
        for (vx_size j = 0; j < points; ++j)
            like += to[j].tracking_status && to[j].x - from[j].x == to[i].x - from[i].x &&
                    to[j].y - from[j].y == to[i].y - from[i].y;
        if (like > agree) {
            best = i;
            agree = like;
        }
    }
    printf("%zu of %zu corners moved by (%d, %d)\n", agree, points, (int)(to[best].x - from[best].x),
           (int)(to[best].y - from[best].y));
    free(picture.pixels);
    return 0;
}
