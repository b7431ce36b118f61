// The names of the processors on which a program may let its kernels run.
#pragma once
#include "VX/vx_types.h"
#include "framework/graph/target_mask.h"
#include <algorithm>
#include <span>
#include <string_view>

namespace tvk::openvx {

struct TargetName {
    std::string_view name;
    u64 mask;
};

/// The mask of the first target whose name begins with the text, in any case.
inline u64 targetMaskFor(vx_enum target, const char* text, std::span<const TargetName> targets, u64 otherwise)
{
    if (target != VX_TARGET_STRING || !text) return otherwise;
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; };
    const std::string_view asked = text;
    for (const TargetName& known : targets)
        if (std::ranges::equal(asked, known.name.substr(0, asked.size()), {}, lower)) return known.mask;
    return otherwise;
}

} // namespace tvk::openvx
