// Tables of sums, for whole images and for patches, and the sums of lines.
#include "vision/reference/arithmetic/integral.h"
#include "vision/reference/arithmetic/integral_tables.h"

using namespace zel;

namespace {

// Builds tables of sums of bytes or of their squares, and reads rectangles back out of them. The
// entry points for images and patches only choose a layout from IntegralTables, which makes each
// row from the one above through addRow(). Tables either start with the first pixel or have a row
// and a column of zeros in front, which the lookup of rectangles relies on. The functions for four
// rows keep sums per column instead, which the caller carries from one call to the next.
struct Portable {
    template <Summand term, class T> static void addRow(const u8* src, std::size_t count, const T* above, T* out)
    {
        // For the first row, `above` is `out` itself, filled with zeros. That works because
        // above[x] is read before out[x] is written.
        addTerms<term>(src, 0, count, T(0), above, out);
    }
};
using Tables = IntegralTables<Portable>;

} // namespace

extern "C" void zelIntegrateImageu8_v2C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dst, u32 dstStride)
{
    // The table has srcWidth + 1 by srcHeight + 1 elements. Its sums can't wrap up to 16843009
    // pixels, as 255 times that is 2^32 - 1.
    Tables::behindZeros<Summand::pixels>({src, srcStride}, srcWidth, srcHeight, {dst, dstStride});
}
ZEL_NEON(zelIntegrateImageu8_v2C, zelIntegrateImageu8_v2V)

extern "C" void integrateu8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dst, u32 dstStride)
{
    Tables::plain<Summand::pixels>({src, srcStride}, srcWidth, srcHeight, Plane{dst, dstStride});
}
ZEL_NEON(integrateu8C, integrateu8V)

extern "C" void zelIntegrateImageu8u64C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32* dstIntgrl,
                                        u64* dstIntgrlSqrd, u32 dstIntgrlStride, u32 dstIntgrlSqrdStride)
{
    Tables::plain<Summand::pixels>({src, srcStride}, srcWidth, srcHeight, Plane{dstIntgrl, dstIntgrlStride});
    // Squares reach 65025, so 32 bits would hold only 66051 of the largest ones, fewer than a 640
    // x 480 image may have. Hence the elements of u64.
    Tables::plain<Summand::squares>({src, srcStride}, srcWidth, srcHeight, Plane{dstIntgrlSqrd, dstIntgrlSqrdStride});
}
ZEL_NEON(zelIntegrateImageu8u64C, zelIntegrateImageu8u64V)

extern "C" void zelIntegrateImageYCbCr420PseudoPlanaru8C(const u8* srcY, const u8* srcC, u32 srcWidth, u32 srcHeight,
                                                         u32 srcYStride, u32 srcCStride, u32* integralY, u32* integralCb,
                                                         u32* integralCr, u32 integralYStride, u32 integralCbStride,
                                                         u32 integralCrStride)
{
    // An image of 6 x 4 gives 7 x 5 elements for Y and 4 x 3 for each chroma table. If the rows of
    // Y's table are too short, the chroma tables get no sums either.
    Tables::ofYCbCr420({srcY, srcYStride}, {srcC, srcCStride}, srcWidth, srcHeight, {integralY, integralYStride},
                       {integralCb, integralCbStride}, {integralCr, integralCrStride});
}
ZEL_NEON(zelIntegrateImageYCbCr420PseudoPlanaru8C, zelIntegrateImageYCbCr420PseudoPlanaru8V)

extern "C" zelStatus zelIntegratePatchu8_v3C(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32 patchW,
                                             u32 patchH, u32* intgrl, u32 intgrlStride, u32* intgrlSqrd, u32 intgrlSqrdStride)
{
    // The size of the image is not used and the patch is not clipped, so the caller must make sure
    // that all its pixels can be read.
    Tables::ofPatch(patchAt(src, srcStride, patchX, patchY), patchW, patchH, {intgrl, intgrlStride},
                    {intgrlSqrd, intgrlSqrdStride});
    return ZELVI_SUCCESS;
}
ZEL_NEON(zelIntegratePatchu8_v3C, zelIntegratePatchu8_v3V)
ZEL_SAME(zelIntegratePatchu8_v3C, integratePatchu8C)

extern "C" void zelIntegratePatchu8C(const u8* src, u32, u32, u32 srcStride, s32 patchX, s32 patchY, u32 patchW, u32 patchH,
                                     u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    // The tables are packed, without gaps between rows: a patch 12 wide has rows of 13 elements,
    // or 52 bytes.
    const u32 stride = 4 * (patchW + 1);
    Tables::ofPatch(patchAt(src, srcStride, patchX, patchY), patchW, patchH, {intgrlImgOut, stride},
                    {intgrlSqrdImgOut, stride});
}
ZEL_NEON(zelIntegratePatchu8C, zelIntegratePatchu8V)

extern "C" void zelIntegratePatch12x12u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s32 patchX, s32 patchY,
                                          u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    zelIntegratePatchu8C(src, srcWidth, srcHeight, srcStride, patchX, patchY, 12, 12, intgrlImgOut, intgrlSqrdImgOut);
}
ZEL_NEON(zelIntegratePatch12x12u8C, zelIntegratePatch12x12u8V)

void nccPatchIntegrals12x12V(const u8* src, u32 srcStride, u32, s32 patchX, s32 patchY, u32* intgrl, u32* intgrlSqrd)
{
    zelIntegratePatchu8V(src, 0, 0, srcStride, patchX, patchY, 12, 12, intgrl, intgrlSqrd);
}

extern "C" void zelIntegratePatch18x18u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s32 patchX, s32 patchY,
                                          u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    zelIntegratePatchu8C(src, srcWidth, srcHeight, srcStride, patchX, patchY, 18, 18, intgrlImgOut, intgrlSqrdImgOut);
}
ZEL_NEON(zelIntegratePatch18x18u8C, zelIntegratePatch18x18u8V)

void nccPatchIntegrals18x18V(const u8* src, u32 srcStride, u32, s32 patchX, s32 patchY, u32* intgrl, u32* intgrlSqrd)
{
    zelIntegratePatchu8V(src, 0, 0, srcStride, patchX, patchY, 18, 18, intgrl, intgrlSqrd);
}

// ---- Lines -----------------------------------------------------------------------------------

extern "C" void zelIntegrateImageLineu8C(const u8* src, u16 width, u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    // Even 65535 squares of 255 add up to 4261413375, which still fits.
    u32 sum = 0, square = 0;
    for (std::size_t x = 0; x < width; ++x) {
        sum += src[x];
        square += src[x] * src[x];
    }
    *intgrlImgOut = sum;
    *intgrlSqrdImgOut = square;
}
ZEL_NEON(zelIntegrateImageLineu8C, zelIntegrateImageLineu8V)

extern "C" void zelIntegrateImageLine64u8C(const u8* src, u16* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    // The line function writes 32 bits, so the sum can't go straight to the u16. At most it is 64
    // * 255 = 16320, and the cast loses nothing.
    u32 sum;
    zelIntegrateImageLineu8C(src, 64, &sum, intgrlSqrdImgOut);
    *intgrlImgOut = u16(sum);
}
ZEL_SAME(zelIntegrateImageLine64u8C, zelIntegrateImageLine64u8V)

// ---- Parts of tables -------------------------------------------------------------------------

u32 itvkGetIntegralValue(const u32* table, u32 stride, u32 x0, u32 x1, u32 y0, u32 y1)
{
    if (!table) return 0;
    const u32 *const above = table + std::size_t{y0} * stride, *const last = table + std::size_t(y1 + 1) * stride;
    // For the pixels 1 2 / 3 4 the table is 0 0 0 / 0 1 3 / 0 4 10, and column 1 over both rows
    // gives 10 + 0 - 4 - 0 = 6. If entries have wrapped, the result is still right as long as the
    // rectangle's own sum fits in 32 bits.
    return last[x1 + 1] + above[x0] - last[x0] - above[x1 + 1];
}

// The table's earlier rows are never read: columnSums[x] holds column x of all rows so far, so it
// must be zero before the first call and be passed on unchanged. If two columns hold 4 and 6 and
// the next pixels are 5 and 6, they become 9 and 12, and the row gets 9 and 21.
template <Summand term>
static void addFourRows(const u8* src, u32 width, u32 srcStride, u32* dst, u32 dstStride, u32* columnSums)
{
    for (std::size_t y = 0; y < 4; ++y) {
        u32 sum = 0;
        // Columns after the last whole eight are left alone, in the table and in the column sums:
        // a width of 20 does 16.
        for (std::size_t x = 0; x < width / 8 * 8; ++x) {
            columnSums[x] += termAt<term>(src + y * srcStride, x);
            sum += columnSums[x];
            dst[y * dstStride + x] = sum;
        }
    }
}
void integrateImageu8CoreV(const u8* src, u32 width, u32 srcStride, u32* dst, u32 dstStride, u32* columnSums)
{
    addFourRows<Summand::pixels>(src, width, srcStride, dst, dstStride, columnSums);
}
void integratePatchu8CoreV(const u8* src, u32 width, u32 srcStride, u32* intgrl, u32* intgrlSqrd, u32 intgrlStride,
                           u32 intgrlSqrdStride, u32* columnSums, u32* columnSquares)
{
    // Each table needs column sums of its own, since both calls add the same four rows.
    addFourRows<Summand::pixels>(src, width, srcStride, intgrl, intgrlStride, columnSums);
    addFourRows<Summand::squares>(src, width, srcStride, intgrlSqrd, intgrlSqrdStride, columnSquares);
}
