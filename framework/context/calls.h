// The calls that keep a context alive.
#pragma once
#include "framework/object/reference.h"
#include <condition_variable>
#include <mutex>

namespace tvk::openvx {

/// Counts the calls into a context that take long or run functions of the program. The context doesn't end under them.
class Calls {
public:
    bool waitUntilNone() const; // whether there were any

private:
    friend class ContextCall;

    mutable std::mutex mutex_; // guards the count
    mutable std::condition_variable ended_;
    u32 count_ = 0;
};

/// One of these calls, on the stack of its thread.
class ContextCall {
public:
    explicit ContextCall(Context& context) noexcept;
    ~ContextCall();
    ContextCall(const ContextCall&) = delete;
    ContextCall& operator=(const ContextCall&) = delete;

    /// For the last release of a context by a thread that is in a call into it, for whose end it can't wait: the outermost
    /// call makes the release when it returns. False when the thread is in none.
    static bool takeOverRelease(const Context& context);

private:
    static thread_local ContextCall* innermost_;

    Context& context_;
    ContextCall* const outer_;
    bool owesRelease_ = false;
};

} // namespace tvk::openvx
