// Conditions of the DSP and the GPU that entry points in several files share.
#pragma once
#include "vision/core/dispatch.h"
#include "vision/rdsp/suited_calls.h"

namespace zel::core {

using dsp::areBeforeCamera, dsp::hasOneLevel, dsp::isShortSum, dsp::isWithoutExponential, dsp::startsWithNumber;

/// The DSP takes whole groups of K pixels, and enough of them.
template <u32 K> bool suitsDsp(const u8* src, u32 width, u32 height, u32 srcStride, const u8* dst, u32 dstStride)
{
    return area(srcStride, height) > qcif && multiple<K>(width, srcStride, dstStride) && aligned<K>(src, dst);
}

/// Rows that do not overlap and begin at aligned addresses, mostly for the GPU.
inline bool alignedRows(const u8* src, u32 width, u32 srcStride, const u8* dst, u32 dstStride)
{
    return srcStride >= width && dstStride >= width && multiple<8>(srcStride, dstStride) && aligned<16>(src, dst);
}

/// The same for one image of any type.
template <class T> bool suitsGpuRows(const T* src, u32 width, u32 stride)
{
    return stride >= area(width, sizeof(T)) && multiple<8>(stride) && aligned<16>(src);
}

/// What the DSP wants for means over boxes. Images may be small.
template <u32 K> bool suitsDspBoxes(const u8* src, u32 width, u32 srcStride, const u8* dst, u32 dstStride)
{
    return multiple<K>(width, srcStride, dstStride) && aligned<4>(src) && aligned<8>(dst);
}

} // namespace zel::core
