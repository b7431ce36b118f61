#include "framework/runtime/task_graph.h"
#include "framework/base/clock.h"
#include <algorithm>
#include <stdexcept>
#include <utility>

namespace tvk::graph {

TaskGraph::TaskGraph(JumboRunner& runners, std::vector<NodeTask*> tasks) : runners_(runners), order_(std::move(tasks))
{
    for (NodeTask* task : order_) {
        task->graph_ = this;
        task->inputs_ = 0;
        task->allowed &= runners.types();
        if (!task->allowed) throw std::runtime_error("NodeT(): no runner available for this node - node will never run");
    }
    for (NodeTask* task : order_)
        for (NodeTask* next : task->next) ++next->inputs_;
    rank();
}

/// Gives each task the cost of the longest way from it to the end.
void TaskGraph::rank()
{
    for (auto task = order_.rbegin(); task != order_.rend(); ++task) {
        u64 after = 0;
        for (const NodeTask* next : (*task)->next) after = std::max(after, next->priority_);
        (*task)->priority_ = (*task)->cheapest() + after;
    }
}

u64 TaskGraph::start()
{
    std::lock_guard lock(runners_.mutex_);
    if (running_) throw std::runtime_error("Graph::checkCanRun() : last frame not finished."); // known by this text
    runners_.makeRoom(order_.size()); // nothing can fail once the run has started
    running_ = !order_.empty();
    endOfRun_ = openvx::now(); // of one without tasks
    ++runs_;
    stop_ = stopCompleted;
    isGivenUp_ = false;
    failure_ = nullptr;
    for (NodeTask* task : order_) {
        task->hasSucceeded_ = false;
        task->missing_ = task->inputs_;
        if (task->missing_ == 0) runners_.schedule(*task);
    }
    runners_.dispatch(nullptr);
    return runs_;
}

/// Takes back its tasks that still wait for a runner. Called under the mutex of the runners.
void TaskGraph::withdrawPending()
{
    for (std::size_t i = runners_.pending_.size(); i--;) {
        if (runners_.pending_[i]->graph_ != this) continue;
        runners_.unschedule(runners_.pending_.begin() + i);
        --inFlight_;
    }
}

/// Called under the mutex of the runners.
void TaskGraph::finished(NodeTask& task, Action action, std::exception_ptr failure)
{
    --inFlight_;
    task.hasSucceeded_ = !failure;
    const bool givesUp = !failure && action != actionContinue;
    if (stop_ == stopCompleted && (failure || givesUp)) {
        stop_ = failure ? stopFailed : stopAbandoned;
        failure_ = std::move(failure);
    }
    if (givesUp) {
        isGivenUp_ = true;
        withdrawPending();
    }
    if (task.hasSucceeded_ && !isGivenUp_)
        for (NodeTask* next : task.next)
            if (--next->missing_ == 0) runners_.schedule(*next);
    if (inFlight_) return;
    if (stop_ == stopCompleted) rank();
    runners_.room_ -= order_.size();
    if (runners_.room_ == 0) runners_.idle_.notify_all();
    running_ = false;
    endOfRun_ = openvx::now();
    changed_.notify_all();
}

StopStatus TaskGraph::wait()
{
    std::unique_lock lock(runners_.mutex_);
    wait(lock, runs_);
    return stop_;
}

void TaskGraph::wait(u64 run)
{
    std::unique_lock lock(runners_.mutex_);
    wait(lock, run);
}

void TaskGraph::wait(std::unique_lock<std::mutex>& lock, u64 run)
{
    const auto isInProgress = [&] { return running_ && runs_ == run; };
    if (!isInProgress()) return;
    if (runsCaller()) throw std::runtime_error("Graph::wait() : called by a node of the run itself");
    const TaskGraph* waiting = JumboRunner::graphOfCaller();
    if (waiting) awaitedBy_ = waiting;
    const bool helps = runners_.runsCaller();
    helpers_ += helps;
    while (isInProgress()) // a runner doesn't block: it runs this graph's pending tasks itself
        if (!helps || !runners_.help(lock, *this)) changed_.wait(lock);
    helpers_ -= helps;
    if (waiting) awaitedBy_.compare_exchange_strong(waiting, nullptr); // unless another one waits for the next run
}

u64 TaskGraph::endOfRun() const
{
    std::lock_guard lock(runners_.mutex_);
    return endOfRun_;
}

bool TaskGraph::isRunning() const
{
    std::lock_guard lock(runners_.mutex_);
    return running_;
}

bool TaskGraph::runsCaller() const
{
    const TaskGraph* graph = JumboRunner::graphOfCaller();
    while (graph && graph != this) graph = graph->awaitedBy_;
    return graph;
}

} // namespace tvk::graph
