// The directions in which patches are turned.
#pragma once
#include "vision/core/rows.h"
#include <array>

struct Phasor {
    s16 cosine, sine; // times 16384
};
using Phasors = std::array<Phasor, 256>;
ZEL_API const Phasors phasorLUT; // of a full turn

/// The nearest one to an orientation, which counts 1/1024 of a full turn.
inline Phasor phasorOf(s32 orientation) { return phasorLUT[(orientation + 2) >> 2 & 255]; }
