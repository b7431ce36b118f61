// Two values for all pixels: those above a threshold, or inside a range, and the others.
#include "framework/data/threshold.h"
#include "kernels/kernel_frame.h"
#include "kernels/pixels/arithmetic.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

ZEL_API u32 thresholdu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                        u32 threshold, u8 trueValue, u8 falseValue)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelFilterThresholdu8_v3), src, width, height, srcStride, dst, dstStride, threshold,
                       trueValue, falseValue);
}

ZEL_API u32 thresholdRangeu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                             u32 lower, u8 upper, u8 trueValue, u8 falseValue)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelFilterThresholdRangeu8_v2), src, width, height, srcStride, dst, dstStride,
                       u8(lower), upper, trueValue, falseValue);
}

ZEL_API u32 thresholds16(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                         s16 threshold, u8 trueValue, u8 falseValue)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, zelThresholds16V, zelThresholds16V, zelThresholds16V, src, width, height, srcStride, dst,
                       dstStride, threshold, trueValue, falseValue);
}

ZEL_API u32 thresholdRanges16(contextMode mode, const s16* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride,
                              s16 lower, s16 upper, u8 trueValue, u8 falseValue)
{
    if (!src || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, zelThresholdRanges16V, zelThresholdRanges16V, zelThresholdRanges16V, src, width, height, srcStride,
                       dst, dstStride, lower, upper, trueValue, falseValue);
}

// ---- The kernel ------------------------------------------------------------------------------

/// What becomes true: the pixels above `lower`, or else those from `lower` to `upper`.
template <class T> struct Limits {
    bool isRange;
    T lower, upper;
};

/// The number that a limit stands for. Programs also write negative words as 32,768 to 65,535.
template <class T> static s32 numberOf(s32 limit)
{
    const bool isNegativeWord = std::is_same_v<T, s16> && limit > INT16_MAX && limit <= UINT16_MAX;
    return isNegativeWord ? s16(limit) : limit;
}

/// Limits may lie beyond all pixels. Then these have the same effect.
template <class T> static Limits<T> limitsFor(const Threshold& threshold)
{
    constexpr s32 least = std::numeric_limits<T>::min(), most = std::numeric_limits<T>::max();
    constexpr Limits<T> all{true, T(least), T(most)}, none{false, T(most), T(most)};
    if (threshold.thresholdType != VX_THRESHOLD_TYPE_RANGE) {
        const s32 value = numberOf<T>(threshold.value);
        return value < least ? all : Limits<T>{false, T(std::min(value, most)), T(most)};
    }
    const s32 lower = numberOf<T>(threshold.lower);
    const bool hasUnsignedWords = lower != threshold.lower; // beside an ordinary lower limit, 65,535 is no upper one
    const s32 upper = hasUnsignedWords ? numberOf<T>(threshold.upper) : threshold.upper;
    if (lower > most || upper < least) return none;
    return {true, T(std::max(lower, least)), T(std::min(upper, most))};
}

static vx_status runThreshold(contextMode mode, const Image& in, const Threshold& threshold, Image& out)
{
    require(out.format == U008);
    const u32 width = in.width, height = in.height;
    const u8 yes = u8(threshold.trueValue), no = u8(threshold.falseValue);
    const auto d = view<u8>(out, width, height);
    const auto run = [&]<class T>(const Plane<const T>& s, auto* above, auto* within) {
        const Limits<T> limits = limitsFor<T>(threshold);
        return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
            if (limits.isRange)
                return within(m, s.data, width, height, s.stride, d.data, d.stride, limits.lower, limits.upper, yes, no);
            return above(m, s.data, width, height, s.stride, d.data, d.stride, limits.lower, yes, no);
        });
    };
    if (in.format == U008) return run(view<u8>(in, width, height), thresholdu8, thresholdRangeu8);
    return run(view<s16>(in, width, height), thresholds16, thresholdRanges16);
}

static bool hasKnownTypes(const Threshold& threshold)
{
    return (threshold.thresholdType == VX_THRESHOLD_TYPE_BINARY || threshold.thresholdType == VX_THRESHOLD_TYPE_RANGE) &&
           (threshold.dataType == VX_TYPE_UINT8 || threshold.dataType == VX_TYPE_INT16);
}

static void thresholdInputValidator(const Arguments& args)
{
    require(isPacked(args.get<Image>(0), {U008, S016}) && hasKnownTypes(args.get<Threshold>(1)));
}

extern constinit const StockKernelNative g_kernelThreshold{
    .name = "org.khronos.openvx.threshold",
    .enumeration = VX_KERNEL_THRESHOLD,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_THRESHOLD},
            {2, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runThreshold>,
    .checkInputs = thresholdInputValidator,
    .describeOutput = describeAtLeastWithFirstSize,
};

VX_EXPORT vx_status vxuTvkThreshold(contextMode mode, vx_context, vx_image input, vx_threshold thresh, vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        const Threshold& threshold = checked(thresh);
        require(hasKnownTypes(threshold), VX_ERROR_INVALID_FORMAT);
        return runThreshold(mode, in, threshold, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuThreshold(vx_context context, vx_image input, vx_threshold threshold, vx_image output)
{
    return runImmediate(vxuTvkThreshold, context, input, threshold, output);
}

VX_API vx_node vxThresholdNode(vx_graph graph, vx_image input, vx_threshold threshold, vx_image output)
{
    return makeNode(graph, g_kernelThreshold, {input, threshold, output});
}
