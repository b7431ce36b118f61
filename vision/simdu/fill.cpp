// Images filled with a value for each of several channels, where a mask allows it.
#include "vision/simdu/vectors.h"

using namespace zel;

// Sets every channel of an image's pixels to a constant, either everywhere or just where a mask
// byte is not 0. The exported functions fix the element type and channel count and pass everything
// on to fill(), which picks the masked or the unmasked walk over the image. The masked walk reads
// the destination too, and the whereAllowed() overloads choose lane by lane between the old and
// the new value.
static uint8x16_t whereAllowed(uint8x16_t mask, u8 value, uint8x16_t old)
{
    return vbslq_u8(vceqzq_u8(mask), old, vdupq_n_u8(value));
}
static int32x4_t whereAllowed(uint32x4_t mask, s32 value, int32x4_t old)
{
    // Tests whole 32-bit lanes, so the mask must already be widened to one lane per pixel.
    return vbslq_s32(vceqzq_u32(mask), old, vdupq_n_s32(value));
}
static float32x4_t whereAllowed(uint32x4_t mask, f32 value, float32x4_t old)
{
    // The select copies bits without arithmetic, so a NaN or -0.0 is stored unchanged.
    return vbslq_f32(vceqzq_u32(mask), old, vdupq_n_f32(value));
}

/// Without a mask every pixel is set, with one those whose byte is not 0. The stride 0 stands for rows without gaps.
template <class T, int count>
static void fill(T* dst, u32 width, u32 height, u32 dstStride, Channels<T, count> pixel, const u8* mask, u32 maskStride)
{
    // Has to come before both uses of dstStride below. maskStride gets no such default.
    if (!dstStride) dstStride = sizeof pixel * width;
    const auto pixels = pixelsOf<count>(dst, dstStride);
    if (mask) {
        const auto masked = [=](auto channels, auto allowed) {
            // One mask vector serves all channels, so a pixel changes as a whole or keeps its old
            // values.
            for (int c = 0; c < count; ++c) channels.val[c] = whereAllowed(allowed, pixel.values[c], channels.val[c]);
            return channels;
        };
        // The sources follow the order of the lambda's parameters: old pixels first, then the
        // mask.
        eachVector<Pace{2}>(width, height, pixels, masked, pixelsOf<count>(static_cast<const T*>(dst), dstStride),
                            Plane<const u8>{mask, maskStride});
    } else {
        // The vectors are built once, in the capture, and the old pixels are not needed.
        eachVector<Pace{4}>(width, height, pixels, [all = everywhere(pixel)] { return all; });
    }
}

extern "C" void zelSetElementsc3u8V(u8* dst, u32 width, u32 height, u32 dstStride, u8 value0, u8 value1, u8 value2,
                                    const u8* mask, u32 maskStride)
{
    fill<u8, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);
}

extern "C" void zelSetElementsc3s32V(s32* dst, u32 width, u32 height, u32 dstStride, s32 value0, s32 value1, s32 value2,
                                     const u8* mask, u32 maskStride)
{
    fill<s32, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);
}

extern "C" void zelSetElementsc3f32V(f32* dst, u32 width, u32 height, u32 dstStride, f32 value0, f32 value1, f32 value2,
                                     const u8* mask, u32 maskStride)
{
    fill<f32, 3>(dst, width, height, dstStride, {value0, value1, value2}, mask, maskStride);
}

extern "C" void zelSetElementsc4u8V(u8* dst, u32 width, u32 height, u32 dstStride, u8 value0, u8 value1, u8 value2, u8 value3,
                                    const u8* mask, u32 maskStride)
{
    fill<u8, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);
}

extern "C" void zelSetElementsc4s32V(s32* dst, u32 width, u32 height, u32 dstStride, s32 value0, s32 value1, s32 value2,
                                     s32 value3, const u8* mask, u32 maskStride)
{
    fill<s32, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);
}

// A null mask sets all pixels, and maskStride is then ignored.
extern "C" void zelSetElementsc4f32V(f32* dst, u32 width, u32 height, u32 dstStride, f32 value0, f32 value1, f32 value2,
                                     f32 value3, const u8* mask, u32 maskStride)
{
    fill<f32, 4>(dst, width, height, dstStride, {value0, value1, value2, value3}, mask, maskStride);
}
