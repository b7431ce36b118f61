// Exchanges two dimensions of a tensor.
#include "kernels/standard/tensors.h"

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

static void turn(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)
{
    zelTransposeu8V(src, width, height, srcStride, dst, dstStride);
}
static void turn(const u16* src, u32 width, u32 height, u32 srcStride, u16* dst, u32 dstStride)
{
    zelTransposeu16V(src, width, height, srcStride, dst, dstStride);
}

/// The sizes are those of the source.
template <class T> static void transpose(Six size, u32 first, u32 second, Elements<T> dst, Elements<const T> src)
{
    std::swap(dst.stride[first], dst.stride[second]); // an element keeps its indexes and finds another place
    joinDimensions(size, dst, src);
    if (src.isDense() && dst.isDense()) {
        eachRow(size, [&](auto to, auto from) { std::memcpy(to.data, from.data, size[0] * sizeof(T)); }, dst, src);
        return;
    }
    std::size_t down = 1; // the dimension whose elements come to lie side by side
    while (down < 6 && (size[down] == 1 || dst.stride[down] != sizeof(T))) ++down;
    if (!src.isDense() || down == 6) { // elements with gaps between them
        const auto copyRow = [&](auto to, auto from) {
            for (std::size_t i = 0; i < size[0]; ++i) to[i] = from[i];
        };
        eachRow(size, copyRow, dst, src);
        return;
    }
    // The elements of a row become a column: an image for each index of the other dimensions.
    const u32 height = u32(std::exchange(size[down], 1));
    eachRow(
        size,
        [&](auto to, auto from) { turn(from.data, u32(size[0]), height, u32(src.stride[down]), to.data, u32(dst.stride[0])); },
        dst, src);
}

/// The sign of the elements doesn't matter, so all of one size share their code.
template <class T>
static void transposeBits(const T* src, u8 first, u8 second, const u32* srcSizes, u32 srcDimensions, u32 dstDimensions,
                          const u32* srcStrides, const u32* dstStrides, T* dst)
{
    using Bits = std::make_unsigned_t<T>;
    transpose<Bits>(sizesOf(srcSizes, srcDimensions), first, second,
                    elementsOf(reinterpret_cast<Bits*>(dst), dstStrides, dstDimensions),
                    elementsOf(reinterpret_cast<const Bits*>(src), srcStrides, srcDimensions));
}

ZEL_API void zelTensorTransposeu8V(const u8* src, u8 first, u8 second, const u32* srcSizes, u32 srcDimensions, const u32*,
                                   u32 dstDimensions, const u32* srcStrides, const u32* dstStrides, u8* dst)
{
    transposeBits(src, first, second, srcSizes, srcDimensions, dstDimensions, srcStrides, dstStrides, dst);
}

ZEL_API void zelTensorTransposes8V(const s8* src, u8 first, u8 second, const u32* srcSizes, u32 srcDimensions, const u32*,
                                   u32 dstDimensions, const u32* srcStrides, const u32* dstStrides, s8* dst)
{
    transposeBits(src, first, second, srcSizes, srcDimensions, dstDimensions, srcStrides, dstStrides, dst);
}

ZEL_API void zelTensorTransposes16V(const s16* src, u8 first, u8 second, const u32* srcSizes, u32 srcDimensions, const u32*,
                                    u32 dstDimensions, const u32* srcStrides, const u32* dstStrides, s16* dst)
{
    transposeBits(src, first, second, srcSizes, srcDimensions, dstDimensions, srcStrides, dstStrides, dst);
}

/// All modes run the same code.
template <class T>
static u32 transposeInMode(contextMode mode, const T* src, u32 srcDimensions, const u32* srcSizes, const u32* srcStrides,
                           T* dst, u32 dstDimensions, const u32* dstSizes, const u32* dstStrides, u32 first, u32 second)
{
    if (!src || !srcSizes || !srcStrides || !dst || !dstSizes || !dstStrides) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    transposeBits(src, u8(first), u8(second), srcSizes, srcDimensions, dstDimensions, srcStrides, dstStrides, dst);
    return ZELVI_SUCCESS;
}

ZEL_API u32 tensorTransposeu8(contextMode mode, const u8* src, u32 srcDimensions, const u32* srcSizes, const u32* srcStrides,
                              u8* dst, u32 dstDimensions, const u32* dstSizes, const u32* dstStrides, u32 first, u32 second)
{
    return transposeInMode(mode, src, srcDimensions, srcSizes, srcStrides, dst, dstDimensions, dstSizes, dstStrides, first,
                           second);
}

ZEL_API u32 tensorTransposes8(contextMode mode, const s8* src, u32 srcDimensions, const u32* srcSizes, const u32* srcStrides,
                              s8* dst, u32 dstDimensions, const u32* dstSizes, const u32* dstStrides, u32 first, u32 second)
{
    return transposeInMode(mode, src, srcDimensions, srcSizes, srcStrides, dst, dstDimensions, dstSizes, dstStrides, first,
                           second);
}

ZEL_API u32 tensorTransposes16(contextMode mode, const s16* src, u32 srcDimensions, const u32* srcSizes, const u32* srcStrides,
                               s16* dst, u32 dstDimensions, const u32* dstSizes, const u32* dstStrides, u32 first, u32 second)
{
    return transposeInMode(mode, src, srcDimensions, srcSizes, srcStrides, dst, dstDimensions, dstSizes, dstStrides, first,
                           second);
}

// ---- The kernel ------------------------------------------------------------------------------

static void checkTensors(const Tensor& in, const Tensor& out)
{
    require(takesElementsLike(out, in), VX_ERROR_INVALID_FORMAT);
    const bool areBytes = in.dataType == VX_TYPE_UINT8 || in.dataType == VX_TYPE_INT8;
    const bool areWords = in.dataType == VX_TYPE_INT16 && (in.fixedPointPosition == 0 || in.fixedPointPosition == 8);
    require(areBytes || areWords, VX_ERROR_INVALID_FORMAT);
    require(in.dimensionCount == out.dimensionCount, VX_ERROR_INVALID_DIMENSION);
}

static void checkTranspose(const Tensor& in, const Tensor& out, vx_size first, vx_size second)
{
    checkTensors(in, out);
    require(first < in.dimensionCount && second < in.dimensionCount);
    Tensor::Sizes exchanged = in.dimensions;
    std::swap(exchanged[first], exchanged[second]);
    require(out.dimensions == exchanged, VX_ERROR_INVALID_DIMENSION);
}

static vx_status runTensorTranspose(contextMode mode, const Tensor& in, Tensor& out, vx_size first, vx_size second)
{
    checkTranspose(in, out, first, second);
    const TensorLists from(in), to(out);
    const auto run = [&]<class T>(u32 (*function)(contextMode, const T*, u32, const u32*, const u32*, T*, u32, const u32*,
                                                  const u32*, u32, u32)) {
        const T* const s = memoryOf<T>(in);
        T* const d = memoryOf<T>(out);
        return withFallback(dspIfMultiplesOf8(mode, {in.itemSize, out.itemSize}), [&](contextMode m) {
            return function(m, s, from.count, from.sizes, from.strides, d, to.count, to.sizes, to.strides, u32(first),
                            u32(second));
        });
    };
    switch (in.dataType) {
    case VX_TYPE_UINT8: return run(tensorTransposeu8);
    case VX_TYPE_INT8: return run(tensorTransposes8);
    default: return run(tensorTransposes16);
    }
}

static void tensorTransposeInputValidator(const Arguments& args)
{
    const Tensor &in = args.get<Tensor>(0), &out = args.get<Tensor>(1);
    checkTensors(in, out);
    checkTranspose(in, out, args.value<u64>(2), args.value<u64>(3));
}

extern constinit const StockKernelNative g_kernelTensorTranspose{
    .name = "org.khronos.openvx.tensor_transpose",
    .enumeration = VX_KERNEL_TENSOR_TRANSPOSE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_OUTPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE},
        },
    .run = passAll<runTensorTranspose>,
    .checkInputs = tensorTransposeInputValidator,
};

VX_EXPORT vx_status vxuTvkTensorTranspose(contextMode mode, vx_context, vx_tensor input, vx_tensor output, vx_size dimension1,
                                          vx_size dimension2)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        return runTensorTranspose(mode, in, checked(output), dimension1, dimension2);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuTensorTranspose(vx_context context, vx_tensor input, vx_tensor output, vx_size dimension1,
                                    vx_size dimension2)
{
    return runImmediate(vxuTvkTensorTranspose, context, input, output, dimension1, dimension2);
}

VX_API vx_node vxTensorTransposeNode(vx_graph graph, vx_tensor input, vx_tensor output, vx_size dimension1, vx_size dimension2)
{
    return makeNode(graph, g_kernelTensorTranspose, {input, output, dimension1, dimension2});
}
