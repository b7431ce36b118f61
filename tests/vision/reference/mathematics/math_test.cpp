// Fast approximations, and random numbers.
#include "vision/reference/mathematics/math.h"
#include <gtest/gtest.h>

TEST(Math, ApproximatesRootsAndDirections)
{
    EXPECT_FLOAT_EQ(zelIsqrt(1), 0.99999565f);
    EXPECT_FLOAT_EQ(zelIsqrt(4), 0.49999782f);
    const struct {
        f32 y, x, turns;
    } directions[] = {
        {0, 0, 0}, {0, 1, 0}, {1, 0, 1}, {0, -1, 2}, {-1, 0, 3}, {-0.0f, 1, 4}, {1, 1, 0.5f},
    };
    for (const auto& [y, x, turns] : directions) EXPECT_EQ(zelAtan2(y, x), turns) << x << ", " << y;
}

TEST(Math, DrawsTheNumbersThatFollowASeed)
{
    EXPECT_EQ(randValue(1), 0);
    EXPECT_EQ(randValue(0), 16807);
    EXPECT_EQ(randValue(-5), 282475249);
    randValue(2147483647); // the state in which the first call without a seed finds it
    EXPECT_EQ(randValue(0), 2147483647);
    EXPECT_EQ(randValue(0), 16807);
}
