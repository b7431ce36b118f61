// Sums of pixels and of their squares: tables for the whole image or a part of it, one sum for a line, or a tilted table.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Builds sums of pixels and of their squares in one of four ways, chosen by kind. tablesOf is the
// one place that knows how large each output must be and in which format. The graph's output
// validator describes images from it, and runIntegrateImage checks real images against it before
// calling zelIntegrateImage. The part of the image matters only to the patch kind; it travels as
// corners and becomes a position and a size through regionOf. Two outputs are required for every
// kind, even though the tilted one writes only the first.
ZEL_API s32 zelIntegrateImage(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 patchX, u32 patchY,
                              u32 patchWidth, u32 patchHeight, u32 kind, void* sums, u32 sumsStride, void* squares,
                              u32 squaresStride, u32 sumsFormat)
{
    if (!src || !sums || !squares) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    switch (kind) {
    case VX_EXT_ORV_INTEGRATE_IMAGE:
        return callVersion(mode, ZEL_VERSIONS(zelIntegrateImageu8u64), src, width, height, srcStride, Untyped{sums},
                           Untyped{squares}, sumsStride, squaresStride);
    case VX_EXT_ORV_INTEGRATE_LINE:
        // The format of the sums chooses between two functions. This one gets no width, so the
        // line only has to be long enough for its 64 pixels.
        if (sumsFormat == U016 && width >= 64)
            return callVersion(mode, ZEL_VERSIONS(zelIntegrateImageLine64u8), src, Untyped{sums}, Untyped{squares});
        // The width is passed as a 16-bit number. Without this limit a line of 65536 pixels would
        // arrive as one of 0.
        if (sumsFormat == U032 && width <= UINT16_MAX)
            return callVersion(mode, ZEL_VERSIONS(zelIntegrateImageLineu8), src, u16(width), Untyped{sums}, Untyped{squares});
        // Other combinations, such as U016 with a line of 63 pixels, leave the switch and are
        // refused.
        break;
    case VX_EXT_ORV_INTEGRATE_PATCH:
        // A part that reaches beyond the image is refused here, before its corners are narrowed to
        // s32.
        if (!rectangle<u32>{0, 0, width, height}.contain({patchX, patchY, patchWidth, patchHeight})) break;
        return callVersion(mode, ZEL_VERSIONS(zelIntegratePatchu8_v3), src, width, height, srcStride, s32(patchX), s32(patchY),
                           patchWidth, patchHeight, Untyped{sums}, sumsStride, Untyped{squares}, squaresStride);
    case VX_EXT_ORV_INTEGRATE_TILTED:
        // The same function fills the first and the third place in the list of versions. Neither
        // the squares nor the part are passed on.
        return callVersion(mode, zelTiltedIntegralu8s32C, zelTiltedIntegralsu8s32Q, zelTiltedIntegralu8s32C, src, width, height,
                           srcStride, Untyped{sums}, sumsStride);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// For an output to which nothing is written.
static constexpr u32 anyFormat = 0;

namespace {
/// The least size of an output, and its format.
struct Table {
    // The defaults describe an output that isn't written: the smallest image there is, in whatever
    // format it has.
    u32 width = 1, height = 1, format = anyFormat;
};
struct Tables {
    Table sums, squares;
};
} // namespace

/// Any outputs will do for a part that doesn't lie in the image, because zelIntegrateImage refuses it.
static Tables tablesOf(const Image& in, const vx_rectangle_t& part, vx_enum kind, u32 sumsFormat)
{
    switch (kind) {
    case VX_EXT_ORV_INTEGRATE_IMAGE: return {{in.width, in.height, U032}, {in.width, in.height, U064}};
    // U016 is the answer for every format except U032. This matches zelIntegrateImage, which takes
    // these two for a line and nothing else.
    case VX_EXT_ORV_INTEGRATE_LINE: return {{1, 1, sumsFormat == U032 ? U032 : U016}, {1, 1, U032}};
    // The tilted table has one more column and row than the image, and the squares keep the
    // defaults.
    case VX_EXT_ORV_INTEGRATE_TILTED: return {{in.width + 1, in.height + 1, S032}, {}};
    case VX_EXT_ORV_INTEGRATE_PATCH: {
        const rectangle<u32> region = regionOf(part);
        if (!rectangle<u32>{0, 0, in.width, in.height}.contain(region)) break;
        // A patch table is one larger in each direction as well: a part of 64 x 32 pixels needs 65
        // x 33 sums. Sums and squares have the same size and format here, unlike those of the
        // whole image.
        const Table table{region.width + 1, region.height + 1, U032};
        return {table, table};
    }
    }
    return {};
}

// Checks the outputs against tablesOf, views them at the size found there and runs the core
// function. The part goes along for every kind, though only the patch kind looks at it.
static vx_status runIntegrateImage(contextMode mode, const Image& in, const vx_rectangle_t& part, vx_enum kind, Image& sums,
                                   Image* squares)
{
    const Tables tables = tablesOf(in, part, kind, sums.format);
    const auto find = [](Image& image, const Table& table) {
        // A signed image of the same width will do where the table is unsigned, and the reverse.
        // Unused outputs aren't tested at all.
        require(table.format == anyFormat || differAtMostInSign(table.format, image.format));
        return pixels(image, table.width, table.height);
    };
    const auto s = view<u8>(in, in.width, in.height);
    const auto sumRows = find(sums, tables.sums);
    // An immediate call may come without squares. An empty plane then goes on, and the null test
    // in zelIntegrateImage has the last word.
    const auto squareRows = squares ? find(*squares, tables.squares) : Plane<u8>();
    const rectangle<u32> region = regionOf(part);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, sums.width}), [&](contextMode m) {
        // The actual format of the sums goes last, because a line's function is chosen by it.
        return zelIntegrateImage(m, s.data, in.width, in.height, s.stride, region.x, region.y, region.width, region.height,
                                 u32(kind), sumRows.data, sumRows.stride, squareRows.data, squareRows.stride, sums.format);
    });
}

/// Corners that nobody set are UINT32_MAX, which is in no image.
static vx_rectangle_t partOf(const Arguments& args)
{
    const auto corner = [&](u32 index) { return args.valueOr(index, UINT32_MAX); };
    // Indices 1 and 2 are the start and 3 and 4 the end, in the order of the rectangle's members.
    return {corner(1), corner(2), corner(3), corner(4)};
}

static vx_status extIntegrateImageAll(contextMode mode, const Arguments& args)
{
    return runIntegrateImage(mode, args.get<Image>(0), partOf(args), args.value<vx_enum>(5), args.get<Image>(6),
                             args.find<Image>(7));
}

static void extIntegrateImageInputValidator(const Arguments& args)
{
    require(args.find<Image>(7)); // even where nothing is written there
    const Image& in = args.get<Image>(0);
    const vx_enum kind = args.value<vx_enum>(5);
    // This relies on the image kind having the lowest value of the four and the tilted one the
    // highest.
    require(kind >= VX_EXT_ORV_INTEGRATE_IMAGE && kind <= VX_EXT_ORV_INTEGRATE_TILTED);
    if (kind != VX_EXT_ORV_INTEGRATE_PATCH) return; // nothing reads the rectangle
    // A missing corner counts as 0 in this test and passes, while partOf later turns it into
    // UINT32_MAX. A corner equal to the width is fine, since the end lies outside the part.
    for (u32 index : {1, 3}) require(args.valueOr<u32>(index, 0) <= in.width);
    for (u32 index : {2, 4}) require(args.valueOr<u32>(index, 0) <= in.height);
}

static void extIntegrateImageOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const vx_enum kind = args.value<vx_enum>(5);
    // The sums' format is needed even when the squares are described, since tablesOf builds both
    // tables at once.
    const Tables tables = tablesOf(args.get<Image>(0), partOf(args), kind, args.get<Image>(6).format);
    const Table& table = index == 6 ? tables.sums : tables.squares;
    // Only a table without a format of its own uses this. The squares of a tilted table, for
    // example, keep the format they have, or become U032 if they are virtual and have none.
    const u32 own = output.imageFormat == VIRT ? U032 : output.imageFormat;
    // The format of a line's sum says how long the line is, and a signed one says nothing.
    const auto describe = kind == VX_EXT_ORV_INTEGRATE_LINE && index == 6 ? describeImageAtLeast : describeImageOfAnySign;
    describe(output, table.width, table.height, table.format == anyFormat ? own : table.format);
}

extern constinit const StockKernelNative g_kernelExtIntegrateImage{
    .name = "org.khronos.openvx.ext.orv.zel.integrate.image",
    .enumeration = VX_KERNEL_EXT_ORV_INTEGRATE_IMAGE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // start of the part
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL}, // its end, which lies outside
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32, VX_PARAMETER_STATE_OPTIONAL},
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                   // kind
            {6, VX_OUTPUT, VX_TYPE_IMAGE},                                 // sums
            {7, VX_OUTPUT, VX_TYPE_IMAGE, 0, VX_PARAMETER_STATE_OPTIONAL}, // sums of squares
        },
    .run = extIntegrateImageAll,
    .checkInputs = extIntegrateImageInputValidator,
    .describeOutput = extIntegrateImageOutputValidator,
    .label = "extIntegrateImage",
};

VX_EXPORT vx_status vxuTvkExtIntegrateImage(contextMode mode, vx_context, vx_image input, vx_rectangle_t part, vx_enum kind,
                                            vx_image sums, vx_image squares)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(sums);
        // These lists cover all kinds together. The match with the chosen kind follows in
        // runIntegrateImage: U064 sums pass here, but are refused for a whole image, whose sums
        // are U032.
        require(isOneOf(out.format, {U016, U032, U064, S032}));
        Image* const out2 = squares ? &checked(squares) : nullptr;
        // U064 is for the squares of a whole image, U032 for those of a line or a patch.
        require(!out2 || isOneOf(out2->format, {U032, U064}));
        return runIntegrateImage(mode, in, part, kind, out, out2);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelIntegrateImage(vx_context context, vx_image src, vx_rectangle_t rect, vx_enum method, vx_image dst,
                                      vx_image dst2)
{
    return runImmediate(vxuTvkExtIntegrateImage, context, src, rect, method, dst, dst2);
}

VX_API vx_node vxZelIntegrateImageNode(vx_graph graph, vx_image src, vx_rectangle_t rect, vx_enum method, vx_image dst,
                                       vx_image dst2)
{
    // The rectangle is split into four scalars in the order in which partOf puts it together
    // again.
    return makeNode(graph, g_kernelExtIntegrateImage,
                    {src, rect.start_x, rect.start_y, rect.end_x, rect.end_y, method, dst, dst2});
}
