// The library's lines in the device's log.
#pragma once
#include "platform/log.h"
#include "zel/zel_types.h"

/// ZEL_LOG(ERROR, "%d levels", levels)
#define ZEL_LOG(priority, ...) __android_log_print(ANDROID_LOG_##priority, "zelvi_lib_log", __VA_ARGS__)

/// The same for the GPU's code: a line of up to 1023 characters.
ZEL_API __attribute__((format(printf, 1, 2))) void zelGpuLibLog(const char* format, ...);

/// What functions without a status leave behind when they cannot get the memory that they need.
inline void logNoMemory(const char* function) { ZEL_LOG(ERROR, "%s: no memory\n", function); }
