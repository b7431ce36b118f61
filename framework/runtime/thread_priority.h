// Threads that must answer in time get a real-time priority, where the system allows it.
#pragma once
#include <thread>

namespace tvk {

/// A step of the ladder: a scheduling policy of the system, and a priority that it knows.
struct ThreadPriority {
    int policy, priority;

    /// One step up: within the policy, then to the next one, in the order SCHED_OTHER, SCHED_RR, SCHED_FIFO. The top stays.
    ThreadPriority next() const;
    bool operator==(const ThreadPriority&) const = default;
};

namespace thread_priority_manager {

/// Raises a thread by one step. Throws when the system refuses.
void increase_priority(std::thread& thread);

} // namespace thread_priority_manager
} // namespace tvk
