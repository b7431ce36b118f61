#include "vision/reference/filters/window_sums.h"
#include <cstdlib>

using namespace zel;

extern "C" void addUpWindowsC(Term term, const u8* temp, Size size, const u8* windows, std::size_t stride, std::size_t count,
                              u32* sums)
{
    const auto addUp = [=](auto termOf) {
        std::fill_n(sums, count, 0);
        for (std::size_t y = 0; y < size.height; ++y)
            for (std::size_t x = 0; x < size.width; ++x) {
                const u8 *const pixels = windows + y * stride + x, pixel = temp[y * size.width + x];
                ZEL_INDEPENDENT_ITERATIONS
                for (std::size_t i = 0; i < count; ++i) sums[i] += termOf(pixels[i], pixel);
            }
    };
    switch (term) {
    case Term::differingBits: return addUp([](u8 w, u8 t) { return u8(w ^ t); });
    case Term::distance: return addUp([](u8 w, u8 t) { return u16(std::abs(w - t)); });
    case Term::squaredDistance: return addUp([](u8 w, u8 t) { return u16(std::abs(w - t) * std::abs(w - t)); });
    case Term::product: return addUp([](u8 w, u8 t) { return u16(w * t); });
    case Term::square: return addUp([](u8 w, u8) { return u16(w * w); });
    }
}
ZEL_NEON(addUpWindowsC, addUpWindowsV)
