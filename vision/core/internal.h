// Functions that the library itself calls. Like the public ones they choose an implementation, and take strides of 0 for rows
// without gaps.
#pragma once
#include "vision/core/rows.h"

ZEL_API zel::core::InternalRow<ZEL_INTERNAL_ColorRGB888ToRGB565Rotate180u8>::Signature zelColorRGB888ToRGB565Rotate180u8;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_ColorYUV420toRGB565u8Rotate180>::Signature zelColorYUV420toRGB565u8Rotate180;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_Copy>::Signature zelCopy;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_ImageGradientScharrInterleaveds16>::Signature zelImageGradientScharrInterleaveds16;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_MserSplitExtu8>::Signature zelMserSplitExtu8;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32>::Signature zelScaleDownBy2Gaussian5x5f32;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_ScaleDownBy2Gaussian5x5f32_v2>::Signature zelScaleDownBy2Gaussian5x5f32_v2;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiff16x16u8>::Signature zelSumOfAbsoluteDiff16x16u8;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiff8x8u8>::Signature zelSumOfAbsoluteDiff8x8u8;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_SumOfAbsoluteDiffs16x16u8>::Signature zelSumOfAbsoluteDiffs16x16u8;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_probeDsxTime>::Signature probeDsxTime;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_RegisterBuf>::Signature zelRegisterBuf;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_FilterConvSepMxNs16>::Signature zelFilterConvSepMxNs16;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_ExtractHOGu16>::Signature zelExtractHOGu16;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_HOGInit>::Signature zelHOGInit;
ZEL_API zel::core::InternalRow<ZEL_INTERNAL_HOGDeInit>::Signature zelHOGDeInit;
