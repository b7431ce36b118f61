// Binds points to the nearest of some centres, and moves the centres to the middle of their points.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Clusters the numbered points of floats, or the first points of bytes, for which there are no numbers.
ZEL_API s32 zelClusterEuclidean(contextMode mode, u32 type, u32 normed, const void* points, s32 count, s32 dimension,
                                s32 stride, const u32* indices, s32 indexCount, s32 clusters, const f32* centres,
                                s32 centreStride, f32* newCentres, u32* members, u32* bindings, f32* distances)
{
    if (!points || !centres) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    // Any type but floats is treated as bytes, so callers have to rule out others first. The
    // function for bytes takes neither the numbers nor normed; it works on the first indexCount
    // rows, and a choice of rows has to be made before the call.
    if (type != VX_TYPE_FLOAT32)
        return callVersion(mode, ZEL_VERSIONS(zelClusterEuclideanu8), Untyped{points}, u32(count), dimension, stride,
                           indexCount, clusters, centres, centreStride, newCentres, members, bindings, distances);
    const auto cluster = [&](auto*... versions) {
        return callVersion(mode, versions..., Untyped{points}, u32(count), dimension, stride, Untyped{indices}, indexCount,
                           clusters, centres, centreStride, newCentres, members, bindings, distances);
    };
    // Both functions take the same arguments. Only floats have a version for points of length 1.
    return normed ? cluster(ZEL_VERSIONS(zelClusterEuclideanNormedf32)) : cluster(ZEL_VERSIONS(zelClusterEuclideanf32));
}

/// The rows that the numbers name, one behind the other.
static std::vector<u8> gatherRows(const Matrix& points, std::span<const u32> numbers)
{
    // Rows lie without gaps, so this is also the distance between them: three columns of 4 bytes
    // make 12.
    const std::size_t rowBytes = points.columns * points.elementSize;
    std::vector<u8> rows;
    rows.reserve(numbers.size() * rowBytes);
    for (const u32 number : numbers) {
        // The number has to be below points.rows, which runClusterEuclidean checks before it calls
        // this. With rows of 12 bytes, number 2 starts at byte 24. A number that occurs twice
        // gives two copies of its row.
        const auto row = allBytes(points).subspan(number * rowBytes, rowBytes);
        rows.insert(rows.end(), row.begin(), row.end());
    }
    return rows;
}

/// Without any number, as many points of bytes count as there could be numbers.
static vx_status runClusterEuclidean(contextMode mode, vx_enum normed, const Matrix& points, const Array& indices,
                                     const Matrix& centres, Matrix& newCentres, Array& members, Array& bindings,
                                     Array& distances)
{
    const bool floats = points.dataType == VX_TYPE_FLOAT32;
    // Floats always go by their numbers, so an empty array means no points for them. For bytes it
    // means that the points are taken from the start of the matrix.
    const bool areNumbered = floats || indices.itemCount > 0;
    // With bytes, no numbers and room for 100 of them, count is 100, and the matrix needs at least
    // 100 rows. With 7 numbers it is 7.
    const std::size_t count = areNumbered ? indices.itemCount : indices.capacity, clusters = centres.rows;
    const u32* const numbers = items<u32>(indices, count);
    // Has to come before gatherRows, which reads the rows at these numbers. Without numbers the
    // array's contents mean nothing, so only the count is compared.
    require(areNumbered ? std::all_of(numbers, numbers + count, [&](u32 number) { return number < points.rows; })
                        : count <= points.rows);
    const bool areGathered = areNumbered && !floats;
    // Stays empty unless bytes are numbered; otherwise the matrix is used in place. It has to live
    // until the run is over, because data may point into it.
    const std::vector<u8> gathered = gatherRows(points, {numbers, areGathered ? count : 0});
    const u8* const data = areGathered ? gathered.data() : allBytes(points).data();
    // The number of rows behind data, which may be more than are clustered. Bytes with the numbers
    // 4 and 1 give 2 rows, and the first binding then belongs to point 4, the second to point 1.
    const s32 rows = s32(areGathered ? count : points.rows);
    // Centres may have more columns than the points, as they have a stride of their own. The old
    // and new centres share that one stride, so their columns have to be equal.
    require(centres.columns >= points.columns && newCentres.columns == centres.columns);

    const f32* const from = items<f32>(centres);
    // The outputs have two different lengths: centres, members and distances go by the clusters,
    // while the bindings go by the points.
    f32* const to = items<f32>(newCentres, clusters * centres.columns);
    f32* const distanceItems = items<f32>(distances, clusters);
    u32* const memberItems = items<u32>(members, clusters);
    u32* const bindingItems = items<u32>(bindings, count);
    // The columns are what has to be a multiple of 8 here, that is the dimension of the points,
    // not their number.
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {points.columns}), [&](contextMode target) {
        return zelClusterEuclidean(target, points.dataType, u32(normed), data, rows, s32(points.columns),
                                   s32(points.columns * points.elementSize), numbers, s32(count), s32(clusters), from,
                                   s32(centres.columns * sizeof(f32)), to, memberItems, bindingItems, distanceItems);
    });
    // The bindings are published apart from the others because their count is that of the points.
    // Both calls get the same status.
    publish(status, count, {&bindings});
    return publish(status, clusters, {&members, &distances});
}

static bool arePoints(const Matrix& points) { return isOneOf(points.dataType, {VX_TYPE_FLOAT32, VX_TYPE_UINT8}); }

static void extClusterEuclideanInputValidator(const Arguments& args)
{
    require(arePoints(args.get<Matrix>(1)));
    const vx_enum normed = args.value<vx_enum>(0);
    // Other values are refused, although zelClusterEuclidean would treat each one that isn't 0
    // like 1.
    require(normed == 0 || normed == 1);
}

static void extClusterEuclideanOutputValidator(const Arguments& args, u32 index, MetaFormat& output)
{
    // Called for each of the outputs, 4 to 7. The fields for matrices and those for arrays are
    // both filled in, whichever kind the output is.
    const Matrix& centres = args.get<Matrix>(3);
    output.matrixColumns = centres.columns;
    output.matrixRows = centres.rows;
    // Output 6 holds the bindings, one for each point. It goes by the capacity of the numbers, not
    // by how many there are, since an empty array can make runClusterEuclidean use as many points
    // as the capacity. The arrays 5 and 7 have one item for each centre.
    output.arrayCapacity = index == 6 ? args.get<Array>(2).capacity : centres.rows;
}

extern constinit const StockKernelNative g_kernelExtZelClusterEuclidean{
    .name = "org.khronos.openvx.ext.orv.zel.cluster.euclidean",
    .enumeration = VX_KERNEL_EXT_ORV_CLUSTER_EUCLIDEAN,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_ENUM},     // 1: points and centres have length 1
            {1, VX_INPUT, VX_TYPE_MATRIX},                   // points, floats or bytes, one in each row
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},    // numbers of those to cluster
            {3, VX_INPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32},  // centres
            {4, VX_OUTPUT, VX_TYPE_MATRIX, VX_TYPE_FLOAT32}, // new centres
            {5, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},   // how many points each has
            {6, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_UINT32},   // centre of each point
            {7, VX_OUTPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32},  // sums of the distances
        },
    .run = passAll<runClusterEuclidean>,
    .checkInputs = extClusterEuclideanInputValidator,
    .describeOutput = extClusterEuclideanOutputValidator,
    .label = "extClusterEuclidean",
};

VX_EXPORT vx_status vxuTvkExtZelClusterEuclidean(contextMode mode, vx_context, vx_enum normed, vx_matrix points,
                                                 vx_array indices, vx_matrix centres, vx_matrix newCentres, vx_array members,
                                                 vx_array bindings, vx_array distances)
{
    // Only types are checked here. How the sizes fit together is checked in runClusterEuclidean,
    // so that both ways share those rules.
    return statusOf([&] {
        const Matrix& in = checked(points);
        require(arePoints(in), VX_ERROR_INVALID_FORMAT);
        const Array& numbers = checked(indices, VX_TYPE_UINT32);
        const Matrix& from = checked(centres, VX_TYPE_FLOAT32);
        Matrix& to = checked(newCentres, VX_TYPE_FLOAT32);
        Array& memberArray = checked(members, VX_TYPE_UINT32);
        Array& bindingArray = checked(bindings, VX_TYPE_UINT32);
        return runClusterEuclidean(mode, normed, in, numbers, from, to, memberArray, bindingArray,
                                   checked(distances, VX_TYPE_FLOAT32));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelClusterEuclidean(vx_context context, vx_enum normed, vx_matrix points, vx_array indices,
                                        vx_matrix centres, vx_matrix newCentres, vx_array counts, vx_array clusters,
                                        vx_array distanceSums)
{
    // The names differ from those inside: counts are the members, clusters the bindings and
    // distanceSums the distances.
    return runImmediate(vxuTvkExtZelClusterEuclidean, context, normed, points, indices, centres, newCentres, counts, clusters,
                        distanceSums);
}

VX_API vx_node vxZelClusterEuclideanNode(vx_graph graph, vx_enum normed, vx_matrix points, vx_array indices, vx_matrix centres,
                                         vx_matrix newCentres, vx_array counts, vx_array clusters, vx_array distanceSums)
{
    // Eight values for parameters 0 to 7. Several neighbours have the same type, so two swapped
    // ones wouldn't be noticed by the compiler.
    return makeNode(graph, g_kernelExtZelClusterEuclidean,
                    {normed, points, indices, centres, newCentres, counts, clusters, distanceSums});
}
