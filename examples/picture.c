/* Draws the edges of a picture with a graph of kernels:  picture IN OUT, PGM or PPM; the edges are a PGM. */
#include "images.h"

/* The brightness of a colour picture. */
static vx_image addBrightness(vx_graph graph, vx_image color, vx_uint32 width, vx_uint32 height)
{
    /* The format given here decides what the conversion produces. The planar YUV image keeps the
       brightness in a plane of its own, which the next node takes out. */
    const vx_image yuv = vxCreateVirtualImage(graph, width, height, VX_DF_IMAGE_IYUV);
    const vx_image brightness = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
    vxColorConvertNode(graph, color, yuv);
    vxChannelExtractNode(graph, yuv, VX_CHANNEL_Y, brightness);
    return brightness;
}

/* Smooths the brightness, finds edges and counts them. The output image lies on the memory of the
   new picture, so the result is there after the graph has run. */
int main(int count, char** arguments)
{
    if (count != 3) {
        fprintf(stderr, "usage: picture IN OUT\n");
        return 2;
    }
    const Picture in = readPicture(arguments[1]), edges = createPicture(in.width, in.height, 1);

    vx_context context = vxCreateContext();
    check(vxGetStatus((vx_reference)context), "a context");
    const vx_threshold threshold = vxCreateThreshold(context, VX_THRESHOLD_TYPE_RANGE, VX_TYPE_UINT8);
    /* Canny edges start where the gradient exceeds the upper value. Between the two values a pixel
       counts only if it is connected to such an edge, and below the lower one it is dropped. */
    const vx_int32 weak = 80, strong = 160;
    vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_LOWER, &weak, sizeof weak);
    vxSetThresholdAttribute(threshold, VX_THRESHOLD_THRESHOLD_UPPER, &strong, sizeof strong);

    const vx_graph graph = vxCreateGraph(context);
    const vx_image picture = imageOn(context, in), out = imageOn(context, edges);
    /* A grey picture is already its own brightness and goes to the filter directly. */
    const vx_image brightness = in.channels == 3 ? addBrightness(graph, picture, in.width, in.height) : picture;
    const vx_image smooth = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
    vxGaussian3x3Node(graph, brightness, smooth);
    /* Gradients come from a 3 x 3 window, and their strength is the sum of both absolute values,
       which the two limits refer to. */
    vxCannyEdgeDetectorNode(graph, smooth, threshold, 3, VX_NORM_L1, out);
    check(vxProcessGraph(graph), "the graph");
    /* Must follow the run and precede the freeing of the pixels that its images use. */
    check(vxReleaseContext(&context), "its own context"); /* and all objects with it */

    const size_t pixels = (size_t)in.width * in.height;
    size_t found = 0;
    for (size_t i = 0; i < pixels; ++i) found += edges.pixels[i] != 0;
    printf("%zu of %zu pixels are edges\n", found, pixels);
    writePicture(edges, arguments[2]);
    free(in.pixels);
    free(edges.pixels);
    return 0;
}
