#include "kernels/standard/tensor_helpers.h"
#include "vision/core/pixels.h"
#include <cstring>

extern "C" u32 zelComputeGlobalPosByIndex(u32 index, const u32* dims, const u32* strides, u32 count)
{
    u32 offset = 0;
    for (u32 k = 0; k < count; ++k) {
        const u32 quotient = dims[k] ? index / dims[k] : 0;
        offset += (index - quotient * dims[k]) * strides[k];
        index = quotient;
    }
    return offset;
}

extern "C" void get_dim_L(const u32* dims, u32* result)
{
    const u32* const found = std::find_if(dims, dims + 6, [](u32 size) { return size != 1; });
    if (found != dims + 6) *result = u32(found - dims);
}

extern "C" void setdata(s16* destination, s16 value, u32 count) { std::fill_n(destination, count, value); }
ZEL_SAME(setdata, set_data)

template <class T>
static void copyBlocks(const u8* source, u8* destination, const u32* sourceDims, const u32* destinationDims,
                       const u32* sourceStrides, const u32* destinationStrides, u32 level)
{
    if (level > 5) return;
    const u32 blockSize = destinationStrides[level] * destinationDims[level];
    u32 blocks = 1;
    for (u32 k = level + 1; k < 6; ++k) blocks *= destinationDims[k];
    for (u32 i = 0; i < blocks; ++i) {
        const auto offset = [&](const u32* strides) {
            return zelComputeGlobalPosByIndex(i, destinationDims + level + 1, strides + level + 1, 5 - level);
        };
        const u8* const from = source + offset(sourceStrides);
        u8* const to = destination + offset(destinationStrides);
        if (sourceDims[level] == destinationDims[level]) std::memcpy(to, from, blockSize);
        else
            for (u32 byte = 0; byte + sizeof(T) <= blockSize; byte += sizeof(T)) std::memcpy(to + byte, from, sizeof(T));
    }
}

extern "C" void copy_data(const u8* source, u8* destination, const u32* sourceDims, const u32* destinationDims,
                          const u32* sourceStrides, const u32* destinationStrides, u32 level)
{
    copyBlocks<u8>(source, destination, sourceDims, destinationDims, sourceStrides, destinationStrides, level);
}
extern "C" void copy_datas16(const u8* source, u8* destination, const u32* sourceDims, const u32* destinationDims,
                             const u32* sourceStrides, const u32* destinationStrides, u32 level)
{
    copyBlocks<s16>(source, destination, sourceDims, destinationDims, sourceStrides, destinationStrides, level);
}
ZEL_SAME(copy_data, copypad_data)
ZEL_SAME(copy_datas16, copypad_dataS16)
