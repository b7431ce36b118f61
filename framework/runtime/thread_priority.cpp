#include "framework/runtime/thread_priority.h"
#include <algorithm>
#include <pthread.h>
#include <sched.h>
#include <stdexcept>

namespace tvk {

ThreadPriority ThreadPriority::next() const
{
    constexpr int ladder[] = {SCHED_OTHER, SCHED_RR, SCHED_FIFO};
    const int* const step = std::find(std::begin(ladder), std::end(ladder), policy);
    if (step == std::end(ladder)) throw std::runtime_error("thread_priority::bump(): invalid policy in thread_priority");
    if (priority < sched_get_priority_max(policy)) return {policy, priority + 1};
    if (step + 1 == std::end(ladder)) return *this;
    return {step[1], sched_get_priority_min(step[1])};
}

void thread_priority_manager::increase_priority(std::thread& thread)
{
    int policy;
    sched_param parameters;
    if (pthread_getschedparam(thread.native_handle(), &policy, &parameters))
        throw std::runtime_error("pthread_getschedparam failed in get_priority");
    const ThreadPriority next = ThreadPriority{policy, parameters.sched_priority}.next();
    parameters.sched_priority = next.priority;
    if (pthread_setschedparam(thread.native_handle(), next.policy, &parameters))
        throw std::runtime_error("pthread_setschedparam failed in set_priority");
}

} // namespace tvk
