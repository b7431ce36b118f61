// The difference of two images. The format of the result says which.
#include "kernels/extension/pairs.h"

namespace tvk::openvx {

// Selects a core function for the difference of two images by the formats of source and result.
// Both formats are packed into one 64-bit key, the source in the upper half, so that a single
// switch can list the pairs; the cast has to come before the shift, which would be undefined for a
// 32-bit value. withDifference holds that list and serves twice: zelImageDiff calls the function
// it yields, and the output validator only asks whether there is one. The kernel and the immediate
// call both go through runImageDiff.
static constexpr u64 pairOf(u32 from, u32 to) { return u64(from) << 32 | to; }

/// Calls use(versions...) with the functions for a pair of formats.
template <class Use> static s32 withDifference(u32 srcFormat, u32 dstFormat, Use use)
{
    switch (pairOf(srcFormat, dstFormat)) {
    case pairOf(U008, U008): return use(ZEL_VERSIONS(zelImageDiffu8));
    case pairOf(U008, S008): return use(ZEL_VERSIONS(zelImageDiffu8s8));
    case pairOf(U008, F032): return use(ZEL_VERSIONS(zelImageDiffu8f32));
    case pairOf(S016, S016): return use(ZEL_VERSIONS(zelImageDiffs16));
    case pairOf(F032, F032): return use(ZEL_VERSIONS(zelImageDifff32));
    }
    // A pair that isn't listed ends here, for example S016 to F032.
    return ZELVI_ERROR_BAD_PARAMETER;
}

ZEL_API s32 zelImageDiff(contextMode mode, const void* src1, u32 width, u32 height, u32 srcStride, const void* src2,
                         u32 srcFormat, void* dst, u32 dstStride, u32 dstFormat)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Untyped wraps the void pointers, so one argument list fits the functions for bytes, words
    // and floats. The casts bring every result to the s32 that withDifference returns.
    return withDifference(srcFormat, dstFormat, [&](auto*... versions) -> s32 {
        return s32(
            callVersion(mode, versions..., Untyped{src1}, Untyped{src2}, width, height, srcStride, Untyped{dst}, dstStride));
    });
}

static vx_status runImageDiff(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    // Only the first image's format is passed on, so the second has to share it.
    require(in1.format == in2.format);
    const u32 width = in1.width, height = in1.height;
    const auto d = pixels(out, width, height);
    // zelImageDiff has a single stride for both sources. The pair supplies the two pointers
    // together with the one stride that holds for them.
    const ImagePair in(in1, in2);
    return withFallback(dspIfMultiplesOf8(mode, {in1.width, out.width}), [&](contextMode m) {
        return zelImageDiff(m, in.first.data(), width, height, in.stride, in.second.data(), in1.format, d.data, d.stride,
                            out.format);
    });
}

static void extImageDiffInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    // The first image sets the size of the work, so the second may be larger but not smaller.
    require(isPacked(in1, {U008, S016, F032}) && isPacked(in2, {in1.format}) && covers(in2, in1));
}

static void extImageDiffOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // A virtual output without a format takes the input's. That works for all three input formats,
    // since each has a pair with itself in withDifference.
    const u32 format = output.imageFormat == VIRT ? in.format : output.imageFormat;
    // The lambda ignores the functions and reports success, so this is a mere lookup: it fails
    // just when the pair isn't in the switch, and no pixel is touched.
    require(withDifference(in.format, format, [](auto*...) { return s32(ZELVI_SUCCESS); }) == ZELVI_SUCCESS);
    describeImageAtLeast(output, in.width, in.height, format);
}

extern constinit const StockKernelNative g_kernelExtImageDiff{
    .name = "org.khronos.openvx.ext.orv.zel.image.diff",
    .enumeration = VX_KERNEL_EXT_ORV_IMAGE_DIFF,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runImageDiff>,
    .checkInputs = extImageDiffInputValidator,
    .describeOutput = extImageDiffOutputValidator,
    .label = "extImageDiff",
};

VX_EXPORT vx_status vxuTvkExtImageDiff(contextMode mode, vx_context, vx_image first, vx_image second, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(first);
        require(isPacked(in1, {U008, S016, F032}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(second, in1.format);
        require(covers(in2, in1));
        Image& out = checked(output);
        // This tests the output's format on its own. Whether it fits the input is left to
        // withDifference: S008 passes here, but with an S016 input the call ends in
        // ZELVI_ERROR_BAD_PARAMETER.
        require(isOneOf(out.format, {U008, S008, S016, F032}) && sameSize(in1, out));
        return runImageDiff(mode, in1, in2, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelImageDiff(vx_context context, vx_image src1, vx_image src2, vx_image dst)
{
    return runImmediate(vxuTvkExtImageDiff, context, src1, src2, dst);
}

VX_API vx_node vxZelImageDiffNode(vx_graph graph, vx_image src1, vx_image src2, vx_image dst)
{
    return makeNode(graph, g_kernelExtImageDiff, {src1, src2, dst});
}
