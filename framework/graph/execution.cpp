// How a graph is verified, run and ended. Every step between the phases that graph.h draws is made here.
#include "framework/base/exception.h"
#include "framework/base/report.h"
#include "framework/context/context.h"
#include "framework/data/image.h"
#include "framework/graph/delay.h"
#include "framework/graph/dependencies.h"
#include "framework/graph/graph.h"
#include "framework/runtime/task_graph.h"
#include <algorithm>
#include <optional>
#include <unordered_set>
#include <utility>

namespace tvk::openvx {

// ---- Phases ----------------------------------------------------------------------------------

bool Graph::isAtRest() const
{
    return phase_ == Phase::unverified || phase_ == Phase::verified || phase_ == Phase::completed || phase_ == Phase::abandoned;
}

bool Graph::isRunning() const { return phase_ == Phase::processing || phase_ == Phase::scheduled || phase_ == Phase::settling; }

/// Whether a scheduled run has ended, and no call has settled it yet.
bool Graph::isUnsettled() const { return phase_ == Phase::scheduled && !tasks_->isRunning(); }

void Graph::comeToRest(Phase phase) { phase_ = change_ == Change::structure ? Phase::unverified : phase; }

bool Graph::isVerified() const
{
    std::lock_guard lock(mutex_);
    return change_ != Change::structure && phase_ != Phase::changing && phase_ != Phase::ended;
}

bool Graph::isAtWork() const
{
    std::lock_guard lock(mutex_);
    return phase_ == Phase::starting || (isRunning() && !isUnsettled());
}

vx_enum Graph::state() const
{
    std::lock_guard lock(mutex_);
    if (phase_ == Phase::starting || isRunning()) return VX_GRAPH_STATE_RUNNING;
    switch (phase_) {
    case Phase::verified: return VX_GRAPH_STATE_VERIFIED;
    case Phase::completed: return VX_GRAPH_STATE_COMPLETED;
    case Phase::abandoned: return VX_GRAPH_STATE_ABANDONED;
    default: return VX_GRAPH_STATE_UNVERIFIED;
    }
}

bool Graph::note(Change change) noexcept
{
    std::lock_guard lock(mutex_);
    return noteUnderMutex(change);
}

bool Graph::noteUnderMutex(Change change) noexcept
{
    change_ = std::max(change_, change);
    if (!isAtRest()) return phase_ != Phase::settling;
    comeToRest(phase_);
    return false;
}

// ---- Calls, turns and runs -------------------------------------------------------------------
//
// What a program calls, from left to right:
//
//   verify()     Turn: validate()
//   process()    Turn: validate() if anything is new, start() a Run; wait for the tasks, settle()
//   schedule()   Turn: validate(), start() a Run
//   wait()       Call: find the Run, wait for it; settle() unless another call does
//   a query      Call: settle() if a Run has ended
//
// A Turn has the graph to itself, so the second call at a time fails. A Call only keeps the graph alive. The nodes themselves
// run as tasks on the context's runners (framework/runtime/), which know nothing of all this.

static Exception refusal() { return Exception(VX_FAILURE, "another call has the graph"); }

/// Keeps the graph and its context alive. When it is the graph's last user, the graph ends with it. So there is none for the
/// graph's own run, on whose threads the graph can't end, nor for a graph whose end has begun.
class Graph::Call {
public:
    explicit Call(Graph& graph) : contextCall_(*graph.context), graph_(graph)
    {
        std::lock_guard lock(graph.mutex_);
        if (graph.tasks_ && graph.tasks_->runsCaller()) throw refusal();
        if (!tryUse(graph)) throw refusal();
    }
    ~Call() { unuse(graph_); }

private:
    const ContextCall contextCall_;
    Graph& graph_;
};

/// The number of the calling thread. Unlike the system's, it never comes back after the thread has ended.
static u64 callersNumber()
{
    static std::atomic<u64> last{0};
    thread_local const u64 number = ++last;
    return number;
}

/// Who waits for a run holds this record, as the graph may be in its next run when the thread wakes up. Guarded by the mutex
/// of the graph.
struct Graph::Run {
    const u64 starter = callersNumber();
    u64 number = 0;                  // among the runs of the same tasks
    std::optional<vx_status> result; // from when it is settled
    bool isAwaited = false;          // a call has waited for it, and returned

    static bool isOfCaller(const std::shared_ptr<Run>& run) { return run->starter == callersNumber(); }
};

/// A call that has the graph to itself, from its rest until it rests again or runs. Throws when the graph isn't at rest.
class Graph::Turn {
public:
    /// The phase that a verified graph has meanwhile. An unverified one is `changing` whatever the call is for, because it has
    /// to be verified first.
    Turn(Graph& graph, Phase whenVerified) : call_(graph), graph_(graph)
    {
        Lock lock(graph.mutex_);
        if (graph.isUnsettled()) graph.settle(lock);
        if (!graph.isAtRest()) throw refusal();
        graph.phase_ = graph.phase_ == Phase::unverified ? Phase::changing : whenVerified;
    }

    ~Turn()
    {
        if (hasStarted_) return;
        graph_.giveBackReplaced();
        std::lock_guard lock(graph_.mutex_);
        graph_.comeToRest(Phase::verified);
    }

    /// Ends the turn with a run, as `processing` or `scheduled`.
    std::shared_ptr<Run> start(Phase phase)
    {
        const auto run = std::make_shared<Run>();
        std::lock_guard lock(graph_.mutex_);
        graph_.scheduled_.reserve(graph_.scheduled_.size() + 1);
        for (Node* node : graph_.nodes) node->status = VX_SUCCESS; // those behind a failure won't run
        graph_.performance_.start();
        run->number = graph_.tasks_->start(); // the last that can fail
        if (phase == Phase::scheduled) graph_.scheduled_.push_back(run);
        graph_.run_ = run;
        graph_.phase_ = phase;
        hasStarted_ = true;
        return run;
    }

private:
    const Call call_;
    Graph& graph_;
    bool hasStarted_ = false;
};

/// Walks through one of the graph's lists, to which the work itself or another thread may append.
template <class Item, class Work> void Graph::forEach(const std::vector<Item>& list, Work work) const
{
    for (std::size_t i = 0;; ++i) {
        Lock lock(mutex_);
        if (i == list.size()) return;
        const Item item = list[i];
        lock.unlock();
        work(item);
    }
}

/// Does a step and tells the program's developer why it failed.
template <class Step> static vx_status reported(const char* name, Step step)
{
    return statusOf([&] {
        try {
            return step();
        } catch (const std::exception& failure) {
            report(ANDROID_LOG_ERROR, "_Error_: graph::%s() %s", name, failure.what());
            throw;
        } catch (...) {
            report(ANDROID_LOG_ERROR, "_Error_: graph::%s() : unknown exception", name);
            throw;
        }
    });
}

// ---- Verification ----------------------------------------------------------------------------

vx_status Graph::verify()
{
    return statusOf([this] {
        const Turn turn(*this, Phase::changing);
        return validate(true);
    });
}

/// Every failure is the same one to a program. The status of a node tells more. Unless it starts over, nodes stay initialized
/// that still fit: a program's kernel may have memory of earlier frames.
vx_status Graph::validate(bool startsOver)
{
    // Validators and initializers may change the graph, which then has to be checked again. Some would never stop.
    constexpr int mostPasses = 4;
    {
        std::lock_guard lock(mutex_);
        phase_ = Phase::changing;
    }
    if (startsOver) {
        wasAccepted_ = false;
        forEach(nodes, [](Node* node) { node->deinitialize(); });
    }
    bool looksAtComputed = true;
    for (int pass = 0; pass < mostPasses; ++pass) {
        if (statusOf([&] { return validateNodes(looksAtComputed); }) != VX_SUCCESS) {
            if (!looksAtComputed || !hasComputedOutputs()) break;
            looksAtComputed = false; // one odd frame may have left values that make outputs of which no node can read
            continue;
        }
        if (!catchUp()) continue;
        dropUnheldVirtuals();
        std::lock_guard lock(mutex_);
        isNewlyVerified_ = true;
        wasAccepted_ = true;
        return status_ = VX_SUCCESS;
    }
    std::lock_guard lock(mutex_);
    change_ = Change::structure;
    tasks_ = nullptr;
    run_ = nullptr;
    return status_ = VX_ERROR_INVALID_GRAPH;
}

vx_status Graph::validateNodes(bool looksAtComputed)
{
    forEach(nodes, [](Node* node) { node->status = VX_SUCCESS; });
    bool isConnected = takeChange() == Change::none && tasks_;
    forEach(nodes, [&](Node* node) { isConnected &= !node->takeSettings(); });
    forEach(virtuals, [](Reference* object) { static_cast<DataObject*>(object)->restore(); });
    if (!isConnected) connect();
    return validateInOrder(looksAtComputed);
}

bool Graph::hasComputedOutputs() const
{
    std::lock_guard lock(mutex_);
    return std::any_of(nodes.begin(), nodes.end(), [](const Node* node) { return node->hasComputedOutputs(); });
}

/// Ends virtual objects that only the graph still holds: a program may exchange them again and again.
void Graph::dropUnheldVirtuals()
{
    std::vector<Reference*> unheld;
    {
        std::lock_guard lock(mutex_);
        const auto isHeld = [](const Reference* object) { return object->count > 1 || object->users > 1; };
        const auto first = std::stable_partition(virtuals.begin(), virtuals.end(), isHeld);
        unheld.assign(first, virtuals.end());
        virtuals.erase(first, virtuals.end());
    }
    for (Reference* object : unheld) letGo(*object);
}

/// Whether it is a virtual object that still lacks what its writer has to say of it.
static bool isOpen(const Reference* object)
{
    return isVirtual(object) && static_cast<const DataObject*>(object)->storage.empty();
}

/// Whether a node may be refused for the size of an object: it has all objects, and images of the right formats.
static bool mayNeedOtherSizes(const Node& node)
{
    return std::ranges::all_of(node.kernel->specs, [&](const KernelParameterSpec& spec) {
        if (!node.objects[spec.index]) return spec.state == VX_PARAMETER_STATE_OPTIONAL;
        const auto* const image = spec.direction == VX_OUTPUT ? nullptr : as<Image>(node.objects[spec.index]);
        return !image || !spec.element || image->format == spec.element || image->format == VX_DF_IMAGE_VIRT;
    });
}

namespace {
/// Objects between nodes, of which those behind them can't know everything.
class UnknownObjects {
public:
    bool areUsedBy(const Node& node) const
    {
        return std::ranges::any_of(node.objects, [&](const Reference* object) { return objects_.contains(object); });
    }
    void addOutputsOf(const Node& node, bool (*isWanted)(const Reference*))
    {
        for (const KernelParameterSpec& spec : node.kernel->specs)
            if (spec.direction != VX_INPUT && isWanted(node.objects[spec.index])) objects_.insert(node.objects[spec.index]);
    }

private:
    std::unordered_set<const Reference*> objects_;
};
} // namespace

/// Validates all nodes, also after a refusal. Each refusal has one of three reasons:
///  - The run has to compute a value first, from which the size of an object follows. It is left to the run.
///  - A refused node before this one was to describe an object. Some kernels take even that, and make nothing of it.
///  - The node itself, which is blamed.
vx_status Graph::validateInOrder(bool looksAtComputed)
{
    vx_status first = VX_SUCCESS;
    UnknownObjects computed, undescribed;
    for (Node* node : order_) {
        const bool wasChangedBefore = hasNewStructure();
        const vx_status status = statusOf([&] { return node->validate(looksAtComputed); });

        const bool usesComputed = computed.areUsedBy(*node);
        const bool makesComputed = !looksAtComputed && node->hasComputedOutputs();
        if (usesComputed || makesComputed) computed.addOutputsOf(*node, isVirtual);
        // With the values that a graph begins with, the last word is that of a program's validator.
        const bool mayPass = usesComputed || (makesComputed && (node->kernel->record || wasAccepted_));
        if (status != VX_SUCCESS && mayPass && mayNeedOtherSizes(*node)) {
            node->leaveToRun(status);
            continue;
        }

        const bool usesUndescribed = undescribed.areUsedBy(*node);
        if (status != VX_SUCCESS || usesUndescribed) undescribed.addOutputsOf(*node, isOpen);
        if (status != VX_SUCCESS && !usesUndescribed) node->blame(status);
        if (status == VX_SUCCESS && !wasChangedBefore && hasNewStructure())
            node->blame(VX_ERROR_INVALID_GRAPH); // one that always changes the graph is found only in the end
        if (first == VX_SUCCESS) first = status;
    }
    return first;
}

bool Graph::hasNewStructure() const
{
    std::lock_guard lock(mutex_);
    return change_ == Change::structure;
}

/// Call it before the nodes take their objects: what is bound in between then counts as the next change, too.
Graph::Change Graph::takeChange()
{
    std::lock_guard lock(mutex_);
    return std::exchange(change_, Change::none);
}

/// Lets validated nodes run on what is bound now. False when that takes a verification.
bool Graph::catchUp()
{
    const Change change = takeChange();
    if (change == Change::none) return true;
    const auto connectAgain = [this] {
        connect();
        return VX_SUCCESS;
    };
    const bool isConnected = change == Change::objects && statusOf(connectAgain) == VX_SUCCESS;
    std::lock_guard lock(mutex_);
    if (!isConnected) tasks_ = nullptr; // the change is taken, so the verification has to know
    return isConnected && change_ != Change::structure;
}

bool Graph::hasOutdatedNodes() const
{
    std::lock_guard lock(mutex_);
    return std::any_of(nodes.begin(), nodes.end(), [](const Node* node) { return node->isOutdated(); });
}

/// Makes the nodes ready to run on the objects that are bound now.
void Graph::connect()
{
    Lock lock(mutex_);
    tasks_ = nullptr; // they don't suit the objects any more, and it may fail to make others
    const std::vector<Node*> all = nodes;
    lock.unlock();
    Node::takeObjects(all);
    for (Node* node : all)
        if (!node->allowed) node->blame(VX_ERROR_NOT_SUPPORTED); // the new tasks won't have it
    order_ = findDependencies(all);
    auto tasks =
        std::make_shared<graph::TaskGraph>(context->runners, std::vector<graph::NodeTask*>(order_.begin(), order_.end()));
    lock.lock();
    tasks_ = std::move(tasks);
}

/// For when the nodes have done their work.
void Graph::giveBackReplaced() noexcept
{
    {
        std::lock_guard lock(mutex_);
        if (change_ == Change::none) return;
    }
    forEach(nodes, [](Node* node) { node->takeObjects(); });
}

vx_status Graph::removeNode(Node& node)
{
    return statusOf([&] {
        Lock bindings = lockBindings();
        if (!node.graph) return VX_ERROR_INVALID_PARAMETERS;
        Graph& graph = *node.graph;
        const Call call(graph);
        bindings.unlock();

        const Turn turn(graph, Phase::changing);
        Lock lock(graph.mutex_);
        if (std::erase(graph.nodes, &node) == 0) return VX_ERROR_INVALID_PARAMETERS; // another thread was faster
        for (Parameter*& parameter : graph.parameters)
            if (std::count(node.parameters.begin(), node.parameters.end(), parameter)) parameter = nullptr;
        graph.change_ = Change::structure;
        lock.unlock();
        node.leaveGraph();
        letGo(node);
        return VX_SUCCESS;
    });
}

// ---- Runs ------------------------------------------------------------------------------------

vx_status Graph::process()
{
    return reported("process", [this] {
        Turn turn(*this, Phase::starting);
        forgetRunOfCaller();
        const bool isReady = catchUp() && !hasOutdatedNodes();
        if (const vx_status status = isReady ? VX_SUCCESS : validate(false)) return status;
        prepareVirtuals();
        const std::shared_ptr<Run> run = turn.start(Phase::processing);
        try {
            tasks_->wait(); // nobody replaces them before the run is settled
        } catch (...) {     // the run waits for this thread: a later call has to settle it
            std::lock_guard lock(mutex_);
            phase_ = Phase::scheduled;
            throw;
        }
        Lock lock(mutex_);
        settle(lock);
        run->isAwaited = true;
        return *run->result;
    });
}

vx_status Graph::schedule()
{
    return reported("schedule", [this] {
        Turn turn(*this, Phase::changing);
        forgetRunOfCaller();
        if (const vx_status status = validate(false)) return status;
        prepareVirtuals();
        turn.start(Phase::scheduled);
        return vx_status(VX_SUCCESS);
    });
}

/// Once after each verification, for the first run that follows it.
void Graph::prepareVirtuals()
{
    {
        std::lock_guard lock(mutex_);
        if (!std::exchange(isNewlyVerified_, false)) return;
    }
    forEach(virtuals, [](Reference* object) { static_cast<DataObject*>(object)->prepareForRun(); });
}

vx_status Graph::wait()
{
    return reported("wait", [this]() -> vx_status {
        const Call call(*this);
        Lock lock(mutex_);
        const std::shared_ptr<Run> run = runForCaller();
        if (!run) return tasks_ ? VX_SUCCESS : VX_FAILURE;
        await(run, lock);
        run->isAwaited = true;
        return *run->result;
    });
}

/// For a thread that goes on to its next run. Others may end without that, so the oldest run goes when there are very many.
void Graph::forgetRunOfCaller()
{
    constexpr std::size_t mostThreads = 256;
    std::lock_guard lock(mutex_);
    std::erase_if(scheduled_, Run::isOfCaller);
    if (scheduled_.size() == mostThreads) scheduled_.erase(scheduled_.begin());
}

/// The run for which the calling thread waits, or null. When somebody has waited for its own one, threads take turns: one
/// schedules a frame, and another one waits for it.
std::shared_ptr<Graph::Run> Graph::runForCaller() const
{
    const auto own = std::find_if(scheduled_.begin(), scheduled_.end(), Run::isOfCaller);
    if (own == scheduled_.end()) return run_;
    const bool isNewestOpen = !run_ || !run_->isAwaited;
    return (*own)->isAwaited && isNewestOpen ? run_ : *own;
}

/// Returns when a run is settled, whoever runs the graph by then.
void Graph::await(const std::shared_ptr<Run>& run, Lock& lock)
{
    if (run->result) return;
    const std::shared_ptr<graph::TaskGraph> tasks = tasks_; // an open run is the one in progress
    lock.unlock();
    tasks->wait(run->number);
    lock.lock();
    if (run == run_ && phase_ == Phase::scheduled) settle(lock);
    settled_.wait(lock, [&] { return run->result.has_value(); });
}

static vx_status resultOf(graph::TaskGraph& tasks, graph::StopStatus stop)
{
    if (stop == graph::stopCompleted) return VX_SUCCESS;
    if (stop == graph::stopAbandoned) return VX_ERROR_GRAPH_ABANDONED;
    try {
        std::rethrow_exception(tasks.failure());
    } catch (const Exception& failure) {
        report(ANDROID_LOG_ERROR, "_Error_: graph: node/kernel throws openvx::Exception: %s", failure.what());
        return failure.status == VX_SUCCESS ? VX_FAILURE : failure.status;
    } catch (const std::exception& failure) {
        report(ANDROID_LOG_ERROR, "_Error_: graph: node/kernel throws exception : %s", failure.what());
    } catch (...) {
        report(ANDROID_LOG_ERROR, "_Error_: graph: node/kernel throws unknown exception");
    }
    return VX_FAILURE;
}

/// Does what follows a run whose tasks have finished. Nothing here needs memory, or can fail.
void Graph::settle(Lock& lock)
{
    const bool isProcess = std::exchange(phase_, Phase::settling) == Phase::processing;
    const graph::StopStatus stop = tasks_->wait();
    const vx_status result = resultOf(*tasks_, stop);
    if (result == VX_SUCCESS || isProcess) performance_.stop(tasks_->endOfRun());
    const bool isFrameWhole = std::ranges::none_of(delays, [this](const Aged& aged) { return lacksFrame(aged); });
    const bool wasFrameWhole = std::exchange(wasFrameWhole_, isFrameWhole);
    lock.unlock();
    giveBackReplaced();
    if (isFrameWhole || !wasFrameWhole) ageDelays(); // otherwise it counts as if it had not been
    lock.lock();
    run_->result = status_ = result;
    comeToRest(result == VX_SUCCESS ? Phase::completed : Phase::abandoned);
    settled_.notify_all();
}

/// Settles a scheduled run that has ended, for a program that only asks.
void Graph::settleIfOver()
{
    {
        std::lock_guard lock(mutex_);
        if (!isUnsettled()) return;
    }
    statusOf([this] {
        const Call call(*this);
        Lock lock(mutex_);
        if (isUnsettled()) settle(lock);
        return VX_SUCCESS;
    });
}

// ---- Delays ----------------------------------------------------------------------------------

/// Whether a node that writes into a delay has failed in the last run, or didn't run.
bool Graph::lacksFrame(const Aged& aged) const
{
    return std::ranges::any_of(
        order_, [&](const Node* node) { return !node->hasSucceeded() && std::ranges::count(node->writtenDelays, aged.delay); });
}

/// Ages those delays that don't lack the frame of the last run.
void Graph::ageDelays() noexcept
{
    forEach(delays, [this](const Aged& aged) {
        if (!lacksFrame(aged) && Context::isAlive(aged.home)) aged.delay->age();
    });
}

// ---- The end ---------------------------------------------------------------------------------

/// A scheduled run may use the graph's handle until it has finished. Any other run has a call that keeps the graph alive.
bool Graph::mayEnd() const
{
    Lock lock(mutex_);
    if (tasks_ && tasks_->runsCaller()) throw Exception(VX_FAILURE, "Graph: released by a node of its own run");
    const std::shared_ptr<graph::TaskGraph> scheduled = phase_ == Phase::scheduled ? tasks_ : nullptr;
    lock.unlock();
    if (!Reference::mayEnd()) return false;
    if (scheduled) scheduled->wait();
    return true;
}

/// No call is in progress. From here on none gets a turn, so that no node runs after its deinitializer.
void Graph::end() noexcept
{
    statusOf([this] {
        Lock lock(mutex_);
        if (isRunning()) await(run_, lock);
        phase_ = Phase::ended;
        return VX_SUCCESS;
    });
}

void Graph::finish()
{
    context->waitUntilIdle(); // the deinitializers of other graphs may have scheduled some
    end();
    forEach(nodes, [](Node* node) { node->finish(); });
}

} // namespace tvk::openvx
