/*
 * Keeps an error object alive through any release: mayEnd logs a warning and returns false, so
 * releaseObject leaves the last count.
 */
#include "framework/object/error.h"
#include "framework/base/report.h"

namespace tvk::openvx {

Error::Error(Context* context, vx_status status) : Reference(context, vxType), status(status) {}

bool Error::mayEnd() const
{
    report(ANDROID_LOG_WARN, "Warning: object store does not contain the reference to release");
    return false;
}

} // namespace tvk::openvx
