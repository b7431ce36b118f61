/*
 * Orders tasks by their dependencies and runs them on the threads of a JumboRunner. start() queues
 * the tasks that wait for nothing; finished(), which a runner calls after each task, counts down
 * the successors of one that succeeded and queues those that become ready. The run ends when no
 * task is in flight, which wakes the threads in wait().
 */
#include "framework/runtime/graph.h"
#include "framework/base/clock.h"
#include <algorithm>
#include <stdexcept>

namespace tvk::graph {

Graph::Graph(JumboRunner& runners, const std::vector<NodeTask*>& tasks) : runners_(runners)
{
    for (NodeTask* task : tasks) {
        task->graph_ = this;
        task->inputs_ = 0;
        task->allowed &= runners.types();
        if (!task->allowed) throw std::runtime_error("NodeT(): no runner available for this node - node will never run");
    }
    // Needs a loop of its own: the one above would reset counts already made for tasks further on.
    for (NodeTask* task : tasks)
        for (NodeTask* next : task->next) ++next->inputs_;
    sortTopological(tasks);
    rank();
}

void Graph::sortTopological(const std::vector<NodeTask*>& tasks)
{
    order_.reserve(tasks.size());
    for (NodeTask* task : tasks) {
        task->missing_ = task->inputs_;
        if (task->missing_ == 0) order_.push_back(task);
    }
    // The list is also the queue, read by index while it grows. If C waits for A and B, A lowers
    // its count to 1, B to 0, and C is appended. Tasks in a loop never get to 0.
    for (std::size_t i = 0; i < order_.size(); ++i)
        for (NodeTask* next : order_[i]->next)
            if (--next->missing_ == 0) order_.push_back(next);
    if (order_.size() != tasks.size()) throw std::runtime_error("Graph::sortTopological(): loop(s) found");
}

/// Gives each task the cost of the longest way from it to the end.
void Graph::rank()
{
    // Backwards, so that successors are ranked first. A task of cost 5 before two of 3 and 7 gets
    // 5 + 7 = 12.
    for (auto task = order_.rbegin(); task != order_.rend(); ++task) {
        u64 after = 0;
        for (const NodeTask* next : (*task)->next) after = std::max(after, next->priority_);
        (*task)->priority_ = (*task)->cheapest() + after;
    }
}

u64 Graph::start()
{
    std::lock_guard lock(runners_.mutex_);
    if (running_) throw std::runtime_error("Graph::checkCanRun() : last frame not finished."); // known by this text
    runners_.makeRoom(order_.size()); // nothing can fail once the run has started
    // An empty graph never counts as running, since no task would call finished() to end the run.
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
void Graph::withdrawPending()
{
    // From the end, as erasing an entry moves only those behind it, which have been checked.
    for (std::size_t i = runners_.pending_.size(); i--;) {
        if (runners_.pending_[i]->graph_ != this) continue;
        runners_.unschedule(runners_.pending_.begin() + i);
        --inFlight_;
    }
}

/// Called under the mutex of the runners.
void Graph::finished(NodeTask& task, Action action, std::exception_ptr failure)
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
    // Successors of a failed task keep a count above 0, so they stay out of this run.
    if (task.hasSucceeded_ && !isGivenUp_)
        for (NodeTask* next : task.next)
            if (--next->missing_ == 0) runners_.schedule(*next);
    if (inFlight_) return;
    // Applies the costs just learned. During the run it would upset pending_, which is sorted by
    // priority.
    if (stop_ == stopCompleted) rank();
    runners_.room_ -= order_.size();
    if (runners_.room_ == 0) runners_.idle_.notify_all();
    running_ = false;
    endOfRun_ = openvx::now();
    changed_.notify_all();
}

StopStatus Graph::wait()
{
    std::unique_lock lock(runners_.mutex_);
    wait(lock, runs_);
    return stop_;
}

void Graph::wait(u64 run)
{
    std::unique_lock lock(runners_.mutex_);
    wait(lock, run);
}

void Graph::wait(std::unique_lock<std::mutex>& lock, u64 run)
{
    const auto isInProgress = [&] { return running_ && runs_ == run; };
    if (!isInProgress()) return;
    // Before anything is changed, so the exception leaves nothing to undo.
    if (runsCaller()) throw std::runtime_error("Graph::wait() : called by a node of the run itself");
    const Graph* waiting = JumboRunner::current_ ? JumboRunner::current_->graph : nullptr;
    if (waiting) awaitedBy_ = waiting;
    const bool helps = runners_.runsCaller();
    // While this isn't 0, schedule() also notifies changed_, so a sleeping helper learns of new
    // tasks.
    helpers_ += helps;
    while (isInProgress()) // a runner doesn't block: it runs this graph's pending tasks itself
        if (!helps || !runners_.help(lock, *this)) changed_.wait(lock);
    helpers_ -= helps;
    if (waiting) awaitedBy_.compare_exchange_strong(waiting, nullptr); // unless another one waits for the next run
}

u64 Graph::endOfRun() const
{
    std::lock_guard lock(runners_.mutex_);
    return endOfRun_;
}

bool Graph::isRunning() const
{
    std::lock_guard lock(runners_.mutex_);
    return running_;
}

// Follows the chain of waiting graphs: if A waits for B and B for C, a task of C also holds up A.
bool Graph::runsCaller() const
{
    const Graph* graph = JumboRunner::current_ ? JumboRunner::current_->graph : nullptr;
    while (graph && graph != this) graph = graph->awaitedBy_;
    return graph;
}

} // namespace tvk::graph
