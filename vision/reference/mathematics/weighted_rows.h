// The inner step of products of matrices.
#pragma once
#include "vision/core/loops.h"

namespace zel {

/// Adds two rows to the sums of their columns, each times its weight.
template <class T, class Sum>
void addWeightedRows(T firstWeight, const T* first, T secondWeight, const T* second, std::size_t count, Sum* sums)
{
    forEach(count, [=](std::size_t i) { sums[i] += Sum(firstWeight) * Sum(first[i]) + Sum(secondWeight) * Sum(second[i]); });
}

/// The same for words.
using AddWeightedWords = void(s16 firstWeight, const s16* first, s16 secondWeight, const s16* second, std::size_t count,
                              s64* sums);
extern "C" AddWeightedWords addWeightedWordsC, addWeightedWordsV;

} // namespace zel
