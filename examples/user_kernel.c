// Halves the brightness of an image twice, with a kernel of its own.
#include <VX/vx.h>
#include <stdio.h>
#include <stdlib.h>

// Registers a kernel that halves bytes and runs it twice in one graph, with a virtual image
// between the two nodes. When the graph is verified, the validator checks the input and describes
// the output; when it runs, the kernel maps both images and works row by row. The result is
// compared with a quarter of the input, and the exit code is 0 if all pixels fit.
enum { width = 100, height = 60, stride = 128 }; // rows in memory may be longer than the image

static void check(vx_status status, const char* what)
{
    if (status == VX_SUCCESS) return;
    fprintf(stderr, "%s: status %d\n", what, (int)status);
    exit(1);
}

// Takes images of bytes and describes the output: an image like the input.
static vx_status validate(vx_node node, const vx_reference images[], vx_uint32 count, vx_meta_format outputs[])
{
    // Stays 0 if the query fails, and the input is then refused as well.
    vx_df_image format = 0;
    (void)node;
    (void)count;
    vxQueryImage((vx_image)images[0], VX_IMAGE_FORMAT, &format, sizeof format);
    // The outputs are indexed like the parameters, so the description of the output belongs at 1.
    // It passes on size and format, which the virtual image needs.
    return format == VX_DF_IMAGE_U8 ? vxSetMetaFormatFromReference(outputs[1], images[0]) : VX_ERROR_INVALID_FORMAT;
}

static vx_status halve(vx_node node, const vx_reference* images, vx_uint32 count)
{
    const vx_enum usage[2] = {VX_READ_ONLY, VX_WRITE_ONLY};
    // The ends are filled in by the two queries below, so the kernel works for any size.
    vx_rectangle_t all = {0, 0, 0, 0};
    vx_imagepatch_addressing_t layout[2];
    void* memory[2] = {NULL, NULL}; // null asks for the images' own memory
    vx_map_id map[2];
    (void)node;
    (void)count;
    vxQueryImage((vx_image)images[0], VX_IMAGE_WIDTH, &all.end_x, sizeof all.end_x);
    vxQueryImage((vx_image)images[0], VX_IMAGE_HEIGHT, &all.end_y, sizeof all.end_y);
    for (int i = 0; i < 2; ++i) {
        const vx_status status =
            vxMapImagePatch((vx_image)images[i], &all, 0, &map[i], &layout[i], &memory[i], usage[i], VX_MEMORY_TYPE_HOST, 0);
        if (status != VX_SUCCESS) {
            // If the second mapping fails, the first must still be undone, or the input would
            // remain mapped.
            if (i == 1) vxUnmapImagePatch((vx_image)images[0], map[0]);
            return status;
        }
    }
    for (vx_uint32 y = 0; y < all.end_y; ++y) {
        // Each image has its own layout, so the start of a row is computed separately for both.
        // Within a row the bytes are taken as adjacent.
        const vx_uint8* from = vxFormatImagePatchAddress2d(memory[0], 0, y, &layout[0]);
        vx_uint8* to = vxFormatImagePatchAddress2d(memory[1], 0, y, &layout[1]);
        for (vx_uint32 x = 0; x < all.end_x; ++x) to[x] = from[x] / 2;
    }
    // Unmapping hands the written pixels back to the output image.
    for (int i = 0; i < 2; ++i) vxUnmapImagePatch((vx_image)images[i], map[i]);
    return VX_SUCCESS;
}

static vx_node addNode(vx_graph graph, vx_kernel kernel, vx_image from, vx_image to)
{
    vx_node node = vxCreateGenericNode(graph, kernel);
    // The indices must match the order in which the parameters were added to the kernel.
    check(vxSetParameterByIndex(node, 0, (vx_reference)from), "input");
    check(vxSetParameterByIndex(node, 1, (vx_reference)to), "output");
    return node;
}

int main(void)
{
    static vx_uint8 pixels[2][height * stride], result[height][width];
    // The pattern wraps at 256: byte 37 gets 259 - 256 = 3. It also fills the 28 bytes after each
    // row of 100 pixels.
    for (int i = 0; i < height * stride; ++i) pixels[0][i] = (vx_uint8)(i * 7);

    vx_context context = vxCreateContext();
    check(vxGetStatus((vx_reference)context), "context");
    const vx_imagepatch_addressing_t layout = {width, height, 1, stride, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    vx_image images[2];
    for (int i = 0; i < 2; ++i) {
        void* const memory = pixels[i];
        images[i] = vxCreateImageFromHandle(context, VX_DF_IMAGE_U8, &layout, &memory, VX_MEMORY_TYPE_HOST);
        check(vxGetStatus((vx_reference)images[i]), "image");
    }

    vx_enum id = 0;
    check(vxAllocateUserKernelId(context, &id), "kernel id");
    vx_kernel kernel = vxAddUserKernel(context, "org.example.halve", id, halve, 2, validate, NULL, NULL);
    check(vxAddParameterToKernel(kernel, 0, VX_INPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED), "parameter 0");
    check(vxAddParameterToKernel(kernel, 1, VX_OUTPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED), "parameter 1");
    // Parameters have to be added before this call, and nodes can be made from the kernel only
    // after it.
    check(vxFinalizeKernel(kernel), "kernel");

    vx_graph graph = vxCreateGraph(context);
    vx_image between = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT); // becomes what the validator describes
    // The second node reads what the first writes, and this dependency sets their order.
    vx_node nodes[2] = {addNode(graph, kernel, images[0], between), addNode(graph, kernel, between, images[1])};
    check(vxProcessGraph(graph), "graph");

    const vx_rectangle_t all = {0, 0, width, height};
    const vx_imagepatch_addressing_t packed = {width, height, 1, width, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    // While the image exists, its memory belongs to the library, so the result is fetched through
    // a copy and not read from the buffer directly.
    check(vxCopyImagePatch(images[1], &all, 0, &packed, result, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), "result");
    int wrong = 0;
    // Rounding down twice equals rounding down once: 7 becomes 3 and then 1, and 7 / 4 is 1.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) wrong += result[y][x] != pixels[0][y * stride + x] / 4;

    vx_perf_t time;
    check(vxQueryGraph(graph, VX_GRAPH_PERFORMANCE, &time, sizeof time), "performance");
    // Times are in nanoseconds, so dividing by a million gives milliseconds.
    printf("%d wrong pixels, %d run, %.3f ms\n", wrong, (int)time.num, (double)time.avg / 1e6);

    for (int i = 0; i < 2; ++i) {
        check(vxReleaseNode(&nodes[i]), "release node");
        check(vxReleaseImage(&images[i]), "release image");
    }
    check(vxReleaseImage(&between), "release virtual image");
    check(vxReleaseGraph(&graph), "release graph");
    check(vxReleaseKernel(&kernel), "release kernel");
    check(vxReleaseContext(&context), "release context");
    return wrong != 0;
}
