// Finds patches by normalised cross-correlation.
#include "framework/data/object_array.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// What the searches return when there is nothing to find. Each kind of search has numbers of its own. They overlap with
// zelStatus: 3 is also its bad parameter, and can't be told from it. So isNothing reads a result together with the method.
namespace {
enum OnePatchResult : s32 { leavesImage = 2, nothingAlike, flatPatch, flatWindow };
enum ManyPatchesResult : s32 { oneFitsNowhere = 1, oneIsFlatOrNearEdge = 3 };
} // namespace

/// A search on a circle or a square takes patches of this width and height only.
static constexpr u32 singlePatchSide = 8;

/// Searches the first patch on a circle or a square around the first centre, or every patch on a rectangle around its own.
ZEL_API s32 zelNCCPatch(contextMode mode, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, const u8* patches,
                        u32 patchWidth, u32 patchHeight, u32 patchCount, u32 method, const u32* centreX, const u32* centreY,
                        u32 radius, u32 side, u32 searchWidth, u32 searchHeight, s32 filterLowVariance, u32* bestX, u32* bestY,
                        u32* bestNCC, s32 findSubPixel, f32* subX, f32* subY)
{
    if (!src) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    s32* const scores = reinterpret_cast<s32*>(bestNCC);
    const auto search = [&](auto size, u32 reach, auto*... versions) -> u32 {
        // These functions take the row stride for the width and know 65535 rows.
        const u32 height = std::min<u32>(srcHeight, UINT16_MAX);
        const u64 margin = u64(reach) + singlePatchSide / 2;
        if (srcStride > UINT16_MAX || *centreX + margin >= srcWidth || *centreY + margin >= height) return leavesImage;
        u16 x = 0, y = 0;
        const u32 status = callVersion(mode, versions..., patches, src, u16(srcStride), u16(height), u16(*centreX),
                                       u16(*centreY), size, filterLowVariance, &x, &y, scores, findSubPixel, subX, subY);
        *bestX = x;
        *bestY = y;
        return status;
    };
    // The functions refuse these sizes. Larger ones are cut down to them, so that they don't wrap around in 16 bits.
    constexpr u32 refusedRadius = 10, refusedSide = 20;
    switch (method) {
    case VX_EXT_ORV_NCC_PATCH_CIRCLE:
        return search(u16(std::min(radius, refusedRadius)), radius, ZEL_VERSIONS(zelNCCPatchOnCircle8x8u8));
    case VX_EXT_ORV_NCC_PATCH_SQUARE:
        return search(s16(std::min(side, refusedSide)), side / 2, ZEL_VERSIONS(zelNCCPatchOnSquare8x8u8));
    case VX_EXT_ORV_NCC_PATCH_RECT:
        return callVersion(mode, ZEL_PORTABLE(zelNCCPatchesOnRectu8), patches, patchWidth, patchHeight, src, srcWidth,
                           srcHeight, srcStride, centreX, centreY, searchWidth, searchHeight, filterLowVariance, bestX, bestY,
                           scores, findSubPixel, subX, subY, patchCount);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

static bool isNothing(vx_enum method, vx_status status)
{
    if (method == VX_EXT_ORV_NCC_PATCH_RECT) return status == oneFitsNowhere || status == oneIsFlatOrNearEdge;
    return status >= leavesImage && status <= flatWindow;
}

static const Matrix& patchAt(const ObjectArray& patches, u32 index)
{
    const Matrix* matrix = as<Matrix>(patches.items[index]);
    require(matrix && matrix->dataType == VX_TYPE_UINT8);
    return *matrix;
}

/// The pixels of the first patches, one after the other. All have to be of one size.
static std::vector<u8> joinPatches(const ObjectArray& patches, u32 count)
{
    const Matrix& first = patchAt(patches, 0);
    std::vector<u8> pixels;
    for (u32 i = 0; i < count; ++i) {
        const Matrix& patch = patchAt(patches, i);
        require(patch.columns == first.columns && patch.rows == first.rows);
        const u8* const data = items<u8>(patch);
        pixels.insert(pixels.end(), data, data + patch.columns * patch.rows);
    }
    return pixels;
}

/// Without centres nothing is searched, and all results are 0.
static vx_status runNCCPatch(contextMode mode, const Image& in, const ObjectArray& patches, vx_enum method, u32 extent,
                             u32 height, s32 filterLowVariance, s32 findSubPixel, const Array& centres, Array& positions,
                             Array& scores, Array* subPixels)
{
    // As many patches as everything has room for.
    const bool single = method != VX_EXT_ORV_NCC_PATCH_RECT;
    const u32 room = capacityOf({&positions, &scores, findSubPixel ? subPixels : nullptr});
    const std::size_t most = std::min<std::size_t>(room, patches.items.size());
    require(most > 0);
    const u32 count = u32(std::min({most, centres.itemCount, std::size_t(single ? 1 : UINT32_MAX)}));
    const bool isDummy = !findSubPixel && !canHold(*subPixels, Numbers::real, sizeof(vx_coordinates2df_t), count);
    if (isDummy) subPixels = nullptr; // stays as it is

    const auto s = view<u8>(in, in.width, in.height);
    const std::size_t columns = patchAt(patches, 0).columns, rows = patchAt(patches, 0).rows;
    require(!single || (columns == singlePatchSide && rows == singlePatchSide));
    const std::vector<vx_coordinates2d_t> centre = placesOf(centres, count);
    const std::vector<u8> pixels = joinPatches(patches, count);

    std::vector<u32> x(count), y(count), bestX(count), bestY(count);
    std::vector<f32> subX(count), subY(count);
    for (u32 i = 0; i < count; ++i) {
        x[i] = centre[i].x;
        y[i] = centre[i].y;
    }

    auto* const position = items<vx_coordinates2d_t>(positions);
    auto* const subPixel = items<vx_coordinates2df_t>(subPixels);
    u32* const score = items<u32>(scores);
    std::fill_n(position, positions.capacity, vx_coordinates2d_t{}); // the arrays are full after a run, with zeros at the end
    if (subPixel) std::fill_n(subPixel, subPixels->capacity, vx_coordinates2df_t{});
    std::fill_n(score, scores.capacity, 0);
    vx_status status = VX_SUCCESS;
    if (count > 0)
        status = zelNCCPatch(mode, s.data, in.width, in.height, s.stride, pixels.data(), u32(columns), u32(rows), count,
                             u32(method), x.data(), y.data(), extent, extent, extent, height, filterLowVariance, bestX.data(),
                             bestY.data(), score, findSubPixel, subX.data(), subY.data());
    for (u32 i = 0; i < count; ++i) {
        position[i] = {bestX[i], bestY[i]};
        if (subPixel) subPixel[i] = {subX[i], subY[i]};
        if (s32(score[i]) < 0) score[i] = 0; // a failed search, whose mark would be a huge score
    }
    for (Array* array : {&positions, &scores, subPixels})
        if (array) array->itemCount = array->capacity;
    return status;
}

/// How far the search reaches: each method reads a parameter of its own.
static u32 extentOf(vx_enum method, const Arguments& args)
{
    switch (method) {
    case VX_EXT_ORV_NCC_PATCH_CIRCLE: return args.value<u32>(3); // radius
    case VX_EXT_ORV_NCC_PATCH_SQUARE: return args.value<u32>(4); // side
    default: return args.value<u32>(5);                          // width
    }
}

/// A graph goes on when there is nothing to find.
static vx_status extZelNCCPatchAll(contextMode mode, const Arguments& args)
{
    const vx_enum method = args.value<vx_enum>(2);
    const vx_status status = runNCCPatch(mode, args.get<Image>(0), args.get<ObjectArray>(1), method, extentOf(method, args),
                                         args.value<u32>(6), args.value<s32>(7), args.value<s32>(8), args.get<Array>(9),
                                         args.get<Array>(10), args.get<Array>(11), &args.get<Array>(12));
    return isNothing(method, status) ? VX_SUCCESS : status;
}

static void extZelNCCPatchInputValidator(const Arguments& args)
{
    const ObjectArray& patches = args.get<ObjectArray>(1);
    const Matrix* const first = patches.items.empty() ? nullptr : as<Matrix>(patches.items[0]);
    require(first && first->dataType == VX_TYPE_UINT8);
    const vx_enum method = args.value<vx_enum>(2);
    require(method >= VX_EXT_ORV_NCC_PATCH_CIRCLE && method <= VX_EXT_ORV_NCC_PATCH_RECT);
}

extern constinit const StockKernelNative g_kernelExtZelNCCPatch{
    .name = "org.khronos.openvx.ext.orv.zel.ncc.patch",
    .enumeration = VX_KERNEL_EXT_ORV_NCC_PATCH,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, U008},
            {1, VX_INPUT, VX_TYPE_OBJECT_ARRAY},           // patches, each a matrix
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},   // method
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // radius, side, width and height of the search; each method
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32}, // reads its own
            {5, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {6, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
            {7, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},           // smallest variance
            {8, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_INT32},           // whether to find sub-pixel positions
            {9, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},    // centres
            {10, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2D},  // positions
            {11, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},         // scores
            {12, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_COORDINATES2DF}, // sub-pixel offsets
        },
    .run = extZelNCCPatchAll,
    .checkInputs = extZelNCCPatchInputValidator,
    .label = "extZelNCCPatch",
};

VX_EXPORT vx_status vxuTvkExtZelNCCPatch(contextMode mode, vx_context, vx_image image, vx_object_array patches, vx_enum method,
                                         vx_ext_ORV_ncc_search_range_t range, s32 filterLowVariance, s32 findSubPixel,
                                         vx_array centres, vx_array positions, vx_array scores, vx_array subPixels)
{
    return statusOf([&] {
        const Image& in = checked(image, U008);
        const ObjectArray& patchArray = checked(patches);
        require(patchArray.itemType() == VX_TYPE_MATRIX, VX_ERROR_INVALID_REFERENCE);
        const Array& centreArray = checked(centres);
        Array &best = checked(positions), &values = checked(scores), &offsets = checked(subPixels);
        require(centreArray.itemCount > 0);
        return runNCCPatch(mode, in, patchArray, method, range.search_width, range.search_height, filterLowVariance,
                           findSubPixel, centreArray, best, values, &offsets);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelNCCPatch(vx_context context, vx_image image, vx_object_array patches, vx_enum method,
                                vx_ext_ORV_ncc_search_range_t range, s32 filterLowVariance, s32 findSubPixel, vx_array centres,
                                vx_array positions, vx_array scores, vx_array subPixels)
{
    return runImmediate(vxuTvkExtZelNCCPatch, context, image, patches, method, range, filterLowVariance, findSubPixel, centres,
                        positions, scores, subPixels);
}

VX_API vx_node vxZelNCCPatchNode(vx_graph graph, vx_image image, vx_object_array patches, vx_enum method,
                                 vx_ext_ORV_ncc_search_range_t range, s32 filterLowVariance, s32 findSubPixel, vx_array centres,
                                 vx_array positions, vx_array scores, vx_array subPixels)
{
    const u32 width = range.search_width;
    return makeNode(graph, g_kernelExtZelNCCPatch,
                    {image, patches, method, width, width, width, range.search_height, filterLowVariance, findSubPixel, centres,
                     positions, scores, subPixels});
}
