// The vocabulary of functions.def: short words for elements (elements.h) that many rows share. SIZE, FROM or TO would be bad
// names for macros anywhere else: only those who expand that table include this file, and no header does. An optional last
// argument, `...`, is the number of channels.
#pragma once

// What the other words are made of. The stride of an image x is called xStride.
#define TIMES(...) __VA_OPT__(__VA_ARGS__*)
#define SIZE value(u32, width), value(u32, height)
#define PITCH(T, x, row) stride(x##Stride, u32(sizeof(T)) * (row))
#define PLANE(direction, T, x, row, rows) direction(T, x, image<T>(x##Stride, row, rows))
#define WIDE(width, ...) (__VA_OPT__(u64{__VA_ARGS__}*) width)

// IMAGE: the first source, and the size. FROM: another source of that size. TO: a destination of that size. SCALED: one with a
// size of its own. SCALED_IF: the same, and the CPU works unless the condition holds. PAIR: two sources with one stride.
#define IMAGE(T, x, ...) PLANE(in, T, x, WIDE(width, __VA_ARGS__), height), SIZE, PITCH(T, x, TIMES(__VA_ARGS__) width)
#define FROM(T, x, ...) PLANE(in, T, x, WIDE(width, __VA_ARGS__), height), PITCH(T, x, TIMES(__VA_ARGS__) width)
#define TO(T, x, ...) PLANE(inOut, T, x, WIDE(width, __VA_ARGS__), height), PITCH(T, x, TIMES(__VA_ARGS__) width)
#define SCALED(T, x, ...)                                                                                    \
    PLANE(inOut, T, x, WIDE(dstWidth, __VA_ARGS__), dstHeight), value(u32, dstWidth), value(u32, dstHeight), \
        PITCH(T, x, TIMES(__VA_ARGS__) dstWidth)
#define SCALED_IF(condition, T, x, ...)                                                                                     \
    inOut(T, x, (condition) ? image<T>(x##Stride, WIDE(dstWidth, __VA_ARGS__), dstHeight) : refused), value(u32, dstWidth), \
        value(u32, dstHeight), PITCH(T, x, TIMES(__VA_ARGS__) dstWidth)
#define PAIR(T) \
    in(T, src1, image<T>(srcStride, width, height)), in(T, src2, image<T>(srcStride, width, height)), SIZE, PITCH(T, src, width)

// Some functions take a stride of 0 as it is: one row serves for all. The DSP gets such a mask, but no such image.
#define MASK(direction) direction(u8, mask, spaced<u8>(maskStride, width, height)), value(u32, maskStride)
#define STRICT_IMAGE(T, x) in(T, x, strictImage<T>(x##Stride, width, height)), SIZE, value(u32, x##Stride)
#define STRICT_TO(T, x) inOut(T, x, strictImage<T>(x##Stride, width, height)), value(u32, x##Stride)
#define STRICT_PAIR(T)                                                                                                  \
    in(T, src1, strictImage<T>(srcStride, width, height)), in(T, src2, strictImage<T>(srcStride, width, height)), SIZE, \
        value(u32, srcStride)

// Sizes at which the DSP finds the right places.
#define WARP_FITS !isLongWarp({dstWidth, dstHeight})
#define RESIZE_FITS (!isLongResize(width, dstWidth) && !isLongResize(height, dstHeight))

#define BORDER value(zelBorderType, borderType), value(u8, borderValue)

// An image turned by `degree`. Those of pairs go to the DSP only if their rows lie whole pairs apart.
#define TURN_WIDTH (degree == ZELVI_ROTATE_180 ? width : height)
#define TURN_HEIGHT (degree == ZELVI_ROTATE_180 ? height : width)
#define TURNED(T, x, ...)                                                       \
    inOut(T, x,                                                                 \
          isTurn(degree) && (srcStride | x##Stride) % WIDE(1, __VA_ARGS__) == 0 \
              ? image<T>(x##Stride, WIDE(TURN_WIDTH, __VA_ARGS__), TURN_HEIGHT) \
              : refused),                                                       \
        PITCH(T, x, TIMES(__VA_ARGS__) TURN_WIDTH)

// YCbCr images in three planes, or with the chroma in pairs. The format is 444, 422 or 420; `odd` is an OddChroma (counts.h).
#define CHROMA(direction, x, format, odd) \
    PLANE(direction, u8, x, chromaWidth(format, odd, width), chromaHeight(format, odd, height))
#define PLANES(direction, x, format, odd) \
    PLANE(direction, u8, x##Y, width, height), CHROMA(direction, x##Cb, format, odd), CHROMA(direction, x##Cr, format, odd)
#define PITCHES(x, format, odd) \
    PITCH(u8, x##Y, width), PITCH(u8, x##Cb, chromaWidth(format, odd, width)), PITCH(u8, x##Cr, chromaWidth(format, odd, width))
#define PAIRS(direction, x, format, odd) \
    PLANE(direction, u8, x##Y, width, height), direction(u8, x##C, chromaPairs(format, odd, x##CStride, width, height))
#define PAIRS_PITCHES(x, format) PITCH(u8, x##Y, width), PITCH(u8, x##C, pairsPitch(format, width))
#define FROM_PLANES(format, odd) PLANES(in, src, format, odd), SIZE, PITCHES(src, format, odd)
#define FROM_PAIRS(format, odd) PAIRS(in, src, format, odd), SIZE, PAIRS_PITCHES(src, format)
#define TO_PLANES(format, odd) PLANES(inOut, dst, format, odd), PITCHES(dst, format, odd)
#define TO_PAIRS(format, odd) PAIRS(inOut, dst, format, odd), PAIRS_PITCHES(dst, format)

// Words of single families: corners, distances to vectors, gradients of pyramids, optical flow, mean shift, MSER, drawing
// contours.
#define CORNERS(xy) \
    value(u32, nCornersMax), found(u32, nCorners, nCornersMax), holds(areInside(width, height, countIn(nCorners), xy))
// With suppression the DSP fills the list before it drops corners, so the CPU does that.
#define FILLABLE (nmsEnabled ? refused : 2ull * nCornersMax)
#define TO_VECTORS(T)                                                                                                        \
    in(T, a, dim), value(f32, invLenA), value(u32, dim), vectors(T, b, dim, numB), in(f32, invLenB, numB), value(u32, numB), \
        inOut(f32, distances, numB)
#define GRADIENTS(T)                                                            \
    levels(zelPyramidLevel, imgPyr, halves(imgPyr, imgPyr, numLevels)),         \
        newLevels(T, zelPyramidLevel, dxPyr, halves(imgPyr, dxPyr, numLevels)), \
        newLevels(T, zelPyramidLevel, dyPyr, halves(imgPyr, dyPyr, numLevels)), value(u32, numLevels), returns(s32)
#define TRACKED                                                                             \
    inOut(f32, featureXY_out, hasOneLevel(nPyramidLevels) ? some(featureLen, 2) : refused), \
        inOut(s32, featureStatus, some(featureLen)), value(s32, featureLen), value(s32, windowWidth), value(s32, windowHeight)
#define WINDOW work(zelTrackWindow, window, 1), back(zelTrackWindow, window_out, window, 1), record(zelTrackCriteria, criteria)
#define MSER_IMAGE \
    object(mserHandle), in(u8, src, image<u8>(std::max(srcStride, width), width, height)), SIZE, PITCH(u8, src, width)
#define REGIONS_FIT holds(sumOf(numPointsInContour, countIn(numContours)) <= pointsArraySize)
#define CONTOURS                                                                                            \
    value(u32, nContours), in(u32, holeFlag, nContours), in(u32, numContourPoints, nContours),              \
        starts(contourStartPoints, pointBuffer, nContours, pointBufferSize), value(u32, pointBufferSize),   \
        in(u32, pointBuffer, pointBufferSize), in(s32, hierarchy, 4ull * nContours), value(u32, max_level), \
        value(s32, thickness)
#define COLORS value(u8, red), value(u8, green), value(u8, blue), value(u8, holeRed), value(u8, holeGreen), value(u8, holeBlue)
