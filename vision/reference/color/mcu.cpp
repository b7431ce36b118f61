// To RGB from the blocks of 8 x 8 samples that JPEG files hold.
#include "vision/reference/color/mcu.h"

using namespace zel;

namespace {

/// Chroma is centered between 127 and 128.
struct CenteredChroma {
    using Offset = s16;
    static std::array<s16, 3> offsets(u8 cb, u8 cr)
    {
        const s32 u = 2 * cb - 255, v = 2 * cr - 255, half = 1 << 14;
        return {s16((22970 * v + half) >> 15), s16((-5638 * u - 11700 * v + half) >> 15), s16((29032 * u + half) >> 15)};
    }
    static u8 sum(u8 luma, s16 offset) { return clampTo<u8>(s16(luma + offset)); }
};

} // namespace

UNITS_TO_RGB(zelColorYCrCbH1V1toRGB888u8C, false, false)
ZEL_NEON(zelColorYCrCbH1V1toRGB888u8C, zelColorYCrCbH1V1toRGB888u8V)
UNITS_TO_RGB(zelColorYCrCbH2V1toRGB888u8C, true, false)
ZEL_NEON(zelColorYCrCbH2V1toRGB888u8C, zelColorYCrCbH2V1toRGB888u8V)
UNITS_TO_RGB(zelColorYCrCbH1V2toRGB888u8C, false, true)
ZEL_NEON(zelColorYCrCbH1V2toRGB888u8C, zelColorYCrCbH1V2toRGB888u8V)
UNITS_TO_RGB(zelColorYCrCbH2V2toRGB888u8C, true, true)
ZEL_NEON(zelColorYCrCbH2V2toRGB888u8C, zelColorYCrCbH2V2toRGB888u8V)
