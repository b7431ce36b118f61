// The exported functions of tensors.
#include "framework/data/tensor.h"
#include "api/frame.h"

using namespace tvk::openvx;

VX_API vx_tensor vxCreateTensor(vx_context context, vx_size number_of_dims, const vx_size* dims, vx_enum data_type,
                                vx_int8 fixed_point_position)
{
    return create<vx_tensor>(context, number_of_dims, dims, data_type, fixed_point_position);
}

VX_API vx_status vxReleaseTensor(vx_tensor* tensor) { return release(tensor); }

VX_API vx_status vxQueryTensor(vx_tensor tensor, vx_enum attribute, void* ptr, vx_size size)
{
    return query(tensor, attribute, ptr, size);
}

VX_API vx_status vxCopyTensorPatch(vx_tensor handle, vx_size number_of_dims, const vx_size* view_start, const vx_size* view_end,
                                   const vx_size* user_stride, void* user_ptr, vx_enum usage, vx_enum)
{
    return with(handle, [&](Tensor& tensor) {
        return tensor.copyPatch(number_of_dims, view_start, view_end, user_stride, user_ptr, usage);
    });
}
