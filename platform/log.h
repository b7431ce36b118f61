// The device's log. Elsewhere lines of priority ANDROID_LOG_WARN and above go to the standard error stream.
#pragma once
#ifdef __ANDROID__
#include <android/log.h>

inline bool isLogOnStandardError() { return false; }
#else
#include <cstdarg>

enum { ANDROID_LOG_DEBUG = 3, ANDROID_LOG_INFO, ANDROID_LOG_WARN, ANDROID_LOG_ERROR };

extern "C" int __android_log_print(int priority, const char* tag, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
extern "C" int __android_log_vprint(int priority, const char* tag, const char* format, std::va_list values)
    __attribute__((format(printf, 3, 0)));

/// Whether a line would come out twice that is written to both.
bool isLogOnStandardError();

/// Takes over the log, for tests. Null gives it back.
using LogReceiver = void (*)(int priority, const char* tag, const char* text);
void receiveLog(LogReceiver receiver);

#endif
