// Correlations with a square of weights, or with a line of them for the rows and one for the columns.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// A separable filter of 16-bit words. The same weights serve the rows and the columns.
static u32 correlateWords(contextMode mode, const s16* kernel, u32 N, const s16* src, u32 width, u32 height, u32 srcStride,
                          s16* dst, u32 dstStride)
{
    // Holds the words between the pass over the rows and the one over the columns. The stride
    // counts bytes, so it is divided by the size of a word: 1280 bytes and 480 rows give 640 * 480
    // = 307200 words. The cast comes first so that the product is formed in size_t and not in 32
    // bits.
    const Scratch<s16> lines(std::size_t(srcStride) / sizeof(s16) * height); // as far apart as the rows of the source
    if (!lines) return ZELVI_ERROR_NO_MEMORY;
    // Serves the versions made for one length. They take no N, unlike the general one at the end.
    const auto correlate = [&](auto*... versions) {
        return callVersion(mode, versions..., kernel, src, width, height, srcStride, lines.data(), dst, dstStride);
    };
    // Five odd lengths from 9 to 17 have versions of their own. Any other length, 7 for example,
    // leaves the switch and takes the general version, which gets N after the kernel.
    switch (N) {
    case 9: return correlate(ZEL_VERSIONS(zelFilterCorrSep9x9s16));
    case 11: return correlate(ZEL_VERSIONS(zelFilterCorrSep11x11s16));
    case 13: return correlate(ZEL_VERSIONS(zelFilterCorrSep13x13s16));
    case 15: return correlate(ZEL_VERSIONS(zelFilterCorrSep15x15s16));
    case 17: return correlate(ZEL_VERSIONS(zelFilterCorrSep17x17s16));
    }
    return callVersion(mode, ZEL_VERSIONS(zelFilterCorrSepNxNs16), kernel, N, src, width, height, srcStride, lines.data(), dst,
                       dstStride);
}

/// Only separable filters of bytes have a second kernel.
ZEL_API s32 zelFilterCorrelation(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, u32 srcFormat,
                                 const void* kernel, u32 N, const s8* kernel2, u32 M, s8 shift, u32 form, void* dst,
                                 u32 dstStride, u32 dstFormat)
{
    const bool separable = form == VX_EXT_ORV_CORRELATION_SEPARABLE;
    // A missing kernel2 is an error only for separable filters of bytes. Separable filters of
    // words use the first kernel twice, and the square ones have no second.
    if (!src || !kernel || !dst || (separable && srcFormat == U008 && !kernel2)) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // The shift, kernel2, M and dstFormat play no part for words. That the output holds words too
    // has been required by checkKernel before the call from runFilterCorrelation.
    if (separable && srcFormat == S016)
        return correlateWords(mode, Untyped{kernel}, N, Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    // N belongs to the first kernel and M to the second, so the two lines of weights may differ in
    // length.
    if (separable && srcFormat == U008)
        return callVersion(mode, ZEL_VERSIONS(zelFilterCorrSepMxNu8), Untyped{kernel}, N, kernel2, M, shift, Untyped{src},
                           width, height, srcStride, Untyped{dst}, dstStride);
    // Both separable cases have returned by now. What may pass is a square of weights on bytes; a
    // square on S016 stops here, and so does an unknown form.
    if (form != VX_EXT_ORV_CORRELATION_2D || srcFormat != U008) return ZELVI_ERROR_BAD_PARAMETER;

    const auto correlate = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{kernel}, N, shift, Untyped{src}, width, height, srcStride, Untyped{dst},
                           dstStride);
    };
    switch (dstFormat) {
    case U008:
        // The 3x3 versions take neither N nor a shift, so they can be used only if N is 3 and the
        // shift is 0. With N = 3 and shift = 2 the general versions must run, or the shift would
        // be lost.
        if (N != 3 || shift) return correlate(ZEL_VERSIONS(zelFilterCorrNxNu8));
        return callVersion(mode, zelFilterCorr3x3s8_v2V, zelFilterCorr3x3s8Q, zelFilterCorr3x3s8_v2C, Untyped{kernel},
                           Untyped{src}, width, height, srcStride, Untyped{dst}, dstStride);
    case S016: return correlate(ZEL_VERSIONS(zelFilterCorrNxNu8s16));
    case F032:
        // The versions with a float output have no shift among their arguments, so a shift given
        // by the caller has no effect here.
        return callVersion(mode, ZEL_VERSIONS(zelFilterCorrNxNu8f32), Untyped{kernel}, N, Untyped{src}, width, height,
                           srcStride, Untyped{dst}, dstStride);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The type of the weights that a filter reads.
static u32 weightType(const Image& in, u32 outputFormat)
{
    // The input decides first: S016 means 16-bit weights whatever the output is. For bytes the
    // output decides, so U008 to F032 needs floats, while U008 to U008 or S016 needs 8-bit
    // weights.
    if (in.format == S016) return VX_TYPE_INT16;
    return outputFormat == F032 ? VX_TYPE_FLOAT32 : VX_TYPE_INT8;
}

/// A separable filter keeps the format of its input. The weights of the others form a square.
static void checkKernel(const Image& in, const Matrix& kernel, vx_enum form, u32 outputFormat)
{
    const bool separable = form == VX_EXT_ORV_CORRELATION_SEPARABLE;
    require(!separable || outputFormat == in.format);
    // A separable kernel need not be square, because runFilterCorrelation takes its longer side as
    // the length.
    require(separable || kernel.columns == kernel.rows);
    // zelFilterCorrelation gets the weights as a bare pointer and derives their type from the
    // formats and the form. A matrix of another type would have its bytes misread, so the type is
    // settled here.
    require(holds(kernel, weightType(in, outputFormat)));
}

static vx_status runFilterCorrelation(contextMode mode, const Image& in, const Matrix& kernel, const Matrix* kernel2, s8 shift,
                                      vx_enum form, Image& out)
{
    // The output validator makes the same check for graphs, but an immediate call does not pass
    // through that validator.
    checkKernel(in, kernel, form, out.format);
    // A line of weights may lie either way: 9x1 and 1x9 both give 9. For a square both sides are
    // equal, so the longer one is N as well. A matrix with an empty side is refused.
    const auto lengthOf = [](const Matrix& matrix) {
        require(matrix.columns && matrix.rows);
        return u32(std::max(matrix.columns, matrix.rows));
    };
    // Without a second matrix its length is 0, and items below is given the null pointer itself.
    const u32 length = lengthOf(kernel), length2 = kernel2 ? lengthOf(*kernel2) : 0;
    const auto s = pixels(in, in.width, in.height);
    const auto d = pixels(out, in.width, in.height);
    // The mode depends on the widths of both images. All else is captured, so another attempt
    // differs only in m.
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return zelFilterCorrelation(m, s.data, in.width, in.height, s.stride, in.format, allBytes(kernel).data(), length,
                                    items<s8>(kernel2), length2, shift, u32(form), d.data, d.stride, out.format);
    });
}

// Takes the arguments apart itself because two are optional: a missing second matrix becomes a
// null pointer and a missing shift becomes 0.
static vx_status extFilterCorrelationAll(contextMode mode, const Arguments& args)
{
    return runFilterCorrelation(mode, args.get<Image>(0), args.get<Matrix>(1), args.find<Matrix>(2), args.valueOr<s8>(3, 0),
                                args.value<vx_enum>(4), args.get<Image>(5));
}

// Allows three cases: separable on S016, separable on U008 with a second matrix, and a square on
// U008. They are the ones zelFilterCorrelation can serve, so a new case there needs a place here
// too.
static void extFilterCorrelationInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, S016}));
    if (args.value<vx_enum>(4) == VX_EXT_ORV_CORRELATION_SEPARABLE)
        require(isPacked(in, {S016}) || (isPacked(in, {U008}) && args.find<Matrix>(2)));
    else require(args.value<vx_enum>(4) == VX_EXT_ORV_CORRELATION_2D && isPacked(in, {U008}));
}

static void extFilterCorrelationOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const vx_enum form = args.value<vx_enum>(4);
    // Only a square filter may have an output format unlike that of its input. A separable filter
    // on S016 whose output asks for F032 is still described as S016.
    const bool keepsOwnFormat = form == VX_EXT_ORV_CORRELATION_2D && isOneOf(output.imageFormat, {S016, F032});
    describeImage(output, in.width, in.height, keepsOwnFormat ? output.imageFormat : in.format);
    // Stands after describeImage so that the weights are checked against the format the output has
    // been given.
    checkKernel(in, args.get<Matrix>(1), form, output.imageFormat);
}

// Parameters 0, 1 and 5 leave their formats open, since these depend on each other and on the
// form. The two validators narrow them down.
extern constinit const StockKernelNative g_kernelExtFilterCorrelation{
    .name = "org.khronos.openvx.ext.orv.zel.filter.correlation",
    .enumeration = VX_KERNEL_EXT_ORV_FILTER_CORRELATION,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_MATRIX},
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_INT8, VX_PARAMETER_STATE_OPTIONAL}, // for the columns
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT8, VX_PARAMETER_STATE_OPTIONAL}, // shift
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},                              // form
            {5, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = extFilterCorrelationAll,
    .checkInputs = extFilterCorrelationInputValidator,
    .describeOutput = extFilterCorrelationOutputValidator,
    .label = "extFilterCorrelation",
};

VX_EXPORT vx_status vxuTvkExtFilterCorrelation(contextMode mode, vx_context, vx_image input, vx_matrix matrix,
                                               vx_matrix matrix2, vx_int8 shift, vx_enum form, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isOneOf(in.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        // Unlike the convolution, which accepts a larger output, this call wants both images to be
        // of one size.
        require(isOneOf(out.format, {U008, S016, F032}) && sameSize(in, out));
        const Matrix& kernel = checked(matrix);
        // Sorts out only types that no case uses. Whether the type fits the formats is decided by
        // checkKernel, further on.
        require(isOneOf(kernel.dataType, {VX_TYPE_INT8, VX_TYPE_INT16, VX_TYPE_FLOAT32}), VX_ERROR_INVALID_FORMAT);
        // A null handle is allowed at this point. For separable filters of bytes
        // zelFilterCorrelation then answers with ZELVI_ERROR_BAD_PARAMETER.
        const Matrix* kernel2 = matrix2 ? &checked(matrix2, VX_TYPE_INT8) : nullptr;
        return runFilterCorrelation(mode, in, kernel, kernel2, shift, form, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelFilterCorrelation(vx_context context, vx_image src, vx_matrix kernel, vx_matrix kernel2, vx_int8 shift,
                                         vx_enum method, vx_image dst)
{
    return runImmediate(vxuTvkExtFilterCorrelation, context, src, kernel, kernel2, shift, method, dst);
}

VX_API vx_node vxZelFilterCorrelationNode(vx_graph graph, vx_image src, vx_matrix kernel, vx_matrix kernel2, vx_int8 shift,
                                          vx_enum method, vx_image dst)
{
    return makeNode(graph, g_kernelExtFilterCorrelation, {src, kernel, kernel2, shift, method, dst});
}
