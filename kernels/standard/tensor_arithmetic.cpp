// Sums, differences and products of tensors, element by element.
#include "kernels/standard/tensor_arithmetic.h"
#include "kernels/standard/tensor_helpers.h"
#include "openvx-dsp/functions.h"
#include "zel/zel_core.h"
#include <cmath>
#include <cstdio>
#include <optional>

namespace tvk::openvx {

// ---- Implementation functions ----------------------------------------------------------------

/// A function of the vision library that adds or subtracts images. Where there is none for a row, a plain loop is as good.
template <class T> using Row = zelStatus(const T*, u32, u32, u32, const T*, u32, zelConvertPolicy, T*, u32);

// The elements of a dense row by their index, and one element for every index.
template <class T> static auto eachOf(const T* row)
{
    return [row](std::size_t i) { return row[i]; };
}
template <class T> static auto always(T element)
{
    return [element](std::size_t) { return element; };
}

/// A dense row from two that are dense, or that repeat one element.
template <class T, class Formula>
static void combineDenseRow(std::size_t count, T* dst, Elements<const T> a, Elements<const T> b, Formula formula,
                            Row<T>* wholeRow)
{
    const auto loop = [&](auto left, auto right) {
        zel::forEach(count, [=](std::size_t i) { dst[i] = formula(left(i), right(i)); });
    };
    const bool repeatsA = a.stride[0] == 0, repeatsB = b.stride[0] == 0;
    const u32 bytes = u32(count * sizeof(T));
    if (repeatsA && repeatsB) loop(always(*a.data), always(*b.data));
    else if (repeatsA) loop(always(*a.data), eachOf(b.data));
    else if (repeatsB) loop(eachOf(a.data), always(*b.data));
    else if (wholeRow) wholeRow(a.data, u32(count), 1, bytes, b.data, bytes, ZELVI_CONVERT_POLICY_SATURATE, dst, bytes);
    else loop(eachOf(a.data), eachOf(b.data));
}

/// dst = formula(a, b) for every element. The destination may be one of the sources.
template <class T, class Formula>
static void combine(Six size, Elements<T> dst, Elements<const T> a, Elements<const T> b, Formula formula,
                    Row<T>* wholeRow = nullptr)
{
    joinDimensions(size, dst, a, b);
    const auto rowWithGaps = [&](auto to, auto left, auto right) {
        for (std::size_t i = 0; i < size[0]; ++i) to[i] = formula(left[i], right[i]);
    };
    const auto denseRow = [&](auto to, auto left, auto right) {
        combineDenseRow(size[0], to.data, left, right, formula, wholeRow);
    };
    const auto hasGaps = [](Elements<const T> source) { return source.stride[0] != 0 && !source.isDense(); };
    if (!dst.isDense() || hasGaps(a) || hasGaps(b)) eachRow(size, rowWithGaps, dst, a, b);
    else eachRow(size, denseRow, dst, a, b);
}

template <class T, bool wrap> static constexpr Row<T>* sumOfRow = nullptr;
template <> constexpr Row<u8>* sumOfRow<u8, false> = zelAddu8V;
template <> constexpr Row<s16>* sumOfRow<s16, false> = zelAdds16_v2V;
template <class T, bool wrap> static constexpr Row<T>* differenceOfRow = nullptr;
template <> constexpr Row<u8>* differenceOfRow<u8, false> = zelSubtractu8V;
template <> constexpr Row<s16>* differenceOfRow<s16, false> = zelSubtracts16V;

/// Which power of two divides a product that is scaled: 3 for a scale of 1/8. None for other scales, and for those that whole
/// numbers of 32 bits can't be divided by.
static std::optional<s32> shiftOf(f64 scale)
{
    int exponent;
    const bool isPowerOf2 = std::frexp(scale, &exponent) == 0.5;
    const s32 shift = 1 - exponent;
    return isPowerOf2 && shift >= 1 && shift <= 30 ? std::optional(shift) : std::nullopt;
}

/// Products of words by a power of two, without the doubles that other scales take.
template <bool wrap>
static void multiplyAndShift(s32 shift, bool toNearest, const Six& size, Elements<s16> dst, Elements<const s16> a,
                             Elements<const s16> b)
{
    const s32 fraction = (1 << shift) - 1, belowHalf = fraction / 2;
    const auto nearest = [=](s32 x, s32 y) { // the even one of two
        const s32 product = x * y, isOdd = product >> shift & 1;
        return fit<s16, wrap>((product + belowHalf + isOdd) >> shift);
    };
    const auto towardsZero = [=](s32 x, s32 y) {
        const s32 product = x * y;
        return fit<s16, wrap>((product + (product < 0 ? fraction : 0)) >> shift);
    };
    if (toNearest) combine(size, dst, a, b, nearest);
    else combine(size, dst, a, b, towardsZero);
}

/// Real is the type of the products: f32 for bytes, f64 for words.
template <class T, bool wrap, class Real>
static void calculate(ElementwiseTensorMathOp operation, Real scale, bool toNearest, const Six& size, Elements<T> dst,
                      Elements<const T> a, Elements<const T> b)
{
    using Sum = std::conditional_t<sizeof(T) == 1, s16, s32>;
    using Product = std::conditional_t<std::is_unsigned_v<T>, u16, Sum>;
    switch (operation) {
    case tensorSum: return combine(size, dst, a, b, [](Sum x, Sum y) { return fit<T, wrap>(Sum(x + y)); }, sumOfRow<T, wrap>);
    case tensorDifference:
        return combine(size, dst, a, b, [](Sum x, Sum y) { return fit<T, wrap>(Sum(x - y)); }, differenceOfRow<T, wrap>);
    case tensorProduct: break;
    default: return;
    }
    if constexpr (std::is_same_v<T, s16>)
        if (const auto shift = shiftOf(scale)) return multiplyAndShift<wrap>(*shift, toNearest, size, dst, a, b);
    const auto product = [=](Product x, Product y) { return Real(Product(x * y)) * scale; };
    if (toNearest) combine(size, dst, a, b, [=](T x, T y) { return fitReal<T, wrap>(std::rint(product(x, y))); });
    else combine(size, dst, a, b, [=](T x, T y) { return fitReal<T, wrap>(product(x, y)); });
}

/// The only element of a dimension repeats.
template <class T> static Elements<const T> repeating(const void* data, const tensor_desc_t& tensor)
{
    auto elements = elementsOf(static_cast<const T*>(data), tensor.strides, tensor.numDims);
    for (std::size_t k = 0; k < tensor.numDims; ++k)
        if (tensor.dims[k] < 2) elements.stride[k] = 0;
    return elements;
}

/// With this scale a product of words is 0 where it would be no number.
static f32 finiteScale(f32 scale)
{
    constexpr f32 most = std::numeric_limits<f32>::max();
    return std::isnan(scale) ? 0 : std::clamp(scale, -most, most);
}

static void calculate(ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0, const tensor_desc_t& desc0,
                      const void* in1, const tensor_desc_t& desc1, f32 scale, bool wrap, bool toNearest, void* out,
                      const tensor_desc_t& descOut)
{
    withFormat(format, [&]<class T>(T) {
        constexpr bool isWord = sizeof(T) == 2;
        using Real = std::conditional_t<isWord, f64, f32>;
        const f32 factor = isWord ? finiteScale(scale) : scale;
        withFlag(wrap, [&](auto policy) {
            calculate<T, policy, Real>(operation, Real(factor) / (isWord ? 256 : 1), toNearest,
                                       sizesOf(descOut.dims, descOut.numDims),
                                       elementsOf(static_cast<T*>(out), descOut.strides, descOut.numDims),
                                       repeating<T>(in0, desc0), repeating<T>(in1, desc1));
        });
    });
}

ZEL_API void tensorOpImplV(ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0, tensor_desc_t desc0,
                           const void* in1, tensor_desc_t desc1, f32 scale, bool wrap, bool toNearest, void* out,
                           tensor_desc_t descOut)
{
    if (operation == tensorProduct && format == tensorU8 && wrap) { // wanted, and known to users: the README lists what prints
        std::puts("convertPolicy = ZELVI_CONVERT_POLICY_WRAP");
        if (toNearest) std::puts("roundPolicy = ZELVI_ROUND_POLICY_TO_NEAREST_EVEN");
    }
    calculate(operation, format, in0, desc0, in1, desc1, scale, wrap, toNearest, out, descOut);
}

/// The only element of a dimension repeats.
static DspTensor repeatingOnDsp(const void* data, const tensor_desc_t& description)
{
    DspTensor tensor(data, description);
    for (std::size_t k = 0; k < description.numDims; ++k)
        if (tensor.sizes[k] < 2) tensor.strides[k] = 0;
    return tensor;
}

/// The DSP adds and subtracts images. So all tensors pass through images, with an even number of rows.
template <class T>
static u32 throughImages(Row<T>* function, const DspTensor& a, const DspTensor& b, const DspTensor& out, bool wrap)
{
    constexpr u32 width = 128, rowBytes = width * sizeof(T);
    const Six size = sizesOf(out.sizes, 6);
    Six dense{sizeof(T)};
    for (int k = 1; k < 6; ++k) dense[k] = dense[k - 1] * size[k - 1];
    const u64 bytes = (dense[5] * size[5] + 2 * rowBytes - 1) / (2 * rowBytes) * (2 * rowBytes);
    if (bytes > UINT32_MAX) return ZELVI_ERROR_FAILURE;
    struct Free {
        void operator()(void* memory) const { zelMemFree(memory); }
    };
    std::unique_ptr<void, Free> images[3];
    for (auto& image : images) {
        image.reset(zelMemAlloc(u32(bytes), 16));
        if (!image) return ZELVI_ERROR_FAILURE;
        std::memset(image.get(), 0, bytes);
    }
    T* const left = static_cast<T*>(images[0].get());
    T* const right = static_cast<T*>(images[1].get());
    T* const result = static_cast<T*>(images[2].get());
    const auto copy = [&](Elements<T> to, Elements<const T> from) {
        combine(size, to, from, from, [](T element, T) { return element; });
    };
    copy({left, dense}, elementsOf(a.as<const T>(), a.strides, 6));
    copy({right, dense}, elementsOf(b.as<const T>(), b.strides, 6));
    const u32 status =
        function(left, width, u32(bytes / rowBytes), rowBytes, right, rowBytes, policyOf(wrap), result, rowBytes);
    if (status == ZELVI_SUCCESS) copy(elementsOf(out.as<T>(), out.strides, 6), {result, dense});
    return status;
}

static u32 calculateOnDsp(ElementwiseTensorMathOp operation, TensorCFmt format, const DspTensor& a, const DspTensor& b,
                          f32 scale, bool wrap, bool toNearest, const DspTensor& out)
{
    u32 level = 0;
    get_dim_L(out.sizes, &level);
    const auto sum = [&](zel::dsp::TensorSum<s8>* function) {
        return function(a.as<s8>(), b.as<s8>(), a.sizes, b.sizes, out.sizes, a.strides, b.strides, level, wrap, out.as<s8>(),
                        out.strides);
    };
    const auto product = [&]<class T>(zel::dsp::TensorProduct<T>* function) {
        return function(a.as<T>(), b.as<T>(), a.sizes, b.sizes, out.sizes, a.strides, b.strides, level, wrap, toNearest,
                        out.as<T>(), out.strides, scale);
    };
    const auto images = [&]<class T>(Row<T>* function) { return throughImages(function, a, b, out, wrap); };
    const bool isSum = operation == tensorSum, isProduct = operation == tensorProduct;
    switch (format) {
    case tensorS8: return isProduct ? product(zelTensorMuls8Q) : sum(isSum ? zelTensorAdds8Q : zelTensorSubs8Q);
    case tensorU8: return isProduct ? product(zelTensorMulu8Q) : images(isSum ? zelAddu8Q : zelSubtractu8Q);
    case tensorQ8: return isProduct ? product(zelTensorMuls16Q) : images(isSum ? zelAdds16_v2Q : zelSubtracts16Q);
    }
    return ZELVI_SUCCESS;
}

ZEL_API u32 tensorOp(contextMode mode, ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0,
                     const tensor_desc_t* desc0, const void* in1, const tensor_desc_t* desc1, f32 scale, bool wrap,
                     bool toNearest, void* out, const tensor_desc_t* descOut)
{
    if (!in0 || !in1 || !out) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    if (operation > tensorProduct || format > tensorS8) return ZELVI_SUCCESS;
    if (mode == modeDsp) {
        if (!isDspSelected()) return ZELVI_ERROR_UNSUPPORTED_MODE;
        return calculateOnDsp(operation, format, repeatingOnDsp(in0, *desc0), repeatingOnDsp(in1, *desc1), scale, wrap,
                              toNearest, {out, *descOut});
    }
    if (mode == modeReference) calculate(operation, format, in0, *desc0, in1, *desc1, scale, wrap, toNearest, out, *descOut);
    else tensorOpImplV(operation, format, in0, *desc0, in1, *desc1, scale, wrap, toNearest, out, *descOut);
    return ZELVI_SUCCESS;
}

// ---- The run function ------------------------------------------------------------------------

void checkTensorOperands(const Tensor& in1, const Tensor& in2, const Tensor& out)
{
    require(haveSameType(in1, in2) && takesElementsLike(out, in1), VX_ERROR_INVALID_FORMAT);
    require(isQ8OrBytes(in1) || in1.dataType == VX_TYPE_UINT8, VX_ERROR_INVALID_FORMAT); // of these the position doesn't count
    const vx_size count = in1.dimensionCount;
    require(in2.dimensionCount == count && out.dimensionCount == count, VX_ERROR_INVALID_DIMENSION);
    for (vx_size k = 0; k < count; ++k) {
        const vx_size a = in1.dimensions[k], b = in2.dimensions[k];
        require((a == b || a == 1 || b == 1) && out.dimensions[k] == (a == 1 ? b : a), VX_ERROR_INVALID_DIMENSION);
    }
}

vx_status runTensorOp(contextMode mode, ElementwiseTensorMathOp operation, const Tensor& in1, const Tensor& in2, f32 scale,
                      vx_enum overflow, vx_enum rounding, Tensor& out)
{
    checkTensorOperands(in1, in2, out);
    const tensor_desc_t desc1 = descriptionOf(in1), desc2 = descriptionOf(in2), descOut = descriptionOf(out);
    const void *const a = memoryOf(in1), *const b = memoryOf(in2);
    void* const d = memoryOf(out);
    return withFallback(mode, [&](contextMode m) {
        return tensorOp(m, operation, getTensorCFmt(in1), a, &desc1, b, &desc2, scale, overflow == VX_CONVERT_POLICY_WRAP,
                        rounding == VX_ROUND_POLICY_TO_NEAREST_EVEN, d, &descOut);
    });
}

} // namespace tvk::openvx
