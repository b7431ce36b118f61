// Convolutions with a kernel of the program.
#include "framework/data/convolution.h"
#include "kernels/kernel_frame.h"
#include "kernels/pixels/convolution.h"
#include <bit>

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// The sums are divided by the scale. A scale of 0 leaves nothing. The vision library only divides by powers of two.
template <class T, class Version>
static u32 convolve(contextMode mode, Version* simd, Version* dsp, Version* portable, const s16* kernel, u32 M, u32 N,
                    u32 scale, const u8* src, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride, zelBorderType border,
                    u8 value)
{
    if (!kernel || !src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // A scale of 6 goes to the division, a scale of 8 on to the versions below. The mode has to be
    // tested here because callVersion isn't reached. The valid modes, the DSP included, then share
    // one function.
    if (scale && !std::has_single_bit(scale)) {
        if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
        return zel::convolveAndDivide(kernel, M, N, scale, {src, srcStride}, width, height, Plane<T>{dst, dstStride}, border,
                                      value);
    }
    // The scale turns into a shift: 1 gives 0 and 8 gives 3. A scale of 0 gives 32, since
    // countr_zero counts all the bits of a u32 without a set one.
    return callVersion(mode, simd, dsp, portable, kernel, M, N, s8(std::countr_zero(scale)), src, width, height, srcStride, dst,
                       dstStride, border, value);
}

ZEL_API u32 convolveu8(contextMode mode, const s16* kernel, u32 M, u32 N, u32 scale, const u8* src, u32 width, u32 height,
                       u32 srcStride, u8* dst, u32 dstStride, zelBorderType border, u8 value)
{
    return convolve(mode, ZEL_VERSIONS(zelFilterConvolveMxNu8), kernel, M, N, scale, src, width, height, srcStride, dst,
                    dstStride, border, value);
}

ZEL_API u32 convolves16(contextMode mode, const s16* kernel, u32 M, u32 N, u32 scale, const u8* src, u32 width, u32 height,
                        u32 srcStride, s16* dst, u32 dstStride, zelBorderType border, u8 value)
{
    return convolve(mode, ZEL_VERSIONS(zelFilterConvolveMxNu8s16), kernel, M, N, scale, src, width, height, srcStride, dst,
                    dstStride, border, value);
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runConvolve(contextMode mode, Border border, const Image& in, const Convolution& convolution, Image& out)
{
    const auto s = view<u8>(in, in.width, in.height);
    border = repeatedUnlessDefined(border);
    // T comes from the function passed in: u8 for convolveu8, s16 for convolves16. It sets both
    // the type of the output's view and that of the pointer handed over, so the two can't
    // disagree.
    const auto run = [&]<class T>(u32 (*function)(contextMode, const s16*, u32, u32, u32, const u8*, u32, u32, u32, T*, u32,
                                                  zelBorderType, u8)) {
        const auto d = view<T>(out, in.width, in.height);
        return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
            // The columns go in as M and the rows as N. The scale is passed as it is; convolve
            // decides between shift and division.
            return function(m, items<s16>(convolution), u32(convolution.columns), u32(convolution.rows), convolution.scale,
                            s.data, in.width, in.height, s.stride, d.data, d.stride, border.type, border.value);
        });
    };
    // Only U008 takes the 8-bit function; the other formats that the callers let through take the
    // 16-bit one.
    return out.format == U008 ? run(convolveu8) : run(convolves16);
}

static bool fits(const Convolution& convolution, const Image& in)
{
    // A kernel exactly as large as the image is allowed.
    return convolution.columns <= in.width && convolution.rows <= in.height;
}

static void convolveInputValidator(const Arguments& args) { require(fits(args.get<Convolution>(1), args.get<Image>(0))); }

static void convolveOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    describeWithFirstSize(args, index, output);
    // U008 stays if the program asked for it. Anything else becomes S016, the wider of the two
    // results that runConvolve can write.
    if (output.imageFormat != U008) output.imageFormat = S016;
}

extern constinit const StockKernelNative g_kernelConvolve{
    .name = "org.khronos.openvx.custom_convolution",
    .enumeration = VX_KERNEL_CUSTOM_CONVOLUTION,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_CONVOLUTION},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runConvolve>,
    .checkInputs = convolveInputValidator,
    .describeOutput = convolveOutputValidator,
};

VX_EXPORT vx_status vxuTvkConvolve(contextMode mode, vx_context context, vx_image input, vx_convolution conv, vx_image output)
{
    return statusOf([&] {
        // runConvolve needs the border as an argument, and on this path it comes from the context.
        const Border border = immediateBorder(context);
        const Image& in = checked(input, U008);
        const Convolution& convolution = checked(conv);
        // The validator doesn't run on this path, so the size of the kernel is tested here, with
        // an error code of its own.
        require(fits(convolution, in), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, S016, U016}));
        return runConvolve(mode, border, in, convolution, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuConvolve(vx_context context, vx_image input, vx_convolution conv, vx_image output)
{
    return runImmediate(vxuTvkConvolve, context, input, conv, output);
}

VX_API vx_node vxConvolveNode(vx_graph graph, vx_image input, vx_convolution conv, vx_image output)
{
    return makeNode(graph, g_kernelConvolve, {input, conv, output});
}
