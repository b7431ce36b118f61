// No NEON, but only for Arm: there the SIMD workers that copy a channel out of a YCbCr image log what does not suit its
// format. Elsewhere they are the portable ones, which say nothing.
#include "platform/log.h"
#include "vision/core/helpers.h"

/// Programs on devices look for these lines in the log. Path, line and condition belong to the text, to the last space: there
/// is no such source.
static void logUnless(bool holds, int line, const char* condition)
{
    constexpr const char* path = "src/simdu/zelviChannelV";
    // A condition that fails is only logged; the caller carries on.
    if (!holds) __android_log_print(ANDROID_LOG_ERROR, "zelvi_lib_log", "%s@%d: %s Assertion failed\n", path, line, condition);
}

// Takes two separate ranges of the enumeration, the numbered channels 0 to 2 and those from Y to
// V. It relies on the order of the enumerators within each range.
static bool isLumaOrChroma(zelChannelType channel)
{
    return (channel >= ZELVI_CHANNEL_0 && channel <= ZELVI_CHANNEL_2) ||
           (channel >= ZELVI_CHANNEL_Y && channel <= ZELVI_CHANNEL_V);
}

// Does the work for NV12 and NV21, which differ only in the portable function and the line number
// they pass. Strides are filled in first, then the arguments are checked, then the portable
// function runs.
static void extractFromSemiPlanar(decltype(izelChannelExtractFromNV12_C) portable, int line, const u8* src1, u32 srcWidth,
                                  u32 srcHeight, u32 src1Stride, const u8* src2, u32 src2Stride, zelChannelType srcChannel,
                                  u8* dst, u32 dstStride)
{
    // A stride of 0 stands for rows without gaps. This must come before the check, which would
    // otherwise report the 0 as too small. The second plane has the same default, since half as
    // many pairs of two bytes fill a row as long: 640 pixels have 320 pairs, or 640 bytes.
    src1Stride = src1Stride ? src1Stride : srcWidth;
    src2Stride = src2Stride ? src2Stride : srcWidth;
    const bool isEven = srcWidth % 2 == 0 && srcHeight % 2 == 0;
    // All conditions share one message, so the log does not tell which one failed. The test and
    // its text are separate, and a change to one does not reach the other.
    logUnless(src2 && src2Stride >= srcWidth && src1Stride >= srcWidth && isEven && isLumaOrChroma(srcChannel), line,
              "src2 && (src2Stride >= srcWidth ) && (src1Stride >= srcWidth ) && !(srcHeight & 0x1) && !(srcWidth & 0x1) && "
              "(((srcChannel >= ZELVI_CHANNEL_0) && (srcChannel <= ZELVI_CHANNEL_2)) || "
              "((srcChannel >= ZELVI_CHANNEL_Y) && (srcChannel <= ZELVI_CHANNEL_V)))");
    // Also runs after a failed check, and gets the strides as filled in above.
    portable(src1, srcWidth, srcHeight, src1Stride, src2, src2Stride, srcChannel, dst, dstStride);
}

// As extractFromSemiPlanar, for UYVY and YUYV, where a single plane holds all channels.
static void extractFromPacked(decltype(izelChannelExtractFromUYVY_C) portable, int line, const u8* src, u32 srcWidth,
                              u32 srcHeight, u32 srcStride, zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    // Two bytes a pixel: one of luma, and one of the chroma that two neighbours share.
    srcStride = srcStride ? srcStride : 2 * srcWidth;
    // Only the width must be even here, as each row has its own chroma.
    logUnless(srcStride >= 2 * srcWidth && srcWidth % 2 == 0 && isLumaOrChroma(srcChannel), line,
              "( srcStride >= srcWidth*2) && !(srcWidth & 0x1) && "
              "(((srcChannel >= ZELVI_CHANNEL_0) && (srcChannel <= ZELVI_CHANNEL_2)) || "
              "((srcChannel >= ZELVI_CHANNEL_Y) && (srcChannel <= ZELVI_CHANNEL_V)))");
    portable(src, srcWidth, srcHeight, srcStride, srcChannel, dst, dstStride);
}

extern "C" void izelChannelExtractFromNV12V(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                            u32 src2Stride, zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    // The path is the same for all four workers, so this number is what tells their lines in the
    // log apart: 278, 346, 410 or 500.
    constexpr int loggedLine = 278;
    extractFromSemiPlanar(izelChannelExtractFromNV12_C, loggedLine, src1, srcWidth, srcHeight, src1Stride, src2, src2Stride,
                          srcChannel, dst, dstStride);
}

extern "C" void izelChannelExtractFromNV21V(const u8* src1, u32 srcWidth, u32 srcHeight, u32 src1Stride, const u8* src2,
                                            u32 src2Stride, zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    constexpr int loggedLine = 346;
    extractFromSemiPlanar(izelChannelExtractFromNV21_C, loggedLine, src1, srcWidth, srcHeight, src1Stride, src2, src2Stride,
                          srcChannel, dst, dstStride);
}

extern "C" void izelChannelExtractFromUYVYV(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                            zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    constexpr int loggedLine = 410;
    extractFromPacked(izelChannelExtractFromUYVY_C, loggedLine, src, srcWidth, srcHeight, srcStride, srcChannel, dst,
                      dstStride);
}

extern "C" void izelChannelExtractFromYUYVV(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                                            zelChannelType srcChannel, u8* dst, u32 dstStride)
{
    constexpr int loggedLine = 500;
    extractFromPacked(izelChannelExtractFromYUYV_C, loggedLine, src, srcWidth, srcHeight, srcStride, srcChannel, dst,
                      dstStride);
}
