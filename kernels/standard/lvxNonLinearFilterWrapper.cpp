// Each pixel becomes the smallest, the largest or the middle one of those that a mask selects around it.
#include "kernels/kernel_frame.h"
#include "vision/reference/filters/convolution.h"
#include "vision/reference/filters/rank.h"

namespace tvk::openvx {

// ---- The filter ------------------------------------------------------------------------------

enum zelNonLinearFilterMethod : u32 { takeSmallest, takeLargest, takeMiddle };

/// The mask reaches so many pixels to each side.
ZEL_API u32 nonLinearFilter(contextMode mode, zelNonLinearFilterMethod method, const u8* src, u32 width, u32 height,
                            u32 srcStride, s32 left, s32 top, s32 right, s32 bottom, const u8* mask, u8* dst, u32 dstStride,
                            zelBorderType border, u8 borderValue)
{
    // The same limits hold for all four sides. Together they keep the window between 1 and 161
    // pixels wide and high.
    const bool isWindow = std::min({left, top, right, bottom}) >= 0 && std::max({left, top, right, bottom}) <= 80;
    const u32 columns = u32(left + right + 1), rows = u32(top + bottom + 1);
    // isWindow is tested before the product, so the product is at most 161 * 161 = 25921 and can't
    // overflow.
    if (!src || !mask || !dst || !isWindow || columns * rows > zel::RankMask::mostEntries) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const zel::RankMask window = {mask, columns, rows};
    // A mask that selects nothing leaves no pixel to choose from. The mask is read here for the
    // first time, after the check for null.
    if (window.selectedCount() == 0) return ZELVI_ERROR_BAD_PARAMETER;
    // An unknown method counts as success and leaves dst as it was.
    if (method > takeMiddle) return ZELVI_SUCCESS;
    const zel::Rank rank = method == takeSmallest  ? zel::Rank::smallest
                           : method == takeLargest ? zel::Rank::largest
                                                   : zel::Rank::middle;
    // Every mode but the reference uses filterByRankV, modeDsp included.
    const auto filter = mode == modeReference ? filterByRankC : filterByRankV;
    // The windows at the edges read the frame around the image, so it needs values whatever border
    // was asked for.
    const Border outside = repeatedUnlessDefined({border, borderValue});
    // The frame is equally wide on opposite sides and follows the longer reach. With 1 pixel to
    // the left and 3 to the right, beside is 3 and a row takes width + 6 bytes.
    const u32 beside = u32(std::max(left, right)), above = u32(std::max(top, bottom)), stride = width + 2 * beside;
    // The conversion comes before the multiplication, so that large images don't overflow 32 bits.
    const Scratch<u8> framed(std::size_t(stride) * (height + 2 * above));
    if (!framed) return ZELVI_ERROR_NO_MEMORY;
    // From here on the filter reads the copy and not src.
    zel::copyFramed<1>(Plane<const u8>{src, srcStride}, width, height, framed.data(), beside, above, outside.type,
                       outside.value);
    // This is the upper left corner of the window of the first pixel. With a left reach of 1 and
    // beside 3, the pixel lies in column 3 of the copy and its window starts in column 2.
    const u8* const firstWindow = &framed[std::size_t(above - u32(top)) * stride + beside - u32(left)];
    filter(rank, window, {firstWindow, stride}, {width, height}, {dst, dstStride});
    return ZELVI_SUCCESS;
}

// ---- The kernel ------------------------------------------------------------------------------

static vx_status runNonLinearFilter(contextMode mode, Border border, vx_enum function, const Image& in, const Matrix& mask,
                                    Image& out)
{
    const u32 width = in.width, height = in.height;
    const auto s = view<u8>(in, width, height);
    const auto d = view<u8>(out, width, height);
    const s32 left = s32(mask.origin.x), top = s32(mask.origin.y);
    // The origin itself is the 1 that goes off: 5 columns with the origin in column 1 reach 1 to
    // the left and 3 to the right. An origin outside the matrix makes a side negative, which
    // nonLinearFilter refuses.
    const s32 right = s32(mask.columns) - left - 1, bottom = s32(mask.rows) - top - 1;
    // Everything but the maximum and the median becomes the minimum, so isFunction must have
    // refused unknown values before.
    const auto method = function == VX_NONLINEAR_FILTER_MAX      ? takeLargest
                        : function == VX_NONLINEAR_FILTER_MEDIAN ? takeMiddle
                                                                 : takeSmallest;
    return withFallback(mode, [&](contextMode m) {
        return nonLinearFilter(m, method, s.data, width, height, s.stride, left, top, right, bottom, items<u8>(mask), d.data,
                               d.stride, border.type, border.value);
    });
}

static bool isFunction(vx_enum function)
{
    // This relies on VX_NONLINEAR_FILTER_MIN lying between the two others.
    return function >= VX_NONLINEAR_FILTER_MEDIAN && function <= VX_NONLINEAR_FILTER_MAX;
}

// The entries must be bytes because runNonLinearFilter reads them as such. With the origin inside
// the mask, 9 columns or rows reach at most 8 pixels to a side, well within the limit of the
// filter.
static bool isMask(const Matrix& mask) { return mask.columns <= 9 && mask.rows <= 9 && mask.dataType == VX_TYPE_UINT8; }

static void nonLinearFilterInputValidator(const Arguments& args)
{
    require(isMask(args.get<Matrix>(2)));
    require(isFunction(args.value<vx_enum>(0)));
}

static void nonLinearFilterOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(1);
    // The output has the size of the input, as the border supplies the pixels that windows at the
    // edges lack.
    describeImage(output, in.width, in.height, U008);
}

extern constinit const StockKernelNative g_kernelNonLinearFilter{
    .name = "org.khronos.openvx.non_linear_filter",
    .enumeration = VX_KERNEL_NON_LINEAR_FILTER,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM}, // function
            {1, VX_INPUT, VX_TYPE_IMAGE, U008},
            {2, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_UINT8}, // mask
            {3, VX_OUTPUT, VX_TYPE_IMAGE, U008},
        },
    .run = passAll<runNonLinearFilter>,
    .checkInputs = nonLinearFilterInputValidator,
    .describeOutput = nonLinearFilterOutputValidator,
};

VX_EXPORT vx_status vxuTvkNonLinearFilter(contextMode mode, vx_context context, vx_enum function, vx_image input,
                                          vx_matrix matrix, vx_image output)
{
    return statusOf([&] {
        // An immediate call has no node that could carry a border, so the border of the context is
        // used.
        const Border border = immediateBorder(context);
        require(isFunction(function));
        const Image& in = checked(input);
        require(in.format == U008, VX_ERROR_INVALID_FORMAT);
        const Matrix& mask = checked(matrix);
        require(isMask(mask), VX_ERROR_INVALID_FORMAT);
        // The output is checked while the arguments are evaluated, so a bad function, input or
        // mask is reported first.
        return runNonLinearFilter(mode, border, function, in, mask, checked(output, U008, VX_ERROR_INVALID_PARAMETERS));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuNonLinearFilter(vx_context context, vx_enum function, vx_image input, vx_matrix mask, vx_image output)
{
    return runImmediate(vxuTvkNonLinearFilter, context, function, input, mask, output);
}

VX_API vx_node vxNonLinearFilterNode(vx_graph graph, vx_enum function, vx_image input, vx_matrix mask, vx_image output)
{
    // The function comes first, so the image is parameter 1 and the mask parameter 2, as the
    // validators expect.
    return makeNode(graph, g_kernelNonLinearFilter, {function, input, mask, output});
}
