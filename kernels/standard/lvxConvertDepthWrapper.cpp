// Converts an image of integers to another integer type.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/depth.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

#define X(from, S, to, D, loop, function)                                                                        \
    ZEL_API u32 function(contextMode mode, const S* src, u32 width, u32 height, u32 srcStride, u8 shift, D* dst, \
                         u32 dstStride)                                                                          \
    {                                                                                                            \
        if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;                                                      \
        return callVersion(mode, loop, loop, loop, src, width, height, srcStride, shift, dst, dstStride);        \
    }
DEPTH_WIDENINGS(X)
#undef X
#define X(from, S, to, D, loop, function)                                                                         \
    ZEL_API u32 function(contextMode mode, const S* src, u32 width, u32 height, u32 srcStride, u8 shift,          \
                         zelConvertPolicy policy, D* dst, u32 dstStride)                                          \
    {                                                                                                             \
        if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;                                                       \
        return callVersion(mode, loop, loop, loop, src, width, height, srcStride, shift, policy, dst, dstStride); \
    }
DEPTH_NARROWINGS(X)
#undef X

ZEL_API u32 convertDepthu8s16(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s16* dst,
                              u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelConvertDepthu8s16), src, width, height, srcStride, shift, dst, dstStride);
}
ZEL_API u32 convertDepths16u8(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u8 shift,
                              zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelConvertDepths16u8), src, width, height, srcStride, shift, policy, dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

/// Hands the function for a pair of formats over.
template <class Use> static vx_status withFunction(u32 srcFormat, u32 dstFormat, Use use)
{
    switch (u64(srcFormat) << 32 | dstFormat) {
#define X(from, S, to, D, loop, function) \
    case u64(from) << 32 | to: return use(function);
        DEPTH_WIDENINGS(X)
        DEPTH_NARROWINGS(X)
#undef X
    case u64(U008) << 32 | S016: return use(convertDepthu8s16);
    case u64(S016) << 32 | U008: return use(convertDepths16u8);
    default: return VX_FAILURE;
    }
}

static bool isConverted(u32 srcFormat, u32 dstFormat)
{
    return withFunction(srcFormat, dstFormat, [](auto*) { return VX_SUCCESS; }) == VX_SUCCESS;
}

namespace {
struct Conversion {
    contextMode mode;
    const Image& in;
    Image& out;
    zelConvertPolicy policy;
    u8 shift;

    template <class S, class D> vx_status operator()(u32 (*convert)(contextMode, const S*, u32, u32, u32, u8, D*, u32)) const
    {
        const auto s = view<S>(in, in.width, in.height);
        const auto d = view<D>(out, in.width, in.height);
        return withFallback(
            mode, [&](contextMode m) { return convert(m, s.data, in.width, in.height, s.stride, shift, d.data, d.stride); });
    }
    template <class S, class D>
    vx_status operator()(u32 (*convert)(contextMode, const S*, u32, u32, u32, u8, zelConvertPolicy, D*, u32)) const
    {
        const auto s = view<S>(in, in.width, in.height);
        const auto d = view<D>(out, in.width, in.height);
        return withFallback(mode, [&](contextMode m) {
            return convert(m, s.data, in.width, in.height, s.stride, shift, policy, d.data, d.stride);
        });
    }
};
} // namespace

static void checkSettings(vx_enum policy, s32 shift)
{
    require(policy == VX_CONVERT_POLICY_WRAP || policy == VX_CONVERT_POLICY_SATURATE);
    require(shift >= 0 && shift <= 31);
}

static vx_status runConvertDepth(contextMode mode, const Image& in, Image& out, vx_enum policy, s32 shift)
{
    checkSettings(policy, shift);
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    const auto overflow = policy == VX_CONVERT_POLICY_SATURATE ? ZELVI_CONVERT_POLICY_SATURATE : ZELVI_CONVERT_POLICY_WRAP;
    return withFunction(in.format, out.format, Conversion{mode, in, out, overflow, u8(shift)});
}

static vx_status convertDepthAll(contextMode mode, const Arguments& args)
{
    return runConvertDepth(mode, args.get<Image>(0), args.get<Image>(1), args.value<vx_enum>(2), args.value<s32>(3));
}

static void convertDepthInputValidator(const Arguments& args)
{
    require(isPacked(args.get<Image>(0), {U008, U016, S016, U032, S032}));
    checkSettings(args.value<vx_enum>(2), args.value<s32>(3));
}

static void convertDepthOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    require(isConverted(args.get<Image>(0).format, output.imageFormat));
    describeWithFirstSize(args, index, output);
}

extern constinit const StockKernelNative g_kernelConvertDepth{
    .name = "org.khronos.openvx.convertdepth",
    .enumeration = VX_KERNEL_CONVERTDEPTH,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_IMAGE},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},
        },
    .run = convertDepthAll,
    .checkInputs = convertDepthInputValidator,
    .describeOutput = convertDepthOutputValidator,
};

VX_EXPORT vx_status vxuTvkConvertDepth(contextMode mode, vx_context, vx_image input, vx_image output, int policy, int shift)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, U016, S016, U032, S032}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isConverted(in.format, out.format));
        return runConvertDepth(mode, in, out, policy, shift);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuConvertDepth(vx_context context, vx_image input, vx_image output, vx_enum policy, vx_int32 shift)
{
    return runImmediate(vxuTvkConvertDepth, context, input, output, policy, shift);
}

VX_API vx_node vxConvertDepthNode(vx_graph graph, vx_image input, vx_image output, vx_enum policy, vx_scalar shift)
{
    return makeNode(graph, g_kernelConvertDepth, {input, output, policy, shift});
}
