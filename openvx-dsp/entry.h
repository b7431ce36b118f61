// How the functions of functions.h are written. Take this one:
//
//     DEFINE_DSP_KERNEL(zelHoughlineMaskImpQ, zelHoughlineMaskImpQ_abstractionLayer, PARAMS_IMAGE(u8, src),
//                       value(u8*, mask), ...)
//     {
//         return run(LOGGED_METHOD(openvxdsp_houghline), In{src, ...}, Word(width), ..., Out{mask, ...}, ...);
//     }
//
// The two names are those of the entry, which kernels call, and of its wrapper. Each value(T, x) is a parameter `T x` of both
// (vision/rdsp/elements.h), and the words PARAMS_... below are short for several of them.
//
// 1. The entry finds the channel of the default domain, and calls the wrapper with its handle. Three more entries, with a, c
//    or m behind the name, take the channels of the ADSP, CDSP and MDSP.
// 2. The braces are the body of the wrapper, whose first parameter is `u64 handle`. It describes the arguments of the method.
//    run() copies the images into padded memory, calls the client function, and copies the results back (transfer.h).
// 3. The client function openvxdsp_houghline is made from the row `houghline` of methods.def.
#pragma once
#include "openvx-dsp/functions.h"
#include "openvx-dsp/transfer.h"

/// The braces that follow are the body of the wrapper, not of the entry: the macro ends with the wrapper's head.
#define DEFINE_DSP_KERNEL(entry, wrapper, ...) DEFINE_DSP_KERNEL_WITH_STEM(entry, entry, wrapper, __VA_ARGS__)

/// For entries on the fixed domains whose names begin with `stem`, not with that of the first entry.
#define DEFINE_DSP_KERNEL_WITH_STEM(entry, stem, wrapper, ...)                                               \
    ZEL_API u32 wrapper(u64 handle EACH_ELEMENT(TAKE_, __VA_ARGS__));                                        \
    ZEL_API u32 entry(ELEMENT_LIST(TAKE_, __VA_ARGS__))                                                      \
    {                                                                                                        \
        __android_log_print(ANDROID_LOG_DEBUG, zel::dsp::kernelTag, "%s ++\n", __func__);                    \
        const auto onChannel = [&](u64 handle) { return wrapper(handle EACH_ELEMENT(NAME_, __VA_ARGS__)); }; \
        return zel::dsp::onDefaultDomain<ZELVI_ERROR_FAILURE>(zel::dsp::openvxModule, __func__, onChannel);  \
    }                                                                                                        \
    DEFINE_DSP_KERNEL_ON(ZELVI_RDSP_ADSP, stem##a, wrapper, __VA_ARGS__)                                     \
    DEFINE_DSP_KERNEL_ON(ZELVI_RDSP_CDSP, stem##c, wrapper, __VA_ARGS__)                                     \
    DEFINE_DSP_KERNEL_ON(ZELVI_RDSP_MDSP, stem##m, wrapper, __VA_ARGS__)                                     \
    ZEL_API u32 wrapper(u64 handle EACH_ELEMENT(TAKE_, __VA_ARGS__))
#define DEFINE_DSP_KERNEL_ON(domain, entry, wrapper, ...)                                       \
    ZEL_API u32 entry(ELEMENT_LIST(TAKE_, __VA_ARGS__))                                         \
    {                                                                                           \
        return wrapper(zel::dsp::openvxModule[domain].handle EACH_ELEMENT(NAME_, __VA_ARGS__)); \
    }

/// The first two arguments of run(), for a wrapper with the usual line in the log.
#define LOGGED_METHOD(method) {handle, __func__, #method " dsp kernel ret=%d\n"}, method

// Parameters: an image with its size, another one of the same size, a destination. The stride of x is called xStride.
#define PARAMS_SIZE value(u32, width), value(u32, height)
#define PARAMS_IMAGE(T, x) value(const T*, x), PARAMS_SIZE, value(u32, x##Stride)
#define PARAMS_FROM(T, x) value(const T*, x), value(u32, x##Stride)
#define PARAMS_TO(T, x) value(T*, x), value(u32, x##Stride)
/// A parameter that means nothing. The number only tells it from the others.
#define PARAM_UNREAD(number) value([[maybe_unused]] u32, unread##number)
