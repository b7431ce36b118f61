// What the cosine and the Fourier transform share. Each leads from bytes to frequencies, or back.
#pragma once
#include "kernels/kernel_frame.h"
#include "vision/reference/mathematics/dct.h"

namespace tvk::openvx {

// Describes a transform between bytes and frequencies by its function, its two directions and its
// formats, so that the same code can run and validate different transforms. A graph node goes
// through the two validators and then transformAll, an immediate call through runTransformAtOnce;
// both end in runTransform. From there a forward transform of whole blocks whose image has partial
// ones takes the way through transformPastEdge, and the others call the function on the images
// themselves. The helpers for formats and width take each direction that isn't forward for the
// inverse, so knows has to be asked before them.
struct FrequencyTransform {
    s32 (*function)(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum direction, void* dst,
                    u32 dstStride);
    vx_enum forward, inverse; // its two directions
    u32 frequencyFormat;
    u32 valuesPerPixel;       // in the image of the frequencies
    bool takesBlocks = false; // the forward transform takes whole blocks of 8 x 8 pixels

    bool knows(vx_enum direction) const { return direction == forward || direction == inverse; }
    u32 inputFormat(vx_enum direction) const { return direction == forward ? U008 : frequencyFormat; }
    u32 outputFormat(vx_enum direction) const { return direction == forward ? frequencyFormat : U008; }
    u32 outputWidth(vx_enum direction, const Image& in) const
    {
        // With two values per pixel, a row of 640 bytes becomes 1280 values, and 1280 values
        // become 640 bytes again. The division drops a remainder.
        return direction == forward ? in.width * valuesPerPixel : in.width / valuesPerPixel;
    }
};

/// The forward transform of an image whose last blocks reach beyond it. They repeat its edge, and the output gets those of
/// their frequencies for which it has room. Transforms of blocks have one value for each pixel.
inline vx_status transformPastEdge(const FrequencyTransform& transform, contextMode mode, const Image& in, Image& out)
{
    // An image of 20 x 12 pixels is worked on as 24 x 16, the next multiples of 8.
    const u32 width = zel::wholeBlocks(in.width), height = zel::wholeBlocks(in.height);
    const u32 valueSize = u32(pixelSize(transform.frequencyFormat));
    // The casts make the products std::size_t before they can overflow 32 bits. Bytes need one
    // byte for each pixel, frequencies valueSize.
    const Scratch<u8> blocks(std::size_t(width) * height), frequencies(std::size_t(width) * height * valueSize);
    if (!blocks || !frequencies) return VX_ERROR_NO_MEMORY;

    const auto s = view<u8>(in, in.width, in.height);
    for (u32 y = 0; y < height; ++y) {
        // Rows below the image repeat its last one: with a height of 12, rows 12 to 15 are copies
        // of row 11.
        const u8* const row = s.row(std::min(y, in.height - 1));
        u8* const copy = &blocks[std::size_t(y) * width];
        std::copy_n(row, in.width, copy);
        // With a width of 20 in blocks of 24, columns 20 to 23 get the value of column 19.
        std::fill(copy + in.width, copy + width, row[in.width - 1]);
    }
    // The stride counts bytes, and the rows of the scratch memory follow each other without gaps.
    const Plane<u8> from{frequencies.data(), width * valueSize};
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return transform.function(m, blocks.data(), width, height, width, transform.forward, from.data, from.stride);
    });
    // Neither more than the output holds nor more than was computed. An output of 20 x 12 gets the
    // upper left part of the 24 x 16 frequencies, one of 24 x 16 gets them all.
    const u32 columns = std::min(out.width, width), rows = std::min(out.height, height);
    const auto to = pixels(out, columns, rows);
    // The status is part of the condition, so after a failure the output keeps what it had.
    for (u32 y = 0; y < rows && status == VX_SUCCESS; ++y) std::copy_n(from.row(y), columns * valueSize, to.row(y));
    return status;
}

inline vx_status runTransform(const FrequencyTransform& transform, contextMode mode, const Image& in, vx_enum direction,
                              Image& out)
{
    // This comes before the formats are compared, because inputFormat and outputFormat would
    // answer for an unknown direction as if it were the inverse.
    if (!transform.knows(direction)) return ZELVI_ERROR_BAD_PARAMETER;
    require(in.format == transform.inputFormat(direction) && out.format == transform.outputFormat(direction));
    const auto s = pixels(in, in.width, in.height);
    const auto d = pixels(out, transform.outputWidth(direction, in), in.height);
    // The widths of the images themselves count, and transformPastEdge gets this mode too,
    // although its scratch rows are multiples of 8 wide.
    mode = dspIfMultiplesOf8(mode, {in.width, out.width});
    const bool hasPartialBlocks = zel::wholeBlocks(in.width) != in.width || zel::wholeBlocks(in.height) != in.height;
    // A partial block in just one dimension is enough: 24 x 12 takes this way as well. The inverse
    // doesn't, whatever the size.
    if (transform.takesBlocks && direction == transform.forward && hasPartialBlocks)
        return transformPastEdge(transform, mode, in, out);
    return withFallback(mode, [&](contextMode m) {
        return transform.function(m, s.data, in.width, in.height, s.stride, direction, d.data, d.stride);
    });
}

// The description is a template argument, so each transform gets a function of its own with the
// plain signature that a kernel's run entry needs.
template <const FrequencyTransform& transform> vx_status transformAll(contextMode mode, const Arguments& args)
{
    return runTransform(transform, mode, args.get<Image>(0), args.value<vx_enum>(1), args.get<Image>(2));
}

template <const FrequencyTransform& transform> void transformInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, transform.frequencyFormat}));
    const vx_enum direction = args.value<vx_enum>(1);
    // Ties the format to the direction: bytes can only go forward, and frequencies only back. The
    // check above lets either through.
    require(transform.knows(direction) && isPacked(in, {transform.inputFormat(direction)}));
}

template <const FrequencyTransform& transform> void transformOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const vx_enum direction = args.value<vx_enum>(1);
    u32 width = transform.outputWidth(direction, in), height = in.height;
    const bool isOpen = output.imageWidth == 0; // a virtual image without a size gets room for whole blocks
    if (transform.takesBlocks && direction == transform.forward && isOpen) {
        // A virtual image for 20 x 12 pixels thus becomes 24 x 16, and transformPastEdge has room
        // for all frequencies. Where the output has a size already, the input's size is enough,
        // and the rest is cut off there.
        width = zel::wholeBlocks(width);
        height = zel::wholeBlocks(height);
    }
    describeImageAtLeast(output, width, height, transform.outputFormat(direction));
}

inline vx_status runTransformAtOnce(const FrequencyTransform& transform, contextMode mode, vx_image input, vx_enum direction,
                                    vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, transform.frequencyFormat}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        // Only formats that don't belong to the transform at all are refused here. Whether they
        // suit the direction is left to runTransform, which answers an unknown direction with
        // ZELVI_ERROR_BAD_PARAMETER.
        require(isOneOf(out.format, {U008, transform.frequencyFormat}));
        return runTransform(transform, mode, in, direction, out);
    });
}

} // namespace tvk::openvx
