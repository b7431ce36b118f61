// The product of two images, times a scale. Powers of two and 1/255 have functions of their own.
#include "kernels/standard/arithmetic_frame.h"
#include "kernels/standard/tensor_arithmetic.h"
#include "openvx-dsp/functions.h"
#include <cmath>

namespace tvk::openvx {

// ---- Products scaled by a power of two -------------------------------------------------------

static bool isScale(f32 scale) { return scale > 0 && std::isfinite(scale); }

/// Whether a scale shifts products to the right, by 0 to 30 bits.
static bool isShift(f32 scale)
{
    int exponent;
    // frexp splits a number into a fraction from 0.5 up to 1 and a power of two, so a fraction of
    // exactly 0.5 marks a power of two. 1 is 0.5 * 2^1 and shifts by 0 bits; 2^-30 is 0.5 * 2^-29
    // and shifts by 30. A scale of 2 has the exponent 2 and is no shift to the right.
    return std::frexp(scale, &exponent) == 0.5f && exponent <= 1 && exponent >= -29;
}
// 0.25 gives an ilogb of -2 and so a shift of 2. Other scales count as the power of two below
// them: 0.3 shifts by 2 as well. The scale must have passed isScale, because ilogb has no real
// exponent for 0 or infinity.
static s8 shiftOf(f32 scale) { return s8(-std::ilogb(scale)); }

/// The DSP has a function for each policy.
template <class T, zel::dsp::Scaled<T, T, T>& wrapping, zel::dsp::Scaled<T, T, T>& saturating>
static zelStatus multiplyOnDsp(const T* src1, u32 width, u32 height, u32 src1Stride, const T* src2, u32 src2Stride, s8 shift,
                               zelConvertPolicy policy, T* dst, u32 dstStride)
{
    // This check lets the line below treat every policy but wrapping as saturating.
    if (policy > ZELVI_CONVERT_POLICY_SATURATE) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // Both functions are template arguments, so each instantiation has the plain signature, with
    // the policy as a value, that callVersion needs to exchange it for the other versions.
    auto& function = policy == ZELVI_CONVERT_POLICY_WRAP ? wrapping : saturating;
    return zelStatus(function(src1, width, height, src1Stride, src2, src2Stride, shift, dst, dstStride));
}

/// Only here the DSP wants to know whether to wrap.
static zelStatus multiplyBytesToWordsOnDsp(const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                                           u32 src2Stride, s8 shift, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    // The DSP gets a flag instead of the policy: every policy but wrapping arrives as false.
    const bool wraps = policy == ZELVI_CONVERT_POLICY_WRAP;
    return zelStatus(zelMultiplyu8u8s16Q(src1, width, height, src1Stride, src2, src2Stride, shift, wraps, dst, dstStride));
}

// callVersion gets three versions with the same parameters, and the mode chooses among them. The
// scale comes last here, but goes on as a shift in front of the policy.
ZEL_API u32 multiplyu8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2, u32 src2Stride,
                       zelConvertPolicy policy, u8* dst, u32 dstStride, f32 scale)
{
    // The scale has to be checked before shiftOf takes its exponent. isScale refuses 0, negative
    // numbers, infinity and NaN, for which the comparison with 0 is false.
    if (!src1 || !src2 || !dst || !isScale(scale)) return ZELVI_ERROR_BAD_PARAMETER;
    constexpr auto onDsp = multiplyOnDsp<u8, zelElementMultiplyu8Q_wrap, zelElementMultiplyu8Q_sat>;
    return callVersion(mode, zelElementMultiplyu8V, onDsp, zelElementMultiplyu8C, src1, width, height, src1Stride, src2,
                       src2Stride, shiftOf(scale), policy, dst, dstStride);
}

ZEL_API u32 multiplys16(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2,
                        u32 src2Stride, zelConvertPolicy policy, s16* dst, u32 dstStride, f32 scale)
{
    if (!src1 || !src2 || !dst || !isScale(scale)) return ZELVI_ERROR_BAD_PARAMETER;
    // The two DSP functions are bound at compile time, the wrapping one first. Exchanging them
    // would still compile, as their types are equal, but would swap the policies.
    constexpr auto onDsp = multiplyOnDsp<s16, zelElementMultiplys16Q_wrap, zelElementMultiplys16Q_sat>;
    return callVersion(mode, zelElementMultiplys16V, onDsp, zelElementMultiplys16C, src1, width, height, src1Stride, src2,
                       src2Stride, shiftOf(scale), policy, dst, dstStride);
}

// Products of bytes reach 255 * 255 = 65025, which is more than an s16 holds, so with shifts of 0
// the policy matters here although the output is wider than the inputs.
ZEL_API u32 multiplyu8u8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                            u32 src2Stride, zelConvertPolicy policy, s16* dst, u32 dstStride, f32 scale)
{
    if (!src1 || !src2 || !dst || !isScale(scale)) return ZELVI_ERROR_BAD_PARAMETER;
    constexpr auto onDsp = multiplyBytesToWordsOnDsp;
    return callVersion(mode, zelElementMultiplyu8s16V, onDsp, zelElementMultiplyu8s16C, src1, width, height, src1Stride, src2,
                       src2Stride, shiftOf(scale), policy, dst, dstStride);
}

/// The vision library multiplies only images of one type.
ZEL_API u32 multiplyu8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const s16* src2,
                          u32 src2Stride, zelConvertPolicy policy, s16* dst, u32 dstStride, f32 scale)
{
    // multiplys16 makes the same checks, but withWords gets src1 before that, so a null pointer
    // must be caught here.
    if (!src1 || !src2 || !dst || !isScale(scale)) return ZELVI_ERROR_BAD_PARAMETER;
    // The bytes of src1 become words with a stride of their own, which replaces src1Stride in the
    // call. Then the function for two images of words does the rest, and its status is the result.
    return withWords(mode, src1, width, height, src1Stride, [&](const s16* words, u32 stride) {
        return multiplys16(mode, words, width, height, stride, src2, src2Stride, policy, dst, dstStride, scale);
    });
}

// ---- Products scaled by 1/255 ----------------------------------------------------------------

/// The whole part of a product that is scaled by the float 1/255: 8421505 / 2^31. Below 0 that is the next number above, since
/// only 0 has no fraction.
static s32 scaledBy255th(s32 product) { return s32(s64{product} * 8421505 >> 31) + (product < 0); }

/// An unknown policy changes nothing.
template <class A, class B, class D>
static void divideBy255(const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride,
                        zelConvertPolicy policy, D* dst, u32 dstStride)
{
    // Products of two bytes, or of a byte and a word, are divided exactly, and the division drops
    // the fraction: 100 * 100 / 255 is 39. Two words take the way through the float. There 255 *
    // 8421505 is 2^31 + 127, which shifts to 1, while -255 shifts to -2 and the added 1 makes it
    // -1. No product exceeds 2^30, so s32 holds them all.
    const auto scaled = [](s32 a, s32 b) { return sizeof(A) == 1 ? a * b / 255 : scaledBy255th(a * b); };
    // The loop takes its formula as a parameter, so that the policy is decided once for the image
    // and not for each pixel.
    const auto run = [&](auto formula) {
        zel::eachPixel(width, height, Plane<D>{dst, dstStride}, formula, Plane<const A>{src1, src1Stride},
                       Plane<const B>{src2, src2Stride});
    };
    // The first formula wraps, the second saturates. Two words of 32767 give 4210495 after the
    // division: the cast keeps the low 16 bits, 16191, and clampTo gives 32767.
    zel::withPolicy(
        policy, run, [=](A a, B b) { return D(scaled(a, b)); }, [=](A a, B b) { return zel::clampTo<D>(scaled(a, b)); });
}

template <class A, class B, class D>
static u32 multiplyBy255th(contextMode mode, zel::dsp::WithPolicy<A, B, D>* onDsp, const A* src1, u32 width, u32 height,
                           u32 src1Stride, const B* src2, u32 src2Stride, zelConvertPolicy policy, D* dst, u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    // The DSP takes the policy as a flag, so an unknown one saturates there, whereas divideBy255
    // leaves dst as it is.
    const bool wraps = policy == ZELVI_CONVERT_POLICY_WRAP;
    // The DSP function has a different signature from divideBy255, so it can't be one of
    // callVersion's versions and is called ahead of it.
    if (mode == modeDsp) return onDsp(src1, width, height, src1Stride, src2, src2Stride, wraps, dst, dstStride);
    // One function stands for all three versions, so the modes that callVersion accepts give the
    // same pixels.
    constexpr auto* function = divideBy255<A, B, D>;
    return callVersion(mode, function, function, function, src1, width, height, src1Stride, src2, src2Stride, policy, dst,
                       dstStride);
}

// The largest product, 255 * 255, becomes 255 again. So in divideBy255 wrapping and saturating
// give the same result.
ZEL_API u32 multiply255u8(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                          u32 src2Stride, zelConvertPolicy policy, u8* dst, u32 dstStride)
{
    return multiplyBy255th(mode, zelMultiply255u8Q, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride);
}

ZEL_API u32 multiply255u8u8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                               u32 src2Stride, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return multiplyBy255th(mode, zelMultiply255u8u8s16Q, src1, width, height, src1Stride, src2, src2Stride, policy, dst,
                           dstStride);
}

// A byte is at most 255, so after the division no result of divideBy255 is further from 0 than the
// pixel of src2. It fits into s16 with either policy.
ZEL_API u32 multiply255u8s16(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const s16* src2,
                             u32 src2Stride, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return multiplyBy255th(mode, zelMultiply255u8s16Q, src1, width, height, src1Stride, src2, src2Stride, policy, dst,
                           dstStride);
}

// Of the four functions for 1/255 this is the one where divideBy255 can leave the range of its
// output, so here the policy changes pixels.
ZEL_API u32 multiply255s16(contextMode mode, const s16* src1, u32 width, u32 height, u32 src1Stride, const s16* src2,
                           u32 src2Stride, zelConvertPolicy policy, s16* dst, u32 dstStride)
{
    return multiplyBy255th(mode, zelMultiply255s16Q, src1, width, height, src1Stride, src2, src2Stride, policy, dst, dstStride);
}

// ---- Products with any other scale -----------------------------------------------------------

/// As the products of tensors: those of bytes in single precision, which holds them.
template <class A, class B, class D>
static u32 multiplyExactly(contextMode, const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride,
                           zelConvertPolicy policy, D* dst, u32 dstStride, f32 scale, bool toNearest)
{
    using Real = std::conditional_t<sizeof(B) == 1, f32, f64>;
    const auto run = [&](auto formula) {
        zel::eachPixel(width, height, Plane<D>{dst, dstStride}, formula, Plane<const A>{src1, src1Stride},
                       Plane<const B>{src2, src2Stride});
    };
    // withFlag hands the choice over as a constant, because fitReal takes it as a template
    // argument. Every policy but wrapping counts as saturating.
    withFlag(policy == ZELVI_CONVERT_POLICY_WRAP, [&](auto wrap) {
        // The integers are multiplied first, which is exact in s32: two words give at most 2^30.
        // So just the multiplication by the scale can round. The precision follows from B, hence
        // bytes times words are computed in f64.
        const auto product = [factor = Real(scale)](s32 a, s32 b) { return Real(a * b) * factor; };
        // rint rounds halves to the even neighbour in the default rounding mode: with a scale of
        // 1.5, the pixels 3 and 1 give 4.5 and then 4. The other branch leaves the fraction to
        // fitReal.
        if (toNearest) run([=](A a, B b) { return fitReal<D, wrap>(std::rint(product(a, b))); });
        else run([=](A a, B b) { return fitReal<D, wrap>(product(a, b)); });
    });
    // There is one version for all modes, and the mode isn't looked at, so this can't ask for a
    // fallback.
    return ZELVI_SUCCESS;
}

// ---- The kernel ------------------------------------------------------------------------------

// There is no function for words times bytes: runMultiply exchanges them.
static constexpr ArithmeticFunctions<f32> products = {multiplyu8, multiplyu8u8s16, multiplyu8s16, nullptr, multiplys16};
// The entries must stand in the same order as in products: bytes to bytes, bytes to words, bytes
// times words, words times bytes, words. The empty list of types says that these functions take
// nothing after dstStride.
static constexpr ArithmeticFunctions<> productsBy255 = {multiply255u8, multiply255u8u8s16, multiply255u8s16, nullptr,
                                                        multiply255s16};
// These take two more arguments than the functions for 1/255, the scale and whether to round to
// the nearest number. runMultiply hands both to runArithmetic behind the output.
static constexpr ArithmeticFunctions<f32, bool> exactProducts = {multiplyExactly<u8, u8, u8>, multiplyExactly<u8, u8, s16>,
                                                                 multiplyExactly<u8, s16, s16>, nullptr,
                                                                 multiplyExactly<s16, s16, s16>};

// Scales between 1/256, which is a shift, and a limit count as 1/255, so a caller needn't hit that float exactly. Nodes and the
// immediate function have different limits, on which results depend.
constexpr f32 limitOfNodes = 1 / 244.0f, limitAtOnce = 1 / 254.0f;

// Tries the special scales first and leaves the rest to multiplyExactly. The rounding reaches that
// last way alone; shifts and 1/255 ignore it.
static vx_status runMultiply(contextMode mode, const Image& in1, const Image& in2, f32 scale, f32 limit, vx_enum policy,
                             vx_enum rounding, Image& out)
{
    // Nodes have had this check in multiplyInputValidator, immediate calls haven't. It must come
    // before isShift and the tables, which expect a positive, finite scale.
    require(isScale(scale));
    // A product doesn't depend on the order of its factors, so the images can change places. This
    // must happen before a table is used, as the entry for words times bytes is null. The inner
    // call has bytes first and can't come back here.
    if (in1.format == S016 && in2.format == U008) return runMultiply(mode, in2, in1, scale, limit, policy, rounding, out);
    // The limit decides for scales near 1/255. 0.004 is below 1/244 but above 1/254, so a node
    // treats it as 1/255 and the immediate function multiplies by 0.004 itself. 1/256 is excluded
    // and becomes a shift by 8.
    if (scale > 1 / 256.0f && scale < limit) return runArithmetic(productsBy255, mode, in1, in2, policy, out);
    if (isShift(scale)) return runArithmetic(products, mode, in1, in2, policy, out, scale);
    // Any other value counts as rounding to zero. Nodes can't have an unknown one, but the
    // immediate function doesn't check it.
    const bool toNearest = rounding == VX_ROUND_POLICY_TO_NEAREST_EVEN;
    return runArithmetic(exactProducts, mode, in1, in2, policy, out, scale, toNearest);
}

static vx_status multiplyAll(contextMode mode, const Arguments& args)
{
    // The arguments are picked by index because limitOfNodes, which is no argument of the node,
    // has to go between the scale and the policy.
    return runMultiply(mode, args.get<Image>(0), args.get<Image>(1), args.value<f32>(2), limitOfNodes, args.value<vx_enum>(3),
                       args.value<vx_enum>(4), args.get<Image>(5));
}

/// Only scales without a function of their own depend on the rounding.
static void multiplyInputValidator(const Arguments& args)
{
    // 3 is the index of the overflow policy among the parameters.
    checkArithmetic(args, 3);
    require(isScale(args.value<f32>(2)));
    require(isOneOf(args.value<vx_enum>(4), {VX_ROUND_POLICY_TO_ZERO, VX_ROUND_POLICY_TO_NEAREST_EVEN}));
}

// The scalars 2, 3 and 4 are read by index, with these types, in multiplyAll and
// multiplyInputValidator. A change of the order must be made there and in vxMultiplyNode as well.
extern constinit const StockKernelNative g_kernelMultiply{
    .name = "org.khronos.openvx.multiply",
    .enumeration = VX_KERNEL_MULTIPLY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {5, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = multiplyAll,
    .checkInputs = multiplyInputValidator,
    .describeOutput = describeArithmetic,
};

VX_EXPORT vx_status vxuTvkMultiply(contextMode mode, vx_context, vx_image input1, vx_image input2, float scale,
                                   int overflowPolicy, int rounding, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(input1);
        require(isOneOf(in1.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(input2);
        // Unlike for the minimum and the maximum, the inputs may differ in format; runMultiply
        // then puts the bytes first.
        require(isOneOf(in2.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, S016}));
        // With limitAtOnce the range that counts as 1/255 is narrower than for a node, so the same
        // scale can give different pixels in the two.
        return runMultiply(mode, in1, in2, scale, limitAtOnce, overflowPolicy, rounding, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuMultiply(vx_context context, vx_image in1, vx_image in2, vx_float32 scale, vx_enum overflow_policy,
                             vx_enum rounding_policy, vx_image out)
{
    return runImmediate(vxuTvkMultiply, context, in1, in2, scale, overflow_policy, rounding_policy, out);
}

VX_API vx_node vxMultiplyNode(vx_graph graph, vx_image in1, vx_image in2, vx_scalar scale, vx_enum overflow_policy,
                              vx_enum rounding_policy, vx_image out)
{
    // The scale is a scalar object while both policies are plain enums; all three become scalar
    // parameters of the kernel.
    return makeNode(graph, g_kernelMultiply, {in1, in2, scale, overflow_policy, rounding_policy, out});
}
