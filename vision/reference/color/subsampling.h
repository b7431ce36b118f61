// How many samples of chroma an image has.
#pragma once
#include "platform/types.h"

namespace zel {

/// Whether Cb and Cr have only half as many columns as Y, and half as many rows.
struct Subsampling {
    bool halfWidth, halfHeight;
};
constexpr Subsampling chroma444{false, false}, chroma422{true, false}, chroma420{true, true};

} // namespace zel
