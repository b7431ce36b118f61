/* Marks the pixels that differ between two frames, with a graph of two kernels. */
#include <VX/vx.h>
#include <stdio.h>

enum { width = 6, height = 1 };

static vx_image imageOn(vx_context context, void* pixels)
{
    const vx_imagepatch_addressing_t layout = {.dim_x = width, .dim_y = height, .stride_x = 1, .stride_y = width};
    return vxCreateImageFromHandle(context, VX_DF_IMAGE_U8, &layout, &pixels, VX_MEMORY_TYPE_HOST);
}

/* Why a node could not be made, or else what the verification of its graph found. */
static vx_status statusOf(vx_node node)
{
    vx_status status = vxGetStatus((vx_reference)node);
    if (status == VX_SUCCESS) vxQueryNode(node, VX_NODE_STATUS, &status, sizeof status);
    return status;
}

int main(void)
{
    vx_uint8 before[width] = {10, 20, 35, 40, 20, 60}, now[width] = {10, 20, 30, 40, 50, 60}, changed[width];
    vx_pixel_value_t noise = {.S32 = 10};

    vx_context context = vxCreateContext();
    vx_threshold limit = vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_BINARY, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8);
    vxCopyThresholdValue(limit, &noise, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);

    vx_graph graph = vxCreateGraph(context);
    vx_image difference = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
    const vx_node nodes[2] = {vxAbsDiffNode(graph, imageOn(context, before), imageOn(context, now), difference),
                              vxThresholdNode(graph, difference, limit, imageOn(context, changed))};

    vx_status status = vxVerifyGraph(graph);
    for (int i = 0; i < 2; ++i) {
        const vx_status ofNode = statusOf(nodes[i]);
        if (ofNode == VX_SUCCESS) continue;
        fprintf(stderr, "Node %d is refused: status %d\n", i, (int)ofNode); /* vx_types.h names it */
        status = ofNode;
    }
    if (status == VX_SUCCESS) status = vxProcessGraph(graph); /* once for each frame */
    vxReleaseContext(&context);                               /* and all objects with it */
    if (status != VX_SUCCESS) {
        fprintf(stderr, "The graph has failed: status %d\n", (int)status);
        return 1;
    }

    for (int x = 0; x < width; ++x) printf("%d ", changed[x]); /* 0 0 0 0 255 0 */
    puts("");
    return 0;
}
