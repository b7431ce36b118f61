// Builds the OpenCL programs, and makes kernels from them.
#include "vision/gpgpu/gpu.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <string>

namespace zel::gpu {

/// All kernels that drivers use, in OpenCL C.
static constexpr std::string_view text =
#include "vision/gpgpu/programs.cl"
    ;

std::array<Entry, kernelCount> entries = kernelTable;
std::vector<std::array<std::string_view, kernelCount>> binarySets;

/// A text with room for all options, and its zero.
using Options = std::array<char, 256>;

static Options optionsOf(u32 mask)
{
    Options all = {};
    for (u32 i = 0; i < std::size(optionTexts); ++i)
        if (mask >> i & 1) std::strncat(all.data(), optionTexts[i], all.size() - 1 - std::strlen(all.data()));
    return all;
}

static Program build(const ClBundle& gpu, const cl_device_id* devices, bool fromBinary, const Entry& entry, cl_int& code)
{
    const char* text = entry.data.data();
    const u8* binary = reinterpret_cast<const u8*>(text);
    const std::size_t size = entry.data.size();
    Program program;
    if (fromBinary) {
        program =
            create<Program>(code, opencl().clCreateProgramWithBinary, gpu.context.get(), 1, devices, &size, &binary, nullptr);
    } else {
        program = create<Program>(code, opencl().clCreateProgramWithSource, gpu.context.get(), 1, &text, &size);
    }
    if (code) GPU_MESSAGE("Return code %d in creating kernel %s:", code, entry.name);
    else code = opencl().clBuildProgram(program.get(), 1, devices, optionsOf(entry.options).data(), nullptr, nullptr);
    return program;
}

} // namespace zel::gpu

using namespace zel::gpu;

ZEL_API void _gpuInitKernelNameAndBuildOpt()
{
    for (Entry& entry : entries) entry.data = text;
}

ZEL_API s32 _gpuCreatProgram(ClBundle* bundle, const cl_device_id* devices, int fromBinary)
try {
    if (!bundle) return noRecord;
    if (std::ranges::any_of(entries, [](const Entry& entry) { return entry.data.empty(); })) {
        GPU_ERROR(0, "Error in create kernel with empty content:");
        return refused;
    }
    std::vector<Program> programs;
    programs.reserve(entries.size());
    for (const Entry& entry : entries) {
        // Entries with the same data and options share a program.
        const auto same = [&](const Entry& e) { return e.data.data() == entry.data.data() && e.options == entry.options; };
        const auto first = std::size_t(std::ranges::find_if(entries, same) - entries.begin());
        cl_int code = 0;
        if (first == programs.size()) {
            programs.push_back(build(*bundle, devices, fromBinary, entry, code));
        } else {
            opencl().clRetainProgram(programs[first].get());
            programs.emplace_back(programs[first].get());
        }
        if (code) return code;
    }
    bundle->programs = std::move(programs);
    return 0;
} catch (const std::bad_alloc&) {
    return CL_OUT_OF_HOST_MEMORY;
}

ZEL_API void _gpuReleaseProgram(cl_program* programs, int count)
{
    for (int i = 0; programs && i < count; ++i)
        if (programs[i]) opencl().clReleaseProgram(programs[i]);
}

ZEL_API int _gpuGetBuildOptionLen(u32 mask) { return mask ? int(std::strlen(optionsOf(mask).data())) + 1 : 0; }
ZEL_API int _gpuGetBuildOptionStr(u32 mask, char* text, int size)
{
    if (size <= 0) return 0;
    const Options options = optionsOf(mask);
    const std::size_t length = std::string_view(options.data()).copy(text, std::size_t(size) - 1);
    text[length] = 0;
    return 0;
}

ZEL_API KernelFile _gpuLoadKernelFile(int binary, const char* name)
try {
    std::ifstream file("/system/vendor/kernel/" + std::string(name) + (binary ? ".o" : ".cl"), std::ios::binary);
    if (!file) return {};
    const std::string content(std::istreambuf_iterator<char>(file), {});
    char* const bytes = static_cast<char*>(std::malloc(content.size() + 1));
    if (!bytes) return {};
    std::memcpy(bytes, content.c_str(), content.size() + 1);
    return {bytes, content.size()};
} catch (const std::exception&) { // no memory, or a file that can't be read
    return {};
}

ZEL_API cl_kernel _gpuCreateKernel(u32 index, cl_int* code)
{
    const ClBundle& bundle = *_gpuGetClBundle();
    return bundle.initialised ? opencl().clCreateKernel(bundle.programs[index].get(), entries[index].name, code) : nullptr;
}
ZEL_API void _gpuDestroyKernel(cl_kernel kernel)
{
    if (kernel) opencl().clReleaseKernel(kernel);
}
