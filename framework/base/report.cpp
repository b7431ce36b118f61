#include "framework/base/report.h"
#include <cstdarg>
#include <cstdio>

namespace tvk::openvx {

void report(int priority, const char* format, ...) noexcept
{
    std::va_list values;
    flockfile(stderr); // so that no other thread writes into the line
    va_start(values, format);
    std::vfprintf(stderr, format, values);
    va_end(values);
    std::fputc('\n', stderr);
    funlockfile(stderr);

    if (isLogOnStandardError()) return;
    va_start(values, format);
    __android_log_vprint(priority, "TvkOpenVX", format, values);
    va_end(values);
}

} // namespace tvk::openvx
