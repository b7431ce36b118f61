// A program may have functions and variables of its own with the names of the library's: both keep theirs. Those of public
// headers they share.
#include <VX/vx.h>
#include <VX/vxu.h>
#include <stdio.h>
#include <zel/zel.h>

int accumulate(void);
int accumulate(void) { return puts("The library called the program's function."); }

float colorWeight[256]; // in the library, how much pixels count in a bilateral filter

static int smoothedPeak(void)
{
    uint8_t pixels[8 * 8] = {0}, smoothed[8 * 8];
    pixels[8 * 4 + 4] = 100;
    zelBilateralFilter5x5u8(pixels, 8, 8, 8, smoothed, 8);
    return smoothed[8 * 4 + 4];
}

int main(void)
{
    libLogPrint = 1;
    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE); // sets it to 0
    printf("log %d, peak %d, ", libLogPrint, smoothedPeak());

    vx_context context = vxCreateContext();
    const vx_pixel_value_t five = {.U8 = 5}, thousand = {.S16 = 1000};
    const vx_image image = vxCreateUniformImage(context, 8, 8, VX_DF_IMAGE_U8, &five);
    const vx_image sum = vxCreateUniformImage(context, 8, 8, VX_DF_IMAGE_S16, &thousand);
    const vx_status status = vxuAccumulateImage(context, image, sum);

    const vx_rectangle_t first = {0, 0, 1, 1};
    const vx_imagepatch_addressing_t layout = {1, 1, 2, 2, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    vx_int16 pixel = 0;
    vxCopyImagePatch(sum, &first, 0, &layout, &pixel, VX_READ_ONLY, VX_MEMORY_TYPE_HOST);
    printf("status %d, sum %d\n", (int)status, pixel);
    return vxReleaseContext(&context);
}
