/*
 * Builds kernels from three sources, answers queries about them and runs them on the objects of a
 * node. Built-in kernels and those with a ready list of specs are finalized from the start. A
 * program's kernel starts with empty slots, which addParameter() fills one by one until finalize()
 * accepts the whole. In each case specs and parameters have the same length and share their
 * indices. run() hides the difference between a built-in record and a plain function, and turns a
 * bad status into an exception.
 */
#include "framework/graph/kernel.h"
#include "framework/base/report.h"
#include "framework/graph/node.h"

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Kernel::parameterCount>(VX_KERNEL_PARAMETERS),
    attribute<&Kernel::enumeration>(VX_KERNEL_ENUM),
    setting<&Kernel::localDataSize>(VX_KERNEL_LOCAL_DATA_SIZE),
    setting<&Kernel::localData>(VX_KERNEL_LOCAL_DATA_PTR),
};

// Position and index must agree, because both lists are accessed by index later. Specs with the
// indices 0 and 2 throw at the second one, where 1 is expected.
static std::vector<KernelParameterSpec> checked(std::span<const KernelParameterSpec> specs)
{
    for (std::size_t i = 0; i < specs.size(); ++i)
        if (specs[i].index != i) throw std::runtime_error("Kernel::convert() : index error in kernel param spec");
    return {specs.begin(), specs.end()};
}

// It hands the stem back so that the check can run inside an initializer list, before the stem is
// copied.
static const KernelStem& checked(const KernelStem& stem, vx_kernel_f function)
{
    Kernel::checkName(stem.name);
    if (!function) throw std::runtime_error("Kernel: kernel has no kernel function");
    return stem;
}

// The record is kept by address, so it has to outlive the kernel. makeParameters() gets the member
// specs, which is declared before parameters and therefore filled by then.
Kernel::Kernel(Context* context, const StockKernelNative& record)
    : Reference(context, vxType), stem{.name = std::string(record.name), .enumeration = record.enumeration}, record(&record),
      function(nullptr), isUserKernel(false), isFinalized(true), specs(checked(record.parameterTable())),
      parameters(makeParameters(*this, specs))
{
}

Kernel::Kernel(Context* context, const KernelStem& stem, std::span<const KernelParameterSpec> specs, vx_kernel_f function)
    : Reference(context, vxType), stem(checked(stem, function)), record(nullptr), function(function), isUserKernel(false),
      isFinalized(true), specs(checked(specs)), parameters(makeParameters(*this, specs))
{
}

// Both lists get their full size at once: specs marked notAdded, and null parameters.
Kernel::Kernel(Context* context, const KernelStem& stem, u32 parameterCount, vx_kernel_f function)
    : Reference(context, vxType), stem(checked(stem, function)), record(nullptr), function(function), isUserKernel(true),
      isFinalized(false), specs(parameterCount, {notAdded, VX_INPUT, VX_TYPE_SCALAR}), parameters(parameterCount)
{
}

Kernel::~Kernel()
{
    for (Parameter* parameter : parameters) {
        // A slot stays null when the program never added that parameter.
        if (!parameter) continue;
        if (parameter->value) {
            report(ANDROID_LOG_WARN, "Warning: Kernel::dtor : user set value ref of a parameter in kernel");
            parameter->bind(nullptr);
        }
        letGo(*parameter);
    }
}

void Kernel::unlink()
{
    for (Parameter* parameter : parameters)
        if (parameter) orphan(*parameter);
    parameters.clear();
}

void Kernel::checkName(std::string_view name)
{
    if (name.empty() || name.size() >= VX_MAX_KERNEL_NAME)
        throw std::runtime_error("kernel name invalid: " + std::string(name));
}

vx_status Kernel::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    if (attribute != VX_KERNEL_NAME) return readAttribute(table, *this, attribute, to, size);
    // The terminating zero needs room too: a name of 5 characters takes a size of at least 6.
    if (!to || size <= stem.name.size()) return VX_ERROR_INVALID_PARAMETERS;
    std::memcpy(to, stem.name.c_str(), stem.name.size() + 1);
    return VX_SUCCESS;
}

vx_status Kernel::setAttribute(vx_enum attribute, const void* from, vx_size size)
{
    return openvx::setAttribute(table, *this, attribute, from, size);
}

bool Kernel::mayEnd() const
{
    if (!owner) return true;
    report(ANDROID_LOG_WARN, "Warning: Context::releaseObject() : user wants to delete stock kernel %s, prevented.",
           stem.name.c_str());
    return false;
}

vx_status Kernel::addParameter(const KernelParameterSpec& spec)
{
    if (!isUserKernel) return VX_ERROR_INVALID_REFERENCE;
    // The range is checked before the slot is read, and a slot can be filled only once. As
    // finalize() demands that all are filled, nothing can be added after it has succeeded.
    if (spec.index >= specs.size() || specs[spec.index].index != notAdded) return VX_ERROR_INVALID_PARAMETERS;
    // The parameter is made before the spec is stored, so if making it throws, the slot still
    // counts as not added.
    parameters[spec.index] = makeParameters(*this, {&spec, 1}).front();
    specs[spec.index] = spec;
    return VX_SUCCESS;
}

vx_status Kernel::finalize()
{
    if (!isUserKernel) return VX_ERROR_INVALID_REFERENCE;
    for (const KernelParameterSpec& spec : specs)
        if (spec.index == notAdded) return VX_ERROR_INVALID_PARAMETERS;
    // Set last, since other threads take this flag as the sign that the specs and parameters are
    // complete.
    isFinalized = true;
    return VX_SUCCESS;
}

void Kernel::run(const Node& node, contextMode mode, std::span<Reference* const> objects) const
{
    if (record) return runNode(*record, mode, Arguments(objects, node.border));
    const vx_status status = function(handleOf<vx_node>(&node), handlesOf(objects.data()), u32(objects.size()));
    if (status != VX_SUCCESS)
        throw Exception(status, isUserKernel ? "OpenVX user kernel function execution error"
                                             : "OpenVX kernel function execution error");
}

} // namespace tvk::openvx
