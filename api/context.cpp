// The exported functions that create contexts and set them up.
#include "api/frame.h"
#include "api/targets.h"
#include <cstdarg>
#include <cstdio>

using namespace tvk::openvx;

// Creates and releases contexts and changes what a context keeps for the objects made in it: the
// target of immediate calls, the log, and the registries of user structs and kernel ids. Functions
// that take a plain reference reach the log through its context pointer. Failures come back as a
// status where there is one; the others return a null handle or VX_TYPE_INVALID, or nothing at
// all.
VX_API vx_context vxCreateContext()
{
    Context* made = nullptr;
    // No context exists yet whose error object could be handed out, as create does for other
    // objects. The status is therefore dropped, and a failure shows only in made staying null.
    statusOf([&] {
        made = Context::createContext().release();
        return VX_SUCCESS;
    });
    return handleOf<vx_context>(made);
}

VX_API vx_status vxReleaseContext(vx_context* context) { return release(context); }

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
    static constexpr TargetName names[] = {
        {"cpu", TargetMask::cpu}, {"dsp", TargetMask::dsp}, {"gpu", TargetMask::gpu}, {"ref", TargetMask::reference}};
    return with(handle, [&](Context& context) {
        // If targetMaskFor throws, the assignment doesn't take place and the earlier target stays
        // in force.
        context.immediateTarget = targetMaskFor(target_enum, target_string, names, TargetMask::anyRunner);
        return VX_SUCCESS;
    });
}

// ---- Messages and directives -----------------------------------------------------------------

VX_API vx_status vxDirective(vx_reference handle, vx_enum directive)
{
    return with(handle, [&](Reference& reference) {
        switch (directive) {
        case VX_DIRECTIVE_DISABLE_LOGGING:
        case VX_DIRECTIVE_ENABLE_LOGGING:
            // The switch belongs to the context, so it acts on the log of all its objects,
            // whichever reference was passed.
            reference.context->log.enable(directive == VX_DIRECTIVE_ENABLE_LOGGING);
            return VX_SUCCESS;
        case VX_DIRECTIVE_DISABLE_PERFORMANCE:
        case VX_DIRECTIVE_ENABLE_PERFORMANCE: return VX_SUCCESS; // graphs always measure their time
        }
        return VX_ERROR_NOT_SUPPORTED;
    });
}

VX_EXPORT vx_status vxDirective(vx_context context, vx_reference reference, vx_int32 directive)
{
    // The second reference is only checked. The directive itself goes to the context, by way of
    // the overload for references.
    if (!object(context) || !object(reference)) return VX_ERROR_INVALID_REFERENCE;
    return vxDirective(reinterpret_cast<vx_reference>(context), directive);
}

VX_EXPORT vx_status vxHint(vx_context, vx_reference, vx_int32) { return VX_ERROR_NOT_IMPLEMENTED; }

VX_API void vxRegisterLogCallback(vx_context handle, vx_log_callback_f callback, vx_bool reentrant)
{
    with(handle, [&](Context& context) {
        context.log.setReceiver(callback, reentrant);
        return VX_SUCCESS;
    });
}

VX_API void vxAddLogEntry(vx_reference handle, vx_status status, const char* message, ...)
{
    // A null format must not reach vsnprintf, where it would be undefined behaviour.
    if (!message) return;
    char text[VX_MAX_LOG_MESSAGE_LEN] = {};
    std::va_list arguments;
    va_start(arguments, message);
    // Longer messages are cut: at most VX_MAX_LOG_MESSAGE_LEN - 1 characters and the closing null
    // fit. The text is formatted before the handle is looked at, so the arguments have to match
    // the format even if the handle turns out bad.
    std::vsnprintf(text, sizeof text, message, arguments);
    va_end(arguments);
    with(handle, [&](Reference& reference) {
        reference.context->log.write(reference, status, text);
        return VX_SUCCESS;
    });
}

// ---- Identifiers -----------------------------------------------------------------------------

VX_API vx_enum vxRegisterUserStruct(vx_context handle, vx_size size)
{
    // Stays the answer if the handle is bad or add throws, because the status of with is dropped.
    vx_enum type = VX_TYPE_INVALID;
    with(handle, [&](Context& context) {
        type = context.userStructs.add(size);
        return VX_SUCCESS;
    });
    return type;
}

VX_API vx_status vxAllocateUserKernelId(vx_context handle, vx_enum* pKernelEnumId)
{
    return with(handle, [&](Context& context) -> vx_status {
        // A null pointer is answered before the registry is asked, so it uses up no id.
        return pKernelEnumId ? context.kernels.allocateKernelId(pKernelEnumId) : VX_ERROR_NO_RESOURCES;
    });
}

VX_API vx_status vxAllocateUserKernelLibraryId(vx_context handle, vx_enum* pLibraryId)
{
    return with(handle, [&](Context& context) -> vx_status {
        return pLibraryId ? context.kernels.allocateLibraryId(pLibraryId) : VX_ERROR_NO_RESOURCES;
    });
}
