// Image pyramids.
#include "vision/core/dispatch.h"

using namespace zel::core;

ZEL_API s32 zelPyramidAllocate(zelPyramidLevel* pyramid, u32 baseWidth, u32 baseHeight, u32 bytesPerPixel, u32 numLevels,
                               s32 allocateBase)
{
    return CALL_ROW(ZEL_API_PyramidAllocate)(pyramid, baseWidth, baseHeight, bytesPerPixel, numLevels, allocateBase);
}

ZEL_API s32 zelPyramidAllocate_v2(zelPyramidLevel_v2* pyramid, u32 baseWidth, u32 baseHeight, u32 baseStride, u32 bytesPerPixel,
                                  u32 numLevels, s32 allocateBase)
{
    packedIfZero<u8>(baseWidth * bytesPerPixel, baseStride);
    return CALL_ROW(ZEL_API_PyramidAllocate_v2)(pyramid, baseWidth, baseHeight, baseStride, bytesPerPixel, numLevels,
                                                allocateBase);
}

ZEL_API zelStatus zelPyramidAllocate_v3(zelPyramidLevel_v2* pyramid, u32 baseWidth, u32 baseHeight, u32 baseStride,
                                        u32 bytesPerPixel, u32 alignment, u32 numLevels, zelPyramidScale scale,
                                        s32 allocateBase)
{
    packedIfZero<u8>(baseWidth * bytesPerPixel, baseStride);
    return CALL_ROW(ZEL_API_PyramidAllocate_v3)(pyramid, baseWidth, baseHeight, baseStride, bytesPerPixel, alignment, numLevels,
                                                scale, allocateBase);
}

ZEL_API void zelPyramidDelete(zelPyramidLevel* pyramid, u32 numLevels, u32 startLevel)
{
    return CALL_ROW(ZEL_API_PyramidDelete)(pyramid, numLevels, startLevel);
}

ZEL_API void zelPyramidDelete_v2(zelPyramidLevel_v2* pyramid, u32 numLevels, u32 startLevel)
{
    return CALL_ROW(ZEL_API_PyramidDelete_v2)(pyramid, numLevels, startLevel);
}

/// Whether the sizes can be halved for every further level, of at most 31 in all.
static bool halves(u32 numLevels, u32 width, u32 height)
{
    return numLevels - 1 < 31 && ((width | height) & ((1u << (numLevels - 1)) - 1)) == 0;
}

ZEL_API s32 zelPyramidCreatef32(const f32* src, u32 srcWidth, u32 srcHeight, u32 numLevels, zelPyramidLevel* pyramid)
{
    return CALL_ROW(ZEL_API_PyramidCreatef32, DSP_IF(area(srcWidth, srcHeight) > qcif / 4),
                    GPU_IF(halves(numLevels, srcWidth, srcHeight) && aligned<16>(src)))(src, srcWidth, srcHeight, numLevels,
                                                                                        pyramid);
}

ZEL_API s32 zelPyramidCreatef32_v2(const f32* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numLevels,
                                   zelPyramidLevel_v2* pyramid)
{
    packedIfZero<f32>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_PyramidCreatef32_v2, DSP_IF(area(srcWidth, srcHeight) > qcif / 4),
                    GPU_IF(halves(numLevels, srcStride, srcHeight) && aligned<16>(src)))(src, srcWidth, srcHeight, srcStride,
                                                                                         numLevels, pyramid);
}

ZEL_API s32 zelPyramidCreateu8(const u8* src, u32 srcWidth, u32 srcHeight, u32 numLevels, zelPyramidLevel* pyramid)
{
    return CALL_ROW(ZEL_API_PyramidCreateu8,
                    DSP_IF(area(srcWidth, srcHeight) > qcif && srcHeight >= 5 && multiple<4>(srcWidth) && aligned<4>(src)),
                    GPU_IF(halves(numLevels, srcWidth, srcHeight)))(src, srcWidth, srcHeight, numLevels, pyramid);
}

ZEL_API s32 zelPyramidCreateu8_v2(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numLevels,
                                  zelPyramidLevel_v2* pyramid)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(
        ZEL_API_PyramidCreateu8_v2,
        DSP_IF(area(srcWidth, srcHeight) > qcif && srcHeight >= 5 && multiple<4>(srcWidth, srcStride) && aligned<4>(src)),
        GPU_IF(halves(numLevels, srcStride, srcHeight)))(src, srcWidth, srcHeight, srcStride, numLevels, pyramid);
}

ZEL_API zelStatus zelPyramidCreateu8_v3(const u8* src, u32 srcWidth, u32 srcHeight, u32 srcStride, u32 numLevels,
                                        zelPyramidScale scale, zelPyramidLevel_v2* pyramid)
{
    packedIfZero<u8>(srcWidth, srcStride);
    return CALL_ROW(ZEL_API_PyramidCreateu8_v3)(src, srcWidth, srcHeight, srcStride, numLevels, scale, pyramid);
}

// The first level decides for the DSP.
#define DEFINE_SOBEL_PYRAMID_ENTRY(row, name)                                                                                 \
    ZEL_API s32 name(const zelPyramidLevel* imgPyr, zelPyramidLevel* dxPyr, zelPyramidLevel* dyPyr, u32 numLevels)            \
    {                                                                                                                         \
        return CALL_ROW(row, DSP_IF(!imgPyr || area(imgPyr->width, imgPyr->height) > qcif))(imgPyr, dxPyr, dyPyr, numLevels); \
    }
DEFINE_SOBEL_PYRAMID_ENTRY(ZEL_API_PyramidSobelGradientCreatef32, zelPyramidSobelGradientCreatef32)
DEFINE_SOBEL_PYRAMID_ENTRY(ZEL_API_PyramidSobelGradientCreatei16, zelPyramidSobelGradientCreatei16)
DEFINE_SOBEL_PYRAMID_ENTRY(ZEL_API_PyramidSobelGradientCreatei8, zelPyramidSobelGradientCreatei8)
