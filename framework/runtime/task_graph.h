// A graph of tasks, and one run of it at a time.
#pragma once
#include "framework/runtime/jumbo_runner.h"
#include <atomic>

namespace tvk::graph {

enum StopStatus : u32 { stopCompleted = 0, stopAbandoned = 1, stopFailed = 3 };

/// Tasks in their order, ready to run. They outlive the graph.
//   idle -> running -> idle, with the stop status of what went wrong first
//
// After a failure all tasks still run that don't wait for the failed one. After a task has given up the run, none starts.
class TaskGraph {
public:
    /// No task comes before one that it waits for. Throws when there is no runner for one.
    TaskGraph(JumboRunner& runners, std::vector<NodeTask*> tasks);
    ~TaskGraph() { wait(); }

    u64 start();          // throws while it runs; returns the number of this run
    StopStatus wait();    // for the run in progress. Throws when a task of the run itself would wait for its end
    void wait(u64 run);   // the same for one run, whatever is started after it
    u64 endOfRun() const; // when the last task of the last run ended, by the monotonic clock
    bool isRunning() const;
    bool runsCaller() const;                                // whether the run can't end before the calling thread goes on
    std::exception_ptr failure() const { return failure_; } // of the last run, once it has ended

private:
    friend class JumboRunner;
    void rank();
    void withdrawPending();
    void finished(NodeTask& task, Action action, std::exception_ptr failure);
    void wait(std::unique_lock<std::mutex>& lock, u64 run);

    JumboRunner& runners_;         // their mutex guards what changes below
    std::vector<NodeTask*> order_; // as they were given
    std::condition_variable changed_;
    std::atomic<const TaskGraph*> awaitedBy_ = nullptr; // a graph with a task that waits for this run
    bool running_ = false;
    u64 runs_ = 0;     // so far; the number of the last one
    u64 endOfRun_ = 0; // nanoseconds
    u32 helpers_ = 0;  // runners that wait for this run
    u32 inFlight_ = 0; // tasks pending, or on a runner
    StopStatus stop_ = stopCompleted;
    bool isGivenUp_ = false;
    std::exception_ptr failure_;
};

} // namespace tvk::graph
