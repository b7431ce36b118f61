// Entry points for vectors, descriptors, matrices and transforms.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(VectorEntries, KeepDotProductsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_DotProducts8>([] { zelDotProducts8(at(4), at(), 12673); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_DotProducts8>([] { zelDotProducts8(at(2), at(), 12673); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_DotProductu8>([] { zelDotProductu8(at(), at(), 12672); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_DotProduct36x1s8>([] { zelDotProduct36x1s8(at(), at()); }), "1111111");
    EXPECT_EQ(reached<ZEL_API_DotProduct64x1s8>([] { zelDotProduct64x1s8(at(1), at(1)); }), allButDsps);
    EXPECT_EQ(
        reached<ZEL_API_DotProductNorm36x4s8>([] { zelDotProductNorm36x4s8(at(1), 1, at(), at(), at(), at(), at(8), at()); }),
        cpuOnly);
    EXPECT_EQ(reached<ZEL_API_BlockDotProductf32>([] { zelBlockDotProductf32(at(1), 2, 9, 0, at(1), 0); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_BlockDotProductu8>([] { zelBlockDotProductu8(at(), 12, 9, 0, at(), 0); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_DotProduct8x8u8>([] { zelDotProduct8x8u8(at(), at(), 184, 144, 3, 4, 5, at()); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_DotProduct8x8u8>([] { zelDotProduct8x8u8(at(), at(), u16(65544), 65535, 3, 4, 5, at()); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_DotProduct8x8u8>([] { zelDotProduct8x8u8(at(), at(), u16(65544), 3168, 3, 4, 5, at()); }),
              allButDsps);
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<ZEL_API_DotProduct8x8u8>([] { zelDotProduct8x8u8(at(), at(), 1, 1, 3, 4, 5, at()); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_DotProduct8x8u8>([] { zelDotProduct8x8u8(at(), at(), 1, 1, 3, 4, 5, at(8)); }), cpuOnly);
    HW_constraint_checks_enable = 1;
}

TEST(VectorEntries, KeepBitCountsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_BitCountu32>([] { zelBitCountu32(at(), 6336); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_BitCountu32>([] { zelBitCountu32(at(1), 6337); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_HammingDistance64x1u8>([] { zelHammingDistance64x1u8(at(4), at()); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_HammingDistance64x4u8>([] { zelHammingDistance64x4u8(at(), at(), at(), at(), at(8), at(16)); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_HammingDistance64x4u8>([] { zelHammingDistance64x4u8(at(), at(), at(), at(), at(8), at(8)); }),
              cpuOnly);
}

TEST(VectorEntries, KeepDescriptorsFromTheDsp)
{
    EXPECT_EQ(reached<ZEL_API_SumOfSquaredDiffs36x4s8>(
                  [] { zelSumOfSquaredDiffs36x4s8(at(), 1, at(), at(), at(), at(), at(), at()); }),
              "1111111");
    EXPECT_EQ(reached<ZEL_API_SumOfSquaredDiffs36xNs8>([] { zelSumOfSquaredDiffs36xNs8(at(4), 1, at(), at(), 25344, at()); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_SumOfSquaredDiffs36xNs8>([] { zelSumOfSquaredDiffs36xNs8(at(4), 1, at(), at(), 25345, at()); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_VecNormalize36s8f32>([] { zelVecNormalize36s8f32(at(), 36, at(), 176, 1, at(), at()); }),
              allButDsps);
    EXPECT_EQ(reached<ZEL_API_VecNormalize36s8f32>([] { zelVecNormalize36s8f32(at(8), 36, at(), 177, 1, at(), at()); }),
              allButGpu);

    const auto cluster = [](u32 points, s32 clusters, s32 clusterStride) {
        return reached<ZEL_API_ClusterEuclideanf32>([=] {
            zelClusterEuclideanf32(at(), points, 5, 200, at(), 7, clusters, at(), clusterStride, at(), at(), at(), at());
        });
    };
    EXPECT_EQ(cluster(100, 10, 2600), allSlots);
    EXPECT_EQ(cluster(100, 10, 2000), allButDsps);
    EXPECT_EQ(cluster(-1, 10, 2000), allSlots);
    EXPECT_EQ(cluster(100, -10, -2000), allButDsps);

    const auto search = [](u32 lutSize, u32 maxFound, u32 offset) {
        return reached<ZEL_API_LinearSearch8x36s8>([=] {
            zelLinearSearch8x36s8(at(), lutSize, at(1), at(), at(), 1, at(offset), at(), at(), 1, at(), 1, 1, at(), at(), at(),
                                  maxFound, at());
        });
    };
    EXPECT_EQ(search(3168, 6336, 2), allButDsps);
    EXPECT_EQ(search(3169, 1, 2), allSlots);
    EXPECT_EQ(search(1, 6337, 2), allSlots);
    EXPECT_EQ(search(1, 1, 4), allSlots);
}

TEST(VectorEntries, KeepTransformsAndMatricesFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<ZEL_API_DCTu8>([] { zelDCTu8(at(), 176, 144, 176, at(), 8); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_IDCTs16>([] { zelIDCTs16(at(), 176, 144, 352, at(), 8); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_DWTHarrTransposeu8>([] { zelDWTHaarTransposeu8(at(), 100, 999, 100, at(), 64); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_DWTHarrTransposeu8>([] { zelDWTHarrTransposeu8(at(), 0, 999, 100, at(), 64); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_MatrixMultiplys8s32>([] { zelMatrixMultiplys8s32(at(), 100, 100, 0, at(), 300, 0, at(), 0); }),
              allSlots);
    EXPECT_EQ(reached<ZEL_API_SolveCholeskyf32>([] { zelSolveCholeskyf32(at(), at(), at(), 1, at()); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_SolveCholeskyf32>([] { zelSolveCholeskyf32(at(), at(), at(), 1, nullptr); }), allButGpu);
    EXPECT_EQ(reached<ZEL_API_SolveLUf32>([] { zelSolveLUf32(at(), at(), 4, at(), at()); }), "0023456");
    EXPECT_EQ(reached<ZEL_API_SolveLUf32>([] { zelSolveLUf32(at(), at(), 5, at(), at()); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_SVDf32>([] { zelSVDf32(at(1), 79, 80, at(), at(), at(), at(), at()); }), cpuOnly);
    EXPECT_EQ(reached<ZEL_API_SVDf32>([] { zelSVDf32(at(), 80, 80, at(), at(), at(), at(), at()); }), allSlots);
}

TEST(VectorEntries, KeepFromTheDspWhatNeedsMoreDigits)
{
    const auto predict = [](u32 kernel) {
        return reached<ZEL_API_SVMPredict2Classf32>(
            [=] { zelSVMPredict2Classf32(kernel, 2, 3, 4, at(5), 36, 7, 0, at(9), 10, at(11), 12, 0, at(14)); });
    };
    EXPECT_EQ(predict(ZELVI_SVM_POLYNOMIAL), allSlots);
    EXPECT_EQ(predict(ZELVI_SVM_RBF), allButDsps);
    EXPECT_EQ(reached<ZEL_API_DotProductf32>([] { zelDotProductf32(at(), at(), 65536); }), allSlots);
    EXPECT_EQ(reached<ZEL_API_DotProductf32>([] { zelDotProductf32(at(), at(), 65537); }), allButDsps);
    EXPECT_EQ(reached<ZEL_API_IFFTf32>([] { zelIFFTf32(at(), 8, 8, 0, at(1), 0); }), allButDsps);
}

TEST(VectorEntries, FillInStrides)
{
    EXPECT_EQ(passed<ZEL_API_MatrixMultiplys8s32>([] { zelMatrixMultiplys8s32(at(), 10, 20, 0, at(1), 30, 0, at(2), 0); }),
              std::tuple(at(), 10, 20, 10, at(1), 30, 30, at(2), 120));
    EXPECT_EQ(passed<ZEL_API_IFFTf32>([] { zelIFFTf32(at(), 9, 8, 0, at(1), 0); }), std::tuple(at(), 9, 8, 36, at(1), 4));
    EXPECT_EQ(passed<ZEL_API_SVMPredict2Classf32>(
                  [] { zelSVMPredict2Classf32(1, 2, 3, 4, at(5), 36, 7, 0, at(9), 10, at(11), 12, 0, at(14)); }),
              std::tuple(1, 2, 3, 4, at(5), 36, 7, 144, at(9), 10, at(11), 12, 144, at(14)));
    EXPECT_EQ(passed<ZEL_API_DWTHaaru8>([] { zelDWTHaaru8(at(), 100, 9, 0, at(1), 0); }),
              std::tuple(at(), 100, 9, 0, at(1), 0));
}
