// Arguments that many functions share. The last word, if there is one more, is the number of channels.
#pragma once

#define TIMES(...) __VA_OPT__(__VA_ARGS__*)
#define SIZE value(u32, width), value(u32, height)
#define PITCH(T, x, row) stride(x##Stride, u32(sizeof(T)) * (row))
#define PLANE(direction, T, x, row, rows) direction(T, x, image<T>(x##Stride, row, rows))
#define WIDE(width, ...) (__VA_OPT__(u64{__VA_ARGS__}*) width)

#define IMAGE(T, x, ...) PLANE(in, T, x, WIDE(width, __VA_ARGS__), height), SIZE, PITCH(T, x, TIMES(__VA_ARGS__) width)
#define FROM(T, x, ...) PLANE(in, T, x, WIDE(width, __VA_ARGS__), height), PITCH(T, x, TIMES(__VA_ARGS__) width)
#define TO(T, x, ...) PLANE(inOut, T, x, WIDE(width, __VA_ARGS__), height), PITCH(T, x, TIMES(__VA_ARGS__) width)
#define SCALED(T, x, ...)                                                                                    \
    PLANE(inOut, T, x, WIDE(dstWidth, __VA_ARGS__), dstHeight), value(u32, dstWidth), value(u32, dstHeight), \
        PITCH(T, x, TIMES(__VA_ARGS__) dstWidth)
#define PAIR(T) \
    in(T, src1, image<T>(srcStride, width, height)), in(T, src2, image<T>(srcStride, width, height)), SIZE, PITCH(T, src, width)

// Some functions take a stride of 0 as it is: one row serves for all. The DSP gets such a mask, but no such image.
#define MASK(direction) direction(u8, mask, spaced<u8>(maskStride, width, height)), value(u32, maskStride)
#define STRICT_IMAGE(T, x) in(T, x, strictImage<T>(x##Stride, width, height)), SIZE, value(u32, x##Stride)
#define STRICT_TO(T, x) inOut(T, x, strictImage<T>(x##Stride, width, height)), value(u32, x##Stride)
#define STRICT_PAIR(T)                                                                                                  \
    in(T, src1, strictImage<T>(srcStride, width, height)), in(T, src2, strictImage<T>(srcStride, width, height)), SIZE, \
        value(u32, srcStride)

#define BORDER value(zelBorderType, borderType), value(u8, borderValue)

// An image turned by `degree`.
#define TURN_WIDTH (degree == ZELVI_ROTATE_180 ? width : height)
#define TURN_HEIGHT (degree == ZELVI_ROTATE_180 ? height : width)
#define TURNED(T, x, ...)                                                                                    \
    inOut(T, x, isTurn(degree) ? image<T>(x##Stride, WIDE(TURN_WIDTH, __VA_ARGS__), TURN_HEIGHT) : refused), \
        PITCH(T, x, TIMES(__VA_ARGS__) TURN_WIDTH)

// YCbCr images in three planes, or with the chroma in pairs. When a width or height is odd, `columns` and `rows` say whether
// there is chroma for the last pixels: 1 or 0.
#define CHROMA_WIDTH(format, columns) (format == 444 ? width : (width + columns) / 2)
#define CHROMA_HEIGHT(format, rows) (format == 420 ? (height + rows) / 2 : height)
#define CHROMA(direction, x, format, columns, rows) \
    PLANE(direction, u8, x, CHROMA_WIDTH(format, columns), CHROMA_HEIGHT(format, rows))
#define PLANES(direction, x, format, columns, rows)                                             \
    PLANE(direction, u8, x##Y, width, height), CHROMA(direction, x##Cb, format, columns, rows), \
        CHROMA(direction, x##Cr, format, columns, rows)
#define PITCHES(x, format, columns) \
    PITCH(u8, x##Y, width), PITCH(u8, x##Cb, CHROMA_WIDTH(format, columns)), PITCH(u8, x##Cr, CHROMA_WIDTH(format, columns))
#define PAIRS(direction, x, format, columns, rows)                                                                    \
    PLANE(direction, u8, x##Y, width, height),                                                                        \
        direction(u8, x##C,                                                                                           \
                  image<u8>(x##CStride ? x##CStride : PAIRS_PITCH(format), pairs(format, columns, x##CStride, width), \
                            CHROMA_HEIGHT(format, rows)))
#define PAIRS_PITCH(format) (format == 444 ? 2 * width : width)
#define PAIRS_PITCHES(x, format) PITCH(u8, x##Y, width), PITCH(u8, x##C, PAIRS_PITCH(format))
#define FROM_PLANES(format, columns, rows) PLANES(in, src, format, columns, rows), SIZE, PITCHES(src, format, columns)
#define FROM_PAIRS(format, columns, rows) PAIRS(in, src, format, columns, rows), SIZE, PAIRS_PITCHES(src, format)
#define TO_PLANES(format, columns, rows) PLANES(inOut, dst, format, columns, rows), PITCHES(dst, format, columns)
#define TO_PAIRS(format, columns, rows) PAIRS(inOut, dst, format, columns, rows), PAIRS_PITCHES(dst, format)

// Single families.
#define TO_VECTORS(T)                                                                                                        \
    in(T, a, dim), value(f32, invLenA), value(u32, dim), vectors(T, b, dim, numB), in(f32, invLenB, numB), value(u32, numB), \
        inOut(f32, distances, numB)
#define GRADIENTS(T)                                                            \
    levels(zelPyramidLevel, imgPyr, halves(imgPyr, imgPyr, numLevels)),         \
        newLevels(T, zelPyramidLevel, dxPyr, halves(imgPyr, dxPyr, numLevels)), \
        newLevels(T, zelPyramidLevel, dyPyr, halves(imgPyr, dyPyr, numLevels)), value(u32, numLevels), returns(s32)
#define TRACKED                                                                                                          \
    inOut(f32, featureXY_out, some(featureLen, 2)), inOut(s32, featureStatus, some(featureLen)), value(s32, featureLen), \
        value(s32, windowWidth), value(s32, windowHeight)
#define WINDOW work(zelTrackWindow, window, 1), back(zelTrackWindow, window_out, window, 1), record(zelTrackCriteria, criteria)
#define MSER_IMAGE \
    object(mserHandle), in(u8, src, image<u8>(std::max(srcStride, width), width, height)), SIZE, PITCH(u8, src, width)
#define CONTOURS                                                                                            \
    value(u32, nContours), in(u32, holeFlag, nContours), in(u32, numContourPoints, nContours),              \
        starts(contourStartPoints, pointBuffer, nContours, pointBufferSize), value(u32, pointBufferSize),   \
        in(u32, pointBuffer, pointBufferSize), in(s32, hierarchy, 4ull * nContours), value(u32, max_level), \
        value(s32, thickness)
#define COLORS value(u8, red), value(u8, green), value(u8, blue), value(u8, holeRed), value(u8, holeGreen), value(u8, holeBlue)
