/* Color spaces, and the channels of images. */
#ifndef ZEL_COLOR_H
#define ZEL_COLOR_H

#include "zel/zel_types.h"

/* ---- What the names mean ------------------------------------------------------------------ */

/* YCbCr images have full range and the weights of BT.601. Planar: one image for each channel. Pseudo-planar: Y, and an image of
   pairs (Cb, Cr). Chroma has as many samples as Y in 444 images, half as many in a row in 422, and half as many rows too in
   420. A chroma plane's default stride is that of its own row. Sizes are those of Y; they are even where chroma is halved.

   The order of the channels in RGB images depends on the function, as each group says. BGR stands for the opposite order. */

/* ---- To RGB ------------------------------------------------------------------------------- */

/* In memory: R, G, B, and 255 in RGBA. In RGB565, R is in the low bits. */
ZEL_API void zelColorYCbCr444PlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* Each pixel takes three bytes in dst, so a row of 640 pixels fills 1920 bytes and a smaller
   dstStride would let rows overlap. All three source planes have the full size of Y here, one Cb
   and one Cr for each pixel. */
ZEL_API void zelColorYCbCr444PlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* Chroma is centred on 128, so a pixel with Cb and Cr at 128 comes out grey: Y 90 gives 90, 90,
   90, 255. With the weights of BT.601, Y 76, Cb 85, Cr 255 is close to pure red, about 254, 0, 0,
   255. */
ZEL_API void zelColorYCbCr444PlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* srcC holds one pair for each pixel, so its rows are twice as long in bytes as those of Y: 640
   pixels need 640 bytes of Y and 1280 of chroma. Passing the stride of Y for srcCStride would make
   the rows of pairs overlap. */
ZEL_API void zelColorYCbCr444PseudoPlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
/* Cb comes first in each pair. An image with Cr first would compile and run just as well but give
   wrong colors, since nothing in the arguments tells the order. zelColorCbCrSwapu8 turns one order
   into the other. */
ZEL_API void zelColorYCbCr444PseudoPlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
/* The pair for pixel x starts at byte 2 * x of its chroma row: pixel 5 has Cb in byte 10 and Cr in
   byte 11. Its four output bytes start at byte 20 of the row in dst. */
ZEL_API void zelColorYCbCr444PseudoPlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                      uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                      uint8_t* dst, uint32_t dstStride);
/* For an image of 640 x 480, Cb and Cr are 320 x 480 each, while srcWidth is still 640. Passing
   the width of a chroma plane would convert only the left half of the picture. */
ZEL_API void zelColorYCbCr422PlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* One chroma sample serves two neighbours in a row: pixels 4 and 5 both belong to sample 2 of
   srcCb and srcCr. That is why srcWidth has to be even, as an odd last pixel would have half a
   pair. */
ZEL_API void zelColorYCbCr422PlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* The three strides are independent, so the planes may come from separate buffers with different
   padding. They are plain integers of one type, and the compiler won't notice if two of them are
   exchanged. */
ZEL_API void zelColorYCbCr422PlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* Half as many samples, but two bytes for each, make a chroma row as long in bytes as a row of Y:
   640 pixels have 320 pairs, or 640 bytes. In 422 images the two images therefore have equal sizes
   in memory. */
ZEL_API void zelColorYCbCr422PseudoPlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
/* Pixels 4 and 5 share the pair in bytes 4 and 5 of the chroma row, Cb then Cr. To find the pair
   for pixel x, clear the lowest bit of x and use the result as the byte offset. */
ZEL_API void zelColorYCbCr422PseudoPlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
/* The result is void, as with the other conversions to RGB, so a caller can't learn from it that
   an argument was unusable. Check odd widths, null images and short strides before the call. */
ZEL_API void zelColorYCbCr422PseudoPlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                      uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                      uint8_t* dst, uint32_t dstStride);
/* Each chroma sample covers a block of 2 x 2 pixels, so both srcWidth and srcHeight must be even.
   At 640 x 480 the Cb and Cr planes are 320 x 240, and the source has 460800 bytes in all, half of
   what 444 needs. */
ZEL_API void zelColorYCbCr420PlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* Pixel (5, 3) belongs to chroma column 2 and row 1, both halves rounded down. Rows 2 and 3 of Y
   thus read the same chroma row, and the chroma strides advance only once for two rows of Y. */
ZEL_API void zelColorYCbCr420PlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                              uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCbStride,
                                              uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* The output is four times the size of Y: 640 x 480 pixels give 1228800 bytes. Alpha is filled in,
   since YCbCr has none to carry over. */
ZEL_API void zelColorYCbCr420PlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dst, uint32_t dstStride);
/* In the 16 bits of a pixel R is lowest and B highest, so pure red is 0x001F, green 0x07E0 and
   blue 0xF800. The functions that read RGB565 further down expect B in the low bits and would take
   this red for blue. */
ZEL_API void zelColorYCbCr420PseudoPlanarToRGB565u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
/* srcC is a pointer of its own, so the pairs may lie anywhere in memory. This differs from
   zelColorYCrCb420PseudoPlanarToRGB8888u8, which finds them right behind Y, expects Cr first and
   assumes the range of video. */
ZEL_API void zelColorYCbCr420PseudoPlanarToRGB888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                    uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride, uint8_t* dst,
                                                    uint32_t dstStride);
/* For 640 x 480 the chroma image has 240 rows of 320 pairs, 640 bytes each. For pixel (5, 3), Cb
   is at srcCStride + 4 and Cr at srcCStride + 5. */
ZEL_API void zelColorYCbCr420PseudoPlanarToRGBA8888u8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                      uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                      uint8_t* dst, uint32_t dstStride);

/* The same from Y and an image of pairs (Cr, Cb), with the range of video: 16 is black, 235 white. srcY is followed by the
   pairs, right after srcHeight rows of srcYStride bytes. The first of the two assumes rows without gaps. */
ZEL_API void zelColorYUV420toRGB8888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t* dst);
/* With 480 rows and an srcYStride of 704 the pairs start at srcY + 337920, and 240 rows of
   srcCStride bytes follow. A decoder that adds spare rows below Y breaks this, because no argument
   can describe the gap. dst is a uint32_t pointer, so it must be aligned as such. */
ZEL_API void zelColorYCrCb420PseudoPlanarToRGB8888u8(const uint8_t* srcY, uint32_t srcWidth, uint32_t srcHeight,
                                                     uint32_t srcYStride, uint32_t srcCStride, uint32_t* dst,
                                                     uint32_t dstStride);
/* Here the pairs are (Cb, Cr). */
ZEL_API void zelColorYUV420toRGB565u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t* dst);

/* From blocks as JPEG has them: blocks of 8 x 8 samples, those of Y, then Cb and Cr. H2 and V2 stand for half as much chroma in
   a row or column. The width is a multiple of 16 for H2 and of 8 for H1V2. Any height will do. */
ZEL_API void zelColorYCrCbH1V1toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
/* In JPEG a unit of this kind covers 8 x 16 pixels: two blocks of Y, one above the other, then one
   of Cb and one of Cr, 4 * 64 = 256 bytes. In spite of YCrCb in the name, Cb comes before Cr. */
ZEL_API void zelColorYCrCbH1V2toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
/* A unit covers 16 x 8 pixels, with two blocks of Y side by side, then Cb and Cr, again 256 bytes.
   The size is the same as for H1V2 but the shape isn't, so choosing the wrong function scrambles
   the picture without reading a different amount per unit. */
ZEL_API void zelColorYCrCbH2V1toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
/* A unit covers 16 x 16 pixels with four blocks of Y, then Cb and Cr: 6 * 64 = 384 bytes. A width
   of 32 takes two units, 768 bytes, for 16 rows. A height of 20 takes two rows of units, and the
   second supplies only the last 4 rows of pixels. There is no stride, so padding between rows
   can't be expressed. */
ZEL_API void zelColorYCrCbH2V2toRGB888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);

/* ---- From RGB ----------------------------------------------------------------------------- */

/* In memory: B, G, R, and A in RGBA. In RGB565, B is in the low bits. This is not the order that the functions above write.
   Chroma is that of the first pixel of each pair, and of the first row. */
ZEL_API void zelColorRGB565ToYCbCr444Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
/* Here 0x001F is pure blue, not red, and gives about Y 29, Cb 255, Cr 107. dstCbCr gets one pair
   for each pixel, so its rows need 2 * width bytes, 1280 for 640 pixels. */
ZEL_API void zelColorRGB565ToYCbCr444PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
/* Chroma is picked, not averaged. If pixel 0 is red and pixel 1 blue, the pair keeps the chroma of
   red, while each pixel still has its own Y. Thin colored lines on odd columns can therefore lose
   their color. */
ZEL_API void zelColorRGB565ToYCbCr422Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
/* A row of dstCbCr takes as many bytes as a row of dstY, 640 for 640 pixels, since half as many
   pairs have two bytes each. The source row takes 1280 bytes. */
ZEL_API void zelColorRGB565ToYCbCr422PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
/* For a block of 2 x 2 pixels the chroma is that of the upper left one. Pixels on odd columns or
   odd rows affect only dstY. */
ZEL_API void zelColorRGB565ToYCbCr420Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
/* dstCbCr has height / 2 rows, so for 640 x 480 it needs 153600 bytes, next to 307200 for dstY. An
   odd height would leave a last row of Y without a complete chroma block. */
ZEL_API void zelColorRGB565ToYCbCr420PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
/* Images written by the zelColorYCbCr functions above are R, G, B and can't be passed back
   directly: red would be read as blue. Put zelColorRGB888ToBGR888u8 in between, which exchanges
   the outer bytes of each pixel. */
ZEL_API void zelColorRGB888ToYCbCr444Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
/* The bytes 0, 0, 255 are red, as B comes first in memory, and give about Y 76, Cb 85, Cr 255.
   Read in the opposite order they would be blue, with Y 29, so a wrong order changes brightness as
   well as color. */
ZEL_API void zelColorRGB888ToYCbCr444PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
/* dstCb and dstCr get width / 2 samples for each row, and as many rows as Y. At 640 x 480 each
   needs 153600 bytes when rows have no gaps. */
ZEL_API void zelColorRGB888ToYCbCr422Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
/* The pair at bytes 4 and 5 of a row in dstCbCr comes from pixel 4 alone. Pixel 5 adds only its Y. */
ZEL_API void zelColorRGB888ToYCbCr422PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
/* Chroma is read from rows 0, 2, 4 and so on, while Y is taken from all of them. At 640 x 480 both
   chroma planes are 320 x 240, 76800 bytes each. */
ZEL_API void zelColorRGB888ToYCbCr420Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                              uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                              uint32_t dstCbStride, uint32_t dstCrStride);
/* This output fits zelColorYCbCr420PseudoPlanarToRGB888u8 without a change of pairs or range, but
   that function writes R, G, B where this one reads B, G, R. A round trip therefore exchanges red
   and blue. */
ZEL_API void zelColorRGB888ToYCbCr420PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                    uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                    uint32_t dstCbCrStride);
/* Alpha has no place in YCbCr and is lost. After a conversion back to RGBA it is 255 for each
   pixel, so keep the channel separately if it matters. */
ZEL_API void zelColorRGBA8888ToYCbCr444Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr444PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                      uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                      uint32_t dstCbCrStride);
/* srcStride is for rows of four bytes a pixel, 2560 for 640 pixels without gaps, while the rows of
   dstY take 640 and those of dstCb and dstCr 320. */
ZEL_API void zelColorRGBA8888ToYCbCr422Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorRGBA8888ToYCbCr422PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                      uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                      uint32_t dstCbCrStride);
/* Chroma follows the upper left pixel of a block even if that one is fully transparent, as its
   color counts like any other here. An image with unwanted color under transparent pixels may show
   it at the edges. */
ZEL_API void zelColorRGBA8888ToYCbCr420Planaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                uint32_t dstCbStride, uint32_t dstCrStride);
/* The smallest of the outputs: 12 bits a pixel instead of 32. At 640 x 480, 1228800 bytes of RGBA
   become 307200 of Y and 153600 of pairs. */
ZEL_API void zelColorRGBA8888ToYCbCr420PseudoPlanaru8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride,
                                                      uint8_t* dstY, uint8_t* dstCbCr, uint32_t dstYStride,
                                                      uint32_t dstCbCrStride);

/* The other layouts of RGB, from sources with the same order. Missing alpha becomes 255. */
ZEL_API void zelColorRGB565ToBGR565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
/* The source value 0x001F is blue, and it becomes the first byte of the pixel, as the order B, G,
   R is kept. Rows grow from 2 to 3 bytes a pixel, so a stride of the source doesn't fit the
   destination. */
ZEL_API void zelColorRGB565ToRGB888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
/* Writes R, G, B, the order that zelColorRGB888ToGrayu8, zelColorRGB888ToHSV888u8 and the YCrCb
   functions below expect. The source still has B in its low bits. */
ZEL_API void zelColorRGB565ToBGR888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB565ToRGBA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
/* The source has no alpha, so the fourth byte is 255 and the pixel is opaque. The first three are
   R, G, B: 0xF800 gives red, with its full value in byte 0. */
ZEL_API void zelColorRGB565ToBGRA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
/* Eight bits shrink to 5 for B and R and 6 for G, so several colors share one result and a
   conversion back can't restore them. Green keeps twice as many steps as the others. */
ZEL_API void zelColorRGB888ToRGB565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
/* R ends up in the low bits, the same layout that the conversions from YCbCr to RGB565 write. The
   source is B, G, R: the bytes 0, 0, 255 become 0x001F. */
ZEL_API void zelColorRGB888ToBGR565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
/* Only bytes 0 and 2 of each pixel change places, so a second call restores the original. It thus
   serves for both directions, from B, G, R to R, G, B and back. */
ZEL_API void zelColorRGB888ToBGR888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                      uint32_t dstStride);
ZEL_API void zelColorRGB888ToRGBA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
/* A pixel of 10, 20, 30 in memory becomes 30, 20, 10, 255. For the same order in both images, use
   zelColorRGB888ToRGBA8888u8. */
ZEL_API void zelColorRGB888ToBGRA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
/* Alpha is dropped, as the 16 bits are all taken by color. Blend with a background first if the
   image has transparent parts that should look so. */
ZEL_API void zelColorRGBA8888ToRGB565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToBGR565u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
ZEL_API void zelColorRGBA8888ToRGB888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
/* Drops byte 3 and exchanges the outer two of the others: 10, 20, 30, 40 becomes 30, 20, 10. Rows
   shrink from 4 to 3 bytes a pixel. */
ZEL_API void zelColorRGBA8888ToBGR888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                        uint32_t dstStride);
/* Alpha comes from the source here and is not set to 255: 10, 20, 30, 40 becomes 30, 20, 10, 40. A
   second call gives back the original. */
ZEL_API void zelColorRGBA8888ToBGRA8888u8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                          uint32_t dstStride);

/* The same order again. Writes L (0 to 100), a, b (both signed) and 0 for each pixel. */
ZEL_API void zelColorRGBA8888ToLABu8(const uint8_t* src, uint32_t width, uint32_t height, uint32_t srcStride, uint8_t* dst,
                                     uint32_t dstStride);

/* These take R, G, B. */
ZEL_API void zelColorRGB888ToGrayu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                    uint32_t dstStride);
/* Writes H, S, V. A full circle of H is 0 to 255. */
ZEL_API zelStatus zelColorRGB888ToHSV888u8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                           uint8_t* dst, uint32_t dstStride);
/* Writes Y, Cr, Cb, with full range. */
ZEL_API void zelColorRGB888toYCrCbu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint8_t* dst);
/* Takes strides, unlike the function before it, so it suits images with padding or a part of a
   larger one. The source is R, G, B: white gives 255, 128, 128, and pure red about 76, 255, 85. Cr
   comes before Cb, the reverse of the pairs used elsewhere. */
ZEL_API void zelColorRGB888toYCrCbu8_v2(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride,
                                        uint8_t* dst, uint32_t dstStride);

/* ---- YCbCr to YCbCr ----------------------------------------------------------------------- */

/* dstY may be srcY: then only chroma is converted. */
ZEL_API void zelColorYCbCr444PlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* Chroma rows shrink to half while their number stays: 640 samples become 320 in each of 480 rows.
   srcWidth remains the width of Y for both images. */
ZEL_API void zelColorYCbCr444PlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
/* Three planes go in and two come out. The row of pairs is as long in bytes as one source chroma
   row, 640 for 640 pixels, because halving the samples and pairing Cb with Cr cancel out. */
ZEL_API void zelColorYCbCr444PlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* Each chroma plane shrinks to a quarter, from 640 x 480 to 320 x 240. The strides of the source
   planes don't suit the destination, whose default is that of its own shorter row. */
ZEL_API void zelColorYCbCr444PlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
/* Two planes of 640 x 480 become one image of 240 rows with 640 bytes each. dstC is half the size
   of dstY, so a single buffer for both needs one and a half times the bytes of Y. */
ZEL_API void zelColorYCbCr444PlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* Only the arrangement changes: the pair in bytes 10 and 11 of a chroma row goes to sample 5 of
   dstCb and sample 5 of dstCr. No chroma is lost. */
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
/* Both chroma images hold pairs, but a row goes from 1280 bytes to 640 for 640 pixels. Cb and Cr
   must stay together, so the halving is by pairs and not by bytes. */
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
/* Chroma goes from 614400 bytes to 153600 at 640 x 480, as rows and their length are both halved.
   Width and height must be even for this. */
ZEL_API void zelColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
/* Chroma rows double in length but gain no detail, since the source has only one sample for two
   pixels. dstCb and dstCr must each be as large as Y. */
ZEL_API void zelColorYCbCr422PlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
/* Each row of 320 Cb and 320 Cr becomes 640 pairs, 1280 bytes. dstC needs twice the bytes of Y,
   although the source planes had only half of them each. */
ZEL_API void zelColorYCbCr422PlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* The sampling stays the same, and only the two planes are merged: sample 2 of srcCb and srcCr
   goes to bytes 4 and 5 of the row in dstC. */
ZEL_API void zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* The length of chroma rows stays at half the width, but their number is halved, from 480 to 240.
   This is why srcHeight must be even even though a 422 source alone doesn't ask for it. */
ZEL_API void zelColorYCbCr422PlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
/* A row of pairs doubles from 640 to 1280 bytes at a width of 640. If dstY is srcY, the two chroma
   images still have to be told apart by their strides. */
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
/* Splits a row of 640 bytes into 320 for dstCb and 320 for dstCr. It is the reverse of
   zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8, and one followed by the other restores the
   chroma. */
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
/* Rows of pairs keep their length, so the same stride can serve for srcC and dstC, but dstC has
   only half as many rows. */
ZEL_API void zelColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
/* Chroma grows to four times its size, from 320 x 240 to 640 x 480 in each plane. Allocate dstCb
   and dstCr by the size of Y, not by that of the source chroma. */
ZEL_API void zelColorYCbCr420PlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* Only the number of chroma rows changes, from 240 to 480, and their length stays at 320.
   srcHeight is that of Y, 480, and not the number of rows in srcCb. */
ZEL_API void zelColorYCbCr420PlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                      uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                      uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY, uint8_t* dstCb,
                                                      uint8_t* dstCr, uint32_t dstYStride, uint32_t dstCbStride,
                                                      uint32_t dstCrStride);
ZEL_API void zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
/* Turns three planes into the two that the PseudoPlanar functions for 420 read. Total size stays
   the same: 76800 bytes each of Cb and Cr become 153600 bytes of pairs at 640 x 480. */
ZEL_API void zelColorYCbCr420PlanarToYCbCr420PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcCb, const uint8_t* srcCr,
                                                            uint32_t srcWidth, uint32_t srcHeight, uint32_t srcYStride,
                                                            uint32_t srcCbStride, uint32_t srcCrStride, uint8_t* dstY,
                                                            uint8_t* dstC, uint32_t dstYStride, uint32_t dstCStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
/* dstC gets 480 rows of 1280 bytes from 240 rows of 640, again at 640 x 480. That is four times
   the source chroma and twice the size of Y. */
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr422Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);
/* The rows of pairs double in number, while each keeps srcWidth bytes. dstC ends up as large as
   dstY. */
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                                  uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                                  uint8_t* dstY, uint8_t* dstC, uint32_t dstYStride,
                                                                  uint32_t dstCStride);
/* The source pairs must be (Cb, Cr). For (Cr, Cb), passing dstCr in place of dstCb and the
   reverse, with their strides, puts each channel in the right plane without a separate swap. */
ZEL_API void zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8(const uint8_t* srcY, const uint8_t* srcC, uint32_t srcWidth,
                                                            uint32_t srcHeight, uint32_t srcYStride, uint32_t srcCStride,
                                                            uint8_t* dstY, uint8_t* dstCb, uint8_t* dstCr, uint32_t dstYStride,
                                                            uint32_t dstCbStride, uint32_t dstCrStride);

/* ---- Channels ----------------------------------------------------------------------------- */

/* Exchanges the bytes of each pair. srcWidth counts pairs. */
ZEL_API void zelColorCbCrSwapu8(const uint8_t* src, uint32_t srcWidth, uint32_t srcHeight, uint32_t srcStride, uint8_t* dst,
                                uint32_t dstStride);
/* Merges images into one with several channels. */
ZEL_API void zelInterleaveu8(const uint8_t* src1, const uint8_t* src2, uint32_t srcWidth, uint32_t srcHeight,
                             uint32_t src1Stride, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
/* The order of arguments differs from zelInterleaveu8: the sizes and src1Stride come between src1
   and src2. There is also a status to check, where zelInterleaveu8 returns nothing. Rows of dst
   take two bytes for each sample of a source row. */
ZEL_API zelStatus zelChannelCombine2Planesu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                             const uint8_t* src2, uint32_t src2Stride, uint8_t* dst, uint32_t dstStride);
/* One width and height apply to all the sources, so the planes must have equal sizes. Those of a
   420 image can't be merged this way until its chroma has been enlarged, for example with
   zelColorYCbCr420PlanarToYCbCr444Planaru8. 100 samples a row give 300 bytes in dst. */
ZEL_API zelStatus zelChannelCombine3Planesu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                             const uint8_t* src2, uint32_t src2Stride, const uint8_t* src3, uint32_t src3Stride,
                                             uint8_t* dst, uint32_t dstStride);
/* Each source comes with its own stride right after it, so planes with different padding can be
   mixed. A row of 100 samples gives 400 bytes, and dstStride must leave room for that, not for the
   width of one source. */
ZEL_API zelStatus zelChannelCombine4Planesu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                             const uint8_t* src2, uint32_t src2Stride, const uint8_t* src3, uint32_t src3Stride,
                                             const uint8_t* src4, uint32_t src4Stride, uint8_t* dst, uint32_t dstStride);
/* Copies one channel. The format tells how many sources there are; the others are null. Chroma comes in its own size. dstStride
   is never 0. Returns ZELVI_ERROR_BAD_PARAMETER for an unknown format, a channel that it lacks, or a missing image. */
ZEL_API zelStatus zelChannelExtractu8(const uint8_t* src1, uint32_t srcWidth, uint32_t srcHeight, uint32_t src1Stride,
                                      const uint8_t* src2, uint32_t src2Stride, const uint8_t* src3, uint32_t src3Stride,
                                      zelChannelType srcChannel, zelImageFormat srcFormat, uint8_t* dst, uint32_t dstStride);

#endif
