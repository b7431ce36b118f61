#include "framework/context/log.h"
#include "framework/base/exception.h"
#include "framework/context/context.h"

namespace tvk::openvx {

void Log::setReceiver(vx_log_callback_f receiver, bool isReentrant)
{
    std::lock_guard lock(mutex_);
    receiver_ = receiver;
    isReentrant_ = isReentrant;
}

void Log::enable(bool isEnabled)
{
    std::lock_guard lock(mutex_);
    isEnabled_ = isEnabled;
}

void Log::write(Reference& object, vx_status status, const char* message)
{
    std::unique_lock lock(mutex_);
    const vx_log_callback_f receiver = isEnabled_ ? receiver_ : nullptr;
    const bool isReentrant = isReentrant_;
    lock.unlock();
    if (!receiver) return;

    const ContextCall call(*object.context);
    std::unique_lock turn(callMutex_, std::defer_lock);
    if (!isReentrant) {
        turn.lock();
        if (isWriting_) return; // it is the receiver itself that writes
        isWriting_ = true;
    }
    statusOf([&] { // a message is no reason to fail, whatever its receiver does
        receiver(handleOf<vx_context>(object.context), handleOf(&object), status, message);
        return VX_SUCCESS;
    });
    if (!isReentrant) isWriting_ = false;
}

} // namespace tvk::openvx
