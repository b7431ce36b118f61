/* Draws the edges of a picture:  picture IN OUT, both PGM or PPM. */
#include "pictures.h"
#include <zel/zel.h>

int main(int count, char** arguments)
{
    if (count != 3) return fprintf(stderr, "usage: picture IN OUT\n"), 2;
    const Picture in = readPicture(arguments[1]), edges = createPicture(in.width, in.height, in.channels);

    /* The difference between each pixel and the next one. The last column has no next one and stays black. */
    const unsigned rowBytes = in.width * in.channels;
    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
    zelAbsDiffu8(in.pixels, in.pixels + in.channels, rowBytes - in.channels, in.height, rowBytes, edges.pixels, rowBytes);

    writePicture(edges, arguments[2]);
    free(in.pixels), free(edges.pixels);
    return 0;
}
