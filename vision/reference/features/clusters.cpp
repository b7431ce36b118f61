// One round of k-means clustering: binds vectors to their nearest centres, and moves the centres to their members.
#include "vision/reference/features/clusters.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "zel/zel_feature.h"
#include <array>
#include <cmath>
#include <numeric>

using namespace zel;

/// The caller's arrays.
struct Clusters {
    // Negative counts become 0, so that the loops over clusters and dimensions do not run. Both
    // planes share one stride in bytes. Pointers may be null where the arrays are not used:
    // moveCentres needs the sums and members alone.
    Clusters(s32 count, s32 dimensions, const f32* centres, s32 stride, f32* sums, u32* members, u32* bindings, f32* distances)
        : count(std::size_t(std::max(count, 0))), dimensions(std::size_t(std::max(dimensions, 0))),
          centres{centres, u32(stride)}, sums{sums, u32(stride)}, members(members), bindings(bindings), distances(distances)
    {
    }

    std::size_t count, dimensions;
    Plane<const f32> centres;
    // The caller's new centres. bindVectors leaves plain sums of the members here, which
    // moveCentres then scales in place.
    Plane<f32> sums;
    // members has an entry for each cluster, bindings one for each vector.
    u32 *members, *bindings;
    f32* distances; // of all members together
};

/// Centres side by side: their first numbers, then their second ones, and so on.
constexpr std::size_t lanes = 16;
using Lanes = std::array<f32, lanes>;

/// For vectors and centres of length 1 their product tells the distance.
template <bool unitLength, class T> static Lanes distancesTo(const Lanes* centres, const T* vector, std::size_t dimensions)
{
    using Four [[gnu::vector_size(16)]] = f32;
    // With 8 dimensions this adds numbers 0 and 4, then 1 and 5, 2 and 6, 3 and 7, and joins the
    // four parts. Floats round at each addition, so another order can change the last digits and
    // with them a close decision.
    const std::size_t step = unitLength && dimensions % 4 == 0 ? 4 : 1; // every fourth number by itself, then their sum
    Four sums[lanes / 4] = {};
    for (std::size_t first = 0; first < step; ++first) {
        Four parts[lanes / 4] = {};
        for (std::size_t i = first; i < dimensions; i += step)
#pragma GCC unroll 4
            for (std::size_t c = 0; c < lanes / 4; ++c) {
                // centres + i holds number i of 16 centres; its c-th quarter belongs to centres 4
                // * c to 4 * c + 3. The vector's number is spread over all four.
                const Four centre = reinterpret_cast<const Four*>(centres + i)[c], difference = f32(vector[i]) - centre;
                parts[c] += unitLength ? f32(vector[i]) * centre : difference * difference;
            }
#pragma GCC unroll 4
        for (std::size_t c = 0; c < lanes / 4; ++c) sums[c] += parts[c];
    }
    Lanes result;
    for (std::size_t c = 0; c < lanes; ++c) {
        const f32 sum = sums[c / 4][c % 4];
        // For unit vectors the squared distance is 2 - 2 * product: a product of 0.5 gives a
        // distance of 1. Rounding can lift the product slightly above 1, and without the lower
        // bound the root would then not be a number.
        result[c] = std::sqrt(std::max(unitLength ? 2 - 2 * sum : sum, 0.0f));
    }
    return result;
}

/// vectorAt(i) points to the i-th vector.
template <bool unitLength, class VectorAt> static s32 bindVectors(s32 vectors, VectorAt vectorAt, const Clusters& clusters)
{
    const std::size_t count = clusters.count, dimensions = clusters.dimensions;
    // Without clusters there is nothing to bind to, and the caller's arrays stay as they were.
    if (!count) return ZELVI_SUCCESS;
    // Rounded up to whole groups: 20 centres take two groups, each with one Lanes per dimension.
    const Scratch<Lanes> centres((count + lanes - 1) / lanes * dimensions);
    // Of the members of each cluster. Floats would lose digits of coordinates far from 0.
    using Sum = std::conditional_t<std::is_same_v<decltype(vectorAt(0)), const u8*>, u64, f64>;
    const Scratch<Sum> sums(count * dimensions);
    const Scratch<f64> sumsOfDistances(count);
    // Nothing of the caller's has been written yet, so a failure leaves all the arrays unchanged.
    if (!centres || !sums || !sumsOfDistances) return ZELVI_ERROR_NO_MEMORY;
    std::fill_n(sums.data(), count * dimensions, Sum(0));
    std::fill_n(sumsOfDistances.data(), count, 0.0);
    for (std::size_t c = 0; c < count; ++c) {
        // Centre 20 goes to lane 4 of the second group. After this copy the caller's centres are
        // not read again, so writing the sums at the end cannot disturb the search.
        for (std::size_t i = 0; i < dimensions; ++i)
            centres[c / lanes * dimensions + i][c % lanes] = clusters.centres.row(c)[i];
        clusters.members[c] = 0;
    }
    for (s32 v = 0; v < vectors; ++v) {
        const auto* const vector = vectorAt(v);
        f32 nearest = 0;
        std::size_t cluster = 0;
        for (std::size_t first = 0; first < count; first += lanes) {
            const Lanes distances = distancesTo<unitLength>(&centres[first / lanes * dimensions], vector, dimensions);
            // The last group may have lanes that were not filled, so the loop stops at count. The
            // first centre is taken without comparison, which gives nearest its first value; after
            // that, a tie stays with the lower number.
            for (std::size_t c = first; c < std::min(count, first + lanes); ++c)
                if (!c || distances[c - first] < nearest) {
                    nearest = distances[c - first];
                    cluster = c;
                }
        }
        // The position in the order of vectorAt counts here: where the caller passes indices,
        // bindings[v] belongs to the point indices[v].
        clusters.bindings[v] = u32(cluster);
        ++clusters.members[cluster];
        sumsOfDistances[cluster] += nearest;
        Sum* const sum = &sums[cluster * dimensions];
        for (std::size_t i = 0; i < dimensions; ++i) sum[i] += vector[i];
    }
    for (std::size_t c = 0; c < count; ++c) {
        // Converts to f32 once, after all members were added. A cluster without members gets
        // zeros.
        std::copy_n(&sums[c * dimensions], dimensions, clusters.sums.row(c));
        clusters.distances[c] = f32(sumsOfDistances[c]);
    }
    return ZELVI_SUCCESS;
}

// Strides are in bytes and need not be a multiple of the size of T, so the step is made on a char
// pointer.
template <class T> static const T* atByte(const T* points, s64 bytes)
{
    return reinterpret_cast<const T*>(reinterpret_cast<const char*>(points) + bytes);
}

// The factors that turn the sum of a cluster's members into its centre.
static f32 toMean(const f32*, std::size_t, u32 members) { return 1 / f32(members); }
// The sum points the same way as the mean, so the number of members is not needed. The sum (3, 4)
// has length 5 and becomes (0.6, 0.8).
static f32 toUnitLength(const f32* sum, std::size_t dimensions, u32)
{
    const f32 length = std::sqrt(std::inner_product(sum, sum + dimensions, sum, 0.0f));
    // A sum that is nearly zero has no usable direction, and for an infinite length 1 / length is
    // 0. In both cases the factor 1 keeps the sum as it is.
    return length > 1e-6f && 1 / length > 0 ? 1 / length : 1;
}

// Must follow a successful bindVectors, and once only: it takes the rows as sums and overwrites
// them with the centres.
template <class FactorOf> static void moveCentres(const Clusters& clusters, FactorOf factorOf)
{
    for (std::size_t c = 0; c < clusters.count; ++c) {
        // An empty cluster keeps its row of zeros and does not get its old centre back. 1 / 0
        // members would turn those zeros into values that are not numbers.
        if (!clusters.members[c]) continue;
        f32* const sum = clusters.sums.row(c);
        // Computed before the loop, since toUnitLength reads the whole sum that the loop
        // overwrites.
        const f32 factor = factorOf(sum, clusters.dimensions, clusters.members[c]);
        for (std::size_t i = 0; i < clusters.dimensions; ++i) sum[i] *= factor;
    }
}

// ---- Exported functions ----------------------------------------------------------------------

s32 izelClusterEuclideanf32HelperC(const f32* points, u32, s32 dim, s32 pointStride, const s32* indices, s32 numIndices,
                                   s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride, f32* newClusterCenters,
                                   u32* clusterMemberCounts, u32* clusterBindings, f32* sumOfClusterDistances, u32 normed)
{
    // This helper stops at the sums: newClusterCenters holds no centres until the caller has
    // scaled them, as the functions of DEFINE_CLUSTERING do.
    const Clusters clusters(numClusters, dim, clusterCenters, clusterCenterStride, newClusterCenters, clusterMemberCounts,
                            clusterBindings, sumOfClusterDistances);
    // Multiplied in 64 bits, because index 3000000 with a stride of 1024 is already beyond 32.
    const auto at = [=](s32 i) { return atByte(points, s64(indices[i]) * pointStride); };
    // With normed set, points and centres must have length 1, or the products do not tell the
    // distances.
    return normed ? bindVectors<true>(numIndices, at, clusters) : bindVectors<false>(numIndices, at, clusters);
}
ZEL_SAME(izelClusterEuclideanf32HelperC, izelClusterEuclideanf32HelperV)

#define DEFINE_CLUSTERING(portable, simd, normed, factorOf)                                                                 \
    extern "C" s32 portable(const f32* points, u32 numPoints, s32 dim, s32 pointStride, const s32* indices, s32 numIndices, \
                            s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride, f32* newClusterCenters,    \
                            u32* clusterMemberCounts, u32* clusterBindings, f32* sumOfClusterDistances)                     \
    {                                                                                                                       \
        const s32 status = izelClusterEuclideanf32HelperC(                                                                  \
            points, numPoints, dim, pointStride, indices, numIndices, numClusters, clusterCenters, clusterCenterStride,     \
            newClusterCenters, clusterMemberCounts, clusterBindings, sumOfClusterDistances, normed);                        \
        if (status == ZELVI_SUCCESS)                                                                                        \
            moveCentres(                                                                                                    \
                {numClusters, dim, nullptr, clusterCenterStride, newClusterCenters, clusterMemberCounts, nullptr, nullptr}, \
                factorOf);                                                                                                  \
        return status;                                                                                                      \
    }                                                                                                                       \
    ZEL_SAME(portable, simd)
DEFINE_CLUSTERING(zelClusterEuclideanf32C, zelClusterEuclideanf32V, false, toMean)
DEFINE_CLUSTERING(zelClusterEuclideanNormedf32C, zelClusterEuclideanNormedf32V, true, toUnitLength)

extern "C" s32 zelClusterEuclideanNormed36f32C(const f32* points, u32, s32 pointStride, const s32* indices, s32 numIndices,
                                               s32 numClusters, const f32* clusterCenters, s32 clusterCenterStride,
                                               f32* newClusterCenters, u32* clusterMemberCounts, u32* clusterBindings,
                                               f32* sumOfClusterDistances)
{
    // The number of points is given as 0, since the portable clustering takes what it reads from
    // the indices alone. 36 is divisible by 4, so there the products are added in four parts.
    return zelClusterEuclideanNormedf32(points, 0, 36, pointStride, indices, numIndices, numClusters, clusterCenters,
                                        clusterCenterStride, newClusterCenters, clusterMemberCounts, clusterBindings,
                                        sumOfClusterDistances);
}

extern "C" s32 zelClusterEuclideanu8C(const u8* points, u32, s32 dim, s32 pointStride, s32 numPointsClustered, s32 numClusters,
                                      const f32* clusterCenters, s32 clusterCenterStride, f32* newClusterCenters,
                                      u32* clusterMemberCounts, u32* clusterBindings, f32* sumOfClusterDistances)
{
    const Clusters clusters(numClusters, dim, clusterCenters, clusterCenterStride, newClusterCenters, clusterMemberCounts,
                            clusterBindings, sumOfClusterDistances);
    // There are no indices here: the first numPointsClustered points are taken in order.
    const auto at = [=](s32 i) { return atByte(points, s64(i) * pointStride); };
    const s32 status = bindVectors<false>(numPointsClustered, at, clusters);
    // The bytes were summed as whole numbers, so rounding begins with the conversion to f32. After
    // an error the new centres are not touched.
    if (status == ZELVI_SUCCESS) moveCentres(clusters, toMean);
    return status;
}
ZEL_SAME(zelClusterEuclideanu8C, zelClusterEuclideanu8V)
