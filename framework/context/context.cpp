#include "framework/context/context.h"
#include "framework/base/exception.h"

namespace tvk::openvx {

Context::Context(std::size_t cpuThreads, bool useGpu, bool useDsp)
    : Reference(this, vxType), runners(cpuThreads == SIZE_MAX ? graph::processCpus() : cpuThreads, useGpu, useDsp)
{
    for (vx_status status = VX_FAILURE; status >= VX_STATUS_MIN; --status) errors.emplace_back(this, status);
}

Context::~Context() { store.clear(); }

bool Context::mayEnd() const
{
    if (runners.runsCaller()) throw Exception(VX_FAILURE, "Context: released by a node");
    return Reference::mayEnd();
}

Error* Context::getErrorObject(vx_status status)
{
    return status < VX_SUCCESS && status >= VX_STATUS_MIN ? &errors[std::size_t(VX_FAILURE - status)] : nullptr;
}

} // namespace tvk::openvx
