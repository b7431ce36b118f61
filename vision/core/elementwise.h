// Exported functions that combine images element by element, one line each: a name, the types of the elements, and what
// becomes of the elements a and b. vision/reference states this for single elements. Files in vision/simdu reach this one
// through vectors.h, and there a and b are vectors.
#pragma once
#include "vision/core/pixels.h"

#ifdef ZEL_VECTORS
#define EACH ::zel::eachVector
#define VERSION(name) name##V
#define OTHER_VERSION(name)
#else
#define EACH ::zel::eachPixel
#define VERSION(name) name##C
#define OTHER_VERSION(name) ZEL_NEON(name##C, name##V)
#endif

/// Two images, each with its own stride. The result is a status, always success, or void.
#define IMAGES(Result, name, A, B, D, ...)                                                                               \
    extern "C" Result VERSION(name)(const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride, \
                                    D* dst, u32 dstStride)                                                               \
    {                                                                                                                    \
        EACH(                                                                                                            \
            width, height, ::zel::Plane<D>{dst, dstStride}, [](auto a, auto b) { return __VA_ARGS__; },                  \
            ::zel::Plane<const A>{src1, src1Stride}, ::zel::Plane<const B>{src2, src2Stride});                           \
        return Result();                                                                                                 \
    }                                                                                                                    \
    OTHER_VERSION(name)

/// The same with a policy for results that D cannot hold.
#define IMAGES_AND_POLICY(name, A, B, D, wrapped, saturated)                                                                \
    extern "C" zelStatus VERSION(name)(const A* src1, u32 width, u32 height, u32 src1Stride, const B* src2, u32 src2Stride, \
                                       zelConvertPolicy policy, D* dst, u32 dstStride)                                      \
    {                                                                                                                       \
        const auto run = [&](auto formula) {                                                                                \
            EACH(width, height, ::zel::Plane<D>{dst, dstStride}, formula, ::zel::Plane<const A>{src1, src1Stride},          \
                 ::zel::Plane<const B>{src2, src2Stride});                                                                  \
        };                                                                                                                  \
        return ::zel::withPolicy(                                                                                           \
            policy, run, [](auto a, auto b) { return wrapped; }, [](auto a, auto b) { return saturated; });                 \
    }                                                                                                                       \
    OTHER_VERSION(name)

/// The same with a shift for the products of a and b, from -16 to 31. Where all results fit, any policy will do.
#define SCALED_PRODUCTS(name, T, D, wrapped, saturated)                                                                     \
    extern "C" zelStatus VERSION(name)(const T* src1, u32 width, u32 height, u32 src1Stride, const T* src2, u32 src2Stride, \
                                       s8 scaleFactor, zelConvertPolicy policy, D* dst, u32 dstStride)                      \
    {                                                                                                                       \
        const int shift = ::zel::shiftFor16Bits(scaleFactor);                                                               \
        const auto run = [&](auto formula) {                                                                                \
            EACH(width, height, ::zel::Plane<D>{dst, dstStride}, formula, ::zel::Plane<const T>{src1, src1Stride},          \
                 ::zel::Plane<const T>{src2, src2Stride});                                                                  \
        };                                                                                                                  \
        const bool fits = sizeof(D) > sizeof(T) && shift > 0;                                                               \
        return ::zel::withPolicy(                                                                                           \
            fits ? ZELVI_CONVERT_POLICY_WRAP : policy, run, [=](auto a, auto b) { return wrapped; },                        \
            [=](auto a, auto b) { return saturated; });                                                                     \
    }                                                                                                                       \
    OTHER_VERSION(name)

/// Two images of one type and stride.
#define LIKE_IMAGES(name, T, D, ...)                                                                                         \
    extern "C" void VERSION(name)(const T* src1, const T* src2, u32 width, u32 height, u32 srcStride, D* dst, u32 dstStride) \
    {                                                                                                                        \
        EACH(                                                                                                                \
            width, height, ::zel::Plane<D>{dst, dstStride}, [](auto a, auto b) { return __VA_ARGS__; },                      \
            ::zel::Plane<const T>{src1, srcStride}, ::zel::Plane<const T>{src2, srcStride});                                 \
    }                                                                                                                        \
    OTHER_VERSION(name)

/// An image and a value b for all of its elements.
#define IMAGE_AND_VALUE(name, T, ...)                                                                             \
    extern "C" void VERSION(name)(const T* src, T b, u32 width, u32 height, u32 srcStride, T* dst, u32 dstStride) \
    {                                                                                                             \
        EACH(                                                                                                     \
            width, height, ::zel::Plane<T>{dst, dstStride}, [=](auto a) { return __VA_ARGS__; },                  \
            ::zel::Plane<const T>{src, srcStride});                                                               \
    }                                                                                                             \
    OTHER_VERSION(name)

/// The same with the value behind the image, and a status.
#define IMAGE_AND_SCALAR(name, T, ...)                                                                                 \
    extern "C" zelStatus VERSION(name)(const T* src, u32 width, u32 height, u32 srcStride, T b, T* dst, u32 dstStride) \
    {                                                                                                                  \
        EACH(                                                                                                          \
            width, height, ::zel::Plane<T>{dst, dstStride}, [=](auto a) { return __VA_ARGS__; },                       \
            ::zel::Plane<const T>{src, srcStride});                                                                    \
        return ZELVI_SUCCESS;                                                                                          \
    }                                                                                                                  \
    OTHER_VERSION(name)
