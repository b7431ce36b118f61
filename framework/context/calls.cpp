#include "framework/context/calls.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include <utility>

namespace tvk::openvx {

bool Calls::waitUntilNone() const
{
    std::unique_lock lock(mutex_);
    if (count_ == 0) return false;
    ended_.wait(lock, [this] { return count_ == 0; });
    return true;
}

thread_local ContextCall* ContextCall::innermost_ = nullptr;

ContextCall::ContextCall(Context& context) noexcept : context_(context), outer_(std::exchange(innermost_, this))
{
    std::lock_guard lock(context.calls.mutex_);
    ++context.calls.count_;
}

ContextCall::~ContextCall()
{
    innermost_ = outer_;
    {
        Calls& calls = context_.calls;
        std::lock_guard lock(calls.mutex_);
        if (--calls.count_ == 0) calls.ended_.notify_all();
    }
    if (owesRelease_) tryRelease(context_);
}

bool ContextCall::takeOverRelease(const Context& context)
{
    ContextCall* outermost = nullptr;
    for (ContextCall* call = innermost_; call; call = call->outer_)
        if (&call->context_ == &context) outermost = call;
    if (!outermost) return false;
    if (std::exchange(outermost->owesRelease_, true)) throw Exception(VX_ERROR_INVALID_PARAMETERS, "excessive release");
    return true;
}

} // namespace tvk::openvx
