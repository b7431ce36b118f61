// What the kernels share that add, subtract, multiply or convert the elements of tensors.
#pragma once
#include "kernels/standard/tensors.h"
#include <cmath>

namespace tvk::openvx {

// ---- Numbers ---------------------------------------------------------------------------------

/// Calls use(flag) with the flag as a constant: a loop that tests it for each element is slow.
template <class Use> void withFlag(bool flag, Use use)
{
    if (flag) use(std::true_type());
    else use(std::false_type());
}

/// Calls use(T()) for the type of a format's elements.
template <class Use> void withFormat(TensorCFmt format, Use use)
{
    switch (format) {
    case tensorQ8: return use(s16());
    case tensorU8: return use(u8());
    case tensorS8: return use(s8());
    }
}

/// Wraps or saturates a whole number.
template <class T, bool wrap, class Whole> T fit(Whole value) { return wrap ? T(value) : zel::clampTo<T>(value); }

/// Within the limits; the lower one for NaN. Each processor has instructions for its form.
template <class Real> Real bounded(Real value, Real low, Real high)
{
#ifdef __aarch64__
    return std::fmin(std::fmax(value, low), high);
#else
    value = value > low ? value : low;
    return value < high ? value : high;
#endif
}

/// Wraps or saturates the whole part. What lies beyond 32 bits wraps like their limit, and NaN like 0.
template <class T, bool wrap, class Real> T fitReal(Real value)
{
    using Limits = std::numeric_limits<std::conditional_t<wrap, s32, T>>;
    constexpr Real low = Real(Limits::min()), high = Real(Limits::max());
    if constexpr (!wrap || sizeof(Real) == 8) return T(s32(bounded(value, low, high)));
    else return T(value >= high ? Limits::max() : s32(bounded(value, low, high - 128))); // `high` is 2^31 here
}

inline zelConvertPolicy policyOf(bool wrap) { return wrap ? ZELVI_CONVERT_POLICY_WRAP : ZELVI_CONVERT_POLICY_SATURATE; }

// ---- Descriptions ----------------------------------------------------------------------------

inline tensor_desc_t descriptionOf(const Tensor& tensor)
{
    return {tensor.dimensionCount, tensor.dimensions.data(), tensor.strides.data()};
}

/// A tensor as the DSP takes it.
struct DspTensor {
    DspTensor(const void* data, const tensor_desc_t& tensor) : data(const_cast<void*>(data))
    {
        std::copy_n(tensor.dims, tensor.numDims, sizes);
        std::copy_n(tensor.strides, tensor.numDims, strides);
    }
    template <class T> T* as() const { return static_cast<T*>(data); }

    void* data;
    u32 sizes[6] = {1, 1, 1, 1, 1, 1}, strides[6] = {};
};

// ---- Parts of the kernels --------------------------------------------------------------------

inline void checkOverflowPolicy(vx_enum policy)
{
    require(policy == VX_CONVERT_POLICY_WRAP || policy == VX_CONVERT_POLICY_SATURATE, VX_ERROR_INVALID_VALUE);
}

/// The immediate functions never use the DSP.
inline contextMode modeForTensorsAtOnce(contextMode mode) { return mode == modeDsp ? modeCpu : mode; }

/// Refuses tensors that differ in type or size. Only a dimension with a single element, which repeats, may meet a longer one.
void checkTensorOperands(const Tensor& in1, const Tensor& in2, const Tensor& out);

/// The run function of sums, differences and products. Only products use the scale and the rounding.
vx_status runTensorOp(contextMode mode, ElementwiseTensorMathOp operation, const Tensor& in1, const Tensor& in2, f32 scale,
                      vx_enum overflow, vx_enum rounding, Tensor& out);

} // namespace tvk::openvx
