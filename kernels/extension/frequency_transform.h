// What the cosine and the Fourier transform share. Each leads from bytes to frequencies, or back.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

struct FrequencyTransform {
    s32 (*function)(contextMode mode, const void* src, u32 width, u32 height, u32 srcStride, vx_enum direction, void* dst,
                    u32 dstStride);
    vx_enum forward, inverse; // its two directions
    u32 frequencyFormat;
    u32 valuesPerPixel; // in the image of the frequencies

    bool knows(vx_enum direction) const { return direction == forward || direction == inverse; }
    u32 inputFormat(vx_enum direction) const { return direction == forward ? U008 : frequencyFormat; }
    u32 outputFormat(vx_enum direction) const { return direction == forward ? frequencyFormat : U008; }
    u32 outputWidth(vx_enum direction, const Image& in) const
    {
        return direction == forward ? in.width * valuesPerPixel : in.width / valuesPerPixel;
    }
};

inline vx_status runTransform(const FrequencyTransform& transform, contextMode mode, const Image& in, vx_enum direction,
                              Image& out)
{
    if (!transform.knows(direction)) return ZELVI_ERROR_BAD_PARAMETER;
    require(in.format == transform.inputFormat(direction) && out.format == transform.outputFormat(direction));
    const auto s = pixels(in, in.width, in.height);
    const auto d = pixels(out, transform.outputWidth(direction, in), in.height);
    return withFallback(dspIfMultiplesOf8(mode, {in.width, out.width}), [&](contextMode m) {
        return transform.function(m, s.data, in.width, in.height, s.stride, direction, d.data, d.stride);
    });
}

template <const FrequencyTransform& transform> vx_status transformAll(contextMode mode, const Arguments& args)
{
    return runTransform(transform, mode, args.get<Image>(0), args.value<vx_enum>(1), args.get<Image>(2));
}

template <const FrequencyTransform& transform> void transformInputValidator(const Arguments& args)
{
    const Image& in = args.get<Image>(0);
    require(isPacked(in, {U008, transform.frequencyFormat}));
    const vx_enum direction = args.value<vx_enum>(1);
    require(transform.knows(direction) && isPacked(in, {transform.inputFormat(direction)}));
}

template <const FrequencyTransform& transform> void transformOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    const Image& in = args.get<Image>(0);
    const vx_enum direction = args.value<vx_enum>(1);
    describeImageAtLeast(output, transform.outputWidth(direction, in), in.height, transform.outputFormat(direction));
}

inline vx_status runTransformAtOnce(const FrequencyTransform& transform, contextMode mode, vx_image input, vx_enum direction,
                                    vx_image output)
{
    return statusOf([&] {
        const Image& in = checked(input);
        require(isPacked(in, {U008, transform.frequencyFormat}), VX_ERROR_INVALID_FORMAT);
        Image& out = checked(output);
        require(isOneOf(out.format, {U008, transform.frequencyFormat}));
        return runTransform(transform, mode, in, direction, out);
    });
}

} // namespace tvk::openvx
