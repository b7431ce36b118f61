/* Turns a camera's frame into RGB, then into grey, and counts the values. */
#include <stdio.h>
#include <zel/zel.h>

enum { width = 640, height = 480 };

/* An NV12 frame has Y for each pixel, and then a pair (Cb, Cr) for each 2 x 2 pixels. */
static uint8_t luma[height][width], chroma[height / 2][width], rgb[height][3 * width], grey[height][width];

int main(void)
{
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; x += 2) {
            const int left = x < width / 2; /* red there, blue at the right */
            luma[y][x] = luma[y][x + 1] = left ? 76 : 29;
            chroma[y / 2][x] = left ? 85 : 255;
            chroma[y / 2][x + 1] = left ? 255 : 107;
        }

    int32_t counts[256];
    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
    zelColorYCbCr420PseudoPlanarToRGB888u8(luma[0], chroma[0], width, height, 0, 0, rgb[0], 0);
    zelColorRGB888ToGrayu8(rgb[0], width, height, 0, grey[0], 0);
    zelImageIntensityHistogram(grey[0], width, 0, 0, width, height, counts);

    const int left = grey[0][0], right = grey[0][width - 1];
    printf("%d pixels of grey %d, %d of grey %d\n", counts[left], left, counts[right], right);
    return 0;
}
