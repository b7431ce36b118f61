// The threads that run the tasks of all graphs of a context. Nothing here knows what a task does.
#pragma once
#include "platform/types.h"
#include <array>
#include <condition_variable>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace tvk::graph {

class TaskGraph;
enum RunnerType : u32 { runnerCpu = 1, runnerGpu = 2, runnerDsp = 4 };
constexpr u32 anyRunner = runnerCpu | runnerGpu | runnerDsp;
constexpr RunnerType runnerTypes[] = {runnerCpu, runnerGpu, runnerDsp};

/// A value for each type of runner, in the order of `runnerTypes`.
template <class T> using ByRunnerType = std::array<T, std::size(runnerTypes)>;
constexpr std::size_t indexOf(RunnerType type) { return type >> 1; }

enum Action : u32 { actionContinue = 0, actionAbandon = 1 };

/// Nanoseconds that a task takes on one type of runner, learned from its runs.
struct KernelCost {
    u64 samples = 0; // runs so far
    u64 last = 0;    // the duration of the last one
    u64 cost = 0;    // expected of the next one

    void learn(u64 duration);
};

/// One step of a graph. The class that derives from it says what the step does.
class NodeTask {
public:
    virtual ~NodeTask() = default;
    /// Called on the thread of a runner. The type is one of those allowed. A failure leaves as an exception.
    virtual Action run(RunnerType type) = 0;

    u32 allowed = runnerCpu;        // types of runners that may run it
    std::vector<NodeTask*> next;    // tasks that wait for this one
    ByRunnerType<KernelCost> costs; // they outlive the graph that the task is in

    /// Whether it has succeeded in the last run of its graph. Otherwise it has failed, or it never started.
    bool hasSucceeded() const { return hasSucceeded_; }

private:
    friend class TaskGraph;
    friend class JumboRunner;
    u64 costOn(RunnerType type) const { return costs[indexOf(type)].cost; }
    u64 cheapest() const; // of the types that are allowed

    TaskGraph* graph_ = nullptr;
    u32 inputs_ = 0, missing_ = 0; // tasks that it waits for: in all, and still in this run
    u64 priority_ = 0;             // the cost of the longest way from here to the end
    bool hasSucceeded_ = false;
};

/// The number of CPUs that this process may use.
u32 processCpus();

/// The runners of a context, each with a thread of its own, and the tasks that wait for one. Outlives all graphs that run here.
class JumboRunner {
public:
    JumboRunner(std::size_t cpus, bool gpu, bool dsp);
    ~JumboRunner() { stop(); }

    u32 types() const { return types_; } // of the runners that exist
    bool runsCaller() const { return current_ && current_->home == this; }
    /// Whether one of their runs can't end before the calling thread goes on, which may be a runner of another context.
    bool awaitCaller() const;
    /// Returns when no graph runs here.
    void waitUntilIdle() const;
    /// The task that the calling thread is in, whosever runner it is; of nested ones the innermost. Null for other threads.
    static const NodeTask* taskOfCaller() { return current_ ? current_->inner : nullptr; }

private:
    friend class TaskGraph;
    struct Runner {
        RunnerType type;
        JumboRunner* home;
        NodeTask* task = nullptr;
        const NodeTask* inner = nullptr; // the task that the thread is in; of nested ones the innermost
        u64 busyUntil = 0;               // expected; 0 when idle
        u64 freeAt = 0;                  // within one dispatch: after the tasks that wait for it
        std::condition_variable wake = {};
        std::thread thread = {};

        bool isIdle() const { return busyUntil == 0; }
    };
    /// Where a task should end first, and when.
    struct Placement {
        Runner* runner;
        u64 end;
    };
    /// A task's claim to any idle runner of a type.
    struct Bid {
        s64 value; // its priority, less the time that it loses there against its best type
        NodeTask* task;
        RunnerType type;
    };

    static const TaskGraph* graphOfCaller();

    void add(RunnerType type, int prioritySteps);
    void stop();
    void work(Runner& self);
    void execute(std::unique_lock<std::mutex>& lock, NodeTask& task);
    bool help(std::unique_lock<std::mutex>& lock, const TaskGraph& graph);

    void makeRoom(std::size_t tasks);
    void schedule(NodeTask& task);
    void unschedule(std::vector<NodeTask*>::iterator task);
    void dispatch(const NodeTask* finished);
    bool takesBids(const ByRunnerType<u32>& bidCounts) const;
    Placement earliestEnd(const NodeTask& task, const NodeTask* finished) const;
    void startHighestBids();
    void start(Runner& runner, NodeTask& task);

    static thread_local Runner* current_;

    u32 types_ = 0;
    mutable std::mutex mutex_;                     // guards all below, and every graph that runs here
    mutable std::condition_variable idle_;         // the last run has ended
    std::vector<std::unique_ptr<Runner>> runners_; // DSP, GPU, CPUs: the order decides ties
    std::vector<NodeTask*> pending_;               // by priority, the next one last
    ByRunnerType<u32> wanted_ = {};                // how many of them admit each type
    std::size_t room_ = 0;                         // tasks of all graphs that run
    std::vector<Bid> bids_;                        // within one dispatch
    bool stopping_ = false;
};

} // namespace tvk::graph
