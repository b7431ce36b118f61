// What a program's developer is told, beside the status that the program gets.
#pragma once
#include "platform/log.h"

namespace tvk::openvx {

/// Writes a line to the standard error stream, and to the device's log, because nobody reads that stream on a device. The
/// priority is the log's: ANDROID_LOG_WARN or ANDROID_LOG_ERROR. The format is as of printf, without the end of the line.
void report(int priority, const char* format, ...) noexcept __attribute__((format(printf, 2, 3)));

} // namespace tvk::openvx
