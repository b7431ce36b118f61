// Images combined bit by bit: and, or, exclusive or, and the complement of one.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

ZEL_API u32 bitwiseAndu8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                         u32 src2Stride, u8* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelBitwiseAndu8), src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

ZEL_API u32 bitwiseXoru8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                         u32 src2Stride, u8* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelBitwiseXoru8), src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

/// One stride serves both sources.
ZEL_API u32 bitwiseOru8(contextMode mode, const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst,
                        u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelBitwiseOru8), src1, src2, width, height, srcStride, dst, dstStride, nullptr, 0);
}

ZEL_API u32 bitwiseNotu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelBitwiseNotu8), src, width, height, srcStride, dst, dstStride);
}

// ---- The kernels -----------------------------------------------------------------------------

/// For the functions with a stride for each source: "and" and "exclusive or".
static vx_status runWithStrides(decltype(bitwiseAndu8)* function, contextMode mode, const Image& in1, const Image& in2,
                                Image& out)
{
    const u32 width = in1.width, height = in1.height;
    const auto a = view<u8>(in1, width, height), b = view<u8>(in2, width, height);
    const auto d = view<u8>(out, width, height);
    return withFallback(
        mode, [&](contextMode m) { return function(m, a.data, width, height, a.stride, b.data, b.stride, d.data, d.stride); });
}

/// Keeps widths from the DSP that are no multiples of 8. Not all calls do so; the DSP's functions take any width:
///
///                 at once               as a node
///     and         multiples of 8        multiples of 8
///     or          multiples of 8        any width, if the rows lie multiples of 8 bytes apart
///     xor, not    multiples of 8        any width
static contextMode modeForWidths(contextMode mode, const Image& in1, const Image& in2, const Image& out)
{
    return dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width});
}

static vx_status runAnd(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    return runWithStrides(bitwiseAndu8, modeForWidths(mode, in1, in2, out), in1, in2, out);
}

static vx_status runXor(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    return runWithStrides(bitwiseXoru8, mode, in1, in2, out);
}

static vx_status runOr(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    const u32 width = in1.width, height = in1.height;
    const auto a = view<u8>(in1, width, height), b = view<u8>(in2, width, height);
    const auto d = view<u8>(out, width, height);
    const u32 stride = std::min(a.stride, b.stride);
    const AtStride first(a, width, height, stride), second(b, width, height, stride);
    return withFallback(dspIfMultiplesOf8(mode, {a.stride, b.stride, d.stride}), [&](contextMode m) {
        return bitwiseOru8(m, first.data(), second.data(), width, height, stride, d.data, d.stride);
    });
}

static vx_status runNot(contextMode mode, const Image& in, Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(out, width, height);
    return withFallback(mode,
                        [&](contextMode m) { return bitwiseNotu8(m, s.data, width, height, s.stride, d.data, d.stride); });
}

template <auto runKernel> static constexpr StockKernelNative bitwiseKernel(std::string_view name, vx_enum enumeration)
{
    return {
        .name = name,
        .enumeration = enumeration,
        .parameters =
            {
                {0, VX_INPUT, VX_TYPE_IMAGE, U008},
                {1, VX_INPUT, VX_TYPE_IMAGE, U008},
                {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
            },
        .run = passAll<runKernel>,
        .checkInputs = checkSameSize,
        .describeOutput = describeWithFirstSize,
    };
}

extern constinit const StockKernelNative g_kernelAnd = bitwiseKernel<runAnd>("org.khronos.openvx.and", VX_KERNEL_AND);
extern constinit const StockKernelNative g_kernelOr = bitwiseKernel<runOr>("org.khronos.openvx.or", VX_KERNEL_OR);
extern constinit const StockKernelNative g_kernelXor = bitwiseKernel<runXor>("org.khronos.openvx.xor", VX_KERNEL_XOR);

extern constinit const StockKernelNative g_kernelNot{
    .name = "org.khronos.openvx.not",
    .enumeration = VX_KERNEL_NOT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runNot>,
    .describeOutput = describeWithFirstSize,
};

// ---- At once ---------------------------------------------------------------------------------

static const Image& secondInput(const Image& in1, vx_image handle)
{
    const Image& in2 = checked(handle);
    require(sameSize(in1, in2) && in1.format == in2.format, VX_ERROR_INVALID_FORMAT);
    return in2;
}

VX_EXPORT vx_status vxuTvkAnd(contextMode mode, vx_context, vx_image input1, vx_image input2, vx_image output)
{
    return statusOf([&] {
        const Image &in1 = checked(input1, U008), &in2 = secondInput(in1, input2);
        Image& out = checked(output);
        return out.format == U008 ? runAnd(mode, in1, in2, out) : VX_FAILURE;
    });
}

VX_EXPORT vx_status vxuTvkOr(contextMode mode, vx_context, vx_image input1, vx_image input2, vx_image output)
{
    return statusOf([&] {
        const Image &in1 = checked(input1, U008), &in2 = secondInput(in1, input2);
        Image& out = checked(output, U008);
        return runOr(modeForWidths(mode, in1, in2, out), in1, in2, out);
    });
}

VX_EXPORT vx_status vxuTvkXor(contextMode mode, vx_context, vx_image input1, vx_image input2, vx_image output)
{
    return statusOf([&] {
        const Image &in1 = checked(input1, U008), &in2 = secondInput(in1, input2);
        Image& out = checked(output, U008);
        return runXor(modeForWidths(mode, in1, in2, out), in1, in2, out);
    });
}

VX_EXPORT vx_status vxuTvkNot(contextMode mode, vx_context, vx_image input, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& out = checked(output, U008);
        return runNot(modeForWidths(mode, in, in, out), in, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuAnd(vx_context context, vx_image in1, vx_image in2, vx_image out)
{
    return runImmediate(vxuTvkAnd, context, in1, in2, out);
}

VX_API vx_status vxuOr(vx_context context, vx_image in1, vx_image in2, vx_image out)
{
    return runImmediate(vxuTvkOr, context, in1, in2, out);
}

VX_API vx_status vxuXor(vx_context context, vx_image in1, vx_image in2, vx_image out)
{
    return runImmediate(vxuTvkXor, context, in1, in2, out);
}

VX_API vx_status vxuNot(vx_context context, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkNot, context, input, output);
}

VX_API vx_node vxAndNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out)
{
    return makeNode(graph, g_kernelAnd, {in1, in2, out});
}

VX_API vx_node vxOrNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out)
{
    return makeNode(graph, g_kernelOr, {in1, in2, out});
}

VX_API vx_node vxXorNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out)
{
    return makeNode(graph, g_kernelXor, {in1, in2, out});
}

VX_API vx_node vxNotNode(vx_graph graph, vx_image input, vx_image output)
{
    return makeNode(graph, g_kernelNot, {input, output});
}
