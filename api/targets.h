// The names of the processors on which a program may let its kernels run.
#pragma once
#include "VX/vx_types.h"
#include "platform/types.h"
#include <algorithm>
#include <initializer_list>
#include <string_view>

namespace tvk::openvx {

struct Target {
    std::string_view name;
    u64 runners;
};

/// The runners of the first target whose name begins with the text, in any case.
inline u64 runnersFor(vx_enum target, const char* text, std::initializer_list<Target> targets, u64 otherwise)
{
    if (target != VX_TARGET_STRING || !text) return otherwise;
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    const std::string_view asked = text;
    for (const Target& known : targets)
        if (std::ranges::equal(asked, known.name.substr(0, asked.size()), {}, lower)) return known.runners;
    return otherwise;
}

} // namespace tvk::openvx
