// Sums, products, conversions and lookups of tensors on the fake DSP.
#include "kernels/standard/tensors.h"
#include "tests/support/fake_dsp_kernels.h"

// ---- Sums and products: tensors come as rows of a fixed length -------------------------------

namespace {
/// A tensor of two dimensions. Without a stride its rows follow each other.
struct Block {
    Block(TensorCFmt format, u64 width, u64 height, u64 stride = 0) : sizes{width, height}
    {
        strides[0] = format == tensorQ8 ? 2 : 1;
        strides[1] = stride ? stride : width * strides[0];
    }
    tensor_desc_t describe() const { return {2, sizes, strides}; }
    u64 sizes[2], strides[2];
};
} // namespace

static void calculate(ElementwiseTensorMathOp operation, TensorCFmt format, const u8* src1, const Block& first, const u8* src2,
                      const Block& second, f32 scale, u32 wraps, u32 toNearest, u8* dst, const Block& result)
{
    const tensor_desc_t a = first.describe(), b = second.describe(), d = result.describe();
    tensorOp(modeReference, operation, format, src1, &a, src2, &b, scale, wraps, toNearest, dst, &d);
}

static auto sum(ElementwiseTensorMathOp operation)
{
    return [=](const u8* src1, s32, u32 width, u32 height, u32 src1Stride, const u8* src2, s32, u32 src2Stride, u32 wraps,
               u8* dst, s32, u32 dstStride, u32*) {
        const auto rows = [=](u32 stride) { return Block(tensorS8, width, height, stride); };
        calculate(operation, tensorS8, src1, rows(src1Stride), src2, rows(src2Stride), 0, wraps, 0, dst, rows(dstStride));
    };
}
static auto over255(TensorCFmt format)
{
    return [=](const u8* src1, s32, u32 width, u32 height, const u8* src2, s32, u32 wraps, u32 toNearest, u8* dst, s32,
               u32 dstStride, u32*) {
        const Block rows(format, width, height);
        calculate(tensorProduct, format, src1, rows, src2, rows, 1 / 255.0f, wraps, toNearest, dst,
                  {format, width, height, dstStride});
    };
}
static auto shifted(TensorCFmt format)
{
    return [=](const u8* src1, s32, u32 width, u32 height, const u8* src2, s32, u8 shift, u32 wraps, u32 toNearest, u8* dst,
               s32, u32 dstStride, u32*) {
        const Block rows(format, width, height);
        calculate(tensorProduct, format, src1, rows, src2, rows, 1.0f / f32(1 << shift), wraps, toNearest, dst,
                  {format, width, height, dstStride});
    };
}

// ---- Conversions: tensors come with sizes and strides ----------------------------------------

/// A row of a tensor on the CPU.
template <class S, class D>
using Conversion = void(const S* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy, const u32*,
                        D* dst);

/// The values are scaled, then `shift` is taken away.
template <class S, class D>
static void convert(Conversion<S, D>* function, const u8* src, const u32* srcStrides, const u32* sizes, f32 scale, f32 shift,
                    u32 wraps, const u32* dstStrides, u8* dst)
{
    using namespace tvk::openvx;
    const u32 row[6] = {sizes[0], 1, 1, 1, 1, 1};
    const auto policy = wraps ? ZELVI_CONVERT_POLICY_WRAP : ZELVI_CONVERT_POLICY_SATURATE;
    eachRow(
        sizesOf(sizes, 6),
        [&](auto to, auto from) {
            function(from.data, nullptr, row, scale, scale == 0 ? 0 : shift / scale, policy, nullptr, to.data);
        },
        elementsOf(reinterpret_cast<D*>(dst), dstStrides, 6), elementsOf(reinterpret_cast<const S*>(src), srcStrides, 6));
}
static f32 fixed(u32 whole, u32 rest) { return f32(s32(whole)) + f32(s32(rest)) / 32768; }

template <class S, class D> static auto converted(Conversion<S, D>* function)
{
    if constexpr (sizeof(S) == 1)
        return [=](const u8* src, s32, const u32* srcStrides, s32, const u32* sizes, s32, u32 scale, u32 scaleRest, u32 shift,
                   u32 shiftRest, u32 wraps, const u32* dstStrides, s32, u8* dst, s32, u32*) {
            convert(function, src, srcStrides, sizes, fixed(scale, scaleRest), fixed(shift, shiftRest), wraps, dstStrides, dst);
        };
    else
        return [=](const u8* src, s32, const u32* srcStrides, s32, const u32* sizes, s32, u32 scale, u32 scaleRest, u32 shift,
                   u32 wraps, const u32* dstStrides, s32, u8* dst, s32, u32*) {
            convert(function, src, srcStrides, sizes, fixed(scale, scaleRest), f32(s32(shift)) / 256, wraps, dstStrides, dst);
        };
}
ZEL_API Conversion<u8, s16> zelTensorConvertu8s16V;
ZEL_API Conversion<s16, u8> zelTensorConverts16u8V;
ZEL_API Conversion<s16, s16> zelTensorConverts16s16V;
ZEL_API Conversion<s16, s8> zelTensorConverts16s8V;
ZEL_API Conversion<s8, s16> zelTensorConverts8s16V;
ZEL_API Conversion<s8, s8> zelTensorConverts8s8V;
ZEL_API Conversion<s8, u8> zelTensorConverts8u8V;
ZEL_API Conversion<u8, s8> zelTensorConvertu8s8V;
ZEL_API Conversion<u8, u8> zelTensorConvertu8u8V;

// ---- Lookups: rows again ---------------------------------------------------------------------

template <class T>
static auto lookup(u32 (*function)(contextMode, const T*, const u32*, u32, const u32*, const T*, s32, u32, const u32*, T*))
{
    return [=](const u8* src, s32, u32 height, u32 width, u32 srcStride, const u8* lut, s32 lutSize, u32 lutOffset, u8* dst,
               s32, u32 dstStride, u32*) {
        const u32 sizes[] = {width, height}, from[] = {sizeof(T), srcStride}, to[] = {sizeof(T), dstStride};
        function(modeReference, reinterpret_cast<const T*>(src), sizes, 2, from, reinterpret_cast<const T*>(lut),
                 lutSize / s32(sizeof(T)), lutOffset, to, reinterpret_cast<T*>(dst));
    };
}

void serveTensorKernels(FakeDsp& device)
{
    SERVE_DSP_METHOD(device, tensoradds8Q, sum(tensorSum));
    SERVE_DSP_METHOD(device, tensorsubs8Q, sum(tensorDifference));
    SERVE_DSP_METHOD(device, TensorMulu8Q255, over255(tensorU8));
    SERVE_DSP_METHOD(device, TensorMulu8Q, shifted(tensorU8));
    SERVE_DSP_METHOD(device, TensorMuls8Q255, over255(tensorS8));
    SERVE_DSP_METHOD(device, TensorMuls8Q, shifted(tensorS8));
    SERVE_DSP_METHOD(device, TensorMuls16Q255, over255(tensorQ8));
    SERVE_DSP_METHOD(device, TensorMuls16Q, shifted(tensorQ8));
    SERVE_DSP_METHOD(device, tensortablelookupu8, lookup(tensortablelookupu8));
    SERVE_DSP_METHOD(device, tensortablelookups16, lookup(tensortablelookups16));
    SERVE_DSP_METHOD(device, tensor_convertu8s16, converted<u8, s16>(zelTensorConvertu8s16V));
    SERVE_DSP_METHOD(device, tensor_converts16u8, converted<s16, u8>(zelTensorConverts16u8V));
    SERVE_DSP_METHOD(device, tensor_converts16s16, converted<s16, s16>(zelTensorConverts16s16V));
    SERVE_DSP_METHOD(device, tensor_converts16s8, converted<s16, s8>(zelTensorConverts16s8V));
    SERVE_DSP_METHOD(device, tensor_converts8s16, converted<s8, s16>(zelTensorConverts8s16V));
    SERVE_DSP_METHOD(device, tensor_converts8s8, converted<s8, s8>(zelTensorConverts8s8V));
    SERVE_DSP_METHOD(device, tensor_converts8u8, converted<s8, u8>(zelTensorConverts8u8V));
    SERVE_DSP_METHOD(device, tensor_convertu8s8, converted<u8, s8>(zelTensorConvertu8s8V));
    SERVE_DSP_METHOD(device, tensor_convertu8u8, converted<u8, u8>(zelTensorConvertu8u8V));
}
