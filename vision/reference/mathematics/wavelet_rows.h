// The steps of wavelet transforms, for programs that build their own: filters for one row, or for some rows side by side.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

/// A function, and its SIMD version with a V at the end.
#define WAVELET_ROW(name, ...) ZEL_API void name(__VA_ARGS__), name##V(__VA_ARGS__);

// To frequencies. The results, first all low ones and then the high ones, lie `step` elements apart, and those of the next row
// behind them. The rows of a source lie srcStride bytes apart.
WAVELET_ROW(izel_dwt_haar_uint8_randomwrite, s16* dst, const u8* src, u32 n, u32 step)
WAVELET_ROW(izel_dwt_haar_uint8_randomwrite_4lines, s16* dst, const u8* src, u32 n, u32 step, u32 srcStride)
WAVELET_ROW(izel_dwt_haar_int16_seqwrite, s16* dst, const s16* src, u32 n, u32 step)
WAVELET_ROW(dwt_haar_int16_randomwrite, s16* dst, const s16* src, u32 n, u32 step)
WAVELET_ROW(dwt_haar_int16_randomwrite_4lines, s16* dst, const s16* src, u32 n, u32 step, u32 srcStride)
// Here each row has two more elements at both ends.
WAVELET_ROW(izel_dwt_53tab_int16_randomwrite, s16* dst, s16* buf, u32 n, u32 step)
WAVELET_ROW(izel_dwt_53tab_int16_randomwrite_2lines, s16* dst, s16* buf, u32 n, u32 step)

// And back, from low and high frequencies in turn. Every other result lies `twoSteps` elements further.
WAVELET_ROW(izel_wavelet_transform_inverse_1d_int16_haar, s16* dst, const s16* src, u32 n, u32 twoSteps)
WAVELET_ROW(izel_wavelet_transform_inverse_1d_int16_haar_4lines, s16* dst, const s16* src, u32 n, u32 twoSteps)
WAVELET_ROW(izel_wavelet_transform_inverse_1d_uint8_haar, u8* dst, const s16* src, u32 n)
WAVELET_ROW(idwt_haar_uint8_randomwrite, u8* dst, const s16* src, u32 n, u32 twoSteps)
WAVELET_ROW(idwt_haar_uint8_randomwrite_4lines, u8* dst, const s16* src, u32 n, u32 twoSteps, u32 srcStride)
WAVELET_ROW(izel_wavelet_transform_inverse_1d_int16, s16* dst, s16* buf, s32 n, u32 twoSteps)
WAVELET_ROW(izel_wavelet_transform_inverse_1d_int16_2lines, s16* dst, s16* buf, s32 n, u32 twoSteps)

#undef WAVELET_ROW
