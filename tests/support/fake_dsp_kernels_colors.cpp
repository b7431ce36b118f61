// Colour conversions on the fake DSP.
#include "kernels/pixels/color.h"
#include "tests/support/fake_dsp_kernels.h"

using namespace tvk::openvx;

struct Samples {
    const u8* data;
    u32 pitch, step = 0; // 0: nothing lies between them
};
static ColorImage image(u32 format, std::initializer_list<Samples> planes)
{
    ColorImage result{format, {}};
    for (u32 i = 0; const auto& [data, pitch, step] : planes) {
        result.planes[i] = {const_cast<u8*>(data), step ? step : u32(pixelSize(format, i)), pitch};
        ++i;
    }
    return result;
}
static void convert(u32 width, u32 height, const ColorImage& from, const ColorImage& to, bool bt601 = false)
{
    convertColor<f32>(bt601 ? VX_COLOR_SPACE_BT601_625 : VX_COLOR_SPACE_BT709, width, height, from, to);
}

static auto rgb(u32 from, u32 to)
{
    return [=](const u8* src, s32, u32 srcPitch, u8* dst, s32, u32 dstPitch, u32 width, u32 height, u32*) {
        convert(width, height, image(from, {{src, srcPitch}}), image(to, {{dst, dstPitch}}));
    };
}
static auto packedTo2Planes(u32 from)
{
    return [=](const u8* src, s32, u32 pitch, u32 width, u32 height, u8* y, s32, u32 yPitch, u8* uv, s32, u32 uvPitch, u32*) {
        convert(width, height, image(from, {{src, pitch}}), image(NV12, {{y, yPitch}, {uv, uvPitch}}));
    };
}
/// What the DSP gets as width are pixels, or bytes of the source.
static auto packedTo3Planes(u32 from, u32 pixelBytes)
{
    return [=](const u8* src, s32, u32 pitch, u32 width, u32 height, u8* y, s32, u32 yPitch, u8* u, s32, u32 uPitch, u8* v, s32,
               u32 vPitch, u32*) {
        convert(width / pixelBytes, height, image(from, {{src, pitch}}), image(IYUV, {{y, yPitch}, {u, uPitch}, {v, vPitch}}));
    };
}
static auto pairsTo3Planes(u32 from, u32 to)
{
    return [=](const u8* srcY, s32, const u8* srcUV, s32, u32 width, u32 height, u32 srcYPitch, u32 srcUVPitch, u8* y, s32,
               u8* u, s32, u8* v, s32, u32 yPitch, u32 uPitch, u32 vPitch, u32*) {
        convert(width, height, image(from, {{srcY, srcYPitch}, {srcUV, srcUVPitch}}),
                image(to, {{y, yPitch}, {u, uPitch}, {v, vPitch}}));
    };
}
static auto rgbTo3Planes(u32 to)
{
    return [=](const u8* src, s32, u32 step, u32 pitch, u8* y, s32, u32 yStep, u32 yPitch, u8* u, s32, u32 uStep, u32 uPitch,
               u8* v, s32, u32 vStep, u32 vPitch, u32 width, u32 height, u32 rgbx, u32*) {
        convert(width, height, image(rgbx ? RGBX : RGB, {{src, pitch, step}}),
                image(to, {{y, yPitch, yStep}, {u, uPitch, uStep}, {v, vPitch, vStep}}));
    };
}

void serveColorKernels(FakeDsp& device)
{
    SERVE_DSP_METHOD(device, colorConvertRGB2RGBX, rgb(RGB, RGBX));
    SERVE_DSP_METHOD(device, colorConvertRGBX2RGB, rgb(RGBX, RGB));
    SERVE_DSP_METHOD(device, colorConvertYUYV2IYUV, packedTo3Planes(YUYV, 2));
    SERVE_DSP_METHOD(device, colorConvertUYVY2IYUV, packedTo3Planes(UYVY, 1));
    SERVE_DSP_METHOD(device, colorConvertYUYV2NV12, packedTo2Planes(YUYV));
    SERVE_DSP_METHOD(device, colorConvertUYVY2NV12, packedTo2Planes(UYVY));
    SERVE_DSP_METHOD(device, colorConvertNV212YUV4, pairsTo3Planes(NV21, YUV4));
    SERVE_DSP_METHOD(device, colorConvertNV122YUV4, pairsTo3Planes(NV12, YUV4));
    SERVE_DSP_METHOD(device, colorConvertNV122IYUV, pairsTo3Planes(NV12, IYUV));
    SERVE_DSP_METHOD(device, colorConvertNV212IYUV, pairsTo3Planes(NV21, IYUV));
    SERVE_DSP_METHOD(device, colorConvertRGB2IYUV, rgbTo3Planes(IYUV));
    SERVE_DSP_METHOD(device, colorConvertRGB2YUV4, rgbTo3Planes(YUV4));

    SERVE_DSP_METHOD(device, colorConvertIYUV2NV12,
                     [](const u8* srcY, s32, u32 srcYPitch, const u8* srcU, s32, u32 srcUPitch, const u8* srcV, s32,
                        u32 srcVPitch, u32 width, u32 height, u8* y, s32, u32 yPitch, u8* uv, s32, u32 uvPitch, u32*) {
                         convert(width, height, image(IYUV, {{srcY, srcYPitch}, {srcU, srcUPitch}, {srcV, srcVPitch}}),
                                 image(NV12, {{y, yPitch}, {uv, uvPitch}}));
                     });
    SERVE_DSP_METHOD(device, colorConvertIYUV2YUV4,
                     [](const u8* srcY, s32, u32 srcYPitch, const u8* srcU, s32, u32 srcUPitch, const u8* srcV, s32,
                        u32 srcVPitch, u32 width, u32 height, u8* y, s32, u32 yPitch, u8* u, s32, u32 uPitch, u8* v, s32,
                        u32 vPitch, u32*) {
                         convert(width, height, image(IYUV, {{srcY, srcYPitch}, {srcU, srcUPitch}, {srcV, srcVPitch}}),
                                 image(YUV4, {{y, yPitch}, {u, uPitch}, {v, vPitch}}));
                     });
    SERVE_DSP_METHOD(device, colorConvertRGB2NV12,
                     [](const u8* src, s32, u32 step, u32 pitch, u8* y, s32, u32 yStep, u32 yPitch, u8* uv, s32, u32 uvStep,
                        u32 uvPitch, u32 width, u32 height, u32 rgbx, u32*) {
                         convert(width, height, image(rgbx ? RGBX : RGB, {{src, pitch, step}}),
                                 image(NV12, {{y, yPitch, yStep}, {uv, uvPitch, uvStep}}));
                     });

    SERVE_DSP_METHOD(device, colorConvertIYUV2RGB,
                     [](const u8* y, s32, u32 yStep, u32 yPitch, const u8* u, s32, u32 uStep, u32 uPitch, const u8* v, s32,
                        u32 vStep, u32 vPitch, u8* dst, s32, u32 step, u32 pitch, u32 width, u32 height, u32 rgbx, u32 bt601,
                        u32*) {
                         convert(width, height, image(IYUV, {{y, yPitch, yStep}, {u, uPitch, uStep}, {v, vPitch, vStep}}),
                                 image(rgbx ? RGBX : RGB, {{dst, pitch, step}}), bt601);
                     });
    SERVE_DSP_METHOD(device, colorConvertNV122RGB,
                     [](const u8* y, s32, u32 yStep, u32 yPitch, const u8* uv, s32, u32 uvStep, u32 uvPitch, u8* dst, s32,
                        u32 step, u32 pitch, u32 width, u32 height, u32 nv21, u32 rgbx, u32 bt601, u32*) {
                         convert(width, height, image(nv21 ? NV21 : NV12, {{y, yPitch, yStep}, {uv, uvPitch, uvStep}}),
                                 image(rgbx ? RGBX : RGB, {{dst, pitch, step}}), bt601);
                     });
    SERVE_DSP_METHOD(device, colorConvertYUYV2RGB,
                     [](const u8* src, s32, u32 srcStep, u32 srcPitch, u8* dst, s32, u32 step, u32 pitch, u32 width, u32 height,
                        u32 yuyv, u32 rgbx, u32 bt601, u32*) {
                         convert(width, height, image(yuyv ? YUYV : UYVY, {{src, srcPitch, srcStep}}),
                                 image(rgbx ? RGBX : RGB, {{dst, pitch, step}}), bt601);
                     });
}
