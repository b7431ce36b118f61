// Images of bytes added to a sum that is kept between runs: as they are, squared, or with a weight.
#include "kernels/pixels/arithmetic.h"
#include "kernels/standard/arithmetic_frame.h"
#include "vision/rdsp/domains.h"
#include <cmath>

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// Adds the part that both images have.
ZEL_API u32 accumulate(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s16* accum, u32 accumWidth,
                       u32 accumHeight, u32 accumStride)
{
    if (!src || !accum) return ZELVI_ERROR_BAD_PARAMETER;
    const u32 width = std::min(srcWidth, accumWidth), height = std::min(srcHeight, accumHeight);
    if (mode == modeDsp && zel::dsp::isOpen(zel::dsp::visionModule))
        return withWords(mode, src, width, height, srcStride, [&](const s16* words, u32 stride) {
            return callVersion(mode, ZEL_VERSIONS(zelAdds16_v2), accum, width, height, accumStride, words, stride,
                               ZELVI_CONVERT_POLICY_SATURATE, accum, accumStride);
        });
    return callVersion(mode, zelAccumulateV, zelAccumulateV, zelAccumulateV, src, width, height, srcStride, accum, accumStride);
}

ZEL_API u32 accumulateSquare(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 shift, s16* accum,
                             u32 accumStride)
{
    if (!src || !accum) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, zelAccumulateSquareV, zelAccumulateSquareV, zelAccumulateSquareV, src, width, height, srcStride,
                       s8(shift % 32), accum, accumStride);
}

/// alpha * src1 + beta * src2
ZEL_API u32 accumulateWeighted(contextMode mode, const u8* src1, u32 width, u32 height, u32 src1Stride, const u8* src2,
                               u32 src2Stride, u8* dst, u32 dstStride, f32 alpha, f32 beta)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelAddWeightedu8), src1, width, height, src1Stride, src2, src2Stride, alpha, beta,
                       dst, dstStride);
}

// ---- The kernels -----------------------------------------------------------------------------

// A scalar can change after the verification, so a run checks it, too.
static void checkShift(u32 shift) { require(shift <= 15); }
static void checkWeight(f32 weight) { require(weight >= 0 && weight <= 1); }

static vx_status runAccumulate(contextMode mode, const Image& in, Image& sum)
{
    require(hasRoomFor(sum, in));
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<s16>(sum, width, height);
    return withFallback(dspIfMultiplesOf8(mode, {width, sum.width}), [&](contextMode m) {
        return accumulate(m, s.data, width, height, s.stride, d.data, width, height, d.stride);
    });
}

static vx_status runAccumulateSquare(contextMode mode, const Image& in, u32 shift, Image& sum)
{
    checkShift(shift);
    require(sameSize(in, sum));
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<s16>(sum, width, height);
    return accumulateSquare(mode, s.data, width, height, s.stride, shift, d.data, d.stride);
}

static vx_status runAccumulateWeighted(contextMode mode, const Image& in, f32 alpha, Image& mean)
{
    // The vision library rounds both weights to parts of 256. Halves would both be rounded up, and a still scene turn white.
    const f32 part = std::floor(alpha * 256 + 0.5f) / 256;
    // A weight that was computed for this frame may lie beside 0 or 1. The vision library has 16 bits for the parts.
    require(part >= 0 && alpha < 127);
    require(sameSize(in, mean));
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(mean, width, height);
    return withFallback(dspIfMultiplesOf8(mode, {width}), [&](contextMode m) {
        return accumulateWeighted(m, s.data, width, height, s.stride, d.data, d.stride, d.data, d.stride, part, 1 - part);
    });
}

static void accumulateInputValidator(const Arguments& args) { require(hasRoomFor(args.get<Image>(1), args.get<Image>(0))); }

static void accumulateSquareInputValidator(const Arguments& args)
{
    require(sameSize(args.get<Image>(0), args.get<Image>(2)));
    checkShift(args.value<u32>(1));
}

static void accumulateWeightedInputValidator(const Arguments& args)
{
    require(sameSize(args.get<Image>(0), args.get<Image>(2)));
    checkWeight(args.value<f32>(1));
}

extern constinit const StockKernelNative g_kernelAccumulate{
    .name = "org.khronos.openvx.accumulate",
    .enumeration = VX_KERNEL_ACCUMULATE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_BIDIRECTIONAL, VX_TYPE_IMAGE, S016},
        },
    .run = passAll<runAccumulate>,
    .checkInputs = accumulateInputValidator,
};

extern constinit const StockKernelNative g_kernelAccumulateSquare{
    .name = "org.khronos.openvx.accumulate_square",
    .enumeration = VX_KERNEL_ACCUMULATE_SQUARE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {2, VX_BIDIRECTIONAL, VX_TYPE_IMAGE, S016},
        },
    .run = passAll<runAccumulateSquare>,
    .checkInputs = accumulateSquareInputValidator,
};

extern constinit const StockKernelNative g_kernelAccumulateWeighted{
    .name = "org.khronos.openvx.accumulate_weighted",
    .enumeration = VX_KERNEL_ACCUMULATE_WEIGHTED,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {2, VX_BIDIRECTIONAL, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runAccumulateWeighted>,
    .checkInputs = accumulateWeightedInputValidator,
};

// ---- At once ---------------------------------------------------------------------------------

/// An image of another format or size is refused as a parameter, not as an image.
static Image& accumulator(vx_image handle, const Image& in, u32 format)
{
    Image& image = checked(handle);
    require(image.format == format && sameSize(in, image));
    return image;
}

VX_EXPORT vx_status vxuTvkAccumulateImage(contextMode mode, vx_context, vx_image input, vx_image accum)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        return runAccumulate(mode, in, checked(accum, S016, VX_ERROR_INVALID_PARAMETERS));
    });
}

VX_EXPORT vx_status vxuTvkAccumulateSquareImage(contextMode mode, vx_context, vx_image input, vx_scalar shift, vx_image accum)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& sum = accumulator(accum, in, S016);
        const u32 bits = checked(shift, VX_TYPE_UINT32, VX_ERROR_INVALID_PARAMETERS).getValue<u32>();
        return runAccumulateSquare(mode, in, bits, sum);
    });
}

VX_EXPORT vx_status vxuTvkAccumulateWeightedImage(contextMode mode, vx_context, vx_image input, vx_scalar alpha, vx_image accum)
{
    return statusOf([&] {
        const Image& in = checked(input, U008);
        Image& mean = accumulator(accum, in, U008);
        const f32 weight = checked(alpha, VX_TYPE_FLOAT32, VX_ERROR_INVALID_PARAMETERS).getValue<f32>();
        checkWeight(weight);
        return runAccumulateWeighted(mode, in, weight, mean);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuAccumulateImage(vx_context context, vx_image input, vx_image accum)
{
    return runImmediate(vxuTvkAccumulateImage, context, input, accum);
}

VX_API vx_status vxuAccumulateSquareImage(vx_context context, vx_image input, vx_scalar shift, vx_image accum)
{
    return runImmediate(vxuTvkAccumulateSquareImage, context, input, shift, accum);
}

VX_API vx_status vxuAccumulateWeightedImage(vx_context context, vx_image input, vx_scalar alpha, vx_image accum)
{
    return runImmediate(vxuTvkAccumulateWeightedImage, context, input, alpha, accum);
}

VX_API vx_node vxAccumulateImageNode(vx_graph graph, vx_image input, vx_image accum)
{
    return makeNode(graph, g_kernelAccumulate, {input, accum});
}

VX_API vx_node vxAccumulateSquareImageNode(vx_graph graph, vx_image input, vx_scalar shift, vx_image accum)
{
    return makeNode(graph, g_kernelAccumulateSquare, {input, shift, accum});
}

VX_API vx_node vxAccumulateWeightedImageNode(vx_graph graph, vx_image input, vx_scalar alpha, vx_image accum)
{
    return makeNode(graph, g_kernelAccumulateWeighted, {input, alpha, accum});
}
