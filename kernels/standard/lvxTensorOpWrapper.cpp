// Sums, differences and products of tensors, and tensors with another type of elements.
#include "kernels/standard/tensor_helpers.h"
#include "kernels/standard/tensors.h"
#include "openvx-dsp/functions.h"
#include "zel/zel_core.h"
#include <cmath>
#include <cstdio>
#include <numeric>

namespace tvk::openvx {

// ---- Numbers ---------------------------------------------------------------------------------

/// Calls use(flag) with the flag as a constant: a loop that tests it for each element is slow.
template <class Use> static void withFlag(bool flag, Use use)
{
    // Both branches are compiled. Since the flag's value is in its type, `use` can take it as a
    // template argument, as fitReal<D, wrap> does.
    if (flag) use(std::true_type());
    else use(std::false_type());
}

/// Calls use(T()) for the type of a format's elements.
template <class Use> static void withFormat(TensorCFmt format, Use use)
{
    // A format that isn't listed calls nothing, so callers must have a result ready for that case.
    // The value passed is a zero that only carries the type.
    switch (format) {
    case tensorQ8: return use(s16());
    case tensorU8: return use(u8());
    case tensorS8: return use(s8());
    }
}

/// Wraps or saturates a whole number.
template <class T, bool wrap, class Whole> static T fit(Whole value) { return wrap ? T(value) : zel::clampTo<T>(value); }

/// Within the limits; the lower one for NaN. Each processor has instructions for its form.
template <class Real> static Real bounded(Real value, Real low, Real high)
{
#ifdef __aarch64__
    // fmax gives the other operand if one is NaN, so NaN becomes `low` in the first step already.
    return std::fmin(std::fmax(value, low), high);
#else
    // The order of the comparison is important: NaN > low is false and so chooses `low`. Written
    // as low > value ? low : value it would let NaN through.
    value = value > low ? value : low;
    return value < high ? value : high;
#endif
}

/// Wraps or saturates the whole part. What lies beyond 32 bits wraps like their limit, and NaN like 0.
template <class T, bool wrap, class Real> static T fitReal(Real value)
{
    using Limits = std::numeric_limits<std::conditional_t<wrap, s32, T>>;
    // To saturate, the limits are those of T. To wrap, they are those of s32, because the
    // conversion of a real number beyond them is undefined.
    constexpr Real low = Real(Limits::min()), high = Real(Limits::max());
    // As f32 the largest s32 is rounded up to 2^31, which no longer fits. So the last line takes
    // it out first and bounds the rest by 2^31 - 128, the next smaller f32. As u8, 300.7 saturates
    // to 255 and wraps to 44; NaN wraps to the low bits of -2^31, which are 0.
    if constexpr (!wrap || sizeof(Real) == 8) return T(s32(bounded(value, low, high)));
    else return T(value >= high ? Limits::max() : s32(bounded(value, low, high - 128))); // `high` is 2^31 here
}

// ---- Implementation functions ----------------------------------------------------------------

/// A function of the vision library that adds or subtracts images. Where there is none for a row, a plain loop is as good.
template <class T> using Row = zelStatus(const T*, u32, u32, u32, const T*, u32, zelConvertPolicy, T*, u32);

// The elements of a dense row by their index, and one element for every index.
template <class T> static auto eachOf(const T* row)
{
    // Captures the pointer, not the row, so the memory must outlive the function returned.
    return [row](std::size_t i) { return row[i]; };
}
// Holds a copy of the element, so the value stays the same even if the loop writes to the place it
// came from.
template <class T> static auto always(T element)
{
    return [element](std::size_t) { return element; };
}

/// A dense row from two that are dense, or that repeat one element.
template <class T, class Formula>
static void combineDenseRow(std::size_t count, T* dst, Elements<const T> a, Elements<const T> b, Formula formula,
                            Row<T>* wholeRow)
{
    // Generic, so that each combination of row and repeated element gets a loop of its own,
    // without a test of strides inside.
    const auto loop = [&](auto left, auto right) {
        zel::forEach(count, [=](std::size_t i) { dst[i] = formula(left(i), right(i)); });
    };
    // A stride of 0 in the first dimension marks an element that is used for the whole row.
    const bool repeatsA = a.stride[0] == 0, repeatsB = b.stride[0] == 0;
    // A row is passed to wholeRow as an image of height 1, and this is the stride of all three
    // images.
    const u32 bytes = u32(count * sizeof(T));
    // Repeated elements are dealt with before wholeRow, which needs two real rows. It is called
    // with the saturating policy, so a caller that wraps must pass null; sumOfRow and
    // differenceOfRow see to that.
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
    // The size and the views are this function's own copies, so joining dimensions here doesn't
    // disturb the caller.
    joinDimensions(size, dst, a, b);
    // Goes by the stride of each view, element by element, and so also works for a repeated
    // element with stride 0.
    const auto rowWithGaps = [&](auto to, auto left, auto right) {
        for (std::size_t i = 0; i < size[0]; ++i) to[i] = formula(left[i], right[i]);
    };
    const auto denseRow = [&](auto to, auto left, auto right) {
        combineDenseRow(size[0], to.data, left, right, formula, wholeRow);
    };
    // Stride 0 isn't a gap, as combineDenseRow can repeat an element. Any other stride must be
    // dense.
    const auto hasGaps = [](Elements<const T> source) { return source.stride[0] != 0 && !source.isDense(); };
    // One tensor with gaps is enough to send all three the slow way, since combineDenseRow uses
    // plain pointers.
    if (!dst.isDense() || hasGaps(a) || hasGaps(b)) eachRow(size, rowWithGaps, dst, a, b);
    else eachRow(size, denseRow, dst, a, b);
}

// Null means that combineDenseRow runs its own loop. That holds for s8 and for all sums that wrap;
// only saturating u8 and s16 have a function of the vision library.
template <class T, bool wrap> static constexpr Row<T>* sumOfRow = nullptr;
template <> constexpr Row<u8>* sumOfRow<u8, false> = zelAddu8V;
template <> constexpr Row<s16>* sumOfRow<s16, false> = zelAdds16_v2V;
// Must stay null for wrap = true, for the same reason as the sums: the row function is told to
// saturate.
template <class T, bool wrap> static constexpr Row<T>* differenceOfRow = nullptr;
template <> constexpr Row<u8>* differenceOfRow<u8, false> = zelSubtractu8V;
template <> constexpr Row<s16>* differenceOfRow<s16, false> = zelSubtracts16V;

/// Real is the type of the products: f32 for bytes, f64 for words.
template <class T, bool wrap, class Real>
static void calculate(ElementwiseTensorMathOp operation, Real scale, bool toNearest, const Six& size, Elements<T> dst,
                      Elements<const T> a, Elements<const T> b)
{
    using Sum = std::conditional_t<sizeof(T) == 1, s16, s32>;
    using Product = std::conditional_t<std::is_unsigned_v<T>, u16, Sum>;
    switch (operation) {
    // The sum is made in a wider type and fitted afterwards: 200 + 100 as u8 is 300 in s16, which
    // saturates to 255 or wraps to 44.
    case tensorSum: return combine(size, dst, a, b, [](Sum x, Sum y) { return fit<T, wrap>(Sum(x + y)); }, sumOfRow<T, wrap>);
    case tensorDifference:
        // Negative results survive in the signed wider type: 0 - 255 is -255, which saturates to 0
        // for u8.
        return combine(size, dst, a, b, [](Sum x, Sum y) { return fit<T, wrap>(Sum(x - y)); }, differenceOfRow<T, wrap>);
    case tensorProduct: break;
    default: return;
    }
    // The whole product is exact before it is scaled. u8 needs u16 for it, as 255 * 255 = 65025 is
    // too large for s16; s8 reaches 16384 and fits. Products of words go up to 2^30, more than f32
    // holds exactly, hence f64.
    const auto product = [=](Product x, Product y) { return Real(Product(x * y)) * scale; };
    // rint rounds halves to the even neighbour in the default rounding mode: u8 5 * 1 with scale
    // 0.5 is 2.5 and gives 2, 7 * 1 is 3.5 and gives 4. Without it fitReal cuts off the fraction,
    // and 3.5 gives 3.
    if (toNearest) combine(size, dst, a, b, [=](T x, T y) { return fitReal<T, wrap>(std::rint(product(x, y))); });
    else combine(size, dst, a, b, [=](T x, T y) { return fitReal<T, wrap>(product(x, y)); });
}

/// The only element of a dimension repeats.
template <class T> static Elements<const T> repeating(const void* data, const tensor_desc_t& tensor)
{
    // The view keeps the tensor's own strides for all dimensions with more than one element.
    auto elements = elementsOf(static_cast<const T*>(data), tensor.strides, tensor.numDims);
    for (std::size_t k = 0; k < tensor.numDims; ++k)
        if (tensor.dims[k] < 2) elements.stride[k] = 0;
    return elements;
}

/// With this scale a product of words is 0 where it would be no number.
static f32 finiteScale(f32 scale)
{
    // 0 times infinity is NaN, but 0 times the largest f32 is 0. An infinite scale is therefore
    // cut to that number, and NaN is replaced by 0.
    constexpr f32 most = std::numeric_limits<f32>::max();
    return std::isnan(scale) ? 0 : std::clamp(scale, -most, most);
}

static void calculate(ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0, const tensor_desc_t& desc0,
                      const void* in1, const tensor_desc_t& desc1, f32 scale, bool wrap, bool toNearest, void* out,
                      const tensor_desc_t& descOut)
{
    withFormat(format, [&]<class T>(T) {
        // Words are the only elements with a fraction, and the only ones for which the products
        // are f64.
        constexpr bool isWord = sizeof(T) == 2;
        using Real = std::conditional_t<isWord, f64, f32>;
        // Bytes keep the scale as it is; bounded() deals with NaN in their results.
        const f32 factor = isWord ? finiteScale(scale) : scale;
        withFlag(wrap, [&](auto policy) {
            // Two words multiplied count 65536 for 1, the result 256, so the scale is divided by
            // 256: 2 * 1.5 is 512 * 384 = 196608, and / 256 that is 768, or 3. Sums and
            // differences don't use the scale.
            calculate<T, policy, Real>(operation, Real(factor) / (isWord ? 256 : 1), toNearest,
                                       sizesOf(descOut.dims, descOut.numDims),
                                       elementsOf(static_cast<T*>(out), descOut.strides, descOut.numDims),
                                       repeating<T>(in0, desc0), repeating<T>(in1, desc1));
        });
    });
}

// Follows the strides of all three tensors, and repeats elements like calculate does.
ZEL_API void tensorOpImplV(ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0, tensor_desc_t desc0,
                           const void* in1, tensor_desc_t desc1, f32 scale, bool wrap, bool toNearest, void* out,
                           tensor_desc_t descOut)
{
    // Writes to standard output for u8 products that wrap, and has no influence on the result.
    if (operation == tensorProduct && format == tensorU8 && wrap) {
        std::puts("convertPolicy = ZELVI_CONVERT_POLICY_WRAP");
        if (toNearest) std::puts("roundPolicy = ZELVI_ROUND_POLICY_TO_NEAREST_EVEN");
    }
    calculate(operation, format, in0, desc0, in1, desc1, scale, wrap, toNearest, out, descOut);
}

/// A tensor as the DSP takes it.
struct DspTensor {
    // The const is cast away so that one type can describe inputs and output. Those who make it
    // from an input must only read through it.
    DspTensor(const void* data, const tensor_desc_t& tensor) : data(const_cast<void*>(data))
    {
        // The arrays have six places, so a tensor may have no more than six dimensions. Sizes and
        // strides become u32 here.
        std::copy_n(tensor.dims, tensor.numDims, sizes);
        std::copy_n(tensor.strides, tensor.numDims, strides);
    }
    template <class T> T* as() const { return static_cast<T*>(data); }

    // Not owned; the tensor's memory must stay valid while the DSP works.
    void* data;
    // Unused dimensions have size 1 and stride 0, so code that goes through all six visits them
    // once.
    u32 sizes[6] = {1, 1, 1, 1, 1, 1}, strides[6] = {};
};

/// The only element of a dimension repeats.
static DspTensor repeatingOnDsp(const void* data, const tensor_desc_t& description)
{
    // Does for the DSP what repeating() does for the CPU. The output is not passed through here,
    // as each of its elements has its own place.
    DspTensor tensor(data, description);
    for (std::size_t k = 0; k < description.numDims; ++k)
        if (tensor.sizes[k] < 2) tensor.strides[k] = 0;
    return tensor;
}

/// The DSP adds and subtracts images. So all tensors pass through images, with an even number of rows.
template <class T>
static u32 throughImages(Row<T>* function, const DspTensor& a, const DspTensor& b, const DspTensor& out, bool wrap)
{
    // The width is fixed in elements, so a row has 128 bytes for bytes and 256 for words. The
    // images' rows have nothing to do with the tensor's.
    constexpr u32 width = 128, rowBytes = width * sizeof(T);
    // The output's size, which is also that of the images: inputs that repeat are written out in
    // full.
    const Six size = sizesOf(out.sizes, 6);
    // Strides of a tensor without gaps. For s16 and the size 10 * 4 they are 2, 20, 80, 80, 80,
    // 80.
    Six dense{sizeof(T)};
    for (int k = 1; k < 6; ++k) dense[k] = dense[k - 1] * size[k - 1];
    // Rounded up to whole pairs of rows: 300 elements of u8 take (300 + 255) / 256 = 2 pairs, that
    // is 512 bytes or 4 rows.
    const u64 bytes = (dense[5] * size[5] + 2 * rowBytes - 1) / (2 * rowBytes) * (2 * rowBytes);
    // Tested before the casts to u32 below, which would cut off the upper bits.
    if (bytes > UINT32_MAX) return ZELVI_ERROR_FAILURE;
    struct Free {
        void operator()(void* memory) const { zelMemFree(memory); }
    };
    // Owned here, so every return below frees the images that were allocated so far.
    std::unique_ptr<void, Free> images[3];
    for (auto& image : images) {
        image.reset(zelMemAlloc(u32(bytes), 16));
        if (!image) return ZELVI_ERROR_FAILURE;
        // The tensor may end before the last row does. Zeros give the DSP defined values for the
        // rest.
        std::memset(image.get(), 0, bytes);
    }
    T* const left = static_cast<T*>(images[0].get());
    T* const right = static_cast<T*>(images[1].get());
    T* const result = static_cast<T*>(images[2].get());
    // combine serves as a copy that knows strides: the source is passed twice and the second
    // element ignored.
    const auto copy = [&](Elements<T> to, Elements<const T> from) {
        combine(size, to, from, from, [](T element, T) { return element; });
    };
    // Stride 0 in a source spreads its element over the image, so the DSP function needn't know of
    // repetition.
    copy({left, dense}, elementsOf(a.as<const T>(), a.strides, 6));
    copy({right, dense}, elementsOf(b.as<const T>(), b.strides, 6));
    // The images are 128 elements wide and have bytes / rowBytes rows, an even number. The policy
    // is passed on, so unlike the rows on the CPU these may also wrap.
    const u32 status =
        function(left, width, u32(bytes / rowBytes), rowBytes, right, rowBytes, policyOf(wrap), result, rowBytes);
    // Only a success is copied back, so the output keeps its contents if the DSP fails. The
    // padding isn't copied, as `size` ends with the tensor.
    if (status == ZELVI_SUCCESS) copy(elementsOf(out.as<T>(), out.strides, 6), {result, dense});
    return status;
}

// Chooses a DSP function by format and operation. Inputs must come from repeatingOnDsp, so that
// single elements have stride 0.
static u32 calculateOnDsp(ElementwiseTensorMathOp operation, TensorCFmt format, const DspTensor& a, const DspTensor& b,
                          f32 scale, bool wrap, bool toNearest, const DspTensor& out)
{
    // Found from the output's sizes and handed to the tensor functions; the way through images
    // doesn't use it.
    u32 level = 0;
    get_dim_L(out.sizes, &level);
    // Only s8 has tensor functions for sums and differences, so the type is fixed.
    const auto sum = [&](zel::dsp::TensorSum<s8>* function) {
        return function(a.as<s8>(), b.as<s8>(), a.sizes, b.sizes, out.sizes, a.strides, b.strides, level, wrap, out.as<s8>(),
                        out.strides);
    };
    // T follows from the function passed. In contrast to sums it also gets the rounding and the
    // scale.
    const auto product = [&]<class T>(zel::dsp::TensorProduct<T>* function) {
        return function(a.as<T>(), b.as<T>(), a.sizes, b.sizes, out.sizes, a.strides, b.strides, level, wrap, toNearest,
                        out.as<T>(), out.strides, scale);
    };
    // Takes neither scale nor rounding, so it may serve sums and differences only.
    const auto images = [&]<class T>(Row<T>* function) { return throughImages(function, a, b, out, wrap); };
    const bool isSum = operation == tensorSum, isProduct = operation == tensorProduct;
    // Products have a tensor function for every format. Sums and differences of u8 and s16 go
    // through images. What is neither a sum nor a product counts as a difference; tensorOp has
    // kept out other operations.
    switch (format) {
    case tensorS8: return isProduct ? product(zelTensorMuls8Q) : sum(isSum ? zelTensorAdds8Q : zelTensorSubs8Q);
    case tensorU8: return isProduct ? product(zelTensorMulu8Q) : images(isSum ? zelAddu8Q : zelSubtractu8Q);
    case tensorQ8: return isProduct ? product(zelTensorMuls16Q) : images(isSum ? zelAdds16_v2Q : zelSubtracts16Q);
    }
    return ZELVI_SUCCESS;
}

// The common entry for the three operations and all modes. The data pointers are tested, the
// descriptions are followed without a test, so they must not be null.
ZEL_API u32 tensorOp(contextMode mode, ElementwiseTensorMathOp operation, TensorCFmt format, const void* in0,
                     const tensor_desc_t* desc0, const void* in1, const tensor_desc_t* desc1, f32 scale, bool wrap,
                     bool toNearest, void* out, const tensor_desc_t* descOut)
{
    if (!in0 || !in1 || !out) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // An unknown operation or format is reported as a success and leaves the output as it was. The
    // comparisons depend on tensorProduct and tensorS8 being the last of their enumerations.
    if (operation > tensorProduct || format > tensorS8) return ZELVI_SUCCESS;
    if (mode == modeDsp) {
        // Without a selected DSP the mode counts as unsupported, and nothing has been written by
        // then.
        if (!isDspSelected()) return ZELVI_ERROR_UNSUPPORTED_MODE;
        // Only the inputs are made to repeat; the output is described with its own strides.
        return calculateOnDsp(operation, format, repeatingOnDsp(in0, *desc0), repeatingOnDsp(in1, *desc1), scale, wrap,
                              toNearest, {out, *descOut});
    }
    // Both ways end in the same calculate, so the reference and the CPU agree in their results.
    if (mode == modeReference) calculate(operation, format, in0, *desc0, in1, *desc1, scale, wrap, toNearest, out, *descOut);
    else tensorOpImplV(operation, format, in0, *desc0, in1, *desc1, scale, wrap, toNearest, out, *descOut);
    return ZELVI_SUCCESS;
}

// Another type of elements: (value - offset) / norm, where a word counts 256 for 1.

static std::size_t elementCount(const u32* sixSizes)
{
    // A 64-bit product. With all six sizes used as factors, the places of missing dimensions must
    // hold 1.
    std::size_t count = 1;
    for (int k = 0; k < 6; ++k) count *= sixSizes[k];
    return count;
}

/// Of elements that lie side by side.
template <class S, class D>
static void convertElements(const S* src, std::size_t count, f32 scale, f32 offset, zelConvertPolicy policy, D* dst)
{
    // For s16 to u8 with scale 2 and offset 1, 768 becomes (768 / 256 - 1) * 2 = 4. From u8 to s16
    // the same scale and offset turn 3 into (3 - 1) * 2 * 256 = 1024.
    constexpr f32 unit = sizeof(S) == 2 ? 1 / 256.0f : 1, units = sizeof(D) == 2 ? 256 : 1;
    withFlag(policy == ZELVI_CONVERT_POLICY_WRAP, [=](auto wrap) {
        // fitReal cuts off the fraction, it doesn't round: 2.9 gives 2 and -2.9 gives -2.
        zel::forEach(count, [=](std::size_t i) { dst[i] = fitReal<D, wrap>((f32(src[i]) * unit - offset) * scale * units); });
    });
}

/// What the DSP has for a pair of types.
template <class S, class D> static constexpr zel::dsp::TensorConversion<S, D>* conversionOnDsp = nullptr;
// These pointers are used without a test. They cover the nine pairs that withFormats can produce
// from its three formats.
template <> constexpr zel::dsp::TensorConversion<s16, s16>* conversionOnDsp<s16, s16> = zelTensorConverts16s16Q;
template <> constexpr zel::dsp::TensorConversion<s16, u8>* conversionOnDsp<s16, u8> = zelTensorConverts16u8Q;
template <> constexpr zel::dsp::TensorConversion<s16, s8>* conversionOnDsp<s16, s8> = zelTensorConverts16s8Q;
template <> constexpr zel::dsp::TensorConversion<u8, s16>* conversionOnDsp<u8, s16> = zelTensorConvertu8s16Q;
template <> constexpr zel::dsp::TensorConversion<u8, u8>* conversionOnDsp<u8, u8> = zelTensorConvertu8u8Q;
template <> constexpr zel::dsp::TensorConversion<u8, s8>* conversionOnDsp<u8, s8> = zelTensorConvertu8s8Q;
template <> constexpr zel::dsp::TensorConversion<s8, s16>* conversionOnDsp<s8, s16> = zelTensorConverts8s16Q;
template <> constexpr zel::dsp::TensorConversion<s8, u8>* conversionOnDsp<s8, u8> = zelTensorConverts8u8Q;
template <> constexpr zel::dsp::TensorConversion<s8, s8>* conversionOnDsp<s8, s8> = zelTensorConverts8s8Q;

// The unnamed parameters are the strides of source and destination; they are there for the
// signature and have no effect.
ZEL_API void zelTensorConverts16s16V(const s16* src, const u32*, const u32* sizes, f32 scale, f32 offset,
                                     zelConvertPolicy policy, const u32*, s16* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConverts16u8V(const s16* src, const u32*, const u32* sizes, f32 scale, f32 offset,
                                    zelConvertPolicy policy, const u32*, u8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// The whole part of a word lies between -128 and 127, so at scale 1 and offset 0 no value has to
// saturate.
ZEL_API void zelTensorConverts16s8V(const s16* src, const u32*, const u32* sizes, f32 scale, f32 offset,
                                    zelConvertPolicy policy, const u32*, s8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConvertu8s16V(const u8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                    const u32*, s16* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// With scale 1 and offset 0 this is a plain copy; a scale of 2 takes 200 to 400, which saturates
// to 255 or wraps to 144.
ZEL_API void zelTensorConvertu8u8V(const u8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, u8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConvertu8s8V(const u8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, s8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConverts8s16V(const s8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                    const u32*, s16* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

ZEL_API void zelTensorConverts8u8V(const s8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, u8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

// Symmetric limits can't be assumed: with scale -1, -128 becomes 128 and saturates to 127.
ZEL_API void zelTensorConverts8s8V(const s8* src, const u32*, const u32* sizes, f32 scale, f32 offset, zelConvertPolicy policy,
                                   const u32*, s8* dst)
{
    convertElements(src, elementCount(sizes), scale, offset, policy, dst);
}

/// Calls use(S(), D()) for the types of two formats.
template <class Use> static void withFormats(TensorCFmt source, TensorCFmt destination, Use use)
{
    // If either format is unknown, `use` isn't called at all.
    withFormat(source, [&](auto s) { withFormat(destination, [&](auto d) { use(s, d); }); });
}

// Turns the flag of the tensor functions into the policy that the functions of the vision library
// take.
static zelConvertPolicy policyOf(bool wrap) { return wrap ? ZELVI_CONVERT_POLICY_WRAP : ZELVI_CONVERT_POLICY_SATURATE; }

/// For dense tensors, like the nine functions above: it reads no strides.
ZEL_API void tensorConvertDepthImplV(const void* in, tensor_desc_t, TensorCFmt srcFormat, TensorCFmt dstFormat, bool wrap,
                                     f32 norm, f32 offset, void* out, tensor_desc_t outDesc)
{
    // std::reduce may multiply in any order, which makes no difference for whole numbers. Without
    // dimensions the count is 1.
    const std::size_t count = std::reduce(outDesc.dims, outDesc.dims + outDesc.numDims, u64{1}, std::multiplies());
    withFormats(srcFormat, dstFormat, [&]<class S, class D>(S, D) {
        convertElements(static_cast<const S*>(in), count, 1 / norm, offset, policyOf(wrap), static_cast<D*>(out));
    });
}

/// A whole number of 32 bits.
static bool isWhole(f32 value) { return std::abs(value) < 0x1p31f && value == std::trunc(value); }

// Has two ways: real numbers and strides on the CPU, or one call of a DSP function for the whole
// tensor. A mode that can't do the conversion exactly says so by its status before anything is
// written.
ZEL_API u32 tensorConvertDepth(contextMode mode, const void* in, const tensor_desc_t* inDesc, TensorCFmt srcFormat,
                               TensorCFmt dstFormat, bool wrap, f32 norm, f32 offset, void* out, const tensor_desc_t* outDesc)
{
    if (!in || !out) return ZELVI_ERROR_BAD_PARAMETER;
    if (mode > modeReference) return ZELVI_ERROR_UNSUPPORTED_MODE;
    // Returns a success in any case, as the loops on the CPU have no way to fail.
    if (mode != modeDsp) {
        withFormats(srcFormat, dstFormat, [&]<class S, class D>(S, D) {
            const auto from = elementsOf(static_cast<const S*>(in), inDesc->strides, inDesc->numDims);
            const auto to = elementsOf(static_cast<D*>(out), outDesc->strides, outDesc->numDims);
            // Runs are formed from both tensors' strides, so convertElements can treat its two
            // pointers as dense.
            eachRun(sizesOf(outDesc->dims, outDesc->numDims), to, from, [&](std::size_t count, D* dst, const S* src) {
                convertElements(src, count, 1 / norm, offset, policyOf(wrap), dst);
            });
        });
        return ZELVI_SUCCESS;
    }
    // The DSP gets whole numbers: the scale in 32768ths, and the shift in 32768ths, or in 256ths if the source has words.
    const f32 scale = 1 / norm, shift = scale * offset;
    // Both tests use the products that the comment above describes. For norm 2 and offset 3 the
    // scale is 16384 and the shift 1.5 is 49152, or 384 for words: all whole, so the DSP can take
    // it. For norm 3 the scale is not.
    if (!isWhole(scale * 32768) || !isWhole(shift * (srcFormat == tensorQ8 ? 256 : 32768))) return ZELVI_ERROR_UNSUPPORTED_MODE;
    const DspTensor from(in, *inDesc), to(out, *outDesc);
    u32 status = ZELVI_SUCCESS;
    withFormats(srcFormat, dstFormat, [&]<class S, class D>(S, D) {
        // The DSP function gets the scale and the offset themselves; the shift above serves only
        // for the test. One set of sizes is enough, because both tensors have the same.
        status = conversionOnDsp<S, D>(from.as<S>(), from.strides, to.sizes, wrap, to.strides, to.as<D>(), scale, offset);
    });
    return status;
}

// ---- The kernels for sums, differences and products ------------------------------------------

static tensor_desc_t descriptionOf(const Tensor& tensor)
{
    // Holds pointers into the tensor, not copies, so the description must not outlive it.
    return {tensor.dimensionCount, tensor.dimensions.data(), tensor.strides.data()};
}

/// The only element of a dimension repeats as often as the other tensor has some.
static void checkOperands(const Tensor& in1, const Tensor& in2, const Tensor& out)
{
    // All three must have one type, since tensorOp gets a single format for inputs and output.
    require(haveSameType(in1, in2) && haveSameType(in1, out) && isQ8OrBytes(in1), VX_ERROR_INVALID_FORMAT);
    const vx_size count = in1.dimensionCount;
    require(in2.dimensionCount == count && out.dimensionCount == count, VX_ERROR_INVALID_DIMENSION);
    for (vx_size k = 0; k < count; ++k) {
        const vx_size a = in1.dimensions[k], b = in2.dimensions[k];
        // Sizes 4 * 1 and 1 * 3 give 4 * 3. Sizes 4 and 2 are refused, as only a single element
        // repeats. The output must have exactly the larger extent, because the loops go by its
        // size.
        require((a == b || a == 1 || b == 1) && out.dimensions[k] == (a == 1 ? b : a), VX_ERROR_INVALID_DIMENSION);
    }
}

static void checkOverflowPolicy(vx_enum policy)
{
    // Anything else would silently saturate later, as runTensorOp only compares with WRAP.
    require(policy == VX_CONVERT_POLICY_WRAP || policy == VX_CONVERT_POLICY_SATURATE, VX_ERROR_INVALID_VALUE);
}
// The comparison is false for NaN, so that is refused together with negative numbers.
static void checkScale(f32 scale) { require(scale >= 0, VX_ERROR_INVALID_VALUE); }

static vx_status runTensorOp(contextMode mode, ElementwiseTensorMathOp operation, const Tensor& in1, const Tensor& in2,
                             f32 scale, vx_enum overflow, vx_enum rounding, Tensor& out)
{
    // Checked here too, so that callers such as addSubAtOnce needn't compare the tensors
    // themselves.
    checkOperands(in1, in2, out);
    const tensor_desc_t desc1 = descriptionOf(in1), desc2 = descriptionOf(in2), descOut = descriptionOf(out);
    // Fetched before withFallback, so that all attempts use the same memory.
    const void *const a = memoryOf(in1), *const b = memoryOf(in2);
    void* const d = memoryOf(out);
    return withFallback(mode, [&](contextMode m) {
        // The format of the first input stands for all three tensors. The policies become flags at
        // this point: saturate and round toward zero are `false`.
        return tensorOp(m, operation, getTensorCFmt(in1), a, &desc1, b, &desc2, scale, overflow == VX_CONVERT_POLICY_WRAP,
                        rounding == VX_ROUND_POLICY_TO_NEAREST_EVEN, d, &descOut);
    });
}

// The operation is a template argument, so that each kernel gets a function with the signature
// that `.run` needs. The two zeros are scale and rounding, which sums and differences don't use.
template <ElementwiseTensorMathOp operation> static vx_status tensorAddSubAll(contextMode mode, const Arguments& args)
{
    return runTensorOp(mode, operation, args.get<Tensor>(0), args.get<Tensor>(1), 0, args.value<vx_enum>(2), 0,
                       args.get<Tensor>(3));
}

// Shared by both kernels below, whose parameters are the same.
static void tensorAddSubInputValidator(const Arguments& args)
{
    checkOperands(args.get<Tensor>(0), args.get<Tensor>(1), args.get<Tensor>(3));
    checkOverflowPolicy(args.value<vx_enum>(2));
}

// The list's order is that of vxTensorAddNode, and its positions are the numbers that
// tensorAddSubAll and the validator use.
extern constinit const StockKernelNative g_kernelTensorAdd{
    .name = "org.khronos.openvx.tensor_add",
    .enumeration = VX_KERNEL_TENSOR_ADD,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {3, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorAddSubAll<tensorSum>,
    .checkInputs = tensorAddSubInputValidator,
};

// Differs from the sum only in name, number and operation. The order of the inputs counts here:
// parameter 1 is subtracted from parameter 0.
extern constinit const StockKernelNative g_kernelTensorSub{
    .name = "org.khronos.openvx.tensor_sub",
    .enumeration = VX_KERNEL_TENSOR_SUBTRACT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {3, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorAddSubAll<tensorDifference>,
    .checkInputs = tensorAddSubInputValidator,
};

static vx_status tensorMultiplyAll(contextMode mode, const Arguments& args)
{
    const f32 scale = args.value<f32>(2);
    // The scalar is read anew at each run, so its value is checked again before use.
    checkScale(scale);
    return runTensorOp(mode, tensorProduct, args.get<Tensor>(0), args.get<Tensor>(1), scale, args.value<vx_enum>(3),
                       args.value<vx_enum>(4), args.get<Tensor>(5));
}

static void tensorMultiplyInputValidator(const Arguments& args)
{
    // The tensors come before the policies and the scale, which settles the error reported when
    // several are wrong.
    checkOperands(args.get<Tensor>(0), args.get<Tensor>(1), args.get<Tensor>(5));
    checkOverflowPolicy(args.value<vx_enum>(3));
    const vx_enum rounding = args.value<vx_enum>(4);
    require(rounding == VX_ROUND_POLICY_TO_ZERO || rounding == VX_ROUND_POLICY_TO_NEAREST_EVEN, VX_ERROR_INVALID_VALUE);
    checkScale(args.value<f32>(2));
}

// Parameters 2 to 4 are scale, overflow and rounding, in the order that tensorMultiplyAll reads
// them.
extern constinit const StockKernelNative g_kernelTensorMultiply{
    .name = "org.khronos.openvx.tensor_multiply",
    .enumeration = VX_KERNEL_TENSOR_MULTIPLY,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_TENSOR},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {4, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {5, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorMultiplyAll,
    .checkInputs = tensorMultiplyInputValidator,
};

/// The immediate functions never use the DSP.
static contextMode modeForTensorsAtOnce(contextMode mode) { return mode == modeDsp ? modeCpu : mode; }

// The common body of the two functions below. The handles are checked here, the tensors in
// runTensorOp.
static vx_status addSubAtOnce(contextMode mode, ElementwiseTensorMathOp operation, vx_tensor input1, vx_tensor input2,
                              int policy, vx_tensor output)
{
    return statusOf([&] {
        const Tensor &in1 = checked(input1), &in2 = checked(input2);
        return runTensorOp(modeForTensorsAtOnce(mode), operation, in1, in2, 0, policy, 0, checked(output));
    });
}

VX_EXPORT vx_status vxuTvkTensorAdd(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2, int policy,
                                    vx_tensor output)
{
    return addSubAtOnce(mode, tensorSum, input1, input2, policy, output);
}

VX_EXPORT vx_status vxuTvkTensorSubtract(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2, int policy,
                                         vx_tensor output)
{
    return addSubAtOnce(mode, tensorDifference, input1, input2, policy, output);
}

// Reads the scale from its scalar at once and then works like the kernel, but not on the DSP.
VX_EXPORT vx_status vxuTvkTensorMultiply(contextMode mode, vx_context, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                         int overflowPolicy, int roundingPolicy, vx_tensor output)
{
    return statusOf([&] {
        const Tensor &in1 = checked(input1), &in2 = checked(input2);
        Tensor& out = checked(output);
        // Made ahead of the test of the scale, so unsuitable tensors are reported first.
        // runTensorOp repeats this check for its other callers.
        checkOperands(in1, in2, out);
        checkOverflowPolicy(overflowPolicy);
        const f32 factor = checked(scale).getValue<f32>();
        checkScale(factor);
        return runTensorOp(modeForTensorsAtOnce(mode), tensorProduct, in1, in2, factor, overflowPolicy, roundingPolicy, out);
    });
}

// ---- The kernel for other types --------------------------------------------------------------

static void checkConversion(const Tensor& in, const Tensor& out)
{
    require(isQ8OrBytes(in) && isQ8OrBytes(out), VX_ERROR_INVALID_FORMAT);
    // The elements are counted by the output's sizes, so the input must have the same; a single
    // element doesn't repeat here.
    require(in.dimensionCount == out.dimensionCount && in.dimensions == out.dimensions, VX_ERROR_INVALID_DIMENSION);
}

static vx_status runTensorConvertDepth(contextMode mode, const Tensor& in, vx_enum policy, f32 norm, f32 offset, Tensor& out)
{
    // Must stay ahead of the rest: tensorConvertDepth compares no sizes.
    checkConversion(in, out);
    const tensor_desc_t inDesc = descriptionOf(in), outDesc = descriptionOf(out);
    const void* const s = memoryOf(in);
    void* const d = memoryOf(out);
    return withFallback(mode, [&](contextMode m) {
        // Source and destination have formats of their own, in contrast to tensorOp.
        return tensorConvertDepth(m, s, &inDesc, getTensorCFmt(in), getTensorCFmt(out), policy == VX_CONVERT_POLICY_WRAP, norm,
                                  offset, d, &outDesc);
    });
}

// Takes the arguments apart by their positions: 1 is the policy, 2 the norm and 3 the offset.
static vx_status tensorConvertDepthAll(contextMode mode, const Arguments& args)
{
    return runTensorConvertDepth(mode, args.get<Tensor>(0), args.value<vx_enum>(1), args.value<f32>(2), args.value<f32>(3),
                                 args.get<Tensor>(4));
}

static void tensorConvertDepthInputValidator(const Arguments& args)
{
    // The policy is checked first, so its error is reported if the tensors are wrong as well.
    checkOverflowPolicy(args.value<vx_enum>(1));
    checkConversion(args.get<Tensor>(0), args.get<Tensor>(4));
}

// Norm and offset are both FLOAT32 scalars, so an exchange of parameters 2 and 3 wouldn't be
// noticed by their types.
extern constinit const StockKernelNative g_kernelTensorConvertDepth{
    .name = "org.khronos.openvx.tensor_convert_depth",
    .enumeration = VX_KERNEL_TENSOR_CONVERT_DEPTH,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_TENSOR},
            {1, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},
            {2, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {3, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_FLOAT32},
            {4, VX_OUTPUT, VX_TYPE_TENSOR},
        },
    .run = tensorConvertDepthAll,
    .checkInputs = tensorConvertDepthInputValidator,
};

VX_EXPORT vx_status vxuTvkTensorConvertDepth(contextMode mode, vx_context, vx_tensor input, int policy, vx_scalar norm,
                                             vx_scalar offset, vx_tensor output)
{
    return statusOf([&] {
        const Tensor& in = checked(input);
        Tensor& out = checked(output);
        checkConversion(in, out);
        checkOverflowPolicy(policy);
        const Scalar &divisor = checked(norm), &subtrahend = checked(offset);
        // The values are taken out of the scalars before the work starts; a mode of DSP is
        // replaced by the CPU.
        return runTensorConvertDepth(modeForTensorsAtOnce(mode), in, policy, divisor.getValue<f32>(),
                                     subtrahend.getValue<f32>(), out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

// Like the other three immediate functions it passes no mode; runImmediate adds that in front.
VX_API vx_status vxuTensorAdd(vx_context context, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    return runImmediate(vxuTvkTensorAdd, context, input1, input2, policy, output);
}
VX_API vx_status vxuTensorSubtract(vx_context context, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    return runImmediate(vxuTvkTensorSubtract, context, input1, input2, policy, output);
}
VX_API vx_status vxuTensorMultiply(vx_context context, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                   vx_enum overflow_policy, vx_enum rounding_policy, vx_tensor output)
{
    return runImmediate(vxuTvkTensorMultiply, context, input1, input2, scale, overflow_policy, rounding_policy, output);
}
VX_API vx_status vxuTensorConvertDepth(vx_context context, vx_tensor input, vx_enum policy, vx_scalar norm, vx_scalar offset,
                                       vx_tensor output)
{
    return runImmediate(vxuTvkTensorConvertDepth, context, input, policy, norm, offset, output);
}

// Only makes a node: the sum is calculated by the kernel's `.run` function when the graph is
// executed.
VX_API vx_node vxTensorAddNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    return makeNode(graph, g_kernelTensorAdd, {input1, input2, policy, output});
}
VX_API vx_node vxTensorSubtractNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_enum policy, vx_tensor output)
{
    return makeNode(graph, g_kernelTensorSub, {input1, input2, policy, output});
}
// Plain enumeration values stand in the list beside the handles; they take the places of the
// kernel's scalar parameters 3 and 4.
VX_API vx_node vxTensorMultiplyNode(vx_graph graph, vx_tensor input1, vx_tensor input2, vx_scalar scale,
                                    vx_enum overflow_policy, vx_enum rounding_policy, vx_tensor output)
{
    return makeNode(graph, g_kernelTensorMultiply, {input1, input2, scale, overflow_policy, rounding_policy, output});
}
// Norm and offset stay scalars here, and tensorConvertDepthAll reads their values at each run.
VX_API vx_node vxTensorConvertDepthNode(vx_graph graph, vx_tensor input, vx_enum policy, vx_scalar norm, vx_scalar offset,
                                        vx_tensor output)
{
    return makeNode(graph, g_kernelTensorConvertDepth, {input, policy, norm, offset, output});
}
