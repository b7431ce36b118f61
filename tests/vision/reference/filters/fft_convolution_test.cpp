// Convolutions by Fourier transforms, beside exact sums.
#include "vision/core/pixels.h"
#include <cmath>
#include <gtest/gtest.h>
#include <random>
#include <vector>
#include <zel/zel.h>

TEST(FftConvolution, IsOffByLittle)
{
    const struct {
        const char* name;
        s32 size, K; // of the square picture and of the kernel
        s16 middle, others;
        s8 shift;
        f64 limit;
    } cases[] = {{"small weights", 5, 3, -8, 1, 0, 0},
                 {"a weight far above the others", 100, 31, 32767, -17, 8, 10},
                 {"the largest sum", 70, 63, 32767, 32767, 19, 10},
                 {"the largest weight alone", 70, 63, -32768, 0, 8, 10}};
    std::minstd_rand source;
    for (const auto& [name, size, K, middle, others, shift, limit] : cases) {
        SCOPED_TRACE(name);
        std::vector<u8> image(std::size_t(size) * size);
        for (u8& pixel : image) pixel = u8(source() >> 8);
        std::vector<s16> kernel(std::size_t(K) * K, others), result(image.size());
        kernel[kernel.size() / 2] = middle;
        ASSERT_EQ(zelFilterConvolveMxNu8s16BigKernelC(kernel.data(), K, K, shift, image.data(), size, size, size, result.data(),
                                                      2 * size, ZELVI_BORDER_REPLICATE, 0),
                  ZELVI_SUCCESS);
        for (std::size_t i = 0; i < image.size(); i += 1 + image.size() / 200) { // about 200 pixels
            const s32 x = s32(i) % size, y = s32(i) / size;
            f64 sum = (middle - others) * image[i];
            for (s32 v = y - K / 2; v <= y + K / 2; ++v)
                for (s32 u = x - K / 2; u <= x + K / 2; ++u)
                    sum += others * image[std::clamp(v, 0, size - 1) * size + std::clamp(u, 0, size - 1)];
            ASSERT_NEAR(result[i], std::clamp(std::ldexp(sum, -shift), -32768.0, 32767.0), limit) << x << ' ' << y;
        }
    }
}
