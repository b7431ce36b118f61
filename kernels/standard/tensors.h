// Work on tensors of up to six dimensions. Dense tensors take one loop, whatever their dimensions.
#pragma once
#include "framework/data/tensor.h"
#include "kernels/kernel_frame.h"
#include "vision/core/loops.h"
#include <utility>

/// How the implementation functions describe a tensor. It has no more than six dimensions; strides are in bytes.
struct tensor_desc_t {
    u64 numDims;
    const u64 *dims, *strides;
};

enum TensorCFmt : u32 { tensorQ8, tensorU8, tensorS8 }; // words that count 256 for 1, bytes, signed bytes
enum ElementwiseTensorMathOp : u32 { tensorSum, tensorDifference, tensorProduct };

// Implementation functions. The sizes of `out` count; the only element of a dimension of in0 or in1 repeats.
ZEL_API u32 tensorOp(contextMode mode, ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0,
                     const tensor_desc_t* desc0, const void* in1, const tensor_desc_t* desc1, f32 scale, bool wrap,
                     bool toNearest, void* out, const tensor_desc_t* descOut);
ZEL_API u32 tensorConvertDepth(contextMode mode, const void* in, const tensor_desc_t* inDesc, TensorCFmt srcFormat,
                               TensorCFmt dstFormat, bool wrap, f32 norm, f32 offset, void* out, const tensor_desc_t* outDesc);
ZEL_API u32 tensortablelookupu8(contextMode mode, const u8* src, const u32* sizes, u32 dimensions, const u32* srcStrides,
                                const u8* table, s32 count, u32 offset, const u32* dstStrides, u8* dst);
ZEL_API u32 tensortablelookups16(contextMode mode, const s16* src, const u32* sizes, u32 dimensions, const u32* srcStrides,
                                 const s16* table, s32 count, u32 offset, const u32* dstStrides, s16* dst);
ZEL_API u32 tensorTransposes16(contextMode mode, const s16* src, u32 srcDimensions, const u32* srcSizes, const u32* srcStrides,
                               s16* dst, u32 dstDimensions, const u32* dstSizes, const u32* dstStrides, u32 first, u32 second);
ZEL_API u32 tensormultiplymatrixs16(contextMode mode, const s16* a, const u32* aSizes, const u32* aStrides, const s16* b,
                                    const u32* bSizes, const u32* bStrides, const s16* bias, const u32* biasStrides,
                                    const u32* outStrides, s16* out);

namespace tvk::openvx {

/// A size or a stride for each dimension.
using Six = std::array<std::size_t, 6>;

/// The elements of a tensor. Along a dimension with stride 0 the same elements repeat.
template <class T> struct Elements {
    T* data;
    Six stride; // bytes

    T* at(std::size_t bytes) const { return reinterpret_cast<T*>(reinterpret_cast<std::uintptr_t>(data) + bytes); }
    /// Along the first dimension.
    T& operator[](std::size_t i) const { return *at(i * stride[0]); }
    /// Whether the elements of the first dimension lie side by side.
    bool isDense() const { return stride[0] == sizeof(T); }
    void advance(std::size_t dimension) { data = at(stride[dimension]); }
};

// ---- Descriptions ----------------------------------------------------------------------------

/// The sizes of a tensor; 1 where it has no dimension.
template <class Size> Six sizesOf(const Size* sizes, std::size_t count)
{
    Six result{1, 1, 1, 1, 1, 1};
    std::copy_n(sizes, count, result.begin());
    return result;
}
template <class T, class Stride> Elements<T> elementsOf(T* data, const Stride* strides, std::size_t count)
{
    Elements<T> elements{data, {}};
    std::copy_n(strides, count, elements.stride.begin());
    return elements;
}

/// A tensor's sizes and strides as some implementation functions take them.
struct TensorLists {
    explicit TensorLists(const Tensor& tensor) : count(u32(tensor.dimensionCount))
    {
        std::copy(tensor.dimensions.begin(), tensor.dimensions.end(), sizes);
        std::copy(tensor.strides.begin(), tensor.strides.end(), strides);
    }
    u32 count, sizes[6], strides[6];
};

inline TensorCFmt getTensorCFmt(const Tensor& tensor)
{
    if (tensor.dataType == VX_TYPE_INT16 && tensor.fixedPointPosition == 8) return tensorQ8;
    return tensor.dataType == VX_TYPE_INT8 && tensor.fixedPointPosition == 0 ? tensorS8 : tensorU8;
}

// ---- Checks ----------------------------------------------------------------------------------
// A graph accepts every tensor as an output. So each kernel compares its tensors itself: when a node is verified, in its
// executor, and in every run.

inline bool isQ8OrBytes(const Tensor& tensor)
{
    return getTensorCFmt(tensor) != tensorU8 || (tensor.dataType == VX_TYPE_UINT8 && tensor.fixedPointPosition == 0);
}
inline bool haveSameType(const Tensor& a, const Tensor& b)
{
    return a.dataType == b.dataType && a.fixedPointPosition == b.fixedPointPosition;
}
/// Whether an output can have elements like those of an input. One with position 0, which may mean that nobody has set it,
/// takes them as they would be stored with the input's position.
inline bool takesElementsLike(const Tensor& output, const Tensor& input)
{
    return haveSameType(output, input) || (output.dataType == input.dataType && output.fixedPointPosition == 0);
}

/// The memory of a tensor. The lists of 32 bits can't describe more than 4 GB.
inline void* memoryOf(const Tensor& tensor)
{
    const std::span<const u8> bytes = allBytes(tensor);
    require(bytes.size() <= UINT32_MAX);
    return const_cast<u8*>(bytes.data());
}
template <class T> T* memoryOf(const Tensor& tensor) { return static_cast<T*>(memoryOf(tensor)); }

// ---- Loops -----------------------------------------------------------------------------------

/// Describes the same elements with fewer and longer rows: dense tensors of 4 x 3 x 1 x 2 elements become 24 x 1 x 1 x 1.
/// Dimensions of one element are dropped, and one that continues the one before it in every tensor is joined to it.
template <class... T> void joinDimensions(Six& size, Elements<T>&... tensors)
{
    const Six given = size;
    size = {given[0], 1, 1, 1, 1, 1};
    std::size_t last = 0; // the last dimension of the result so far
    for (std::size_t next = 1; next < given.size(); ++next) {
        if (given[next] == 1) continue;
        const bool continuesLast = (... && (tensors.stride[next] == tensors.stride[last] * size[last]));
        if (continuesLast) {
            size[last] *= given[next];
        } else {
            if (size[last] != 1) ++last; // else the first dimension has one element, and gives up its place
            size[last] = given[next];
            ((tensors.stride[last] = tensors.stride[next]), ...);
        }
    }
}

/// Calls row(tensors...) for all indexes of the dimensions from 1 on, with the tensors placed there.
template <std::size_t dimension = 5, class Row, class... T> void eachRow(const Six& size, Row row, Elements<T>... tensors)
{
    if constexpr (dimension == 0) {
        if (size[0]) row(tensors...);
    } else {
        for (std::size_t i = 0; i < size[dimension]; ++i) {
            eachRow<dimension - 1>(size, row, tensors...);
            (tensors.advance(dimension), ...);
        }
    }
}

/// Calls run(count, to, from) for elements that lie side by side in both tensors: for whole rows, or else one by one.
template <class D, class S, class Run> void eachRun(Six size, Elements<D> dst, Elements<S> src, Run run)
{
    joinDimensions(size, dst, src);
    const std::size_t count = dst.isDense() && src.isDense() ? size[0] : 1;
    eachRow(
        size,
        [&](Elements<D> to, Elements<S> from) {
            for (std::size_t i = 0; i < size[0]; i += count) run(count, &to[i], &from[i]);
        },
        dst, src);
}

} // namespace tvk::openvx
