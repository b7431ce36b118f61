// A graph of tasks, and one run of it at a time.
#pragma once
#include "framework/runtime/jumbo_runner.h"
#include <atomic>

namespace tvk::graph {

enum StopStatus : u32 { stopCompleted = 0, stopAbandoned = 1, stopFailed = 3 };

/// Tasks in their order, ready to run. They outlive the graph.
//   idle -> running -> idle, with a stop status; stopping early, it first waits for the tasks in flight
class Graph {
public:
    /// Throws when tasks wait for each other, or when there is no runner for one.
    Graph(JumboRunner& runners, const std::vector<NodeTask*>& tasks);
    ~Graph() { wait(); }

    void start();      // throws while it runs
    StopStatus wait(); // throws when a task of the run itself would wait for its end
    bool isRunning() const;
    bool runsCaller() const;                                // whether the run can't end before the calling thread goes on
    std::exception_ptr failure() const { return failure_; } // of the last run, once it has ended

private:
    friend class JumboRunner;
    void sortTopological(const std::vector<NodeTask*>& tasks);
    void rank();
    void withdrawPending();
    void finished(NodeTask& task, Action action, std::exception_ptr failure);

    JumboRunner& runners_;         // their mutex guards what changes below
    std::vector<NodeTask*> order_; // no task before one that it waits for
    std::condition_variable changed_;
    std::atomic<const Graph*> awaitedBy_ = nullptr; // a graph with a task that waits for this run
    bool running_ = false;
    u32 helpers_ = 0;  // runners that wait for this run
    u32 inFlight_ = 0; // tasks pending, or on a runner
    StopStatus stop_ = stopCompleted;
    std::exception_ptr failure_;
};

} // namespace tvk::graph
