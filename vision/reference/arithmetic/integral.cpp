// Tables of sums, for whole images and for patches, and the sums of lines.
#define VERSION(name) name##C
#include "vision/reference/arithmetic/integral.h"
#include "vision/reference/arithmetic/integral_tables.h"

template <Term term, class T> static void addRow(const u8* src, std::size_t count, const T* above, T* out)
{
    T sum = 0;
    for (std::size_t x = 0; x < count; ++x) out[x] = above[x] + (sum += termAt<term>(src, x));
}

ZEL_NEON(zelIntegrateImageu8_v2C, zelIntegrateImageu8_v2V)
ZEL_NEON(integrateu8C, integrateu8V)
ZEL_NEON(zelIntegrateImageu8u64C, zelIntegrateImageu8u64V)
ZEL_NEON(zelIntegrateImageYCbCr420PseudoPlanaru8C, zelIntegrateImageYCbCr420PseudoPlanaru8V)
ZEL_NEON(zelIntegratePatchu8_v3C, zelIntegratePatchu8_v3V)
ZEL_NEON(zelIntegratePatchu8C, zelIntegratePatchu8V)
ZEL_SAME(zelIntegratePatchu8_v3C, integratePatchu8C)

#define PATCH(n)                                                                                                           \
    extern "C" void zelIntegratePatch##n##x##n##u8C(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, s32 patchX, \
                                                    s32 patchY, u32* intgrlImgOut, u32* intgrlSqrdImgOut)                  \
    {                                                                                                                      \
        zelIntegratePatchu8C(src, srcWidth, srcHeight, srcStride, patchX, patchY, n, n, intgrlImgOut, intgrlSqrdImgOut);   \
    }                                                                                                                      \
    ZEL_NEON(zelIntegratePatch##n##x##n##u8C, zelIntegratePatch##n##x##n##u8V)                                             \
    void nccPatchIntegrals##n##x##n##V(const u8* src, u32 srcStride, u32, s32 patchX, s32 patchY, u32* intgrl,             \
                                       u32* intgrlSqrd)                                                                    \
    {                                                                                                                      \
        zelIntegratePatchu8V(src, 0, 0, srcStride, patchX, patchY, n, n, intgrl, intgrlSqrd);                              \
    }
PATCH(12)
PATCH(18)

// ---- Lines -----------------------------------------------------------------------------------

extern "C" void zelIntegrateImageLineu8C(const u8* src, u16 width, u32* intgrlImgOut, u32* intgrlSqrdImgOut)
{
    u32 sum = 0, square = 0;
    for (std::size_t x = 0; x < width; ++x) sum += src[x], square += src[x] * src[x];
    *intgrlImgOut = sum, *intgrlSqrdImgOut = square;
}
ZEL_NEON(zelIntegrateImageLineu8C, zelIntegrateImageLineu8V)

extern "C" void zelIntegrateImageLine64u8C(const u8* src, u16* intgrlImgOut, u32* intgrlSqrdImgOut)
{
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
    return last[x1 + 1] + above[x0] - last[x0] - above[x1 + 1];
}

template <Term term> static void addFourRows(const u8* src, u32 width, u32 srcStride, u32* dst, u32 dstStride, u32* columnSums)
{
    for (std::size_t y = 0; y < 4; ++y) {
        u32 sum = 0;
        for (std::size_t x = 0; x < width / 8 * 8; ++x)
            dst[y * dstStride + x] = sum += columnSums[x] += termAt<term>(src + y * srcStride, x);
    }
}
void integrateImageu8CoreV(const u8* src, u32 width, u32 srcStride, u32* dst, u32 dstStride, u32* columnSums)
{
    addFourRows<pixels>(src, width, srcStride, dst, dstStride, columnSums);
}
void integratePatchu8CoreV(const u8* src, u32 width, u32 srcStride, u32* intgrl, u32* intgrlSqrd, u32 intgrlStride,
                           u32 intgrlSqrdStride, u32* columnSums, u32* columnSquares)
{
    addFourRows<pixels>(src, width, srcStride, intgrl, intgrlStride, columnSums);
    addFourRows<squares>(src, width, srcStride, intgrlSqrd, intgrlSqrdStride, columnSquares);
}
