// The lines that entry points write into the log.
#include "vision/core/dispatch.h"
#include "platform/log.h"

namespace zel::core {

void refused(const char* entry) { __android_log_print(ANDROID_LOG_ERROR, "zelvi_lib_log", "Error at %s\n", entry); }

void trace(const char* entry, u32 slot)
{
    __android_log_print(ANDROID_LOG_ERROR, "zelvi_runtime_log", "%s_%s", entry, zelImplChar[slot]);
}

} // namespace zel::core
