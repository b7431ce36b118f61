// The exported functions of convolutions.
#include "framework/data/convolution.h"
#include "api/blocks.h"

using namespace tvk::openvx;

// Creates convolutions and moves their coefficients to and from the program. They are copied as
// one block and never lent: access reads them into the program's array, and commit writes that
// array back. No size is passed, so the array must have room for the whole block.
VX_API vx_convolution vxCreateConvolution(vx_context context, vx_size columns, vx_size rows)
{
    return create<vx_convolution>(context, columns, rows);
}

VX_API vx_convolution vxCreateVirtualConvolution(vx_graph graph, vx_size columns, vx_size rows)
{
    return create<vx_convolution>(graph, columns, rows);
}

VX_API vx_status vxReleaseConvolution(vx_convolution* conv) { return release(conv); }

VX_API vx_status vxQueryConvolution(vx_convolution conv, vx_enum attribute, void* ptr, vx_size size)
{
    return query(conv, attribute, ptr, size);
}

VX_API vx_status vxSetConvolutionAttribute(vx_convolution conv, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(conv, attribute, ptr, size);
}

VX_API vx_status vxCopyConvolutionCoefficients(vx_convolution handle, void* user_ptr, vx_enum usage, vx_enum)
{
    // copyBlock refuses a null pointer and any usage other than plain reading or writing.
    return with(handle, [&](Convolution& convolution) { return copyBlock(convolution.storage, user_ptr, usage); });
}

/// Without an array there is nothing to do.
static vx_status access(vx_convolution conv, vx_int16* array, vx_enum usage)
{
    // Without an array, endAccess still resolves the handle, so a bad one gives
    // VX_ERROR_INVALID_REFERENCE and not success.
    return array ? vxCopyConvolutionCoefficients(conv, array, usage, VX_MEMORY_TYPE_HOST) : endAccess(conv);
}

VX_EXPORT vx_status vxAccessConvolutionCoefficients(vx_convolution conv, vx_int16* array)
{
    return access(conv, array, VX_READ_ONLY);
}

VX_EXPORT vx_status vxCommitConvolutionCoefficients(vx_convolution conv, vx_int16* array)
{
    return access(conv, array, VX_WRITE_ONLY);
}
