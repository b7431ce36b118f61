// Depth images in voxels, four voxels side by side.
#include "vision/reference/geometry/depth_fusion.h"
#include <arm_neon.h>

using namespace zel;
using namespace zel::fusion;

// The lower limit is -1 because the conversion to whole numbers cuts toward zero: -0.7 still
// becomes pixel 0. A NaN fails both comparisons.
static uint32x4_t within(float32x4_t places, u32 size)
{
    return vcgtq_f32(places, vdupq_n_f32(-1)) & vcltq_f32(places, vdupq_n_f32(f32(size)));
}

[[gnu::always_inline]] static inline void updateRow(Voxel* row, const RowInView& seen, const DepthImage& depths, f32 scale,
                                                    s32 mostWeight)
{
#pragma GCC unroll 2
    for (std::size_t i = 0; i < 8; i += 4) {
        const float32x4_t columns = vld1q_f32(seen.columns + i), lines = vld1q_f32(seen.lines + i);
        const uint32x4_t inside = within(columns, depths.width) & within(lines, depths.height);
        if (vmaxvq_u32(inside) == 0) continue;
        const uint32x4_t x = vcvtq_u32_f32(columns) & inside, y = vcvtq_u32_f32(lines) & inside; // the others read (0, 0)
        const auto depthAt = [&](int lane) { return depths.pixels.row(y[lane])[x[lane]]; };
        const float32x4_t depth = {depthAt(0), depthAt(1), depthAt(2), depthAt(3)};
        const float32x4_t distance = (depth - vld1q_f32(seen.z + i)) * vld1q_f32(seen.rays + i) * scale;
        // A voxel stays as it is where it falls outside the image, where the depth is 0, or where
        // it lies a scaled distance of 1 or more behind the surface.
        const uint16x4_t changes = vmovn_u32(inside & ~vceqzq_f32(depth) & vcgtq_f32(distance, vdupq_n_f32(-1)));
        // Only the upper side needs a limit, since `changes` already rules out distances of -1 and
        // below.
        const int32x4_t sample = vcvtq_s32_f32(vminq_f32(distance, vdupq_n_f32(1)) * farthest);

        int16x4x2_t voxels = vld2_s16(&row[i].distance);
        // A weight of at least 0 keeps the divisor, which is one more, from being zero.
        const int16x4_t weight = vmin_s16(vmax_s16(voxels.val[1], vdup_n_s16(0)), vdup_n_s16(largestWeight));
        const int16x4_t nextWeight = vadd_s16(weight, vdup_n_s16(1));
        // For divisors as small as these, floats give the quotient of whole numbers.
        const int32x4_t reciprocal = vcvtq_s32_f32(65536.0f / vcvtq_f32_s32(vmovl_s16(nextWeight)));
        // The running mean: distance 100 with weight 3 and a sample of 200 give (300 + 200) *
        // 16384 >> 16 = 125. The reciprocal is cut and the shift rounds down, so 300 / 3 gives 300
        // * 21845 >> 16 = 99.
        const int16x4_t mean = vshrn_n_s32(vmulq_s32(vmlal_s16(sample, voxels.val[0], weight), reciprocal), 16);
        // From `mostWeight` on the weight stays, so new samples keep a constant share in the mean.
        const uint16x4_t grows = vclt_s16(weight, vdup_n_s16(s16(mostWeight)));
        voxels.val[0] = vbsl_s16(changes, mean, voxels.val[0]);
        voxels.val[1] = vbsl_s16(changes, vbsl_s16(grows, nextWeight, weight), voxels.val[1]);
        vst2_s16(&row[i].distance, voxels);
    }
}

extern "C" zelStatus zelDepthFusion8x8x8xNs16V(const zelDepthFusionBlockConfig* blocks, s16* voxels, u32 numBlocks,
                                               u32 blockStride, const f32* depthData, u32 depthWidth, u32 depthHeight,
                                               u32 depthStride, const f32* intrinsics, s16 maxWeight)
{
    return fuseBlocks<updateRow>(blocks, voxels, numBlocks, blockStride, {{depthData, depthStride}, depthWidth, depthHeight},
                                 intrinsics, maxWeight);
}
