// Squared distances of vectors that are scaled to length 1 by their inverse lengths, from their dot products.
#pragma once
#include "vision/reference/features/dot.h"
#include <cmath>

namespace zel {

/// Below 0 for similar vectors whose inverse lengths are too large.
inline f32 signedSquaredDistance(f32 dot, f32 invLenA, f32 invLenB) { return 2 - (invLenA + invLenA) * invLenB * dot; }

/// Without its sign: for equal vectors rounding may leave slightly less than 0, and that has no root.
inline f32 squaredDistance(f32 dot, f32 invLenA, f32 invLenB) { return std::abs(signedSquaredDistance(dot, invLenA, invLenB)); }

} // namespace zel

/// From one vector to many. dot(a, b, n) is the dot product of the version.
#define DEFINE_SQUARED_DISTANCES(name, T, dot)                                                                              \
    extern "C" void name(const T* a, f32 invLenA, u32 dim, const T* const* b, const f32* invLenB, u32 numB, f32* distances) \
    {                                                                                                                       \
        for (u32 i = 0; i < numB; ++i) distances[i] = ::zel::squaredDistance(dot(a, b[i], dim), invLenA, invLenB[i]);       \
    }
