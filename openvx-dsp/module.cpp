#include "openvx-dsp/module.h"

using namespace zel::dsp;

#define DSP_KERNEL_METHOD(number, method, ...)                           \
    s32 openvxdsp_##method(u64 handle EACH_ELEMENT(STUB_, __VA_ARGS__))  \
    {                                                                    \
        return call(handle, number, {ELEMENT_LIST(SEND_, __VA_ARGS__)}); \
    }
#include "openvx-dsp/methods.def"

s32 openvxdsp_open(const char* uri, u64* handle) { return remote_handle64_open(uri, handle); }
s32 openvxdsp_close(u64 handle) { return remote_handle64_close(handle); }
