// Built-in kernels, as a graph knows them.
#pragma once
#include "framework/base/exception.h"
#include "framework/data/scalar.h"
#include "zel/zel_types.h"
#include <atomic>
#include <bitset>
#include <span>
#include <string_view>
#include <utility>

/// Where the work of a kernel is done: with SIMD code, on the DSP, on the GPU or by portable code.
enum contextMode : u32 { modeCpu, modeDsp, modeGpu, modeReference };

namespace tvk::openvx {

/// A kernel turns its parameters down. A graph adds the kernel's name to the reason; other exceptions keep their text.
struct Refusal : Exception {
    Refusal(vx_status status, const char* reason) : Exception(status, reason), reason(reason) {}
    const char* const reason; // a literal
};
[[noreturn]] void refuse(vx_status status, const char* reason);

/// What a filter takes for the pixels outside the image.
struct Border {
    zelBorderType type;
    u8 value;
};
Border borderOf(const vx_border_t& border);

constexpr std::size_t mostKernelParameters = 15;
using ParameterSet = std::bitset<mostKernelParameters>;

/// The objects bound to a node, by the index of their parameter, and the node's border.
class Arguments {
public:
    Arguments(std::span<Reference* const> objects, const vx_border_t& border) : border(borderOf(border)), objects_(objects) {}

    /// Null for an optional parameter that is not bound.
    template <class T> T* find(u32 index) const { return index < objects_.size() ? as<T>(objects_[index]) : nullptr; }
    template <class T> T& get(u32 index) const
    {
        T* object = find<T>(index);
        if (!object) throw Exception(VX_ERROR_INVALID_PARAMETERS, "null vx_reference");
        return *object;
    }
    /// The value of a scalar. Enumerations and booleans are read as vx_enum and vx_bool.
    template <class T> T value(u32 index) const
    {
        read_.set(index);
        if (hidden_[index]) throw HiddenValue();
        return get<Scalar>(index).template getValue<T>();
    }
    /// The value of a scalar that may be missing.
    template <class T> T valueOr(u32 index, T otherwise) const { return find<Scalar>(index) ? value<T>(index) : otherwise; }

    /// Thrown to whoever reads a value that is hidden.
    struct HiddenValue {};
    void hide(const ParameterSet& scalars) { hidden_ = scalars; }
    /// The scalars whose values were read since the last call.
    ParameterSet takeRead() const { return std::exchange(read_, {}); }

    const Border border;

private:
    std::span<Reference* const> objects_;
    ParameterSet hidden_;
    mutable ParameterSet read_;
};

struct KernelParameterSpec {
    u32 index, direction, dataType;
    u32 element = 0; // what the object holds; 0 when several are possible
    u32 state = VX_PARAMETER_STATE_REQUIRED;
};

/// What a graph knows of a kernel. One whose parameters say all about its inputs or outputs has no function for them.
struct StockKernelNative {
    std::string_view name;
    vx_enum enumeration;
    KernelParameterSpec parameters[mostKernelParameters]; // up to the first without a type

    /// Runs the kernel on the objects of a node.
    vx_status (*run)(contextMode mode, const Arguments& arguments);
    /// Refuses inputs for reasons that the parameters do not give. It looks at all objects before it reads the first value of
    /// a scalar, where it may end, and leaves the number of items in an array to the run: the graph may still make them.
    void (*checkInputs)(const Arguments& arguments) = nullptr;
    /// Says what an output has to be, where that follows from the inputs. `output` describes it as it was created.
    void (*describeOutput)(const Arguments& arguments, u32 index, MetaFormat& output) = nullptr;

    /// A kernel with a label prints the time of each run. The first one after a verification counts from there.
    const char* label = nullptr;
    mutable std::atomic<u64> verifiedAt{0};

    std::span<const KernelParameterSpec> parameterTable() const;
};

/// Whether an object consists of such elements: an image of packed pixels of a format, a pyramid of one, a scalar, array,
/// matrix or tensor of a type.
bool holds(const Reference& object, u32 element);

// What a graph asks of a kernel: the first two when a node is verified, the last when it runs. There a failure leaves as an
// exception.

/// Ends with success at a value that is hidden.
vx_status checkNodeInputs(const StockKernelNative& kernel, const Arguments& arguments) noexcept;
/// Fails at a value that is hidden.
vx_status describeNodeOutput(const StockKernelNative& kernel, const Arguments& arguments, u32 index,
                             MetaFormat& output) noexcept;
void runNode(const StockKernelNative& kernel, contextMode mode, const Arguments& arguments);

} // namespace tvk::openvx
