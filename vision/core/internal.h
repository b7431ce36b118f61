// Functions that the library itself calls. Like the public ones they choose an implementation, and take strides of 0 for rows
// without gaps.
#pragma once
#include "vision/core/rows.h"

ZEL_API zel::core::InternalRow<0>::Signature zelColorRGB888ToRGB565Rotate180u8;
ZEL_API zel::core::InternalRow<1>::Signature zelColorYUV420toRGB565u8Rotate180;
ZEL_API zel::core::InternalRow<2>::Signature zelCopy;
ZEL_API zel::core::InternalRow<3>::Signature zelImageGradientScharrInterleaveds16;
ZEL_API zel::core::InternalRow<4>::Signature zelMserSplitExtu8;
ZEL_API zel::core::InternalRow<5>::Signature zelScaleDownBy2Gaussian5x5f32;
ZEL_API zel::core::InternalRow<6>::Signature zelScaleDownBy2Gaussian5x5f32_v2;
ZEL_API zel::core::InternalRow<7>::Signature zelSumOfAbsoluteDiff16x16u8;
ZEL_API zel::core::InternalRow<8>::Signature zelSumOfAbsoluteDiff8x8u8;
ZEL_API zel::core::InternalRow<9>::Signature zelSumOfAbsoluteDiffs16x16u8;
ZEL_API zel::core::InternalRow<10>::Signature probeDsxTime;
ZEL_API zel::core::InternalRow<11>::Signature zelRegisterBuf;
ZEL_API zel::core::InternalRow<12>::Signature zelFilterConvSepMxNs16;
ZEL_API zel::core::InternalRow<13>::Signature zelExtractHOGu16;
ZEL_API zel::core::InternalRow<14>::Signature zelHOGInit;
ZEL_API zel::core::InternalRow<15>::Signature zelHOGDeInit;
