// Element-wise functions with a policy for results that the destination cannot hold.
#pragma once
#include "vision/core/pixels.h"

namespace zel {

/// As eachPixel, with the formula that the policy chooses.
template <class D, class Wrapped, class Saturated, class... S>
zelStatus eachPixelByPolicy(zelConvertPolicy policy, u32 width, u32 height, Plane<D> dst, Wrapped wrapped, Saturated saturated,
                            Plane<const S>... src)
{
    const auto run = [&](auto formula) { eachPixel(width, height, dst, formula, src...); };
    return withPolicy(policy, run, wrapped, saturated);
}

/// Products of bytes that are shifted to the right always fit 16 bits. Then any policy will do, even an unknown one.
constexpr zelConvertPolicy policyForWidenedProducts(zelConvertPolicy policy, int shift)
{
    return shift > 0 ? ZELVI_CONVERT_POLICY_WRAP : policy;
}

} // namespace zel
