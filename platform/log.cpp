#include "platform/log.h"
#ifndef __ANDROID__
#include <atomic>
#include <cstdarg>
#include <cstdio>

static std::atomic<LogReceiver> receiver;

void receiveLog(LogReceiver taker) { receiver = taker; }

extern "C" int __android_log_print(int priority, const char* tag, const char* format, ...)
{
    const LogReceiver taker = receiver;
    if (!taker && priority < ANDROID_LOG_WARN) return 0;
    char text[1024];
    std::va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (taker) taker(priority, tag, text);
    else std::fprintf(stderr, "%s: %s\n", tag, text);
    return length;
}

#endif
