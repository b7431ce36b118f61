// The methods of the DSP module for kernels as data. Exported; nothing in the library reads them.
#include "openvx-dsp/descriptor.h"
#include <array>

using namespace zel::dsp;

namespace {

constexpr ElementRecord element8{1, {0}, {1}, 2, 1}, element32{4, {0}, {1}, 2, 4};
template <class T> constexpr const ElementRecord& elementOf = sizeof(T) == 1 ? element8 : element32;

// The record of each kind of argument.
#define RECORD_in(T, x) ParameterRecord{16, {.pointer = &elementOf<T>}, {0}, 9, 8, 0, 0},
#define RECORD_out(T, x) ParameterRecord{16, {.pointer = &elementOf<T>}, {0}, 9, 8, 3, 0},
#define RECORD_value(T, x) ParameterRecord{sizeof(T), {0}, {1}, 2, alignof(T), 0, 0},
#define RECORD_result(T, x) RECORD_##x
#define RECORD_dspUsec ParameterRecord{4, {0}, {1}, 2, 4, 3, 0},
#define RECORD_funcResult ParameterRecord{4, {0}, {0}, 3, 4, 3, 0},

constexpr MethodRecord describe(const ParameterRecord* parameters, s32 count, const ParameterRecord* const* list)
{
    MethodRecord method{1 << 16 | 1 << 8, 0, 0, 0, count, list, 4, 4};
    for (s32 i = 0; i < count; ++i) {
        const ParameterRecord& p = parameters[i];
        const bool sequence = p.type == 9, output = p.mode == 3;
        if (sequence) method.scalars += output ? 1 << 8 : 1 << 16;
        s32& size = output && !sequence ? method.outputSize : method.inputSize;
        const s32 own = sequence ? 4 : p.size;
        size = (size + own - 1) / own * own + own;
        method.arguments += sequence ? 2 + output : 1;
    }
    return method;
}

// Parameters, and pointers to them.
template <std::size_t count> constexpr auto pointersTo(const ParameterRecord (&parameters)[count])
{
    std::array<const ParameterRecord*, count> list;
    for (std::size_t i = 0; i < count; ++i) list[i] = &parameters[i];
    return list;
}
#define METHOD(number, name, ...)                                                  \
    constexpr ParameterRecord parameters##number[] = {ARGS(RECORD_, __VA_ARGS__)}; \
    constexpr auto list##number = pointersTo(parameters##number);                  \
    constexpr MethodRecord method##number = describe(parameters##number, std::size(parameters##number), list##number.data());
#include "openvx-dsp/methods.def"
#undef METHOD

constexpr ParameterRecord uri{16, {0}, {0}, 4, 8, 0, 0}, handleOut{8, {0xDEADC0DE}, {0}, 0, 8, 3, 0},
    handleIn{8, {0xDEADC0DE}, {0}, 0, 8, 0, 0};
constexpr const ParameterRecord *ofOpen[] = {&uri, &handleOut}, *ofClose[] = {&handleIn};
constexpr MethodRecord openMethod{0x00020001, 4, 0, 2, 2, ofOpen, 4, 1}, closeMethod{0x00000010, 0, 0, 1, 1, ofClose, 1, 0};

constexpr const MethodRecord* methods[] = {
    &openMethod,
    &closeMethod,
#define METHOD(number, ...) &method##number,
#include "openvx-dsp/methods.def"
#undef METHOD
};

// All names, each method's before those of its parameters.
#define NAME_IN(T, x) #x "\0"
#define TEXT_in NAME_IN
#define TEXT_out NAME_IN
#define TEXT_value NAME_IN
#define TEXT_result NAME_IN
constexpr char texts[] = "open\0uri\0h\0close\0h\0"
#define METHOD(number, name, ...) #name "\0" ARGS(TEXT_, __VA_ARGS__)
#include "openvx-dsp/methods.def"
#undef METHOD
    ;

constexpr std::size_t nameCount = [] {
    std::size_t count = 0;
    for (std::size_t i = 0; i + 1 < sizeof texts; ++i) count += !texts[i];
    return count;
}();
constexpr auto names = [] {
    std::array<u16, nameCount> starts{};
    for (std::size_t i = 0, name = 1; name < nameCount; ++i)
        if (!texts[i]) starts[name++] = u16(i + 1);
    return starts;
}();
constexpr auto namesOfMethods = [] {
    std::array<u16, std::size(methods)> first{};
    for (std::size_t m = 1; m < first.size(); ++m) first[m] = u16(first[m - 1] + 1 + methods[m - 1]->parameterCount);
    return first;
}();

} // namespace

const ModuleRecord openvxdsp_slim{std::size(methods), methods, 0, nullptr, namesOfMethods.data(), names.data(), texts};

// ---- The utility service: attributes are pairs of words --------------------------------------

namespace {

constexpr ElementRecord attribute{8, {.pointer = &element32}, {2}, 6, 4};
constexpr ParameterRecord attributesIn{16, {.pointer = &attribute}, {0}, 9, 8, 0, 0},
    attributesBoth{16, {.pointer = &attribute}, {0}, 9, 8, 4, 0};
constexpr const ParameterRecord *in[] = {&attributesIn}, *both[] = {&attributesBoth};
constexpr MethodRecord noArguments{}, withAttributes{0x00020000, 4, 0, 2, 1, in, 4, 0},
    attributesBack{0x00020100, 8, 0, 3, 1, both, 4, 1};
constexpr const MethodRecord* utilityMethods[] = {&noArguments, &noArguments, &withAttributes, &attributesBack};
constexpr char utilityTexts[] = "initDsx\0deinitDsx\0initDsx_with_attributes\0attrib\0ID\0value\0getDsx_concurrency_attributes";
constexpr u16 utilityNames[] = {0, 8, 18, 42, 49, 52, 58, 42, 49, 52}, namesOfUtilityMethods[] = {0, 1, 2, 6};

} // namespace

const ModuleRecord dspRt_slim{4, utilityMethods, 0, nullptr, namesOfUtilityMethods, utilityNames, utilityTexts};
