// The formats of images, and how an image lies in memory.
#pragma once
#include "VX/vx_types.h"
#include "framework/base/rectangle.h"
#include <initializer_list>

namespace tvk::openvx {

/// The code of an image format: four characters, the first in the lowest byte.
constexpr u32 fourCc(const char (&c)[5]) { return VX_DF_IMAGE(u8(c[0]), u8(c[1]), u8(c[2]), u8(c[3])); }
inline constexpr u32 U008 = fourCc("U008"), U016 = fourCc("U016"), S016 = fourCc("S016"), U032 = fourCc("U032"),
                     S032 = fourCc("S032"), F032 = fourCc("F032"), RGB = fourCc("RGB2"), RGBX = fourCc("RGBA"),
                     NV12 = fourCc("NV12"), NV21 = fourCc("NV21"), IYUV = fourCc("IYUV"), YUV4 = fourCc("YUV4"),
                     YUYV = fourCc("YUYV"), UYVY = fourCc("UYVY"), VIRT = fourCc("VIRT");

/// A plane of an image in memory, or one channel of it. Sample (x, y) lies at data + x * strideX + y * strideY.
struct ImagePlane {
    u8* data = nullptr;           // null: no memory
    u32 width = 0, height = 0;    // in samples
    s64 strideX = 0, strideY = 0; // bytes; negative ones come from a program's memory
    u32 stepX = 1, stepY = 1;     // pixels of the image for each sample

    u8* at(u32 x, u32 y) const { return data + s64(x) * strideX + s64(y) * strideY; }
    /// The samples for a region of the image, which has to lie on the grid of the samples.
    ImagePlane part(const rectangle<u32>& region) const;
};

/// How a format stores one plane.
struct PlaneRule {
    u8 bytes = 0;       // of a sample
    bool halfX = false; // one sample for two pixels of a row
    bool halfY = false; // one row of samples for two of pixels
};

/// Where a format has one channel.
struct ChannelRule {
    u8 plane = 0;
    u8 offset = 0;     // bytes from the start of a row to its first value
    bool half = false; // it lies in every other sample only
};

struct ImageFormat {
    enum ColorModel : u8 { numbers = 1, rgb, yuv, lab, hsv }; // numbers: one channel, and no colour

    u32 code;
    ColorModel colorModel;
    u8 channelSize; // bytes of a value; 0 where the channels share bytes, and then none is listed
    std::initializer_list<PlaneRule> planes;
    std::initializer_list<ChannelRule> channels; // R, G, B, A or Y, U, V
};

/// Throws VX_ERROR_INVALID_FORMAT for an unknown code; "VIRT" is one.
const ImageFormat& imageFormat(u32 code);

/// Whether no sample belongs to pixels on both sides of the rectangle's edges.
bool isOnGrid(const ImageFormat& format, const rectangle<u32>& region);

/// Lays the planes of an image into memory, one behind the other, and returns their size in bytes. Without memory they get
/// sizes and strides, but no data.
std::size_t layPlanes(const ImageFormat& format, u32 width, u32 height, u8* memory, ImagePlane (&planes)[4]);

/// One channel, in the order R, G, B, A or Y, U, V, of an image with these planes.
ImagePlane channelOf(const ImageFormat& format, const ImagePlane* planes, u32 index);

/// Bytes from one sample of a plane to the next when nothing lies between them; 0 for a plane that the format doesn't have.
std::size_t pixelSize(u32 format, u32 plane = 0);

} // namespace tvk::openvx
