// Converts an image of integers to another integer type.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/depth.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// One function serves all modes.
template <class S, class D>
static u32 widen(contextMode mode, zel::DepthWidening<S, D>* function, const S* src, u32 width, u32 height, u32 srcStride,
                 u8 shift, D* dst, u32 dstStride)
{
    // Tested before any version runs, so a null image is answered with a status. S and D follow
    // from the function, whose type fixes those of the pointers.
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, function, function, function, src, width, height, srcStride, shift, dst, dstStride);
}

// The widening functions take no policy. When numbers may overflow and have to saturate,
// Conversion clamps them itself and doesn't call these functions.
ZEL_API u32 convertDepthu8u16(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, u16* dst,
                              u32 dstStride)
{
    return widen(mode, zelConvertDepthu8u16V, src, width, height, srcStride, shift, dst, dstStride);
}

ZEL_API u32 convertDepthu8u32(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, u32* dst,
                              u32 dstStride)
{
    return widen(mode, zelConvertDepthu8u32V, src, width, height, srcStride, shift, dst, dstStride);
}

ZEL_API u32 convertDepthu8s32(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s32* dst,
                              u32 dstStride)
{
    return widen(mode, zelConvertDepthu8s32V, src, width, height, srcStride, shift, dst, dstStride);
}

ZEL_API u32 convertDepthu16u32(contextMode mode, const u16* src, u32 width, u32 height, u32 srcStride, u8 shift, u32* dst,
                               u32 dstStride)
{
    return widen(mode, zelConvertDepthu16u32V, src, width, height, srcStride, shift, dst, dstStride);
}

ZEL_API u32 convertDepthu16s32(contextMode mode, const u16* src, u32 width, u32 height, u32 srcStride, u8 shift, s32* dst,
                               u32 dstStride)
{
    return widen(mode, zelConvertDepthu16s32V, src, width, height, srcStride, shift, dst, dstStride);
}

// The source has a sign and the target has none. Under the saturating policy Conversion therefore
// never calls this, whatever the shift, because a negative number may turn up.
ZEL_API u32 convertDepths16u32(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u8 shift, u32* dst,
                               u32 dstStride)
{
    return widen(mode, zelConvertDepths16u32V, src, width, height, srcStride, shift, dst, dstStride);
}

ZEL_API u32 convertDepths16s32(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u8 shift, s32* dst,
                               u32 dstStride)
{
    return widen(mode, zelConvertDepths16s32V, src, width, height, srcStride, shift, dst, dstStride);
}

template <class S, class D>
static u32 narrow(contextMode mode, zel::DepthNarrowing<S, D>* function, const S* src, u32 width, u32 height, u32 srcStride,
                  u8 shift, zelConvertPolicy policy, D* dst, u32 dstStride)
{
    // Unlike widen, this hands the policy on, so a narrowing conversion saturates or wraps inside
    // the function.
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, function, function, function, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepthu16u8(contextMode mode, const u16* src, u32 width, u32 height, u32 srcStride, u8 shift,
                              zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepthu16u8V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepthu32u8(contextMode mode, const u32* src, u32 width, u32 height, u32 srcStride, u8 shift,
                              zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepthu32u8V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepthu32u16(contextMode mode, const u32* src, u32 width, u32 height, u32 srcStride, u8 shift,
                               zelConvertPolicy policy, u16* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepthu32u16V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepthu32s16(contextMode mode, const u32* src, u32 width, u32 height, u32 srcStride, u8 shift,
                               zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepthu32s16V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepths32u8(contextMode mode, const s32* src, u32 width, u32 height, u32 srcStride, u8 shift,
                              zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepths32u8V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepths32u16(contextMode mode, const s32* src, u32 width, u32 height, u32 srcStride, u8 shift,
                               zelConvertPolicy policy, u16* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepths32u16V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

ZEL_API u32 convertDepths32s16(contextMode mode, const s32* src, u32 width, u32 height, u32 srcStride, u8 shift,
                               zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return narrow(mode, zelConvertDepths32s16V, src, width, height, srcStride, shift, policy, dst, dstStride);
}

// The vision library has this pair. It saturates when it widens, too.
ZEL_API u32 convertDepthu8s16(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8 shift, s16* dst,
                              u32 dstStride)
{
    // ZEL_VERSIONS stands for the three versions that callVersion chooses from, so this pair
    // doesn't go through widen, which passes one function three times.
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

static constexpr u64 pairOf(u32 srcFormat, u32 dstFormat) { return u64(srcFormat) << 32 | dstFormat; }

/// Calls `use` with the implementation function for a pair of formats. Without one the answer is VX_FAILURE.
template <class Use> static vx_status withFunction(u32 srcFormat, u32 dstFormat, Use use)
{
    // The source format fills the upper 32 bits and the target the lower 32, so U008 to S016 and
    // S016 to U008 are different cases. pairOf is constexpr and can stand in a case label; a pair
    // entered twice would not compile.
    switch (pairOf(srcFormat, dstFormat)) {
    case pairOf(U008, S016): return use(convertDepthu8s16);
    case pairOf(U008, U016): return use(convertDepthu8u16);
    case pairOf(U008, U032): return use(convertDepthu8u32);
    case pairOf(U008, S032): return use(convertDepthu8s32);
    case pairOf(U016, U032): return use(convertDepthu16u32);
    case pairOf(U016, S032): return use(convertDepthu16s32);
    case pairOf(S016, U032): return use(convertDepths16u32);
    case pairOf(S016, S032): return use(convertDepths16s32);
    case pairOf(S016, U008): return use(convertDepths16u8);
    case pairOf(U016, U008): return use(convertDepthu16u8);
    case pairOf(U032, U008): return use(convertDepthu32u8);
    case pairOf(U032, U016): return use(convertDepthu32u16);
    case pairOf(U032, S016): return use(convertDepthu32s16);
    case pairOf(S032, U008): return use(convertDepths32u8);
    case pairOf(S032, U016): return use(convertDepths32u16);
    case pairOf(S032, S016): return use(convertDepths32s16);
    // Formats of equal width end here, such as U016 to S016, and so does a format paired with
    // itself.
    default: return VX_FAILURE;
    }
}

static bool isConverted(u32 srcFormat, u32 dstFormat)
{
    // The function is ignored and nothing is converted; the call only finds out whether the table
    // has the pair. The checks therefore accept exactly the pairs that runConvertDepth can run,
    // and a new case above is enough for both.
    return withFunction(srcFormat, dstFormat, [](auto*) { return VX_SUCCESS; }) == VX_SUCCESS;
}

namespace {
/// Runs an implementation function on two images: one that widens, or one that narrows and takes the policy.
struct Conversion {
    contextMode mode;
    // These refer to the caller's images, so a Conversion must not outlive them. runConvertDepth
    // makes one as a temporary for a single call.
    const Image& in;
    Image& out;
    zelConvertPolicy policy;
    // Between 0 and 31, as checkSettings has run before the cast to u8.
    u8 shift;

    // Chosen by the type of the function pointer: no policy among its parameters means that it
    // widens. The overload below takes the functions with one.
    template <class S, class D> vx_status operator()(u32 (*convert)(contextMode, const S*, u32, u32, u32, u8, D*, u32)) const
    {
        const auto s = view<S>(in, in.width, in.height);
        const auto d = view<D>(out, in.width, in.height);
        // The function can't be told to saturate, so numbers that may not fit are clamped here, in
        // every mode. With a shift of 15 the largest source number gives 65535 << 15 = 2147450880,
        // just below the s32 limit of 2147483647. A shift of 16 would pass it, hence s64.
        if (policy == ZELVI_CONVERT_POLICY_SATURATE && mayOverflow<S, D>())
            return shift <= 15 ? saturate<s32>(s, d) : saturate<s64>(s, d); // 32 bits hold these, and are faster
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

private:
    // Wide must hold each shifted source number, which the caller sees to. The shift comes before
    // the clamp, so the clamp sees the full product.
    template <class Wide, class S, class D> vx_status saturate(Plane<const S> src, Plane<D> dst) const
    {
        using To = std::numeric_limits<D>;
        using Held = std::numeric_limits<Wide>;
        // The limits of both types are combined in s64. For a u32 target with s32 as Wide this
        // gives 0 and 2147483647: 4294967295 itself would turn into -1 in an s32 and put the upper
        // limit below the lower.
        static constexpr Wide low = Wide(std::max<s64>(To::min(), Held::min()));
        static constexpr Wide high = Wide(std::min<s64>(To::max(), Held::max()));
        // From U8 to U16 with a shift of 10, 200 becomes 204800 and is clamped to 65535. From S16
        // to U32, -1 stays negative after the shift and is clamped to 0.
        const auto saturated = [left = shift](S value) { return D(std::clamp<Wide>(Wide(value) << left, low, high)); };
        zel::eachPixel(in.width, in.height, dst, saturated, src);
        return VX_SUCCESS;
    }

    /// Whether a wider type may lack room for a shifted number, or for its sign. Of the functions that widen, only the one from
    /// U8 to S16 saturates by itself.
    template <class S, class D> bool mayOverflow() const
    {
        using From = std::numeric_limits<S>;
        using To = std::numeric_limits<D>;
        // The digits leave out the sign bit. From U8 to U16 a shift of 8 fits, since 8 + 8 is 16
        // and 255 << 8 is 65280, but a shift of 9 may overflow. From S16 to S32 a shift of 16
        // still fits: 15 + 16 is 31, and -32768 << 16 is exactly the lowest s32.
        return (From::is_signed && !To::is_signed) || From::digits + shift > To::digits;
    }
};
} // namespace

// Shared by the validator and runConvertDepth, because the immediate call gets there without the
// validator.
static void checkSettings(vx_enum policy, s32 shift)
{
    require(policy == VX_CONVERT_POLICY_WRAP || policy == VX_CONVERT_POLICY_SATURATE);
    // The range keeps the cast to u8 in runConvertDepth exact and the shifts in saturate within
    // the width of an s64.
    require(shift >= 0 && shift <= 31);
}

static vx_status runConvertDepth(contextMode mode, const Image& in, Image& out, vx_enum policy, s32 shift)
{
    checkSettings(policy, shift);
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    const auto overflow = policy == VX_CONVERT_POLICY_SATURATE ? ZELVI_CONVERT_POLICY_SATURATE : ZELVI_CONVERT_POLICY_WRAP;
    // withFunction calls the Conversion with the function of the pair. A pair without one gives
    // VX_FAILURE and leaves the output untouched.
    return withFunction(in.format, out.format, Conversion{mode, in, out, overflow, u8(shift)});
}

static void convertDepthInputValidator(const Arguments& args)
{
    require(isPacked(args.get<Image>(0), {U008, U016, S016, U032, S032}));
    checkSettings(args.value<vx_enum>(2), args.value<s32>(3));
}

static void convertDepthOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // One source format has several targets, so the output's format can't be derived. It has to be
    // set already and form a known pair with the input's.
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
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},  // overflow policy
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32}, // shift
        },
    .run = passAll<runConvertDepth>,
    .checkInputs = convertDepthInputValidator,
    .describeOutput = convertDepthOutputValidator,
};

VX_EXPORT vx_status vxuTvkConvertDepth(contextMode mode, vx_context, vx_image input, vx_image output, int policy, int shift)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, U016, S016, U032, S032}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        // Tested here so that an unknown pair ends with the error of require, before withFunction
        // could answer VX_FAILURE.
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

// The policy comes as a plain enum and the shift as a scalar object, whereas vxuConvertDepth takes
// both as plain numbers.
VX_API vx_node vxConvertDepthNode(vx_graph graph, vx_image input, vx_image output, vx_enum policy, vx_scalar shift)
{
    return makeNode(graph, g_kernelConvertDepth, {input, output, policy, shift});
}
