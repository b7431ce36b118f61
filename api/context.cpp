// The exported functions that create contexts and set them up.
#include "api/frame.h"
#include "api/targets.h"

using namespace tvk::openvx;

VX_API vx_context vxCreateContext()
{
    Context* made = nullptr;
    statusOf([&] { return made = std::make_unique<Context>().release(), VX_SUCCESS; });
    return handleOf<vx_context>(made);
}

VX_API vx_status vxReleaseContext(vx_context* context)
{
    return release(context);
}

VX_API vx_context vxGetContext(vx_reference handle)
{
    const Reference* const reference = object(handle);
    return reference ? handleOf<vx_context>(reference->context) : nullptr;
}

VX_API vx_status vxQueryContext(vx_context context, vx_enum attribute, void* ptr, vx_size size)
{
    return query(context, attribute, ptr, size);
}

VX_API vx_status vxSetContextAttribute(vx_context context, vx_enum attribute, const void* ptr, vx_size size)
{
    return set(context, attribute, ptr, size);
}

VX_API vx_status vxSetImmediateModeTarget(vx_context handle, vx_enum target_enum, const char* target_string)
{
    return with(handle, [&](Context& context) {
        context.immediateTarget = runnersFor(target_enum, target_string, {{"cpu", 1}, {"dsp", 4}, {"gpu", 2}, {"ref", 0x200}}, 7);
        return VX_SUCCESS;
    });
}

VX_API vx_enum vxRegisterUserStruct(vx_context handle, vx_size size)
{
    vx_enum type = VX_TYPE_INVALID;
    with(handle, [&](Context& context) { return type = context.userStructs.add(size), VX_SUCCESS; });
    return type;
}
