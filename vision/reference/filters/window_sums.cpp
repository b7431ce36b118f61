/*
 * Takes one template pixel at a time and adds its term to the sums of a whole row of windows, so
 * that the innermost loop runs along neighbouring image pixels. The switch hands addUp a separate
 * lambda for each term, which keeps that choice out of the loops.
 */
#include "vision/reference/filters/window_sums.h"
#include <cstdlib>

using namespace zel;

extern "C" void addUpWindowsC(Term term, const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    const auto addUp = [=](auto termOf) {
        // The loops below only add, so old contents have to go first.
        std::fill_n(sums, windows.width * windows.height, 0);
        for (std::size_t top = 0; top < windows.height; ++top) {
            u32* const row = sums + top * windows.width;
            for (std::size_t y = 0; y < size.height; ++y)
                for (std::size_t x = 0; x < size.width; ++x) {
                    const u8 *const pixels = image.row(top + y) + x, pixel = temp[y * size.width + x];
                    ZEL_INDEPENDENT_ITERATIONS
                    for (std::size_t i = 0; i < windows.width; ++i) row[i] += termOf(pixels[i], pixel);
                }
        }
    };
    switch (term) {
    case Term::differingBits: return addUp([](u8 w, u8 t) { return u8(w ^ t); });
    case Term::distance: return addUp([](u8 w, u8 t) { return u16(std::abs(w - t)); });
    // At most 255 * 255 = 65025, which still fits in a u16.
    case Term::squaredDistance: return addUp([](u8 w, u8 t) { return u16(std::abs(w - t) * std::abs(w - t)); });
    case Term::product: return addUp([](u8 w, u8 t) { return u16(w * t); });
    case Term::square: return addUp([](u8 w, u8) { return u16(w * w); });
    }
}
ZEL_NEON(addUpWindowsC, addUpWindowsV)
