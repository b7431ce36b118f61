// The inner step of products of matrices.
#include "vision/reference/mathematics/weighted_rows.h"

namespace zel {

void addWeightedWordsC(s16 firstWeight, const s16* first, s16 secondWeight, const s16* second, std::size_t count, s64* sums)
{
    addWeightedRows(firstWeight, first, secondWeight, second, count, sums);
}
ZEL_NEON(addWeightedWordsC, addWeightedWordsV)

} // namespace zel
