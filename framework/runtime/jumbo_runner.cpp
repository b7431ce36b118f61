#include "framework/runtime/jumbo_runner.h"
#include "framework/runtime/graph.h"
#include "framework/runtime/thread_priority.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <sched.h>
#include <stdexcept>
#include <unistd.h>

namespace tvk::graph {

static u64 now() { return u64(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1)); }

void KernelCost::learn(u64 duration)
{
    last = duration;
    if (samples == 0) cost = std::max<u64>(cost, 1); // a first run also loads code and memory
    else if (samples == 1 && cost == 1) cost = duration;
    else cost = u64(0.5f * f32(duration) + 0.5f * f32(cost));
    ++samples;
}

u64 NodeTask::cheapest() const
{
    u64 least = ~u64();
    for (u32 i = 0; i < 3; ++i)
        if (allowed >> i & 1) least = std::min(least, costs[i].cost);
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
    try {
        if (dsp) add(runnerDsp, 2);
        if (gpu) add(runnerGpu, 2);
        while (cpus--) add(runnerCpu, 1);
    } catch (...) {
        stop();
        throw;
    }
}

void JumboRunner::add(RunnerType type, int raises)
{
    Runner& runner = *runners_.emplace_back(std::unique_ptr<Runner>(new Runner{type, this}));
    runner.thread = std::thread([this, &runner] { work(runner); });
    types_ |= type;
    try {
        while (raises--) thread_priority_manager::increase_priority(runner.thread);
    } catch (const std::runtime_error& refusal) {
        if (runners_.size() == 1) std::fprintf(stderr, "Warning: runners keep their normal priority: %s\n", refusal.what());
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

bool JumboRunner::awaitCaller() const
{
    const Graph* graph = current_ ? current_->graph : nullptr;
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
    while (self.wake.wait(lock, [&] { return self.task || stopping_; }), self.task) {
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
        std::fprintf(stderr, "_Error_: runner task throws runtime_error  exception: %s\n", failure.what());
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "_Error_: runner task throws exception: %s\n", failure.what());
    } catch (...) {
        std::fputs("_Error_: runner task throws unknown exception\n", stderr);
    }
}

void JumboRunner::execute(std::unique_lock<std::mutex>& lock, NodeTask& task)
{
    const RunnerType type = task.allowed & current_->type ? current_->type : runnerCpu;
    const Graph* const outer = std::exchange(current_->graph, task.graph_);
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
    current_->graph = outer;
    if (!failure && action == actionContinue) task.costOn(type).learn(duration);
    task.graph_->finished(task, action, std::move(failure));
}

/// Runs a pending task of the graph on this thread, which is a runner's and would otherwise only wait.
bool JumboRunner::help(std::unique_lock<std::mutex>& lock, const Graph& graph)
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
    for (u32 i = 0; i < 3; ++i) wanted_[i] += task.allowed >> i & 1;
    ++task.graph_->inFlight_;
    if (task.graph_->helpers_) task.graph_->changed_.notify_all();
}

void JumboRunner::unschedule(std::vector<NodeTask*>::iterator task)
{
    for (u32 i = 0; i < 3; ++i) wanted_[i] -= (*task)->allowed >> i & 1;
    pending_.erase(task);
}

void JumboRunner::start(Runner& runner, NodeTask& task)
{
    unschedule(std::find(pending_.rbegin(), pending_.rend(), &task).base() - 1);
    runner.task = &task;
    runner.busyUntil = runner.freeAt += std::max<u64>(task.costOn(runner.type).cost, 1);
    runner.wake.notify_one();
}

/// Gives pending tasks to idle runners. Each task goes where it should end first, and waits when that runner is busy.
void JumboRunner::dispatch(const NodeTask* finished)
{
    if (pending_.empty()) return;
    const u64 time = now();
    for (auto& runner : runners_) runner->freeAt = runner->busyUntil ? std::max(runner->busyUntil, time + 1) : time;
    std::array<u32, 3> bidders = {}; // by type of runner; more than 8 would only cost time
    const auto isOpen = [&](auto& runner) {
        return !runner->busyUntil && wanted_[runner->type >> 1] && bidders[runner->type >> 1] < 8;
    };
    for (std::size_t i = pending_.size(); i-- && std::any_of(runners_.begin(), runners_.end(), isOpen);) {
        NodeTask& task = *pending_[i];
        const auto [best, end] = earliestEnd(task, finished);
        const u64 waste = task.costOn(best->type).cost - task.cheapest();
        if (best->busyUntil) best->freeAt = end;
        else if ((waste == 0 || i == 0) && !bidders[best->type >> 1]) start(*best, task);
        else bids_.push_back({s64(task.priority_ - waste), &task, best->type}), ++bidders[best->type >> 1];
    }
    if (!bids_.empty()) startHighestBids(); // on the runners still idle; the other tasks stay pending
}

/// The runner on which a task should end first, and when. A successor stays on its predecessor's thread, which is awake and has
/// the data at hand, unless another one is faster by more than it takes to wake up.
std::pair<JumboRunner::Runner*, u64> JumboRunner::earliestEnd(const NodeTask& task, const NodeTask* finished) const
{
    constexpr u64 wakeUp = 20'000; // nanoseconds
    const bool mayStay = finished && !current_->busyUntil && std::count(finished->next.begin(), finished->next.end(), &task);
    std::pair<Runner*, u64> best{nullptr, ~u64()};
    for (auto& runner : runners_) {
        if (!(runner->type & task.allowed)) continue;
        const u64 start = runner->freeAt + (mayStay && runner.get() != current_ ? wakeUp : 0);
        const u64 end = start + task.costs[runner->type >> 1].cost;
        if (end < best.second) best = {runner.get(), end};
    }
    return best;
}

void JumboRunner::startHighestBids()
{
    std::stable_sort(bids_.begin(), bids_.end(), [](const Bid& a, const Bid& b) { return a.value < b.value; });
    for (; !bids_.empty(); bids_.pop_back()) {
        const Bid& bid = bids_.back();
        const auto idle = [&](auto& runner) { return runner->type == bid.type && !runner->busyUntil; };
        const auto runner = std::find_if(runners_.rbegin(), runners_.rend(), idle);
        if (runner != runners_.rend()) start(**runner, *bid.task);
    }
}

} // namespace tvk::graph
