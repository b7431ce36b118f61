// The kernels of a context: built-in ones, and those of a program.
#pragma once
#include "framework/graph/parameter.h"

namespace tvk::openvx {

/// What a program says of its kernel. Functions may be missing.
struct KernelStem {
    std::string name = {};
    vx_enum enumeration = 0;
    vx_kernel_input_validate_f inputValidator = nullptr;
    vx_kernel_output_validate_f outputValidator = nullptr;
    vx_kernel_initialize_f initialize = nullptr;
    vx_kernel_deinitialize_f deinitialize = nullptr;
    vx_kernel_validate_f validate = nullptr;
};

/// The registry owns it. Nodes use it, so it outlives its removal from there.
struct Kernel : Reference {
    static constexpr u32 vxType = VX_TYPE_KERNEL;

    /// A built-in one.
    Kernel(Context* context, const StockKernelNative& record);
    /// One whose work is a function with the signature of the API, for the CPU.
    Kernel(Context* context, const KernelStem& stem, std::span<const KernelParameterSpec> specs, vx_kernel_f function);
    /// The same for a program, which adds the parameters afterwards and then finalizes it.
    Kernel(Context* context, const KernelStem& stem, u32 parameterCount, vx_kernel_f function);
    ~Kernel() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    vx_status setAttribute(vx_enum attribute, const void* from, vx_size size) override;
    bool mayEnd() const override;
    void unlink() override;

    /// Throws for a name that is empty or longer than 255 bytes.
    static void checkName(std::string_view name);

    vx_status addParameter(const KernelParameterSpec& spec);
    vx_status finalize();

    /// Runs it on the objects of a node. A failure leaves as an exception.
    void run(const Node& node, contextMode mode, std::span<Reference* const> objects) const;

    u32 parameterCount() const { return u32(specs.size()); }
    /// Whether a program judges the objects of its kernel.
    bool hasValidator() const { return stem.inputValidator || stem.outputValidator || stem.validate; }
    vx_enum enumeration() const { return stem.enumeration; }

    const KernelStem stem;
    const StockKernelNative* const record; // of a built-in one
    const vx_kernel_f function;            // of all others
    const bool isUserKernel;
    std::atomic<bool> isFinalized;          // from then on other threads may use what is below
    std::vector<KernelParameterSpec> specs; // with the index `notAdded` until the program adds them
    std::vector<Parameter*> parameters;     // its own; null until the program adds them
    vx_size localDataSize = 0;              // these two are passed on to new nodes
    void* localData = nullptr;

    static constexpr u32 notAdded = UINT32_MAX;
};

} // namespace tvk::openvx
