#include "framework/runtime/jumbo_runner.h"
#include "framework/base/clock.h"
#include "framework/base/report.h"
#include "framework/runtime/task_graph.h"
#include "framework/runtime/thread_priority.h"
#include <algorithm>
#include <sched.h>
#include <stdexcept>
#include <unistd.h>

namespace tvk::graph {

using openvx::now, openvx::report;

/// A first run also loads code and memory, so its time doesn't count. Later ones count as much as all before them. But one that
/// hangs, as in a process that is frozen in the background, must not drive the task away from here for good.
void KernelCost::learn(u64 duration)
{
    constexpr u64 triedOnce = 1;       // next to nothing, but more than on a type of runner that is still to be tried
    constexpr u64 tolerance = 100'000; // nanoseconds by which any run may take longer
    last = duration;
    if (samples == 0) cost = std::max(cost, triedOnce);
    else if (samples == 1 && cost == triedOnce) cost = duration;
    else cost = u64(0.5f * f32(std::min(duration, 2 * cost + tolerance)) + 0.5f * f32(cost));
    ++samples;
}

u64 NodeTask::cheapest() const
{
    u64 least = UINT64_MAX;
    for (const RunnerType type : runnerTypes)
        if (allowed & type) least = std::min(least, costOn(type));
    return least;
}

u32 processCpus()
{
    cpu_set_t cpus;
    return sched_getaffinity(getpid(), sizeof cpus, &cpus) ? 1 : u32(CPU_COUNT(&cpus));
}

// ---- Runners ---------------------------------------------------------------------------------

thread_local JumboRunner::Runner* JumboRunner::current_ = nullptr;

JumboRunner::JumboRunner(std::size_t cpus, bool gpu, bool dsp)
{
    if (!cpus && !gpu && !dsp) throw std::runtime_error("JumboRunner::create() : no threads in runner");
    constexpr int cpuPrioritySteps = 1, devicePrioritySteps = 2; // above the priority of the calling thread
    try {
        if (dsp) add(runnerDsp, devicePrioritySteps);
        if (gpu) add(runnerGpu, devicePrioritySteps);
        for (std::size_t i = 0; i < cpus; ++i) add(runnerCpu, cpuPrioritySteps);
    } catch (...) {
        stop();
        throw;
    }
}

void JumboRunner::add(RunnerType type, int prioritySteps)
{
    Runner& runner = *runners_.emplace_back(std::unique_ptr<Runner>(new Runner{type, this}));
    runner.thread = std::thread([this, &runner] { work(runner); });
    types_ |= type;
    try {
        for (int step = 0; step < prioritySteps; ++step) thread_priority_manager::increase_priority(runner.thread);
    } catch (const std::runtime_error& refusal) {
        if (runners_.size() == 1) report(ANDROID_LOG_WARN, "Warning: runners keep their normal priority: %s", refusal.what());
    }
}

void JumboRunner::stop()
{
    {
        std::lock_guard lock(mutex_);
        stopping_ = true;
        for (auto& runner : runners_) runner->wake.notify_one();
    }
    for (auto& runner : runners_)
        if (runner->thread.joinable()) runner->thread.join();
}

/// The graph whose task the calling thread is in, or null.
const TaskGraph* JumboRunner::graphOfCaller()
{
    const NodeTask* const task = taskOfCaller();
    return task ? task->graph_ : nullptr;
}

bool JumboRunner::awaitCaller() const
{
    const TaskGraph* graph = graphOfCaller();
    while (graph && &graph->runners_ != this) graph = graph->awaitedBy_;
    return graph;
}

void JumboRunner::waitUntilIdle() const
{
    std::unique_lock lock(mutex_);
    idle_.wait(lock, [this] { return room_ == 0; });
}

void JumboRunner::work(Runner& self)
{
    current_ = &self;
    std::unique_lock lock(mutex_);
    for (;;) {
        self.wake.wait(lock, [&] { return self.task || stopping_; });
        if (!self.task) return;
        NodeTask& task = *self.task;
        execute(lock, task);
        self.task = nullptr;
        self.busyUntil = 0;
        dispatch(&task); // often gives this runner its next task, so that no thread has to wake up
    }
}

/// Call it while an exception is handled.
static void reportFailure()
{
    try {
        throw;
    } catch (const std::runtime_error& failure) {
        report(ANDROID_LOG_ERROR, "_Error_: runner task throws runtime_error  exception: %s", failure.what());
    } catch (const std::exception& failure) {
        report(ANDROID_LOG_ERROR, "_Error_: runner task throws exception: %s", failure.what());
    } catch (...) {
        report(ANDROID_LOG_ERROR, "_Error_: runner task throws unknown exception");
    }
}

void JumboRunner::execute(std::unique_lock<std::mutex>& lock, NodeTask& task)
{
    const RunnerType type = task.allowed & current_->type ? current_->type : runnerCpu;
    const NodeTask* const outer = std::exchange(current_->inner, &task);
    lock.unlock();
    Action action = actionContinue;
    std::exception_ptr failure;
    const u64 start = now();
    try {
        action = task.run(type);
    } catch (...) {
        failure = std::current_exception();
        reportFailure();
    }
    const u64 duration = now() - start;
    lock.lock();
    current_->inner = outer;
    if (!failure && action == actionContinue) task.costs[indexOf(type)].learn(duration);
    task.graph_->finished(task, action, std::move(failure));
}

/// Runs a pending task of the graph on this thread, which is a runner's and would otherwise only wait.
bool JumboRunner::help(std::unique_lock<std::mutex>& lock, const TaskGraph& graph)
{
    const auto isOurs = [&](NodeTask* task) { return task->graph_ == &graph && task->allowed & (current_->type | runnerCpu); };
    const auto found = std::find_if(pending_.rbegin(), pending_.rend(), isOurs);
    if (found == pending_.rend()) return false;
    NodeTask& task = **found;
    unschedule(found.base() - 1);
    execute(lock, task);
    dispatch(&task);
    return true;
}

// ---- Dispatch: all under the mutex -----------------------------------------------------------

/// Called before a graph runs, so that nothing can fail in between.
void JumboRunner::makeRoom(std::size_t tasks)
{
    pending_.reserve(room_ + tasks);
    bids_.reserve(room_ + tasks);
    room_ += tasks;
}

void JumboRunner::schedule(NodeTask& task)
{
    const auto later = [](u64 priority, const NodeTask* other) { return priority < other->priority_; };
    pending_.insert(std::upper_bound(pending_.begin(), pending_.end(), task.priority_, later), &task);
    for (const RunnerType type : runnerTypes) wanted_[indexOf(type)] += bool(task.allowed & type);
    ++task.graph_->inFlight_;
    if (task.graph_->helpers_) task.graph_->changed_.notify_all();
}

void JumboRunner::unschedule(std::vector<NodeTask*>::iterator task)
{
    for (const RunnerType type : runnerTypes) wanted_[indexOf(type)] -= bool((*task)->allowed & type);
    pending_.erase(task);
}

void JumboRunner::start(Runner& runner, NodeTask& task)
{
    unschedule(std::find(pending_.rbegin(), pending_.rend(), &task).base() - 1);
    runner.task = &task;
    runner.freeAt += std::max<u64>(task.costOn(runner.type), 1);
    runner.busyUntil = runner.freeAt;
    runner.wake.notify_one();
}

/// Gives pending tasks to idle runners. From the highest priority down, each task looks for the runner on which it should end
/// first, and then does one of three things:
///  - It waits, if that runner is busy. The tasks after it reckon with the time that it will take there.
///  - It starts, if no task has bid for that type of runner and none after it could bid more.
///  - It bids. A task that is slower there than on its best type may so lose the runner to one with a lower priority.
void JumboRunner::dispatch(const NodeTask* finished)
{
    if (pending_.empty()) return;
    const u64 time = now();
    for (auto& runner : runners_) // one that is overdue is still free later than an idle one
        runner->freeAt = runner->isIdle() ? time : std::max(runner->busyUntil, time + 1);

    ByRunnerType<u32> bidCounts = {};
    for (std::size_t i = pending_.size(); i-- > 0 && takesBids(bidCounts);) {
        NodeTask& task = *pending_[i];
        const auto [runner, end] = earliestEnd(task, finished);
        if (!runner->isIdle()) {
            runner->freeAt = end;
            continue;
        }
        const bool isLast = i == 0;
        const bool canBeOutbid = !isLast && task.costOn(runner->type) > task.cheapest();
        u32& bidCount = bidCounts[indexOf(runner->type)];
        if (bidCount == 0 && !canBeOutbid) {
            start(*runner, task);
        } else {
            const u64 loss = task.costOn(runner->type) - task.cheapest();
            bids_.push_back({s64(task.priority_ - loss), &task, runner->type});
            ++bidCount;
        }
    }
    if (!bids_.empty()) startHighestBids();
}

/// Whether there is an idle runner that a pending task could use, and whose type hasn't enough bids yet.
inline bool JumboRunner::takesBids(const ByRunnerType<u32>& bidCounts) const
{
    constexpr u32 enoughBids = 8; // more would only cost time
    for (auto& runner : runners_) {
        const std::size_t type = indexOf(runner->type);
        if (runner->isIdle() && wanted_[type] > 0 && bidCounts[type] < enoughBids) return true;
    }
    return false;
}

/// A successor of the finished task stays on its thread, which is awake and has the data at hand, unless another one is faster
/// by more than it takes to wake up.
JumboRunner::Placement JumboRunner::earliestEnd(const NodeTask& task, const NodeTask* finished) const
{
    constexpr u64 wakeUp = 20'000; // nanoseconds
    const bool mayStay = finished && current_->isIdle() && std::count(finished->next.begin(), finished->next.end(), &task);
    Placement best{nullptr, UINT64_MAX};
    for (auto& runner : runners_) {
        if (!(runner->type & task.allowed)) continue;
        const u64 start = runner->freeAt + (mayStay && runner.get() != current_ ? wakeUp : 0);
        const u64 end = start + task.costOn(runner->type);
        if (end < best.end) best = {runner.get(), end};
    }
    return best;
}

/// Gives the runners that are still idle to the highest bids. The tasks of the others stay pending.
void JumboRunner::startHighestBids()
{
    std::stable_sort(bids_.begin(), bids_.end(), [](const Bid& a, const Bid& b) { return a.value < b.value; });
    for (; !bids_.empty(); bids_.pop_back()) {
        const Bid& bid = bids_.back();
        const auto suits = [&](auto& runner) { return runner->type == bid.type && runner->isIdle(); };
        const auto runner = std::find_if(runners_.rbegin(), runners_.rend(), suits);
        if (runner != runners_.rend()) start(**runner, *bid.task);
    }
}

} // namespace tvk::graph
