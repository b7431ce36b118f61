#include "framework/object/error.h"
#include <cstdio>

namespace tvk::openvx {

Error::Error(Context* context, vx_status status) : Reference(context, vxType), status(status) {}

bool Error::mayEnd() const
{
    std::fputs("Warning: object store does not contain the reference to release\n", stderr);
    return false;
}

} // namespace tvk::openvx
