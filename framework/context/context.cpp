#include "framework/context/context.h"
#include "framework/base/exception.h"
#include "framework/context/stock_kernels.h"
#include "platform/lasting.h"
#include <mutex>
#include <utility>

namespace tvk::openvx {

namespace {

/// The contexts that live, as a list that leads through them.
struct Living {
    std::mutex mutex;
    Context* first = nullptr;
    u64 lastNumber = 0;
};
Lasting<Living> living;

} // namespace

bool Context::isAlive(u64 number) noexcept
{
    std::lock_guard lock(living.value.mutex);
    const Context* context = living.value.first;
    while (context && context->number_ != number) context = context->nextLiving_;
    return context;
}

void Context::beginLife() noexcept
{
    std::lock_guard lock(living.value.mutex);
    number_ = ++living.value.lastNumber;
    nextLiving_ = std::exchange(living.value.first, this);
}

void Context::endLife() noexcept
{
    std::lock_guard lock(living.value.mutex);
    Context** place = &living.value.first;
    while (*place != this) place = &(*place)->nextLiving_;
    *place = nextLiving_;
}

Context::Context(std::size_t cpuThreads, bool useGpu, bool useDsp)
    : Reference(this, vxType), runners(cpuThreads == SIZE_MAX ? graph::processCpus() : cpuThreads, useGpu, useDsp)
{
    for (vx_status status = VX_FAILURE; status >= VX_STATUS_MIN; --status) errors.emplace_back(this, status);
    beginLife();
}

std::unique_ptr<Context> Context::createContext(std::size_t cpuThreads, bool useGpu, bool useDsp)
{
    auto context = std::make_unique<Context>(cpuThreads, useGpu, useDsp);
    addStockKernels(*context);
    return context;
}

Context::~Context()
{
    waitUntilIdle();
    endLife();
    store.clear();
}

/// Waits here, where the handle still works: the last runs may need it.
bool Context::mayEnd() const
{
    if (runners.awaitCaller()) throw Exception(VX_FAILURE, "Context: released by a node");
    if (ContextCall::takeOverRelease(*this)) return false;
    waitUntilIdle();
    return true;
}

void Context::waitUntilIdle() const
{
    calls.waitUntilNone();
    do runners.waitUntilIdle();
    while (calls.waitUntilNone()); // calls start runs, and runs make calls
}

Error* Context::getErrorObject(vx_status status)
{
    return status < VX_SUCCESS && status >= VX_STATUS_MIN ? &errors[std::size_t(VX_FAILURE - status)] : nullptr;
}

// ---- Attributes ------------------------------------------------------------------------------

static constexpr Attribute table[] = {
    attribute<&Context::vendor>(VX_CONTEXT_VENDOR_ID),
    attribute<&Context::version>(VX_CONTEXT_VERSION),
    attribute<&Context::kernelCount>(VX_CONTEXT_UNIQUE_KERNELS),
    attribute<&Context::kernelCount>(VX_CONTEXT_MODULES),
    attribute<&Context::objectCount>(VX_CONTEXT_REFERENCES),
    attribute<&Context::extensionsSize>(VX_CONTEXT_EXTENSIONS_SIZE),
    attribute<&Context::maxConvolution>(VX_CONTEXT_CONVOLUTION_MAX_DIMENSION),
    attribute<&Context::maxOpticalFlowWindow>(VX_CONTEXT_OPTICAL_FLOW_MAX_WINDOW_DIMENSION),
    setting<&Context::immediateBorder, nullptr, &Context::setImmediateBorder>(VX_CONTEXT_IMMEDIATE_BORDER),
    attribute<&Context::borderPolicy>(VX_CONTEXT_IMMEDIATE_BORDER_POLICY),
    attribute<&Context::maxTensorDimensions>(VX_CONTEXT_MAX_TENSOR_DIMS),
};

static vx_status copyText(std::string_view text, void* to, vx_size size)
{
    if (!to || size <= text.size()) return VX_ERROR_INVALID_PARAMETERS;
    std::memcpy(to, text.data(), text.size() + 1);
    return VX_SUCCESS;
}

vx_status Context::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    switch (attribute) {
    case VX_CONTEXT_IMPLEMENTATION: return copyText("Ondrel Technologies, Inc. OpenVX 1.2", to, size);
    case VX_CONTEXT_EXTENSIONS: return copyText("", to, size);
    case VX_CONTEXT_UNIQUE_KERNEL_TABLE: {
        const std::vector<vx_kernel_info_t> list = kernels.list();
        const Attribute row{attribute, u32(list.size() * sizeof list[0]), alignof(vx_kernel_info_t)};
        if (!fits(row, to, size)) return VX_ERROR_INVALID_PARAMETERS;
        std::copy(list.begin(), list.end(), static_cast<vx_kernel_info_t*>(to));
        return VX_SUCCESS;
    }
    }
    return readAttribute(table, *this, attribute, to, size);
}

vx_status Context::setAttribute(vx_enum attribute, const void* from, vx_size size)
{
    return openvx::setAttribute(table, *this, attribute, from, size);
}

bool Context::setImmediateBorder(const vx_border_t& border)
{
    if (border.mode < VX_BORDER_UNDEFINED || border.mode > VX_BORDER_REPLICATE) return false;
    immediateBorder = border;
    return true;
}

} // namespace tvk::openvx
