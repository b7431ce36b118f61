// Sums and differences of images, or of an image and a value.
#include "vision/simdu/vectors.h"

using namespace zel;

LIKE_IMAGES(zelAbsDiffu8, u8, u8, vabdq_u8(a, b))
LIKE_IMAGES(zelAbsDiffs32, s32, s32, vabdq_s32(a, b))
LIKE_IMAGES(zelAbsDifff32, f32, f32, vabdq_f32(a, b))
IMAGE_AND_VALUE(zelAbsDiffVu8, u8, vabdq_u8(a, vdupq_n_u8(b)))
IMAGE_AND_VALUE(zelAbsDiffVs32, s32, vabdq_s32(a, vdupq_n_s32(b)))
IMAGE_AND_VALUE(zelAbsDiffVf32, f32, vabdq_f32(a, vdupq_n_f32(b)))

LIKE_IMAGES(zelImageDiffu8, u8, u8, vqsubq_u8(a, b))
LIKE_IMAGES(zelImageDiffs16, s16, s16, vqsubq_s16(a, b))
LIKE_IMAGES(zelImageDifff32, f32, f32, a - b)
LIKE_IMAGES(zelImageDiffu8s8, u8, s8, vreinterpretq_s8_u8((a >> 1) - (b >> 1)))

IMAGES_AND_POLICY(zelAddu8, u8, u8, u8, a + b, vqaddq_u8(a, b))
IMAGES_AND_POLICY(zelAdds16_v2, s16, s16, s16, a + b, vqaddq_s16(a, b))
IMAGES_AND_POLICY(zelAddu16u8u16, u16, u8, u16, vaddw_u8(a, b), vqaddq_u16(a, vmovl_u8(b)))
IMAGES_AND_POLICY(zelSubtractu8, u8, u8, u8, a - b, vqsubq_u8(a, b))
IMAGES_AND_POLICY(zelSubtracts16, s16, s16, s16, a - b, vqsubq_s16(a, b))
IMAGES(zelStatus, zelSubtractu8s16, u8, u8, s16, vreinterpretq_s16_u16(vsubl_u8(a, b)))
IMAGES(void, zelAddf32, f32, f32, f32, a + b)
IMAGES(void, zelAdds16, s16, s16, s16, vqaddq_s16(a, b))
IMAGES(void, zelAddu8u16, u8, u8, u16, vaddl_u8(a, b))

IMAGE_AND_SCALAR(zelAddScalarf32, f32, a + b)
IMAGE_AND_SCALAR(zelAddScalars16, s16, vqaddq_s16(a, vdupq_n_s16(b)))

// ---- Pixels of several channels, each with a value of its own --------------------------------

static uint8x16_t absDiff(uint8x16_t a, uint8x16_t b) { return vabdq_u8(a, b); }
static int32x4_t absDiff(int32x4_t a, int32x4_t b) { return vabdq_s32(a, b); }
static float32x4_t absDiff(float32x4_t a, float32x4_t b) { return vabdq_f32(a, b); }

template <class T, int count>
static void absDiff(const T* src, Channels<T, count> pixel, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride)
{
    const auto distances = [values = everywhere(pixel)](auto channels) {
        for (int c = 0; c < count; ++c) channels.val[c] = absDiff(channels.val[c], values.val[c]);
        return channels;
    };
    eachVector<Pace{1}>(width, height, pixelsOf<count>(dst, dstStride), distances, pixelsOf<count>(src, srcStride));
}

#define IMAGE_AND_VALUES(T, threeChannels, fourChannels)                                                                     \
    extern "C" void threeChannels(const T* src, T value0, T value1, T value2, u32 width, u32 height, u32 srcStride, T* dst,  \
                                  u32 dstStride)                                                                             \
    {                                                                                                                        \
        absDiff<T, 3>(src, {value0, value1, value2}, width, height, srcStride, dst, dstStride);                              \
    }                                                                                                                        \
    extern "C" void fourChannels(const T* src, T value0, T value1, T value2, T value3, u32 width, u32 height, u32 srcStride, \
                                 T* dst, u32 dstStride)                                                                      \
    {                                                                                                                        \
        absDiff<T, 4>(src, {value0, value1, value2, value3}, width, height, srcStride, dst, dstStride);                      \
    }
IMAGE_AND_VALUES(u8, zelAbsDiffVc3u8V, zelAbsDiffVc4u8V)
IMAGE_AND_VALUES(s32, zelAbsDiffVc3s32V, zelAbsDiffVc4s32V)
IMAGE_AND_VALUES(f32, zelAbsDiffVc3f32V, zelAbsDiffVc4f32V)
