// The exported functions of delays.
#include "framework/graph/delay.h"
#include "api/frame.h"

using namespace tvk::openvx;

// Creates delays, hands out the references in their slots by index, and ages them, either at once
// or through a graph that they are registered with.
VX_API vx_delay vxCreateDelay(vx_context context, vx_reference exemplar, vx_size num_slots)
{
    // An exemplar handle with no live object behind it reaches the constructor as null.
    return create<vx_delay>(context, object(exemplar), num_slots);
}

VX_API vx_status vxReleaseDelay(vx_delay* delay) { return release(delay); }

VX_API vx_status vxQueryDelay(vx_delay delay, vx_enum attribute, void* ptr, vx_size size)
{
    return query(delay, attribute, ptr, size);
}

VX_API vx_reference vxGetReferenceFromDelay(vx_delay handle, vx_int32 index)
{
    const Delay* const delay = object(handle);
    return delay ? handleOf(delay->getTap(index)) : nullptr;
}

VX_API vx_status vxAgeDelay(vx_delay handle)
{
    return with(handle, [](Delay& delay) {
        delay.age();
        return VX_SUCCESS;
    });
}

VX_API vx_status vxRegisterAutoAging(vx_graph graphHandle, vx_delay delayHandle)
{
    Delay* const delay = object(delayHandle);
    // with checks only the graph's handle, so the delay has to be checked before the lambda
    // dereferences it.
    if (!delay) return VX_ERROR_INVALID_REFERENCE;
    return with(graphHandle, [&](Graph& graph) { return graph.ageAutomatically(*delay); });
}
