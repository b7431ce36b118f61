// The programs of the kernels.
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

/// The compiler options, a bit of an entry's each.
static constexpr const char* optionTexts[] = {" -cl-fast-relaxed-math",
                                              " -cl-fast-relaxed-math -D USETEXTURE",
                                              " -cl-single-precision-constant",
                                              " -cl-denorms-are-zero",
                                              " -cl-opt-disable",
                                              " -cl-strict-aliasing",
                                              " -cl-mad-enable",
                                              " -cl-no-signed-zeros",
                                              " -cl-unsafe-math-optimizations",
                                              " -cl-finite-math-only"};
constexpr u32 fast = 1;

// Their order gives the kernels their numbers. Those without a driver are not in the text.
std::array<Entry, 110> entries{{
    {"FilterErode3x3u8C"},
    {"FilterErode3x3u8C_small"},
    {"tvkGpuScaleDownMNu8"},
    {"ImageDiffs16"},
    {"harrisC_ixy"},
    {"harrisC_gs1"},
    {"harrisC_gs2"},
    {"harrisCResp", 0},
    {"HistPartialStep1"},
    {"HistPartialStep2"},
    {"tvkNCC"},
    {"tvkSobelTransform"},
    {"bmopt_kernel_pre"},
    {"bmopt_kernel_coarse"},
    {"bmopt_kernel_coarse_post"},
    {"bmopt_kernel_refine"},
    {"bmopt_kernel_refine_post"},
    {"bmopt_local_pre"},
    {"bmopt_local"},
    {"bmopt_local_reduce"},
    {"bmopt_local_refine"},
    {"bmopt_local_output"},
    {"LK_boundary"},
    {"LK_calcIxIy"},
    {"LK_boundaryJ"},
    {"LK_patch"},
    {"LK_update"},
    {"affineClipBL_i"},
    {"affineClipNN_i"},
    {"affineClipBL_i_border"},
    {"affineClipNN_i_border"},
    {"convertRgb2Gray"},
    {"convertRgb2Gray2"},
    {"CannyGradientFCRest"},
    {"CannyFindMax"},
    {"CannyLowHigh"},
    {"CannyFindEdge"},
    {"CannyFindEdge2"},
    {"CannyFindEdge3"},
    {"CannyGradientFCRestV2"},
    {"CannyFindMaxV2"},
    {"CannyLowHighV2"},
    {"CannyFindEdgeV2"},
    {"DilateFilter"},
    {"WarpPerspectiveu8"},
    {"WarpPerspective3Channel"},
    {"ScaleDownBy2Gaussianu8"},
    {"ScaleUpBy2Gaussianu8"},
    {"convertYCrCbH1V1toRGB888"},
    {"YCrCbH2V1toRGB888u8", fast},
    {"convertYCrCbH2V2toRGB888"},
    {"YCrCbH1V2toRGB888u8", fast},
    {"tvkAccuWeightF32"},
    {"tvkAccuWeightF32M"},
    {"RGB888toYCrCbu8", fast},
    {"SumOfAbsoluteDiff8x8u8"},
    {"integrateScanRows"},
    {"integrateScanCols"},
    {"Gaussian3x3u8"},
    {"Gaussian5x5u8"},
    {"CopyRotated"},
    {"tvkSharpenu8"},
    {"tvkSharpenu8_small"},
    {"updateMotionHistory"},
    {"convertYUV420toRGB8888"},
    {"colorYUV420toRGB565"},
    {"gradientInterleavedf32"},
    {"Median3x3Filter"},
    {"Median3x3FilterImg"},
    {"Corr3x3Filter"},
    {"CorrSep9x9ColFilter"},
    {"CorrSep9x9RowFilter"},
    {"CorrSep11x11ColFilter"},
    {"CorrSep11x11RowFilter"},
    {"intensityStatsCols"},
    {"intensityStatsRows"},
    {"HammingDistu8"},
    {"DotProductu8"},
    {"DotProducts8"},
    {"SSD36x4s8"},
    {"SSD36xNs8"},
    {"boundingRect"},
    {"HoughCombAccumSearchWG16"},
    {"HoughCombAccumSearchWG32"},
    {"BilateralFilter"},
    {"TransformAffine8x8"},
    {"TransformAffineu8"},
    {"AdaptiveThresholdGaussian3x3u8"},
    {"AdaptiveThresholdGaussian5x5u8"},
    {"tvkGpuHomographyEvaluatef32"},
    {"tvkCornerFast9"},
    {"ThresholdFilter"},
    {"Box3x3u8_32_2"},
    {"Box3x3u8_64_6"},
    {"Box3x3u8_128_12"},
    {"Box3x3u8_128_14"},
    {"Box5x5u8"},
    {"Box5x5u8_64_4"},
    {"Box11x11u8_128_6"},
    {"ScaleDownBy4V2"},
    {"ScaleDownBy4Non16V2"},
    {"Threshold_2"},
    {"Threshold_16"},
    {"HoughCircleAccumulate"},
    {"HoughCirclePack"},
    {"HoughCirclePackBottomLines"},
    {"HoughCircleLocalMaxSearch"},
    {"zelScaleDownBy4u8_16"},
    {"zelScaleDownBy4u8_non16"},
    {"remapRGBA8888NNu8"},
}};
std::vector<std::array<std::string_view, 110>> binarySets;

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
    if (fromBinary)
        program = create<Program>(code, clCreateProgramWithBinary, gpu.context.get(), 1, devices, &size, &binary, nullptr);
    else program = create<Program>(code, clCreateProgramWithSource, gpu.context.get(), 1, &text, &size);
    if (code) GPU_MESSAGE("Return code %d in creating kernel %s:", code, entry.name);
    else code = clBuildProgram(program.get(), 1, devices, optionsOf(entry.options).data(), nullptr, nullptr);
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
    if (std::ranges::any_of(entries, [](const Entry& entry) { return entry.data.empty(); }))
        return GPU_ERROR(0, "Error in create kernel with empty content:"), refused;
    std::vector<Program> programs;
    programs.reserve(entries.size());
    for (const Entry& entry : entries) {
        // Entries with the same data and options share a program.
        const auto same = [&](const Entry& e) { return e.data.data() == entry.data.data() && e.options == entry.options; };
        const auto first = std::size_t(std::ranges::find_if(entries, same) - entries.begin());
        cl_int code = 0;
        if (first == programs.size()) programs.push_back(build(*bundle, devices, fromBinary, entry, code));
        else clRetainProgram(programs[first].get()), programs.emplace_back(programs[first].get());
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
        if (programs[i]) clReleaseProgram(programs[i]);
}

ZEL_API int _gpuGetBuildOptionLen(u32 mask) { return mask ? int(std::strlen(optionsOf(mask).data())) + 1 : 0; }
ZEL_API int _gpuGetBuildOptionStr(u32 mask, char* text, int size)
{
    if (size > 0) text[std::string_view(optionsOf(mask).data()).copy(text, std::size_t(size) - 1)] = 0;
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
    return bundle.initialised ? clCreateKernel(bundle.programs[index].get(), entries[index].name, code) : nullptr;
}
ZEL_API void _gpuDestroyKernel(cl_kernel kernel)
{
    if (kernel) clReleaseKernel(kernel);
}
