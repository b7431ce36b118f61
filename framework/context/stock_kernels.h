// The built-in kernels.
#pragma once
#include "framework/context/kernel_registry.h"

/// How other code describes a kernel whose work is a function with the signature of the API.
struct vx_param_description_t {
    vx_enum direction, data_type, state;
};
struct vx_kernel_description_t {
    vx_enum enumeration;
    vx_char name[VX_MAX_KERNEL_NAME];
    vx_kernel_f function;
    const vx_param_description_t* parameters;
    vx_uint32 numParams;
    vx_kernel_validate_f validate; // not used
    vx_kernel_input_validate_f input_validate;
    vx_kernel_output_validate_f output_validate;
    vx_kernel_initialize_f initialize;
    vx_kernel_deinitialize_f deinitialize;
};

namespace tvk::openvx {

/// Adds all built-in kernels.
void addStockKernels(Context& context);

} // namespace tvk::openvx
