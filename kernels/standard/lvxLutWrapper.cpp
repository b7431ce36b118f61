// Replaces each pixel by an entry of a table.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/table_lookup.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

ZEL_API u32 tablelookupu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, const u8* table, u8* dst,
                          u32 dstStride)
{
    // Null pointers are turned away before a version is chosen, so they give the same error in
    // every mode.
    if (!src || !table || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The three functions stand for the CPU, the DSP and the reference, in this order. The vector
    // version fills the DSP's place too, so a call in DSP mode gets its result from there.
    return callVersion(mode, zelTableLookupu8V, zelTableLookupu8V, zelTableLookupu8C, src, width, height, srcStride, table, dst,
                       dstStride);
}

/// The offset is the index for the value 0. A pixel whose value has no entry stays as it was.
ZEL_API u32 tablelookups16(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, const s16* table, s32 count,
                           u32 offset, s16* dst, u32 dstStride)
{
    if (!src || !table || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // There is one implementation for all modes, so the mode is merely checked for its range and
    // then plays no part.
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // A negative count becomes 0 before the cast; as an unsigned number it would be a huge table.
    // With count 5 and offset 2 the values -2 to 2 have entries 0 to 4, while 3 would need entry 5
    // and so has none.
    const zel::Table<s16> words{table, u32(std::max(count, 0)), offset};
    const Plane<const s16> from{src, srcStride};
    const Plane<s16> to{dst, dstStride};
    for (u32 y = 0; y < height; ++y) zel::lookUp(words, width, to.row(y), from.row(y));
    return ZELVI_SUCCESS;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runTableLookup(contextMode mode, const Image& in, const Lut& table, Image& out)
{
    // The input's size serves both views, so the output is written over exactly this area.
    const u32 width = in.width, height = in.height;
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    if (in.format == U008) {
        const auto s = view<u8>(in, width, height);
        const auto d = view<u8>(out, width, height);
        const u8* entries = items<u8>(table);
        // Must outlive the block below, because `entries` may point to it until the lookup has
        // run.
        u8 all[256] = {}; // of a table that has fewer
        // A u8 pixel can select any of 256 entries and tablelookupu8 isn't told the length of the
        // table. So a shorter one is copied and filled up with zeros: with 200 entries, the pixels
        // 200 to 255 become 0. A table of 256 or more is used in place.
        if (table.itemCount < std::size(all)) {
            std::copy_n(entries, table.itemCount, all);
            entries = all;
        }
        // The function must run in `m`, the mode that withFallback passes in, and not in the
        // captured `mode`; otherwise a second attempt would repeat the first.
        return withFallback(
            mode, [&](contextMode m) { return tablelookupu8(m, s.data, width, height, s.stride, entries, d.data, d.stride); });
    }
    const auto s = view<s16>(in, width, height);
    const auto d = view<s16>(out, width, height);
    // No filling up here: the number of entries and the offset go along, and the lookup itself
    // finds out which values have an entry.
    const s16* entries = items<s16>(table);
    return withFallback(mode, [&](contextMode m) {
        return tablelookups16(m, s.data, width, height, s.stride, entries, s32(table.itemCount), table.offset(), d.data,
                              d.stride);
    });
}

/// The table has the type of the pixels.
static void tableLookupInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    const Lut& table = args.get<Lut>(1);
    require(isPacked(in, {U008, S016}));
    // runTableLookup picks the element type of the table by the format of the image, so the two
    // must agree before it runs.
    require(table.dataType == (in.format == U008 ? VX_TYPE_UINT8 : VX_TYPE_INT16));
}

// The order of the parameters is a contract: passAll hands them to runTableLookup, the validator
// fetches them by index, and vxTableLookupNode lists its handles in the same order.
extern constinit const StockKernelNative g_kernelTableLookup{
    .name = "org.khronos.openvx.table_lookup",
    .enumeration = VX_KERNEL_TABLE_LOOKUP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_LUT},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runTableLookup>,
    .checkInputs = tableLookupInputValidator,
    .describeOutput = describeLikeFirst,
};

VX_EXPORT vx_status vxuTvkTableLookup(contextMode mode, vx_context, vx_image input, vx_lut lut, vx_image output)
{
    return statusOf([&] {
        // A direct call doesn't pass through the kernel's validator, so the formats are checked
        // here. A failed check leaves the lambda at once, and statusOf turns it into the returned
        // status.
        const Image& in = checked(input);
        const s64 strideX = in.planes[0].strideX;
        require(isOneOf(in.format, {U008, S016}) && (strideX == 1 || strideX == 2), VX_ERROR_INVALID_FORMAT);
        const Lut& table = checked(lut);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, S016}));
        // runTableLookup views the output with the input's pixel type, hence the same format. An
        // output of neither format has already been refused above, with the default error of
        // `require`.
        require(out.format == in.format, VX_ERROR_INVALID_FORMAT);
        return runTableLookup(mode, in, table, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuTableLookup(vx_context context, vx_image input, vx_lut lut, vx_image output)
{
    // The mode that vxuTvkTableLookup expects first is not among these arguments; runImmediate
    // supplies it.
    return runImmediate(vxuTvkTableLookup, context, input, lut, output);
}

VX_API vx_node vxTableLookupNode(vx_graph graph, vx_image input, vx_lut lut, vx_image output)
{
    return makeNode(graph, g_kernelTableLookup, {input, lut, output});
}
