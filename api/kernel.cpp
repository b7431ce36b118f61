// The exported functions of kernels: finding them, and making some of one's own.
#include "framework/graph/kernel.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Looks kernels up in the context's collection, and lets a program add kernels of its own to that
// collection or take them out. A user kernel passes through a fixed order of calls: addKernel
// builds it and hands back a handle, each parameter is then described by index, and finalizing
// completes it. The two exported add functions differ only in the validators they put into the
// stem. The module functions put one built-in test kernel into the same collection, whose name
// then serves as the sign that the module is loaded.
VX_API vx_kernel vxGetKernelByName(vx_context handle, const vx_char* name)
{
    const Context* const context = object(handle);
    // A null name is searched as an empty one, since a string_view can't be made from a null
    // pointer. Longer names are cut to VX_MAX_KERNEL_NAME - 1 characters, the most that fit a
    // buffer of that size with its terminator.
    const std::string_view asked = std::string_view(name ? name : "").substr(0, VX_MAX_KERNEL_NAME - 1);
    return context ? handOut<vx_kernel>(context->kernels.find(asked)) : nullptr;
}

VX_API vx_kernel vxGetKernelByEnum(vx_context handle, vx_enum kernel)
{
    const Context* const context = object(handle);
    return context ? handOut<vx_kernel>(context->kernels.find(kernel)) : nullptr;
}

VX_API vx_status vxReleaseKernel(vx_kernel* kernel) { return release(kernel); }

VX_API vx_status vxQueryKernel(vx_kernel kernel, vx_enum attribute, void* ptr, vx_size size)
{
    return query(kernel, attribute, ptr, size);
}

VX_API vx_status vxSetKernelAttribute(vx_kernel kernel, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(kernel, attribute, ptr, size);
}

// ---- Kernels of a program --------------------------------------------------------------------

/// Null for every failure, with a null name among them.
static vx_kernel addKernel(vx_context handle, const vx_char* name, KernelStem stem, vx_uint32 parameters, vx_kernel_f function)
{
    // Stays null when the lambda returns early, so the status of the call below can be dropped:
    // the null pointer alone carries the failure.
    Kernel* added = nullptr;
    with(handle, [&](Context& context) {
        if (!name) return VX_ERROR_INVALID_PARAMETERS;
        // The stem is this function's own copy. Both callers leave the name out of it, so it is
        // filled in only once it is known not to be null.
        stem.name = name;
        auto kernel = std::make_unique<Kernel>(&context, stem, parameters, function);
        retain(*kernel); // the caller's, before another thread can find and remove it
        // The collection owns the kernel from here on and the unique_ptr is empty, so the address
        // has to come from the reference that add returns.
        added = &context.kernels.add(std::move(kernel));
        return VX_SUCCESS;
    });
    return handleOf<vx_kernel>(added);
}

VX_API vx_kernel vxAddUserKernel(vx_context context, const vx_char name[], vx_enum enumeration, vx_kernel_f func_ptr,
                                 vx_uint32 numParams, vx_kernel_validate_f validate, vx_kernel_initialize_f init,
                                 vx_kernel_deinitialize_f deinit)
{
    // The separate input and output validators keep their defaults, as this kind of kernel has one
    // validator for all its parameters.
    const KernelStem stem = {.enumeration = enumeration, .initialize = init, .deinitialize = deinit, .validate = validate};
    return addKernel(context, name, stem, numParams, func_ptr);
}

VX_API vx_kernel vxAddKernel(vx_context context, const vx_char name[], vx_enum enumeration, vx_kernel_f func_ptr,
                             vx_uint32 numParams, vx_kernel_input_validate_f input, vx_kernel_output_validate_f output,
                             vx_kernel_initialize_f init, vx_kernel_deinitialize_f deinit)
{
    // The reverse of vxAddUserKernel: the two separate validators are set and the common one keeps
    // its default.
    const KernelStem stem = {.enumeration = enumeration,
                             .inputValidator = input,
                             .outputValidator = output,
                             .initialize = init,
                             .deinitialize = deinit};
    return addKernel(context, name, stem, numParams, func_ptr);
}

VX_API vx_status vxAddParameterToKernel(vx_kernel handle, vx_uint32 index, vx_enum dir, vx_enum data_type, vx_enum state)
{
    return with(handle, [&](Kernel& kernel) -> vx_status {
        if (data_type == VX_TYPE_DELAY && dir != VX_INPUT) return VX_ERROR_INVALID_PARAMETERS;
        // The casts are spelled out because braces reject a narrowing conversion from the signed
        // vx_enum.
        return kernel.addParameter({index, u32(dir), u32(data_type), 0, u32(state)});
    });
}

VX_API vx_status vxFinalizeKernel(vx_kernel handle)
{
    return with(handle, [](Kernel& kernel) { return kernel.finalize(); });
}

VX_API vx_status vxRemoveKernel(vx_kernel handle)
{
    return with(handle, [](Kernel& kernel) -> vx_status {
        return kernel.context->kernels.remove(kernel) ? VX_SUCCESS : VX_ERROR_INVALID_PARAMETERS;
    });
}

// ---- Modules of kernels ----------------------------------------------------------------------

static constexpr std::string_view testModule = "test-testmodule";
static constexpr char testKernel[] = "org.khronos.test.testmodule";
// Number 255 of library 0 under the vendor VX_ID_MAX.
static constexpr vx_enum testKernelNumber = VX_KERNEL_BASE(VX_ID_MAX, 0) + 0xFF;

static vx_status doNothing(vx_node, const vx_reference*, vx_uint32) { return VX_SUCCESS; }

VX_API vx_status vxLoadKernels(vx_context handle, const vx_char* module)
{
    // Null has to be refused before the string_view is made, which would read through the pointer.
    if (!module) return VX_FAILURE;
    const std::string_view name = module;
    if (name == "openvx-extras" || name == "openvx-debug") return VX_SUCCESS; // they hold nothing
    if (name != testModule) return VX_ERROR_NOT_IMPLEMENTED;
    return with(handle, [](Context& context) {
        // The status is kept instead of returned at once, so that a failed attempt can still count
        // as success when the kernel is found below.
        const vx_status status = statusOf([&] {
            // Complete before other threads can find it, or remove it again.
            auto kernel = std::make_unique<Kernel>(&context, KernelStem{.name = testKernel, .enumeration = testKernelNumber},
                                                   2u, doNothing);
            // Indices 0 and 1 match the count of 2 given to the constructor.
            kernel->addParameter({0, VX_INPUT, VX_TYPE_ARRAY});
            kernel->addParameter({1, VX_OUTPUT, VX_TYPE_ARRAY});
            kernel->finalize();
            context.kernels.add(std::move(kernel));
            return VX_SUCCESS;
        });
        return status == VX_SUCCESS || context.kernels.find(testKernel) ? VX_SUCCESS : VX_FAILURE; // it may be loaded already
    });
}

VX_API vx_status vxUnloadKernels(vx_context handle, const vx_char* module)
{
    // The null check must come first, as the comparison reads the characters. The two modules that
    // hold nothing fail here like unknown ones, because there is no kernel to take out.
    if (!module || module != testModule) return VX_FAILURE;
    Context* const context = object(handle);
    // Without a context the kernel is null too, so the test of the kernel below also guards the
    // use of the context.
    const Held<Kernel> kernel = context ? context->kernels.find(testKernel) : nullptr;
    return kernel && context->kernels.remove(*kernel) ? VX_SUCCESS : VX_FAILURE;
}
