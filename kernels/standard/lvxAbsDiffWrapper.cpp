// The absolute difference of two images of bytes or 16-bit words.
#include "kernels/kernel_frame.h"
#include "kernels/pixels/arithmetic.h"
#include "openvx-dsp/functions.h"
#include <cstdlib>

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

template <class First>
static void portableAbsDiff(const First* src1, const s16* src2, u32 width, u32 height, u32 src1Stride, u32 src2Stride, s16* dst,
                            u32 dstStride)
{
    const auto difference = [](s32 a, s32 b) { return s16(std::min(std::abs(a - b), 32767)); };
    zel::eachPixel(width, height, Plane<s16>{dst, dstStride}, difference, Plane<const First>{src1, src1Stride},
                   Plane<const s16>{src2, src2Stride});
}

ZEL_API u32 absDiffu8(contextMode mode, const u8* src1, const u8* src2, u32 width, u32 height, u32 srcStride, u8* dst,
                      u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, ZEL_VERSIONS(zelAbsDiffu8), src1, src2, width, height, srcStride, dst, dstStride);
}

ZEL_API u32 absDiffs16(contextMode mode, const s16* src1, const s16* src2, u32 width, u32 height, u32 srcStride, s16* dst,
                       u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    return callVersion(mode, zelAbsDiffs16V, zelAbsDiffs16V, portableAbsDiff<s16>, src1, src2, width, height, srcStride,
                       srcStride, dst, dstStride);
}

/// The stride is that of the 16-bit source; the 8-bit source is read with half of it.
ZEL_API u32 absDiffu8s16(contextMode mode, const u8* src1, const s16* src2, u32 width, u32 height, u32 srcStride, s16* dst,
                         u32 dstStride)
{
    if (!src1 || !src2 || !dst) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode == modeDsp) return absDiffu8s16Q(src1, src2, width, height, srcStride / 2, srcStride, dst, dstStride);
    return callVersion(mode, zelAbsDiffu8s16V, zelAbsDiffu8s16V, portableAbsDiff<u8>, src1, src2, width, height, srcStride / 2,
                       srcStride, dst, dstStride);
}

// ---- The kernel ------------------------------------------------------------------------------

/// The functions know one row stride for both sources, hence both at the smaller one.
static vx_status runAbsDiff(contextMode mode, const Image& in1, const Image& in2, Image& out)
{
    const u32 width = in1.width, height = in1.height;
    mode = dspIfMultiplesOf8(mode, {in1.width, in2.width, out.width});

    const auto alike = [&]<class T>(u32 (*function)(contextMode, const T*, const T*, u32, u32, u32, T*, u32)) {
        const auto first = view<T>(in1, width, height), second = view<T>(in2, width, height);
        const auto d = view<T>(out, width, height);
        const u32 stride = std::min(first.stride, second.stride);
        const AtStride a(first, width, height, stride), b(second, width, height, stride);
        return withFallback(
            mode, [&](contextMode m) { return function(m, a.data(), b.data(), width, height, stride, d.data, d.stride); });
    };
    const auto mixed = [&](const Image& bytes, const Image& words) {
        const auto wordRows = view<s16>(words, width, height);
        const auto byteRows = view<u8>(bytes, width, height);
        const auto d = view<s16>(out, width, height);
        const u32 pitch = std::min(wordRows.stride / 2, byteRows.stride); // in pixels
        const AtStride a(wordRows, width, height, 2 * pitch);
        const AtStride b(byteRows, width, height, pitch);
        return withFallback(mode, [&](contextMode m) {
            return absDiffu8s16(m, b.data(), a.data(), width, height, 2 * pitch, d.data, d.stride);
        });
    };
    if (in1.format == U008 && in2.format == U008) return alike(absDiffu8);
    if (in1.format == S016 && in2.format == S016) return alike(absDiffs16);
    if (in1.format == U008 && in2.format == S016) return mixed(in1, in2);
    if (in1.format == S016 && in2.format == U008) return mixed(in2, in1);
    return VX_FAILURE;
}

static void absDiffInputValidator(const Arguments& args)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    require(isPacked(in1, {U008, S016}) && isPacked(in2, {U008, S016}) && sameSize(in1, in2));
}

static void absDiffOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image &in1 = args.get<Image>(0), &in2 = args.get<Image>(1);
    describeImage(output, in1.width, in1.height, in1.format == S016 || in2.format == S016 ? S016 : U008);
}

extern constinit const StockKernelNative g_kernelAbsDiffu8{
    .name = "org.khronos.openvx.absdiff",
    .enumeration = VX_KERNEL_ABSDIFF,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runAbsDiff>,
    .checkInputs = absDiffInputValidator,
    .describeOutput = absDiffOutputValidator,
};

VX_EXPORT vx_status vxuTvkAbsDiff(contextMode mode, vx_context, vx_image input1, vx_image input2, vx_image output)
{
    return statusOf([&] {
        const Image& in1 = checked(input1);
        require(isPacked(in1, {U008, S016}), VX_ERROR_INVALID_FORMAT);
        const Image& in2 = checked(input2);
        require(sameSize(in1, in2), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, S016}));
        return runAbsDiff(mode, in1, in2, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuAbsDiff(vx_context context, vx_image in1, vx_image in2, vx_image out)
{
    return runImmediate(vxuTvkAbsDiff, context, in1, in2, out);
}

VX_API vx_node vxAbsDiffNode(vx_graph graph, vx_image in1, vx_image in2, vx_image out)
{
    return makeNode(graph, g_kernelAbsDiffu8, {in1, in2, out});
}
