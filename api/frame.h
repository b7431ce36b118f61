// What every exported function needs: the object behind a handle, and a status or an error object for every failure. With
// it, a function states only its own work.
#pragma once
#include "VX/vx_compatibility.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/data/data_object.h"
#include "framework/graph/graph.h"

namespace tvk::openvx {

struct Array;
struct Convolution;
struct Delay;
struct Distribution;
struct Image;
struct Kernel;
struct Lut;
struct Matrix;
struct Node;
struct ObjectArray;
struct Parameter;
struct Pyramid;
struct Remap;
struct Scalar;
struct Tensor;
struct Threshold;

/// The class behind a handle.
template <class Handle> struct Behind;
// clang-format off
template <> struct Behind<vx_reference>    { using Object = Reference; };
template <> struct Behind<vx_context>      { using Object = Context; };
template <> struct Behind<vx_graph>        { using Object = Graph; };
template <> struct Behind<vx_node>         { using Object = Node; };
template <> struct Behind<vx_kernel>       { using Object = Kernel; };
template <> struct Behind<vx_parameter>    { using Object = Parameter; };
template <> struct Behind<vx_delay>        { using Object = Delay; };
template <> struct Behind<vx_lut>          { using Object = Lut; };
template <> struct Behind<vx_distribution> { using Object = Distribution; };
template <> struct Behind<vx_pyramid>      { using Object = Pyramid; };
template <> struct Behind<vx_threshold>    { using Object = Threshold; };
template <> struct Behind<vx_matrix>       { using Object = Matrix; };
template <> struct Behind<vx_convolution>  { using Object = Convolution; };
template <> struct Behind<vx_scalar>       { using Object = Scalar; };
template <> struct Behind<vx_array>        { using Object = Array; };
template <> struct Behind<vx_image>        { using Object = Image; };
template <> struct Behind<vx_remap>        { using Object = Remap; };
template <> struct Behind<vx_object_array> { using Object = ObjectArray; };
template <> struct Behind<vx_tensor>       { using Object = Tensor; };
// clang-format on

/// The object behind a handle; null for a null, damaged or foreign one.
template <class Handle> auto* object(Handle handle) noexcept
{
    auto* reference = reinterpret_cast<Reference*>(handle);
    return as<typename Behind<Handle>::Object>(reference && reference->magic == Reference::liveMagic ? reference : nullptr);
}

/// Does work on the object behind a handle.
template <class Handle, class Work> vx_status with(Handle handle, Work work) noexcept
{
    auto* found = object(handle);
    if (!found) return VX_ERROR_INVALID_REFERENCE;
    // Calls for references of any kind don't reach the memory, and a log receiver may end the object.
    const CallOnObject call(std::is_same_v<Handle, vx_reference> ? nullptr : found);
    return statusOf([&] { return work(*found); });
}

template <class Handle> vx_status query(Handle handle, vx_enum attribute, void* to, vx_size size) noexcept
{
    return with(handle, [&](const auto& object) { return object.getAttribute(attribute, to, size); });
}

template <class Handle> vx_status set(Handle handle, vx_enum attribute, const void* from, vx_size size) noexcept
{
    return with(handle, [&](auto& object) { return object.setAttribute(attribute, from, size); });
}

/// Gives the caller's reference back and clears its handle.
template <class Handle> vx_status release(Handle* handle) noexcept
{
    auto* const found = handle ? object(*handle) : nullptr;
    if (!found) return VX_ERROR_INVALID_REFERENCE;
    // Not by `with`, which would still take its call off the object that may have ended here.
    const vx_status status = statusOf([&] {
        releaseObject(*found);
        return VX_SUCCESS;
    });
    if (status == VX_SUCCESS) *handle = nullptr;
    return status;
}

/// Hands an object out, with a reference for the caller.
template <class Handle> Handle retained(Reference* found) noexcept
{
    if (found) retain(*found);
    return handleOf<Handle>(found);
}

/// Hands out what a lookup has found. Its count is the caller's from now on.
template <class Handle, class T> Handle handOut(Held<T> found) noexcept
{
    T* const object = found.release();
    if (object) unuse(*object);
    return handleOf<Handle>(object);
}

/// Binds the object behind a handle, or none.
vx_status bind(Parameter& parameter, vx_reference value);

/// Makes an object for a context, or a virtual one for a graph, which keeps a reference of its own. The constructor takes
/// the owner and the arguments. A failure gives the context's error object; a bad owner, null.
template <class Handle, class Owner, class... Arguments> Handle create(Owner ownerHandle, Arguments... arguments) noexcept
{
    constexpr bool isVirtual = std::is_same_v<Owner, vx_graph>;
    auto* owner = object(ownerHandle);
    if (!owner) return nullptr;
    Reference* made = nullptr;
    const vx_status status = statusOf([&] {
        auto fresh = std::make_unique<typename Behind<Handle>::Object>(owner, arguments...);
        if constexpr (isVirtual) owner->addVirtual(*fresh); // the last that can fail
        made = &owner->context->enrol(std::move(fresh));
        return VX_SUCCESS;
    });
    return handleOf<Handle>(made ? made : owner->context->getErrorObject(status));
}

} // namespace tvk::openvx
