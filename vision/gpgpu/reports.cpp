// What the GPU's code writes into the device's log.
#include "vision/gpgpu/gpu.h"
#include <cstdarg>
#include <cstdio>

int spaceAllOfChar(char* text, char c)
{
    int count = 0;
    for (; text && *text; ++text) {
        if (*text != c) continue;
        *text = ' ';
        ++count;
    }
    return count;
}

/// One line of at most 1023 characters.
struct Line {
    Line(const char* format, std::va_list arguments)
    {
        std::vsnprintf(text, sizeof text, format, arguments);
        spaceAllOfChar(text, '\n');
        spaceAllOfChar(text, '\r');
    }
    char text[1024] = "";
};

void tvkGpuError(cl_int code, const char* format, const char* file, int line, ...)
{
    std::va_list arguments;
    va_start(arguments, line);
    const Line message(format, arguments);
    va_end(arguments);
    ZEL_LOG(ERROR, "Error %d on %s:%d: %s", code, file, line, message.text);
}

void tvkGpuMessage(const char* format, const char* file, int line, ...)
{
    std::va_list arguments;
    va_start(arguments, line);
    const Line message(format, arguments);
    va_end(arguments);
    ZEL_LOG(DEBUG, "%s:%d: %s", file, line, message.text);
}
