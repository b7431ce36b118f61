// Fills the region of equal pixels around a seed, and measures it.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// The simple variant clears everything else, the merged one keeps the source there. The record is optional.
ZEL_API s32 zelFloodFill(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 variant, u8* dst,
                         u32 dstStride, u32 seedX, u32 seedY, u8 newValue, zelConnectedComponent* component, u8 connectivity)
{
    // The seed is unsigned, so the upper bounds are enough. They also refuse an empty image: with
    // a width of 0 no seedX is small enough.
    if (!src || !dst || seedX >= width || seedY >= height) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Declared at function level so that it outlives the switch, since component may point to it
    // in either case.
    zelConnectedComponent own;
    if (!component) component = &own; // the merged variant reports a fill without a record as a failure
    switch (variant) {
    // Only this variant needs working memory, so only this case can fail with
    // ZELVI_ERROR_NO_MEMORY.
    case VX_EXT_ORV_FLOOD_FILL_SIMPLE: {
        constexpr std::size_t bytesPerLine = 12 * sizeof(u32); // what the DSP needs for each row or column
        // The longer side decides, because the space has to do for rows as well as columns. An
        // image of 640 x 480 takes 48 * 640 = 30720 bytes.
        const Scratch<u8> spans(bytesPerLine * std::max(width, height));
        if (!spans) return ZELVI_ERROR_NO_MEMORY;
        return callVersion(mode, ZEL_VERSIONS(zelFloodfillSimpleu8), src, width, height, srcStride, dst, dstStride, seedX,
                           seedY, newValue, component, connectivity, spans.data());
    }
    case VX_EXT_ORV_FLOOD_FILL_MERGED:
        // Same arguments as the simple variant, but without the working memory at the end.
        return callVersion(mode, ZEL_VERSIONS(zelFloodfillMergedu8), src, width, height, srcStride, dst, dstStride, seedX,
                           seedY, newValue, component, connectivity);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// Both the kernel and the immediate call do their work here. The size is the input's throughout,
// and the output may be larger. Its rows are handed over exactly width bytes apart, so a fill that
// clears whole rows ends at the last pixel of each row and can't reach bytes beyond it. Whatever
// was measured comes back in region.
static vx_status runFloodFill(contextMode mode, const Image& in, vx_coordinates2d_t seed, u8 value, u8 connectivity,
                              vx_enum variant, Image& out, zelConnectedComponent& region)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const AtStride d(view<u8>(out, width, height), width, height, width); // the simple fill clears whole rows
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        // Each call of the lambda starts with an empty record, so nothing measured by an earlier
        // attempt in another mode can remain in it.
        region = {};
        return zelFloodFill(m, s.data, width, height, s.stride, u32(variant), d.data(), width, seed.x, seed.y, value, &region,
                            connectivity);
    });
}

// Runs the fill and then spreads the record over the output scalars. They are set whatever the
// status is, and the status is returned only afterwards, so after a failure they show what region
// holds at that point.
static vx_status extFloodFillAll(contextMode mode, const Arguments& args)
{
    zelConnectedComponent region = {};
    const vx_status status = runFloodFill(mode, args.get<Image>(0), {args.value<u32>(1), args.value<u32>(2)}, args.value<u8>(3),
                                          args.value<u8>(4), args.value<vx_enum>(5), args.get<Image>(6), region);
    u32 index = 7; // of the first of the scalars that describe the region
    // The order of the fields has to match parameters 7 to 12 of the kernel's table: area goes to
    // 7, the mean value to 8, and the box to 9 up to 12.
    for (u32 field : {region.area, region.avgValue, region.rectX, region.rectY, region.rectWidth, region.rectHeight})
        args.get<Scalar>(index++).set(field);
    return status;
}

static void extFloodFillInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    const vx_enum variant = args.value<vx_enum>(5);
    require(variant == VX_EXT_ORV_FLOOD_FILL_SIMPLE || variant == VX_EXT_ORV_FLOOD_FILL_MERGED);
    // The bounds are strict, as in zelFloodFill: in an image 640 pixels wide the last valid x is
    // 639.
    require(args.value<u32>(1) < in.width && args.value<u32>(2) < in.height);
}

static void extFloodFillOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // Parameter 6 is the only image among the outputs. The others are scalars whose type the table
    // already fixes, so nothing is described for them.
    if (index == 6) describeImageAtLeast(output, in.width, in.height, U008);
}

extern constinit const StockKernelNative g_kernelExtFloodFill{
    .name = "org.khronos.openvx.ext.orv.zel.flood.fill",
    .enumeration = VX_KERNEL_EXT_ORV_FLOOD_FILL,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // seed
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT8}, // new value
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT8}, // connectivity: 8, or any other value for 4
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},  // variant
            {6, VX_OUTPUT, VX_TYPE_IMAGE, U008},
            {7, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // area
            {8, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // mean value before
            {9, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // bounding box: x, y, width and height
            {10, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {11, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {12, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
        },
    .run = extFloodFillAll,
    .checkInputs = extFloodFillInputValidator,
    .describeOutput = extFloodFillOutputValidator,
    .label = "extFloodFill",
};

// Immediate form of the fill. It doesn't test the variant or the seed itself, because zelFloodFill
// refuses an unknown variant and a seed outside the image.
VX_EXPORT vx_status vxuTvkExtFloodFill(contextMode mode, vx_context, vx_image input, vx_coordinates2d_t seed,
                                       vx_uint8 fillValue, vx_uint8 connectivity, vx_enum variant, vx_image output,
                                       vx_ext_ORV_connected_component_t* component)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output, U008, VX_ERROR_INVALID_PARAMETERS);
        // The output may be larger than the input, but not smaller, since it is viewed at the
        // input's size.
        require(covers(out, in));
        zelConnectedComponent region = {};
        const vx_status status = runFloodFill(mode, in, seed, fillValue, connectivity, variant, out, region);
        // The caller may pass null when only the image matters. The fill still measures into the
        // local region, and the copy is left out.
        if (component)
            *component = {region.area, region.avgValue, region.rectX, region.rectY, region.rectWidth, region.rectHeight};
        return status;
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFloodfill(vx_context context, vx_image src, vx_coordinates2d_t seed, vx_uint8 fillValue,
                                 vx_uint8 connectivity, vx_enum method, vx_image dst,
                                 vx_ext_ORV_connected_component_t* component)
{
    return runImmediate(vxuTvkExtFloodFill, context, src, seed, fillValue, connectivity, method, dst, component);
}

VX_API vx_node vxZelFloodfillNode(vx_graph graph, vx_image src, vx_coordinates2d_t seed, vx_uint8 fillValue,
                                  vx_uint8 connectivity, vx_enum method, vx_image dst,
                                  vx_ext_ORV_connected_component_t* component)
{
    // The six scalars that describe the region aren't optional in the kernel's table. Without a
    // record they start from one that is all zero.
    const vx_ext_ORV_connected_component_t first = component ? *component : vx_ext_ORV_connected_component_t{};
    return makeNode(graph, g_kernelExtFloodFill,
                    {src, seed.x, seed.y, fillValue, connectivity, method, dst, first.area, first.average, first.rect_x,
                     first.rect_y, first.rect_width, first.rect_height});
}
