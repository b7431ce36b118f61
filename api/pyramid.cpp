// The exported functions of pyramids.
#include "framework/data/pyramid.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Creates pyramids, in a context or as virtual ones in a graph, and hands out their levels as
// images. Each call resolves its handle and leaves the work to the pyramid or to the shared
// templates.
VX_API vx_pyramid vxCreatePyramid(vx_context context, vx_size levels, vx_float32 scale, vx_uint32 width, vx_uint32 height,
                                  vx_df_image format)
{
    return create<vx_pyramid>(context, levels, scale, width, height, format);
}

VX_API vx_pyramid vxCreateVirtualPyramid(vx_graph graph, vx_size levels, vx_float32 scale, vx_uint32 width, vx_uint32 height,
                                         vx_df_image format)
{
    return create<vx_pyramid>(graph, levels, scale, width, height, format);
}

VX_API vx_status vxReleasePyramid(vx_pyramid* pyr) { return release(pyr); }

VX_API vx_status vxQueryPyramid(vx_pyramid pyr, vx_enum attribute, void* ptr, vx_size size)
{
    return query(pyr, attribute, ptr, size);
}

VX_API vx_image vxGetPyramidLevel(vx_pyramid pyr, vx_uint32 index)
{
    const Pyramid* const pyramid = object(pyr);
    // The index isn't checked here but left to level. The image comes with a reference of the
    // caller's own, to be released like any other image.
    return pyramid ? retained<vx_image>(pyramid->level(index)) : nullptr; // it lives as long as the pyramid
}
