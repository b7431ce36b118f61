// Finds what has changed between two pictures: with a graph, and with the same four steps at once.
#include <VX/vx.h>
#include <VX/vxu.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

// Makes a blue picture and a copy with a white rectangle, then marks the pixels whose brightness
// differs by more than a limit. Both ways convert to YUV, take the Y channel, subtract and apply
// the threshold; one leaves the images between the steps to a graph, the other creates them
// itself. Each way fills its own result buffer, and the program returns 0 when the two buffers are
// equal.
enum { width = 640, height = 480 };

static void check(vx_status status, const char* what)
{
    if (status == VX_SUCCESS) return;
    fprintf(stderr, "%s: status %d\n", what, (int)status);
    exit(1);
}

// Takes the handle by value, so only this copy is cleared. The caller's variable keeps its old
// value and must not be used again.
static void release(vx_image image) { check(vxReleaseImage(&image), "release image"); }

// The caller owns the new image and has to release it.
static vx_image newPicture(vx_context context)
{
    const vx_pixel_value_t blue = {.RGB = {0, 0, 255}};
    vx_image picture = vxCreateImage(context, width, height, VX_DF_IMAGE_RGB);
    check(vxSetImagePixelValues(picture, &blue), "picture");
    return picture;
}

static void paintRectangle(vx_image picture)
{
    const vx_pixel_value_t white = {.RGB = {255, 255, 255}};
    // Covers columns 200 to 299 and rows 150 to 199, which is 100 x 50 = 5000 pixels.
    const vx_rectangle_t area = {200, 150, 300, 200}; // the end lies outside
    // An image made from a region shares the pixels of its parent, so filling the part paints the
    // picture itself, and releasing the part leaves the paint there.
    vx_image part = vxCreateImageFromROI(picture, &area);
    check(vxSetImagePixelValues(part, &white), "rectangle");
    release(part);
}

// The node stays in its graph; only our handle goes.
static void keep(vx_node node, const char* what)
{
    check(vxGetStatus((vx_reference)node), what);
    check(vxReleaseNode(&node), what);
}

static void findInGraph(vx_context context, const vx_image pictures[2], vx_threshold threshold, vx_image changes)
{
    vx_graph graph = vxCreateGraph(context);
    // Virtual images exist for the graph alone. A size of 0 x 0 lets the graph derive it from the
    // inputs when it is verified.
    vx_image yuv[2], luma[2], difference = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT);
    for (int i = 0; i < 2; ++i) {
        yuv[i] = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_IYUV);  // the format chooses the conversion
        luma[i] = vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_VIRT); // the kernel says what this becomes
        keep(vxColorConvertNode(graph, pictures[i], yuv[i]), "conversion");
        keep(vxChannelExtractNode(graph, yuv[i], VX_CHANNEL_Y, luma[i]), "channel");
    }
    keep(vxAbsDiffNode(graph, luma[0], luma[1], difference), "difference");
    keep(vxThresholdNode(graph, difference, threshold, changes), "threshold");
    // The first run also verifies the graph, so wrong formats or sizes between the nodes show up
    // here.
    check(vxProcessGraph(graph), "graph");

    for (int i = 0; i < 2; ++i) {
        release(yuv[i]);
        release(luma[i]);
    }
    release(difference);
    check(vxReleaseGraph(&graph), "release graph");
}

static void findAtOnce(vx_context context, const vx_image pictures[2], vx_threshold threshold, vx_image changes)
{
    // One YUV image serves both pictures, because each immediate call is finished when it returns
    // and the channel is taken out before the next conversion. Without a graph to derive them,
    // sizes and formats must be given.
    vx_image yuv = vxCreateImage(context, width, height, VX_DF_IMAGE_IYUV);
    vx_image luma[2], difference = vxCreateImage(context, width, height, VX_DF_IMAGE_U8);
    for (int i = 0; i < 2; ++i) {
        luma[i] = vxCreateImage(context, width, height, VX_DF_IMAGE_U8);
        check(vxuColorConvert(context, pictures[i], yuv), "conversion at once");
        check(vxuChannelExtract(context, yuv, VX_CHANNEL_Y, luma[i]), "channel at once");
    }
    check(vxuAbsDiff(context, luma[0], luma[1], difference), "difference at once");
    check(vxuThreshold(context, difference, threshold, changes), "threshold at once");

    for (int i = 0; i < 2; ++i) release(luma[i]);
    release(yuv);
    release(difference);
}

int main(void)
{
    static vx_uint8 results[2][height][width]; // of the graph, and at once
    const vx_rectangle_t all = {0, 0, width, height};
    const vx_imagepatch_addressing_t packed = {width, height, 1, width, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};

    vx_context context = vxCreateContext();
    check(vxGetStatus((vx_reference)context), "context");
    vx_image pictures[2] = {newPicture(context), newPicture(context)};
    paintRectangle(pictures[1]);

    // Blue has a low Y and white a high one, so the rectangle lies well above 100, while the rest
    // differs by 0.
    vx_pixel_value_t limit = {.S32 = 100}; /* the values of thresholds are 32 bits wide */
    vx_threshold threshold = vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_BINARY, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8);
    check(vxCopyThresholdValue(threshold, &limit, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), "limit");

    for (int i = 0; i < 2; ++i) {
        // A new output for each way, so the second cannot inherit pixels from the first.
        vx_image changes = vxCreateImage(context, width, height, VX_DF_IMAGE_U8);
        (i == 0 ? findInGraph : findAtOnce)(context, pictures, threshold, changes);
        check(vxCopyImagePatch(changes, &all, 0, &packed, results[i], VX_READ_ONLY, VX_MEMORY_TYPE_HOST), "result");
        release(changes);
    }
    int changed = 0;
    // Counts in the graph's result; the comparison below covers the other one. The painted area
    // makes 5000 the number to expect.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) changed += results[0][y][x] != 0;
    const int areEqual = memcmp(results[0], results[1], sizeof results[0]) == 0;
    printf("%d of %d pixels changed, graph and immediate results %s\n", changed, width * height,
           areEqual ? "are equal" : "differ");

    for (int i = 0; i < 2; ++i) release(pictures[i]);
    check(vxReleaseThreshold(&threshold), "release threshold");
    check(vxReleaseContext(&context), "release context");
    return !areEqual;
}
