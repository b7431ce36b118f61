// How functions on matrices add up products. The portable ones do it in order, the SIMD ones keep four sums, which become
// vector code on every processor.
#pragma once
#include "vision/reference/dot.h"
#include <array>

namespace zel {

struct InOrder {
    static f32 dot(const f32* a, const f32* b, std::size_t count) { return zel::dot(a, b, count); }
    /// from - a * b
    static f32 subtract(f32 from, const f32* a, const f32* b, std::size_t count)
    {
        for (std::size_t i = 0; i < count; ++i) from -= a[i] * b[i];
        return from;
    }
};

struct ByFour {
    static f32 dot(const f32* a, const f32* b, std::size_t count)
    {
        const auto [s0, s1, s2, s3] = sums(a, b, count);
        f32 sum = (s0 + s1) + (s2 + s3);
        for (std::size_t i = count & ~std::size_t{3}; i < count; ++i) sum += a[i] * b[i];
        return sum;
    }
    static f32 subtract(f32 from, const f32* a, const f32* b, std::size_t count)
    {
        const auto [s0, s1, s2, s3] = sums(a, b, count);
        const std::size_t done = count & ~std::size_t{3};
        return InOrder::subtract(from - (s0 + s2) - (s1 + s3), a + done, b + done, count - done);
    }

private:
    static std::array<f32, 4> sums(const f32* a, const f32* b, std::size_t count)
    {
        std::array<f32, 4> all{};
        for (std::size_t i = 0; i + 4 <= count; i += 4)
            for (std::size_t k = 0; k < 4; ++k) all[k] += a[i + k] * b[i + k];
        return all;
    }
};

} // namespace zel
