/* Counts the coins on a picture, once by their outlines and once by their shape:  count_coins IN OUT. IN is a grey PGM picture,
   OUT a PPM picture with the outlines in red. */
#include "pictures.h"
#include <string.h>
#include <zel/zel.h>

enum { most = 1000, points = 500000 };

static uint32_t lengths[most], *starts[most], buffer[points];
static int32_t hierarchy[4 * most];
static zelCircle circles[most];

int main(int count, char** arguments)
{
    if (count != 3) {
        fprintf(stderr, "usage: count_coins IN OUT\n");
        return 2;
    }
    const Picture picture = readPicture(arguments[1]);
    if (picture.channels != 1) fail("is not grey", arguments[1]);
    const unsigned width = picture.width, height = picture.height;

    /* Edges, thick enough to close outlines. What they enclose is filled, specks vanish. */
    const Picture edges = createPicture(width, height, 1), mask = createPicture(width, height, 1);
    int16_t* const gradients = calloc((size_t)width * height, 2 * sizeof(int16_t));
    if (!gradients) fail("needs more memory than there is", arguments[1]);
    if (zelFilterCannyu8(picture.pixels, width, height, 0, 3, 60, 120, ZELVI_NORM_L1, edges.pixels, 0, gradients,
                         gradients + (size_t)width * height, 0))
        fail("has no edges", arguments[1]);
    zelFilterDilate3x3u8(edges.pixels, width, height, mask.pixels);
    zelSegmentFGMasku8(mask.pixels, width, height, width, 0, 60);

    uint32_t coins = 0, found = 0;
    void* const handle = zelFindContoursAllocate(width);
    zelFindContoursExternalu8(mask.pixels, width, height, 0, most, &coins, lengths, starts, buffer, points, hierarchy, handle);
    zelFindContoursDelete(handle);

    const Picture result = createPicture(width, height, 3);
    for (size_t i = 0; i < (size_t)width * height; ++i) memset(result.pixels + 3 * i, picture.pixels[i], 3);
    zelDrawContourInterleavedu8(result.pixels, width, height, 0, coins, NULL, lengths, starts, points, buffer, hierarchy, 0, 1,
                                255, 0, 0, 0, 0, 0);
    writePicture(result, arguments[2]);

    /* Circles with radii from 12 to 32, at least 25 apart. */
    void* const memory = malloc((size_t)16 * width * height);
    if (!memory) fail("needs more memory than there is", arguments[1]);
    zelHoughCircleu8(picture.pixels, width, height, 0, circles, &found, most, 25, 80, 15, 12, 32, memory);
    printf("%u coins, %u circles\n", coins, found);

    free(memory);
    free(gradients);
    free(picture.pixels);
    free(edges.pixels);
    free(mask.pixels);
    free(result.pixels);
    return 0;
}
