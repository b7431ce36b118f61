// The exported functions that make images and change them as a whole. Pixels are the subject of image_access.cpp.
#include "framework/data/image.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Makes images from a size, from memory of the program or from a part of another image, and fills
// them, swaps their memory or sets their valid region. Programs describe a region by its start and
// end corners, while the Image keeps a start and a size, so rectangles are converted on the way in
// and out. Most creating functions report a failure by the context's error object, but those that
// cut out a part return null.
VX_API vx_image vxCreateImage(vx_context context, vx_uint32 width, vx_uint32 height, vx_df_image color)
{
    return create<vx_image>(context, width, height, color);
}

VX_API vx_image vxCreateVirtualImage(vx_graph graph, vx_uint32 width, vx_uint32 height, vx_df_image color)
{
    return create<vx_image>(graph, width, height, color);
}

VX_API vx_image vxCreateUniformImage(vx_context handle, vx_uint32 width, vx_uint32 height, vx_df_image color,
                                     const vx_pixel_value_t* value)
{
    Context* const context = object(handle);
    // Checked before an image is made, because fill needs the value. A bad context is left to
    // vxCreateImage, which returns null for it.
    if (context && !value) return handleOf<vx_image>(context->getErrorObject(VX_ERROR_INVALID_PARAMETERS));
    const vx_image made = vxCreateImage(handle, width, height, color);
    // Creation may have given an error object. That is no Image, so it skips the filling and is
    // returned as it is.
    if (Image* const image = object(made)) {
        image->fill(*value);
        // Each pixel now has a value, so the region covers the whole image.
        image->setValidRegion({0, 0, width, height});
    }
    return made;
}

VX_API vx_image vxCreateImageFromHandle(vx_context context, vx_df_image color, const vx_imagepatch_addressing_t addrs[],
                                        void* const ptrs[], vx_enum memory_type)
{
    return create<vx_image>(context, color, addrs, ptrs, memory_type);
}

/// Makes an image of a part of another one. Null for every failure.
template <class Part> static vx_image cutOut(vx_image handle, const Part& part)
{
    Reference* made = nullptr;
    with(handle, [&](Image& parent) {
        // The type of the part, a region or a channel, chooses how the Image is built. If building
        // or enrolling throws, made is never assigned.
        made = &parent.context->enrol(std::make_unique<Image>(&parent, part));
        return VX_SUCCESS;
    });
    return handleOf<vx_image>(made);
}

VX_API vx_image vxCreateImageFromROI(vx_image img, const vx_rectangle_t* rect)
{
    // Refused before the conversion to a size: from start_x 10 to end_x 4, an unsigned width would
    // wrap to 4294967290.
    if (!rect || endsBeforeStart(*rect)) return nullptr;
    return cutOut(img, regionOf(*rect));
}

VX_API vx_image vxCreateImageFromChannel(vx_image img, vx_enum channel) { return cutOut(img, channel); }

VX_API vx_status vxReleaseImage(vx_image* image) { return release(image); }

VX_API vx_status vxQueryImage(vx_image image, vx_enum attribute, void* ptr, vx_size size)
{
    return query(image, attribute, ptr, size);
}

VX_API vx_status vxSetImageAttribute(vx_image image, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(image, attribute, ptr, size);
}

VX_API vx_status vxSetImagePixelValues(vx_image handle, const vx_pixel_value_t* pixel_value)
{
    return with(handle, [&](Image& image) {
        if (!pixel_value) return VX_ERROR_INVALID_PARAMETERS;
        if (!image.planes[0].data) return image.isVirtual ? VX_ERROR_INVALID_REFERENCE : VX_ERROR_NO_MEMORY;
        image.fill(*pixel_value);
        return VX_SUCCESS;
    });
}

VX_API vx_status vxSwapImageHandle(vx_image handle, void* const new_ptrs[], void* prev_ptrs[], vx_size num_planes)
{
    return with(handle, [&](Image& image) {
        if (num_planes != image.planeCount()) return VX_ERROR_INVALID_PARAMETERS;
        // A null array skips this loop and goes on to setMemory as null. An array that is given
        // needs a pointer for each plane.
        for (vx_size i = 0; new_ptrs && i < num_planes; ++i)
            if (!new_ptrs[i]) return VX_ERROR_INVALID_PARAMETERS;
        if (prev_ptrs && image.parent) return VX_ERROR_INVALID_PARAMETERS;
        // The old pointers must be read before setMemory replaces them. All checks come earlier
        // still, so a refused call leaves prev_ptrs untouched.
        for (vx_size i = 0; prev_ptrs && i < num_planes; ++i) prev_ptrs[i] = image.planes[i].data;
        image.setMemory(new_ptrs);
        return VX_SUCCESS;
    });
}

// ---- The valid region ------------------------------------------------------------------------

VX_API vx_status vxGetValidRegionImage(vx_image handle, vx_rectangle_t* rect)
{
    return with(handle, [&](const Image& image) {
        if (!rect) return VX_ERROR_INVALID_PARAMETERS;
        // The end corner is start plus size: x 10 and width 20 give end_x 30, the first column
        // outside.
        const auto region = image.getValidRegion();
        *rect = {region.x, region.y, region.x + region.width, region.y + region.height};
        return VX_SUCCESS;
    });
}

VX_API vx_status vxSetImageValidRectangle(vx_image handle, const vx_rectangle_t* rect)
{
    return with(handle, [&](Image& image) {
        if (!rect || endsBeforeStart(*rect)) return VX_ERROR_INVALID_PARAMETERS;
        image.setValidRegion(regionOf(*rect));
        return VX_SUCCESS;
    });
}
