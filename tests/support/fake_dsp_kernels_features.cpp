// Patterns, maxima, templates, extremes and gradients on the fake DSP. It works on whole rows of the padded memory.
#include "kernels/pixels/suppression.h"
#include "openvx-dsp/functions.h"
#include "tests/support/fake_dsp_kernels.h"
#include "vision/reference/filters/filters.h"
#include "vision/reference/filters/window_sums.h"
#include <algorithm>

using Pattern = void(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride);
ZEL_API Pattern zelLBPStandard3x3V, zelLBPStandard5x5V, zelLBPModified5x5V, zelLBPUniform3x3V, zelLBPUniform5x5V;

/// The result begins with the first row that has one.
static auto pattern(Pattern* make, u32 frame)
{
    return [=](const u8* src, s32, u32 width, u32 height, u32 srcPitch, u8* dst, s32, u32 dstPitch, u32*) {
        std::vector<u8> whole(height * dstPitch);
        make(src, width, height, srcPitch, whole.data(), dstPitch);
        std::copy(whole.begin() + frame * dstPitch, whole.end() - frame * dstPitch, dst);
    };
}

template <class T> using Suppress = u32(const T*, u32, u32, u32, const u8*, u32, T*, u32, s32);

template <class T> static auto suppression(Suppress<T>* suppress, s32 window)
{
    return [=](const u8* src, s32, u32 srcPitch, u32 width, u32 height, u8* dst, s32, u32 dstPitch, u32* status) {
        *status = suppress(reinterpret_cast<const T*>(src), width, height, srcPitch / sizeof(T), nullptr, 0,
                           reinterpret_cast<T*>(dst), dstPitch / sizeof(T), window);
    };
}
/// The mask's pixels are as wide as those of the image.
template <class T> static auto maskedSuppression(Suppress<T>* suppress, s32 window)
{
    return [=](const u8* src, s32, u32 srcPitch, const u8* mask, s32, u32 maskPitch, u32 width, u32 height, u8* dst, s32,
               u32 dstPitch, u32* status) {
        std::vector<u8> masked(width * height);
        for (u32 i = 0; i < masked.size(); ++i)
            masked[i] = reinterpret_cast<const T*>(mask + i / width * maskPitch)[i % width] != 0;
        *status = suppress(reinterpret_cast<const T*>(src), width, height, srcPitch / sizeof(T), masked.data(), width,
                           reinterpret_cast<T*>(dst), dstPitch / sizeof(T), window);
    };
}

/// The low 16 bits of a mean for each place of the template.
static auto match(zel::Term term)
{
    return [=](const u8* src, s32, u32 srcPitch, const u8* temp, s32, u32 tempWidth, u32 tempHeight, u32, u8* dst, s32,
               u32 width, u32 height, u32*) {
        std::vector<u32> sums(width * height);
        addUpWindowsC(term, temp, {tempWidth, tempHeight}, {src, srcPitch}, {width, height}, sums.data());
        const auto mean = [=](u32 sum) { return u16(sum / (tempWidth * tempHeight)); };
        std::ranges::transform(sums, reinterpret_cast<u16*>(dst), mean);
    };
}
enum class Terms { products, differences };
/// Two sums for each place: of products or squared differences, and of the squares of the pixels there.
static auto addUp(Terms terms)
{
    return [=](const u8* src, s32, u32 srcPitch, const u8* temp, s32, u32 tempWidth, u32 tempHeight, u32 tempPitch, u8* sums,
               s32, u32 width, u32 height, u32 sumPitch, u8* squares, s32, u32 squarePitch, u32*) {
        const auto product = [&](const u8* a, u32 aPitch, const u8* b, u32 bPitch) {
            return zelBlockDotProductu8C(a, tempWidth, tempHeight, aPitch, b, bPitch);
        };
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                const u8* const window = src + y * srcPitch + x;
                const u32 both = product(window, srcPitch, temp, tempPitch), own = product(window, srcPitch, window, srcPitch);
                reinterpret_cast<u32*>(squares + y * squarePitch)[x] = own;
                reinterpret_cast<u32*>(sums + y * sumPitch)[x] =
                    terms == Terms::differences ? own + product(temp, tempPitch, temp, tempPitch) - 2 * both : both;
            }
    };
}

/// Visits the pixels before the padding, each with the number of its part: there are 128 in each band of 40 rows.
static void eachPixel(const u8* src, u32 pitch, u32 width, u32 height, auto visit)
{
    for (u32 y = 0; y < height; ++y)
        for (u32 x = 0; x < width; ++x) visit(src[y * pitch + x], y / 40 * 128 + x % 128);
}
static void extremes(const u8* src, s32, u32 pitch, u32 width, u32 height, u32 padding, u8* minima, s32 size, u8* maxima, s32,
                     u32*)
{
    std::fill_n(minima, size, 255);
    std::fill_n(maxima, size, 0);
    eachPixel(src, pitch, width - padding, height, [=](u8 pixel, u32 part) {
        minima[part] = std::min(minima[part], pixel);
        maxima[part] = std::max(maxima[part], pixel);
    });
}
static void counts(const u8* src, s32, u32 pitch, u32 width, u32 height, u32 padding, u8* minima, s32 size, u8* maxima, s32,
                   u8 minimum, u8 maximum, u32*)
{
    std::fill_n(minima, size, 0);
    std::fill_n(maxima, size, 0);
    eachPixel(src, pitch, width - padding, height, [=](u8 pixel, u32 part) {
        reinterpret_cast<u32*>(minima)[part] += pixel == minimum;
        reinterpret_cast<u32*>(maxima)[part] += pixel == maximum;
    });
}

/// The gradients of the windows that lie inside the image, from the first place on.
template <auto smooth, auto slope>
static void gradients(const u8* src, u32 width, u32 height, u32 pitch, u32 step, u8* dx, u8* dy, u32 dstPitch)
{
    for (u32 y = 0; y + smooth.size() <= height; ++y)
        for (u32 x = 0; x + smooth.size() <= width; ++x) {
            s32 sumX = 0, sumY = 0;
            for (u32 v = 0; v < smooth.size(); ++v)
                for (u32 u = 0; u < smooth.size(); ++u) {
                    const s32 pixel = src[(y + v) * pitch + (x + u) * step];
                    sumX += smooth[v] * slope[u] * pixel;
                    sumY += slope[v] * smooth[u] * pixel;
                }
            reinterpret_cast<s32*>(dx + y * dstPitch)[x] = sumX;
            reinterpret_cast<s32*>(dy + y * dstPitch)[x] = sumY;
        }
}

void serveFeatureKernels(FakeDsp& device)
{
    SERVE_DSP_METHOD(device, gather_histogram,
                     [](const u8* src, s32, u32 srcPitch, u32 width, u32 height, const u8* table, s32, u32, u8* dst, s32,
                        u32 dstPitch, u32*) {
                         for (u32 y = 0; y < height; ++y)
                             for (u32 x = 0; x < width; ++x)
                                 dst[y * dstPitch + x] = u8(reinterpret_cast<const u16*>(table)[src[y * srcPitch + x]]);
                     });
    SERVE_DSP_METHOD(device, hog_cell,
                     [](const u8* left, s32, const u8* right, s32, const u8* top, s32, const u8* bottom, s32, u32 width,
                        u32 height, u32 pitch, u8* gx, s32, u8* gy, s32, u32*) {
                         for (u32 i = 0; i < pitch * height; ++i)
                             if (i % pitch < width) {
                                 reinterpret_cast<s16*>(gx)[i] = s16(right[i] - left[i]);
                                 reinterpret_cast<s16*>(gy)[i] = s16(bottom[i] - top[i]);
                             }
                     });

    SERVE_DSP_METHOD(device, lbpuni3x3u8Q, pattern(zelLBPUniform3x3V, 1));
    SERVE_DSP_METHOD(device, lbpuni5x5u8Q, pattern(zelLBPUniform5x5V, 2));
    SERVE_DSP_METHOD(device, lbpmodu8Q, pattern(zelLBPModified5x5V, 2));
    SERVE_DSP_METHOD(device, lbpstd3x3u8Q, pattern(zelLBPStandard3x3V, 1));
    SERVE_DSP_METHOD(device, lbpstd5x5u8Q, pattern(zelLBPStandard5x5V, 2));

    SERVE_DSP_METHOD(device, NMSu8Q_3_nomask, suppression(zelNonMaxSuppressionu8V, 3));
    SERVE_DSP_METHOD(device, NMSu8Q_5_nomask, suppression(zelNonMaxSuppressionu8V, 5));
    SERVE_DSP_METHOD(device, NMSs16Q_3_nomask, suppression(zelNonMaxSuppressions16V, 3));
    SERVE_DSP_METHOD(device, NMSs16Q_5_nomask, suppression(zelNonMaxSuppressions16V, 5));
    SERVE_DSP_METHOD(device, NMSu8Q_3_mask, maskedSuppression(zelNonMaxSuppressionu8V, 3));
    SERVE_DSP_METHOD(device, NMSu8Q_5_mask, maskedSuppression(zelNonMaxSuppressionu8V, 5));
    SERVE_DSP_METHOD(device, NMSs16Q_3_mask, maskedSuppression(zelNonMaxSuppressions16V, 3));
    SERVE_DSP_METHOD(device, NMSs16Q_5_mask, maskedSuppression(zelNonMaxSuppressions16V, 5));

    SERVE_DSP_METHOD(device, matchtempL1u8s16Q, match(zel::Term::distance));
    SERVE_DSP_METHOD(device, matchtempL2u8s16Q, match(zel::Term::squaredDistance));
    SERVE_DSP_METHOD(device, matchtempHAMMINGu8s16Q, match(zel::Term::differingBits));
    SERVE_DSP_METHOD(device, matchtempCCORRSumu8s32Q, addUp(Terms::products));
    SERVE_DSP_METHOD(device, matchtempL2NORMSumu8s32Q, addUp(Terms::differences));

    SERVE_DSP_METHOD(device, zelGetMinMaxQ, extremes);
    SERVE_DSP_METHOD(device, zelGetCountQ, counts);
    SERVE_DSP_METHOD(device, zelHarrisCornersQ,
                     [](const u8* src, s32, u32 width, u32 height, u32 pitch, u32 step, u32 size, u8* dx, s32, u8* dy, s32, u32,
                        u32, u32 dstPitch, u32* status) {
                         using namespace zel;
                         const auto make = size == 3   ? gradients<smooth3, slope3>
                                           : size == 5 ? gradients<smooth5, slope5>
                                                       : gradients<smooth7, slope7>;
                         make(src, width, height, pitch, step, dx, dy, dstPitch);
                         *status = 0;
                     });
}
