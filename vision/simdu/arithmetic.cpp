// Sums and differences of images, or of an image and a value.
#include "vision/simdu/vectors.h"

using namespace zel;

// Adds or subtracts two images, or an image and one value spread over all lanes; the macro lines
// supply the name, the pixel types and the expression for vectors a and b. Lines with a policy
// give two expressions: the first wraps, so that 200 + 100 in u8 gives 44, and the second
// saturates to 255. The u8 to s8 difference halves both sides first, so that 255 and 0 give 127,
// which still fits.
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
