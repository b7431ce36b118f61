// The client functions of the DSP module for kernels, one for each method.
#pragma once
#include "vision/rdsp/domains.h"
#include "vision/rdsp/elements.h"
#include "vision/rdsp/remote_call.h"

#define DSP_KERNEL_METHOD(number, method, ...) ZEL_API s32 openvxdsp_##method(u64 handle EACH_ELEMENT(STUB_, __VA_ARGS__));
#include "openvx-dsp/methods.def"

ZEL_API s32 openvxdsp_open(const char* uri, u64* handle);
ZEL_API s32 openvxdsp_close(u64 handle);
