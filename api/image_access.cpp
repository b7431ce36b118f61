// The exported functions that reach the pixels of images.
#include "api/frame.h"
#include "framework/base/lent_memory.h"
#include "framework/data/image.h"
#include <algorithm>

using namespace tvk::openvx;
using tvk::rectangle;

static constexpr vx_uint32 unity = VX_SCALE_UNITY;

static bool isUnrealized(const Image& image) { return image.isVirtual && !image.planes[0].data; }

/// The samples that a plane has for a rectangle of the image.
static vx_status findPatch(const Image& image, const vx_rectangle_t* rect, vx_uint32 index, ImagePlane& patch)
{
    if (!rect || endsBeforeStart(*rect)) return VX_ERROR_INVALID_PARAMETERS;
    if (rect->end_x > image.width || rect->end_y > image.height) return VX_ERROR_INVALID_PARAMETERS;
    if (index >= image.planeCount() || isUnrealized(image)) return VX_ERROR_INVALID_PARAMETERS;
    const ImagePlane& plane = image.planes[index];
    if (rect->start_x % plane.stepX || rect->end_x % plane.stepX || rect->start_y % plane.stepY || rect->end_y % plane.stepY)
        return VX_ERROR_INVALID_PARAMETERS;
    patch = plane.part(regionOf(*rect));
    return VX_SUCCESS;
}

static vx_imagepatch_addressing_t layoutOf(const ImagePlane& patch)
{
    return {patch.width * patch.stepX, patch.height * patch.stepY, s32(patch.strideX), s32(patch.strideY),
            unity / patch.stepX,       unity / patch.stepY,        patch.stepX,        patch.stepY};
}

/// The image whose memory a program gets: the image itself, or the one that it is a part of.
static const Image& lenderOf(const Image& image) { return static_cast<const Image&>(wholeOf(image)); }

/// Notes that the program knows where an image lies.
static void lendPlanes(const Image& image)
{
    const Image& lender = lenderOf(image);
    for (u32 i = 0; i < lender.planeCount(); ++i) {
        const ImagePlane& plane = lender.planes[i];
        if (!plane.data || !plane.width || !plane.height) continue;
        const u32 lastX = plane.width - 1, lastY = plane.height - 1;
        const auto [first, last] =
            std::minmax({plane.at(0, 0), plane.at(lastX, 0), plane.at(0, lastY), plane.at(lastX, lastY)});
        lend(lender.storage, first, last + pixelSize(lender.format, i));
    }
}

/// Gives the caller the patch itself.
static void lendPatch(const Image& image, const ImagePlane& patch, vx_imagepatch_addressing_t& layout, void*& pointer)
{
    lendPlanes(image);
    layout = layoutOf(patch);
    pointer = patch.data;
}

/// Copies the first channel of each pixel, or all where they share bytes, into packed memory of the caller.
static void copyPatch(const Image& image, const ImagePlane& patch, vx_imagepatch_addressing_t& layout, void* memory)
{
    const u32 channelSize = imageFormat(image.format).channelSize;
    const u32 bytes = channelSize ? channelSize : u32(pixelSize(image.format));
    const ImagePlane copy = {static_cast<u8*>(memory), patch.width, patch.height, bytes, s64(bytes) * patch.width};
    layout = layoutOf(patch);
    layout.stride_x = s32(copy.strideX);
    layout.stride_y = s32(copy.strideY);
    copyPixels(patch, copy, bytes);
}

/// Adds what a program has written. An image whose region was never set is valid as a whole.
static void addToValidRegion(Image& image, const rectangle<u32>& written)
{
    if (written.isEmpty()) return;
    image.setValidRegion(image.getValidRegion()); // the first region that is set would replace the whole
    image.setValidRegion(written);
}

VX_API vx_status vxMapImagePatch(vx_image handle, const vx_rectangle_t* rect, vx_uint32 plane_index, vx_map_id* map_id,
                                 vx_imagepatch_addressing_t* addr, void** ptr, vx_enum usage, vx_enum, vx_uint32)
{
    if (map_id) *map_id = 0; // names no map; unmapping it changes nothing
    return with(handle, [&](Image& image) -> vx_status {
        ImagePlane patch;
        if (const vx_status status = findPatch(image, rect, plane_index, patch)) return status;
        if (!patch.data) return VX_ERROR_NO_MEMORY;
        if (!map_id || !addr || !ptr) return VX_ERROR_INVALID_PARAMETERS;
        lendPatch(image, patch, *addr, *ptr);
        const vx_map_id number = ++image.lastMap;
        image.maps.open(number, {.written = usage == VX_READ_ONLY ? rectangle<u32>() : regionOf(*rect)}); // may fail
        *map_id = number;
        return VX_SUCCESS;
    });
}

VX_API vx_status vxUnmapImagePatch(vx_image handle, vx_map_id map_id)
{
    return with(handle, [&](Image& image) {
        if (!map_id) return VX_SUCCESS;
        const auto patch = image.maps.close(map_id);
        if (!patch) return VX_ERROR_INVALID_PARAMETERS;
        addToValidRegion(image, patch->written);
        endLoan(lenderOf(image).storage);
        return VX_SUCCESS;
    });
}

/// Accesses have no number. What is kept for them is found by the pointer that the program has: it may end one without its
/// patch.
static vx_map_id accessOf(const void* pointer) { return reinterpret_cast<vx_map_id>(pointer); }

VX_API vx_status vxAccessImagePatch(vx_image handle, const vx_rectangle_t* rect, vx_uint32 plane_index,
                                    vx_imagepatch_addressing_t* addr, void** ptr, vx_enum usage)
{
    return with(handle, [&](Image& image) -> vx_status {
        ImagePlane patch;
        if (const vx_status status = findPatch(image, rect, plane_index, patch)) return status;
        if (!patch.data || !addr || !ptr) return VX_ERROR_INVALID_PARAMETERS;
        if (isOfProgram(*ptr, lenderOf(image).storage)) copyPatch(image, patch, *addr, *ptr);
        else lendPatch(image, patch, *addr, *ptr);
        if (usage == VX_READ_ONLY) image.maps.change(accessOf(*ptr), [](OpenPatch& access) { return ++access.readers; });
        else image.maps.close(accessOf(*ptr));
        return VX_SUCCESS;
    });
}

/// Ends an access for reading, if one is open for the pointer.
static bool endReading(Image& image, const void* pointer)
{
    bool wasOpen = false;
    image.maps.change(accessOf(pointer), [&](OpenPatch& access) {
        wasOpen = access.readers > 0;
        return wasOpen && --access.readers > 0;
    });
    return wasOpen;
}

VX_API vx_status vxCommitImagePatch(vx_image handle, const vx_rectangle_t* rect, vx_uint32 plane_index,
                                    const vx_imagepatch_addressing_t*, const void* ptr)
{
    return with(handle, [&](Image& image) {
        const Buffer& lender = lenderOf(image).storage;
        if (!isOfProgram(ptr, lender)) endLoan(lender);
        if (rect && endsBeforeStart(*rect)) return VX_ERROR_INVALID_PARAMETERS;
        // Programs that read with *p++ end the access with a pointer that has moved on. Its patch tells where it began.
        ImagePlane patch;
        const bool hasOnlyRead = endReading(image, ptr) ||
                                 (findPatch(image, rect, plane_index, patch) == VX_SUCCESS && endReading(image, patch.data));
        if (rect && !hasOnlyRead) addToValidRegion(image, regionOf(*rect));
        return VX_SUCCESS;
    });
}

VX_API vx_status vxCopyImagePatch(vx_image handle, const vx_rectangle_t* image_rect, vx_uint32 image_plane_index,
                                  const vx_imagepatch_addressing_t* user_addr, void* user_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](const Image& image) -> vx_status {
        if (!image_rect) return VX_ERROR_INVALID_REFERENCE;
        if (isUnrealized(image)) return VX_ERROR_OPTIMIZED_AWAY;
        if (image_rect->start_x >= image_rect->end_x || image_rect->start_y >= image_rect->end_y)
            return VX_ERROR_INVALID_PARAMETERS;
        ImagePlane patch;
        if (const vx_status status = findPatch(image, image_rect, image_plane_index, patch)) return status;
        if (!user_addr || !user_ptr || !patch.data) return VX_ERROR_INVALID_PARAMETERS;

        ImagePlane user = patch;
        user.data = static_cast<u8*>(user_ptr);
        user.strideX = user_addr->stride_x;
        user.strideY = user_addr->stride_y;
        const std::size_t bytes = pixelSize(image.format, image_plane_index);
        if (usage == VX_READ_ONLY) copyPixels(patch, user, bytes);
        else if (usage == VX_WRITE_ONLY) copyPixels(user, patch, bytes);
        else return VX_ERROR_INVALID_PARAMETERS;
        return VX_SUCCESS;
    });
}

// ---- Sizes and addresses ---------------------------------------------------------------------

VX_API vx_size vxComputeImagePatchSize(vx_image handle, const vx_rectangle_t* rect, vx_uint32 plane_index)
{
    const Image* const image = object(handle);
    if (!image || !rect || endsBeforeStart(*rect)) return 0;
    return image->getPatchSize(plane_index, regionOf(*rect));
}

VX_API void* vxFormatImagePatchAddress1d(void* ptr, vx_uint32 index, const vx_imagepatch_addressing_t* addr)
{
    const vx_uint32 columns = addr ? addr->dim_x : 0;
    return vxFormatImagePatchAddress2d(ptr, columns ? index % columns : index, columns ? index / columns : 0, addr);
}

VX_API void* vxFormatImagePatchAddress2d(void* ptr, vx_uint32 x, vx_uint32 y, const vx_imagepatch_addressing_t* addr)
{
    if (!ptr || !addr) return nullptr;
    const auto offset = [](vx_uint32 position, vx_uint32 scale, s64 stride) {
        return s64(u64(scale) * position / unity) * stride;
    };
    return static_cast<u8*>(ptr) + offset(x, addr->scale_x, addr->stride_x) + offset(y, addr->scale_y, addr->stride_y);
}
