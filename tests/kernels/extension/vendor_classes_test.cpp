// The vendor kernels that sort vectors. The functions of the vision library say what is right.
#include "tests/support/kernels.h"
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

using VendorClasses = VendorKernelTest;

TEST_F(VendorClasses, Clusters)
{
    const Thing centres = ofAnyHeight(matrix(VX_TYPE_FLOAT32, 2, 2, {0, 0, 10, 0})), two = array(VX_TYPE_UINT32, 2);
    const std::vector<f32> values{0, 0, 1, 0, 50, 50, 10, 0, 11, 2};
    const Thing points = ofAnySize(matrix(VX_TYPE_FLOAT32, 2, 5, values));
    const Thing bytes = ofAnySize(matrix(VX_TYPE_UINT8, 2, 5, values));
    const std::vector<Thing> outputs{matrix(VX_TYPE_FLOAT32, 2, 2), two, array(VX_TYPE_UINT32, 4), array(VX_TYPE_FLOAT32, 2)};
    const Thing numbers = ofAnySize(array(VX_TYPE_UINT32, 4, {0, 1, 3, 4}));
    check({
        {"floats",
         {points, numbers, centres},
         outputs,
         KERNEL_CALLS(vxZelClusterEuclideanNode, vxuZelClusterEuclidean, 0, o[0], o[1], o[2], o[3], o[4], o[5], o[6]),
         EXPECTED_WORK(zelClusterEuclideanf32C(p[0], 5, 2, 8, p[1], 4, 2, p[2], 8, p[3], p[4], p[5], p[6]))},
        {"directions",
         {points, numbers, centres},
         outputs,
         KERNEL_CALLS(vxZelClusterEuclideanNode, vxuZelClusterEuclidean, 1, o[0], o[1], o[2], o[3], o[4], o[5], o[6]),
         EXPECTED_WORK(zelClusterEuclideanNormedf32C(p[0], 5, 2, 8, p[1], 4, 2, p[2], 8, p[3], p[4], p[5], p[6]))},
        {"bytes",
         {bytes, numbers, centres},
         outputs,
         KERNEL_CALLS(vxZelClusterEuclideanNode, vxuZelClusterEuclidean, 0, o[0], o[1], o[2], o[3], o[4], o[5], o[6]),
         EXPECTED_WORK(const u8* const all = p[0]; u8 chosen[8]; std::copy_n(all, 4, chosen);
                       std::copy_n(all + 6, 4, chosen + 4);
                       zelClusterEuclideanu8C(chosen, 4, 2, 2, 4, 2, p[2], 8, p[3], p[4], p[5], p[6]))},
    });
}

TEST_F(VendorClasses, Confidences)
{
    const u32 length = 6, vectors = 3, samples = 5;
    const struct {
        vx_enum method;
        u32 degree, kernel;
    } cases[] = {{VX_EXT_ORV_SVM_LINEAR, 3, 0},
                 {VX_EXT_ORV_SVM_POLYNOMIAL, 3, 1},
                 {VX_EXT_ORV_SVM_POLYNOMIAL, 0, 0}, // linear
                 {VX_EXT_ORV_SVM_RBF, 3, 2},
                 {VX_EXT_ORV_SVM_SIGMOID, 3, 3}};
    for (const auto& [method, degree, kernel] : cases)
        check({
            {"confidences",
             {ofAnySize(matrix(VX_TYPE_FLOAT32, length, vectors)), array(VX_TYPE_FLOAT32, vectors),
              ofAnyHeight(matrix(VX_TYPE_FLOAT32, length, samples))},
             {array(VX_TYPE_FLOAT32, samples)},
             KERNEL_CALLS(vxZelSVMPredict2ClassNode, vxuZelSVMPredict2Class, method, degree, 1e-4f, 0.5f, o[0], o[1], 2.0f,
                          o[2], o[3]),
             EXPECTED_WORK(zelSVMPredict2Classf32C(kernel, s32(degree), 1e-4f, 0.5f, p[0], length, vectors, 4 * length, p[1],
                                                   2.0f, p[2], samples, 4 * length, p[3]))},
        });
}

struct VendorClassesValues : KernelTest {};

/// Points of bytes count in the rows that are named. Without names there is one for each item that the array could hold.
TEST_F(VendorClassesValues, ClustersOfBytes)
{
    vx_matrix points = vxCreateMatrix(context, VX_TYPE_UINT8, 1, 5), centres = vxCreateMatrix(context, VX_TYPE_FLOAT32, 1, 2);
    vx_matrix newCentres = vxCreateMatrix(context, VX_TYPE_FLOAT32, 1, 2);
    u8 values[] = {1, 3, 101, 5, 103};
    f32 places[] = {0, 100};
    vxCopyMatrix(points, values, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
    vxCopyMatrix(centres, places, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST);
    vx_array members = array(VX_TYPE_UINT32, 2), bindings = array(VX_TYPE_UINT32, 5), distances = array(VX_TYPE_FLOAT32, 2);
    const struct {
        std::vector<u32> numbers, bindings;
    } cases[] = {{{4, 0}, {1, 0}}, {{2, 4, 3}, {1, 1, 0}}, {{}, {0, 0, 1, 0}}};
    for (const auto& [numbers, expected] : cases) {
        vx_array indices = array(VX_TYPE_UINT32, 4);
        if (!numbers.empty()) vxAddArrayItems(indices, numbers.size(), numbers.data(), sizeof(u32));
        everywhere(
            [&] {
                return vxuZelClusterEuclidean(context, 0, points, indices, centres, newCentres, members, bindings, distances);
            },
            [&](vx_graph graph) {
                return vxZelClusterEuclideanNode(graph, 0, points, indices, centres, newCentres, members, bindings, distances);
            },
            [&] { EXPECT_EQ(itemsOf<u32>(bindings), expected); });
    }
    vx_array beyond = filled<u32>(VX_TYPE_UINT32, {0, 5});
    EXPECT_EQ(vxuZelClusterEuclidean(context, 0, points, beyond, centres, newCentres, members, bindings, distances),
              VX_ERROR_INVALID_PARAMETERS);
}
