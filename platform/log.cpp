#include "platform/log.h"
#ifndef __ANDROID__
#include <atomic>
#include <cstdio>

static std::atomic<LogReceiver> receiver;

void receiveLog(LogReceiver taker) { receiver = taker; }

bool isLogOnStandardError() { return !receiver.load(); }

extern "C" int __android_log_print(int priority, const char* tag, const char* format, ...)
{
    std::va_list values;
    va_start(values, format);
    const int length = __android_log_vprint(priority, tag, format, values);
    va_end(values);
    return length;
}

extern "C" int __android_log_vprint(int priority, const char* tag, const char* format, std::va_list values)
{
    const LogReceiver taker = receiver;
    if (!taker && priority < ANDROID_LOG_WARN) return 0;
    char text[1024];
    const int length = std::vsnprintf(text, sizeof text, format, values);
    if (taker) taker(priority, tag, text);
    else std::fprintf(stderr, "%s: %s\n", tag, text);
    return length;
}

#endif
