#ifndef ZEL_COLOR_H
#define ZEL_COLOR_H

#include "zel/zel_types.h"

ZEL_API void zelColorYCbCr420PlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr420PlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr420PlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                      uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                      uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr422PlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr422PlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr422PlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                      uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                      uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr444PlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr444PlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr444PlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                      uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                      uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorYUV420toRGB8888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t* dst);
ZEL_API void zelColorYCrCb420PseudoPlanarToRGB8888u8(const uint8_t* srcY, uint32_t srcWidth, uint32_t srcHeight,
                                                     uint32_t srcYStride, uint32_t srcCStride, uint32_t* dst,
                                                     uint32_t dstStride);
ZEL_API void zelColorYCrCbH1V1toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelColorYCrCbH1V2toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelColorYCrCbH2V1toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelColorYCrCbH2V2toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelColorYUV420toRGB565u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t* dst);
ZEL_API void zelColorRGB565ToBGR565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB565ToBGR888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB565ToBGRA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGB565ToRGB888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB565ToRGBA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGB565ToYCbCr420Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGB565ToYCbCr420PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
ZEL_API void zelColorRGB565ToYCbCr422Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGB565ToYCbCr422PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
ZEL_API void zelColorRGB565ToYCbCr444Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGB565ToYCbCr444PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
ZEL_API void zelColorRGB888ToBGR565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB888ToBGR888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB888ToBGRA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGB888ToGrayu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride);
ZEL_API void zelColorRGB888ToRGB565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB888ToRGBA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGB888ToYCbCr420Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGB888ToYCbCr420PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
ZEL_API void zelColorRGB888ToYCbCr422Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGB888ToYCbCr422PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
ZEL_API void zelColorRGB888ToYCbCr444Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGB888ToYCbCr444PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
ZEL_API void zelColorRGB888toYCrCbu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
ZEL_API void zelColorRGB888toYCrCbu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToBGR565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToBGR888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToBGRA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToLABu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToRGB565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToRGB888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToYCbCr420Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr420PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                      uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                      uint32_t dstCbCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr422Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr422PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                      uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                      uint32_t dstCbCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr444Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr444PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                      uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                      uint32_t dstCbCrStride);
ZEL_API zelStatus zelColorRGB888ToHSV888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           uint8_t* dst, uint32_t dstStride);
ZEL_API void zelColorCbCrSwapu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr422PlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr422PlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr444PlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr444PlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelInterleaveu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                             uint32_t src1Stride, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelChannelCombine2Planesu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                             const uint8_t* src2, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelChannelCombine3Planesu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                             const uint8_t* src2, uint32_t src2Stride, const uint8_t* src3, uint32_t src3Stride,
                                             uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelChannelCombine4Planesu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                             const uint8_t* src2, uint32_t src2Stride, const uint8_t* src3, uint32_t src3Stride,
                                             const uint8_t* src4, uint32_t src4Stride, uint8_t* dst, uint32_t dstStride);
ZEL_API zelStatus zelChannelExtractu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                      const uint8_t* src2, uint32_t src2Stride, const uint8_t* src3, uint32_t src3Stride,
                                      zelChannelType srcChannel, zelImageFormat srcFormat, uint8_t* dst, uint32_t dstStride);

#endif
