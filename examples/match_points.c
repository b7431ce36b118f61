/* Finds the corners of one part of a picture again in another, darker part:  match_points PICTURE
   It takes a PGM file of at least 477 x 461 pixels. */
#include "pictures.h"
#include <math.h>
#include <string.h>
#include <zel/zel.h>

/* Cuts two overlapping views out of one picture, the second shifted and darker, and describes the
   surroundings of each corner by 36 numbers. The descriptors of the first view go into a search
   tree, which is then asked for the nearest one to each descriptor of the second. As the shift is
   known, every match can be checked against it. */
enum { size = 440, border = 13, most = 4000 };

typedef struct {
    unsigned char pixels[size * size];
    /* Corners are x, y pairs: corner i lies at 2 * i and 2 * i + 1, its descriptor starts at 36 *
       i, and its inverse length is at i. */
    uint32_t corners[2 * most], count;
    int8_t descriptors[36 * most];
    float inverseLengths[most];
} View;
/* Static, as each view takes more than 380000 bytes. */
static View first, second;

/* The part from (left, top) on, with so many quarters of its brightness. */
static void look(View* view, Picture picture, unsigned left, unsigned top, unsigned quarters)
{
    for (unsigned y = 0; y < size; ++y)
        for (unsigned x = 0; x < size; ++x)
            view->pixels[y * size + x] = (unsigned char)(picture.pixels[(top + y) * picture.width + left + x] * quarters / 4);
}

static void describeCorners(View* view, int32_t threshold)
{
    /* Shared by both calls, so this function must not run in two threads at once. */
    static uint32_t scores[most], memory[3 * most + size + 1];
    zelCornerFast9Scoreu8_v2(view->pixels, size, size, 0, threshold, border, view->corners, scores, most, &view->count, 1,
                             memory);
    for (uint32_t i = 0; i < view->count; ++i) {
        const uint32_t x = view->corners[2 * i], y = view->corners[2 * i + 1];
        unsigned char around[25 * 25], patch[17 * 17];
        /* Copies 12 pixels to each side of the corner. The border of 13 keeps this inside the
           view: a corner at x = 13 needs columns 1 to 25. */
        for (uint32_t row = 0; row < 25; ++row) memcpy(around + 25 * row, view->pixels + (y - 12 + row) * size + x - 12, 25);
        zelCopyRotated17x17u8(around, patch, 0);
        uint32_t lengthSquared = 1; /* a patch without contrast keeps its zeros */
        zelDescriptor17x17u8To36s8(patch, view->descriptors + 36 * i, &lengthSquared);
        /* Starting from 1 keeps this division finite for a flat patch. */
        view->inverseLengths[i] = 1 / sqrtf((float)lengthSquared);
    }
}

int main(int count, char** arguments)
{
    enum { right = 37, down = 21 };
    if (count != 2) {
        fprintf(stderr, "usage: match_points PICTURE\n");
        return 2;
    }
    const Picture picture = readPicture(arguments[1]);
    if (picture.channels != 1) fail("is not grey", arguments[1]);
    /* The second view ends at column 37 + 440 = 477 and row 21 + 440 = 461. */
    if (picture.width < size + right || picture.height < size + down) fail("is too small", arguments[1]);

    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
    look(&first, picture, 0, 0, 4);
    look(&second, picture, right, down, 3);
    describeCorners(&first, 40);
    /* Three quarters of the brightness leave three quarters of the contrast, so 40 becomes 30. */
    describeCorners(&second, 30);

    void* tree;
    if (zelKDTreeCreate36s8f32(first.descriptors, first.inverseLengths, (int32_t)first.count, &tree)) fail("no memory", "tree");
    unsigned found = 0, moved = 0;
    for (uint32_t i = 0; i < second.count; ++i) {
        uint32_t matches, match;
        float distance;
        zelKDTreeQuery36s8f32(tree, second.descriptors + 36 * i, second.inverseLengths[i], 1, 0.02f, 200, NULL, &matches,
                              &match, &distance);
        if (!matches) continue;
        ++found;
        /* The second view starts further right and down, so its corner (100, 50) is (137, 71) in
           the first. */
        moved += first.corners[2 * match] == second.corners[2 * i] + right &&
                 first.corners[2 * match + 1] == second.corners[2 * i + 1] + down;
    }
    printf("%u of %u corners found again, %u of them moved by (%d, %d)\n", found, second.count, moved, right, down);
    zelKDTreeDestroy36s8f32(tree);
    free(picture.pixels);
    return 0;
}
