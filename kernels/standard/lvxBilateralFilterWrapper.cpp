// Smooths the image in a tensor and keeps its edges.
#include "kernels/pixels/repeated_edge.h"
#include "kernels/standard/tensors.h"
#include "vision/reference/filters/bilateral.h"
#include "zel/zel_filter.h"

namespace tvk::openvx {

// ---- Filters ---------------------------------------------------------------------------------

struct Deviations {
    f32 values, space;
};

static f32 exactExp(f32 x) { return std::exp(x); }

/// A border that isn't replicated counts as constant. Only with three channels an unknown one is passed on as it is.
static zelBorderType knownBorder(zelBorderType border, std::size_t channels)
{
    const bool isKnown = border == ZELVI_BORDER_REPLICATE || (border > ZELVI_BORDER_REPLICATE && channels == 3);
    return isKnown ? border : ZELVI_BORDER_CONSTANT;
}

template <s32 radius, std::size_t channels>
static zelStatus smooth(Plane<const u8> src, u32 width, u32 height, Plane<u8> dst, Deviations deviations, zelBorderType border,
                        u8 value)
{
    constexpr auto valuePower = radius == 4 ? zel::fastExp : exactExp;
    constexpr auto spacePower = radius == 4 || channels == 3 ? zel::fastExp : exactExp;
    f32 weights[256 * channels];
    for (s32 i = 0; i < s32(std::size(weights)); ++i) weights[i] = zel::gaussian(deviations.values, valuePower)(i * i);
    return zel::bilateralByVectors<radius, channels, u8, zel::TabledWeight, zel::RoundHalvesAway>(
        src, width, height, dst, zel::distanceWeights<radius>(zel::gaussian(deviations.space, spacePower)), {weights}, {},
        knownBorder(border, channels), value);
}

template <s32 radius, std::size_t channels>
static zelStatus smooth(Plane<const s16> src, u32 width, u32 height, Plane<s16> dst, Deviations deviations,
                        zelBorderType border, u8 value)
{
    s32 low = 32767, high = -32768;
    for (u32 y = 0; y < height; ++y)
        for (std::size_t x = 0; x < width * channels; ++x) {
            low = std::min<s32>(low, src.row(y)[x]);
            high = std::max<s32>(high, src.row(y)[x]);
        }
    if (low >= high) {
        for (u32 y = 0; y < height; ++y) std::copy_n(src.row(y), width * channels, dst.row(y));
        return ZELVI_SUCCESS;
    }

    constexpr s32 steps = 4096 * channels;
    const f32 scale = f32(steps) / (f32(channels) * f32(high - low)), factor = -0.5f / (deviations.values * deviations.values);
    const Scratch<f32> table(steps + 2);
    if (!table) return ZELVI_ERROR_NO_MEMORY;
    const zel::InterpolatedWeight weight{table.data(), steps, scale, factor};
    for (s32 i = 0; i < steps + 2; ++i) table[std::size_t(i)] = weight.exact(f32(i) / scale);
    return zel::bilateralByVectors<radius, channels, s16, zel::InterpolatedWeight, zel::RoundHalvesAway>(
        src, width, height, dst, zel::distanceWeights<radius>(zel::gaussian(deviations.space, zel::fastExp)), weight, {},
        knownBorder(border, channels), value);
}

template <s32 radius, class T>
static zelStatus smooth(Plane<const T> src, u32 width, u32 height, Plane<T> dst, Deviations deviations, u32 channels,
                        zelBorderType border, u8 value)
{
    if (channels == 1) return smooth<radius, 1>(src, width, height, dst, deviations, border, value);
    if (channels == 3) return smooth<radius, 3>(src, width, height, dst, deviations, border, value);
    return ZELVI_SUCCESS;
}

/// `withZeros` is the vision library's own filter. It serves images with one channel around which lie zeros.
template <s32 radius>
static zelStatus smoothBytes(auto* withZeros, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                             Deviations deviations, u32 channels, zelBorderType border, u8 value)
{
    if (channels == 1 && border != ZELVI_BORDER_REPLICATE && !value)
        return withZeros(src, width, height, srcStride, dst, dstStride, deviations.values, deviations.space);
    return smooth<radius, u8>({src, srcStride}, width, height, {dst, dstStride}, deviations, channels, border, value);
}

ZEL_API zelStatus zelBilateralFilter5x5u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return smoothBytes<2>(zelBilateralFilter5x5u8_v2, src, width, height, srcStride, dst, dstStride, {sigmaColor, sigmaSpace},
                          channels, border, value);
}

ZEL_API zelStatus zelBilateralFilter7x7u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return smoothBytes<3>(zelBilateralFilter7x7u8_v2, src, width, height, srcStride, dst, dstStride, {sigmaColor, sigmaSpace},
                          channels, border, value);
}

ZEL_API zelStatus zelBilateralFilter9x9u8_v3C(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                                              f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return smoothBytes<4>(zelBilateralFilter9x9u8_v2, src, width, height, srcStride, dst, dstStride, {sigmaColor, sigmaSpace},
                          channels, border, value);
}

ZEL_API zelStatus zelBilateralFilter5x5s16C(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride,
                                            f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return smooth<2, s16>({src, srcStride}, width, height, {dst, dstStride}, {sigmaColor, sigmaSpace}, channels, border, value);
}

ZEL_API zelStatus zelBilateralFilter7x7s16C(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride,
                                            f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return smooth<3, s16>({src, srcStride}, width, height, {dst, dstStride}, {sigmaColor, sigmaSpace}, channels, border, value);
}

ZEL_API zelStatus zelBilateralFilter9x9s16C(const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride,
                                            f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return smooth<4, s16>({src, srcStride}, width, height, {dst, dstStride}, {sigmaColor, sigmaSpace}, channels, border, value);
}

// ---- Implementation functions ----------------------------------------------------------------

/// All modes run the same code.
template <class T, class Filter>
static u32 filterWith(Filter* five, Filter* seven, Filter* nine, contextMode mode, const T* src, u32 width, u32 height,
                      u32 srcStride, T* dst, u32 dstStride, s32 diameter, Deviations deviations, u32 channels,
                      zelBorderType border, u8 value)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    if (std::min(width, height) < u32(diameter)) return ZELVI_ERROR_BAD_PARAMETER;
    Filter* const filter = diameter == 5 ? five : diameter == 7 ? seven : diameter == 9 ? nine : nullptr;
    if (!filter) return ZELVI_ERROR_UNSUPPORTED_MODE;
    return filter(src, width, height, srcStride, dst, dstStride, deviations.values, deviations.space, channels, border, value);
}

ZEL_API u32 bilateralfilteru8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                              s32 diameter, f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return filterWith(zelBilateralFilter5x5u8_v3C, zelBilateralFilter7x7u8_v3C, zelBilateralFilter9x9u8_v3C, mode, src, width,
                      height, srcStride, dst, dstStride, diameter, {sigmaColor, sigmaSpace}, channels, border, value);
}

ZEL_API u32 bilateralfilters16(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, s16* dst, u32 dstStride,
                               s32 diameter, f32 sigmaColor, f32 sigmaSpace, u32 channels, zelBorderType border, u8 value)
{
    return filterWith(zelBilateralFilter5x5s16C, zelBilateralFilter7x7s16C, zelBilateralFilter9x9s16C, mode, src, width, height,
                      srcStride, dst, dstStride, diameter, {sigmaColor, sigmaSpace}, channels, border, value);
}

// ---- The kernel ------------------------------------------------------------------------------

/// Bytes, or words with eight fraction bits, in two dimensions, or in three for images with three channels.
static bool isImage(const Tensor& t)
{
    const bool isKnown = (t.dataType == VX_TYPE_UINT8 && t.fixedPointPosition == 0) ||
                         (t.dataType == VX_TYPE_INT16 && t.fixedPointPosition == 8);
    return isKnown && (t.dimensionCount == 2 || (t.dimensionCount == 3 && t.dimensions[0] == 3));
}
static bool suits(const Tensor& out, const Tensor& in)
{
    return takesElementsLike(out, in) && out.dimensionCount == in.dimensionCount && out.dimensions == in.dimensions;
}

static vx_status runBilateralFilter(contextMode mode, Border border, const Tensor& in, s32 diameter, f32 sigmaSpace,
                                    f32 sigmaValues, Tensor& out)
{
    require(isImage(in) && suits(out, in), VX_ERROR_INVALID_FORMAT);
    const std::size_t yAxis = in.dimensionCount - 1;
    const vx_size width = in.dimensions[yAxis - 1], height = in.dimensions[yAxis];
    const u32 channels = in.dimensionCount == 3 ? 3 : 1;
    require(std::max({width, height, in.strides[yAxis], out.strides[yAxis]}) <= UINT32_MAX);
    // For grey bytes the filter with zeros outside is the faster one, and only its frame has to be made again.
    const bool isGrey = in.dataType == VX_TYPE_UINT8 && channels == 1;
    const bool needsFrame = isGrey && border.type == ZELVI_BORDER_UNDEFINED && &in != &out;
    if (!needsFrame) border = repeatedUnlessDefined(border);
    const auto run =
        [&]<class T>(u32 (*function)(contextMode, const T*, u32, u32, u32, T*, u32, s32, f32, f32, u32, zelBorderType, u8)) {
            return withFallback(dspIfMultiplesOf8(mode, {width}), [&](contextMode m) {
                return function(m, reinterpret_cast<const T*>(allBytes(in).data()), u32(width), u32(height),
                                u32(in.strides[yAxis]), reinterpret_cast<T*>(allBytes(out).data()), u32(out.strides[yAxis]),
                                diameter, sigmaValues, sigmaSpace, channels, border.type, border.value);
            });
        };
    const vx_status status = in.dataType == VX_TYPE_UINT8 ? run(bilateralfilteru8) : run(bilateralfilters16);
    if (status != VX_SUCCESS || !needsFrame) return status;
    return zel::smoothFrame({allBytes(in).data(), u32(in.strides[yAxis])}, u32(width), u32(height), u32(diameter),
                            {allBytes(out).data(), u32(out.strides[yAxis])}, sigmaValues, sigmaSpace);
}

static void checkSettings(s32 diameter, f32 sigmaSpace, f32 sigmaValues)
{
    const auto inRange = [](f32 sigma) { return sigma > 0 && sigma <= 20; }; // not a number isn't
    require((diameter == 5 || diameter == 7 || diameter == 9) && inRange(sigmaSpace) && inRange(sigmaValues));
}

static void bilateralFilterInputValidator(const Arguments& args)
{
    require(isImage(args.get<Tensor>(0)), VX_ERROR_INVALID_FORMAT);
    checkSettings(args.value<s32>(1), args.value<f32>(2), args.value<f32>(3));
}

static void bilateralFilterOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Tensor &in = args.get<Tensor>(0), &out = args.get<Tensor>(4);
    require(out.isVirtual || suits(out, in), VX_ERROR_INVALID_FORMAT);
    output.setFormat(in);
}

extern constinit const StockKernelNative g_kernelBilateralFilter{
    .name = "org.khronos.openvx.bilateral_filter",
    .enumeration = VX_KERNEL_BILATERAL_FILTER,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},   // diameter
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // standard deviation of distances
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32}, // and of values
            {4, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = passAll<runBilateralFilter>,
    .checkInputs = bilateralFilterInputValidator,
    .describeOutput = bilateralFilterOutputValidator,
};

VX_EXPORT vx_status vxuTvkBilateralFilter(contextMode mode, vx_context context, vx_tensor src, vx_int32 diameter,
                                          vx_float32 sigmaSpace, vx_float32 sigmaValues, vx_tensor dst)
{
    return statusOf([&] {
        const Tensor& in = checked(src);
        require(isImage(in), VX_ERROR_INVALID_FORMAT);
        checkSettings(diameter, sigmaSpace, sigmaValues);
        Tensor& out = checked(dst);
        return runBilateralFilter(mode, immediateBorder(context), in, diameter, sigmaSpace, sigmaValues, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuBilateralFilter(vx_context context, vx_tensor src, vx_int32 diameter, vx_float32 sigmaSpace,
                                    vx_float32 sigmaValues, vx_tensor dst)
{
    return runImmediate(vxuTvkBilateralFilter, context, src, diameter, sigmaSpace, sigmaValues, dst);
}

VX_API vx_node vxBilateralFilterNode(vx_graph graph, vx_tensor src, vx_int32 diameter, vx_float32 sigmaSpace,
                                     vx_float32 sigmaValues, vx_tensor dst)
{
    return makeNode(graph, g_kernelBilateralFilter, {src, diameter, sigmaSpace, sigmaValues, dst});
}
