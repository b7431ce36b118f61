// The workers that copy a channel out of a YCbCr image. These report what does not suit the image's format.
#include "platform/log.h"
#include "vision/core/helpers.h"

/// Logs a condition that does not hold, in its own words. The path and the line belong to the message; they are no place in
/// this file.
#define EXPECT(line, ...)                                                                                                    \
    if (!(__VA_ARGS__))                                                                                                      \
    __android_log_print(ANDROID_LOG_ERROR, "zelvi_lib_log", "%s@%d: %s Assertion failed\n", "src/simdu/zelviChannelV", line, \
                        #__VA_ARGS__)

#define SEMI_PLANAR(format, line)                                                                                         \
    extern "C" void izelChannelExtractFrom##format##V(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride,        \
                                                      const u8* src2, u32 src2Stride, zelChannelType srcChannel, u8* dst, \
                                                      u32 dstStride)                                                      \
    {                                                                                                                     \
        src1Stride = src1Stride ? src1Stride : srcWidth;                                                                  \
        src2Stride = src2Stride ? src2Stride : srcWidth;                                                                  \
        EXPECT(line, src2 && (src2Stride >= srcWidth) && (src1Stride >= srcWidth) && !(srcHeight & 0x1) &&                \
                         !(srcWidth & 0x1) &&                                                                             \
                         (((srcChannel >= ZELVI_CHANNEL_0) && (srcChannel <= ZELVI_CHANNEL_2)) ||                         \
                          ((srcChannel >= ZELVI_CHANNEL_Y) && (srcChannel <= ZELVI_CHANNEL_V))));                         \
        izelChannelExtractFrom##format##_C(src1, srcWidth, srcHeight, src1Stride, src2, src2Stride, srcChannel, dst,      \
                                           dstStride);                                                                    \
    }
SEMI_PLANAR(NV12, 278)
SEMI_PLANAR(NV21, 346)

#define PACKED(format, line)                                                                                     \
    extern "C" void izelChannelExtractFrom##format##V(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, \
                                                      zelChannelType srcChannel, u8* dst, u32 dstStride)         \
    {                                                                                                            \
        srcStride = srcStride ? srcStride : 2 * srcWidth;                                                        \
        EXPECT(line, (srcStride >= srcWidth * 2) && !(srcWidth & 0x1) &&                                         \
                         (((srcChannel >= ZELVI_CHANNEL_0) && (srcChannel <= ZELVI_CHANNEL_2)) ||                \
                          ((srcChannel >= ZELVI_CHANNEL_Y) && (srcChannel <= ZELVI_CHANNEL_V))));                \
        izelChannelExtractFrom##format##_C(src, srcWidth, srcHeight, srcStride, srcChannel, dst, dstStride);     \
    }
PACKED(UYVY, 410)
PACKED(YUYV, 500)
