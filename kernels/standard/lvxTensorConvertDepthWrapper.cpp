// Gives the elements of a tensor another type: (value - offset) / norm, where a word counts 256 for 1.
#include "kernels/standard/tensor_arithmetic.h"
#include "openvx-dsp/functions.h"
#include <numeric>

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

static std::size_t elementCount(const u32* sixSizes)
{
    // Starts at 1 and multiplies in 64 bits, so six large sizes don't overflow 32 bits. Dimensions
    // that aren't used must have size 1; a single size of 0 makes the count 0, and nothing is
    // converted.
    std::size_t count = 1;
    for (int k = 0; k < 6; ++k) count *= sixSizes[k];
    return count;
}

/// Of elements that lie side by side.
template <class S, class D>
static void convertElements(const S* src, std::size_t count, f32 scale, f32 offset, zelConvertPolicy policy, D* dst)
{
    // Both factors are compile-time constants. For s16 to s16 with norm 0.5 and offset 1, the
    // element 512 becomes (512 / 256 - 1) * 2 * 256 = 512; with u8 as the destination it becomes
    // 2.
    constexpr f32 unit = sizeof(S) == 2 ? 1 / 256.0f : 1, units = sizeof(D) == 2 ? 256 : 1;
    // The policy is tested once, outside the loop. Everything but WRAP saturates.
    withFlag(policy == ZELVI_CONVERT_POLICY_WRAP, [=](auto wrap) {
        // The offset is subtracted before scaling, so it is in units of the source's value and not
        // in 256ths. The lambda captures by value, so the loop works on its own copies of the
        // pointers and factors.
        zel::forEach(count, [=](std::size_t i) { dst[i] = fitReal<D, wrap>((f32(src[i]) * unit - offset) * scale * units); });
    });
}

/// What the DSP has for a pair of types.
template <class S, class D> static constexpr zel::dsp::TensorConversion<S, D>* conversionOnDsp = nullptr;
// There is an entry for each pair of s16, u8 and s8. tensorConvertDepth calls the pointer without
// a test for null, so another element type would need its entries here.
template <> constexpr zel::dsp::TensorConversion<s16, s16>* conversionOnDsp<s16, s16> = zelTensorConverts16s16Q;
template <> constexpr zel::dsp::TensorConversion<s16, u8>* conversionOnDsp<s16, u8> = zelTensorConverts16u8Q;
template <> constexpr zel::dsp::TensorConversion<s16, s8>* conversionOnDsp<s16, s8> = zelTensorConverts16s8Q;
template <> constexpr zel::dsp::TensorConversion<u8, s16>* conversionOnDsp<u8, s16> = zelTensorConvertu8s16Q;
template <> constexpr zel::dsp::TensorConversion<u8, u8>* conversionOnDsp<u8, u8> = zelTensorConvertu8u8Q;
template <> constexpr zel::dsp::TensorConversion<u8, s8>* conversionOnDsp<u8, s8> = zelTensorConvertu8s8Q;
template <> constexpr zel::dsp::TensorConversion<s8, s16>* conversionOnDsp<s8, s16> = zelTensorConverts8s16Q;
template <> constexpr zel::dsp::TensorConversion<s8, u8>* conversionOnDsp<s8, u8> = zelTensorConverts8u8Q;
template <> constexpr zel::dsp::TensorConversion<s8, s8>* conversionOnDsp<s8, s8> = zelTensorConverts8s8Q;

// Takes the scale, which is 1 / norm, while tensorConvertDepthImplV takes the norm itself. The
// sizes must be six numbers.
ZEL_API void zelTensorConverts16s16V(const s16* src, const u32*, const u32* sizes, f32 scale, f32 offset,
                                     zelConvertPolicy policy, const u32*, s16* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// The fraction of a word is lost here: with scale 1 and offset 0, 640 stands for 2.5 and gives 2.
ZEL_API void zelTensorConverts16u8V(const s16* src, const u32*, const u32* sizes, f32 scale, f32 offset,
                                    zelConvertPolicy policy, const u32*, u8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConverts16s8V(const s16* src, const u32*, const u32* sizes, f32 scale, f32 offset,
                                    zelConvertPolicy policy, const u32*, s8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// Bytes above 127 leave the range of a word at scale 1: 200 becomes 51200, which saturates to
// 32767 or wraps to -14336.
ZEL_API void zelTensorConvertu8s16V(const u8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                    const u32*, s16* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConvertu8u8V(const u8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, u8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// At scale 1 and offset 0 the upper half of u8 doesn't fit: 200 saturates to 127 or wraps to -56.
ZEL_API void zelTensorConvertu8s8V(const u8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, s8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// At scale 1 and offset 0 every source value fits: -128 becomes -32768 and 127 becomes 32512.
ZEL_API void zelTensorConverts8s16V(const s8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                    const u32*, s16* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// At scale 1 and offset 0 negative values don't fit: -1 saturates to 0 or wraps to 255.
ZEL_API void zelTensorConverts8u8V(const s8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, u8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConverts8s8V(const s8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, s8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

/// Calls use(S(), D()) for the types of two formats.
template <class Use> static void withFormats(TensorCFmt source, TensorCFmt destination, Use use)
{
    // The nested generic lambdas make one instance of `use` for each pair of types. The values s
    // and d carry only their types.
    withFormat(source, [&](auto s) { withFormat(destination, [&](auto d) { use(s, d); }); });
}

/// For dense tensors, like the nine functions above: it reads no strides.
ZEL_API void tensorConvertDepthImplV(const void* in, tensor_desc_t, TensorCFmt srcFormat, TensorCFmt dstFormat, bool wrap,
                                     f32 norm, f32 offset, void* out, tensor_desc_t outDesc)
{
    // The initial value is a u64, so the product is built in 64 bits whatever the type of the
    // dimensions. Only the output's dimensions are read, so the input must have at least as many
    // elements.
    const std::size_t count = std::reduce(outDesc.dims, outDesc.dims + outDesc.numDims, u64{1}, std::multiplies());
    withFormats(srcFormat, dstFormat, [&]<class S, class D>(S, D) {
        convertElements(static_cast<const S*>(in), count, 1 / norm, offset, policyOf(wrap), static_cast<D*>(out));
    });
}

/// A whole number of 32 bits.
static bool isWhole(f32 value) { return std::abs(value) < 0x1p31f && value == std::trunc(value); }

// Converts on the CPU by runs of adjacent elements, or hands the whole tensor to the DSP if the
// scale and shift suit it. The data pointers are tested for null, the descriptions are not:
// callers must pass both.
ZEL_API u32 tensorConvertDepth(contextMode mode, const void* in, const tensor_desc_t* inDesc, TensorCFmt srcFormat,
                               TensorCFmt dstFormat, bool wrap, f32 norm, f32 offset, void* out, const tensor_desc_t* outDesc)
{
    if (!in || !out) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // The CPU and the reference mode share this path, so they give the same results.
    if (mode != modeDsp) {
        withFormats(srcFormat, dstFormat, [&]<class S, class D>(S, D) {
            // Unlike tensorConvertDepthImplV this uses the strides of both tensors, so there may
            // be gaps between rows.
            const auto from = elementsOf(static_cast<const S*>(in), inDesc->strides, inDesc->numDims);
            const auto to = elementsOf(static_cast<D*>(out), outDesc->strides, outDesc->numDims);
            // convertElements knows no strides, so it gets the tensors run by run. The destination
            // comes before the source here, both in the call and in the lambda.
            eachRun(sizesOf(outDesc->dims, outDesc->numDims), to, from, [&](std::size_t count, D* dst, const S* src) {
                convertElements(src, count, 1 / norm, offset, policyOf(wrap), dst);
            });
        });
        return ZELVI_SUCCESS;
    }
    // The DSP gets whole numbers: the scale in 32768ths, and the shift in 32768ths, or in 256ths if the source has words.
    const f32 scale = 1 / norm, shift = scale * offset;
    // With norm 4 the scale is 8192 / 32768 and passes; with norm 3 it would be 10922.67 and is
    // refused rather than rounded. A shift of 1/512 passes for bytes (64) but not for words (0.5).
    // Infinity and NaN fail isWhole too.
    if (!isWhole(scale * 32768) || !isWhole(shift * (srcFormat == tensorQ8 ? 256 : 32768))) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const DspTensor from(in, *inDesc), to(out, *outDesc);
    // Stays a success if a format is none of the three, because then the lambda below isn't
    // called.
    u32 status = ZELVI_SUCCESS;
    withFormats(srcFormat, dstFormat, [&]<class S, class D>(S, D) {
        // The sizes come from the output alone; checkConversion has made sure that the input has
        // the same.
        status = conversionOnDsp<S, D>(from.as<S>(), from.strides, to.sizes, wrap, to.strides, to.as<D>(), scale, offset);
    });
    return status;
}

// ---- The kernel ------------------------------------------------------------------------------

static void checkConversion(const Tensor& in, const Tensor& out)
{
    require(isQ8OrBytes(in) && isQ8OrBytes(out), VX_ERROR_INVALID_FORMAT);
    // Nothing repeats here, in contrast to sums and products: the conversion counts elements by
    // the output, and a smaller input would be read beyond its end.
    require(in.dimensionCount == out.dimensionCount && in.dimensions == out.dimensions, VX_ERROR_INVALID_DIMENSION);
}

// Both the graph and the immediate function end here, so the tensors are checked for either way
// in.
static vx_status runTensorConvertDepth(contextMode mode, const Tensor& in, vx_enum policy, f32 norm, f32 offset, Tensor& out)
{
    checkConversion(in, out);
    const tensor_desc_t inDesc = descriptionOf(in), outDesc = descriptionOf(out);
    // The memory is looked up once, before withFallback, so whichever mode runs works on the same
    // pointers.
    const void* const s = memoryOf(in);
    void* const d = memoryOf(out);
    // The lambda uses its own parameter m and not `mode`, since withFallback decides which mode to
    // call it with.
    return withFallback(mode, [&](contextMode m) {
        return tensorConvertDepth(m, s, &inDesc, getTensorCFmt(in), getTensorCFmt(out), policy == VX_CONVERT_POLICY_WRAP, norm,
                                  offset, d, &outDesc);
    });
}

// The numbers are the positions in the `.parameters` list below: 0 the input, 1 the policy, 4 the
// output.
static void tensorConvertDepthInputValidator(const Arguments& args)
{
    checkConversion(args.get<Tensor>(0), args.get<Tensor>(4));
    checkOverflowPolicy(args.value<vx_enum>(1));
}

// A const object would be local to its file without `extern`. With constinit it is ready before
// any code runs. The parameters stand in the same order as those of runTensorConvertDepth after
// the mode, which passAll relies on.
extern constinit const StockKernelNative g_kernelTensorConvertDepth{
    .name = "org.khronos.openvx.tensor_convert_depth",
    .enumeration = VX_KERNEL_TENSOR_CONVERT_DEPTH,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {4, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = passAll<runTensorConvertDepth>,
    .checkInputs = tensorConvertDepthInputValidator,
};

VX_EXPORT vx_status vxuTvkTensorConvertDepth(contextMode mode, vx_context, vx_tensor input, int policy, vx_scalar norm,
                                             vx_scalar offset, vx_tensor output)
{
    // All handles are turned into objects inside the lambda, so that statusOf can make a status of
    // a failed check.
    return statusOf([&] {
        const Tensor& in = checked(input);
        Tensor& out = checked(output);
        checkConversion(in, out);
        checkOverflowPolicy(policy);
        const Scalar &divisor = checked(norm), &subtrahend = checked(offset);
        // A request for the DSP is run on the CPU here. The two scalars are read now, at the time
        // of the call.
        return runTensorConvertDepth(modeForTensorsAtOnce(mode), in, policy, divisor.getValue<f32>(),
                                     subtrahend.getValue<f32>(), out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// The mode isn't among the arguments: runImmediate supplies it as the first one.
VX_API vx_status vxuTensorConvertDepth(vx_context context, vx_tensor input, vx_enum policy, vx_scalar norm, vx_scalar offset,
                                       vx_tensor output)
{
    return runImmediate(vxuTvkTensorConvertDepth, context, input, policy, norm, offset, output);
}

// The list must follow the order of the kernel's parameters, 0 to 4.
VX_API vx_node vxTensorConvertDepthNode(vx_graph graph, vx_tensor input, vx_enum policy, vx_scalar norm, vx_scalar offset,
                                        vx_tensor output)
{
    return makeNode(graph, g_kernelTensorConvertDepth, {input, policy, norm, offset, output});
}
