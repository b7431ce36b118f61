// On which side of a trained border vectors lie, and how far from it.
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/linear.h"
#include "vision/reference/mathematics/math.h"

using namespace zel;

static constexpr f32 log2OfE = 1.442695f;

static f32 power(f32 base, s32 exponent)
{
    f32 result = 1;
    for (; exponent > 0; exponent /= 2, base *= base)
        if (exponent % 2) result *= base;
    return result;
}

/// Roughly tanh(x).
static f32 sigmoid(f32 x)
{
    const f32 e = powerOfTwo(std::min(x * -2 * log2OfE, 127.0f));
    return (1 - e) / (e + 1);
}

template <class Sums>
static zelStatus predict(u32 kernelType, s32 degree, f32 gamma, f32 coef0, Plane<const f32> sv, std::size_t length,
                         std::size_t svNum, const f32* svCoef, f32 rho, Plane<const f32> vec, std::size_t vecNum,
                         f32* confidence)
{
    Scratch<f32> similarities(svNum), differences(length);
    if (!similarities || !differences) return ZELVI_ERROR_NO_MEMORY;
    const auto run = [&](auto similarity) {
        for (std::size_t v = 0; v < vecNum; ++v) {
            for (std::size_t s = 0; s < svNum; ++s) similarities[s] = similarity(vec.row(v), sv.row(s));
            confidence[v] = Sums::dot(svCoef, similarities.data(), svNum) - rho;
        }
        return ZELVI_SUCCESS;
    };
    const auto product = [=](const f32* a, const f32* b) { return Sums::dot(a, b, length); };
    switch (kernelType) {
    case ZELVI_SVM_LINEAR: return run(product);
    case ZELVI_SVM_POLYNOMIAL: return run([=](auto a, auto b) { return power(product(a, b) * gamma + coef0, degree); });
    case ZELVI_SVM_SIGMOID: return run([=](auto a, auto b) { return sigmoid(product(a, b) * gamma + coef0); });
    case ZELVI_SVM_RBF:
        return run([&](auto a, auto b) {
            for (std::size_t i = 0; i < length; ++i) differences[i] = a[i] - b[i];
            return powerOfTwo(product(differences.data(), differences.data()) * -gamma * log2OfE);
        });
    default: return ZELVI_ERROR_BAD_PARAMETER;
    }
}

#define DEFINE_SVM_PREDICTION(name, Sums)                                                                                   \
    extern "C" zelStatus name(u32 kernelType, s32 degree, f32 gamma, f32 coef0, const f32* sv, u32 svLen, u32 svNum,        \
                              u32 svStride, const f32* svCoef, f32 rho, const f32* vec, u32 vecNum, u32 vecStride,          \
                              f32* confidence)                                                                              \
    {                                                                                                                       \
        return predict<Sums>(kernelType, degree, gamma, coef0, {sv, svStride}, svLen, svNum, svCoef, rho, {vec, vecStride}, \
                             vecNum, confidence);                                                                           \
    }
DEFINE_SVM_PREDICTION(zelSVMPredict2Classf32C, InOrder)
DEFINE_SVM_PREDICTION(zelSVMPredict2Classf32V, ByFour)
