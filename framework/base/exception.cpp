#include "framework/base/exception.h"
#include <string>

namespace tvk::openvx {

static std::string textOf(vx_status status, const char* message)
{
    const std::string text = message && *message ? message : "OpenVX error";
    return text + ". Status Code = " + std::to_string(status);
}

Exception::Exception(vx_status status, const char* message) : std::runtime_error(textOf(status, message)), status(status) {}

} // namespace tvk::openvx
