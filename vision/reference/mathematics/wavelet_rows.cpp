#include "vision/reference/mathematics/wavelet_rows.h"
#include "vision/core/pixels.h"
#include "vision/reference/mathematics/wavelet.h"

using namespace zel;

/// A row seen from one of its elements, also beyond the ends.
template <class Wavelet, bool back, class T> struct Around {
    s32 operator[](std::ptrdiff_t i) const
    {
        const std::ptrdiff_t from = inside<Wavelet, back>(place + i, count);
        return from < count ? row[from] : 0;
    }
    const T* row;
    std::ptrdiff_t place, count;
};

/// `distance` is that of the rows in elements.
template <class Wavelet, class T>
static void analyse(s16* dst, const T* src, u32 n, std::size_t step, u32 lines = 1, std::size_t distance = 0)
{
    for (std::size_t line = 0; line < lines; ++line)
        for (std::size_t i = 0; i < n; ++i) {
            const Around<Wavelet, false, T> x{src + line * distance, std::ptrdiff_t(i), n};
            dst[(i % 2 ? (n + 1) / 2 + i / 2 : i / 2) * step + line] = s16(i % 2 ? Wavelet::high(x) : Wavelet::low(x));
        }
}

template <class Wavelet, class D>
static void synthesize(D* dst, const s16* src, u32 n, std::size_t twoSteps, u32 lines = 1, std::size_t distance = 0)
{
    for (std::size_t line = 0; line < lines; ++line)
        for (std::size_t i = 0; i < n; ++i) {
            const Around<Wavelet, true, s16> x{src + line * distance, std::ptrdiff_t(i), n};
            const s32 value = i % 2 ? Wavelet::odd(x) : Wavelet::even(x);
            dst[i / 2 * twoSteps + i % 2 * ((twoSteps + 1) / 2) + line] = sizeof(D) == 1 ? clampTo<D>(value) : D(value);
        }
}

void izel_dwt_haar_uint8_randomwrite(s16* dst, const u8* src, u32 n, u32 step) { analyse<Haar>(dst, src, n, step); }
ZEL_SAME(izel_dwt_haar_uint8_randomwrite, izel_dwt_haar_uint8_randomwriteV)

void izel_dwt_haar_uint8_randomwrite_4lines(s16* dst, const u8* src, u32 n, u32 step, u32 srcStride)
{
    analyse<Haar>(dst, src, n, step, 4, srcStride);
}
ZEL_SAME(izel_dwt_haar_uint8_randomwrite_4lines, izel_dwt_haar_uint8_randomwrite_4linesV)

void izel_dwt_haar_int16_seqwrite(s16* dst, const s16* src, u32 n, u32 step) { analyse<Haar>(dst, src, n, step); }
ZEL_SAME(izel_dwt_haar_int16_seqwrite, izel_dwt_haar_int16_seqwriteV)

void dwt_haar_int16_randomwrite(s16* dst, const s16* src, u32 n, u32 step) { analyse<Haar>(dst, src, n, step); }
ZEL_SAME(dwt_haar_int16_randomwrite, dwt_haar_int16_randomwriteV)

void dwt_haar_int16_randomwrite_4lines(s16* dst, const s16* src, u32 n, u32 step, u32 srcStride)
{
    analyse<Haar>(dst, src, n, step, 4, srcStride / 2);
}
ZEL_SAME(dwt_haar_int16_randomwrite_4lines, dwt_haar_int16_randomwrite_4linesV)

void izel_dwt_53tab_int16_randomwrite(s16* dst, s16* buf, u32 n, u32 step) { analyse<LeGall>(dst, buf + 2, n, step); }
ZEL_SAME(izel_dwt_53tab_int16_randomwrite, izel_dwt_53tab_int16_randomwriteV)

void izel_dwt_53tab_int16_randomwrite_2lines(s16* dst, s16* buf, u32 n, u32 step)
{
    analyse<LeGall>(dst, buf + 2, n, step, 2, n + 4);
}
ZEL_SAME(izel_dwt_53tab_int16_randomwrite_2lines, izel_dwt_53tab_int16_randomwrite_2linesV)

void izel_wavelet_transform_inverse_1d_int16_haar(s16* dst, const s16* src, u32 n, u32 twoSteps)
{
    synthesize<Haar>(dst, src, n, twoSteps);
}
ZEL_SAME(izel_wavelet_transform_inverse_1d_int16_haar, izel_wavelet_transform_inverse_1d_int16_haarV)

void izel_wavelet_transform_inverse_1d_int16_haar_4lines(s16* dst, const s16* src, u32 n, u32 twoSteps)
{
    synthesize<Haar>(dst, src, n, twoSteps, 4, n);
}
ZEL_SAME(izel_wavelet_transform_inverse_1d_int16_haar_4lines, izel_wavelet_transform_inverse_1d_int16_haar_4linesV)

void izel_wavelet_transform_inverse_1d_uint8_haar(u8* dst, const s16* src, u32 n) { synthesize<Haar>(dst, src, n, 2); }
ZEL_SAME(izel_wavelet_transform_inverse_1d_uint8_haar, izel_wavelet_transform_inverse_1d_uint8_haarV)

void idwt_haar_uint8_randomwrite(u8* dst, const s16* src, u32 n, u32 twoSteps) { synthesize<Haar>(dst, src, n, twoSteps); }
ZEL_SAME(idwt_haar_uint8_randomwrite, idwt_haar_uint8_randomwriteV)

void idwt_haar_uint8_randomwrite_4lines(u8* dst, const s16* src, u32 n, u32 twoSteps, u32 srcStride)
{
    synthesize<Haar>(dst, src, n, twoSteps, 4, srcStride / 2);
}
ZEL_SAME(idwt_haar_uint8_randomwrite_4lines, idwt_haar_uint8_randomwrite_4linesV)

void izel_wavelet_transform_inverse_1d_int16(s16* dst, s16* buf, s32 n, u32 twoSteps)
{
    synthesize<LeGall>(dst, buf + 2, u32(std::max(n, 0)), twoSteps);
}
ZEL_SAME(izel_wavelet_transform_inverse_1d_int16, izel_wavelet_transform_inverse_1d_int16V)

void izel_wavelet_transform_inverse_1d_int16_2lines(s16* dst, s16* buf, s32 n, u32 twoSteps)
{
    synthesize<LeGall>(dst, buf + 2, u32(std::max(n, 0)), twoSteps, 2, std::size_t(n) + 4);
}
ZEL_SAME(izel_wavelet_transform_inverse_1d_int16_2lines, izel_wavelet_transform_inverse_1d_int16_2linesV)
