// What a creator returns instead of an object that could not be made.
#pragma once
#include "framework/object/reference.h"

namespace tvk::openvx {

/// Lives as long as its context, which has one for each status. Releasing it changes nothing.
struct Error : Reference {
    static constexpr u32 vxType = VX_TYPE_ERROR;

    Error(Context* context, vx_status status);
    bool mayEnd() const override;

    const vx_status status;
};

} // namespace tvk::openvx
