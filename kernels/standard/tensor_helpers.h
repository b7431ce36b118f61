// Helpers for the memory of tensors, with sizes and strides in bytes as lists of 32 bits.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

/// The place of an element, given its number in a dense tensor.
ZEL_API u32 zelComputeGlobalPosByIndex(u32 index, const u32* dims, const u32* strides, u32 count);
/// The first of six dimensions with other than one element. Without any, the result stays as it was.
ZEL_API void get_dim_L(const u32* dims, u32* result);

ZEL_API void setdata(s16* destination, s16 value, u32 count);
ZEL_API void set_data(s16* destination, s16 value, u32 count);

/// Copies the blocks that dimension `level` of six spans. A source with one element there fills them with it.
using CopyData = void(const u8* source, u8* destination, const u32* sourceDims, const u32* destinationDims,
                      const u32* sourceStrides, const u32* destinationStrides, u32 level);
ZEL_API CopyData copy_data, copypad_data;       // of bytes
ZEL_API CopyData copy_datas16, copypad_dataS16; // of words
