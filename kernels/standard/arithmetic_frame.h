// What the sum, the difference and the product of two images share: each image is of bytes or 16-bit words, and a policy says
// what becomes of results that the output cannot hold.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// An implementation function. Products also take a scale.
template <class A, class B, class D, class... Scale>
using Arithmetic = u32(contextMode mode, const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride,
                       zelConvertPolicy policy, D* dst, u32 dstStride, Scale... scale);

/// One function for each combination of images.
template <class... Scale> struct ArithmeticFunctions {
    Arithmetic<u8, u8, u8, Scale...>* bytes;
    Arithmetic<u8, u8, s16, Scale...>* bytesToWords;
    Arithmetic<u8, s16, s16, Scale...>* byteAndWord;
    Arithmetic<s16, u8, s16, Scale...>* wordAndByte;
    Arithmetic<s16, s16, s16, Scale...>* words;
};

inline zelConvertPolicy convertPolicy(vx_enum policy)
{
    return policy == VX_CONVERT_POLICY_SATURATE ? ZELVI_CONVERT_POLICY_SATURATE : ZELVI_CONVERT_POLICY_WRAP;
}

template <class... Scale>
vx_status runArithmetic(const ArithmeticFunctions<Scale...>& functions, contextMode mode, const Image& in1, const Image& in2,
                        vx_enum policy, Image& out, Scale... scale)
{
    const auto run = [&]<class A, class B, class D>(Arithmetic<A, B, D, Scale...>* function) {
        const u32 width = in1.width, height = in1.height;
        const auto a = view<A>(in1, width, height);
        const auto b = view<B>(in2, width, height);
        const auto d = view<D>(out, width, height);
        mode = dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width});
        return withFallback(mode, [&](contextMode m) {
            return function(m, a.data, width, height, a.stride, b.data, b.stride, convertPolicy(policy), d.data, d.stride,
                            scale...);
        });
    };
    if (in1.format == U008 && in2.format == U008 && out.format == U008) return run(functions.bytes);
    if (out.format != S016) return VX_FAILURE;
    if (in1.format == U008) return in2.format == U008 ? run(functions.bytesToWords) : run(functions.byteAndWord);
    return in2.format == U008 ? run(functions.wordAndByte) : run(functions.words);
}

// ---- Parts of validators ---------------------------------------------------------------------

/// Two images, and a policy behind them.
inline void checkArithmetic(const Arguments& arguments, u32 policyIndex)
{
    const Image &in1 = arguments.get<Image>(0), &in2 = arguments.get<Image>(1);
    require(isPacked(in1, {U008, S016}) && isPacked(in2, {U008, S016}) && sameSize(in1, in2));
    require(isOneOf(arguments.value<vx_enum>(policyIndex), {VX_CONVERT_POLICY_WRAP, VX_CONVERT_POLICY_SATURATE}));
}

/// Two images of bytes make either type: the one of the image that the program has bound.
inline void describeArithmetic(const Arguments& arguments, u32 index, MetaFormat& output)
{
    const Image &in1 = arguments.get<Image>(0), &in2 = arguments.get<Image>(1), &out = arguments.get<Image>(index);
    const bool isBytes = in1.format == U008 && in2.format == U008 && out.format == U008;
    describeImage(output, in1.width, in1.height, isBytes ? U008 : S016);
}

} // namespace tvk::openvx
