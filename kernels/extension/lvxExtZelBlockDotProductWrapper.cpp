// The sum of the products of two images' pixels.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// The functions for the dot product return the sum itself and no status, so they are called
// through a lambda that stores the sum and reports success. Integer and float results are both
// widened to a double here.
template <class Version>
static u32 blockDotProduct(contextMode mode, Version* simd, Version* dsp, Version* portable, const void* src1, u32 width,
                           u32 height, u32 src1Stride, const void* src2, u32 src2Stride, f64* result)
{
    return withVersion(mode, simd, dsp, portable, [&](Version* product) {
        *result = product(Untyped{src1}, width, height, src1Stride, Untyped{src2}, src2Stride);
        return ZELVI_SUCCESS;
    });
}

/// A double holds the results for all types exactly.
static u32 exactBlockDotProduct(contextMode mode, const void* src1, u32 width, u32 height, u32 src1Stride, u32 format,
                                const void* src2, u32 src2Stride, f64* result)
{
    if (!src1 || !src2) return ZELVI_ERROR_BAD_PARAMETER;
    // The name is written out because __func__ would give that of this helper, not that of the
    // public function it works for.
    const CoreLine line("zelBlockDotProduct");
    const auto sum = [&](auto*... versions) {
        return blockDotProduct(mode, versions..., src1, width, height, src1Stride, src2, src2Stride, result);
    };
    switch (format) {
    case U008: return sum(ZEL_VERSIONS(zelBlockDotProductu8));
    case F032: return sum(ZEL_VERSIONS(zelBlockDotProductf32));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

// Rounds the sum to a float, which holds integers exactly only up to 16777216: a sum of 16777217
// would come out as 16777216. That is why runBlockDotProduct calls exactBlockDotProduct instead.
ZEL_API s32 zelBlockDotProduct(contextMode mode, const void* src1, u32 width, u32 height, u32 src1Stride, u32 format,
                               const void* src2, u32 src2Stride, f32* result)
{
    f64 exact = 0;
    const u32 status = exactBlockDotProduct(mode, src1, width, height, src1Stride, format, src2, src2Stride, &exact);
    // On failure the caller's result stays as it was.
    if (status == ZELVI_SUCCESS) *result = f32(exact);
    return s32(status);
}

static vx_status runBlockDotProduct(contextMode mode, const Image& in1, const Image& in2, Scalar& result)
{
    // One format is handed on for both images, so they must not differ.
    require(in1.format == in2.format);
    // The largest product of two bytes is 255 * 255 = 65025, and 65536 of them make 4261478400,
    // just below the 4294967296 at which 32 bits wrap. An image of 256 by 256 pixels is thus still
    // allowed.
    constexpr u64 mostBytes = 65536; // so many products fit 32 bits
    // Widened before the multiplication: 65536 by 65536 pixels would wrap to 0 in 32 bits and pass
    // the check below.
    const u64 count = u64(in1.width) * in1.height;
    require(in1.format == F032 || count <= mostBytes);
    // Both planes are taken with the size of the first image, which is right as both ways into
    // this function demand equal sizes.
    const auto a = pixels(in1, in1.width, in1.height), b = pixels(in2, in1.width, in1.height);
    f64 sum = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in1.width, in2.width}), [&](contextMode m) {
        return exactBlockDotProduct(m, a.data, in1.width, in1.height, a.stride, in1.format, b.data, b.stride, &sum);
    });
    // The scalar is set even after a failure, with the 0 that sum began with unless something was
    // stored. Sums of bytes go in as 32-bit integers, which the limit above makes possible.
    if (in1.format == F032) result.set(f32(sum));
    else result.set(toInt<u32>(sum));
    return status;
}

static void extZelBlockDotProductInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    require(isPacked(in1, {U008, F032}) && isPacked(in2, {in1.format}) && sameSize(in1, in2));
}

static void extZelBlockDotProductOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    // Floats always give a float. For bytes a scalar of VX_TYPE_SIZE is left as it is, and any
    // other type is replaced by VX_TYPE_UINT32.
    if (args.get<Image>(0).format == F032) output.scalarType = VX_TYPE_FLOAT32;
    else if (output.scalarType != VX_TYPE_SIZE) output.scalarType = VX_TYPE_UINT32;
}

extern constinit const StockKernelNative g_kernelExtZelBlockDotProduct{
    .name = "org.khronos.openvx.ext.orv.zel.block.dot.product",
    .enumeration = VX_KERNEL_EXT_ORV_BLOCK_DOT_PRODUCT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_SCALAR},
        },
    .run = passAll<runBlockDotProduct>,
    .checkInputs = extZelBlockDotProductInputValidator,
    .describeOutput = extZelBlockDotProductOutputValidator,
    .label = "extZelBlockDotProduct",
};

VX_EXPORT vx_status vxuTvkExtZelBlockDotProduct(contextMode mode, vx_context, vx_image first, vx_image second, vx_scalar result)
{
    return statusOf([&] {
        const Image& in1 = checked(first);
        require(isPacked(in1, {U008, F032}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(second, in1.format);
        require(sameSize(in1, in2), VX_ERROR_INVALID_FORMAT);
        Scalar& sum = checked(result);
        // Only the types of the two values matter here; they stand for what runBlockDotProduct
        // will set. Checking now means that an unsuitable scalar is refused before any work is
        // done.
        const bool suits = in1.format == F032 ? sum.accepts(f32()) : sum.accepts(u32());
        require(suits, VX_ERROR_INVALID_FORMAT);
        return runBlockDotProduct(mode, in1, in2, sum);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelBlockDotProduct(vx_context context, vx_image a, vx_image b, vx_scalar result)
{
    return runImmediate(vxuTvkExtZelBlockDotProduct, context, a, b, result);
}

VX_API vx_node vxZelBlockDotProductNode(vx_graph graph, vx_image a, vx_image b, vx_scalar result)
{
    return makeNode(graph, g_kernelExtZelBlockDotProduct, {a, b, result});
}
