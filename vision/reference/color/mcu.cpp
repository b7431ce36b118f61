// To RGB from the blocks of 8 x 8 samples that JPEG files hold.
#include "vision/reference/color/mcu.h"

using namespace zel;

namespace {

/// Chroma is centered between 127 and 128.
struct CenteredChroma {
    using Offset = s16;
    // Doubling the chroma and taking 255 off puts the center at 127.5 without fractions: u and v
    // run from -255 to 255 and are never 0. The doubling uses up one of the 16 fractional bits of
    // the weights, so the shift is 15. With cr = 255, red gets (22970 * 255 + 16384) >> 15 = 179,
    // and with cr = 0 it gets -179.
    static std::array<s16, 3> offsets(u8 cb, u8 cr)
    {
        const s32 u = 2 * cb - 255, v = 2 * cr - 255, half = 1 << 14;
        return {s16((22970 * v + half) >> 15), s16((-5638 * u - 11700 * v + half) >> 15), s16((29032 * u + half) >> 15)};
    }
    // Offsets stay within -226 and 226, so the sum lies between -226 and 481 and fits s16 before
    // it is clamped.
    static u8 sum(u8 luma, s16 offset) { return clampTo<u8>(s16(luma + offset)); }
};

} // namespace

extern "C" void zelColorYCrCbH1V1toRGB888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 1, 1>(src, srcWidth, srcHeight, dst);
}
ZEL_NEON(zelColorYCrCbH1V1toRGB888u8C, zelColorYCrCbH1V1toRGB888u8V)

extern "C" void zelColorYCrCbH2V1toRGB888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 2, 1>(src, srcWidth, srcHeight, dst);
}
ZEL_NEON(zelColorYCrCbH2V1toRGB888u8C, zelColorYCrCbH2V1toRGB888u8V)

extern "C" void zelColorYCrCbH1V2toRGB888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 1, 2>(src, srcWidth, srcHeight, dst);
}
ZEL_NEON(zelColorYCrCbH1V2toRGB888u8C, zelColorYCrCbH1V2toRGB888u8V)

extern "C" void zelColorYCrCbH2V2toRGB888u8C(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    // Such a unit covers 16 x 16 pixels in 384 bytes. A width of 17 takes two units in each row,
    // so src has to hold the second one whole.
    unitsToRgb<CenteredChroma, 2, 2>(src, srcWidth, srcHeight, dst);
}
ZEL_NEON(zelColorYCrCbH2V2toRGB888u8C, zelColorYCrCbH2V2toRGB888u8V)
