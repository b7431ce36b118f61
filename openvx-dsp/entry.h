// What kernels call, and the functions behind it.
#pragma once
#include "openvx-dsp/functions.h"
#include "openvx-dsp/transfer.h"

#define ON_DOMAIN(domain, name, wrapper, ...)                                                              \
    ZEL_API u32 name(LIST(TAKE_, __VA_ARGS__))                                                             \
    {                                                                                                      \
        return wrapper##_abstractionLayer(zel::dsp::openvxModule[domain].handle ARGS(NAME_, __VA_ARGS__)); \
    }
/// Stands before the body of a function that gets a handle. Makes the functions on the default domain, which kernels call, and
/// on each fixed one, whose names begin with `fixed`.
#define NAMED(name, fixed, wrapper, ...)                                                        \
    ZEL_API u32 wrapper##_abstractionLayer(u64 handle ARGS(TAKE_, __VA_ARGS__));                \
    ZEL_API u32 name(LIST(TAKE_, __VA_ARGS__))                                                  \
    {                                                                                           \
        __android_log_print(3, zel::dsp::kernelTag, "%s ++\n", __func__);                       \
        return zel::dsp::onDefaultDomain<1>(zel::dsp::openvxModule, __func__, [&](u64 handle) { \
            return wrapper##_abstractionLayer(handle ARGS(NAME_, __VA_ARGS__));                 \
        });                                                                                     \
    }                                                                                           \
    ON_DOMAIN(0, fixed##a, wrapper, __VA_ARGS__)                                                \
    ON_DOMAIN(1, fixed##c, wrapper, __VA_ARGS__)                                                \
    ON_DOMAIN(2, fixed##m, wrapper, __VA_ARGS__)                                                \
    ZEL_API u32 wrapper##_abstractionLayer(u64 handle ARGS(TAKE_, __VA_ARGS__))
#define FUNCTION(name, wrapper, ...) NAMED(name, name, wrapper, __VA_ARGS__)

/// What run() needs first: who calls, and the method.
#define CALL(method) {handle, __func__, "openvxdsp_" #method " dsp kernel ret=%d\n"}, openvxdsp_##method

// Parameters: an image, another one of the same size, a destination.
#define IMAGE(T, x) value(const T*, x), SIZE, value(u32, x##Stride)
#define FROM(T, x) value(const T*, x), value(u32, x##Stride)
#define TO(T, x) value(T*, x), value(u32, x##Stride)
#define SIZE value(u32, width), value(u32, height)
#define UNREAD(number) value([[maybe_unused]] u32, unread##number)
