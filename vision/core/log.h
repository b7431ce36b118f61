// The library's lines in the device's log.
#pragma once
#include "platform/log.h"

/// ZEL_LOG(ERROR, "%d levels", levels)
#define ZEL_LOG(priority, ...) __android_log_print(ANDROID_LOG_##priority, "zelvi_lib_log", __VA_ARGS__)
