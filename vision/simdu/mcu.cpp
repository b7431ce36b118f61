// To RGB from the blocks of 8 x 8 samples that JPEG files hold.
#include "vision/reference/color/mcu.h"
#include "vision/simdu/yuv_to_rgb.h"

using namespace zel;

namespace {

/// Chroma is centered between 127 and 128. The factors have 15 fractional bits.
struct CenteredChroma : WholeOffsets {
    static ColorOffsets<int16x8_t> offsets(Chroma chroma)
    {
        const int16x8_t u = signedDifference(chroma.cb, ~chroma.cb), v = signedDifference(chroma.cr, ~chroma.cr); // 2 c - 255
        return {vqrdmulhq_n_s16(v, 22970), roundedSum(u, -5638, v, -11700), vqrdmulhq_n_s16(u, 29032)};
    }
};

} // namespace

extern "C" void zelColorYCrCbH1V1toRGB888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 1, 1>(src, srcWidth, srcHeight, dst);
}

extern "C" void zelColorYCrCbH2V1toRGB888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 2, 1>(src, srcWidth, srcHeight, dst);
}

extern "C" void zelColorYCrCbH1V2toRGB888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 1, 2>(src, srcWidth, srcHeight, dst);
}

extern "C" void zelColorYCrCbH2V2toRGB888u8V(const u8* src, u32 srcWidth, u32 srcHeight, u8* dst)
{
    unitsToRgb<CenteredChroma, 2, 2>(src, srcWidth, srcHeight, dst);
}
