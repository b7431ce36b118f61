/* Blurs a picture on the GPU and on the CPU, and compares the results:  gpu PICTURE
   It takes a PGM file. */
#include "pictures.h"
#include <string.h>
#include <zel/zel.h>
#include <zel/zel_gpu.h>

static uint8_t* allocate(uint32_t size)
{
    uint8_t* const memory = zelMemAlloc(size, 128);
    if (!memory) fail("needs more memory than there is", "a picture");
    memset(memory, 0, size);
    return memory;
}

int main(int count, char** arguments)
{
    if (count != 2) fail("needs the name of a PGM file", arguments[0]);
    const Picture picture = readPicture(arguments[1]);
    if (picture.channels != 1) fail("is not grey", arguments[1]);

    const int32_t hasGpu = zelInitGPU();
    if (hasGpu) zelInitSharedMem(ZELVIHW_GPU); /* from now on zelMemAlloc gives memory that both processors use */

    const uint32_t width = picture.width, height = picture.height, size = width * height;
    uint8_t *const src = allocate(size), *const one = allocate(size), *const other = allocate(size);
    memcpy(src, picture.pixels, size);
    zelBoxFilter11x11u8G(src, width, height, width, one, width);
    zelBoxFilter11x11u8(src, width, height, width, other, width);

    uint32_t different = 0;
    for (uint32_t i = 0; i < size; ++i) different += one[i] != other[i];
    printf("%s: %u pixels differ\n", hasGpu ? "GPU" : "no GPU", (unsigned)different);

    zelMemFree(src);
    zelMemFree(one);
    zelMemFree(other);
    if (hasGpu) zelCleanupGPU();
    free(picture.pixels);
    return different != 0;
}
