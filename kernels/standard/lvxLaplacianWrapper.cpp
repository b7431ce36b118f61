// Splits an image into a small one and the details that it lacks, level by level, and joins them again.
#include "kernels/standard/pyramids.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------
// All modes run the same code. The table has the levels of details, from the one with the size of the whole image on; each is
// half as large as the one before, rounded up, and so is the small image in the end.

namespace {

/// The images between the whole and the small one, of which two neighbours are in use at a time.
template <class T> class Between {
public:
    // Level 0 is the whole image and needs no buffer. Odd levels share one buffer and even ones
    // the other, each as large as its first user. For a whole of 640 x 480, level 1 takes 320 x
    // 240 pixels, level 2 takes 160 x 120, and level 3 with 80 x 60 fits into the buffer of level
    // 1. This relies on sizes that do not grow from level to level.
    Between(u32 levels, const zelPyramidLevel_v2* table) : odd_(pixels(levels, table, 1)), even_(pixels(levels, table, 2)) {}

    explicit operator bool() const { return odd_ && even_; }
    // Rows are packed without gaps, so the stride follows from the width: 320 pixels of s16 make
    // 640 bytes. A level is valid until the next one of the same parity is written, so reader and
    // writer must pass the same width.
    Plane<T> level(u32 index, u32 width) const { return {(index % 2 ? odd_ : even_).data(), u32(width * sizeof(T))}; }

private:
    static std::size_t pixels(u32 levels, const zelPyramidLevel_v2* table, u32 index)
    {
        // The test keeps the constructor from reading past the table. With a single level nothing
        // lies between, and both buffers are asked for 0 elements. The cast comes before the
        // multiplication so that the product is formed as std::size_t.
        return index < levels ? std::size_t(table[index].width) * table[index].height : 0;
    }
    Scratch<T> odd_, even_;
};

template <class T> Plane<const T> readOnly(Plane<T> plane) { return {plane.data, plane.stride}; }
// Details are s16 for u8 images too, because the difference of two u8 values runs from -255 to
// 255.
Plane<s16> detailsOf(const zelPyramidLevel_v2& level) { return {static_cast<s16*>(level.ptr), level.stride}; }

// Goes from large to small. Each turn shrinks the current image, stores what the shrunk one lacks
// in table[i], and continues with the shrunk one. The sizes in the table are taken on trust, so
// callers have to make sure that they halve. With 0 levels nothing is written, not even the small
// image, and the result is success. After a failure the levels done so far stay written.
template <class T>
u32 split(contextMode mode, Plane<const T> whole, u32 levels, const zelPyramidLevel_v2* table, Plane<T> small,
          zel::Size smallSize)
{
    if (!whole.data || !table || !small.data) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const Between<T> between(levels, table);
    if (!between) return ZELVI_ERROR_NO_MEMORY;
    for (u32 i = 0; i < levels; ++i) {
        const bool isLast = i + 1 == levels;
        const zel::Size size{table[i].width, table[i].height};
        const zel::Size half = isLast ? smallSize : zel::Size{table[i + 1].width, table[i + 1].height};
        // With three levels the targets are level 1, level 2 and then the caller's small image.
        // Source and target have different parity, so a turn does not overwrite the image that it
        // reads.
        const Plane<T> smaller = isLast ? small : between.level(i + 1, u32(half.width));
        if (!zel::shrink(whole, size, smaller, half)) return ZELVI_ERROR_NO_MEMORY;
        // The shrunk image has to be complete by now, as the details are measured against it.
        if (!zel::takeDetail(whole, readOnly(smaller), size, detailsOf(table[i]))) return ZELVI_ERROR_NO_MEMORY;
        whole = readOnly(smaller);
    }
    return ZELVI_SUCCESS;
}

// The way back, from small to large: each turn enlarges the current image to the size of table[i]
// and adds the details of that level. The last turn writes straight into the caller's image. With
// 0 levels that image stays as it was.
template <class T> u32 join(contextMode mode, Plane<const T> small, u32 levels, const zelPyramidLevel_v2* table, Plane<T> whole)
{
    if (!small.data || !table || !whole.data) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const Between<T> between(levels, table);
    if (!between) return ZELVI_ERROR_NO_MEMORY;
    // Testing before decrementing lets an unsigned index count down to 0 and stop there. Three
    // levels give 2, 1, 0.
    for (u32 i = levels; i-- > 0;) {
        // Three levels write to the even buffer, then to the odd one, then to whole, so here too
        // source and target differ.
        const Plane<T> larger = i ? between.level(i, table[i].width) : whole;
        const auto details = readOnly(detailsOf(table[i]));
        if (!zel::addDetail(details, small, {table[i].width, table[i].height}, larger)) return ZELVI_ERROR_NO_MEMORY;
        small = readOnly(larger);
    }
    return ZELVI_SUCCESS;
}

} // namespace

// The two unnamed numbers are the width and height of src. They have no effect: the size is read
// from table[0], which must agree with them.
ZEL_API u32 laplacianpyramidu8(contextMode mode, const u8* src, u32, u32, u32 srcStride, u32 levels, zelPyramidLevel_v2* table,
                               u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    return split<u8>(mode, {src, srcStride}, levels, table, {dst, dstStride}, {dstWidth, dstHeight});
}

// Strides are in bytes here as well, not in s16 elements.
ZEL_API u32 laplacianpyramids16(contextMode mode, const s16* src, u32, u32, u32 srcStride, u32 levels,
                                zelPyramidLevel_v2* table, s16* dst, u32 dstWidth, u32 dstHeight, u32 dstStride)
{
    return split<s16>(mode, {src, srcStride}, levels, table, {dst, dstStride}, {dstWidth, dstHeight});
}

// The unnamed numbers are the size of the small image, again without effect. The output has no
// size parameter because table[0] gives it.
ZEL_API u32 laplacianreconstructu8(contextMode mode, const u8* src, u32, u32, u32 srcStride, u32 levels,
                                   zelPyramidLevel_v2* table, u8* dst, u32 dstStride)
{
    return join<u8>(mode, {src, srcStride}, levels, table, {dst, dstStride});
}

ZEL_API u32 laplacianreconstructs16(contextMode mode, const s16* src, u32, u32, u32 srcStride, u32 levels,
                                    zelPyramidLevel_v2* table, s16* dst, u32 dstStride)
{
    return join<s16>(mode, {src, srcStride}, levels, table, {dst, dstStride});
}

// ---- The kernels -----------------------------------------------------------------------------

/// The levels of details, when they lie between these images.
static std::vector<zelPyramidLevel_v2> levelsBetween(const Image& whole, const Pyramid& pyramid, const Image& small)
{
    auto levels = levelsOf<s16>(pyramid);
    // The functions above rely on these checks, since they take each size from the table. A whole
    // of 641 x 481 with three levels needs 641 x 481, 321 x 241 and 161 x 121, and then a small
    // image of 81 x 61.
    require(isHalving(levels) && whole.width == levels[0].width && whole.height == levels[0].height);
    // Equal formats let one pixel type serve both images in the callers.
    require(isHalf(small.width, small.height, levels.back()) && whole.format == small.format);
    return levels;
}

static vx_status runLaplacianPyramid(contextMode mode, const Image& in, Pyramid& pyramid, Image& small)
{
    // Not const, because the functions take a pointer to a table that may be changed.
    auto levels = levelsBetween(in, pyramid, small);
    // T is deduced from the function that is passed, so choosing the function also chooses the
    // pixel type of both views, and the two cannot disagree.
    const auto run =
        [&]<class T>(u32 (*function)(contextMode, const T*, u32, u32, u32, u32, zelPyramidLevel_v2*, T*, u32, u32, u32)) {
            const auto s = view<T>(in, in.width, in.height);
            const auto d = view<T>(small, small.width, small.height);
            return vx_status(function(mode, s.data, in.width, in.height, s.stride, u32(levels.size()), levels.data(), d.data,
                                      small.width, small.height, d.stride));
        };
    // Any format other than U008 is treated as s16 here. Both ways in have to refuse other formats
    // before: the input validator for a graph and checkedInput for an immediate call.
    return in.format == U008 ? run(laplacianpyramidu8) : run(laplacianpyramids16);
}

static vx_status runLaplacianReconstruct(contextMode mode, const Pyramid& pyramid, const Image& small, Image& out)
{
    // The output plays the part of the whole image, so its size and format must already fit the
    // pyramid and the small image.
    auto levels = levelsBetween(out, pyramid, small);
    const auto run = [&]<class T>(u32 (*function)(contextMode, const T*, u32, u32, u32, u32, zelPyramidLevel_v2*, T*, u32)) {
        const auto s = view<T>(small, small.width, small.height);
        const auto d = view<T>(out, out.width, out.height);
        return vx_status(
            function(mode, s.data, small.width, small.height, s.stride, u32(levels.size()), levels.data(), d.data, d.stride));
    };
    return small.format == U008 ? run(laplacianreconstructu8) : run(laplacianreconstructs16);
}

static void laplacianPyramidInputValidator(const Arguments& args)
{
    // The sizes are left out here; levelsBetween compares them at each run.
    require(isPacked(args.get<Image>(0), {U008, S016}), VX_ERROR_INVALID_FORMAT);
}

/// The pyramid comes first, so that it has its levels when the small image is described.
static void laplacianPyramidOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    // Index 1 is the pyramid. Its level 0 has the size of the input, as levelsBetween demands.
    if (index == 1) {
        output.pyramidWidth = in.width;
        output.pyramidHeight = in.height;
        output.pyramidScale = VX_SCALE_PYRAMID_HALF;
        return;
    }
    // Index 2 is the small image, half as large as the last level: 161 x 121 there gives 81 x 61
    // here.
    const Image& last = *args.get<Pyramid>(1).levelImages.back();
    const auto half = zel::halfOf(last.width, last.height);
    describeImage(output, u32(half.width), u32(half.height), in.format);
}

static void laplacianReconstructInputValidator(const Arguments& args)
{
    const Pyramid& pyramid = args.get<Pyramid>(0);
    const Image& small = args.get<Image>(1);
    // levelsBetween looks at the sizes of the levels but not at this attribute, so the scale is
    // tested only in a graph.
    require(pyramid.scale == VX_SCALE_PYRAMID_HALF);
    const auto levels = levelsOf<s16>(pyramid);
    require(isPacked(small, {U008, S016}) && isHalving(levels) && isHalf(small.width, small.height, levels.back()));
}

static void laplacianReconstructOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Pyramid& pyramid = args.get<Pyramid>(0);
    // The size comes from the pyramid and the format from the small image, which is what
    // levelsBetween expects of the output.
    describeImage(output, pyramid.width, pyramid.height, args.get<Image>(1).format);
}

// The two images have no format in the table because U008 and S016 are both allowed. The validator
// settles the input, and the small image takes over its format.
extern constinit const StockKernelNative g_kernelLaplacianPyramid{
    .name = "org.khronos.openvx.laplacian_pyramid",
    .enumeration = VX_KERNEL_LAPLACIAN_PYRAMID,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE},
            {1, VX_OUTPUT, VX_TYPE_PYRAMID, S016},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runLaplacianPyramid>,
    .checkInputs = laplacianPyramidInputValidator,
    .describeOutput = laplacianPyramidOutputValidator,
};

// Again the images have no fixed format: the validator checks the small one, and the output is
// described with the same format.
extern constinit const StockKernelNative g_kernelLaplacianReconstruct{
    .name = "org.khronos.openvx.laplacian_reconstruct",
    .enumeration = VX_KERNEL_LAPLACIAN_RECONSTRUCT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_PYRAMID, S016},
            {1, VX_INPUT, VX_TYPE_IMAGE},
            {2, VX_OUTPUT, VX_TYPE_IMAGE},
        },
    .run = passAll<runLaplacianReconstruct>,
    .checkInputs = laplacianReconstructInputValidator,
    .describeOutput = laplacianReconstructOutputValidator,
};

// ---- At once ---------------------------------------------------------------------------------

static const Image& checkedInput(vx_image input)
{
    const Image& in = checked(input);
    // The table of parameters is not used on this path, so the formats are limited here.
    require(isOneOf(in.format, {U008, S016}), VX_ERROR_INVALID_FORMAT);
    return in;
}

VX_EXPORT vx_status vxuTvkLaplacianPyramid(contextMode mode, vx_context, vx_image input, vx_pyramid laplacian, vx_image output)
{
    return statusOf([&] {
        const Image& in = checkedInput(input);
        Pyramid& pyramid = checked(laplacian);
        // The format of the output needs no test of its own, because levelsBetween compares it
        // with that of the input.
        return runLaplacianPyramid(mode, in, pyramid, checked(output));
    });
}

VX_EXPORT vx_status vxuTvkLaplacianReconstruct(contextMode mode, vx_context, vx_pyramid laplacian, vx_image input,
                                               vx_image output)
{
    return statusOf([&] {
        // This is the small image, although it is called input; the pyramid comes before it in the
        // parameters.
        const Image& in = checkedInput(input);
        const Pyramid& pyramid = checked(laplacian);
        return runLaplacianReconstruct(mode, pyramid, in, checked(output));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuLaplacianPyramid(vx_context context, vx_image input, vx_pyramid laplacian, vx_image output)
{
    return runImmediate(vxuTvkLaplacianPyramid, context, input, laplacian, output);
}

VX_API vx_status vxuLaplacianReconstruct(vx_context context, vx_pyramid laplacian, vx_image input, vx_image output)
{
    return runImmediate(vxuTvkLaplacianReconstruct, context, laplacian, input, output);
}

VX_API vx_node vxLaplacianPyramidNode(vx_graph graph, vx_image input, vx_pyramid laplacian, vx_image output)
{
    return makeNode(graph, g_kernelLaplacianPyramid, {input, laplacian, output});
}

VX_API vx_node vxLaplacianReconstructNode(vx_graph graph, vx_pyramid laplacian, vx_image input, vx_image output)
{
    // The pyramid is parameter 0 here, while in the node above it is parameter 1.
    return makeNode(graph, g_kernelLaplacianReconstruct, {laplacian, input, output});
}
