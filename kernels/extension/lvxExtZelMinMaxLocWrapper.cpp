// The smallest and the largest pixels of images of wide words, and where they are.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// `least` and `greatest` point to pointers to values of the pixels' type.
ZEL_API s32 zelMinMaxLoc(contextMode mode, const void* src, u32 width, u32 height, u32 stride, u32 format, void** least,
                         void** greatest, u32* minX, u32* minY, u32* maxX, u32* maxY, u32* minCount, u32* maxCount, u32 minRoom,
                         u32 maxRoom)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    const auto search = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{src}, width, height, stride, Untyped{*least}, Untyped{*greatest}, minX,
                           minY, maxX, maxY, minCount, maxCount, minRoom, maxRoom);
    };
    switch (format) {
    case U016: return search(ZEL_PORTABLE(zelMinMaxLocu16_v2));
    case U032: return search(ZEL_PORTABLE(zelMinMaxLocu32_v2));
    case S032: return search(ZEL_PORTABLE(zelMinMaxLocs32_v2));
    case F032: return search(ZEL_PORTABLE(zelMinMaxLocf32_v2));
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

/// The type of a pixel; 0 for images that this kernel does not take.
static u32 pixelType(const Image& in)
{
    if (!holds(in, in.format)) return 0;
    switch (in.format) {
    case U016: return VX_TYPE_UINT16;
    case U032: return VX_TYPE_UINT32;
    case S032: return VX_TYPE_INT32;
    case F032: return VX_TYPE_FLOAT32;
    }
    return 0;
}

namespace {
/// One of the extremes: its value in the pixels' type, and its places.
class Extreme {
public:
    Extreme(Scalar& result, Array& places)
        : room(capacityOf({&places})), xs(room), ys(room), result_(result), places_(places),
          points_(items<vx_coordinates2d_t>(places))
    {
        require(xs && ys, VX_ERROR_NO_MEMORY);
    }
    void publishResult(vx_status status)
    {
        const u32 listed = std::min(count, room);
        publish(status, listed, {&places_});
        if (status != VX_SUCCESS) return;
        result_.setRaw(&bits);
        for (u32 i = 0; i < listed; ++i) points_[i] = {xs[i], ys[i]};
    }

    const u32 room;
    const Scratch<u32> xs, ys;
    u32 bits = 0, count = 0;
    void* value = &bits;

private:
    Scalar& result_;
    Array& places_;
    vx_coordinates2d_t* points_;
};
} // namespace

static vx_status runMinMaxLoc(contextMode mode, const Image& in, Scalar& smallest, Scalar& largest, Array& smallestAt,
                              Array& largestAt)
{
    const auto s = pixels(in, in.width, in.height);
    Extreme low(smallest, smallestAt), high(largest, largestAt);
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        return zelMinMaxLoc(m, s.data, in.width, in.height, s.stride, in.format, &low.value, &high.value, low.xs.data(),
                            low.ys.data(), high.xs.data(), high.ys.data(), &low.count, &high.count, low.room, high.room);
    });
    low.publishResult(status);
    high.publishResult(status);
    return status;
}

static void extZelMinMaxLocInputValidator(const Arguments& args) { require(pixelType(args.get<Image>(0)) != 0); }

static void extZelMinMaxLocOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    if (index <= 2) output.scalarType = pixelType(args.get<Image>(0));
}

extern constinit const StockKernelNative g_kernelExtZelMinMaxLoc{
    .name = "org.khronos.openvx.ext.orv.zel.min.max.loc",
    .enumeration = VX_KERNEL_EXT_ORV_MIN_MAX_LOC,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_SCALAR},
            {2, VX_OUTPUT, VX_TYPE_SCALAR},
            {3, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
            {4, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},
        },
    .run = passAll<runMinMaxLoc>,
    .checkInputs = extZelMinMaxLocInputValidator,
    .describeOutput = extZelMinMaxLocOutputValidator,
    .label = "extZelMinMaxLoc",
};

VX_EXPORT vx_status vxuTvkExtZelMinMaxLoc(contextMode mode, vx_context, vx_image src, vx_scalar minVal, vx_scalar maxVal,
                                          vx_array minLoc, vx_array maxLoc)
{
    return statusOf([&] {
        const Image& in = checked(src);
        const u32 type = pixelType(in);
        require(type != 0, VX_ERROR_INVALID_FORMAT);
        Scalar &smallest = checked(minVal), &largest = checked(maxVal);
        Array &smallestAt = checked(minLoc), &largestAt = checked(maxLoc);
        require(holds(smallest, type) && holds(largest, type), VX_ERROR_INVALID_FORMAT);
        return runMinMaxLoc(mode, in, smallest, largest, smallestAt, largestAt);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelMinMaxLoc(vx_context context, vx_image src, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                                 vx_array maxLoc)
{
    return runImmediate(vxuTvkExtZelMinMaxLoc, context, src, minVal, maxVal, minLoc, maxLoc);
}

VX_API vx_node vxZelMinMaxLocNode(vx_graph graph, vx_image src, vx_scalar minVal, vx_scalar maxVal, vx_array minLoc,
                                  vx_array maxLoc)
{
    return makeNode(graph, g_kernelExtZelMinMaxLoc, {src, minVal, maxVal, minLoc, maxLoc});
}
