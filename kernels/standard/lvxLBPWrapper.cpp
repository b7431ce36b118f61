// Local binary patterns: each pixel becomes a code with a bit for each of eight pixels on a ring around it.
#include "kernels/kernel_frame.h"
#include "openvx-dsp/functions.h"
#include "vision/core/loops.h"

namespace tvk::openvx {

// ---- Patterns --------------------------------------------------------------------------------

enum Kind : u32 { standard, modified, uniform };

// No other result can be mistaken for it: 9 is 00001001 in binary, which itself changes four times
// along the ring, so as a pattern it would get this code too.
constexpr u8 notUniform = 9; // the code of a pattern that changes more than twice along the ring

/// A bit is set for each pixel that is not darker than the centre. A modified pattern compares with the mean of the ring
/// instead, and with 5x5 pixels sets bits only for brighter ones.
template <Kind kind, int size> static u8 codeOf(const u8 (&ring)[8], u8 centre)
{
    // Starting at 1 rounds the mean up only when the remainder is 7: a ring with the sum 15 gives
    // 16 >> 3 = 2, one with the sum 14 gives 1. The largest sum, 8 * 255 + 1 = 2041, fits into u16
    // and its mean of 255 into u8.
    u16 sum = 1;
    for (const u8 pixel : ring) sum += pixel;
    const u8 limit = kind == modified ? u8(sum >> 3) : centre;
    u8 code = 0;
    // Bit i belongs to ring[i]. The comparison decides what a flat area gives: with eight equal
    // pixels the mean is that same value, so the modified 5x5 pattern is 0 and the 3x3 one is 255.
    for (int i = 0; i < 8; ++i) code |= u8((kind == modified && size == 5 ? ring[i] > limit : ring[i] >= limit) << i);
    if (kind != uniform) return code;
    // The code is compared with itself turned by one bit, so a bit is set wherever two neighbours
    // on the ring differ, the last and the first included. 00001110 gives 00001001, two changes,
    // and is kept. 00000101 gives 10000111, four changes, and becomes notUniform. A flat pattern,
    // 0 or 255, gives 0, and taking away bits leaves it at 0.
    u8 changes = code ^ u8(code >> 1 | code << 7);
    changes &= changes - 1; // takes away the first change
    changes &= changes - 1; // and the second
    return changes ? notUniform : code;
}

/// The pixels whose ring reaches beyond the left or right edge. Where they are written, zeros lie there.
enum class Sides { kept, written };

/// Pixels whose ring reaches beyond the top or the bottom stay as they are.
template <Kind kind, int size, Sides sides = Sides::kept>
static void makePatterns(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // The ring of a modified pattern is a square, with its corners as far out as its sides. The
    // other kinds keep the corners one step away on each axis even with 5x5 pixels, where the
    // sides are two steps away, which comes closer to a circle.
    constexpr std::size_t radius = size / 2, corner = kind == modified ? radius : 1;
    // The sizes are unsigned, so a plain subtraction would wrap to a huge count in an image
    // narrower than the ring.
    const std::size_t inner = width > 2 * radius ? width - 2 * radius : 0;
    // Adding to y instead of subtracting from height keeps low images right: with a height of 4
    // and a radius of 2 no row is visited. The rows fetched below therefore all lie inside the
    // image.
    for (std::size_t y = radius; y + radius < height; ++y) {
        const Plane<const u8> s{src, srcStride};
        const u8 *above = s.row(y - radius), *upper = s.row(y - corner), *centre = s.row(y), *lower = s.row(y + corner);
        const u8* below = s.row(y + radius);
        // This promises that the output does not overlap the input. Working in place would also be
        // wrong because later rows still read the pixels above them.
        u8* __restrict to = dst + y * dstStride;
        const auto put = [=](std::size_t x, auto read) {
            // The order fixes the meaning of the bits: bit 0 is the upper left pixel, then
            // clockwise to bit 7, the left one. The test for uniform patterns needs this order,
            // since it takes adjacent bits for neighbours on the ring.
            const u8 ring[] = {read(upper, x - corner), read(above, x), read(upper, x + corner), read(centre, x + radius),
                               read(lower, x + corner), read(below, x), read(lower, x - corner), read(centre, x - radius)};
            to[x] = codeOf<kind, size>(ring, centre[x]);
        };
        // Here the whole ring lies inside the row, so the reader needs no test.
        zel::forEach(inner, [=](std::size_t i) { put(i + radius, [](const u8* row, std::size_t x) { return row[x]; }); });
        // When x reaches the first inner column it jumps over all of them. With a width of 10 and
        // a radius of 2 it visits 0, 1, 8 and 9. If there are no inner columns, it visits every
        // one. With Sides::kept the loop ends at once.
        for (std::size_t x = 0; sides == Sides::written && x < width; ++x) {
            if (x == radius) x += inner;
            // One comparison covers both edges, because a column left of 0 has wrapped to a huge
            // unsigned number. A zero from outside still sets its bit when the centre is 0 as
            // well.
            if (x < width) put(x, [=](const u8* row, std::size_t column) { return column < width ? row[column] : u8(0); });
        }
    }
}

ZEL_API void zelLBPStandard3x3V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    makePatterns<standard, 3>(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelLBPStandard5x5V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    makePatterns<standard, 5>(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelLBPModified3x3V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    makePatterns<modified, 3>(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelLBPModified5x5V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    makePatterns<modified, 5>(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelLBPUniform3x3V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    makePatterns<uniform, 3, Sides::written>(src, width, height, srcStride, dst, dstStride);
}

ZEL_API void zelLBPUniform5x5V(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    makePatterns<uniform, 5, Sides::written>(src, width, height, srcStride, dst, dstStride);
}

/// Calls one of two functions. Other sizes do nothing.
template <auto of3x3, auto of5x5>
static u32 patternsOfSize(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, u8* dst, u32 dstStride)
{
    // The result is success even if neither size matches, so a caller that must report a wrong
    // size has to test it first, as lbp does.
    if (kernelSize == 3) of3x3(src, width, height, srcStride, dst, dstStride);
    if (kernelSize == 5) of5x5(src, width, height, srcStride, dst, dstStride);
    return ZELVI_SUCCESS;
}

ZEL_API u32 zelLBPStandardV(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, u8* dst, u32 dstStride)
{
    return patternsOfSize<zelLBPStandard3x3V, zelLBPStandard5x5V>(src, width, height, srcStride, kernelSize, dst, dstStride);
}

ZEL_API u32 zelLBPModifiedV(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, u8* dst, u32 dstStride)
{
    return patternsOfSize<zelLBPModified3x3V, zelLBPModified5x5V>(src, width, height, srcStride, kernelSize, dst, dstStride);
}

ZEL_API u32 zelLBPUniformV(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, u8* dst, u32 dstStride)
{
    return patternsOfSize<zelLBPUniform3x3V, zelLBPUniform5x5V>(src, width, height, srcStride, kernelSize, dst, dstStride);
}

ZEL_API u32 zelLBPStandard(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, u8* dst, u32 dstStride)
{
    return patternsOfSize<zelLBPStandard3x3V, zelLBPStandard5x5V>(src, width, height, srcStride, kernelSize, dst, dstStride);
}

ZEL_API u32 zelLBPUniform(const u8* src, u32 width, u32 height, u32 srcStride, u8 kernelSize, u8* dst, u32 dstStride)
{
    // Unlike zelLBPUniformV, this leaves the left and right edge columns of the output as they
    // are, since makePatterns keeps the sides by default.
    return patternsOfSize<makePatterns<uniform, 3>, makePatterns<uniform, 5>>(src, width, height, srcStride, kernelSize, dst,
                                                                              dstStride);
}

ZEL_API u32 zelLBPModified(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    // There is no size parameter here; the pattern is the 5x5 one.
    return zelLBPModifiedV(src, width, height, srcStride, 5, dst, dstStride);
}

ZEL_API u32 lbp(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 format, u8 kernelSize, u8* dst,
                u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The limit on format also guards the table below, which has one row for each Kind in the
    // order of the enum.
    if (mode > modeReference || format > uniform || (kernelSize != 3 && kernelSize != 5)) return ZELVI_ERROR_UNSUPPORTED_MODE;
    if (mode == modeDsp) {
        static constexpr zel::dsp::Filter* functions[][2] = {
            {zelLBPStd3x3u8Q, zelLBPStd5x5u8Q}, {nullptr, zelLBPModifyu8Q}, {zelLBPUni3x3u8Q, zelLBPUni5x5u8Q}};
        // The second index is 0 for 3x3 and 1 for 5x5. The modified 3x3 pattern has no DSP
        // function, and its null entry is reported as an unsupported mode.
        const auto function = functions[format][kernelSize == 5];
        return function ? function(src, width, height, srcStride, dst, dstStride) : u32(ZELVI_ERROR_UNSUPPORTED_MODE);
    }
    // Only the uniform kind has a separate function for modeReference; the other two run the same
    // code there as in the remaining modes.
    const auto function = format == standard      ? zelLBPStandardV
                          : format == modified    ? zelLBPModifiedV
                          : mode == modeReference ? zelLBPUniform
                                                  : zelLBPUniformV;
    return function(src, width, height, srcStride, kernelSize, dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runLbp(contextMode mode, const Image& in, vx_enum format, s8 size, Image& out)
{
    // This must come before the conversions to unsigned, which would turn a negative size into a
    // large one.
    require(size == 3 || size == 5);
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(out, width, height);
    const Kind kind = format == VX_MLBP ? modified : format == VX_ULBP ? uniform : standard;
    const u32 radius = u32(size) / 2;
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    // The two numbers before the lambda are the margins that a run leaves unwritten: columns at
    // the sides, then rows at the top and bottom. Uniform patterns fill the side columns, hence
    // the 0. The result goes to the plane that is handed in, which need not be d.
    return withFallbackInside(mode, d, width, height, kind == uniform ? 0 : radius, radius, [&](contextMode m, Plane<u8> to) {
        return lbp(m, s.data, width, height, s.stride, kind, u8(size), to.data, to.stride);
    });
}

static void lbpInputValidator(const Arguments& args)
{
    const vx_enum format = args.value<vx_enum>(1);
    const s8 size = args.value<s8>(2);
    // A graph is stricter than the immediate call: it refuses unknown formats and the modified 3x3
    // pattern, both of which runLbp accepts.
    require(isOneOf(u32(format), {VX_LBP, VX_MLBP, VX_ULBP}) && (size == 5 || (size == 3 && format != VX_MLBP)));
}

extern constinit const StockKernelNative g_kernelLBP{
    .name = "org.khronos.openvx.lbp",
    .enumeration = VX_KERNEL_LBP,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // format
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT8}, // size
            {3, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runLbp>,
    .checkInputs = lbpInputValidator,
    .describeOutput = describeAtLeastWithFirstSize,
};

/// Unknown formats count as VX_LBP.
VX_EXPORT vx_status vxuTvkLBP(contextMode mode, vx_context, vx_image input, vx_enum format, vx_int8 kernelSize, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output);
        require(out.format == U008);
        // The size is checked in runLbp, where a failed require still ends inside statusOf.
        return runLbp(mode, in, format, kernelSize, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuLBP(vx_context context, vx_image in, vx_enum format, vx_int8 kernel_size, vx_image out)
{
    return runImmediate(vxuTvkLBP, context, in, format, kernel_size, out);
}

VX_API vx_node vxLBPNode(vx_graph graph, vx_image in, vx_enum format, vx_int8 kernel_size, vx_image out)
{
    return makeNode(graph, g_kernelLBP, {in, format, kernel_size, out});
}
