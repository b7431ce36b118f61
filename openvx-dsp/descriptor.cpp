// The methods of the DSP module for kernels as data. Exported; nothing in the library reads them.
#include "openvx-dsp/descriptor.h"
#include "vision/rdsp/remote_call.h"
#include <array>
#include <string_view>

using namespace zel::dsp;

namespace {

using enum RecordMode;

constexpr ElementRecord element8{1, {0}, {1}, RecordType::scalar, 1}, element32{4, {0}, {1}, RecordType::scalar, 4};
template <class T> constexpr const ElementRecord& elementOf = sizeof(T) == 1 ? element8 : element32;

constexpr ParameterRecord sequenceOf(const ElementRecord& element, RecordMode mode)
{
    return {sizeof(RemoteBuffer), {.pointer = &element}, {0}, RecordType::sequence, alignof(RemoteBuffer), mode, 0};
}
template <class T> constexpr ParameterRecord scalarOf(RecordMode mode)
{
    return {sizeof(T), {0}, {1}, RecordType::scalar, alignof(T), mode, 0};
}
/// The result called funcResult is the method's status.
template <class T> constexpr ParameterRecord resultOf(std::string_view name)
{
    if (name != "funcResult") return scalarOf<T>(fromDsp);
    return {sizeof(T), {0}, {0}, RecordType::status, alignof(T), fromDsp, 0};
}

// The record of each element of a row.
#define PARAMETER_RECORD_in(T, x) sequenceOf(elementOf<T>, toDsp),
#define PARAMETER_RECORD_out(T, x) sequenceOf(elementOf<T>, fromDsp),
#define PARAMETER_RECORD_value(T, x) scalarOf<T>(toDsp),
#define PARAMETER_RECORD_result(T, x) resultOf<T>(#x),

constexpr MethodRecord describe(const ParameterRecord* parameters, s32 count, const ParameterRecord* const* list)
{
    constexpr u32 oneInput = scalarsOf(0, 1, 0), oneOutput = scalarsOf(0, 0, 1);
    MethodRecord method{oneInput + oneOutput, 0, 0, 0, count, list, 4, 4}; // with the two primary buffers
    for (s32 i = 0; i < count; ++i) {
        const ParameterRecord& p = parameters[i];
        const bool sequence = p.type == RecordType::sequence, output = p.mode == fromDsp;
        if (sequence) method.scalars += output ? oneOutput : oneInput;
        s32& size = output && !sequence ? method.outputSize : method.inputSize;
        const s32 own = sequence ? s32(sizeof(u32)) : p.size; // a sequence sends its count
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
#define DSP_KERNEL_METHOD(number, name, ...)                                                         \
    constexpr ParameterRecord parameters##number[] = {EACH_ELEMENT(PARAMETER_RECORD_, __VA_ARGS__)}; \
    constexpr auto list##number = pointersTo(parameters##number);                                    \
    constexpr MethodRecord method##number = describe(parameters##number, std::size(parameters##number), list##number.data());
#include "openvx-dsp/methods.def"

// Methods 0 and 1 open and close the module.
constexpr u64 handleMark = 0xDEADC0DE;
constexpr ParameterRecord uri{16, {0}, {0}, RecordType::text, 8, toDsp, 0};
constexpr ParameterRecord handleOut{8, {handleMark}, {0}, RecordType::handle, 8, fromDsp, 0};
constexpr ParameterRecord handleIn{8, {handleMark}, {0}, RecordType::handle, 8, toDsp, 0};
constexpr const ParameterRecord *ofOpen[] = {&uri, &handleOut}, *ofClose[] = {&handleIn};
constexpr u32 oneHandleOut = 0x01, oneHandleIn = 0x10; // in the lowest byte of the scalars
constexpr MethodRecord openMethod{scalarsOf(0, 2, 0) | oneHandleOut, 4, 0, 2, 2, ofOpen, 4, 1};
constexpr MethodRecord closeMethod{oneHandleIn, 0, 0, 1, 1, ofClose, 1, 0};

constexpr const MethodRecord* methods[] = {
    &openMethod,
    &closeMethod,
#define DSP_KERNEL_METHOD(number, ...) &method##number,
#include "openvx-dsp/methods.def"
};

// All names, each method's before those of its parameters.
#define PARAMETER_TEXT(T, x) #x "\0"
#define PARAMETER_TEXT_in PARAMETER_TEXT
#define PARAMETER_TEXT_out PARAMETER_TEXT
#define PARAMETER_TEXT_value PARAMETER_TEXT
#define PARAMETER_TEXT_result PARAMETER_TEXT
constexpr char texts[] = "open\0uri\0h\0close\0h\0"
#define DSP_KERNEL_METHOD(number, name, ...) #name "\0" EACH_ELEMENT(PARAMETER_TEXT_, __VA_ARGS__)
#include "openvx-dsp/methods.def"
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

constexpr ElementRecord attribute{8, {.pointer = &element32}, {2}, RecordType::structure, 4};
constexpr ParameterRecord attributesIn = sequenceOf(attribute, toDsp), attributesBoth = sequenceOf(attribute, bothWays);
constexpr const ParameterRecord *ofInit[] = {&attributesIn}, *ofGet[] = {&attributesBoth};
constexpr MethodRecord noArguments{};
constexpr MethodRecord withAttributes{scalarsOf(0, 2, 0), 4, 0, 2, 1, ofInit, 4, 0};
constexpr MethodRecord attributesBack{scalarsOf(0, 2, 1), 8, 0, 3, 1, ofGet, 4, 1};
constexpr const MethodRecord* utilityMethods[] = {&noArguments, &noArguments, &withAttributes, &attributesBack};
constexpr char utilityTexts[] = "initDsx\0deinitDsx\0initDsx_with_attributes\0attrib\0ID\0value\0getDsx_concurrency_attributes";
constexpr u16 utilityNames[] = {0, 8, 18, 42, 49, 52, 58, 42, 49, 52}, namesOfUtilityMethods[] = {0, 1, 2, 6};

} // namespace

const ModuleRecord dspRt_slim{std::size(utilityMethods), utilityMethods, 0,           nullptr,
                              namesOfUtilityMethods,     utilityNames,   utilityTexts};
