// Messages for a program.
#pragma once
#include "framework/object/reference.h"
#include <mutex>

namespace tvk::openvx {

class Log {
public:
    void setReceiver(vx_log_callback_f receiver, bool isReentrant); // null: none
    void enable(bool isEnabled);
    /// Hands a message to the receiver. One that isn't reentrant gets one at a time; what it logs itself is dropped.
    void write(Reference& object, vx_status status, const char* message);

private:
    std::mutex mutex_; // guards the next three
    vx_log_callback_f receiver_ = nullptr;
    bool isReentrant_ = false;
    bool isEnabled_ = true;

    std::recursive_mutex callMutex_; // held while a receiver runs that isn't reentrant; guards the next one
    bool isWriting_ = false;
};

} // namespace tvk::openvx
