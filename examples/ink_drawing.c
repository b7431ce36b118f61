/* Turns a colour picture into a drawing in ink:  ink_drawing IN OUT, from PPM to PGM. */
#include "images.h"
#include <VX/vx_ext_orv_nodes.h>

/* Reads a colour picture, runs a graph that turns it grey, smooths it and compares each pixel with
   its surroundings, and writes the black and white result. Input and output images lie directly on
   the memory of the two pictures, so the pixels are counted and saved without copying them back.
   The graph has to run, and the context has to go, before that memory is read and freed. */
int main(int count, char** arguments)
{
    if (count != 3) {
        fprintf(stderr, "usage: ink_drawing IN OUT\n");
        return 2;
    }
    const Picture in = readPicture(arguments[1]), drawing = createPicture(in.width, in.height, 1);
    if (in.channels != 3) fail("is not in colour", arguments[1]);

    vx_context context = vxCreateContext();
    check(vxGetStatus((vx_reference)context), "a context");
    const vx_graph graph = vxCreateGraph(context);
    const vx_image grey = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8); /* the format chooses the conversion */
    const vx_image smooth = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
    vxZelColorConvertNode(graph, imageOn(context, in), grey);
    vxZelFilterGaussianNode(graph, grey, VX_EXT_ORV_GAUSSIAN_5x5, smooth);
    vxZelFilterThresholdNode(graph, smooth, VX_EXT_ORV_THRESHOLD_ADAPTIVE_GAUSSIAN_11x11, VX_EXT_ORV_THRESHOLD_BINARY, 255, 5,
                             imageOn(context, drawing));
    check(vxProcessGraph(graph), "the graph");
    check(vxReleaseContext(&context), "its own context"); /* and all objects with it */

    const size_t pixels = (size_t)in.width * in.height;
    size_t ink = 0;
    /* A pixel of 0 is ink; the threshold gives the others 255. */
    for (size_t i = 0; i < pixels; ++i) ink += drawing.pixels[i] == 0;
    printf("%zu of %zu pixels are ink\n", ink, pixels);
    writePicture(drawing, arguments[2]);
    free(in.pixels);
    free(drawing.pixels);
    return 0;
}
