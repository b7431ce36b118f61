// The sum and the difference of two images.
#include "kernels/pixels/arithmetic.h"
#include "kernels/standard/arithmetic_frame.h"
#include "openvx-dsp/functions.h"
#include "vision/rdsp/domains.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// `versions` are the three that callVersion takes.
template <class A, class B, class D>
static u32 addOrSubtract(contextMode mode, const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride,
                         zelConvertPolicy policy, D* dst, u32 dstStride, auto*... versions)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, versions..., src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride);
}

ZEL_API u32 addu8u8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                    zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride,
                         ZEL_VERSIONS(zelAddu8));
}

ZEL_API u32 adds16(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                   zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride,
                         ZEL_VERSIONS(zelAdds16_v2));
}

ZEL_API u32 addu8u8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                       zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, zelAddu8u8s16V,
                         zelAddu8u8s16V, zelAddu8u8s16V);
}

ZEL_API u32 addu8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                     zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, zelAddu8s16V,
                         zelAddu8s16V, zelAddu8s16V);
}

ZEL_API u32 adds16u8(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                     zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride, zelAdds16u8V,
                         zelAdds16u8V, zelAdds16u8V);
}

ZEL_API u32 subu8u8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                    zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride,
                         ZEL_VERSIONS(zelSubtractu8));
}

ZEL_API u32 subs16(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                   zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return addOrSubtract(mode, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride,
                         ZEL_VERSIONS(zelSubtracts16));
}

/// Every difference fits, so there is no need for a policy.
ZEL_API u32 subu8u8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                       zelConvertPolicy, s16* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelSubtractu8s16), src1, width, height, src1Stride, src2, src2Stride, dst, dstStride);
}

ZEL_API u32 subu8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const s16* src2, u32 src2Stride,
                     zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode == modeDsp)
        return zelSubtractu8s16s16Q(src1, width, height, src1Stride, src2, src2Stride, policy == ZELVI_CONVERT_POLICY_WRAP, dst,
                                    dstStride);
    return callVersion(mode, zelSubtractu8s16s16V, zelSubtractu8s16s16V, zelSubtractu8s16s16V, src1, width, height, src1Stride,
                       src2, src2Stride, policy, dst, dstStride);
}

/// The DSP subtracts only words from words.
ZEL_API u32 subs16u8(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                     zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode == modeDsp && zel::dsp::isOpen(zel::dsp::visionModule))
        return withWords(mode, src2, width, height, src2Stride, [&](const s16* words, u32 stride) {
            return subs16(mode, src1, width, height, src1Stride, words, stride, policy, dst, dstStride);
        });
    return callVersion(mode, zelSubtracts16u8s16V, zelSubtracts16u8s16V, zelSubtracts16u8s16V, src1, width, height, src1Stride,
                       src2, src2Stride, policy, dst, dstStride);
}

// ---- The kernels -----------------------------------------------------------------------------

static constexpr ArithmeticFunctions<> sums = {addu8u8, addu8u8s16, addu8s16, adds16u8, adds16};
static constexpr ArithmeticFunctions<> differences = {subu8u8, subu8u8s16, subu8s16, subs16u8, subs16};

template <const ArithmeticFunctions<>& functions> static vx_status addOrSubtractAll(contextMode mode, const Arguments& args)
{
    return runArithmetic(functions, mode, args.get<Image>(0), args.get<Image>(1), args.value<vx_enum>(2), args.get<Image>(3));
}

static void addInputValidator(const Arguments& args) { checkArithmetic(args, 2); }

template <const ArithmeticFunctions<>& functions>
static constexpr StockKernelNative addOrSubtractKernel(std::string_view name, vx_enum enumeration)
{
    return {
        .name = name,
        .enumeration = enumeration,
        .parameters =
            {
                {0, VX_INPUT, VX_TYPE_IMAGE},
                {1, VX_INPUT, VX_TYPE_IMAGE},
                {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // overflow policy
                {3, VX_OUTPUT, VX_TYPE_IMAGE},
            },
        .run = addOrSubtractAll<functions>,
        .checkInputs = addInputValidator,
        .describeOutput = describeArithmetic,
    };
}

extern constinit const StockKernelNative g_kernelAdd = addOrSubtractKernel<sums>("org.khronos.openvx.add", VX_KERNEL_ADD);
extern constinit const StockKernelNative g_kernelSubtract =
    addOrSubtractKernel<differences>("org.khronos.openvx.subtract", VX_KERNEL_SUBTRACT);

// ---- At once ---------------------------------------------------------------------------------

static const Image& checkedInput(vx_image handle)
{
    const Image& image = checked(handle);
    const s64 step = image.planes[0].strideX;
    require(isOneOf(image.format, {U008, S016}) && (step == 1 || step == 2), VX_ERROR_INVALID_FORMAT);
    return image;
}

static vx_status runChecked(const ArithmeticFunctions<>& functions, contextMode mode, vx_image input1, vx_image input2,
                            vx_enum policy, vx_image output)
{
    return statusOf([&] {
        const Image &in1 = checkedInput(input1), &in2 = checkedInput(input2);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, S016}));
        return runArithmetic(functions, mode, in1, in2, policy, out);
    });
}

VX_EXPORT vx_status vxuTvkAdd(contextMode mode, vx_context, vx_image in1, vx_image in2, int policy, vx_image out)
{
    return runChecked(sums, mode, in1, in2, policy, out);
}

VX_EXPORT vx_status vxuTvkSubtract(contextMode mode, vx_context, vx_image in1, vx_image in2, int policy, vx_image out)
{
    return runChecked(differences, mode, in1, in2, policy, out);
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuAdd(vx_context context, vx_image in1, vx_image in2, vx_enum policy, vx_image out)
{
    return runImmediate(vxuTvkAdd, context, in1, in2, policy, out);
}

VX_API vx_status vxuSubtract(vx_context context, vx_image in1, vx_image in2, vx_enum policy, vx_image out)
{
    return runImmediate(vxuTvkSubtract, context, in1, in2, policy, out);
}

VX_API vx_node vxAddNode(vx_graph graph, vx_image in1, vx_image in2, vx_enum policy, vx_image out)
{
    return makeNode(graph, g_kernelAdd, {in1, in2, policy, out});
}

VX_API vx_node vxSubtractNode(vx_graph graph, vx_image in1, vx_image in2, vx_enum policy, vx_image out)
{
    return makeNode(graph, g_kernelSubtract, {in1, in2, policy, out});
}
