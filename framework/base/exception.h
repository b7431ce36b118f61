// Failures of the framework, and how they become a status.
#pragma once
#include "VX/vx_types.h"
#include <new>
#include <stdexcept>

namespace tvk::openvx {

/// A failure with the status that a program gets to see.
class Exception : public std::runtime_error {
public:
    Exception(vx_status status, const char* message);

    const vx_status status;
};

/// Does work that returns a status. This is the one place where failures of the framework become one.
template <class Work> vx_status statusOf(Work work) noexcept
try {
    return work();
} catch (const Exception& failure) {
    return failure.status;
} catch (const std::bad_alloc&) {
    return VX_ERROR_NO_MEMORY;
} catch (const std::length_error&) { // a list longer than all memory
    return VX_ERROR_NO_MEMORY;
} catch (...) {
    return VX_FAILURE;
}

} // namespace tvk::openvx
