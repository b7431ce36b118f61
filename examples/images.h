/* Pictures as images for graphs. */
#include "pictures.h"
#include <VX/vx.h>

/* Gives the graph examples a status check that ends the program and a way to use a picture's
   pixels as an image without copying them. */
static void check(vx_status status, const char* what)
{
    if (status != VX_SUCCESS) fail("the library refuses it", what);
}

/* An image in the memory of a picture. */
static vx_image imageOn(vx_context context, Picture picture)
{
    const vx_int32 channels = (vx_int32)picture.channels, stride = channels * (vx_int32)picture.width;
    const vx_imagepatch_addressing_t layout = {picture.width,  picture.height, channels, stride,
                                               VX_SCALE_UNITY, VX_SCALE_UNITY, 1,        1};
    /* The library expects an array of plane pointers; these formats have one plane. The pixels
       must outlive the image. */
    void* const memory = picture.pixels;
    const vx_df_image format = channels == 3 ? VX_DF_IMAGE_RGB : VX_DF_IMAGE_U8;
    const vx_image image = vxCreateImageFromHandle(context, format, &layout, &memory, VX_MEMORY_TYPE_HOST);
    check(vxGetStatus((vx_reference)image), "the picture");
    return image;
}
