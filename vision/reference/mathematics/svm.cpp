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

/// tanh(x)
static f32 sigmoid(f32 x)
{
    const f32 e = powerOfTwo(std::min(x * -2 * log2OfE, 127.0f));
    return (1 - e) / (e + 1);
}

/// What is added up over the features of two vectors, for numbers or lanes of them.
static constexpr auto product = [](auto a, auto b) { return a * b; };
static constexpr auto squaredDifference = [](auto a, auto b) { return (a - b) * (a - b); };

/// The sums of a vector with `count` support vectors from `first` on, in the order of ByFour::dot. Each feature of the vector
/// is loaded once for all of them.
template <std::size_t count, class Term>
static void sumBlock(Term term, const f32* vector, Plane<const f32> sv, std::size_t first, std::size_t length, f32* sums)
{
    const std::size_t inLanes = length - length % 4;
    std::array<ByFour::Lanes, count> partial{};
    for (std::size_t i = 0; i < inLanes; i += 4) {
        const ByFour::Lanes features = ByFour::load(vector + i);
        for (std::size_t s = 0; s < count; ++s) partial[s] += term(features, ByFour::load(sv.row(first + s) + i));
    }
    std::array<f32, count> whole;
    for (std::size_t s = 0; s < count; ++s) whole[s] = (partial[s][0] + partial[s][1]) + (partial[s][2] + partial[s][3]);
    for (std::size_t i = inLanes; i < length; ++i)
        for (std::size_t s = 0; s < count; ++s) whole[s] += term(vector[i], sv.row(first + s)[i]);
    std::copy(whole.begin(), whole.end(), sums + first);
}

/// The sum of a vector with each support vector.
template <class Term>
static void sumEach(ByFour, Term term, const f32* vector, Plane<const f32> sv, std::size_t svNum, std::size_t length, f32* sums)
{
    constexpr std::size_t block = 4;
    std::size_t s = 0;
    for (; s + block <= svNum; s += block) sumBlock<block>(term, vector, sv, s, length, sums);
    for (; s < svNum; ++s) sumBlock<1>(term, vector, sv, s, length, sums);
}
template <class Term>
static void sumEach(InOrder, Term term, const f32* vector, Plane<const f32> sv, std::size_t svNum, std::size_t length,
                    f32* sums)
{
    for (std::size_t s = 0; s < svNum; ++s) {
        f32 sum = 0;
        for (std::size_t i = 0; i < length; ++i) sum += term(vector[i], sv.row(s)[i]);
        sums[s] = sum;
    }
}

template <class Sums>
static zelStatus predict(u32 kernelType, s32 degree, f32 gamma, f32 coef0, Plane<const f32> sv, std::size_t length,
                         std::size_t svNum, const f32* svCoef, f32 rho, Plane<const f32> vec, std::size_t vecNum,
                         f32* confidence)
{
    Scratch<f32> scratch(svNum);
    if (!scratch) return ZELVI_ERROR_NO_MEMORY;
    f32* const similarities = scratch.data();
    const auto run = [&](auto term, auto similarityOfSum) {
        for (std::size_t v = 0; v < vecNum; ++v) {
            sumEach(Sums(), term, vec.row(v), sv, svNum, length, similarities);
            std::transform(similarities, similarities + svNum, similarities, similarityOfSum);
            confidence[v] = Sums::dot(svCoef, similarities, svNum) - rho;
        }
        return ZELVI_SUCCESS;
    };
    switch (kernelType) {
    case ZELVI_SVM_LINEAR: return run(product, [](f32 sum) { return sum; });
    case ZELVI_SVM_POLYNOMIAL: return run(product, [=](f32 sum) { return power(sum * gamma + coef0, degree); });
    case ZELVI_SVM_SIGMOID: return run(product, [=](f32 sum) { return sigmoid(sum * gamma + coef0); });
    case ZELVI_SVM_RBF: return run(squaredDifference, [=](f32 sum) { return powerOfTwo(sum * -gamma * log2OfE); });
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
