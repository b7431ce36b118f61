#include "framework/context/context.h"

namespace tvk::openvx {

Context::Context() : Reference(this, vxType)
{
    for (vx_status status = VX_FAILURE; status >= VX_STATUS_MIN; --status) errors.emplace_back(this, status);
}

Context::~Context() { store.clear(); }

Error* Context::getErrorObject(vx_status status)
{
    return status < VX_SUCCESS && status >= VX_STATUS_MIN ? &errors[std::size_t(VX_FAILURE - status)] : nullptr;
}

} // namespace tvk::openvx
