// Compares a small image with every part of a larger one.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/comparison.h"
#include "openvx-dsp/functions.h"
#include <cmath>

namespace tvk::openvx {

using zel::Comparison;

// ---- Implementation function -----------------------------------------------------------------

/// The template is not found where a score has no position.
static void writeWorstOutside(Comparison comparison, zel::Size compared, Plane<s16> scores, u32 width, u32 height)
{
    // For a correlation more is better, so 0 is the worst score; for the differences less is
    // better, so it is the largest s16. A search for the best position thus passes over the filled
    // part.
    const s16 worst = comparison == Comparison::correlationNorm ? 0 : INT16_MAX;
    for (std::size_t y = 0; y < height; ++y) {
        // Rows with scores are filled to the right of them, rows below from their start. With 10 x
        // 8 scores of which 7 x 6 are compared, rows 0 to 5 get columns 7 to 9 filled, and rows 6
        // and 7 all ten. `compared` must not exceed the width, or `width - first` would wrap
        // around.
        const std::size_t first = y < compared.height ? compared.width : 0;
        std::fill_n(scores.row(y) + first, width - first, worst);
    }
}

/// Gives each position of the template in the source a score. `method` is a Comparison; the template has no gaps between its
/// rows.
ZEL_API u32 matchtemplate(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* temp,
                          u32 tempWidth, u32 tempHeight, u32 method, s16* dst, u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    if (!src || !temp || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // There is no GPU version; the remaining modes are the CPU's, the DSP's and the reference.
    if (mode == modeGpu || mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // The cast accepts any number, so the range is checked right after it. This check counts on
    // correlationNorm being the last Comparison.
    const Comparison comparison{method};
    if (comparison > Comparison::correlationNorm) return ZELVI_ERROR_BAD_PARAMETER;
    // Also keeps the next line from wrapping around: once the template fits, each unsigned
    // difference plus 1 is at least 1.
    if (!tempWidth || !tempHeight || tempWidth > srcWidth || tempHeight > srcHeight) return ZELVI_ERROR_BAD_PARAMETER;
    // The template has one position more than the difference of the sizes: 64 - 8 + 1 = 57. An
    // output 60 wide gets 57 scores per row and 3 filled columns; one 50 wide gets the first 50
    // positions.
    const u32 width = std::min(dstWidth, srcWidth - tempWidth + 1), height = std::min(dstHeight, srcHeight - tempHeight + 1);
    // Without a norm this is the area of the template, otherwise the root of its summed squares,
    // cut to an integer. Four pixels of value 10 give 4 in the first case and the root of 400,
    // which is 20, in the second. The test needs the comparisons without a norm to be declared
    // before l2Norm.
    const u32 norm = comparison < Comparison::l2Norm
                         ? tempWidth * tempHeight
                         : u32(std::sqrt(f64(zelBlockDotProductu8C(temp, tempWidth, tempHeight, tempWidth, temp, tempWidth))));

    if (mode != modeDsp) {
        // The CPU modes and the reference share `compare` and differ in how the sums over the
        // windows are made.
        zel::WindowSums* const addUp = mode == modeReference ? addUpWindowsC : addUpWindowsV;
        const zel::Size positions{width, height};
        compare(addUp, comparison, {temp, tempWidth, tempHeight, norm}, {src, srcStride}, positions, {dst, dstStride});
        // `positions` may be smaller than the output, and `compare` is given no more than these.
        // The rest of the output gets its values here.
        writeWorstOutside(comparison, positions, {dst, dstStride}, dstWidth, dstHeight);
        return ZELVI_SUCCESS;
    }
    // The DSP writes all scores, without gaps between the rows.
    if (width != dstWidth || height != dstHeight || dstStride != 2 * dstWidth) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // These functions take the difference of the two sizes for the number of positions, though there is one more in each
    // direction. So they are told of one more column and row of the source, which they don't read.
    const auto match = [&](zel::dsp::Matching* function) {
        // Example: for 57 scores and a template 8 wide the function is told 57 + 8 = 65 columns,
        // and 65 - 8 gives the 57 again. The width comes from the output, so an output with fewer
        // scores than there are positions works too.
        return function(src, dstWidth + tempWidth, dstHeight + tempHeight, srcStride, temp, tempWidth, tempHeight, tempWidth,
                        dst);
    };
    // The two functions with a norm take unsigned scores; this is the same memory under another
    // type.
    u16* const scores = reinterpret_cast<u16*>(dst);
    // The first three learn the number of scores from the enlarged source size and take no norm.
    // The last two get the true source size, the size of the output and the norm.
    switch (comparison) {
    case Comparison::hamming: return match(matchtempHAMMINGu8s16Q);
    case Comparison::l1: return match(matchtempL1u8s16Q);
    case Comparison::l2: return match(matchtempL2u8s16Q);
    case Comparison::l2Norm:
        return zelMatchtempL2NORMu8s16Q(src, srcWidth, srcHeight, srcStride, temp, tempWidth, tempHeight, tempWidth, scores,
                                        dstWidth, dstHeight, dstStride, norm);
    case Comparison::correlationNorm:
        return zelMatchtempCCORRNORMu8s16Q(src, srcWidth, srcHeight, srcStride, temp, tempWidth, tempHeight, tempWidth, scores,
                                           dstWidth, dstHeight, 0, norm);
    }
    // Not reached by a valid Comparison, as each case returns and the range was checked above.
    return ZELVI_ERROR_BAD_PARAMETER;
}

// ---- The kernel ------------------------------------------------------------------------------

/// There is no correlation without a norm.
static Comparison comparisonOf(vx_enum metric)
{
    // Translates by name, so the numbers of the OpenVX constants and of Comparison needn't agree.
    switch (metric) {
    case VX_COMPARE_HAMMING: return Comparison::hamming;
    case VX_COMPARE_L1: return Comparison::l1;
    case VX_COMPARE_L2: return Comparison::l2;
    case VX_COMPARE_L2_NORM: return Comparison::l2Norm;
    case VX_COMPARE_CCORR_NORM: return Comparison::correlationNorm;
    }
    // `refuse` doesn't come back, which is why no value is returned after it.
    refuse(VX_ERROR_INVALID_VALUE, "an unknown comparison");
}

// Multiplied in 64 bits, since 65536 x 65536 would be 0 in 32 bits and pass. 255 x 257 = 65535 is
// still accepted, 256 x 256 is not.
static void checkArea(const Image& temp) { require(u64(temp.width) * temp.height <= 65535, VX_ERROR_INVALID_VALUE); }

static vx_status runMatchTemplate(contextMode mode, const Image& in, const Image& temp, Comparison comparison, Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    // matchtemplate takes no stride for the template and reads its rows one right after the other,
    // so the template is needed at a stride equal to its width. `t` has to live until the run
    // below is over.
    const AtStride t(view<u8>(temp, temp.width, temp.height), temp.width, temp.height, temp.width);
    const auto d = view<s16>(out, out.width, out.height);
    mode = dspIfMultiplesOf8(mode, {in.width, temp.width, out.width});
    // The scores must go to `to` with its own stride, not to `d`: the plane handed in may be
    // another one. That matters to the DSP, which matchtemplate refuses unless the rows lie
    // without gaps.
    return withFallbackInside(mode, d, out.width, out.height, 0, 0, [&](contextMode m, Plane<s16> to) {
        return matchtemplate(m, s.data, in.width, in.height, s.stride, t.data(), temp.width, temp.height, u32(comparison),
                             to.data, out.width, out.height, to.stride);
    });
}

static vx_status matchTemplateAll(contextMode mode, const Arguments& args)
{
    // The comparison is read from its scalar at each run, so comparisonOf checks it again, though
    // the validator has done so before.
    return runMatchTemplate(mode, args.get<Image>(0), args.get<Image>(1), comparisonOf(args.value<vx_enum>(2)),
                            args.get<Image>(3));
}

static void matchTemplateInputValidator(const Arguments& args)
{
    const Image& temp = args.get<Image>(1);
    checkArea(temp);
    // Called for its refusal of unknown values; the result isn't needed.
    comparisonOf(args.value<vx_enum>(2));
    // matchTemplateOutputValidator subtracts the sizes as unsigned numbers and depends on the
    // template fitting into the source.
    require(covers(args.get<Image>(0), temp));
}

/// The program says how many positions it wants; by default, all.
static void matchTemplateOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image &in = args.get<Image>(0), &temp = args.get<Image>(1);
    // A width of 0 means that it was left open. A source 640 wide and a template 16 wide then give
    // 625 positions. A width already set stays, and matchtemplate fills what lies beyond the last
    // position.
    if (output.imageWidth == 0) output.imageWidth = in.width - temp.width + 1;
    if (output.imageHeight == 0) output.imageHeight = in.height - temp.height + 1;
}

// Parameter 2 is a scalar that holds an enum, so the parameter table can check its type but not
// its value; that is left to the input validator.
extern constinit const StockKernelNative g_kernelMatchTemplate{
    .name = "org.khronos.openvx.match_template",
    .enumeration = VX_KERNEL_MATCH_TEMPLATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},          // template
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // how to compare
            {3, VX_OUTPUT, VX_TYPE_IMAGE, S016},
        },
    .run = matchTemplateAll,
    .checkInputs = matchTemplateInputValidator,
    .describeOutput = matchTemplateOutputValidator,
};

VX_EXPORT vx_status vxuTvkMatchTemplate(contextMode mode, vx_context, vx_image src, vx_image templateImage,
                                        vx_enum matchingMethod, vx_image output)
{
    return statusOf([&] {
        const Image &in = checked(src, U008), &temp = checked(templateImage, U008);
        // The same limit as in the validator, which a direct call doesn't pass through. A template
        // larger than the source is turned away later, by matchtemplate.
        checkArea(temp);
        const Comparison comparison = comparisonOf(matchingMethod);
        // A wrong output format gets an error of its own here, unlike those of the two inputs.
        return runMatchTemplate(mode, in, temp, comparison, checked(output, S016, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuMatchTemplate(vx_context context, vx_image src, vx_image templateImage, vx_enum matchingMethod,
                                  vx_image output)
{
    return runImmediate(vxuTvkMatchTemplate, context, src, templateImage, matchingMethod, output);
}

VX_API vx_node vxMatchTemplateNode(vx_graph graph, vx_image src, vx_image templateImage, vx_enum matchingMethod,
                                   vx_image output)
{
    // The method is given as a plain value among the handles, though the kernel has a scalar in
    // that place; makeNode takes both kinds.
    return makeNode(graph, g_kernelMatchTemplate, {src, templateImage, matchingMethod, output});
}
