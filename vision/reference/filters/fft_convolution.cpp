// Convolutions by Fourier transforms: the size of the kernel hardly matters.
#include "vision/reference/filters/fft_convolution.h"
#include "vision/core/helpers.h"
#include "vision/core/pixels.h"
#include "vision/core/scratch.h"
#include "vision/reference/mathematics/fft_steps.h"
#include "vision/reference/mathematics/image_fft.h"
#include "zel/zel.h"
#include <bit>
#include <cmath>
#include <span>

using namespace zel;

u32 CLb(u32 value) { return u32(std::countl_zero(u16(value ^ u32(s16(value) >> 15)))); }
u32 CL0(u32 value) { return u32(std::countl_zero(u16(value))); }

bool powerof2(s32 n, u32* logarithm, u32* size)
{
    if (n <= 1) {
        *logarithm = 0;
        *size = 1;
        return false;
    }
    const u32 floor = std::max(std::bit_floor(u32(n)), 4u);
    *logarithm = u32(std::countr_zero(floor));
    *size = u32(n) == floor ? floor : 2 * floor;
    return u32(n) == floor;
}

// ---- Planes for a transform ------------------------------------------------------------------

/// So many samples make room for an image and its border in one direction.
static std::size_t paddedSize(u32 image, u32 kernel, zelBorderType border)
{
    const u64 needed = std::max(u64{image} + (border == ZELVI_BORDER_REPLICATE ? kernel - 1 : kernel / 2), u64{kernel});
    u32 logarithm, size;
    powerof2(s32(std::min<u64>(needed, 1 << 30)), &logarithm, &size);
    return std::max(size, 4u); // there is no transform of a single sample
}

void PadImageConvu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u8* dst, u32 M, u32 N, zelBorderType borderType,
                    u8 borderValue)
{
    const std::size_t width = paddedSize(srcWidth, M, borderType), height = paddedSize(srcHeight, N, borderType);
    const bool replicates = borderType == ZELVI_BORDER_REPLICATE;
    std::fill_n(dst, width * height, borderType == ZELVI_BORDER_CONSTANT ? borderValue : 0);
    const u32 left = replicates ? (M - 1) / 2 : 0, top = replicates ? (N - 1) / 2 : 0;
    const u32 right = replicates ? M - 1 - left : 0, bottom = replicates ? N - 1 - top : 0;
    for (std::size_t y = 0; y < std::size_t{srcHeight} + top + bottom; ++y) {
        const u8* const from = Plane{src, srcStride}.row(std::clamp<std::size_t>(y, top, top + srcHeight - 1) - top);
        u8* const to = std::fill_n(dst + y * width, left, from[0]);
        std::fill_n(std::copy_n(from, srcWidth, to), right, from[srcWidth - 1]);
    }
}

void PadKernelConvs16(const s16* kernel, u32 srcWidth, u32 srcHeight, s16* dst, u32 M, u32 N, zelBorderType borderType)
{
    const std::size_t width = paddedSize(srcWidth, M, borderType), height = paddedSize(srcHeight, N, borderType);
    const bool replicates = borderType == ZELVI_BORDER_REPLICATE;
    const std::size_t left = replicates ? M - 1 : M / 2, top = replicates ? N - 1 : N / 2; // these begin at the far end
    std::fill_n(dst, width * height, 0);
    for (std::size_t i = 0; i < N; ++i)
        for (std::size_t j = 0; j < M; ++j)
            dst[(i + height - top) % height * width + (j + width - left) % width] = kernel[i * M + j];
}

// ---- Convolution -----------------------------------------------------------------------------

extern "C" void inflateKernelC(s16* kernel, u32 width, u32 height, s16 factor)
{
    for (std::size_t i = 0; i < std::size_t{width} * height; ++i) kernel[i] = s16(kernel[i] * factor);
}
ZEL_SAME(inflateKernelC, inflateKernelV)

void MultiplyComplex(const f32* a, const f32* b, u32 width, u32 height, f32* out, f32 scale)
{
    ZEL_INDEPENDENT_ITERATIONS
    for (std::size_t i = 0; i < std::size_t{width / 2} * height; ++i) {
        const f32 re = scale * a[2 * i], im = scale * a[2 * i + 1];
        const f32 first = re * b[2 * i] - im * b[2 * i + 1], second = im * b[2 * i] + re * b[2 * i + 1];
        out[2 * i] = first;
        out[2 * i + 1] = second;
    }
}

template <class D>
static zelStatus convolve(const s16* kernel, u32 M, u32 N, s32 shift, const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride,
                          Plane<D> dst, zelBorderType border, u8 borderValue)
{
    if (!M || !N || !srcWidth || !srcHeight) return ZELVI_ERROR_BAD_PARAMETER;
    const std::size_t width = paddedSize(srcWidth, M, border), height = paddedSize(srcHeight, N, border);
    constexpr std::size_t longestTransform = 4096;
    if (width > longestTransform || height > longestTransform) return ZELVI_ERROR_BAD_PARAMETER;
    Scratch<u8> image(width * height);
    Scratch<s16> plane(width * height);
    Scratch<f32> spectrum(2 * width * height), kernelSpectrum(2 * width * height);
    if (!image || !plane || !spectrum || !kernelSpectrum) return ZELVI_ERROR_NO_MEMORY;

    // The weights use all 16 bits.
    u32 signBits = 15;
    u64 sumOfMagnitudes = 0;
    for (const s32 weight : std::span(kernel, std::size_t{M} * N)) {
        signBits = std::min(signBits, CLb(u32(weight)));
        sumOfMagnitudes += u32(std::abs(weight));
    }
    const s32 factor = 1 << (signBits - 1);

    // For large planes the way back cuts off many bits. Results get as many behind the point there, if they still fit into 16
    // bits; a few wouldn't be worth rounding twice. They lose their last bits if the largest one wouldn't fit into the
    // transform.
    const u32 w = u32(width), h = u32(height);
    constexpr f64 largestInTransform = 131000; // just below 2^17
    const auto largestResult = [&](s32 bits) { return std::ldexp(255 * f64(sumOfMagnitudes), bits - shift); };
    const s32 cutOff = std::max(-spareBits<s16>(w, h), 0);
    s32 bits = cutOff > 3 ? cutOff : 0;
    while (bits > 0 && largestResult(bits) > 32767) --bits;
    while (largestResult(bits) > largestInTransform) --bits;

    PadKernelConvs16(kernel, srcWidth, srcHeight, plane.data(), M, N, border);
    core::word(inflateKernel_)(plane.data(), w, h, s16(factor));
    s32 status = transformSparsePlaneV(plane.data(), w, h, sumOfMagnitudes * u32(factor), kernelSpectrum.data());
    if (status) return zelStatus(status);

    PadImageConvu8(src, srcWidth, srcHeight, srcStride, image.data(), M, N, border, borderValue);
    constexpr s32 pixelUnit = 128; // a transform of words keeps more bits of large images than one of bytes
    std::transform(image.data(), image.data() + width * height, plane.data(), [](u8 pixel) { return s16(pixel * pixelUnit); });
    status = core::word(zelFFTs16_)(plane.data(), w, h, 2 * w, spectrum.data(), 8 * w);
    if (status) return zelStatus(status);

    const f32 scale = std::ldexp(1 / f32(factor * pixelUnit), bits - shift);
    MultiplyComplex(spectrum.data(), kernelSpectrum.data(), 2 * w, h, spectrum.data(), scale);
    const f32 half = std::ldexp(0.5f, cutOff); // of what the way back cuts off: so it rounds
    for (f32& part : std::span(spectrum.data(), 2 * width * height)) part += std::copysign(half, part);
    status = core::word(zelIFFTf32s16_)(spectrum.data(), 2 * w, h, 8 * w, plane.data(), 2 * w);
    if (status) return zelStatus(status);

    const s32 lost = std::clamp(-bits, 0, 40), behindPoint = std::max(bits, 0), halfPixel = (1 << behindPoint) / 2;
    const auto pixelOf = [=](s16 result) { return clampTo<D>(((s64{result} << lost) + halfPixel) >> behindPoint); };
    eachPixel(srcWidth, srcHeight, dst, pixelOf, Plane<const s16>{plane.data(), 2 * w});
    return ZELVI_SUCCESS;
}

zelStatus zelFilterConvolveMxNu8BigKernelC(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 srcWidth,
                                           u32 srcHeight, u32 srcStride, u8* dst, u32 dstStride, zelBorderType borderType,
                                           u8 borderValue)
{
    return convolve(kernel, M, N, shift, src, srcWidth, srcHeight, srcStride, Plane{dst, dstStride}, borderType, borderValue);
}
zelStatus zelFilterConvolveMxNu8s16BigKernelC(const s16* kernel, u32 M, u32 N, s8 shift, const u8* src, u32 srcWidth,
                                              u32 srcHeight, u32 srcStride, s16* dst, u32 dstStride, zelBorderType borderType,
                                              u8 borderValue)
{
    return convolve(kernel, M, N, shift, src, srcWidth, srcHeight, srcStride, Plane{dst, dstStride}, borderType, borderValue);
}
