// The steps of wavelet transforms, for programs that build their own: filters for one row, or for some rows side by side.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

// To frequencies. The results, first all low ones and then the high ones, lie `step` elements apart, and those of the next row
// behind them. The rows of a source lie srcStride bytes apart.
ZEL_API void izel_dwt_haar_uint8_randomwrite(s16* dst, const u8* src, u32 n, u32 step);
ZEL_API decltype(izel_dwt_haar_uint8_randomwrite) izel_dwt_haar_uint8_randomwriteV;
ZEL_API void izel_dwt_haar_uint8_randomwrite_4lines(s16* dst, const u8* src, u32 n, u32 step, u32 srcStride);
ZEL_API decltype(izel_dwt_haar_uint8_randomwrite_4lines) izel_dwt_haar_uint8_randomwrite_4linesV;
ZEL_API void izel_dwt_haar_int16_seqwrite(s16* dst, const s16* src, u32 n, u32 step);
ZEL_API decltype(izel_dwt_haar_int16_seqwrite) izel_dwt_haar_int16_seqwriteV;
ZEL_API void dwt_haar_int16_randomwrite(s16* dst, const s16* src, u32 n, u32 step);
ZEL_API decltype(dwt_haar_int16_randomwrite) dwt_haar_int16_randomwriteV;
ZEL_API void dwt_haar_int16_randomwrite_4lines(s16* dst, const s16* src, u32 n, u32 step, u32 srcStride);
ZEL_API decltype(dwt_haar_int16_randomwrite_4lines) dwt_haar_int16_randomwrite_4linesV;
// Here each row has two more elements at both ends.
ZEL_API void izel_dwt_53tab_int16_randomwrite(s16* dst, s16* buf, u32 n, u32 step);
ZEL_API decltype(izel_dwt_53tab_int16_randomwrite) izel_dwt_53tab_int16_randomwriteV;
ZEL_API void izel_dwt_53tab_int16_randomwrite_2lines(s16* dst, s16* buf, u32 n, u32 step);
ZEL_API decltype(izel_dwt_53tab_int16_randomwrite_2lines) izel_dwt_53tab_int16_randomwrite_2linesV;

// And back, from low and high frequencies in turn. Every other result lies `twoSteps` elements further.
ZEL_API void izel_wavelet_transform_inverse_1d_int16_haar(s16* dst, const s16* src, u32 n, u32 twoSteps);
ZEL_API decltype(izel_wavelet_transform_inverse_1d_int16_haar) izel_wavelet_transform_inverse_1d_int16_haarV;
ZEL_API void izel_wavelet_transform_inverse_1d_int16_haar_4lines(s16* dst, const s16* src, u32 n, u32 twoSteps);
ZEL_API decltype(izel_wavelet_transform_inverse_1d_int16_haar_4lines) izel_wavelet_transform_inverse_1d_int16_haar_4linesV;
ZEL_API void izel_wavelet_transform_inverse_1d_uint8_haar(u8* dst, const s16* src, u32 n);
ZEL_API decltype(izel_wavelet_transform_inverse_1d_uint8_haar) izel_wavelet_transform_inverse_1d_uint8_haarV;
ZEL_API void idwt_haar_uint8_randomwrite(u8* dst, const s16* src, u32 n, u32 twoSteps);
ZEL_API decltype(idwt_haar_uint8_randomwrite) idwt_haar_uint8_randomwriteV;
ZEL_API void idwt_haar_uint8_randomwrite_4lines(u8* dst, const s16* src, u32 n, u32 twoSteps, u32 srcStride);
ZEL_API decltype(idwt_haar_uint8_randomwrite_4lines) idwt_haar_uint8_randomwrite_4linesV;
ZEL_API void izel_wavelet_transform_inverse_1d_int16(s16* dst, s16* buf, s32 n, u32 twoSteps);
ZEL_API decltype(izel_wavelet_transform_inverse_1d_int16) izel_wavelet_transform_inverse_1d_int16V;
ZEL_API void izel_wavelet_transform_inverse_1d_int16_2lines(s16* dst, s16* buf, s32 n, u32 twoSteps);
ZEL_API decltype(izel_wavelet_transform_inverse_1d_int16_2lines) izel_wavelet_transform_inverse_1d_int16_2linesV;
