// The exported functions that reach the pixels of images.
#include "api/frame.h"
#include "framework/data/image.h"

using namespace tvk::openvx;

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

/// Hands out the patch itself, or a copy in the memory that the caller's pointer names.
static vx_status lendPatch(const Image& image, const ImagePlane& patch, vx_imagepatch_addressing_t* layout, void** pointer)
{
    if (!layout || !pointer) return VX_ERROR_INVALID_PARAMETERS;
    *layout = {patch.width * patch.stepX, patch.height * patch.stepY, s32(patch.strideX), s32(patch.strideY),
               unity / patch.stepX,       unity / patch.stepY,        patch.stepX,        patch.stepY};
    if (!*pointer) {
        *pointer = patch.data;
        return VX_SUCCESS;
    }

    // The copy has only the first channel of each pixel, or all where they share bytes.
    const u32 channelSize = imageFormat(image.format).channelSize;
    const u32 bytes = channelSize ? channelSize : u32(pixelSize(image.format));
    const ImagePlane copy = {static_cast<u8*>(*pointer), patch.width, patch.height, bytes, s64(bytes) * patch.width};
    layout->stride_x = s32(copy.strideX);
    layout->stride_y = s32(copy.strideY);
    copyPixels(patch, copy, bytes);
    return VX_SUCCESS;
}

VX_API vx_status vxMapImagePatch(vx_image handle, const vx_rectangle_t* rect, vx_uint32 plane_index, vx_map_id* map_id,
                                 vx_imagepatch_addressing_t* addr, void** ptr, vx_enum, vx_enum, vx_uint32)
{
    if (map_id) *map_id = 0; // names no map; unmapping it changes nothing
    return with(handle, [&](Image& image) -> vx_status {
        ImagePlane patch;
        if (const vx_status status = findPatch(image, rect, plane_index, patch)) return status;
        if (!patch.data) return VX_ERROR_NO_MEMORY;
        if (!map_id || !addr || !ptr) return VX_ERROR_INVALID_PARAMETERS;
        const vx_map_id number = ++image.lastMap;
        image.maps.open(number, regionOf(*rect)); // may fail, so it comes first
        *map_id = number;
        return lendPatch(image, patch, addr, ptr);
    });
}

VX_API vx_status vxUnmapImagePatch(vx_image handle, vx_map_id map_id)
{
    return with(handle, [&](Image& image) {
        if (!map_id) return VX_SUCCESS;
        const auto region = image.maps.close(map_id);
        if (!region) return VX_ERROR_INVALID_PARAMETERS;
        image.setValidRegion(*region);
        return VX_SUCCESS;
    });
}

VX_API vx_status vxAccessImagePatch(vx_image handle, const vx_rectangle_t* rect, vx_uint32 plane_index,
                                    vx_imagepatch_addressing_t* addr, void** ptr, vx_enum)
{
    return with(handle, [&](const Image& image) -> vx_status {
        ImagePlane patch;
        if (const vx_status status = findPatch(image, rect, plane_index, patch)) return status;
        return patch.data ? lendPatch(image, patch, addr, ptr) : VX_ERROR_INVALID_PARAMETERS;
    });
}

VX_API vx_status vxCommitImagePatch(vx_image handle, const vx_rectangle_t* rect, vx_uint32, const vx_imagepatch_addressing_t*,
                                    const void*)
{
    return with(handle, [&](Image& image) {
        if (!rect) return VX_SUCCESS;
        if (endsBeforeStart(*rect)) return VX_ERROR_INVALID_PARAMETERS;
        image.setValidRegion(regionOf(*rect));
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
