/*
 * Carries out what a graph needs from a built-in kernel, driven by the kernel's record. At
 * verification, inputs are checked against the parameter table and then by the kernel's own
 * function, and outputs are described by layering table and kernel rules over the object as
 * created. Both steps report a status. At run time, failures of the kernel, whether returned,
 * thrown as a refusal or seen as a lack of memory, become one exception that bears the kernel's
 * name.
 */
#include "framework/graph/kernel_record.h"
#include "framework/base/clock.h"
#include "framework/data/array.h"
#include "framework/data/image.h"
#include "framework/data/lut.h"
#include "framework/data/matrix.h"
#include "framework/data/pyramid.h"
#include "framework/data/tensor.h"
#include "vision/core/scratch.h"
#include <algorithm>
#include <cstdio>
#include <string>

namespace tvk::openvx {

// The exception keeps the pointer, which runNode reads after the kernel's stack is gone, so the
// text has to outlive the throw.
void refuse(vx_status status, const char* reason) { throw Refusal(status, reason); }

Border borderOf(const vx_border_t& border)
{
    const bool known = border.mode == VX_BORDER_CONSTANT || border.mode == VX_BORDER_REPLICATE;
    // The distance from VX_BORDER_UNDEFINED, 1 for constant and 2 for replicate, is used as the
    // zelBorderType, so both enumerations must keep the same order.
    return {known ? zelBorderType(border.mode - VX_BORDER_UNDEFINED) : ZELVI_BORDER_UNDEFINED, border.constant_value.U8};
}

std::span<const KernelParameterSpec> StockKernelNative::parameterTable() const
{
    // Entries that a record leaves out are zero-filled, so a kernel with 3 parameters yields a
    // span of 3; a full table has no end mark and yields all 15.
    const auto isEnd = [](const KernelParameterSpec& parameter) { return parameter.dataType == 0; };
    return {std::begin(parameters), std::find_if(std::begin(parameters), std::end(parameters), isEnd)};
}

static bool isPacked(const Image& image, u32 format)
{
    // The format alone isn't enough: one-byte pixels that lie 2 bytes apart are turned down.
    return image.format == format && image.planes[0].strideX == s64(pixelSize(format));
}

bool holds(const Reference& object, u32 element)
{
    switch (object.type) {
    case VX_TYPE_LUT: return static_cast<const Lut&>(object).dataType == element;
    case VX_TYPE_MATRIX: return static_cast<const Matrix&>(object).dataType == element;
    case VX_TYPE_SCALAR: return static_cast<const Scalar&>(object).dataType == element;
    case VX_TYPE_ARRAY: return static_cast<const Array&>(object).itemType == element;
    case VX_TYPE_TENSOR: return static_cast<const Tensor&>(object).dataType == element;
    case VX_TYPE_IMAGE: return isPacked(static_cast<const Image&>(object), element);
    case VX_TYPE_PYRAMID: return static_cast<const Pyramid&>(object).format == element;
    }
    // An element given in the table for any other type of object makes checkNodeInputs refuse that
    // input.
    return false;
}

// ---- What a graph asks of a kernel -----------------------------------------------------------

vx_status checkNodeInputs(const StockKernelNative& kernel, const Arguments& arguments) noexcept
{
    return statusOf([&] {
        for (const KernelParameterSpec& parameter : kernel.parameterTable()) {
            const Reference* object = arguments.find<Reference>(parameter.index);
            // Parameters that are both read and written are checked like inputs.
            if (parameter.direction == VX_OUTPUT || (!object && parameter.state == VX_PARAMETER_STATE_OPTIONAL)) continue;
            if (!object || (parameter.element && !holds(*object, parameter.element))) return VX_ERROR_INVALID_PARAMETERS;
        }
        if (!kernel.checkInputs) return VX_SUCCESS;
        try {
            kernel.checkInputs(arguments);
        } catch (const Arguments::HiddenValue&) {
        }
        return VX_SUCCESS;
    });
}

constexpr vx_size defaultArrayCapacity = 100; // of a virtual array whose creator left it open

static void describeElement(MetaFormat& output, u32 element)
{
    const auto isCount = [](u32 type) { return type == VX_TYPE_UINT32 || type == VX_TYPE_SIZE; };
    switch (output.type) {
    case VX_TYPE_IMAGE: output.imageFormat = element; break;
    case VX_TYPE_SCALAR:
        // If the element is VX_TYPE_SIZE, a VX_TYPE_UINT32 scalar keeps its type, but a
        // VX_TYPE_FLOAT32 one is described as VX_TYPE_SIZE.
        if (!isCount(element) || !isCount(output.scalarType)) output.scalarType = element; // a count may be of either type
        break;
    case VX_TYPE_ARRAY: output.arrayItemType = element; break;
    case VX_TYPE_MATRIX: output.matrixType = element; break;
    case VX_TYPE_LUT: output.lutType = element; break;
    case VX_TYPE_TENSOR: output.tensorType = element; break;
    case VX_TYPE_PYRAMID: output.pyramidFormat = element; break;
    }
}

vx_status describeNodeOutput(const StockKernelNative& kernel, const Arguments& arguments, u32 index,
                             MetaFormat& output) noexcept
{
    return statusOf([&] {
        const auto* const object = dynamic_cast<const DataObject*>(&arguments.get<Reference>(index));
        if (object) object->describeAsCreated(output); // some kernels keep a larger output, but not one of an earlier run
        // Looked up by position, so each entry of the table must stand at its own index.
        if (const u32 element = kernel.parameters[index].element) describeElement(output, element);
        if (output.type == VX_TYPE_ARRAY && output.arrayCapacity == 0) output.arrayCapacity = defaultArrayCapacity;
        // Comes last so that the kernel sees the defaults and can override them.
        if (kernel.describeOutput) kernel.describeOutput(arguments, index, output);
        return VX_SUCCESS;
    });
}

void runNode(const StockKernelNative& kernel, contextMode mode, const Arguments& arguments)
{
    // Nodes share the record; the exchange lets just one run take the time of the verification.
    const u64 verifiedAt = kernel.verifiedAt.exchange(0);
    const u64 start = verifiedAt ? verifiedAt : now();
    // Has to exist before the kernel starts, to notice what fails during the run.
    const zel::MemoryWatch memory;
    vx_status status;
    const char* reason = nullptr;
    try {
        status = kernel.run(mode, arguments);
    } catch (const Refusal& refusal) {
        status = refusal.status;
        reason = refusal.reason;
    }
    if (memory.sawRefusal()) { // also when the kernel took the failure for a search that found nothing
        status = VX_ERROR_NO_MEMORY;
        reason = "no working memory";
    }
    if (kernel.label) std::printf("%s wrapper %lu ns\n", kernel.label, static_cast<unsigned long>(now() - start));
    if (status == VX_SUCCESS) return;

    const std::string why = reason ? reason : "failed with status " + std::to_string(status);
    const std::string text = std::string(kernel.name) + ": " + why;
    // A status of 3 is thrown as VX_FAILURE, with the 3 left in the text unless there is a reason;
    // VX_ERROR_NO_MEMORY is negative and passes unchanged.
    throw Exception(status < 0 ? status : VX_FAILURE, text.c_str()); // those of vision functions are positive
}

} // namespace tvk::openvx
