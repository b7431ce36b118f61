// The smaller and the larger of two images, pixel by pixel.
#include "kernels/kernel_frame.h"
#include "openvx-dsp/functions.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

static constexpr auto smaller = [](auto a, auto b) { return std::min(a, b); };
// Both parameters must deduce to one type, as std::max takes two of a kind, so a pair of u8 and
// s16 would not compile. The result is returned by value, since the reference that std::max yields
// would point at a parameter that is gone after the call.
static constexpr auto larger = [](auto a, auto b) { return std::max(a, b); };

/// The same loop serves every mode but the DSP's.
template <class T, class Formula>
static u32 select(contextMode mode, zel::dsp::Pair<T, T, T>* dsp, Formula formula, const T* src1, u32 width, u32 height,
                  u32 src1Stride, const T* src2, u32 src2Stride, T* dst, u32 dstStride)
{
    // Null pointers are refused before the mode is looked at, so they give
    // ZELVI_ERROR_BAD_PARAMETER even with an unknown mode.
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The modes are compared as numbers: whatever lies above modeReference is refused, and what
    // passes and isn't modeDsp ends up in the loop below.
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // The size is given once, beside src1, and holds for src2 and dst too. The status of the DSP
    // goes back unchanged, so the caller can see a failure there.
    if (mode == modeDsp) return dsp(src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
    // The sources stand in the order of the formula's arguments. Pixels of 7 and 9 give 7 with
    // smaller and 9 with larger.
    zel::eachPixel(width, height, Plane<T>{dst, dstStride}, formula, Plane<const T>{src1, src1Stride},
                   Plane<const T>{src2, src2Stride});
    return ZELVI_SUCCESS;
}

// zelMinu8Q runs in modeDsp alone; the other modes use smaller. The explicit u8 fixes the pixel
// type for both, so 200 and 100 compare as unsigned numbers and give 100.
ZEL_API u32 minu8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                  u8* dst, u32 dstStride)
{
    return select<u8>(mode, zelMinu8Q, smaller, src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

ZEL_API u32 maxu8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                  u8* dst, u32 dstStride)
{
    return select<u8>(mode, zelMaxu8Q, larger, src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

// The words are signed: -5 and 3 give -5.
ZEL_API u32 mins16(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                   s16* dst, u32 dstStride)
{
    return select<s16>(mode, zelMins16Q, smaller, src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

ZEL_API u32 maxs16(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                   s16* dst, u32 dstStride)
{
    return select<s16>(mode, zelMaxs16Q, larger, src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

// ---- The kernels -----------------------------------------------------------------------------

template <class T, class Function>
static vx_status runSelection(Function* function, contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    // The first input sets the size of the work. The second input and the output are viewed at
    // that size, whatever their own is, so they must be at least as large.
    const u32 width = in1.width, height = in1.height;
    const auto a = view<T>(in1, width, height), b = view<T>(in2, width, height);
    const auto d = view<T>(out, width, height);
    // The lambda takes the mode as a parameter instead of capturing it, because withFallback
    // decides with which mode it calls. Everything else stays the same from one call to the next.
    return withFallback(
        mode, [&](contextMode m) { return function(m, a.data, width, height, a.stride, b.data, b.stride, d.data, d.stride); });
}

// The format of in1 alone picks the pixel type, and whatever isn't U008 is read as s16. So other
// formats, and pairs of different formats, must be refused before: minmaxInputValidator does it
// for nodes, runChecked for immediate calls.
static vx_status runMin(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    return in1.format == U008 ? runSelection<u8>(minu8, mode, in1, in2, out) : runSelection<s16>(mins16, mode, in1, in2, out);
}

static vx_status runMax(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    // A node reaches this function without passing runChecked, so the widths are looked at here.
    // An immediate call has been through the same step already.
    mode = dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width});
    return in1.format == U008 ? runSelection<u8>(maxu8, mode, in1, in2, out) : runSelection<s16>(maxs16, mode, in1, in2, out);
}

static void minmaxInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    // The format of in1 is checked first and then demanded of in2, which leaves two pairs: bytes
    // with bytes and words with words. The second image may be larger than the first, as
    // runSelection reads just the part that in1 covers.
    require(isPacked(in1, {U008, S016}) && isPacked(in2, {in1.format}) && hasRoomFor(in2, in1));
}

// Without extern a const object would be local to its source file. With constinit it is ready
// before any dynamic initialization runs, so the order in which source files are initialized
// doesn't matter. The indices of the parameters are those that minmaxInputValidator uses.
extern constinit const StockKernelNative g_kernelMin{
    .name = "org.khronos.openvx.min",
    .enumeration = VX_KERNEL_MIN,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runMin>,
    .checkInputs = minmaxInputValidator,
    .describeOutput = describeLikeFirst,
    .label = "min",
};

extern constinit const StockKernelNative g_kernelMax{
    .name = "org.khronos.openvx.max",
    .enumeration = VX_KERNEL_MAX,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runMax>,
    .checkInputs = minmaxInputValidator,
    .describeOutput = describeLikeFirst,
};

// ---- At once ---------------------------------------------------------------------------------

template <auto runKernel> static vx_status runChecked(contextMode mode, vx_image input1, vx_image input2, vx_image output)
{
    // The arguments are checked one after the other, so a bad first input is reported before a bad
    // second one, and nothing is computed until all three have passed.
    return statusOf([&] {
        const Image& in1 = checked(input1);
        require(isOneOf(in1.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(input2);
        require(in2.format == in1.format, VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        // A wrong format of the output gives the default status of require, not
        // VX_ERROR_INVALID_FORMAT as for the inputs.
        require(out.format == in1.format);
        return runKernel(dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width}), in1, in2, out);
    });
}

// The context is part of the signature that runImmediate calls, but the work doesn't need it.
VX_EXPORT vx_status vxuTvkMin(contextMode mode, vx_context, vx_image in1, vx_image in2, vx_image out)
{
    return runChecked<runMin>(mode, in1, in2, out);
}

VX_EXPORT vx_status vxuTvkMax(contextMode mode, vx_context, vx_image in1, vx_image in2, vx_image out)
{
    return runChecked<runMax>(mode, in1, in2, out);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuMin(vx_context context, vx_image in1, vx_image in2, vx_image out)
{
    return runImmediate(vxuTvkMin, context, in1, in2, out);
}

VX_API vx_status vxuMax(vx_context context, vx_image in1, vx_image in2, vx_image out)
{
    return runImmediate(vxuTvkMax, context, in1, in2, out);
}

// The images must be listed in the order of g_kernelMin's parameters, since the callbacks find
// them by index.
VX_API vx_node vxMinNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out)
{
    return makeNode(graph, g_kernelMin, {in1, in2, out});
}

VX_API vx_node vxMaxNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out)
{
    return makeNode(graph, g_kernelMax, {in1, in2, out});
}
