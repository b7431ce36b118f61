// Lets the compiler hold the names of functions against those of their rows. A wrong row often has the right signature, and
// calls another function.
#pragma once
#include "vision/core/rows.h"
#include <string_view>

namespace zel::core {

/// Addf32 of zelAddf32, ZEL_API_Addf32 and ZEL_INTERNAL_Addf32.
constexpr std::string_view plainName(std::string_view name)
{
    for (const std::string_view prefix : {"zel", "ZEL_API_", "ZEL_INTERNAL_"})
        if (name.starts_with(prefix)) return name.substr(prefix.size());
    return name;
}

/// The name that all revisions share: without the end _v2, _v3, ...
constexpr std::string_view sharedName(std::string_view name)
{
    const std::size_t end = name.rfind("_v");
    const bool isRevision = end != name.npos && name.find_first_not_of("0123456789", end + 2) == name.npos;
    return isRevision ? name.substr(0, end) : name;
}

/// Whether a row has the plain name.
constexpr bool isRow(std::string_view name)
{
    constexpr std::string_view rows[] = {
#define ZEL_ROW(row, ...) #row,
#define ZEL_INTERNAL_ROW(row, ...) #row,
#include "vision/core/rows.def"
    };
    for (const std::string_view row : rows)
        if (plainName(row) == name) return true;
    return false;
}

/// The rule: a function has the row of its name. Without one it is a revision, and shares the row of another revision.
constexpr bool isNameOfRow(std::string_view function, std::string_view row)
{
    function = plainName(function);
    row = plainName(row);
    if (function == row) return true;
    if (sharedName(function) == sharedName(row) && !isRow(function)) return true;

    constexpr struct {
        std::string_view function, row;
    } exceptions[] = {{"ColorYCrCb420PseudoPlanarToRGB8888u8", "ColorYUV420toRGB8888u8"},
                      {"DWTHaarTransposeu8", "DWTHarrTransposeu8"},
                      {"IDWTHaarTransposes16", "IDWTHarrTransposes16"},
                      {"TiltedIntegralsu8s32", "TiltedIntegralu8s32"},
                      {"TrackLKOpticalFlowf32", "TrackLKOpticalFlowu8"}}; // the portable version of both
    for (const auto& exception : exceptions)
        if (exception.function == function && exception.row == row) return true;
    return false;
}

/// The name of an entry point that calls a row. With another row it doesn't compile.
template <class Row> struct EntryOf {
    static_assert(requires { Row::name; }, "the row is missing in vision/core/rows.def");

    consteval EntryOf(const char* name) : name(name)
    {
        if (!isNameOfRow(name, Row::name)) entryHasAnotherRow();
    }
    const char* name;

private:
    static void entryHasAnotherRow(); // exists nowhere; the compiler names it in its error
};

} // namespace zel::core
