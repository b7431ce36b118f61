// Entry points for vectors, descriptors, matrices and transforms.
#include "tests/support/recorded.h"
#include <gtest/gtest.h>

TEST(VectorEntries, KeepDotProductsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<187>([] { zelDotProducts8(at(4), at(), 12673); }), "0123456");
    EXPECT_EQ(reached<187>([] { zelDotProducts8(at(2), at(), 12673); }), "0113111");
    EXPECT_EQ(reached<188>([] { zelDotProductu8(at(), at(), 12672); }), "0113111");
    EXPECT_EQ(reached<171>([] { zelDotProduct36x1s8(at(), at()); }), "1111111");
    EXPECT_EQ(reached<175>([] { zelDotProduct64x1s8(at(1), at(1)); }), "0113111");
    EXPECT_EQ(reached<183>([] { zelDotProductNorm36x4s8(at(1), 1, at(), at(), at(), at(), at(8), at()); }), "0111111");
    EXPECT_EQ(reached<40>([] { zelBlockDotProductf32(at(1), 2, 9, 0, at(1), 0); }), "0123456");
    EXPECT_EQ(reached<41>([] { zelBlockDotProductu8(at(), 12, 9, 0, at(), 0); }), "0121456");
    EXPECT_EQ(reached<179>([] { zelDotProduct8x8u8(at(), at(), 184, 144, 3, 4, 5, at()); }), "0123456");
    EXPECT_EQ(reached<179>([] { zelDotProduct8x8u8(at(), at(), u16(65544), 65535, 3, 4, 5, at()); }), "0123456");
    EXPECT_EQ(reached<179>([] { zelDotProduct8x8u8(at(), at(), u16(65544), 3168, 3, 4, 5, at()); }), "0113111");
    HW_constraint_checks_enable = 0;
    EXPECT_EQ(reached<179>([] { zelDotProduct8x8u8(at(), at(), 1, 1, 3, 4, 5, at()); }), "0123456");
    EXPECT_EQ(reached<179>([] { zelDotProduct8x8u8(at(), at(), 1, 1, 3, 4, 5, at(8)); }), "0111111");
    HW_constraint_checks_enable = 1;
}

TEST(VectorEntries, KeepBitCountsFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<36>([] { zelBitCountu32(at(), 6336); }), "0113111");
    EXPECT_EQ(reached<36>([] { zelBitCountu32(at(1), 6337); }), "0121456");
    EXPECT_EQ(reached<252>([] { zelHammingDistance64x1u8(at(4), at()); }), "0111111");
    EXPECT_EQ(reached<254>([] { zelHammingDistance64x4u8(at(), at(), at(), at(), at(8), at(16)); }), "0113111");
    EXPECT_EQ(reached<254>([] { zelHammingDistance64x4u8(at(), at(), at(), at(), at(8), at(8)); }), "0111111");
}

TEST(VectorEntries, KeepDescriptorsFromTheDsp)
{
    EXPECT_EQ(reached<369>([] { zelSumOfSquaredDiffs36x4s8(at(), 1, at(), at(), at(), at(), at(), at()); }), "1111111");
    EXPECT_EQ(reached<370>([] { zelSumOfSquaredDiffs36xNs8(at(4), 1, at(), at(), 25344, at()); }), "0113111");
    EXPECT_EQ(reached<370>([] { zelSumOfSquaredDiffs36xNs8(at(4), 1, at(), at(), 25345, at()); }), "0123456");
    EXPECT_EQ(reached<393>([] { zelVecNormalize36s8f32(at(), 36, at(), 176, 1, at(), at()); }), "0113111");
    EXPECT_EQ(reached<393>([] { zelVecNormalize36s8f32(at(8), 36, at(), 177, 1, at(), at()); }), "0121456");

    const auto cluster = [](u32 points, s32 clusters, s32 clusterStride) {
        return reached<47>([=] {
            zelClusterEuclideanf32(at(), points, 5, 200, at(), 7, clusters, at(), clusterStride, at(), at(), at(), at());
        });
    };
    EXPECT_EQ(cluster(100, 10, 2600), "0123456");
    EXPECT_EQ(cluster(100, 10, 2000), "0113111");
    EXPECT_EQ(cluster(-1, 10, 2000), "0123456");
    EXPECT_EQ(cluster(100, -10, -2000), "0113111");

    const auto search = [](u32 lutSize, u32 maxFound, u32 offset) {
        return reached<304>([=] {
            zelLinearSearch8x36s8(at(), lutSize, at(1), at(), at(), 1, at(offset), at(), at(), 1, at(), 1, 1, at(), at(), at(),
                                  maxFound, at());
        });
    };
    EXPECT_EQ(search(3168, 6336, 2), "0113111");
    EXPECT_EQ(search(3169, 1, 2), "0123456");
    EXPECT_EQ(search(1, 6337, 2), "0123456");
    EXPECT_EQ(search(1, 1, 4), "0123456");
}

TEST(VectorEntries, KeepTransformsAndMatricesFromTheDspAndTheGpu)
{
    EXPECT_EQ(reached<162>([] { zelDCTu8(at(), 176, 144, 176, at(), 8); }), "0123456");
    EXPECT_EQ(reached<259>([] { zelIDCTs16(at(), 176, 144, 352, at(), 8); }), "0113111");
    EXPECT_EQ(reached<194>([] { zelDWTHaarTransposeu8(at(), 100, 999, 100, at(), 64); }), "0121456");
    EXPECT_EQ(reached<194>([] { zelDWTHarrTransposeu8(at(), 0, 999, 100, at(), 64); }), "0113111");
    EXPECT_EQ(reached<308>([] { zelMatrixMultiplys8s32(at(), 100, 100, 0, at(), 300, 0, at(), 0); }), "0123456");
    EXPECT_EQ(reached<364>([] { zelSolveCholeskyf32(at(), at(), at(), 1, at()); }), "0123456");
    EXPECT_EQ(reached<364>([] { zelSolveCholeskyf32(at(), at(), at(), 1, nullptr); }), "0121456");
    EXPECT_EQ(reached<429>([] { zelSolveLUf32(at(), at(), 4, at(), at()); }), "0023456");
    EXPECT_EQ(reached<429>([] { zelSolveLUf32(at(), at(), 5, at(), at()); }), "0123456");
    EXPECT_EQ(reached<374>([] { zelSVDf32(at(1), 79, 80, at(), at(), at(), at(), at()); }), "0111111");
    EXPECT_EQ(reached<374>([] { zelSVDf32(at(), 80, 80, at(), at(), at(), at(), at()); }), "0123456");
}

TEST(VectorEntries, FillInStrides)
{
    EXPECT_EQ(passed<308>([] { zelMatrixMultiplys8s32(at(), 10, 20, 0, at(1), 30, 0, at(2), 0); }),
              std::tuple(at(), 10, 20, 10, at(1), 30, 30, at(2), 120));
    EXPECT_EQ(passed<415>([] { zelIFFTf32(at(), 9, 8, 0, at(1), 0); }), std::tuple(at(), 9, 8, 36, at(1), 4));
    EXPECT_EQ(passed<448>([] { zelSVMPredict2Classf32(1, 2, 3, 4, at(5), 36, 7, 0, at(9), 10, at(11), 12, 0, at(14)); }),
              std::tuple(1, 2, 3, 4, at(5), 36, 7, 144, at(9), 10, at(11), 12, 144, at(14)));
    EXPECT_EQ(passed<195>([] { zelDWTHaaru8(at(), 100, 9, 0, at(1), 0); }), std::tuple(at(), 100, 9, 0, at(1), 0));
}
